#include "PDFObjectActions/selectors/colour/GOVSelectColorSet.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOElement.h"

namespace {

// The objects there have no colours of their own.
bool IsInsideUncoloredPattern() {
  return GOContextStack::GetTilingPatternDepth() > 0 &&
         std::ranges::any_of(GOContextStack::GetContents(), [](const GOContent* content) {
           const auto* pattern = dynamic_cast<const GOTilingColorSpace*>(content->GetOwner());
           return pattern && !pattern->IsColored();
         });
}

}  // namespace

GOVSelectColorSet::GOVSelectColorSet(const GOVRequiredColors& set)
    : GOVClass({.id = 4206, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kCloses}), set_(set) {
  Ready();
}

bool GOVSelectColorSet::SelectElement(GOElement& element) {
  if (IsInsideUncoloredPattern()) return false;
  const GOVPaints paints(element);
  if (paints.GetSides() == kGOVNoSide) {
    return paints.AnySpace([&](const GOColorSpaceResource& space) { return !set_.AllowsImageSpace(space); });
  }
  return paints.AnyColor([&](const GOColor& color, GOVSide) {
    const GOColorSpaceResource& space = *color.GetColorSpace();
    return space.GetFamily() == GOColorSpaceResource::kShadingPattern ? !set_.AllowsImageSpace(space)
                                                                      : !set_.AllowsColor(color);
  });
}
