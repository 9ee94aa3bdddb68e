#include "renderer/output/GprSpotSimulation.h"

#include <algorithm>
#include <array>
#include <optional>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "renderer/GprException.h"
#include "renderer/inks/GprRowConverters.h"

namespace {

using InkXYZ = std::array<double, 3>;  // 1 1 1 lets all light through

// What an ink lets through, worked out for the tints that occur.
class InkFilter {
 public:
  explicit InkFilter(GprInk ink) : ink_(std::move(ink)) {
    // With "None" among the colorants the tint transform may well look at those alone.
    const auto* const space = ink_.colorSpace->As<GOSpecialColorSpace>();
    if (!GOColorantNames::ContainsNone(*space)) return;
    if (const GOColorSpaceRef own = space->GetColorantSpace(ink_.name)) ink_ = {ink_.name, own, 0};
  }

  // Whether it changed anything: a varnish may be clear.
  bool Apply(double tint, double* xyz) {
    const double place = GCClampToUnit(tint) * kSteps;
    const std::int32_t step = std::min(static_cast<std::int32_t>(place), kSteps - 1);
    const InkXYZ below = At(step), above = At(step + 1);
    constexpr double kClear = 0.999;
    if (std::ranges::min(below) > kClear && std::ranges::min(above) > kClear) return false;
    for (std::size_t i = 0; i < below.size(); ++i) xyz[i] *= below[i] + (place - step) * (above[i] - below[i]);
    return true;
  }

 private:
  static constexpr std::int32_t kSteps = 1020;  // whole percents and 255ths lie on them, or close

  const InkXYZ& At(std::int32_t step) {
    known_.resize(kSteps + 1);
    std::optional<InkXYZ>& known = known_[step];
    if (known) return *known;
    std::vector<double> tints(ink_.colorSpace->GetComponentCount());
    tints[ink_.component] = double(step) / kSteps;
    const std::unique_ptr<GOColor> base = GOColor(ink_.colorSpace, tints).CreateBaseColor();
    GOColorNValue xyz;
    if (!base || !GOConvertColorToXYZ(*base, xyz)) return known.emplace(InkXYZ{1, 1, 1});
    return known.emplace(InkXYZ{xyz.View()[0], xyz.View()[1], xyz.View()[2]});
  }

  GprInk ink_;
  std::vector<std::optional<InkXYZ>> known_;
};

class InkMixer final : public GprRowConverter {
 public:
  InkMixer(const GCColorSpace& space, const GTable<GprInk>& inks)
      : processCount_(space.GetComponentCount()),
        toXYZ_(space, GCXYZ(), settings_),
        fromXYZ_(GCXYZ(), space, settings_),
        filters_(inks.begin(), inks.end()) {
    if (!toXYZ_.IsValid() || !fromXYZ_.IsValid()) throw GprSimpleException(GprCode::kUnusableColor);
  }

  const double* Convert(const double* colors, std::int32_t count) override {
    const std::size_t stride = processCount_ + filters_.size();
    process_.Clear();
    for (std::int32_t i = 0; i < count; ++i) process_.AppendArray(colors + i * stride, processCount_);
    toXYZ_.Convert(process_, settings_, xyz_);
    std::vector<std::int32_t> unchanged;
    for (std::int32_t i = 0; i < count; ++i) {
      const double* const tints = colors + i * stride + processCount_;
      bool changed = false;
      for (std::size_t k = 0; k < filters_.size(); ++k) {
        if (tints[k] != 0) changed |= filters_[k].Apply(tints[k], xyz_.begin() + i * InkXYZ().size());
      }
      if (!changed) unchanged.push_back(i);
    }
    fromXYZ_.Convert(xyz_, settings_, process_);
    // The way there and back would make black four-coloured.
    for (const std::int32_t i : unchanged) {
      std::copy_n(colors + i * stride, processCount_, process_.begin() + i * processCount_);
    }
    return process_.begin();
  }

 private:
  const std::int32_t processCount_;
  const GOConversionSettings settings_ = GOConversionSettings::For(GOColorUse::kPath);
  const GOColorConversion toXYZ_, fromXYZ_;
  std::vector<InkFilter> filters_;
  GTable<double> process_, xyz_;
};

}  // namespace

GprSpotSimulation::GprSpotSimulation(const GOColorSpaceRef& space, const GTable<GprInk>& inks)
    : processCount_(space->GetComponentCount()), channelCount_(processCount_ + inks.GetCount()) {
  const std::unique_ptr<GCColorSpace> known = GOCreateGCColorSpace(space.Get());
  if (!known || known->GetComponentCount() != processCount_) throw GprSimpleException(GprCode::kUnusableColor);
  mixer_ = GprSkipRepeats(std::make_unique<InkMixer>(*known, inks), channelCount_, processCount_);
}

GprSpotSimulation::~GprSpotSimulation() = default;

void GprSpotSimulation::SimulateSpotInks(const GTable<double>& source, GTable<double>& result) {
  const std::int32_t count = source.GetCount() / channelCount_;
  result.SetCount(count * processCount_);
  inked_.clear();
  places_.clear();
  for (std::int32_t i = 0; i < count; ++i) {
    const double* const pixel = source.begin() + i * channelCount_;
    for (std::int32_t c = 0; c < processCount_; ++c) result[i * processCount_ + c] = pixel[c];
    if (std::all_of(pixel + processCount_, pixel + channelCount_, [](double tint) { return tint == 0; })) continue;
    // Registration marks are on all plates, and must stay so.
    const auto isFirst = [pixel](double tint) { return tint == *pixel; };
    if (processCount_ == GOCMYKValue::kCount && std::all_of(pixel, pixel + channelCount_, isFirst)) continue;
    inked_.insert(inked_.end(), pixel, pixel + channelCount_);
    places_.push_back(i);
  }
  if (places_.empty()) return;
  const double* mixed = mixer_->Convert(inked_.data(), static_cast<std::int32_t>(places_.size()));
  for (const std::int32_t place : places_) {
    std::copy_n(std::exchange(mixed, mixed + processCount_), processCount_, result.begin() + place * processCount_);
  }
}
