/*
 * Carries PDF colour spaces over to the colour engine and picks the profiles that a conversion
 * needs. GOCreateGCColorSpace switches on the family; ICCBased spaces go on through
 * DescribeICCSpace to the profile map, and fall back to a device space when nothing there fits.
 * GOCreateICCBasedColorSpace goes the other way and makes a PDF space from a profile. Two things
 * outlive a call: the table of spaces made from profiles, and the message list, which holds one
 * record, so a later trouble overwrites an earlier one. The rest are helpers for plates, tints and
 * gradients.
 */
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"

#include <algorithm>
#include <unordered_map>

#include "PDFObjectLayer/colourspaces/GOCalibratedSpaces.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOICCSpace.h"
#include "PDFObjectLayer/colourspaces/GOLabSpace.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "PDFObjectToolsLayer/colour/GOKeptUntilStop.h"
#include "PDFObjectToolsLayer/colour/GOVOutputIntentCache.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCException.h"
#include "pdf-core/objects/GADefaultDoc.h"

namespace {

using SpaceFamily = GOColorSpaceResource;
// Compared with the policy number in GOResolveConversionProfile; any other policy goes straight to
// the default profile.
constexpr std::int32_t kOutputIntentComesFirst = 1;

// The table needs its three entries beforehand, because the getter writes through references to
// them.
GTable<double> WhitePointOf(const GOWhitePointSpace& space) {
  GTable<double> xyz{0, 0, 0};
  space.GetWhitePoint(xyz[0], xyz[1], xyz[2]);
  return xyz;
}

GTable<double> BlackPointOf(const GOWhitePointSpace& space) {
  GTable<double> xyz{0, 0, 0};
  space.GetBlackPoint(xyz[0], xyz[1], xyz[2]);
  return xyz;
}

std::unique_ptr<GCColorSpace> GOCreateGCCalGray(const GOCalibratedGraySpace& space) {
  return std::make_unique<GCCalGray>(WhitePointOf(space), BlackPointOf(space), space.GetGamma());
}

std::unique_ptr<GCColorSpace> GOCreateGCCalRGB(const GOCalibratedRGBSpace& space) {
  GTable<double> gamma{1, 1, 1}, matrix;
  space.GetGamma(gamma[0], gamma[1], gamma[2]);
  space.GetMatrix(matrix);
  return std::make_unique<GCCalRGB>(WhitePointOf(space), BlackPointOf(space), gamma, matrix);
}

std::unique_ptr<GCColorSpace> GOCreateGCLab(const GOLabSpace& space) {
  return std::make_unique<GCLab>(WhitePointOf(space), BlackPointOf(space), GORangesOfSpace(space));
}

// The call back into GOCreateGCColorSpace ends there, since a device family does not lead here
// again.
std::unique_ptr<GCColorSpace> DescribeICCSpace(const GOColorSpaceResource& space) {
  std::unique_ptr<GCColorSpace> described = GOGetICCSpaceReporting(space);
  // A profile of another number of components can't take the space's colours.
  if (described && described->GetComponentCount() == space.GetComponentCount()) return described;
  return GOCreateGCColorSpace(GOObjectFactory::GetInstance()->GetDeviceSpaceFor(space.GetComponentCount()).Get());
}

// Keyed by the MD5 of the profile, so two profile objects with the same bytes share one space.
struct SpacesOfProfiles {
  std::unordered_map<GBuffer, GOColorSpaceRef> byDigest;
};

}  // namespace

GOColorSpaceRef GOSharedDeviceGraySpace() {
  return GOObjectFactory::GetInstance()->GetDeviceGraySpace<GOColorSpaceResource>();
}

GOColorSpaceRef GOSharedDeviceRGBSpace() {
  return GOObjectFactory::GetInstance()->GetDeviceRGBSpace<GOColorSpaceResource>();
}

GOColorSpaceRef GOSharedDeviceCMYKSpace() {
  return GOObjectFactory::GetInstance()->GetDeviceCMYKSpace<GOColorSpaceResource>();
}

GOColorSpaceRef GOSpaceInDocument(const GOColorSpaceRef& space, const GADoc& doc) {
  // The null test has to come first. A device space is returned even when its object belongs to
  // another document.
  if (!space || space->IsDevice() || space->GetObject().GetDoc() == doc) return space;
  return GOCloneStrategyMergeRes(doc).CloneResourceOf(space);
}

bool GOIsSingleColorant(const GOColorSpaceResource& space) {
  return space.GetFamily() == SpaceFamily::kSeparation ||
         (space.GetFamily() == SpaceFamily::kDeviceN && space.GetComponentCount() == 1);
}

std::int32_t GOColorSpaceProcessFamily(const GOColorSpaceResource* space) {
  // Null becomes kNoFamily, which ends in the default branch and gives 0.
  switch (space ? space->GetFamily() : SpaceFamily::kNoFamily) {
    case SpaceFamily::kDeviceGray:
    case SpaceFamily::kCalGray:
      return kGCGray;
    case SpaceFamily::kDeviceRGB:
    case SpaceFamily::kCalRGB:
      return kGCRGB;
    case SpaceFamily::kDeviceCMYK:
      return kGCCMYK;
    case SpaceFamily::kLab:
      return kGCLab;
    case SpaceFamily::kICCBased:
      // Recursion follows the chain to its end: Indexed over ICCBased with a DeviceCMYK alternate
      // takes two steps to kGCCMYK. A null alternate gives 0.
      return GOColorSpaceProcessFamily(space->As<GOICCSpace>()->GetAlternateSpace().Get());
    case SpaceFamily::kIndexed:
    case SpaceFamily::kShadingPattern:
      return GOColorSpaceProcessFamily(space->GetBaseSpace().Get());
    default:
      return 0;
  }
}

bool GOColorSpaceInFamilyGroup(const GOColorSpaceResource* space, GCColorSpace::Kind group) {
  // ModelOfKind is asked only about ICC-based kinds; the test relies on these lying side by side
  // in the enumeration.
  if (!space || group < GCColorSpace::kICCBasedGray || group > GCColorSpace::kICCBasedLab) return false;
  // ICCBased spaces are shut out by name, or they would match through the family of their
  // alternate.
  const bool isPlain = space->IsDevice() || (space->IsCIEBased() && space->GetFamily() != SpaceFamily::kICCBased);
  return isPlain && GOColorSpaceProcessFamily(space) == GCColorSpace::ModelOfKind(group);
}

std::unique_ptr<GCColorSpace> GOCreateGCColorSpace(const GOColorSpaceResource* space) {
  switch (space ? space->GetFamily() : SpaceFamily::kNoFamily) {
    case SpaceFamily::kDeviceGray:
      return std::make_unique<GCDeviceGray>();
    case SpaceFamily::kDeviceRGB:
      return std::make_unique<GCDeviceRGB>();
    case SpaceFamily::kDeviceCMYK:
      return std::make_unique<GCDeviceCMYK>();
    case SpaceFamily::kCalGray:
      return GOCreateGCCalGray(*space->As<GOCalibratedGraySpace>());
    case SpaceFamily::kCalRGB:
      return GOCreateGCCalRGB(*space->As<GOCalibratedRGBSpace>());
    case SpaceFamily::kLab:
      return GOCreateGCLab(*space->As<GOLabSpace>());
    case SpaceFamily::kICCBased:
      return DescribeICCSpace(*space);
    default:
      return nullptr;
  }
}

std::unique_ptr<GCICCBased> GOGetICCSpaceReporting(const GOColorSpaceResource& space) {
  std::unique_ptr<GCICCBased> described = GOICC2GCICCSpaceMap::Instance().GetICCSpace(space);
  // False marks the trouble as coming from a conversion; GOICCBasedDescription passes true.
  if (!described) GOColorMessageList::Instance().Append({GCSimpleException::kInvalidProfile, false});
  return described;
}

std::int32_t GOICCSpaceKind(const GOColorSpaceResource& space) {
  const std::unique_ptr<GCICCBased> described = GOGetICCSpaceReporting(space);
  return described ? described->GetKind() : 0;
}

bool GOICCBasedDescription(const GOColorSpaceResource& space, GString& text) {
  const GCICCProfileRef profile = GOICCBasedProfile(space);
  // The text is overwritten in either case, so a failure doesn't leave the caller with an earlier
  // description.
  text = profile->IsValid() ? profile->GetDescription() : GString();
  if (!profile->IsValid()) GOColorMessageList::Instance().Append({GCSimpleException::kInvalidProfile, true});
  return profile->IsValid();
}

GOColorSpaceRef GOCreateICCBasedColorSpace(const GCICCProfileRef& profile, std::int32_t wanted) {
  const std::unique_ptr<GCICCBased> described = GOICC2GCICCSpaceMap::CreateICCSpace(profile);
  if (!described || (wanted != kGOAnyFamily && wanted != profile->GetColorSpace())) return {};
  const GADoc doc = GAGetDefaultDoc();
  // A reference into the table: an unknown digest gets an empty entry here, and the assignment
  // below fills it in place.
  GOColorSpaceRef& space = GOKeptUntilStop<SpacesOfProfiles>().byDigest[profile->GetMD5()];
  // The entry counts only while the default document is the one it was made in; otherwise a new
  // space replaces it.
  if (space && space->GetObject().GetDoc() == doc) return space;

  const GTable<double> ends = described->GetRange();
  GTable<GOColorRange> ranges;
  // The ends come flat, as minimum and maximum in turn: eight numbers give four ranges, and their
  // count serves as the number of components.
  for (std::int32_t i = 0; i + 1 < ends.GetCount(); i += 2) ranges.Append({ends[i], ends[i + 1]});
  space = GOObjectFactory::GetInstance()->CreateICCBasedSpace(doc, profile->GetData(), ranges.GetCount(), ranges);
  if (profile->GetColorSpace() == kGCLab) {  // whoever can't read the profile would take three numbers for RGB
    const GOColorSpaceRef lab = GOObjectFactory::GetInstance()->CreateLabSpace(doc);
    // An ICCBased array is the name and then the profile stream, so entry 1 is the stream whose
    // dictionary takes the alternate.
    GAStream::FromObject(space->GetArray().GetAt(1)).GetDict().Put("Alternate"_name, lab->GetObject());
  }
  return space;
}

GCICCProfileRef GOResolveConversionProfile(const GCColorSpace& space, GOColorUse use, bool source,
                                           GCObjectColorRecord* record) {
  GCICCProfileRef profile;
  // An ICCBased space brings its own profile, and the settings are not asked, even if that profile
  // is empty.
  if (const auto* based = dynamic_cast<const GCICCBased*>(&space)) {
    profile = based->GetProfile();
  } else {
    const GCColorManipulation& settings = *GCColorManipulation::Instance();
    // False for images alone; it chooses which half of the settings answers the questions below.
    const bool first = use != GOColorUse::kImage;
    const std::int32_t policy =
        source ? settings.GetSourceProfilePolicy(first) : settings.GetDestinationProfilePolicy(first);
    if (policy == kOutputIntentComesFirst && settings.GetEffectiveState(first)) {
      profile = GOOutputIntentProfileForFamily(space.GetKind());
    }
    // Also reached when the output intent was to come first but is missing or of another family.
    if (!profile) profile = settings.GetDefaultProfile(space.GetKind(), source, static_cast<std::int32_t>(use));
  }
  // Entered even when empty. A call fills one side only, so a whole conversion takes two calls.
  if (record && source) record->SetSourceProfile(space.GetKind(), profile);
  if (record && !source) record->SetDestinationProfile(space.GetKind(), profile);
  return profile;
}

GCICCProfileRef GOOutputIntentProfileForFamily(std::int32_t family) {
  const GODocument* document = GOContextStack::GetCurrentDocument();
  if (!document) document = GOGetDefaultDocument();
  const GCICCProfileRef profile =
      document ? GOVOutputIntentCache::GetInstance().GetProfile(document->GetGADocRefConst()) : nullptr;
  // An output intent of another family counts as none: a CMYK profile is no help to an RGB space.
  return profile && profile->GetColorSpace() == family ? profile : nullptr;
}

void GOThrowMissingProfile(std::int32_t family) { GOThrowMissingICCProfile(family); }

GOColor GOSolidColorForShading(const GOShadingColorSpace& pattern, const GPoint& painted) {
  const GOColorSpaceRef space = pattern.GetBaseSpace();
  const GOShadingType type = pattern.GetShadingType();
  GTable<double> color, last;
  if (type == GOShadingType::kAxial || type == GOShadingType::kRadial) {
    // Both ends are fetched, but only the first is used.
    pattern.GetEndColors(color, last);
  } else if (!(type == GOShadingType::kFunctionBased ? pattern.GetShading()->GetColorAt({}, color, true)
                                                     : pattern.GetColorAt(painted, color, true))) {
    return {space, space->CreateDefaultValue()};
  }
  color.SetCount(space->GetComponentCount());
  return {space, color};
}

GBuffer GOProcessColorantName(std::int32_t plate) {
  // The range is tested before the plate serves as an index into the names.
  return plate >= kGOCyanPlate && plate <= kGOBlackPlate ? GBuffer(GOColorantNames::kProcess[plate]) : GBuffer();
}

GOColorSpaceRef GOCreateProcessSeparationSpace(const GADoc& doc, std::int32_t plate, const GOColorSpaceRef& spot) {
  // The spot plate lies just past black, so it is settled here together with the invalid numbers.
  if (plate < kGOCyanPlate || plate > kGOBlackPlate) return plate == kGOSpotPlate ? spot : nullptr;
  // Exactly one of the four flags is true; for plate 2 it is the third.
  return GOObjectFactory::GetInstance()->CreateSeparationSpace(doc, GOProcessColorantName(plate), plate == kGOCyanPlate,
                                                               plate == kGOMagentaPlate, plate == kGOYellowPlate,
                                                               plate == kGOBlackPlate);
}

// An index outside the table clears all components.
void GOKeepSingleComponent(GTable<double>& components, std::int32_t index) {
  for (std::int32_t i = 0; i < components.GetCount(); ++i) {
    if (i != index) components[i] = 0;
  }
}

void GOAccumulateChannelValue(GTable<double>& components, double value, std::int32_t index) {
  if (index < 0) return;
  if (index >= components.GetCount()) components.SetCount(index + 1);
  // Taken after the table has grown, since growing may move its entries.
  double& ink = components[index];
  // 0.5 over 0.5 gives 0.5 + 0.5 - 0.25 = 0.75, so the sum of tints from 0 to 1 stays within 1.
  ink += value - ink * value;  // exact on bare paper
}

double GOPercentComplementRatio(double a, double b) {
  constexpr double kBlackOnUncoatedPaper = 32, kAlmostWhite = 99;
  // With a = 66 and b = 32 the tint is 34 / 68 = 0.5. With b = 100 the divisor would be 0, so 32
  // takes its place and gives 68.
  return std::min((100 - a) / (100 - (b > kAlmostWhite ? kBlackOnUncoatedPaper : b)), 1.0);
}

// One shared table; whoever wants to change the numbers has to copy it first.
const GTable<double>& GOUnitTriple() {
  static const GTable<double> triple{1, 1, 1};
  return triple;
}

GOColorMessageList& GOColorMessageList::Instance() {
  // Allocated and not deleted, so the list can still be used while other static objects are being
  // destroyed at exit.
  static auto& list = *new GOColorMessageList;
  return list;
}
