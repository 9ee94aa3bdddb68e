/*
 * Holds the modules of the process in one map and finds values across them. A read first asks
 * section "PrefSharing" whether the section is shared; if so only the shared module answers, else
 * the others are asked in turn and the first that has the key wins. Writes go to one module by its
 * number. Modules have to be registered before they are used, and Stop saves them at the end.
 */
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"

#include <exception>
#include <functional>
#include <map>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"

namespace {

constexpr std::string_view kSharingSection = "PrefSharing";

// module is the pointer in use; owned is empty for a borrowed one, which must then live until Stop
// or until its number is taken again.
struct Entry {
  GPrefModule* module = nullptr;
  std::unique_ptr<GPrefModule> owned;
};

using Modules = std::map<std::int32_t, Entry, std::greater<>>;

// Sorted from high to low: -2, -3, -4, -5, so what the library sets comes before what the host
// sets.
Modules& GetModules() {
  static Modules& modules = *new Modules;  // lives on after exit
  return modules;
}

bool IsTrue(const GString& value) { return value == GString("true"); }

}  // namespace

void GPrefRegistry::Register(std::int32_t id, std::unique_ptr<GPrefModule> module) {
  GPrefModule* plain = module.get();
  GetModules()[id] = Entry{plain, std::move(module)};
}

void GPrefRegistry::RegisterBorrowed(std::int32_t id, GPrefModule& module) { GetModules()[id] = Entry{&module, {}}; }

GPrefModule* GPrefRegistry::GetModule(std::int32_t id) {
  const auto found = GetModules().find(id);
  return found == GetModules().end() ? nullptr : found->second.module;
}

void GPrefRegistry::Stop() {
  // Emptied first, so modules are no longer found while they are saved; the owned ones are
  // destroyed on leaving, also by an exception.
  const Modules modules = std::exchange(GetModules(), Modules());
  std::exception_ptr error;
  for (const auto& [id, entry] : modules) {
    try {
      entry.module->Flush();
    } catch (...) {
      if (!error) error = std::current_exception();
    }
  }
  if (error) std::rethrow_exception(error);
}

bool GPrefRegistry::AnyHasValue(std::string_view section, std::string_view key) {
  for (const auto& [id, entry] : GetModules()) {
    if (entry.module->HasValue(section, key)) return true;
  }
  return false;
}

const GString& GPrefRegistry::FindValue(std::string_view section, std::string_view key) {
  for (const auto& [id, entry] : GetModules()) {
    // HasValue decides, not the text: an empty value in module -3 hides "x" in module -4.
    if (id != kPrefSharedModule && entry.module->HasValue(section, key)) return entry.module->GetValue(section, key);
  }
  return GString::EmptyString();
}

bool GPrefRegistry::IsSectionShared(std::string_view section) {
  return section != kSharingSection && IsTrue(FindValue(kSharingSection, section));
}

const GString& GPrefRegistry::GetValue(std::string_view section, std::string_view key) {
  if (!IsSectionShared(section)) return FindValue(section, key);
  const GPrefModule* shared = GetModule(kPrefSharedModule);
  return shared ? shared->GetValue(section, key) : GString::EmptyString();
}

bool GPrefRegistry::GetBool(std::string_view section, std::string_view key) { return IsTrue(GetValue(section, key)); }

std::int32_t GPrefRegistry::GetLong(std::string_view section, std::string_view key) {
  return GetValue(section, key).ToLong();
}

GPathName GPrefRegistry::GetPath(std::string_view section, std::string_view key) {
  return GPathName(GetValue(section, key));
}

void GPrefRegistry::SetValue(std::int32_t id, std::string_view section, std::string_view key, const GString& value) {
  // Only what the library sets is sent on, here from -3 to -2; without a shared module it is
  // dropped. HasValue and RemoveValue take the number as it is.
  if (id == kPrefLibraryModule && IsSectionShared(section)) id = kPrefSharedModule;
  if (GPrefModule* module = GetModule(id)) module->SetValue(section, key, value);
}

void GPrefRegistry::SetLong(std::int32_t id, std::string_view section, std::string_view key, std::int32_t value) {
  SetValue(id, section, key, GString::GStringFromLong(value));
}

bool GPrefRegistry::HasValue(std::int32_t id, std::string_view section, std::string_view key) {
  const GPrefModule* module = GetModule(id);
  return module && module->HasValue(section, key);
}

void GPrefRegistry::RemoveValue(std::int32_t id, std::string_view section, std::string_view key) {
  if (GPrefModule* module = GetModule(id)) module->RemoveValue(section, key);
}
