/*
 * Turns a path into the region of pixels it paints. RasterisePath() brings a small but distant
 * path near the origin, then ScanConvert() picks a way by the mode: pixel rectangles straight from
 * their box, strokes through StrokeToRegion(), the rest flattened into an EdgeTable and scanned.
 * RasteriseCoverage() runs this up to twice and cuts the result to its area.
 */
#include "renderer/GraphicsTools/regions/RasterisePath.h"

#include <algorithm>
#include <cmath>

#include "renderer/GraphicsTools/Exception.h"
#include "renderer/GraphicsTools/regions/EdgeTable.h"
#include "renderer/GraphicsTools/regions/StrokePath.h"

namespace GraphicsTools {
namespace {

constexpr double kHighestWithDropouts = 40;
constexpr double kFarthestOrigin = 1 << 30;
constexpr double kCoverageFlatness = 0.2;

[[noreturn]] void ThrowScanFailure() { throw Exception("Scan-conversion of path failed"); }

EdgeTable MakeEdges(const RasterPath& path, std::int32_t y0, std::int32_t y1, double tolerance) {
  EdgeTable edges(y0, y1);
  // One row more on either side, so that curves are followed a little beyond the rows scanned.
  const GRect window = {-kCoordinateLimit, y0 - 1.0, kCoordinateLimit, y1 + 1.0};
  for (const Polyline& line : path.Flatten(tolerance, window)) edges.AddPolygon(line.points);
  return edges;
}

Ress ScanConvert(const RasterPath& path, std::int32_t y0, std::int32_t y1, const PaintSpec& spec) {
  const GRect box = path.GetBox();
  if (spec.mode != PaintMode::kCentre && path.GetSegments()[0].type != RasterPath::kMove) ThrowScanFailure();
  switch (spec.mode) {
    case PaintMode::kTouch:
    case PaintMode::kTouchClip:
    case PaintMode::kTouchEvenOdd:
    case PaintMode::kTouchClipEvenOdd:
      if (path.IsPixelRectangle()) return MakeTouchRect(box);
      return MakeEdges(path, y0, y1, spec.flatness)
          .ScanTouchEdges(spec.mode == PaintMode::kTouchEvenOdd || spec.mode == PaintMode::kTouchClipEvenOdd);
    case PaintMode::kStroke:
      if (!spec.stroke) break;
      return StrokeToRegion(path, y0, y1, *spec.stroke, spec.flatness);
    case PaintMode::kCentre:
      if (path.IsPixelRectangle())
        return MakeCentreRect({box.x0, std::max<double>(box.y0, y0), box.x1, std::min<double>(box.y1, y1)});
      return MakeEdges(path, y0, y1, 1).ScanCentreEdges(false);
    // Takes all rows within the limit instead of y0 to y1. Dropouts are looked for only in shapes
    // less than 40 pixels high.
    case PaintMode::kCentreDropout: {
      const EdgeTable edges =
          MakeEdges(path, FloorToInt(-kCoordinateLimit), FloorToInt(kCoordinateLimit), spec.flatness);
      const Ress region = edges.ScanCentreEdges(true);
      return box.GetHeight() < kHighestWithDropouts ? edges.AddDropoutPixels(region) : region;
    }
  }
  ThrowScanFailure();
}

}  // namespace

Ress RasterisePath(const RasterPath& path, const PixelBox& clip, const PaintSpec& spec) {
  if (path.IsEmpty()) return {};
  const GRect box = path.GetBox();
  const double reach = std::max({std::abs(box.x0), std::abs(box.y0), std::abs(box.x1), std::abs(box.y1)});
  if (!(reach > kCoordinateLimit && reach < kFarthestOrigin) ||
      std::max(box.GetWidth(), box.GetHeight()) >= kCoordinateLimit) {
    return ScanConvert(path, clip.y0, clip.y1, spec);
  }
  // Small, but far away.
  const double dx = std::trunc(box.x0), dy = std::trunc(box.y0);
  // A box from 600000 to 600100 is scanned as 0 to 100 and moved back. Shifts by whole pixels keep
  // the fractions, and with them the choice of pixels.
  RasterPath moved = path;
  moved.Transform(GMatrix::Translation(-dx, -dy));
  // The clip rows move along. The stroke matrix can stay as it is, since stroking uses its linear
  // part alone.
  Ress region = ScanConvert(moved, FloorToInt(clip.y0 - dy), FloorToInt(clip.y1 - dy), spec);
  region.Translate(FloorToInt(dx), FloorToInt(dy));
  return region;
}

Ress RasteriseCoverage(const RasterPath& path, const PixelBox& area) {
  Ress region = RasterisePath(path, area, {PaintMode::kCentre, kCoverageFlatness});
  // A sliver from x = 3.1 to 3.3 holds no centre, but touches column 3.
  if (region.IsEmpty()) region = RasterisePath(path, area, {PaintMode::kTouch, kCoverageFlatness});
  return region.Intersect(Ress(area));
}

}  // namespace GraphicsTools
