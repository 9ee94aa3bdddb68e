/*
 * Keeps one set of colour-management settings for general objects and one for images, stores them,
 * and writes them into the top level of GCColorManipulation. BeforePage pushes a level,
 * ApplySettings fills it and AfterPage pops it. The profiles of a set sit in eight slots, source
 * and target in turn, and both the parameter names and the stored tags are derived from the index
 * of a slot. In the store a profile travels as the fill colour of a carrier path, so Write and
 * Read must walk slots and carriers in the same order.
 */
#include "PDFObjectActions/fixes/colour/GOVChangeColorManagement.h"

#include <algorithm>
#include <string>

#include "PDFObjectActions/support/GOVSettingsCarrier.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/base/GSettingsRepository.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCConverterFactory.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

const GText kColorManagementName{410600, "Override color management settings"};

// The families of the slots, each with a source and then a target.
constexpr std::pair<std::int32_t, const char*> kSlotFamilies[] = {
    {kGCGray, "DeviceGray"}, {kGCRGB, "DeviceRGB"}, {kGCCMYK, "DeviceCMYK"}, {kGCLab, "Lab"}};

// Where there are two, that of the images follows.
enum ManagementTag : std::int32_t {
  kAllObjectsSameTag = 1,
  kSameAsSourceTags = 2,
  kModeTags = 4,
  kIntentTags = 6,
  kEngineTag = 8,
  kSecondEngineTag = 9,  // never read
  // Two for each set, source before target: 10 and 11 for the main objects, 12 and 13 for images.
  // kOverrideTags follows the same pattern from 14 to 17.
  kOverrideFlagTags = 10,
  kOverrideTags = 14,
  kBlackPointTag = 18,
  // Counted on across both sets: the CMYK target of the images is slot 8 + 5 = 13, so its flag has
  // tag 1013 and its name tag 2013.
  kSlotFlagTags = 1000,
  kSlotNameTags = 2000,
};

// Each value is the first stored version that holds the item, so the numbers are part of the
// format and must not shift. The engine comes with 5 and the black point with 8.
enum ManagementVersion : std::int32_t {
  kWithImageSlots = 2,
  kWithMode,
  kWithIntents,
  kWithEngine,
  kWithUnsetOverrides = 7,
  kWithBlackPoint,
};

// A profile is set together with the mode that uses it. Without one, the two reserved names choose
// between inheriting and switching off, and any other name, even an empty one, leaves the level
// alone.
void ApplyProfileSlot(const NamedColorSpace& slot, bool isSource, bool first) {
  GCColorManipulation& level = *GCColorManipulation::Instance();
  if (slot.profile) {
    level.SetTopProfile(slot.family, slot.profile, isSource, first);
    level.SetTopProfileMode(slot.family, isSource, GCColorManipulation::kUse, first);
  } else if (slot.name == GString(NamedColorSpace::kDefaultName)) {
    level.SetTopProfileMode(slot.family, isSource, GCColorManipulation::kInherit, first);
  } else if (slot.name == GString(NamedColorSpace::kNoneName)) {
    level.SetTopProfileMode(slot.family, isSource, GCColorManipulation::kOff, first);
  }
}

void ApplyDeviceLinks(const GCDeviceLinkMapping& links, bool first) {
  for (const auto& link : links) {
    // A null link is skipped, and the mode for its key stays as it was.
    if (!link.value) continue;
    GCColorManipulation::Instance()->SetTopDeviceLink(link.key, link.value, first);
    GCColorManipulation::Instance()->SetTopDeviceLinkMode(link.key, GCColorManipulation::kUse, first);
  }
}

// Index 5 is odd and so a target, and 5 / 2 = 2 makes it CMYK. The name passed in counts only
// without a profile.
NamedColorSpace SlotAt(std::size_t index, const GCICCProfileRef& profile, const GString& name) {
  return {profile, profile ? profile->GetDescription() : name, index % 2 == 0, kSlotFamilies[index / 2].first};
}

// Null when the carrier is no path or its fill is not in an ICC-based space. Read then keeps only
// the stored name of the slot.
GCICCProfileRef ProfileOfCarrier(const GOContentObject& carrier) {
  const auto* path = dynamic_cast<const GOPath*>(&carrier);
  const GOColorSpaceRef space = path ? path->GetFillColor().GetColorSpace() : nullptr;
  return space && space->GetFamily() == GOColorSpaceResource::kICCBased ? GOICCBasedProfile(*space) : nullptr;
}

}  // namespace

GOVChangeColorManagement::Settings::Settings() {
  // The default name makes ApplyProfileSlot choose the inherit mode, so an untouched slot takes
  // over what the level below has.
  for (std::size_t i = 0; i < slots.size(); ++i) slots[i] = SlotAt(i, {}, GString(NamedColorSpace::kDefaultName));
}

GOVChangeColorManagement::GOVChangeColorManagement()
    : GOVClass(
          {.id = 2095, .name = kColorManagementName, .certify = GOVCertify::kNothing, .version = kWithBlackPoint}) {
  Ready();
}

void GOVChangeColorManagement::SetAllObjectsSame(bool same) {
  allObjectsSame_ = same;
  Ready();
}

void GOVChangeColorManagement::SetEngineType(std::int32_t code) {
  engine_ = code;
  Ready();
}

void GOVChangeColorManagement::SetUseBlackPointCompensation(bool use) {
  blackPointCompensation_ = use;
  Ready();
}

void GOVChangeColorManagement::SetCMMMode(Mode mode, Objects objects) {
  sets_[objects].mode = mode;
  Ready();
}

void GOVChangeColorManagement::SetRenderingIntent(std::int32_t intent, Objects objects) {
  sets_[objects].intent = intent;
  Ready();
}

void GOVChangeColorManagement::SetOverrideSourceProfiles(Override value, Objects objects) {
  sets_[objects].overrideSource = value;
  Ready();
}

void GOVChangeColorManagement::SetOverrideTargetProfiles(Override value, Objects objects) {
  sets_[objects].overrideTarget = value;
  Ready();
}

void GOVChangeColorManagement::SetSameAsSource(bool same, Objects objects) {
  sets_[objects].sameAsSource = same;
  Ready();
}

void GOVChangeColorManagement::SetDeviceLinkMapping(const GCDeviceLinkMapping& links, Objects objects) {
  sets_[objects].deviceLinks.Assign(links);
}

void GOVChangeColorManagement::SetSourceProfile(std::int32_t family, const GCICCProfileRef& profile, Objects objects) {
  SetProfile(family, true, profile, objects);
}

void GOVChangeColorManagement::SetTargetProfile(std::int32_t family, const GCICCProfileRef& profile, Objects objects) {
  SetProfile(family, false, profile, objects);
}

void GOVChangeColorManagement::SetProfile(std::int32_t family, bool source, const GCICCProfileRef& profile,
                                          Objects objects) {
  // Sources have the even slots and targets the odd ones, so steps of two meet each family once. A
  // family outside kSlotFamilies changes nothing. Without a profile the slot gets an empty name,
  // on which ApplyProfileSlot does nothing.
  for (std::size_t i = source ? 0 : 1; i < sets_[objects].slots.size(); i += 2) {
    if (kSlotFamilies[i / 2].first == family) sets_[objects].slots[i] = SlotAt(i, profile, {});
  }
  Ready();
}

// Settings.

void GOVChangeColorManagement::Fields(GOVFields& f) {
  // The named parameters come first. On reading, Read then overwrites them from the numbered tags
  // if the store has the data tag.
  ParameterFields(f);
  if (f.IsWriting()) Write(f);
  if (f.IsReading()) Read(f);
}

void GOVChangeColorManagement::ParameterFields(GOVFields& f) {
  f("AllObjectsSame", allObjectsSame_);
  f("EngineType", engine_);
  f("UseBlackPointCompensation", blackPointCompensation_);
  for (const Objects objects : {kMain, kImages}) {
    const auto field = [&](const std::string& key, auto& member) {
      // Slot 5 of the image set becomes "TargetDeviceCMYK_Images". A change to the suffix or to
      // the names in kSlotFamilies renames the parameters.
      f((objects == kImages ? key + "_Images" : key).c_str(), member);
    };
    Settings& set = sets_[objects];
    for (std::size_t i = 0; i < set.slots.size(); ++i) {
      field(std::string(i % 2 == 0 ? "Source" : "Target") + kSlotFamilies[i / 2].second, set.slots[i]);
    }
    field("CMMMode", set.mode);
    field("SameAsSource", set.sameAsSource);
    field("RenderingIntent", set.intent);
    field("OverrideSourceProfiles", set.overrideSource);
    field("OverrideTargetProfiles", set.overrideTarget);
  }
}

// Picks the lowest of three versions that can hold the settings. The image set is checked for
// unset overrides even while allObjectsSame_ holds, and its overrides start out unset, so version
// 5 results only once all four overrides have been given a value.
std::int32_t GOVChangeColorManagement::WriteVersion(std::int32_t) const {
  if (blackPointCompensation_) return kWithBlackPoint;
  const bool hasLinks =
      sets_[kMain].deviceLinks.GetCount() > 0 || (!allObjectsSame_ && sets_[kImages].deviceLinks.GetCount() > 0);
  const bool hasUnsetOverride = std::ranges::any_of(sets_, [](const Settings& set) {
    return set.overrideSource == kOverrideNotSet || set.overrideTarget == kOverrideNotSet;
  });
  return hasLinks || hasUnsetOverride ? kWithUnsetOverrides : kWithEngine;
}

void GOVChangeColorManagement::Write(GOVFields& f) {
  GSettingsStore& store = f.GetTarget();
  GSettingsRepository* const repository = f.GetRepository();
  GSettingsRepository::Objects carriers;
  std::int32_t slotNumber = 0;
  for (const Objects objects : {kMain, kImages}) {
    const Settings& set = sets_[objects];
    for (const NamedColorSpace& slot : set.slots) {
      // Without a repository there is no place for a carrier, so no space is made, the flag below
      // becomes false and only the name is stored.
      const GOColorSpaceRef space = repository ? GOCreateICCBasedColorSpace(slot.profile) : nullptr;
      store.SetString(kSlotNameTags + slotNumber, slot.name);
      // Read learns from this flag whether the slot has a carrier. The number moves on either way,
      // so tags depend on the slot alone.
      store.SetBool(kSlotFlagTags + slotNumber++, static_cast<bool>(space));
      if (!space) continue;
      std::unique_ptr<GOPath> carrier = GOVSettingsCarrier::MakePath();
      carrier->SetFillColor({space, space->CreateDefaultValue()});
      carriers.Append(std::move(carrier));
    }
    const std::int32_t place = objects;
    store.SetBool(kSameAsSourceTags + place, set.sameAsSource);
    store.SetLong(kModeTags + place, set.mode);
    store.SetLong(kIntentTags + place, set.intent);
    std::int32_t overrideNumber = 2 * place;
    for (const Override value : {set.overrideSource, set.overrideTarget}) {
      // The flag cannot tell an unset override from an ignored one: both give false, which Read
      // takes for ignored. An unset override therefore needs version 7, where the value itself is
      // stored too.
      store.SetBool(kOverrideFlagTags + overrideNumber, value == kOutputIntentFirst);
      if (f.GetVersion() >= kWithUnsetOverrides) store.SetLong(kOverrideTags + overrideNumber, value);
      ++overrideNumber;
    }
  }
  store.SetBool(kAllObjectsSameTag, allObjectsSame_);
  store.SetLong(kEngineTag, engine_);
  store.SetLong(kSecondEngineTag, engine_);
  if (f.GetVersion() >= kWithBlackPoint) store.SetBool(kBlackPointTag, blackPointCompensation_);

  const GBuffer base = GBuffer::FromLong(GetVisitorID());
  if (!repository) return store.SetBytes(kDataTag, base, true);  // the plain values are read only with a name
  repository->StoreTaggedEntry(repository->NameEntry(store, kDataTag, base), carriers, GBuffer("ChangeColorRemapping"));
}

void GOVChangeColorManagement::Read(GOVFields& f) {
  const GSettingsStore& store = f.GetSource();
  GBuffer entryName;
  // Without the data tag, everything stays as the named parameters left it.
  if (!store.GetBytes(kDataTag, entryName)) return;
  // A stored version below 1 is read as the newest layout.
  const std::int32_t stored = GetStoredSettingsVersion(store), version = stored >= 1 ? stored : kWithBlackPoint;
  const auto flag = [&](std::int32_t tag) {
    bool value;
    return store.GetBool(tag, value) && value;
  };
  const GSettingsRepository::Objects carriers =
      f.GetRepository() ? f.GetRepository()->GetTaggedEntry(entryName) : GSettingsRepository::Objects();
  std::int32_t slotNumber = 0, nextCarrier = 0;

  // A layout below version 2 has no image settings, so the main ones must hold for all objects.
  allObjectsSame_ = version < kWithImageSlots || flag(kAllObjectsSameTag);
  blackPointCompensation_ = version >= kWithBlackPoint && flag(kBlackPointTag);
  engine_ = GCConverterFactory::kPlatform;
  if (version >= kWithEngine) f(kEngineTag, engine_);
  for (const Objects objects : {kMain, kImages}) {
    Settings& set = sets_[objects];
    for (std::size_t i = 0; i < set.slots.size() && (objects == kMain || version >= kWithImageSlots); ++i) {
      GString name;
      store.GetString(kSlotNameTags + slotNumber, name);
      // Only a slot with its flag set uses up a carrier: with the flags 1, 0, 1 the first two
      // carriers go to slots 0 and 2. If the carriers run out, the later slots get just their
      // names. A profile's description is normally neither reserved name, so such a slot changes
      // nothing when applied.
      const bool hasProfile = flag(kSlotFlagTags + slotNumber++) && nextCarrier < carriers.GetCount();
      set.slots[i] = SlotAt(i, hasProfile ? ProfileOfCarrier(*carriers[nextCarrier++]) : nullptr, name);
    }
    const std::int32_t place = objects;
    set.sameAsSource = version >= kWithImageSlots && flag(kSameAsSourceTags + place);
    set.mode = objects == kMain && version >= kWithMode ? static_cast<Mode>(-1) : kModeNotSet;
    // The mode of the main objects is stored from version 3 on, that of images from version 4.
    if (version >= (objects == kMain ? kWithMode : kWithIntents)) f(kModeTags + place, set.mode);
    set.intent = kGONoIntent;
    if (version >= kWithIntents) f(kIntentTags + place, set.intent);
    std::int32_t overrideNumber = 2 * place;
    for (Override* value : {&set.overrideSource, &set.overrideTarget}) {
      *value = kOverrideNotSet;
      // Versions 5 and 6 have only the flag, where true means 1 and false means 2. Below 5, or
      // with the flag missing, the override stays unset.
      if (version >= kWithUnsetOverrides) {
        f(kOverrideTags + overrideNumber, *value);
      } else if (version >= kWithEngine && f.Has(kOverrideFlagTags + overrideNumber)) {
        *value = flag(kOverrideFlagTags + overrideNumber) ? kOutputIntentFirst : kOutputIntentIgnored;
      }
      ++overrideNumber;
    }
  }
}

// The run.

void GOVChangeColorManagement::BeforePage() { GCColorManipulation::Instance()->PushSettings(); }
// Each push of BeforePage needs this pop, or the settings of one page would stay in force for
// whatever runs after it.
void GOVChangeColorManagement::AfterPage() { GCColorManipulation::Instance()->PopSettings(); }

void GOVChangeColorManagement::ApplySettings() const {
  GCColorManipulation& level = *GCColorManipulation::Instance();
  // No engine of that code is offered here, and the lists that name it mean a real one.
  level.SetTopEngine(engine_ == GCConverterFactory::kAdobe ? GCConverterFactory::kLittleCMS : engine_);
  level.SetTopBlackPointCompensation(blackPointCompensation_);
  Apply(sets_[kMain], true);
  // The last argument tells main objects (true) from images (false). With allObjectsSame_ the main
  // set is written for both, and the image set is ignored.
  Apply(sets_[allObjectsSame_ ? kMain : kImages], false);
}

void GOVChangeColorManagement::Apply(const Settings& settings, bool first) {
  GCColorManipulation& level = *GCColorManipulation::Instance();
  level.SetTopMode(settings.mode, first);
  level.SetTopRenderingIntent(settings.intent, first);
  ApplyDeviceLinks(settings.deviceLinks, first);
  level.SetTopOverrideSource(settings.overrideSource, first);
  // With sameAsSource the stored target override is passed over but kept, so it counts again once
  // the switch is off.
  level.SetTopOverrideTarget(settings.sameAsSource ? settings.overrideSource : settings.overrideTarget, first);
  const auto& slots = settings.slots;
  for (std::size_t i = 0; i < slots.size(); i += 2) ApplyProfileSlot(slots[i], slots[i].isSource, first);
  for (std::size_t i = 1; i < slots.size(); i += 2) {
    // With sameAsSource a target takes the slot before it: at i = 5 the CMYK source in slot 4 is
    // written as the target. That slot's own isSource is true and must not be passed on, or the
    // source would be written twice and the target left out.
    ApplyProfileSlot(slots[settings.sameAsSource ? i - 1 : i], !settings.sameAsSource && slots[i].isSource, first);
  }
}

const GOVRegistration<GOVChangeColorManagement> kRegisterChangeColorManagement;
