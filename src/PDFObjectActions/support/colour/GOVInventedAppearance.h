#pragma once

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

class GOAnnotation;

// Viewers draw an annotation without an appearance by themselves, in the colours that its entries name. This converts
// those into a device space, and answers whether it replaced one.
bool GOVConvertInventedAppearance(GOAnnotation& annotation, const GOColorSpaceRef& target);
