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
#include "PDFObjectToolsLayer/colour/GOColorInfoReport.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "renderer/inks/GprColorSetup.h"

namespace {

// What an ink lets through: of red, green and blue, of grey, or of the paper that cyan, magenta, yellow and black leave
// blank.
using InkLight = std::array<double, 4>;
constexpr InkLight kAllLight{1, 1, 1, 1};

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

  void Apply(double tint, std::span<double> light) {
    const double place = GCClampToUnit(tint) * kSteps;
    const std::int32_t step = std::min(static_cast<std::int32_t>(place), kSteps - 1);
    const InkLight below = At(step), above = At(step + 1);
    constexpr double kClear = 0.999;  // as a varnish may be
    if (std::ranges::min(below) > kClear && std::ranges::min(above) > kClear) return;
    for (std::size_t i = 0; i < light.size(); ++i) light[i] *= below[i] + (place - step) * (above[i] - below[i]);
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

// Inks print over inks. The way through XYZ would separate the page anew, and make black four-coloured; and what RGB
// doesn't hold of the product would come out too light, as green over magenta.
class InkOverprinter final : public GprRowConverter {
 public:
  InkOverprinter(const GOColorSpaceRef& space, const GTable<GprInk>& inks)
      : target_(colors_.MakeLayerInfo(space, true, false)) {
    const auto lightOf = [this](const GOColor& color) -> std::optional<InkLight> {
      const std::vector<double> values = colors_.MakeSourceColor(color, settings_, target_);
      if (std::ssize(values) != target_.processCount) return std::nullopt;
      InkLight light = kAllLight;
      std::transform(values.begin(), values.end(), light.begin(), [this](double value) { return Flip(value); });
      return light;
    };
    for (const GprInk& ink : inks) filters_.emplace_back(ink, lightOf);
  }

  const double* Convert(const double* colors, std::int32_t count) override {
    mixed_.clear();
    for (std::int32_t i = 0; i < count; ++i, colors += target_.processCount + filters_.size()) {
      InkLight light = kAllLight;
      std::transform(colors, colors + target_.processCount, light.begin(),
                     [this](double value) { return Flip(value); });
      for (std::size_t k = 0; k < filters_.size(); ++k) {
        if (const double tint = colors[target_.processCount + k]; tint != 0) filters_[k].Apply(tint, light);
      }
      for (std::int32_t c = 0; c < target_.processCount; ++c) mixed_.push_back(Flip(light[c]));
    }
    return mixed_.data();
  }

 private:
  // Between light and a value of the target.
  double Flip(double value) const { return target_.paper == 0 ? 1 - value : value; }

  const GprInkSet noInks_{GOColorInfoReport()};  // so that all are painted as their alternates
  const GOConversionSettings settings_ = GOConversionSettings::For(GOColorUse::kPath);
  GprColorSetup colors_{noInks_};
  const GprLayerInfo target_;
  std::vector<InkFilter> filters_;
  std::vector<double> mixed_;
};

}  // namespace

GprSpotSimulation::GprSpotSimulation(const GOColorSpaceRef& space, const GTable<GprInk>& inks)
    : processCount_(space->GetComponentCount()), channelCount_(processCount_ + inks.GetCount()) {
  mixer_ = GprSkipRepeats(std::make_unique<InkOverprinter>(space, inks), channelCount_, processCount_);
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
