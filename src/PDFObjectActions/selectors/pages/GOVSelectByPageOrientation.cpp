/*
 * Selects pages by their own orientation or by how it relates to that of the others. For actions
 * that need a census, SelectDocument has to run before Judge: it counts the pages into census_ and
 * selects nothing itself. kUnlikeFirst keeps its reference in first_ while pages are judged, so it
 * depends on their order.
 */
#include "PDFObjectActions/selectors/pages/GOVSelectByPageOrientation.h"

#include "PDFObjectActions/support/pages/GOVShownBox.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectByPageOrientation::GOVSelectByPageOrientation(Action action, GOPage::PageBoxType box)
    : GOVClass({.id = 4211, .name = kName, .certify = GOVCertify::kPageProperties, .barrier = GOVBarrier::kShares}),
      action_(action),
      box_(box) {
  Ready();
}

void GOVSelectByPageOrientation::Fields(GOVFields& f) {
  // Reading starts from these values, whatever the constructor was given.
  if (f.IsReading()) action_ = kPortrait, box_ = GOPage::kMediaBox;
  f("Action", 1, action_);
  f("ReferenceBox", 2, box_, 2, GOPage::kMediaBox);
  f.Since(3, NeedsCensus());
}

GOVSelectByPageOrientation::Census GOVSelectByPageOrientation::CountPages(GODocument& document,
                                                                          GOPage::PageBoxType box) {
  Census census;
  for (std::int32_t i = 0, count = document.GetPageCount(); i < count; ++i) {
    const GSharedObject<GOPage> page = document.GetPage(i);
    const GOPage::Orientation orientation = page->GetOrientation(GOVFindShownBox(*page, box));
    // Each comparison adds 0 or 1; a square page raises neither count.
    census.portrait += orientation == GOPage::kPortrait;
    census.landscape += orientation == GOPage::kLandscape;
  }
  return census;
}

bool GOVSelectByPageOrientation::SelectDocument(GODocument& document) {
  if (NeedsCensus()) *census_ = CountPages(document, box_);
  return false;
}

bool GOVSelectByPageOrientation::Judge(GOPage& page) {
  const GOPage::Orientation orientation = page.GetOrientation(GOVFindShownBox(page, box_));
  // Square pages are not selected by any action, and leaving here keeps them from becoming the
  // reference in first_.
  if (orientation == GOPage::kSquare) return false;
  const bool isPortrait = orientation == GOPage::kPortrait;
  switch (action_) {
    case kPortrait:
      return isPortrait;
    case kLandscape:
      return !isPortrait;
    case kUnlikeFirst:
      if (!*first_) *first_ = orientation;
      // The page that has just set first_ is compared with itself, so it is not selected.
      return orientation != *first_;
    case kMajority:
      // A tie selects no page: with three of each, neither count is greater.
      return isPortrait ? census_->portrait > census_->landscape : census_->landscape > census_->portrait;
    case kAllIfSame:
      // The page's own orientation plays no part here, so the pages that are not square share one
      // answer.
      return !census_->IsMixed();
  }
  return false;
}

const GOVRegistration<GOVSelectByPageOrientation> kRegisterSelectByPageOrientation;
