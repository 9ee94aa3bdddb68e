#pragma once

#include "PDFObjectActions/support/spots/GOVSpotSpaceChange.h"

// Gives spot colours an alternate space of CMYK in which they look as before.
class GOVChangeConvertAltToCMYK final : public GOVClass<GOVChangeConvertAltToCMYK, GOVSpotSpaceChange> {
 public:
  // Whether an alternate of DeviceGray is good too.
  explicit GOVChangeConvertAltToCMYK(bool ignoreGray = false);

 private:
  void Fields(GOVFields& f) override { f("IgnoreGray", 1, ignoreGray_, 2, false); }
  Replacement ReplaceSpace(const GSharedObject<GOSpecialColorSpace>& space, GOColorUse use) override;
  bool NeedsConversion(const GOSpecialColorSpace& space) const;

  static inline const GText kName{492720, "Convert alternate color space to CMYK"};
  static inline const GText kFinding{4308495, "Converted alternate color space to CMYK"};
  static inline const GText kReadout{308495, "Converted alternate color space to CMYK"};
  static inline const GText kTooManyColorants{4380410, "DeviceN color space has too many colorants for a conversion"};

  bool ignoreGray_;
};
