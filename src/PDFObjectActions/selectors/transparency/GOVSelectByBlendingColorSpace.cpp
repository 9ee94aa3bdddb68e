/*
 * Keeps a stack of answers: one for the page, and one for each open form and annotation
 * appearance. The top says whether what is painted there blends in a wanted space. What opens
 * pushes a copy of the answer around it, changed where a group names a space; what closes pops it,
 * so the calls have to come in pairs.
 */
#include "PDFObjectActions/selectors/transparency/GOVSelectByBlendingColorSpace.h"

#include "PDFObjectActions/support/state/GOVStateTexts.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/annotations/GOAnnotationAppearance.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectByBlendingColorSpace::GOVSelectByBlendingColorSpace(const GOColorSpaceFamilySet& groups,
                                                             const GOColorSpaceFamilySet& masks)
    : GOVClass({.id = 4213, .name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kCloses}),
      groups_(groups),
      masks_(masks) {
  Ready();
}

bool GOVSelectByBlendingColorSpace::CheckSettings(GString& message) const {
  if (!groups_.IsEmpty() || !masks_.IsEmpty()) return true;
  message = GOVStateText::kNoSpacesSelected.ToString();
  return false;
}

// The new list of one entry also drops what an earlier page may have left.
bool GOVSelectByBlendingColorSpace::SelectBeginPage(GOPage& page) {
  *answers_ = {false};
  return answers_->back() = groups_.Contains(page.GetGroupColorSpace());
}

bool GOVSelectByBlendingColorSpace::SelectBeginForm(GOForm& form) {
  // Pushed before the early return, as SelectEndForm pops for plain forms and mask groups too.
  answers_->push_back(GetAnswer());
  if (!form.HasTransparencyGroup() || GOVGetMaskOfGroup(form)) return GetAnswer();
  // One that names no space blends in that of the group around it.
  if (const GOColorSpaceRef space = form.GetGroupColorSpace()) answers_->back() = groups_.Contains(space);
  // A wanted mask outweighs an unwanted group space, and what lies in the form inherits the
  // answer.
  if (HasWantedMask(form)) answers_->back() = true;
  return GetAnswer();
}

bool GOVSelectByBlendingColorSpace::SelectEndForm(GOForm&) {
  if (!answers_->empty()) answers_->pop_back();
  return false;
}

bool GOVSelectByBlendingColorSpace::SelectBeginContent(GOContent& content) {
  GOAnnotationAppearance* const appearance = GOGetAppearance(content);
  if (!appearance) return GetAnswer();
  answers_->push_back(GetAnswer());
  const GOColorSpaceRef space = appearance->HasTransparencyGroup() ? appearance->GetGroupColorSpace() : nullptr;
  if (space) answers_->back() = groups_.Contains(space);
  return GetAnswer();
}

bool GOVSelectByBlendingColorSpace::SelectEndContent(GOContent& content) {
  // Asks the same question as SelectBeginContent, so content that pushed nothing pops nothing.
  if (GOGetAppearance(content) && !answers_->empty()) answers_->pop_back();
  return false;
}

bool GOVSelectByBlendingColorSpace::HasWantedMask(const GOElement& element) const {
  const GOSoftMaskDict* const mask = GOVGetLuminosityMask(element);
  return mask && masks_.Contains(mask->GetGroupColorSpace());
}

const GOVRegistration<GOVSelectByBlendingColorSpace> kRegisterSelectByBlendingColorSpace;
