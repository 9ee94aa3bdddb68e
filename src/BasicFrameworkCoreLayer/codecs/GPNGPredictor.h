#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/codecs/RowLayout.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Undoes the PNG filters: every row of the source is a filter type and the filtered bytes. Serves the predictors 10 to
// 15. Unknown types are errors (2457); a short last row is delivered as far as it goes.
class GPNGOptiDecode final : public GInStream {
 public:
  GPNGOptiDecode(GInStreamRef source, std::int32_t columns, std::int32_t colors, std::int32_t bitsPerComponent)
      : GPNGOptiDecode(std::move(source), RowLayout(columns, colors, bitsPerComponent)) {}
  GPNGOptiDecode(GInStreamRef source, const RowLayout& layout) : source_(std::move(source)), layout_(layout) {}
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  GInStreamRef source_;
  RowLayout layout_;
  GBuffer filtered_;
  GBuffer row_;            // the last row
  std::int32_t held_ = 0;  // bytes at its end that are not yet delivered
  GBuffer next_;
};

// Filters rows for the predictors 10 to 14, each of which has a class below that uses one filter type for all rows.
class GPNGEncode : public GInStream {
 public:
  // Null: not supported.
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 protected:
  GPNGEncode(std::uint8_t type, GInStreamRef source, const RowLayout& layout)
      : type_(type), source_(std::move(source)), layout_(layout) {}

 private:
  void ResetRowState();

  std::uint8_t type_;
  GInStreamRef source_;
  RowLayout layout_;
  GBuffer row_, prior_;  // as the source has them
  GPendingBytes pending_;
  bool ended_ = false;
};

template <std::uint8_t kType>
class GPNGFilterEncode final : public GPNGEncode {
 public:
  GPNGFilterEncode(GInStreamRef source, std::int32_t columns, std::int32_t colors, std::int32_t bitsPerComponent)
      : GPNGEncode(kType, std::move(source), RowLayout(columns, colors, bitsPerComponent)) {}
};
using GPNGNoneEncode = GPNGFilterEncode<0>;
using GPNGSubEncode = GPNGFilterEncode<1>;
using GPNGUpEncode = GPNGFilterEncode<2>;
using GPNGAvgEncode = GPNGFilterEncode<3>;
using GPNGPaethEncode = GPNGFilterEncode<4>;
