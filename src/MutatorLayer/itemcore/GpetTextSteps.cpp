#include "MutatorLayer/itemcore/GpetTextSteps.h"

#include "MutatorLayer/itemcore/GpetProfileItemFactory.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeEmbedFont.h"
#include "PDFObjectActions/fixes/overprint/GOVChangeOptOnAllSeps.h"
#include "PDFObjectActions/fixes/overprint/GOVChangeOverprint.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontType.h"
#include "PDFObjectActions/selectors/overprint/GOVSelectByOverprint.h"
#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"

namespace {

const GText kBlackTextKnocksOut{4310501, "Black text does not overprint"};
const GText kWhiteTextOverprints{4310500, "White text does not knock out"};

void SelectBlackText(GpetList& list, std::optional<double> largest, GOVSide side) {
  if (largest) {
    list.Select<GOVSelectTextPointSize>(GComparatorBase::LessOrEqual, *largest);
  } else {
    list.Select<GOVSelectType>(GOVKinds::kText);
  }
  GpetSelectTone(list, GpetTone::kBlack, side);
  list.And();
}

void SelectWhiteText(GpetList& list, GOVSide side) {
  list.Select<GOVSelectType>(GOVKinds::kText);
  GpetSelectTone(list, GpetTone::kWhite, side);
  list.And();
}

}  // namespace

void GpetCheckBlackText(GpetList& list, std::optional<double> largest) {
  for (const GOVSide side : {kGOVStroke, kGOVFill}) {
    SelectBlackText(list, largest, side);
    GpetCheckOverprint(list, GOVCheckOverprint::kMustOverprint, side, GOVElementBits::kTexts, kBlackTextKnocksOut);
  }
}

void GpetOverprintBlackText(GpetList& list, std::optional<double> largest) {
  using C = GOVChangeOverprint;
  using S = GOVSelectByOverprint;
  SelectBlackText(list, largest, kGOVFill);
  list.And<S>(S::kOff, S::kNotJudged);
  GpetFixInside<C>(list, C::kOverprint, C::kLeave, C::kBlackText);
  GpetFixInside<GOVChangeOptOnAllSeps>(list, /*fill=*/true, /*stroke=*/false).SetEntersAll();
  SelectBlackText(list, largest, kGOVStroke);
  list.And<S>(S::kNotJudged, S::kOff);
  GpetFixInside<C>(list, C::kLeave, C::kOverprint, C::kBlackText);
  GpetFixInside<GOVChangeOptOnAllSeps>(list, /*fill=*/false, /*stroke=*/true).SetEntersAll();
}

void GpetCheckWhiteText(GpetList& list) {
  for (const GOVSide side : {kGOVStroke, kGOVFill}) {
    SelectWhiteText(list, side);
    GpetCheckOverprint(list, GOVCheckOverprint::kMustKnockOut, side, GOVElementBits::kTexts, kWhiteTextOverprints);
  }
}

void GpetKnockOutWhiteText(GpetList& list) {
  using C = GOVChangeOverprint;
  SelectWhiteText(list, kGOVFill);
  GpetFixInside<C>(list, C::kKnockout, C::kLeave, C::kWhiteText);
  SelectWhiteText(list, kGOVStroke);
  GpetFixInside<C>(list, C::kLeave, C::kKnockout, C::kWhiteText);
}

void GpetUnembeddedFonts::Select(GpetList& list) const {
  list.Select<GOVSelectFontEmbedded>(false);
  if (ignoreStandard) list.AndNot<GOVSelectFontStandard14>();
  if (ignoreEmulated) list.AndNot<GOVSelectFontCanBeEmulated>();
  if (onlyInBox) {
    GpetSelectPartlyInside(list, *onlyInBox, /*withAnnotations=*/false, /*withClips=*/true);
    list.And();
  }
}

void GpetEmbedFonts(GpetList& list, const GpetUnembeddedFonts& fonts, bool asSubsets) {
  fonts.Select(list);
  GpetAddParentsToSelection(list);
  list.Fix<GOVChangeEmbedFont>(asSubsets ? GOVChangeEmbedFont::kSubset : GOVChangeEmbedFont::kEmbed);
}

void GpetChangeSubsets(GpetList& list, bool toSubsets) {
  list.Select<GOVSelectFontEmbedded>(true);
  if (toSubsets) {
    list.AndNot<GOVSelectFontSubsetted>();
  } else {
    list.And<GOVSelectFontSubsetted>();
    list.AndNot<GOVSelectFontType>(GOVSelectFontType::kComposite);
  }
  GpetAddParentsToSelection(list);
  list.Fix<GOVChangeEmbedFont>(toSubsets ? GOVChangeEmbedFont::kSubsetCompletelyEmbedded
                                         : GOVChangeEmbedFont::kEmbedCompletely);
}

void GpetSubstituteFonts(GpetList& list, const GOVChangeSubstituteFont::RemapTable& table) {
  GpetCreateScopeSelector(GpetScope::kTextAndClips, list);
  GpetAddUsers(list);
  list.Fix<GOVChangeSubstituteFont>(table);
  list.Pop();
}
