/*
 * Selects a path or text by comparing its flatness with a stored limit. Both select methods go
 * through Matches, which turns the operator into one of GComparatorBase by its position in a
 * table.
 */
#include "PDFObjectActions/selectors/paths/GOVSelectFlatness.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"

GOVSelectFlatness::GOVSelectFlatness(double flatness, Operator op)
    : GOVClass(
          {.id = 3142, .name = kName, .certify = GOVCertify::kGeometry, .barrier = GOVBarrier::kShares, .version = 2}),
      flatness_(Clamp(flatness)),
      operator_(op) {
  Ready();
}

double GOVSelectFlatness::Clamp(double flatness) {
  // The constructor's limit passes through here: -5 becomes 0 and 250 becomes 100.
  constexpr double kHighest = 100;
  return std::clamp(flatness, 0.0, kHighest);
}

GString GOVSelectFlatness::GetDescription() const {
  return kDescription.Format(HasOperator() ? kOperators[operator_ - kLess].ToString() : GString(),
                             GString::GStringFromDouble(flatness_, 2));
}

bool GOVSelectFlatness::Matches(double flatness) const {
  using Common = GComparatorBase;
  // Must keep the order of Operator, as must kOperators: kAtMost is 3, so index 3 - 1 = 2 gives
  // LessOrEqual.
  constexpr Common::Operator kCommon[] = {Common::Less,  Common::Greater,  Common::LessOrEqual,
                                          Common::Equal, Common::NotEqual, Common::GreaterOrEqual};
  constexpr double kTolerance = 0.0009;
  // HasOperator has to come first, since it keeps the index inside the table; an unknown operator
  // matches nothing.
  return HasOperator() && GToleranceComparator(kCommon[operator_ - kLess], kTolerance).Compare(flatness, flatness_);
}

bool GOVSelectFlatness::SelectPath(GOPath& path) { return Matches(path.GetFlatness()); }
bool GOVSelectFlatness::SelectText(GOText& text) { return Matches(text.GetFlatness()); }

const GOVRegistration<GOVSelectFlatness> kRegisterSelectFlatness;
