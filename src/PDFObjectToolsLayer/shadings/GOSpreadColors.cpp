/*
 * Rewrites the colour function of a gradient so that the colours seen through a soft mask run on
 * into the parts it hides. For axial and radial shadings the mask is probed along their course,
 * and if it varies only that way, stops with no visible colour beside them take that of the
 * nearest visible stop. Function-based shadings get a rewritten program instead, for which the
 * mask isn't asked. The new function goes into a copy of the shading's dictionary. A step that
 * can't decide answers with an empty result, which reaches the caller as null.
 */
#include "PDFObjectToolsLayer/shadings/GOSpreadColors.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <vector>

#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/shadings/GOShadingGradient.h"
#include "PDFObjectLayer/shadings/GOShadingImpTypes.h"
#include "PDFObjectToolsLayer/shadings/GOBrowserProgram.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// Points of an axial or radial shading that all have the color of one place, from 0 at the start to 1 at the end.
class Way {
 public:
  static constexpr std::size_t kLines = 3;
  using Points = std::array<GPoint, kLines>;

  // None for other types, and for circles that do not lie in each other.
  static std::optional<Way> Find(const GOShadingImp& imp) {
    Way way;
    if (const auto* const axial = dynamic_cast<const GOShadingImpType2*>(&imp)) {
      axial->GetCoords(way.start_, way.end_);
      return way;
    }
    const auto* const radial = dynamic_cast<const GOShadingImpType3*>(&imp);
    if (!radial) return {};
    radial->GetCoords(way.start_, way.startRadius_, way.end_, way.endRadius_);
    way.isRound_ = true;
    // With one circle strictly inside the other, a point lies on at most one of the circles
    // between them, so it has a single place. Centres 30 apart with radii 0 and 50 pass, as 30 <
    // 50; equal radii never do.
    const double between = std::hypot(way.end_.x - way.start_.x, way.end_.y - way.start_.y);
    return between < std::fabs(way.endRadius_ - way.startRadius_) ? std::optional(way) : std::nullopt;
  }

  Points At(double place) const {
    const GPoint middle{std::lerp(start_.x, end_.x, place), std::lerp(start_.y, end_.y, place)};
    if (!isRound_) {
      const double x = end_.x - start_.x, y = end_.y - start_.y;
      // The axis turned by a right angle, added and subtracted: from (0, 0) to (10, 0), place 0.5
      // gives (5, 0), (5, 10) and (5, -10).
      return {middle, {middle.x - y, middle.y + x}, {middle.x + y, middle.y - x}};
    }
    const double radius = std::lerp(startRadius_, endRadius_, place);
    // The factors (0.6, 0.8) and (0.28, 0.96) have length 1, so these points lie on the circle
    // too, in other directions.
    return {GPoint{middle.x + radius, middle.y},
            {middle.x - 0.6 * radius, middle.y + 0.8 * radius},
            {middle.x - 0.28 * radius, middle.y - 0.96 * radius}};
  }

 private:
  GPoint start_, end_;
  double startRadius_ = 0, endRadius_ = 0;
  bool isRound_ = false;
};

// What a mask lets through at the places of a gradient, if that alone decides.
class MaskOnWay {
 public:
  MaskOnWay(const Way& way, const GOMaskAtPoint& mask) : way_(way), mask_(mask) {}

  bool IsAlongWay() const {
    constexpr double kBeside = 0.37;  // hard edges lie at round numbers
    constexpr double kAlike = 0.02;
    for (double i = 0; i < kPlaces; ++i) {
      const Way::Points points = way_.At((i + kBeside) / kPlaces);
      const std::optional<double> first = mask_(points[0]);
      const auto isAlike = [&](const GPoint& point) {
        const std::optional<double> other = mask_(point);
        return first && other && std::fabs(*first - *other) <= kAlike;
      };
      // The first point is compared with itself as well, so an unknown value at one of the three
      // is enough to fail.
      if (!std::ranges::all_of(points, isAlike)) return false;
    }
    return true;
  }

  // The mask may show a part between two stops.
  bool IsHidden(double from, double to) const {
    // The samples keep 2% of the width away from both stops, where the mask may have its own edge.
    // From 0.25 to 0.5 there are 16 steps, from 0.255 to 0.495.
    constexpr double kLeast = 0.002, kBeside = 0.02;
    const double steps = std::max(2.0, std::ceil(kPlaces * (to - from)));
    for (double i = 0; i <= steps; ++i) {
      const double place = std::lerp(from, to, std::lerp(kBeside, 1 - kBeside, i / steps));
      // An unknown value counts as fully shown, so that doubt never hides a stop. One point per
      // place is enough once IsAlongWay has held.
      if (mask_(way_.At(place)[0]).value_or(1) >= kLeast) return false;
    }
    return true;
  }

 private:
  static constexpr double kPlaces = 64;

  const Way& way_;
  const GOMaskAtPoint& mask_;
};

// Of an axial or radial shading.
GSharedObject<GOFunction> SpreadAlongWay(const GOShadingResource& shading, const GOMaskAtPoint& mask) {
  const GOShadingImp& imp = *shading.GetImplementation();
  const std::optional<Way> way = Way::Find(imp);
  GOShadingGradient gradient(shading);
  const GTable<double> domain = imp.GetDomain();
  if (!way || !gradient.IsValid() || !(domain[0] < domain[1])) return {};
  const MaskOnWay masked(*way, mask);
  if (!masked.IsAlongWay()) return {};

  // A stop shows when the colors on one of its sides do. Some writers let an edge have a little width.
  constexpr double kEdge = 1e-4;
  constexpr std::int32_t kMostStops = 2000;  // more lie as close as those of an edge
  const std::int32_t count = gradient.GetStops().GetCount();
  if (count > kMostStops) return {};
  // Stops as places from 0 to 1 in the domain. The indices -1 and count stand for the two ends, so
  // that the colours before the first stop and after the last are judged too.
  const auto placeOf = [&](std::int32_t stop) {
    return stop < 0        ? 0
           : stop >= count ? 1
                           : (gradient.GetStops()[stop].location - domain[0]) / (domain[1] - domain[0]);
  };
  std::vector<std::int32_t> shown, hidden;
  bool showsBefore = false;
  for (std::int32_t i = 0; i <= count; ++i) {
    const double from = placeOf(i - 1), to = placeOf(i);
    const bool shows = to - from > kEdge && !masked.IsHidden(from, to);
    // The part just judged lies after stop i - 1, and showsBefore tells of the one before it. With
    // stops at 0, 0.5, 0.5 and 1 and the second half hidden, the first two are shown and the last
    // two hidden: the edge of no width counts for neither side.
    if (i > 0) (showsBefore || shows ? shown : hidden).push_back(i - 1);
    showsBefore = shows;
  }
  // Without shown stops there is no colour to take, and without hidden ones nothing to change.
  if (shown.empty() || hidden.empty()) return {};
  for (const std::int32_t stop : hidden) {
    const auto distance = [&](std::int32_t other) { return std::fabs(placeOf(other) - placeOf(stop)); };
    // Only hidden stops are written and only shown ones read, so the order of the loop doesn't
    // matter.
    gradient.SetColor(stop, gradient.GetStops()[*std::ranges::min_element(shown, {}, distance)].color);
  }
  return gradient.CreateFunction(shading.GetObject().GetDoc());
}

// Of both coordinates.
GSharedObject<GOFunction> SpreadInProgram(const GOShadingImp& imp) {
  const std::string program = GOBrowserProgram(imp.GetFunctions()).SpreadShownColors();
  if (program.empty()) return {};
  const GADict old = GAGetDictOf(imp.GetFunctions()[0]->GetObject());
  const GADict dict = GOCopyDict(old, kGADirect);
  // These entries describe the old data; the new stream has another length and filter.
  for (const GInternedName& key : {"Length"_name, "Filter"_name, "DecodeParms"_name}) dict.Remove(key);
  return GOObjectFactory::GetInstance()->CreateFunction(
      GAStream(old.GetDoc(), dict, GBuffer::FromStdString(program), {GAFlateFilterImp::Create()}));
}

}  // namespace

GSharedObject<GOShadingResource> GOSpreadShownColors(const GOShadingResource& gradient, const GOMaskAtPoint& mask) {
  const GOShadingImp* const imp = gradient.GetImplementation();
  // Both helpers use the implementation without a check of their own.
  if (!imp || !gradient.GetObject().Is(kGADict)) return {};
  const GAKeepModifiedScope keepModified(gradient.GetObject().GetDoc());  // until somebody takes the copy
  const GSharedObject<GOFunction> function =
      imp->GetShadingType() == GOShadingType::kFunctionBased ? SpreadInProgram(*imp) : SpreadAlongWay(gradient, mask);
  if (!function) return {};
  const GADict copy = GOCopyDict(imp->GetDict(), kGAIndirect);
  copy.Put("Function"_name, function->GetObject());
  return GOObjectFactory::GetInstance()->GetShadingResource(copy);
}
