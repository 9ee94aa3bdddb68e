/*
 * Finds the overlaps of a whole page when it begins, and answers for single elements afterwards
 * from that result. One walk gathers the shown boxes of what either selector picked; those of the
 * second go into a tree, and each box of the first is looked up there. The result is a set of
 * element addresses, so it holds for one page and is dropped when a page begins and when it ends.
 */
#include "PDFObjectActions/selectors/geometry/GOVSelectOverlapping.h"

#include <algorithm>
#include <span>
#include <vector>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVGetClippedBoundingBox.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/elements/GOElement.h"

namespace {

struct OverlapBox {
  const GOElement* element;
  GRect box;
  GRect around = {};  // in a tree: around it and all below it
};

// Boxes as a binary tree within one array: the middle of a range is the root of its two halves, which are parted by x
// and y in turn.
class OverlapTree {
 public:
  explicit OverlapTree(std::vector<OverlapBox> boxes) : boxes_(std::move(boxes)) {
    if (!boxes_.empty()) Arrange(boxes_, true);
  }
  bool HasOtherThatMeets(const OverlapBox& wanted) const { return Search(boxes_, wanted); }

 private:
  static GRect Arrange(std::span<OverlapBox> range, bool byX) {
    const std::size_t middle = range.size() / 2;
    // A full sort isn't needed, just the median in its place. Equal coordinates may land in either
    // half, which does no harm since Search looks into both. Of 5 boxes, number 2 becomes the
    // root, with 0 and 1 on one side and 3 and 4 on the other.
    std::nth_element(
        range.begin(), range.begin() + middle, range.end(),
        [byX](const OverlapBox& a, const OverlapBox& b) { return byX ? a.box.x0 < b.box.x0 : a.box.y0 < b.box.y0; });
    GRect all = range[middle].box;
    for (const std::span<OverlapBox> half : {range.first(middle), range.subspan(middle + 1)}) {
      if (half.empty()) continue;
      const GRect part = Arrange(half, !byX);
      all = {std::min(all.x0, part.x0), std::min(all.y0, part.y0), std::max(all.x1, part.x1),
             std::max(all.y1, part.y1)};
    }
    return range[middle].around = all;
  }

  bool Search(std::span<const OverlapBox> range, const OverlapBox& wanted) const {
    if (range.empty()) return false;
    // This has to be the same middle that Arrange took, or `around` would not belong to this range
    // and whole branches could be skipped wrongly.
    const std::size_t middle = range.size() / 2;
    const OverlapBox& root = range[middle];
    if (!Meet(wanted.box, root.around)) return false;
    // An element that both selectors picked is in the tree as well and would otherwise meet
    // itself.
    return (root.element != wanted.element && Meet(wanted.box, root.box)) || Search(range.first(middle), wanted) ||
           Search(range.subspan(middle + 1), wanted);
  }

  // Shared edges count: a box from 0 to 10 meets one from 10 to 20.
  bool Meet(const GRect& a, const GRect& b) const {
    return atMost_.Compare(b.x0, a.x1) && atLeast_.Compare(b.x1, a.x0) && atMost_.Compare(b.y0, a.y1) &&
           atLeast_.Compare(b.y1, a.y0);
  }

  std::vector<OverlapBox> boxes_;
  const GOVComparator atMost_ = GOVBoxTests::Coordinates(GComparatorBase::LessOrEqual, 0);
  const GOVComparator atLeast_ = GOVBoxTests::Coordinates(GComparatorBase::GreaterOrEqual, 0);
};

}  // namespace

bool GOVSelectOverlapping::SelectBeginPage(GOPage& page) {
  overlapping_.Reset();
  std::vector<OverlapBox> first, second;
  GOVShownBoxes shown;
  GOVForEachPageElement(page, [&](const GOVPageElement& found) {
    // Entry 1 yields the candidates and entry 0 what they are held against; an element can be
    // both.
    const bool isFirst = found.element.GetEntry(1), isSecond = found.element.GetEntry(0);
    if (!isFirst && !isSecond) return;
    const GRect box = GOVMeasureEndlessGroup(found.element).value_or(shown.Get(found));
    if (box.IsEmpty()) return;
    if (isFirst) first.push_back({&found.element, box});
    if (isSecond) second.push_back({&found.element, box});
  });
  const OverlapTree others(std::move(second));
  for (const OverlapBox& candidate : first) {
    if (others.HasOtherThatMeets(candidate)) overlapping_->insert(candidate.element);
  }
  return false;
}

bool GOVSelectOverlapping::SelectEndPage(GOPage&) {
  overlapping_.Reset();
  return false;
}

const GOVRegistration<GOVSelectOverlapping> kRegisterSelectOverlapping;
