/*
 * Passes one chosen suffix to both the check and the renaming, so what is reported and what is
 * written go by the same choice. The check is always added, the fix only when its flag is set. The
 * description follows the same flag.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/spots/GOVCheckSpotSuffix.h"
#include "PDFObjectActions/fixes/spots/GOVChangeSpotSuffix.h"

namespace {

// Reports spot colours whose names have another suffix of colour books than the wanted one, and can rename them.
class GpetSpotColorBadSuffix final : public GpetItem<60> {
 public:
  GpetSpotColorBadSuffix()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .fixes = GpetScope::kAll,
                  .oldSection = 1009,
                  .oldItem = 12005}) {}

 private:
  GpetBool editorFlag_{this, 11062, "EditorFlag", true};
  // Starts with CV. The last word, none, asks for names without a suffix.
  GpetChoice<GOVSpotSuffix> suffix_{this, 11061, "Suffix", "CV CVC CVU CVS CVP C U M none", kGOVSuffixCV, 40100};
  GpetBool fix_{this, 11059, "Fix", false, 12202};

  void CreateChecks(const GmProfile&, GpetList& list) const override { list.Check<GOVCheckSpotSuffix>(*suffix_); }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) list.Fix<GOVChangeSpotSuffix>(*suffix_);
  }
  void Describe(GpetItemDescription& lines) const override {
    const GLngMessage word = GpetSpotSuffixMessageText(suffix_);
    lines.Check(kSuffix, kMustBe, word);
    // For kGOVNoSuffix the check line keeps its usual word, but %1 becomes kNothing here, which
    // gives "Change the suffix to nothing".
    if (fix_) lines.Fix(GLngMessage(kChange).AddArgMessage(suffix_ == kGOVNoSuffix ? GLngMessage(kNothing) : word));
  }
  // fix_ is left out: two items that want the same suffix match even if only one of them renames.
  bool Matches(const GpetOther& other) const override { return suffix_.IsSameIn(other); }

  static inline const GText kName{204659, "Suffix of spot colors"};
  static inline const GText kDescription{203762, "Names with different suffixes get plates of their own."};
  static inline const GText kSuffix{201591, "Suffix of a spot color"};
  static inline const GText kMustBe{201592, "must be"};
  static inline const GText kChange{201575, "Change the suffix to %1"};
  static inline const GText kNothing{201585, "nothing"};
};

const GpetRegistration<GpetSpotColorBadSuffix> kRegisterSpotColorBadSuffix;

}  // namespace
