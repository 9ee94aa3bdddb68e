#pragma once

#include <vector>

#include "BasicFrameworkCoreLayer/core/GPathData.h"

class GOPathBase;

// The corners of a figure of straight lines, each once; none of one with curves or with more than four. Many programs
// come back to the first corner before they close a figure, and LibreOffice begins in the middle of a side.
std::vector<GPoint> GOVGetCorners(const GPathData& figure);
// The same for a path that is one figure; TikZ moves to its start twice.
std::vector<GPoint> GOVGetCorners(const GOPathBase& path);

// Whether all sides between them are upright or lying, once they went through the matrix.
bool GOVHasUprightSides(std::vector<GPoint> corners, const GMatrix& matrix = {});
