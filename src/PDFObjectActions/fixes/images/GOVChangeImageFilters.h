#pragma once

#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Fixes that change how images look. Stencil masks have no brightness, and images of one bit can't be sharpened.

// Both values are shares: 0.1 for 10 % more, and 0 for no change.
class GOVChangeImageBrightnessContrast final : public GOVClass<GOVChangeImageBrightnessContrast, GOVDefaultChange> {
 public:
  explicit GOVChangeImageBrightnessContrast(double brightness = 0, double contrast = 0);
  void EndRun() override { images_.Reset(); }
  Result ChangeImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;

  double brightness_, contrast_;
  GOVWork<GOVImageMemo> images_;
};

// The radius is the standard deviation in pixels.
class GOVChangeImageGaussianBlur final : public GOVClass<GOVChangeImageGaussianBlur, GOVDefaultChange> {
 public:
  explicit GOVChangeImageGaussianBlur(double radius = 5);
  void EndRun() override { images_.Reset(); }
  Result ChangeImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override { f("Radius", 1, radius_); }
  void CreateMessages() override { Constant("Radius", radius_); }

  double radius_;
  GOVWork<GOVImageMemo> images_;
};

// The amount is in percent, the threshold in samples.
class GOVChangeImageUnsharpMask final : public GOVClass<GOVChangeImageUnsharpMask, GOVDefaultChange> {
 public:
  explicit GOVChangeImageUnsharpMask(std::int32_t amount = 50, double radius = 1, std::int32_t threshold = 0);
  void EndRun() override { images_.Reset(); }
  Result ChangeImageInterface(GOImageInterface& image) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;

  std::int32_t amount_;
  double radius_;
  std::int32_t threshold_;
  GOVWork<GOVImageMemo> images_;
};
