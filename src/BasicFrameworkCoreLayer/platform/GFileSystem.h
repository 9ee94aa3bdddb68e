#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GDateTime;
struct GFileTypeRecord;

// Well-known places by number. Negative ones are the platform's, positive ones the product's.
enum GSpecialFolder : std::int32_t {
  kUserApplicationSupportFolder = -8,
  kLocalSystemFolder = -7,
  kLibraryLocation = -6,
  kApplicationLocation = -5,
  kUserPreferencesFolder = -4,
  kGlobalPreferencesFolder = -3,
  kSystemGlobalTempFolder = -2,
  kGlobalSystemFolder = -1,
  kCMapFolder = 7,
  kResourceFolder = 11,
  kFontMetricsFolder = 21,
  kLanguageFolder = 22,
  kICCFolder = 23,
  kGlobalPrefsFolder = 33,
  kUserPrefsFolder = 35,
  kXMLFolder = 52,
  kUserSupportFolder = 53,
  kArtworkFolder = 54,
};

// Whose rights are meant; the last is whichever of the others this process belongs to.
enum GAccessClass : std::int32_t { kAccessOwner = 1, kAccessGroup = 2, kAccessOthers = 4, kAccessCurrentUser = 8 };

// Why an item cannot be changed, whatever its rights. This system has no locked items, and says "software" of every
// volume that cannot be written.
enum GWriteProtection : std::int32_t {
  kWriteProtectionNone = 1,
  kWriteProtectionLocked = 2,
  kWriteProtectionHardware = 3,
  kWriteProtectionSoftware = 4,
};

// Everything the system does with files and folders as a whole. Paths must be absolute (40068); the NoThrow forms
// answer false instead. Failures are GSimpleExceptions with the codes of GErrorCode and name the paths. Overwriting
// never leaves less than the old or the new item whole.
class GFileSystem {
 public:
  static GPathName GetSpecialFolder(std::int32_t kind);
  static void SetSpecialFolder(std::int32_t kind, const GPathName& path);
  static void ClearSpecialFolders();

  static void CheckAbsolutePath(const GPathName& path);
  static bool FileExists(const GPathName& path);
  static bool FolderExists(const GPathName& path);
  static bool FileExistsNoThrow(const GPathName& path);
  static bool FolderExistsNoThrow(const GPathName& path);
  // Whether two paths lead to one item; with `asItIs` a link differs from what it leads to.
  static bool IsSameItem(const GPathName& a, const GPathName& b, bool asItIs = false);

  // False when the item was there. Missing parents are made.
  static bool CreateFile(const GPathName& path);
  static bool CreateFileWithType(const GPathName& path, const GFileTypeRecord* type, bool applyExtension);
  static bool CreateFolder(const GPathName& path);
  static void RenameFile(GPathName& path, const GString& name, const GFileTypeRecord* type, bool applyExtension);
  static void RenameFolder(GPathName& path, const GString& name);
  static void SetFileType(GPathName& path, const GFileTypeRecord* type, bool fixExtension);
  static void MoveFile(const GPathName& source, const GPathName& folder, GPathName& result, bool overwrite);
  static void MoveFolder(const GPathName& source, const GPathName& folder, GPathName& result, bool overwrite);
  // To the user's trash; an item of the same name there makes room.
  static void MoveFileToTrash(const GPathName& path);
  static void MoveFolderToTrash(const GPathName& path);
  // False when nothing was there; 40032 for a folder.
  static bool DeleteFile(const GPathName& path);
  static bool DeleteFileNoThrow(const GPathName& path);

  static void CopyFile(const GPathName& source, const GPathName& folder, GPathName& result, bool overwrite);
  static void CopyItem(const GPathName& source, const GPathName& target, bool overwrite, bool followLinks);
  static void CopyFolder(const GPathName& source, const GPathName& parent, GPathName& result, bool overwrite);

  // Kinds of entries, as GFileSystemIterator names them: those that may go, and the folders that are gone into. By
  // default all goes but what links lead to. True when nothing is left, of DeleteFolder when there was a folder.
  static constexpr std::int32_t kEverything = -1;
  static constexpr std::int32_t kOwnFolders = 2 | 8;
  static bool DeleteFolderEntries(const GPathName& folder, std::int32_t deleted = kEverything,
                                  std::int32_t entered = kOwnFolders);
  static void DeleteFolderContents(const GPathName& folder, std::int32_t deleted = kEverything,
                                   std::int32_t entered = kOwnFolders);
  static bool DeleteFolder(const GPathName& folder, std::int32_t deleted = kEverything,
                           std::int32_t entered = kOwnFolders);
  static bool DeleteFolderNoThrow(const GPathName& folder, std::int32_t deleted = kEverything,
                                  std::int32_t entered = kOwnFolders);
  static bool DeleteFolderContentsNoThrow(const GPathName& folder, std::int32_t deleted = kEverything,
                                          std::int32_t entered = kOwnFolders);

  // Replaces the first run of "X" in the leaf name, or that behind its first "_X", by a number that is free and creates
  // the item in the same step. Only the owner can look into such a file or folder.
  static void CreateUniqueFilePath(const GPathName& pattern, GPathName& result, const GFileTypeRecord* type = nullptr,
                                   bool applyExtension = false);
  static void CreateUniqueFolderPath(const GPathName& pattern, GPathName& result);

  // A name that begins with "." hides an item; nothing else does, and nothing is locked but by its rights.
  static bool IsHidden(const GPathName& path);
  static void SetHidden(const GPathName& path, bool hidden);
  // Aliases are symbolic links.
  static bool IsAlias(const GPathName& path);
  static bool ResolveAlias(const GPathName& path, GPathName& target);
  static GWriteProtection GetWriteProtection(const GPathName& path);
  static void SetLocked(const GPathName& path, bool locked);
  static bool IsWritable(const GPathName& path);
  static void SetWritable(const GPathName& path, bool writable);
  // Of one GAccessClass, and for any sum of them.
  static void GetAccess(const GPathName& path, std::int32_t accessClass, bool* read, bool* write, bool* execute);
  static void SetAccess(const GPathName& path, std::int32_t accessClasses, bool read, bool write, bool execute);
  static bool IsBusy(const GPathName& path);
  static const GFileTypeRecord* GetFileType(const GPathName& path);
  static void GetCreationDate(const GPathName& path, GDateTime& date);
  static void GetModificationDate(const GPathName& path, GDateTime& date);
  static void SetModificationDate(const GPathName& path, const GDateTime& date);

  static void GetDebugFolder(GPathName& path);
  static void GetLocalApplicationSupportFolder(GPathName& path);
};
