#pragma once

#include "PDFObjectActions/support/colour/GOVPrepressSupport.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectActions/support/state/GOVPurpose.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Works transfer functions into the colours of elements and takes them off, so that the print stays the same. What
// would need another colour space for that is reported and left alone. Shadings are always treated.
class GOVChangeApplyTR final : public GOVClass<GOVChangeApplyTR, GOVDefaultChange> {
 public:
  // Paths have another bit here than in GOVElementBits.
  enum Objects : std::int32_t { kPaths = 0x400, kTexts = GOVElementBits::kTexts, kImages = GOVElementBits::kImages };

  explicit GOVChangeApplyTR(std::int32_t objects = kPaths | kTexts | kImages,
                            GOVPrepressSupport::SpotMode spots = GOVPrepressSupport::kIgnoreSpots);
  void EndRun() override { images_.Reset(); }
  Result ChangeElement(GOElement& element) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;
  bool Treats(const GOElement& element) const;
  GOVPrepressSupport::Verdict ApplyToColors(GOElement& element) const;
  GOVPrepressSupport::Verdict ApplyToSamples(GOElement& element);

  std::int32_t objects_;
  GOVPrepressSupport::SpotMode spots_;
  GOVWork<GOVImageMemo> images_;
};
