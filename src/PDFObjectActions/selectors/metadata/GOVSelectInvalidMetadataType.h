#pragma once

#include "PDFObjectActions/support/GOVDocumentAlone.h"

// Selects a document whose XMP metadata have a value of another type than its schema says.
class GOVSelectInvalidMetadataType final : public GOVClass<GOVSelectInvalidMetadataType, GOVDocumentAlone> {
 public:
  GOVSelectInvalidMetadataType();
  bool Judge(GODocument& document) override;

 private:
  static inline const GText kName{473665, "Select document if document XMP metadata contains invalid types"};
};
