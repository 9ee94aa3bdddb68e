/*
 * Checks how sample positions are laid out by GSampleGrid and how values turn into integer samples
 * and back in GSampleEncoder and GSampleDecoder. Limits are given as pairs of lower and upper
 * bound, one pair for each dimension.
 */
#include "BasicFrameworkCoreLayer/core/GSampleGrid.h"

#include <cmath>
#include <vector>

#include <gtest/gtest.h>

namespace {

TEST(GSampleGrid, WalksTheFirstDimensionFastest) {
  // Two samples over 0 to 1 lie 1 apart, three over 0 to 10 lie 5 apart.
  GSampleGrid grid({0, 1, 0, 10}, GTable<std::int32_t>{2, 3});
  GTable<double> point;
  std::vector<std::vector<double>> points;
  while (grid.Next(point)) points.emplace_back(point.begin(), point.end());
  EXPECT_EQ(points, (std::vector<std::vector<double>>{{0, 0}, {1, 0}, {0, 5}, {1, 5}, {0, 10}, {1, 10}}));
  EXPECT_FALSE(grid.Next(point));

  // One sample leaves no step to divide the range by; the upper bound is taken.
  GSampleGrid single({2, 3}, 1);
  EXPECT_TRUE(single.Next(point));
  EXPECT_EQ(point[0], 3);
  EXPECT_FALSE(single.Next(point));
  EXPECT_FALSE(GSampleGrid({}, 4).Next(point));
}

TEST(GSampleEncoder, StaysWithinTheSampleWidth) {
  // The third range has no width, so scaling by it would divide by zero; its sample is 0. NaN
  // gives 0 too.
  const GSampleEncoder encoder({0, 1, -1, 1, 0, 0}, 8);
  GTable<std::uint32_t> samples;
  const struct {
    double values[3];
    GTable<std::uint32_t> samples;
  } cases[] = {
      {{0, -1, 0}, {0, 0, 0}},
      {{1, 1, 0}, {255, 255, 0}},
      {{1.01, 40, 0}, {255, 255, 0}},  // not 1, as the low byte of 257 would be
      {{-0.5, std::nan(""), 0}, {0, 0, 0}},
  };
  for (const auto& c : cases) {
    encoder.Encode(c.values, samples);
    EXPECT_EQ(samples, c.samples) << c.values[0];
  }

  double values[] = {255};
  GSampleDecoder({0, 1}, 8).Decode(values);
  EXPECT_EQ(values[0], 1);
  // This is 2^32 - 1, the largest 32-bit sample, and has to land exactly on the upper bound.
  values[0] = 4294967295.0;
  GSampleDecoder({-1, 1}, 32).Decode(values);
  EXPECT_EQ(values[0], 1);
}

}  // namespace
