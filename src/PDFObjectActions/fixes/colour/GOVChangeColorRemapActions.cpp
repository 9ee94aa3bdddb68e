/*
 * Carries out one rule on one side of an element: tests the match, changes the colour, settles the
 * overprint and reports what came of both. Replacing a colour is done directly, while conversions,
 * plate moves and turning overprint on go to inner fixes that run on the element and are then
 * asked for the result. Those fixes are built on first use and kept in the run's work state.
 * Converters and plate remappers are keyed by the address of their rule, so the table holding the
 * rules must not move during a run. Both kinds share one GOVShownBeneath, created by whichever
 * comes first.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeColorRemap.h"

#include <algorithm>

#include "PDFObjectActions/fixes/colour/GOVChangeConvertColor.h"
#include "PDFObjectActions/fixes/overprint/GOVChangeOverprint.h"
#include "PDFObjectActions/fixes/spots/GOVChangeDeviceNRemap.h"
#include "PDFObjectActions/fixes/colour/GOVColorRemapData.h"
#include "PDFObjectActions/support/GOVNested.h"
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/colour/GOVShownBeneath.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "VisitorFrameworkLayer/frame/GOVAction.h"
#include "pdf-core/objects/GADoc.h"

namespace {

using AppliedRule = GOVColorRemapData;

const GText kRemapped{4309519, "Remapped %ActualColorType% to %RequiredColorType%, %OverprintAction%"};
const GText kRemapOverprintOn{4309600, "Changed overprint to On for %ActualColorType%"};
const GText kRemapOverprintOff{4309601, "Changed overprint to Off for %ActualColorType%"};
const GText kSpecificColor{4309521, "specific color"};
const GText kRangeOfColors{4309522, "color range"};
const GText kSpecialRangeOfColors{4309523, "special color range"};
const GText kAllColors{4309524, "all colors"};
const GText kKeepingOverprint{4309525, "keeping overprint"};
const GText kTurningOverprintOn{4309548, "changing overprint to On"};
const GText kTurningOverprintOff{4309549, "changing overprint to Off"};
const GText kProcessChannels[] = {
    {4310925, "Cyan channel"}, {4310926, "Magenta channel"}, {4310927, "Yellow channel"}, {4310928, "Black channel"}};

GOVValue ValueOfRemapSpace(const GOColorSpaceRef& space) { return GrValueColorSpace::OfKind(*space); }

GOVValue DescribePlate(AppliedRule::Plate plate, const GOColorSpaceRef& spot) {
  // The plate is used directly as the index, so kProcessChannels must keep the order of the enum
  // from kCyan to kBlack.
  if (plate >= AppliedRule::kCyan && plate <= AppliedRule::kBlack) return kProcessChannels[plate];
  // A spot plate without a space of its own is described as DeviceCMYK, just as the process plates
  // taken together are.
  return ValueOfRemapSpace(plate == AppliedRule::kSpotPlate && spot ? spot : GOSharedDeviceCMYKSpace());
}

// The space is read only in the default case. The other kinds are described from the rule alone,
// so a report names the sort of selection and not the colour that was met.
GOVValue DescribeMatch(const AppliedRule& rule, const GOColorSpaceRef& space) {
  switch (rule.GetMatchKind()) {
    case AppliedRule::kMatchColor:
      return kSpecificColor;
    case AppliedRule::kMatchRange:
      return kRangeOfColors;
    case AppliedRule::kMatchSpecialRange:
      return kSpecialRangeOfColors;
    case AppliedRule::kMatchAll:
      return kAllColors;
    case AppliedRule::kMatchPlate:
      return DescribePlate(rule.GetSourcePlate(), rule.GetSourceSeparationSpace());
    default:
      return ValueOfRemapSpace(space);
  }
}

// The inner fix must not enter the glyphs of a text: the rules are tried on those by themselves.
void BeginInnerRemapFix(GOVAction& fix) {
  fix.GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kAllContents);
  // Runs once for each inner fix, when it is created; later elements reuse the fix without another
  // BeginRun.
  fix.BeginRun();
}

}  // namespace

void GOVChangeColorRemap::CreateMessages() {
  // Only texts passed to SeparateFinding are listed; the others serve as values inside them.
  for (const GText* text : {&kRemapped, &kRemapOverprintOn, &kRemapOverprintOff}) Message(*text);
}

GOVChangeConvertColor& GOVChangeColorRemap::GetConverter(const Rule& rule, GOVSide side) {
  // The reference stays good while other converters are added, because std::map does not move its
  // entries. It is filled on the last line, so an early exit leaves it empty and the next call
  // builds again.
  std::shared_ptr<GOVChangeConvertColor>& kept = work_->converters[{&rule, side}];
  if (kept) return *kept;
  const GAKeepModifiedScope unmodified(GOContextStack::GetCurrentDocument()->GetGADocRef());
  // A spot rule with a target colour converts to the space of that very colour. Other modes, and a
  // spot rule without a colour, go by the type that belongs to the mode.
  const auto converter = rule.GetModeCode() == Rule::kSpot && rule.HasTargetColor()
                             ? std::make_shared<GOVChangeConvertColor>(rule.GetTargetColor().GetColorSpace(), side)
                             : std::make_shared<GOVChangeConvertColor>(Rule::TypeOf(rule.GetModeCode()), side);
  converter->SetKnocksOut(rule.GetOverprintAction() == Rule::kOverprintOff);
  BeginInnerRemapFix(*converter);
  if (!work_->beneath) work_->beneath = std::make_shared<GOVShownBeneath>();
  converter->ShareBeneath(work_->beneath);
  return *(kept = converter);
}

bool GOVChangeColorRemap::RemapPlate(const Rule& rule, const Paint& paint) {
  const GOColorSpaceRef base = paint.color.GetColorSpace()->GetUltimateBaseSpace();
  const GBuffer source = rule.GetSourceColorant();
  const Rule::Plate target = rule.GetTargetPlate();
  // Moving a process plate onto itself is no work. Two spot plates go on, since the source and the
  // target can name different inks.
  if (!base || source.IsEmpty() || (target == rule.GetSourcePlate() && target != Rule::kSpotPlate)) return false;
  std::vector<std::string> colorants;
  if (base->GetFamily() == GOColorSpaceResource::kDeviceCMYK) {
    colorants.assign(std::begin(GOColorantNames::kProcess), std::end(GOColorantNames::kProcess));
  }
  for (const GBuffer& name : GOColorantNames::GetAll(*base)) colorants.push_back(name.ToStdString());
  // Without the source among the colorants there is nothing to move, so no remapper is built or
  // kept.
  if (std::ranges::count(colorants, source.ToStdString()) == 0) return false;

  // The colorants belong to the key because the entries go by position: under one rule, a space
  // with A, B and one with B, A need different remappers.
  std::shared_ptr<GOVChangeDeviceNRemap>& kept = work_->remappers[{&rule, paint.side, colorants}];
  if (!kept) {
    GOVDeviceNRemapEntry moved{GOVDeviceNRemapEntry::ConvertToProcess};
    if (target != Rule::kProcessPlates) {
      const GADoc& doc = GOContextStack::GetCurrentDocument()->GetGADocRef();
      moved = {GOVDeviceNRemapEntry::UseSeparation,
               GOCreateProcessSeparationSpace(doc, target, rule.GetTargetSeparationSpace())};
      // The kept pointer is still empty here, so the next matching element tries to create the
      // space again.
      if (!moved.space) return false;
    }
    // Moving B out of A, B, C gives a default entry, the move and another default entry. A name
    // that occurs twice is moved at both positions.
    GOVChangeDeviceNRemap::Entries entries;
    for (const std::string& name : colorants)
      entries.Append(name == source.ToStdString() ? moved : GOVDeviceNRemapEntry());
    // Only this side: the entries go by position, and the other side may have other colorants there.
    const auto remapper =
        std::make_shared<GOVChangeDeviceNRemap>(entries, paint.side == kGOVFill ? kGOVFillsOnly : kGOVStrokesOnly);
    remapper->SetKnocksOut(rule.GetOverprintAction() == Rule::kOverprintOff);
    BeginInnerRemapFix(*remapper);
    if (!work_->beneath) work_->beneath = std::make_shared<GOVShownBeneath>();
    remapper->ShareBeneath(*work_->beneath);
    kept = remapper;
  }
  GOVNested::Run(*kept, paint.paints.GetElement());
  return kept->TakeChanged();
}

// Turning off is set directly, while turning on is left to an inner fix. The state is read back
// after that fix, so overprint it did not turn on is not reported as a change.
bool GOVChangeColorRemap::SetOverprint(const Paint& paint, bool on) {
  if (paint.paints.GetOverprint(paint.side) == on) return false;
  if (!on) {
    paint.paints.SetOverprint(paint.side, false);
    return true;
  }
  std::shared_ptr<GOVChangeOverprint>& fix = work_->overprinters[paint.side];
  if (!fix) {
    using Change = GOVChangeOverprint;
    fix = paint.side == kGOVFill ? std::make_shared<Change>(Change::kOverprint, Change::kLeave)
                                 : std::make_shared<Change>(Change::kLeave, Change::kOverprint);
    BeginInnerRemapFix(*fix);
  }
  GOVNested::Run(*fix, paint.paints.GetElement());
  return paint.paints.GetOverprint(paint.side);
}

// A replacement counts as acted even when the colour was already the wanted one, giving acted
// without changed. Conversions and plate moves count as acted only when they changed something.
GOVChangeColorRemap::Outcome GOVChangeColorRemap::ChangeColor(const Rule& rule, const Paint& paint) {
  bool changed = false;
  switch (rule.GetTargetKind()) {
    case Rule::kLeave:
      break;
    case Rule::kReplace: {
      // Without a target colour the rule behaves like kLeave and returns neither acted nor
      // changed.
      if (!rule.HasTargetColor()) break;
      const GOColor color = GOVKeepingPattern(paint.color, rule.GetTargetColor());
      changed = !color.Equals(paint.color);
      if (changed) {
        // Must be taken before SetColor, so that it holds the overprint as it was under the old
        // colour.
        const GOVKeptOverprint overprint(paint.paints);
        paint.paints.SetColor(paint.side, color);
        overprint.Restore();
        GOVShowNewWhite(paint.paints, paint.side);
      }
      return {true, changed};
    }
    case Rule::kConvert: {
      GOVChangeConvertColor& converter = GetConverter(rule, paint.side);
      GOPage* const page = GOContextStack::GetCurrentPage();
      // GetConverter has to come first, because it is what creates the shared GOVShownBeneath used
      // here.
      if (page && rule.GetModeCode() == Rule::kSpot) work_->beneath->RememberSpots(*page);
      if (converter.GetTargetSpace()) GOVNested::Run(converter, paint.paints.GetElement());
      changed = converter.TakeConverted();
      break;
    }
    case Rule::kMovePlate:
      changed = RemapPlate(rule, paint);
      break;
  }
  return {changed, changed};
}

bool GOVChangeColorRemap::CoverNewInks(const GOVPaints& paints, const GOVKeptOverprint& overprint) {
  // The side is chosen before covering, while its overprint still shows which one it was. If both
  // sides overprint, the report names the fill.
  const GOVSide side = paints.GetOverprint(kGOVFill) ? kGOVFill : kGOVStroke;
  if (!work_->newInks.CoverWithWhite(overprint)) return false;
  SeparateFinding(kRemapOverprintOff).Value("ActualColorType", ValueOfRemapSpace(paints.GetSpace(side)));
  return true;
}

GOVValue GOVChangeColorRemap::DescribeTarget(const Rule& rule, GOVSide side) {
  // The converter's space is dereferenced, so this may be asked only after a change: ChangeColor
  // does not run a converter that has no target space.
  if (rule.GetTargetKind() == Rule::kConvert) return ValueOfRemapSpace(GetConverter(rule, side).GetTargetSpace());
  if (rule.GetTargetKind() == Rule::kReplace) return kSpecificColor;
  return DescribePlate(rule.GetTargetPlate(), rule.GetTargetSeparationSpace());
}

std::optional<GOVChangeColorRemap::Outcome> GOVChangeColorRemap::ApplyRule(const Rule& rule, const Paint& paint) {
  // The test on image samples comes second, as it may have to read the whole image.
  if (!MatchesRule(rule, paint) && !IsNeutralImage(rule, paint)) return std::nullopt;
  const Outcome color = ChangeColor(rule, paint);

  const bool stays = rule.GetOverprintAction() == Rule::kOverprintStays;
  const bool on = !stays && rule.GetOverprintAction() != Rule::kOverprintOff;
  // Compares with the state the colour step has left, so overprint that step already turned off is
  // not counted again.
  const bool overprintChanges = !stays && SetOverprint(paint, on);

  // One rule gives at most one finding for a side: a colour change also tells of the overprint,
  // and the overprint messages serve when the colour stayed. The paint still holds the colour from
  // before the change, so the report describes the old space.
  if (color.changed) {
    if (GOVFinding finding = SeparateFinding(kRemapped)) {
      finding
          .Value("ActualColorType", rule.GetTargetKind() == Rule::kMovePlate
                                        ? DescribePlate(rule.GetSourcePlate(), rule.GetSourceSeparationSpace())
                                        : DescribeMatch(rule, paint.color.GetColorSpace()))
          .Value("RequiredColorType", DescribeTarget(rule, paint.side))
          .Value("OverprintAction", stays ? kKeepingOverprint
                                    : on  ? kTurningOverprintOn
                                          : kTurningOverprintOff);
    }
  } else if (overprintChanges) {
    SeparateFinding(on ? kRemapOverprintOn : kRemapOverprintOff)
        .Value("ActualColorType", DescribeMatch(rule, paint.color.GetColorSpace()));
  }
  // A rule that sets overprint has acted even if the side already had it so: leaving the colour
  // and asking for On on an overprinting side gives acted, not changed.
  return Outcome{color.acted || !stays, color.changed || overprintChanges};
}
