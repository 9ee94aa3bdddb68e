#include "PDFObjectActions/support/GOVRasterSetup.h"

#include <algorithm>

#include "PDFObjectActions/support/lists/GOVSetLastAdded.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GADoc.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"

namespace {

constexpr std::int32_t kBitsOfRasterSample = 8;

}  // namespace

GOColorSpaceRef GOVRasterSetup::PrepareBlendSpace(GOPage& page, std::int32_t family) {
  const GADoc& doc = page.GetDocument().GetGADocRef();
  const GAKeepModifiedScope unmodified(doc);  // until a page gets its picture
  const GOColorSpaceRef device = family == kGCCMYK  ? GOSharedDeviceCMYKSpace()
                                 : family == kGCRGB ? GOSharedDeviceRGBSpace()
                                                    : GOSharedDeviceGraySpace();
  const GCICCProfileRef profile =
      GOResolveConversionProfile(*GOCreateGCColorSpace(device.Get()), GOColorUse::kImage, false);
  const GOColorSpaceRef based = profile ? GOCreateICCBasedColorSpace(profile, family) : nullptr;
  if (based && GprIsBlendingSpace(*based)) return GOSpaceInDocument(based, doc);
  return family == kGCRGB ? GOObjectFactory::GetInstance()->CreateCalRGBSpace(doc) : device;
}

GOColor GOVRasterSetup::GetBackground(GOPage& page, std::int32_t family, bool usePage) {
  GOColorSpaceRef space = usePage ? page.GetGroupColorSpace() : nullptr;
  if (!space || !GprIsBlendingSpace(*space)) {
    if (!blendSpace_) blendSpace_ = PrepareBlendSpace(page, family);
    space = blendSpace_;
  }
  const std::int32_t count = space->GetComponentCount();
  return GOColor(space, std::vector<double>(count, count == GOCMYKValue::kCount ? 0 : 1));
}

// The image adapts them to its size and components.
GTable<GAFilter> GOVRasterSetup::GetFilters(Compression type, std::int32_t quality) {
  constexpr std::int32_t kNoColorTransform = -1;
  if (type == kJPEG) return {GADCTFilterImp::Create(kNoColorTransform, 0, 0, 1, quality)};
  if (type == kFlate) return {GAFlateFilterImp::Create()};
  if (type != kJPEG2000) return {};
  const double share = quality < 0 ? 1 : std::min(quality / 100.0, 1.0);
  return {GAJPXFilterImp::Create(0, 0, 1, kBitsOfRasterSample, share, quality < 0)};
}

std::unique_ptr<GOImage> GOVRasterSetup::CreateImage(GOPage& page, GprRenderedImage& rendering, const GRect& box,
                                                     const GTable<GAFilter>& filters) {
  const GAKeepModifiedScope unmodified(page.GetDocument().GetGADocRef());
  GprRenderedImageOutputPreviewStream samples(rendering);
  const GIntSize size = GprGetBoundsSize(rendering);
  std::unique_ptr<GOImage> image = GOImage::GOImageFromSamples(
      page.GetDocument().GetGADocRef(),
      {samples, filters, {size.width, size.height}, samples.GetBytesPerPixel(), kBitsOfRasterSample},
      GprGetColorSpace(rendering));
  const GMatrix onPage{box.GetWidth(), 0, 0, box.GetHeight(), box.x0, box.y0};
  image->SetMatrix(onPage.Then(page.GetDefaultMatrix().GetInverse()));
  image->SetFlags(kGOVLastAdded);
  return image;
}

GOVShownContent::GOVShownContent(GOPage& page) : scope_(page, PrepareSelector(page)) {}

GOVSelect& GOVShownContent::PrepareSelector(GOPage& page) {
  selector_.Prepare(page.GetDocument());
  selector_.GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kEverything);
  selector_.GetProcessingStrategy().AddObjectTypes(GOVKinds::kPageContent | GOVKinds::kFormContent);
  return selector_;
}
