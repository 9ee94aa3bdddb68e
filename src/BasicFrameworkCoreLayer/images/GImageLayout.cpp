/*
 * Converts between packed rows and one number per sample, after the constructor has limited the
 * dimensions so that the row arithmetic fits 32 bits. Load picks an unpacking loop by depth and
 * Store reverses it. Neither checks buffer sizes: the caller must provide room for the count it
 * passes.
 */
#include "BasicFrameworkCoreLayer/images/GImageLayout.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

template <int kBits, class T>
void Unpack(const std::uint8_t* stored, std::int32_t count, T* out) {
  constexpr int kPerByte = 8 / kBits, kMask = (1 << kBits) - 1;
  for (; count >= kPerByte; count -= kPerByte, ++stored) {
    // The first sample sits in the highest bits: at 2 bits the shifts are 6, 4, 2, 0, and 0xB4
    // gives 2, 3, 1, 0.
    for (int i = 1; i <= kPerByte; ++i) *out++ = static_cast<T>(*stored >> (8 - i * kBits) & kMask);
  }
  // With nothing left over the next byte is not touched, as it may lie behind the buffer.
  for (int i = 1; i <= count; ++i) *out++ = static_cast<T>(*stored >> (8 - i * kBits) & kMask);
}

template <class T>
void UnpackAny(int bits, const std::uint8_t* stored, std::int32_t count, T* out) {
  switch (bits) {
    case 1:
      return Unpack<1>(stored, count, out);
    case 2:
      return Unpack<2>(stored, count, out);
    case 4:
      return Unpack<4>(stored, count, out);
    default:
      std::copy(stored, stored + count, out);
  }
}

}  // namespace

GImageLayout::GImageLayout(std::int32_t width, std::int32_t height, std::int32_t components, std::int32_t bits)
    : width(width), height(height), components(components), bits(bits) {
  constexpr std::int32_t kMostRowBytes = 0x7FFFFFFF, kMostComponents = 256;
  const bool known = bits == 1 || bits == 2 || bits == 4 || bits == 8 || bits == 16;
  // Dividing avoids overflow in the check itself, and components is known to be at least 1 by
  // then. A row has at most 0x3FFFFFFF samples, so even at two bytes each its size fits.
  if (!known || width < 1 || height < 1 || components < 1 || components > kMostComponents ||
      width > kMostRowBytes / 2 / components) {
    throw GSimpleException(GErrorCode::kInvalidData);
  }
}

void GImageLayout::Load(const std::uint8_t* stored, std::int32_t samples, std::uint16_t* out) const {
  if (bits < 16) return UnpackAny(bits, stored, samples, out);
  // Built from single bytes, so the result does not depend on the machine's byte order.
  for (std::int32_t i = 0; i < samples; ++i)
    out[i] = static_cast<std::uint16_t>(stored[2 * i] << 8 | stored[2 * i + 1]);
}

void GImageLayout::Load(const std::uint8_t* stored, std::int32_t samples, std::uint8_t* out) const {
  UnpackAny(bits, stored, samples, out);
}

void GImageLayout::Store(const std::uint16_t* samples, std::int32_t count, std::uint8_t* out) const {
  if (bits == 16) {
    for (std::int32_t i = 0; i < count; ++i) {
      out[2 * i] = static_cast<std::uint8_t>(samples[i] >> 8);
      out[2 * i + 1] = static_cast<std::uint8_t>(samples[i]);
    }
  } else if (bits == 8) {
    for (std::int32_t i = 0; i < count; ++i) out[i] = static_cast<std::uint8_t>(samples[i]);
  } else {
    const std::int32_t perByte = 8 / bits;
    for (std::int32_t i = 0; i < count; i += perByte) {
      int byte = 0;
      // Missing samples at the end of a row become 0 bits: 1, 2, 3 at 4 bits are stored as 0x12,
      // 0x30. Samples are not masked, so a value above the maximum would spill into its neighbour.
      for (std::int32_t k = 0; k < perByte; ++k) byte = byte << bits | (i + k < count ? samples[i + k] : 0);
      *out++ = static_cast<std::uint8_t>(byte);
    }
  }
}
