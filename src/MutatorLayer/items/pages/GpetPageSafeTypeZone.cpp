/*
 * Forms a zone from a page box less four margins and checks that content, or just text, lies
 * inside it. The margins have a switch of their own, which GetMargin applies for both the check
 * and the comparisons. There is no fix here. Matches and IsMatchedBy share CompareZones and differ
 * in the test that they hand it for a single edge.
 */
#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/items/pages/GpetMarginTexts.h"
#include "PDFObjectActions/checks/text/GOVCheckSafeTypeZone.h"

namespace {

// Reports content, or text alone, that reaches into the margins of a page box.
class GpetPageSafeTypeZone final : public GpetItem<45> {
 public:
  GpetPageSafeTypeZone()
      : GpetItem({.name = kName,
                  .description = kDescription,
                  .checks = GpetScope::kAll,
                  .oldSection = 1005,
                  .oldItem = 8011}) {}

 private:
  GpetPageBox box_{this, 6044, "PageBox", GpetBox::kMedia, 8012};
  GpetBool hasMargins_{this, 6045, "Margins", false, 8013};
  // The order left, right, top, bottom is fixed by the indexes 0 to 3 that are used below.
  GpetDouble margins_[4] = {{this, 6046, "LeftMargin", 0, 8014},
                            {this, 6047, "RightMargin", 0, 8015},
                            {this, 6048, "TopMargin", 0, 8016},
                            {this, 6049, "BottomMargin", 0, 8017}};
  GpetBool mirror_{this, 6050, "Mirror", false, 8018};
  GpetBool textOnly_{this, 6051, "OnlyText", false, 8019};
  GpetBool editorFlag_{this, 6037, "EditorFlag", true};

  // Takes the item as an argument so that one rule serves this item and the one it is compared
  // with. A left margin of 12 that is stored while the switch is off counts as 0.
  double GetMargin(std::int32_t edge, const GpetProfileItem& item) const {
    return hasMargins_.Of(item) ? margins_[edge].Of(item) : 0;
  }

  void CreateChecks(const GmProfile&, GpetList& list) const override {
    const auto get = [&](std::int32_t edge) { return GetMargin(edge, *this); };
    list.Check<GOVCheckSafeTypeZone>(
        GOVSafeTypeZone{box_.GetType(), get(0), get(1), get(2), get(3), mirror_, textOnly_});
  }

  void Describe(GpetItemDescription& lines) const override {
    using namespace GpetMarginText;
    lines.Check(kNotInside, kZone, GpetKindMessageText(box_.GetType()));
    if (hasMargins_) {
      lines.Check(kWithMargins, mirror_ ? kInner : kLeft, margins_[0].ToText());
      lines.Check(mirror_ ? kOuter : kRight, margins_[1].ToText());
      lines.Check(kTop, margins_[2].ToText(), kBottom, margins_[3].ToText());
    }
    lines.CheckIf(hasMargins_ && mirror_, kMirrored);
    lines.CheckIf(textOnly_, kOnlyText);
  }

  // Whether each margin is the other's, or at least as wide.
  template <class Compare>
  bool CompareZones(const GpetOther& other, Compare compare) const {
    if (!box_.IsSameIn(other)) return false;
    // Mirroring matters just where both items have margins. If one has none, its four values are 0
    // and there is nothing to mirror, so a difference in the switch is ignored.
    if (hasMargins_ && hasMargins_.Of(other) && !mirror_.IsSameIn(other)) return false;
    for (std::int32_t edge = 0; edge < 4; ++edge) {
      // With greater_equal, margins of 10, 10, 5, 5 pass against 8, 10, 5, 0. The other way round
      // the first edge already fails, as 8 is less than 10.
      if (!compare(GetMargin(edge, *this), GetMargin(edge, other))) return false;
    }
    return true;
  }
  bool Matches(const GpetOther& other) const override {
    return textOnly_.IsSameIn(other) && CompareZones(other, std::equal_to());
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    // Wider margins leave a smaller zone, and what lies outside the larger zone of the other item
    // lies outside this one too.
    return CoversExemptions(other, textOnly_) && CompareZones(other, std::greater_equal());
  }

  static inline const GText kName{204647, "Safe type zone"};
  static inline const GText kDescription{203483, "What lies close to the edge of a page may be cut off."};
  static inline const GText kNotInside{200584, "Object does not lie inside the safe type zone"};
  static inline const GText kZone{200585, "The zone is the"};
  static inline const GText kWithMargins{200586, "less these margins"};
  static inline const GText kMirrored{200551, "Mirror the horizontal margins on facing pages"};
  static inline const GText kOnlyText{200552, "Restrict to text"};
};

const GpetRegistration<GpetPageSafeTypeZone> kRegisterPageSafeTypeZone;

}  // namespace
