#pragma once

#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "pdf-core/objects/GAStream.h"

class GOAnnotation;
class GOElement;
class GOForm;

// Whether it multiplies or darkens: then a spot color leaves the plates of others alone, as if it overprinted.
bool GOVLetsBeneathPrint(const GOElement& element);
// Whether its colors meet those beneath otherwise than by covering them.
bool GOVBlendsWithBackground(const GOElement& element);
// Whether its blend mode lightens by what is light, as "Screen" does. In CMYK no ink is light, on each plate by itself.
bool GOVBlendsAsLight(const GOElement& element);
// The soft mask in the element's graphics state, unless it is an alpha mask; else null.
GOSoftMaskDict* GOVGetLuminosityMask(const GOElement& element);
// The soft mask whose group the form is, or null.
GOSoftMaskDict* GOVGetMaskOfGroup(const GOForm& form);
// The streams of its normal, rollover and down looks that have a "Group".
GTable<GAStream> GOVGetGroupedAppearances(const GOAnnotation& annotation);
