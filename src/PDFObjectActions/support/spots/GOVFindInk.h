#pragma once

#include <functional>

#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"

class GADoc;

// The first Separation space of this name that the pages of a document have and that passes the test, or null. What
// joins an ink of the document takes over its definition: standards want one for each ink, and proofs would show two.
GSharedObject<GOSeparationSpace> GOVFindInk(const GADoc& doc, const GBuffer& name,
                                            const std::function<bool(const GOSeparationSpace&)>& test);
