/*
 * Checks for Type 3 fonts without any settings, so unlike the items for the other two font types
 * it describes itself in one fixed line and overrides no comparison.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontType.h"

namespace {

// Reports texts in Type 3 fonts.
class GpetFontType3 final : public GpetItem<87> {
 public:
  GpetFontType3()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kTextAndClips,
                  .oldSection = 1015,
                  .oldItem = 18002}) {}

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // No exemptions are passed, so the check falls back on its own defaults for them.
    list.Check<GOVCheckFontType>(GOVSelectFontType::kType3);
  }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kLine); }

  static inline const GText kName{204676, "Font is Type 3"};
  static inline const GText kDescription{203502, "The letters of such fonts may be pictures of low resolution."};
  static inline const GText kLine{200812, "Type 3 font is used"};
};

const GpetRegistration<GpetFontType3> kRegisterFontType3;

}  // namespace
