#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports how many XMP packets of a document are stored with a filter.
class GOVCheckMetadataFilter final : public GOVClass<GOVCheckMetadataFilter, GOVDefaultCheck>,
                                     public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckMetadataFilter();
  void CheckEndVisitDocument(GODocument& document) override;

 private:
  static inline const GText kName{494452, "Check if metadata streams do not have a compression filter"};
  static inline const GText kFinding{4310170, "%Occurences% metadata streams with compression filters have been found"};
};
