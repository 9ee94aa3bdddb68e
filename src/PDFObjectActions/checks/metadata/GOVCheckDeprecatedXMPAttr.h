#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports how many XMP packets of a document have "bytes" or "encoding" in their header.
class GOVCheckDeprecatedXMPAttr final : public GOVClass<GOVCheckDeprecatedXMPAttr, GOVDefaultCheck>,
                                        public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckDeprecatedXMPAttr();
  void CheckEndVisitDocument(GODocument& document) override;

 private:
  static inline const GText kName{494455, "Check for deprecated attributes in XMP metadata"};
  static inline const GText kFinding{4310180,
                                     "%Occurrences% XMP metadata streams with deprecated attributes have been found"};
};
