/*
 * Checks how paths become pixel regions, filled under different rules or stroked with caps, joins
 * and dashes. Small helpers build paths and rasterise them within a box, and the regions are
 * compared with exact rectangles, areas or single pixels chosen near an edge. The last test feeds
 * in extreme or malformed input, where an Exception is an accepted outcome.
 */
#include "renderer/GraphicsTools/regions/RasterisePath.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>

#include "renderer/GraphicsTools/Exception.h"
#include "renderer/GraphicsTools/regions/StrokePath.h"

namespace GraphicsTools {
namespace {

constexpr PixelBox kSheet = {0, 0, 400, 400};

// The path is left open, so filling it relies on the rasteriser to join the last point to the
// first.
RasterPath Lines(std::initializer_list<GPoint> points) {
  RasterPath path;
  for (const GPoint& point : points) path.IsEmpty() ? path.Moveto(point) : path.Lineto(point);
  return path;
}

// Four Bezier curves form the circle; control points 0.5523 r from the ends approximate a quarter
// arc. Two circles added this way run in the same direction.
void AddCircle(RasterPath& path, double r) {
  const double k = 0.5523 * r, c = 200;
  path.Moveto({c + r, c});
  path.Curveto({c + r, c + k}, {c + k, c + r}, {c, c + r});
  path.Curveto({c - k, c + r}, {c - r, c + k}, {c - r, c});
  path.Curveto({c - r, c - k}, {c - k, c - r}, {c, c - r});
  path.Curveto({c + k, c - r}, {c + r, c - k}, {c + r, c});
  path.Closepath();
}

// The result is clipped, so pixels returned beyond the box do not affect comparisons.
Ress Filled(const RasterPath& path, PaintMode mode, const PixelBox& box = kSheet) {
  return RasterisePath(path, box, {mode, 0.1}).Intersect(Ress(box));
}

Ress Stroked(const RasterPath& path, const StrokeParams& params, const PixelBox& box = kSheet) {
  return RasterisePath(path, box, {PaintMode::kStroke, 0.1, &params}).Intersect(Ress(box));
}

TEST(RasterisePathTest, TheRuleDecidesWhichPixelsBelong) {
  const RasterPath box = Lines({{10.7, 10.7}, {20.3, 10.7}, {20.3, 20.3}, {10.7, 20.3}});
  // The edges at 10.7 and 20.3 touch pixels 10 to 20, but only the centres from 11.5 to 19.5 lie
  // inside. The box's upper bounds are exclusive, hence 21 and 20.
  EXPECT_EQ(Filled(box, PaintMode::kTouch), Ress({10, 10, 21, 21}));
  EXPECT_EQ(Filled(box, PaintMode::kCentre), Ress({11, 11, 20, 20}));

  const RasterPath sliver = Lines({{10.1, 10}, {10.3, 10}, {10.3, 30}, {10.1, 30}});
  // Between 10.1 and 10.3 the shape misses the centre at 10.5, so the plain rule loses it and
  // dropout control keeps column 10.
  EXPECT_TRUE(Filled(sliver, PaintMode::kCentre).IsEmpty());
  EXPECT_EQ(Filled(sliver, PaintMode::kCentreDropout), Ress({10, 10, 11, 30}));

  RasterPath ring;
  AddCircle(ring, 150);
  AddCircle(ring, 50);
  // Both circles turn the same way, so the inner disc has winding number 2 and is filled; the area
  // is that of the large circle. The even-odd rule leaves a hole there.
  EXPECT_NEAR(Filled(ring, PaintMode::kCentre).GetArea(), std::numbers::pi * 150 * 150, 100);
  EXPECT_TRUE(Filled(ring, PaintMode::kTouch).Contains(200, 200));
  EXPECT_FALSE(Filled(ring, PaintMode::kTouchEvenOdd).Contains(200, 200));
  EXPECT_TRUE(Filled(ring, PaintMode::kCentre).Subtract(Filled(ring, PaintMode::kTouch)).IsEmpty());
}

TEST(RasterisePathTest, BandsAddUpToTheWhole) {
  RasterPath path;
  AddCircle(path, 133.3);
  const StrokeParams params = {.halfWidth = 7, .dashArray = {30, 11}};
  Ress filled, stroked;
  // Rendering in ten bands must give the same pixels as one pass, so the dash pattern may not
  // depend on where a band starts.
  for (std::int32_t y = 0; y < 400; y += 40) {
    filled = filled.Unite(Filled(path, PaintMode::kTouch, {0, y, 400, y + 40}));
    stroked = stroked.Unite(Stroked(path, params, {0, y, 400, y + 40}));
  }
  EXPECT_EQ(filled, Filled(path, PaintMode::kTouch));
  EXPECT_EQ(stroked, Stroked(path, params));
}

TEST(RasterisePathTest, StrokesHaveTheirCapsJoinsAndDashes) {
  const RasterPath line = Lines({{100, 100}, {200, 100}});
  EXPECT_EQ(Stroked(line, {.halfWidth = 10}), Ress({100, 90, 200, 110}));
  EXPECT_EQ(Stroked(line, {.halfWidth = 10, .cap = StrokeParams::kSquareCap}), Ress({90, 90, 210, 110}));
  const Ress round = Stroked(line, {.halfWidth = 10, .cap = StrokeParams::kRoundCap});
  EXPECT_TRUE(round.Contains(91, 100) && round.Contains(208, 100) && !round.Contains(91, 91));
  // Phase 10 leaves 30 of the first dash, up to 130. The single entry 40 also serves as the gap,
  // so the next dash starts at 170.
  EXPECT_EQ(Stroked(line, {.halfWidth = 10, .dashPhase = 10, .dashArray = {40}}),
            Ress({100, 90, 130, 110}).Unite(Ress({170, 90, 200, 110})));
  // The matrix shapes the pen, not the path: the line stays at y 100 while its half width grows
  // from 10 to 30.
  EXPECT_EQ(Stroked(line, {.matrix = {1, 0, 0, 3, 0, 0}, .halfWidth = 10}), Ress({100, 70, 200, 130}));

  for (const double side : {-1.0, 1.0}) {
    const RasterPath corner = Lines({{100, 200}, {200, 200}, {200, 200 + side * 100}});
    // The probed pixel lies reach units from the corner on both axes, on the outer side of the
    // turn. With half width 20 the miter tip is at 20, the round join ends near 14.1 and the bevel
    // at 10. A right angle has a miter ratio of about 1.414, so limit 1.5 keeps the tip and 1.4
    // cuts it to a bevel.
    const auto covers = [&](StrokeParams::Join join, double limit, double reach) {
      return Stroked(corner, {.halfWidth = 20, .join = join, .miterLimit = limit})
          .Contains(FloorToInt(200 + reach), FloorToInt(200 - side * reach));
    };
    EXPECT_TRUE(covers(StrokeParams::kMiterJoin, 1.5, 18.5));
    EXPECT_FALSE(covers(StrokeParams::kMiterJoin, 1.4, 12.5));
    EXPECT_TRUE(covers(StrokeParams::kRoundJoin, 10, 12.5));
    EXPECT_FALSE(covers(StrokeParams::kRoundJoin, 10, 16.5));
    EXPECT_TRUE(covers(StrokeParams::kBevelJoin, 10, 7.5));
    EXPECT_FALSE(covers(StrokeParams::kBevelJoin, 10, 12.5));
  }

  const Ress crossing = Stroked(Lines({{50, 50}, {150, 150}, {150, 50}, {50, 150}}), {.halfWidth = 5});
  EXPECT_TRUE(crossing.Contains(100, 100));
  // Even a stroke of zero width marks at least one pixel for each of the 100 columns it crosses.
  EXPECT_GE(Stroked(Lines({{10, 10}, {110, 60}}), {.halfWidth = 0}).GetArea(), 100);
}

TEST(RasterisePathTest, WildCoordinatesEndWell) {
  EXPECT_EQ(Filled(Lines({{-1e30, -1e30}, {1e30, -1e30}, {0, 1e30}}), PaintMode::kTouch), Ress(kSheet));
  for (const double wild : {3e9, 1e300, std::numeric_limits<double>::infinity(), std::nan("")}) {
    RasterPath path = Lines({{10, 10}, {wild, 50}});
    path.Curveto({-wild, wild}, {20, -wild}, {30, 300});
    for (const PaintMode mode :
         {PaintMode::kTouch, PaintMode::kCentre, PaintMode::kCentreDropout, PaintMode::kStroke}) {
      const StrokeParams params = {.halfWidth = 3, .dashArray = {1e-9, 200}};
      // Either a region or the library's own Exception will do; another exception type would fail
      // the test.
      try {
        RasterisePath(path, kSheet, {mode, 0.1, &params});
      } catch (const Exception&) {
      }
    }
  }
  RasterPath headless;
  // Adding a line without a starting point is accepted here; the error comes when the path is
  // rasterised.
  headless.Lineto({1, 1});
  EXPECT_THROW(Filled(headless, PaintMode::kTouch), Exception);
  // Dashes and gaps of 0.0005 would cut the line of length 200 into 400,000 pieces, which is
  // refused.
  EXPECT_THROW(Stroked(Lines({{0, 10}, {200, 10}}), {.halfWidth = 3, .dashArray = {5e-4}}), Exception);
}

}  // namespace
}  // namespace GraphicsTools
