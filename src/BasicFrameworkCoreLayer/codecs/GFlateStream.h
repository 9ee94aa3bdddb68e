#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

struct z_stream_s;

// Inflates zlib data, straight into the caller's memory. Data that end early are no error. Damage is one (2455) only
// when it is met before the first byte of a read: else that read delivers what came before it, and the stream ends.
// Checksums do not count, unless there is a GDamageWatch, which also hears of missing data.
class GFlateDecode final : public GInStream {
 public:
  explicit GFlateDecode(GInStreamRef source);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;
  // Once the data have ended: whether some are missing, because the source ended early or is damaged.
  bool HasBrokenOff() const { return brokenOff_; }

 private:
  struct End {
    void operator()(z_stream_s* record) const;
  };
  void Start();

  GInStreamRef source_;
  GByteSource input_;
  std::unique_ptr<z_stream_s, End> inflater_;  // from the first read to the end of the data
  bool ended_ = false;
  bool brokenOff_ = false;
};

// Delivers its source as zlib data. Levels are 0 (stored) to 9. A source without bytes gives no bytes.
class GFlateEncode final : public GInStream {
 public:
  static constexpr std::int32_t kDefaultLevel = 6;

  explicit GFlateEncode(GInStreamRef source, std::int32_t level = kDefaultLevel);
  std::unique_ptr<GInStream> Clone() const override;
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) override;
  void Rewind() override;

 private:
  struct End {
    void operator()(z_stream_s* record) const;
  };
  GFlateEncode(std::unique_ptr<GInStream> source, const GFlateEncode& original);
  void Start();

  GInStreamRef source_;
  GByteSource input_;
  std::int32_t level_;
  std::unique_ptr<z_stream_s, End> deflater_;  // until the last byte is delivered
  bool sourceEnded_ = false;
};
