#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document whose XMP metadata have more or less than the version in the namespace that identifies PDF/X.
class GOVCheckPdfxidXMPNamespace final : public GOVClass<GOVCheckPdfxidXMPNamespace, GOVDefaultCheck>,
                                         public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckPdfxidXMPNamespace();
  void CheckDocument(GODocument& document) override;

 private:
  static inline const GText kName{494453, "Check pdfxid prefix in XMP name space"};
  static inline const GText kOtherProperty{4310175,
                                           "XMP property ( %PropertyName% ) is not valid for pdfxid name space"};
  static inline const GText kNoVersion{4310176, "Pdfxid error:GTS_PDFXVersion is missing from document XMP metadata"};
};
