/*
 * Cuts an image down to the part that its clip, a page box or both leave visible.
 * ChangeImageInterface works out the two rectangles in the coordinates of the content, intersects
 * them and hands the result to GOVCropImage together with the memo of the run. A missing rectangle
 * means no limit from that side, so an image with neither is left as it is.
 */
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

// The page box is asked first, so the clip text also stands when both flags are off.
void GOVChangeCropImageToClip::FieldsChanged() { SetFinding(!toPageBox_ ? kToClip : toClip_ ? kToBoth : kToPageBox); }

void GOVChangeCropImageToClip::CreateMessages() { Constant("PageBox", GOVBoxTexts::Word(box_)); }

GString GOVChangeCropImageToClip::GetDescription() const {
  if (!toPageBox_) return toClip_ ? kCropTo.Format(kClipMask) : GetName();
  return (toClip_ ? kCropToBoth : kCropTo).Format(GOVBoxTexts::Label(box_));
}

std::optional<GRect> GOVChangeCropImageToClip::GetClip(const GOElement& element) const {
  if (!toClip_) return std::nullopt;
  std::optional<GRect> clip;
  if (element.GetClipping()) clip = element.GetClipping()->GetBounds(kGOContentSpace);
  // LaTeX crops a picture by the box of a form around it.
  if (const GOForm* const form = GOContextStack::GetCurrentForm()) {
    // A clip from 0 to 100 inside a form box from 50 to 200 leaves 50 to 100; without a clip the
    // form's box alone is the limit.
    clip = clip ? clip->Intersect(form->GetBBox()) : form->GetBBox();
  }
  return clip;
}

std::optional<GRect> GOVChangeCropImageToClip::GetPageBox() const {
  const GOPage* const page = toPageBox_ ? GOContextStack::GetCurrentPage() : nullptr;
  if (!page) return std::nullopt;
  GRect box = page->GetBox(box_, true);
  // Brings the box from the page into the current content, which may be a form placed with a
  // matrix of its own. Without this step it could not be intersected with the clip.
  box.Transform(GOContextStack::GetUserMatrix().GetInverse());
  return box;
}

GOVEdit::Result GOVChangeCropImageToClip::ChangeImageInterface(GOImageInterface& image) {
  const auto crop = [&](const std::optional<GRect>& visible) {
    // No rectangle counts as nothing to cut. That is why a clip without a page box reports no
    // failure below: the second try gets no box and answers kNotNeeded.
    return visible ? GOVCropImage(image, *visible, *images_) : GOVCropped::kNotNeeded;
  };
  const std::optional<GRect> clip = GetClip(image.AsElement()), box = GetPageBox();
  const GOVCropped cropped = crop(clip && box ? clip->Intersect(*box) : clip ? clip : box);
  // What lies off the page may be another's letter. Behind a clip there is mostly the rest of a photo.
  if (cropped == GOVCropped::kNotPossible && crop(box) == GOVCropped::kNotPossible) Failure(kNotCropped);
  return Changed(cropped == GOVCropped::kDone);
}

const GOVRegistration<GOVChangeCropImageToClip> kRegisterChangeCropImageToClip;
