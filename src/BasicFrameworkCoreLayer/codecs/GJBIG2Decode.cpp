/*
 * Decodes a whole JBIG2 page on construction and then serves its rows from memory with all bits
 * inverted. Clones share the decoded page, which is const, and differ only in their own position_.
 */
#include "BasicFrameworkCoreLayer/codecs/GJBIG2Decode.h"

#include <algorithm>
#include <limits>

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/codecs/JBIG2Stream.h"

namespace {

// The result points into data and holds only until data is filled again.
std::span<const std::uint8_t> ReadAll(GInStream& source, GBuffer& data) {
  ReadFully(source, data, std::numeric_limits<std::int32_t>::max() - 2);
  return {data.GetData(), static_cast<std::size_t>(data.GetLength())};
}

}  // namespace

GJBIG2Decode::GJBIG2Decode(GInStreamRef source) : GJBIG2Decode(std::move(source), std::unique_ptr<GInStream>()) {}

GJBIG2Decode::GJBIG2Decode(GInStreamRef source, GInStreamRef globals) {
  JBIG2Stream decoder;
  GBuffer data;
  // Globals come first because segments of the page may refer to them. Their bytes are gone once
  // data is reused for the page.
  if (globals.Get()) decoder.ReadGlobals(ReadAll(*globals, data));
  page_ = std::make_shared<JBIG2Bitmap>(decoder.ReadPage(ReadAll(*source, data)));
  hasDamage_ = decoder.HasDamage();
}

std::unique_ptr<GInStream> GJBIG2Decode::Clone() const {
  std::unique_ptr<GJBIG2Decode> copy(new GJBIG2Decode);
  copy->page_ = page_;
  copy->hasDamage_ = hasDamage_;
  copy->position_ = position_;
  return copy;
}

std::int32_t GJBIG2Decode::ReadInto(std::uint8_t* out, std::int32_t count) {
  const std::int64_t left = std::int64_t{page_->GetRowBytes()} * page_->GetHeight() - position_;
  const std::int32_t read = static_cast<std::int32_t>(std::min<std::int64_t>(count, left));
  // The damage was found during construction, so every read reports it, even one that delivers
  // nothing.
  if (hasDamage_) GDamageWatch::Report();
  if (read < 1) return -1;
  // Counts on the rows lying one behind the other without gaps.
  const std::uint8_t* from = page_->GetRow(0) + position_;
  // JBIG2 has 1 for black, the output 0: 0xF0 becomes 0x0F.
  std::transform(from, from + read, out, [](std::uint8_t byte) { return static_cast<std::uint8_t>(~byte); });
  position_ += read;
  return read;
}

std::int64_t GJBIG2Decode::Skip(std::int64_t count) {
  const std::int64_t left = std::int64_t{page_->GetRowBytes()} * page_->GetHeight() - position_;
  const std::int64_t skipped = std::clamp<std::int64_t>(count, 0, left);
  position_ += skipped;
  return skipped;
}
