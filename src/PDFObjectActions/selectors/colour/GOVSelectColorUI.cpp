/*
 * Selects elements that carry the picked fill and stroke colours. The picked state says which
 * sides are wanted; SelectElement goes through these and has Matches compare the colours found
 * there with the picked one. Where both sides are wanted, both must match.
 */
#include "PDFObjectActions/selectors/colour/GOVSelectColorUI.h"

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectColorUI::GOVSelectColorUI(State state, const GOColor& fill, const GOColor& stroke, bool exact)
    : GOVClass({.id = 2011, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares}),
      colors_{state, fill, stroke, fill.HasColorSpace(), stroke.HasColorSpace()},
      exact_(exact) {
  Ready();
}

void GOVSelectColorUI::Fields(GOVFields& f) {
  colors_.Fields(f, GetVisitorID());
  f("HasFillColor", colors_.hasFill);
  f("HasStrokeColor", colors_.hasStroke);
  f(4, exact_, 2, true);
}

GString GOVSelectColorUI::GetDescription() const {
  // The table starts at kNeither, and HasKnownState guards the index against other states.
  return colors_.HasKnownState() ? kDescriptions[colors_.state - GOVPickedColors::kNeither].ToString() : GetName();
}

bool GOVSelectColorUI::Matches(const GOColor& color, GOVSide side) const {
  const GOColor& wanted = colors_.Get(side);
  if (!colors_.Has(side) || !wanted.HasColorSpace()) return false;
  const GOColorSpaceResource& space = *wanted.GetColorSpace();
  // Without exact_, a Separation colour matches at any tint: 20 and 80 percent of the same spot
  // ink are alike.
  const bool anyTint = !exact_ && space.GetFamily() == GOColorSpaceResource::kSeparation;
  return anyTint ? space.IsEqual(*color.GetColorSpace()) : wanted.Equals(color);
}

bool GOVSelectColorUI::SelectElement(GOElement& element) {
  const GOVPaints paints(element);
  // A mask has no stroke that could differ.
  const std::int32_t sides = colors_.GetSides() & (paints.GetImage() ? kGOVFill : kGOVBothSides);
  const auto holds = [&](GOVSide side) {
    return !(sides & side) ||
           paints.AnyColor([&](const GOColor& color, GOVSide) { return Matches(color, side); }, side);
  };
  // A side that isn't wanted counts as holding, so without the first test an image would be
  // selected when only a stroke is wanted.
  return sides != kGOVNoSide && holds(kGOVFill) && holds(kGOVStroke);
}

const GOVRegistration<GOVSelectColorUI> kRegisterSelectColorUI;
