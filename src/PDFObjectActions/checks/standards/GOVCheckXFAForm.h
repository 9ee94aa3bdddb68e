#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document with an XFA form, and on request one that asks to have it rendered. Where a standard allows such
// forms, the latter alone counts: other viewers show a page there that asks to wait, and it would print.
class GOVCheckXFAForm final : public GOVClass<GOVCheckXFAForm, GOVDefaultCheck>,
                              public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckXFAForm(bool logNeedsRendering = false, bool isFormAllowed = false);
  void CheckDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override { f("LogNeedsRendering", 1, logNeedsRendering_, 2); }

  static inline const GText kName{494468, "Check for XFA forms"};
  static inline const GText kFinding{4310215, "Document contains an XFA form"};
  static inline const GText kNeedsRendering{4310850, "Document contains NeedsRendering for XFA forms"};

  bool logNeedsRendering_;
  bool isFormAllowed_;  // not stored
};
