#pragma once

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

class GOAnnotation;

// Viewers draw an annotation without an appearance by themselves, and all fields of a form that asks for it, in the
// colours that their entries name. This converts those into a device space, and answers whether it replaced one.
bool GOVConvertInventedAppearance(GOAnnotation& annotation, const GOColorSpaceRef& target);
