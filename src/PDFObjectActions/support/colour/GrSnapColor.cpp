/*
 * Replaces a color by the nearest entry of a set, process or spot, or by black where allowed, in a
 * fitting tint. SnapColor tries the entries by their CMYK proportions first and by lightness and
 * hue in the comparison space otherwise; MakeSnappedColor then builds the winner, for spots with a
 * separation space that the entry caches for one document at a time. IsTintOfProcessColor and
 * MatchesSpotColor tell instead whether a color or an ink already belongs to the set.
 */
#include "PDFObjectActions/support/colour/GrSnapColor.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/support/spots/GOVInksOfPages.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"
#include "PDFObjectToolsLayer/content/GOTextMatch.h"

namespace {

// The first bounds a squared distance, so all inks together may be off by about 0.01; the last
// bounds each ink by itself.
constexpr double kSquaredTintTolerance = 0.0001, kFullTintTolerance = 0.0001, kSpotAlternateTolerance = 0.01;
constexpr GrSnapColor::CMYK kSolidBlack{0, 0, 0, 1};

// |a - factor * b| squared.
template <std::size_t count>
double SquaredDistance(const std::array<double, count>& a, double factor, const std::array<double, count>& b) {
  double sum = 0;
  for (std::size_t i = 0; i < count; ++i) sum += (a[i] - factor * b[i]) * (a[i] - factor * b[i]);
  return sum;
}

}  // namespace

bool GrSnapColor::IsSpotNamed(const GBuffer& name) const { return spot_ && GOTextMatch::BytesMatch(name_, name); }

// The cached spaces were chosen by the old name, so they have to go with it.
void GrSnapColor::SetName(const GBuffer& name) {
  name_ = name;
  spot_ = true;
  separations_.clear();
}

GOColorSpaceRef GrSnapColor::GetSeparationSpace(GODocument& document, const GBuffer& name) const {
  if (!spot_) return {};
  const GADoc& doc = document.GetGADocRef();
  // The first space speaks for all, since the cache is emptied before one from another document is
  // added.
  if (!separations_.empty() && !(separations_[0]->GetObject().GetDoc() == doc)) separations_.clear();
  for (const GOColorSpaceRef& known : separations_) {
    if (GOTextMatch::BytesMatch(known->As<GOSeparationSpace>()->GetColorantName(), name)) return known;
  }
  const Set own = {*this};
  // An ink that the pages already have is taken over if it matches this entry alone; otherwise a
  // new one is made from the entry's CMYK.
  const auto known = GOVInksOfPages(doc).Find(name, [&](const auto& space) { return MatchesSpotColor(space, own); });
  return separations_.emplace_back(
      known ? GOColorSpaceRef(known)
            : GOObjectFactory::GetInstance()->CreateSeparationSpace(doc, name, cmyk_[0], cmyk_[1], cmyk_[2], cmyk_[3]));
}

bool GrSnapColor::IsTintOf(const CMYK& color, const CMYK& reference, double& tint) {
  tint = 1;
  const double full = SquaredDistance(reference, 0, reference);
  if (full == 0) return false;
  const double share = std::sqrt(SquaredDistance(color, 0, color) / full);
  // Stored sets keep only five decimals, so the full colour may seem a little more than itself.
  if (share > 1 + kFullTintTolerance ||
      !GDoubleEqual(SquaredDistance(color, share, reference), 0, kSquaredTintTolerance))
    return false;
  tint = std::min(share, 1.0);
  return true;
}

bool GrSnapColor::IsTintOfColor(const GOColor& color, const CMYK& reference, double& tint) {
  tint = 1;
  const std::unique_ptr<GOColor> base = color.CreateBaseColor();
  // With a profile, too: full inks are to stay full.
  if (!base || !base->GetValue() || base->GetColorSpace()->As<GOSpecialColorSpace>()) return false;
  const std::span<const double> inks = base->View();
  // Bases with another number of components, such as gray or RGB, are left to the comparison by
  // lightness in SnapColor.
  if (std::ssize(inks) != GOCMYKValue::kCount) return false;
  return IsTintOf({inks[0], inks[1], inks[2], inks[3]}, reference, tint);
}

bool GrSnapColor::IsTintOfProcessColor(const CMYK& color, bool allowBlack, const Set& set) {
  // Scaling black by the color's own K cancels that ink, so only C, M and Y count: 0.005, 0, 0,
  // 0.6 leaves 0.000025 and passes, 0.02 of cyan leaves 0.0004 and does not.
  if (allowBlack && GDoubleEqual(SquaredDistance(color, color[3], kSolidBlack), 0, kSquaredTintTolerance)) return true;
  double tint;
  return std::ranges::any_of(set,
                             [&](const GrSnapColor& each) { return !each.spot_ && IsTintOf(color, each.cmyk_, tint); });
}

bool GrSnapColor::MatchesSpotColor(const GOSeparationSpace& space, const Set& set) {
  CMYK full;
  // The inks in full may be read only if this is true, which the order of the tests below ensures.
  const bool isCMYK = space.GetFullTintCMYK(full[0], full[1], full[2], full[3]);
  // Colour books describe their inks in Lab, which no CMYK can equal: there the name decides.
  const GOColorSpaceRef alternate = space.GetAlternateSpace();
  const bool isLab = alternate && alternate->GetFamily() == GOColorSpaceResource::kLab;
  const GBuffer name = space.GetColorantName();
  const auto isNear = [](double a, double b) { return GDoubleEqual(a, b, kSpotAlternateTolerance); };
  return std::ranges::any_of(set, [&](const GrSnapColor& each) {
    return each.IsSpotNamed(name) &&
           (each.HasNoLook() || isLab || (isCMYK && std::ranges::equal(each.cmyk_, full, isNear)));
  });
}

GOColor GrSnapColor::MakeCMYKColor(const CMYK& cmyk) { return {GOSharedDeviceCMYKSpace(), cmyk}; }

GrSnapColor::Lab GrSnapColor::GetComparisonComponents(const GOColor& color, GOColorUse use, bool isFill,
                                                      const GOColorSpaceRef& space) {
  // Stays all zero if the conversion fails; missing components stay zero too, and surplus ones are
  // dropped.
  Lab lab{};
  if (const auto converted = GOConvertColor(color, space, GOConversionSettings::For(use, isFill))) {
    std::copy_n(converted->View().begin(), std::min(converted->View().size(), lab.size()), lab.begin());
  }
  return lab;
}

GOColor GrSnapColor::MakeSnappedColor(std::int32_t index, double tint, const Set& set, GODocument& document) {
  // Gray counts light, not ink: a tint of 0.3 becomes gray 0.7. This index must be caught before
  // it reaches the set.
  if (index == kBlackIndex) return GOColor::Gray(1 - tint);
  const GrSnapColor& entry = set[index];
  if (entry.spot_) return {entry.GetSeparationSpace(document), std::array{tint}};
  return GOColor::CMYK(tint * entry.cmyk_[0], tint * entry.cmyk_[1], tint * entry.cmyk_[2], tint * entry.cmyk_[3]);
}

GOColor GrSnapColor::SnapColor(const GOColor& color, GOColorUse use, bool isFill, bool allowBlack, const Set& set,
                               const GOColorSpaceRef& comparisonSpace, GODocument& document) {
  constexpr double kWhite = 100, kLightnessWeight = 2;
  const std::int32_t first = allowBlack ? kBlackIndex : 0;
  if (first >= set.GetCount()) return color;
  const Lab lab = GetComparisonComponents(color, use, isFill, comparisonSpace);

  // Each comes in the tint that is as light as the colour, and the nearest wins. What is too light even in full is
  // further away than it seems, since dark text must stay legible.
  std::int32_t best = first;
  double bestTint = 0, bestDistance = std::numeric_limits<double>::infinity();
  // Entries without a look compete only if there is nothing else to choose, neither black nor an
  // entry with a look.
  const bool hasLook = allowBlack || !std::ranges::all_of(set, &GrSnapColor::HasNoLook);
  for (std::int32_t i = first; i < set.GetCount(); ++i) {
    if (hasLook && i != kBlackIndex && set[i].HasNoLook()) continue;
    const CMYK& reference = i == kBlackIndex ? kSolidBlack : set[i].cmyk_;
    double tint, distance = 0;
    // A true tint keeps distance 0 and needs no conversion. As only a smaller distance replaces
    // the best, the earliest such entry wins, black before the set.
    if (!IsTintOfColor(color, reference, tint)) {
      const Lab full = GetComparisonComponents(MakeCMYKColor(reference), use, isFill, comparisonSpace);
      tint = GOPercentComplementRatio(lab[0], full[0]);
      // How much lighter the tinted entry is than the color. With a full lightness of 70, a color
      // at 85 gets tint 0.5 and 100 - 15 - 85 = 0; one at 40 leaves 30 even at tint 1, which
      // weighs as 60 before squaring.
      const double excess = kWhite - tint * (kWhite - full[0]) - lab[0];
      distance = SquaredDistance<3>({kLightnessWeight * excess, lab[1], lab[2]}, tint, {0, full[1], full[2]});
    }
    if (distance < bestDistance) best = i, bestTint = tint, bestDistance = distance;
  }
  return MakeSnappedColor(best, bestTint, set, document);
}
