#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports each property of a document's XMP metadata whose value has another type than its schema says.
class GOVCheckMetadataType final : public GOVClass<GOVCheckMetadataType, GOVDefaultCheck>,
                                   public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckMetadataType();
  void CheckDocument(GODocument& document) override;

 private:
  static inline const GText kName{473660, "Check if document XMP metadata types are valid"};
  static inline const GText kFinding{4310760,
                                     "%MetadataProperty% in document XMP metadata is not of type \"%RequiredType%\""};
};
