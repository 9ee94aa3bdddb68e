#pragma once

#include <cstdint>
#include <memory>

#include "PDFObjectLayer/images/GOImageFilter.h"
#include "PDFObjectLayer/images/GOImageInterface.h"

class GADoc;
class GFunction;

// How fixes rewrite the samples of an image, so that it keeps its compression and its transparent parts. Each changes
// one placement (see GOVImageMemo for the others), wholly or not at all.
class GOVSamples {
 public:
  // Runs the image through the filter; whether it changed. A filter that treats each pixel by itself
  // (CanFilterPalette) gets only the palette of an Indexed image, and of other images perhaps each colour only once; a
  // colour key becomes a stencil mask, and what was blended with a "Matte" colour loses that first. It may get several
  // sources in turn.
  static bool Apply(GOImageInterface& image, std::unique_ptr<GOImageChainingFilter> filter);
  // The same for a function from the components of the ultimate base space to those of `target`. With `exact` the
  // depth stays, else it is at least 8 bits. Not for stencil masks.
  static bool ApplyFunction(GOImageInterface& image, const GFunction& function,
                            const GSharedObject<GOColorSpaceResource>& target, bool exact = false);

  // Takes away the "Matte" colour with which the image was blended, for fixes that mix pixels.
  static void Unblend(GOImageInterface& image);
  // New data whose samples have other values than the old, such as interpolated ones: a colour key becomes a stencil
  // mask. With a `space` that becomes the image's.
  static void Replace(GOImageInterface& image, const GOImageData& data,
                      const GSharedObject<GOColorSpaceResource>& space = {});
  // An Indexed image becomes one of 8 bits in the base space, compressed as before or by the `filters` (in the order
  // of encoding). False for others.
  static bool DeIndex(GOImageInterface& image, const GTable<GAFilter>* filters = nullptr);

  // Where the image, or its dictionary, lies.
  static GADoc GetDocument(const GOImageInterface& image);
};
