/*
 * Repeats the selection outside selected forms, and lets the action decide for all within them.
 */
#include "PDFObjectActions/selectors/structure/GOVSelectContentsFromForm.h"

#include "PDFObjectLayer/elements/GOForm.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectContentsFromForm::GOVSelectContentsFromForm(Action action)
    : GOVClass({.id = 4769, .name = kName, .certify = GOVCertify::kNothing, .barrier = GOVBarrier::kCloses}),
      action_(action) {
  Ready();
}

bool GOVSelectContentsFromForm::SelectObject(GOObject& object) {
  return *depth_ > 0 ? action_ == kSelectContents : object.IsSelected();
}

bool GOVSelectContentsFromForm::SelectBeginForm(GOForm& form) {
  // Asked before the depth rises, so the outermost form answers by its own selection.
  const bool answer = SelectObject(form);
  // Inside a selected form unselected ones count too, so that each end finds its begin.
  if (*depth_ > 0 || answer) ++*depth_;
  return answer;
}

bool GOVSelectContentsFromForm::SelectEndForm(GOForm&) {
  if (*depth_ > 0) --*depth_;
  return false;
}

const GOVRegistration<GOVSelectContentsFromForm> kRegisterSelectContentsFromForm;
