/*
 * Fills a layer with area-weighted means of image samples. GprSampleImage marks the layer as
 * painted and then picks a way by the matrix. If the sides of the image run along the device axes,
 * two SampleAxis tables say which samples fall on each pixel, and AlignedSampler averages first
 * along a row of samples and then across rows. Other matrices go to SampleSplatter, which adds
 * samples to the pixels under them and divides by the summed weights at the end. Both write
 * straight into the planes of the layer.
 */
#include "renderer/pixels/GprImageSampling.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "renderer/GprBudget.h"
#include "renderer/coverage/GprRasterizer.h"
#include "renderer/pixels/GprLayer.h"

namespace {

bool IsNegligible(double value, double beside) { return std::abs(value) <= 1e-9 * std::abs(beside); }
bool KeepsAxes(const GMatrix& m) { return IsNegligible(m.b, m.d) && IsNegligible(m.c, m.a); }
bool SwapsAxes(const GMatrix& m) { return IsNegligible(m.a, m.c) && IsNegligible(m.d, m.b); }

// Which samples lie on each pixel along one axis, in the order of the samples.
struct SampleAxis {
  struct Pixel {
    double GetWeight(std::int32_t sample) const {
      return sample == first ? ofFirst : sample == last ? ofLast : ofOthers;
    }

    std::int32_t first, last;
    double ofFirst, ofOthers, ofLast;  // they add up to 1
  };

  // Sample s begins at origin + s * step; `pixelStride` is how far apart neighbours lie in the layer.
  SampleAxis(double origin, double step, std::int32_t samples, std::int32_t low, std::int32_t high,
             std::int64_t pixelStride)
      : start(step > 0 ? 0 : (high - low - 1) * pixelStride), stride(step > 0 ? pixelStride : -pixelStride) {
    // Turns a pixel border, numbered in the order of the samples, into a place among them, held
    // between 0 and the sample count. A negative step counts down from `high`, so the edges still
    // rise: with origin 10, step -2 and high 10, borders 0 and 1 give 0 and 0.5.
    const auto edgeAt = [&](std::int32_t index) {
      const double edge = ((step > 0 ? low + index : high - index) - origin) / step, whole = std::floor(edge + 0.5);
      constexpr double kNoise = 1e-6;  // an image at one sample a pixel is copied
      return edge > 0 ? std::min<double>(std::abs(edge - whole) < kNoise ? whole : edge, samples) : 0;
    };
    pixels.reserve(high - low);
    for (double from = edgeAt(0), to; std::ssize(pixels) < high - low; from = to) {
      to = edgeAt(static_cast<std::int32_t>(pixels.size()) + 1);
      // A pixel beyond the end of the image has both edges at the sample count; this limit gives
      // it the last sample.
      const auto first = std::min(static_cast<std::int32_t>(from), samples - 1);
      const auto last = std::max(first, static_cast<std::int32_t>(std::ceil(to)) - 1);
      // From 1.5 to 4, for instance: samples 1 to 3 and weight 1 / 2.5 = 0.4, so the shares are
      // 0.5 * 0.4 = 0.2, then 0.4 and 0.4. One sample alone takes 1 without a division, as its
      // stretch may be empty.
      const double weight = first == last ? 1 : 1 / (to - from);
      pixels.push_back({first, last, first == last ? 1 : (first + 1 - from) * weight, weight, (to - last) * weight});
    }
  }

  std::vector<Pixel> pixels;
  // Where pixels[0] lies in the layer, and the way to the next. A negative step starts at the far
  // end and goes back, which mirrors the image.
  std::int64_t start, stride;
};

// For images whose sides run along those of the device: first along each row of samples, then across the rows.
class AlignedSampler {
 public:
  AlignedSampler(GprSampleSource& source, SampleAxis along, GprLayer& layer, GprBudget& budget)
      : source_(source),
        along_(std::move(along)),
        layer_(layer),
        budget_(budget),
        values_(layer.GetInfo().processCount + source.HasAlpha()),
        line_(layer.GetPool().Take(std::ssize(along_.pixels) * values_)),
        sum_(layer.GetPool().Take(std::ssize(along_.pixels) * values_)) {}

  void Run(const SampleAxis& across) {
    std::int64_t start = across.start + along_.start;
    for (const SampleAxis::Pixel& pixel : across.pixels) {
      // The first sample row decides how many pixels of the line get a value; SumRows does not
      // extend that.
      const std::size_t reached = ResampleRow(pixel.first);
      if (pixel.last > pixel.first) SumRows(pixel, reached);
      Store(pixel.last > pixel.first ? sum_.get() : line_.get(), reached, start);
      start += across.stride;
    }
  }

 private:
  // Into line_; how many of its pixels the data reach.
  std::size_t ResampleRow(std::int32_t row) {
    // Neighbouring pixels often share a row: enlarged images use one several times, and in reduced
    // ones the last row of a pixel can be the first of the next.
    if (row == lineRow_) return lineReached_;
    const std::int32_t first = along_.pixels.front().first;
    const std::span<const double> samples = source_.ReadRow(row, first, along_.pixels.back().last + 1);
    budget_.Spend(std::ssize(samples) / 2 + 1);
    const auto end = first + static_cast<std::int32_t>(samples.size() / values_);
    // Sample numbers never fall along the axis, so a binary search finds the first pixel whose
    // last sample is missing. With data for samples 0 to 6, a pixel on 5 and 6 counts, one on 6
    // and 7 does not.
    const auto reached = std::partition_point(along_.pixels.begin(), along_.pixels.end(),
                                              [end](const SampleAxis::Pixel& pixel) { return pixel.last < end; });
    GprWithChannelCount(values_, [&](auto n) {
      double* __restrict out = line_.get();
      for (const SampleAxis::Pixel& pixel : std::span(along_.pixels.begin(), reached)) {
        const double* __restrict in = samples.data() + std::size_t(pixel.first - first) * n;
        const std::int64_t last = std::int64_t{pixel.last - pixel.first} * n;
        for (std::int32_t c = 0; c < n; ++c) {
          double value = in[c];
          // Zero when the pixel lies within one sample, whose value is then copied. Otherwise the
          // inner samples, which have equal weight, are summed first and scaled once.
          if (last > 0) {
            double others = 0;
            for (std::int64_t at = n; at < last; at += n) others += in[at + c];
            value = value * pixel.ofFirst + others * pixel.ofOthers + in[last + c] * pixel.ofLast;
          }
          out[c] = value;
        }
        out += n;
      }
    });
    lineRow_ = row;
    return lineReached_ = reached - along_.pixels.begin();
  }

  // line_ holds the first of the rows. Those behind the end of the data do not count.
  void SumRows(const SampleAxis::Pixel& pixel, std::size_t reached) {
    const std::size_t count = reached * values_;
    double* __restrict const sum = sum_.get();
    const double* const line = line_.get();
    double total = pixel.ofFirst;
    for (std::size_t i = 0; i < count; ++i) sum[i] = line[i] * total;
    for (std::int32_t row = pixel.first + 1; row <= pixel.last && count > 0; ++row) {
      // A shorter row is left out for the whole line and ends the sum; dividing by the weights so
      // far makes it a mean again. If 0.25 and 0.5 are in and the last 0.25 is missing, the
      // divisor is 0.75.
      if (ResampleRow(row) < reached) {
        for (std::size_t i = 0; i < count; ++i) sum[i] /= total;
        return;
      }
      const double weight = pixel.GetWeight(row);
      for (std::size_t i = 0; i < count; ++i) sum[i] += line[i] * weight;
      total += weight;
    }
  }

  void Store(const double* line, std::size_t reached, std::int64_t index) {
    const GprPixelRef all = layer_.GetPixels(layer_.GetBounds().x0, layer_.GetBounds().y0);
    const std::int32_t n = layer_.GetInfo().processCount;
    if (along_.stride == 1 && values_ == n && reached == along_.pixels.size()) {
      std::copy_n(line, reached * n, all.colors + index * n);
      std::fill_n(all.shapes + index, reached, 1.0);
      return void(std::fill_n(all.opacities + index, reached, 1.0));
    }
    for (std::size_t i = 0; i < along_.pixels.size(); ++i, index += along_.stride) {
      const double* const in = line + i * values_;
      const double shape = i >= reached ? 0 : values_ > n ? in[n] : 1;
      for (std::int32_t c = 0; c < n; ++c) {
        // Hidden samples put zeros into the mean, so dividing by the mean alpha brings back that
        // of the visible ones: 0.8 beside a hidden sample of equal weight gives 0.4 / 0.5 = 0.8.
        all.colors[index * n + c] = shape > 0 ? in[c] / shape : layer_.GetInfo().paper;
      }
      all.shapes[index] = shape;
      all.opacities[index] = i < reached;
    }
  }

  GprSampleSource& source_;
  const SampleAxis along_;
  GprLayer& layer_;
  GprBudget& budget_;
  const std::int32_t values_;  // of a sample
  // Their sizes come from along_ and values_, which therefore have to be declared before them.
  const GprPlanePool::Plane line_, sum_;
  std::int32_t lineRow_ = -1;
  std::size_t lineReached_ = 0;
};

// For all other images: each sample is added to the pixels that its parallelogram covers. Meanwhile the shapes hold the
// sums of the alphas, and the opacities those of the weights.
class SampleSplatter {
 public:
  SampleSplatter(GprSampleSource& source, const GMatrix& matrix, GprRasterizer& rasterizer, GprLayer& layer)
      : source_(source),
        matrix_(matrix),
        rasterizer_(rasterizer),
        layer_(layer),
        bounds_(layer.GetBounds()),
        all_(layer.GetPixels(bounds_.x0, bounds_.y0)),
        count_(layer.GetInfo().processCount),
        hasAlpha_(source.HasAlpha()) {}

  void Run() {
    constexpr double kLargestPoint = 1.0 / 64, kLongestFootprint = 64, kFewestFootprints = kPhases * kPhases;
    const std::int64_t pixels = bounds_.GetPixelCount();
    std::fill_n(all_.colors, pixels * count_, 0.0);
    std::fill_n(all_.shapes, pixels, 0.0);
    std::fill_n(all_.opacities, pixels, 0.0);
    const double area = std::abs(matrix_.GetDeterminant());
    const double length = std::abs(matrix_.a) + std::abs(matrix_.b) + std::abs(matrix_.c) + std::abs(matrix_.d);
    // The size of a sample on the device decides. Tiny ones count wholly for the pixel under their
    // middle. Medium ones share footprints rasterized beforehand, if the layer has room for more
    // than 256 samples: 100 by 100 pixels at 4 pixels a sample make 2500. The rest are rasterized
    // one by one.
    if (area < kLargestPoint && length < 1) {
      AccumulatePoints();
    } else if (length < kLongestFootprint && pixels / area > kFewestFootprints) {
      SplatFootprints();
    } else {
      SplatSamplePolygons();
    }
    for (std::int64_t i = 0; i < pixels; ++i) {
      // Takes out the sum of the weights and leaves 1, or 0 where no sample came.
      const double weight = std::exchange(all_.opacities[i], all_.opacities[i] > 0);
      const double shape = all_.shapes[i];
      for (double& value : std::span(all_.colors + i * count_, count_)) {
        value = shape > 0 ? value / shape : layer_.GetInfo().paper;
      }
      // Has to follow the colours, which are divided by the sum of the alphas and not by their
      // mean.
      if (weight > 0) all_.shapes[i] /= weight;
    }
  }

 private:
  // Has to be a power of two, as kPhases - 1 serves as a bit mask.
  static constexpr std::int32_t kPhases = 16;

  void AccumulatePoints() {
    const GPoint middle{(matrix_.a + matrix_.c) / 2, (matrix_.b + matrix_.d) / 2};
    const GRect box = bounds_.ToRect();
    ForEachSample([&](const GPoint& corner, const double* sample) {
      const double x = corner.x + middle.x, y = corner.y + middle.y;
      // GetPixels does not check its place, so points outside must be dropped here.
      if (x >= box.x0 && x < box.x1 && y >= box.y0 && y < box.y1) {
        Add(std::int32_t(std::floor(x)), std::int32_t(std::floor(y)), 1, sample);
      }
    });
  }

  // Rasterizes the sample at 16 by 16 positions within a pixel, then moves the nearest of these by
  // whole pixels for each sample, so a corner is off by at most 1/32 of a pixel on each axis.
  void SplatFootprints() {
    constexpr std::int32_t kFar = GIntRect::kMaxCoordinate;
    std::vector<GprScanlines> footprints(kPhases * kPhases);
    for (std::int32_t i = 0; i < kPhases * kPhases; ++i) {
      Rasterize({double(i % kPhases) / kPhases, double(i / kPhases) / kPhases}, {-kFar, -kFar, kFar, kFar},
                footprints[i]);
    }
    ForEachSample([&](const GPoint& corner, const double* sample) {
      if (!(std::abs(corner.x) < kFar && std::abs(corner.y) < kFar)) return;
      // 2.3 becomes 37 sixteenths: column 5, moved by (37 - 5) / 16 = 2 pixels. Negative places
      // work too: -0.3 becomes -5, which is column 11, moved by -1.
      const auto x = std::int32_t(std::floor(corner.x * kPhases + 0.5)), column = x & (kPhases - 1);
      const auto y = std::int32_t(std::floor(corner.y * kPhases + 0.5)), row = y & (kPhases - 1);
      Splat(footprints[row * kPhases + column], (x - column) / kPhases, (y - row) / kPhases, sample);
    });
  }

  void SplatSamplePolygons() {
    GprScanlines footprint;
    ForEachSample([&](const GPoint& corner, const double* sample) {
      Rasterize(corner, bounds_, footprint);
      Splat(footprint, 0, 0, sample);
    });
  }

  void Rasterize(const GPoint& corner, const GIntRect& clip, GprScanlines& out) {
    GprRectToScanlines({0, 0, 1, 1}, {matrix_.a, matrix_.b, matrix_.c, matrix_.d, corner.x, corner.y}, clip,
                       rasterizer_, out);
  }

  // The clip is moved the opposite way, so that after adding dx and dy the pixels lie inside the
  // layer.
  void Splat(const GprScanlines& footprint, std::int32_t dx, std::int32_t dy, const double* sample) {
    footprint.ForEachSpan({bounds_.x0 - dx, bounds_.y0 - dy, bounds_.x1 - dx, bounds_.y1 - dy},
                          [&](const GprSpan& span) {
                            for (std::int32_t x = span.x0; x < span.x1; ++x) {
                              Add(x + dx, span.y + dy, span.covers ? span.covers[x - span.x0] : span.cover, sample);
                            }
                          });
  }

  // The scale of the weights does not matter, because Run divides by their sum, but one run must
  // keep to one scale.
  void Add(std::int32_t x, std::int32_t y, double weight, const double* sample) {
    const GprPixelRef pixel = layer_.GetPixels(x, y);
    for (std::int32_t c = 0; c < count_; ++c) pixel.colors[c] += weight * sample[c];
    *pixel.shapes += hasAlpha_ ? weight * sample[count_] : weight;
    *pixel.opacities += weight;
  }

  // Those that may reach the layer, each with the place of its first corner.
  template <class F>
  void ForEachSample(F use) {
    const GMatrix& m = matrix_;
    const GIntSize size = source_.GetSize();
    const GRect reach = bounds_.ToRect().Transform(m.GetInverse());
    const auto index = [](double value, std::int32_t limit) {
      return value > 0 ? static_cast<std::int32_t>(std::min<double>(value, limit)) : 0;
    };
    // One is added before rounding down, so that the row cut by the end of the reach is included:
    // an end of 5.2 gives rows up to 5.
    for (std::int32_t v = index(reach.y0, size.height); v < index(reach.y1 + 1, size.height); ++v) {
      const GPoint start{m.e + v * m.c, m.f + v * m.d};
      double from = reach.x0, to = reach.x1;
      // Limits the columns of this row to those that can touch the layer along one axis;
      // `thickness` is how far a sample extends through its other side. With origin 0, step 2,
      // thickness 1 and a layer from 10 to 20, u runs from 4.5 to 10. A step of 0 sets no limit.
      const auto narrow = [&](double origin, double step, double thickness, double low, double high) {
        if (step == 0) return;
        const double a = (low - origin - std::max(thickness, 0.0)) / step;
        const double b = (high - origin - std::min(thickness, 0.0)) / step;
        from = std::max(from, std::min(a, b)), to = std::min(to, std::max(a, b));
      };
      narrow(start.x, m.a, m.c, bounds_.x0, bounds_.x1);
      narrow(start.y, m.b, m.d, bounds_.y0, bounds_.y1);
      std::int32_t u = index(from, size.width);
      const std::int32_t end = index(to + 1, size.width);
      // Rows without a sample cost something too, and the charge comes before the data are read.
      rasterizer_.GetBudget().Spend(GprBudget::kVertex * (std::max(end - u, 0) + std::int64_t{1}));
      if (u >= end) continue;
      const std::span<const double> samples = source_.ReadRow(v, u, end);
      // The row may be shorter than asked for, so the data end the loop, not `end`.
      for (std::size_t at = 0; at < samples.size(); at += count_ + hasAlpha_, ++u) {
        use(GPoint{start.x + u * m.a, start.y + u * m.b}, samples.data() + at);
      }
    }
  }

  GprSampleSource& source_;
  const GMatrix matrix_;
  GprRasterizer& rasterizer_;
  GprLayer& layer_;
  const GIntRect bounds_;
  const GprPixelRef all_;
  const std::int32_t count_;
  const bool hasAlpha_;
};

}  // namespace

// An image mirrored left to right still counts, as the sign of m.a is not tested.
bool GprIsUpright(const GMatrix& sampleToDevice) { return KeepsAxes(sampleToDevice) && sampleToDevice.d > 0; }

void GprSampleImage(GprSampleSource& source, const GMatrix& m, GprRasterizer& rasterizer, GprLayer& layer) {
  const GIntRect& bounds = layer.GetBounds();
  // The samplers rely on at least one pixel: ResampleRow reads the front and the back of the axis.
  if (bounds.IsEmpty()) return;
  layer.MarkAllPainted();
  rasterizer.GetBudget().Spend(bounds.GetPixelCount());
  const GIntSize size = source.GetSize();
  const auto alongX = [&](double step, std::int32_t samples) {
    return SampleAxis(m.e, step, samples, bounds.x0, bounds.x1, 1);
  };
  const auto alongY = [&](double step, std::int32_t samples) {
    return SampleAxis(m.f, step, samples, bounds.y0, bounds.y1, bounds.GetWidth());
  };
  if (KeepsAxes(m)) {
    AlignedSampler(source, alongX(m.a, size.width), layer, rasterizer.GetBudget()).Run(alongY(m.d, size.height));
  } else if (SwapsAxes(m)) {
    // A row of samples now runs down or up the device, so the width of the image goes with y and
    // its height with x.
    AlignedSampler(source, alongY(m.b, size.width), layer, rasterizer.GetBudget()).Run(alongX(m.c, size.height));
  } else {
    SampleSplatter(source, m, rasterizer, layer).Run();
  }
}
