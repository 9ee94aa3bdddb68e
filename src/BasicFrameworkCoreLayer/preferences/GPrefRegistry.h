#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

class GPathName;
class GPrefModule;
class GString;

// Modules by number; a value is looked for in the module with the highest number first.
enum GPrefModuleID : std::int32_t {
  kPrefSharedModule = -2,   // sections that other programs use too; only there when somebody registers it
  kPrefLibraryModule = -3,  // what the library sets
  kPrefSystemModule = -4,   // what the host sets
  kPrefSpareModule = -5,
};

// The preferences of the process. Reading never fails: what is missing is empty, false or 0. A section is shared when
// the key of its name in section "PrefSharing" is "true"; it is then read from and written to the shared module.
class GPrefRegistry {
 public:
  // Replaces the module of that number.
  static void Register(std::int32_t id, std::unique_ptr<GPrefModule> module);
  static void RegisterBorrowed(std::int32_t id, GPrefModule& module);
  static GPrefModule* GetModule(std::int32_t id);
  // Saves every module and forgets them all, also when one cannot be saved; the first error is thrown at the end.
  static void Stop();

  static bool AnyHasValue(std::string_view section, std::string_view key);
  static const GString& GetValue(std::string_view section, std::string_view key);
  static bool GetBool(std::string_view section, std::string_view key);  // only "true" is true
  static std::int32_t GetLong(std::string_view section, std::string_view key);
  static GPathName GetPath(std::string_view section, std::string_view key);
  // Leaves the shared module out.
  static const GString& FindValue(std::string_view section, std::string_view key);
  static bool IsSectionShared(std::string_view section);

  // Without a module of that number they do nothing.
  static void SetValue(std::int32_t id, std::string_view section, std::string_view key, const GString& value);
  static void SetLong(std::int32_t id, std::string_view section, std::string_view key, std::int32_t value);
  static bool HasValue(std::int32_t id, std::string_view section, std::string_view key);
  static void RemoveValue(std::int32_t id, std::string_view section, std::string_view key);
};
