/*
 * Reads one stored row at a time and, below 8 bits, unpacks it into a byte per sample, so the row
 * size given to the base class counts samples there and bytes otherwise.
 */
#include "BasicFrameworkCoreLayer/images/GImageBitExpander.h"

#include <algorithm>

GImageBitExpander::GImageBitExpander(GInStreamRef source, const GImageLayout& layout)
    : GImageStream(std::move(source), layout.bits < 8 ? layout.GetRowSamples() : layout.GetRowBytes()),
      layout_(layout) {}

std::unique_ptr<GInStream> GImageBitExpander::Clone() const {
  return CheckClone(std::unique_ptr<GImageStream>(new GImageBitExpander(*this)));
}

std::int32_t GImageBitExpander::ReadRow(std::uint8_t* out) {
  const std::int32_t rowBytes = layout_.GetRowBytes();
  if (layout_.bits >= 8) return static_cast<std::int32_t>(ReadFully(GetSource(), out, rowBytes));
  const std::int64_t stored = ReadFully(GetSource(), packed_, rowBytes);
  // Drops fill bits, and after a short read counts only samples that arrived: ten 1-bit samples
  // from two bytes, eight from one.
  const std::int64_t samples = std::min<std::int64_t>(layout_.GetRowSamples(), stored * 8 / layout_.bits);
  layout_.Load(packed_.GetData(), static_cast<std::int32_t>(samples), out);
  return static_cast<std::int32_t>(samples);
}
