/*
 * Gives the bounds of a rectangle under a matrix and tests it against a quadrilateral, by placing
 * its four corners and comparing quads in content space.
 */
#include "PDFObjectLayer/elements/GOPlacedBox.h"

#include <algorithm>

#include "PDFObjectLayer/core/GOContextStack.h"

namespace {

// A quad without area would seem to hold every point.
bool QuadHoldsQuad(const GQuad& outer, const GQuad& inner) {
  const GPoint* c = outer.corners;
  const bool hasArea = (c[2].x - c[0].x) * (c[3].y - c[1].y) != (c[2].y - c[0].y) * (c[3].x - c[1].x);
  return hasArea && std::all_of(inner.corners, inner.corners + 4, [&](GPoint p) { return outer.ContainsPoint(p); });
}

bool EdgesIntersect(const GQuad& one, const GQuad& other) {
  for (int i = 0; i < 4; ++i) {
    const GPoint &p1 = one.corners[i], &p2 = one.corners[(i + 1) % 4];
    for (int j = 0; j < 4; ++j) {
      const GPoint &p3 = other.corners[j], &p4 = other.corners[(j + 1) % 4];
      const double d = (p4.y - p3.y) * (p2.x - p1.x) - (p4.x - p3.x) * (p2.y - p1.y);
      if (d == 0) continue;
      const double t = ((p4.x - p3.x) * (p1.y - p3.y) - (p4.y - p3.y) * (p1.x - p3.x)) / d;
      const double u = ((p2.x - p1.x) * (p1.y - p3.y) - (p2.y - p1.y) * (p1.x - p3.x)) / d;
      if (t >= 0 && t <= 1 && u >= 0 && u <= 1) return true;
    }
  }
  return false;
}

}  // namespace

GRect GOPlacedBox::GetBounds(GOBoundsMode mode) const {
  if (mode == kGOContentSpace) return GRect(box).Transform(matrix);
  const GMatrix& onward = GOContextStack::GetMatrixToSpace(mode);
  // Taken corner by corner, infinity times a matrix entry of 0 would give NaN.
  if (box.IsUnbounded()) return GRect(box).Transform(matrix).Transform(onward);
  GQuad quad;
  GQuad::FromRect(quad, box);
  GRect bounds;
  // The corners pass both matrices before a box is taken: a unit square turned by 45 degrees and
  // back keeps its side of 1, where a box in between would double it.
  for (const GPoint& corner : quad.Transform(matrix).Transform(onward).corners) bounds.AddPoint(corner);
  return bounds;
}

bool GOPlacedBox::Intersects(const GQuad& quad) const {
  GQuad own;
  GQuad::FromRect(own, box);
  own.Transform(matrix);
  // When one lies wholly inside the other no edges cross, hence the tests for holding in both
  // directions.
  return QuadHoldsQuad(quad, own) || QuadHoldsQuad(own, quad) || EdgesIntersect(quad, own);
}
