/*
 * Declares a check without settings that is also a partial PDF/X check. It overrides
 * InterpretRecord, not InterpretEntry as its neighbours do, since it needs the kind of each entry
 * as well.
 */
#pragma once

#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/frame/GOVFindSelected.h"

// Reports the pages that are one separation of a composite page.
class GOVCheckSeparatedPage final : public GOVClass<GOVCheckSeparatedPage, GOVFindSelected<GOVAt::kPage>>,
                                    public GOPDFXSupport::GOPartialPDFXCheck {
 public:
  GOVCheckSeparatedPage();

 private:
  static constexpr std::int32_t kOldPageTag = 16, kOldRectTag = 17;

  bool InterpretRecord(GrReportDataV1& data) override;

  static inline const GText kName{492880, "Check for pre-separated pages"};
  // Same words as the readout but another message number: this one serves new findings, the
  // readout old records.
  static inline const GText kFinding{4308524, "Document contains pre-separated pages"};
  static inline const GText kReadout{308524, "Document contains pre-separated pages"};
};
