/*
 * Tells whether anything painted before a group may lie under one of its elements. The first
 * question on a page walks it once, gathers the displayed boxes of what leaves a mark, and notes
 * for each group how many of them came before it. That count later limits the search, so boxes
 * painted after the group play no part.
 */
#include "PDFObjectActions/support/bounds/GOVPaintedBefore.h"

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

bool GOVPaintedBefore::IsBeneath(const GOForm& group, const GOElement& element) {
  const GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page) return true;
  if (page_ != page->GetGAObject()) Read();
  const auto found = groups_.find(&group);
  const GRect box = GOVGetClippedBox(element);
  // A group without a count gets the cautious answer, that something lies beneath.
  return found == groups_.end() ||
         near_.AnyNear(
             box, [&](std::int32_t number) { return !GOVBounds::Cut(boxes_[number], box).IsEmpty(); }, found->second);
}

void GOVPaintedBefore::Read() {
  const GProgressScope progress(0);
  GOPage& page = *GOContextStack::GetCurrentPage();
  page_ = page.GetGAObject();
  boxes_.clear();
  groups_.clear();
  near_ = GOVRectGrid(page.GetBox(GOPage::kMediaBox, false, GOPage::kDisplaySpace));
  std::int32_t added = 0;  // what no group follows need not be found
  const bool isWhole = GOVForEachPageElement(page, [&](const GOVPageElement& found) {
    const auto count = static_cast<std::int32_t>(boxes_.size());
    if (found.element.IsKind(GOObjectKind::kForm)) {
      groups_.emplace(&found.element, count);
      // Boxes wait until a group follows them: with 3 added and 5 read, this adds 3 and 4.
      for (; added < count; ++added) near_.Add(added, boxes_[added]);
      return;
    }
    const GOVPaints paints(found.element);
    const bool hasColors = paints.GetPath() || paints.GetText() || paints.IsMask();
    if ((found.element.GetFlags() & kGOVLastAdded) ||
        (hasColors && !paints.AnyColor([](const GOColor& color, GOVSide) { return !IsWhiteColor(color); }))) {
      return;
    }
    const GRect box = GOVGetClippedBox(found.element);
    if (box.IsEmpty()) return;
    boxes_.push_back(box);
  });
  // Counts from an incomplete walk could miss boxes; without them the answer is true for each
  // group.
  if (!isWhole) groups_.clear();
}
