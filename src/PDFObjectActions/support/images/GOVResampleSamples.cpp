#include "PDFObjectActions/support/images/GOVResampleSamples.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/images/GImageLayout.h"
#include "BasicFrameworkCoreLayer/images/GImageRowWindow.h"

namespace {

// What a mask of up to 8 bits lets show, in 255ths. Where its rows are damaged or missing, everything.
class MaskOpacities final : public GImageFilterStream {
 public:
  explicit MaskOpacities(const GOImage& mask)
      : MaskOpacities(mask, {mask.GetSize().width, mask.GetSize().height, 1, mask.GetBitsPerComponent()}) {}
  std::unique_ptr<GInStream> Clone() const override {
    return CheckClone(std::unique_ptr<GImageStream>(new MaskOpacities(*this)));
  }

 private:
  MaskOpacities(const GOImage& mask, const GImageLayout& layout)
      : GImageFilterStream(mask.GetDataStream(), {layout.width, layout.height, 1, 8}), window_(layout, 0, 0) {
    GTable<double> decode;
    if (!mask.GetDecode(decode) || decode.GetCount() < 2) decode = {0, 1};
    for (std::int32_t i = 0; i <= layout.GetMaxSample(); ++i) {
      const double value = std::clamp(decode[0] + i * (decode[1] - decode[0]) / layout.GetMaxSample(), 0.0, 1.0);
      levels_[i] = static_cast<std::uint8_t>(std::lround(255 * (mask.IsImageMask() ? 1 - value : value)));
    }
  }
  MaskOpacities(const MaskOpacities&) = default;
  void Restart() override {
    GImageFilterStream::Restart();
    window_.Restart();
  }
  void ComputeRow(std::int32_t y, std::vector<std::uint16_t>& samples) override {
    const GDamageWatch watch;  // the image keeps none of these
    window_.SetWindow(GetSource(), y, y);
    const std::uint16_t* const row = window_.GetRow(y);
    samples.resize(static_cast<std::size_t>(GetLayout().width));
    std::transform(row, row + samples.size(), samples.begin(),
                   [&](std::uint16_t sample) { return watch.HasSeenDamage() ? std::uint8_t{255} : levels_[sample]; });
  }

  GImageRowWindow window_;
  std::array<std::uint8_t, 256> levels_{};
};

// An image's samples of 8 bits by their opacity, which follows as one more component, all in 16 bits. Colors that don't
// show have no part in what is mixed of these. Half of the range is left for methods that overshoot.
class SamplesByOpacity final : public GImageStream {
 public:
  SamplesByOpacity(GInStreamRef samples, GInStreamRef opacities, std::int32_t width, std::int32_t components)
      : GImageStream(std::move(samples), width * (components + 1) * 2),
        opacities_(std::move(opacities)),
        samples_(width * components),
        row_(width),
        components_(components) {}
  std::unique_ptr<GInStream> Clone() const override {
    return CheckClone(std::unique_ptr<GImageStream>(new SamplesByOpacity(*this)));
  }

 private:
  SamplesByOpacity(const SamplesByOpacity& other)
      : GImageStream(other),
        opacities_(other.opacities_->Clone()),
        samples_(other.samples_),
        row_(other.row_),
        components_(other.components_) {}
  void Restart() override { opacities_->Rewind(); }
  std::int32_t ReadRow(std::uint8_t* out) override {
    const std::int64_t read = ReadFully(GetSource(), samples_.data(), std::ssize(samples_));
    if (read <= 0) return 0;
    std::fill(samples_.begin() + read, samples_.end(), std::uint8_t{0});
    ReadFully(*opacities_, row_.data(), std::ssize(row_));
    std::uint8_t* end = out;
    const auto put = [&](std::int32_t value) {
      *end++ = static_cast<std::uint8_t>(value >> 8);
      *end++ = static_cast<std::uint8_t>(value);
    };
    const std::uint8_t* sample = samples_.data();
    for (const std::int32_t opacity : row_) {
      for (std::int32_t c = 0; c < components_; ++c) put((*sample++ * opacity + 1) / 2);
      put((255 * opacity + 1) / 2);
    }
    // What lacks is for the reader to judge.
    return static_cast<std::int32_t>((end - out) * read / std::ssize(samples_));
  }

  GInStreamRef opacities_;
  std::vector<std::uint8_t> samples_, row_;
  std::int32_t components_;
};

// Turns these into plain samples again, in which the colors beside it go on where nothing shows: they leave no fringe
// in a viewer that scales the image. For JPEG they fade into those above, since streaks would double the size; lossless
// filters want plain runs.
class SamplesWithoutOpacity final : public GImageStream {
 public:
  SamplesWithoutOpacity(GInStreamRef source, std::int32_t width, std::int32_t components, bool fades)
      : GImageStream(std::move(source), width * components),
        row_(width * (components + 1) * 2),
        colors_(width * components),
        width_(width),
        components_(components),
        shareOfAbove_(fades ? 1 : 0) {}
  std::unique_ptr<GInStream> Clone() const override {
    return CheckClone(std::unique_ptr<GImageStream>(new SamplesWithoutOpacity(*this)));
  }

 private:
  static constexpr std::int32_t kOne = 256;  // of a sample's steps, for smooth fades

  SamplesWithoutOpacity(const SamplesWithoutOpacity&) = default;
  void Restart() override {
    std::ranges::fill(colors_, 0);
    hasColors_ = false;
    ready_ = 0;
  }
  std::int32_t ReadRow(std::uint8_t* out) override {
    // Rows above the first in which something shows look like that one.
    while ((ready_ == 0 || !hasColors_) && ReadFully(GetSource(), row_.data(), std::ssize(row_)) == std::ssize(row_)) {
      hasColors_ |= TakeColors();
      ++ready_;
    }
    if (ready_ == 0) return 0;
    --ready_;
    std::ranges::transform(colors_, out,
                           [](std::int32_t color) { return static_cast<std::uint8_t>((color + kOne / 2) / kOne); });
    return static_cast<std::int32_t>(std::ssize(colors_));
  }

  // Whether the row has any.
  bool TakeColors() {
    std::int32_t hidden = 0;  // where those begin that do not show
    const std::uint8_t* pixel = row_.data();
    for (std::int32_t x = 0; x < width_; ++x, pixel += (components_ + 1) * 2) {
      const auto get = [&](std::int32_t c) { return pixel[2 * c] << 8 | pixel[2 * c + 1]; };
      const std::int32_t opacity = get(components_);
      if (opacity == 0) continue;
      for (std::int32_t c = 0; c < components_; ++c) {
        colors_[x * components_ + c] = std::min(255, (get(c) * 255 + opacity / 2) / opacity) * kOne;
      }
      Fill(hidden, x);
      hidden = x + 1;
    }
    if (hidden > 0) Fill(hidden, width_);
    return hidden > 0;
  }
  // From both sides to the middle, or from the only one.
  void Fill(std::int32_t first, std::int32_t end) {
    const std::int32_t middle = first == 0 ? first : end == width_ ? end : first + (end - first) / 2;
    for (std::int32_t x = first; x < middle; ++x) Spread(x - 1, x);
    for (std::int32_t x = end - 1; x >= middle; --x) Spread(x + 1, x);
  }
  void Spread(std::int32_t from, std::int32_t to) {
    const std::int32_t share = hasColors_ ? shareOfAbove_ : 0;
    for (std::int32_t c = 0; c < components_; ++c) {
      std::int32_t& color = colors_[to * components_ + c];
      color = (colors_[from * components_ + c] * (8 - share) + color * share) / 8;
    }
  }

  std::vector<std::uint8_t> row_;
  std::vector<std::int32_t> colors_;                // of the last row, and so of that above
  std::int32_t width_, components_, shareOfAbove_;  // in eighths
  bool hasColors_ = false;
  std::int32_t ready_ = 0;  // how many rows have these colors
};

// For each sample of an image of this size; null for masks that tell none.
std::unique_ptr<GInStream> GetOpacities(const GOImage& mask, const GOImageSize& size) {
  if (mask.GetBitsPerComponent() > 8 || mask.GetComponentCount() != 1) return nullptr;
  const GOImageSize own = mask.GetSize();
  auto opacities = std::make_unique<MaskOpacities>(mask);
  if (own == size) return opacities;
  return std::make_unique<GImageResampler>(std::move(opacities), GImageLayout(own.width, own.height, 1, 8), size.width,
                                           size.height, GImageResampleMethod::kBilinearDownsampling);
}

}  // namespace

GInStreamRef GOVResampleSamples(std::unique_ptr<GInStream> samples, const GImageLayout& layout, const GOImageSize& size,
                                GImageResampleMethod method, const GOImage* mask, const GTable<GAFilter>& filters) {
  const bool isMixed = layout.bits == 8 && method != GImageResampleMethod::kSubsampling;
  auto opacities = mask && isMixed ? GetOpacities(*mask, {layout.width, layout.height}) : nullptr;
  if (!opacities) {
    return std::make_unique<GImageResampler>(std::move(samples), layout, size.width, size.height, method);
  }
  const GImageLayout weighted(layout.width, layout.height, layout.components + 1, 16);
  auto byOpacity =
      std::make_unique<SamplesByOpacity>(std::move(samples), std::move(opacities), layout.width, layout.components);
  auto resampled = std::make_unique<GImageResampler>(std::move(byOpacity), weighted, size.width, size.height, method);
  const bool isLossy = std::ranges::any_of(
      filters, [](const GAFilter& filter) { return filter.GetImp()->AsDCT() || filter.GetImp()->AsJPX(); });
  return std::make_unique<SamplesWithoutOpacity>(std::move(resampled), size.width, layout.components, isLossy);
}
