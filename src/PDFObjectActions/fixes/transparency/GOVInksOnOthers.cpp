/*
 * Exchanges multiplying for overprint and back, so that inks beneath an element still print when
 * its transparency changes. One way, GOVMultiplyWhereItOverprints checks that each part only adds
 * full ink and then lets the whole multiply. The other way, spot inks and full black are set to
 * overprint, for a single element or for a group that holds just one such ink. White grounds are
 * hidden, and what lies lowest in a group is made to cover again. GOVPaints gives access to the
 * fill and stroke of an element, and no state is kept between calls.
 */
#include "PDFObjectActions/fixes/transparency/GOVInksOnOthers.h"

#include <algorithm>
#include <memory>
#include <span>

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/collectors/GOVCollectGroup.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/state/GOVTransparencyFacts.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/content/GOContent.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectLayer/state/GOGraphicsNames.h"
#include "PDFObjectToolsLayer/standards/GOOutputIntentRules.h"

namespace {

// A varnish, white or another spot color that let the colors beneath print goes on doing so when it overprints. Colors
// that are mixed from process inks would not look the same.
void OverprintSpotInks(GOElement& element) {
  const GOVPaints paints(element);
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    // An indexed space is judged by the space of its table, so the base may differ from the space
    // itself.
    const GOColorSpaceRef space = paints.GetSpace(side), base = space ? space->GetUltimateBaseSpace() : nullptr;
    if (!base || !GOVIsOfSpotInks(*base)) continue;
    paints.SetOverprint(side, true);
    // These are tints only where the space is its own base. In an indexed one, 0 is the first
    // entry of the table, which may be full ink.
    const std::span<const double> tints = paints.GetColor(side).View();
    // No ink at all was not seen, but would clear its plate.
    if (space == base && !tints.empty() && std::ranges::count(tints, 0) == std::ssize(tints))
      GOVStopPainting(paints, side);
  }
}

// In RGB and the like, black becomes that when it is converted to CMYK.
bool IsFullBlackInk(const GOColor& color) {
  if (const auto* const ink = color.GetColorSpace()->As<GOSeparationSpace>())
    return ink->GetColorantName() == GOColorantNames::kBlack && color.View()[0] == 1;
  const std::unique_ptr<GOColor> painted =
      color.GetColorSpace()->IsNonPattern() ? color.CreateConvertedColor() : nullptr;
  // Patterns, failed conversions and colors that are still in a special space can't be judged and
  // count as not black.
  if (!painted || !painted->GetValue() || painted->GetColorSpace()->As<GOSpecialColorSpace>()) return false;
  const std::span<const double> light = painted->View();
  // The count of components matters: 0 in gray or 0 0 0 in RGB is black, but 0 0 0 0 in CMYK is
  // white.
  return GOVIsSolidBlack(*painted) ||
         (std::ssize(light) < GOCMYKValue::kCount && std::ranges::count(light, 0) == std::ssize(light));
}

// Full black ink looks the same on all colors, so they can stay on their plates beneath it. Text turns into that also
// where it was half-transparent.
bool IsOfFullBlackInk(GOElement& element) {
  const GOVPaints paints(element);
  const auto isOther = [&](GOVSide side) {
    const GOColor& color = paints.GetColor(side);
    // A side that isn't painted doesn't speak against the element, so black text without a stroke
    // passes.
    if (!paints.HasColor(side)) return false;
    return !color.HasColorSpace() || !IsFullBlackInk(color) || (paints.GetAlpha(side) < 1 && !paints.GetText());
  };
  return (paints.GetPath() || paints.GetText() || paints.IsMask()) && !isOther(kGOVFill) && !isOther(kGOVStroke);
}

// Gray clears all process plates, in any mode.
void OverprintFullBlackInk(GOElement& element, bool isForCMYK) {
  if (!IsOfFullBlackInk(element)) return;
  const GOVPaints paints(element);
  // Only sound after the check above: gray is known to be 0 here, and any other gray would turn
  // black as well.
  const auto toBlackPlate = [](GOColor& color, GOVSide) {
    if (color.GetColorSpace()->GetFamily() != GOColorSpaceResource::kDeviceGray) return false;
    color = GOColor::CMYK(0, 0, 0, 1);
    return true;
  };
  if (isForCMYK) paints.ChangeColors(toBlackPlate);
  paints.SetOverprint(kGOVBothSides, true);
  // In this mode a 0 in DeviceCMYK leaves its plate alone, so 0 0 0 1 prints on black and spares
  // cyan, magenta and yellow.
  element.SetOverprintMode(true);
}

// Of several inks in a group one may be meant to cover another, so these are left alone.
void OverprintGroupOfOneInk(GOForm& group, bool isForCMYK) {
  GOVCollectGroup content;
  group.Accept(content);
  const bool isSpot = content.plates.GetCount() == 1 && GOColorantKind(content.plates[0]) == kGOSpotColorant;
  // Faint forms are accepted only around text, by the same rule as for single elements. A group
  // without elements passes too, and then only loses its isolation.
  const bool isBlack =
      std::ranges::all_of(content.elements, [](GOElement* element) { return IsOfFullBlackInk(*element); }) &&
      (std::ranges::all_of(content.forms, [](const GOForm* form) { return form->GetFillAlpha() == 1; }) ||
       std::ranges::all_of(content.elements, [](GOElement* element) { return GOVPaints(*element).GetText(); }));
  if (!isSpot && !isBlack) return;
  for (GOElement* const element : content.elements) {
    GOVPaints(*element).SetOverprint(kGOVBothSides, true);
    if (isBlack) OverprintFullBlackInk(*element, isForCMYK);
  }
  for (GOForm* const form : content.forms) {
    if (form->IsIsolated()) form->SetIsolated(false);  // inks that overprint would meet nothing there
  }
}

void HideWhiteGroundOfGroup(GOForm& group) {
  GOVCollectGroup content;
  group.Accept(content);
  for (GOElement* const element : content.elements) {
    // Ends at the first element that isn't all white. Of a white panel, a blue logo and white
    // letters on it, only the panel goes, as the letters cover blue.
    if (!GOVHideWhiteGround(*element)) return;
  }
}

}  // namespace

std::optional<bool> GOVPrintsInCMYK(GOPage& page) {
  for (const GOPDFXSupport::StandardCode standard : {GOPDFXSupport::kPDFX1a2003, GOPDFXSupport::kPDFA1}) {
    const auto space = GOPDFXSupport::GetOutputIntentColorSpace(page.GetDocument(), standard);
    // An undetermined intent ends the search, and the page's group isn't asked. Only where both
    // standards find no intent does the group decide, by its four components.
    if (space == GOPDFXSupport::kUndeterminedOutput) return {};
    if (space != GOPDFXSupport::kNoOutput) return space == GOPDFXSupport::kCMYKOutput;
  }
  const GOColorSpaceRef space = page.GetGroupColorSpace();
  return space ? std::optional(space->GetComponentCount() == GOCMYKValue::kCount) : std::nullopt;
}

void GOVMultiplyWhereItOverprints(GOElement& element) {
  if (GOVBlendsWithBackground(element)) return;
  GOVCollectGroup content;
  element.Accept(content);
  // The soft mask may also sit on the only element inside a form, which fades the whole just the
  // same.
  const bool fades = element.GetSoftMask() || (content.elements.size() == 1 && content.elements[0]->GetSoftMask());
  if (element.GetFillAlpha() == 1 && element.GetStrokeAlpha() == 1 && !fades) return;
  const auto addsInk = [](GOElement* part) {
    const GOVPaints paints(*part);
    const GOVKeptOverprint overprint(paints);
    // Only full inks give the same result both ways. On a plate at 0.8, a tint of 0.5 leaves 0.5
    // when it overprints but 0.9 when it multiplies; a tint of 1 gives 1 either way.
    const auto isFull = [](double ink) { return ink == 0 || ink == 1; };
    const auto covers = [&](const GOColor& color, GOVSide side) {
      // White is tested apart, since 0 0 0 0 would pass as made of full inks.
      return !overprint.SparesPlates(side) || IsWhiteColor(color) || !std::ranges::all_of(color.View(), isFull);
    };
    const auto isSpared = [&](const GOColorSpaceResource& space) {  // such as that of a picture in varnish
      return GOVIsOfSpotInks(space) && overprint.SparesPlates(kGOVFill);
    };
    const bool isKnown = paints.GetPath() || paints.GetText() || paints.IsMask() || paints.AnySpace(isSpared);
    return isKnown && !GOVBlendsWithBackground(*part) && !paints.AnyColor(covers);
  };
  // Overprint within an isolated group never reached the page, so multiplying would let through
  // what was covered.
  const auto isIsolated = [](const GOForm* form) { return form->IsIsolated(); };
  if (std::ranges::all_of(content.elements, addsInk) && std::ranges::none_of(content.forms, isIsolated))
    element.SetBlendMode(GOBlendModeName::kMultiply);
}

void GOVOverprintInks(GOElement& element, bool isForCMYK) {
  OverprintSpotInks(element);
  OverprintFullBlackInk(element, isForCMYK);
}

void GOVOverprintInksOfGroup(GOForm& group, bool isForCMYK) {
  // White has to go first: as long as it is painted, the group doesn't count as all black.
  HideWhiteGroundOfGroup(group);
  OverprintGroupOfOneInk(group, isForCMYK);
}

bool GOVHideWhiteGround(GOElement& element) {
  const GOVPaints paints(element);
  if (!paints.GetPath() && !paints.GetText()) return false;
  // Fill comes before stroke, as they are painted. A white fill under a black stroke is hidden,
  // though the answer is false; a white stroke on a black fill stays.
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    if (!paints.HasColor(side)) continue;
    if (!IsWhiteColor(paints.GetColor(side))) return false;
    GOVStopPainting(paints, side);
  }
  return true;
}

void GOVCoverWithGround(GOForm& group) {
  const GOContent& content = *group.ReadContent();
  GRect earlier;
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    if (!content.GetObjectAt(i).IsKind(GOObjectKind::kElement)) continue;
    auto& element = static_cast<GOElement&>(content.GetObjectAt(i));
    const GRect box = element.GetBoundingBox(kGOContentSpace);
    // Tested before the box is added, or each element would meet itself. The union also spans
    // gaps: after boxes at 0 to 10 and 50 to 60, one at 20 to 30 no longer counts as lowest and is
    // left alone.
    const bool isLowest = earlier.IsEmpty() || !GOVBoxTests::Meet(earlier, box);
    GOVBounds::Unite(earlier, box);
    const GOVPaints paints(element);
    if (!isLowest || paints.AnySpace([](const GOColorSpaceResource& space) { return GOVIsOfSpotInks(space); }))
      continue;
    if (GOVLetsBeneathPrint(element)) element.SetBlendMode(GOBlendModeName::kNormal);
    // What multiplies as a group may have been set to overprint in place of that.
    if (!GOVLetsBeneathPrint(group) && !element.IsKind(GOObjectKind::kForm) && !IsOfFullBlackInk(element))
      paints.SetOverprint(kGOVBothSides, false);
  }
}

void GOVStopPainting(const GOVPaints& paints, GOVSide side) {
  const auto stop = [&](auto& element) {
    // Takes one side at a time: anything other than kGOVFill ends the stroke only. Elements that
    // are neither path nor text stay as they are.
    side == kGOVFill ? element.SetFillMode(kGONoFill) : element.SetStroked(false);
  };
  if (paints.GetPath()) stop(*paints.GetPath());
  if (paints.GetText()) stop(*paints.GetText());
}
