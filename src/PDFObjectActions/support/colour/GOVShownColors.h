#pragma once

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GOElement;
class GOSoftMaskDict;
class GOVGradientMemo;

// For an element that loses a soft mask, which lay in this place: its gradients get the colors that show also where the
// mask hid others, see GOSpreadShownColors. The memo is one for each mask.
void GOVSpreadShownColors(GOElement& element, GOSoftMaskDict& mask, const GMatrix& place, GOVGradientMemo& memo);
