#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

class JBIG2Bitmap;

// Delivers the page of a JBIG2 stream that is embedded in a document: rows of one bit a pixel, 0 for black. The globals
// are segments that several such streams share. Everything is read and decoded by the constructor. Damage is no error:
// the page then holds what could be drawn, or there is none and nothing to deliver.
class GJBIG2Decode final : public GInStream {
 public:
  explicit GJBIG2Decode(GInStreamRef source);
  GJBIG2Decode(GInStreamRef source, GInStreamRef globals);  // globals may be null
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  std::int64_t Skip(std::int64_t count) override;
  void Rewind() override { position_ = 0; }

 private:
  GJBIG2Decode() = default;

  std::shared_ptr<const JBIG2Bitmap> page_;
  bool hasDamage_ = false;
  std::int64_t position_ = 0;
};
