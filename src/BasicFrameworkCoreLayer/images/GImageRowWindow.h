#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/images/GImageLayout.h"

class GInStream;

// A band of an image's rows that moves down the image while its source is read. Beyond the edges of the image its
// border repeats: above and below without end, to the sides as far as the margins reach.
class GImageRowWindow {
 public:
  GImageRowWindow(const GImageLayout& layout, std::int32_t leftMargin, std::int32_t rightMargin)
      : layout_(layout), leftMargin_(leftMargin), rightMargin_(rightMargin) {}

  // Makes the window stand for the rows `first` to `last` of the image; it never moves up. What a source that ends
  // early lacks is 0, within reason: an image that is nearly all missing raises 2453.
  void SetWindow(GInStream& source, std::int32_t first, std::int32_t last);
  // The samples of a row in the window, from the first pixel on; the margins lie before and behind.
  const std::uint16_t* GetRow(std::int32_t y) const;
  void Restart();

 private:
  std::vector<std::uint16_t> ReadPaddedRow(GInStream& source);
  void CheckMissing(std::int64_t rowBytes) const;

  GImageLayout layout_;
  std::int32_t leftMargin_, rightMargin_;
  std::int32_t top_ = 0;  // the row that comes first in rows_
  std::deque<std::vector<std::uint16_t>> rows_;
  std::vector<std::uint16_t> spare_;
  GBuffer stored_;
};

// Adds up rows of numbers, each with a weight: out[i] = rows[0][i] * weights[0] + ... in this order. The numbers of the
// rows and of `out` are taken in blocks, so that all of them must have room for kSumBlock more than `count`.
constexpr std::int32_t kSumBlock = 64;
void GSumWeightedRows(const double* const* rows, const double* weights, std::size_t rowCount, std::int32_t count,
                      double* out);
