#pragma once

#include <cstdint>

class GString;
template <class T>
class GTable;

// The running processes.
class GProcessInfo {
 public:
  static std::int32_t GetCurrentProcessId();
  // A process that has ended but was not waited for is not running.
  static bool IsProcessRunning(std::int32_t pid);
  // By the short command name, which the system cuts; longer names match it when they begin with it.
  static void FindProcessesByName(const GString& name, GTable<std::int32_t>& pids, bool currentUserOnly);
  static void GetProcessNames(GTable<GString>& names, bool currentUserOnly);
  static GTable<std::int32_t> GetChildProcesses(std::int32_t parent);
  // In bytes: what the machine has, and what the library may count on, which is as much as a buffer can hold.
  static std::int64_t GetPhysicalMemory();
  static constexpr std::int64_t GetMemoryLimit() { return 0x7FFFFFFF; }
  static constexpr std::int64_t GetAvailableMemory() { return GetMemoryLimit(); }
};
