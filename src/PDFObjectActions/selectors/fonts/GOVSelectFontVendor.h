#pragma once

#include "PDFObjectActions/support/fonts/GOVFontSelect.h"

// Selects texts whose font is not from a vendor where it must be, or else those whose font is. It has no ID: its check
// makes it.
class GOVSelectFontVendor final : public GOVClass<GOVSelectFontVendor, GOVFontSelect> {
 public:
  explicit GOVSelectFontVendor(const GString& vendor = GString(), bool mustBeFromVendor = true);
  bool Judge(const GOFontResource& font) const override { return IsFromVendor(font) != mustBeFromVendor_; }

 private:
  void Fields(GOVFields& f) override {
    f("VendorName", 1, vendor_);
    f("MustBeFromVendor", 2, mustBeFromVendor_);
  }
  bool IsFromVendor(const GOFontResource& font) const;

  GString vendor_;
  bool mustBeFromVendor_;
};
