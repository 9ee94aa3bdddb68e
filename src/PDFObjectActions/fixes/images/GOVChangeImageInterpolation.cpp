/*
 * Clears the interpolation flag of an image and of the image that masks it. The image goes through
 * one memo and its mask through another, so the two are kept apart.
 */
#include "PDFObjectActions/fixes/images/GOVChangeImageInterpolation.h"

#include "PDFObjectActions/support/images/GOVImageConditions.h"
#include "PDFObjectLayer/images/GOImage.h"

GOVChangeImageInterpolation::GOVChangeImageInterpolation()
    : GOVClass({.name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents}) {}

GOVEdit::Result GOVChangeImageInterpolation::ChangeImageInterface(GOImageInterface& image) {
  const auto turnOff = [&] {
    const bool isSmoothed = image.GetInterpolate();
    if (isSmoothed) image.SetInterpolate(false);
    auto* const placement = dynamic_cast<GOImage*>(&image);
    // The mask stands left of the `||`, or an image that is smoothed itself would cut the test
    // short and leave its mask smoothed.
    return (placement && TurnOffInMask(*placement)) || isSmoothed;
  };
  return Changed(images_->Change(image, turnOff, GOVImageMemo::kSamples));
}

bool GOVChangeImageInterpolation::TurnOffInMask(GOImage& image) {
  const GSharedObject<GOImageResource> own = GOVGetMaskImage(image);
  if (!own || !own->GetInterpolate()) return false;
  GOImage mask{own};
  const auto turnOff = [&] { return mask.SetInterpolate(false), true; };
  masks_->Change(mask, turnOff, GOVImageMemo::kSamples);
  // The resource is read from `mask` after the change and put back in the role it had, soft mask
  // or stencil mask.
  image.IsSoftMasked() ? image.SetSoftMask(mask.GetImageResource()) : image.SetStencilMask(mask.GetImageResource());
  return true;
}
