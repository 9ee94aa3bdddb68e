#pragma once

#include "PDFObjectToolsLayer/standards/GOOutputIntentRules.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// The first part of PDF/A allows annotations colours of their own only beside an output intent for RGB. This takes them
// from those that look the same without: links with no frame or a black one, and what has an appearance. Only the sets
// of the standard have it.
class GOVChangeAnnotColors final : public GOVClass<GOVChangeAnnotColors, GOVDefaultChange> {
 public:
  GOVChangeAnnotColors();
  void VisitDocument(GODocument& document) override;  // selected or not
  Result ChangeAnnotation(GOAnnotation& annotation) override;

 private:
  static inline const GText kName{473699, "Remove colors of annotations that PDF/A-1 does not allow"};
  static inline const GText kFinding{4311446, "Removed the unseen color of an annotation"};

  GOPDFXSupport::OutputColorSpace output_ = GOPDFXSupport::kNoOutput;  // of the current document
};
