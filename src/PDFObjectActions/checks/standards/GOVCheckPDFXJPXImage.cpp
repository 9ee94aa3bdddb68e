/*
 * Judges JPEG 2000 images by four small predicates over their GJPXImageInfo. The check files a
 * finding for each test that fails, while the selector joins the same predicates into one answer,
 * so a changed rule reaches both.
 */
#include "PDFObjectActions/checks/standards/GOVCheckPDFXJPXImage.h"

#include "BasicFrameworkCoreLayer/codecs/GJPXImageInfo.h"
#include "PDFObjectLayer/images/GOImage.h"

namespace {

bool HasAllowedChannels(const GJPXImageInfo& info) {
  return info.components == 1 || info.components == 3 || info.components == 4;
}

bool HasOneColourSpace(const GJPXImageInfo& info) { return info.colourSpecs && info.colourSpecs->GetCount() == 1; }

bool IsCIEJab(const GJPXColourSpec& space) {
  constexpr std::uint32_t kCIEJabSpace = 19;
  return space.method == GJPXColourSpec::kEnumerated && space.enumeratedSpace == kCIEJabSpace;
}

bool HasAllowedDepth(const GJPXImageInfo& info) {
  return info.bitsPerComponent == 1 || info.bitsPerComponent == 8 || info.bitsPerComponent == 16;
}

}  // namespace

GOVCheckPDFXJPXImage::GOVCheckPDFXJPXImage()
    : GOVClass({.id = 4396,
                .name = kName,
                .certify = GOVCertify::kRenderingContent,
                .kinds = GOVKinds::kAllContents,
                .barrier = GOVBarrier::kShares}) {}

void GOVCheckPDFXJPXImage::CheckImage(GOImage& image) {
  const GJPXImageInfo* info = image.GetImageResource().GetJPXInfo();
  if (!info) return;
  if (!HasAllowedChannels(*info)) Finding(kChannels);
  if (!HasOneColourSpace(*info)) Finding(kSpaces);
  // Missing colour specifications become an empty table, so such an image is reported with kSpaces
  // and skips this loop.
  for (const GJPXColourSpec& space : info->colourSpecs.value_or(GTable<GJPXColourSpec>())) {
    if (IsCIEJab(space)) Finding(kCIEJab);
  }
  if (!HasAllowedDepth(*info)) Finding(kDepth);
}

bool GOVSelectForbiddenJPXImage::SelectImage(GOImage& image) {
  const GJPXImageInfo* info = image.GetImageResource().GetJPXInfo();
  // HasOneColourSpace() has to come before the index [0], as it proves that the table exists and
  // has an entry. With exactly one entry, looking at the first covers the whole loop of
  // CheckImage().
  return info && !(HasAllowedChannels(*info) && HasOneColourSpace(*info) && !IsCIEJab((*info->colourSpecs)[0]) &&
                   HasAllowedDepth(*info));
}

const GOVRegistration<GOVCheckPDFXJPXImage> kRegisterCheckPDFXJPXImage;
