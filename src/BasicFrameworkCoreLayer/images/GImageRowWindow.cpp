#include "BasicFrameworkCoreLayer/images/GImageRowWindow.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

void GImageRowWindow::SetWindow(GInStream& source, std::int32_t first, std::int32_t last) {
  first = std::clamp(first, 0, layout_.height - 1);
  last = std::clamp(last, 0, layout_.height - 1);
  for (; top_ < first && !rows_.empty(); ++top_) {
    spare_ = std::move(rows_.front());
    rows_.pop_front();
  }
  if (top_ < first) {
    source.Skip(std::int64_t{first - top_} * layout_.GetRowBytes());
    top_ = first;
  }
  while (top_ + static_cast<std::int32_t>(rows_.size()) <= last) rows_.push_back(ReadPaddedRow(source));
}

const std::uint16_t* GImageRowWindow::GetRow(std::int32_t y) const {
  const std::int32_t at = std::clamp(y, 0, layout_.height - 1) - top_;
  return rows_[static_cast<std::size_t>(at)].data() + leftMargin_ * layout_.components;
}

void GImageRowWindow::Restart() {
  top_ = 0;
  rows_.clear();
}

std::vector<std::uint16_t> GImageRowWindow::ReadPaddedRow(GInStream& source) {
  const std::int32_t rowBytes = layout_.GetRowBytes();
  const std::int32_t read = ReadFully(source, stored_, rowBytes);
  if (read < rowBytes) {
    CheckMissing(rowBytes);
    if (read == 0) GDamageWatch::Report();  // some programs strip the last byte, which nobody sees
    stored_.SetLength(rowBytes);
    std::fill(stored_.GetWritable() + read, stored_.GetWritable() + rowBytes, 0);
  }

  const std::int64_t components = layout_.components, samples = layout_.GetRowSamples();
  const std::int64_t left = leftMargin_ * components, right = rightMargin_ * components;
  std::vector<std::uint16_t> row = std::move(spare_);
  row.resize(static_cast<std::size_t>(left + samples + right));
  std::uint16_t* const pixels = row.data() + left;
  layout_.Load(stored_.GetData(), layout_.GetRowSamples(), pixels);
  for (std::int64_t i = 1; i <= left; ++i) pixels[-i] = pixels[components - i];
  for (std::int64_t i = 0; i < right; ++i) pixels[samples + i] = pixels[samples - components + i];
  return row;
}

// Keeps a few bytes that claim to be an enormous image from becoming one.
void GImageRowWindow::CheckMissing(std::int64_t rowBytes) const {
  constexpr std::int64_t kMostRowBytes = 1 << 20, kMostBytes = 1 << 30;
  const std::int64_t delivered = top_ + static_cast<std::int64_t>(rows_.size());
  const std::int64_t missing = layout_.height - delivered;
  if (rowBytes > kMostRowBytes || missing > std::max(kMostBytes / rowBytes, delivered)) {
    throw GSimpleException(GErrorCode::kUnexpectedEnd);
  }
}

void GSumWeightedRows(const double* const* rows, const double* weights, std::size_t rowCount, std::int32_t count,
                      double* out) {
  for (std::int32_t at = 0; at < count; at += kSumBlock) {
    double sums[kSumBlock] = {};
    for (std::size_t k = 0; k < rowCount; ++k) {
      const double* const row = rows[k] + at;
      const double weight = weights[k];
      for (std::int32_t i = 0; i < kSumBlock; ++i) sums[i] += row[i] * weight;
    }
    std::copy(sums, sums + kSumBlock, out + at);
  }
}
