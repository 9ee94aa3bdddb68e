#pragma once

#include <bit>
#include <cstdint>
#include <utility>

class GPathName;
class GString;

// Facts about the machine and its system.
class GSystemInfo {
 public:
  // 0 macOS, 1 Linux, 2 Windows.
  static constexpr std::int32_t GetOSCode() { return 1; }
  static constexpr bool IsBigEndianHost() { return std::endian::native == std::endian::big; }

  // For the support report: each line is a label, a tab, the value and LF.
  static void AddSystemFacts(GString& report);
  static void AddGestaltFacts(GString& report);

  // Empty when the folder has no such file.
  static GPathName FindFileInFolder(const GPathName& folder, const GPathName& name);
  static GString GetFileVersion(const GPathName& path);
  // By the user's language settings; true without any.
  static bool IsFirstLanguageNotJapanese();
};

// The line end of the texts that are written, in the default encoding: a lone CR, as stored files have it.
constexpr bool LineEndHasCR() { return true; }
constexpr bool LineEndHasLF() { return false; }
GString GetLineEnding();

// At least so long, whatever signals come.
void SleepMilliseconds(std::int32_t milliseconds);

// Once, at the start of the base library: allows the process as many open files as large jobs need.
void GPlatformStart();

// For system services that want the main thread. Here none does, so the call is made at once.
template <class Call>
decltype(auto) RunOnMainThread(Call&& call) {
  return std::forward<Call>(call)();
}
