/*
 * Reports the chosen states of the Trapped flag with one check each, and can set the flag to a
 * fixed state. The three switches are gathered in one list that serves both the checks and the
 * fix, so both deal with the same documents. Comparing items looks at these switches alone and
 * leaves the fix aside.
 */
#include "MutatorLayer/itemcore/GpetDocumentSteps.h"
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/items/GpetRepairTexts.h"
#include "PDFObjectActions/checks/metadata/GOVCheckTrappedFlag.h"

namespace {

// Reports documents by what they say about trapping, and can set that.
class GpetTrapnetAnnotation final : public GpetItem<14> {
 public:
  GpetTrapnetAnnotation()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1000,
                  .oldItem = 3014}) {}

 private:
  // The order has to agree with the words of fixState_ and with the lists given to Pick, which are
  // all in the order unknown, false, true.
  enum State : std::int32_t { kUnknown, kFalse, kTrue };

  GpetBool unknown_{this, 3008, "Unknown", false, 3015};
  GpetBool notTrapped_{this, 3009, "NotTrapped", false, 3016};
  GpetBool trapped_{this, 3010, "Trapped", false, 3017};
  GpetBool fix_{this, 3016, "Fix", false, 3203};
  GpetChoice<State> fixState_{this, 3017, "FixState", "unknown notTrapped trapped", kFalse, 3204};

  // The list is empty if no switch is on. With unknown_ and notTrapped_ on it holds two states,
  // which gives two checks.
  std::vector<GODocument::TrappedState> GetReportedStates() const {
    std::vector<GODocument::TrappedState> states;
    if (unknown_) states.push_back(GODocument::kTrappedUnknown);
    if (notTrapped_) states.push_back(GODocument::kNotTrapped);
    if (trapped_) states.push_back(GODocument::kTrapped);
    return states;
  }
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    for (const GODocument::TrappedState state : GetReportedStates()) list.Check<GOVCheckTrappedFlag>(state);
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    // Guards against a stored value outside the enumeration, for which the three states passed to
    // Pick have no entry. No fix is added then.
    const bool isKnown = fixState_ == kUnknown || fixState_ == kFalse || fixState_ == kTrue;
    if (!fix_ || !isKnown) return;
    // The first list says which states are to be changed, the picked value what they become.
    GpetSetTrappedState(list, GetReportedStates(),
                        fixState_.Pick({GODocument::kTrappedUnknown, GODocument::kNotTrapped, GODocument::kTrapped}));
  }

  void Describe(GpetItemDescription& lines) const override {
    using namespace GpetRepairText;
    lines.Check(kFlagIs);
    lines.CheckIf(unknown_, kIsUnknown);
    lines.CheckIf(notTrapped_, kIsFalse);
    lines.CheckIf(trapped_, kIsTrue);
    lines.FixIf(fix_, kSetTrapped);
    // These words are the texts from GpetRepairText, not the states of the same kind in
    // GODocument. A value without a word leaves only the general line.
    if (const GText word = fixState_.Pick({kTrappedUnknown, kTrappedFalse, kTrappedTrue}); fix_ && word)
      lines.Fix(word);
  }

  bool Matches(const GpetOther& other) const override { return SameParameters(other, unknown_, notTrapped_, trapped_); }
  // Coverage goes by switch: an item with unknown_ and trapped_ on covers one with trapped_ alone,
  // but not one with notTrapped_.
  bool IsMatchedBy(const GpetOther& other) const override {
    return CoversFlags(other, unknown_, notTrapped_, trapped_);
  }

  static inline const GText kName{204600, "Trapped flag"};
  static inline const GText kDescription{203418, "Trapping twice, or not at all, spoils the print."};
  static inline const GText kFlagIs{200256, "Trapped flag is"};
  static inline const GText kIsUnknown{200257, "unknown"};
  static inline const GText kIsFalse{200258, "false"};
  static inline const GText kIsTrue{200259, "true"};
};

const GpetRegistration<GpetTrapnetAnnotation> kRegisterTrapnetAnnotation;

}  // namespace
