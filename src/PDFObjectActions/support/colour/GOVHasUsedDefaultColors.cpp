#include "PDFObjectActions/support/colour/GOVHasUsedDefaultColors.h"

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

namespace {

GOColorSpaceRef DefaultSpaceInForce(std::int32_t components) {
  GOForm* const form = GOContextStack::GetCurrentForm();
  GOPage* const page = GOContextStack::GetCurrentPage();
  GOResourceManager* const resources = form ? form->GetResourceManager() : page ? page->GetResourceManager() : nullptr;
  if (!resources) return {};
  if (components == GOTintValue::kCount) return resources->GetDefaultGray();
  if (components == GORGBValue::kCount) return resources->GetDefaultRGB();
  return components == GOCMYKValue::kCount ? resources->GetDefaultCMYK() : nullptr;
}

}  // namespace

GOVHasUsedDefaultColors::GOVHasUsedDefaultColors() : GOVCollector(GOVKinds::kAllContents) {}

// Asked for each use: the same space may be the Default one in one form, and not in the next.
void GOVHasUsedDefaultColors::Examine(const GOColorSpaceResource* space) {
  if (used_ || !space || !space->IsNonPattern()) return;
  const GOColorSpaceRef candidate = DefaultSpaceInForce(space->GetComponentCount());
  used_ = candidate && (candidate == space || space->IsEqual(*candidate));
  if (const auto* special = space->As<GOSpecialColorSpace>()) Examine(special->GetAlternateSpace().Get());
}

void GOVHasUsedDefaultColors::ExaminePaints(GOElement& element) {
  GOVPaints(element).ForEachSpace([this](const GOColorSpaceResource& space) { Examine(&space); });
}

void GOVHasUsedDefaultColors::VisitPath(GOPath& path) { ExaminePaints(path); }
void GOVHasUsedDefaultColors::VisitText(GOText& text) { ExaminePaints(text); }
void GOVHasUsedDefaultColors::VisitImage(GOImage& image) { ExaminePaints(image); }
void GOVHasUsedDefaultColors::VisitInlineImage(GOInlineImage& image) { ExaminePaints(image); }
void GOVHasUsedDefaultColors::VisitShading(GOShading& shading) { ExaminePaints(shading); }
