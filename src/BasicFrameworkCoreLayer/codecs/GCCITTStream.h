#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "BasicFrameworkCoreLayer/codecs/CCITTCodec.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// The parameters of the filter CCITTFaxDecode, in their usual order.
struct GCCITTParameters {
  std::int32_t k = 0;  // below 0: Group 4; 0: Group 3; above 0: Group 3, mixed, in groups of k rows
  bool endOfLine = false;
  bool encodedByteAlign = false;
  std::int32_t columns = 1728;
  std::int32_t rows = 0;   // 0: not given
  bool endOfBlock = true;  // a marker ends the data, not the number of rows
  bool blackIs1 = false;
  std::int32_t damagedRowsBeforeError = 0;  // not used
};

// Decodes fax data to rows of one bit a pixel. Damage is an error (2458) once the rows before it are delivered. Data
// that end early are none: they end the image, and a row cut short is replaced by the one above. When the end-of-block
// marker comes before the last of the given rows, the others are white.
class GCCITTDecode final : public GInStream {
 public:
  GCCITTDecode(GInStreamRef source, const GCCITTParameters& parameters);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  void Start();
  bool MayAddWhiteRow() const;
  bool NextRow();

  GInStreamRef source_;
  GCCITTParameters parameters_;
  std::optional<CCITTDecoder> decoder_;  // from the first read on
  CCITTRow row_, next_;
  CCITTRowPainter painter_;
  std::int32_t rowCount_ = 0;
  bool hasRow_ = false;  // row_ is not yet wholly delivered
  bool damaged_ = false;
};

// Codes rows of one bit a pixel as fax data. A source that ends before the given number of rows is an error (2453);
// without a number the last whole row ends the image.
class GCCITTEncode final : public GInStream {
 public:
  GCCITTEncode(GInStreamRef source, const GCCITTParameters& parameters);
  // Null: not supported.
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  void EncodeRow();

  GInStreamRef source_;
  GCCITTParameters parameters_;
  CCITTEncoder encoder_;
  CCITTRow above_, row_;
  GBuffer pixels_;
  GPendingBytes coded_;
  std::int32_t rowCount_ = 0;
  bool finished_ = false;
};
