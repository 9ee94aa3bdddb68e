/*
 * Measures the line width of stroked paths and texts as it appears on the page and compares it
 * with a limit. The two static methods split this into measuring and comparing, so that
 * GOVSelectThinObject can use the same rules.
 */
#include "PDFObjectActions/selectors/paths/GOVSelectLineWidth.h"

#include "PDFObjectActions/support/GOVOperatorTexts.h"
#include "PDFObjectActions/support/GOVPageMatrix.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "VisitorFrameworkLayer/base/GOVComparator.h"

GOVSelectLineWidth::GOVSelectLineWidth(GComparatorBase::Operator op, double width)
    : GOVClass({.id = 1232, .name = kName, .certify = GOVCertify::kGeometry, .barrier = GOVBarrier::kCloses}),
      operator_(op),
      width_(width) {
  Ready();
}

// The text matrix has no part in the width of a line.
double GOVSelectLineWidth::GetVisualWidth(const GOElement& element, double lineWidth) {
  // The element's matrix applies first, then the display matrix. If both together have a diagonal
  // scale of 2, a line width of 0.5 counts as 1.
  return lineWidth * GOVPageMatrix(element.GetMatrix().Then(GOContextStack::GetDisplayMatrix())).GetDiagonalScale();
}

bool GOVSelectLineWidth::CompareWidths(double width, std::int32_t op, double limit) {
  constexpr double kTolerance = 0.0001;
  // The operator is stored as a plain integer in the settings, hence the cast.
  return GOVComparator(static_cast<GComparatorBase::Operator>(op), GOVRoundingRules::kLineWidth,
                       GOVRoundingRules::WithinTolerance, kTolerance)
      .Compare(width, limit);
}

GString GOVSelectLineWidth::GetDescription() const {
  return kDescription.Format(GOVOperatorText(operator_), GString::FromLength(width_, 3));
}

bool GOVSelectLineWidth::SelectPath(GOPath& path) {
  // What isn't stroked still has a line width in its state, so it must be ruled out before the
  // comparison.
  return path.IsStroked() && CompareWidths(GetVisualWidth(path, path.GetLineWidth()), operator_, width_);
}

bool GOVSelectLineWidth::SelectText(GOText& text) {
  return text.IsStroked() && CompareWidths(GetVisualWidth(text, text.GetLineWidth()), operator_, width_);
}

const GOVRegistration<GOVSelectLineWidth> kRegisterSelectLineWidth;
