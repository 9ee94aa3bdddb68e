#pragma once

#include <cstdint>
#include <type_traits>
#include <vector>

// Brings the colours of one layer into the channels of another.
class GprRowConverter {
 public:
  virtual ~GprRowConverter() = default;
  // The answer is valid until the next call, and may be the argument.
  virtual const double* Convert(const double* colors, std::int32_t count) = 0;
};

// Neighbouring pixels of a layer on their way into another. It looks at the layer until its colours have to change.
class GprPixelRow {
 public:
  void Reset(std::int32_t count, std::int32_t channelCount, const double* colors, const double* shapes,
             const double* opacities) {
    count_ = count, channelCount_ = channelCount, colors_ = colors, shapes_ = shapes, opacities_ = opacities;
  }
  // Takes out of a group's colours what they have of the backdrop (ISO 32000, 11.4.4).
  void RemoveBackdrop(const double* colors0, const double* alphas0);
  // Null: they are right as they are.
  void ConvertTo(GprRowConverter* converter) {
    if (converter) colors_ = converter->Convert(colors_, count_);
  }

  const double* GetColors() const { return colors_; }
  const double* GetShapes() const { return shapes_; }
  const double* GetOpacities() const { return opacities_; }

 private:
  std::int32_t count_ = 0, channelCount_ = 0;
  const double *colors_ = nullptr, *shapes_ = nullptr, *opacities_ = nullptr;
  std::vector<double> own_;
};

// Calls `loop` with the number of channels: as a constant for the usual ones, so that its inner loops are unrolled.
template <class F>
void GprWithChannelCount(std::int32_t count, F loop) {
  if (count == 4) return loop(std::integral_constant<std::int32_t, 4>());
  if (count == 3) return loop(std::integral_constant<std::int32_t, 3>());
  if (count == 1) return loop(std::integral_constant<std::int32_t, 1>());
  loop(count);
}

// That many pixels of one colour.
void GprFillPixelColors(std::int32_t count, const double* color, std::int32_t channelCount, double* out);
