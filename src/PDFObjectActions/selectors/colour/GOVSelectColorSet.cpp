#include "PDFObjectActions/selectors/colour/GOVSelectColorSet.h"

#include <algorithm>

#include "PDFObjectActions/support/colour/GOVOwnColors.h"

GOVSelectColorSet::GOVSelectColorSet(const GOVRequiredColors& set)
    : GOVClass({.id = 4206, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kCloses}), set_(set) {
  Ready();
}

bool GOVSelectColorSet::SelectElement(GOElement& element) {
  const GOVPaints paints(element);
  if (paints.GetSides() == kGOVNoSide) {
    return paints.AnySpace([&](const GOColorSpaceResource& space) { return !set_.AllowsImageSpace(space); });
  }
  return paints.AnyColor(
      [&](const GOColor& color, GOVSide) {
        const GOColorSpaceResource& space = *color.GetColorSpace();
        return space.GetFamily() == GOColorSpaceResource::kShadingPattern ? !set_.AllowsImageSpace(space)
                                                                          : !set_.AllowsColor(color);
      },
      GOVOwnSides(paints));
}
