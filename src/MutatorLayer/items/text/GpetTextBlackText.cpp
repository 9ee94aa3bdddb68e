/*
 * Adds a check for black text that does not overprint, and a fix if that is switched on. Both get
 * their size limit from GetLargestSize, so the fix covers the same sizes as the check. The fix is
 * added in two stages, normal and last.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetTextSteps.h"
#include "MutatorLayer/items/GpetLimitTexts.h"

namespace {

// Reports black text that knocks out, of any size or up to a limit, and can let it overprint.
class GpetTextBlackText final : public GpetItem<106> {
 public:
  GpetTextBlackText() : GpetItem({.name = kName, .description = kDescription, .oldSection = 1019, .oldItem = 22005}) {}

 private:
  GpetBool onlySmall_{this, 22003, "OnlySmallText", false, 22006};
  GpetDouble size_{this, 22004, "Size", 12, 22007};
  GpetBool fix_{this, 22005, "Fix", false, 22200};
  GpetBool editorFlag_{this, 22009, "EditorFlag", true};

  // No value means text of any size. With the default settings onlySmall_ is off, so the 12 in
  // size_ has no effect until the user turns the limit on.
  std::optional<double> GetLargestSize() const { return onlySmall_ ? std::optional<double>(size_) : std::nullopt; }

  void CreateChecks(const GmProfile&, GpetList& list) const override { GpetCheckBlackText(list, GetLargestSize()); }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (fix_) GpetOverprintBlackText(list, GetLargestSize());
  }
  // Once more: a dark color with an ICC profile may be no black before it is converted.
  void CreateLastFixes(const GmProfile& profile, GpetList& list) const override { CreateFixes(profile, list); }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kLine);
    if (onlySmall_) lines.Check(kUpTo, size_.ToText(), GpetLimitText::kPoints);
    lines.FixIf(fix_, kRepair);
  }

  // The size counts only while the limit is on: two items without a limit match even if one stores
  // 12 and the other 9.
  bool Matches(const GpetOther& other) const override {
    return onlySmall_.IsSameIn(other) && (!onlySmall_ || size_.IsSameIn(other));
  }
  // Tells whether this item covers all sizes of the other. A limit of 12 covers one of 9, but not
  // an item without a limit; an item without a limit covers both.
  bool IsMatchedBy(const GpetOther& other) const override {
    return !onlySmall_ || (onlySmall_.Of(other) && size_ >= size_.Of(other));
  }

  static inline const GText kName{204711, "Black text knocks out"};
  static inline const GText kDescription{203667, "Where the plates do not meet exactly, white edges show around it."};
  static inline const GText kLine{202420, "Black text does not overprint"};
  static inline const GText kUpTo{202421, "and is not larger than"};
  static inline const GText kRepair{202452, "Set black text to overprint"};
};

const GpetRegistration<GpetTextBlackText> kRegisterTextBlackText;

}  // namespace
