#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

struct GPrInitializeInfo;

// The library that flattens transparency is not part of this one: it is loaded at the start when there is one.

// Loads and starts it. One that is not there or cannot start only gives a warning.
void GVLLoadFlattener(const GPrInitializeInfo& info);
// Stops it first.
void GVLFlattenerUnload();
bool GVLFlattenerIsLoaded();
// Where it was looked for.
const GPathName& GVLFlattenerGetPath();

// Each call returns that library's result, 0 for success, and 3612 without the library or when it lacks the function.

std::int32_t GVLFlattenerGetLibraryInfo(GString& text);
// User name, department, street, city, state, country, phone, fax, e-mail, message, postal code.
std::int32_t GVLFlattenerSetPersonalInfo(const std::array<GString, 11>& texts);
// Logon name, network name, network address.
std::int32_t GVLFlattenerSetSystemInfo(const std::array<GString, 3>& texts);
std::int32_t GVLFlattenerSetMakeVeltraceInfo(bool on);
enum class GVLWorkingSpace : std::int32_t { kCMYK = 1, kRGB = 2, kGray = 3 };
std::int32_t GVLFlattenerSetWorkingSpace(GVLWorkingSpace space, const GPathName& profile);
std::int32_t GVLFlattenerConfigureColorManagement(const GString& engine, bool flag);

struct GVLFlattenerSettings {
  struct ColorTarget {
    std::int32_t kind;
    GPathName profile;
  };
  struct Progress {
    std::int32_t page;  // from 0
    std::int32_t pageCount;
    double percentage;
  };
  // Answers 1 to cancel.
  using ProgressFunction = std::int32_t (*)(const Progress* progress, void* userData);

  std::array<double, 3> values{};  // A, B, C
  std::array<bool, 5> switches{};  // D to H
  std::optional<ColorTarget> target;
  std::optional<std::array<std::int32_t, 6>> images;
  ProgressFunction progress = nullptr;
  void* userData = nullptr;
};
// Changes the file in place. `changed` tells whether there was anything to flatten, `flag` what the next processing of
// the document has to know.
std::int32_t GVLFlattenerFlattenFile(const GPathName& path, const GVLFlattenerSettings& settings, bool& changed,
                                     bool& flag);
