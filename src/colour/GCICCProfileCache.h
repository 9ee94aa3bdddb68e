#pragma once

#include "BasicFrameworkCoreLayer/core/GRecentObjects.h"
#include "colour/GCICCProfile.h"

class GInStream;

// Shares one profile object among all who ask for the same file or the same bytes. Never answers a null handle: what
// is no profile gives one that is not valid.
class GCICCProfileCache {
 public:
  static GCICCProfileCache* Instance();

  // A file that changed since it was asked for last gives a new profile.
  GCICCProfileRef GetProfile(const GPathName& path);
  // Reads the stream from its start to its end.
  GCICCProfileRef GetProfile(GInStream& stream);
  // An empty profile when the stream holds one of another device class.
  GCICCProfileRef GetDeviceLinkProfile(GInStream& stream);

  void Reset();
  std::int32_t GetCount() const { return byFile_.GetCount() + byMD5_.GetCount(); }

 private:
  struct FileState {
    GPathName path;
    std::int64_t time, length;
    bool operator==(const FileState&) const = default;
  };
  GRecentObjects<FileState, GCICCProfile> byFile_{GRecentRoom::kProfileFiles};
  GRecentObjects<GBuffer, GCICCProfile> byMD5_{GRecentRoom::kEmbeddedProfiles};
};
