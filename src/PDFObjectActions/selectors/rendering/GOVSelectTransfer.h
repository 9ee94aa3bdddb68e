#pragma once

#include "PDFObjectActions/support/state/GOVPurpose.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects elements that have transfer functions; for the last two purposes also the end of a document in whose page
// resources there is one. Only its check makes it.
class GOVSelectTransfer final : public GOVClass<GOVSelectTransfer, GOVDefaultSelect> {
 public:
  explicit GOVSelectTransfer(GOVPurpose purpose);
  bool SelectElement(GOElement& element) override;
  bool SelectEndVisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override {
    f("Purpose", 1, purpose_);
    f.Since(2, purpose_ >= kGOVForNonDefaultTransfers);
  }

  GOVPurpose purpose_;
};
