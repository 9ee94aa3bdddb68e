/*
 * Converts 8-bit pixels through a filter and remembers the results, so that a colour met again can
 * be copied from a table. ReadInto drains the pending results and has ConvertBlock make more; that
 * looks up a block of pixels, and ConvertNewPixels runs those that missed through the filter as if
 * they were one row, by way of the Feed that the constructor made the filter's source. Open must
 * come before reading, and the result for a colour must not depend on its place.
 */
#include "PDFObjectToolsLayer/images/GOPixelMemoStream.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectLayer/colourspaces/GOColorFailures.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

namespace {

constexpr std::int32_t kPixelsInBlock = 4096;
constexpr std::int32_t kWordBytes = sizeof(std::uint32_t);
constexpr std::int32_t kLeastTableBits = 10, kMostTableBits = 19;

}  // namespace

// Delivers the pixels that it was last handed.
class GOPixelMemoStream::Feed final : public GOImageFilter {
 public:
  explicit Feed(const GOSampleFormat& format) : format_(format), decoder_(format) {}

  // Keeps a view, not a copy: the bytes must stay in place until ReadRow has taken them.
  void Hand(std::span<const std::uint8_t> samples) { samples_ = samples; }

  GOImageSize GetSize() const override { return format_.size; }
  std::int32_t GetComponentCount() const override { return format_.components; }
  std::int32_t GetBitsPerComponent() const override { return format_.bitsPerComponent; }
  GOColorSpaceRef GetColorSpace() const override { return format_.space; }
  bool IsImageMask() const override { return false; }
  bool ReadRow(GTable<double>& values, std::int32_t count) override {
    const std::size_t taken = std::min(samples_.size(), static_cast<std::size_t>(count) * format_.components);
    decoder_.DecodeInto(samples_.first(taken), values);
    samples_ = samples_.subspan(taken);
    return taken > 0;
  }
  void Rewind() override {}
  bool IsPassThrough() const override { return true; }

 private:
  GOSampleFormat format_;
  GOImageSampleDecoder decoder_;
  std::span<const std::uint8_t> samples_;
};

GOPixelMemoStream::GOPixelMemoStream(const GOSampleFormat& format, GOImageChainingFilter& filter)
    : format_(format), filter_(filter) {
  auto feed = std::make_unique<Feed>(format);
  feed_ = feed.get();
  filter.SetSource(std::move(feed));
}

bool GOPixelMemoStream::IsUsable() const {
  return format_.bitsPerComponent == 8 && format_.components <= kWordBytes && filter_.GetBitsPerComponent() == 8 &&
         filter_.GetComponentCount() <= kWordBytes && filter_.GetSize() == format_.size;
}

void GOPixelMemoStream::Open(std::unique_ptr<GInStream> data) {
  data_ = std::move(data);
  encoder_ = std::make_unique<GOImageSampleEncoder>(*filter_.GetColorSpace(), 8);
  resultBytes_ = filter_.GetComponentCount();
  pixelsLeft_ = format_.size.GetPixelCount();
  // Sets the first bytes in memory, not the lowest bits, so that the mask fits what LoadPixel
  // copies under either byte order.
  std::memset(&pixelMask_, 0xFF, static_cast<std::size_t>(format_.components));
  block_.resize((kPixelsInBlock + 1) * kWordBytes);  // a pixel is read as a whole word

  const auto pixelBits = static_cast<std::int32_t>(std::bit_width(static_cast<std::uint64_t>(pixelsLeft_)));
  // A million pixels have a bit width of 20: with three components they get the most, 19 bits or
  // 524288 entries, while gray ones get 8 + 4 = 12 bits, as there are only 256 colours.
  tableBits_ = std::clamp(std::min(pixelBits, 8 * format_.components + 4), kLeastTableBits, kMostTableBits);
  // Pages of the table that no colour reaches are never touched.
  table_.reset(static_cast<Entry*>(std::calloc(std::size_t{1} << tableBits_, sizeof(Entry))));
  if (!table_) throw GMemoryException();
  // Pixel 0 belongs in entry 0, where the zeroed memory would pass for a hit with result 0. Pixel
  // 1 belongs in entry 1, so it never matches here.
  EntryOf(0).pixel = 1;  // an entry is empty when its pixel belongs elsewhere
}

inline std::uint32_t GOPixelMemoStream::LoadPixel(std::int32_t index) const {
  std::uint32_t word;
  std::memcpy(&word, block_.data() + index * format_.components, sizeof word);
  return word & pixelMask_;
}

// Colours that differ only in the two low bits of three components lie side by side, as they do in the image.
inline GOPixelMemoStream::Entry& GOPixelMemoStream::EntryOf(std::uint32_t pixel) const {
  constexpr std::uint32_t kLowBits = 0x030303, kGoldenRatio = 0x9E3779B1;
  const std::uint32_t low = pixel & kLowBits;
  // For pixel 0x030201 the low bits 1, 2 and 3 become 1 + 8 + 48 = 57. That stays below 64, so
  // with at least 10 table bits the exclusive or can't leave the table.
  const std::uint32_t place = (low | low >> 6 | low >> 12) & 0x3F;
  return table_[((pixel ^ low) * kGoldenRatio >> (32 - tableBits_)) ^ place];
}

bool GOPixelMemoStream::ConvertBlock() {
  const std::int64_t wanted = std::min<std::int64_t>(kPixelsInBlock, pixelsLeft_) * format_.components;
  const auto count = static_cast<std::int32_t>(ReadFully(*data_, block_.data(), wanted) / format_.components);
  if (count < 1) {
    // Missing pixels are reported only if they would fill a row or more.
    if (pixelsLeft_ >= format_.size.width) GDamageWatch::Report();
    return false;
  }
  pixelsLeft_ -= count;

  // Each result is written as a whole word, of which the next one overwrites what is too much.
  std::uint8_t* const out = results_.Extend(count * resultBytes_ + kWordBytes);
  newPlaces_.resize(static_cast<std::size_t>(count));
  std::int32_t* next = newPlaces_.data();
  // Misses are gathered without a branch: each place is written, but next moves on only after a
  // miss. A missed pixel gets a wrong result for now, and a colour new to the block may be listed
  // more than once.
  for (std::int32_t i = 0; i < count; ++i) {
    const std::uint32_t pixel = LoadPixel(i);
    const Entry entry = EntryOf(pixel);
    std::memcpy(out + i * resultBytes_, &entry.result, kWordBytes);
    *next = i;
    next += entry.pixel != pixel;
  }
  newPlaces_.resize(static_cast<std::size_t>(next - newPlaces_.data()));
  if (!newPlaces_.empty()) ConvertNewPixels(out);
  results_.Commit(kWordBytes);
  return true;
}

void GOPixelMemoStream::ConvertNewPixels(std::uint8_t* out) {
  newPixels_.clear();
  for (const std::int32_t place : newPlaces_) {
    const auto pixel = block_.begin() + place * format_.components;
    newPixels_.insert(newPixels_.end(), pixel, pixel + format_.components);
  }
  feed_->Hand(newPixels_);
  const auto count = static_cast<std::int32_t>(newPlaces_.size());
  if (!filter_.ReadRow(values_, count) || values_.GetCount() != count * resultBytes_) {
    throw GOSimpleException(GOCode::kWrongColorSpace);
  }
  const std::uint8_t* result = encoder_->Encode(values_).GetData();
  for (const std::int32_t place : newPlaces_) {
    const std::uint32_t pixel = LoadPixel(place);
    Entry& entry = EntryOf(pixel);
    entry.pixel = pixel;
    std::memcpy(&entry.result, result, static_cast<std::size_t>(resultBytes_));
    // Exactly resultBytes_ here, since the pixels that follow already have their results.
    std::memcpy(out + place * resultBytes_, result, static_cast<std::size_t>(resultBytes_));
    result += resultBytes_;
  }
}

std::int32_t GOPixelMemoStream::ReadInto(std::uint8_t* out, std::int32_t count) {
  std::int32_t done = 0;
  while (done < count && (!results_.IsEmpty() || ConvertBlock())) done += results_.Take(out + done, count - done);
  return done > 0 ? done : -1;
}

// The table stays, so a second pass can reuse the colours of the first.
void GOPixelMemoStream::Rewind() {
  data_->Rewind();
  results_.Clear();
  pixelsLeft_ = format_.size.GetPixelCount();
}
