#pragma once

#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GOPage;
class GOTextBase;

// How a text object stands on its page, in the page's user space.
struct GtxTextInfo {
  GOTextBase* text;
  GPoint start, end;        // of the baseline
  double fontSize, emSize;  // as it is set, and as it appears
  double ascent, descent;
};

// Of the current context, as in a visit; false when the text has no baseline.
bool GtxMeasureText(GOTextBase& text, GtxTextInfo& info);
// Of all painted and clipping texts of a page and its forms, in the order of the page.
std::vector<GtxTextInfo> GtxGatherTexts(GOPage& page);
