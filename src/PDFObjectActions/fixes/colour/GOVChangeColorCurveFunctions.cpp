/*
 * Finds the curves that apply to each channel of a colour space and turns them into functions and
 * tables. ListCurvesOfChannel names them in the order of use, GetChannelFunction joins those that
 * exist into one chain, and GetSpaceFunctions lines the chains up with the components of a space.
 * GetLookupTable samples a chain for work on images. The last three cache their results in work_.
 * The chains are handed out as bare pointers, which are also the keys of the tables, so they must
 * live as long as these.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeColorCurve.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/content/GOTextMatch.h"

namespace {

// The curves of one channel, one after the other; it keeps them alive. What is no number becomes 1.
class GOCurveChain final : public GOComputedFunction {
 public:
  explicit GOCurveChain(std::vector<GOColorCurve::Function> curves)
      : GOComputedFunction(GOUnitRanges(1), GOUnitRanges(1)), curves_(std::move(curves)) {}

  void Evaluate(const GTable<double>& in, GTable<double>& out) const override {
    out = in;
    for (const GOColorCurve::Function& curve : curves_) {
      step_ = out;
      curve->Evaluate(step_, out);
      out.SetCount(1);
    }
    // A result of 1.2 becomes 1 and one of -0.1 becomes 0. GetLookupTable relies on this range
    // when it casts to 16 bits.
    out[0] = out[0] <= 1 ? std::max(out[0], 0.0) : 1;
  }

 private:
  std::vector<GOColorCurve::Function> curves_;
  mutable GTable<double> step_;
};

bool IsProcessChannel(const GBuffer& channel) {
  const std::string name = channel.ToStdString();
  return name.starts_with(kGOBuiltInPrefix) &&
         GOColorantKind(GBuffer(name.substr(kGOBuiltInPrefix.size()))) == kGOProcessColorant;
}

}  // namespace

// The order counts, as each curve works on the result of the one before. A channel that matches
// none of names_ goes by its own name, and the curve for the others joins in or takes its place.
GTable<GBuffer> GOVChangeColorCurve::ListCurvesOfChannel(const GBuffer& channel) const {
  const auto named =
      std::ranges::find_if(names_, [&](const GBuffer& name) { return GOTextMatch::BytesMatch(name, channel); });
  const bool hasOwn = named != names_.end();
  const GBuffer& own = hasOwn ? *named : channel;
  if (IsProcessChannel(channel)) {
    if (hasOwn) return {own, GBuffer(kCombinedCMYK), GBuffer(kCombinedAll)};
    return {GBuffer(kCombinedOther), GBuffer(kCombinedCMYK)};
  }
  // Registration marks print on all plates, and are no spot colour among others.
  if (!hasOwn && channel == GBuffer(std::string(kGOSpotPrefix).append(GOColorantNames::kAll))) return {};
  switch (GOColorSpaceTypeOfColorant(channel)) {
    case GOColorSpaceResource::kDeviceN:
      return {own, GBuffer(hasOwn ? kCombinedAll : kCombinedOther)};
    case GOColorSpaceResource::kDeviceRGB:
      return {own, GBuffer(kCombinedRGB)};
    default:
      return {own};
  }
}

const GFunction* GOVChangeColorCurve::GetChannelFunction(const GBuffer& channel) {
  // Null results are cached as well, so a channel without curves is worked out only once.
  if (const auto known = work_->channels.find(channel); known != work_->channels.end()) return known->second.get();
  std::vector<GOColorCurve::Function> chain;
  for (const GBuffer& name : ListCurvesOfChannel(channel)) {
    const GOColorCurve* const curve = curves_.Find(name);
    if (curve && !curve->IsIdentity() && curve->GetFunction()) chain.push_back(curve->GetFunction());
  }
  return (work_->channels[channel] = chain.empty() ? nullptr : std::make_shared<GOCurveChain>(std::move(chain))).get();
}

const GOVChangeColorCurve::Functions& GOVChangeColorCurve::GetSpaceFunctions(const GOColorSpaceResource& space) {
  const GOColorSpaceRef base = space.GetUltimateBaseSpace();
  if (const auto known = work_->spaces.find(base); known != work_->spaces.end()) return known->second;
  GTable<GBuffer> channels;
  if (base) GOPrefixedColorantNames(*base, channels, true);
  Functions functions;
  for (const GBuffer& channel : channels) functions.Append(GetChannelFunction(channel));
  // Positions stand for components, so a mixed list keeps its nulls: CMYK with a curve for black
  // alone gives three nulls and a function. A list of nothing but nulls is emptied, which callers
  // test with IsEmpty.
  if (std::ranges::count(functions, nullptr) == functions.GetCount()) functions.Clear();
  return work_->spaces[base] = std::move(functions);
}

const GImageChannelDataRemap::Curve& GOVChangeColorCurve::GetLookupTable(const GFunction& function) {
  constexpr std::int32_t kHighest = std::numeric_limits<std::uint16_t>::max();
  GImageChannelDataRemap::Curve& table = work_->tables[&function];
  GTable<double> in{0}, out;
  // Starting at the current count returns a finished table of 65536 entries as it is. For a
  // squaring function, entry 32768 becomes about 0.2500076 * 65535, rounded to 16384.
  for (std::int32_t i = table.GetCount(); i <= kHighest; ++i) {
    in[0] = static_cast<double>(i) / kHighest;
    function.Evaluate(in, out);
    table.Append(static_cast<std::uint16_t>(std::lround(out[0] * kHighest)));
  }
  return table;
}
