#pragma once

#include "PDFObjectActions/support/GOVDocumentAlone.h"

// Selects a document whose XMP metadata call a standard namespace by another prefix than PDF/X-4 prescribes.
class GOVSelectPDFX4XMPPrefixes final : public GOVClass<GOVSelectPDFX4XMPPrefixes, GOVDocumentAlone> {
 public:
  GOVSelectPDFX4XMPPrefixes();
  bool Judge(GODocument& document) override;

 private:
  static inline const GText kName{433330, "Select if document XMP contains an invalid name space prefix"};
};
