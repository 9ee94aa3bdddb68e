#pragma once

#include "PDFObjectActions/support/state/GOVPurpose.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects elements that have an undercolour-removal function of their own. Only its check makes it.
class GOVSelectUnderColorRemoval final : public GOVClass<GOVSelectUnderColorRemoval, GOVDefaultSelect> {
 public:
  explicit GOVSelectUnderColorRemoval(GOVPurpose purpose = kGOVForAll);
  bool SelectElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override { f("Purpose", 1, purpose_); }

  GOVPurpose purpose_;
};
