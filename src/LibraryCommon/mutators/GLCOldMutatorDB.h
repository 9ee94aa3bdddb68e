#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

class GmLegacyMutatorDatabase;

// Turns a database of profiles or action lists from an old release into files.
class GLCOldMutatorDB : GNonCopyable {
 public:
  // The two databases in the library's folder of preferences.
  enum DefaultKind : std::int32_t { kProfiles = 1, kActionLists = 3 };
  struct DefaultPaths {
    GPathName database, folder, marker;
  };
  static DefaultPaths GetDefaultDatabasePaths(std::int32_t kind);  // 2201 for what is no DefaultKind

  // A file that is not there has no entries; one that is no database gives 3203.
  explicit GLCOldMutatorDB(const GPathName& path);
  ~GLCOldMutatorDB();

  // 3014, and no mark, unless every valid entry was written.
  void Convert(const GPathName& folder, bool keepUnmarked, bool convertAgain);
  // The file that the folder has for the entry, or else a new one. 3203 when there is no such entry, or no file.
  GPathName ConvertOne(std::int32_t id, const GPathName& folder);

 private:
  std::unique_ptr<GmLegacyMutatorDatabase> database_;
};

// A marker file beside it says that a default database was converted.
void GLCConvertOldNorvaneDB(std::int32_t kind, bool convertAgain);
// Into the library's own folders; see GmMutatorUpdater.
void GLCUpdateMutatorDBs(const GPathName& profiles, const GPathName& actionLists);
