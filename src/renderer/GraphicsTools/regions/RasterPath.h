#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "renderer/GraphicsTools/Geometry.h"

namespace GraphicsTools {

// A sub-path of straight lines. A point inside a curve is smooth: a stroke is joined round there.
struct Polyline {
  std::vector<GPoint> points;
  std::vector<bool> isSmooth;
  bool isClosed = false;
};

// A path in device pixels.
class RasterPath {
 public:
  enum Type : std::uint8_t { kMove, kLine, kCurve, kClose };
  struct Segment {
    Type type;  // a curve is three of them; a close holds the start of its sub-path
    GPoint point;
  };

  // Replaces a move that nothing has followed.
  void Moveto(const GPoint& point);
  void Lineto(const GPoint& point) { segments_.push_back({kLine, point}); }
  void Curveto(const GPoint& first, const GPoint& second, const GPoint& end);
  // The first control point is the current one.
  void CurvetoV(const GPoint& second, const GPoint& end) { Curveto(GetCurrentPoint(), second, end); }
  void Closepath();
  void AddPolygon(std::span<const GPoint> points);

  bool IsEmpty() const { return segments_.empty(); }
  std::vector<Segment>& GetSegments() { return segments_; }
  const std::vector<Segment>& GetSegments() const { return segments_; }
  // Of all points that something is drawn from or to, control points too.
  GRect GetBox() const;
  void Transform(const GMatrix& matrix);
  // Four corners whose sides stay within one row or column of pixels each.
  bool IsPixelRectangle() const;

  // Curves are followed only where they may meet `window`; `metric` maps differences to pixels.
  std::vector<Polyline> Flatten(double tolerance, const GRect& window, const GMatrix& metric = {}) const;

 private:
  GPoint GetCurrentPoint() const { return segments_.empty() ? GPoint() : segments_.back().point; }

  std::vector<Segment> segments_;
  GPoint start_;
};

}  // namespace GraphicsTools
