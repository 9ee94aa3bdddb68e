/*
 * Checks the arithmetic of regions that are stored as spans with covers from 0 to 255. Regions are
 * spread out into a map of pixels by GridOf, where each operation can be compared with a plain
 * formula or with what the rasterizer sweeps. Small tests on dashes and on integer rectangles
 * follow.
 */
#include "renderer/coverage/GprScanlines.h"

#include <gtest/gtest.h>

#include <climits>
#include <map>
#include <random>

#include "renderer/GprBudget.h"
#include "renderer/coverage/GprRasterizer.h"
#include "renderer/coverage/GprStroker.h"

namespace {

using CoverGrid = std::map<std::pair<int, int>, int>;

CoverGrid GridOf(const GprScanlines& region) {
  CoverGrid grid;
  region.ForEachSpan(region.GetBounds(), [&](const GprSpan& span) {
    // A span has a cover for each pixel or, without covers, a single one for all. Pixels outside
    // the spans are absent from the map and read as 0.
    for (int x = span.x0; x < span.x1; ++x) grid[{x, span.y}] = span.covers ? span.covers[x - span.x0] : span.cover;
  });
  return grid;
}

GprScanlines RandomRegion(std::mt19937& random) {
  GprScanlines region;
  for (int y = -3; y < 4; ++y) {
    // A length is at most 5, the number of covers below, and the last pixel is 23 at most. Spans
    // touch or leave a gap of one, and a row ends early by chance, so empty rows occur as well.
    for (int x = -9, length; x < 20 && random() % 12 != 0; x += length + random() % 2) {
      length = 1 + random() % 5;
      const std::uint8_t covers[] = {255, std::uint8_t(random()), 255, 1, std::uint8_t(random())};
      random() % 2 ? region.AddSpan(x, length, covers[random() % 2]) : region.AddCells(x, length, covers);
    }
    region.EndRow(y);
  }
  return region;
}

TEST(Scanlines, OperationsAgreeWithAGridOfPixels) {
  std::mt19937 random(1);
  for (int round = 0; round < 100; ++round) {
    const GprScanlines a = RandomRegion(random), b = RandomRegion(random);
    GprScanlines both, rest, either, larger, again;
    GprIntersectScanlines(a, b, both);
    GprSubtractScanlines(a, b, rest);
    GprUniteScanlines(a, b, either);
    GprUpsampleScanlines(a, 3, -3, 4, larger);
    GprDownsampleScanlines(larger, 3, again);
    CoverGrid grids[] = {GridOf(a), GridOf(b), GridOf(both), GridOf(rest), GridOf(either), GridOf(again)};
    for (int i = 0; i < 7 * 35; ++i) {
      const std::pair at{i % 35 - 9, i / 35 - 3};
      const double p = grids[0][at], q = grids[1][at];
      // Covers that nearly agree are taken for the same edge and keep the smaller one: 128 and 128
      // stay 128, where the product would give 64. Others are multiplied, so 200 and 100 give 78.
      ASSERT_NEAR(grids[2][at], std::abs(p - q) <= 3 ? std::min(p, q) : p * q / 255, 2);
      ASSERT_NEAR(grids[3][at], p - p * q / 255, 2);
      ASSERT_NEAR(grids[4][at], p + q - p * q / 255, 2);
      ASSERT_EQ(grids[5][at], p);
    }
  }
}

TEST(Scanlines, RectanglesAreWhatTheScanConverterMakes) {
  GprBudget budget;
  GprRasterizer rasterizer(budget);
  const GIntRect clip{-4, -4, 9, 9};
  // In turn: broken borders, sides beyond the clip, a rectangle within one pixel, and a whole
  // pixel.
  for (const GRect& rect : {GRect{0.25, 1.5, 7.75, 6}, {-9, -2.1, 2.2, 30}, {1.2, 1.2, 1.7, 1.9}, {1, 1, 2, 2}}) {
    GprScanlines quick, swept;
    GprRectToScanlines(rect, {}, clip, rasterizer, quick);
    rasterizer.SetClipBox(clip);
    const GPoint corners[] = {{rect.x0, rect.y0}, {rect.x1, rect.y0}, {rect.x1, rect.y1}, {rect.x0, rect.y1}};
    rasterizer.AddPolygon(corners, {});
    rasterizer.Sweep(GprFillRule::kNonZero, swept);
    EXPECT_EQ(quick.GetBounds(), swept.GetBounds());
    CoverGrid wanted = GridOf(swept);
    for (const auto& [at, cover] : GridOf(quick)) EXPECT_NEAR(cover, wanted[at], 1);
  }
}

TEST(Scanlines, ClipsLeaveWhatLiesInsideThem) {
  GprBudget budget;
  GprRasterizer rasterizer(budget);
  const GIntRect clip{0, 0, 9, 9};
  GprScanlines box, turned, both;
  GprRectToScanlines({0.9, 1.9, 6.1, 6.1}, {}, clip, rasterizer, box);
  // The corners fall on 2, 2 and 6, 5 and 5.4, 5.8 and 1.4, 2.8, so the box covers each pixel that
  // is touched completely. Clipped with itself, the region mustn't get thinner at its borders
  // either.
  GprRectToScanlines({0, 0, 5, 1}, {0.8, 0.6, -0.6, 0.8, 2, 2}, clip, rasterizer, turned);
  for (const GprScanlines* region : {&box, &turned}) {
    GprIntersectScanlines(turned, *region, both);
    EXPECT_EQ(GridOf(both), GridOf(turned));
  }
}

TEST(Stroker, EmptyDashesBorrowTheirLength) {
  using Lengths = std::vector<double>;
  const std::pair<Lengths, Lengths> cases[] = {
      {{3}, {3, 3}}, {{0, 2}, {0.1, 1.9}}, {{0, 0, 0, 4}, {0.1, 0, 0, 3.9}}, {{0, 0}, {}}, {{3, -1}, {}}};
  for (const auto& [given, wanted] : cases) {
    EXPECT_EQ(GprStroker::NormalizeDashes(given, GprLineSettings::kButtCap), wanted);
  }
}

TEST(IntRect, TransformsKeepUnboundedSides) {
  EXPECT_EQ(GIntRect({0, 0, 10, 20}).Transform(GIntMatrix::Rotation(90)), GIntRect({-20, 0, 0, 10}));
  // INT_MAX means no border, so its mirror image is INT_MIN and not -INT_MAX.
  EXPECT_EQ(GIntRect({2, 3, INT_MAX, 7}).Transform({-1, 0, 0, 1, 0, 0}), GIntRect({INT_MIN, 3, -2, 7}));
  GIntPoint point{INT_MAX, INT_MIN};
  // Plain arithmetic would give x + y = -1 here.
  EXPECT_EQ(GIntMatrix::TransformPointUnbounded(point, {1, 0, 1, 1, 0, 0}), GIntPoint({INT_MAX, INT_MIN}));
  EXPECT_EQ(GIntRect::Enclosing({-0.5, 1, 10.1, 1e99}), GIntRect({-1, 1, 11, GIntRect::kMaxCoordinate}));
}

}  // namespace
