#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/images/GImageStream.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectLayer/colourspaces/GOColorPalette.h"
#include "PDFObjectLayer/images/GOImageFilter.h"

class GOImageInterface;

// The samples of an Indexed image as those of an image in its base space: one byte a component, which are the bytes of
// the palette. See GOVSamples::DeIndex.
class GOImageDeIndexer final : public GImageStream {
 public:
  // Throws 1112023 for other images. It needs the image no longer.
  explicit GOImageDeIndexer(const GOImageInterface& image);

  std::unique_ptr<GInStream> Clone() const override;

 private:
  GOImageDeIndexer(const GOImageDeIndexer&) = default;
  std::int32_t ReadRow(std::uint8_t* out) override;
  void Restart() override { row_ = 0; }

  GOImageSize size_;
  std::int32_t sampleBytes_, components_;
  GBuffer colors_;  // for each sample that there can be
  GBuffer samples_;
  std::int32_t row_ = 0;
};

// The other way. `source` gives one byte a sample, with the samples that fill up the rows, as a GBitExpander does. The
// answer is one index byte a pixel, and the palette holds the colours scaled to 8 bits. For more than 256 colours, more
// than 8 bits or data that end early it is the source, rewound, and the palette is empty.
std::unique_ptr<GInStream> GOIndexImageSamples(std::unique_ptr<GInStream> source, const GOImageSize& size,
                                               std::int32_t components, std::int32_t bitsPerComponent,
                                               GOColorPalette& palette);
void GOScalePaletteTo8Bit(std::int32_t bitsPerComponent, const GOColorPalette& source, GOColorPalette& target);
// The index bytes packed to the smallest depth that serves the palette, which `bitsPerIndex` gets.
std::unique_ptr<GInStream> GOPackIndexSamples(std::unique_ptr<GInStream> indices, const GOColorPalette& palette,
                                              std::int32_t width, std::int32_t& bitsPerIndex);
