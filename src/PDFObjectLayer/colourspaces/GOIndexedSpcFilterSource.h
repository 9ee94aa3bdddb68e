#pragma once

#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/images/GOImageFilter.h"

// The first stage of a sample pipeline over a palette: its entries are the pixels of one row, in the base space. Throws
// 1112026 for an Indexed space without a base.
class GOIndexedSpcFilterSource final : public GOImageFilter {
 public:
  static constexpr std::int32_t kBitsPerComponent = 8;

  explicit GOIndexedSpcFilterSource(const GOIndexedSpace& space);

  GOImageSize GetSize() const override { return {count_, 1}; }
  std::int32_t GetComponentCount() const override { return base_->GetComponentCount(); }
  std::int32_t GetBitsPerComponent() const override { return kBitsPerComponent; }
  GOColorSpaceRef GetColorSpace() const override { return base_; }
  bool IsImageMask() const override { return false; }
  bool ReadRow(GTable<double>& values, std::int32_t count) override;
  void Rewind() override { next_ = 0; }
  bool IsPassThrough() const override { return true; }

 private:
  GSharedObject<const GOIndexedSpace> space_;
  GOColorSpaceRef base_;
  std::int32_t count_;
  std::int32_t next_ = 0;
};
