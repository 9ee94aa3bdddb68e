#pragma once

#include "PDFObjectActions/support/state/GOVPurpose.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects elements of one kind, or of all, that have a halftone phase; in the second case also the end of a document
// in which any graphics state has one. Only its check makes it.
class GOVSelectHalftonePhase final : public GOVClass<GOVSelectHalftonePhase, GOVDefaultSelect> {
 public:
  explicit GOVSelectHalftonePhase(std::int32_t elements = GOVElementBits::kEveryElement);
  bool SelectElement(GOElement& element) override;
  bool SelectEndVisitDocument(GODocument& document) override;

 private:
  void Fields(GOVFields& f) override { f("Purpose", 1, elements_); }

  std::int32_t elements_;
};
