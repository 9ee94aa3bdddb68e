#pragma once

#include "PDFObjectActions/fixes/colour/GOVManagedRemap.h"

// Turns DeviceGray into the black ink of DeviceCMYK, whatever the colour-management settings are.
class GOVChangeGrayToCMYKBlack final : public GOVClass<GOVChangeGrayToCMYKBlack, GOVManagedRemap> {
 public:
  GOVChangeGrayToCMYKBlack();
  void ExpandInto(GOVisitorList& list) const override;

 private:
  static inline const GText kName{433390, "Change Gray to CMYK Black"};
};
