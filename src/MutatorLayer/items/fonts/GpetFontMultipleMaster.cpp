/*
 * Reports multiple master fonts through the general check for font types, with the type fixed in
 * the code. Nothing can be set and nothing is repaired.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontType.h"

namespace {

// Reports texts in multiple master fonts.
class GpetFontMultipleMaster final : public GpetItem<88> {
 public:
  // The scope limits the check to text and clips, and the two old numbers tie the item to its
  // place in older profiles.
  GpetFontMultipleMaster()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kTextAndClips,
                  .oldSection = 1015,
                  .oldItem = 18003}) {}

 private:
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckFontType>(GOVSelectFontType::kMultipleMaster);
  }
  void Describe(GpetItemDescription& lines) const override { lines.Check(kLine); }

  static inline const GText kName{204677, "Font is multiple master"};
  static inline const GText kDescription{203503, "Few output devices know multiple master fonts."};
  static inline const GText kLine{200813, "Multiple master font is used"};
};

const GpetRegistration<GpetFontMultipleMaster> kRegisterFontMultipleMaster;

}  // namespace
