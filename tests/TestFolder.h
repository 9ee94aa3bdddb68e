#pragma once

#include <unistd.h>

#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>
#include <string>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

// A new folder that goes with this object, whatever is in it.
class TestFolder {
 public:
  explicit TestFolder(const std::string& parent = "/tmp") : path_(parent + "/lumarin-test-XXXXXX") {
    if (!mkdtemp(path_.data())) std::abort();
  }
  TestFolder(const TestFolder&) = delete;
  TestFolder& operator=(const TestFolder&) = delete;
  ~TestFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
  }

  GPathName GetPath() const { return GPathName(path_); }
  GPathName operator/(std::string_view name) const { return GPathName(GetPath(), GPathName(name)); }
  // Names of all that is in it, folders and what they hold included.
  std::set<std::string> List() const {
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(path_)) {
      names.insert(entry.path().lexically_relative(path_).string());
    }
    return names;
  }

 private:
  std::string path_;
};

// While it lives this process is no root, to whom the system refuses nothing.
class OrdinaryUser {
 public:
  static constexpr uid_t kNobody = 65534;
  OrdinaryUser() {
    if (geteuid() == 0 && seteuid(kNobody) != 0) std::abort();
  }
  ~OrdinaryUser() {
    if (getuid() == 0 && seteuid(0) != 0) std::abort();
  }
};

inline void WriteTestFile(const GPathName& path, std::string_view content) {
  std::ofstream(path.GetNative(), std::ios::binary) << content;
}

inline std::string ReadTestFile(const GPathName& path) {
  std::ostringstream content;
  content << std::ifstream(path.GetNative(), std::ios::binary).rdbuf();
  return content.str();
}

// The code of the exception that comes out of `action`; 0 when none does.
template <class Action>
std::int32_t GetThrownCode(Action action) {
  try {
    action();
    return 0;
  } catch (const GException& exception) {
    return exception.GetCode();
  }
}
