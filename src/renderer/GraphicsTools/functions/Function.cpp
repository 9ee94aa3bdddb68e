/*
 * Evaluates sampled, exponential and stitching functions. Initialize checks that the data fit
 * together and prepares the tables that evaluation reads, so it has to run first, and the fields
 * it used must not change afterwards. A sampled function turns inputs into positions among its
 * samples, interpolates there, and maps the result to the interval of the output. An exponential
 * one looks its power up in a table, and a stitching one picks a part by the bounds and passes its
 * input on to that part.
 */
#include "renderer/GraphicsTools/functions/Function.h"

#include <algorithm>
#include <cmath>

#include "renderer/GraphicsTools/Exception.h"
#include "renderer/GraphicsTools/Geometry.h"

namespace GraphicsTools {
namespace {

constexpr std::int32_t kFewestForSpline = 4;
constexpr std::int32_t kPowerSteps = 512;

// Into 0 to `last`; 0 for what is no number.
double ClipPosition(double position, double last) { return position > 0 ? std::min(position, last) : 0; }

// Values at every `stride`th place.
struct Line {
  const double* values;
  std::size_t stride;
  std::int32_t count;
  double operator[](std::int32_t i) const { return values[i * stride]; }
};

// Finds the second derivatives of a natural cubic spline through points one apart. The forward
// pass keeps elimination factors in terms and right sides in u; the backward pass turns them into
// the result. Both ends stay 0, so values 0, 1, 0 give terms 0, -3, 0.
void SplineCoefficients(const Line& y, double* terms) {
  std::vector<double> u(static_cast<std::size_t>(y.count));
  terms[0] = terms[y.count - 1] = 0;
  for (std::int32_t i = 1; i < y.count - 1; ++i) {
    const double q = 2 / (terms[i - 1] + 4);
    terms[i] = -0.5 * q;
    u[i] = (((y[i + 1] - y[i]) - (y[i] - y[i - 1])) * 3 - 0.5 * u[i - 1]) * q;
  }
  for (std::int32_t i = y.count - 2; i >= 0; --i) terms[i] = terms[i] * terms[i + 1] + u[i];
}

// Without terms a straight line.
double SplineValue(const Line& y, const double* terms, double position) {
  const auto k = static_cast<std::int32_t>(position);
  // At the last point there is no k + 1 to read.
  if (k >= y.count - 1) return y[y.count - 1];
  const double a = position - k, b = 1 - a, straight = b * y[k] + a * y[k + 1];
  // For values 0, 1, 0 at 0.5 the straight part is 0.5 and the terms add 0.1875.
  return terms ? straight + ((b * b * b - b) * terms[k] + (a * a * a - a) * terms[k + 1]) / 6 : straight;
}

}  // namespace

void Function::ClipToRange(double* out) const {
  const std::size_t count = std::min<std::size_t>(range.size() / 2, outputCount);
  for (std::size_t j = 0; j < count; ++j) out[j] = Clip(out[j], range[2 * j], range[2 * j + 1]);
}

void FunctionType0::Initialize() {
  if (inputCount == 0 || outputCount == 0 || size.empty() || samples.empty())
    throw Exception("Type 0 function data missing");
  if ((!encode.empty() && encode.size() != domain.size()) || (!decode.empty() && decode.size() != range.size()) ||
      std::ssize(size) < inputCount || inputCount > kMostInputs) {
    throw Exception("Inconsistent type 0 function data");
  }
  if (order != kLinear && order != kCubic) throw Exception("Invalid type 0 function order");
  size.resize(static_cast<std::size_t>(inputCount));
  const std::int32_t longest = std::ranges::max(size);
  // A spline through several inputs is made anew from all samples for each value.
  constexpr std::size_t kMostForSplines = 4096;
  if (longest < kFewestForSpline || (inputCount > 1 && samples.size() > kMostForSplines)) order = kLinear;
  if (order == kLinear) return;
  // With one input these are the finished terms, one run after another by output. With several
  // they are scratch space for one line at a time, which the longest input sizes.
  splineTerms_.resize(static_cast<std::size_t>(longest) * outputCount);
  for (std::int32_t j = 0; inputCount == 1 && j < outputCount; ++j) {
    SplineCoefficients({&samples[j], static_cast<std::size_t>(outputCount), longest}, &splineTerms_[j * longest]);
  }
}

double FunctionType0::Encode(std::int32_t input, double x) const {
  const double low = domain[2 * input], high = domain[2 * input + 1], last = size[input] - 1;
  const double from = encode.empty() ? 0 : encode[2 * input], to = encode.empty() ? last : encode[2 * input + 1];
  // A domain of no width makes this no number, which ClipPosition turns into position 0. With
  // domain 0 to 1, five samples and no encode, 0.25 lands on position 1.
  return ClipPosition((Clip(x, low, high) - low) * ((to - from) / (high - low)) + from, last);
}

void FunctionType0::EvaluateN(const double* in, double* out) {
  double position[kMostInputs];
  for (std::int32_t i = 0; i < inputCount; ++i) position[i] = Encode(i, in[i]);
  if (order == kLinear) InterpolateLinear(position, out);
  const std::vector<double>& ends = decode.empty() ? range : decode;
  // Samples run from 0 to 1, so 0.5 between ends of -1 and 1 gives 0.
  for (std::int32_t j = 0; j < outputCount; ++j) {
    out[j] =
        ends[2 * j] + (ends[2 * j + 1] - ends[2 * j]) * (order == kLinear ? out[j] : InterpolateCubic(position, j));
  }
  if (!decode.empty()) ClipToRange(out);
}

void FunctionType0::InterpolateLinear(const double* position, double* out) const {
  std::fill_n(out, outputCount, 0.0);
  // Bit i of corner chooses the upper neighbour in input i. At positions 0.25 and 0.5, corner 1
  // weighs 0.25 * 0.5 = 0.125.
  for (unsigned corner = 0; corner < 1u << inputCount; ++corner) {
    double weight = 1;
    std::size_t offset = 0, stride = static_cast<std::size_t>(outputCount);
    for (std::int32_t i = 0; i < inputCount; stride *= size[i++]) {
      const auto low = static_cast<std::size_t>(position[i]);
      const double fraction = position[i] - static_cast<double>(low);
      const bool isHigh = corner >> i & 1;
      weight *= isHigh ? fraction : 1 - fraction;
      offset += stride * (low + isHigh);
    }
    if (weight == 0) continue;  // as are the corners behind the last sample
    for (std::int32_t j = 0; j < outputCount; ++j) out[j] += weight * samples[offset + j];
  }
}

double FunctionType0::InterpolateCubic(const double* position, std::int32_t output) {
  const auto outputs = static_cast<std::size_t>(outputCount);
  if (inputCount == 1)
    return SplineValue({&samples[output], outputs, size[0]}, &splineTerms_[output * size[0]], position[0]);
  std::size_t block = 1;
  for (const std::int32_t count : size) block *= count;
  work_.resize(block);
  for (std::size_t i = 0; i < block; ++i) work_[i] = samples[i * outputs + output];
  // Takes one input away per pass, the last first because it varies slowest. Sizes 4 and 5 start
  // with 20 values; the first pass makes 4 of them from lines of 5 values that lie 4 apart, the
  // second makes 1. Results can overwrite work_[i], since the lines after it do not read that
  // place.
  for (std::int32_t input = inputCount - 1; input >= 0; --input) {
    block /= size[input];
    double* terms = size[input] >= kFewestForSpline ? splineTerms_.data() : nullptr;
    for (std::size_t i = 0; i < block; ++i) {
      const Line line = {&work_[i], block, size[input]};
      if (terms) SplineCoefficients(line, terms);
      work_[i] = SplineValue(line, terms, position[input]);
    }
  }
  return work_[0];
}

bool FunctionType0::IsLinear() const {
  if (inputCount > 1) return std::ranges::max(size) <= 2;
  const auto n = static_cast<std::size_t>(outputCount);
  // Compares each step with the first step of the same output, so the loop begins at the third
  // point.
  for (std::size_t i = 2 * n; i < n * size[0]; ++i) {
    if (std::abs((samples[i] - samples[i - n]) - (samples[i % n + n] - samples[i % n])) > 0.0001) return false;
  }
  return true;
}

void FunctionType2::Initialize() {
  if (domain.empty()) throw Exception("Type 2 function data missing");
  if (c0.empty()) c0 = {0};
  if (c1.empty()) c1 = {1};
  if (domain.size() != 2 || c0.size() != c1.size()) throw Exception("Inconsistent type 2 function data");
  if (!range.empty() && range.size() != 2 * c0.size()) throw Exception("Inconsistent type 2 Range data");
  inputCount = 1;
  outputCount = static_cast<std::int32_t>(c0.size());
  steps_ = IsLinear() ? 1 : kPowerSteps;  // a line needs only its ends
  // The last two entries both hold the power at the end of the domain, so that k + 1 exists when
  // the position is steps_.
  powerTable_.assign(steps_ + 2, std::pow(domain[1], exponent));
  for (std::int32_t i = 0; i < steps_; ++i)
    powerTable_[i] = std::pow(domain[0] + (domain[1] - domain[0]) * i / steps_, exponent);
}

void FunctionType2::Evaluate(double x, double* out) {
  const double position = ClipPosition((x - domain[0]) * (steps_ / (domain[1] - domain[0])), steps_);
  const auto k = static_cast<std::int32_t>(position);
  const double power = (powerTable_[k + 1] - powerTable_[k]) * (position - k) + powerTable_[k];
  for (std::int32_t j = 0; j < outputCount; ++j) out[j] = c0[j] + (c1[j] - c0[j]) * power;
  ClipToRange(out);
}

void FunctionType3::Initialize() {
  if (domain.empty() || encode.empty() || functions.empty()) throw Exception("Type 3 function data missing");
  if (domain.size() != 2 || encode.size() < 2 * functions.size() || bounds.size() < functions.size() - 1) {
    throw Exception("Inconsistent type 3 function data");
  }
  bounds.resize(functions.size() - 1);
  // Evaluate finds the part by a binary search, which needs the bounds in order.
  if (!std::ranges::is_sorted(bounds)) throw Exception("Invalid Bounds array in type 3 function");
  inputCount = 1;
  if (outputCount == 0) outputCount = functions[0]->outputCount;
  for (const FunctionRef& part : functions) {
    if (part->inputCount != 1 || part->outputCount != outputCount)
      throw Exception("Inconsistent sub function array in type 3 function");
  }
}

void FunctionType3::Evaluate(double x, double* out) {
  x = Clip(x, domain[0], domain[1]);
  // An input equal to a bound goes to the part that begins there. With domain 0 to 1 and bounds
  // 0.25 and 0.5, 0.3 picks part 1 at fraction 0.2, and an encode of 1 to 0 turns that into 0.8.
  const auto k = static_cast<std::size_t>(std::ranges::upper_bound(bounds, x) - bounds.begin());
  const double lower = k == 0 ? domain[0] : bounds[k - 1], upper = k == bounds.size() ? domain[1] : bounds[k];
  const double fraction = upper == lower ? 0 : (x - lower) / (upper - lower);
  functions[k]->Evaluate(encode[2 * k] + (encode[2 * k + 1] - encode[2 * k]) * fraction, out);
  ClipToRange(out);
}

}  // namespace GraphicsTools
