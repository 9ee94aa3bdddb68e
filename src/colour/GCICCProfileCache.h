#pragma once

#include "BasicFrameworkCoreLayer/core/GDict.h"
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
  std::int32_t GetCount() const { return byPath_.GetCount() + byMD5_.GetCount(); }

 private:
  struct FileEntry {
    GCICCProfileRef profile;
    std::int64_t time = 0;
    std::int64_t length = 0;
  };

  GDict<GPathName, FileEntry> byPath_;
  GDict<GBuffer, GCICCProfileRef> byMD5_;
};
