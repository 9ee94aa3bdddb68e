#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/functions/GFunction.h"

// A PDF function of type 0: samples on a regular grid, interpolated in between. The first input varies fastest, the
// outputs of a grid point stand side by side. Samples that the grid promises but the table lacks count as 0.
class GSampledFunction final : public GFunction {
 public:
  GSampledFunction() = default;
  // Samples another function over its domain.
  GSampledFunction(const GFunction& source, const GTable<std::int32_t>& size);
  GSampledFunction(const GFunction& source, std::int32_t samplesPerInput);

  void Evaluate(const GTable<double>& in, GTable<double>& out) const override;
  // The outputs of one grid point; indices are cut to integers.
  void EvaluateAtIndex(const GTable<double>& indices, GTable<double>& out) const;

  std::int32_t GetInputCount() const override { return domain_.GetCount() / 2; }
  std::int32_t GetOutputCount() const override { return range_.GetCount() / 2; }
  std::int32_t GetDomainSize() const override { return domain_.GetCount(); }
  std::int32_t GetRangeSize() const override { return range_.GetCount(); }
  const GTable<double>& GetDomain() const override { return domain_; }
  const GTable<double>* GetRange() const override { return &range_; }

  std::int32_t GetOrder() const { return order_; }
  const GTable<std::int32_t>& GetSize() const { return size_; }
  const GTable<double>& GetSamples() const { return samples_; }
  // For each output the raw samples that stand for the ends of its Decode interval.
  const GTable<double>& GetSampleRange() const { return sampleRange_; }
  // Without one of its own: the whole grid and the Range, as they are at the first call or evaluation.
  const GTable<double>& GetEncode() const;
  const GTable<double>& GetDecode() const;

  // 1 interpolates linearly, anything else by cubics.
  void SetOrder(std::int32_t order);
  void SetDomain(GTable<double> domain);
  void SetRange(GTable<double> range);
  void SetEncode(GTable<double> encode);
  void SetDecode(GTable<double> decode);
  void SetSize(GTable<std::int32_t> size);
  void SetSamples(GTable<double> samples, GTable<std::int32_t> size, GTable<double> sampleRange);

 private:
  struct Input {
    double low, high, span, encodeLow, encodeSpan;
    std::int32_t size;
    std::int64_t stride;  // in grid points; never more than there are
    bool cubic;
    // Where the evaluation stands.
    std::int32_t index;
    double fraction;
  };
  struct Output {
    double sampleLow, sampleSpan, decodeLow, decodeSpan, low, high;
  };

  void SampleFrom(const GFunction& source);
  void Prepare() const;
  const double* GetSamplesAt(std::int64_t point) const;
  void Interpolate(std::size_t input, std::int64_t point, double* out, double* work) const;
  void Decode(GTable<double>& values) const;

  std::int32_t order_ = 1;
  GTable<double> domain_, range_, samples_, sampleRange_;
  GTable<std::int32_t> size_;
  mutable std::optional<GTable<double>> encode_, decode_;

  // Made of all the above before the first evaluation.
  mutable bool prepared_ = false;
  mutable std::vector<Input> inputs_;
  mutable std::vector<Output> outputs_;
  mutable std::int64_t pointCount_ = 0;
  mutable std::vector<double> work_, zeros_;
};
