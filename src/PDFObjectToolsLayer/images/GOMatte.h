#pragma once

#include <optional>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "PDFObjectLayer/images/GOImageResource.h"

class GOImage;

// The colour with which an image was blended beforehand, in its base space, and the mask that it was blended by. That
// may have been made of an opacity channel among the image's data.
struct GOMatte {
  // None for an image that was not blended.
  static std::optional<GOMatte> Find(const GOImage& image);

  GTable<double> color;
  GSharedObject<GOImageResource> mask;
};
