/*
 * Turns two exemption flags into a check for TrueType fonts, and passes the same two flags to the
 * description and to both comparisons, so that these speak of what is checked.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontType.h"

namespace {

// Reports texts in TrueType fonts.
class GpetFontTrueType final : public GpetItem<85> {
 public:
  GpetFontTrueType()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kTextAndClips,
                  .oldSection = 1015,
                  .oldItem = 18000}) {}

 private:
  // The base class is complete before these initialisers run, so each setting can be handed this.
  GpetBool ignoreComposite_{this, 18004, "IgnoreComposite", false, 34004};
  GpetBool ignoreOpenType_{this, 18005, "IgnoreOpenType", false, 34005};
  GpetBool editorFlag_{this, 18000, "EditorFlag", true};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Check<GOVCheckFontType>(GOVSelectFontType::kTrueType, ignoreComposite_, ignoreOpenType_);
  }
  void Describe(GpetItemDescription& lines) const override {
    GpetDescribeFlagPair(kHeading, ignoreComposite_, ignoreOpenType_, lines);
  }
  bool Matches(const GpetOther& other) const override {
    // Compares the two flags that CreateChecks passes on; a further flag given to the check
    // belongs here too.
    return SameParameters(other, ignoreComposite_, ignoreOpenType_);
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    // Works on exemptions, not on equality: an item that ignores more fonts reports fewer texts.
    return CoversExemptions(other, ignoreComposite_, ignoreOpenType_);
  }

  static inline const GText kName{204674, "Font is TrueType"};
  static inline const GText kDescription{203500, "Some older output devices have trouble with TrueType fonts."};
  static inline const GText kHeading{200810, "TrueType font is used"};
};

const GpetRegistration<GpetFontTrueType> kRegisterFontTrueType;

}  // namespace
