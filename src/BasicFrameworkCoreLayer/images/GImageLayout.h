#pragma once

#include <cstdint>

// How the samples of an image lie in memory: rows from top to bottom, the components of a pixel side by side. Samples
// of 1, 2 and 4 bits are packed, the first one highest, and every row starts with a new byte; 16 bits are big-endian.
struct GImageLayout {
  // The numbers come from files: throws 2452 for those that no image has.
  GImageLayout(std::int32_t width, std::int32_t height, std::int32_t components, std::int32_t bits);

  std::int32_t GetRowSamples() const { return width * components; }
  std::int32_t GetRowBytes() const { return GetBytes(GetRowSamples()); }
  std::int32_t GetBytes(std::int32_t samples) const {
    return static_cast<std::int32_t>((std::int64_t{samples} * bits + 7) / 8);
  }
  std::int32_t GetMaxSample() const { return (1 << bits) - 1; }

  // Between stored bytes and one number a sample, whatever the depth; from the start of a row.
  void Load(const std::uint8_t* stored, std::int32_t samples, std::uint16_t* out) const;
  void Load(const std::uint8_t* stored, std::int32_t samples, std::uint8_t* out) const;  // up to 8 bits
  void Store(const std::uint16_t* samples, std::int32_t count, std::uint8_t* out) const;

  std::int32_t width, height, components, bits;
};
