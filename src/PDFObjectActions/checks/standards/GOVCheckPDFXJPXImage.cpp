#include "PDFObjectActions/checks/standards/GOVCheckPDFXJPXImage.h"

#include "BasicFrameworkCoreLayer/codecs/GJPXImageInfo.h"
#include "PDFObjectLayer/images/GOImage.h"

GOVCheckPDFXJPXImage::GOVCheckPDFXJPXImage()
    : GOVClass({.id = 4396,
                .name = kName,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckPDFXJPXImage::CheckImage(GOImage& image) {
  constexpr std::uint32_t kCIEJabSpace = 19;
  const GJPXImageInfo* info = image.GetImageResource().GetJPXInfo();
  if (!info) return;
  if (info->components != 1 && info->components != 3 && info->components != 4) Finding(kChannels);
  if (!info->colourSpecs || info->colourSpecs->GetCount() != 1) Finding(kSpaces);
  for (const GJPXColourSpec& space : info->colourSpecs.value_or(GTable<GJPXColourSpec>())) {
    if (space.method == GJPXColourSpec::kEnumerated && space.enumeratedSpace == kCIEJabSpace) Finding(kCIEJab);
  }
  if (info->bitsPerComponent != 1 && info->bitsPerComponent != 8 && info->bitsPerComponent != 16) Finding(kDepth);
}

const GOVRegistration<GOVCheckPDFXJPXImage> kRegisterCheckPDFXJPXImage;
