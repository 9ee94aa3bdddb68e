/*
 * Splits a message in one pass from left to right and hands its pieces to a client in order.
 * Literal characters gather until a placeholder or the end passes them on; "50%% of %Name%" gives
 * the text "50% of " and then the placeholder Name.
 */
#include "ReportDatabaseLayer/values/GrContextParser.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace {

bool IsPlaceholderLetter(char c) {
  // ASCII only, so a byte of a longer UTF-8 character ends a name.
  return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_';
}

bool TakePrefix(std::string_view& rest, char c) {
  if (!rest.starts_with(c)) return false;
  rest.remove_prefix(1);
  return true;
}

// Behind the opening bracket.
GrGroupKind ParseGroup(std::string_view& rest) {
  constexpr std::size_t kEllipsisLength = 3;
  GrGroupKind kind = GrGroupKind::kAll;
  // "[]" gives kAll, "[...]" gives kRange. Without a closing bracket the rest of the message is
  // used up, and no name is left to report.
  while (!rest.empty() && !TakePrefix(rest, ']')) {
    if (rest.front() == '.') kind = GrGroupKind::kRange;
    rest.remove_prefix(rest.front() == '.' ? std::min(kEllipsisLength, rest.size()) : 1);
  }
  return kind;
}

// Behind the opening percent sign.
void ParsePlaceholder(std::string_view& rest, GrContextParserClient& client) {
  GrGroupKind kind = GrGroupKind::kOne;
  while (TakePrefix(rest, '[')) kind = ParseGroup(rest);
  const std::string_view name(rest.begin(), std::find_if_not(rest.begin(), rest.end(), IsPlaceholderLetter));
  rest.remove_prefix(name.size());
  // The closing sign is optional: "%Name, " ends at the comma.
  TakePrefix(rest, '%');
  if (!name.empty()) client.AddPlaceholder(GInternedName(name), kind);
}

}  // namespace

void GrContextParser::Parse(const GString& message, GrContextParserClient& client) {
  const std::string text = message.ToUTF8();
  std::string literal;
  const auto passLiteral = [&] {
    if (!literal.empty()) client.AddText(GString::FromUTF8(literal));
    literal.clear();
  };
  for (std::string_view rest = text; !rest.empty();) {
    if (!TakePrefix(rest, '%')) {
      literal += rest.front();
      rest.remove_prefix(1);
    } else if (TakePrefix(rest, '%')) {
      literal += '%';
    } else {
      // Text before the placeholder must reach the client first.
      passLiteral();
      ParsePlaceholder(rest, client);
    }
  }
  passLiteral();
}
