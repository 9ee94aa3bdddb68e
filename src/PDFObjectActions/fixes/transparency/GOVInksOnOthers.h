#pragma once

#include <optional>

#include "PDFObjectActions/support/GOVPaints.h"

class GOForm;
class GOPage;

// What lets the inks beneath it print, by its blend mode or by overprint, goes on doing so once it is opaque.

// Where the page goes to print in CMYK, black in gray has no other ink. Unknown where neither the output intent nor the
// page's group tells.
std::optional<bool> GOVPrintsInCMYK(GOPage& page);
// Full inks that overprint add to the others also where they are half-transparent or fade out, just as if they
// multiplied. Layout programs let all black overprint.
void GOVMultiplyWhereItOverprints(GOElement& element);

// For what multiplied: spot inks and full black overprint from here on.
void GOVOverprintInks(GOElement& element, bool isForCMYK);
// The same for a group as a whole.
void GOVOverprintInksOfGroup(GOForm& group, bool isForCMYK);
// White that multiplies was not seen either, such as the ground of a logo, unless it hides colors of the same element
// or group. Tells whether more may follow.
bool GOVHideWhiteGround(GOElement& element);
// Nothing in an isolated group lies beneath what it paints first, or beside all others. A white panel hides there what
// lies beneath the group, also where it overprints.
void GOVCoverWithGround(GOForm& group);

void GOVStopPainting(const GOVPaints& paints, GOVSide side);
