/*
 * Declares a document check without settings, whose one finding takes no values because the
 * absence of the stream is all there is to tell.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVCheck.h"

// Reports a document without a metadata stream.
class GOVCheckMetadataPresent final : public GOVClass<GOVCheckMetadataPresent, GOVDefaultCheck>,
                                      public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckMetadataPresent();
  void CheckDocument(GODocument& document) override;

 private:
  static inline const GText kName{473600, "Check presence of document metadata stream"};
  static inline const GText kFinding{4310710, "Document has no metadata stream"};
};
