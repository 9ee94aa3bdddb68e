#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "PDFObjectActions/support/inks/GOVImageInksRowIterator.h"
#include "PDFObjectActions/support/inks/GOVInkLimit.h"

// Slides a window over a raster and finds where the mean of its total ink meets a limit. It reads the raster once, so
// it answers one question; the rendering or the image must outlive it. A window has at least one pixel.
class GOVImageInkAreaFinder {
 public:
  // Rectangles of pixels that hang together; each is a run of windows, or several equal runs below each other.
  using Region = std::vector<GIntRect>;
  using Regions = std::vector<Region>;

  explicit GOVImageInkAreaFinder(GprRenderedImage& rendering)
      : rows_(std::make_unique<GOVImageInksRowIteratorForRenderedImage>(rendering)) {}
  explicit GOVImageInkAreaFinder(const GOImageInterface& image)
      : rows_(std::make_unique<GOVImageInksRowIteratorForGOImage>(image)) {}

  bool HasInkArea(const GIntSize& window, const GOVInkLimit& limit);
  Regions FindInkAreas(const GIntSize& window, const GOVInkLimit& limit);

 private:
  // Hands over the runs, row by row, until `take` answers true; whether it did.
  bool Scan(GIntSize window, const GOVInkLimit& limit, const std::function<bool(const GIntRect&)>& take);

  std::unique_ptr<GOVImageInksRowIterator> rows_;
};
