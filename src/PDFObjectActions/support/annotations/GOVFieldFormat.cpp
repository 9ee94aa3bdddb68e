/*
 * Works out what a form field shows for its value, without running the script that formats it.
 * GOVFormatFieldValue accepts a script that is a single call to one of five known functions;
 * ReadCall checks this and splits the arguments. Numbers and percentages are then read and written
 * anew, while special formats and dates are matched against a pattern. Wherever script or value
 * could mean something else, the result is empty rather than a guess, so callers must tell that
 * from a shown value that is blank.
 */
#include "PDFObjectActions/support/annotations/GOVFieldFormat.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <limits>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRegEx.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

constexpr std::string_view kFormatNumber = "AFNumber_Format", kFormatPercent = "AFPercent_Format",
                           kFormatSpecial = "AFSpecial_Format", kFormatDate = "AFDate_FormatEx",
                           kFormatTime = "AFTime_FormatEx";

struct Separators {
  std::string_view group, point;
};
// The second argument of the script is an index into this, so the order is fixed. With two
// decimals, 1234.5 becomes 1,234.50 or 1234.50 or 1.234,50 or 1234,50 or 1'234.50.
constexpr Separators kSeparators[] = {{",", "."}, {"", "."}, {".", ","}, {"", ","}, {"'", "."}};

// In the order of the numbers that scripts use, as the third argument is compared with these
// directly. With kRed the color alone tells that a number is negative; no minus is written.
enum NegativeStyle { kMinus, kRed, kParentheses, kRedParentheses };

// What stands behind a backslash; it leaves the script. Empty for what no currency sign needs.
std::string ReadEscape(std::string_view& script) {
  // Other escapes, such as \n, are refused, and with them the whole script.
  constexpr std::string_view kPlain = "\\\"'/ $";
  const char kind = script.empty() ? '\0' : script.front();
  const std::size_t digits = kind == 'u' ? 4 : kind == 'x' ? 2 : 0;
  // There must be the kind and all its digits, so a script that ends early is caught before they
  // are read.
  if (script.size() <= digits || (digits == 0 && kPlain.find(kind) == kPlain.npos)) return {};
  std::uint16_t unit = static_cast<std::uint8_t>(kind);
  const char* const end = script.data() + 1 + digits;
  if (digits > 0 && std::from_chars(script.data() + 1, end, unit, 16).ptr != end) return {};
  script.remove_prefix(1 + digits);
  return GString::GStringFromDataEncoding(&unit, sizeof unit, GUnicodeEncoding::GetInstance()).ToUTF8();
}

// Of a script that is one call with literals only; texts come without their quotes.
bool ReadCall(std::string_view script, std::string_view function, std::vector<std::string>& arguments) {
  constexpr std::string_view kBlanks = " \t\r\n;";
  while (!script.empty() && kBlanks.find(script.front()) != script.npos) script.remove_prefix(1);
  while (!script.empty() && kBlanks.find(script.back()) != script.npos) script.remove_suffix(1);
  if (!script.starts_with(function)) return false;
  script.remove_prefix(function.size());
  if (script.size() < 2 || script.front() != '(' || script.back() != ')') return false;
  script = script.substr(1, script.size() - 2);
  // From here on there is at least one argument, so callers may read the first without checking,
  // though it may be blank.
  arguments.assign(1, "");
  char quote = 0;
  while (!script.empty()) {
    const char byte = script.front();
    script.remove_prefix(1);
    // Comes before the test for the closing quote, so that \" stays part of the text. The other
    // kind of quote needs no escape and is kept by a later branch.
    if (quote != 0 && byte == '\\') {
      const std::string character = ReadEscape(script);
      if (character.empty()) return false;
      arguments.back() += character;
    } else if (byte == quote) {
      quote = 0;
    } else if (quote != 0) {
      arguments.back() += byte;
    } else if (byte == '"' || byte == '\'') {
      quote = byte;
    } else if (byte == ',') {
      arguments.emplace_back();
    } else if (byte == '(' || byte == ')') {
      // Outside of quotes these mean a nested call or a second one, as in f(1); g(2), which starts
      // and ends just like a single call.
      return false;
    } else if (kBlanks.find(byte) == kBlanks.npos) {
      arguments.back() += byte;
    }
  }
  // False when a text was still open at the end.
  return quote == 0;
}

// LibreOffice writes "$" as "\u24", with too few digits. No viewer runs such a script, and all show the value itself.
bool IsBroken(const std::string& script) {
  static const GBuffer kShortNumbers(R"(AFNumber_Format\([^"]*"\\u[0-9A-Fa-f]{1,3}"[^"]*)");
  return GRegExMatch(GBuffer(script), kShortNumbers);
}

// People write either sign before the decimals; one that groups thousands may have stood for that.
bool ReadNumber(std::string text, const Separators& separators, double& number) {
  constexpr double kExact = 1e15;
  std::erase(text, ' ');
  if (text.starts_with('+')) text.erase(0, 1);
  // With this style 1,234 may be a thousand or a bit more than one, so no comma is accepted. In
  // the others, 1234,5 reads as 1234.5.
  if (separators.group == "," && text.find(',') != text.npos) return false;
  std::ranges::replace(text, ',', '.');
  const char* const end = text.data() + text.size();
  // The whole text must be a number: 1.234,5 has become 1.234.5 and stops at the second point. The
  // limit also turns away inf and nan, which from_chars can read.
  return std::from_chars(text.data(), end, number).ptr == end && !text.empty() && std::abs(number) < kExact;
}

bool ReadIndex(const std::string& text, std::int32_t count, std::int32_t& index) {
  const char* const end = text.data() + text.size();
  // An empty text would pass the first test, as there is nothing left to read; it stands for an
  // argument that the script doesn't have.
  return std::from_chars(text.data(), end, index).ptr == end && !text.empty() && index >= 0 && index < count;
}

// Expects a number that isn't negative: a minus would be counted as a digit when thousands are
// grouped.
std::string WriteNumber(double number, std::int32_t decimals, const Separators& separators) {
  number *= 1 + 4 * std::numeric_limits<double>::epsilon();  // 1.005 becomes 1.01, though it is stored as a bit less
  std::array<char, 512> digits;
  const auto end = std::to_chars(digits.begin(), digits.end(), number, std::chars_format::fixed, decimals).ptr;
  std::string text(digits.begin(), end);
  // Without decimals there is no point, and the digits end with the text.
  const std::size_t point = std::min(text.find('.'), text.size());
  if (point < text.size()) text.replace(point, 1, separators.point);
  // From right to left, so that the places still to come don't shift: 1234567 becomes 1234,567 and
  // then 1,234,567. It stops at three digits or fewer, so none starts with a separator.
  for (std::size_t at = point; at > 3;) text.insert(at -= 3, separators.group);
  return text;
}

// Nothing for a value that is neither as long as the digits of the pattern nor written like it.
std::optional<GOVShownValue> FillPattern(std::string_view value, std::string_view pattern) {
  const auto isDigit = [](char byte) { return byte >= '0' && byte <= '9'; };
  const auto fits = [&](char byte, char wanted) { return wanted == '9' ? isDigit(byte) : byte == wanted; };
  // A value already written like the pattern is shown as it is.
  if (std::ranges::equal(value, pattern, fits)) return GOVShownValue{GString::FromUTF8(std::string(value))};
  // As many digits as the pattern has nines, so the loop below uses up the value exactly:
  // 123456789 in 999-99-9999 gives 123-45-6789.
  if (!std::ranges::all_of(value, isDigit) || std::ranges::count(pattern, '9') != std::ssize(value)) return {};
  std::string text(pattern);
  for (char& byte : text) {
    if (byte != '9') continue;
    byte = value.front();
    value.remove_prefix(1);
  }
  return GOVShownValue{GString::FromUTF8(text)};
}

// Postal codes, telephone numbers and the like.
std::optional<GOVShownValue> FormatSpecial(const std::string& value, const std::string& kind) {
  constexpr std::string_view kPatterns[] = {"99999", "99999-9999", "(999) 999-9999", "999-99-9999"};
  constexpr std::string_view kLocalPhone = "999-9999";
  constexpr std::int32_t kPhone = 2;
  std::int32_t index = 0;
  if (!ReadIndex(kind, std::size(kPatterns), index)) return {};
  const std::optional<GOVShownValue> shown = FillPattern(value, kPatterns[index]);
  // Telephone numbers may lack the area code: 5551234 has too few digits for the long pattern and
  // becomes 555-1234.
  return !shown && index == kPhone ? FillPattern(value, kLocalPhone) : shown;
}

struct DatePart {
  std::string_view name;
  std::int32_t least, most;
};
// The first name that fits wins, so yyyy must stand before yy. Case matters: mm is the month, MM
// the minutes.
constexpr DatePart kDateParts[] = {{"dd", 1, 31}, {"mm", 1, 12}, {"yyyy", 0, 9999}, {"yy", 0, 99},
                                   {"HH", 0, 23}, {"MM", 0, 59}, {"ss", 0, 59}};

// The figures of one part with all that it has, such as 2026 for 26. False where they may mean something else.
bool CompleteFigures(std::string& figures, const DatePart& part) {
  const std::size_t wanted = part.name.size();
  if (figures.size() == wanted) return true;
  // Two digits from 50 on could belong to either century and stay incomplete. Both strings have
  // two digits, so comparing them as text works as for numbers.
  if (part.name == "yyyy" && figures.size() == 2 && figures < "50") {
    figures.insert(0, "20");
  } else if (part.name == "yy" && figures.size() == 4) {
    figures.erase(0, 2);
  } else if (part.name.front() != 'y' && figures.size() == 1) {
    figures.insert(0, "0");
  }
  return figures.size() == wanted;
}

// People type 1.2.26 where the field wants dd/mm/yyyy, and viewers write it out. Months in letters and the like are not
// known here.
std::optional<GOVShownValue> FormatDate(const std::string& value, std::string_view pattern) {
  constexpr std::string_view kFigures = "0123456789";
  const auto isSeparator = [](char byte) { return std::string_view("./-: ").find(byte) != std::string_view::npos; };
  const auto isLetter = [](char byte) { return (byte | 0x20) >= 'a' && (byte | 0x20) <= 'z'; };
  std::string text;
  bool isInRange = true;
  std::string_view rest = value;
  // Pattern and value are used up side by side. For 1.2.26 and dd/mm/yyyy the text grows from 01
  // over 01/02 to 01/02/2026.
  while (!pattern.empty()) {
    const auto* const part =
        std::ranges::find_if(kDateParts, [&](const DatePart& each) { return pattern.starts_with(each.name); });
    if (part == std::end(kDateParts)) {
      // A letter here belongs to a part that isn't in the table, such as the third m of mmm or a
      // single d.
      if (rest.empty() || isLetter(pattern.front())) return {};
      // Separators may stand for each other, and the one of the pattern is written. Any other
      // character must be the same in both.
      if (rest.front() != pattern.front() && !(isSeparator(rest.front()) && isSeparator(pattern.front()))) return {};
      text += pattern.front();
      pattern.remove_prefix(1);
      rest.remove_prefix(1);
      continue;
    }
    // Takes all digits up to the next other character, so a date typed without separators is too
    // long for its first part and gives no result.
    std::string figures(rest.substr(0, rest.find_first_not_of(kFigures)));
    rest.remove_prefix(figures.size());
    if (!CompleteFigures(figures, *part)) return {};
    std::int32_t number = 0;
    std::from_chars(figures.data(), figures.data() + figures.size(), number);
    isInRange = isInRange && number >= part->least && number <= part->most;
    text += figures;
    pattern.remove_prefix(part->name.size());
  }
  // A date out of range, such as 31/13/2026, is shown only if nothing in it had to change. Text
  // left over gives no result, nor does one of digits alone.
  const bool isKnown = rest.empty() && (isInRange || text == value) && text.find_first_not_of(kFigures) != text.npos;
  return isKnown ? std::optional(GOVShownValue{GString::FromUTF8(text)}) : std::nullopt;
}

}  // namespace

std::optional<GOVShownValue> GOVFormatFieldValue(const GString& script, const GString& value) {
  constexpr std::int32_t kMaxDecimals = 20;
  const std::string call = script.ToUTF8();
  std::vector<std::string> arguments;
  constexpr std::string_view kKnown[] = {kFormatNumber, kFormatPercent, kFormatSpecial, kFormatDate, kFormatTime};
  const auto* const function =
      std::ranges::find_if(kKnown, [&](std::string_view name) { return ReadCall(call, name, arguments); });
  if (function == std::end(kKnown)) return IsBroken(call) ? std::optional(GOVShownValue{value}) : std::nullopt;
  // Comes after the check of the script: with an unknown one, even an empty value has no result,
  // as the script might show something for it.
  if (value.IsEmpty()) return GOVShownValue();
  if (*function == kFormatSpecial) return FormatSpecial(value.ToUTF8(), arguments[0]);
  if (*function == kFormatDate || *function == kFormatTime) return FormatDate(value.ToUTF8(), arguments[0]);

  const bool isPercent = *function == kFormatPercent;
  // Arguments that are missing become blank. That fails where an index is needed, and otherwise
  // means no sign, or one that follows the number.
  arguments.resize(6);
  double number = 0;
  std::int32_t decimals = 0, separators = 0, negative = kMinus;
  if (!ReadIndex(arguments[0], kMaxDecimals, decimals) ||
      !ReadIndex(arguments[1], std::size(kSeparators), separators) ||
      !ReadNumber(value.ToUTF8(), kSeparators[separators], number) ||
      (!isPercent && !ReadIndex(arguments[2], kRedParentheses + 1, negative))) {
    return {};
  }
  // The field holds a fraction: 0.125 with one decimal is shown as 12.5%.
  if (isPercent) number *= 100;
  const std::string& sign = isPercent ? "%" : arguments[4];
  const bool isSignFirst = arguments[isPercent ? 2 : 5] == "true";
  std::string text = WriteNumber(std::abs(number), decimals, kSeparators[separators]);
  text = isSignFirst ? sign + text : text + sign;
  if (number >= 0) return GOVShownValue{GString::FromUTF8(text)};
  // The minus or parentheses go around the currency sign too: -1234.5 with a leading $ becomes
  // -$1,234.50 or ($1,234.50).
  if (negative == kMinus) text = "-" + text;
  if (negative == kParentheses || negative == kRedParentheses) text = "(" + text + ")";
  return GOVShownValue{GString::FromUTF8(text), negative == kRed || negative == kRedParentheses};
}
