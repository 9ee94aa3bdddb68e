#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/functions/GCurveSegment.h"

class GFunction;
class GSampledFunction;

// Turns tone curves into PDF functions and functions of one input into curves. Fitting follows Philip J. Schneider, "An
// Algorithm for Automatically Fitting Digitized Curves", Graphics Gems, 1990.
class GCurveFitter {
 public:
  // The tolerance bounds the squared distance of the curve from the function's graph.
  GCurveFitter(std::uint32_t sampleCount, double tolerance) : sampleCount_(sampleCount), tolerance_(tolerance) {}

  // False, and the function as it was, when the curve does not give one y for each x.
  bool SampledFunctionFromCurve(const GTable<GCurveSegment>& curve, GSampledFunction& out) const;
  // Appends the segments that follow the function's first output over its domain.
  void CurveFromFunction(const GFunction& function, GTable<GCurveSegment>& curve) const;

 private:
  std::vector<GPoint> SampleByArcLength(const GFunction& function) const;
  void FitCurve(const GPoint* points, std::int32_t count, GTable<GCurveSegment>& curve) const;

  std::uint32_t sampleCount_;
  double tolerance_;
};
