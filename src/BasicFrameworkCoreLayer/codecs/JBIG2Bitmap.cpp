/*
 * Creates, fills and combines one-bit bitmaps, working on bytes instead of single pixels. Draw
 * shifts eight source pixels into line with a target byte, joins the two through Combine and masks
 * off what lies outside the overlap; Cut is a Draw into a new bitmap. The writable GetRow raises
 * drawnRows_, which lets Draw skip source rows that are still white.
 */
#include "BasicFrameworkCoreLayer/codecs/JBIG2Bitmap.h"

#include <algorithm>
#include <cstring>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

constexpr std::int64_t kMaxSide = 1 << 24;
constexpr std::int64_t kMaxBytes = 1 << 30;

// Eight pixels from a place on, which may lie partly outside.
std::uint8_t GetEight(const std::uint8_t* row, std::int64_t rowBytes, std::int64_t x) {
  // Rounds down for negative places too: for x = -3, first is -1 and x & 7 is 5, so the result is
  // three white pixels and then the first five of the row.
  const std::int64_t first = x >> 3;
  const unsigned left = first >= 0 && first < rowBytes ? row[first] : 0;
  const unsigned right = first >= -1 && first + 1 < rowBytes ? row[first + 1] : 0;
  return static_cast<std::uint8_t>((left << 8 | right) >> (8 - (x & 7)));
}

std::uint8_t Combine(std::uint8_t below, std::uint8_t above, JBIG2Bitmap::Operator how) {
  switch (how) {
    case JBIG2Bitmap::Operator::kOr:
      return below | above;
    case JBIG2Bitmap::Operator::kAnd:
      return below & above;
    case JBIG2Bitmap::Operator::kXor:
      return below ^ above;
    case JBIG2Bitmap::Operator::kXnor:
      return static_cast<std::uint8_t>(~(below ^ above));
    case JBIG2Bitmap::Operator::kReplace:
      break;
  }
  return above;
}

}  // namespace

JBIG2Bitmap::JBIG2Bitmap(std::int64_t width, std::int64_t height) {
  const std::int64_t rowBytes = (width + 7) / 8;
  if (width < 0 || width > kMaxSide || height < 0 || height > kMaxSide || rowBytes * height > kMaxBytes) {
    throw GSimpleException(GErrorCode::kInvalidData);
  }
  width_ = static_cast<std::int32_t>(width);
  height_ = static_cast<std::int32_t>(height);
  rowBytes_ = static_cast<std::int32_t>(rowBytes);
  // At least one byte is asked for, so that null means failure even for an empty bitmap.
  bytes_.reset(static_cast<std::uint8_t*>(std::calloc(static_cast<std::size_t>(std::max<std::int64_t>(height, 1)),
                                                      static_cast<std::size_t>(std::max<std::int64_t>(rowBytes, 1)))));
  if (!bytes_) throw GMemoryException();
}

void JBIG2Bitmap::Fill(bool black) {
  drawnRows_ = height_;
  std::memset(bytes_.get(), black ? 0xFF : 0, static_cast<std::size_t>(rowBytes_) * static_cast<std::size_t>(height_));
}

void JBIG2Bitmap::Draw(const JBIG2Bitmap& source, std::int64_t x, std::int64_t y, Operator how) {
  const std::int64_t left = std::max<std::int64_t>(x, 0), right = std::min<std::int64_t>(x + source.width_, width_);
  // White leaves the target as it is under kOr and kXor; the other operators can change it there,
  // so they need all source rows.
  const bool whiteChanges = how != Operator::kOr && how != Operator::kXor;
  const std::int64_t rows = whiteChanges ? source.height_ : source.drawnRows_;
  const std::int64_t top = std::max<std::int64_t>(y, 0), bottom = std::min<std::int64_t>(y + rows, height_);
  if (left >= right) return;
  for (std::int64_t row = top; row < bottom; ++row) {
    const std::uint8_t* from = source.GetRow(static_cast<std::int32_t>(row - y));
    std::uint8_t* to = GetRow(static_cast<std::int32_t>(row));
    for (std::int64_t at = left / 8; at * 8 < right; ++at) {
      unsigned mask = 0xFF;
      // With left 10 and right 21, byte 1 gets the mask 0x3F and byte 2 gets 0xF8.
      if (at * 8 < left) mask &= 0xFFu >> (left - at * 8);
      if (at * 8 + 8 > right) mask &= 0xFFu << (at * 8 + 8 - right);
      const std::uint8_t drawn = Combine(to[at], GetEight(from, source.rowBytes_, at * 8 - x), how);
      to[at] = static_cast<std::uint8_t>((to[at] & ~mask) | (drawn & mask));
    }
  }
}

JBIG2Bitmap JBIG2Bitmap::Cut(std::int64_t x, std::int64_t y, std::int64_t width, std::int64_t height) const {
  JBIG2Bitmap part(width, height);
  // The negated place brings pixel (x, y) to the corner; what lies outside this bitmap stays
  // white.
  part.Draw(*this, -x, -y, Operator::kReplace);
  return part;
}
