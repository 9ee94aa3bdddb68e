#pragma once

#include "PDFObjectActions/support/colour/GOVRequiredColors.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects what is painted with other inks than those of a set.
class GOVSelectColorSet final : public GOVClass<GOVSelectColorSet, GOVDefaultSelect> {
 public:
  explicit GOVSelectColorSet(const GOVRequiredColors& set = {});
  bool SelectElement(GOElement& element) override;
  const GOVRequiredColors& GetSet() const { return set_; }

 private:
  void Fields(GOVFields& f) override { set_.Fields(f); }

  static inline const GText kName{492815, "Select required color set"};

  GOVRequiredColors set_;
};
