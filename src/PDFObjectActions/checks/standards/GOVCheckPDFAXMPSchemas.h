#pragma once

#include "PDFObjectToolsLayer/standards/GOStandardCode.h"
#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports how many XMP properties of a document are not described as PDF/A demands, when the run ends.
class GOVCheckPDFAXMPSchemas final : public GOVClass<GOVCheckPDFAXMPSchemas, GOVDefaultCheck>,
                                     public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  explicit GOVCheckPDFAXMPSchemas(GOPDFXSupport::StandardCode standard = GOPDFXSupport::kPDFA1);
  void CheckEndVisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override { f("Version", 1, standard_); }

  static inline const GText kName{494495, "Check for XMP schema definitions as required by PDF/A"};
  static inline const GText kFinding{
      4310497, "%Occurrences% XMP schema descriptions are wrong or not embedded in the metadata streams"};

  GOPDFXSupport::StandardCode standard_;
};
