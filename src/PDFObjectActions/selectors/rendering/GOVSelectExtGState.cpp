/*
 * Selects elements by a halftone outside the PDF/X rules, by a transfer function or by a halftone
 * phase, whichever the property names. The halftone check is static and works in two levels: first
 * the halftone itself, then, if it has one component for each colorant, those components.
 */
#include "PDFObjectActions/selectors/rendering/GOVSelectExtGState.h"

#include <algorithm>

#include "PDFObjectActions/support/state/GOVPurpose.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/functions/GOHalftone.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "pdf-core/objects/GAContainers.h"

namespace {

// Type 1 without a name, the one form that is accepted both as a whole halftone and as a
// component.
bool IsPlainScreen(const GOHalftone& halftone) {
  constexpr std::int32_t kScreenType = 1;
  return halftone.GetHalftoneName().IsEmpty() && halftone.GetHalftoneType() == kScreenType;
}

bool IsPrimaryOfHalftone(const GBuffer& colorant) {
  constexpr std::string_view kPrimaries[] = {"Red",    "Green", "Blue", "Cyan",   "Magenta",
                                             "Yellow", "Black", "Gray", "Default"};
  return std::ranges::count(kPrimaries, colorant.View()) != 0;
}

}  // namespace

GOVSelectExtGState::GOVSelectExtGState(Property property)
    : GOVClass({.id = 2091, .name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kShares}),
      property_(property) {
  Ready();
}

bool GOVSelectExtGState::HasNonPDFXHalftone(const GOElement& element) {
  // A name or a null has no entries to check.
  if (!element.GetHalftone().Is(kGADict | kGAStream)) return false;
  const GOHalftone halftone(element.GetHalftone());
  if (IsPlainScreen(halftone)) return false;
  // After this line only an unnamed halftone of the per-colorant type is left.
  if (!halftone.GetHalftoneName().IsEmpty() || halftone.GetHalftoneType() != GOHalftone::kPerColorant) return true;
  for (const GBuffer& colorant : halftone.GetColorantNames()) {
    const GAObject entry = halftone.GetDict().Get(GInternedName(colorant));
    // Colorants whose entry isn't a halftone dictionary or stream are passed over and don't count
    // against the halftone.
    if (!entry.Is(kGADict | kGAStream)) continue;
    const GOHalftone component(entry);
    // A plain screen for Cyan passes without a transfer function. The same screen for a colorant
    // named Orange needs a TransferFunction entry, or the whole halftone is reported. Default is
    // treated like a primary.
    if (!IsPlainScreen(component) ||
        (!IsPrimaryOfHalftone(colorant) && component.GetDict().Get("TransferFunction"_name).IsNull()))
      return true;
  }
  return false;
}

bool GOVSelectExtGState::SelectElement(GOElement& element) {
  if (property_ == kNonPDFXHalftone) return HasNonPDFXHalftone(element);
  if (property_ == kTransferFunction)
    return !element.GetTransferFunctions().IsEmpty() && GOVServesTransferPurpose(element, kGOVForAll);
  // A phase equal to the default-constructed one counts as none. kNothing, or a property that
  // isn't known, also ends here and selects nothing.
  return property_ == kHalftonePhase && element.GetHalftonePhase() != GOHalftonePhase();
}

const GOVRegistration<GOVSelectExtGState> kRegisterSelectExtGState;
