/*
 * Converts rows of pixels from the channels of one layer to those of another, in stages that can
 * be chained. A stage works on the whole row, fills a buffer of its own and passes it to the next
 * stage, if there is one. The returned pointer leads into such a buffer and holds until the next
 * call. Process channels come first in each pixel, spot channels after them. As the buffers are
 * kept between calls, a converter can't serve two threads at once.
 */
#include "renderer/inks/GprRowConverters.h"

#include <algorithm>
#include <cstring>

#include "BasicFrameworkCoreLayer/functions/GFunction.h"
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"
#include "renderer/pixels/GprLayer.h"

namespace {

// Copies the first `channels` values of each pixel; a stride is the distance from pixel to pixel,
// in values. With strides 6 and 4 and 4 channels, the last two values of each source pixel are
// skipped.
void CopyChannels(const double* in, std::int32_t inStride, double* out, std::int32_t outStride, std::int32_t channels,
                  std::int32_t pixels) {
  if (inStride == channels && outStride == channels) return void(std::copy_n(in, std::size_t(pixels) * channels, out));
  GprWithChannelCount(channels, [&](auto n) {
    for (; pixels > 0; --pixels, in += inStride, out += outStride) std::memcpy(out, in, n * sizeof(double));
  });
}

// Never shrinks, so that nothing is cleared for each row.
double* RoomFor(std::vector<double>& values, std::int32_t pixels, std::int32_t channels) {
  // Growing keeps the old values in place. RepeatSkipper needs that: its results of the last call
  // must survive a longer row.
  values.resize(std::max(values.size(), std::size_t(pixels) * channels));
  return values.data();
}

// Profiles miss white and solid ink by a little, and bytes are cut, not rounded.
bool IsNearlyFull(double value) { return value > 1 - 0.5 / 255; }

class ProcessConverter final : public GprRowConverter {
 public:
  ProcessConverter(std::unique_ptr<const GOColorConversion> conversion, const GOConversionSettings& settings,
                   const GprLayerInfo& source, const GprLayerInfo& target)
      : conversion_(std::move(conversion)), settings_(settings), source_(source), target_(target) {}

  const double* Convert(const double* colors, std::int32_t count) override {
    const std::int32_t from = source_.processCount, to = target_.processCount;
    const std::int32_t inStride = source_.GetChannelCount(), outStride = target_.GetChannelCount();
    if (conversion_) {
      in_.SetCount(count * from);
      CopyChannels(colors, inStride, in_.begin(), from, from, count);
      conversion_->Convert(in_, settings_, converted_);
      // 0.999 would be cut to 254 of 255 and becomes 1; 0.998 lies below the limit of about
      // 0.99804 and stays.
      if (settings_.useEngine) std::replace_if(converted_.begin(), converted_.end(), IsNearlyFull, 1.0);
      if (target_.spotCount == 0) return converted_.begin();
    }
    double* const out = RoomFor(out_, count, outStride);
    CopyChannels(conversion_ ? converted_.begin() : colors, conversion_ ? to : inStride, out, outStride, to, count);
    // A source without spots writes nothing here. The target's spots then keep the zeros with
    // which RoomFor made them, as the stride is the same in each call. A source with spots must
    // have at least as many as the target.
    if (source_.spotCount > 0) CopyChannels(colors + from, inStride, out + to, outStride, target_.spotCount, count);
    return out;
  }

 private:
  const std::unique_ptr<const GOColorConversion> conversion_;
  const GOConversionSettings settings_;
  const GprLayerInfo source_, target_;
  GTable<double> in_, converted_;
  std::vector<double> out_;
};

class InkConverter final : public GprRowConverter {
 public:
  InkConverter(const GprInkSet::Colorants& colorants, const GprLayerInfo& inks, GprConverterPtr next)
      : colorants_(colorants), inks_(inks), next_(std::move(next)), blank_(inks.GetChannelCount()) {
    // Blank means paper in the process channels and 0, no ink, in the spots.
    std::fill_n(blank_.begin(), inks.processCount, inks.paper);
  }

  const double* Convert(const double* tints, std::int32_t count) override {
    const std::size_t stride = blank_.size(), tintCount = colorants_.inkIndices.size();
    double* const out = RoomFor(out_, count, inks_.GetChannelCount());
    const auto spread = [&](std::size_t tint, std::size_t channel, bool isLight) {
      for (std::size_t i = 0; i < std::size_t(count); ++i) {
        const double value = tints[i * tintCount + tint];
        out[i * stride + channel] = isLight ? 1 - value : value;
      }
    };
    GprFillPixelColors(count, blank_.data(), inks_.GetChannelCount(), out);
    for (std::size_t channel = 0; colorants_.isAll && channel < stride; ++channel) {
      // Where paper is 1, more ink means a lower value: a tint of 0.3 gives 0.7 there, but 0.3 in
      // a channel that starts at 0.
      spread(0, channel, blank_[channel] != 0);
    }
    for (std::size_t tint = 0; tint < tintCount; ++tint) {
      // Index 5 is the second spot: channel 5 after four process channels, channel 4 after three.
      // Negative indices, such as that of "None", leave the channels as they are. If two
      // components share an index, the later one wins.
      const std::int32_t index = colorants_.inkIndices[tint], spot = index - GprInkSet::kFirstSpot;
      if (index >= 0) spread(tint, spot >= 0 ? inks_.processCount + spot : index, false);
    }
    return next_ ? next_->Convert(out, count) : out;
  }

 private:
  const GprInkSet::Colorants colorants_;
  const GprLayerInfo inks_;
  const GprConverterPtr next_;
  std::vector<double> blank_, out_;
};

class GreyConverter final : public GprRowConverter {
 public:
  explicit GreyConverter(GprConverterPtr ofRGB) : ofRGB_(std::move(ofRGB)) {}

  const double* Convert(const double* greys, std::int32_t count) override {
    double* const out = RoomFor(rgb_, count, 3);
    // Reads one value per pixel, so the greys must come without spot channels.
    for (std::size_t i = 0; i < std::size_t(count); ++i) std::fill_n(out + i * 3, 3, greys[i]);
    return ofRGB_->Convert(out, count);
  }

 private:
  const GprConverterPtr ofRGB_;
  std::vector<double> rgb_;
};

class TintConverter final : public GprRowConverter {
 public:
  TintConverter(const GFunction& transform, std::int32_t tintCount, std::int32_t alternateCount, GprConverterPtr next)
      : transform_(transform), alternateCount_(alternateCount), next_(std::move(next)) {
    tints_.SetCount(tintCount);
  }

  const double* Convert(const double* tints, std::int32_t count) override {
    double* const out = RoomFor(out_, count, alternateCount_);
    for (std::size_t i = 0; i < std::size_t(count); ++i) {
      std::copy_n(tints + i * tints_.GetCount(), tints_.GetCount(), tints_.begin());
      transform_.Evaluate(tints_, alternate_);
      // Gives each pixel the width that `next` expects, even if the function has returned another
      // number of values.
      alternate_.SetCount(alternateCount_);
      std::copy(alternate_.begin(), alternate_.end(), out + i * alternateCount_);
    }
    return next_ ? next_->Convert(out, count) : out;
  }

 private:
  const GFunction& transform_;
  const std::int32_t alternateCount_;
  const GprConverterPtr next_;
  GTable<double> tints_, alternate_;
  std::vector<double> out_;
};

// Up to knownCount_, lastIn_ and out_ hold the colour and the result for each place in the row.
// Colours that can't be taken from there or from the left neighbour are packed into fresh_ and
// converted in one call.
class RepeatSkipper final : public GprRowConverter {
 public:
  RepeatSkipper(GprConverterPtr converter, std::int32_t inCount, std::int32_t outCount)
      : converter_(std::move(converter)), inCount_(inCount), outCount_(outCount) {}

  const double* Convert(const double* colors, std::int32_t count) override {
    const std::size_t known = std::exchange(knownCount_, 0);  // none, should the converter fail
    double* const lastIn = RoomFor(lastIn_, count, inCount_);
    double* const out = RoomFor(out_, count, outCount_);
    ways_.resize(count);
    fresh_.clear();
    GprWithChannelCount(inCount_, [&](auto n) {
      for (std::size_t i = 0; i < ways_.size(); ++i) {
        const double* const color = colors + i * n;
        // Bytes are compared, so 0 and -0 differ. That costs a conversion but doesn't change the
        // result.
        const auto equals = [&](const double* other) { return std::memcmp(color, other, n * sizeof(double)) == 0; };
        // After a row A B C, the row A A B has one fresh colour: the first A is as last time, the
        // second as the one before it, and B stood at another place.
        ways_[i] = i < known && equals(lastIn + i * n) ? kAsLastTime : i > 0 && equals(color - n) ? kAsBefore : kFresh;
        if (ways_[i] == kFresh) fresh_.insert(fresh_.end(), color, color + n);
      }
    });
    const auto freshCount = static_cast<std::int32_t>(fresh_.size() / inCount_);
    const double* converted = freshCount > 0 ? converter_->Convert(fresh_.data(), freshCount) : nullptr;
    GprWithChannelCount(outCount_, [&](auto n) {
      for (std::size_t i = 0; i < ways_.size(); ++i) {
        if (ways_[i] == kAsLastTime) continue;
        // The loop must run from left to right: the result of the left neighbour is then in place,
        // whichever way it came.
        const double* const color = ways_[i] == kFresh ? std::exchange(converted, converted + n) : out + (i - 1) * n;
        std::memcpy(out + i * n, color, n * sizeof(double));
      }
    });
    std::copy_n(colors, std::size_t(count) * inCount_, lastIn);
    // After a row of 100 pixels and one of 60, places 60 to 99 still hold matching pairs, so 100
    // stay known.
    knownCount_ = std::max<std::size_t>(known, count);
    return out;
  }

 private:
  enum Way : std::uint8_t { kFresh, kAsBefore, kAsLastTime };

  const GprConverterPtr converter_;
  const std::int32_t inCount_, outCount_;
  std::vector<double> lastIn_, out_, fresh_;
  std::vector<Way> ways_;
  std::size_t knownCount_ = 0;
};

}  // namespace

GprConverterPtr GprMakeProcessConverter(std::unique_ptr<const GOColorConversion> conversion,
                                        const GOConversionSettings& settings, const GprLayerInfo& source,
                                        const GprLayerInfo& target) {
  return std::make_unique<ProcessConverter>(std::move(conversion), settings, source, target);
}

GprConverterPtr GprMakeInkConverter(const GprInkSet::Colorants& colorants, const GprLayerInfo& inks,
                                    GprConverterPtr next) {
  return std::make_unique<InkConverter>(colorants, inks, std::move(next));
}

GprConverterPtr GprMakeGreyConverter(GprConverterPtr ofRGB) {
  return std::make_unique<GreyConverter>(std::move(ofRGB));
}

GprConverterPtr GprMakeTintConverter(const GFunction& transform, std::int32_t tintCount, std::int32_t alternateCount,
                                     GprConverterPtr next) {
  return std::make_unique<TintConverter>(transform, tintCount, alternateCount, std::move(next));
}

GprConverterPtr GprSkipRepeats(GprConverterPtr converter, std::int32_t inCount, std::int32_t outCount) {
  return std::make_unique<RepeatSkipper>(std::move(converter), inCount, outCount);
}
