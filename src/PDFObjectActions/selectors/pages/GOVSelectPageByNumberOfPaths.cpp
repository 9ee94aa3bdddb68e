/*
 * Restarts a count when a page begins, adds each sub-path reported to it, and answers only at the
 * end of the page, when the count is compared with the value from the settings.
 */
#include "PDFObjectActions/selectors/pages/GOVSelectPageByNumberOfPaths.h"

#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectPageByNumberOfPaths::GOVSelectPageByNumberOfPaths(GComparatorBase::Operator op, std::int32_t value)
    : GOVClass({.id = 4742, .name = kName, .certify = GOVCertify::kRenderingContent, .barrier = GOVBarrier::kCloses}),
      operator_(op),
      value_(value) {
  Ready();
}

GString GOVSelectPageByNumberOfPaths::GetOperatorText(std::int32_t op) {
  // The position after Less is the index into kOperators, so a number outside Less to Greater must
  // be caught before the table is read.
  const bool isKnown = op >= GComparatorBase::Less && op <= GComparatorBase::Greater;
  return isKnown ? kOperators[op - GComparatorBase::Less].ToString() : GString();
}

GString GOVSelectPageByNumberOfPaths::GetDescription() const {
  return kDescription.Format(GetOperatorText(operator_), value_);
}

bool GOVSelectPageByNumberOfPaths::SelectBeginPage(GOPage&) {
  count_->Begin();
  return false;
}

bool GOVSelectPageByNumberOfPaths::SelectSubPath(GOSubPath&) {
  count_->Add();
  return false;
}

bool GOVSelectPageByNumberOfPaths::SelectEndPage(GOPage&) { return count_->Compare(operator_, value_); }

const GOVRegistration<GOVSelectPageByNumberOfPaths> kRegisterSelectPageByNumberOfPaths;
