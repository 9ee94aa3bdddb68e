/*
 * Translates settings for images into checks, selectors and fixes on a GpetList. The functions for
 * compression first narrow the list to a type of image, then add checks for the unwanted filters,
 * or select by filter and append a new compression. Selectors are combined in the order in which
 * they are added, so each Or and And depends on what stands before it. For resampling, the caller
 * selects the images with GpetSelectImagesToResample or by other means before it appends the fix.
 */
#include "MutatorLayer/itemcore/GpetImageSteps.h"

#include "BasicFrameworkCoreLayer/images/GImageResampler.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/geometry/GOVCheckTransformed.h"
#include "PDFObjectActions/checks/images/GOVCheckImages.h"
#include "PDFObjectActions/fixes/images/GOVChangeImageCompression.h"
#include "PDFObjectActions/fixes/images/GOVChangeImageResolution.h"
#include "PDFObjectActions/selectors/images/GOVSelectImages.h"

namespace {

const GText kImageIsRotated{4301118, "Image is rotated"};
const GText kImageIsSheared{4301119, "Image is sheared"};
const GText kImageIsFlipped{4301120, "Image is flipped"};

// A mask without bits stands for images that have no filter, not for any filter.
constexpr std::uint32_t kWithoutFilters = 0;
constexpr std::uint32_t kASCIIFilters = GOVFilterSet::BitOf(kGAASCIIHexFilter) | GOVFilterSet::BitOf(kGAASCII85Filter);

// The result is 0 when no types are listed, which equals kWithoutFilters. Callers therefore return
// early on an empty setting; otherwise uncompressed images would be selected unasked.
std::uint32_t GetFilterBits(const GpetUnwantedFilters& unwanted) {
  std::uint32_t bits = 0;
  for (const std::int32_t type : unwanted.types) bits |= GOVFilterSet::BitOf(type);
  return bits;
}

void SelectColorAndGrayImages(GpetList& list) {
  list.Select<GOVSelectImageType>(GOVSelectImageType::kGrayscale);
  list.Or<GOVSelectImageType>(GOVSelectImageType::kColor);
}

void CheckFilters(GpetList& list, const GpetUnwantedFilters& unwanted) {
  // One check for each type, rather than one with a combined mask, keeps the filters apart in the
  // results.
  for (const std::int32_t type : unwanted.types) list.Check<GOVCheckImageFilters>(GOVFilterSet::BitOf(type));
}

}  // namespace

void GpetCheckRotatedImages(GpetList& list, std::optional<std::int32_t> allowedFrom) {
  // Without an angle this passes 0 and false; with 5 it passes 5 and true. The flag tells a
  // missing angle from an angle of 0.
  list.InContext(kImageIsRotated,
                 [&] { list.Check<GOVCheckRotated>(allowedFrom.value_or(0), allowedFrom.has_value()); });
}
void GpetCheckSkewedImages(GpetList& list) {
  list.InContext(kImageIsSheared, [&] { list.Check<GOVCheckSkewed>(); });
}
void GpetCheckFlippedImages(GpetList& list) {
  list.InContext(kImageIsFlipped, [&] { list.Check<GOVCheckFlipped>(); });
}

void GpetCheckColorImageFilters(GpetList& list, const GpetUnwantedFilters& unwanted) {
  if (unwanted.IsEmpty()) return;
  SelectColorAndGrayImages(list);
  CheckFilters(list, unwanted);
  if (!unwanted.uncompressed) return;
  // Data that is merely written as ASCII is not compressed, so images with no other filters count
  // as uncompressed here.
  list.Check<GOVCheckImageFilters>(kASCIIFilters | GOVFilterSet::kOnlyThese);
  list.Check<GOVCheckImageFilters>(kWithoutFilters);
}

void GpetCheckOneBitImageFilters(GpetList& list, const GpetUnwantedFilters& unwanted) {
  if (unwanted.IsEmpty()) return;
  list.Select<GOVSelectImageType>(GOVSelectImageType::kOneBit);
  CheckFilters(list, unwanted);
  // Unlike for colour and grey images, ASCII filters on their own are not checked here.
  if (unwanted.uncompressed) list.Check<GOVCheckImageFilters>(kWithoutFilters);
}

void GpetRecompressColorImages(GpetList& list, const GpetUnwantedFilters& unwanted, const GAFilter& filter,
                               const GAFilter& ascii) {
  if (unwanted.IsEmpty()) return;
  SelectColorAndGrayImages(list);
  // If only `uncompressed` is set, the mask is 0 and selects the same images as the next selector,
  // which does not change the union.
  list.Select<GOVSelectImageByFilterType>(GetFilterBits(unwanted));
  if (unwanted.uncompressed) {
    list.Or<GOVSelectImageByFilterType>(kWithoutFilters);
    list.Or<GOVSelectImageByFilterType>(kASCIIFilters | GOVFilterSet::kOnlyThese);
  }
  // Joins the two groups: grey or colour, and any of the filters above. It must follow the last
  // Or, which would otherwise widen the whole selection.
  list.And();
  // The new filter fills the first two places and their flags are true; the function for one-bit
  // images fills the third place and sets the third flag instead.
  GpetFixInside<GOVChangeImageCompression>(list, filter, filter, GAFilter(), GAFilter(), ascii, true, true, false,
                                           false);
}

void GpetRecompressOneBitImages(GpetList& list, const GpetUnwantedFilters& unwanted, const GAFilter& filter,
                                const GAFilter& ascii) {
  if (unwanted.IsEmpty()) return;
  list.Select<GOVSelectImageType>(GOVSelectImageType::kOneBit);
  list.Select<GOVSelectImageByFilterType>(GetFilterBits(unwanted));
  if (unwanted.uncompressed) list.Or<GOVSelectImageByFilterType>(kWithoutFilters);
  // Restricts the filter selection to one-bit images; without it the two selectors would stay
  // separate on the list.
  list.And();
  GpetFixInside<GOVChangeImageCompression>(list, GAFilter(), GAFilter(), filter, GAFilter(), ascii, false, false, true,
                                           false);
}

void GpetSelectImagesToResample(GpetList& list, bool oneBitImages) {
  if (oneBitImages) {
    list.Select<GOVSelectImageType>(GOVSelectImageType::kOneBit);
  } else {
    GpetSelectImages(list);
    // Takes one-bit images out of the general selection, so the two modes never pick the same
    // image.
    list.AndNot<GOVSelectImageType>(GOVSelectImageType::kOneBit);
  }
}

void GpetResampling::AppendFix(GpetList& list, bool areReported) const {
  using M = GImageResampleMethod;
  // The stored number is the index: 2 is bicubic downsampling. Unknown numbers use average
  // downsampling.
  constexpr M kMethods[] = {M::kSubsampling, M::kAverageDownsampling, M::kBicubicDownsampling, M::kBilinearDownsampling,
                            M::kBSplineBicubicDownsampling};
  const bool isKnown = method >= 0 && method < std::ssize(kMethods);
  auto& fix =
      GpetFixInside<GOVChangeImageResolution>(list, isKnown ? kMethods[method] : M::kAverageDownsampling, resolution,
                                              /*hasThreshold=*/true, threshold);
  // The fix is already on the list; the returned reference only adds the explanation to it.
  if (areReported) fix.ExplainUnchanged();
}
