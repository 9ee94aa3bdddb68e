/*
 * Checks the numeric helpers for tolerant comparison, polynomial roots, Bézier curves, segments,
 * polygons and polylines against values that can be worked out by hand. Most tests run a table of
 * cases, and some repeat a shape in the opposite direction, since the answer must not depend on
 * it.
 */
#include "BasicFrameworkCoreLayer/text/GGeometry.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

namespace {

TEST(GGeometry, ComparesWithinTheTolerance) {
  EXPECT_TRUE(GDoubleEqual(1.0, 1.00001));
  EXPECT_FALSE(GDoubleEqual(1000.0, 1000.01));
  // The difference of 0.01 is too large as an absolute one, but relative to 1000 it is 1e-5 and
  // within 1.6e-5.
  EXPECT_TRUE(GDoubleEqual(1000.0, 1000.01, 1.6e-05, true));
  // NaN counts as equal here, unlike with ==.
  EXPECT_TRUE(GDoubleEqual(std::nan(""), 1));
  // A value within the absolute tolerance must pass the relative test too when another one did not.
  EXPECT_FALSE(GDoubleEqual2(0, 1000, 1e-6, 1000.01, 1.6e-05, true));
  EXPECT_TRUE(GDoubleEqual4(1, 2, 3, 4, 1, 2, 3, 4));
  EXPECT_FALSE(GDoubleEqual3(1, 2, 3, 1, 2, 4));
  {
    // The scope replaces the default tolerance until the block ends; the check after it shows the
    // former one back in force.
    GToleranceScope exact(0, false);
    EXPECT_FALSE(GDoubleEqual(1.0, 1.00001));
  }
  EXPECT_TRUE(GDoubleEqual(1.0, 1.00001));
}

TEST(GGeometry, SolvesPolynomials) {
  const struct {
    double a, b, c, d;
    // -1 means that all coefficients are 0, so every x is a solution. Repeated roots of quadratics
    // and cubics are counted each time: x³ - 3x + 2 is (x - 1)²(x + 2) and gives 3.
    std::int32_t count;
    double roots[3];  // ascending
  } cases[] = {
      {0, 0, 0, 0, -1, {}},          {0, 1, 0, 1, 0, {}},          {0, 1, -3, 0, 2, {0, 3}},
      {0, 1, -4, 4, 2, {2, 2}},      {0, 0, 2, -8, 1, {4}},        {0, 0, 0, 1, 0, {}},
      {1, -6, 11, -6, 3, {1, 2, 3}}, {1, 0, 0, -8, 1, {2}},        {1, -1, 0, 0, 3, {0, 0, 1}},
      {1, 0, -3, 2, 3, {-2, 1, 1}},  {1, -3, 3, -1, 3, {1, 1, 1}}, {2, 0, 2, 0, 1, {0}},
  };
  for (const auto& c : cases) {
    double roots[3] = {};
    ASSERT_EQ(GSolveCubic(c.a, c.b, c.c, c.d, roots[0], roots[1], roots[2]), c.count) << c.a << ' ' << c.b;
    // The order of the roots is left open, hence the sort; a count of -1 would make an invalid
    // range.
    if (c.count > 0) std::sort(roots, roots + c.count);
    for (int i = 0; i < c.count; ++i) EXPECT_NEAR(roots[i], c.roots[i], 1e-7) << c.a << ' ' << c.b;
  }
}

TEST(GGeometry, MeasuresCurves) {
  double x0, y0, x1, y1;
  GBezierBounds(0, 0, 0, 10, 10, 10, 10, 0, x0, y0, x1, y1);
  // The height is 30t(1 - t), which peaks at 7.5 for t = 0.5, below the control points at 10.
  EXPECT_EQ((GRect{x0, y0, x1, y1}), (GRect{0, 0, 10, 7.5}));
  double dx, dy;
  GBezierTangent(0.5, 0, 0, 0, 10, 10, 10, 10, 0, dx, dy);
  // The tangent is the derivative at its full length, not a unit vector.
  EXPECT_EQ((GPoint{dx, dy}), (GPoint{15, 0}));
  GBezierTangent(0, 0, 0, 0, 10, 10, 10, 10, 0, dx, dy);
  EXPECT_EQ((GPoint{dx, dy}), (GPoint{0, 30}));
}

// Outlines of TrueType fonts become such curves: their cubic term is not zero but rounding noise.
TEST(GGeometry, BoundsParabolasWrittenAsCubicCurves) {
  const double from = 0.1, to = 0.3;
  for (int i = -100; i <= 100; ++i) {
    // This is the peak of the parabola with the values from, control and to. For i = 1 it is (0.03
    // - 0.49) / (0.4 - 1.4) = 0.46. No control value lies between the ends, so the extreme is
    // always inside the curve.
    const double control = i * 0.7, extreme = (from * to - control * control) / (from - 2 * control + to);
    double minX, minY, maxX, maxY;
    GBezierBounds(0, from, 1, from + 2 * (control - from) / 3, 2, to + 2 * (control - to) / 3, 3, to, minX, minY, maxX,
                  maxY);
    EXPECT_NEAR(extreme, i > 0 ? maxY : minY, 1e-9) << control;
  }
}

TEST(GGeometry, IntersectsSegments) {
  const struct {
    double s[8];
    // 0 is a crossing within both segments, 1 one that only their extended lines have, 2 parallel
    // lines and 3 segments on one line.
    std::int32_t result;
    GPoint point;
  } cases[] = {
      {{0, 0, 2, 2, 0, 2, 2, 0}, 0, {1, 1}},
      {{0, 0, 1, 0, 0, 1, 1, 1}, 2, {}},
      {{0, 0, 2, 0, 1, 0, 3, 0}, 3, {}},
      {{0, 0, 1, 1, 3, 0, 2, 1}, 1, {1.5, 1.5}},
  };
  for (const auto& c : cases) {
    GPoint p;
    const double* s = c.s;
    EXPECT_EQ(GSegmentIntersection(s[0], s[1], s[2], s[3], s[4], s[5], s[6], s[7], p.x, p.y), c.result);
    EXPECT_EQ(p, c.point);
  }
}

TEST(GGeometry, FindsPointsInPolygons) {
  GPoint square[] = {{0, 0}, {2, 0}, {2, 2}, {0, 2}};
  GPoint triangle[] = {{0, 0}, {4, 0}, {0, 4}};
  for (int orientation = 0; orientation < 2; ++orientation) {
    EXPECT_TRUE(GPointInPolygon(1, 1, square, 4));
    EXPECT_FALSE(GPointInPolygon(3, 1, square, 4));
    EXPECT_FALSE(GPointInPolygon(-1, 1, square, 4));
    EXPECT_TRUE(GPointInPolygon(1, 1, triangle, 3));
    // (3, 3) lies in the bounding box of the triangle but beyond its slanted side x + y = 4.
    EXPECT_FALSE(GPointInPolygon(3, 3, triangle, 3));
    std::reverse(std::begin(square), std::end(square));
    std::reverse(std::begin(triangle), std::end(triangle));
  }
  EXPECT_FALSE(GPointInPolygon(0, 0, nullptr, 0));
}

TEST(GGeometry, PolylinesMeetRectangles) {
  const struct {
    GPoint from, to;
    // The third line passes the corner at (0, 11), though its bounding box overlaps the rectangle.
    // Running along an edge counts as meeting.
    bool meets;
  } cases[] = {
      {{1, 1}, {9, 9}, true},    {{-5, 5}, {15, 5}, true}, {{-4, 7}, {4, 15}, false},  {{-1, 7}, {7, 15}, true},
      {{11, 0}, {11, 9}, false}, {{5, -5}, {5, 20}, true}, {{-5, 10}, {15, 10}, true},
  };
  for (const auto& c : cases) {
    const GPoint line[] = {c.from, c.to}, back[] = {c.to, c.from};
    EXPECT_EQ(GPolylineMeetsRect(line, 2, 0, 0, 10, 10), c.meets) << c.from.x << ' ' << c.from.y;
    EXPECT_EQ(GPolylineMeetsRect(back, 2, 0, 0, 10, 10), c.meets) << c.from.x << ' ' << c.from.y;
  }
  const GPoint inside{5, 5};
  // A single point has no segment and so meets nothing, even inside.
  EXPECT_FALSE(GPolylineMeetsRect(&inside, 1, 0, 0, 10, 10));
}

}  // namespace
