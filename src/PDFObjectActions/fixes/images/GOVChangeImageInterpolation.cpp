#include "PDFObjectActions/fixes/images/GOVChangeImageInterpolation.h"

#include "PDFObjectLayer/images/GOImageInterface.h"

GOVChangeImageInterpolation::GOVChangeImageInterpolation()
    : GOVClass({.name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents}) {}

GOVEdit::Result GOVChangeImageInterpolation::ChangeImageInterface(GOImageInterface& image) {
  if (!image.GetInterpolate()) return kUnchanged;
  const auto turnOff = [&] {
    image.SetInterpolate(false);
    return true;
  };
  return Changed(images_->Change(image, turnOff, GOVImageMemo::kSamples));
}
