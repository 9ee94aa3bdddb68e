#pragma once

#include "PDFObjectLayer/annotations/GOAnnotation.h"

// PDF/A allows an annotation one look: a stream, or for buttons one for each of their states. From its second part on
// all but links, pop-ups and those without extent must have one, by the first all fields.
bool GOVHasSoleAppearance(const GOAnnotation& annotation, bool mustHaveOne);

// In the place of all that the annotation has. A button shows it in its present state.
void GOVSetSoleAppearance(GOAnnotation& annotation, const GAStream& look);
// Takes all but the normal look away; false where that is not of the right kind.
bool GOVKeepNormalAppearance(GOAnnotation& annotation);
