#include "colour/GCICCProfileCache.h"

#include <filesystem>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

namespace {

// Profiles that nobody else holds go when there are this many.
constexpr std::int32_t kRoom = 64;

}  // namespace

GCICCProfileCache* GCICCProfileCache::Instance() {
  static GCICCProfileCache cache;
  return &cache;
}

GCICCProfileRef GCICCProfileCache::GetProfile(const GPathName& path) {
  std::error_code error;
  const std::filesystem::path native(path.GetNative());
  const std::int64_t length = static_cast<std::int64_t>(std::filesystem::file_size(native, error));
  if (error) return GMakeShared<GCICCProfile>();
  const std::int64_t time = std::filesystem::last_write_time(native, error).time_since_epoch().count();
  if (const FileEntry* entry = byPath_.Find(path); entry && entry->time == time && entry->length == length) {
    return entry->profile;
  }
  if (byPath_.GetCount() >= kRoom) {
    for (auto& slot : byPath_) {
      if (slot.value.profile->GetRefCount() == 1) byPath_.Remove(slot.key);
    }
  }
  return byPath_.Put(path, {GMakeShared<GCICCProfile>(path), time, length}).profile;
}

GCICCProfileRef GCICCProfileCache::GetProfile(GInStream& stream) {
  stream.Rewind();
  const GCICCProfileRef profile = GMakeShared<GCICCProfile>(GCICCProfile::ReadData(stream));
  if (const GCICCProfileRef* known = byMD5_.Find(profile->GetMD5())) return *known;
  if (byMD5_.GetCount() >= kRoom) {
    for (auto& slot : byMD5_) {
      if (slot.value->GetRefCount() == 1) byMD5_.Remove(slot.key);
    }
  }
  return byMD5_.Put(profile->GetMD5(), profile);
}

GCICCProfileRef GCICCProfileCache::GetDeviceLinkProfile(GInStream& stream) {
  const GCICCProfileRef profile = GetProfile(stream);
  return profile->GetDeviceClass() == GCSignature("link") ? profile : GMakeShared<GCICCProfile>();
}

void GCICCProfileCache::Reset() {
  byPath_.RemoveAll();
  byMD5_.RemoveAll();
}
