/*
 * Translates a quality percentage into the settings or the filter of JPEG 2000 and back, and finds
 * out by a trial adjustment whether an image can take such a filter.
 */
#include "PDFObjectActions/support/images/GOVJPXRules.h"

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "pdf-core/filters/GADocFactory.h"
#include "pdf-core/filters/GAFilterImps.h"

// 50 gives 0.5; -1 gives lossless with quality 1, and 150 gives quality 1 but stays lossy.
void SetJPXQuality(GAImageCompressionSettings& settings, std::int32_t percent) {
  settings.JPXEncodeLosslessly = percent < 0;
  settings.JPXQuality = percent < 0 || percent > 100 ? 1 : percent / 100.0;
}

// A share of 0.6 reads as 75 and 0.4 as 25. The steps of 25 are exact in binary, so they come back
// unchanged.
std::int32_t JPXQualityPercent(const GAImageCompressionSettings& settings) {
  if (settings.JPXEncodeLosslessly) return -1;
  const double share = settings.JPXQuality;
  return share > 0.75 ? 100 : share > 0.5 ? 75 : share == 0.5 ? 50 : share >= 0.25 ? 25 : 0;
}

GAFilter MakeJPXFilter(std::int32_t percent) {
  GAImageCompressionSettings settings;
  SetJPXQuality(settings, percent);
  const GAFilter filter = GAJPXFilterImp::CreateDefault();
  filter.SetEncodeLosslessly(settings.JPXEncodeLosslessly);
  filter.SetQuality(settings.JPXQuality);
  return filter;
}

std::int32_t JPXFilterQualityPercent(const GAFilter& filter) {
  return JPXQualityPercent({.JPXEncodeLosslessly = filter.GetEncodeLosslessly(), .JPXQuality = filter.GetQuality()});
}

bool CheckImageForJPXRecompression(const GOImageInterface& image, bool& needsLossless) {
  constexpr std::int64_t kLeastBytes = 700;
  needsLossless = false;
  if (image.AsElement().IsKind(GOObjectKind::kInlineImage) || image.GetDecodedLength() < kLeastBytes) return false;
  const GOColorSpaceRef space = image.IsImageMask() ? nullptr : image.GetColorSpace();
  // The trial filter is lossy, so a lossless one coming back is the adjustment's demand. Another
  // type means that the image can't take JPEG 2000.
  const GAFilter adapted = GOImageInterface::AdjustFilterChain(
      {MakeJPXFilter(100)}, image.GetSize(), image.GetComponentCount(), image.GetBitsPerComponent(), space.Get())[0];
  if (adapted.GetFilterType() != kGAJPXFilter) return false;
  needsLossless = image.IsColorMasked() || adapted.GetEncodeLosslessly();
  return true;
}
