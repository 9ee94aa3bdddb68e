#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Sets a document's PDF version, up or down. What the document holds stays as it is.
class GOVChangePDFVersion final : public GOVClass<GOVChangePDFVersion, GOVDefaultChange> {
 public:
  explicit GOVChangePDFVersion(std::int32_t major = 1, std::int32_t minor = 3);
  Result ChangeDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  void Fields(GOVFields& f) override;
  void CreateMessages() override;

  static inline const GText kName{492895, "Change PDF version"};
  static inline const GText kFinding{
      4308525, "Changed Acrobat version to %AcrobatVersion%.0 (PDF version %PDFVersionMajor%.%PDFVersionMinor%)"};
  static inline const GText kReadout{308525, "Changed Acrobat version to %1.0 ( PDF version %2.%3)"};

  std::int32_t major_, minor_;
};
