/*
 * Decides whether an element, sub-path, clip text or annotation lies to the region as the hit type
 * asks. The tests start from a displayed box, rounded and, for painted content, narrowed by
 * surrounding forms and clips as the clip handling demands. TestHit then compares it with the
 * region and asks the real shape only where the box leaves the answer open. Note records hits,
 * which end further testing when only the first is wanted. The region must be set before any test,
 * and before FindUses, which runs the same element test over the page.
 */
#include "PDFObjectActions/selectors/geometry/GOVSelectHitElement.h"

#include <algorithm>
#include <utility>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVDrawings.h"
#include "PDFObjectActions/support/bounds/GOVFormLimits.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "VisitorFrameworkLayer/base/GOVComparator.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

namespace {

// Region and boxes get the same rounding before they are compared, so that noise in computed
// coordinates does not decide a hit. Unbounded boxes have no sides to round.
GRect RoundedByRule(GRect box) {
  if (box.IsUnbounded()) return box;
  for (double* side : {&box.x0, &box.y0, &box.x1, &box.y1})
    *side = GOVRoundingRules::Round(GOVRoundingRules::kCoordinates, *side, GOVRoundingRules::Exact);
  return box;
}

// Takes off what the forms around an object hide of its box. Answers false, and leaves it, where they hide all of it.
bool LimitByForms(GRect& box, const GOContentObject& object) {
  GRect room = GOVFormLimits::GetRoom(object.GetParent());
  if (room.IsUnbounded()) return true;
  // Forms that leave no area hide everything; this is checked before the room is brought into
  // display coordinates, where the box already is.
  if (!GOVBoxTests::HasArea(room)) return false;
  room.Transform(GOContextStack::GetBaseMatrix());
  const GRect shown{std::max(box.x0, room.x0), std::max(box.y0, room.y0), std::min(box.x1, room.x1),
                    std::min(box.y1, room.y1)};
  // Only a real gap counts as hidden. A box that just touches the room keeps a part without width
  // or height.
  if (shown.x0 > shown.x1 || shown.y0 > shown.y1) return false;
  box = shown;
  return true;
}

// Hands the four kinds of painted elements to one callable, so that FindUses needs a single test
// for them.
template <class Visit>
class HostCollector final : public GOVCollector {
 public:
  explicit HostCollector(Visit visit)
      : GOVCollector(GOVKinds::kPageAndFormContents | GOVKinds::kAppearanceContent), visit_(std::move(visit)) {}
  void VisitPath(GOPath& path) override { visit_(path); }
  void VisitText(GOText& text) override { visit_(text); }
  void VisitImage(GOImage& image) override { visit_(image); }
  void VisitInlineImage(GOInlineImage& image) override { visit_(image); }

 private:
  Visit visit_;
};

}  // namespace

GOVSelectHitElement::GOVSelectHitElement()
    : GOVClass({.certify = GOVCertify::kGeometry | GOVCertify::kAnnotationBoxes, .barrier = GOVBarrier::kShares}) {}

GOVSelectHitElement::GOVSelectHitElement(const GRect& region, bool firstHitOnly, bool entirelyInside, bool annotations)
    : GOVSelectHitElement() {
  SetRegion(region);
  hitType_ = entirelyInside ? kInside : kInsideOrCrossing;
  firstHitOnly_ = firstHitOnly;
  annotations_ = annotations;
}

void GOVSelectHitElement::SetRegion(const GRect& region) {
  region_ = region;
  if (region.IsUnbounded()) return;
  // Both sides are measured on the region passed in, so a point grows in both directions: (100,
  // 200) becomes 99.5 to 100.5 by 199.5 to 200.5.
  if (region.GetHeight() == 0) region_.y0 -= 0.5, region_.y1 += 0.5;
  if (region.GetWidth() == 0) region_.x0 -= 0.5, region_.x1 += 0.5;
}

void GOVSelectHitElement::SetHitType(HitType type) {
  // A number outside the enum leaves the earlier type in force.
  if (type >= kInside && type <= kCovering) hitType_ = type;
}

bool GOVSelectHitElement::MayTestContent() const { return GOContextStack::GetSpecialContentDepth() == 0 && !IsSpent(); }

bool GOVSelectHitElement::Note(bool hit) {
  // A miss must not clear the mark, since IsSpent has to remember earlier hits.
  if (hit) *hitDone_ = true;
  return hit;
}

// `meets` tests the shape against the region, which it gets in the coordinates of the current content.
template <class Meets>
bool GOVSelectHitElement::TestHit(const std::optional<GRect>& box, HitType type, Meets meets) const {
  // Without a box nothing shows, and that matches no type, not even kOutside.
  if (!box) return false;
  const GRect region = RoundedByRule(region_);
  if (type == kCovering) return GOVBoxTests::EndsWithin(region, *box);
  const GRect core = GOVBoxTests::WithoutEdge(region);
  // With a region from 0 to 100, a box from 100 to 120 is apart, while one from 90 to 120 is not
  // and may need the shape test below.
  const bool apart = core.x1 <= box->x0 || box->x1 <= core.x0 || core.y1 <= box->y0 || box->y1 <= core.y0;
  // For these two types the box alone decides, and each is the exact opposite of the other.
  if (type == kInside || type == kNotInside)
    return (GOVBoxTests::EndsWithin(*box, region) && !apart) == (type == kInside);
  const bool contained = GOVBoxTests::IsInside(*box, region, GOVBoxTests::kTouch);
  bool hit = contained;
  if (!contained && !apart) {
    // The region is displayed but the shape is not, so the region goes back through the inverse
    // matrix. It travels as a quad because rotated content would tilt a rectangle.
    GQuad quad;
    GQuad::FromRect(quad, region);
    hit = meets(quad.Transform(GOContextStack::GetDisplayMatrix().GetInverse()));
  }
  // Only kInsideOrCrossing and kOutside get here, so a miss is what selects for kOutside.
  return hit == (type == kInsideOrCrossing);
}

// Answers whether the clip takes part in the test, and narrows the box to what the clip lets show.
bool GOVSelectHitElement::ClipToClipping(std::optional<GRect>& box, const GOClippingObject& clip) const {
  constexpr double kNoise = 0.000016;
  if (clipHandling_ == kIgnoreClip) return false;
  const GRect limit = RoundedByRule(clip.GetBounds(kGODisplaySpace));
  // The box is grown for this comparison only, so that one missing the clip by mere noise still
  // meets it.
  if (!GOVBoxTests::Meet(GOVBoxTests::Grow(*box, kNoise), limit)) {
    // Under kAlwaysClip the box is dropped and the answer is true, so TestHit then fails. Under
    // kClipUnlessHidden the box stays and the answer is false.
    if (clipHandling_ == kAlwaysClip) box.reset();
    return !box;
  }
  const GRect shown{std::max(box->x0, limit.x0), std::max(box->y0, limit.y0), std::min(box->x1, limit.x1),
                    std::min(box->y1, limit.y1)};
  box = GRect(shown).Normalize();  // sides that only touch may cross by the noise
  return true;
}

bool GOVSelectHitElement::SelectElement(GOElement& element) {
  if (MayTestContent()) return TestElement(element);
  // MayTestContent also fails once the first hit is found, so that has to be checked again here.
  if (!nested_ || IsSpent() || GOContextStack::GetSoftMaskDepth() > 0) return false;
  // Content of a pattern or glyph has no place of its own on the page; the element that uses it is
  // tested instead.
  GOContentObject* const host = GOContextStack::GetHostElement();
  if (!host || !host->IsKind(GOObjectKind::kElement) || !host->GetParent()) return false;
  const GMatrix toHost = GOContextStack::GetMatrixToContent(*host->GetParent(), false);
  // Has to live through the test below, which reads the current matrices and must see those of the
  // host's content.
  const GOContextGuard around = GOContextGuard::GOContextGuardMatrix(toHost.GetInverse());
  GOElement& user = static_cast<GOElement&>(*host);
  return TestElement(user) || Note(IsUsedByOthers(user));
}

void GOVSelectHitElement::FindUses(GOPage& page) {
  used_.Reset();
  // TestElement marks hits, but this advance pass must not use up the first hit of the real walk,
  // so the mark is put back at the end.
  const bool wasDone = *hitDone_;
  HostCollector collector([&](GOElement& element) {
    std::optional<bool> isHit;
    GOVForEachDrawing(element, [&](const GAObject& drawing) {
      // Tested once per element, and only if it has a drawing at all.
      if (!isHit) isHit = TestElement(element);
      if (*isHit) used_->insert(drawing);
    });
  });
  page.ProcessContent(collector);
  *hitDone_ = wasDone;
}

// If two elements share a pattern and only the second is hit, the walk may enter the pattern at
// the first. The set from FindUses still gives the hit.
bool GOVSelectHitElement::IsUsedByOthers(GOElement& host) const {
  bool isUsed = false;
  GOVForEachDrawing(host, [&](const GAObject& drawing) { isUsed |= used_->contains(drawing); });
  return isUsed;
}

bool GOVSelectHitElement::TestElement(GOElement& element) {
  GRect painted = GOVGetRoughBox(element, kGODisplaySpace);
  if (painted.IsEmpty()) return false;  // paths of one point paint nothing, and lie nowhere
  // An unbounded box is limited even when clips are ignored. Where the forms hide everything, the
  // box stays whole and only kAlwaysClip rejects the element.
  if ((clipHandling_ != kIgnoreClip || painted.IsUnbounded()) && !LimitByForms(painted, element) &&
      clipHandling_ == kAlwaysClip) {
    return false;
  }
  std::optional<GRect> box = RoundedByRule(painted);
  const auto paints = [&](const GQuad& quad) { return element.Intersects(quad); };
  const GOClippingObject* clip = element.GetClipping().Get();
  if (!clip) return Note(TestHit(box, hitType_, paints));

  const bool testClip = ClipToClipping(box, *clip);
  // What is painted may stick out of the region as long as the clip cuts it off, so the paint gets
  // the lenient type and the clip the strict one. For kInside, the paint must meet the region and
  // the clipped box must lie within it.
  const HitType lenient = hitType_ == kInside ? kInsideOrCrossing : hitType_ == kOutside ? kNotInside : hitType_;
  return Note(TestHit(box, lenient, paints) && (!testClip || TestHit(box, hitType_, [&](const GQuad& quad) {
                return clip->IntersectsRegion(quad, true);
              })));
}

bool GOVSelectHitElement::SelectSubPath(GOSubPath& path) {
  if (!MayTestContent()) return false;
  GRect outline = path.GetBoundingBox(kGODisplaySpace);
  const GOPathBase* owner = path.GetOwner();
  // The cast holds only for painted paths. Sub-paths of clip paths leave this null and are tested
  // by their outline without forms or clip.
  const GOPath* painted =
      owner && owner->GetTypeMask().Contains(GOObjectKind::kPath) ? static_cast<const GOPath*>(owner) : nullptr;
  if (painted && clipHandling_ != kIgnoreClip && !LimitByForms(outline, *painted) && clipHandling_ == kAlwaysClip) {
    return false;
  }
  std::optional<GRect> box = RoundedByRule(outline);
  // Only the box is narrowed here; the clip's own shape is not asked. A dropped box makes the test
  // below fail.
  if (painted && painted->GetClipping()) ClipToClipping(box, *painted->GetClipping());
  return Note(TestHit(box, hitType_, [&](const GQuad& quad) { return path.IntersectsQuadEx(quad, subPathWinding_); }));
}

bool GOVSelectHitElement::SelectClipText(GOClipText& text) {
  return MayTestContent() && Note(TestHit(RoundedByRule(text.GetBounds(kGODisplaySpace)), hitType_,
                                          [&](const GQuad& quad) { return text.IntersectsRegion(quad, false); }));
}

bool GOVSelectHitElement::SelectAnnotation(GOAnnotation& annotation) {
  // Annotations are not page content, so the content depth does not matter, only the first-hit
  // rule.
  if (!annotations_ || IsSpent() || !annotation.HasRect()) return false;
  const GRect rect = annotation.GetRect();
  const bool isUnseenField = annotation.GetKind() == GOAnnotation::kWidget && rect.x0 == rect.x1 && rect.y0 == rect.y1;
  if (isUnseenField) return false;  // invisible signatures have no size, and lie nowhere
  const GRect box = RoundedByRule(GRect(rect).Transform(GOContextStack::GetBaseMatrix()));
  // An annotation has no shape beyond its rectangle, so a box that overlaps the region's edge
  // counts as crossing.
  return Note(TestHit(box, hitType_, [](const GQuad&) { return true; }));
}
