#pragma once

#include <cstdint>

#include "PDFObjectLayer/images/GOImageInterface.h"

enum class GImageResampleMethod : std::int32_t;

// How images are brought to a resolution, in pixels per inch of the page as it is displayed.
struct GOVImageResampling {
  // The image's present size when it has that resolution, as near as whole pixels come to it, or lies below the
  // threshold.
  GOImageSize GetNewSize(const GOImageInterface& image) const;
  // With its soft mask, which stays finer where the image was too coarse to change, and as it is where it has one bit;
  // whether anything changed. An Indexed image becomes one of its base space, unless it is fine line art or single
  // samples are taken, as it is done where a colour key names them.
  bool Resample(GOImageInterface& image) const;

  GImageResampleMethod method;
  std::int32_t resolution;
  std::int32_t threshold = 0;  // 0: images are enlarged too
};
