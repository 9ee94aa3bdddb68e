/*
 * Evaluates a table of samples by interpolation, and can fill such a table from another function.
 * The first evaluation runs Prepare, which turns the stored tables into a record for each input
 * and output; every setter clears prepared_ so that this happens again. Evaluate places the inputs
 * on the grid, Interpolate recurses from the last input down to the first, and Decode maps the raw
 * result into the Range. Grid positions and scratch space are mutable members, so even const
 * evaluations of one object share state.
 */
#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GSampleGrid.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"

namespace {

// Limits against files that ask for endless work: PDF has no colours of more components, and each further input of a
// cubic takes six times as long.
constexpr std::size_t kMaxInputs = 32;
// The largest cubic case reads 6^6 = 46656 grid points for one evaluation; with a seventh input
// all of them turn linear.
constexpr std::size_t kMaxCubicInputs = 6;

// The lower end for NaN.
double Clip(double value, double low, double high) { return std::min(value > low ? value : low, high); }

double GetOr(const GTable<double>& table, std::size_t index, double other) {
  return index < static_cast<std::size_t>(table.GetCount()) ? table[static_cast<std::int32_t>(index)] : other;
}

// The parameter at which the Bezier curve with the x values 0, 0.2686, 0.7314 and 1 reaches x.
double CurveParameter(double x) {
  double roots[3];
  // The coefficients are the curve multiplied out: 3 * 0.2686 = 0.8058 for t, 3 * 0.7314 - 6 *
  // 0.2686 = 0.5826 for t^2 and 1 + 0.8058 - 2.1942 = -0.3884 for t^3.
  const std::int32_t count = GSolveCubic(-0.3884, 0.5826, 0.8058, -x, roots[0], roots[1], roots[2]);
  for (std::int32_t i = 0; i < count; ++i) {
    // Rounding can put a root just outside the interval, where the strict test below would miss
    // it, so roots that equal an end are snapped to it first.
    if (GDoubleEqual(roots[i], 0)) return 0;
    if (GDoubleEqual(roots[i], 1)) return 1;
    if (roots[i] > 0 && roots[i] < 1) return roots[i];
  }
  return x;
}

}  // namespace

GSampledFunction::GSampledFunction(const GFunction& source, const GTable<std::int32_t>& size) : size_(size) {
  SampleFrom(source);
}

GSampledFunction::GSampledFunction(const GFunction& source, std::int32_t samplesPerInput) {
  for (std::int32_t i = 0; i < source.GetInputCount(); ++i) size_.Append(samplesPerInput);
  SampleFrom(source);
}

void GSampledFunction::SampleFrom(const GFunction& source) {
  domain_ = source.GetDomain();
  // The product is formed as a double because it could overflow an integer before the check.
  double count = source.GetOutputCount();
  for (const std::int32_t size : size_) count *= size;
  if (count > std::numeric_limits<std::int32_t>::max()) throw GMemoryException();
  samples_.Reserve(static_cast<std::int32_t>(std::max(count, 0.0)));

  GSampleGrid grid(domain_, size_);
  GTable<double> point, values;
  while (grid.Next(point)) {
    source.Evaluate(point, values);
    samples_.AppendTable(values);
  }
  if (const GTable<double>* range = source.GetRange()) {
    range_ = *range;
  } else {  // what the function gave
    const std::int32_t outputs = values.GetCount();
    // Each output is scanned in steps of the output count: with three outputs, output 1 reads
    // samples 1, 4, 7 and so on. If the grid gave no point, `values` is empty and the Range stays
    // empty too.
    for (std::int32_t i = 0; i < outputs; ++i) {
      double low = samples_[i], high = low;
      for (std::int32_t k = i; k < samples_.GetCount(); k += outputs) {
        low = std::min(low, samples_[k]);
        high = std::max(high, samples_[k]);
      }
      range_.Append(low);
      range_.Append(high);
    }
  }
  // The samples are already in output units. With the same interval here and as the default
  // Decode, decoding leaves them unchanged apart from clipping.
  sampleRange_ = range_;
}

const GTable<double>& GSampledFunction::GetEncode() const {
  // The default is stored once made, so a later SetSize does not move its ends; only SetEncode
  // does.
  if (!encode_) {
    encode_.emplace();
    for (std::int32_t i = 0; i < GetInputCount(); ++i) {
      encode_->Append(0);
      encode_->Append(i < size_.GetCount() ? size_[i] - 1.0 : 0);
    }
  }
  return *encode_;
}

const GTable<double>& GSampledFunction::GetDecode() const {
  if (!decode_) decode_ = range_;
  return *decode_;
}

void GSampledFunction::SetOrder(std::int32_t order) {
  order_ = order;
  prepared_ = false;
}

void GSampledFunction::SetDomain(GTable<double> domain) {
  domain_ = std::move(domain);
  prepared_ = false;
}

void GSampledFunction::SetRange(GTable<double> range) {
  range_ = std::move(range);
  prepared_ = false;
}

void GSampledFunction::SetEncode(GTable<double> encode) {
  encode_ = std::move(encode);
  prepared_ = false;
}

void GSampledFunction::SetDecode(GTable<double> decode) {
  decode_ = std::move(decode);
  prepared_ = false;
}

void GSampledFunction::SetSize(GTable<std::int32_t> size) {
  size_ = std::move(size);
  prepared_ = false;
}

void GSampledFunction::SetSamples(GTable<double> samples, GTable<std::int32_t> size, GTable<double> sampleRange) {
  samples_ = std::move(samples);
  sampleRange_ = std::move(sampleRange);
  SetSize(std::move(size));
}

void GSampledFunction::Prepare() const {
  const std::size_t outputs = static_cast<std::size_t>(GetOutputCount());
  // Inputs past the limit are ignored, which amounts to grid index 0 for them.
  const std::size_t inputs = std::min(static_cast<std::size_t>(GetInputCount()), kMaxInputs);
  // The division drops an incomplete last point: 10 samples with three outputs make 3 points.
  pointCount_ = outputs == 0 ? 0 : samples_.GetCount() / static_cast<std::int64_t>(outputs);

  inputs_.clear();
  std::int64_t stride = 1;
  for (std::size_t i = 0; i < inputs; ++i) {
    const std::int32_t at = static_cast<std::int32_t>(i);
    const std::int32_t size = at < size_.GetCount() ? std::max(size_[at], 1) : 1;
    const double low = domain_[2 * at], high = domain_[2 * at + 1];
    const double encodeLow = GetOr(GetEncode(), 2 * i, 0), encodeHigh = GetOr(GetEncode(), 2 * i + 1, size - 1);
    // With fewer than four samples the neighbours of a cubic lie outside the grid.
    const bool cubic = order_ != 1 && size >= 4 && inputs <= kMaxCubicInputs;
    inputs_.push_back({low, high, high - low, encodeLow, encodeHigh - encodeLow, size, stride, cubic, 0, 0});
    // Sizes 4 and 4 with 16 points give strides 1 and 4. The cap keeps many inputs from
    // overflowing the product and changes no result, since any index above 0 then lands past the
    // table, as it would with the full stride.
    stride = std::min(stride * size, std::max<std::int64_t>(pointCount_, 1));
  }

  outputs_.clear();
  for (std::size_t i = 0; i < outputs; ++i) {
    const std::int32_t at = static_cast<std::int32_t>(2 * i);
    const double low = range_[at], high = range_[at + 1];
    const double sampleLow = GetOr(sampleRange_, 2 * i, low), sampleHigh = GetOr(sampleRange_, 2 * i + 1, high);
    const double decodeLow = GetOr(GetDecode(), 2 * i, low), decodeHigh = GetOr(GetDecode(), 2 * i + 1, high);
    outputs_.push_back({sampleLow, sampleHigh - sampleLow, decodeLow, decodeHigh - decodeLow, low, high});
  }
  zeros_.assign(outputs, 0);
  // Each level of the recursion keeps up to six neighbours with all their outputs.
  work_.assign(inputs * 6 * outputs, 0);
  prepared_ = true;
}

const double* GSampledFunction::GetSamplesAt(std::int64_t point) const {
  return point < pointCount_ ? samples_.begin() + point * static_cast<std::int64_t>(outputs_.size()) : zeros_.data();
}

// The samples around `point`, interpolated along the inputs up to `input`.
void GSampledFunction::Interpolate(std::size_t input, std::int64_t point, double* out, double* work) const {
  // The two ends of the cell come first, so that linear interpolation can use the start of the
  // same list.
  static constexpr std::int32_t kNeighbours[] = {0, 1, 2, -1, 3, -2};
  const Input& at = inputs_[input];
  const std::size_t outputs = outputs_.size();
  // On a grid line one neighbour is enough, which also spares the recursion for the others.
  const std::size_t count = at.fraction == 0 ? 1 : at.cubic ? 6 : 2;
  const double* s[6];
  for (std::size_t i = 0; i < count; ++i) {
    // Neighbours outside the grid are mirrored at its edge: with size 4, index -1 becomes 1 and
    // index 4 becomes 2.
    std::int32_t index = std::abs(at.index + kNeighbours[i]);
    if (index > at.size - 1) index = 2 * (at.size - 1) - index;
    const std::int64_t neighbour = point + index * at.stride;
    // The remaining inputs can only add to the offset, so a neighbour past the table is 0
    // throughout and needs no recursion.
    if (input == 0 || neighbour >= pointCount_) {
      s[i] = GetSamplesAt(neighbour);
    } else {
      // Deeper levels get the space behind all the slots of this one, so they cannot overwrite
      // neighbours already computed.
      Interpolate(input - 1, neighbour, work + i * outputs, work + count * outputs);
      s[i] = work + i * outputs;
    }
  }
  const double t = at.fraction;
  if (count == 1) {
    std::copy(s[0], s[0] + outputs, out);
  } else if (count == 2) {
    for (std::size_t i = 0; i < outputs; ++i) out[i] = s[0][i] + t * (s[1][i] - s[0][i]);
  } else {
    const double r = 1 - t;
    const double b0 = r * r * r, b1 = 3 * t * r * r, b2 = 3 * t * t * r, b3 = t * t * t;
    for (std::size_t i = 0; i < outputs; ++i) {
      const double p0 = s[0][i], p3 = s[1][i];
      // p1 and p2 are the inner control values of a Bezier curve from p0 to p3. For evenly rising
      // samples -2, -1, 0, 1, 2, 3 they come to 0.2686 and 0.7314, the same as the x values in
      // CurveParameter, so a straight run of samples stays straight.
      const double p1 = p0 + 0.2677 * (p3 - s[3][i]) - 0.0667 * (s[2][i] - s[5][i]);
      const double p2 = p3 - 0.2677 * (s[2][i] - p0) + 0.0667 * (s[4][i] - s[3][i]);
      out[i] = p0 * b0 + p1 * b1 + p2 * b2 + p3 * b3;
    }
  }
}

void GSampledFunction::Decode(GTable<double>& values) const {
  double* value = values.begin();
  // With samples 0 to 255 and Decode -1 to 1, a sample of 51 gives 51 * 2 / 255 - 1 = -0.6. A
  // sample span of 0 can lead to 0 / 0, which Clip turns into the low end of the Range.
  for (const Output& o : outputs_) {
    *value = Clip((*value - o.sampleLow) * o.decodeSpan / o.sampleSpan + o.decodeLow, o.low, o.high);
    ++value;
  }
}

void GSampledFunction::Evaluate(const GTable<double>& in, GTable<double>& out) const {
  if (!prepared_) Prepare();
  for (std::size_t i = 0; i < inputs_.size(); ++i) {
    Input& input = inputs_[i];
    // A missing input counts as the low end of its domain; surplus ones are not read.
    const double x = Clip(GetOr(in, i, input.low), input.low, input.high);
    const double last = input.size - 1;
    // With domain 0 to 1, size 5 and the default Encode, x = 0.3 gives e = 1.2, so index 1 and,
    // when linear, fraction 0.2.
    const double e = Clip((x - input.low) * input.encodeSpan / input.span + input.encodeLow, 0, last);
    input.index = static_cast<std::int32_t>(e);
    if (input.cubic) {
      input.fraction = e == input.index ? 0 : CurveParameter(e - input.index);
    } else {
      // The last grid point is reached from the cell before it, which keeps index + 1 inside the
      // grid: with size 5, e = 4 becomes index 3 and fraction 1.
      if (input.index > 0 && e == last) --input.index;
      input.fraction = e - input.index;
    }
  }
  out.SetCount(static_cast<std::int32_t>(outputs_.size()));
  if (inputs_.empty()) {
    const double* samples = GetSamplesAt(0);
    std::copy(samples, samples + outputs_.size(), out.begin());
  } else {
    Interpolate(inputs_.size() - 1, 0, out.begin(), work_.data());
  }
  Decode(out);
}

void GSampledFunction::EvaluateAtIndex(const GTable<double>& indices, GTable<double>& out) const {
  if (!prepared_) Prepare();
  std::int64_t point = 0;
  // Once the offset has left the table the result is 0 whatever follows, so the loop stops.
  for (std::size_t i = 0; i < inputs_.size() && point < pointCount_; ++i) {
    point += static_cast<std::int64_t>(Clip(GetOr(indices, i, 0), 0, inputs_[i].size - 1)) * inputs_[i].stride;
  }
  const double* samples = GetSamplesAt(point);
  out.SetCount(static_cast<std::int32_t>(outputs_.size()));
  std::copy(samples, samples + outputs_.size(), out.begin());
  Decode(out);
}
