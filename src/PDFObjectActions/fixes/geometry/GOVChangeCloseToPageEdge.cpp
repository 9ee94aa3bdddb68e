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

// A border may lack sides, where its hole ends with it: one that moved there would appear.
GRect KeepOpenSides(const GRect& frame, GRect extended, const GRect& hole) {
  if (!GOVBoxTests::HasArea(hole)) return extended;
  constexpr double kNoLine = GOVBoxTests::kTouch;
  if (hole.x0 - frame.x0 <= kNoLine) extended.x0 = frame.x0;
  if (hole.y0 - frame.y0 <= kNoLine) extended.y0 = frame.y0;
  if (frame.x1 - hole.x1 <= kNoLine) extended.x1 = frame.x1;
  if (frame.y1 - hole.y1 <= kNoLine) extended.y1 = frame.y1;
  return extended;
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

void GOVChangeCloseToPageEdge::BeginPage(GOPage& page) {
  selector_.GetPageZones(page, inner_, outer_);
  stripes_->BeginPage(selector_, inner_);
}

// Sides that end between the two zones go to the outer one, where nothing but paper shows in the gap to the trim edge.
// Browsers and Word draw lines as thin boxes, and barcodes consist of them: one that is no thicker than its gap would
// become a bar. An annotation shows nothing beyond its own box.
GRect GOVChangeCloseToPageEdge::Extend(const GRect& box) {
  if (GOContextStack::GetCurrentAnnotation()) return box;
  const GRect& trim = selector_.GetTrim();
  const GRect enough = GOVBoxTests::WithoutEdge(outer_);
  // Sides that were extended before say nothing about the others.
  const GRect onPage = box.Intersect(trim);
  const double thickness = std::min(onPage.GetWidth(), onPage.GetHeight());
  const auto isBare = [&](double gap, GOVEdgeStripes::Side side) {
    return gap <= GOVEdgeStripes::kNoBorder ||
           (gap < thickness - GOVBoxTests::kEdgeRounding && !stripes_->IsBeside(onPage, side));
  };
  // The box may be thick enough then for its other sides, too. One direction after the other, since what shows in a
  // corner lies beside a side that was moved there.
  const bool right = inner_.x1 <= box.x1 && box.x1 < enough.x1 && isBare(trim.x1 - box.x1, GOVEdgeStripes::kRight);
  const bool left = enough.x0 < box.x0 && box.x0 <= inner_.x0 && isBare(box.x0 - trim.x0, GOVEdgeStripes::kLeft);
  if (right || left) return Extend({left ? outer_.x0 : box.x0, box.y0, right ? outer_.x1 : box.x1, box.y1});
  const bool top = inner_.y1 <= box.y1 && box.y1 < enough.y1 && isBare(trim.y1 - box.y1, GOVEdgeStripes::kTop);
  const bool bottom = enough.y0 < box.y0 && box.y0 <= inner_.y0 && isBare(box.y0 - trim.y0, GOVEdgeStripes::kBottom);
  if (top || bottom) return Extend({box.x0, bottom ? outer_.y0 : box.y0, box.x1, top ? outer_.y1 : box.y1});
  return box;
}

std::optional<GRect> GOVChangeCloseToPageEdge::ExtendBox(const GOForm& form, const GMatrix& toPage) {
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
  if (!extended || !stripes_->ShallOpen(form, form.GetBBox().Transform(toPage), GRect(*extended).Transform(toPage)))
    return result;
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
  if (!mask || stripes_->HasMaskOfOthers(element)) return kUnchanged;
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
    const GRect painted = subPath.GetBoundingBox(kGODisplaySpace);
    const GRect wanted = KeepOpenSides(painted, Extend(painted), GOVFindHoleOfFrame(path, i));
    // A frame that reaches into the bleed would lose its side if its hole moved.
    if (GRect::IsEqual(wanted, painted) || GOVIsHoleOfFrame(path, i)) continue;
    if (path.GetPaint()) {
      if (result == kUnchanged && GOVIsWhiteGround(static_cast<GOPath&>(path))) return kUnchanged;
      const GOColor& fill = static_cast<GOPath&>(path).GetFillColor();
      if (WouldBeginAnew(fill, painted, wanted) || WouldStayEmpty(fill, wanted)) continue;
    } else if (!stripes_->ShallOpen(static_cast<GOClipPath&>(path), painted, wanted)) {
      return kUnchanged;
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
