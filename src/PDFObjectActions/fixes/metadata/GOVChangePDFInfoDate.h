/*
 * Declares the fix for five-digit years, with one set of texts for new findings and another for
 * older records.
 */
#pragma once

#include "VisitorFrameworkLayer/kinds/GOVChange.h"

// Mends dates in which the year 2000 is written 19100.
class GOVChangePDFInfoDate final : public GOVClass<GOVChangePDFInfoDate, GOVDefaultChange> {
 public:
  GOVChangePDFInfoDate();
  Result ChangeDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;

 private:
  static inline const GText kName{400439, "Make PDF info date Y2K compliant"};
  static inline const GText kFinding{4301009, "Resolved Y2K problem in the %DateType%"};
  // This and the next text are put in for DateType in kFinding, alone or together.
  static inline const GText kCreation{4309447, "creation date"};
  static inline const GText kModification{4309448, "modification date"};
  // Older records have a flag for each date, so each has a whole sentence here.
  static inline const GText kCreationReadout{301009, "Resolved Y2K problem in the creation date"};
  static inline const GText kModificationReadout{301010, "Resolved Y2K problem in the modification date"};
};
