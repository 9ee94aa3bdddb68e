#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/functions/GFunction.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/images/GOImageFilter.h"

// Stages for GOVSamples::Apply and GOImageInterface::ApplyFilter.

// Sends each pixel through a function, which it borrows, into another space; a run of equal pixels costs one
// evaluation, and so do most that came before.
class GOImageFunctionFilter : public GOImageChainingFilter {
 public:
  // The result is stored with at least `leastBits` bits.
  GOImageFunctionFilter(const GFunction& function, const GOColorSpaceRef& target, std::int32_t leastBits = 8);

  void SetSource(std::unique_ptr<GOImageFilter> upstream) override;
  std::int32_t GetComponentCount() const override { return target_->GetComponentCount(); }
  std::int32_t GetBitsPerComponent() const override;
  GOColorSpaceRef GetColorSpace() const override { return target_; }
  bool ReadRow(GTable<double>& values, std::int32_t count) override;
  bool IsPassThrough() const override { return false; }

 protected:
  GOImageFunctionFilter() = default;
  // Before SetSource.
  void SetFunction(const GFunction& function, const GOColorSpaceRef& target) {
    function_ = &function, target_ = target;
  }

 private:
  const GFunction* function_ = nullptr;
  GOColorSpaceRef target_;
  std::int32_t leastBits_ = 8;
  std::vector<double> known_;  // pixels, each followed by its result, at the place of their hash
  GTable<double> input_, pixel_, result_;
};

// Takes the pixels of a Separation or DeviceN space into its alternate space; throws 1112023 where it has none.
class GOSpecialCSToAltCSFilter final : public GOImageFunctionFilter {
 public:
  void SetSource(std::unique_ptr<GOImageFilter> upstream) override;
};

// Sorts the pixels of such a space into DeviceCMYK, when its colorants are all process colours or "None".
class GOSpecialCSToProcessCSFilter final : public GOImageChainingFilter {
 public:
  static bool CanConvert(const GOColorSpaceResource& space);

  void SetSource(std::unique_ptr<GOImageFilter> upstream) override;
  std::int32_t GetComponentCount() const override { return GOCMYKValue::kCount; }
  GOColorSpaceRef GetColorSpace() const override;
  bool ReadRow(GTable<double>& values, std::int32_t count) override;
  bool IsPassThrough() const override { return isCMYK_ && GetUpstream().IsPassThrough(); }

 private:
  GTable<std::int32_t> places_;
  bool isCMYK_ = false;
  GTable<double> input_;
};

// A tone curve for each component, which it borrows; a missing or null one leaves its component alone. The curves lead
// from 0..1 to 0..1, which stands for the component's range: that matters for Lab.
class GOColorCurveFilter final : public GOImageChainingFilter {
 public:
  explicit GOColorCurveFilter(const GTable<const GFunction*>& curves) : curves_(curves) {}

  std::int32_t GetBitsPerComponent() const override { return std::max(GetUpstream().GetBitsPerComponent(), 8); }
  bool ReadRow(GTable<double>& values, std::int32_t count) override;
  bool IsPassThrough() const override { return false; }

 private:
  GTable<const GFunction*> curves_;
};

// Mirrors each component within its range.
class GOColorInvertingFilter final : public GOImageChainingFilter {
 public:
  using GOImageChainingFilter::GOImageChainingFilter;

  bool ReadRow(GTable<double>& values, std::int32_t count) override;
  bool IsPassThrough() const override { return false; }
};

// Keeps the pixels from x0 to x1 and from y0 to y1, both ends included and counted from the top left; what lies beyond
// the image is cut off the rectangle. The image's masks are the caller's business.
class GOImageCropFilter final : public GOImageChainingFilter {
 public:
  GOImageCropFilter(std::int32_t x0, std::int32_t y0, std::int32_t x1, std::int32_t y1)
      : x0_(x0), y0_(y0), x1_(x1), y1_(y1) {}

  void SetSource(std::unique_ptr<GOImageFilter> upstream) override;
  GOImageSize GetSize() const override { return size_; }
  bool ReadRow(GTable<double>& values, std::int32_t count) override;
  void Rewind() override;
  bool IsPassThrough() const override { return false; }
  bool CanFilterPalette() const override { return false; }

 private:
  bool Skip(std::int64_t pixels);

  std::int32_t x0_, y0_, x1_, y1_;
  GOImageSize size_;
  std::int64_t delivered_ = 0, consumed_ = 0;  // pixels of the rectangle, and of the source
  GTable<double> segment_;
};
