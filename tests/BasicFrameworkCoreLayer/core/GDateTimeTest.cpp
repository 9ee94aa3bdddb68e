/*
 * Checks that dates are read from text, set from numbers, written and compared as moments,
 * whatever zone the machine is in. Zone switches the process to a given time zone for one scope,
 * and ToUTC turns a date into text that can be compared without its offset. A date carries both a
 * moment and the offset it was given in, so the tests look at the two separately.
 */
#include "BasicFrameworkCoreLayer/core/GDateTime.h"

#include <cstdlib>
#include <string>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GString.h"

namespace {

// The machine's time zone, by its own rules so that no zone files are needed.
class Zone {
 public:
  // The old value is copied before setenv, which may invalidate the storage getenv points into.
  // tzset makes the C library take up the new rules.
  explicit Zone(const char* rules) {
    if (const char* old = std::getenv("TZ")) old_ = old;
    setenv("TZ", rules, 1);
    tzset();
  }
  ~Zone() {
    // An empty old_ stands for a TZ that was not set, so the variable is removed again.
    old_.empty() ? unsetenv("TZ") : setenv("TZ", old_.c_str(), 1);
    tzset();
  }

 private:
  std::string old_;
};
// In these POSIX rules the sign counts westwards: CET-1 is one hour ahead of UTC, EST5 five hours
// behind. M3.5.0 is the last Sunday of March, M3.2.0 the second.
constexpr char kBerlin[] = "CET-1CEST,M3.5.0,M10.5.0/3", kNewYork[] = "EST5EDT,M3.2.0,M11.1.0";

// The moment in UTC, as a PDF date without a zone.
std::string ToUTC(const GDateTime& date) {
  GDateTime moment;
  // The getters give the fields in UTC, and the final true makes Set take them as such, so the
  // copy has no offset to write and ends in Z.
  moment.Set(date.GetDay(), date.GetMonth(), date.GetYear(), date.GetHour(), date.GetMinute(), date.GetSecond(), true);
  GBuffer text;
  moment.ToPDFString(text);
  return text.ToStdString();
}

TEST(GDateTime, ReadsPDFDates) {
  const struct {
    const char* text;
    // 0 for text that is not a date, 1 for a date, 2 for a date whose year is written as 19 and
    // the years since 1900: 191001001 is 1900 + 100, then 10 and 01.
    std::int32_t result;
    // utc shows the moment, written the same date with its own offset kept. Missing parts start at
    // the first month, first day and midnight, and a zero offset is written as Z.
    const char *utc, *written;
  } cases[] = {
      {"D:20240305120000+02'00'", 1, "D:20240305100000Z", "D:20240305120000+02'00'"},
      {"D:20240305120000+02'00", 1, "D:20240305100000Z", "D:20240305120000+02'00'"},
      {"D:20240305120000+05:30", 1, "D:20240305063000Z", "D:20240305120000+05'30'"},
      {"D:20230711000000-05'30'", 1, "D:20230711053000Z", "D:20230711000000-05'30'"},
      {"D:20240101010000+02'00'", 1, "D:20231231230000Z", "D:20240101010000+02'00'"},
      {"D:20240229233000-01'00'", 1, "D:20240301003000Z", "D:20240229233000-01'00'"},
      {"D:20230301003000+01'00'", 1, "D:20230228233000Z", "D:20230301003000+01'00'"},
      {"D:19000301003000+01'00'", 1, "D:19000228233000Z", "D:19000301003000+01'00'"},  // no leap year
      {"D:20000301003000+01'00'", 1, "D:20000229233000Z", "D:20000301003000+01'00'"},  // but this is one
      {"D:20240331023000Z", 1, "D:20240331023000Z", "D:20240331023000Z"},              // no such local time in Berlin
      {"D:20240331023000-00'00'", 1, "D:20240331023000Z", "D:20240331023000Z"},
      {"20240305", 1, "D:20240305000000Z", "D:20240305000000Z"},
      {"D:2024", 1, "D:20240101000000Z", "D:20240101000000Z"},
      {"D:19150314", 1, "D:19150314000000Z", "D:19150314000000Z"},
      {"D:191001001", 2, "D:20001001000000Z", "D:20001001000000Z"},
      {"D:191031231235959+01'00'", 2, "D:20031231225959Z", "D:20031231235959+01'00'"},
      {"2024-03-05T12:00:00+02:00", 1, "D:20240305100000Z", "D:20240305120000+02'00'"},
      {"D:2024-03-05T12:00:00.123Z", 1, "D:20240305120000Z", "D:20240305120000Z"},
      {"2024/03/05 12:30", 1, "D:20240305123000Z", "D:20240305123000Z"},
      {"2024-03-05", 1, "D:20240305000000Z", "D:20240305000000Z"},
      {"2024/3/5 9:30", 1, "D:20240305093000Z", "D:20240305093000Z"},
      {"2024.03", 1, "D:20240301000000Z", "D:20240301000000Z"},
      {"2024:03:05 12:30:00", 1, "D:20240305123000Z", "D:20240305123000Z"},  // as in photographs
      {"D:20240305 12:30:15", 1, "D:20240305123015Z", "D:20240305123015Z"},
      {"20240305T123015+01:00", 1, "D:20240305113015Z", "D:20240305123015+01'00'"},
      {"20240305T123015+0100", 1, "D:20240305113015Z", "D:20240305123015+01'00'"},
      {"2024 March 5", 0, "", ""},
      {"D:20240305120000+99'00'", 0, "", ""},
      {"Tue Mar  5 12:30:00 2024", 1, "D:20240305123000Z", "D:20240305123000Z"},
      {"5/3/2024 12:00:00", 0, "", ""},  // the third of May, or the fifth of March
      {"Tue Arm  5 12:30:00 2024", 0, "", ""},
      {"D:202", 0, "", ""},
      {"D;2024", 0, "", ""},
      {"D:20241301", 0, "", ""},
      {"D:20240132", 0, "", ""},
      {"D:2024010124", 0, "", ""},
      {"D:202+01'00'", 0, "", ""},
      {"Monday", 0, "", ""},
      {"", 0, "", ""},
  };
  // Text without an offset is read as UTC, so each case must give the same result under all three
  // rules.
  for (const char* rules : {"UTC0", kBerlin, kNewYork}) {
    const Zone zone(rules);
    for (const auto& c : cases) {
      GDateTime date;
      ASSERT_EQ(date.FromPDFString(GBuffer(c.text)), c.result) << c.text;
      if (c.result == 0) {
        // A failed read leaves the date as a new one, with no half-read parts.
        EXPECT_EQ(date, GDateTime()) << c.text;
        continue;
      }
      EXPECT_EQ(ToUTC(date), c.utc) << c.text;
      GBuffer written;
      date.ToPDFString(written);
      EXPECT_EQ(written.ToStdString(), c.written) << c.text;
    }
  }
}

TEST(GDateTime, TakesLocalTimes) {
  const Zone zone(kBerlin);
  GDateTime date;
  // Berlin is two hours ahead in July and one in January, so noon becomes 10:00 and then 11:00
  // UTC.
  date.Set(1, 7, 2024, 12, 0, 0, false);
  EXPECT_EQ(ToUTC(date), "D:20240701100000Z");
  date.Set(1, 1, 2024, 12, 0, 0, false);
  EXPECT_EQ(ToUTC(date), "D:20240101110000Z");
  // Month 13 of 2023 is January 2024, and 25:61 on the 31st is 02:01 on 1 February.
  date.Set(31, 13, 2023, 25, 61, 0, true);  // carried over
  EXPECT_EQ(ToUTC(date), "D:20240201020100Z");
  // Half past midnight, one hour ahead of UTC, is 23:30 on the day before, which in 2024 is 29
  // February. The local month is still March.
  date.SetWithZone(1, 3, 2024, 0, 30, 0, 1, 1, 0);
  EXPECT_EQ(ToUTC(date), "D:20240229233000Z");
  EXPECT_EQ(date.ToLocal().GetMonth(), 3);
  // That clock showed 00:30, and the new moment is 00:30 UTC on 10 May, not 23:30.
  date.SetDate(10, 5, 2025, false);  // keeps what the clock of its zone showed
  EXPECT_EQ(ToUTC(date), "D:20250510003000Z");

  const GDateTime now = GDateTime::Now();
  const std::time_t clock = std::time(nullptr);
  // The two clock readings are taken one after the other, so they may differ a little.
  EXPECT_NEAR(now.ToTime(), clock, 5);
  std::tm local{};
  localtime_r(&clock, &local);
  EXPECT_EQ(now.GetZoneHours(), local.tm_isdst ? 2 : 1);
}

// In summer and in winter, whatever the season is now.
TEST(GDateTime, TakesTheZoneOfItsOwnMoment) {
  const struct {
    const char *rules, *moment, *local;
  } kCases[] = {{kBerlin, "D:20240701100000Z", "D:20240701120000+02'00'"},
                {kBerlin, "D:20240101110000Z", "D:20240101120000+01'00'"},
                {kNewYork, "D:20250309065959Z", "D:20250309015959-05'00'"},
                {kNewYork, "D:20250309070000Z", "D:20250309030000-04'00'"}};
  for (const auto& row : kCases) {
    const Zone zone(row.rules);
    GDateTime date;
    date.FromPDFString(GBuffer(row.moment));
    // Only the offset changes; the moment read from the Z text stays.
    date.ComputeZone();
    GBuffer text;
    date.ToPDFString(text);
    EXPECT_EQ(text.ToStdString(), row.local);
  }
}

TEST(GDateTime, ComparesMoments) {
  GDateTime a, b;
  a.FromPDFString(GBuffer("D:20240305120000+02'00'"));
  // Both are 10:00 UTC, so differing offsets do not make two dates unequal.
  b.FromPDFString(GBuffer("D:20240305050000-05'00'"));
  EXPECT_EQ(a.Compare(b), 0);
  b.FromPDFString(GBuffer("D:20240305100001Z"));
  EXPECT_EQ(a.Compare(b), -1);
  EXPECT_EQ(b.Compare(a), 1);
}

TEST(GDateTime, WritesForPeople) {
  GDateTime date;
  // In UTC this is 23:07:03 on the day before. The flag true writes the UTC side, false the date's
  // own clock, hence March 4 and March 5.
  date.FromPDFString(GBuffer("D:20240305010703+02'00'"));
  GString text;
  date.FormatDate(text, true, GString());
  EXPECT_EQ(text.ToUTF8(), "March 4, 2024");
  date.FormatDate(text, false, GString());
  EXPECT_EQ(text.ToUTF8(), "March 5, 2024");
  // %1 is replaced by the day and %2 by the name of the month.
  date.FormatDate(text, false, GString("%1. %2"));
  EXPECT_EQ(text.ToUTF8(), "5. March");
  date.FormatTime(text, true, GString());
  EXPECT_EQ(text.ToUTF8(), "23:07:03");
}

}  // namespace
