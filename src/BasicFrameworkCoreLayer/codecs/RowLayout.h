#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GException.h"

// How many bytes the rows of packed samples take. The numbers come from files: whatever is not positive, or gives rows
// of more than 2^31 - 1 bits, is an error (2452).
struct RowLayout {
  RowLayout(std::int32_t columns, std::int32_t colors, std::int32_t bitsPerComponent) {
    constexpr std::int64_t kMost = 0x7FFFFFFF;
    const std::int64_t pixelBits = static_cast<std::int64_t>(colors) * bitsPerComponent;
    if (columns < 1 || colors < 1 || bitsPerComponent < 1 || pixelBits > kMost / columns)
      throw GSimpleException(GErrorCode::kInvalidData);
    rowBytes = static_cast<std::int32_t>((pixelBits * columns + 7) / 8);
    pixelBytes = static_cast<std::int32_t>((pixelBits + 7) / 8);
  }

  std::int32_t rowBytes;
  std::int32_t pixelBytes;  // at least 1
};
