/*
 * Reports composite fonts of the kind that kind_ names, without offering a fix. The same choice
 * drives the check, its description and the comparison with other items of this type, where the
 * setting for all kinds covers the narrower ones.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "PDFObjectActions/checks/fonts/GOVCheckFontType.h"

namespace {

// Reports texts in composite fonts: those of one kind, or all.
class GpetFontComposite final : public GpetItem<89> {
 public:
  GpetFontComposite()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kTextAndClips,
                  .oldSection = 1015,
                  .oldItem = 18004}) {}

 private:
  // The order is that of the words in the choice and of the lists given to Pick.
  enum Kind : std::int32_t { kTrueType, kType1, kAll };

  GpetChoice<Kind> kind_{this, 18008, "Kind", "trueType type1 all", kAll, 34008};

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    using S = GOVSelectFontType;
    // The list has two entries, so kAll, which is 2, lies outside it and takes the fallback
    // S::kComposite.
    list.Check<GOVCheckFontType>(kind_.Pick({S::kCompositeTrueType, S::kCompositeType1}, S::kComposite));
  }
  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kHeading);
    if (const GText word = kind_.Pick({kTrueTypeWord, kType1Word, kAllWord})) lines.Check(word);
  }
  bool Matches(const GpetOther& other) const override { return kind_.IsSameIn(other); }
  // True where this item is the wider one: kAll here covers kType1 there. Two items with kAll give
  // false, as Matches already finds them equal.
  bool IsMatchedBy(const GpetOther& other) const override { return kind_ == kAll && kind_.Of(other) != kAll; }

  static inline const GText kName{204686, "Font is composite"};
  static inline const GText kDescription{203504, "Some older output devices have trouble with composite fonts."};
  static inline const GText kHeading{200814, "Composite font is used"};
  static inline const GText kTrueTypeWord{200830, "made of TrueType"};
  static inline const GText kType1Word{200831, "made of Type 1"};
  static inline const GText kAllWord{200832, "of any kind"};
};

const GpetRegistration<GpetFontComposite> kRegisterFontComposite;

}  // namespace
