#pragma once

#include "PDFObjectActions/support/GOVDocumentAlone.h"

// Selects a document whose XMP metadata lack one of the three file identifiers.
class GOVSelectXMPFileIdentifiers final : public GOVClass<GOVSelectXMPFileIdentifiers, GOVDocumentAlone> {
 public:
  GOVSelectXMPFileIdentifiers();
  bool Judge(GODocument& document) override;

 private:
  static inline const GText kName{433310, "Select document if XMP file identifiers are not present"};
};
