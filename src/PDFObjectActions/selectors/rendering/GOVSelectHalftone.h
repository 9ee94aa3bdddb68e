#pragma once

#include "PDFObjectActions/support/state/GOVPurpose.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects elements that have a halftone of their own. Only its check makes it.
class GOVSelectHalftone final : public GOVClass<GOVSelectHalftone, GOVDefaultSelect> {
 public:
  explicit GOVSelectHalftone(GOVPurpose purpose = kGOVForAll);
  bool SelectElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override { f("Purpose", 1, purpose_); }

  GOVPurpose purpose_;
};
