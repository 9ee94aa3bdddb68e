#pragma once

#include <memory>

#include "PDFObjectLayer/images/GOImageFilter.h"

class GOColorConversion;

// The stage that changes brightness and contrast, for GOVSamples::Apply. Both are 0 for no change; a positive
// brightness lightens, and the contrast runs from -1 (all gray) to 1. Lab pixels are changed as calibrated RGB.
class GOVImageBrightnessContrastFilter final : public GOImageChainingFilter {
 public:
  GOVImageBrightnessContrastFilter(double brightness, double contrast);
  ~GOVImageBrightnessContrastFilter() override;

  void SetSource(std::unique_ptr<GOImageFilter> upstream) override;
  std::int32_t GetBitsPerComponent() const override;
  bool ReadRow(GTable<double>& values, std::int32_t count) override;
  bool IsPassThrough() const override { return brightness_ == 0 && contrast_ == 0; }

 private:
  void Adjust(GTable<double>& values) const;

  double brightness_, contrast_;
  bool active_ = false, additive_ = false;
  std::unique_ptr<GOColorConversion> toWorking_, fromWorking_;
  GTable<double> working_;
};
