/*
 * Keeps character codes as byte strings, most significant byte first, and converts them to numbers
 * and to 16-bit units in host order. Arithmetic goes through ToNumber and SetNumber, so it works
 * for at most 4 bytes. A range holds two codes, and its setters give both ends one length.
 */
#include "BasicFrameworkCoreLayer/core/GCharCode.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace {

// Units in host order differ from the stored order only on little-endian machines. An odd last
// byte stays in place.
void SwapPairs(char* bytes, std::size_t length) {
  if constexpr (std::endian::native == std::endian::little) {
    for (std::size_t i = 0; i + 1 < length; i += 2) std::swap(bytes[i], bytes[i + 1]);
  }
}

}  // namespace

void GCharCode::SetBytes(const void* data, std::int32_t length) {
  if (length < 1) {
    bytes_.clear();
  } else {
    bytes_.assign(static_cast<const char*>(data), static_cast<std::size_t>(std::min(length, 255)));
  }
}

// Fills from the last byte backwards: 0x1234 gives 12 34 for length 2, 34 for length 1 and 00 12
// 34 for length 3.
void GCharCode::SetNumber(std::uint32_t value, std::int32_t length) {
  if (length < 0 || length > 4) return;
  bytes_.resize(static_cast<std::size_t>(length));
  for (std::int32_t i = length; i-- > 0; value >>= 8) bytes_[static_cast<std::size_t>(i)] = static_cast<char>(value);
}

void GCharCode::ToUTF16Buffer(GBuffer& out) const {
  std::string units = bytes_;
  SwapPairs(units.data(), units.size());
  out.AssignData(units.data(), units.size());
}

void GCharCode::AssignUTF16Buffer(const GBuffer& units) {
  AssignBuffer(units);
  SwapPairs(bytes_.data(), bytes_.size());
}

std::uint32_t GCharCode::ToNumber() const {
  if (bytes_.size() > 4) return 0;
  std::uint32_t value = 0;
  for (const char byte : bytes_) value = value << 8 | static_cast<std::uint8_t>(byte);
  return value;
}

// A one-byte FF plus 1 becomes 00. Codes above 4 bytes stay unchanged, because SetNumber refuses
// their length.
void GCharCode::Add(std::uint32_t delta) {
  if (delta) SetNumber(ToNumber() + delta, GetLength());
}

void GCharCodeRange::Set(const void* low, const void* high, std::int32_t length) {
  low_.SetBytes(low, length);
  high_.SetBytes(high, length);
}

void GCharCodeRange::Set(std::uint32_t low, std::uint32_t high, std::int32_t length) {
  low_ = GCharCode(low, length);
  high_ = GCharCode(high, length);
}

void GCharCodeRange::SetLow(const GCharCode& code) {
  // The first end set on an empty range gives the other as many zero bytes, so the lengths agree.
  if (low_.IsEmpty()) high_ = GCharCode(GBuffer(std::string(code.View().size(), '\0')));
  low_ = code;
}

void GCharCodeRange::SetHigh(const GCharCode& code) {
  if (high_.IsEmpty()) low_ = GCharCode(GBuffer(std::string(code.View().size(), '\0')));
  high_ = code;
}

std::int64_t GCharCodeRange::Size() const {
  const std::int32_t length = GetLength();
  if (length < 1 || length > 4) return 0;
  // Both ends count, and 64 bits are needed because the full 4-byte range has 2^32 codes.
  return static_cast<std::int64_t>(high_.ToNumber()) - low_.ToNumber() + 1;
}
