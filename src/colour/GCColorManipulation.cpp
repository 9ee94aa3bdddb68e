/*
 * Keeps colour settings in two stacks that grow and shrink together, and answers questions by
 * walking from the top level down to the first that decides. Writers reach the top level through
 * GetTop, which raises the change count, so that whoever keeps a result drawn from the settings
 * can tell that it is out of date. The engine and black-point compensation are stored in the
 * object stack alone and hold for images too. The free functions at the end find a default
 * profile, falling back from the settings to the ICC folder, and match a profile to a printing
 * condition.
 */
#include "colour/GCColorManipulation.h"

#include <algorithm>
#include <filesystem>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "colour/BCMLittleCMSEngine.h"
#include "colour/GCConverterFactory.h"
#include "colour/GCICCProfileCache.h"

namespace {

// All files below a folder, in the order of their paths.
std::vector<std::string> ListFiles(const GPathName& folder) {
  std::vector<std::string> files;
  std::error_code error;
  std::filesystem::recursive_directory_iterator at(folder.GetNative(),
                                                   std::filesystem::directory_options::skip_permission_denied, error);
  // An error ends the walk without an exception, and the files found so far are kept. An entry
  // whose type can't be read is passed over.
  for (; !error && at != std::filesystem::recursive_directory_iterator(); at.increment(error)) {
    std::error_code unknown;
    if (at->is_regular_file(unknown)) files.push_back(at->path().native());
  }
  // Directory order is unspecified; sorting gives callers the same order of profiles on each run.
  std::sort(files.begin(), files.end());
  return files;
}

// Those for CMYK are of the same printing condition, the one that hosts add first.
struct DefaultProfile {
  std::int32_t family;
  const char* file;
};
// Order matters within a family: GCLoadDefaultICCProfile takes the first file that loads, so the
// second CMYK entry is used only when the first fails.
constexpr DefaultProfile kDefaultProfiles[] = {{kGCCMYK, "WAN-IFRA/ISOcoated_v2_eci.icc"},
                                               {kGCCMYK, kGCCoatedProfile},
                                               {kGCRGB, "sRGB.icc"},
                                               {kGCGray, "Gray.icc"}};
constexpr char kCoatedCondition[] = "FOGRA39";

GCICCProfileRef LoadFromICCFolder(const char* file) {
  const GPathName folder = GFileSystem::GetSpecialFolder(kICCFolder);
  if (folder.IsEmpty()) return nullptr;
  GCICCProfileRef profile = GCICCProfileCache::Instance()->GetProfile(GPathName::GPathNameJoined(folder, file));
  return profile->IsValid() ? profile : nullptr;
}

bool ConvertsFamily(const GCICCProfile& profile, std::int32_t family) {
  const std::uint32_t deviceClass = profile.GetDeviceClass();
  return profile.GetColorSpace() == family && deviceClass != GCSignature("link") && deviceClass != GCSignature("nmcl");
}

}  // namespace

GCColorManipulation* GCColorManipulation::Instance() {
  // The object is never deleted, so it can still be used while other static objects are destroyed
  // at exit.
  static auto& settings = *new GCColorManipulation;
  return &settings;
}

void GCColorManipulation::PushSettings() {
  ++changeCount_;
  objects_.emplace_back();
  images_.emplace_back();
}

void GCColorManipulation::PopSettings() {
  ++changeCount_;
  if (!objects_.empty()) objects_.pop_back();
  if (!images_.empty()) images_.pop_back();
  // After the last level is gone the current engine stays selected; RemoveAllSettings is what goes
  // back to the built-in one.
  if (!images_.empty()) SelectEngine(GetTopmostEngine());
}

// The levels stay as they are. The count rises because results that were kept may rest on the
// profiles and transforms dropped here.
void GCColorManipulation::Reset() {
  ++changeCount_;
  BCMLittleCMSEngine::Instance().Reset();
  GCICCProfileCache::Instance()->Reset();
}

void GCColorManipulation::RemoveAllSettings() {
  objects_.clear();
  images_.clear();
  xyzProfile_.Reset();
  SelectEngine(GCConverterFactory::kBuiltIn);
  // Also raises the change count for the stacks cleared above.
  Reset();
}

void GCColorManipulation::GetAvailableEngines(GTable<std::int32_t>& out) const {
  out = GCConverterFactory::GetAvailableEngines();
}

void GCColorManipulation::SelectEngine(std::int32_t code) { GCConverterFactory::Select(code); }

void GCColorManipulation::SetTopEngine(std::int32_t code) {
  if (code != -1) SelectEngine(code);
  // A level set to -1 names no engine, so GetTopmostEngine looks further down.
  if (Level* top = GetTop(true)) top->engine = code;
}

void GCColorManipulation::SetTopMode(std::int32_t mode, bool first) {
  if (Level* top = GetTop(first)) top->mode = mode;
}

void GCColorManipulation::SetTopRenderingIntent(std::int32_t intent, bool first) {
  if (Level* top = GetTop(first)) top->intent = intent;
}

void GCColorManipulation::SetTopOverrideSource(std::int32_t value, bool first) {
  if (Level* top = GetTop(first)) top->overrideSource = value;
}

void GCColorManipulation::SetTopOverrideTarget(std::int32_t value, bool first) {
  if (Level* top = GetTop(first)) top->overrideTarget = value;
}

void GCColorManipulation::SetTopBlackPointCompensation(bool on) {
  if (Level* top = GetTop(true)) top->blackPointCompensation = on ? GTriState::kOn : GTriState::kOff;
}

void GCColorManipulation::SetTopProfile(std::int32_t family, const GCICCProfileRef& profile, bool source, bool first) {
  const int index = GetProfileIndex(family, source);
  // The profile has no effect until SetTopProfileMode gives the same entry kUse. A family without
  // an index is ignored, though the change count has risen by then.
  if (Level* top = GetTop(first); top && index >= 0) top->profiles[index].profile = profile;
}

void GCColorManipulation::SetTopProfileMode(std::int32_t family, bool source, std::int32_t mode, bool first) {
  const int index = GetProfileIndex(family, source);
  if (Level* top = GetTop(first); top && index >= 0) top->profiles[index].mode = mode;
}

void GCColorManipulation::SetTopDeviceLink(const GCObjectColorRecord& key, const GCICCProfileRef& link, bool first) {
  // FindDeviceLink passes over the entry while its mode is kInherit, so the link also needs
  // SetTopDeviceLinkMode.
  if (Level* top = GetTop(first)) top->deviceLinks[key].profile = link;
}

void GCColorManipulation::SetTopDeviceLinkMode(const GCObjectColorRecord& key, std::int32_t mode, bool first) {
  if (Level* top = GetTop(first)) top->deviceLinks[key].mode = mode;
}

bool GCColorManipulation::GetEffectiveState(bool first) const {
  const Stack& stack = GetStack(first);
  for (auto level = stack.rbegin(); level != stack.rend(); ++level) {
    if (level->mode == kOff) return false;
    // kUse shields from a kOff further down. With levels kOff, kUse, kInherit from bottom to top,
    // the walk stops at kUse and the engine decides.
    if (level->mode == kUse) break;
  }
  // Levels that all inherit don't switch conversion off. The engine comes from the object stack
  // even when the question is about images.
  return !stack.empty() && GetTopmostEngine() > GCConverterFactory::kBuiltIn;
}

std::int32_t GCColorManipulation::GetInheritedValue(bool first) const {
  const Stack& stack = GetStack(first);
  const auto level = std::find_if(stack.rbegin(), stack.rend(), [](const Level& l) { return l.intent != -2; });
  return level == stack.rend() ? 0 : level->intent;
}

bool GCColorManipulation::GetConversionFlag() const {
  for (auto level = objects_.rbegin(); level != objects_.rend(); ++level) {
    // Tested before the level's own compensation value, so a level that is off answers false even
    // if it sets compensation on.
    if (level->mode == kOff) return false;
    if (level->blackPointCompensation != GTriState::kUndefined) return level->blackPointCompensation == GTriState::kOn;
  }
  return false;
}

std::int32_t GCColorManipulation::GetSourceProfilePolicy(bool first) const {
  const Stack& stack = GetStack(first);
  const auto level = std::find_if(stack.rbegin(), stack.rend(), [](const Level& l) { return l.overrideSource != 0; });
  // With no level setting a value, the profile of the output intent does not come first. Unlike
  // the profile lookups, this ignores the mode of the levels.
  return level == stack.rend() ? 2 : level->overrideSource;
}

std::int32_t GCColorManipulation::GetDestinationProfilePolicy(bool first) const {
  const Stack& stack = GetStack(first);
  const auto level = std::find_if(stack.rbegin(), stack.rend(), [](const Level& l) { return l.overrideTarget != 0; });
  return level == stack.rend() ? 2 : level->overrideTarget;
}

GCICCProfileRef GCColorManipulation::GetDefaultProfile(std::int32_t family, bool source, std::int32_t kind) const {
  // XYZ has one profile outside the stacks, so no level can switch it off.
  if (GCColorSpace::ModelOfKind(family) == kGCXYZ) return xyzProfile_;
  const int index = GetProfileIndex(family, source);
  if (index < 0) return nullptr;
  const Stack& stack = GetStack(kind != GCObjectInfo::kImage);
  for (auto level = stack.rbegin(); level != stack.rend(); ++level) {
    const ProfileEntry& entry = level->profiles[index];
    if (level->mode == kOff || entry.mode == kOff) return nullptr;
    // An entry in use but without a profile returns null and still hides the levels below.
    if (entry.mode == kUse) return entry.profile;
  }
  return nullptr;
}

GCICCProfileRef GCColorManipulation::FindDeviceLink(const GCObjectColorRecord& record, std::int32_t kind) const {
  const std::int32_t from = record.GetSourceType(), to = record.GetTargetType();
  if (from == 0 || to == 0) return nullptr;  // any of several families
  // From the most exact key to the most general: both names, source name only, target name only,
  // neither.
  const GCObjectColorRecord keys[] = {
      record, {from, to, record.GetSourceName(), GString()}, {from, to, GString(), record.GetTargetName()}, {from, to}};
  const Stack& stack = GetStack(kind != GCObjectInfo::kImage);
  for (auto level = stack.rbegin(); level != stack.rend(); ++level) {
    if (level->mode == kOff) return nullptr;
    if (level->deviceLinks.IsEmpty()) continue;
    // All four keys are tried on one level before the next, so a general link on a higher level
    // wins over an exact one below. An exact key set to kOff likewise keeps its pair of profiles
    // from a general link.
    for (const GCObjectColorRecord& key : keys) {
      const ProfileEntry* entry = level->deviceLinks.Find(key);
      if (entry && entry->mode == kOff) return nullptr;
      if (entry && entry->mode == kUse) return entry->profile;
    }
  }
  return nullptr;
}

void GCColorManipulation::GetProfilesForFamily(std::int32_t family, GTable<GCICCProfileRef>& out) const {
  out.Clear();
  // Kind 0 reads the object stack. Taking the default first puts it at the head of the list, and
  // its copy in the folder is then dropped as a duplicate.
  if (const GCICCProfileRef profile = GetDefaultProfile(family, false, 0);
      profile && ConvertsFamily(*profile, family)) {
    out.Append(profile);
  }
  const GPathName folder = GFileSystem::GetSpecialFolder(kICCFolder);
  if (folder.IsEmpty()) return;
  for (const std::string& file : ListFiles(folder)) {
    const GCICCProfileRef profile = GCICCProfileCache::Instance()->GetProfile(GPathName(file));
    const auto isThis = [&](const GCICCProfileRef& known) { return known->IsEqual(*profile); };
    if (ConvertsFamily(*profile, family) && std::none_of(out.begin(), out.end(), isThis)) out.Append(profile);
  }
}

// Call it only to change something, since the count rises even when there is no level. The pointer
// is good until the next push or pop, which may move or destroy the level.
GCColorManipulation::Level* GCColorManipulation::GetTop(bool first) {
  ++changeCount_;
  Stack& stack = GetStack(first);
  return stack.empty() ? nullptr : &stack.back();
}

std::int32_t GCColorManipulation::GetTopmostEngine() const {
  const auto level = std::find_if(objects_.rbegin(), objects_.rend(), [](const Level& l) { return l.engine != -1; });
  return level == objects_.rend() ? -1 : level->engine;
}

int GCColorManipulation::GetProfileIndex(std::int32_t family, bool source) {
  constexpr std::int32_t kFamilies[] = {kGCGray, kGCRGB, kGCCMYK, kGCLab};
  const auto at = std::find(std::begin(kFamilies), std::end(kFamilies), family);
  // Sources take 0 to 3 and targets 4 to 7, which fills the eight profiles of a level: CMYK as
  // target is 2 + 4 = 6.
  return at == std::end(kFamilies) ? -1 : static_cast<int>(at - kFamilies) + (source ? 0 : 4);
}

GCICCProfileRef GCLoadDefaultICCProfile(const GCColorManipulation& settings, std::int32_t family) {
  // GetDefaultProfile would answer with the XYZ profile here, so XYZ is turned away first.
  if (GCColorSpace::ModelOfKind(family) == kGCXYZ) return nullptr;
  if (GCICCProfileRef profile = settings.GetDefaultProfile(family, true, 0)) return profile;
  // Lab has no file in the table, so without a profile in the settings it ends with null.
  for (const DefaultProfile& each : kDefaultProfiles) {
    if (each.family != family) continue;
    if (GCICCProfileRef profile = LoadFromICCFolder(each.file)) return profile;
  }
  return nullptr;
}

GString GCFindConditionOfProfile(const GCICCProfile& profile) {
  for (const DefaultProfile& each : kDefaultProfiles) {
    // One identifier is enough for every match, because the CMYK files in the table share a
    // printing condition. A file that can't be loaded is skipped.
    if (each.family != kGCCMYK) continue;
    if (const GCICCProfileRef known = LoadFromICCFolder(each.file); known && known->IsEditionOf(profile))
      return GString(kCoatedCondition);
  }
  return GString();
}
