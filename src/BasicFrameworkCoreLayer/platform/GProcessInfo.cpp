#include "BasicFrameworkCoreLayer/platform/GProcessInfo.h"

#include <cerrno>
#include <charconv>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <string>
#include <system_error>

#include <sys/stat.h>
#include <unistd.h>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

namespace {

constexpr std::size_t kShortNameLength = 15;

struct Process {
  std::int32_t pid = 0;
  std::int32_t parent = 0;
  char state = 0;
  std::string name;  // short: the system cuts it
};

std::string GetProcessFolder(std::int32_t pid) { return "/proc/" + std::to_string(pid); }

bool ReadProcess(std::int32_t pid, Process& process) {
  std::ifstream file(GetProcessFolder(pid) + "/stat");
  std::string text;
  if (!std::getline(file, text, '\0')) return false;
  // "pid (name) state parent ...", where the name may hold anything.
  const std::size_t open = text.find('('), close = text.rfind(')');
  if (open == std::string::npos || close == std::string::npos || close < open || close + 4 > text.size()) return false;
  process.pid = pid;
  process.name = text.substr(open + 1, close - open - 1);
  process.state = text[close + 2];
  return std::from_chars(text.data() + close + 4, text.data() + text.size(), process.parent).ec == std::errc();
}

template <class Use>
void ForEachProcess(bool currentUserOnly, Use use) {
  std::error_code error;
  for (std::filesystem::directory_iterator entry("/proc", error), end; !error && entry != end; entry.increment(error)) {
    const std::string& path = entry->path().native();
    const char* name = path.c_str() + sizeof("/proc/") - 1;
    std::int32_t pid = 0;
    if (std::from_chars(name, path.c_str() + path.size(), pid).ptr != path.c_str() + path.size() || pid < 1) continue;
    struct stat status;
    if (currentUserOnly && (stat(path.c_str(), &status) != 0 || status.st_uid != getuid())) continue;
    Process process;
    if (ReadProcess(pid, process)) use(process);
  }
}

// Leaf name of the program that runs; empty for processes of others.
std::string GetExecutableName(std::int32_t pid) {
  std::error_code error;
  std::string path = std::filesystem::read_symlink(GetProcessFolder(pid) + "/exe", error).native();
  constexpr std::string_view kDeleted = " (deleted)";
  if (path.ends_with(kDeleted)) path.resize(path.size() - kDeleted.size());
  return path.substr(path.rfind('/') + 1);
}

}  // namespace

std::int32_t GProcessInfo::GetCurrentProcessId() { return getpid(); }

bool GProcessInfo::IsProcessRunning(std::int32_t pid) {
  if (pid < 1 || (kill(pid, 0) != 0 && errno != EPERM)) return false;
  Process process;
  return !ReadProcess(pid, process) || (process.state != 'Z' && process.state != 'X');
}

void GProcessInfo::FindProcessesByName(const GString& name, GTable<std::int32_t>& pids, bool currentUserOnly) {
  pids.Clear();
  const std::string shortName = name.ToUTF8().substr(0, kShortNameLength);
  ForEachProcess(currentUserOnly, [&](const Process& process) {
    if (process.name == shortName) pids.Append(process.pid);
  });
}

void GProcessInfo::GetProcessNames(GTable<GString>& names, bool currentUserOnly) {
  names.Clear();
  ForEachProcess(currentUserOnly, [&](const Process& process) {
    const std::string program = GetExecutableName(process.pid);
    names.Append(GString::FromUTF8(program.empty() ? process.name : program));
  });
}

GTable<std::int32_t> GProcessInfo::GetChildProcesses(std::int32_t parent) {
  GTable<std::int32_t> children;
  ForEachProcess(true, [&](const Process& process) {
    if (process.parent == parent) children.Append(process.pid);
  });
  return children;
}

std::int64_t GProcessInfo::GetPhysicalMemory() {
  return static_cast<std::int64_t>(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGE_SIZE);
}
