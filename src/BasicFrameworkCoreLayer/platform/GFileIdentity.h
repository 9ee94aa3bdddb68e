#pragma once

#include <cstdint>

class GPathName;

// Which file this is and in which state: it differs once the file was written to or another one took its name.
struct GFileIdentity {
  std::uint64_t device = 0;
  std::uint64_t inode = 0;
  std::int64_t length = -1;  // -1: there is no such file
  std::int64_t seconds = 0;
  std::int64_t nanoseconds = 0;

  static GFileIdentity OfPath(const GPathName& path);
  static GFileIdentity OfDescriptor(int descriptor);
  bool Exists() const { return length >= 0; }
  bool operator==(const GFileIdentity&) const = default;
};
