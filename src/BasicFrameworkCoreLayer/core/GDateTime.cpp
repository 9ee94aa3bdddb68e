#include "BasicFrameworkCoreLayer/core/GDateTime.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <iterator>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

namespace {

std::tm ToBrokenDown(std::int32_t day, std::int32_t month, std::int32_t year, std::int32_t hour, std::int32_t minute,
                     std::int32_t second) {
  std::tm time{};
  time.tm_mday = day;
  time.tm_mon = month - 1;
  time.tm_year = year - 1900;
  time.tm_hour = hour;
  time.tm_min = minute;
  time.tm_sec = second;
  time.tm_isdst = -1;
  return time;
}

std::int32_t OffsetSeconds(std::int32_t sign, std::int32_t hours, std::int32_t minutes) {
  return sign * (hours * 3600 + minutes * 60);
}

// Reads numbers of a fixed width out of a text, blanks before them skipped.
class FieldReader {
 public:
  explicit FieldReader(std::string_view text) : text_(text) {}

  // Leaves the value as it is where no digit stands.
  bool Read(std::int32_t width, std::int32_t& value) {
    while (!text_.empty() && text_.front() == ' ') text_.remove_prefix(1);
    std::int32_t number = 0, digits = 0;
    for (; digits < width && !text_.empty() && text_.front() >= '0' && text_.front() <= '9'; ++digits) {
      number = number * 10 + (text_.front() - '0');
      text_.remove_prefix(1);
    }
    if (digits > 0) value = number;
    return digits > 0;
  }
  // An apostrophe; some programs write a colon, or "T" before the time.
  void SkipSeparator() {
    if (text_.starts_with('\'') || text_.starts_with(':') || text_.starts_with('T')) text_.remove_prefix(1);
  }
  bool HasMoreDigits() const { return text_.find_first_of("0123456789") != text_.npos; }

 private:
  std::string_view text_;
};

// Other programs write "2024-03-05T12:00:00+01:00" or "2024/3/5 9:30": the same without signs between the fields, and
// two digits for each.
std::string JoinFields(std::string_view text) {
  constexpr std::string_view kDigits = "0123456789";
  std::string joined(text.substr(0, 4));
  text.remove_prefix(joined.size());
  for (const std::string_view signs : {"-/.:", "-/.:", "T ", ":", ":"}) {
    if (text.empty() || signs.find(text[0]) == std::string_view::npos) break;
    const std::size_t digits = std::min(text.find_first_not_of(kDigits, 1), text.size()) - 1;
    if (digits != 1 && digits != 2) break;
    joined.append(2 - digits, '0').append(text.substr(1, digits));
    text.remove_prefix(1 + digits);
  }
  return joined.append(text);
}

// "Tue Mar  5 12:00:00 2024", as C programs print it, in digits; nothing for any other text.
std::string JoinPrintedDate(std::string_view text) {
  constexpr std::string_view kMonths = "JanFebMarAprMayJunJulAugSepOctNovDec";
  char month[4], digits[80];
  unsigned year, day, hour, minute, second;
  if (std::sscanf(std::string(text).c_str(), "%*3s %3s %2u %2u:%2u:%2u %4u", month, &day, &hour, &minute, &second,
                  &year) != 6) {
    return std::string();
  }
  const std::size_t at = kMonths.find(month);
  if (at == kMonths.npos || at % 3 != 0) return std::string();
  std::snprintf(digits, sizeof digits, "%04u%02u%02u%02u%02u%02u", year, static_cast<unsigned>(at / 3 + 1), day, hour,
                minute, second);
  return digits;
}

GString TwoDigits(std::int32_t value) {
  char text[16];
  std::snprintf(text, sizeof text, "%02d", value);
  return GString(text);
}

}  // namespace

GDateTime GDateTime::Now() {
  GDateTime result;
  const std::time_t now = std::time(nullptr);
  if (now != -1) result.SetFromTime(now);
  return result;
}

void GDateTime::Set(std::int32_t day, std::int32_t month, std::int32_t year, std::int32_t hour, std::int32_t minute,
                    std::int32_t second, bool utc) {
  std::tm time = ToBrokenDown(day, month, year, hour, minute, second);
  if (!utc) {
    std::tm local = time;
    errno = 0;
    const std::time_t at = mktime(&local);
    if (at != -1 || errno == 0) gmtime_r(&at, &time);
  }
  timegm(&time);  // carries what is out of range into the next larger field
  day_ = time.tm_mday;
  month_ = time.tm_mon + 1;
  year_ = time.tm_year + 1900;
  hour_ = time.tm_hour;
  minute_ = time.tm_min;
  second_ = time.tm_sec;
}

void GDateTime::SetAndComputeZone(std::int32_t day, std::int32_t month, std::int32_t year, std::int32_t hour,
                                  std::int32_t minute, std::int32_t second, bool utc) {
  Set(day, month, year, hour, minute, second, utc);
  ComputeZone();
}

void GDateTime::SetNoon(std::int32_t day, std::int32_t month, std::int32_t year, bool utc) {
  SetAndComputeZone(day, month, year, 12, 0, 0, utc);
}

void GDateTime::SetFromTm(const std::tm& time, bool utc) {
  SetAndComputeZone(time.tm_mday, time.tm_mon + 1, time.tm_year + 1900, time.tm_hour, time.tm_min, time.tm_sec, utc);
}

void GDateTime::SetFromTime(std::time_t time) {
  std::tm fields;
  if (gmtime_r(&time, &fields)) SetFromTm(fields, true);
}

void GDateTime::SetWithZone(std::int32_t day, std::int32_t month, std::int32_t year, std::int32_t hour,
                            std::int32_t minute, std::int32_t second, std::int32_t zoneSign, std::int32_t zoneHours,
                            std::int32_t zoneMinutes) {
  Set(day, month, year, hour, minute, second - OffsetSeconds(zoneSign, zoneHours, zoneMinutes), true);
  zoneSign_ = zoneSign;
  zoneHours_ = zoneHours;
  zoneMinutes_ = zoneMinutes;
}

void GDateTime::SetDate(std::int32_t day, std::int32_t month, std::int32_t year, bool utc) {
  const GDateTime clock = utc ? *this : ToLocal();
  Set(day, month, year, clock.hour_, clock.minute_, clock.second_, true);
}

void GDateTime::ComputeZone() {
  const std::time_t moment = ToTime();  // summer time then, not now
  std::tm local;
  const long offset = localtime_r(&moment, &local) ? local.tm_gmtoff : 0;
  const std::int32_t minutes = static_cast<std::int32_t>(std::labs(offset) / 60);
  zoneSign_ = offset < 0 ? -1 : 1;
  zoneHours_ = minutes / 60;
  zoneMinutes_ = minutes % 60;
}

std::tm GDateTime::ToTm() const { return ToBrokenDown(day_, month_, year_, hour_, minute_, second_); }

std::time_t GDateTime::ToTime() const {
  std::tm time = ToTm();
  return timegm(&time);
}

GDateTime GDateTime::ToLocal() const {
  GDateTime local = *this;
  local.Set(day_, month_, year_, hour_, minute_, second_ + OffsetSeconds(zoneSign_, zoneHours_, zoneMinutes_), true);
  return local;
}

std::int32_t GDateTime::Compare(const GDateTime& other) const {
  const std::int32_t mine[] = {year_, month_, day_, hour_, minute_, second_};
  const std::int32_t theirs[] = {other.year_, other.month_, other.day_, other.hour_, other.minute_, other.second_};
  const auto order =
      std::lexicographical_compare_three_way(std::begin(mine), std::end(mine), std::begin(theirs), std::end(theirs));
  return order < 0 ? -1 : order > 0 ? 1 : 0;
}

void GDateTime::ToPDFString(GBuffer& out) const {
  const GDateTime local = ToLocal();
  char text[80];
  int length = std::snprintf(text, sizeof text, "D:%04d%02d%02d%02d%02d%02d", local.year_, local.month_, local.day_,
                             local.hour_, local.minute_, local.second_);
  if (zoneHours_ < 1 && zoneMinutes_ < 1) {
    text[length++] = 'Z';
  } else {
    length += std::snprintf(text + length, sizeof text - static_cast<std::size_t>(length), "%c%02d'%02d'",
                            zoneSign_ < 0 ? '-' : '+', zoneHours_, zoneMinutes_);
  }
  out.AssignData(text, static_cast<std::size_t>(length));
}

std::int32_t GDateTime::FromPDFString(const GBuffer& text) {
  std::string_view rest = text.View();
  if (rest.size() >= 2 && rest[0] == 'D') {
    if (rest[1] != ':') return 0;
    rest.remove_prefix(2);
  }
  const std::string printed = JoinPrintedDate(rest), joined = printed.empty() ? JoinFields(rest) : printed;
  rest = joined;
  const std::size_t zoneAt = std::min(rest.find_first_of("+-Z"), rest.size());
  if (zoneAt < 4) return 0;

  // Old software wrote the year 2000 as 19100. Two digits follow for every other field, so only that form has an odd
  // count of digits; dates of the 1910s have an even one.
  const std::size_t digits = std::min(rest.find_first_not_of("0123456789"), rest.size());
  const bool longYear = rest[1] == '9' && rest[2] == '1' && digits % 2 == 1;
  FieldReader fields(rest.substr(0, zoneAt));
  std::int32_t year = 2000, month = 1, day = 1, hour = 0, minute = 0, second = 0;
  if (!fields.Read(longYear ? 5 : 4, year)) return 0;
  if (longYear) year -= 17100;
  if (year < 1000) return 0;  // the day or month of another form
  for (std::int32_t* field : {&month, &day, &hour, &minute, &second}) {
    fields.SkipSeparator();
    if (fields.Read(2, *field)) continue;
    if (fields.HasMoreDigits()) return 0;  // a month in words
    break;
  }
  if (day < 1 || day > 31 || month < 1 || month > 12 || hour > 23 || minute > 59 || second > 59) return 0;

  if (zoneAt < rest.size()) {
    std::int32_t zoneHours = 0, zoneMinutes = 0;
    if (rest[zoneAt] != 'Z') {
      FieldReader zone(rest.substr(zoneAt + 1));
      if (zone.Read(2, zoneHours)) {
        zone.SkipSeparator();
        zone.Read(2, zoneMinutes);
      }
      if (zoneHours > 23 || zoneMinutes > 59) return 0;
    }
    zoneSign_ = rest[zoneAt] == '-' ? -1 : 1;
    zoneHours_ = zoneHours;
    zoneMinutes_ = zoneMinutes;
    second -= OffsetSeconds(zoneSign_, zoneHours_, zoneMinutes_);
  }
  Set(day, month, year, hour, minute, second, true);
  return longYear ? 2 : 1;
}

void GDateTime::FormatDate(GString& out, bool utc, const GString& pattern) const {
  const GDateTime shown = utc ? *this : ToLocal();
  GString text = pattern.IsEmpty() ? LookupMessage(2413) : pattern;
  text.Format3(GString::GStringFromLong(shown.day_), LookupMessage(static_cast<std::uint32_t>(2400 + shown.month_)),
               GString::GStringFromLong(shown.year_));
  out = text;
}

void GDateTime::FormatTime(GString& out, bool utc, const GString& pattern) const {
  const GDateTime shown = utc ? *this : ToLocal();
  GString text = pattern.IsEmpty() ? LookupMessage(2414) : pattern;
  text.Format3(TwoDigits(shown.second_), TwoDigits(shown.minute_), TwoDigits(shown.hour_));
  out = text;
}
