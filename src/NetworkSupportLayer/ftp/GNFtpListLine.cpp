#include <charconv>
#include <cstring>
#include <vector>

#include "NetworkSupportLayer/ftp/GNFtpClient.h"

namespace {

struct Token {
  std::string_view text;
  std::size_t end;
};

std::vector<Token> SplitAtBlanks(std::string_view line, std::size_t limit) {
  std::vector<Token> tokens;
  for (std::size_t at = 0; tokens.size() < limit;) {
    at = line.find_first_not_of(' ', at);
    if (at == line.npos) break;
    const std::size_t end = std::min(line.find(' ', at), line.size());
    tokens.push_back({line.substr(at, end - at), end});
    at = end;
  }
  return tokens;
}

bool IsNumber(std::string_view text, std::int64_t& value) {
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  return error == std::errc() && end == text.data() + text.size() && !text.empty();
}

bool IsDay(std::string_view text) {
  std::int64_t day;
  return IsNumber(text, day) && day >= 1 && day <= 31;
}

// "Dec", in any language.
bool IsMonth(std::string_view text) { return text.size() >= 3 && text.find_first_of("0123456789:") == text.npos; }

// "22:45" or "2026".
bool IsTimeOrYear(std::string_view text) {
  std::int64_t year;
  return text.find(':') != text.npos ? text.size() <= 8 : IsNumber(text, year) && year >= 1900 && year < 10000;
}

bool ReadUnixLine(std::string_view line, GNFtpListLine& entry) {
  if (!std::strchr("-dlbcps", line[0])) return false;
  constexpr std::size_t kDateLimit = 12;
  const std::vector<Token> tokens = SplitAtBlanks(line, kDateLimit);
  entry.isDirectory = line[0] == 'd';
  // The size stands before the date, the name behind it. Some servers leave out the columns in front.
  const std::size_t first = tokens.size() > 1 && tokens[1].text == "folder" ? 3 : 2;
  for (std::size_t i = first; i + 2 < tokens.size(); ++i) {
    const std::string_view a = tokens[i].text, b = tokens[i + 1].text;
    const bool isISO = a.size() == 10 && a[4] == '-' && a[7] == '-' && b.find(':') != b.npos;
    const bool isDate = (IsMonth(a) && IsDay(b)) || (IsDay(a) && IsMonth(b));
    if (!isISO && (!isDate || !IsTimeOrYear(tokens[i + 2].text))) continue;
    if (!IsNumber(tokens[i - 1].text, entry.size) && first == 2) continue;
    const std::size_t end = tokens[isISO ? i + 1 : i + 2].end;
    if (end + 1 >= line.size()) return false;
    entry.name = line.substr(end + 1);  // with any blanks of its own
    if (line[0] == 'l') entry.name = entry.name.substr(0, entry.name.find(" -> "));
    return true;
  }
  return false;
}

// "12-26-26  10:45PM       <DIR>          name"
bool ReadDosLine(std::string_view line, GNFtpListLine& entry) {
  const std::vector<Token> tokens = SplitAtBlanks(line, 4);
  if (tokens.size() < 4 || tokens[0].text.find('-') == std::string_view::npos ||
      tokens[1].text.find(':') == std::string_view::npos)
    return false;
  entry.isDirectory = tokens[2].text == "<DIR>";
  if (!entry.isDirectory && !IsNumber(tokens[2].text, entry.size)) return false;
  // Names of folders begin in a column of their own, those of files behind one blank.
  constexpr std::size_t kNameColumn = 39;
  const bool hasColumn = entry.isDirectory && line.size() > kNameColumn && tokens[2].end < kNameColumn &&
                         line.substr(tokens[2].end, kNameColumn - tokens[2].end).find_first_not_of(' ') == line.npos;
  entry.name = line.substr(hasColumn ? kNameColumn : tokens[2].end + 1);
  return !entry.name.empty();
}

}  // namespace

bool GNFtpParseListLine(std::string_view line, GNFtpListLine& entry) {
  entry = {};
  return !line.empty() && (ReadUnixLine(line, entry) || ReadDosLine(line, entry));
}
