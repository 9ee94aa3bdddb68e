#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/images/GImageLayout.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Base of the streams that change an image's samples while they are read, a row at a time. They read their source
// forward and hold no more of it than the rows they need; a clone needs a source that can be cloned.
class GImageStream : public GInStream {
 public:
  std::int32_t ReadInto(std::uint8_t* out, std::int32_t count) final;
  void Rewind() final;

 protected:
  GImageStream(GInStreamRef source, std::int32_t rowBytes) : source_(std::move(source)), rowBytes_(rowBytes) {}
  // For Clone, which hands the copy to CheckClone.
  GImageStream(const GImageStream& other);
  static std::unique_ptr<GInStream> CheckClone(std::unique_ptr<GImageStream> clone);

  GInStream& GetSource() const { return *source_; }
  void SetSource(GInStreamRef source) { source_ = std::move(source); }
  GInStreamRef TakeSource() { return std::move(source_); }

 private:
  // Writes the next row, of `rowBytes` or fewer bytes; 0 at the end.
  virtual std::int32_t ReadRow(std::uint8_t* out) = 0;
  virtual void Restart() {}

  GInStreamRef source_;
  std::int32_t rowBytes_;
  GBuffer pending_;  // a row of which the last read took a part
  std::int32_t taken_ = 0;
};

// Base of those that compute an image of a known number of rows from the neighbourhood of each sample.
class GImageFilterStream : public GImageStream {
 protected:
  GImageFilterStream(GInStreamRef source, const GImageLayout& layout)
      : GImageStream(std::move(source), layout.GetRowBytes()), layout_(layout) {}

  const GImageLayout& GetLayout() const { return layout_; }
  // Calls come with y = 0, 1, 2 and so on. Samples are at most the layout's highest.
  virtual void ComputeRow(std::int32_t y, std::vector<std::uint16_t>& samples) = 0;
  void Restart() override { nextRow_ = 0; }

 private:
  std::int32_t ReadRow(std::uint8_t* out) final;

  GImageLayout layout_;
  std::int32_t nextRow_ = 0;
  std::vector<std::uint16_t> samples_;
};
