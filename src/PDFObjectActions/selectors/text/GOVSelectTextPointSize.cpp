/*
 * Selects texts by their size on the page, which joins the font size with the text, content and
 * display matrices.
 */
#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"

#include <cmath>

#include "PDFObjectActions/support/GOVOperatorTexts.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOTextBase.h"

GOVSelectTextPointSize::GOVSelectTextPointSize(GComparatorBase::Operator op, double pointSize)
    : GOVClass({.id = 1233, .name = kName, .certify = GOVCertify::kGeometry, .barrier = GOVBarrier::kShares}),
      operator_(op),
      pointSize_(pointSize) {
  Ready();
}

double GOVSelectTextPointSize::GetPointSize(const GOTextBase& text) {
  const GMatrix toPage = text.GetTextMatrix().Then(text.GetMatrix()).Then(GOContextStack::GetDisplayMatrix());
  // Square to the line: programs that have no italic slant the upright letters, which makes them no larger.
  const double along = std::hypot(toPage.a, toPage.b);
  // At size 10 a matrix of 1, 0, 0.3, 1 gives 10, though its second axis is 1.04 long; with 0.5
  // for the last value it gives 5. If the line has no length, the second axis is measured instead,
  // as the division would fail.
  const double height = along > 0 ? std::fabs(toPage.GetDeterminant()) / along : std::hypot(toPage.c, toPage.d);
  return std::fabs(text.GetFontSize()) * height;
}

GString GOVSelectTextPointSize::GetDescription() const {
  return kDescription.Format(GOVOperatorText(operator_), GString::GStringFromDouble(pointSize_, 2));
}

const GOVRegistration<GOVSelectTextPointSize> kRegisterSelectTextPointSize;
