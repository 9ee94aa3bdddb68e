#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Decodes base-85 text up to "~>" or the end of the source. White space (see GBufferText.h) may stand anywhere. Any
// other foreign character, a "z" inside a group and a group beyond 32 bits are errors (2452), and so is a last group of
// one digit (2453).
class GASCII85Decode final : public GInStream {
 public:
  explicit GASCII85Decode(GInStreamRef source);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  std::int32_t ReadGroup(std::uint8_t* bytes);

  GInStreamRef source_;
  GByteSource input_;
  std::uint8_t pending_[4] = {};   // the last group
  std::int32_t pendingCount_ = 0;  // bytes at its end that are not yet delivered
  bool ended_ = false;
};

// Delivers its source as base-85 text without line breaks, with "~>" at the end.
class GASCII85Encode final : public GInStream {
 public:
  explicit GASCII85Encode(GInStreamRef source);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  std::int32_t NextText(std::uint8_t* text);

  GInStreamRef source_;
  GByteSource input_;
  GPendingBytes pending_;
  bool ended_ = false;
};
