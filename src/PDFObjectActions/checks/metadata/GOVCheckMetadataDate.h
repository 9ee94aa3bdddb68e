#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document whose XMP metadata do not say when they were last changed.
class GOVCheckMetadataDate final : public GOVClass<GOVCheckMetadataDate, GOVDefaultCheck>,
                                   public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckMetadataDate();
  void CheckDocument(GODocument& document) override;

 private:
  static inline const GText kName{433220, "Check if date is present in document XMP metadata"};
  static inline const GText kFinding{4310280, "Date is missing from document XMP metadata"};
};
