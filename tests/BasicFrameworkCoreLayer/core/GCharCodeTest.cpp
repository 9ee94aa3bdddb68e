/*
 * Checks how character codes compare, change and convert, then how ranges of codes measure
 * themselves and how interned names match. A code is a run of bytes whose length is part of its
 * value, so the cases pair equal numbers of different lengths. Code builds one from raw bytes,
 * zero bytes included.
 */
#include "BasicFrameworkCoreLayer/core/GCharCode.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"

namespace {

GCharCode Code(std::string_view bytes) { return GCharCode(GBuffer(bytes)); }

TEST(GCharCode, OrdersByLengthFirst) {
  // Sorted, so i < j is the answer for each pair. One byte FF comes before 00 FF, though both are
  // the number 255. Explicit lengths keep zero bytes that would otherwise end the literal.
  const std::string_view ordered[] = {"", "\xFF", {"\0\xFF", 2}, "\x01\x02", {"\0\0\0", 3}, "12345678", "12345679"};
  for (std::size_t i = 0; i < std::size(ordered); ++i) {
    for (std::size_t j = 0; j < std::size(ordered); ++j) {
      EXPECT_EQ(Code(ordered[i]) < Code(ordered[j]), i < j) << i << ' ' << j;
      EXPECT_EQ(Code(ordered[i]) == Code(ordered[j]), i == j);
    }
  }
}

TEST(GCharCode, CountsInItsLength) {
  GCharCode code(0x1234, 3);
  EXPECT_EQ(code.View(), std::string_view("\0\x12\x34", 3));
  code.SetNumber(0x1234, 1);
  EXPECT_EQ(code.View(), "\x34");
  // A length of 5 is refused, and the code keeps its former byte.
  code.SetNumber(1, 5);
  EXPECT_EQ(code.View(), "\x34");
  code.SetUInt16(0xFFFF);
  // Wraps within two bytes instead of growing to a third.
  code.Add(1);
  EXPECT_EQ(code.View(), std::string_view("\0\0", 2));
  EXPECT_EQ(Code("12345").ToNumber(), 0u);

  GBuffer units;
  GCharCode(std::uint16_t{0x0041}).ToUTF16Buffer(units);
  EXPECT_EQ(units.GetUnit(0), 0x41);
  code.AssignUTF16Buffer(units);
  EXPECT_EQ(code.ToNumber(), 0x41u);
}

TEST(GCharCode, RangesKnowTheirSize) {
  EXPECT_EQ(GCharCodeRange(0x20, 0x7E, 2).Size(), 95);
  // Both ends count: 0x9FFC - 0x8140 is 7868, plus one.
  EXPECT_EQ(GCharCodeRange(0x8140, 0x9FFC, 2).Size(), 7869);
  EXPECT_EQ(GCharCodeRange(0, 0xFFFFFFFF, 4).Size(), std::int64_t{1} << 32);
  GCharCodeRange range;
  EXPECT_EQ(range.Size(), 0);
  // The empty range takes its length from the new end and starts at 0.
  range.SetHigh(GCharCode(5, 2));
  EXPECT_EQ(range, GCharCodeRange(0, 5, 2));
  range.Set("abcde", "abcdz", 5);
  EXPECT_EQ(range.Size(), 0);
  EXPECT_EQ(range.GetHigh().View(), "abcdz");
}

TEST(GInternedName, IsOneEntryForOneText) {
  std::string bytes = "Key";
  const GInternedName name{std::string_view(bytes)};
  bytes = "xxx";  // names keep nothing of the caller's
  EXPECT_EQ(name, GInternedName("Key"));
  EXPECT_EQ(name, "Key"_name);
  EXPECT_EQ(name.Hash(), GBuffer("Key").Hash());
  EXPECT_FALSE(GInternedName("key") == name);
  EXPECT_FALSE(GInternedName("") == GInternedName());
  EXPECT_TRUE(GInternedName().GetText().IsEmpty());
}

}  // namespace
