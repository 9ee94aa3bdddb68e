/*
 * Builds the selections that items share, by pushing selectors on the stack of a GpetList and
 * joining them. And and Or with a selector type join a new selector with the top entry, and
 * without one they join the two top entries. The functions must therefore leave the stack as their
 * callers count on: a selecting function adds one entry, and GpetAddUsers adds a widened copy that
 * has to be popped later.
 */
#include "MutatorLayer/itemcore/GpetSelections.h"

#include "PDFObjectActions/removals/document/GOVRemovePSX.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/colour/GOVSelectByColorSpace.h"
#include "PDFObjectActions/selectors/colour/GOVSelectColorRange.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"
#include "PDFObjectActions/selectors/structure/GOVSelectParents.h"

void GpetSelectImages(GpetList& list) { list.Select<GOVSelectType>(GOVKinds::kImageInterface); }

void GpetSelectTextAndLineArt(GpetList& list) {
  list.Select<GOVSelectType>(GOVKinds::kText);
  list.Or<GOVSelectType>(GOVSelectType::kLineArt);
}

void GpetSelectPartlyInside(GpetList& list, GOPage::PageBoxType box, bool withAnnotations, bool withClips) {
  list.Select<GOVSelectInRegion>(box, /*inside=*/true, /*lenient=*/true, withAnnotations, withClips).SetNested(true);
}

void GpetAddParentsToSelection(GpetList& list) { list.Or<GOVSelectParentContentObject>(/*masked=*/false); }
// Dup keeps the caller's own selection beneath the copy that gets widened. The caller pops the
// copy after its fix, as GpetRemovePostScript and GpetFixInside do.
void GpetAddUsers(GpetList& list) {
  list.Dup();
  list.Or<GOVSelectParentContentObject>(/*masked=*/false);
}
void GpetRemovePostScript(GpetList& list) {
  list.Select<GOVSelectType>(GOVSelectType::kPostScript);
  GpetAddUsers(list);
  list.Fix<GOVRemovePSX>();
  list.Pop();
}

void GpetSelectICCBased(GpetList& list) {
  using Family = GOVSelectByColorSpace;
  // The arguments stand for fill, stroke and image. A path with an ICC-based fill and a gray
  // stroke is found by this selector, one with the reverse by the next.
  list.Select<Family>(Family::kICCBased, Family::kOff, Family::kICCBased);
  list.Or<Family>(Family::kOff, Family::kICCBased, Family::kOff);
}

void GpetSelectTone(GpetList& list, GpetTone tone, GOVSide side) {
  using Space = GOColorSpaceResource;
  using Family = GOVSelectByColorSpace;
  constexpr double kBlackInk = 0.97, kWhiteInk = 0.03;
  const bool isBlack = tone == GpetTone::kBlack;
  // Ink and light run in opposite directions: black is an ink of 0.97 to 1 but a gray or RGB value
  // of 0 to 0.03, white an ink of 0 to 0.03 but a value of 0.97 to 1.
  const GOColorRange any, ink = isBlack ? GOColorRange{kBlackInk, 1} : GOColorRange{0, kWhiteInk};
  const GOColorRange light = isBlack ? GOColorRange{0, 1 - kBlackInk} : GOColorRange{1 - kWhiteInk, 1};
  // Black leaves the first three inks free and looks only at the fourth, whereas white needs all
  // four to be low.
  const GOVSelectColorRange::Ranges inks =
      isBlack ? GOVSelectColorRange::Ranges{any, any, any, ink} : GOVSelectColorRange::Ranges{ink, ink, ink, ink};
  const auto ofFamily = [&](Family::Kind kind) {
    return std::make_unique<Family>(side & kGOVFill ? kind : Family::kOff, side & kGOVStroke ? kind : Family::kOff,
                                    Family::kOff);
  };

  list.Select<GOVSelectColorRange>(inks, side, /*deviceN=*/false, /*allowSpotColors=*/false);
  list.Or<GOVSelectColorRange>(light, side, Space::kDeviceGray);
  list.Or<GOVSelectColorRange>(light, light, light, side, Space::kDeviceRGB);
  list.Or<GOVSelectColorRange>(ink, side, /*allSpotColors=*/!isBlack, kGOBlackPlate, GBuffer());
  list.Or<GOVSelectColorRange>(inks, side, /*deviceN=*/true, /*allowSpotColors=*/false);
  // This starts a second entry above the device colours and spot colours. The loop joins the other
  // three families to it, so that the converted RGB test narrows these four families alone; the
  // last Or then merges both entries into one.
  list.Select(ofFamily(Family::kCalRGB));
  for (const Family::Kind kind : {Family::kCalGray, Family::kICCBased, Family::kLab}) {
    list.Select(ofFamily(kind));
    list.Or();
  }
  list.And<GOVSelectColorRange>(light, light, light, side, Space::kDeviceRGB).SetCheckConvertedValues();
  list.Or();
  // Black ink is a dark gray in RGB when it has a profile.
  if (isBlack) list.Or<GOVSelectColorRange>(inks, side, Space::kICCBased);
}

void GpetCheckOverprint(GpetList& list, GOVCheckOverprint::Mode mode, GOVSide side, std::int32_t objects,
                        std::int32_t context) {
  list.InContext(context, [&] { list.Check<GOVCheckOverprint>(mode, side, objects); });
}
