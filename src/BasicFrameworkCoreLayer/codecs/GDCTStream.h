#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Cleared by every GDCTDecode whose source runs out before the end of the image, which is then completed with filler.
// Whoever wants to tell whole data from truncated ones sets it, decodes to the end and looks.
extern bool GDCTDataComplete;

// Decodes JPEG data to rows of interleaved 8-bit samples. An Adobe marker in the data says whether colours are to be
// transformed; without one, colourTransform does: 0 no, 1 yes, -1 only with three components. Fatal errors of libjpeg
// are raised as 2456, by every read until the stream is rewound. `rows` is the height for data that leave it open.
class GDCTDecode final : public GInStream {
 public:
  explicit GDCTDecode(GInStreamRef source, std::int32_t colourTransform = -1, std::int32_t rows = 0);
  ~GDCTDecode() override;
  std::unique_ptr<GInStream> Clone() const override;
  // 0 for a count of 0 before the end.
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  struct Engine;
  std::int32_t TakePending(std::uint8_t* out, std::int32_t count);

  GInStreamRef source_;
  std::int32_t colourTransform_, rows_;
  std::unique_ptr<Engine> engine_;  // from the first read on
  GBuffer line_;                    // a row of which the caller did not want all
  std::int32_t pending_ = 0;        // bytes at its end still to be delivered
  std::int64_t delivered_ = 0;
};

// Codes rows of interleaved 8-bit samples as baseline JPEG data with an Adobe marker. A source that ends inside the
// image is an error (2453). colourTransform is as for decoding; quality goes from 0 to 95.
class GDCTEncode final : public GInStream {
 public:
  GDCTEncode(GInStreamRef source, std::int32_t width, std::int32_t height, std::int32_t components,
             std::int32_t colourTransform, std::int32_t quality);
  ~GDCTEncode() override;
  // Null: not supported.
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  struct Engine;
  void Start();

  GInStreamRef source_;
  std::int32_t width_, height_, components_, colourTransform_, quality_;
  std::unique_ptr<Engine> engine_;  // from the first read on
  GBuffer row_;
  GPendingBytes coded_;
  bool finished_ = false;
};
