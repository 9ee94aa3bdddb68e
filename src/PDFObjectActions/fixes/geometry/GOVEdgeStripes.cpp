/*
 * Records what shows along each side of the trim box and answers questions about it. BeginPage
 * just takes down the boxes and the selector; the first question then starts Read, which goes
 * through the page's elements once and keeps the result until the next BeginPage. SeeFromEdge
 * gives all four sides the same view, with x as the distance inwards from the edge, so that
 * storing and searching work alike for each. Read also collects the limits around elements that
 * the selector picks, and the soft masks that are used at more than one place.
 */
#include "PDFObjectActions/fixes/geometry/GOVEdgeStripes.h"

#include <algorithm>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectCloseToPageEdge.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/GOVFigureCorners.h"
#include "PDFObjectActions/support/bounds/GOVFormLimits.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/pages/GOVPageGround.h"
#include "PDFObjectActions/support/text/GOVIsBlankText.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "VisitorFrameworkLayer/base/GOVKinds.h"

namespace {

using Boxes = std::vector<GRect>;

GRect GetFigureBox(const GOPathBase& path, std::int32_t index) {
  return path.GetSubPathAt(index).GetBoundingBox(kGODisplaySpace);
}

// Positive when it runs against the clock.
double MeasureArea(const std::vector<GPoint>& corners) {
  // The last corner is joined to the first. For (0, 0), (2, 0), (2, 3), (0, 3) the sum is 12 and
  // the area 6; in the opposite order it is -6. Without corners it is 0.
  double sum = 0;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const GPoint &from = corners[i], &to = corners[(i + 1) % corners.size()];
    sum += from.x * to.y - to.x * from.y;
  }
  return sum / 2;
}

// Boxes that run the same way fill each other, unless they are counted.
bool AreFilledAlike(const GOPathBase& path, std::int32_t index, std::int32_t beside) {
  if (path.GetFillMode() != kGONonzero) return false;
  // The product is positive if both areas have the same sign. Both are measured in the path's own
  // coordinates, so a matrix that mirrors the path doesn't matter. A figure without area is like
  // no other.
  const double area = MeasureArea(GOVGetCorners(path.GetSubPathAt(index).GetSegmentData()));
  return area * MeasureArea(GOVGetCorners(path.GetSubPathAt(beside).GetSegmentData())) > 0;
}

// Of the figures before and after this one the one that is its hole, or whose hole it is.
GRect FindBesideInFrame(const GOPathBase& path, std::int32_t index, bool isHole) {
  // With isHole the result is the frame around this figure, without it the hole within this
  // figure, and an empty box if neither neighbour fits. Two equal boxes are inside each other both
  // ways and make no frame. If both neighbours fit, the one before wins.
  const GRect box = GetFigureBox(path, index);
  for (const std::int32_t beside : {index - 1, index + 1}) {
    if (beside < 0 || beside >= path.GetSubPathCount()) continue;
    const GRect other = GetFigureBox(path, beside);
    // The circle around the box of a radial gradient from LibreOffice leaves its corners out.
    const bool isBox = GOVGetCorners(path.GetSubPathAt(beside).GetSegmentData()).size() == 4;
    const bool isInside = GOVBoxTests::IsInside(box, other), isAround = GOVBoxTests::IsInside(other, box);
    // TikZ moves to a corner before and after it draws a box, and measuring keeps a little off the origin.
    const bool isDrawn = GOVBoxTests::HasArea(GOVBoxTests::WithoutEdge(other));
    if (isDrawn && isInside != isAround && isInside == isHole && (isBox || !isHole) &&
        !AreFilledAlike(path, index, beside))
      return other;
  }
  return {};
}

// Between the two edges of a rectangle that is drawn as a line.
GRect FindRoomInLine(const GRect& outer, const std::vector<GPoint>& corners, const GMatrix& toPage) {
  // The corners lie on the middle of the line, and the outer box reaches half a line width
  // further. Mirroring it at the middle gives the inner edge: with a middle from 10 to 110 and an
  // outer box from 8 to 112, the room goes from 12 to 108.
  if (corners.size() != 4) return {};
  const GRect middle = GRect{corners[0].x, corners[0].y, corners[2].x, corners[2].y}.Normalize().Transform(toPage);
  return {2 * middle.x0 - outer.x0, 2 * middle.y0 - outer.y0, 2 * middle.x1 - outer.x1, 2 * middle.y1 - outer.y1};
}

// A slanted one, such as those of a hatching, runs along no side, but may show anywhere in its box.
bool HasSlantedFiguresOnly(const GOPathBase& path) {
  // One figure with upright sides is enough to make the answer false; a path without figures
  // counts as slanted.
  const GMatrix toPage = path.GetMatrix().Then(GOContextStack::GetDisplayMatrix());
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i)
    if (GOVHasUprightSides(GOVGetCorners(path.GetSubPathAt(i).GetSegmentData()), toPage)) return false;
  return true;
}

// Each figure has one, but a frame has one for each side.
Boxes GetBoxes(const GOPathBase& path) {
  constexpr std::int32_t kMostFigures = 1000;  // one of more is a drawing
  if (path.GetSubPathCount() > kMostFigures) return {path.GetBounds(kGODisplaySpace)};
  const GOLineState* const paint = path.GetPaint();
  // A path that is filled as well isn't a line here: its room is then looked for among the
  // neighbouring figures.
  const bool isLine = paint && paint->IsStroked() && !paint->IsFilled();
  const GMatrix toPage = path.GetMatrix().Then(GOContextStack::GetDisplayMatrix());
  Boxes boxes;
  for (std::int32_t i = 0; i < path.GetSubPathCount(); ++i) {
    // The frame around it gives the boxes for both, so the hole must not add one that covers the
    // empty middle.
    if (!isLine && GOVIsHoleOfFrame(path, i)) continue;
    const std::vector<GPoint> corners = GOVGetCorners(path.GetSubPathAt(i).GetSegmentData());
    const GRect box = GetFigureBox(path, i);
    const GRect hole = !GOVHasUprightSides(corners, toPage) ? GRect()
                       : isLine                             ? FindRoomInLine(box, corners, toPage)
                                                            : FindBesideInFrame(path, i, false);
    if (!GOVBoxTests::HasArea(hole)) {
      boxes.push_back(box);
      continue;
    }
    // Left, right, bottom and top, overlapping at the corners. A box from 0 to 100 both ways with
    // a hole from 10 to 90 gives strips that are 10 wide and 100 long.
    boxes.push_back({box.x0, box.y0, hole.x0, box.y1});
    boxes.push_back({hole.x1, box.y0, box.x1, box.y1});
    boxes.push_back({box.x0, box.y0, box.x1, hole.y0});
    boxes.push_back({box.x0, hole.y1, box.x1, box.y1});
  }
  return boxes;
}

// Each box is cut with each of the others, so one that crosses two of them gives two pieces, and
// an empty second list leaves nothing.
Boxes Cut(const Boxes& boxes, const Boxes& others) {
  Boxes shown;
  for (const GRect& box : boxes) {
    for (const GRect& other : others) {
      const GRect both = GOVBounds::Cut(box, other);
      if (GOVBoxTests::HasArea(both)) shown.push_back(both);
    }
  }
  return shown;
}

// WeasyPrint draws frames as a clip, and fills that.
Boxes Cut(const Boxes& boxes, const GOClippingObject& clip) {
  // The bounds of the whole clip apply first. Then the clip itself, or the last one of a plain
  // group, is taken for a frame if it has two sub-paths, and what lies in its hole is dropped.
  const Boxes shown = Cut(boxes, {clip.GetBounds(kGODisplaySpace)});
  GOClipRef last;
  if (clip.IsPlainGroup()) {
    const auto& group = static_cast<const GOClippingGroup&>(clip);
    if (group.GetCount() > 0) last = group.GetAt(group.GetCount() - 1);
  }
  const auto* const path = dynamic_cast<const GOClipPath*>(last ? last.Get() : &clip);
  constexpr std::int32_t kOfFrame = 2;
  return path && path->GetSubPathCount() == kOfFrame ? Cut(shown, GetBoxes(*path)) : shown;
}

// Takes down what limits an element: its clips and the forms around it with theirs.
class Limits final : public GOVCollector {
 public:
  // The set belongs to the caller and has to outlive this object.
  explicit Limits(std::unordered_set<std::uint32_t>& numbers)
      : GOVCollector(GOVKinds::kClippingObject), numbers_(numbers) {}

  void AddAround(const GOElement& element) {
    AddClip(element);
    for (const GOForm* form : GOContextStack::GetForms()) {
      AddClip(*form);
      numbers_.insert(form->GetCreationNumber());
    }
  }
  void VisitClipPath(GOClipPath& path) override { numbers_.insert(path.GetCreationNumber()); }

 private:
  void AddClip(const GOElement& element) {
    if (element.GetClipping()) GetProcessingStrategy().RegisterObject(element.GetClipping(), *this);
  }

  std::unordered_set<std::uint32_t>& numbers_;
};

// Where a square of the mask's coordinates lies on the page.
GRect GetMaskPlace(const GOElement& element) {
  // The result is just compared with others from here, so the square needn't have the size of the
  // mask: the same mask under another matrix gives another place.
  return GRect{0, 0, 99, 99}.Transform(element.GetSoftMaskMatrix().Then(GOContextStack::GetDisplayMatrix()));
}

}  // namespace

// Asks for a frame around this figure, while GOVFindHoleOfFrame asks for a hole inside it.
bool GOVIsHoleOfFrame(const GOPathBase& path, std::int32_t index) {
  return GOVBoxTests::HasArea(FindBesideInFrame(path, index, true));
}

GRect GOVFindHoleOfFrame(const GOPathBase& path, std::int32_t index) { return FindBesideInFrame(path, index, false); }

// The selector is kept by address and is used later, when the first question starts Read, so it
// has to live until then.
void GOVEdgeStripes::BeginPage(GOVSelectCloseToPageEdge& selector, const GRect& inner) {
  selector_ = &selector;
  trim_ = selector.GetTrim();
  inner_ = inner;
  isRead_ = false;
}

// The second pair of coordinates runs along the side. With a trim box from 0 to 600, a box from
// 580 to 595 is seen from the right as 5 to 20; right and top swap the ends to keep the smaller
// one first. What lies outside the trim box has a negative distance.
GRect GOVEdgeStripes::SeeFromEdge(const GRect& box, Side side) const {
  switch (side) {
    case kLeft:
      return {box.x0 - trim_.x0, box.y0, box.x1 - trim_.x0, box.y1};
    case kRight:
      return {trim_.x1 - box.x1, box.y0, trim_.x1 - box.x0, box.y1};
    case kBottom:
      return {box.y0 - trim_.y0, box.x0, box.y1 - trim_.y0, box.x1};
    default:
      return {trim_.y1 - box.y1, box.x0, trim_.y1 - box.y0, box.x1};
  }
}

void GOVEdgeStripes::Read() {
  const GProgressScope progress(0);
  // Set before anything can return, so a missing page isn't read again at each question.
  isRead_ = true;
  double reach[kSideCount];
  for (const Side side : {kLeft, kRight, kBottom, kTop}) {
    const GRect page = SeeFromEdge(trim_, side);
    // How far the inner box lies from this side, with a little for rounding; parts that begin
    // further in are not stored.
    reach[side] = SeeFromEdge(inner_, side).x0 + GOVBoxTests::kBoxRounding;
    edges_[side] = {{}, GOVRectGrid({0, page.y0, reach[side], page.y1})};
  }
  maskPlaces_.clear();
  cutting_.clear();
  lacksBleed_ = false;
  Limits limits(cutting_);
  std::pair<GOContent*, GOClippingObject*> known;  // elements that share a clip follow each other
  GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page) return;
  GOVForEachPageElement(*page, [&](const GOVPageElement& found) {
    GOElement& element = found.element;
    // Elements in a form may have the same parent and clip as before and yet other forms around
    // them, so the comparison starts anew.
    if (element.IsKind(GOObjectKind::kForm)) known = {};
    if (const GSharedObject<GOSoftMaskDict> mask = element.GetSoftMask()) {
      const GRect place = GetMaskPlace(element);
      // This known is the entry of the mask and hides the pair outside. A second, different place
      // empties the entry, which is the sign that HasMaskOfOthers looks for. It is done before
      // elements are skipped, so hidden ones count too.
      const auto [known, isNew] = maskPlaces_.try_emplace(mask.Get(), place);
      if (!isNew && !GOVBoxTests::AreEqual(known->second, place, GOVBoxTests::kTouch)) known->second = {};
    }
    GRect room = GOVFormLimits::GetRoom();
    room = room.IsUnbounded() ? trim_ : GOVBounds::Cut(room.Transform(GOContextStack::GetBaseMatrix()), trim_);
    const GRect shown = GOVBounds::Cut(GOVGetClippedBox(element), room);
    // A form is skipped because its elements are found on their own. So is what shows nothing on
    // the page, what lies well within the inner box, unseen text and white ground.
    if (element.IsKind(GOObjectKind::kForm) || !GOVBoxTests::HasArea(shown) ||
        GOVBoxTests::IsInside(shown, GOVBoxTests::Grow(inner_, -GOVBoxTests::kBoxRounding)) ||
        GOVIsUnseenText(element) || GOVIsWhiteGround(element)) {
      return;
    }
    auto* const path = dynamic_cast<GOPath*>(&element);
    const bool isTextWithin =
        element.IsKind(GOObjectKind::kText) && GOVBoxTests::IsInside(shown, GOVBoxTests::Grow(trim_, -kNoBorder));
    const std::pair clip(element.GetParent(), element.GetClipping().Get());
    // known is set only after the selector has picked an element, so one that it refuses doesn't
    // keep the next with the same clip from being tested.
    if (clip != known && !isTextWithin && (path ? selector_->SelectPath(*path) : selector_->SelectElement(element))) {
      limits.AddAround(element);
      lacksBleed_ = true;
      known = clip;
    }
    // Shadows and ornaments are pictures with a transparent rim.
    room = GOVBounds::Cut(room, seenParts_.Find(element, GOContextStack::GetDisplayMatrix()));
    const bool isSlanted = path && HasSlantedFiguresOnly(*path);
    Boxes boxes = path ? GetBoxes(*path) : Boxes{element.GetBoundingBox(kGODisplaySpace)};
    if (element.GetClipping()) boxes = Cut(boxes, *element.GetClipping());
    for (const GRect& box : Cut(boxes, {GOVBounds::Cut(room, GOVSelectCloseToPageEdge::GetMaskedArea(element))})) {
      // A box can belong to several sides: a strip along the whole top is also near the left and
      // the right edge.
      for (const Side side : {kLeft, kRight, kBottom, kTop}) {
        const GRect seen = SeeFromEdge(box, side);
        if (seen.x0 > reach[side]) continue;
        // Where it begins is enough: it is looked for from the edge on.
        edges_[side].near.Add(static_cast<std::int32_t>(edges_[side].parts.size()),
                              {seen.x0, seen.y0, seen.x0, seen.y1});
        // The number given to the grid is the index that this part gets now, so it has to be added
        // to the grid first.
        edges_[side].parts.push_back({seen, isSlanted});
      }
    }
  });
}

bool GOVEdgeStripes::HasMaskOfOthers(const GOElement& element) {
  if (!isRead_) Read();
  const auto known = maskPlaces_.find(element.GetSoftMask().Get());
  // A mask that Read hasn't met gives false.
  return known != maskPlaces_.end() && known->second.IsEmpty();
}

bool GOVEdgeStripes::ShallOpen(const GOContentObject& limit, const GRect& box, const GRect& extended) {
  if (!isRead_) Read();
  // True if the extension adds nothing within the trim box: from 0 to 600, a box grown to -9 and
  // 609 is still the same there. Then it is enough that any element lacks bleed; otherwise the
  // limit itself must be one of those around such an element.
  const bool isAtEdge =
      GOVBoxTests::IsInside(extended.Intersect(trim_), GOVBoxTests::Grow(box.Intersect(trim_), kNoBorder));
  return isAtEdge ? lacksBleed_ : cutting_.count(limit.GetCreationNumber()) > 0;
}

bool GOVEdgeStripes::IsBeside(const GRect& box, Side side) {
  if (!isRead_) Read();
  const GRect seen = SeeFromEdge(box, side);
  constexpr double kNear = GOVBoxTests::kBoxRounding;
  const double gap = seen.x0;
  // The ends of the side may have been moved before, but not those of a line along it.
  const GRect safe = SeeFromEdge(inner_, side);
  // The stretch that a line along the side has to cover, without the parts outside the inner box.
  const double from = std::max(seen.y0, safe.y0), to = std::min(seen.y1, safe.y1);
  return edges_[side].near.AnyNear({0, seen.y0, gap + kNear, seen.y1}, [&](std::int32_t number) {
    const auto& [other, isSlanted] = edges_[side].parts[number];
    // It ends at the edge or before it, so nothing of it lies on the page.
    if (other.x1 <= GOVBoxTests::kTouch) return false;
    // Begins nearer to the edge than the box and overlaps it along the side by more than rounding.
    const bool isBetween = other.x0 < gap - kNear && std::min(other.y1, seen.y1) - std::max(other.y0, seen.y0) > kNear;
    // With a gap of 10, a part from 10 to 18 that covers the whole stretch runs along the box, but
    // one from 10 to 25 is too wide, as it ends beyond twice the gap.
    const bool isAlong = !isSlanted && other.x0 <= gap + kNear && other.x1 <= 2 * gap && other.y0 <= from + kNear &&
                         other.y1 >= to - kNear;
    return isBetween || isAlong;
  });
}
