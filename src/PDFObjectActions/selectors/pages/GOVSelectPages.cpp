/*
 * Serves two visitor IDs with one class: one takes page numbers from a range, filtered by parity,
 * and the other follows a special rule such as first page, parity or page count. Judge turns the
 * page index into a number from 1 and applies the rule, while SelectDocument applies parity and
 * count rules to the number of pages. The settings exist in an older and a newer form, which
 * Fields and SpecialFields keep in step.
 */
#include "PDFObjectActions/selectors/pages/GOVSelectPages.h"

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageIndexMap.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

namespace {

const GText kSelectPagesName{400070, "Select pages"};
const GText kSelectSpecialPages{400071, "Select %1"};
const GText kSelectPagesOfRange{471301, "Select %1 %2"};
const GText kByPageCountWord{450401, "by number of pages"};
const GText kFirstPageWord{450410, "first page"};
const GText kLastPageWord{450411, "last page"};
const GText kAllPagesWord{450412, "all pages"};
const GText kPageRangeWord{450413, "page range"};
const GText kNoPagesWord{450420, "no pages"};
const GText kEvenPagesWord{450421, "even pages"};
const GText kOddPagesWord{450422, "odd pages"};

// What the oldest settings know.
enum OldSpecialPages : std::int32_t { kOldNothing, kOldEven, kOldOdd, kOldFirst, kOldLast, kOldByCount };

GRangeSet RangeOfEveryPage() {
  GRangeSet all;
  all.SetAll();
  return all;
}

}  // namespace

GOVSelectPages::GOVSelectPages(std::int32_t id, const GRangeSet& range, SpecialPageType type)
    : GOVClass({.id = id, .name = kSelectPagesName, .certify = GOVCertify::kNothing, .barrier = GOVBarrier::kShares}),
      range_(range),
      special_(type) {
  Ready();
}

GOVSelectPages::GOVSelectPages(const GRangeSet& range) : GOVSelectPages(kRangeID, range, kAllPages) {}
GOVSelectPages::GOVSelectPages(SpecialPageType type) : GOVSelectPages(kSpecialID, RangeOfEveryPage(), type) {}

GOVSelectPages::GOVSelectPages(Condition condition, std::int32_t number) : GOVSelectPages(kByPageCount) {
  condition_ = condition;
  (condition == kNoMultiple ? divisor_ : number_) = number;
  // The delegated constructor has already called Ready, before the condition and its number were
  // set, so it is called again.
  Ready();
}

void GOVSelectPages::Fields(GOVFields& f) {
  f("PageType", pageType_);
  f("PageRange", range_);
  f("SpecialPageType", special_);
  f("Even", even_);
  f("Odd", odd_);
  f("Compare", condition_);
  f("NumOfPages", number_);
  f("NumOfPagesMultiple", divisor_);
  // The condition is a later addition to the special rules and concerns only kByPageCount.
  const bool hasCondition = f.Since(2, !IsByRange() && special_ == kByPageCount);
  if (IsByRange()) {
    f(1, pageType_);
    f(2, range_);
    return;
  }
  SpecialFields(f);
  if (!hasCondition) return;
  // Without field 10 SpecialFields leaves special_ alone for a page count rule, so it is set here.
  if (f.IsReading() && !f.Has(10)) special_ = kByPageCount;
  f(14, condition_);
  // Both numbers share one field, so the condition has to be read before it: with kNoMultiple a
  // stored 4 goes to divisor_, otherwise to number_.
  f(15, condition_ == kNoMultiple ? divisor_ : number_);
}

void GOVSelectPages::SpecialFields(GOVFields& f) {
  // The old field cannot express every rule. All pages, even and odd, is written as kOldEven, and
  // a page range as kOldFirst; fields 10 to 13 hold the exact values.
  OldSpecialPages old = f.IsReading()              ? kOldNothing
                        : special_ == kAllPages    ? (even_ ? kOldEven : kOldOdd)
                        : special_ == kLastPage    ? kOldLast
                        : special_ == kByPageCount ? kOldByCount
                                                   : kOldFirst;
  f(1, old);
  // Field 10 marks the newer form. If it is absent, the old value alone decides, and kOldEven
  // becomes kAllPages with even_ set and odd_ cleared.
  if (f.IsReading() && !f.Has(10)) {
    if (old == kOldFirst || old == kOldLast) special_ = old == kOldFirst ? kFirstPage : kLastPage;
    if (old == kOldEven || old == kOldOdd) special_ = kAllPages, even_ = old == kOldEven, odd_ = !even_;
    return;
  }
  f(10, special_);
  f(11, even_);
  f(12, odd_);
  f(13, range_);
}

const GText* GOVSelectPages::GetSpecialWord() const {
  switch (special_) {
    case kFirstPage:
      return &kFirstPageWord;
    case kLastPage:
      return &kLastPageWord;
    case kAllPages:
      return even_ ? (odd_ ? &kAllPagesWord : &kEvenPagesWord) : (odd_ ? &kOddPagesWord : &kNoPagesWord);
    case kPageRange:
      return &kPageRangeWord;
    case kByPageCount:
      return &kByPageCountWord;
    default:
      return nullptr;
  }
}

GString GOVSelectPages::GetDescription() const {
  if (!IsByRange()) return kSelectSpecialPages.Format(GetSpecialWord() ? GetSpecialWord()->ToString() : GString());
  GString pages;
  range_.ToString(pages, 0, GString(","), GString("-"));
  return kSelectPagesOfRange.Format(pageType_ == kEvenOfRange  ? kEvenPagesWord
                                    : pageType_ == kOddOfRange ? kOddPagesWord
                                                               : kAllPagesWord,
                                    pages);
}

std::int32_t GOVSelectPages::GetPageNumber(const GOPage& page) {
  const GOPageIndexMapBase* map = page.GetDocument().GetPageIndexMap();
  // The map leads from the present index back to an earlier one: if index 4 maps to 2, the page
  // has number 3. Without a map the present index counts.
  return (map ? map->MapBackward(page.GetPageIndex()) : page.GetPageIndex()) + 1;
}

void GOVSelectPages::FieldsChanged() {
  const bool asksCount = !IsByRange() && (special_ == kLastPage || special_ == kByPageCount);
  SetNeededFacts(asksCount ? GOVFacts::kPageCount : 0);
}

bool GOVSelectPages::HasWantedParity(std::int32_t number) const {
  const bool isEven = number % 2 == 0;
  // A range rejects only the opposite parity, so kAllOfRange lets both through; page 4 fails for
  // kOddOfRange alone.
  if (IsByRange()) return pageType_ != (isEven ? kOddOfRange : kEvenOfRange);
  return isEven ? even_ : odd_;
}

bool GOVSelectPages::HoldsForPageCount(std::int32_t count) const {
  switch (condition_) {
    case kLess:
      return count < number_;
    case kLessOrEqual:
      return count <= number_;
    case kEqual:
      return count == number_;
    case kNotEqual:
      return count != number_;
    case kMore:
      return count > number_;
    case kMoreOrEqual:
      return count >= number_;
    case kOdd:
      return count % 2 != 0;
    case kEven:
      return count % 2 == 0;
    case kNoMultiple:
      // A divisor of 0 never holds, and testing it first avoids a division by zero. With divisor
      // 4, a count of 10 holds and 12 does not.
      return divisor_ != 0 && count % divisor_ != 0;
  }
  return false;
}

bool GOVSelectPages::Judge(GOPage& page) {
  const std::int32_t number = GetPageNumber(page);
  // The range ID goes to the kPageRange case whatever special_ says, so both IDs share that test.
  switch (IsByRange() ? kPageRange : special_) {
    case kFirstPage:
      return number == 1;
    case kLastPage:
      return number == page.GetDocument().GetPageCount();
    case kAllPages:
      return HasWantedParity(number);
    case kPageRange:
      return HasWantedParity(number) && range_.Contains(number);
    case kByPageCount:
      return HoldsForPageCount(page.GetDocument().GetPageCount());
    default:
      return false;
  }
}

// The document counts as even or odd by its number of pages.
bool GOVSelectPages::SelectDocument(GODocument& document) {
  const std::int32_t count = document.GetPageCount();
  // Here the page count takes the place of a page number, and the range itself is not asked: a
  // document of 6 pages passes for kEvenOfRange.
  if (IsByRange()) return pageType_ >= kAllOfRange && pageType_ <= kOddOfRange && HasWantedParity(count);
  return (special_ == kAllPages && HasWantedParity(count)) || (special_ == kByPageCount && HoldsForPageCount(count));
}

// One instance is added for each ID, since the constructor chosen fixes it.
const GOVRegistration<GOVSelectPages> kRegisterSelectPages([](auto add) {
  add(GRangeSet());
  add(GOVSelectPages::kFirstPage);
});
