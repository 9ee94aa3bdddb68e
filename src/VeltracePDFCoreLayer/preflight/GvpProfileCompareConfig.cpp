/*
 * Stores sets of comparison profiles in preference files and loads them again.
 * GvpProfileCompareConfigFile checks the file's first line, opens it as preferences and has a
 * GvpProfileCompareConfig read itself from them; Save goes the other way. Only the paths of the
 * profiles are stored, as small dictionaries written out as text, and the profiles are opened from
 * those paths on reading. A configuration whose reading broke off stays invalid, which also keeps
 * it from being saved.
 */
#include "VeltracePDFCoreLayer/preflight/GvpProfileCompareConfig.h"

#include "BasicFrameworkCoreLayer/core/GVariableSubstitution.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GText2BinStream.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "MutatorLayer/compile/GpetVariables.h"
#include "MutatorLayer/files/GxfXmlPresetFile.h"

namespace {

const GText kUntitled{1600020, "Untitled"};

constexpr std::int32_t kFileType = 31;
constexpr char kProperties[] = "ConfigProperties";
constexpr char kProfiles[] = "ProfileConfig";
constexpr char kAtLeastOneText[] = "MustHaveAtLeastOneOfTheProfiles";
constexpr char kAllText[] = "MustHaveAllOfTheProfiles";
constexpr char kFirstLine[] = "#BEGINPREFS";
constexpr char kPathKey[] = "ProfilePath";

std::string ProfileKey(std::size_t index) { return "Profile" + std::to_string(index); }

const GEncoding* GetFileEncoding() { return GUnicodeEncoding::GetInstance(); }

// Also knows the folder of the profiles that come with the product, where there is one.
class ProfilePathVariables final : public GVariableSubstitutionImp {
 public:
  ProfilePathVariables() : GVariableSubstitutionImp(kAll) {}
  void Collapse(GString& text) const override {
    GVariableSubstitutionImp::Collapse(text);
    if (HasFolder()) CollapseFolder(text, kFolder, kVariable);
  }
  void Expand(GString& text) const override {
    GVariableSubstitutionImp::Expand(text);
    if (HasFolder()) ExpandFolder(text, kFolder, kVariable);
  }

 private:
  static constexpr std::int32_t kFolder = 17;
  static constexpr char kVariable[] = "%NorvaneDefaultPDFProfileCollection%";
  static bool HasFolder() { return !GFileSystem::GetSpecialFolder(kFolder).IsEmpty(); }
};

// The path is collapsed before it is written, so known folders are stored as variables and can
// resolve to another place on another machine. The flush must come before the bytes are turned
// into a string, or the end of the entry could be missing.
GString WriteEntry(const GPathName& path) {
  GString text = GString::FromUTF8(path.GetNative());
  ProfilePathVariables().Collapse(text);
  GPrefSection entry;
  entry.Put(GBuffer(kPathKey), text);
  GBuffer bytes;
  GMemoryOutStream out(bytes);
  GText2BinStream writer(out, GetFileEncoding());
  GPrefWriteDict(entry, writer);
  writer.Flush();
  return GString(bytes, GetFileEncoding());
}

// Undoes WriteEntry: parses the dictionary, then expands the variables. The path is left untouched
// when the text can't be parsed or lacks the key.
bool ReadEntry(const GString& text, GPathName& path) {
  GMemoryInStream bytes(text.ToBuffer(GetFileEncoding()));
  GBin2TextStream reader(bytes, GetFileEncoding());
  GPrefSection entry;
  const GString* stored = GPrefReadDict(entry, reader) ? entry.Find(GBuffer(kPathKey)) : nullptr;
  if (!stored) return false;
  GString expanded = *stored;
  ProfilePathVariables().Expand(expanded);
  path = GPathName(expanded.ToUTF8());
  return true;
}

}  // namespace

GvpProfileCompareConfig::GvpProfileCompareConfig() : name_(kUntitled.ToString()) {}

const GFileTypeRecord* GvpProfileCompareConfig::GetFileType() const { return GFileTypeRegistry::FindByID(kFileType); }

// The flags are set to the failed state first, so each early return leaves it in place, together
// with the values read so far. With a count of 3 and no Profile1, Profile0 stays listed and the
// configuration is invalid. Profiles are appended to the list, not replaced, so this is meant for
// a fresh object.
void GvpProfileCompareConfig::Read(const GSettingsInterface& settings) {
  isValid_ = false;
  isModified_ = true;
  const auto read = [&](const char* section, const std::string& key, GString& text) {
    if (!settings.HasValue(section, key)) return false;
    text = settings.GetValue(section, key);
    return true;
  };
  GString method, stricter, additional, count;
  if (!read(kProperties, "ConfigName", name_) || !read(kProperties, "ConfigDescription", description_)) return;
  if (!read(kProperties, "CompareMethod", method)) return;
  // Text other than that of kAtLeastOne is read as kAll, the stricter of the two.
  method_ = method == GString(kAtLeastOneText) ? kAtLeastOne : kAll;
  if (!read(kProperties, "StricterProfilesAllowed", stricter)) return;
  stricter_ = stricter == GString("true");
  if (!read(kProperties, "AdditionalProfilesAllowed", additional)) return;
  additional_ = additional == GString("true");
  if (!read(kProperties, "NumProfiles", count)) return;
  for (std::int32_t i = 0; i < count.ToLong(); ++i) {
    GString entry;
    GPathName path;
    if (!read(kProfiles, ProfileKey(i), entry) || !ReadEntry(entry, path)) return;
    AddProfile(std::make_unique<GmAcquiredProfile>(path));
  }
  isValid_ = true;
  // Has to come after the loop, because AddProfile marks the configuration as modified.
  isModified_ = false;
}

void GvpProfileCompareConfig::Write(GPrefModule& settings) {
  const auto write = [&](const char* key, const GString& text) { settings.SetValue(kProperties, key, text); };
  write("ConfigName", name_);
  write("ConfigDescription", description_);
  write("CompareMethod", GString(method_ == kAll ? kAllText : kAtLeastOneText));
  write("StricterProfilesAllowed", GString(stricter_ ? "true" : "false"));
  write("AdditionalProfilesAllowed", GString(additional_ ? "true" : "false"));
  write("NumProfiles", GString(std::to_string(profiles_.size()).c_str()));
  std::size_t index = 0;
  for (const auto& profile : profiles_) {
    settings.SetValue(kProfiles, ProfileKey(index++), WriteEntry(profile->GetSourcePath()));
  }
  // Clears entries left from a longer list. If the file held four profiles and two are written,
  // index stands at 2, and Profile2 and Profile3 are removed; the loop ends at the first missing
  // key.
  for (; settings.HasValue(kProfiles, ProfileKey(index)); ++index) settings.RemoveValue(kProfiles, ProfileKey(index));
  isModified_ = false;
}

// Takes ownership in any case, so a refused profile is destroyed on return. Validity is tested
// first because the inner profile is dereferenced further down. Two profiles count as the same if
// their source paths are equal, whatever their content.
GvpProfileCompareConfig::Added GvpProfileCompareConfig::AddProfile(std::unique_ptr<GmAcquiredProfile> profile) {
  if (!profile->IsValid()) return Added::kInvalid;
  for (const auto& listed : profiles_) {
    if (listed->GetSourcePath() == profile->GetSourcePath()) return Added::kListed;
  }
  if (GpetProfileUsesVariables(*profile->GetProfile())) return Added::kUsesVariables;
  profiles_.push_back(std::move(profile));
  isModified_ = true;
  return Added::kDone;
}

// A new file gets an empty configuration without a look at the disk. If the file is missing or
// starts with another line, config_ stays null, and GetConfig hands that null on.
GvpProfileCompareConfigFile::GvpProfileCompareConfigFile(const GPathName& path, bool isNew) : GfmFile(path) {
  if (isNew) {
    config_ = std::make_unique<GvpProfileCompareConfig>();
    return;
  }
  if (!GFileSystem::FileExistsNoThrow(path)) return;
  GFileInStream file(path);
  GBufferedInStreamDecorator buffered(file, 1024);
  GBin2TextStream reader(buffered, nullptr);
  GString line;
  if (!reader.ReadLine(line) || !(line == GString(kFirstLine))) return;
  preferences_ = std::make_unique<GPrefFileModule>(path, GetFileEncoding());
  config_ = std::make_unique<GvpProfileCompareConfig>();
  config_->Read(*preferences_);
}

bool GvpProfileCompareConfigFile::Save() {
  // IsWritable comes first because it also tests config_ for null, which the second test
  // dereferences.
  if (!IsWritable() || !config_->IsModified()) return true;
  // Null only for a configuration that was made new; one that was read keeps the module it was
  // read from.
  if (!preferences_) preferences_ = std::make_unique<GPrefFileModule>(GetPath(), GetFileEncoding());
  config_->Write(*preferences_);
  preferences_->SaveAs(GetPath());
  return true;
}

void GvpRegisterProfileCompareFiles() {
  GfmFactoryRegistry::GetInstance().Register(
      kFileType, std::make_unique<GfmFileBaseFactoryClientT<GvpProfileCompareConfigFile>>());
}
