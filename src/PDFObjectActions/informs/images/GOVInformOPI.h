/*
 * Declares an inform visitor that is called with each X object it visits, keeps its findings in
 * the way of its log-when-run base, and supplies the text for a run that finds nothing.
 */
#pragma once

#include "PDFObjectActions/support/GOVInformLogWhenRun.h"
#include "PDFObjectLayer/images/GOOpiInfo.h"

// Tells what the OPI dictionaries of images and forms say.
class GOVInformOPI final : public GOVClass<GOVInformOPI, GOVInformLogWhenRun> {
 public:
  GOVInformOPI();
  void InformXObject(GOXObject& object) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void CreateMessages() override;
  const GText& GetNothingFoundMessage() const override { return kNoOPI; }

  static inline const GText kName{400220, "Gather OPI information"};
  static inline const GText kNoOPI{4309870, "No OPI"};
};
