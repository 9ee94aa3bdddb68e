/*
 * Builds the marks of check boxes and radio buttons as closed paths, without colour; filling them
 * is left to the caller. The marks with straight sides come from tables of corners around the
 * origin, which are scaled by the radius and moved to the centre. The disc has no table and is
 * made of four curves instead.
 */
#include "PDFObjectActions/support/annotations/GOVFieldMarks.h"

#include <span>

namespace {

// Around the origin, as far as 1 from it.
constexpr GPoint kCheck[] = {{-0.95, -0.05}, {-0.65, 0.2}, {-0.3, -0.3}, {0.7, 0.9}, {0.95, 0.75}, {-0.25, -0.95}};
constexpr GPoint kCross[] = {{0, 0.3},  {0.6, 0.9},   {0.9, 0.6},   {0.3, 0},  {0.9, -0.6}, {0.6, -0.9},
                             {0, -0.3}, {-0.6, -0.9}, {-0.9, -0.6}, {-0.3, 0}, {-0.9, 0.6}, {-0.6, 0.9}};
constexpr GPoint kSquare[] = {{-0.85, -0.85}, {-0.85, 0.85}, {0.85, 0.85}, {0.85, -0.85}};
constexpr GPoint kDiamond[] = {{-1, 0}, {0, 1}, {1, 0}, {0, -1}};
// Clockwise from the top, tips at distance 1 alternate with notches at about 0.382.
constexpr GPoint kStar[] = {{0, 1},      {0.225, 0.309},   {0.951, 0.309},   {0.363, -0.118}, {0.588, -0.809},
                            {0, -0.382}, {-0.588, -0.809}, {-0.363, -0.118}, {-0.951, 0.309}, {-0.225, 0.309}};

std::span<const GPoint> GetCorners(char16_t name) {
  switch (name) {
    case u'8':
      return kCross;
    case u'n':
      return kSquare;
    case u'u':
      return kDiamond;
    case u'H':
      return kStar;
    default:
      return kCheck;
  }
}

}  // namespace

// Four cubic curves, one for each quarter, starting at the right and running over the top. The
// factor 0.5523 makes such a curve follow a quarter circle closely: with a radius of 10 the
// control points lie 5.523 from the axes.
GPathData GOVMakeCircle(const GPoint& centre, double radius) {
  const double control = 0.5523 * radius;
  const auto at = [&](double x, double y) { return GPoint{centre.x + x, centre.y + y}; };
  GPathData circle;
  circle.MoveTo(at(radius, 0));
  circle.CurveTo(at(radius, control), at(control, radius), at(0, radius));
  circle.CurveTo(at(-control, radius), at(-radius, control), at(-radius, 0));
  circle.CurveTo(at(-radius, -control), at(-control, -radius), at(0, -radius));
  circle.CurveTo(at(control, -radius), at(radius, -control), at(radius, 0));
  circle.ClosePath();
  return circle;
}

GPathData GOVMakeFieldMark(char16_t name, const GPoint& centre, double radius) {
  constexpr double kDisc = 0.8;
  if (name == u'l') return GOVMakeCircle(centre, kDisc * radius);
  GPathData mark;
  for (const GPoint& corner : GetCorners(name)) {
    const GPoint point{centre.x + radius * corner.x, centre.y + radius * corner.y};
    // The first corner has to begin the path, and the others extend it.
    mark.IsEmpty() ? mark.MoveTo(point) : mark.LineTo(point);
  }
  mark.ClosePath();
  return mark;
}
