#pragma once

#include <array>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"

class GOVFields;

// A fill and a stroke colour that the user picked, and which of them count: the settings of "Select color" and "Change
// color".
struct GOVPickedColors {
  enum State : std::int32_t { kNeither = 1, kFill = 2, kStroke = 3, kFillAndStroke = 4 };

  GOVSide GetSides() const {
    return GOVSidesOf(state == kFill || state == kFillAndStroke, state == kStroke || state == kFillAndStroke);
  }
  bool HasKnownState() const { return state >= kNeither && state <= kFillAndStroke; }
  const GOColor& Get(GOVSide side) const { return side == kGOVFill ? fill : stroke; }
  bool Has(GOVSide side) const { return side == kGOVFill ? hasFill : hasStroke; }
  // No colour is said to be there and is not.
  bool IsComplete() const { return (!hasFill || fill.HasColorSpace()) && (!hasStroke || stroke.HasColorSpace()); }

  // The two flags are no parameters here, and tell which colours are stored; one that is lacking becomes black.
  void Fields(GOVFields& f, std::int32_t visitorID);

  State state = kNeither;
  GOColor fill, stroke;
  bool hasFill = false, hasStroke = false;
  std::array<std::int32_t, 2> reserved = {1, 1};  // only stored
};
