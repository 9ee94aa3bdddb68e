#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/functions/GFunction.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectToolsLayer/colour/GOConversionSettings.h"

class GOColorConversion;

// The base of functions that the program computes: it holds their Domain and Range, and they write only Evaluate.
class GOComputedFunction : public GFunction {
 public:
  std::int32_t GetInputCount() const final { return domain_.GetCount() / 2; }
  std::int32_t GetOutputCount() const final { return range_.GetCount() / 2; }
  std::int32_t GetDomainSize() const final { return domain_.GetCount(); }
  std::int32_t GetRangeSize() const final { return range_.GetCount(); }
  const GTable<double>& GetDomain() const final { return domain_; }
  const GTable<double>* GetRange() const final { return &range_; }

 protected:
  GOComputedFunction(GTable<double> domain, GTable<double> range)
      : domain_(std::move(domain)), range_(std::move(range)) {}

 private:
  GTable<double> domain_, range_;
};

// Minimum and maximum of each component, as Domain, Range and Decode want them.
GTable<double> GORangesOfSpace(const GOColorSpaceResource& space);
GTable<double> GOUnitRanges(std::int32_t count);
// The size of the grid on which a function of that many inputs is sampled: some 4,096 points for two to six.
std::int32_t GOSamplesPerInput(std::int32_t inputs);

// A colour conversion as a function from the components of one space to those of another. The source may be Indexed or
// a spot space, the target is a device or CIE-based one. All is decided when it is made: it throws 1112023 for other
// spaces, and 1121011 to 1121014 for missing profiles.
class GOColorConvertorFunction final : public GOComputedFunction {
 public:
  GOColorConvertorFunction(const GOColorSpaceRef& source, const GOColorSpaceRef& target,
                           const GOConversionSettings& settings);

  void Evaluate(const GTable<double>& in, GTable<double>& out) const override;

 private:
  GOColorSpaceRef source_;
  GOConversionSettings settings_;
  std::shared_ptr<const GOColorConversion> conversion_;  // null for what stays on all plates
};

// The tint of a spot colour for a gray level, or for a Lab colour.
class GOTintCreatorFunction final : public GOComputedFunction {
 public:
  GOTintCreatorFunction();                                   // 1 - gray
  explicit GOTintCreatorFunction(double fullTintLightness);  // see GOPercentComplementRatio

  void Evaluate(const GTable<double>& in, GTable<double>& out) const override;

 private:
  double fullTintLightness_ = 0;
};

// Whether it is a GOColorConvertorFunction, alone or paired with a GOTintCreatorFunction.
bool GOIsColorConvertingFunction(const GFunction* function);
