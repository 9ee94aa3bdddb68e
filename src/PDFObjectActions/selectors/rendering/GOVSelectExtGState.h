#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects elements by one device-dependent entry of their graphics state.
class GOVSelectExtGState final : public GOVClass<GOVSelectExtGState, GOVDefaultSelect> {
 public:
  enum Property : std::int32_t { kNothing, kNonPDFXHalftone, kTransferFunction, kHalftonePhase };

  explicit GOVSelectExtGState(Property property = kNothing);
  bool SelectElement(GOElement& element) override;
  // PDF/X allows the types 1 and 5 without a name, and wants a transfer function for each spot colorant.
  static bool HasNonPDFXHalftone(const GOElement& element);

 private:
  void Fields(GOVFields& f) override { f("Type", 1, property_); }

  static inline const GText kName{472300, "Select by graphic state attributes"};

  Property property_;
};
