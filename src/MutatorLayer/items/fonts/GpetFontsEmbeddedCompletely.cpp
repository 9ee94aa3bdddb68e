/*
 * Checks embedded fonts in one of two opposite directions: they must be subsets, or they must be
 * complete. One choice, wanted_, steers the check, the fix and the words of the description, so
 * these stay in step. Fonts that are not embedded are left out by the selector before the check.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetTextSteps.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontComplSubset.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"

namespace {

// Reports texts whose embedded font is only a subset, or those whose font is not, and can embed it as wanted.
class GpetFontsEmbeddedCompletely final : public GpetItem<97> {
 public:
  GpetFontsEmbeddedCompletely()
      : GpetItem({.name = kName, .description = kDescription, .oldSection = 1018, .oldItem = 21006}) {}

 private:
  // The order counts: the words of the setting and the lists given to Pick follow it.
  enum Wanted : std::int32_t { kSubset, kComplete };

  GpetChoice<Wanted> wanted_{this, 18014, "MustBe", "subset complete", kComplete, 21007};
  GpetBool fix_{this, 18018, "Fix", false, 21203};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    list.Select<GOVSelectFontEmbedded>(true);
    // With the default kComplete this passes false, so subsets are reported; with kSubset it
    // passes true.
    list.Check<GOVCheckFontComplSubset>(/*mustBeSubsetted=*/wanted_ == kSubset);
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) GpetChangeSubsets(list, /*toSubsets=*/wanted_ == kSubset);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kEmbeddedFontIs);
    // The word names the fault, not the wish: kSubset gives "not a subset". An empty word adds no
    // line.
    if (const GText word = wanted_.Pick({kNotSubset, kNotComplete}); word) lines.Check(word);
    if (fix_) lines.Fix(wanted_.Pick({kMakeSubset, kMakeComplete}));
  }

  // The fix is left out, as it does not alter what is reported.
  bool Matches(const GpetOther& other) const override { return SameParameters(other, wanted_); }

  static inline const GText kName{204703, "Font is not embedded completely"};
  static inline const GText kDescription{203524,
                                         "Text can only be edited when all glyphs of its font are in the file."};
  static inline const GText kEmbeddedFontIs{201017, "Embedded font is"};
  static inline const GText kNotSubset{201042, "not a subset"};
  static inline const GText kNotComplete{201043, "not complete"};
  static inline const GText kMakeSubset{201046, "Embed only the glyphs that are used"};
  static inline const GText kMakeComplete{201045, "Embed the whole font"};
};

const GpetRegistration<GpetFontsEmbeddedCompletely> kRegisterFontsEmbeddedCompletely;

}  // namespace
