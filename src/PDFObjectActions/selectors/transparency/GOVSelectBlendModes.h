#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects elements whose blend modes all lie in a list, at first that of the standard ones; or the other elements.
class GOVSelectBlendModes final : public GOVClass<GOVSelectBlendModes, GOVDefaultSelect> {
 public:
  enum Mode : std::int32_t { kAllListed, kOneNotListed };

  explicit GOVSelectBlendModes(Mode mode = kAllListed);
  bool SelectElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{494458, "Select by blend modes"};

  Mode mode_;
  GTable<GInternedName> listed_;
};
