#pragma once

#include "PDFObjectLayer/state/GOGraphicsState.h"

// How a content that another one draws meets what lies there.
enum class GONesting {
  kObjects,   // each object by itself: a plain form
  kGroup,     // as one object: a transparency group, the cells of a pattern
  kSoftMask,  // not at all
};

// The state in which such a content begins, made from the one that is in force outside. Matrix, clip and soft mask stay
// with whoever draws it, and so does all transparency of what is one object.
GOGraphicsState GOMakeNestedState(const GOGraphicsState& outer, GONesting nesting);
