#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

class GString;

// Stored texts that nobody should read or edit by eye pass through a fixed byte-wise scramble. It protects nothing.
class GEncryptOutStream final : public GOutStream {
 public:
  explicit GEncryptOutStream(GOutStreamRef target) : target_(std::move(target)) {}
  std::int32_t WriteBytes(const void* data, std::int32_t count) override;

 private:
  GOutStreamRef target_;
  GBuffer scrambled_;
};

// Reads scrambled bytes back. Rewinding leaves the source alone: that is its owner's business.
class GDecryptInStream final : public GInStream {
 public:
  explicit GDecryptInStream(GInStreamRef source) : source_(std::move(source)) {}
  // Null: not supported.
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override {}

 private:
  GInStreamRef source_;
};

// The UTF-8 text whose scrambled bytes these hexadecimal digits are.
GString DecodeScrambledHexText(const GString& digits);
