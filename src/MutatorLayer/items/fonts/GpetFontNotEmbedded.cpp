/*
 * Reports fonts that are not embedded and can embed them, completely or as subsets. GetFonts
 * gathers the exemptions into one value that both the check and the fix use, so that the fix
 * reaches the same fonts as the report. The same exemptions decide how two items compare, while
 * the settings of the fix play no part in that.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetTextSteps.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontEmbedded.h"

namespace {

// Reports texts whose font is not embedded, and can embed it.
class GpetFontNotEmbedded final : public GpetItem<95> {
 public:
  // No scope is given, as GetFonts().Select chooses the texts.
  GpetFontNotEmbedded()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1018, .oldItem = 21001}) {}

 private:
  enum Embedding : std::int32_t { kComplete, kSubset };

  GpetBool ignoreStandard_{this, 18010, "IgnoreStandardFonts", false, 21002};
  GpetBool ignoreEmulated_{this, 18011, "IgnoreEmulatedFonts", false, 21003};
  GpetBool onlyInBox_{this, 18012, "OnlyInsideBox", false, 21004};
  // Has a meaning only while onlyInBox_ is on; the code below ignores it otherwise.
  GpetPageBox box_{this, 18013, "PageBox", GpetBox::kTrim, 21005};
  GpetBool fix_{this, 18016, "Fix", false, 21201};
  GpetChoice<Embedding> embedding_{this, 18017, "Embed", "complete subset", kComplete, 21202};

  GpetUnembeddedFonts GetFonts() const {
    // An empty optional stands for no limit by a box, so a box that is set but switched off has no
    // effect.
    return {ignoreStandard_, ignoreEmulated_, onlyInBox_ ? std::optional(box_.GetType()) : std::nullopt};
  }
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    GetFonts().Select(list);
    // The argument is the demand, so fonts that are not embedded are the ones reported.
    list.Check<GOVCheckFontEmbedded>(/*mustBeEmbedded=*/true);
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // Anything but kComplete embeds subsets.
    if (fix_) GpetEmbedFonts(list, GetFonts(), /*asSubsets=*/embedding_ != kComplete);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kNotEmbedded);
    lines.CheckIf(ignoreStandard_, kIgnoreStandard);
    lines.CheckIf(ignoreEmulated_, kIgnoreEmulated);
    if (onlyInBox_) lines.Check(kOnlyInBox, GpetKindMessageText(box_.GetType()));
    lines.FixIf(fix_, kEmbed);
    lines.FixIf(fix_ && embedding_ == kComplete, kCompletely);
    lines.FixIf(fix_ && embedding_ == kSubset, kAsSubset);
  }

  bool Matches(const GpetOther& other) const override {
    // Once SameParameters holds, both items agree on onlyInBox_. If it is off, their boxes may
    // differ without making the items different.
    return SameParameters(other, ignoreStandard_, ignoreEmulated_, onlyInBox_) && (!onlyInBox_ || box_.IsSameIn(other));
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    // This item may be the stricter one: without exemptions it covers another that ignores the
    // standard fonts. If it is limited to a box itself, the boxes have to be the same, since the
    // code does not work out whether one box contains the other.
    return CoversExemptions(other, ignoreStandard_, ignoreEmulated_, onlyInBox_) &&
           (!onlyInBox_ || box_.IsSameIn(other));
  }

  // The lines for the box and for embedding continue the ones before them, so their wording
  // depends on the order in Describe.
  static inline const GText kName{204690, "Font is not embedded"};
  static inline const GText kDescription{203525, "A font that is not in the file may be replaced by another in print."};
  static inline const GText kNotEmbedded{201012, "Font is not embedded"};
  static inline const GText kIgnoreStandard{201013, "Ignore the 14 standard fonts"};
  static inline const GText kIgnoreEmulated{201014, "Ignore fonts that can be emulated"};
  static inline const GText kOnlyInBox{201015, "Ignore text that lies outside the"};
  static inline const GText kEmbed{201041, "Embed the font"};
  static inline const GText kCompletely{201018, "completely"};
  static inline const GText kAsSubset{201019, "as a subset"};
};

const GpetRegistration<GpetFontNotEmbedded> kRegisterFontNotEmbedded;

}  // namespace
