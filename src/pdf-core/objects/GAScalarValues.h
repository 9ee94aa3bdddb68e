#pragma once

#include <bit>
#include <cmath>
#include <cstdint>
#include <limits>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// Rules for plain values that both families of objects share.

// Truncated toward zero; the smallest integer for what does not fit.
inline std::int64_t GAToInt64(double value) {
  return value > -9223372036854775808.0 && value < 9223372036854775808.0 ? static_cast<std::int64_t>(value)
                                                                         : std::numeric_limits<std::int64_t>::min();
}
inline std::int32_t GAToInt32(double value) {
  return value > -2147483649.0 && value < 2147483648.0 ? static_cast<std::int32_t>(value)
                                                       : std::numeric_limits<std::int32_t>::min();
}
inline bool GAIsWholeNumber(double value) { return !(std::fabs(value - std::trunc(value)) > 1e-10); }

inline std::uint32_t GAHashOfBool(bool value) { return value ? 1685418991u : 78634973u; }
inline std::uint32_t GAHashOfNumber(double value) {
  if (value == 0) return 0;
  const std::uint64_t bits = std::bit_cast<std::uint64_t>(value * 2654435769.497231);
  return static_cast<std::uint32_t>(bits) ^ static_cast<std::uint32_t>(bits >> 32);
}
inline std::uint32_t GAHashOfString(const GBuffer& bytes, bool hex) { return bytes.Hash() ^ (hex ? 862425349u : 0u); }
constexpr std::uint32_t kGAHashOfNull = 1000001537u;
constexpr std::uint32_t kGAContainerFactor = 1234598863u;  // a container's hash begins with its count times this
