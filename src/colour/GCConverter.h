#pragma once

#include "colour/GCObjectInfo.h"

// Converts rows of pixels, component after component, from one space to another. Keeps nothing of the request that it
// was made from but the space and profile data it needs.
class GCConverter : public GRefCount {
 public:
  // The two functions are for built-in conversions from RGB to CMYK and may be null. `out` must not be `in`.
  void Convert(const GTable<double>& in, const GCFunctionTable& transfers, const GFunction* undercolorRemoval,
               const GFunction* blackGeneration, GTable<double>& out) const;
  // False when Convert would only copy.
  virtual bool ChangesColors(const GCFunctionTable& transfers) const;

 protected:
  explicit GCConverter(const GCConversionRequest& request);
  virtual void ConvertPixels(const double* in, double* out, std::int32_t pixels, const GFunction* undercolorRemoval,
                             const GFunction* blackGeneration) const = 0;
  // Then transfer functions leave the other three inks empty: one that makes a negative would fill them.
  virtual bool PrintsInBlackAlone() const { return false; }
  std::int32_t GetSourceComponents() const { return sourceComponents_; }
  std::int32_t GetTargetComponents() const { return targetComponents_; }

 private:
  std::int32_t sourceComponents_;
  std::int32_t targetComponents_;
  std::int32_t targetFamily_;  // for transfer functions
};
using GCConverterRef = GSharedObject<const GCConverter>;
