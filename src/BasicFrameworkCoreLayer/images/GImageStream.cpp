#include "BasicFrameworkCoreLayer/images/GImageStream.h"

#include <algorithm>
#include <cstring>

GImageStream::GImageStream(const GImageStream& other)
    : source_(other.source_->Clone()), rowBytes_(other.rowBytes_), pending_(other.pending_), taken_(other.taken_) {}

std::unique_ptr<GInStream> GImageStream::CheckClone(std::unique_ptr<GImageStream> clone) {
  if (!clone->source_) return nullptr;
  return clone;
}

std::int32_t GImageStream::ReadInto(std::uint8_t* out, std::int32_t count) {
  std::int32_t done = 0;
  while (done < count) {
    if (taken_ < pending_.GetLength()) {
      const std::int32_t part = std::min(count - done, pending_.GetLength() - taken_);
      std::memcpy(out + done, pending_.GetData() + taken_, static_cast<std::size_t>(part));
      taken_ += part;
      done += part;
    } else if (count - done >= rowBytes_) {
      const std::int32_t row = ReadRow(out + done);
      if (row < 1) break;
      done += row;
    } else {
      taken_ = rowBytes_;  // nothing is pending when reading the row throws
      pending_.SetLength(rowBytes_);
      const std::int32_t row = ReadRow(pending_.GetWritable());
      pending_.SetLength(std::max(row, 0));
      taken_ = 0;
      if (row < 1) break;
    }
  }
  return done > 0 ? done : -1;
}

void GImageStream::Rewind() {
  source_->Rewind();
  pending_.Clear();
  taken_ = 0;
  Restart();
}

std::int32_t GImageFilterStream::ReadRow(std::uint8_t* out) {
  if (nextRow_ >= layout_.height) return 0;
  ComputeRow(nextRow_, samples_);
  ++nextRow_;
  layout_.Store(samples_.data(), layout_.GetRowSamples(), out);
  return layout_.GetRowBytes();
}
