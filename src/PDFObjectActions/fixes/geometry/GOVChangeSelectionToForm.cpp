#include "PDFObjectActions/fixes/geometry/GOVChangeSelectionToForm.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOXObjectTags.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"

namespace {

// What has no end or can't be measured, and isn't cut to a size either.
bool IsWithoutBounds(const GOElement& element) {
  const GOClipRef& clip = element.GetClipping();
  return element.GetBoundingBox(kGOContentSpace).IsUnbounded() &&
         (!clip || clip->GetBounds(kGOContentSpace).IsUnbounded());
}

// Some viewers look for the names of a form without resources only in the form around it, so it gets its own.
void GiveResources(GOContentObject& object) {
  if (!object.IsKind(GOObjectKind::kForm)) return;
  auto& form = static_cast<GOForm&>(object);
  if (!form.GetStream().GetDict().Get("Resources"_name).Is(kGADict)) form.MarkContentModified();
}

// Whether anything in the form, which is the last on the page, looks as it does by what lies beneath the form.
bool MixesWithPage(GOPage& page, const GOForm& form) {
  bool isInside = false, mixes = false;
  const bool isComplete = GOVForEachPageElement(page, [&](const GOVPageElement& one) {
    const GOElement& element = one.element;
    mixes |= isInside && (element.GetFillOverprint() || element.GetStrokeOverprint() ||
                          (element.GetBlendMode() != GOBlendModeName::kNormal &&
                           element.GetBlendMode() != GOBlendModeName::kCompatible));
    isInside |= &element == &form;
  });
  return mixes || !isComplete;
}

}  // namespace

GOVChangeSelectionToForm::GOVChangeSelectionToForm()
    : GOVClass({.id = 4305,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kPageContent}) {}

void GOVChangeSelectionToForm::ExpandInto(GOVisitorList& list) const {
  GOVScopes(list).ClearLastAdded().WithPagesOfSelection().AddClone(*this).Pop();
}

GOVEdit::Result GOVChangeSelectionToForm::ChangeBeginPage(GOPage& page) {
  GOContent* content = page.GetContent();
  GOContent::Objects objects;
  bool isUnbounded = false;
  for (std::int32_t i = content->GetObjectCount(); i-- > 0;) {
    GOContentObject& object = content->GetObjectAt(i);
    if (!object.IsSelected() || !object.IsKind(GOObjectKind::kElement)) continue;
    isUnbounded |= IsWithoutBounds(static_cast<const GOElement&>(object));
    GiveResources(object);
    objects.push_back(content->RemoveObjectAtIndex(i));
  }
  if (objects.empty()) return kUnchanged;
  const GOSelectable* const selected = objects.front().get();
  std::reverse(objects.begin(), objects.end());
  std::unique_ptr<GOForm> form = GOForm::GOFormFromObjects(page.GetDocument().GetGADocRef(), std::move(objects));
  // What its objects name as device colours goes on meaning the same.
  form->SetDefaultGraySpace(page.GetDefaultGraySpace());
  form->SetDefaultRGBSpace(page.GetDefaultRGBSpace());
  form->SetDefaultCMYKSpace(page.GetDefaultCMYKSpace());
  if (isUnbounded) form->SetBBox(page.GetBox(GOPage::kMediaBox));
  form->SetFlags(kGOVLastAdded);
  form->CopySelection(*selected);
  GOForm& placed = *form;
  content->AppendObject(std::move(form));
  if (!MixesWithPage(page, placed)) placed.SetIsolated(true);
  GOMoveTagsIntoForm(page, placed);
  return Changed();
}

const GOVRegistration<GOVChangeSelectionToForm> kRegisterChangeSelectionToForm;
