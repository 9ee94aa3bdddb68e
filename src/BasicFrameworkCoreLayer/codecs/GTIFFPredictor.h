#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/codecs/RowLayout.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Predictor 2: within each row every sample is stored as its difference from the same component of the pixel before.
// Samples have 1, 2, 4, 8 or 16 bits; anything else is an error (2452). A short last row is processed as far as it
// goes.
class GTIFFPred2 : public GInStream {
 public:
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 protected:
  GTIFFPred2(GInStreamRef source, std::int32_t columns, std::int32_t colors, std::int32_t bitsPerComponent);
  GTIFFPred2(std::unique_ptr<GInStream> source, const GTIFFPred2& original);
  const GInStream& GetSource() const { return *source_; }
  virtual void ProcessRow(std::uint8_t* row, std::int32_t length) const = 0;

  std::int32_t colors_;
  std::int32_t bits_;

 private:
  GInStreamRef source_;
  std::int32_t rowBytes_;
  GBuffer row_;
  std::int32_t held_ = 0;  // bytes at its end that are not yet delivered
  bool ended_ = false;
};

class GTIFFPred2Decode final : public GTIFFPred2 {
 public:
  GTIFFPred2Decode(GInStreamRef source, std::int32_t columns, std::int32_t colors, std::int32_t bitsPerComponent)
      : GTIFFPred2(std::move(source), columns, colors, bitsPerComponent) {}
  std::unique_ptr<GInStream> Clone() const override;

 private:
  GTIFFPred2Decode(std::unique_ptr<GInStream> source, const GTIFFPred2Decode& original)
      : GTIFFPred2(std::move(source), original) {}
  void ProcessRow(std::uint8_t* row, std::int32_t length) const override;
};

class GTIFFPred2Encode final : public GTIFFPred2 {
 public:
  GTIFFPred2Encode(GInStreamRef source, std::int32_t columns, std::int32_t colors, std::int32_t bitsPerComponent)
      : GTIFFPred2(std::move(source), columns, colors, bitsPerComponent) {}
  // Null: not supported.
  std::unique_ptr<GInStream> Clone() const override;

 private:
  void ProcessRow(std::uint8_t* row, std::int32_t length) const override;
};
