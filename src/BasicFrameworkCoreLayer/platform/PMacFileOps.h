#pragma once

#include <sys/stat.h>

#include <cstdint>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

// The ground that GFileSystem's operations stand on: system errors, symbolic links, permissions. Paths may be relative.
class PMacFileOps {
 public:
  // The exception that describes a system error; nothing for 0. The second form names the path.
  static void ThrowIfError(int error);
  static void ThrowIfError(int error, const GPathName& path);
  // Of the item that the path leads to; throws when there is none.
  static struct stat GetStatus(const GPathName& path);

  static bool IsSymbolicLink(const GPathName& path);
  // Where a path leads, also when nothing is there. The path itself when it leads to a file without a name.
  static GPathName GetLinkTarget(const GPathName& path);
  // The text of a link; empty when it is none.
  static std::string ReadSymbolicLink(const GPathName& path);
  static void CreateSymbolicLink(const GPathName& link, std::string_view text);
  // Without any link in it; empty when nothing is there.
  static GPathName GetRealPath(const GPathName& path);
  // Whether `path`, which need not exist, would lie in the folder or be it.
  static bool IsInside(const GPathName& path, const GPathName& folder);

  // The nine bits of read, write and execute are set, all are read.
  static std::uint16_t GetPermissions(const GPathName& path);
  static void SetPermissions(const GPathName& path, std::uint16_t mode);
  static void CopyPermissions(const GPathName& source, const GPathName& target);
  // Extended attributes, access lists among them, as far as the file systems have them.
  static void CopyAttributes(const GPathName& source, const GPathName& target);
  // To a file that this process made: its mode, or also owner and group, and where the system refuses these two nobody
  // gains rights by it. False where the file system lets nobody choose a mode; the file then keeps the one it has.
  static bool GiveMode(const GPathName& path, mode_t mode);
  static bool GiveOwnerAndMode(const GPathName& path, const struct stat& status);

  // The folder must be empty; of a link to a folder the link goes. False when nothing was there.
  static bool DeleteFolderItem(const GPathName& path);
};
