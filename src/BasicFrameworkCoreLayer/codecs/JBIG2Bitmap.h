#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>

// Black and white pixels, eight a byte, the first one in the highest bit; 1 is black. New ones are white, and large
// ones take memory only where something is drawn.
class JBIG2Bitmap {
 public:
  enum class Operator { kOr = 0, kAnd = 1, kXor = 2, kXnor = 3, kReplace = 4 };

  JBIG2Bitmap() = default;
  // Throws 2452 for sizes that no page has.
  JBIG2Bitmap(std::int64_t width, std::int64_t height);

  std::int32_t GetWidth() const { return width_; }
  std::int32_t GetHeight() const { return height_; }
  std::int32_t GetRowBytes() const { return rowBytes_; }
  std::int64_t GetPixelCount() const { return std::int64_t{width_} * height_; }
  const std::uint8_t* GetRow(std::int32_t y) const { return bytes_.get() + std::int64_t{y} * rowBytes_; }
  std::uint8_t* GetRow(std::int32_t y) {
    if (y >= drawnRows_) drawnRows_ = y + 1;
    return bytes_.get() + std::int64_t{y} * rowBytes_;
  }
  // Outside all is white.
  unsigned Get(std::int64_t x, std::int64_t y) const {
    if (x < 0 || y < 0 || x >= width_ || y >= height_) return 0;
    return GetRow(static_cast<std::int32_t>(y))[x / 8] >> (7 - x % 8) & 1;
  }

  void Fill(bool black);
  // Draws another one with its corner at a place; what lies outside is cut off.
  void Draw(const JBIG2Bitmap& source, std::int64_t x, std::int64_t y, Operator how);
  JBIG2Bitmap Cut(std::int64_t x, std::int64_t y, std::int64_t width, std::int64_t height) const;

 private:
  struct Free {
    void operator()(std::uint8_t* bytes) const { std::free(bytes); }
  };

  std::int32_t width_ = 0;
  std::int32_t height_ = 0;
  std::int32_t rowBytes_ = 0;
  std::int32_t drawnRows_ = 0;  // behind them all is white
  std::unique_ptr<std::uint8_t, Free> bytes_;
};
