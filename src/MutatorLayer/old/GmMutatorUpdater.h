#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

// Merges folders of profiles and action lists that come with a release into the user's. A file that is replaced by a
// different one goes into a folder named after the day, below "Outdated PDF Profiles" or "Outdated Action Lists". What
// was taken over leaves the source, and so does each folder that is empty then; all else stays. A failure ends it.
class GmMutatorUpdater {
 public:
  static GmMutatorUpdater& GetInstance();

  void UpdateAll(const GPathName& profileSource, const GPathName& profileDestination, const GPathName& actionListSource,
                 const GPathName& actionListDestination);
  // `fileType` is kGmProfileFileType or kGmActionListFileType; `root` is the destination or a folder above it.
  void UpdateFolder(const GPathName& source, const GPathName& destination, const GPathName& root,
                    std::int32_t fileType);
  // False too when one of them holds nothing valid.
  static bool HoldTheSame(const GPathName& a, const GPathName& b, std::int32_t fileType);

 private:
  void UpdateFile(const GPathName& file, const GPathName& destination, const GPathName& root, std::int32_t fileType);
  const GPathName& GetBackupRoot(const GPathName& root, std::int32_t fileType);

  std::map<std::string, GPathName> backupRoots_;  // by the folder that holds them
};
