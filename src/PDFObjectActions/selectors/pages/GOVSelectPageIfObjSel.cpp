/*
 * Carries selection between content and page in both directions. The first visitor counts selected
 * objects from the beginning of a page to its end, compares the count with the reference, and may
 * then extend the selection to everything on the page. The second asks whether the page is
 * selected and lets that answer stand for its content.
 */
#include "PDFObjectActions/selectors/pages/GOVSelectPageIfObjSel.h"

#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/elements/GOSubPath.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

GOVSelectPageIfObjSel::GOVSelectPageIfObjSel(bool pageObjectOnly)
    : GOVClass({.id = 2071, .name = kName, .certify = GOVCertify::kNothing}), pageObjectOnly_(pageObjectOnly) {
  Ready();
}

void GOVSelectPageIfObjSel::Fields(GOVFields& f) {
  f("PageObjectOnly", 1, pageObjectOnly_);
  f("NumberOfObjectsToCompare", 3, reference_, 2, 1);
  f("CompareOperator", 2, operator_, 2, GComparatorBase::GreaterOrEqual);
}

bool GOVSelectPageIfObjSel::SelectBeginPage(GOPage&) {
  count_->Begin();
  return false;
}

bool GOVSelectPageIfObjSel::SelectContentElement(GOContentObject& object) {
  if (object.IsSelected()) count_->Add();
  return false;
}

bool GOVSelectPageIfObjSel::SelectSubPath(GOSubPath& path) {
  // A sub-path of a selected path is left to that path: three selected sub-paths add nothing here
  // if their path is selected, but three if it is not.
  if (path.IsSelected() && !(path.GetOwner() && path.GetOwner()->IsSelected())) count_->Add();
  return false;
}

bool GOVSelectPageIfObjSel::SelectEndPage(GOPage& page) {
  if (!count_->Compare(operator_, reference_)) return false;
  if (!pageObjectOnly_) {
    // The pop has to come first, so that the full selection takes the place of the current one
    // instead of lying on top of it.
    GOVSelectOperator pop(GOVSelectOperator::kPop), all(GOVSelectOperator::kPushAll);
    page.Accept(pop);
    page.Accept(all);
  }
  return true;
}

GOVSelectObjIfPageSel::GOVSelectObjIfPageSel()
    : GOVClass({.id = 2070, .name = kName, .certify = GOVCertify::kNothing, .barrier = GOVBarrier::kShares}) {}

bool GOVSelectObjIfPageSel::Judge(GOPage& page) { return page.IsSelected(); }

const GOVRegistration<GOVSelectPageIfObjSel> kRegisterSelectPageIfObjSel;
const GOVRegistration<GOVSelectObjIfPageSel> kRegisterSelectObjIfPageSel;
