/*
 * Finds the gradient that an element or a soft mask shows, together with the matrix that places
 * it, and measures it. The finders go down through forms and add the matrix of each to the place,
 * so that the result is in the coordinates around the outermost one. The other methods rely on
 * that place: they take points back through its inverse to look up a color, or send the ends of
 * the gradient through it to get lengths.
 */
#include "PDFObjectActions/support/state/GOVPlacedGradient.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/collectors/GOVCollectGroup.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingGradient.h"
#include "PDFObjectLayer/shadings/GOShadingImpTypes.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"

namespace {

// Between two places where the color changes at once, as a share of the whole way; 0 where there are no two.
double FindNarrowestLine(const GOShadingResource& shading) {
  constexpr double kEdge = 1e-4;  // some writers let an edge have a little width
  const GTable<double> domain = shading.GetImplementation()->GetDomain();
  const GOShadingGradient gradient(shading);
  const GTable<GOGradientStop>& stops = gradient.GetStops();
  // Takes the way from one edge to the next. With a domain of 0 to 1 and stops at 0, 0.4, 0.4,
  // 0.5, 0.5 and 1, the edges are at 0.4 and 0.5, and the result is 0.1. Several stops at one
  // place give a width of 0, which is passed over.
  double narrowest = 0;
  std::optional<double> edge;
  for (std::int32_t i = 1; i < stops.GetCount(); ++i) {
    if (stops[i].location - stops[i - 1].location > kEdge * (domain[1] - domain[0])) continue;
    const double width = edge ? (stops[i - 1].location - *edge) / (domain[1] - domain[0]) : 0;
    if (width > 0 && (narrowest == 0 || width < narrowest)) narrowest = width;
    edge = stops[i].location;
  }
  return narrowest;
}

// Where a form shows no more than another, and all of that.
GOForm* FindOnlyForm(GOForm& form) {
  GOContent* const content = form.ReadContent();
  if (!content || content->GetObjectCount() != 1 || !content->GetObjectAt(0).IsKind(GOObjectKind::kForm))
    return nullptr;
  auto& inner = static_cast<GOForm&>(content->GetObjectAt(0));
  // The inner form may replace the outer one just if nothing of its own changes the look, and if
  // its box, in the coordinates of the outer content, cuts nothing off the outer box.
  const bool isPlain = inner.GetFillAlpha() == 1 && !inner.GetSoftMask() && !inner.GetClipping();
  const GRect box = inner.GetBBox().Transform(inner.GetPlacementMatrix());
  return isPlain && GOVBoxTests::IsAround(box, form.GetBBox()) ? &inner : nullptr;
}

}  // namespace

std::optional<GOVPlacedGradient> GOVPlacedGradient::Find(GOElement& element, GOVSide sides) {
  std::optional<GOVPlacedGradient> found;
  if (const auto* const painted = dynamic_cast<const GOShading*>(&element)) {
    // A shading that is painted directly has no stroke, so it is found when fills are asked for.
    if (sides & kGOVFill) found = GOVPlacedGradient{painted->GetShadingResource(), painted->GetMatrix()};
    return found;
  }
  const auto isGradient = [&](const GOColor& color, GOVSide) {
    const auto* const pattern = color.GetColorSpace()->As<GOShadingColorSpace>();
    if (pattern) found = GOVPlacedGradient{pattern->GetShading(), pattern->GetMatrix()};
    return found.has_value();
  };
  GOVPaints(element).AnyColor(isGradient, sides);
  return found;
}

std::optional<GOVPlacedGradient> GOVPlacedGradient::FindAlone(GOElement& element) {
  auto* const group = dynamic_cast<GOForm*>(&element);
  if (!group) return Find(element);
  GOVCollectGroup shown;
  group->Accept(shown);
  if (shown.forms.size() != 1 || shown.elements.size() != 1) return {};
  std::optional<GOVPlacedGradient> gradient = Find(*shown.elements[0]);
  // The gradient was found in the coordinates of the group's content; this takes it to those
  // around the group.
  if (gradient) gradient->place = gradient->place.Then(group->GetPlacementMatrix());
  return gradient;
}

std::optional<GOVPlacedGradient> GOVPlacedGradient::FindInMask(GOSoftMaskDict& mask) {
  GOContent* const content = mask.GetContent();
  // The values of the gradient can stand for the opacity just if the mask goes by luminosity, no
  // function changes them afterwards and the backdrop adds nothing.
  if (mask.IsAlpha() || mask.GetTransferFunction() || !content || content->GetObjectCount() != 1 ||
      !content->GetObjectAt(0).IsKind(GOObjectKind::kForm) ||
      std::ranges::any_of(mask.GetBackdropColor(), [](double value) { return value != 0; }))
    return {};
  // LaTeX has it in forms of its own.
  constexpr int kMostForms = 8;
  auto* form = &static_cast<GOForm&>(content->GetObjectAt(0));
  GMatrix place;
  for (int i = 0; i < kMostForms; ++i) {
    GOForm* const inner = FindOnlyForm(*form);
    if (!inner) break;
    // The inner matrix applies first, then those further out. The matrix of the last form is not
    // added here, because FindAlone does that; adding it twice would misplace the gradient.
    place = form->GetPlacementMatrix().Then(place);
    form = inner;
  }
  std::optional<GOVPlacedGradient> gradient = FindAlone(*form);
  if (gradient) gradient->place = gradient->place.Then(place);
  return gradient;
}

std::optional<double> GOVPlacedGradient::GetOpacityAt(const GPoint& point) const {
  GTable<double> color;
  const bool isPainted = shading->GetColorAt(GPoint(point).Transform(place.GetInverse()), color, false);
  // The largest component counts, so 0.2, 0.5, 0.3 gives 0.5. In a subtractive space more would
  // mean darker, so there is no answer.
  return isPainted && shading->GetColorSpace()->IsAdditive() ? std::optional(*std::ranges::max_element(color))
                                                             : std::nullopt;
}

std::optional<double> GOVPlacedGradient::GetLightnessAt(const GPoint& point) const {
  GTable<double> color;
  const bool isPainted = shading->GetColorAt(GPoint(point).Transform(place.GetInverse()), color, false);
  return isPainted ? GOColorLightness(GOColor(shading->GetColorSpace(), color), {}, {}) : std::nullopt;
}

GOColor GOVPlacedGradient::FindOnlyColor(const GRect& box, const std::function<bool(const GPoint&)>& isShown) const {
  if (shading->GetShadingType() != GOShadingType::kFunctionBased) {
    const GOShadingGradient colors(*shading);
    if (!colors.IsValid()) return {};
    // Where there are stops, they settle it for the whole gradient, and neither the box nor
    // isShown is asked.
    const GOColor& first = colors.GetStops()[0].color;
    const auto isSame = [&](const GOGradientStop& stop) { return std::ranges::equal(stop.color.View(), first.View()); };
    return std::ranges::all_of(colors.GetStops(), isSame) ? first : GOColor();
  }
  constexpr int kSide = 20;
  constexpr double kAlike = 0.01;
  const GMatrix toGradient = place.GetInverse();
  GTable<double> color, first;
  // Looks at the centers of 20 by 20 cells, the first of them 2.5% into the box each way. All are
  // compared with the first color found rather than with the one before, so a slow drift doesn't
  // pass as one color.
  for (int i = 0; i < kSide * kSide; ++i) {
    const GPoint point{box.x0 + box.GetWidth() * (i % kSide + 0.5) / kSide,
                       box.y0 + box.GetHeight() * (i / kSide + 0.5) / kSide};
    if (!isShown(point) || !shading->GetColorAt(GPoint(point).Transform(toGradient), color, false)) continue;
    if (first.IsEmpty()) first = color;
    const auto isAlike = [](double a, double b) { return std::fabs(a - b) <= kAlike; };
    if (!std::ranges::equal(color, first, isAlike)) return {};
  }
  return first.IsEmpty() ? GOColor() : GOColor(shading->GetColorSpace(), first);
}

GPoint GOVPlacedGradient::MeasureLines() const {
  constexpr double kUpright = 1e-3;
  const auto* const axial = dynamic_cast<const GOShadingImpType2*>(shading->GetImplementation());
  const double line = axial ? FindNarrowestLine(*shading) : 0;
  if (line == 0) return {};
  GPoint start, end;
  axial->GetCoords(start, end);
  // Lines run along this direction, which has to be transformed on its own, as a skewing matrix
  // doesn't keep it at right angles to the axis. For an unskewed axis from (0, 0) to (100, 0) and
  // a share of 0.1, it is upright and the result is {10, 0}: 10 wide, with no height to measure.
  GPoint beside{start.x - (end.y - start.y), start.y + (end.x - start.x)};  // in the same color
  for (GPoint* const point : {&start, &end, &beside}) point->Transform(place);
  const double x = std::fabs(beside.x - start.x), y = std::fabs(beside.y - start.y);
  return {y < kUpright * x ? 0 : line * std::fabs(end.x - start.x),
          x < kUpright * y ? 0 : line * std::fabs(end.y - start.y)};
}

bool GOVPlacedGradient::FadesOut(const GMatrix& toPage) const {
  constexpr double kRim = 3;
  const GOShadingImp* const imp = shading->GetImplementation();
  GPoint start, end;
  if (const auto* const axial = dynamic_cast<const GOShadingImpType2*>(imp)) {
    axial->GetCoords(start, end);
  } else if (const auto* const radial = dynamic_cast<const GOShadingImpType3*>(imp)) {
    double startRadius, endRadius;
    radial->GetCoords(start, startRadius, end, endRadius);
    // For circles around one center, the distance of the points becomes the difference of the
    // radii: 10 and 40 give 30.
    end.x += endRadius - startRadius;
  } else {
    return false;
  }
  for (GPoint* const point : {&start, &end}) point->Transform(place).Transform(toPage);
  const double length = std::hypot(end.x - start.x, end.y - start.y);

  const GTable<double> domain = imp->GetDomain();
  const GOShadingGradient gradient(*shading);
  const GTable<GOGradientStop>& stops = gradient.GetStops();
  const auto opacityOf = [](const GOGradientStop& stop) { return std::ranges::max(stop.color.View()); };
  double most = 0, faded = 0;
  for (const GOGradientStop& stop : stops) most = std::max(most, opacityOf(stop));
  for (std::int32_t i = 1; i < stops.GetCount(); ++i) {
    const auto [least, greatest] = std::minmax({opacityOf(stops[i - 1]), opacityOf(stops[i])});
    // Counts the part of the step between 10% and 50% of the greatest opacity. From 0 to 1 over
    // the whole domain that is 0.4 of the way, so a length of 10 gives 4, which is above kRim, and
    // a length of 5 gives 2, which isn't. A positive value also means that greatest is above
    // least, so the division below can't be by zero.
    const double between = std::min(greatest, 0.5 * most) - std::max(least, 0.1 * most);
    if (between <= 0) continue;
    faded += (stops[i].location - stops[i - 1].location) / (domain[1] - domain[0]) * between / (greatest - least);
  }
  return faded * length > kRim;
}
