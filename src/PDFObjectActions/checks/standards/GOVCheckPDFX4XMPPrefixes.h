#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports each standard namespace that a document's XMP metadata call by another prefix than PDF/X-4 prescribes.
class GOVCheckPDFX4XMPPrefixes final : public GOVClass<GOVCheckPDFX4XMPPrefixes, GOVDefaultCheck>,
                                       public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckPDFX4XMPPrefixes();
  void CheckDocument(GODocument& document) override;

 private:
  static inline const GText kName{433320, "Check if document XMP name spaces use correct prefix"};
  static inline const GText kFinding{4310385,
                                     "Document XMP name space <%NamespaceURI%> uses prefix %UsedNamespacePrefix%, "
                                     "should be %RequiredNamespacePrefix%"};
};
