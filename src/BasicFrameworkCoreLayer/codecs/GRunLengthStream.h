#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Expands run-length data up to its end mark or the end of the source; it never complains.
class GRunLengthDecode final : public GInStream {
 public:
  explicit GRunLengthDecode(GInStreamRef source);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  bool NextRun();

  GInStreamRef source_;
  GByteSource input_;
  std::int32_t left_ = 0;  // bytes of the current run still to deliver
  int repeated_ = -1;      // the byte it repeats; -1: it is copied from the source
  bool ended_ = false;
};

// Delivers its source as run-length data.
class GRunLengthEncode final : public GInStream {
 public:
  explicit GRunLengthEncode(GInStreamRef source);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  void EncodeBlock();
  void PutRun(std::uint8_t byte, std::int32_t length);

  GInStreamRef source_;
  GByteSource input_;
  GPendingBytes pending_;
  bool ended_ = false;
};
