#pragma once

#include "PDFObjectActions/support/GOColorSpaceKinds.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects what is painted in spot colours whose alternate space is of one of these kinds.
class GOVSelectSpotAltSpace final : public GOVClass<GOVSelectSpotAltSpace, GOVDefaultSelect> {
 public:
  // All but DeviceCMYK and DeviceGray.
  GOVSelectSpotAltSpace();
  explicit GOVSelectSpotAltSpace(const GOColorSpaceKinds& kinds);
  const GOColorSpaceKinds& GetKinds() const { return kinds_; }
  bool CheckSettings(GString& message) const override;
  bool SelectElement(GOElement& element) override;

 private:
  void Fields(GOVFields& f) override;

  static inline const GText kName{492960, "Select spot color by alternate color space"};
  static inline const GText kNoKinds{492962, "Line %1: No color spaces selected"};

  GOColorSpaceKinds kinds_;
};
