/*
 * Selects an element as soon as one of its paints isn't covered by the required set. Plain colours
 * are judged by value, as a colour or a mixture of the set; shading patterns, and elements for
 * which GOVPaints reports no side, are judged by their space alone.
 */
#include "PDFObjectActions/selectors/colour/GOVSelectColorSet.h"

#include <algorithm>

#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"

GOVSelectColorSet::GOVSelectColorSet(const GOVRequiredColors& set)
    : GOVClass({.id = 4206, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kCloses}), set_(set) {
  Ready();
}

bool GOVSelectColorSet::SelectElement(GOElement& element) {
  const GOVPaints paints(element);
  if (paints.GetSides() == kGOVNoSide) return !set_.AllowsSpaceOf(paints, kGOVFill);
  return paints.AnyColor(
      [&](const GOColor& color, GOVSide side) {
        return color.GetColorSpace()->GetFamily() == GOColorSpaceResource::kShadingPattern
                   ? !set_.AllowsSpaceOf(paints, side)
                   : !set_.AllowsColor(color) && !set_.AllowsMixture(color) &&
                         !IsWhiteColor(color);  // white is the paper
      },
      GOVOwnSides(paints));
}
