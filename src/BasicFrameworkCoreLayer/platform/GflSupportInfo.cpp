/*
 * Builds a plain text report in up to three parts: facts about the product, the system with its
 * process names, and the environment with folder listings. GetReport replaces the caller's text
 * with the first part and, unless only the header is wanted, appends the other two. The
 * environment part goes through a fixed table of folders and lists each one recursively down to
 * its own depth, where a folder is summed up by count and size. Derived classes can override the
 * system part and fill the exclusion tables without touching that walk.
 */
#include "BasicFrameworkCoreLayer/platform/GflSupportInfo.h"

#include <cstdio>
#include <filesystem>
#include <iterator>
#include <system_error>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystemIterator.h"
#include "BasicFrameworkCoreLayer/platform/GProcessInfo.h"
#include "BasicFrameworkCoreLayer/platform/GSystemInfo.h"
#include "BasicFrameworkCoreLayer/platform/GflFlavorData.h"
#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"

namespace {

// Set destroys the object held before, so a pointer from Get must not be kept across a Set.
std::unique_ptr<GflSupportInfo> currentSupportInfo;

constexpr char kPrefsFolder[] = "Norvane Prefs Folder";

void AddLine(std::string& report, std::string_view label, std::string_view value) {
  report.append(label).append("\t").append(value).append("\n");
}
void AddLine(std::string& report, std::string_view label, const GString& value) {
  AddLine(report, label, value.ToUTF8());
}
void AddLine(std::string& report, std::string_view label, std::int32_t value) {
  AddLine(report, label, std::to_string(value));
}
void AddLine(std::string& report, std::string_view label, GSpecialFolder folder) {
  AddLine(report, label, GFileSystem::GetSpecialFolder(folder).GetNative());
}

std::string GetPermissions(const GPathName& path) {
  std::string text;
  for (const GAccessClass who : {kAccessOwner, kAccessGroup, kAccessOthers}) {
    try {
      bool read = false, write = false, execute = false;
      GFileSystem::GetAccess(path, who, &read, &write, &execute);
      text += {read ? 'r' : '_', write ? 'w' : '_', execute ? 'x' : '_'};
    } catch (const GException&) {
      text += "???";
    }
  }
  return text;
}

// The form with an error code does not throw, so a file that has vanished adds 0 to its folder's
// total instead of ending the report.
std::uintmax_t GetFileSize(const GPathName& path) {
  std::error_code error;
  const std::uintmax_t size = std::filesystem::file_size(path.GetNative(), error);
  return error ? 0 : size;  // gone meanwhile
}

GPathName Below(GSpecialFolder folder, const char* path) {
  return GPathName(GFileSystem::GetSpecialFolder(folder), GPathName(path));
}

// The name is looked for anywhere in the path and appended only when it is not found, so that it
// never stands there twice.
GPathName PrefsFolderIn(GSpecialFolder kind) {
  const GPathName folder = GFileSystem::GetSpecialFolder(kind);
  const bool there = folder.GetNative().find(kPrefsFolder) != std::string::npos;
  return there ? folder : GPathName(folder, GPathName(kPrefsFolder));
}

}  // namespace

GflSupportInfo::GflSupportInfo() : excludedFolderNames_{GString("Resources"), GString("NorvaneDebug")} {}

GflSupportInfo::~GflSupportInfo() = default;

GflSupportInfo* GflSupportInfo::Get() { return currentSupportInfo.get(); }

void GflSupportInfo::Set(std::unique_ptr<GflSupportInfo> info) { currentSupportInfo = std::move(info); }

void GflSupportInfo::GetReport(GString& report, bool headerOnly) {
  std::string text;
  if (const GflFlavorData* product = GflFlavorData::Get()) {
    AddLine(text, "Application:", product->GetApplicationName());
    AddLine(text, "BuildDate:", GflFlavorData::GetBuildDate());
    AddLine(text, "BuildType:", product->GetReleaseKind());
    AddLine(text, "BuildNumber:", product->GetBuildNumber());
    AddLine(text, "Version:", product->GetVersionTextWithBuild());
    AddLine(text, "Cryptic name:", product->GetInternalName());
    AddLine(text, "Productcode:", product->GetProductCode());
    text += "\n";
  }
  // Assigned even when no product is installed: a header-only call then yields an empty text and
  // nothing that the caller had in it before.
  report = GString::FromUTF8(text);
  if (headerOnly) return;
  AddSystemSection(report);
  // The buffer is used twice; without this the product's part would appear again after the system
  // section.
  text.clear();
  AddEnvironment(text);
  report += GString::FromUTF8(text);
}

void GflSupportInfo::AddSystemSection(GString& report) {
  for (const auto add : {GSystemInfo::AddSystemFacts, GSystemInfo::AddGestaltFacts}) {
    try {
      add(report);
    } catch (const GException&) {  // the rest of the report is worth having
    }
  }
  GTable<GString> names;
  GProcessInfo::GetProcessNames(names, false);
  if (names.IsEmpty()) return;
  std::string text = "\n*** Running Processes visible for this user: *** \n";
  for (const GString& name : names) text += name.ToUTF8() + "\n";
  report += GString::FromUTF8(text + "\n");
}

void GflSupportInfo::AddEnvironment(std::string& report) const {
  GString language;
  GetCurrentLanguage(language);
  AddLine(report, "Language:", language);
  AddLine(report, "Encoding:", GPlatformEncoding::GetSystemEncoding()->GetName().View());
  const GTable<GString>& languages = GetAvailableLanguages();
  report += "Installed Languages:" + std::to_string(languages.GetCount());
  // The first entry brings a space and later ones a comma, so two languages A and B give
  // "Installed Languages:2 A, B".
  for (std::int32_t i = 0; i < languages.GetCount(); ++i) report += (i ? ", " : " ") + languages[i].ToUTF8();
  report += "\n";
  AddLine(report, "GlobalSystemFolder:", kGlobalSystemFolder);
  AddLine(report, "GlobalTempFolder:", kSystemGlobalTempFolder);
  AddLine(report, "GlobalPreferences:", kGlobalPreferencesFolder);
  AddLine(report, "UserPreferences:", kUserPreferencesFolder);
  AddLine(report, "AppPath:", kApplicationLocation);
  AddLine(report, "DllPath:", kLibraryLocation);
  AddLine(report, "ResourcePath:", kResourceFolder);

  const GPathName modules = GFileSystem::GetSpecialFolder(kLibraryLocation).GetParent();
  // Among the system's own libraries a listing would run to thousands of files that tell nothing.
  const bool shared = modules.IsWithin(GFileSystem::GetSpecialFolder(kGlobalSystemFolder));
  // The depth tells how many levels are opened: 1 lists the folder's files and sums up its
  // subfolders, 0 leaves one line with a count. Where a folder may be missing it is tested first;
  // the start and end lines are written either way.
  const struct {
    const char *title, *endTitle;
    GPathName folder;
    bool mayBeMissing;
    std::int32_t depth;
  } listings[] = {
      {"Installed Module Files", "Installed Module Files", modules, false, shared ? 0 : 4},
      {"System Prefs Files", "System Prefs Files", PrefsFolderIn(kGlobalPreferencesFolder), false, 5},
      {"User Prefs Files", "User Prefs Files", PrefsFolderIn(kUserPreferencesFolder), false, 1},
      {"Frameworks", "Frameworks", GPathName("/Library/Frameworks"), true, 2},
      {"System Crashlog Files", "System Crashlog Files", GPathName("/Library/Logs/CrashReporter"), true, 1},
      {"Norvane Application Support Files", "Norvane Application Support Files",
       GPathName("/Library/Application Support/Norvane"), true, 3},
      {"User Crashlogs Files", "User Crashlog Files", Below(kUserPreferencesFolder, "../Logs/CrashReporter"), true, 1},
      {"CUPS", "CUPS", Below(kGlobalPreferencesFolder, "../../../usr/libexec/cups/backend"), true, 1},
  };
  for (const auto& listing : listings) {
    report += std::string("\n*** Start ") + listing.title + "\n";
    if (!listing.mayBeMissing || GFileSystem::FolderExistsNoThrow(listing.folder)) {
      AddFolderListing(report, listing.folder, 0, listing.depth);
    }
    report += std::string("*** End ") + listing.endTitle + "\n";
  }
}

// Writes the folder's own line, then its files, then its subfolders. With depth 1 the root is
// level 0, its files stand on level 1, and a subfolder on level 1 has reached the depth and gets a
// count and total size. The level grows with each call, so the recursion ends at the depth at the
// latest.
void GflSupportInfo::AddFolderListing(std::string& report, const GPathName& folder, std::int32_t level,
                                      std::int32_t depth) const {
  const GString leaf = folder.GetLeafName();
  // This closes one folder only, since depth is a copy. Below the root the level is then greater
  // than the depth, so neither summary nor contents follow the permissions; an excluded root, at
  // level 0, still gets its count.
  if (excludedFolderNames_.Contains(leaf)) depth = 0;
  for (const GPathName& excluded : excludedFolders_) {
    if (GFileSystem::IsSameItem(folder, excluded)) depth = 0;
  }
  // The root shows its full path, deeper folders one dash for each level and their name: level 2
  // begins with "--".
  report += level == 0 ? folder.GetNative() : std::string(static_cast<std::size_t>(level), '-') + leaf.ToUTF8();
  report += "\t" + GetPermissions(folder);
  if (level == depth) {
    std::int32_t count = 0;
    std::uintmax_t size = 0;
    // Files with excluded extensions count here too, because only AddFileLine filters them.
    for (GFileSystemIterator i(folder, GFileSystemIterator::kIterateFiles, 0); i.GetCurrent(); i.Next()) {
      ++count;
      size += GetFileSize(*i.GetCurrent());
    }
    report += count == 0 ? " contains no files."
                         : " contains " + std::to_string(count) + " files, size = " + std::to_string(size);
  }
  report += "\n";
  if (level >= depth) return;
  for (GFileSystemIterator i(folder, GFileSystemIterator::kIterateFiles, 0); i.GetCurrent(); i.Next()) {
    AddFileLine(report, *i.GetCurrent(), level + 1);
  }
  for (GFileSystemIterator i(folder, GFileSystemIterator::kIterateFolders, 0); i.GetCurrent(); i.Next()) {
    AddFolderListing(report, *i.GetCurrent(), level + 1, depth);
  }
}

void GflSupportInfo::AddFileLine(std::string& report, const GPathName& file, std::int32_t level) const {
  if (excludedExtensions_.Contains(file.GetExtension())) return;
  GDateTime modified;
  try {
    GFileSystem::GetModificationDate(file, modified);
  } catch (const GException&) {
    return;  // gone meanwhile
  }
  const GDateTime local = modified.ToLocal();
  GString time;
  modified.FormatTime(time, false, GString());
  char date[16], size[32];
  // Day, month and two digits of the year: 5 March 2024 gives 05/03/24. Sizes are padded on the
  // left to ten places to keep the columns aligned; a longer number widens its line.
  std::snprintf(date, sizeof(date), "%02d/%02d/%02d", local.GetDay(), local.GetMonth(), local.GetYear() % 100);
  std::snprintf(size, sizeof(size), "%10ju", GetFileSize(file));
  report += std::string(static_cast<std::size_t>(level), ' ') + date + " " + time.ToUTF8() + " " +
            GetPermissions(file) + " " + size + " " + file.GetLeafName().ToUTF8() + "\n";
}
