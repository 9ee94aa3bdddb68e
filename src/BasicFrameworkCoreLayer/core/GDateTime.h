#pragma once

#include <cstdint>
#include <ctime>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

class GString;

// A moment in UTC together with the zone it is shown in. Comparing ignores the zone.
class GDateTime {
 public:
  GDateTime() = default;  // 1 January 1980
  static GDateTime Now();

  void Set(std::int32_t day, std::int32_t month, std::int32_t year, std::int32_t hour, std::int32_t minute,
           std::int32_t second, bool utc);
  void SetAndComputeZone(std::int32_t day, std::int32_t month, std::int32_t year, std::int32_t hour,
                         std::int32_t minute, std::int32_t second, bool utc);
  void SetNoon(std::int32_t day, std::int32_t month, std::int32_t year, bool utc);
  void SetFromTm(const std::tm& time, bool utc);
  void SetFromTime(std::time_t time);
  // A local time in the given zone.
  void SetWithZone(std::int32_t day, std::int32_t month, std::int32_t year, std::int32_t hour, std::int32_t minute,
                   std::int32_t second, std::int32_t zoneSign, std::int32_t zoneHours, std::int32_t zoneMinutes);
  void SetDate(std::int32_t day, std::int32_t month, std::int32_t year, bool utc);
  // Takes the zone that the machine had at the date's moment.
  void ComputeZone();
  std::tm ToTm() const;
  std::time_t ToTime() const;

  std::int32_t GetDay() const { return day_; }
  std::int32_t GetMonth() const { return month_; }
  std::int32_t GetYear() const { return year_; }
  std::int32_t GetHour() const { return hour_; }
  std::int32_t GetMinute() const { return minute_; }
  std::int32_t GetSecond() const { return second_; }
  std::int32_t GetZoneSign() const { return zoneSign_; }
  std::int32_t GetZoneHours() const { return zoneHours_; }
  std::int32_t GetZoneMinutes() const { return zoneMinutes_; }
  // The same moment with the fields of its zone: what a clock there shows.
  GDateTime ToLocal() const;

  std::int32_t Compare(const GDateTime& other) const;
  friend bool operator==(const GDateTime& a, const GDateTime& b) { return a.Compare(b) == 0; }

  void ToPDFString(GBuffer& out) const;
  // 1 read, 2 read from the faulty five-digit year form, 0 no date (the value stays).
  std::int32_t FromPDFString(const GBuffer& text);

  // Localised; an empty pattern means the language's own.
  void FormatDate(GString& out, bool utc, const GString& pattern) const;
  void FormatTime(GString& out, bool utc, const GString& pattern) const;

 private:
  std::int32_t day_ = 1, month_ = 1, year_ = 1980, hour_ = 0, minute_ = 0, second_ = 0;
  std::int32_t zoneSign_ = 1, zoneHours_ = 0, zoneMinutes_ = 0;
};
