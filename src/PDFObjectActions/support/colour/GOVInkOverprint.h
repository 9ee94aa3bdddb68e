#pragma once

#include "PDFObjectActions/support/GOVPaints.h"

// An ink that overprints leaves all other plates alone. DeviceCMYK does so only in overprint mode 1, and only on the
// plates that it doesn't use. Around a conversion of inks:
//   const GOVSide inks = GOVGetOverprintingInks(paints);
//   ...
//   GOVKeepInkOverprint(paints, inks);

// The sides that are painted in Separation or DeviceN colours and overprint, in an element of mode 0.
GOVSide GOVGetOverprintingInks(const GOVPaints& paints);
// Sets mode 1 where one of them is DeviceCMYK now, unless that would change the other side.
void GOVKeepInkOverprint(const GOVPaints& paints, GOVSide inks);
