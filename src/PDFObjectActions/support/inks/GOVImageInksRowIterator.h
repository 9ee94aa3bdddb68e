#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "renderer/coverage/GIntRect.h"

class GOColorSpaceResource;
class GOImageFilter;
class GOImageInterface;
class GprRenderedImage;

// Which components of a colour are ink. Only DeviceCMYK, DeviceGray, Separation and DeviceN have any, and "All" and
// "None" never count.
class GOVInkComponents {
 public:
  explicit GOVInkComponents(const GOColorSpaceResource& space);
  // All of that many; `additive` ones are 0 at full ink.
  GOVInkComponents(std::int32_t count, bool additive);

  std::int32_t GetCount() const { return count_; }
  bool HasInk() const { return !inks_.empty(); }
  // Of GetCount values.
  double Sum(const double* components) const {
    double sum = 0;
    for (const std::int32_t ink : inks_) sum += components[ink];
    return additive_ ? 1 - sum : sum;
  }

 private:
  std::int32_t count_;
  std::vector<std::int32_t> inks_;
  bool additive_;
};

// A raster as rows of total ink, from the top down; four full inks give 4.
class GOVImageInksRowIterator {
 public:
  virtual ~GOVImageInksRowIterator() = default;

  std::int32_t GetWidth() const { return size_.width; }
  std::int32_t GetHeight() const { return size_.height; }
  bool HasInk() const { return components_.HasInk(); }
  // False when no whole row is left.
  bool ReadRow(std::vector<double>& row);

 protected:
  GOVImageInksRowIterator(const GIntSize& size, GOVInkComponents components)
      : size_(size), components_(std::move(components)) {}

 private:
  // The components of the next `count` pixels, or of fewer; none at the end.
  virtual void ReadPixels(std::int32_t count, GTable<double>& values) = 0;

  GIntSize size_;
  GOVInkComponents components_;
  GTable<double> values_;
};

// Process and spot inks of a rendering, which must outlive it.
class GOVImageInksRowIteratorForRenderedImage final : public GOVImageInksRowIterator {
 public:
  explicit GOVImageInksRowIteratorForRenderedImage(GprRenderedImage& rendering);

 private:
  void ReadPixels(std::int32_t count, GTable<double>& values) override;

  GprRenderedImage& rendering_;
  std::int64_t next_ = 0;
};

// The samples of an image; an Indexed one counts by its base.
class GOVImageInksRowIteratorForGOImage final : public GOVImageInksRowIterator {
 public:
  explicit GOVImageInksRowIteratorForGOImage(const GOImageInterface& image);
  ~GOVImageInksRowIteratorForGOImage() override;

 private:
  void ReadPixels(std::int32_t count, GTable<double>& values) override;

  const GOImageInterface& image_;
  std::unique_ptr<GOImageFilter> samples_;  // opened for the first row: an image without ink is not decoded
};
