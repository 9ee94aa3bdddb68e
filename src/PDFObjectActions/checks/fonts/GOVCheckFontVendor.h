#pragma once

#include "PDFObjectActions/support/fonts/GOVFontCheck.h"

// Reports texts whose font is not from a vendor where it must be, or else those whose font is.
class GOVCheckFontVendor final : public GOVClass<GOVCheckFontVendor, GOVFontCheck> {
 public:
  explicit GOVCheckFontVendor(const GString& vendor = GString(), bool mustBeFromVendor = true);

 private:
  void Fields(GOVFields& f) override {
    f("CheckFontData", data_);
    f(1, data_.first);
    f(2, data_.second);
  }
  void FieldsChanged() override;
  void CreateMessages() override { Constant("FontVendor", data_.first); }
  void InterpretEntry(GOVOldEntry& entry) override;

  static inline const GText kName{492730, "Check font vendor"};
  static inline const GText kFromVendor{4308497, "Font from vendor %FontVendor% is used"};
  static inline const GText kFromOthers{4308498, "Font is used which is not from vendor %FontVendor%"};
  static inline const GText kOldFromVendor{308497, "Font from vendor %1 is used"};
  static inline const GText kOldFromOthers{308498, "Font is used which is not from vendor %1"};

  GPair<GString, bool> data_;  // the vendor, and whether fonts must be from there
};
