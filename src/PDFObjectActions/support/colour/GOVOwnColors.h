#pragma once

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"

// Those of `sides` that do not just stand in for the colour of the text or the fill that uses the element: see
// GOIsBorrowedColor. Fixes of colours leave the others alone.
inline GOVSide GOVOwnSides(const GOVPaints& paints, GOVSide sides = kGOVBothSides) {
  paints.ForEachColor([&](const GOColor& color, GOVSide side) {
    if (GOIsBorrowedColor(color, side == kGOVFill)) sides = static_cast<GOVSide>(sides & ~side);
  });
  return sides;
}

// GOVPaints::ChangeColors for those; whether one changed.
template <class Change>
bool GOVChangeOwnColors(GOElement& element, Change change, GOVSide sides = kGOVBothSides) {
  const GOVPaints paints(element);
  return paints.ChangeColors(change, GOVOwnSides(paints, sides)) != kGOVNoSide;
}

// What takes the place of `old` when that is to be painted in `color`: unless `color` is a pattern itself, an
// uncoloured pattern keeps its cell, and a coloured one stays, since what its cell holds has colours of its own.
inline GOColor GOVKeepingPattern(const GOColor& old, const GOColor& color) {
  if (!old.HasColorSpace() || !color.GetColorSpace()->IsNonPattern()) return color;
  if (old.GetColorSpace()->GetFamily() == GOColorSpaceResource::kTilingPattern) return old;
  const auto* pattern = old.GetColorSpace()->As<GOUncoloredTilingColorSpace>();
  if (!pattern) return color;
  const GOColorSpaceRef painted = GOPatternWithUnderlyingSpace(*pattern, color.GetColorSpace());
  return painted ? GOColor(painted, color.View()) : color;
}
