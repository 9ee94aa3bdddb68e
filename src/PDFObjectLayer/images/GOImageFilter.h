#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

class GOColorSpaceResource;

// Of an image, in pixels.
struct GOImageSize {
  std::int32_t width = 0;
  std::int32_t height = 0;

  std::int64_t GetPixelCount() const { return std::int64_t{width} * height; }
  bool operator==(const GOImageSize&) const = default;
};

// A stage of the sample pipeline: it delivers an image's pixels, from the top left on, as numbers in the natural ranges
// of its colour space (0 to 1, but for Lab and the like). A pipeline begins with a GOImageFilterSource and may end in a
// GOImageFilterSink (GOImageSampleCodec.h); every stage owns the one before it.
class GOImageFilter : private GNonCopyable {
 public:
  virtual ~GOImageFilter();

  virtual GOImageSize GetSize() const = 0;
  // Values for each pixel.
  virtual std::int32_t GetComponentCount() const = 0;
  // The depth in which the result is to be stored.
  virtual std::int32_t GetBitsPerComponent() const = 0;
  // Of the values delivered: never an Indexed space; DeviceGray for a mask.
  virtual GSharedObject<GOColorSpaceResource> GetColorSpace() const = 0;
  virtual bool IsImageMask() const = 0;
  // Fills the table with the next pixels, at most `count`, without regard to the ends of rows. False, with an empty
  // table, when none is left.
  virtual bool ReadRow(GTable<double>& values, std::int32_t count) = 0;
  virtual void Rewind() = 0;
  // Whether the values are those of the image, so that at most the colour space differs.
  virtual bool IsPassThrough() const = 0;
};

// Base of the filters of fixes, which GOImageInterface::ApplyFilter takes. It hands every question to the stage before
// it, which it must have by then; a filter overrides what it changes, and IsPassThrough when that is the values.
class GOImageChainingFilter : public GOImageFilter {
 public:
  explicit GOImageChainingFilter(std::unique_ptr<GOImageFilter> upstream = nullptr) : upstream_(std::move(upstream)) {}

  GOImageSize GetSize() const override { return upstream_->GetSize(); }
  std::int32_t GetComponentCount() const override { return upstream_->GetComponentCount(); }
  std::int32_t GetBitsPerComponent() const override { return upstream_->GetBitsPerComponent(); }
  GSharedObject<GOColorSpaceResource> GetColorSpace() const override;
  bool IsImageMask() const override { return upstream_->IsImageMask(); }
  bool ReadRow(GTable<double>& values, std::int32_t count) override { return upstream_->ReadRow(values, count); }
  void Rewind() override { upstream_->Rewind(); }
  bool IsPassThrough() const override { return upstream_->IsPassThrough(); }

  virtual void SetSource(std::unique_ptr<GOImageFilter> upstream) { upstream_ = std::move(upstream); }
  // Whether it may run over the palette of an Indexed image instead of its pixels: not when their places matter.
  virtual bool CanFilterPalette() const { return true; }

 protected:
  GOImageFilter& GetUpstream() const { return *upstream_; }

 private:
  std::unique_ptr<GOImageFilter> upstream_;
};
