/*
 * Carries the selection of contents up to the forms around them. Each open form has one flag on a
 * stack, which its contents set and its end takes off as the answer, so a form is selected at its
 * end and not at its begin.
 */
#include "PDFObjectActions/selectors/structure/GOVSelectFormFromContents.h"

#include "PDFObjectLayer/elements/GOForm.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

GOVSelectFormFromContents::GOVSelectFormFromContents(bool innermostOnly)
    : GOVClass({.id = 4829, .name = kName, .certify = GOVCertify::kNothing, .barrier = GOVBarrier::kCloses}),
      innermostOnly_(innermostOnly) {
  Ready();
}

void GOVSelectFormFromContents::Fields(GOVFields& f) {
  bool allForms = !innermostOnly_;  // what editors have always put under this key, whatever it says
  f("OnlySelectFirstForm", allForms);
  innermostOnly_ = !allForms;
  f(1, innermostOnly_);
}

bool GOVSelectFormFromContents::SelectContentElement(GOContentObject& object) {
  if (object.IsSelected() && !holdsSelection_->empty()) holdsSelection_->back() = true;
  return false;
}

bool GOVSelectFormFromContents::SelectBeginForm(GOForm& form) {
  // Before the push, so that a selected form marks the form around it and not itself.
  SelectContentElement(form);
  holdsSelection_->push_back(false);
  return false;
}

bool GOVSelectFormFromContents::SelectEndForm(GOForm&) {
  if (holdsSelection_->empty()) return false;
  const bool holds = holdsSelection_->back();
  holdsSelection_->pop_back();
  // The flag was popped, so the back is now that of the surrounding form.
  if (holds && !innermostOnly_ && !holdsSelection_->empty()) holdsSelection_->back() = true;
  return holds;
}

const GOVRegistration<GOVSelectFormFromContents> kRegisterSelectFormFromContents;
