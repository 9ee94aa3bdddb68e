#pragma once

#include <memory>
#include <vector>

#include "renderer/coverage/GIntRect.h"

class GOSoftMaskDict;

// What a soft mask lets through, from 0 to 1, as rows of pixels.
struct GprSoftMaskValues {
  float At(std::int32_t x, std::int32_t y) const { return values[std::size_t(y) * size.width + x]; }

  GIntSize size;
  std::vector<float> values;
  double outside = 0;  // of all that the mask's group reaches
};

// Reads the soft masks of one document, which must be the current one. It borrows the masks.
class GprSoftMaskReader {
 public:
  GprSoftMaskReader();
  GprSoftMaskReader& operator=(GprSoftMaskReader&& other) noexcept;
  ~GprSoftMaskReader();
  // `toPixels` leads from the mask's coordinates to pixels, (0, 0) being the corner of the first. Throws what reading a
  // GprRenderedImage does.
  GprSoftMaskValues Read(GOSoftMaskDict& mask, const GMatrix& toPixels, const GIntSize& size);

 private:
  struct Tools;

  std::unique_ptr<Tools> tools_;
};
