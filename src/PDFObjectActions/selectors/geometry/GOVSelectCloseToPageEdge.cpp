/*
 * Finds what ends near the trimmed edge of a page, neither far enough inside nor far enough out in
 * the bleed. SelectBeginPage must come first: it sets trim_, inner_, within which content keeps
 * its distance, and outer_, which content that runs off the page must reach. The tests first
 * compare boxes in IsInEdgeZone, then IsCloseToAnEdge asks side by side whether the painted shape
 * touches the strip inside the trim without reaching the outer line. Paths can be tested by
 * sub-path, and forms are tested as filled rectangles.
 */
#include "PDFObjectActions/selectors/geometry/GOVSelectCloseToPageEdge.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectActions/selectors/geometry/GOVSelectHitElement.h"
#include "PDFObjectActions/selectors/pages/GOVSelectPages.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVFigureCorners.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/pages/GOVPageGround.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {
namespace PageEdge {

constexpr double kReach = 1;  // so near to a strip an object touches it

// Programs round: what ends at a guide is not closer to the edge than that, and what ends at the edge may lie inside.
GOVPageEdgeZones::Margins CloserThan(GOVPageEdgeZones::Margins margins) {
  // A negative margin stays as it is, while one of 0.5 is raised to kReach, which is 1.
  for (double* side : {&margins.left, &margins.right, &margins.top, &margins.bottom})
    if (*side >= 0) *side = std::max(*side - GOVBoxTests::kEdgeRounding, kReach);
  return margins;
}

// Outwards, or inwards for a sign of -1.
GRect Offset(const GRect& box, GOVPageEdgeZones::Margins by, double sign, const GOPage& page) {
  // The margins are meant for odd pages: with mirroring, 10 on the left and 5 on the right become
  // 5 and 10 on page 2.
  if (by.mirror && GOVSelectPages::GetPageNumber(page) % 2 == 0) std::swap(by.left, by.right);
  return {box.x0 - sign * by.left, box.y0 - sign * by.bottom, box.x1 + sign * by.right, box.y1 + sign * by.top};
}

// Gives a box without width or height, as when two margins meet in the middle, a size of 1 around
// the same centre, so that the box tests have an area to work with.
void WidenDegenerateRect(GRect& rect) {
  if (rect.IsUnbounded()) return;
  if (rect.GetHeight() == 0) rect.y0 -= 0.5, rect.y1 += 0.5;
  if (rect.GetWidth() == 0) rect.x0 -= 0.5, rect.x1 += 0.5;
}

bool TouchesStrip(GOElement& element, const GRect& strip) {
  // The outer limits come in as lines without width, and only this growth gives them an area: a
  // line at x = 600 is tested as 599 to 601.
  GOVSelectHitElement hit(GOVBoxTests::Grow(strip, kReach), true, false, false);
  hit.SetClipHandling(GOVSelectHitElement::kAlwaysClip);
  return hit.SelectElement(element);
}

// With four components the last alone decides; with another number all must be 0. An empty table
// counts as black, which FindMask relies on for alpha masks.
bool IsBlack(const GTable<double>& color) {
  constexpr std::int32_t kInks = 4;
  if (color.GetCount() == kInks) return color[kInks - 1] == 1;
  return std::all_of(color.begin(), color.end(), [](double part) { return part == 0; });
}

// The clip of each form around the content is tested in the space of that form's parent, so the
// box is mapped there first. One clip that misses the box is enough to hide it. An unbounded box
// cannot be placed and counts as not hidden.
bool IsHiddenByFormClip(const GRect& displayed) {
  if (displayed.IsUnbounded()) return false;
  for (const GOForm* form : GOContextStack::GetForms()) {
    if (!form->GetClipping() || !form->GetParent()) continue;
    GQuad quad;
    GQuad::FromRect(quad, displayed);
    GOContextStack::MapQuadToContent(quad.Transform(GOContextStack::GetBaseMatrix().GetInverse()), *form->GetParent());
    if (!form->GetClipping()->IntersectsRegion(quad, true)) return true;
  }
  return false;
}

bool CanShow(const GRect& displayed) {
  return GOContextStack::GetSpecialContentDepth() == 0 && !IsHiddenByFormClip(displayed);
}

// Without sub-paths.
std::unique_ptr<GOPath> PaintedLike(const GOPath& path) {
  GOGraphicsState state;
  path.ExportGraphicsState(state);
  auto copy = std::make_unique<GOPath>(state);
  copy->SetClipping(path.GetClipping());
  return copy;
}

// Measures what of a form somebody sees: pictures without their transparent rims when these parts are given.
class SeenBox final : public GOVGetClippedBoundingBox {
 public:
  explicit SeenBox(GOVSeenParts* parts) : GOVGetClippedBoundingBox(false, kNoLimit), parts_(parts) {}
  void VisitElement(GOElement& element) override {
    if (!GOVIsUnseenText(element) && !GOVIsWhiteGround(element)) GOVGetClippedBoundingBox::VisitElement(element);
  }

 protected:
  GRect Measure(GOElement& element) override {
    if (!parts_) return GOVGetClippedBoundingBox::Measure(element);
    // An unbounded answer says nothing about the size, so the usual measure takes its place before
    // the masks cut it.
    const GRect seen = parts_->Find(element, {});
    return parts_->CutToMasks(element, seen.IsUnbounded() ? GOVGetClippedBoundingBox::Measure(element) : seen);
  }

 private:
  GOVSeenParts* parts_;
};

// Whether nobody sees where the area ends, since it lies on one of nearly the same color, or in its hole: LibreOffice
// paints gradients that way, ring by ring. But what ends with that ground or with the clip, between the guide and the
// bleed, ends on paper.
bool FadesIntoGround(const GOPath& path, const GRect& inner, const GRect& outer) {
  constexpr double kFaint = 0.02;
  const GOContent* const content = path.GetParent();
  // Only the object painted directly before the path can be its ground, so the first object of a
  // content has none.
  const std::int32_t index = content ? content->IndexOfObject(path) : -1;
  const auto* const ground = index > 0 ? dynamic_cast<const GOPath*>(&content->GetObjectAt(index - 1)) : nullptr;
  if (!ground || !ground->IsFilled() || ground->GetSubPathCount() == 0 || !path.IsFilled() || path.IsStroked())
    return false;
  // Where either lets something shine through, equal colour values do not mean an equal look.
  // Different clips would let one end where the other goes on.
  if (path.GetFillAlpha() != 1 || ground->GetFillAlpha() != 1 || ground->GetSoftMask() ||
      GOVBlendsWithBackground(path) || GOVBlendsWithBackground(*ground) || ground->GetClipping() != path.GetClipping())
    return false;
  const GOColor &color = path.GetFillColor(), &beneath = ground->GetFillColor();
  // Components of 0.50 and 0.51 are near, 0.50 and 0.53 are not. They can be compared only within
  // one color space, and a color without components is refused.
  const auto isNear = [](double a, double b) { return std::abs(a - b) < kFaint; };
  if (color.GetColorSpace() != beneath.GetColorSpace() || color.View().empty() ||
      !std::ranges::equal(color.View(), beneath.View(), isNear))
    return false;
  const GRect box = path.GetRoughBox(kGOContentSpace);
  const std::int32_t last = ground->GetSubPathCount() - 1;
  // Only the last sub-path is compared. If it is the only one, it is the ground's outline and must
  // hold the path; if there are more, it is taken for the hole, which the path must fill.
  const GRect figure = ground->GetSubPathAt(last).GetBoundingBox(kGOContentSpace);
  if (last == 0) {
    // Another shape, such as a wave, leaves paper in its box.
    const std::vector<GPoint> corners = GOVGetCorners(*ground);
    if (corners.empty() || !GOVHasUprightSides(corners, ground->GetMatrix()) || !GOVBoxTests::IsInside(box, figure))
      return false;
  } else if (!GOVBoxTests::AreEqual(box, figure, GOVBoxTests::kTouch)) {
    return false;
  }
  GRect seen = path.GetRoughBox(kGODisplaySpace), around = ground->GetRoughBox(kGODisplaySpace);
  if (path.GetClipping())
    for (GRect* part : {&seen, &around}) *part = part->Intersect(path.GetClipping()->GetBounds(kGODisplaySpace));
  // What is seen of the path, up to 1 inside the outer line, must lie in the box around the ground
  // and inner_. A part that sticks out ends on paper, and the path stays selected.
  return GOVBoxTests::IsInside(seen.Intersect(GOVBoxTests::Grow(outer, -kReach)), around.AddRect(inner),
                               -GOVBoxTests::kTouch);
}

}  // namespace PageEdge
}  // namespace

GOVSelectCloseToPageEdge::GOVSelectCloseToPageEdge(const GOVPageEdgeZones& zones)
    : GOVClass({.id = 4503,
                .name = kName,
                .description = kDescription,
                .certify = GOVCertify::kGeometry | GOVCertify::kPageBoxes,
                .barrier = GOVBarrier::kShares}),
      zones_(zones) {
  Ready();
}

void GOVSelectCloseToPageEdge::Fields(GOVFields& f) {
  f("CloseToTrim_ValueLeft", 1, zones_.close.left);
  f("CloseToTrim_ValueRight", 2, zones_.close.right);
  f("CloseToTrim_ValueTop", 3, zones_.close.top);
  f("CloseToTrim_ValueBottom", 4, zones_.close.bottom);
  f("CloseToTrim_MirrorMargin", 5, zones_.close.mirror);
  f("ExtendBeyondTrim_ValueLeft", 6, zones_.beyond.left);
  f("ExtendBeyondTrim_ValueRight", 7, zones_.beyond.right);
  f("ExtendBeyondTrim_ValueTop", 8, zones_.beyond.top);
  f("ExtendBeyondTrim_ValueBottom", 9, zones_.beyond.bottom);
  f("ExtendBeyondTrim_MirrorMargin", 10, zones_.beyond.mirror);
  f("ExtendBeyondTrimChoice", 11, zones_.measuredFrom);
  f("DubiousCheck", 12, zones_.bySubPath);
}

bool GOVSelectCloseToPageEdge::SelectBeginPage(GOPage& page) {
  trim_ = GOVGetShownBox(page, GOPage::kTrimBox, true, GOPage::kDisplaySpace);
  inner_ = PageEdge::Offset(trim_, PageEdge::CloserThan(zones_.close), -1, page);
  // Measured from the trim box, the outer line lies outside it by the margins; measured from the
  // bleed box, it lies inside that one by them.
  if (zones_.measuredFrom == GOPage::kTrimBox) {
    outer_ = PageEdge::Offset(trim_, zones_.beyond, 1, page);
  } else {
    outer_ =
        PageEdge::Offset(GOVGetShownBox(page, GOPage::kBleedBox, true, GOPage::kDisplaySpace), zones_.beyond, -1, page);
    // Keeps a small bleed box or large margins from drawing the outer line into the trimmed page.
    if (!trim_.IsEmpty()) outer_.AddRect(trim_);
  }
  // Widened last, since the other two boxes are derived from the exact trim box.
  for (GRect* rect : {&trim_, &inner_, &outer_}) PageEdge::WidenDegenerateRect(*rect);
  return false;
}

void GOVSelectCloseToPageEdge::GetPageZones(GOPage& page, GRect& inner, GRect& outer) {
  // This replaces the boxes of the current page, so later tests on this selector go by the page
  // given here.
  SelectBeginPage(page);
  inner = inner_;
  outer = outer_;
}

// A quick test that must hold but does not suffice: the box leaves inner_ and still meets the
// trimmed page. With a trim of 0 to 600 and inner_ of 10 to 590 each way, a box of 20 to 580 is
// out, and one of 5 to 580 needs a closer look.
bool GOVSelectCloseToPageEdge::IsInEdgeZone(const GRect& box) const {
  return !GOVBoxTests::IsInside(box, GOVBoxTests::WithoutEdge(inner_)) &&
         GOVBoxTests::Meet(box, GOVBoxTests::WithoutEdge(outer_)) &&
         GOVBoxTests::Meet(box, GOVBoxTests::WithoutEdge(trim_));
}

// Gives the mask's form only where its box limits what the mask lets through. Null stands both for
// no mask and for one that cannot be judged by a box.
GOForm* GOVSelectCloseToPageEdge::FindMask(const GOElement& element) {
  const GSharedObject<GOSoftMaskDict> mask = element.GetSoftMask();
  if (!mask) return nullptr;
  const GSharedObject<GOFunction> transfer = mask->GetTransferFunction();
  // Another transfer function could turn the black around the form into something that shows.
  if (transfer && transfer->GetKind() != GOFunction::kIdentity) return nullptr;
  const GTable<double> backdrop = mask->IsAlpha() ? GTable<double>() : mask->GetBackdropColor();
  // Around the form the backdrop counts, so it must be black for nothing to show there.
  if (!PageEdge::IsBlack(backdrop)) return nullptr;
  GOContent& content = *mask->ReadContent();
  return content.GetObjectCount() == 1 ? dynamic_cast<GOForm*>(&content.GetObjectAt(0)) : nullptr;
}

GRect GOVSelectCloseToPageEdge::GetMaskedArea(const GOElement& element) {
  const GOForm* const mask = FindMask(element);
  if (!mask) return GOVBounds::kEverywhere;
  // The box goes from the form's space through its placement to the content where the mask was
  // set, and from there to the display.
  const GMatrix toContent = mask->GetPlacementMatrix().Then(element.GetSoftMaskMatrix());
  return mask->GetBBox().Transform(toContent.Then(GOContextStack::GetDisplayMatrix()));
}

bool GOVSelectCloseToPageEdge::IsCutByMask(GOElement& element) {
  // True if the element is close to an edge with its mask but not when the mask's box is ignored,
  // so that it is the mask that ends there.
  return FindMask(element) && SelectElement(element) && !IsCloseToAnEdge(element, GOVBounds::kEverywhere);
}

bool GOVSelectCloseToPageEdge::IsCloseToAnEdge(GOElement& element, const GRect& shown) {
  // The mask's area counts for strips and limits alike: a picture that reaches the bleed still
  // stops short if its mask ends before it.
  const auto touches = [&](const GRect& strip) {
    return GOVBoxTests::Meet(GOVBoxTests::Grow(strip, PageEdge::kReach), shown) &&
           PageEdge::TouchesStrip(element, strip);
  };
  // Where only the transparent rim of a picture ends, nothing does.
  const auto isSeenIn = [&](const GRect& strip) {
    const GRect seen = seenParts_->Find(element, GOContextStack::GetDisplayMatrix());
    return !seen.IsEmpty() && GOVBoxTests::Meet(GOVBoxTests::Grow(strip, PageEdge::kReach), seen);
  };
  const auto stopsShort = [&](const GRect& strip, const GRect& limit) {
    return touches(strip) && !touches(limit) && isSeenIn(strip);
  };
  const auto [left, bottom, right, top] = trim_;
  const GRect inner = GOVBoxTests::Grow(inner_, PageEdge::kReach);
  // With a trim from 0, inner_ from 10 and outer_ from -8, the left strip is 0 to 9 and is tested
  // as -1 to 10. A picture from 4 on touches it but not the line at -8, so it stops short; one
  // from -8 on touches both and passes. The max keeps the strip from turning inside out where
  // inner_ lies beyond the trim.
  return stopsShort({left, bottom, std::max(left, inner.x0), top}, {outer_.x0, bottom, outer_.x0, top}) ||
         stopsShort({std::min(right, inner.x1), bottom, right, top}, {outer_.x1, bottom, outer_.x1, top}) ||
         stopsShort({left, std::min(top, inner.y1), right, top}, {left, outer_.y1, right, outer_.y1}) ||
         stopsShort({left, bottom, right, std::max(bottom, inner.y0)}, {left, outer_.y0, right, outer_.y0});
}

// Masks may show less than their box lets through. Browsers fill words with a gradient that way, and paint it as wide
// as the page.
bool GOVSelectCloseToPageEdge::IsSeenCloseToAnEdge(GOElement& element, const GRect& box) {
  const GMatrix& toPage = GOContextStack::GetDisplayMatrix();
  const GRect inContent = GRect(box).Transform(toPage.GetInverse());
  GRect seen = seenParts_->CutToMasks(element, inContent);
  // If the masks leave the box whole, only the box of the mask's form can still limit what shows.
  // Otherwise the part they leave must itself be in the edge zone, and it narrows the area for the
  // closer test.
  if (GRect::IsEqual(seen, inContent)) return IsCloseToAnEdge(element, GetMaskedArea(element));
  return !seen.IsEmpty() && IsInEdgeZone(seen.Transform(toPage)) &&
         IsCloseToAnEdge(element, GOVBounds::Cut(GetMaskedArea(element), seen));
}

bool GOVSelectCloseToPageEdge::SelectElement(GOElement& element) {
  const GRect box = element.GetRoughBox(kGODisplaySpace);
  return IsInEdgeZone(box) && PageEdge::CanShow(box) && IsSeenCloseToAnEdge(element, box) &&
         !GOVIsUnseenText(element) && !GOVIsWhiteGround(element);
}

// A gap of a dash must not decide.
bool GOVSelectCloseToPageEdge::IsCloseAsSolid(GOPath& copy) {
  // Changes the path it is given, so the callers pass copies that they own.
  if (copy.IsStroked()) copy.SetDash({}, 0);
  // Bounds measured with the dash or before the sub-paths were added would be out of date.
  copy.DropCachedBounds();
  const GRect box = copy.GetBoundingBox(kGODisplaySpace);
  return IsInEdgeZone(box) && PageEdge::CanShow(box) && IsSeenCloseToAnEdge(copy, box);
}

bool GOVSelectCloseToPageEdge::SelectPath(GOPath& path) {
  const bool isDashed = path.IsStroked() && path.GetDashArray().GetCount() > 0;
  // A solid path that need not be split is tested as it stands, without a copy.
  if (!isDashed && (!zones_.bySubPath || path.GetSubPathCount() == 1))
    return SelectElement(path) && !PageEdge::FadesIntoGround(path, inner_, outer_);
  // Tested by sub-path, the first close one decides and the copy stays empty. Otherwise the copy
  // takes in all sub-paths and is tested once as a solid line. A dashed path needs no test against
  // its ground there, since FadesIntoGround refuses stroked paths.
  const std::unique_ptr<GOPath> whole = PageEdge::PaintedLike(path);
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) {
    if (!zones_.bySubPath) {
      whole->AppendSubPath(std::make_unique<GOSubPath>(path.GetSubPathAt(i).GetSegmentData()));
    } else if (TestSubPath(path.GetSubPathAt(i))) {
      return !GOVIsWhiteGround(path);
    }
  }
  // By sub-path, getting here means that none was close.
  return !zones_.bySubPath && IsCloseAsSolid(*whole);
}

bool GOVSelectCloseToPageEdge::TestSubPath(const GOSubPath& subPath) {
  const GOPathBase* owner = subPath.GetOwner();
  // Without an owner there is no matrix to place the sub-path with, so it does not count as close.
  if (!owner) return false;
  std::unique_ptr<GOPath> alone;
  // Having a paint is what marks the owner as a GOPath, and the cast depends on it. For any other
  // owner a plain filled path with the owner's matrix stands in.
  if (owner->GetPaint()) {
    const auto& path = static_cast<const GOPath&>(*owner);
    if (PageEdge::FadesIntoGround(path, inner_, outer_)) return false;
    alone = PageEdge::PaintedLike(path);
  } else {
    alone = std::make_unique<GOPath>();
    alone->SetFillMode(kGONonzero);
    alone->SetMatrix(owner->GetMatrix());
  }
  alone->AppendSubPath(std::make_unique<GOSubPath>(subPath.GetSegmentData()));
  return IsCloseAsSolid(*alone);
}

// As a filled rectangle of its box, unless only empty room, hidden text, a white ground or a transparent rim in it is
// close: headers of letters have a box as wide as the page.
bool GOVSelectCloseToPageEdge::SelectBeginForm(GOForm& form) {
  const auto isClose = [&](const GRect& box) {
    if (box.IsEmpty() || box.IsUnbounded() || !IsInEdgeZone(box)) return false;
    GOPath filled;
    filled.SetFillMode(kGONonzero);
    // The box is in display space, so the inverse matrix makes the rectangle land on it again. The
    // clip and the mask of the form are passed on, so that they cut the rectangle as they cut the
    // form.
    filled.SetMatrix(GOContextStack::GetDisplayMatrix().GetInverse());
    filled.SetClipping(form.GetClipping());
    filled.SetSoftMask(form.GetSoftMask(), form.GetSoftMaskMatrix());
    filled.AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox(box);
    return PageEdge::CanShow(box) && IsCloseToAnEdge(filled, GetMaskedArea(filled));
  };
  // The form's own box is tried first, so its content is walked only if that box is close or
  // GOVMeasureEndlessGroup holds.
  if (!GOVMeasureEndlessGroup(form) && !isClose(form.GetBoundingBox(kGODisplaySpace))) return false;
  const auto isCloseAsSeen = [&](GOVSeenParts* parts) {
    PageEdge::SeenBox seen(parts);
    form.Accept(seen);
    const GRect& box = seen.GetBox();
    return !box.IsEmpty() && !box.IsUnbounded() && isClose(GRect(box).Transform(GOContextStack::GetBaseMatrix()));
  };
  // Both walks must find the form close. The first leaves out hidden text and white grounds; the
  // second also cuts transparent rims and masks, and runs only if the first succeeds. A form in
  // which nothing is seen gives an empty box and is not selected.
  return isCloseAsSeen(nullptr) && isCloseAsSeen(&*seenParts_);
}

const GOVRegistration<GOVSelectCloseToPageEdge> kRegisterSelectCloseToPageEdge;
