/*
 * Turns samples into values and back with an offset and a factor for each component, both worked
 * out once in the constructors, and steps through a grid like an odometer. Decode and Encode take
 * plain pointers, so the caller's array must hold a double for each pair of ranges.
 */
#include "BasicFrameworkCoreLayer/core/GSampleGrid.h"

#include <algorithm>

GSampleDecoder::GSampleDecoder(const GTable<double>& ranges, std::int32_t bits) {
  for (std::int32_t i = 0; i + 1 < ranges.GetCount(); i += 2) {
    offsets_.Append(ranges[i]);
    // With 8 bits and a range of -1 to 1 the factor is 2 / 255, so sample 255 becomes 1.
    scales_.Append((ranges[i + 1] - ranges[i]) / GMaxSample(bits));
  }
}

void GSampleDecoder::Decode(double* samples) const {
  for (std::int32_t i = 0; i < scales_.GetCount(); ++i) samples[i] = samples[i] * scales_[i] + offsets_[i];
}

GSampleEncoder::GSampleEncoder(const GTable<double>& ranges, std::int32_t bits) : maxSample_(GMaxSample(bits)) {
  for (std::int32_t i = 0; i + 1 < ranges.GetCount(); i += 2) {
    offsets_.Append(ranges[i]);
    scales_.Append(maxSample_ / (ranges[i + 1] - ranges[i]));
  }
}

void GSampleEncoder::Encode(const double* values, GTable<std::uint32_t>& samples) const {
  samples.SetCount(scales_.GetCount());
  for (std::int32_t i = 0; i < scales_.GetCount(); ++i) {
    const double sample = (values[i] - offsets_[i]) * scales_[i];
    // Limited before the cast, which is undefined for a double that does not fit. Fractions are
    // cut off: 127.5 gives 127.
    samples[i] = sample > 0 ? static_cast<std::uint32_t>(std::min(sample, maxSample_)) : 0;  // 0 for NaN too
  }
}

GSampleGrid::GSampleGrid(const GTable<double>& domain, const GTable<std::int32_t>& sizes) {
  const std::int32_t count = std::min(domain.GetCount() / 2, sizes.GetCount());
  for (std::int32_t i = 0; i < count; ++i) AddDimension(domain[2 * i], domain[2 * i + 1], sizes[i]);
}

GSampleGrid::GSampleGrid(const GTable<double>& domain, std::int32_t size) {
  for (std::int32_t i = 0; i + 1 < domain.GetCount(); i += 2) AddDimension(domain[i], domain[i + 1], size);
}

void GSampleGrid::AddDimension(double minimum, double maximum, std::int32_t size) {
  size = std::max(size, 1);
  // A single point has step 0, and Next gives the maximum for it.
  dimensions_.Append({minimum, maximum, size > 1 ? (maximum - minimum) / (size - 1) : 0, size});
}

bool GSampleGrid::Next(GTable<double>& point) {
  if (started_) {
    Dimension* d = dimensions_.begin();
    while (d != dimensions_.end() && d->counter >= d->size - 1) d++->counter = 0;
    if (d == dimensions_.end()) {
      // Without dimensions, later calls return false too.
      dimensions_.Clear();
      return false;
    }
    ++d->counter;
  }
  started_ = true;
  if (dimensions_.IsEmpty()) return false;
  point.SetCount(dimensions_.GetCount());
  double* out = point.begin();
  for (const Dimension& d : dimensions_) {
    *out++ = d.counter < d.size - 1 ? d.minimum + d.counter * d.step : d.maximum;
  }
  return true;
}
