#pragma once

#include <cstdint>
#include <span>

#include "renderer/coverage/GIntRect.h"

class GprLayer;
class GprRasterizer;

// The samples of an image as values. Rows are cheapest in ascending order.
class GprSampleSource {
 public:
  virtual ~GprSampleSource() = default;
  virtual GIntSize GetSize() const = 0;
  // Whether each sample ends with one more value: 0 where a colour key hides it, else 1. What is hidden has zeros for
  // its colour, which is no part of any mean.
  virtual bool HasAlpha() const = 0;
  // Those from column `first` to before `end`; fewer where the data end. Valid until the next call.
  virtual std::span<const double> ReadRow(std::int32_t row, std::int32_t first, std::int32_t end) = 0;
};

// Whether the rows of an image run along those of the device, from the top down, when a matrix leads there from its
// samples: sample (u, v) is the unit square at that point.
bool GprIsUpright(const GMatrix& sampleToDevice);

// Paints every pixel of a layer, which has a channel for each component, with the mean of the samples that lie on it,
// weighted by their areas. A pixel that none reaches has no shape.
void GprSampleImage(GprSampleSource& source, const GMatrix& sampleToDevice, GprRasterizer& rasterizer, GprLayer& layer);
