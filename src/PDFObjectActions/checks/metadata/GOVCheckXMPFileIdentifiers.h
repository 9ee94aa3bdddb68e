#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports each of the three file identifiers that a document's XMP metadata lack.
class GOVCheckXMPFileIdentifiers final : public GOVClass<GOVCheckXMPFileIdentifiers, GOVDefaultCheck>,
                                         public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckXMPFileIdentifiers();
  void CheckDocument(GODocument& document) override;

 private:
  static inline const GText kName{494454, "Check file identifiers in document XMP metadata"};
};
