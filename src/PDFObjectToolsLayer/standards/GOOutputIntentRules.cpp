/*
 * Judges the output intent of a document against a PDF/X or PDF/A standard and, on request,
 * against a condition and a profile that the user requires. CheckOutputIntent picks the intent and
 * then checks identification, embedded profile, profile reference and registered condition in that
 * order, each only while the status still conforms. The profile steps hand on the colour space
 * they found, and the condition step compares it with that of the registered condition. Pages are
 * searched for colours only where the verdict depends on them. The status that comes back is the
 * first fault met, so the order of the checks decides what the user is told.
 */
#include "PDFObjectToolsLayer/standards/GOOutputIntentRules.h"

#include <optional>

#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/content/GOContainer.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectToolsLayer/colour/GOColorInfoReport.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace GOPDFXSupport {
namespace {

constexpr std::int32_t kMD5Length = 16;
// Compared with four version bytes packed with the first on top, so a first byte of 4 passes
// whatever follows it, and 5 is refused.
constexpr std::uint32_t kFirstRefusedICCVersion = 0x05000000;

OutputColorSpace ToOutputSpace(std::int32_t family) {
  return family == kGCGray   ? kGrayOutput
         : family == kGCRGB  ? kRGBOutput
         : family == kGCCMYK ? kCMYKOutput
                             : kUndeterminedOutput;
}

bool IsNamedCondition(const GString& identifier) {
  return !identifier.IsEmpty() && identifier != GString(kCustomCondition);
}

OutputIntentStatus CheckOutputIntentIdentification(const GOOutputIntent& intent, StandardCode standard,
                                                   GString& identifier, GString& registryName) {
  if (!intent.GetOutputConditionIdentifier(identifier)) return kNoIdentifier;
  intent.GetRegistryName(registryName);
  if (standard == kPDFX1a2001 || standard == kPDFX32002) {
    // For these two standards either a named condition or an embedded profile is enough, and the
    // registry name is not judged.
    if (IsNamedCondition(identifier) || intent.HasDestOutputProfile()) return kIntentConforms;
    return intent.HasDestOutputProfileRef() ? kProfileRefNotAllowed : kNoConditionAndNoProfile;
  }
  // Relies on the order of StandardCode: the two oldest codes have returned above, so this lets
  // PDF/A pass and keeps the PDF/X codes from kPDFX1a2003 to kPDFX4p.
  if (standard < kPDFX1a2003 || standard > kPDFX4p) return kIntentConforms;
  const std::string registry = registryName.ToUTF8();
  if (registry == kGCICCRegistry) return IsNamedCondition(identifier) ? kIntentConforms : kConditionNotRegistered;
  // The exact name was handled above, so this catches one with something appended, such as a
  // trailing slash.
  if (registry.starts_with(kGCICCRegistry)) return kBadRegistryName;
  // PDF/X-4 and PDF/X-4p pass without a profile here because CheckOutputIntentProfile and
  // CheckOutputIntentProfileRef judge that afterwards.
  if (IsPDFX4(standard) || intent.HasDestOutputProfile()) return kIntentConforms;
  return intent.HasDestOutputProfileRef() ? kProfileRefNotAllowed : kNoProfile;
}

bool NeedsEmbeddedProfile(StandardCode standard) { return standard == kPDFX4 || standard == kPDFA2; }

// Leaves `space` alone when there is no stream. The caller starts with kNoOutput, so a missing
// profile stays distinct from one of an unknown family, which gives kUndeterminedOutput.
OutputIntentStatus CheckOutputIntentProfile(const GOOutputIntent& intent, StandardCode standard,
                                            OutputColorSpace& space) {
  const GAObject stream = intent.GetDestOutputProfile();
  if (stream.IsNull()) {
    if (!NeedsEmbeddedProfile(standard)) return kIntentConforms;
    return intent.HasDestOutputProfileRef() ? kProfileRefNotAllowed : kNoProfile;
  }
  if (!stream.Is(kGAStream)) return kBadProfile;
  if (standard == kPDFX4p) return kProfileNotAllowed;
  const ICCProfileInfo profile = ICCProfileInfo::FromStream(GAStream::FromObject(stream));
  space = ToOutputSpace(profile.colorSpace);
  return HasComponentCountOf(profile.colorSpace, GAStream::FromObject(stream)) ? CheckICCProfileInfo(profile, standard)
                                                                               : kBadProfile;
}

// Empty unless the reference has all of these entries in their forms.
std::optional<ICCProfileInfo> ReadProfileRef(const GAObject& reference) {
  if (!reference.Is(kGADict)) return std::nullopt;
  const GADict dict = GADict::FromObject(reference);
  ICCProfileInfo profile;
  // A missing or unknown "ProfileCS" gives 0 and does not fail here. CheckOutputIntentProfileRef
  // refuses the 0 itself.
  profile.colorSpace = GetProfileRefFamily(reference);
  GBuffer version;
  if (!GADictGetText(dict, "ProfileName"_name, profile.name) ||
      !GADictGetBytes(dict, "CheckSum"_name, profile.checkSum) || !GADictGetBytes(dict, "ICCVersion"_name, version) ||
      version.GetLength() < 4) {
    return std::nullopt;
  }
  // The first byte ends on top: 4, 32, 0, 0 become 0x04200000. Bytes after the fourth are ignored.
  for (std::int32_t i = 0; i < 4; ++i) profile.version = profile.version << 8 | version[i];
  return profile;
}

bool IsURLSpecification(const GAObject& object) {
  if (!object.Is(kGADict)) return false;
  const GADict file = GADict::FromObject(object);
  for (const GInternedName& key : {"EF"_name, "DOS"_name, "Mac"_name, "Unix"_name}) {
    if (file.Contains(key)) return false;
  }
  // "Type" and "FS" may be absent, but when present they must have exactly these values. "F" is
  // required.
  return file.Contains("F"_name) && (!file.Contains("Type"_name) || GAIsName(file.Get("Type"_name), "Filespec"_name)) &&
         (!file.Contains("FS"_name) || GAIsName(file.Get("FS"_name), "URL"_name));
}

bool CheckProfileRefURLs(const GADict& reference) {
  if (!reference.Get("URLs"_name).Is(kGAArray)) return false;
  const GAArray urls = reference.GetArray("URLs"_name);
  for (std::int32_t i = 0; i < urls.GetCount(); ++i) {
    if (!IsURLSpecification(urls.GetAt(i))) return false;
  }
  // An empty array passes through the loop unharmed and is refused here.
  return urls.GetCount() > 0;
}

OutputIntentStatus CheckOutputIntentProfileRef(const GOOutputIntent& intent, StandardCode standard,
                                               OutputColorSpace& space) {
  if (standard != kPDFX4p) {
    // PDF/X-4 and PDF/A-2 refuse a reference even beside a good embedded profile, while the
    // remaining standards take no notice of it at this step.
    return NeedsEmbeddedProfile(standard) && intent.HasDestOutputProfileRef() ? kProfileRefNotAllowed : kIntentConforms;
  }
  const GAObject reference = intent.GetDestOutputProfileRef();
  const std::optional<ICCProfileInfo> profile = ReadProfileRef(reference);
  // The order matters: a profile was read only if the reference is a dictionary, so the conversion
  // at the end is reached with nothing else.
  if (!profile || profile->checkSum.GetLength() != kMD5Length || profile->colorSpace == 0 ||
      profile->version >= kFirstRefusedICCVersion || !CheckProfileRefURLs(GADict::FromObject(reference))) {
    return kBadProfileRef;
  }
  space = ToOutputSpace(profile->colorSpace);
  return kIntentConforms;
}

OutputIntentStatus CheckRegisteredCondition(StandardCode standard, OutputColorSpace space, const GString& identifier,
                                            const GString& registryName) {
  // The caller clears an identifier of "Custom", so unregistered conditions of that kind leave
  // here, as do those without a registry.
  if (IsPDFAStandard(standard) || identifier.IsEmpty() || registryName.IsEmpty()) return kIntentConforms;
  const OutputColorSpace registered = GetRegisteredConditionColorSpace(identifier, registryName);
  const bool isKnown = space != kUndeterminedOutput && space != kNoOutput;
  if (registered != kUndeterminedOutput) {
    if (IsPDFX1a(standard) && registered != kCMYKOutput) return kBadRegistryName;
    // With a registered CMYK condition, an RGB profile gives kBadProfile. Without any profile
    // PDF/X-1a and PDF/X-3 conform by the condition alone.
    return (isKnown ? space == registered : !IsPDFX4(standard)) ? kIntentConforms : kBadProfile;
  }
  // From here on the registry does not tell the colour space, so the profile has to. PDF/X-1a
  // accepts only CMYK from it, the others any of the three spaces.
  if (space == kNoOutput && !IsPDFX4(standard)) return kNoProfile;
  return (IsPDFX1a(standard) ? space == kCMYKOutput : isKnown) ? kIntentConforms : kBadProfile;
}

// Compares the four fields that ReadProfileRef fills; a reference that cannot be read matches
// nothing.
bool MatchProfileRef(const GOOutputIntent& intent, const ICCProfileInfo& required) {
  const std::optional<ICCProfileInfo> named = ReadProfileRef(intent.GetDestOutputProfileRef());
  return named && named->name == required.name && named->checkSum == required.checkSum &&
         named->colorSpace == required.colorSpace && named->version == required.version;
}

bool HasRequiredProfile(const GOOutputIntent& intent, StandardCode standard, const ICCProfileInfo& required,
                        GString* description) {
  if (standard == kPDFX4p)
    return required.isSet ? MatchProfileRef(intent, required) : intent.GetDestOutputProfileRef().IsNull();
  const GAObject stream = intent.GetDestOutputProfile();
  // Settles two cases at once: if no profile is required, only a null entry will do, and if one is
  // required, anything but a stream fails.
  if (!required.isSet || !stream.Is(kGAStream)) return !required.isSet && stream.IsNull();
  const ICCProfileInfo profile = ICCProfileInfo::FromStream(GAStream::FromObject(stream));
  // Filled before the comparison, so the caller also gets the name of a profile that does not
  // match. The match itself rests on profileID and not on the name.
  if (profile.isSet && description) *description = profile.name;
  return profile.isSet && profile.profileID == required.profileID;
}

bool AnyIntentHasProfileRef(GODocument& document) {
  GTable<GOOutputIntent*> intents;
  document.GetOutputIntents(intents);
  for (const GOOutputIntent* intent : intents) {
    if (intent && intent->HasDestOutputProfileRef()) return true;
  }
  return false;
}

template <class Test>
bool AnyPageUses(GODocument& document, const GOVGatherColorInfo::Options& options, Test test) {
  for (std::int32_t i = 0; i < document.GetPageCount(); ++i) {
    const GSharedObject<GOPage> page = document.GetPage(i);
    const UsedColorFamilies used = GetUsedColorFamilies(*page, options);
    // `used` holds only flags and outlives the content. Releasing comes before the test so that
    // the early return does not skip it.
    page->ReleaseContent();
    if (test(used)) return true;
  }
  return false;
}

}  // namespace

std::int32_t GetProfileComponentCount(std::int32_t family) {
  return family == kGCGray ? 1 : family == kGCRGB ? 3 : family == kGCCMYK ? 4 : 0;
}

bool HasComponentCountOf(std::int32_t family, const GAStream& profile) {
  const GAObject stated = profile.GetDict().Get("N"_name);
  const std::int32_t count = GetProfileComponentCount(family);
  // A family without a known count passes whatever "N" says. For CMYK "N" has to be the number 4,
  // and a missing "N" fails.
  return count == 0 || (stated.Is(kGANumber) && GANumber::FromObject(stated).GetInteger() == count);
}

GOVGatherColorInfo::Options GetColorScope(StandardCode standard) {
  return {.groupSpaces = true, .annotations = standard == kPDFA1, .appearances = standard == kPDFA2};
}

GString GetOutputIntentSubtype(StandardCode standard) {
  // Both parts of PDF/A share one subtype, so the intent does not tell PDF/A-1 from PDF/A-2.
  return GString(IsPDFAStandard(standard) ? "GTS_PDFA1" : "GTS_PDFX");
}

bool HasSubtypeOf(const GOOutputIntent* intent, StandardCode standard) {
  GString subtype;
  return intent && intent->GetSubtype(subtype) && subtype == GetOutputIntentSubtype(standard);
}

// PDF/X allows one intent of its subtype, and a second gives kSeveralIntents. PDF/A allows several
// and takes the first with an embedded stream, so intents without one count as kNoIntent.
GOOutputIntent* FindOutputIntent(GODocument& document, StandardCode standard, OutputIntentStatus& status) {
  GTable<GOOutputIntent*> intents;
  document.GetOutputIntents(intents);
  const bool isPDFA = IsPDFAStandard(standard);
  GOOutputIntent* chosen = nullptr;
  for (GOOutputIntent* intent : intents) {
    if (!HasSubtypeOf(intent, standard)) continue;
    if (chosen && !isPDFA) return status = kSeveralIntents, nullptr;
    if (!chosen && (!isPDFA || intent->GetDestOutputProfile().Is(kGAStream))) chosen = intent;
  }
  status = chosen ? kIntentConforms : kNoIntent;
  if (!chosen || !isPDFA) return chosen;
  // Runs over intents of every subtype, so a PDF/X intent with an unequal profile also makes PDF/A
  // fail with kProfilesDiffer.
  for (const GOOutputIntent* intent : intents) {
    const GAObject profile = intent ? intent->GetDestOutputProfile() : GAObject();
    if (!profile.IsNull() && profile != chosen->GetDestOutputProfile()) return status = kProfilesDiffer, nullptr;
  }
  return chosen;
}

OutputIntentInfo GetOutputIntentInfo(GODocument& document, StandardCode standard) {
  OutputIntentInfo info;
  const GOOutputIntent* intent = FindOutputIntent(document, standard, info.status);
  if (!intent) return info;
  if (!intent->GetOutputConditionIdentifier(info.identifier)) {
    info.status = kNoIdentifier;
    return info;
  }
  info.isNamed = IsNamedCondition(info.identifier);
  info.profile = intent->GetDestOutputProfile();
  if (info.profile.IsNull()) info.profile = intent->GetDestOutputProfileRef();
  // Without a registry name nothing but a profile can describe the condition, so one of the two
  // has to be there.
  if (!intent->GetRegistryName(info.registryName)) {
    if (info.profile.IsNull()) info.status = kNoProfile;
  } else if (!info.isNamed && info.registryName == GString(kGCICCRegistry)) {
    info.status = kConditionNotRegistered;
  }
  return info;
}

// Prefers an embedded profile, then a registered condition, then the reference. PDF/A stops after
// the first. A PDF/X intent without an identifier reaches the last line with a null profile and
// gives kUndeterminedOutput.
OutputColorSpace GetOutputIntentColorSpace(GODocument& document, StandardCode standard) {
  const OutputIntentInfo info = GetOutputIntentInfo(document, standard);
  if (info.status == kNoIntent || info.status == kSeveralIntents) return kNoOutput;
  if (info.profile.Is(kGAStream))
    return ToOutputSpace(ICCProfileInfo::FromStream(GAStream::FromObject(info.profile)).colorSpace);
  if (IsPDFAStandard(standard)) return kNoOutput;
  if (info.profile.IsNull() && info.isNamed)
    return GetRegisteredConditionColorSpace(info.identifier, info.registryName);
  return ToOutputSpace(GetProfileRefFamily(info.profile));
}

OutputColorSpace GetRegisteredConditionColorSpace(const GString& identifier, const GString& registryName,
                                                  const GString& fallback) {
  // Asked before the table, so for these conditions neither a row nor the fallback has a say.
  if (GCIsNewerOutputCondition(identifier, registryName)) return kCMYKOutput;
  const std::int32_t row = GCFindOutputCondition(identifier, registryName);
  const std::string name = (row >= 0 ? GCGetRegisteredColorSpace(row, fallback) : fallback).ToUTF8();
  return name == "CMYK" ? kCMYKOutput : name == "GRAY" ? kGrayOutput : name == "RGB" ? kRGBOutput : kUndeterminedOutput;
}

GString GetProfileRefColorSpace(std::int32_t family) {
  // The space in "RGB " counts: GetProfileRefFamily compares with this text, so "RGB" gives 0. The
  // names of conditions in GetRegisteredConditionColorSpace have no such space.
  return GString(family == kGCGray ? "GRAY" : family == kGCRGB ? "RGB " : family == kGCCMYK ? "CMYK" : "");
}

std::int32_t GetProfileRefFamily(const GAObject& reference) {
  GString name;
  if (!reference.Is(kGADict) || !GADictGetText(GADict::FromObject(reference), "ProfileCS"_name, name)) return 0;
  for (const std::int32_t family : {kGCGray, kGCRGB, kGCCMYK}) {
    if (name == GetProfileRefColorSpace(family)) return family;
  }
  return 0;
}

// The standard decides which kind of profile fits: PDF/X-1a:2001 looks at hasA2B1 instead of the
// device class, PDF/A-1 takes any class, PDF/A-2 also takes "mntr", and the rest want "prtr". An
// unset profile is bad for all of them.
OutputIntentStatus CheckICCProfileInfo(const ICCProfileInfo& profile, StandardCode standard) {
  const bool isForOutput = profile.deviceClass == GCSignature("prtr");
  bool fits = isForOutput;
  if (standard == kPDFX1a2001) fits = profile.hasA2B1;
  if (standard == kPDFA1) fits = true;
  if (standard == kPDFA2) fits = isForOutput || profile.deviceClass == GCSignature("mntr");
  if (!profile.isSet || !fits) return kBadProfile;
  if (standard < kPDFX1a2001 || standard > kPDFA2) return kUnsupportedStandard;
  // Major version 4 passes for PDF/X-4 and PDF/A-2 but is kProfileTooNew for PDF/X-3 or PDF/A-1.
  const std::int32_t newestVersion = IsPDFX4(standard) || standard == kPDFA2 ? 4 : 2;
  return profile.majorVersion > newestVersion ? kProfileTooNew : kIntentConforms;
}

bool IsOutputIntentRequirementValid(StandardCode standard, const OutputIntentRequirement& requirement) {
  const bool hasProfile = requirement.checkProfile && requirement.profile.isSet;
  const OutputColorSpace space = ToOutputSpace(requirement.profile.colorSpace);
  if (hasProfile && (space == kUndeterminedOutput || (IsPDFX1a(standard) && space != kCMYKOutput) ||
                     CheckICCProfileInfo(requirement.profile, standard) != kIntentConforms)) {
    return false;
  }
  if (!requirement.checkCondition) return true;
  const OutputCondition& condition = requirement.condition;
  const OutputColorSpace registered = GetRegisteredConditionColorSpace(
      condition.GetIdentifier(), condition.GetRegistryName(), condition.GetColorSpace());
  // A condition of unknown colour space cannot contradict the standard or the profile.
  if (registered == kUndeterminedOutput) return true;
  if (IsPDFX1a(standard)) return registered == kCMYKOutput;
  // An RGB profile with a CMYK condition is refused for PDF/X-3 but not for PDF/A, just as
  // CheckRegisteredCondition skips PDF/A.
  return !hasProfile || IsPDFAStandard(standard) || registered == space;
}

OutputIntentStatus CheckOutputIntent(GODocument& document, StandardCode standard,
                                     const OutputIntentRequirement& requirement, GString* description) {
  // Also not in the intent of PDF/X, which may stand beside that of PDF/A.
  if (standard == kPDFA2 && AnyIntentHasProfileRef(document)) return kProfileRefNotAllowed;
  OutputIntentStatus status;
  const GOOutputIntent* intent = FindOutputIntent(document, standard, status);
  if (!intent) {
    // PDF/A needs one only to say what device colours mean.
    const auto usesDevice = [](const UsedColorFamilies& used) { return used.UsesDevice(); };
    // Only a missing intent can be excused. kProfilesDiffer also comes with a null intent and
    // stays a fault.
    const bool isOptional = status == kNoIntent && IsPDFAStandard(standard);
    return isOptional && !AnyPageUses(document, GetColorScope(standard), usesDevice) ? kIntentConforms : status;
  }

  GString identifier, registryName;
  OutputColorSpace space = kNoOutput;
  status = CheckOutputIntentIdentification(*intent, standard, identifier, registryName);
  // Makes "Custom" equal to no condition, both for CheckRegisteredCondition and for the comparison
  // with the requirement below.
  if (!IsNamedCondition(identifier)) identifier.Clear();
  if (status == kIntentConforms) status = CheckOutputIntentProfile(*intent, standard, space);
  if (status == kIntentConforms) status = CheckOutputIntentProfileRef(*intent, standard, space);
  if (status == kIntentConforms) status = CheckRegisteredCondition(standard, space, identifier, registryName);
  if (status != kIntentConforms) return status;

  const OutputCondition& wanted = requirement.condition;
  if (requirement.checkCondition &&
      (identifier != wanted.GetIdentifier() || (!identifier.IsEmpty() && registryName != wanted.GetRegistryName()))) {
    status = kOtherCondition;
  }
  // Once the condition differs, a required profile is no longer compared, but the demand that
  // there be none still is. kOtherConditionAndProfile therefore means another condition together
  // with a profile where none was wanted.
  if (requirement.checkProfile && (status == kIntentConforms || !requirement.profile.isSet) &&
      !HasRequiredProfile(*intent, standard, requirement.profile, description)) {
    return status == kOtherCondition ? kOtherConditionAndProfile : kOtherProfile;
  }
  // PDF/X-3 needs the profile to convert colours that are independent of the device.
  if (status == kIntentConforms && IsPDFX3(standard) && !intent->HasDestOutputProfile() &&
      AnyPageUses(document, GetColorScope(standard), [](const UsedColorFamilies& used) { return used.cieBased; })) {
    return kNoProfile;
  }
  return status;
}

UsedColorFamilies GetUsedColorFamilies(GOContainer& container, const GOVGatherColorInfo::Options& options) {
  GOColorInfoReport report;
  GOVGatherColorInfo gatherer(report, options);
  // Fills the report through the gatherer, so the colour spaces can be read only after this call.
  container.ProcessContent(gatherer);
  UsedColorFamilies used;
  for (GOColorSpaceRef space : report.GetColorSpaces()) {
    // Replaced by its alternate once, not repeatedly. A special space without an alternate is
    // skipped and sets no flag.
    if (const auto* special = space->As<GOSpecialColorSpace>()) space = special->GetAlternateSpace();
    if (!space) continue;
    used.gray |= space->GetFamily() == GOColorSpaceResource::kDeviceGray;
    used.rgb |= space->GetFamily() == GOColorSpaceResource::kDeviceRGB;
    used.cmyk |= space->GetFamily() == GOColorSpaceResource::kDeviceCMYK;
    used.cieBased |= space->IsCIEBased();
  }
  return used;
}

}  // namespace GOPDFXSupport
