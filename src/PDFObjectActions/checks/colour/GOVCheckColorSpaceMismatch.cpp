/*
 * Reports colors whose space is of another family than the blending space in force where they are
 * painted. For each element that space is looked up in the context stack and compared with the
 * spaces the element paints with. Where no transparency group names a space, the element is passed
 * over.
 */
#include "PDFObjectActions/checks/colour/GOVCheckColorSpaceMismatch.h"

#include <span>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

// Goes through the forms from the last to the first, then to the appearance of an annotation, and
// at last to the page. A group without a color space does not end the search, as in PDF it
// inherits that of its parent.
GOColorSpaceRef FindBlendingSpaceInForce() {
  const auto spaceOf = [](GOTransparencyGroup* group) {
    // Accepts null, so the callers need no test of their own.
    return group && group->HasTransparencyGroup() ? group->GetGroupColorSpace() : nullptr;
  };
  const std::span<GOForm* const> forms = GOContextStack::GetForms();
  for (auto form = forms.rbegin(); form != forms.rend(); ++form) {
    if (GOColorSpaceRef space = spaceOf(*form)) return space;
  }
  const std::span<GOContent* const> contents = GOContextStack::GetContents();
  const GOColorSpaceRef space = contents.empty() ? nullptr : spaceOf(GOGetAppearance(*contents.front()));
  return space ? space : spaceOf(GOContextStack::GetCurrentPage());
}

}  // namespace

GOVCheckColorSpaceMismatch::GOVCheckColorSpaceMismatch()
    : GOVClass({.id = 4765,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kColor,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckColorSpaceMismatch::CheckElement(GOElement& element) {
  const GOColorSpaceRef blending = FindBlendingSpaceInForce();
  if (!blending) return;
  GOVPaints(element).ForEachSpace([&](const GOColorSpaceResource& space) {
    // Families are compared and not the spaces themselves, so two different spaces of one family
    // give no finding.
    if (space.GetFamily() == blending->GetFamily()) return;
    // One finding for each mismatch, as the names differ from space to space.
    SeparateFinding().Value("ColorSpace", space.GetFamilyName()).Value("BlendSpace", blending->GetFamilyName());
  });
}

const GOVRegistration<GOVCheckColorSpaceMismatch> kRegisterCheckColorSpaceMismatch;
