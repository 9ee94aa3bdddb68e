#include "PDFObjectActions/fixes/geometry/GOVChangeCloseToPageEdge.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVFigureCorners.h"
#include "PDFObjectActions/support/pages/GOVPageGround.h"
#include "PDFObjectActions/support/pages/GOVTransformPage.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

// The box of a form that is turned by another angle would let out what it crops.
bool KeepsRectangles(const GMatrix& m) {
  const auto isNothing = [](double part, double beside) { return std::abs(part) < 0.001 * std::abs(beside); };
  return (isNothing(m.b, m.a) && isNothing(m.c, m.d)) || (isNothing(m.a, m.b) && isNothing(m.d, m.c));
}

// Whether one cell of the pattern fills the box, as a picture that browsers write for a background, and another cell,
// with the other edge of that picture, would show in the extended one.
bool WouldBeginAnew(const GOColor& fill, GRect box, GRect extended) {
  const GOColorSpaceRef& space = fill.GetColorSpace();
  const auto* const pattern = space ? space->As<GOTilingColorSpace>() : nullptr;
  if (!pattern) return false;
  const GMatrix toPattern = pattern->GetMatrix().Then(GOContextStack::GetDisplayMatrix()).GetInverse();
  box.Transform(toPattern);
  extended.Transform(toPattern);
  const GRect cell = pattern->GetBBox();
  constexpr double kNoise = 0.005;  // of a cell
  const auto isFilled = [&](double from, double to, double step) { return to - from <= std::abs(step) * (1 + kNoise); };
  if (!isFilled(box.x0, box.x1, pattern->GetXStep()) || !isFilled(box.y0, box.y1, pattern->GetYStep())) return false;
  const auto leaves = [&](double from, double to, double newFrom, double newTo, double begin, double end, double step) {
    step = std::abs(step);
    const double shift = std::floor(((from + to) / 2 - begin) / step) * step, noise = step * kNoise;
    return (newFrom < from && newFrom < begin + shift - noise) || (newTo > to && newTo > end + shift + noise);
  };
  return leaves(box.x0, box.x1, extended.x0, extended.x1, cell.x0, cell.x1, pattern->GetXStep()) ||
         leaves(box.y0, box.y1, extended.y0, extended.y1, cell.y0, cell.y1, pattern->GetYStep());
}

// Whether the colours of the fill end before the extended box does, as in the conic gradients and stripes of browsers.
// These end at a whole pixel, and may be turned: a box around them would hold more.
bool WouldStayEmpty(const GOColor& fill, GRect extended) {
  const GOColorSpaceRef& space = fill.GetColorSpace();
  const auto* const pattern = space ? space->As<GOShadingColorSpace>() : nullptr;
  if (!pattern) return false;
  const GMatrix toPage = pattern->GetMatrix().Then(GOContextStack::GetDisplayMatrix());
  constexpr double kPixel = 0.75;
  extended = {extended.x0 + kPixel, extended.y0 + kPixel, extended.x1 - kPixel, extended.y1 - kPixel};
  const GMatrix toPattern = toPage.GetInverse();
  const GOShadingResource& shading = *pattern->GetShading();
  if (!GOVBoxTests::IsInside(GRect(extended).Transform(toPattern), shading.GetBBox())) return true;
  // Scribus gives all meshes the same wide box.
  const auto isPainted = [&](double x, double y) {
    GTable<double> color;
    return shading.GetColorAt(GPoint{x, y}.Transform(toPattern), color, false);
  };
  return shading.GetShadingType() >= GOShadingType::kFreeFormMesh &&
         !(isPainted(extended.x0, extended.y0) && isPainted(extended.x1, extended.y0) &&
           isPainted(extended.x0, extended.y1) && isPainted(extended.x1, extended.y1));
}

// Whether all that the mask draws goes on in the box, as a gradient without end does. A picture ends somewhere.
bool GoesOnIn(const GRect& box, GOForm& mask) {
  const GOContent& content = *mask.ReadContent();
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    const auto* const element = dynamic_cast<const GOElement*>(&content.GetObjectAt(i));
    if (!element || !(element->IsKind(GOObjectKind::kPath) || element->IsKind(GOObjectKind::kShading))) return false;
    const auto reaches = [&](const GRect& bounds) { return GOVBoxTests::IsInside(box, bounds); };
    const GSharedObject<GOClippingObject>& clip = element->GetClipping();
    if (!reaches(element->GetBoundingBox(kGOContentSpace)) || (clip && !reaches(clip->GetBounds(kGOContentSpace))))
      return false;
  }
  return true;
}

// On the page, without its stroke; empty when it is no upright rectangle.
GRect GetFigureBox(const GOPath& path, std::int32_t index) {
  const std::vector<GPoint> corners = GOVGetCorners(path.GetSubPathAt(index).GetSegmentData());
  if (corners.size() != 4 || !GOVHasUprightSides(corners)) return {};
  const GRect box = GRect{corners[0].x, corners[0].y, corners[2].x, corners[2].y}.Normalize();
  return GRect(box).Transform(path.GetMatrix().Then(GOContextStack::GetDisplayMatrix()));
}

// A frame is a line, or a box with its hole.
bool EndsBeneathFrame(const GRect& box, const GOPath& path) {
  const bool isLine = path.IsStroked() && !path.IsFilled();
  if (path.GetSubPathCount() != (isLine ? 1 : 2)) return false;
  GRect inner = GetFigureBox(path, 0), outer = isLine ? path.GetBoundingBox(kGODisplaySpace) : GetFigureBox(path, 1);
  if (GOVBoxTests::IsInside(outer, inner)) std::swap(inner, outer);
  return GOVBoxTests::HasArea(inner) && GOVBoxTests::IsAround(box, inner) && GOVBoxTests::IsAround(outer, box);
}

// Most programs draw the frame of a box after it, and the rules of a table after its cells. These stay, and the box
// would come out beneath them. So it counts as a frame without thickness where they cover its sides: this is its hole.
GRect GetHoleBetweenLines(const GRect& box) {
  constexpr std::int32_t kMostObjects = 1000;  // the steps of a gradient may come between them
  constexpr double kThickest = 6, kNear = GOVBoxTests::kBoxRounding;
  GRect hole{box.x1, box.y1, box.x0, box.y0};
  const GOContent* const content = GOContextStack::GetCurrentContent();
  const std::int32_t first = content ? content->GetCurrentIndex() + 1 : 0;
  for (std::int32_t i = first; content && i < std::min(content->GetObjectCount(), first + kMostObjects); ++i) {
    const auto* const path = dynamic_cast<const GOPath*>(&content->GetObjectAt(i));
    if (!path) continue;
    if (EndsBeneathFrame(box, *path)) return box;
    const GRect line = path->GetBoundingBox(kGODisplaySpace);
    const auto covers = [](double from, double to, double begin, double end) {
      return from <= begin + kNear && to >= end - kNear;
    };
    if (line.GetWidth() < kThickest && covers(line.y0, line.y1, box.y0, box.y1)) {
      if (covers(line.x0, line.x1, box.x0, box.x0)) hole.x0 = box.x0;
      if (covers(line.x0, line.x1, box.x1, box.x1)) hole.x1 = box.x1;
    }
    if (line.GetHeight() < kThickest && covers(line.x0, line.x1, box.x0, box.x1)) {
      if (covers(line.y0, line.y1, box.y0, box.y0)) hole.y0 = box.y0;
      if (covers(line.y0, line.y1, box.y1, box.y1)) hole.y1 = box.y1;
    }
  }
  return hole;
}

}  // namespace

GOVChangeCloseToPageEdge::GOVChangeCloseToPageEdge(const GOVPageEdgeZones& zones)
    : GOVClass({.id = 4505,
                .name = kName,
                .description = kDescription,
                .finding = kFinding,
                .certify = GOVCertify::kGeometry,
                .kinds = GOVKinds::kAllContents | GOVKinds::kClippingObject}),
      selector_(zones) {
  Ready();
}

GRect GOVChangeCloseToPageEdge::Extend(const GRect& box) const { return Extend(box, {box.x1, box.y1, box.x0, box.y0}); }

// Sides that end between the two zones go to the outer one. But browsers and Word draw lines as thin boxes, and
// barcodes consist of them: one that is thinner than its gap to the trim edge would become a bar. So would the side of
// a frame, between the box and its hole.
GRect GOVChangeCloseToPageEdge::Extend(const GRect& box, const GRect& hole) const {
  const GRect& trim = selector_.GetTrim();
  const double thickness = std::min(box.GetWidth(), box.GetHeight());
  const auto isNear = [&](double gap, double side) {
    return gap <= std::max(std::min(thickness, side), GOVBoxTests::kBoxRounding);
  };
  const bool right = inner_.x1 <= box.x1 && box.x1 < outer_.x1 && isNear(trim.x1 - box.x1, box.x1 - hole.x1);
  const bool left = outer_.x0 < box.x0 && box.x0 <= inner_.x0 && isNear(box.x0 - trim.x0, hole.x0 - box.x0);
  const bool top = inner_.y1 <= box.y1 && box.y1 < outer_.y1 && isNear(trim.y1 - box.y1, box.y1 - hole.y1);
  const bool bottom = outer_.y0 < box.y0 && box.y0 <= inner_.y0 && isNear(box.y0 - trim.y0, hole.y0 - box.y0);
  return {left ? outer_.x0 : box.x0, bottom ? outer_.y0 : box.y0, right ? outer_.x1 : box.x1, top ? outer_.y1 : box.y1};
}

// Frames may be drawn as a box with its hole, which stays: a frame that reaches into the bleed would lose its side.
GRect GOVChangeCloseToPageEdge::ExtendPart(const GOPathBase& path, std::int32_t index, const GRect& box) const {
  GRect extended = Extend(box);
  if (GRect::IsEqual(extended, box)) return box;
  for (const std::int32_t beside : {index - 1, index + 1}) {
    if (beside < 0 || beside >= path.GetSubPathCount()) continue;
    const GRect other = path.GetSubPathAt(beside).GetBoundingBox(kGODisplaySpace);
    const bool isHole = GOVBoxTests::IsInside(box, other), hasHole = GOVBoxTests::IsInside(other, box);
    if (!GOVBoxTests::HasArea(other) || isHole == hasHole) continue;
    if (isHole) return box;
    extended = extended.Intersect(Extend(box, other));
  }
  if (GRect::IsEqual(extended, Extend(box, box))) return extended;
  return extended.Intersect(Extend(box, GetHoleBetweenLines(box)));
}

std::optional<GRect> GOVChangeCloseToPageEdge::ExtendBox(const GOForm& form, const GMatrix& toPage) const {
  if (!GOVTransformPage::IsUsable(toPage) || !KeepsRectangles(toPage)) return {};
  const GRect box = form.GetBBox().Transform(toPage);
  GRect extended = Extend(box);
  if (GRect::IsEqual(extended, box)) return {};
  return extended.Transform(toPage.GetInverse());
}

GOVEdit::Result GOVChangeCloseToPageEdge::ChangeBeginForm(GOForm& form) {
  const GMatrix toPage = form.GetPlacementMatrix().Then(GOContextStack::GetDisplayMatrix());
  if (!GOVTransformPage::IsUsable(toPage) || !selector_.SelectBeginForm(form)) return kUnchanged;
  const Result result = ExtendMask(form);
  const std::optional<GRect> extended = ExtendBox(form, toPage);
  if (!extended) return result;
  form.SetBBox(*extended);
  return Changed();
}

GOVEdit::Result GOVChangeCloseToPageEdge::ChangeElement(GOElement& element) {
  const Result result = selector_.IsCutByMask(element) ? ExtendMask(element) : kUnchanged;
  if (tellsWhyNot_ && selector_.SelectElement(element)) Failure(kFailure);
  return result;
}

GOVEdit::Result GOVChangeCloseToPageEdge::ChangePath(GOPath& path) {
  const bool hasOneColor = !path.IsStroked() || path.GetFillColor().Equals(path.GetStrokeColor());
  const bool isJudgedAlone = selector_.GetZones().bySubPath || !GOVGetCorners(path).empty();
  Result result = path.IsFilled() && hasOneColor && isJudgedAlone ? ExtendRectangles(path) : kUnchanged;
  if (selector_.IsCutByMask(path) && ExtendMask(path) == kChanged) result = kChanged;
  if (tellsWhyNot_ && selector_.SelectPath(path)) Failure(kFailure);
  return result;
}

GOVEdit::Result GOVChangeCloseToPageEdge::ChangeClipPath(GOClipPath& path) { return ExtendRectangles(path); }

GOVEdit::Result GOVChangeCloseToPageEdge::ExtendMask(GOElement& element) {
  GOForm* const mask = GOVSelectCloseToPageEdge::FindMask(element);
  if (!mask) return kUnchanged;
  const GMatrix toContent = mask->GetPlacementMatrix().Then(element.GetSoftMaskMatrix());
  const std::optional<GRect> extended = ExtendBox(*mask, toContent.Then(GOContextStack::GetDisplayMatrix()));
  if (!extended || !GoesOnIn(*extended, *mask)) return kUnchanged;
  mask->SetBBox(*extended);
  element.MarkContentModified();
  return Changed();
}

GOVEdit::Result GOVChangeCloseToPageEdge::ExtendRectangles(GOPathBase& path) {
  const GMatrix toUser = path.GetMatrix().Then(GOContextStack::GetUserMatrix());
  const GMatrix toPage = path.GetMatrix().Then(GOContextStack::GetDisplayMatrix());
  if (GOContextStack::GetSpecialContentDepth() > 0 || !GOVTransformPage::IsUsable(toPage)) return kUnchanged;
  Result result = kUnchanged;
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) {
    GOSubPath& subPath = path.GetSubPathAt(i);
    const std::vector<GPoint> corners = GOVGetCorners(subPath.GetSegmentData());
    // A diamond that its matrix turns upright would become a larger one.
    const bool isUpright = GOVHasUprightSides(corners) && GOVHasUprightSides(corners, toUser);
    if (corners.size() != 4 || !isUpright || !selector_.TestSubPath(subPath)) continue;
    const GRect painted = subPath.GetBoundingBox(kGODisplaySpace), wanted = ExtendPart(path, i, painted);
    if (GRect::IsEqual(wanted, painted)) continue;
    if (path.GetPaint()) {
      if (result == kUnchanged && GOVIsWhiteGround(static_cast<GOPath&>(path))) return kUnchanged;
      const GOColor& fill = static_cast<GOPath&>(path).GetFillColor();
      if (WouldBeginAnew(fill, painted, wanted) || WouldStayEmpty(fill, wanted)) continue;
    }

    // The sides move as far as those of what is painted, which may be wider by a stroke.
    const GPoint &first = corners[0], &second = corners[1], &opposite = corners[2];
    GRect box = GRect{first.x, first.y, opposite.x, opposite.y}.Normalize().Transform(toPage);
    box = {box.x0 + wanted.x0 - painted.x0, box.y0 + wanted.y0 - painted.y0, box.x1 + wanted.x1 - painted.x1,
           box.y1 + wanted.y1 - painted.y1};
    box.Transform(toPage.GetInverse());
    // The sense of rotation decides which rectangles are holes.
    if (opposite.x < first.x) std::swap(box.x0, box.x1);
    const bool beginsUpright = std::abs(second.y - first.y) > std::abs(second.x - first.x);
    if ((opposite.y < first.y) != beginsUpright) std::swap(box.y0, box.y1);
    subPath.SetRect({box.x0, box.y0}, {box.x1 - box.x0, box.y1 - box.y0});
    const auto context = GOContextGuard::GOContextGuardElement(subPath);  // each is a finding of its own
    result = Changed();
  }
  return result;
}

const GOVRegistration<GOVChangeCloseToPageEdge> kRegisterChangeCloseToPageEdge;
