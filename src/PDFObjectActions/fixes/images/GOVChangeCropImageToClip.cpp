#include "PDFObjectActions/fixes/images/GOVChangeCropImageToClip.h"

#include "PDFObjectActions/support/images/GOVCropImage.h"
#include "PDFObjectActions/support/pages/GOVBoxTexts.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

GOVChangeCropImageToClip::GOVChangeCropImageToClip(bool toClip, bool toPageBox, GOPage::PageBoxType box)
    : GOVClass({.id = 4725, .name = kName, .certify = GOVCertify::kGeometry, .kinds = GOVKinds::kPageAndFormContents}),
      toClip_(toClip),
      toPageBox_(toPageBox),
      box_(box) {
  Ready();
}

void GOVChangeCropImageToClip::Fields(GOVFields& f) {
  f("UseClip", 1, toClip_);
  f("UsePageBox", 2, toPageBox_);
  f.Choice("PageBox", 3, box_, GOPage::kMediaBox, GOPage::kBleedBox);
}

void GOVChangeCropImageToClip::FieldsChanged() { SetFinding(!toPageBox_ ? kToClip : toClip_ ? kToBoth : kToPageBox); }

void GOVChangeCropImageToClip::CreateMessages() { Constant("PageBox", GOVBoxTexts::Word(box_)); }

GString GOVChangeCropImageToClip::GetDescription() const {
  if (!toPageBox_) return toClip_ ? kCropTo.Format(kClipMask) : GetName();
  return (toClip_ ? kCropToBoth : kCropTo).Format(GOVBoxTexts::Label(box_));
}

std::optional<GRect> GOVChangeCropImageToClip::GetVisibleBox(const GOElement& element) const {
  std::optional<GRect> visible;
  if (toClip_ && element.GetClipping()) visible = element.GetClipping()->GetBounds(kGOContentSpace);
  // LaTeX crops a picture by the box of a form around it.
  if (const GOForm* const form = toClip_ ? GOContextStack::GetCurrentForm() : nullptr) {
    visible = visible ? visible->Intersect(form->GetBBox()) : form->GetBBox();
  }
  if (const GOPage* const page = toPageBox_ ? GOContextStack::GetCurrentPage() : nullptr) {
    GRect box = page->GetBox(box_, true);
    box.Transform(GOContextStack::GetUserMatrix().GetInverse());
    visible = visible ? visible->Intersect(box) : box;
  }
  return visible;
}

GOVEdit::Result GOVChangeCropImageToClip::ChangeImageInterface(GOImageInterface& image) {
  const std::optional<GRect> visible = GetVisibleBox(image.AsElement());
  const GOVCropped cropped = visible ? GOVCropImage(image, *visible, *images_) : GOVCropped::kNotNeeded;
  if (cropped == GOVCropped::kNotPossible) Failure(kNotCropped);  // what is hidden may be another's letter
  return Changed(cropped == GOVCropped::kDone);
}

const GOVRegistration<GOVChangeCropImageToClip> kRegisterChangeCropImageToClip;
