/*
 * Checks for Type 1 fonts with the same check class as the TrueType item, but with settings, texts
 * and a selected type of its own; both exemptions are off by default, so a new item leaves nothing
 * out.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontType.h"

namespace {

// Reports texts in Type 1 fonts.
class GpetFontType1 final : public GpetItem<86> {
 public:
  GpetFontType1()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kTextAndClips,
                  .oldSection = 1015,
                  .oldItem = 18001}) {}

 private:
  GpetBool ignoreComposite_{this, 18006, "IgnoreComposite", false, 34006};
  GpetBool ignoreOpenType_{this, 18007, "IgnoreOpenType", false, 34007};
  GpetBool editorFlag_{this, 18001, "EditorFlag", true};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    // Composite comes first, then OpenType. Both flags have the same type, so the compiler would
    // not notice if they were swapped, but the exemptions would change places.
    list.Check<GOVCheckFontType>(GOVSelectFontType::kType1, ignoreComposite_, ignoreOpenType_);
  }
  void Describe(GpetItemDescription& lines) const override {
    GpetDescribeFlagPair(kHeading, ignoreComposite_, ignoreOpenType_, lines);
  }
  bool Matches(const GpetOther& other) const override {
    // Takes the flags in the order that the check and the description use.
    return SameParameters(other, ignoreComposite_, ignoreOpenType_);
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    return CoversExemptions(other, ignoreComposite_, ignoreOpenType_);
  }

  static inline const GText kName{204675, "Font is Type 1"};
  static inline const GText kDescription{203501, "Current programs support Type 1 fonts less and less."};
  static inline const GText kHeading{200811, "Type 1 font is used"};
};

const GpetRegistration<GpetFontType1> kRegisterFontType1;

}  // namespace
