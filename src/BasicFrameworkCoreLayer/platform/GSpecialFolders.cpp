#include <dlfcn.h>
#include <link.h>
#include <pwd.h>
#include <unistd.h>

#include <cstdlib>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/PMacFileOps.h"

namespace {

constexpr const char* kTemporaryFolder = "/tmp";
constexpr const char* kPreferencesName = "Norvane Prefs Folder";

GDict<std::int32_t, GPathName>& Cache() {
  static auto& cache = *new GDict<std::int32_t, GPathName>();
  return cache;
}

GPathName GetHome() {
  if (const char* home = std::getenv("HOME"); home && *home == '/') return GPathName(home);
  const passwd* user = getpwuid(getuid());
  return GPathName(user && user->pw_dir && *user->pw_dir == '/' ? user->pw_dir : kTemporaryFolder);
}

// The folder that a variable names, else one in the user's home. It is made when missing, but never the home itself:
// services often have none. Where that is refused, whoever writes there will hear of it.
GPathName GetUserFolder(const char* variable, const char* usual) {
  const char* value = std::getenv(variable);
  if (value && *value != '/') value = nullptr;
  const GPathName home = GetHome(), folder = value ? GPathName(value) : GPathName(home, GPathName(usual));
  if (!value && !GFileSystem::FolderExistsNoThrow(home)) return folder;
  try {
    if (GFileSystem::CreateFolder(folder)) PMacFileOps::SetPermissions(folder, 0700);
  } catch (const GException&) {
  }
  return folder;
}

GPathName GetApplication() { return PMacFileOps::GetRealPath(GPathName("/proc/self/exe")); }

GPathName GetLibrary() {
  Dl_info info;
  void* found = nullptr;
  if (dladdr1(reinterpret_cast<const void*>(&GetLibrary), &info, &found, RTLD_DL_LINKMAP) == 0) return GetApplication();
  // The program itself has no name there; a library may have been loaded by a relative one.
  const char* name = static_cast<const link_map*>(found)->l_name;
  return name && *name ? PMacFileOps::GetRealPath(GPathName(name)) : GetApplication();
}

GPathName InFolder(std::int32_t kind, const char* name) {
  return GPathName(GFileSystem::GetSpecialFolder(kind), GPathName(name));
}

GPathName Compute(std::int32_t kind) {
  switch (kind) {
    case kUserApplicationSupportFolder:
      return GetUserFolder("XDG_DATA_HOME", ".local/share");
    case kLocalSystemFolder:
    case kGlobalSystemFolder:
      return GPathName("/usr/lib");
    case kLibraryLocation:
      return GetLibrary();
    case kApplicationLocation:
      return GetApplication();
    case kUserPreferencesFolder:
      return GetUserFolder("XDG_CONFIG_HOME", ".config");
    case kGlobalPreferencesFolder:
      return GPathName("/etc");
    case kSystemGlobalTempFolder:
      return GPathName(kTemporaryFolder);
    case kResourceFolder:
      return GPathName(GFileSystem::GetSpecialFolder(kLibraryLocation).GetParent(), GPathName("Resources"));
    case kCMapFolder:
      return InFolder(kResourceFolder, "CMap");
    case kFontMetricsFolder:
      return InFolder(kResourceFolder, "FontMetrics");
    case kLanguageFolder:
      return InFolder(kResourceFolder, "lng");
    case kICCFolder:
      return InFolder(kResourceFolder, "ICC");
    case kXMLFolder:
      return InFolder(kResourceFolder, "xml");
    case kArtworkFolder:
      return InFolder(kResourceFolder, "Artwork");
    case kGlobalPrefsFolder:
      return GPathName(Compute(kGlobalPreferencesFolder), GPathName(kPreferencesName));
    case kUserPrefsFolder:
      return GPathName(Compute(kUserPreferencesFolder), GPathName(kPreferencesName));
    case kUserSupportFolder:
      return InFolder(kUserApplicationSupportFolder, "Norvane");
    default:
      return GPathName();
  }
}

}  // namespace

GPathName GFileSystem::GetSpecialFolder(std::int32_t kind) {
  if (const GPathName* known = Cache().Find(kind)) return *known;
  const GPathName path = Compute(kind);
  Cache().Put(kind, path);
  return path;
}

void GFileSystem::SetSpecialFolder(std::int32_t kind, const GPathName& path) { Cache().Put(kind, path); }
void GFileSystem::ClearSpecialFolders() { Cache().RemoveAll(); }

void GFileSystem::GetDebugFolder(GPathName& path) {
  path = GPathName(GPathName(kTemporaryFolder), GPathName("NorvaneDebug"));
}

void GFileSystem::GetLocalApplicationSupportFolder(GPathName& path) { path = GPathName("/usr/local/share"); }
