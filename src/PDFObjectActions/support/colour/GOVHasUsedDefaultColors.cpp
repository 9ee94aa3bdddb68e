/*
 * Walks contents and raises a flag when a painted space equals the Default space that the owner of
 * the current content has for that number of components. The visit methods pass the spaces of each
 * element to Examine(), which also follows the alternates of special spaces.
 */
#include "PDFObjectActions/support/colour/GOVHasUsedDefaultColors.h"

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

namespace {

// Chosen by the number of components alone. Other numbers, and a walk without a current content or
// owner, give null.
GOColorSpaceRef DefaultSpaceInForce(std::int32_t components) {
  const GOContent* const content = GOContextStack::GetCurrentContent();
  GOContainer* const owner = content ? content->GetOwner() : nullptr;
  if (!owner) return {};
  if (components == GOTintValue::kCount) return owner->GetDefaultGraySpace();
  if (components == GORGBValue::kCount) return owner->GetDefaultRGBSpace();
  return components == GOCMYKValue::kCount ? owner->GetDefaultCMYKSpace() : nullptr;
}

}  // namespace

GOVHasUsedDefaultColors::GOVHasUsedDefaultColors()
    : GOVCollector(GOVKinds::kAllContents - GOVKinds::kSoftMaskContent) {}

// Asked for each use: the same space may be the Default one in one form, and not in the next.
void GOVHasUsedDefaultColors::Examine(const GOColorSpaceResource* space) {
  // Once the flag is up nothing more is examined; otherwise the assignment below could lower it
  // again.
  const GOColorSpaceRef base = space && !used_ ? space->GetUltimateBaseSpace() : nullptr;
  if (!base || !base->IsNonPattern()) return;
  const GOColorSpaceRef candidate = DefaultSpaceInForce(base->GetComponentCount());
  // A device space as candidate doesn't count, or plain device colours would equal it.
  used_ = candidate && !candidate->IsDevice() && base->IsEqual(*candidate);
  // A spot colour with a CMYK alternate is thus compared with DefaultGray first, then its
  // alternate with DefaultCMYK.
  if (const auto* special = base->As<GOSpecialColorSpace>()) Examine(special->GetAlternateSpace().Get());
}

void GOVHasUsedDefaultColors::ExaminePaints(GOElement& element) {
  GOVPaints(element).ForEachSpace([this](const GOColorSpaceResource& space) { Examine(&space); });
}

void GOVHasUsedDefaultColors::VisitPath(GOPath& path) { ExaminePaints(path); }
void GOVHasUsedDefaultColors::VisitText(GOText& text) { ExaminePaints(text); }
void GOVHasUsedDefaultColors::VisitImage(GOImage& image) { ExaminePaints(image); }
void GOVHasUsedDefaultColors::VisitInlineImage(GOInlineImage& image) { ExaminePaints(image); }
void GOVHasUsedDefaultColors::VisitShading(GOShading& shading) { ExaminePaints(shading); }
