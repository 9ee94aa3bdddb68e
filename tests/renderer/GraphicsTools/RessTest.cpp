/*
 * Checks the set operations on pixel regions against a plain grid of bits, and the merging of
 * nearby parts. Random regions are copied pixel by pixel into a bitset, where the same operation
 * is done bit by bit and must give the same pixels.
 */
#include "renderer/GraphicsTools/regions/Ress.h"

#include <gtest/gtest.h>

#include <bitset>
#include <random>

namespace GraphicsTools {
namespace {

// Random rectangles end at 11 + 11 = 22 at most, so they fit the grid and the area can be compared
// with its bit count.
constexpr int kGridSide = 24;
using PixelGrid = std::bitset<kGridSide * kGridSide>;

PixelGrid ToGrid(const Ress& region) {
  PixelGrid grid;
  for (int i = 0; i < kGridSide * kGridSide; ++i) grid[i] = region.Contains(i % kGridSide, i / kGridSide);
  return grid;
}

Ress RandomRegion(std::mt19937& random) {
  Ress region;
  // No rectangles, or ones of zero width or height, bring in empty regions, and Xor cuts holes
  // where rectangles overlap.
  for (int count = random() % 5; count > 0; --count) {
    const int x = random() % 12, y = random() % 12, width = random() % 12, height = random() % 12;
    region = region.Xor(Ress({x, y, x + width, y + height}));
  }
  return region;
}

TEST(RessTest, SetOperationsAgreeWithAGridOfPixels) {
  // The fixed seed repeats the same regions on each run.
  std::mt19937 random(1);
  for (int round = 0; round < 300; ++round) {
    const Ress a = RandomRegion(random), b = RandomRegion(random);
    const PixelGrid first = ToGrid(a), second = ToGrid(b);
    ASSERT_EQ(a.GetArea(), static_cast<std::int64_t>(first.count()));
    ASSERT_EQ(ToGrid(a.Unite(b)), first | second);
    ASSERT_EQ(ToGrid(a.Intersect(b)), first & second);
    ASSERT_EQ(ToGrid(a.Subtract(b)), first & ~second);
    ASSERT_EQ(ToGrid(a.Xor(b)), first ^ second);
    ASSERT_EQ(a.Intersects(b), (first & second).any());
    // Equality must depend on the pixels alone, not on the operations that built the region.
    ASSERT_EQ(a.Subtract(b).Unite(a.Intersect(b)), a) << "equal sets are equal regions";
  }
}

TEST(RessTest, CompactingClosesSeamsOnly) {
  // A gap of one column closes and one of two stays, leaving 16 + 12 = 28 pixels. A hole one row
  // high is filled.
  Ress seam = Ress({0, 0, 4, 4}).Unite(Ress({5, 0, 9, 4})), gap = Ress({0, 0, 4, 4}).Unite(Ress({6, 0, 9, 4}));
  Ress hole = Ress({0, 0, 9, 3}).Subtract(Ress({2, 1, 6, 2}));
  for (Ress* region : {&seam, &gap, &hole}) region->Compact();
  EXPECT_EQ(seam, Ress({0, 0, 9, 4}));
  EXPECT_EQ(gap.GetArea(), 28);
  EXPECT_EQ(hole, Ress({0, 0, 9, 3}));
}

}  // namespace
}  // namespace GraphicsTools
