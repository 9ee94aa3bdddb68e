#include "BasicFrameworkCoreLayer/platform/GSystemInfo.h"

#include <sys/resource.h>
#include <sys/utsname.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <string>
#include <string_view>
#include <thread>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/platform/GProcessInfo.h"

namespace {

void AddFactLine(std::string& report, std::string_view label, std::string_view value) {
  report.append(label).append("\t").append(value).append("\n");
}

// The first value of that name in /proc/cpuinfo.
std::string GetProcessorFact(std::string_view name, const char* missing) {
  std::ifstream facts("/proc/cpuinfo");
  for (std::string line; std::getline(facts, line);) {
    const std::size_t colon = line.find(':');
    if (colon == std::string::npos || line.compare(0, name.size(), name) != 0) continue;
    if (line.find_first_not_of(" \t", name.size()) != colon) continue;
    const std::size_t value = line.find_first_not_of(' ', colon + 1);
    return value == std::string::npos ? missing : line.substr(value);
  }
  return missing;
}

std::string_view GetSetting(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

}  // namespace

void GSystemInfo::AddSystemFacts(GString& report) {
  utsname system;
  std::string kernel;
  if (uname(&system) == 0) kernel = std::string(system.sysname) + " " + system.release + " " + system.version;
  std::string facts;
  AddFactLine(facts, "Kernel version: ", kernel);
  AddFactLine(facts, "Processors physically available: ", GetProcessorFact("cpu cores", "0"));
  AddFactLine(facts, "Processors logically available: ", GetProcessorFact("siblings", "0"));
  AddFactLine(facts, "Processor type: ", GetProcessorFact("model name", ""));
  AddFactLine(facts, "Memory available: ", std::to_string(GProcessInfo::GetPhysicalMemory()));
  report += GString::FromUTF8(facts + "\n");
}

void GSystemInfo::AddGestaltFacts(GString& report) {
  std::string facts;
  for (const char* label : {"Translation manager attr", "SystemVersion", "ColorSync"}) {
    AddFactLine(facts, label, "not available");
  }
  report += GString::FromUTF8(facts);
}

GPathName GSystemInfo::FindFileInFolder(const GPathName& folder, const GPathName& name) {
  GPathName path(folder, name);
  return GFileSystem::FileExists(path) ? path : GPathName();
}

GString GSystemInfo::GetFileVersion(const GPathName& path) {
  return GFileSystem::FileExists(path) ? GString("No version info present") : GString();
}

bool GSystemInfo::IsFirstLanguageNotJapanese() {
  std::string_view locale = GetSetting("LC_ALL");
  if (locale.empty()) locale = GetSetting("LC_MESSAGES");
  if (locale.empty()) locale = GetSetting("LANG");
  if (locale.empty() || locale == "POSIX" || locale.substr(0, locale.find('.')) == "C") return true;
  const std::string_view languages = GetSetting("LANGUAGE");
  const std::string_view first = languages.empty() ? locale : languages;
  return !(first.size() >= 2 && (first[0] | 0x20) == 'j' && (first[1] | 0x20) == 'a');
}

GString GetLineEnding() { return GString(LineEndHasCR() ? "\r" : "") + GString(LineEndHasLF() ? "\n" : ""); }

void SleepMilliseconds(std::int32_t milliseconds) {
  std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

void GPlatformStart() {
  // Child processes inherit the limit, and some walk through all of it: ask for no more than is of use.
  constexpr rlim_t kWanted = 10240;
  rlimit limit;
  if (getrlimit(RLIMIT_NOFILE, &limit) != 0 || limit.rlim_cur >= kWanted) return;
  limit.rlim_cur = std::min(limit.rlim_max, kWanted);
  setrlimit(RLIMIT_NOFILE, &limit);
}
