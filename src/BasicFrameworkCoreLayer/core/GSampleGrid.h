#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GTable.h"

// PDF stores samples as unsigned integers that stand for values in a range: 0 for its start, 2^bits - 1 for its end.
// Ranges are pairs of doubles, one pair a component.

// The highest sample of a width of 1 to 32 bits.
constexpr std::uint32_t GMaxSample(std::int32_t bits) {
  return bits >= 32 ? 0xFFFFFFFFu : bits < 1 ? 0u : (1u << bits) - 1;
}

// Samples to values.
class GSampleDecoder {
 public:
  GSampleDecoder(const GTable<double>& ranges, std::int32_t bits);
  // In place; one value a component.
  void Decode(double* samples) const;

 private:
  GTable<double> offsets_, scales_;
};

// Values to samples; what lies outside a range becomes its nearest end.
class GSampleEncoder {
 public:
  GSampleEncoder(const GTable<double>& ranges, std::int32_t bits);
  void Encode(const double* values, GTable<std::uint32_t>& samples) const;

 private:
  double maxSample_;
  GTable<double> offsets_, scales_;
};

// Walks the points of a regular grid over a domain, the first dimension fastest. The last point of each dimension lies
// exactly on the domain's end.
class GSampleGrid {
 public:
  GSampleGrid(const GTable<double>& domain, const GTable<std::int32_t>& sizes);
  GSampleGrid(const GTable<double>& domain, std::int32_t size);
  // False when all points were given.
  bool Next(GTable<double>& point);

 private:
  struct Dimension {
    double minimum, maximum, step;
    std::int32_t size, counter = 0;
  };
  void AddDimension(double minimum, double maximum, std::int32_t size);

  GTable<Dimension> dimensions_;
  bool started_ = false;
};
