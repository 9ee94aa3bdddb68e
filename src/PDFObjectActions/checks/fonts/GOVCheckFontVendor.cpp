/*
 * Keeps a vendor and a flag as one pair, and derives from it both the selector that picks the
 * fonts and the finding that words the result.
 */
#include "PDFObjectActions/checks/fonts/GOVCheckFontVendor.h"

#include "PDFObjectActions/selectors/fonts/GOVSelectFontVendor.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

GOVCheckFontVendor::GOVCheckFontVendor(const GString& vendor, bool mustBeFromVendor)
    : GOVClass({.id = 3188, .name = kName}), data_{vendor, mustBeFromVendor} {
  Ready();
}

void GOVCheckFontVendor::FieldsChanged() {
  // With the flag set, fonts from other vendors are the fault, so finding and selector must change
  // together.
  SetFinding(data_.second ? kFromOthers : kFromVendor);
  SetSelector(std::make_unique<GOVSelectFontVendor>(data_.first, data_.second));
}

void GOVCheckFontVendor::InterpretEntry(GOVOldEntry& entry) {
  // The entry's own flag picks the wording, not the setting of this check.
  constexpr std::int32_t kVendorTag = 17, kMustBeFromVendorTag = 20;
  entry.PutAtObject(
      (entry.GetBool(kMustBeFromVendorTag) ? kOldFromOthers : kOldFromVendor).Format(entry.GetSystemText(kVendorTag)));
}

const GOVRegistration<GOVCheckFontVendor> kRegisterCheckFontVendor;
