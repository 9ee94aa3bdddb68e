#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GPathData;

// By how much a matrix makes a line longer at most.
double GprLargestScale(const GMatrix& matrix);

// A shape as polygons, in the coordinates of its path or glyph. It keeps its storage when it is filled anew.
class GprOutline {
 public:
  struct Figure {
    std::uint32_t first, end;  // of the points; never none
    bool closed;
  };

  // From now on curves are cut finely enough for a device on which one unit is `scale` pixels long.
  void Reset(double scale);
  void AppendPath(const GPathData& path);
  void AppendOutline(const GprOutline& other, const GMatrix& matrix);
  // What stands for a glyph that has no outline: a frame inside its box.
  void AppendGlyphFrame(const GRect& box);

  void MoveTo(const GPoint& point);
  // After a close these go on from the first point of that figure.
  void LineTo(const GPoint& point);
  void AppendCurve(const GPoint& control1, const GPoint& control2, const GPoint& end);
  void Close();

  bool IsEmpty() const { return figures_.empty(); }
  std::span<const Figure> GetFigures() const { return figures_; }
  std::span<const GPoint> GetPoints() const { return points_; }
  std::span<const GPoint> GetPoints(const Figure& figure) const {
    return {points_.data() + figure.first, points_.data() + figure.end};
  }
  static GRect GetBounds(std::span<const GPoint> points);

 private:
  GPoint GetCurrentPoint() const;

  std::vector<GPoint> points_;
  std::vector<Figure> figures_;
  double scale_ = 1;
};

// Widens a box to the points of a path, those that control its curves too. No box counts as empty here.
void GprAddControlPoints(const GPathData& path, GRect& bounds);
