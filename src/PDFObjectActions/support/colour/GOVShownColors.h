#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectActions/support/colour/GOVGradientMemo.h"
#include "PDFObjectActions/support/state/GOVPlacedGradient.h"

class GOElement;

// Of the gradients that a mask hides in part, by the way from their place to that of the mask: it hides other colors of
// the same one elsewhere.
using GOVShownColors = std::vector<std::pair<GMatrix, GOVGradientMemo>>;

// For an element that loses a soft mask, which is this gradient alone, if it is one, and lay in this place: its
// gradients get the colors that show also where the mask hid others, see GOSpreadShownColors. What is known is one for
// each mask.
void GOVSpreadShownColors(GOElement& element, const std::optional<GOVPlacedGradient>& mask, const GMatrix& place,
                          GOVShownColors& known);
