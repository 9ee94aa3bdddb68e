/*
 * Collects boxes of what a page shows beyond its trim box, and tells whether a new box meets one
 * of them and how far it must move to be clear. The constructor tests boxes before it applies the
 * page's default matrix and stores them after. GetWayOut works on merged spans of one lane, which
 * GetTaken caches until Add clears them.
 */
#include "PDFObjectActions/support/marks/GOOutsideMarks.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVFormLimits.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

namespace {

constexpr double kPaperAroundMark = 1;
constexpr std::int32_t kMostFigures = 1000;  // of marks that are one path

// Boxes that only touch don't overlap, so a mark that ends right at the trim edge still counts as
// outside.
bool Overlap(const GRect& a, const GRect& b) { return a.x0 < b.x1 && b.x0 < a.x1 && a.y0 < b.y1 && b.y0 < a.y1; }

}  // namespace

GOOutsideMarks::GOOutsideMarks(GOPage& page) {
  const GMatrix view = page.GetDefaultMatrix();
  const GRect trim = GOVGetShownBox(page, GOPage::kTrimBox, false);
  const auto addIfOutside = [&](GRect box) {
    if (!box.IsEmpty() && !box.IsUnbounded() && !Overlap(box, trim)) Add(box.Transform(view));
  };
  GOVForEachPageElement(page, [&](const GOVPageElement& found) {
    if (found.element.IsKind(GOObjectKind::kForm)) return;
    const auto* path = found.element.IsKind(GOObjectKind::kPath) ? static_cast<GOPath*>(&found.element) : nullptr;
    if (path && !path->IsStroked() && !path->IsFilled()) return;
    const GOClipRef& clip = found.element.GetClipping();
    GRect window = GOVFormLimits::GetRoom();
    if (clip) window = GOVBounds::Cut(window, clip->GetBounds(kGOContentSpace).Transform(found.matrix));
    const GRect shown = GOVBounds::Cut(found.box, window);
    const std::int32_t figures = path ? path->GetSubPathCount() : 1;
    // One path can hold marks on several sides, and its whole box then spans the trim although its
    // figures lie outside. Only such a path is taken apart; one with too many figures is judged as
    // a whole.
    if (figures < 2 || figures > kMostFigures || !Overlap(shown, trim)) return addIfOutside(shown);
    for (std::int32_t i = 0; i < figures; ++i) {
      const GRect figure = path->GetSubPathAt(i).GetBoundingBox(kGOContentSpace);
      addIfOutside(GOVBounds::Cut(GOVBounds::ToPage(figure), window));
    }
  });
}

void GOOutsideMarks::Add(const GRect& box) {
  boxes_.push_back(GOVBoxTests::Grow(box, kPaperAroundMark));
  taken_.clear();
}

bool GOOutsideMarks::Meet(const GRect& box) const {
  return std::ranges::any_of(boxes_, [&](const GRect& mark) { return Overlap(mark, box); });
}

const std::vector<GOOutsideMarks::Span>& GOOutsideMarks::GetTaken(bool upright, const Span& lane) const {
  const auto [known, isNew] = taken_.try_emplace({upright, lane.low, lane.high});
  std::vector<Span>& taken = known->second;
  if (!isNew) return taken;
  for (const GRect& mark : boxes_) {
    const Span across = upright ? Span{mark.x0, mark.x1} : Span{mark.y0, mark.y1};
    if (across.low < lane.high && lane.low < across.high)
      taken.push_back(upright ? Span{mark.y0, mark.y1} : Span{mark.x0, mark.x1});
  }
  // Merges overlapping spans in place: 0 to 10, 8 to 12 and 20 to 25 become 0 to 12 and 20 to 25.
  // Afterwards both lows and highs rise, which the binary searches in GetWayOut rely on.
  std::ranges::sort(taken, {}, &Span::low);
  std::size_t count = 0;
  for (const Span& span : taken) {
    if (count > 0 && span.low < taken[count - 1].high) {
      taken[count - 1].high = std::max(taken[count - 1].high, span.high);
    } else {
      taken[count++] = span;
    }
  }
  taken.resize(count);
  return taken;
}

double GOOutsideMarks::GetWayOut(const GRect& box, const GPoint& direction) const {
  constexpr double kCrumb = 1e-6;  // so that rounding can't hold it where it is
  const bool upright = direction.x == 0;
  const Span start = upright ? Span{box.y0, box.y1} : Span{box.x0, box.x1};
  const std::vector<Span>& taken = GetTaken(upright, upright ? Span{box.x0, box.x1} : Span{box.y0, box.y1});
  double way = 0;
  // A gap too small for the box is passed over. Going up, a box from 0 to 10 against spans 5 to 12
  // and 20 to 30 first moves 12, would then reach 22 and meet the second span, and ends at 30 plus
  // the crumb. The other branch mirrors this, and its result is a positive length too.
  if (direction.x + direction.y > 0) {
    for (auto span = std::ranges::upper_bound(taken, start.low, {}, &Span::high);
         span != taken.end() && span->low < start.high + way; ++span)
      way = std::max(way, span->high - start.low + kCrumb);
  } else {
    for (auto span = std::ranges::lower_bound(taken, start.high, {}, &Span::low);
         span != taken.begin() && std::prev(span)->high > start.low - way; --span)
      way = std::max(way, start.high - std::prev(span)->low + kCrumb);
  }
  return way;
}
