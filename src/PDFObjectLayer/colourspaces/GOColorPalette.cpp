/*
 * Keeps the entries in one buffer that Reset sizes for all 256, so Append never reallocates; with
 * 3-byte entries, entry 2 starts at byte 6.
 */
#include "PDFObjectLayer/colourspaces/GOColorPalette.h"

#include <algorithm>

void GOColorPalette::Reset(std::int32_t entrySize) {
  entries_.assign(static_cast<std::size_t>(entrySize) * kMaxCount, 0);
  entrySize_ = entrySize;
  count_ = 0;
}

std::int32_t GOColorPalette::Find(const std::uint8_t* entry) const {
  for (std::int32_t i = 0; i < count_; ++i) {
    if (std::equal(entry, entry + entrySize_, GetEntry(i))) return i;
  }
  return -1;
}

void GOColorPalette::Append(const std::uint8_t* entry) {
  if (count_ < kMaxCount) std::copy_n(entry, entrySize_, GetEntry(count_++));
}
