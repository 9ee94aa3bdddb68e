#include "MutatorLayer/itemcore/GpetItem.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "MutatorLayer/items/GpetLimitTexts.h"
#include "PDFObjectActions/fixes/overprint/GOVChangeOptOnAllSeps.h"
#include "PDFObjectActions/fixes/overprint/GOVChangeOverprint.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/overprint/GOVSelectByOverprint.h"
#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"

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

  void SelectBlack(GpetList& list, GOVSide side) const {
    if (onlySmall_) {
      list.Select<GOVSelectTextPointSize>(GComparatorBase::LessOrEqual, size_);
    } else {
      list.Select<GOVSelectType>(GOVKinds::kText);
    }
    GpetSelectTone(list, GpetTone::kBlack, side);
    list.And();
  }

  void CreateChecks(const GmProfile& profile, GpetList& list) const override {
    if (fix_ && GpetGeneralFixesEnabled(profile)) return;
    for (const GOVSide side : {kGOVStroke, kGOVFill}) {
      SelectBlack(list, side);
      GpetCheckOverprint(list, GOVCheckOverprint::kMustOverprint, side, GOVElementBits::kTexts, kFound);
    }
  }

  void CreateFixes(const GmProfile&, GpetList& list) const override {
    using C = GOVChangeOverprint;
    using S = GOVSelectByOverprint;
    if (!fix_) return;
    SelectBlack(list, kGOVFill);
    list.And<S>(S::kOff, S::kNotJudged);
    list.Fix<C>(C::kOverprint, C::kLeave, C::kBlackText);
    list.Fix<GOVChangeOptOnAllSeps>(/*fill=*/true, /*stroke=*/false);
    SelectBlack(list, kGOVStroke);
    list.And<S>(S::kNotJudged, S::kOff);
    list.Fix<C>(C::kLeave, C::kOverprint, C::kBlackText);
    list.Fix<GOVChangeOptOnAllSeps>(/*fill=*/false, /*stroke=*/true);
  }

  void Describe(GpetItemDescription& lines) const override {
    lines.Check(kLine);
    if (onlySmall_) lines.Check(kUpTo, size_.ToText(), GpetLimitText::kPoints);
    lines.FixIf(fix_, kRepair);
  }

  bool Matches(const GpetOther& other) const override {
    return onlySmall_.IsSameIn(other) && (!onlySmall_ || size_.IsSameIn(other));
  }
  bool IsMatchedBy(const GpetOther& other) const override {
    return !onlySmall_ || (onlySmall_.Of(other) && size_ >= size_.Of(other));
  }

  static inline const GText kName{204711, "Black text knocks out"};
  static inline const GText kDescription{203667, "Where the plates do not meet exactly, white edges show around it."};
  static inline const GText kLine{202420, "Black text does not overprint"};
  static inline const GText kUpTo{202421, "and is not larger than"};
  static inline const GText kRepair{202452, "Set black text to overprint"};
  static inline const GText kFound{4310501, "Black text does not overprint"};
};

const GpetRegistration<GpetTextBlackText> kRegisterTextBlackText;

}  // namespace
