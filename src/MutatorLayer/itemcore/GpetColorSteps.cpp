/*
 * Builds the colour steps of the items: each function appends selections, checks and fixes to a
 * GpetList in the order in which they must take effect. A selection comes first and stays in force
 * for the checks and fixes after it; a bare And() joins the last two selections. Conversions are
 * mostly written as GpetRemapRules tables, whose rules depend on their order. Where profiles would
 * turn neutral colours into a mix of inks, the steps go inside GpetWithoutProfiles, which limits
 * the unmanaged mode to them. Separation spaces that fixes need are kept by name and shared
 * between calls.
 */
#include "MutatorLayer/itemcore/GpetColorSteps.h"

#include <algorithm>
#include <array>
#include <map>
#include <string>

#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/itemcore/GpetRemapRules.h"
#include "MutatorLayer/itemcore/GpetSelections.h"
#include "PDFObjectActions/checks/colour/GOVCheckColorType.h"
#include "PDFObjectActions/checks/colour/GOVCheckICCTag.h"
#include "PDFObjectActions/checks/colour/GOVCheckICMPresent.h"
#include "PDFObjectActions/checks/spots/GOVCheckSpotAmbiguity.h"
#include "PDFObjectActions/checks/spots/GOVCheckSpotByName.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorManagement.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorRemap.h"
#include "PDFObjectActions/fixes/colour/GOVChangeColorUI.h"
#include "PDFObjectActions/fixes/colour/GOVChangeConvertColor.h"
#include "PDFObjectActions/fixes/colour/GOVChangeRemoveICCTagColor.h"
#include "PDFObjectActions/fixes/spots/GOVChangeRemapSpot.h"
#include "PDFObjectActions/fixes/standards/GOVChangePDFX3DeviceColors.h"
#include "PDFObjectActions/fixes/transparency/GOVChangeBlendingColorSpace.h"
#include "PDFObjectActions/selectors/GOVSelectType.h"
#include "PDFObjectActions/selectors/colour/GOVSelectByColorSpace.h"
#include "PDFObjectActions/selectors/colour/GOVSelectByICCTagSubType.h"
#include "PDFObjectActions/selectors/colour/GOVSelectColorRange.h"
#include "PDFObjectActions/selectors/colour/GOVSelectICCTag.h"
#include "PDFObjectActions/selectors/geometry/GOVSelectInRegion.h"
#include "PDFObjectActions/selectors/structure/GOVSelectParents.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectLightBlends.h"
#include "PDFObjectActions/selectors/transparency/GOVSelectTransparentPages.h"
#include "PDFObjectActions/support/lists/GOVCMMLevel.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOKeptUntilStop.h"
#include "colour/GCICCProfile.h"
#include "pdf-core/objects/GADefaultDoc.h"

namespace {

using Rule = GOVColorRemapData;
using Colors = GOVSelectColorType;

const GText kImpureBlackFixed{4311031, "Fixed impure black: %Context%"};
const GText kImpureGrayFixed{4311030, "Fixed impure gray: %Context%"};
// By GOPage::PageBoxType.
const GText kRegistrationColorInBox[] = {
    {4309740, "Spot color %[]SpotColorName% is used for an element within the media box"},
    {4309741, "Spot color %[]SpotColorName% is used for an element within the crop box"},
    {4309744, "Spot color %[]SpotColorName% is used for an element within the art box"},
    {4309742, "Spot color %[]SpotColorName% is used for an element within the trim box"},
    {4309743, "Spot color %[]SpotColorName% is used for an element within the bleed box"}};

// The order must match the pairs in GpetColorConversion::profiles: family i has its source at 2 *
// i and its target at 2 * i + 1, so CMYK, with i = 2, uses entries 4 and 5.
constexpr std::int32_t kFamilies[] = {kGCGray, kGCRGB, kGCCMYK, kGCLab};

// Acts on the groups that the caller has selected just before. Content of soft masks is taken out
// of the fix, so that it isn't touched along with the page's own groups.
void BlendIn(GOVChangeBlendingColorSpace::Space space, GpetList& list) {
  using Fix = GOVChangeBlendingColorSpace;
  GpetFixInside<Fix>(list, space, Fix::kLeave).GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kSoftMaskContent);
}

// Writes one set of settings into one half of the fix, the main objects or the images. The mode is
// written even when nothing is to be converted, so that this half is explicitly unmanaged; the
// remaining settings matter only to a managed one.
void ApplyConversion(const GpetColorConversion& set, GOVChangeColorManagement& fix,
                     GOVChangeColorManagement::Objects objects) {
  using Fix = GOVChangeColorManagement;
  const auto ofOutputIntent = [](bool first) { return first ? Fix::kOutputIntentFirst : Fix::kOutputIntentIgnored; };
  fix.SetCMMMode(set.convert ? Fix::kManaged : Fix::kUnmanaged, objects);
  if (!set.convert) return;
  fix.SetRenderingIntent(set.intent, objects);
  fix.SetOverrideSourceProfiles(ofOutputIntent(set.outputIntentAsSource), objects);
  fix.SetSameAsSource(set.targetsAsSources, objects);
  // When targets serve as sources, neither the override nor the target profiles are written, so a
  // target left over in the settings has no influence.
  if (!set.targetsAsSources) fix.SetOverrideTargetProfiles(ofOutputIntent(set.outputIntentAsTarget), objects);
  for (std::int32_t i = 0; i < std::ssize(kFamilies); ++i) {
    // A null profile is skipped rather than passed on, so a set may name profiles for some
    // families only.
    if (const auto source = set.profiles[2 * i]) fix.SetSourceProfile(kFamilies[i], source, objects);
    const auto target = set.profiles[2 * i + 1];
    if (target && !set.targetsAsSources) fix.SetTargetProfile(kFamilies[i], target, objects);
  }
}

// Looks like black with as much of each other ink.
GOColorSpaceRef GetSpotSpace(const char* name, double otherInks) {
  struct Spaces {
    std::map<std::string, GOColorSpaceRef> byName;
  };
  // The name alone is the key, so a name must always come with the same otherInks: "Temp Space"
  // goes with 0 and "All" with 1. A second value for a known name would get the space made for the
  // first.
  GOColorSpaceRef& space = GOKeptUntilStop<Spaces>().byName[name];
  const GADoc doc = GAGetDefaultDoc();
  // A space belongs to the document it was made in. When the default document has been replaced
  // since, the kept space is of no use and a new one takes its place.
  if (!space || space->GetObject().GetDoc() != doc) {
    space =
        GOObjectFactory::GetInstance()->CreateSeparationSpace(doc, GBuffer(name), otherInks, otherInks, otherInks, 1);
  }
  return space;
}

// A gradient counts as line art, whether a path or the page itself is filled with it.
void SelectForTags(GpetList& list, bool forImages) {
  if (forImages) return GpetSelectImages(list);
  GpetSelectTextAndLineArt(list);
  list.Or<GOVSelectType>(GOVKinds::kShading);
}

// What paints with a pattern or a glyph must be selected for its content to change. Its own colors change, too, so this
// leaves out images without any, of which the letters of bitmap fonts are made.
void SelectForNewTags(GpetList& list, bool forImages) {
  SelectForTags(list, forImages);
  if (forImages) {
    // These two selections together hold what has a colour to tag, whether it has a tag now or
    // not. And() then limits the images chosen before to those.
    list.Select<GOVSelectICCTag>();
    list.Or<GOVSelectICCTag>(GOVICCTagging(), /*invert=*/true);
    list.And();
  }
  // Comes after the And() above, which would otherwise drop the parents again, as they needn't be
  // images themselves.
  list.Or<GOVSelectParentContentObject>(/*masked=*/false);
}

// Gray is meant for the black plate, with a profile or without; by one it would become a mix of all inks.
void ConvertGrayToBlackInk(GpetList& list, Rule::Family family, const std::function<void()>& scope) {
  using S = GOVSelectByColorSpace;
  // Families other than kCalGray are taken as ICC-based. The selection below asks for one
  // component, because the family kICCBased also holds RGB and CMYK, which must not be converted
  // here.
  const S::Kind gray = family == Rule::kCalGray ? S::kCalGray : S::kICCBased;
  GpetRemapRules rules;
  rules.Convert(family, Rule::kDeviceCMYK);
  // By the plain formula gray 0.3 becomes 0 0 0 0.7: black is what is missing from white, and the
  // other inks stay at 0.
  GpetWithoutProfiles(list, [&] {
    // Fill and stroke go separately, since one object can have a gray fill and an ICC-based RGB
    // stroke. Selected and fixed together, the stroke would lose its managed conversion. Images go
    // with the fills.
    for (const GOVSide side : {kGOVFill, kGOVStroke}) {
      const S::Kind ofFill = side == kGOVFill ? gray : S::kOff, ofStroke = side == kGOVFill ? S::kOff : gray;
      list.Select<S>(ofFill, 1, ofStroke, 1, /*image=*/ofFill, 1);
      // The caller narrows the new selection here, before the fix that uses it is appended.
      scope();
      GpetFixInside<GOVChangeColorRemap>(list, rules.table, side == kGOVFill ? kGOVFillsOnly : kGOVStrokesOnly);
    }
  });
}

// Being partly inside is enough, so an object that crosses the edge of the box counts as in it.
void SelectInBox(GpetList& list, GOPage::PageBoxType box) {
  GpetSelectPartlyInside(list, box, /*withAnnotations=*/false, /*withClips=*/false);
}

// Where it blends as light does, black of all inks is meant to be unseen, and black ink alone would be a white box.
// Where it is partly transparent, it is meant to darken.
void SelectForImpure(GpetList& list, Colors::ColorType type) {
  SelectInBox(list, GOPage::kTrimBox);
  list.AndNot<GOVSelectLightBlends>(Colors::kCMYK, /*includesICC=*/true).SetIncludesVeils(type);
}

}  // namespace

// Counts just the profiles that ApplyConversion would write: sources at even places, targets at
// odd ones. With a CMYK target in profiles[5] alone this is true, but false once targetsAsSources
// is set. The options for the output intent don't count by themselves.
bool GpetColorConversion::HasEffect() const {
  if (!convert) return false;
  for (std::int32_t i = 0; i < std::ssize(profiles); ++i) {
    if ((i % 2 == 0 || !targetsAsSources) && profiles[i]) return true;
  }
  return false;
}

void GpetColorManagementSettings::AppendCheck(GpetList& list) const {
  // The images' own switch counts only when they don't follow the main set. One usable set is
  // enough to keep the check away, as HasEffect() is then true for the whole.
  const bool converts = main.convert || (!imagesAsOthers && images.convert);
  if (converts && !HasEffect()) list.Check<GOVCheckICMPresent>();
}

void GpetColorManagementSettings::AppendFix(GpetList& list) const {
  constexpr std::int32_t kFirstEngine = 1, kLastEngine = 3;
  // Without any usable profile no fix is appended at all, not even an unmanaged one; AppendCheck
  // covers that case.
  if (!HasEffect()) return;
  auto& fix = list.Add<GOVChangeColorManagement>();
  // Engines outside 1 to 3 become the first: 0, the default, gives 1, 3 stays 3 and 4 gives 1.
  fix.SetEngineType(engine > kFirstEngine && engine <= kLastEngine ? engine : kFirstEngine);
  fix.SetUseBlackPointCompensation(blackPointCompensation);
  ApplyConversion(main, fix, GOVChangeColorManagement::kMain);
  fix.SetAllObjectsSame(imagesAsOthers);
  if (!imagesAsOthers) ApplyConversion(images, fix, GOVChangeColorManagement::kImages);
}

// Push and pop must enclose the unmanaged mode, or steps appended later would lose the colour
// management set before. `write` is called at once, while the list is being built, so it may
// capture local variables by reference. It must not be empty.
void GpetWithoutProfiles(GpetList& list, const std::function<void()>& write) {
  using Management = GOVChangeColorManagement;
  list.Add<GOVPushCMMLevel>();
  auto& management = list.Add<Management>();
  management.SetCMMMode(Management::kUnmanaged, Management::kMain);
  management.SetCMMMode(Management::kUnmanaged, Management::kImages);
  write();
  list.Add<GOVPopCMMLevel>();
}

void GpetCheckImpure(GpetList& list, Colors::ColorType type) {
  // The same selection as in the fixes, so that objects left out there, such as marks beyond the
  // trim box, aren't reported here either.
  SelectForImpure(list, type);
  list.Check<GOVCheckColorType>(Colors::kAnyObject, type).SetSpecialColorRangeIncludesICC(true);
}

void GpetFixImpureBlack(GpetList& list) {
  SelectForImpure(list, Colors::kImpureBlack);
  // One pass of two. The kept families stand before the range rule so that it doesn't reach them;
  // device gray is kept in both, being plain already.
  const auto replace = [&](Rule::Family kept, const GOColor& black) {
    GpetRemapRules rules;
    rules.Keep(kept);
    rules.Keep(Rule::kDeviceGray);
    rules.Replace(Rule::kBlackRange, black);
    GpetAppendColorRemapFix(rules.table, list);
  };
  list.InContext(kImpureBlackFixed, [&] {
    // The first pass leaves device RGB alone and gives mixed CMYK blacks black ink only. The
    // second keeps CMYK, including what the first has just made, and turns RGB 0 0 0 into gray 0.
    // Each black thus stays in the kind of space it came from.
    replace(Rule::kDeviceRGB, GOColor::CMYK(0, 0, 0, 1));
    replace(Rule::kDeviceCMYK, GOColor::Gray(0));
  });
}

void GpetFixImpureGray(GpetList& list) {
  // The check reports images for the colour of a stencil only, not for their pixels.
  list.All();
  // The And() further down applies to the whole of this first selection: objects other than
  // images, or those whose colour is an impure gray.
  list.AndNot<GOVSelectType>(GOVKinds::kImageInterface);
  list.Or<Colors>(Colors::kAnyObject, Colors::kImpureGray).SetSpecialColorRangeIncludesICC(true);
  SelectForImpure(list, Colors::kImpureGray);
  list.And();
  GpetWithoutProfiles(list, [&] {
    list.BeginContext(kImpureGrayFixed);
    GpetRemapRules inks;
    // Spot colours of the job are kept before the gray rule makes its temporary one. The last rule
    // thus has only the temporary colour to take on to CMYK.
    inks.Keep(Rule::kDeviceRGB);
    inks.Keep(Rule::kDeviceGray);
    inks.Keep(Rule::kSpot);
    // A spot colour that is black, through which a mix of inks becomes a tint of black alone.
    inks.ConvertIf(Rule::kGrayRange, Rule::kSpot).SetTargetColor(GOColor(GetSpotSpace("Temp Space", 0)));
    // The temporary space has 0 of cyan, magenta and yellow, so these stay at 0 whatever the tint,
    // and only the amount of black varies.
    inks.Convert(Rule::kSpot, Rule::kDeviceCMYK);
    GpetAppendColorRemapFix(inks.table, list);

    // A second table for the grays made of light, which the first one kept. CMYK is kept here, so
    // the results of the first table stay black ink. RGB 0.5 0.5 0.5 becomes gray 0.5, as the
    // weights of the plain formula add up to 1.
    GpetRemapRules light;
    light.Keep(Rule::kDeviceCMYK);
    light.Keep(Rule::kDeviceGray);
    light.ConvertIf(Rule::kGrayRange, Rule::kDeviceGray);
    GpetAppendColorRemapFix(light.table, list);
    list.EndContext();
  });
}

void GpetConvertToCMYK(GpetList& list, const std::vector<Rule::Family>& families, const std::function<void()>& scope) {
  // Without families not even a selection is appended.
  if (families.empty()) return;
  GpetRemapRules rules;
  for (const Rule::Family family : families) {
    // Must precede the general table. Gray is device CMYK afterwards, so the rule for its old
    // family no longer fits it, and only the other ICC-based colours are left for the managed
    // conversion. `scope` must bear repeated calls: with kCalGray and kICCBased it runs twice for
    // each and once at the end, five times in all.
    if (family == Rule::kCalGray || family == Rule::kICCBased) ConvertGrayToBlackInk(list, family, scope);
    rules.Convert(family, Rule::kDeviceCMYK);
  }
  list.All();
  scope();
  GpetAppendColorRemapFix(rules.table, list);
}

void GpetRemoveMisfitProfiles(GpetList& list, const std::function<void()>& scope) {
  list.All();
  scope();
  GpetFixInside<GOVChangeRemoveICCTagColor>(list).SetOnlyMisfits();
}

void GpetConvertTaggedRGB(GpetList& list) {
  // This fix uses the selection that the caller has made, while GpetRemoveMisfitProfiles starts
  // one of its own.
  list.Fix<GOVChangeConvertColor>(GOColorSpaceResource::kDeviceCMYK).SetOnlyTagged(GOColorSpaceResource::kDeviceRGB);
  GpetRemoveMisfitProfiles(list);  // such as those for RGB that gray scans have
}

// Call it before GpetConvertGroupSpaces with the same type: the selections look for groups of that
// type, and once these blend in CMYK nothing would be found.
void GpetKeepLightBlends(GpetList& list, Colors::ColorType type, bool includesICC) {
  list.Add<GOVKeepLook>();
  GpetWithoutProfiles(list, [&] {
    list.Select<GOVSelectLightBlends>(type, includesICC);
    list.Fix<GOVChangeConvertColor>(GOColorSpaceResource::kDeviceCMYK).SetKeepsAllInks();
    // Only RGB groups need the second fix, as gray over colours in other spaces isn't turned into
    // light here.
    if (type != Colors::kRGB) return;
    // It goes to CMYK with the other RGB colors, which tells of it.
    list.Select<GOVSelectLightBlends>(type, includesICC).SetIncludesVeils(Colors::kImpureBlack);
    list.And<Colors>(Colors::kAnyObject, Colors::kGray).SetSpecialColorRangeIncludesICC(true);
    // Gray 0.5 becomes RGB 0.5 0.5 0.5, which GpetConvertToCMYK then treats as any RGB colour
    // instead of as black ink alone.
    list.Add<GOVChangeConvertColor>(GOColorSpaceResource::kDeviceRGB).EnableLogging(false);
  });
}

void GpetConvertGroupSpaces(GpetList& list, Colors::ColorType type, bool includesICC) {
  list.Select<Colors>(Colors::kTransparencyGroups, type).SetSpecialColorRangeIncludesICC(includesICC);
  BlendIn(GOVChangeBlendingColorSpace::kCMYK, list);
}

// What blends by a profile, be it one for CMYK, comes out in all inks.
void GpetCheckGroupsOfFewInks(GpetList& list) {
  // One selection serves both checks of the loop. GpetFixGroupsOfFewInks builds the matching one
  // for its single fix.
  list.Select<GOVSelectTransparentPages>().SetIncludesGroups();
  for (const auto type : {Colors::kRGB, Colors::kICCBased}) {
    list.Check<GOVCheckColorType>(Colors::kTransparencyGroups, type);
  }
}
void GpetFixGroupsOfFewInks(GpetList& list) {
  list.Select<Colors>(Colors::kTransparencyGroups, Colors::kRGB);
  list.Or<Colors>(Colors::kTransparencyGroups, Colors::kICCBased);
  // Follows the Or, so that the condition holds for both types. Between the two it would let in
  // ICC-based groups on pages without transparency.
  list.And<GOVSelectTransparentPages>().SetIncludesGroups();
  BlendIn(GOVChangeBlendingColorSpace::kCMYK, list);
}

void GpetPutMarksOnAllPlates(GpetList& list) {
  // From 1 to 1 means solid ink only: a mark of 1 1 1 1 fits, one of 1 1 1 0.9 doesn't.
  constexpr GOColorRange kFull{1, 1};
  const GOColor registration(GetSpotSpace("All", 1), std::array{1.0});
  // Fill and stroke are tested and changed one at a time, so a mark with a solid fill and a thin
  // black stroke keeps its stroke colour.
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    list.Select<GOVSelectColorRange>(GOVSelectColorRange::Ranges{kFull, kFull, kFull, kFull}, side, /*deviceN=*/false,
                                     /*allowSpotColors=*/false);
    list.And<GOVSelectInRegion>(GOPage::kTrimBox, /*inside=*/false, /*lenient=*/false);
    list.Fix<GOVChangeColorUI>(registration, side == kGOVFill);
  }
}

void GpetConvertSpotColors(GpetList& list) {
  GpetRemapRules rules;
  // Selects nothing itself: the fix applies to whatever the caller has selected. The limits are
  // set on the rule inside the table, before the fix receives it.
  Rule& rule = rules.Convert(Rule::kSpot, Rule::kDeviceCMYK);
  rule.SetIncludeAll(false);
  rule.SetIncludeNone(false);
  rule.SetIncludeProcess(false);
  list.Fix<GOVChangeColorRemap>(rules.table);
}

// The span points into static arrays and so stays valid after the call. Each array lists what the
// other leaves out: plain gray and RGB are foreign to kCalibrated, and calibrated gray and RGB to
// kGrayAndRGB.
std::span<const GOVSelectColorType::ColorType> GpetGetOtherColors(GpetAllowedColors allowed) {
  static constexpr Colors::ColorType kNotPlain[] = {Colors::kCalibratedGray, Colors::kCalibratedRGB,
                                                    Colors::kCMYK,           Colors::kLab,
                                                    Colors::kICCBased,       Colors::kSpotColor};
  static constexpr Colors::ColorType kNotCalibrated[] = {Colors::kGray, Colors::kRGB,      Colors::kCMYK,
                                                         Colors::kLab,  Colors::kICCBased, Colors::kSpotColor};
  return allowed == GpetAllowedColors::kCalibrated ? kNotCalibrated : kNotPlain;
}

void GpetConvertOtherColors(GpetList& list, GpetAllowedColors allowed) {
  GpetRemapRules spots, others;
  // Spot colours go first and in a table of their own, so that the rules below see them as CMYK
  // and can find the neutral ones among them.
  spots.Convert(Rule::kSpot, Rule::kDeviceCMYK);
  list.All();
  list.Fix<GOVChangeColorRemap>(spots.table);

  // Neutral colours are taken out before the Keep rules, which would otherwise hold RGB 0.5 0.5
  // 0.5 as RGB.
  others.ConvertIf(Rule::kGrayRange, Rule::kDeviceGray);
  others.Replace(Rule::kBlackRange, GOColor::Gray(0));
  if (allowed == GpetAllowedColors::kCalibrated) {
    // The rules work in a chain: a neutral mix has become device gray above, goes on to CalGray
    // here, and is then held back by Keep from the last rule, which sends everything else to
    // CalRGB.
    others.Convert(Rule::kDeviceGray, Rule::kCalGray);
    others.Keep(Rule::kCalRGB);
    others.Keep(Rule::kCalGray);
    others.ConvertOthers(Rule::kCalRGB);
  } else {
    others.Keep(Rule::kDeviceRGB);
    others.Keep(Rule::kDeviceGray);
    others.ConvertOthers(Rule::kDeviceRGB);
  }
  list.Fix<GOVChangeColorRemap>(others.table);
  GpetRemapRules neutral;  // which it may have become only now
  neutral.ConvertIf(Rule::kGrayRange, Rule::kDeviceGray);
  neutral.Replace(Rule::kBlackRange, GOColor::Gray(0));
  // The two rules above give device gray, which kCalibrated doesn't allow, so it has to go on to
  // CalGray again.
  if (allowed == GpetAllowedColors::kCalibrated) neutral.Convert(Rule::kDeviceGray, Rule::kCalGray);
  GpetAppendColorRemapFix(neutral.table, list);
  // Pages that went on blending in CMYK would show black as a dark gray.
  list.Select<Colors>(Colors::kTransparencyGroups, Colors::kCMYK).SetSpecialColorRangeIncludesICC(true);
  BlendIn(GOVChangeBlendingColorSpace::kRGB, list);
}

void GpetSetDefaultColorSpaces(GpetList& list, std::initializer_list<GCICCProfileRef> profiles) {
  // The first profile of a family wins, and null ones are passed over. A family without a profile
  // yields an empty reference, which the fix gets in its place.
  const auto find = [&](std::int32_t family) {
    for (const GCICCProfileRef& profile : profiles) {
      if (profile && profile->GetColorSpace() == family) return GOCreateICCBasedColorSpace(profile);
    }
    return GOColorSpaceRef();
  };
  list.Fix<GOVChangePDFX3DeviceColors>(find(kGCGray), find(kGCRGB), find(kGCCMYK), GOPDFXSupport::kPDFX1a2001)
      .ExplainMissingSpaces();
}

GpetOutputProfiles GpetGetOutputProfiles(bool forImages, const std::function<GCICCProfileRef(std::int32_t)>& find) {
  GpetOutputProfiles profiles;
  // The tags run in pairs, source then target, in the order of the families below: gray has
  // offsets 0 and 1, RGB 2 and 3, CMYK 4 and 5, Lab 6 and 7. Images have the same layout, shifted
  // by kForImages.
  std::int32_t source = GpetColorTags::kFirstProfile + (forImages ? GpetColorTags::kForImages : 0);
  for (const auto family : {GOVChangeICCTagColor::kGray, GOVChangeICCTagColor::kRGB, GOVChangeICCTagColor::kCMYK,
                            GOVChangeICCTagColor::kLab}) {
    GCICCProfileRef icc = find(source + 1);
    if (!icc) icc = find(source);
    if (icc) profiles.push_back({family, icc});
    // Moves on even when the family had no profile, or the next one would read the wrong pair.
    source += 2;
  }
  return profiles;
}

void GpetCheckOutputTags(GpetList& list, bool forImages, const GpetOutputProfiles& wanted) {
  if (!wanted.empty()) SelectForTags(list, forImages);
  for (const auto& each : wanted) list.Check<GOVCheckICCTag>(GOVICCTagging::kTaggedWithProfile, each.icc);
}

void GpetSetOutputTags(GpetList& list, bool forImages, const GpetOutputProfiles& wanted, bool replace) {
  // Without `replace` the work goes on even when nothing is wanted, since the run still has to say
  // why colours stay untagged.
  if (wanted.empty() && replace) return;
  SelectForNewTags(list, forImages);
  // With the numbers of another space RGB would change its look. Those of gray and CMYK are inks, which stay.
  for (const auto& each : wanted) {
    if (each.family != GOVChangeICCTagColor::kRGB) continue;
    // Has to come before the tags are set: the numbers are first converted to the space of the
    // profile, which then describes them rightly.
    list.Fix<GOVChangeConvertColor>(GOCreateICCBasedColorSpace(each.icc), kGOVBothSides).SetOnlyRGBThatShows(replace);
  }
  GOVChangeICCTagColor* last = nullptr;
  for (const auto& each : wanted) {
    last = &list.Fix<GOVChangeICCTagColor>(replace);
    last->SetProfile(each.icc, each.family);
  }
  // Only the last fix explains, when every family has had its turn. With gray and CMYK wanted,
  // that is the one for CMYK; with none wanted, a fix without a profile is appended for the
  // explanation alone.
  if (!replace) (last ? *last : list.Fix<GOVChangeICCTagColor>()).ExplainUntagged();
}

void GpetCheckTags(GpetList& list, bool forImages, bool mustHaveOne) {
  SelectForTags(list, forImages);
  list.Check<GOVCheckICCTag>(mustHaveOne ? GOVICCTagging::kTagged : GOVICCTagging::kNotTagged);
}

void GpetRemoveTags(GpetList& list, bool forImages) {
  // A wider selection than that of GpetCheckTags, because content of patterns and glyphs has to
  // change as well.
  SelectForNewTags(list, forImages);
  list.Fix<GOVChangeRemoveICCTagColor>();
}

void GpetCheckSpotColor(GpetList& list, const GString& name) {
  list.Check<GOVCheckSpotByName>(name).GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kSoftMaskContent);
}

void GpetCheckAmbiguousSpotColors(GpetList& list) {
  using Check = GOVCheckSpotAmbiguity;
  list.Check<Check>(Check::Options{});
  list.Check<Check>(Check::Options{.oneLookForAName = false, .oneNameForALook = false, .withDeviceN = true});
}

void GpetCheckRegistrationColor(GpetList& list, GOPage::PageBoxType box) {
  SelectInBox(list, box);
  // The index is the distance from kMediaBox, so the table must keep the order of the enumeration,
  // and `box` must be one of its five: the media box takes entry 0, the bleed box entry 4.
  list.InContext(kRegistrationColorInBox[box - GOPage::kMediaBox], [&] { GpetCheckSpotColor(list, GString("All")); });
}

void GpetRemoveRegistrationColor(GpetList& list, GOPage::PageBoxType box) {
  SelectInBox(list, box);
  list.Fix<GOVChangeRemapSpot>(GString("All"), GOVChangeRemapSpot::kGray);
}

// Adds to what `names` already holds and doesn't look for duplicates. " Gold, ,Dark Red " adds
// "Gold" and "Dark Red": blank pieces are dropped and spaces inside a name stay.
void GpetAppendSpotNames(const GString& text, GTable<GBuffer>& names) {
  GTable<GString> pieces;
  text.Split(GString(","), pieces, /*keepEmpty=*/false);
  for (GString& piece : pieces) {
    piece.TrimLeft();
    piece.TrimRight();
    if (!piece.IsEmpty()) names.Append(GBuffer(piece.ToUTF8()));
  }
}
