/*
 * Adds the checks and fixes for the overprint of black and white text and for the embedding and
 * substitution of fonts to a GpetList. Selections are built on its stack first, and a check or fix
 * then works on the top one. Fill and stroke are handled in separate passes, because a text can
 * have a black fill and a red stroke. Most fixes go through GpetFixInside, which widens a copy of
 * the selection for the fix and pops it again, so the narrower selection is still there for a
 * following fix.
 */
#include "MutatorLayer/itemcore/GpetTextSteps.h"

#include <utility>

#include "MutatorLayer/itemcore/GpetProfileItemFactory.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeEmbedFont.h"
#include "PDFObjectActions/fixes/overprint/GOVChangeOptOnAllSeps.h"
#include "PDFObjectActions/fixes/overprint/GOVChangeOverprint.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/colour/GOVSelectByColorSpace.h"
#include "PDFObjectActions/selectors/colour/GOVSelectColorRange.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontEmbedded.h"
#include "PDFObjectActions/selectors/fonts/GOVSelectFontType.h"
#include "PDFObjectActions/selectors/overprint/GOVSelectByOverprint.h"
#include "PDFObjectActions/selectors/overprint/GOVSelectOPM.h"
#include "PDFObjectActions/selectors/paths/GOVSelectInvisible.h"
#include "PDFObjectActions/selectors/text/GOVSelectTextPointSize.h"

namespace {

const GText kBlackTextKnocksOut{4310501, "Black text does not overprint"};
const GText kWhiteTextOverprints{4310500, "White text does not knock out"};

void SelectBlackText(GpetList& list, std::optional<double> largest, GOVSide side) {
  // Only an empty optional means text of any size; a value of 0 is a limit like any other.
  if (largest) {
    list.Select<GOVSelectTextPointSize>(GComparatorBase::LessOrEqual, *largest);
  } else {
    list.Select<GOVSelectType>(GOVKinds::kText);
  }
  GpetSelectTone(list, GpetTone::kBlack, side);
  list.And();
}

// Of black text what clears the plates of the other inks although it overprints: black ink in overprint mode 0, and
// gray, RGB and whatever has a profile, which paint all process plates in either mode.
void SelectOverprintInVain(GpetList& list, GOVSide side) {
  using S = GOVSelectByOverprint;
  using Family = GOVSelectByColorSpace;
  // The same limit as that of GpetTone::kBlack. Were it 0.99 here, text with 0.98 black ink would
  // count as black but not be found here in overprint mode 0.
  constexpr double kBlackInk = 0.97;
  // ICC-based colour is listed once for one component and once for three. Four components are left
  // out, as they get a narrower test of their own below.
  constexpr std::pair<Family::Kind, std::int32_t> kOfAllPlates[] = {{Family::kDeviceRGB, 3}, {Family::kCalGray, 1},
                                                                    {Family::kCalRGB, 3},    {Family::kLab, 3},
                                                                    {Family::kICCBased, 1},  {Family::kICCBased, 3}};
  const GOColorRange none{0, 0}, solid{1, 1};
  const bool fill = side == kGOVFill;
  const auto select = [&](Family::Kind kind, std::int32_t components) {
    list.Select<Family>(fill ? kind : Family::kOff, components, fill ? Family::kOff : kind, components, Family::kOff,
                        components);
  };
  // The result is built as two entries: this one for the overprint mode with black ink, and one
  // above it for the colour spaces of all plates. The closing Or merges them, so the caller finds
  // one new entry.
  list.Select<GOVSelectOPM>(fill, !fill, kGOVStandardOverprint);
  list.And<GOVSelectColorRange>(GOVSelectColorRange::Ranges{none, none, none, {kBlackInk, 1}}, side, /*deviceN=*/false,
                                /*allowSpotColors=*/false);
  select(Family::kDeviceGray, 1);
  for (const auto& [kind, components] : kOfAllPlates) {
    select(kind, components);
    list.Or();
  }
  // With four ICC-based components only pure black counts: the first three exactly 0 and the last
  // exactly 1.
  list.Or<GOVSelectColorRange>(GOVSelectColorRange::Ranges{none, none, none, solid}, side,
                               GOColorSpaceResource::kICCBased);
  // Narrows the colour spaces alone to what overprints on this side, since the entry for the
  // overprint mode is still separate beneath. The other side is not judged.
  list.And<S>(fill ? S::kOn : S::kNotJudged, fill ? S::kNotJudged : S::kOn);
  list.Or();
}

// Leaves one entry: black text that either has overprint off or overprints in vain. The Or has to
// come before the And, which joins the whole alternative with the black text beneath.
void SelectBlackTextThatKnocksOut(GpetList& list, std::optional<double> largest, GOVSide side) {
  using S = GOVSelectByOverprint;
  const bool fill = side == kGOVFill;
  SelectBlackText(list, largest, side);
  SelectOverprintInVain(list, side);
  list.Or<S>(fill ? S::kOff : S::kNotJudged, fill ? S::kNotJudged : S::kOff);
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
    // Text that overprints in vain satisfies the check before, so the same selection is narrowed
    // to it and checked with the opposite mode. Both checks report under the same message.
    SelectOverprintInVain(list, side);
    list.And();
    GpetCheckOverprint(list, GOVCheckOverprint::kMustKnockOut, side, GOVElementBits::kTexts, kBlackTextKnocksOut);
  }
}

void GpetOverprintBlackText(GpetList& list, std::optional<double> largest) {
  using C = GOVChangeOverprint;
  SelectBlackTextThatKnocksOut(list, largest, kGOVFill);
  GpetFixInside<C>(list, C::kOverprint, C::kLeave, C::kBlackText);
  // Works on the black text itself, as GpetFixInside has popped its widened copy by now. It names
  // the same side as the fix before it.
  list.Fix<GOVChangeOptOnAllSeps>(/*fill=*/true, /*stroke=*/false);
  SelectBlackTextThatKnocksOut(list, largest, kGOVStroke);
  GpetFixInside<C>(list, C::kLeave, C::kOverprint, C::kBlackText);
  list.Fix<GOVChangeOptOnAllSeps>(/*fill=*/false, /*stroke=*/true);
}

void GpetCheckWhiteText(GpetList& list) {
  for (const GOVSide side : {kGOVStroke, kGOVFill}) {
    SelectWhiteText(list, side);
    GpetCheckOverprint(list, GOVCheckOverprint::kMustKnockOut, side, GOVElementBits::kTexts, kWhiteTextOverprints);
  }
}

// Each pass changes one side and gives kLeave for the other, so a white fill is knocked out
// without touching the overprint of a coloured stroke.
void GpetKnockOutWhiteText(GpetList& list) {
  using C = GOVChangeOverprint;
  SelectWhiteText(list, kGOVFill);
  GpetFixInside<C>(list, C::kKnockout, C::kLeave, C::kWhiteText);
  SelectWhiteText(list, kGOVStroke);
  GpetFixInside<C>(list, C::kLeave, C::kKnockout, C::kWhiteText);
}

void GpetUnembeddedFonts::Select(GpetList& list) const {
  list.Select<GOVSelectFontEmbedded>(false);
  list.AndNot<GOVSelectInvisible>();  // what a scan says invisibly needs no font in print
  if (ignoreStandard) list.AndNot<GOVSelectFontStandard14>();
  if (ignoreEmulated) list.AndNot<GOVSelectFontCanBeEmulated>();
  if (onlyInBox) {
    // Pushes an entry of its own, which the And below joins with the fonts. Without that And the
    // caller would fix whatever is partly in the box instead of the unembedded fonts there.
    GpetSelectPartlyInside(list, *onlyInBox, /*withAnnotations=*/false, /*withClips=*/true);
    list.And();
  }
}

void GpetEmbedFonts(GpetList& list, const GpetUnembeddedFonts& fonts, bool asSubsets) {
  fonts.Select(list);
  GpetFixInside<GOVChangeEmbedFont>(list, asSubsets ? GOVChangeEmbedFont::kSubset : GOVChangeEmbedFont::kEmbed);
}

// Takes only embedded fonts that are not yet in the wanted state: those without a subset when
// subsets are wanted, otherwise the subsetted ones except composite fonts.
void GpetChangeSubsets(GpetList& list, bool toSubsets) {
  list.Select<GOVSelectFontEmbedded>(true);
  if (toSubsets) {
    list.AndNot<GOVSelectFontSubsetted>();
  } else {
    list.And<GOVSelectFontSubsetted>();
    list.AndNot<GOVSelectFontType>(GOVSelectFontType::kComposite);
  }
  GpetFixInside<GOVChangeEmbedFont>(
      list, toSubsets ? GOVChangeEmbedFont::kSubsetCompletelyEmbedded : GOVChangeEmbedFont::kEmbedCompletely);
}

// The scope selector supplies the entry that GpetAddUsers copies and widens. Here the copy is
// popped by hand, and SetSelectedBelow is not called as it would be in GpetFixInside.
void GpetSubstituteFonts(GpetList& list, const GOVChangeSubstituteFont::RemapTable& table) {
  GpetCreateScopeSelector(GpetScope::kTextAndClips, list);
  GpetAddUsers(list);
  list.Fix<GOVChangeSubstituteFont>(table);
  list.Pop();
}
