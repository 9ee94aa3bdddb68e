#pragma once

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"

// A name in the process's own folder for a file that goes with this object.
class GrTemporaryPDF : public GNonCopyable {
 public:
  GrTemporaryPDF() {
    GFileSystem::CreateUniqueFilePath(
        GPathName::GPathNameJoined(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder), "Report_XXXXX.pdf"), path_);
  }
  ~GrTemporaryPDF() { GFileSystem::DeleteFileNoThrow(path_); }
  const GPathName& GetPath() const { return path_; }

 private:
  GPathName path_;
};
