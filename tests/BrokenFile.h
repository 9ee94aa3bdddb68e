#pragma once

#include <fcntl.h>
#include <unistd.h>

#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"

// While it lives the file, which this process has open, can't be read: as on a network folder that went away.
class BrokenFile {
 public:
  explicit BrokenFile(const GPathName& path) {
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
      const bool isIt = std::filesystem::read_symlink(entry.path(), ignored) == path.GetNative();
      if (isIt) saved_.emplace_back(std::stoi(entry.path().filename()), -1);
    }
    const int broken = open("/proc/self/mem", O_RDONLY);  // nothing lies at its start
    for (auto& [descriptor, copy] : saved_) {
      copy = dup(descriptor);
      dup2(broken, descriptor);
    }
    close(broken);
  }
  BrokenFile(const BrokenFile&) = delete;
  BrokenFile& operator=(const BrokenFile&) = delete;
  ~BrokenFile() {
    for (const auto& [descriptor, copy] : saved_) {
      dup2(copy, descriptor);
      close(copy);
    }
  }
  bool WasOpen() const { return !saved_.empty(); }

 private:
  std::vector<std::pair<int, int>> saved_;
};
