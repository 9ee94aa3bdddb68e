/*
 * Fills a number table in rising, wild and falling order, then checks that lookup finds each value
 * and that ForEach visits the numbers in rising order.
 */
#include "pdf-core/objects/GANumberTable.h"

#include <gtest/gtest.h>

namespace {

// Wild numbers, which stay apart, must not cost anything with each of the others.
TEST(GANumberTable, TakesNumbersInAnyOrder) {
  constexpr std::uint32_t kCount = 50000;
  GANumberTable<std::uint32_t> table;
  std::vector<std::uint32_t> numbers;
  for (std::uint32_t i = 0; i < kCount; ++i) numbers.push_back(4000000000u + i);
  for (std::uint32_t i = 1; i < kCount; ++i) numbers.push_back(i);
  // Even numbers falling from 500000 to 400002, so they meet none of the numbers before them and
  // the final count can equal the list's size.
  for (std::uint32_t i = 0; i < kCount; ++i) numbers.push_back(10 * kCount - 2 * i);
  for (const std::uint32_t number : numbers) table.Make(number) = number;
  for (const std::uint32_t number : numbers) {
    const std::uint32_t* found = table.Find(number);
    ASSERT_TRUE(found && *found == number) << number;
  }
  std::size_t count = 0;
  std::uint32_t last = 0;
  table.ForEach([&](std::uint32_t number, std::uint32_t value) {
    // ForEach may also visit places that were not filled. Number 0 is not made above, so a value
    // of 0 marks such a place.
    if (value == 0) return;
    EXPECT_EQ(value, number);
    EXPECT_LT(last, number);
    last = number;
    ++count;
  });
  EXPECT_EQ(count, numbers.size());
}

}  // namespace
