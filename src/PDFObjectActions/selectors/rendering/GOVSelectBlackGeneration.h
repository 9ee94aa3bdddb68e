#pragma once

#include "PDFObjectActions/support/state/GOVPurpose.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects elements that have a black-generation function of their own.
class GOVSelectBlackGeneration final : public GOVClass<GOVSelectBlackGeneration, GOVDefaultSelect> {
 public:
  explicit GOVSelectBlackGeneration(GOVPurpose purpose = kGOVForAll);
  bool SelectElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override { f("Purpose", 1, purpose_); }

  GOVPurpose purpose_;
};
