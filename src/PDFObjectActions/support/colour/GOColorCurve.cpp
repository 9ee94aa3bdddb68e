/*
 * Converts a tone curve between text, Bezier segments and a sampled function. A curve read from
 * text has only segments until GetFunction samples them, while one made from a function keeps that
 * function beside the fitted segments, so it is not sampled again from the fit.
 */
#include "PDFObjectActions/support/colour/GOColorCurve.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "BasicFrameworkCoreLayer/functions/GCurveFitter.h"
#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "BasicFrameworkCoreLayer/streams/GBufferText.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/core/GOException.h"

namespace {

const GCurveFitter kToneCurveFitter(1000, 0.0001);
constexpr std::int32_t kNumbersOfSegment = 8;

const GText kNotOneOutput{1121016, "A color curve does not have one output for each input"};

}  // namespace

GOColorCurve GOColorCurve::GOColorCurveFromText(const GBuffer& text) {
  GTable<GBuffer> pieces;
  GBufferSplit(text, {';'}, pieces, false);
  GOColorCurve curve;
  // With 17 pieces this reads segments at 0 and 8 and stops at 16, as 16 + 8 is more than 17.
  for (std::int32_t at = 0; at + kNumbersOfSegment <= pieces.GetCount(); at += kNumbersOfSegment) {
    const auto point = [&](std::int32_t i) { return GPoint{pieces[at + i].ToDouble(), pieces[at + i + 1].ToDouble()}; };
    curve.segments_.Append({point(0), point(2), point(4), point(6)});
  }
  return curve;
}

GOColorCurve GOColorCurve::GOColorCurveFromFunction(Function function) {
  GOColorCurve curve;
  if (function) kToneCurveFitter.CurveFromFunction(*function, curve.segments_);
  curve.function_ = std::move(function);
  return curve;
}

GBuffer GOColorCurve::ToText() const {
  GBuffer text;
  for (const GCurveSegment& segment : segments_) {
    for (const GPoint& point : {segment.start, segment.end, segment.control1, segment.control2}) {
      for (const double number : {point.x, point.y}) {
        // Without a precision, to_chars writes the fewest digits that read back to the same
        // double. -2.2250738585072014e-308, for instance, takes 327 characters in this notation.
        char digits[400];  // the longest double without an exponent
        if (!text.IsEmpty()) text.AppendByte(';');
        text.Append(digits, std::to_chars(digits, std::end(digits), number, std::chars_format::fixed).ptr - digits);
      }
    }
  }
  return text;
}

// A segment passes if it is straight with both ends on the diagonal, such as (0, 0) to (1, 1).
// Without segments the result is true.
bool GOColorCurve::IsIdentity() const {
  return std::ranges::all_of(segments_, [](const GCurveSegment& segment) {
    return segment.IsStraight() && segment.start.x == segment.start.y && segment.end.x == segment.end.y;
  });
}

const GOColorCurve::Function& GOColorCurve::GetFunction() const {
  if (!function_ && !segments_.IsEmpty()) {
    auto sampled = std::make_shared<GSampledFunction>();
    // The function is stored only after this succeeds, so a failed call leaves it null and the
    // next one tries and throws again.
    if (!kToneCurveFitter.SampledFunctionFromCurve(segments_, *sampled)) throw GOSimpleException(kNotOneOutput);
    function_ = std::move(sampled);
  }
  return function_;
}
