/*
 * Decodes big-endian numbers from font data and appends such numbers to a buffer. The wider reads
 * are built from GetByte, which alone checks the range. The reader only borrows its bytes, so
 * their owner must outlive it.
 */
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// Big-endian numbers in bytes that nobody checked: what lies beyond the end reads as 0.
class GFTableReader {
 public:
  GFTableReader() = default;
  GFTableReader(std::string_view bytes) : bytes_(bytes) {}

  // The cast keeps a byte such as 0x80 from being widened as a negative char.
  std::uint32_t GetByte(std::size_t at) const { return at < bytes_.size() ? static_cast<std::uint8_t>(bytes_[at]) : 0; }
  // Each byte is checked by itself: a lone last byte 0x12 reads as 0x1200.
  std::uint32_t GetUInt16(std::size_t at) const { return GetByte(at) << 8 | GetByte(at + 1); }
  std::int32_t GetInt16(std::size_t at) const { return static_cast<std::int16_t>(GetUInt16(at)); }
  std::uint32_t GetUInt24(std::size_t at) const { return GetUInt16(at) << 8 | GetByte(at + 2); }
  std::uint32_t GetUInt32(std::size_t at) const { return GetUInt16(at) << 16 | GetUInt16(at + 2); }

  // The bytes of that range that exist.
  std::string_view Slice(std::size_t at, std::size_t length = std::string_view::npos) const {
    // The test is needed because substr throws for a start beyond the end; it shortens too great a
    // length itself.
    return at < bytes_.size() ? bytes_.substr(at, length) : std::string_view();
  }
  std::string_view GetBytes() const { return bytes_; }
  std::size_t GetLength() const { return bytes_.size(); }

 private:
  std::string_view bytes_;
};

// Append big-endian numbers.
inline void GFPutUInt16(GBuffer& out, std::size_t value) {
  // Bits above the lower 16 are dropped, on which GFPutUInt32 relies for its second half.
  out.AppendByte(static_cast<std::uint8_t>(value >> 8));
  out.AppendByte(static_cast<std::uint8_t>(value));
}
inline void GFPutUInt32(GBuffer& out, std::size_t value) {
  GFPutUInt16(out, value >> 16);
  GFPutUInt16(out, value);
}
