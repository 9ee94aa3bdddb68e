/*
 * Converts rows of grey samples between curve-coded and linear values, each filter changing in
 * place the row that its upstream has just delivered and passing on the upstream's answer.
 */
#include "PDFObjectLayer/images/GOJPXGreyFilters.h"

#include <cmath>

namespace {

// The curve begins with a straight piece.
constexpr double kCurveToe = 0.04045, kToeSlope = 12.92, kCurveOffset = 0.055, kCurveGamma = 2.4;

}  // namespace

bool GOJPXGrey17CreateDataFilter::ReadRow(GTable<double>& values, std::int32_t count) {
  const bool hasPixels = GetUpstream().ReadRow(values, count);
  for (double& v : values) {
    v = v <= kCurveToe ? v / kToeSlope : std::pow((v + kCurveOffset) / (1 + kCurveOffset), kCurveGamma);
  }
  return hasPixels;
}

bool GOJPXGrey17SetDataFilter::ReadRow(GTable<double>& values, std::int32_t count) {
  const bool hasPixels = GetUpstream().ReadRow(values, count);
  for (double& v : values) {
    // The toe is measured here on the linear side, 0.04045 / 12.92 or about 0.00313, so both
    // directions change pieces at the same point.
    v = v <= kCurveToe / kToeSlope ? v * kToeSlope : (1 + kCurveOffset) * std::pow(v, 1 / kCurveGamma) - kCurveOffset;
  }
  return hasPixels;
}
