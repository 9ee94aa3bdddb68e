/*
 * Builds a check and an optional fix from one limit and one value, which Select turns into the
 * selection that comes first in both. Old settings kept the maximum and the minimum as two
 * entries, and ImportOldKeys takes over one of them per call. The comparisons with other items
 * look at limit and value but not at fix_.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/paths/GOVCheckLineWidth.h"
#include "PDFObjectActions/fixes/rendering/GOVChangeRenderPrecision.h"
#include "PDFObjectActions/selectors/paths/GOVSelectFlatness.h"

namespace {

// Reports line art whose flatness tolerance is above a maximum or below a minimum, and can set it to that.
class GpetLineArtFlatness final : public GpetItem<103> {
 public:
  GpetLineArtFlatness() : GpetItem({.name = kName, .description = kDescription}) {}

 private:
  enum Limit : std::int32_t { kMaximum, kMinimum };

  GpetChoice<Limit> limit_{this, 23004, "Limit", "maximum minimum", kMaximum};
  GpetDouble flatness_{this, 23005, "Flatness", 0};
  GpetBool fix_{this, 23007, "Fix", false};

  // Shared by check and fix, so that both aim at the same objects. With kMaximum and 2, a flatness
  // of 3 is selected; with kMinimum and 2, one of 1 is.
  void Select(GpetList& list) const {
    list.Select<GOVSelectFlatness>(flatness_, limit_ == kMaximum ? GOVSelectFlatness::kMore : GOVSelectFlatness::kLess);
  }
  void CreateChecks(const GmProfile&, GpetList& list) const override {
    Select(list);
    list.Check<GOVCheckFlatness>(flatness_,
                                 limit_ == kMaximum ? GOVCheckFlatness::kMaximum : GOVCheckFlatness::kMinimum);
  }
  void CreateFixes(const GmProfile&, GpetList& list) const override {
    if (!fix_) return;
    Select(list);
    // The limit is also the new value: what was selected for lying above a maximum of 2 is set to
    // 2.
    GpetFixInside<GOVChangeFlatness>(list, flatness_);
  }

  Imported ImportOldKeys(GmProfile& old) override {
    // The || stops at the first entry that is set. If both are set, the maximum is imported and
    // the minimum stays in the old profile.
    if (ImportLimit(old, kMaximum, 23007, 23008, 23202) || ImportLimit(old, kMinimum, 23009, 23010, 23203)) {
      return kOneOfSeveral;
    }
    // Reached when neither entry could be imported, so the keys of both are dropped together.
    GmtRemoveOldKeys(old, {23007, 23008, 23202, 23009, 23010, 23203});
    return kNothing;
  }
  bool ImportLimit(GmProfile& old, Limit limit, std::int32_t item, std::int32_t flatness, std::int32_t fix) {
    constexpr std::int32_t kOldLineArtSection = 1020;
    // The key of the section and that of the entry must both be set. Otherwise the method returns
    // before it changes a parameter or the old profile.
    if (!GmtIsOldKeySet(old, kOldLineArtSection) || !GmtIsOldKeySet(old, item)) return false;
    ImportOldState(old, item);
    flatness_.Import(old, flatness);
    fix_.Import(old, fix);
    limit_.Set(limit);
    // Removing the entry's key keeps the same entry from being found again by a later call. It
    // comes last, as ImportOldState above still needs the key.
    old.RemoveOldKey(item);
    return true;
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kFlatnessIs, limit_ == kMaximum ? kAbove : kBelow, flatness_.ToText());
    if (fix_) lines.Fix(GLngMessage(kChange).AddArgString(flatness_.ToText()));
  }

  bool Matches(const GpetOther& other) const override { return SameParameters(other, limit_, flatness_); }
  // True if whatever breaks the other item's limit breaks this one too. A maximum of 1 is matched
  // by one of 2, since 3 exceeds both; for a minimum the comparison turns round.
  bool IsMatchedBy(const GpetOther& other) const override {
    const double theirs = flatness_.Of(other);
    return limit_.IsSameIn(other) && (limit_ == kMaximum ? flatness_ <= theirs : flatness_ >= theirs);
  }

  static inline const GText kName{204741, "Flatness tolerance"};
  static inline const GText kDescription{203683, "Curves become polygons when it is high, and slow to print when low."};
  static inline const GText kFlatnessIs{202570, "Flatness tolerance is"};
  static inline const GText kAbove{202571, "more than"};
  static inline const GText kBelow{202572, "less than"};
  static inline const GText kChange{202558, "Change the flatness tolerance to %1"};
};

const GpetRegistration<GpetLineArtFlatness> kRegisterLineArtFlatness;

}  // namespace
