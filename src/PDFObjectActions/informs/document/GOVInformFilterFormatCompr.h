#pragma once

#include "VisitorFrameworkLayer/kinds/GOVInform.h"

// Tells which filters the document's streams have, and whether all their data are ASCII. Metadata do not count.
class GOVInformFilterFormatCompr final : public GOVClass<GOVInformFilterFormatCompr, GOVDefaultInform> {
 public:
  GOVInformFilterFormatCompr();
  void InformEndVisitDocument(GODocument& document) override;
  bool InterpretRecord(GrReportDataV1& data) override;
};
