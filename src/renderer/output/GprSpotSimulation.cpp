#include "renderer/output/GprSpotSimulation.h"

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <span>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"
#include "PDFObjectToolsLayer/colour/GOColorInfoReport.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "renderer/GprException.h"
#include "renderer/inks/GprColorSetup.h"

namespace {

// What an ink lets through: of X, Y and Z, or of the paper that cyan, magenta, yellow and black leave blank.
using InkLight = std::array<double, 4>;
constexpr InkLight kAllLight{1, 1, 1, 1};
constexpr std::int32_t kXYZCount = 3;

// The light of an ink, worked out for the tints that occur.
class InkFilter {
 public:
  // That of a colour in a device or CIE-based space; none where it can't be told.
  using LightOf = std::function<std::optional<InkLight>(const GOColor&)>;

  InkFilter(GprInk ink, LightOf lightOf) : ink_(std::move(ink)), lightOf_(std::move(lightOf)) {
    // With "None" among the colorants the tint transform may well look at those alone.
    const auto* const space = ink_.colorSpace->As<GOSpecialColorSpace>();
    if (!GOColorantNames::ContainsNone(*space)) return;
    if (const GOColorSpaceRef own = space->GetColorantSpace(ink_.name)) ink_ = {ink_.name, own, 0};
  }

  // Whether it changed anything: a varnish may be clear.
  bool Apply(double tint, std::span<double> light) {
    const double place = GCClampToUnit(tint) * kSteps;
    const std::int32_t step = std::min(static_cast<std::int32_t>(place), kSteps - 1);
    const InkLight below = At(step), above = At(step + 1);
    constexpr double kClear = 0.999;
    if (std::ranges::min(below) > kClear && std::ranges::min(above) > kClear) return false;
    for (std::size_t i = 0; i < light.size(); ++i) light[i] *= below[i] + (place - step) * (above[i] - below[i]);
    return true;
  }

 private:
  static constexpr std::int32_t kSteps = 1020;  // whole percents and 255ths lie on them, or close

  const InkLight& At(std::int32_t step) {
    known_.resize(kSteps + 1);
    std::optional<InkLight>& known = known_[step];
    if (known) return *known;
    std::vector<double> tints(ink_.colorSpace->GetComponentCount());
    tints[ink_.component] = double(step) / kSteps;
    const std::unique_ptr<GOColor> base = GOColor(ink_.colorSpace, tints).CreateBaseColor();
    return known.emplace((base ? lightOf_(*base) : std::nullopt).value_or(kAllLight));
  }

  GprInk ink_;
  LightOf lightOf_;
  std::vector<std::optional<InkLight>> known_;
};

std::vector<InkFilter> MakeFilters(const GTable<GprInk>& inks, const InkFilter::LightOf& lightOf) {
  std::vector<InkFilter> filters;
  for (const GprInk& ink : inks) filters.emplace_back(ink, lightOf);
  return filters;
}

// Inks print over inks. The way through XYZ would separate the page anew, and make black four-coloured.
class InkOverprinter final : public GprRowConverter {
 public:
  InkOverprinter(const GOColorSpaceRef& space, const GTable<GprInk>& inks)
      : target_(colors_.MakeLayerInfo(space, true, false)),
        filters_(MakeFilters(inks, [this](const GOColor& color) -> std::optional<InkLight> {
          const std::vector<double> amounts = colors_.MakeSourceColor(color, settings_, target_);
          if (amounts.size() != kAllLight.size()) return std::nullopt;
          return InkLight{1 - amounts[0], 1 - amounts[1], 1 - amounts[2], 1 - amounts[3]};
        })) {}

  const double* Convert(const double* colors, std::int32_t count) override {
    mixed_.clear();
    for (std::int32_t i = 0; i < count; ++i, colors += kAllLight.size() + filters_.size()) {
      InkLight light;
      std::transform(colors, colors + light.size(), light.begin(), [](double amount) { return 1 - amount; });
      for (std::size_t k = 0; k < filters_.size(); ++k) {
        if (const double tint = colors[light.size() + k]; tint != 0) filters_[k].Apply(tint, light);
      }
      for (const double share : light) mixed_.push_back(1 - share);
    }
    return mixed_.data();
  }

 private:
  const GprInkSet noInks_{GOColorInfoReport()};  // so that all are painted as their alternates
  const GOConversionSettings settings_ = GOConversionSettings::For(GOColorUse::kPath);
  GprColorSetup colors_{noInks_};
  const GprLayerInfo target_;
  std::vector<InkFilter> filters_;
  std::vector<double> mixed_;
};

class InkMixer final : public GprRowConverter {
 public:
  InkMixer(const GCColorSpace& space, const GTable<GprInk>& inks)
      : processCount_(space.GetComponentCount()),
        toXYZ_(space, GCXYZ(), settings_),
        fromXYZ_(GCXYZ(), space, settings_),
        filters_(MakeFilters(inks, [](const GOColor& color) -> std::optional<InkLight> {
          GOColorNValue xyz;
          if (!GOConvertColorToXYZ(color, xyz)) return std::nullopt;
          return InkLight{xyz.View()[0], xyz.View()[1], xyz.View()[2], 1};
        })) {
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
        if (tints[k] != 0) changed |= filters_[k].Apply(tints[k], {xyz_.begin() + i * kXYZCount, kXYZCount});
      }
      if (!changed) unchanged.push_back(i);
    }
    fromXYZ_.Convert(xyz_, settings_, process_);
    // The way there and back would change them a little.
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
  GprConverterPtr mixer;
  if (processCount_ == GOCMYKValue::kCount) {
    mixer = std::make_unique<InkOverprinter>(space, inks);
  } else {
    mixer = std::make_unique<InkMixer>(*known, inks);
  }
  mixer_ = GprSkipRepeats(std::move(mixer), channelCount_, processCount_);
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
