#pragma once

#include <span>

#include "BasicFrameworkCoreLayer/core/GPathData.h"
#include "PDFObjectLayer/elements/GOPathFlattener.h"
#include "PDFObjectLayer/elements/GOStrokeOutline.h"

class GOSubPath;

// Segments and how they are painted; all of it is borrowed. Geometry knows no elements, so asking changes nothing.
struct GOPainted {
  std::span<const GPathData* const> subPaths;  // each may hold several figures
  const GMatrix& matrix;                       // from the space of the segments to that of questions and answers
  GOFillMode fillMode;
  const GOStrokeStyle* stroke;  // null when not stroked
};

// Whether the filled or the stroked area meets a convex quadrilateral. Curves are exact to one unit.
bool GOPathMeetsQuad(const GOPainted& path, const GQuad& quad);
// Whether the filled area holds all of it.
bool GOPathHoldsQuad(const GOPainted& path, const GQuad& quad);
// The box around all that is painted, with caps, joins and dashes; around the segments when they are not stroked.
// Figures beyond 100,000 units are left out.
GRect GOPaintedBounds(const GOPainted& path);
// The exact box around the segments under a matrix, with points that draw nothing.
GRect GOSegmentBounds(const GPathData& segments, const GMatrix& matrix);
// Whether boxes stay boxes under the matrix, and don't grow.
inline bool GOKeepsUpright(const GMatrix& matrix) {
  return (matrix.b == 0 && matrix.c == 0) || (matrix.a == 0 && matrix.d == 0);
}

namespace GOPathGeometry {

// Appends the edges of a sub-path in its own space, with curves kept whole. A rectangle gives three edges that are all
// marked closed; the closing edge of a sub-path is never among them.
void SubPathToEdges(const GPathData& segments, GOEdgeList& out);
void SubPathToEdges(const GOSubPath& subPath, GOEdgeList& out);

// End points count, and so do segments in one line: callers compare the boxes first.
bool SegmentsCross(const GPoint& a, const GPoint& b, const GPoint& c, const GPoint& d);

}  // namespace GOPathGeometry
