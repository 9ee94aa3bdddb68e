#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Takes halftone phases off elements, and at the end out of all graphics states of the file.
class GOVChangeRemoveHTP final : public GOVClass<GOVChangeRemoveHTP, GOVDefaultChange> {
 public:
  GOVChangeRemoveHTP()
      : GOVClass({.id = 3189,
                  .name = kName,
                  .finding = kFinding,
                  .certify = GOVCertify::kRenderingContent,
                  .kinds = GOVKinds::kAllContents - GOVKinds::kSoftMaskContent}) {}
  Result ChangeElement(GOElement& element) override;
  Result ChangeEndVisitDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  static inline const GText kName{492750, "Remove halftone phase"};
  static inline const GText kFinding{4308500, "Removed halftone phase"};
  static inline const GText kReadout{308500, "Removed halftone phase"};
};
