#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Adds to XMP metadata the descriptions of their schemas that PDF/A demands, as far as the library has them.
class GOVChangePDFAXMPSchemas final : public GOVClass<GOVChangePDFAXMPSchemas, GOVDefaultChange> {
 public:
  GOVChangePDFAXMPSchemas();
  // For conversions to other standards, which add metadata of their own. Not stored.
  void SetOnlyForPDFA() { onlyForPDFA_ = true; }
  Result ChangeEndVisitDocument(GODocument& document) override;

 private:
  static inline const GText kName{473610, "Fix PDF/A extension schema definitions in document XMP metadata"};
  static inline const GText kFinding{4310720, "Fixed PDF/A extension schema definitions in document XMP metadata"};

  bool onlyForPDFA_ = false;  // documents that do not say that they are PDF/A stay as they are
};
