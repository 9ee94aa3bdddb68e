/*
 * Prepares what is needed to turn a page into a bitmap: the space and white background to render
 * in, the filters, and the image made from the result. Two collectors walk the page's content for
 * these decisions, one looking for hue and one for elements that blend in a way that matters.
 * GetBackground keeps the space it prepares in the object until Reset, while the other steps are
 * static and share nothing. GOVShownContent stands apart and limits the selection to what the
 * layers show in print.
 */
#include "PDFObjectActions/support/GOVRasterSetup.h"

#include <algorithm>

#include "PDFObjectActions/selectors/transparency/GOVSelectLightBlends.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparentPages.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/lists/GOVSetLastAdded.h"
#include "PDFObjectActions/support/state/GOVPageBlends.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/standards/GOOutputIntentRules.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GADoc.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"

namespace {

constexpr std::int32_t kBitsOfRasterSample = 8;

// Looks for what a gray picture would lose.
class HueFinder final : public GOVCollector {
 public:
  HueFinder() : GOVCollector(GOVKinds::kAllContents - GOVKinds::kSoftMaskContent) {}

  bool HasFound() const { return hasFound_; }

  // One hit settles the question for the page, so later elements return at once.
  void VisitElement(GOElement& element) override {
    if (hasFound_) return;
    const GOVPaints paints(element);
    // More than one component counts as coloured without a look at the values. A space with a
    // single component is judged by its colour at 1: a gray gives equal channels and doesn't
    // count, an ink that converts to a clear hue does.
    const auto isFull = [](GOColorSpaceResource& space) {
      const GOColorSpaceRef base = space.GetUltimateBaseSpace();
      return base && (base->GetComponentCount() > 1 || HasHue(GOColor(base, std::vector<double>{1})));
    };
    const auto isColored = [&](const GOColor& color, GOVSide) {
      return color.GetValue() ? HasHue(color) : isFull(*color.GetColorSpace());
    };
    // Images that are no masks and shadings have no sides and are judged by their space. A path or
    // text that isn't painted has none either, but GetSpace is empty for it, so it never counts.
    hasFound_ = paints.GetSides() == kGOVNoSide ? paints.AnySpace(isFull) : paints.AnyColor(isColored);
  }

 private:
  // Measures the spread of the channels after a conversion to RGB. Channels of 0.50, 0.51 and 0.50
  // differ by 0.01 and pass as gray; 0.50, 0.55 and 0.50 differ by 0.05 and have a hue. A colour
  // that can't be converted counts as having none.
  static bool HasHue(const GOColor& color) {
    constexpr double kSlight = 0.02;
    const auto light =
        GOConvertColorSimple(color, GOSharedDeviceRGBSpace(), GOColorUse::kOther, true, false, kGONoIntent);
    if (!light || light->View().empty()) return false;
    const auto [lowest, highest] = std::ranges::minmax(light->View());
    return highest - lowest > kSlight;
  }

  bool hasFound_ = false;
};

class VeilFinder final : public GOVCollector {
 public:
  VeilFinder() : GOVCollector(GOVKinds::kAllContents - GOVKinds::kSoftMaskContent) {
    selector_.SetIncludesVeils(GOVSelectColorType::kImpureGray);
  }

  // Moves the set out, so it is to be called once, after the walk. The pointers own nothing and
  // hold only as long as the page's elements do.
  std::unordered_set<const GOElement*> TakeFound() { return std::move(found_); }

  void VisitElement(GOElement& element) override {
    if (selector_.SelectElement(element)) found_.insert(&element);
  }

 private:
  GOVSelectLightBlends selector_{GOVSelectColorType::kCMYK, /*includesICC=*/true};
  std::unordered_set<const GOElement*> found_;
};

// Opaque objects don't take the way through the space of the page's group.
bool HasColorsBesideGroup(GOPage& page) {
  // The walk through the content is spared for transparent pages, where this answer is already
  // settled.
  if (GOVSelectTransparentPages().Judge(page)) return false;
  HueFinder finder;
  page.ProcessContent(finder);
  return finder.HasFound();
}

}  // namespace

// Tries the conversion profile of the family's device space first and takes it only if it may
// serve for blending. Otherwise RGB falls back on a CalRGB space made in the document, while CMYK
// and gray fall back on the plain device space.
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
  // The group's space is turned down when it can't be blended in, or when it has one component and
  // the opaque page shows colours that a gray picture would lose.
  if (!space || !GprIsBlendingSpace(*space) || (space->GetComponentCount() == 1 && HasColorsBesideGroup(page))) {
    // The first space prepared is used for all later pages, whatever family they ask for, so the
    // family has to stay the same until Reset.
    if (!blendSpace_) blendSpace_ = PrepareBlendSpace(page, family);
    space = blendSpace_;
  }
  const std::int32_t count = space->GetComponentCount();
  // White is no ink in CMYK, {0, 0, 0, 0}, but full light elsewhere: {1} in gray and {1, 1, 1} in
  // RGB.
  return GOColor(space, std::vector<double>(count, count == GOCMYKValue::kCount ? 0 : 1));
}

GOColorSpaceRef GOVRasterSetup::FindSpaceOfLight(GOPage& page, const GOColorSpaceResource& ofPicture) {
  const auto isOfLight = [](const GOColorSpaceResource& space) {
    return space.GetComponentCount() == GORGBValue::kCount && GprIsBlendingSpace(space);
  };
  if (isOfLight(ofPicture)) return {};
  const GOColorSpaceRef named = page.GetGroupColorSpace();
  if (named && !isOfLight(*named)) return {};
  // Where only an output intent names a space, the page blends in that.
  const bool isForPress = !named && GOPDFXSupport::GetOutputIntentColorSpace(
                                        page.GetDocument(), GOPDFXSupport::kPDFX4) == GOPDFXSupport::kCMYKOutput;
  // The page's blends are examined last, once the spaces alone have left the question open.
  if (isForPress || !GOVPageBlends(page, /*withAnnotations=*/false).NeedLight()) return {};
  // A named space is an RGB one that can be blended in by now, since any other has returned above.
  return named ? named : GOSharedDeviceRGBSpace();
}

std::unordered_set<const GOElement*> GOVRasterSetup::FindVeils(GOPage& page) {
  VeilFinder finder;
  page.ProcessContent(finder);
  return finder.TakeFound();
}

// The image adapts them to its size and components.
GTable<GAFilter> GOVRasterSetup::GetFilters(Compression type, std::int32_t quality) {
  constexpr std::int32_t kNoColorTransform = -1;
  if (type == kJPEG) return {GADCTFilterImp::Create(kNoColorTransform, 0, 0, 1, quality)};
  if (type == kFlate) return {GAFlateFilterImp::Create()};
  if (type != kJPEG2000) return {};
  // A quality of 80 gives 0.8 and one of 150 is capped at 1. Below 0 the share is 1 as well, and
  // the last argument then asks for lossless coding.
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
  // Stretches the unit square of an image over the box: from (10, 20) to (110, 70) the matrix is
  // {100, 0, 0, 50, 10, 20}, which takes (1, 1) to (110, 70). The inverse of the page's default
  // matrix then leads from the displayed page back to the coordinates of its content.
  const GMatrix onPage{box.GetWidth(), 0, 0, box.GetHeight(), box.x0, box.y0};
  image->SetMatrix(onPage.Then(page.GetDefaultMatrix().GetInverse()));
  image->SetFlags(kGOVLastAdded);
  return image;
}

// The selector is prepared inside the initialiser of the scope, which works only because selector_
// is declared before scope_ and so already exists. Their order in the class must stay.
GOVShownContent::GOVShownContent(GOPage& page) : scope_(page, PrepareSelector(page)) {}

GOVSelect& GOVShownContent::PrepareSelector(GOPage& page) {
  selector_.Prepare(page.GetDocument());
  // The types are cleared before the two wanted ones are added, so nothing of the strategy's
  // earlier set remains.
  selector_.GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kEverything);
  selector_.GetProcessingStrategy().AddObjectTypes(GOVKinds::kPageContent | GOVKinds::kFormContent);
  return selector_;
}
