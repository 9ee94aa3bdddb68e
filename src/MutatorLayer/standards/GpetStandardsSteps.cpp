/*
 * Builds the selections, checks and fixes that PDF/X and PDF/A conformance have in common, by
 * appending them to a list. Selections are combined in postfix order: And, Or and Not without
 * arguments work on what the lines before them have left, and the next check or fix takes the
 * result. Where a function has a `scope`, it runs after the function's own conditions and lets the
 * caller narrow the selection further. The forbidden image filters are the exception: they are
 * answered as a bit mask and touch no list.
 */
#include "MutatorLayer/standards/GpetStandardsSteps.h"

#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetDocumentSteps.h"
#include "MutatorLayer/itemcore/GpetRemapRules.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/overprint/GOVCheckOverprintMode.h"
#include "PDFObjectActions/checks/spots/GOVCheckDeviceN.h"
#include "PDFObjectActions/checks/spots/GOVCheckMixingHints.h"
#include "PDFObjectActions/checks/spots/GOVCheckSpotAmbiguity.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorRemap.h"
#include "PDFObjectActions/fixes/colour/GOVChangeRemoveICCTagColor.h"
#include "PDFObjectActions/fixes/document/GOVChangeRemoveLZWCompression.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeFontNames.h"
#include "PDFObjectActions/fixes/spots/GOVChangeDescribeColorants.h"
#include "PDFObjectActions/fixes/spots/GOVChangeRenameSpot.h"
#include "PDFObjectActions/fixes/transparency/GOVChangeBlendingColorSpace.h"
#include "PDFObjectActions/selectors/colour/GOVSelectByColorSpace.h"
#include "PDFObjectActions/selectors/colour/GOVSelectColorRange.h"
#include "PDFObjectActions/selectors/images/GOVSelectImages.h"
#include "PDFObjectActions/selectors/overprint/GOVSelectByOverprint.h"
#include "PDFObjectActions/selectors/overprint/GOVSelectOPM.h"
#include "PDFObjectActions/selectors/standards/GOVSelectByOutputIntentCS.h"
#include "PDFObjectActions/selectors/spots/GOVSelectDeviceN.h"
#include "PDFObjectActions/selectors/standards/GOVSelectICCDiffOutputIntent.h"
#include "PDFObjectActions/support/images/GOVImageConditions.h"

namespace {

const GText kFillOverprints{4310990, "Fill is not set to Standard Overprint mode for text or line art"};
const GText kStrokeOverprints{4310991, "Stroke is not set to Standard Overprint mode for text or line art"};
const GText kMaskOverprints{4310992,
                            "Overprint mode of object that is not text or line art, is not Standard Overprint mode"};

// An ICC based space is told by its number of components here, so four stands for CMYK.
constexpr std::int32_t kCMYKComponents = 4;

}  // namespace

void GpetSelectForPDFX(GpetList& list, GOPDFXSupport::StandardCode standard) {
  if (GOPDFXSupport::IsPDFXStandard(standard)) {
    // The cast relies on both enumerations giving a PDF/X variant the same number; the test above
    // keeps other codes away from it.
    GpetAppendPDFXAnnotationScope(list, static_cast<GpetPDFXVariant>(standard));
  }
}

void GpetSelectForPDFX4(GpetList& list, GOPDFXSupport::StandardCode standard) {
  if (GOPDFXSupport::IsPDFX4(standard)) GpetSelectForPDFX(list, standard);
}

// Selects nothing itself, so the checks run on what the caller has selected. All go through Test
// and share one failure flag; on a list from AsWarnings that flag is null.
void GpetAppendDeviceNChecks(GpetStandardChecks& checks) {
  using S = GOVSelectDeviceNWithAttr;
  checks.Test<GOVCheckDeviceNColorants>();
  checks.Test<GOVCheckDeviceNProcessCS>();
  checks.Test<GOVCheckSolidities>();
  checks.Test<GOVCheckSpotAmbiguity>(GOVCheckSpotAmbiguity::StandardOptions());
  checks.Test<GOVCheckPrintingOrder>();
  checks.Test<GOVCheckDeviceNAttr>(S::kNChannel, S::kDotGain);
}

// Only the description of colorants is limited by `scope`. The selection is everything when this
// returns, so a caller that appends more has to select again.
void GpetAppendColorantFix(GpetList& list, const std::function<void()>& scope) {
  list.Select<GOVSelectDeviceNColorants>();
  scope();
  GpetFixInside<GOVChangeDescribeColorants>(list);
  list.All();  // an ink has one name wherever it prints
  list.Fix<GOVChangeRenameSpot>().SetToUTF8();
  list.Fix<GOVChangeFontNames>();
}

void GpetAppendOverprintModeChecks(GpetStandardChecks& checks, GOPDFXSupport::StandardCode standard,
                                   const std::function<void()>& scope) {
  using S = GOVSelectByColorSpace;
  enum Paint { kFill, kStroke, kMask };
  const auto test = [&](const GText& context, Paint paint) {
    // Puts the wanted space in the place of the paint under test and turns the other two off. For
    // kStroke the selector gets off and any count, ICC based and 4, off and any count.
    const auto family = [&](Paint which) { return paint == which ? S::kICCBased : S::kOff; };
    const auto count = [&](Paint which) { return paint == which ? kCMYKComponents : S::kAnyCount; };
    checks.InContext(context, [&] {
      checks.Select<S>(family(kFill), count(kFill), family(kStroke), count(kStroke), family(kMask), count(kMask));
      if (!GOPDFXSupport::IsPDFAStandard(standard)) checks.And<GOVSelectByOutputIntentCS>(GOPDFXSupport::kCMYKOutput);
      // The third place of the selector also stands for ordinary images, which this condition
      // keeps out.
      if (paint == kMask) checks.And<GOVSelectImageType>(GOVSelectImageType::kStencilMask);
      scope();
      // The two flags come out as true, false for kFill, as false, true for kStroke and as true,
      // true for kMask.
      checks.Test<GOVCheckOverprintMode>(paint != kStroke, paint != kFill, kGOVStandardOverprint);
    });
  };
  test(kFillOverprints, kFill);
  test(kStrokeOverprints, kStroke);
  test(kMaskOverprints, kMask);
}

// Works in two rounds, colours first and blending spaces second, each with a selection of its own.
// `scope` is therefore called twice and has to add the same conditions both times.
void GpetAppendICCTagRemoval(GpetList& list, GOPDFXSupport::StandardCode standard, const std::function<void()>& scope) {
  using Blending = GOVChangeBlendingColorSpace;
  list.Select<GOVSelectByOutputIntentCS>(GOPDFXSupport::kCMYKOutput).SetStandard(standard);
  list.And<GOVSelectICCDiffOutputIntent>().SetStandard(standard);
  scope();
  GpetFixInside<GOVChangeRemoveICCTagColor>(list).SetOnlyOfOutputIntent(standard);
  list.Select<GOVSelectByOutputIntentCS>(GOPDFXSupport::kCMYKOutput).SetStandard(standard);
  scope();
  list.Fix<Blending>(Blending::kCMYK, Blending::kCMYK).SetOnlyOfOutputIntent(standard);
}

// Solid black loses its profile first; what is still tagged then loses mode 1. The order matters:
// the first stage finds its objects by mode 1, which the second takes away, and black that has
// become DeviceCMYK no longer counts as tagged in the second.
void GpetAppendOverprintModeFix(GpetList& list, GOPDFXSupport::StandardCode standard,
                                const std::function<void()>& scope) {
  using S = GOVSelectByColorSpace;
  constexpr std::int32_t kChangeOverprintMode = 3232;
  // One of the three is enough: a fill, a stroke or an image with a four-component profile.
  const auto selectTagged = [&] {
    list.Select<S>(S::kICCBased, kCMYKComponents, S::kOff, S::kAnyCount, S::kOff, S::kAnyCount);
    list.Or<S>(S::kOff, S::kAnyCount, S::kICCBased, kCMYKComponents, S::kOff, S::kAnyCount);
    list.Or<S>(S::kOff, S::kAnyCount, S::kOff, S::kAnyCount, S::kICCBased, kCMYKComponents);
  };
  GpetWithoutProfiles(list, [&] {
    GpetRemapRules rules;
    rules.Convert(GOVColorRemapData::kICCBased, GOVColorRemapData::kDeviceCMYK);
    // Images go with the fill: for kGOVStroke both are off and only the stroke has to be ICC
    // based.
    const auto selectTaggedSide = [&](GOVSide side) {
      const S::Kind fill = side == kGOVFill ? S::kICCBased : S::kOff,
                    stroke = side == kGOVFill ? S::kOff : S::kICCBased;
      list.Select<S>(fill, kCMYKComponents, stroke, kCMYKComponents, /*image=*/fill, kCMYKComponents);
    };
    const auto selectSolidBlack = [&](GOVSide side) {
      // In the order cyan, magenta, yellow, black: 0.995 of black alone passes, 0.98 does not, nor
      // does full black with a trace of cyan.
      constexpr GOColorRange kNoInk{0, 0}, kSolid{0.99, 1};
      list.Select<GOVSelectColorRange>(GOVSelectColorRange::Ranges{kNoInk, kNoInk, kNoInk, kSolid}, side,
                                       /*deviceN=*/false, /*allowSpotColors=*/false)
          .SetCheckConvertedValues();
    };
    for (const GOVSide side : {kGOVFill, kGOVStroke}) {
      // What few objects have comes first: the rest of an AND is only asked for those.
      list.Select<GOVSelectOPM>(/*fill=*/true, /*stroke=*/true, kGOVNonzeroOverprint);
      list.And<GOVSelectByOutputIntentCS>(GOPDFXSupport::kCMYKOutput).SetStandard(standard);
      selectTaggedSide(side);
      list.And();
      selectSolidBlack(side);
      list.And();
      // Another colour on the other side would keep its profile, and with that the whole object from mode 1.
      selectTaggedSide(side == kGOVFill ? kGOVStroke : kGOVFill);
      // Together with the Or below: the other side is either not tagged or solid black itself. In
      // the stroke round, a fill that the first round has converted is no longer tagged and passes
      // at once.
      list.Not();
      selectSolidBlack(side == kGOVFill ? kGOVStroke : kGOVFill);
      list.Or();
      list.And();
      scope();
      GpetFixInside<GOVChangeColorRemap>(list, rules.table, side == kGOVFill ? kGOVFillsOnly : kGOVStrokesOnly);
    }
  });
  selectTagged();
  // An object has one mode for fill and stroke: plain CMYK in one of them would knock out in the other mode.
  for (const bool ofFill : {true, false}) {
    using Overprint = GOVSelectByOverprint;
    list.Select<S>(ofFill ? S::kDeviceCMYK : S::kOff, ofFill ? S::kOff : S::kDeviceCMYK, S::kOff);
    list.And<Overprint>(ofFill ? Overprint::kOn : Overprint::kNotJudged,
                        ofFill ? Overprint::kNotJudged : Overprint::kOn);
    // Each round takes objects out of the selection: first those whose fill is plain CMYK that
    // overprints, then those with such a stroke. Plain CMYK that does not overprint stays in, as
    // the mode means nothing to it.
    list.Not();
    list.And();
  }
  scope();
  GpetAddUsers(list);
  // The cast to a reference throws std::bad_cast if the visitor made for this number is no
  // GOVChange.
  dynamic_cast<GOVChange&>(list.Fix(GpetMakeVisitor(kChangeOverprintMode, {}))).SetSelectedBelow();
  list.Pop();
}

std::uint32_t GpetForbiddenImageFilters(GOPDFXSupport::StandardCode standard) {
  constexpr std::uint32_t kLZW = GOVFilterSet::BitOf(kGALZWFilter), kJBIG2 = GOVFilterSet::BitOf(kGAJBIG2Filter),
                          kJPX = GOVFilterSet::BitOf(kGAJPXFilter);
  // PDF/A-1 rests on PDF 1.4, which knows JBIG2 but not yet JPEG 2000, so it forbids one filter
  // less than the last case. Any code not tested here gets that strictest mask.
  if (standard == GOPDFXSupport::kPDFA2 || GOPDFXSupport::IsPDFX4(standard)) return kLZW;
  return standard == GOPDFXSupport::kPDFA1 ? kLZW | kJPX : kLZW | kJBIG2 | kJPX;
}

std::uint32_t GpetForbiddenImageFilters(const GpetPDFStandardsFixesItem& fix) {
  const std::int32_t variant = fix.GetVariant();
  // A PDF/X item holds the standard code itself as its variant; any other variant has to be
  // translated first.
  return GpetForbiddenImageFilters(fix.IsPDFX() ? static_cast<GOPDFXSupport::StandardCode>(variant)
                                                : GOPDFAStandardCode(variant));
}

// Starts from everything, so a selection that the caller has made is lost.
void GpetReplaceForbiddenFilters(GpetList& list) {
  list.All();
  GpetCompressStreams(list, GpetEncoding::kAsItIs, /*ignoreUncompressed=*/true);
  list.Fix<GOVChangeRemoveLZWCompression>();
}
