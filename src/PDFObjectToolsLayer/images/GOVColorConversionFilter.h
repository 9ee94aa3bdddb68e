#pragma once

#include <memory>
#include <optional>

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/images/GOImageFilter.h"
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"

class GOColorConversion;

// The pixels in process colours: the converters know no spot colours.
std::unique_ptr<GOImageFilter> GOWithoutSpotColors(std::unique_ptr<GOImageFilter> source);

// The stage that converts pixels into a device, CIE-based or Separation space; fixes use it through
// GOConvertImageToColorSpace. It throws when it gets a source that it can't convert, or lacks a profile for it.
class GOVColorConversionFilter final : public GOImageChainingFilter {
 public:
  // For a Separation target a `reference`, a Lab space, makes the tints follow the lightness instead of the gray level;
  // see GOConvertImageToColorSpaceWithReference.
  GOVColorConversionFilter(const GOConversionSettings& settings, const GOColorSpaceRef& target,
                           const GOColorSpaceRef& reference = {}, std::optional<double> fullTintLightness = {});
  ~GOVColorConversionFilter() override;

  void SetSource(std::unique_ptr<GOImageFilter> upstream) override;
  std::int32_t GetComponentCount() const override { return target_->GetComponentCount(); }
  // At least 8, unless each value is one of the source's or its complement.
  std::int32_t GetBitsPerComponent() const override;
  GOColorSpaceRef GetColorSpace() const override;
  bool ReadRow(GTable<double>& values, std::int32_t count) override;
  void Rewind() override;
  bool IsPassThrough() const override { return passesThrough_; }

 private:
  GOConversionSettings settings_;
  GOColorSpaceRef target_, reference_;
  std::unique_ptr<GOColorConversion> conversion_;  // null for what stays on all plates
  bool givesTints_, keepsDepth_ = false, passesThrough_ = false;
  bool hostReads_ = false;  // the host's converter takes the pixels from the source itself
  std::int64_t pixelsRead_ = 0;
  double fullTintLightness_ = 0;
  GTable<double> input_, converted_;
};
