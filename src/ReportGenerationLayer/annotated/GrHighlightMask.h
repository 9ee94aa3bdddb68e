#pragma once

#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GOPath;

// The shape that dims a page but for some objects: a rectangle with a hole for each quad. Quads are convex.

// Each edge moved outwards by the margin; a point becomes a square, a line a rectangle around it.
GQuad GrOutsetQuad(const GQuad& quad, double margin);
// Without those that lie in another, in groups within which no two meet: holes that overlap would be filled again.
std::vector<std::vector<GQuad>> GrGroupQuads(const GTable<GQuad>& quads);
// What they cover of a page, to half a point, for thousands of quads. The outlines are to be filled by the even-odd
// rule.
using GrOutline = std::vector<GPoint>;
std::vector<GrOutline> GrUniteQuads(const GTable<GQuad>& quads, const GRect& page);
// The rectangle, painted by the rule that cuts the quads out. Several groups go into its clip.
std::unique_ptr<GOPath> GrMakeMaskPath(const GRect& rect, const GTable<GQuad>& quads, const GRect& page);
