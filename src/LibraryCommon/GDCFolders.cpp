#include "LibraryCommon/GDCFolders.h"

#include <unistd.h>

#include <cstdlib>
#include <utility>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "LibraryCommon/GDCErrorContext.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrInitializeInfo.h"
#include "LumarinLibrary/include/NLM.h"

namespace {

constexpr const char* kProfiles = "PDF Profiles";
constexpr const char* kActionLists = "Action Lists";
constexpr const char* kVariableSets = "Variable Sets";

// The folder of this process. One that a process inherits by a fork belongs to its parent.
struct TemporaryFolder {
  GPathName path;
  pid_t owner = 0;
};
TemporaryFolder& OwnTemporaryFolder() {
  static auto& folder = *new TemporaryFolder;
  return folder;
}

// False when it is still there.
bool RemoveTemporaryFolder() {
  const TemporaryFolder folder = std::exchange(OwnTemporaryFolder(), TemporaryFolder());
  return folder.path.IsEmpty() || folder.owner != getpid() || GFileSystem::DeleteFolderNoThrow(folder.path);
}

void Register(std::int32_t kind, const GPathName& folder, const char* name) {
  GFileSystem::SetSpecialFolder(kind, GPathName(folder, GPathName(name)));
}

// Each process gets a folder of its own, so that none ever deletes the files of another. False when there is no room
// for one.
bool CreateTemporaryFolder(const GPathName& parent, const GString& product) {
  GString name = product;
  if (!name.IsEmpty()) name += GString("_");
  name += GString("LumarinLibraryTempFolder_XXXXXXXXX");
  try {
    if (!GFileSystem::FolderExists(parent)) GFileSystem::CreateFolder(parent);
    GPathName folder;
    GFileSystem::CreateUniqueFolderPath(GPathName(parent, GPathName(name)), folder);
    // Hosts may end without stopping the library.
    [[maybe_unused]] static const int registered = std::atexit([] { RemoveTemporaryFolder(); });
    OwnTemporaryFolder() = {folder, getpid()};
    return true;
  } catch (const GException&) {
    return false;
  }
}

GPathName FindDefaultResources() {
  const GPathName folder = GFileSystem::GetSpecialFolder(kLibraryLocation).GetParent();
  const GPathName beside(folder, GPathName("Resources"));
  // The last is where an installed library has them.
  for (const GPathName& place : {beside, GPathName(folder.GetParent(), GPathName("Resources"))}) {
    if (GFileSystem::FolderExistsNoThrow(place)) return place;
  }
  return GPathName(folder, GPathName(LUMARIN_INSTALLED_RESOURCES));
}

bool Exists(const GPathName& path, bool isFile) {
  return isFile ? GFileSystem::FileExistsNoThrow(path) : GFileSystem::FolderExistsNoThrow(path);
}

struct Resource {
  std::int32_t kind;
  GPathName GPrResourceLocation::*given;
  const char* usual;  // in the resource folder
  bool isFile;
  std::int32_t warning;          // when what the host named is not there
  std::int32_t failure;          // when there is none at all; may be a warning
  const char* second = nullptr;  // another usual place
};

constexpr Resource kResources[] = {
    {kLanguageFolder, &GPrResourceLocation::languageFolder, "lng", false, NLM_W_LANGUAGE_FOLDER, NLM_W_ENGLISH_ONLY},
    {kXYZProfileFile, &GPrResourceLocation::xyzProfile, "ICC/Norvane XYZ Profile.icc", true, NLM_W_XYZ_PROFILE,
     NLM_E_NO_XYZ_PROFILE},
    {kCMapFolder, &GPrResourceLocation::cmapFolder, "CMap", false, NLM_W_CMAP_FOLDER, NLM_E_NO_CMAP_FOLDER},
    {kFontMetricsFolder, &GPrResourceLocation::fontMetricsFolder, "FontMetrics", false, NLM_W_FONT_METRICS_FOLDER,
     NLM_E_NO_FONT_METRICS},
    {kReportLayoutFile, &GPrResourceLocation::reportLayout,
     "ReportTemplates/Lumarin Library/Default/LibraryReportDefault.prefs", true, NLM_W_REPORT_LAYOUT,
     NLM_W_NO_REPORT_LAYOUT, "Report Templates/Default/ServerReportDefault.prefs"},
    {kXMLFolder, &GPrResourceLocation::xmlFolder, "xml", false, NLM_W_XML_FOLDER, NLM_E_NO_XML_FOLDER},
};

}  // namespace

void GDCSetUpLibraryFolders(const GPrInitializeInfo& info) {
  const GPathName preferences = GFileSystem::GetSpecialFolder(kGlobalPrefsFolder);
  GFileSystem::SetSpecialFolder(1, preferences);
  Register(2, preferences, "Lumarin 4 Profiles DB.pdf");
  Register(3, preferences, "Lumarin 4 ActionList DB.pdf");
  const GPathName user = GFileSystem::GetSpecialFolder(kUserPrefsFolder);
  Register(18, user, kProfiles);
  Register(20, user, kActionLists);
  Register(51, user, kVariableSets);
  GPathName support;
  GFileSystem::GetLocalApplicationSupportFolder(support);
  Register(17, support, "Norvane/KoltaDb/09/PDF Profiles");
  Register(19, support, "Norvane/KoltaDb/09/Action Lists");
  Register(50, support, "Norvane/Variable Sets/02/Variable Sets");

  const GString product = info.product.GetFileName();
  if (info.temporaryFolder.IsEmpty() || !CreateTemporaryFolder(info.temporaryFolder, product)) {
    if (!info.temporaryFolder.IsEmpty()) GDCErrorContext::Instance().PushWarning(NLM_W_TEMP_FOLDER);
    if (!CreateTemporaryFolder(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), product)) {
      throw GDCException(NLM_E_TEMP_FOLDER);
    }
  }
  GFileSystem::SetSpecialFolder(kSystemGlobalTempFolder, OwnTemporaryFolder().path);
}

void GDCRemoveTemporaryFolder() {
  if (!RemoveTemporaryFolder()) GDCErrorContext::Instance().PushWarning(NLM_W_TEMP_FOLDER_NOT_REMOVED);
}

void GDCSetUpResourceFolders(const GPrInitializeInfo& info) {
  GPathName folder = info.resources.resourceFolder;
  if (!GFileSystem::FolderExistsNoThrow(folder)) {
    if (!folder.IsEmpty()) GDCErrorContext::Instance().PushWarning(NLM_W_RESOURCE_FOLDER);
    folder = FindDefaultResources();
  }
  GFileSystem::SetSpecialFolder(kResourceFolder, folder);

  for (const Resource& resource : kResources) {
    GPathName path = info.resources.*resource.given;
    if (!Exists(path, resource.isFile)) {
      if (!path.IsEmpty()) GDCErrorContext::Instance().PushWarning(resource.warning);
      path = GPathName(folder, GPathName(resource.usual));
      if (resource.second && !Exists(path, resource.isFile)) path = GPathName(folder, GPathName(resource.second));
    }
    if (Exists(path, resource.isFile)) {
      GFileSystem::SetSpecialFolder(resource.kind, path);
    } else if (resource.failure >= NLM_FIRST_ERROR) {
      throw GDCException(resource.failure);
    } else {
      GDCErrorContext::Instance().PushWarning(resource.failure);
    }
  }
}

void GLCRegisterDefaultMutatorFolders() {
  const GPathName preferences = GFileSystem::GetSpecialFolder(kGlobalPrefsFolder);
  const GPathName resources = GFileSystem::GetSpecialFolder(kResourceFolder);
  Register(58, preferences, kProfiles);
  Register(59, preferences, kActionLists);
  Register(60, resources, kProfiles);
  Register(61, resources, kActionLists);
  Register(62, resources, kVariableSets);
}
