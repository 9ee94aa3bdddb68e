#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports annotations with another appearance than the one look that PDF/A allows, and forms that ask viewers to draw
// their fields.
class GOVCheckAppearances final : public GOVClass<GOVCheckAppearances, GOVDefaultCheck>,
                                  public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  // From its second part on PDF/A also wants that all annotations but links and pop-ups have one.
  explicit GOVCheckAppearances(bool mustHaveOne = false);
  void CheckDocument(GODocument& document) override;
  void CheckAnnotation(GOAnnotation& annotation) override;

 private:
  static inline const GText kName{433385, "Check appearances of annotations and interactive form fields"};
  static inline const GText kBadAppearance{4310495, "Annotation appearance not according to PDF/A"};
  static inline const GText kNeedAppearances{4310496,
                                             "Document interactive form fields cannot have a custom appearance"};

  bool mustHaveOne_;  // not stored
};
