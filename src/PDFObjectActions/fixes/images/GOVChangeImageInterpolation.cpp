#include "PDFObjectActions/fixes/images/GOVChangeImageInterpolation.h"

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
    return (placement && TurnOffInMask(*placement)) || isSmoothed;
  };
  return Changed(images_->Change(image, turnOff, GOVImageMemo::kSamples));
}

bool GOVChangeImageInterpolation::TurnOffInMask(GOImage& image) {
  const bool isSoft = image.IsSoftMasked();
  if (!isSoft && !image.IsStencilMasked()) return false;
  const GSharedObject<GOXObjectResource> resource = isSoft ? image.GetSoftMask() : image.GetStencilMask();
  auto* const own = dynamic_cast<GOImageResource*>(resource.Get());
  if (!own || !own->GetInterpolate()) return false;
  GOImage mask{GSharedObject<GOImageResource>(own)};
  const auto turnOff = [&] { return mask.SetInterpolate(false), true; };
  masks_->Change(mask, turnOff, GOVImageMemo::kSamples);
  isSoft ? image.SetSoftMask(mask.GetImageResource()) : image.SetStencilMask(mask.GetImageResource());
  return true;
}
