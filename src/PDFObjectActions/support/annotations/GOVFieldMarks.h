#pragma once

#include "BasicFrameworkCoreLayer/core/GPathData.h"

GPathData GOVMakeCircle(const GPoint& centre, double radius);

// What a check box or a radio button shows while it is on. It is named by its character in the font of such signs, but
// needs no font: a check mark ("4", and whatever is unknown), a cross ("8"), a disc ("l"), a square ("n"), a diamond
// ("u") or a star ("H").
GPathData GOVMakeFieldMark(char16_t name, const GPoint& centre, double radius);
