/*
 * Builds XMP paths, copies property trees, and turns dates and binary values into text and back.
 * DateText reads a date from left to right and throws kBadParam at the first thing that doesn't
 * fit, so ConvertToDate gives a complete result or none. SetClock leads from the C library's clock
 * to an XMP_DateTime, for the current time as for the conversion to UTC. Field and qualifier names
 * pass through QualifiedName, which needs their namespace registered beforehand.
 */
#include "PDFObjectLayer/metadata/TXMPUtils.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GBase64.h"

namespace {

// The registered prefix comes with its colon, so with the prefix xml: both lang and xml:lang give
// xml:lang.
std::string QualifiedName(const std::string& schema, const std::string& name) {
  std::string prefix;
  if (!TXMPMeta::GetNamespacePrefix(schema, prefix)) {
    throw XMP_Error(XMP_Error::kBadSchema, "Unregistered schema namespace URI");
  }
  return name.starts_with(prefix) ? name : prefix + name;
}

// Takes a date apart from its start.
class DateText {
 public:
  explicit DateText(std::string_view text) : rest_(text) {}
  bool Take(char mark) {
    const bool isThere = rest_.starts_with(mark);
    if (isThere) rest_.remove_prefix(1);
    return isThere;
  }
  void Expect(char mark) { Require(Take(mark)); }
  std::int32_t TakeNumber(std::int32_t lowest, std::int32_t highest) {
    std::int32_t number = 0;
    // The check follows each digit, so a long run of digits is refused before the number can
    // overflow: 20245 against 9999 fails at the 5.
    for (const char digit : TakeDigits()) Require((number = 10 * number + (digit - '0')) <= highest);
    Require(number >= lowest);
    return number;
  }
  // A fraction is filled up or cut to nine digits, which also keeps it within an int: 678 becomes
  // 678000000.
  std::int32_t TakeNanoSeconds() {
    std::string digits(TakeDigits());
    digits.resize(9, '0');
    return std::stoi(digits);
  }
  void Finish() const { Require(rest_.empty()); }

 private:
  static void Require(bool holds) {
    if (!holds) throw XMP_Error(XMP_Error::kBadParam, "Invalid date string");
  }
  std::string_view TakeDigits() {
    const std::string_view digits = rest_.substr(0, rest_.find_first_not_of("0123456789"));
    Require(!digits.empty());
    rest_.remove_prefix(digits.size());
    return digits;
  }

  std::string_view rest_;
};

void SetClock(XMP_DateTime& date, const std::tm& clock) {
  date.year = clock.tm_year + 1900, date.month = clock.tm_mon + 1, date.day = clock.tm_mday;
  date.hour = clock.tm_hour, date.minute = clock.tm_min, date.second = clock.tm_sec;
  // tm_gmtoff counts seconds east of UTC. The sign is kept apart from the size: -12600 is -210
  // minutes, which gives sign -1, 3 hours and 30 minutes.
  const auto minutes = static_cast<std::int32_t>(clock.tm_gmtoff / 60);
  date.tzSign = (minutes > 0) - (minutes < 0);
  date.tzHour = date.tzSign * minutes / 60, date.tzMinute = date.tzSign * minutes % 60;
  date.hasTime = date.hasTimeZone = true;
}

}  // namespace

std::string TXMPUtils::ComposeArrayItemPath(const std::string& array, std::int32_t index) {
  return array + "[" + (index == TXMPMeta::kLastItem ? "last()" : std::to_string(index)) + "]";
}

std::string TXMPUtils::ComposeStructFieldPath(const std::string& structure, const std::string& fieldSchema,
                                              const std::string& field) {
  return structure + "/" + QualifiedName(fieldSchema, field);
}

std::string TXMPUtils::ComposeQualifierPath(const std::string& path, const std::string& qualifierSchema,
                                            const std::string& qualifier) {
  return path + "/?" + QualifiedName(qualifierSchema, qualifier);
}

void TXMPUtils::DuplicateSubtree(const TXMPMeta& source, TXMPMeta& target, const std::string& sourceSchema,
                                 const std::string& sourcePath, const std::string& targetSchema,
                                 const std::string& targetPath) {
  std::vector<GOXMPNodeInfo> nodes;
  GOXMPNodeInfo node;
  // All nodes are gathered before the first write, because both packets may be the same one and
  // writing the root deletes what was at the target.
  for (TXMPIterator i(source, sourceSchema, TXMPIterator::kAllNodes, sourcePath); i.Next(node);) nodes.push_back(node);
  if (nodes.empty()) throw XMP_Error(XMP_Error::kBadXPath, "Can't find source subtree");
  // The toolkit has its own way of writing the path that it was given.
  const std::size_t rootLength = nodes.front().path.size();
  for (const GOXMPNodeInfo& copy : nodes) {
    const std::uint32_t form = copy.options & (TXMPMeta::kCompositeMask | TXMPMeta::kIsURI);
    // The path below the root is kept: with the root x:a, the node x:a[2]/y:b goes to the target
    // path followed by [2]/y:b. Only the root clears the place; the nodes after it are written
    // into the new one.
    target.SetProperty(targetSchema, targetPath + copy.path.substr(rootLength), copy.value,
                       form | (&copy == &nodes.front() ? TXMPMeta::kDeleteExisting : 0u));
  }
}

XMP_DateTime TXMPUtils::CurrentDateTime() {
  const std::time_t now = std::time(nullptr);
  std::tm clock{};
  localtime_r(&now, &clock);
  XMP_DateTime date;
  SetClock(date, clock);
  return date;
}

XMP_DateTime TXMPUtils::ConvertToDate(std::string_view text) {
  XMP_DateTime date;
  DateText rest(text);
  date.year = rest.TakeNumber(0, 9999);
  if (rest.Take('-')) date.month = rest.TakeNumber(1, 12);
  if (rest.Take('-')) date.day = rest.TakeNumber(1, 31);
  // A time is taken only after a full date; otherwise its T is left over and Finish refuses the
  // text.
  date.hasTime = date.day != 0 && rest.Take('T');
  if (date.hasTime) {
    date.hour = rest.TakeNumber(0, 23);
    rest.Expect(':');
    date.minute = rest.TakeNumber(0, 59);
    if (rest.Take(':')) {
      // A leap second, 60, is read as 59.
      date.second = std::min(rest.TakeNumber(0, 60), 59);
      if (rest.Take('.')) date.nanoSecond = rest.TakeNanoSeconds();
    }
    date.tzSign = rest.Take('+') ? 1 : rest.Take('-') ? -1 : 0;
    // Z gives a zone with sign 0; with neither a sign nor Z the date has no zone.
    date.hasTimeZone = date.tzSign != 0 || rest.Take('Z');
    if (date.tzSign != 0) {
      date.tzHour = rest.TakeNumber(0, 23);
      rest.Expect(':');
      date.tzMinute = rest.TakeNumber(0, 59);
    }
  }
  rest.Finish();
  return date;
}

std::string TXMPUtils::ConvertFromDate(const XMP_DateTime& date) {
  std::string text;
  const auto append = [&](const char* before, int digits, std::int32_t number) {
    char field[32];
    std::snprintf(field, sizeof field, "%s%0*d", before, digits, number);
    text += field;
  };
  append("", 4, date.year);
  // A time can't follow a bare year or month, so a month or day of 0 is then written as 01.
  if (date.month != 0 || date.hasTime) append("-", 2, std::max(date.month, 1));
  if (date.day != 0 || date.hasTime) append("-", 2, std::max(date.day, 1));
  if (!date.hasTime) return text;
  append("T", 2, date.hour);
  append(":", 2, date.minute);
  append(":", 2, date.second);
  if (date.nanoSecond != 0) {
    append(".", 9, date.nanoSecond);
    // The fraction isn't 0 here, so the erasing stops at a digit and never reaches the point:
    // .678000000 becomes .678.
    text.erase(text.find_last_not_of('0') + 1);
  }
  if (!date.hasTimeZone) return text;
  if (date.tzHour == 0 && date.tzMinute == 0) return text + "Z";
  append(date.tzSign < 0 ? "-" : "+", 2, date.tzHour);
  append(":", 2, date.tzMinute);
  return text;
}

void TXMPUtils::ConvertToUTCTime(XMP_DateTime& date) {
  if (!date.hasTimeZone) return;
  std::tm clock{};
  clock.tm_year = date.year - 1900, clock.tm_mon = date.month - 1, clock.tm_mday = date.day;
  // Taking off the offset may leave the ranges: 2024-01-01T00:30+01:00 gives hour -1, which timegm
  // turns into 23:30 on 2023-12-31. The offset in the clock is then 0, so SetClock marks the
  // result as UTC. The nanoseconds stay as they are.
  clock.tm_hour = date.hour - date.tzSign * date.tzHour;
  clock.tm_min = date.minute - date.tzSign * date.tzMinute;
  clock.tm_sec = date.second;
  timegm(&clock);  // brings the fields back into their ranges
  SetClock(date, clock);
}

std::string TXMPUtils::EncodeToBase64(std::string_view bytes) { return GEncodeBase64(bytes, kBase64MailLine); }

std::string TXMPUtils::DecodeFromBase64(std::string_view text) {
  std::string bytes;
  if (!GDecodeBase64(text, bytes)) throw XMP_Error(XMP_Error::kBadParam, "Invalid base-64 encoded text");
  return bytes;
}
