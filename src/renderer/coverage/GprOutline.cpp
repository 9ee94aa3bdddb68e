/*
 * Flattens paths into polygons, with the points in one run and, in figures_, the index range of
 * each figure and whether it is closed. Reset empties both and sets the scale by which AppendCurve
 * chooses its number of chords, so it belongs before the paths. AppendPath breaks segments down
 * into MoveTo, LineTo, AppendCurve and Close. These work on the last figure, whose points must
 * therefore be the last in points_.
 */
#include "renderer/coverage/GprOutline.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "renderer/GprException.h"

namespace {

constexpr double kCurveTolerance = 0.04;  // pixels
constexpr double kFewestChords = 3;       // a dot smaller than a pixel keeps its area
constexpr double kMostChords = 512;
constexpr std::size_t kMostOutlinePoints = 1 << 24;

void Widen(GRect& bounds, const GPoint& p) {
  bounds = {std::min(bounds.x0, p.x), std::min(bounds.y0, p.y), std::max(bounds.x1, p.x), std::max(bounds.y1, p.y)};
}

}  // namespace

// The larger singular value of the matrix, which is the most it stretches a length in some
// direction. Scaling by 3 and 2 gives (5 + 1) / 2 = 3, and a rotation gives 1.
double GprLargestScale(const GMatrix& m) {
  const auto length = [](double x, double y) { return std::sqrt(x * x + y * y); };
  return (length(m.a + m.d, m.b - m.c) + length(m.a - m.d, m.b + m.c)) / 2;
}

void GprOutline::Reset(double scale) {
  points_.clear();
  figures_.clear();
  scale_ = scale;
}

void GprOutline::AppendPath(const GPathData& path) {
  for (GPathIterator segment(path); segment.Next();) {
    const GPoint* p = segment.GetPoints();
    switch (segment.GetOpcode()) {
      case GPathOpcode::kMoveTo:
        MoveTo(p[0]);
        break;
      case GPathOpcode::kRectangle: {
        GPoint corners[4];
        segment.GetRectPoints(corners);
        MoveTo(corners[0]);
        for (const GPoint& corner : std::span(corners).subspan(1)) LineTo(corner);
        Close();
        break;
      }
      case GPathOpcode::kLineTo:
        LineTo(p[0]);
        break;
      case GPathOpcode::kCurveTo:
        AppendCurve(p[0], p[1], p[2]);
        break;
      case GPathOpcode::kCurveToV:
        // This form omits the first control point, which is the current point. The next one omits
        // the second, which is the end point.
        AppendCurve(GetCurrentPoint(), p[0], p[1]);
        break;
      case GPathOpcode::kCurveToY:
        AppendCurve(p[0], p[1], p[1]);
        break;
      case GPathOpcode::kClosePath:
        Close();
        break;
      case GPathOpcode::kNone:
        break;
    }
  }
}

void GprOutline::AppendOutline(const GprOutline& other, const GMatrix& matrix) {
  const auto offset = static_cast<std::uint32_t>(points_.size());
  // Looks only at what is there already, so the result may pass the limit by the size of the other
  // outline.
  if (offset > kMostOutlinePoints) throw GprSimpleException(GprCode::kTooComplex);
  for (GPoint point : other.points_) points_.push_back(point.Transform(matrix));
  for (const Figure& figure : other.figures_) {
    figures_.push_back({figure.first + offset, figure.end + offset, figure.closed});
  }
}

// The inner rectangle turns the other way, so it is a hole under both rules.
void GprOutline::AppendGlyphFrame(const GRect& box) {
  if (box.IsUnbounded()) return;
  const double margin = box.GetWidth() / 10;
  GPathData frame;
  frame.AppendRectFromBox({box.x0 + margin, box.y0, box.x1 - margin, box.y1});
  // The negative width makes this one run backwards. For a box from 0 to 100 the margin is 10: the
  // outer rectangle spans 10 to 90, and the inner one starts at 80 with width -60 and ends at 20,
  // which leaves bars 10 wide.
  frame.AppendRect({box.x1 - 2 * margin, box.y0 + margin}, {4 * margin - box.GetWidth(), box.GetHeight() - 2 * margin});
  AppendPath(frame);
}

void GprOutline::MoveTo(const GPoint& point) {
  const auto index = static_cast<std::uint32_t>(points_.size());
  points_.push_back(point);
  figures_.push_back({index, index + 1, false});
}

void GprOutline::LineTo(const GPoint& point) {
  // After Close, drawing goes on from the first point of the closed figure. That point is stored
  // again, because the points of a figure lie in one run.
  if (figures_.empty() || figures_.back().closed) MoveTo(GetCurrentPoint());
  points_.push_back(point);
  ++figures_.back().end;
}

void GprOutline::AppendCurve(const GPoint& p1, const GPoint& p2, const GPoint& p3) {
  if (points_.size() > kMostOutlinePoints) throw GprSimpleException(GprCode::kTooComplex);
  const GPoint p0 = GetCurrentPoint();
  const auto bend = [](const GPoint& a, const GPoint& b, const GPoint& c) {
    const double x = a.x - 2 * b.x + c.x, y = a.y - 2 * b.y + c.y;
    return x * x + y * y;
  };
  // n equal steps of the parameter stray from the curve by at most 3/4 of its largest second difference over n * n.
  const double stray = 0.75 * scale_ * std::sqrt(std::max(bend(p0, p1, p2), bend(p1, p2, p3)));
  if (stray == 0) return LineTo(p3);  // above all, a dot stays one
  const double wanted = std::ceil(std::sqrt(stray / kCurveTolerance));
  // A second difference of 10 at scale 1 makes stray 7.5, and the root of 7.5 / 0.04 is 13.7, so
  // 14 chords result. The cap comes before the cast, since converting a double beyond the range of
  // int32 is undefined. Past the cap the tolerance no longer holds.
  const auto chords = static_cast<std::int32_t>(wanted > kFewestChords ? std::min(wanted, kMostChords) : kFewestChords);
  for (std::int32_t i = 1; i < chords; ++i) {
    const double t = double(i) / chords, s = 1 - t;
    const double w0 = s * s * s, w1 = 3 * s * s * t, w2 = 3 * s * t * t, w3 = t * t * t;
    LineTo({w0 * p0.x + w1 * p1.x + w2 * p2.x + w3 * p3.x, w0 * p0.y + w1 * p1.y + w2 * p2.y + w3 * p3.y});
  }
  LineTo(p3);
}

void GprOutline::Close() {
  if (!figures_.empty()) figures_.back().closed = true;
}

GPoint GprOutline::GetCurrentPoint() const {
  if (figures_.empty()) return {};
  return figures_.back().closed ? points_[figures_.back().first] : points_.back();
}

GRect GprOutline::GetBounds(std::span<const GPoint> points) {
  if (points.empty()) return {};
  // Starts at a real point, because a zero rectangle would draw the origin in.
  GRect bounds{points[0].x, points[0].y, points[0].x, points[0].y};
  for (const GPoint& point : points) Widen(bounds, point);
  return bounds;
}

void GprAddControlPoints(const GPathData& path, GRect& bounds) {
  for (GPathIterator segment(path); segment.Next();) {
    const GPoint* p = segment.GetPoints();
    switch (segment.GetOpcode()) {
      case GPathOpcode::kCurveTo:
        // The cases fall through from three points to one. A curve lies within the hull of its
        // control points, so the bounds enclose it but may be larger.
        Widen(bounds, p[2]);
        [[fallthrough]];
      case GPathOpcode::kCurveToV:
      case GPathOpcode::kCurveToY:
        Widen(bounds, p[1]);
        [[fallthrough]];
      case GPathOpcode::kMoveTo:
      case GPathOpcode::kLineTo:
        Widen(bounds, p[0]);
        break;
      case GPathOpcode::kRectangle:
        Widen(bounds, p[0]);
        // Here p[1] is a size. It may be negative, since Widen moves whichever side the corner
        // lies beyond.
        Widen(bounds, {p[0].x + p[1].x, p[0].y + p[1].y});
        break;
      case GPathOpcode::kClosePath:
      case GPathOpcode::kNone:
        break;
    }
  }
}
