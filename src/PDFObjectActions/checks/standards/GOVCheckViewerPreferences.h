#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports viewer preferences that would hide the bleed of a document that has one.
class GOVCheckViewerPreferences final : public GOVClass<GOVCheckViewerPreferences, GOVDefaultCheck>,
                                        public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckViewerPreferences();
  void CheckDocument(GODocument& document) override;

 private:
  static inline const GText kName{433110, "Check PDF/X viewer preferences"};
  static inline const GText kFinding{4309960, "%Preference% viewer preference is present and set to %PageBox%"};
};
