/*
 * Looks profiles up in two stores, one keyed by path, time and length of a file, the other by the
 * MD5 digest of the bytes, so that equal requests share an object. The stores don't know of each
 * other: a file and a stream with the same bytes give two objects.
 */
#include "colour/GCICCProfileCache.h"

#include <filesystem>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

GCICCProfileCache* GCICCProfileCache::Instance() {
  static auto& cache = *new GCICCProfileCache;
  return &cache;
}

GCICCProfileRef GCICCProfileCache::GetProfile(const GPathName& path) {
  std::error_code error;
  const std::filesystem::path native(path.GetNative());
  const std::int64_t length = static_cast<std::int64_t>(std::filesystem::file_size(native, error));
  if (error) return GMakeShared<GCICCProfile>();
  const std::int64_t time = std::filesystem::last_write_time(native, error).time_since_epoch().count();
  const FileState state{path, time, length};
  GCICCProfileRef profile = byFile_.Find(state);
  if (!profile) {
    profile = GMakeShared<GCICCProfile>(path);
    // Read at once: what can't be read now may be when it is asked for again.
    if (!profile->GetData().IsEmpty()) byFile_.Add(state, profile, length);
  }
  return profile;
}

// The stream is read and digested before the lookup, so a hit saves a second object but not the
// reading.
GCICCProfileRef GCICCProfileCache::GetProfile(GInStream& stream) {
  stream.Rewind();
  const GCICCProfileRef profile = GMakeShared<GCICCProfile>(GCICCProfile::ReadData(stream));
  if (const GCICCProfileRef known = byMD5_.Find(profile->GetMD5())) return known;
  byMD5_.Add(profile->GetMD5(), profile, profile->GetData().GetLength());
  return profile;
}

// Whatever its class, the profile of the stream goes through the MD5 store; only the answer is
// replaced by an empty one.
GCICCProfileRef GCICCProfileCache::GetDeviceLinkProfile(GInStream& stream) {
  const GCICCProfileRef profile = GetProfile(stream);
  return profile->GetDeviceClass() == GCSignature("link") ? profile : GMakeShared<GCICCProfile>();
}

void GCICCProfileCache::Reset() {
  byFile_.Clear();
  byMD5_.Clear();
}
