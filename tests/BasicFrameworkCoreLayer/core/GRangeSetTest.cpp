/*
 * Checks GRangeSet mostly through text: Make parses a set, an operation changes or combines it,
 * and Text writes it back in normal form. Tables of cases pin down the result codes of Parse,
 * AddRange and CompareTo. The last test compares the ranges with a std::set of single values after
 * pseudo-random additions.
 */
#include "BasicFrameworkCoreLayer/core/GRangeSet.h"

#include <set>
#include <string>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GString.h"

namespace {

// The offset is added to each number shown, so "0-2,6" with offset 1 reads "1-3,7".
std::string Text(const GRangeSet& set, std::int32_t offset = 0) {
  GString text;
  set.ToString(text, offset, GString(","), GString("-"));
  return text.ToUTF8();
}

GRangeSet Make(const char* text) { return GRangeSet(GString(text)); }

TEST(GRangeSet, ReadsWhatPeopleType) {
  // Result 0 means the whole text was read, 1 that the set keeps its old content, and 2 that it
  // holds what was read before the fault. Reversed bounds are swapped, too large numbers stop at
  // 2147483647, and "1-,3" shrinks to "1-" because 3 already lies within.
  const struct {
    const char* text;
    std::int32_t result;
    const char* read;
  } cases[] = {
      {"1 - 3 , 5", 0, "1-3,5"},
      {"5,1-3,4", 0, "1-5"},
      {"8-", 0, "8-"},
      {"-", 0, "-"},
      {"-5", 0, "-5"},
      {"-5-3", 0, "-5-3"},
      {"-9--3", 0, "-9--3"},
      {"--3", 0, "--3"},
      {"3-1", 0, "1-3"},
      {"1-,3", 0, "1-"},
      {"99999999999", 0, "2147483647"},
      {"1-3,a", 1, "7"},  // as it was
      {"1 3", 1, "7"},
      {"1-3 5", 1, "7"},
      {"1-3,", 2, "1-3"},
      {"1-3-5", 2, "1-3"},
      {",1", 2, ""},
      {"1--", 2, ""},
      {"", 2, ""},
  };
  for (const auto& c : cases) {
    // Starting with 7 shows whether Parse replaced the old content or left it.
    GRangeSet set = Make("7");
    EXPECT_EQ(set.Parse(GBuffer(c.text)), c.result) << c.text;
    EXPECT_EQ(Text(set), c.read) << c.text;
  }
  EXPECT_EQ(Text(Make("0-2,6"), 1), "1-3,7");
  GString compact;
  // Three ranges exceed the limit of 2, so only the outer bounds are written, gaps and all.
  Make("1-3,5,9-12").ToStringCompact(compact, 2, GString(" to "), 0, GString(","), GString("-"));
  EXPECT_EQ(compact.ToUTF8(), "1 to 12");
}

TEST(GRangeSet, TellsWhatAddingDid) {
  // Result 0 means that nothing was new, 1 that no value was there before, and 3 that some were.
  // Neighbours merge as well: 6 joins 5 and 7 into "5-7".
  const struct {
    const char* set;
    std::int32_t first, last, result;
    const char* then;
  } cases[] = {
      {"5,7", 6, 6, 1, "5-7"}, {"2-4", 1, 3, 3, "1-4"},
      {"1-4", 2, 3, 0, "1-4"}, {"1-3,6-7,10-15", 2, 12, 3, "1-15"},
      {"5", 9, 8, 1, "5,8-9"}, {"1-3,5-6", 3, 5, 3, "1-6"},
      {"5-6", 1, 9, 3, "1-9"},
  };
  for (const auto& c : cases) {
    GRangeSet set = Make(c.set);
    EXPECT_EQ(set.AddRange(c.first, c.last), c.result) << c.set;
    EXPECT_EQ(Text(set), c.then) << c.set;
  }
  GRangeSet set;
  // A negative count runs downwards from the start: 10, 9, 8.
  set.AddCount(10, -3);
  EXPECT_EQ(Text(set), "8-10");
  set.SetAll();
  EXPECT_EQ(set.AddValue(3), 0);
  // The full set has more values than an int32 can count, so the count stops at the maximum.
  EXPECT_EQ(set.GetCount(), 2147483647);
  EXPECT_TRUE(set.Contains(-7));
}

TEST(GRangeSet, ComparesAndIntersects) {
  // CompareTo gives 1 for equal sets, 0 when a lies within b, and 2 when a has values that b
  // lacks.
  const struct {
    const char *a, *b;
    std::int32_t result;  // of a.CompareTo(b)
    const char* common;
  } cases[] = {
      {"1-10", "5-20,30-40", 2, "5-10"}, {"1-3,5", "1-3,5", 1, "1-3,5"}, {"2", "1-3,5", 0, "2"},
      {"1-3", "1-3,5", 0, "1-3"},        {"1-9", "2,4-6", 2, "2,4-6"},   {"-", "3-", 2, "3-"},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Make(c.a).CompareTo(Make(c.b)), c.result) << c.a;
    EXPECT_EQ(Text(GRangeSet(Make(c.a), Make(c.b))), c.common) << c.a;
    EXPECT_EQ(Text(GRangeSet(Make(c.b), Make(c.a))), c.common) << c.a;
  }
  EXPECT_EQ(GRangeSet().CompareTo(GRangeSet()), 1);
}

TEST(GRangeSet, HoldsTheSameAsASet) {
  std::uint32_t state = 7;
  const auto random = [&state](std::uint32_t limit) {
    // A fixed seed repeats the same sequence in each run. The upper bits are used because the low
    // bits of such a generator repeat after short periods.
    state = state * 1664525 + 1013904223;
    return static_cast<std::int32_t>((state >> 16) % limit);
  };
  for (int round = 0; round < 50; ++round) {
    GRangeSet ranges;
    std::set<std::int32_t> values;
    for (int i = 0; i < 12; ++i) {
      const std::int32_t first = random(60), last = first + random(6);
      ranges.AddRange(first, last);
      for (std::int32_t value = first; value <= last; ++value) values.insert(value);
    }
    ASSERT_EQ(ranges.GetCount(), static_cast<std::int32_t>(values.size()));
    std::int32_t lowest, highest;
    ranges.GetBounds(lowest, highest);
    EXPECT_EQ(lowest, *values.begin());
    EXPECT_EQ(highest, *values.rbegin());
    // Values lie between 0 and 64, so this span also looks past both ends; GetNext returns its
    // argument when nothing higher exists.
    for (std::int32_t value = -2; value < 70; ++value) {
      const auto next = values.upper_bound(value);
      EXPECT_EQ(ranges.Contains(value), values.count(value) == 1);
      EXPECT_EQ(ranges.GetNext(value), next == values.end() ? value : *next);
    }
    std::int32_t before = -10, first = 0, length = 0;
    for (std::int32_t i = 0; i < ranges.GetRangeCount(); ++i) {
      ranges.GetRange(i, first, length);
      // More than before + 1 means that ranges are sorted and neither overlap nor touch; touching
      // ones should have been merged.
      EXPECT_GT(first, before + 1);
      before = first + length - 1;
    }
  }
}

}  // namespace
