#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectLayer/images/GOImageSampleCodec.h"

// The data that a filter makes of an image of 8 bits, for filters that treat each pixel by itself. The filter gets only
// the colours that were not met before, which in a photograph are a few in a hundred. The table of those is bounded.
class GOPixelMemoStream final : public GInStream {
 public:
  // Becomes the source of the filter, which it borrows.
  GOPixelMemoStream(const GOSampleFormat& format, GOImageChainingFilter& filter);

  // Whether the pixels before and after are at most four bytes; only then may it be opened and read.
  bool IsUsable() const;
  void Open(std::unique_ptr<GInStream> data);

  std::unique_ptr<GInStream> Clone() const override { return nullptr; }
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  class Feed;
  struct Entry {
    std::uint32_t pixel, result;
  };
  struct Free {
    void operator()(Entry* entries) const { std::free(entries); }
  };

  bool ConvertBlock();
  void ConvertNewPixels(std::uint8_t* out);
  std::uint32_t LoadPixel(std::int32_t index) const;
  Entry& EntryOf(std::uint32_t pixel) const;

  GOSampleFormat format_;
  GOImageChainingFilter& filter_;
  Feed* feed_;  // the filter's
  std::unique_ptr<GInStream> data_;
  std::unique_ptr<GOImageSampleEncoder> encoder_;
  std::unique_ptr<Entry[], Free> table_;
  std::int32_t tableBits_ = 0, resultBytes_ = 0;
  std::uint32_t pixelMask_ = 0;
  std::int64_t pixelsLeft_ = 0;
  std::vector<std::uint8_t> block_, newPixels_;
  std::vector<std::int32_t> newPlaces_;
  GTable<double> values_;
  GPendingBytes results_;
};
