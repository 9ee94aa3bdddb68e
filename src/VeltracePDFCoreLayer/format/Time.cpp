/*
 * Converts between the toolkit's dates, split into year, month and so on, and optional whole
 * seconds in UTC.
 */
#include "VeltracePDFCoreLayer/format/Time.h"

#include <algorithm>

#include "PDFObjectLayer/metadata/TXMPUtils.h"

VT2::Time VT2::Now() { return std::time(nullptr); }

VT2::Time VT2::TimeFromXMPDate(XMP_DateTime date) {
  TXMPUtils::ConvertToUTCTime(date);
  std::tm clock{};
  clock.tm_year = date.year - 1900;
  // A date may lack its month or day, which are then 0: a bare 2020 becomes 1 January. std::tm
  // counts months from 0.
  clock.tm_mon = std::max(date.month, 1) - 1;
  clock.tm_mday = std::max(date.day, 1);
  clock.tm_hour = date.hour, clock.tm_min = date.minute, clock.tm_sec = date.second;
  return timegm(&clock);
}

XMP_DateTime VT2::XMPDateFromTime(std::time_t time) {
  std::tm clock{};
  gmtime_r(&time, &clock);
  XMP_DateTime date;
  date.year = clock.tm_year + 1900, date.month = clock.tm_mon + 1, date.day = clock.tm_mday;
  date.hasTime = true;
  date.hour = clock.tm_hour, date.minute = clock.tm_min, date.second = clock.tm_sec;
  return date;
}
