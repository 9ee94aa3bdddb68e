#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/platform/GPathName.h"

struct GPrInitializeInfo;

// The library that flattens transparency. It is not part of this one: it is loaded at the start when there is one. Each
// call returns its result, 0 for success, and 3612 without the library or when it lacks that function.
class GVLFlattener {
 public:
  // A library that cannot start only gives a warning.
  static void Load(const GPrInitializeInfo& info);
  static void Unload();
  static bool IsLoaded();
  // Where it was looked for.
  static const GPathName& GetPath();

  static std::int32_t GetLibraryInfo(GString& text);
  // User name, department, street, city, state, country, phone, fax, e-mail, message, postal code.
  static std::int32_t SetPersonalInfo(const std::array<GString, 11>& texts);
  // Logon name, network name, network address.
  static std::int32_t SetSystemInfo(const std::array<GString, 3>& texts);
  static std::int32_t SetMakeVeltraceInfo(bool on);
  enum WorkingSpace : std::int32_t { kCMYK = 1, kRGB = 2, kGray = 3 };
  static std::int32_t SetWorkingSpace(WorkingSpace space, const GPathName& profile);
  static std::int32_t ConfigureColorManagement(const GString& engine, bool flag);

  // The page under way from 0, the number of pages and the percentage done; 1 to cancel.
  struct Progress {
    std::int32_t page;
    std::int32_t pageCount;
    double percentage;
  };
  struct Settings {
    std::array<double, 3> values{};  // A, B, C
    std::array<bool, 5> switches{};  // D to H
    struct ColorTarget {
      std::int32_t kind;
      GPathName profile;
    };
    std::optional<ColorTarget> target;
    std::optional<std::array<std::int32_t, 6>> images;
    std::int32_t (*progress)(const Progress* progress, void* userData) = nullptr;
    void* userData = nullptr;
  };
  // Changes the file in place. `changed` tells whether there was anything to flatten, `flag` what the next processing
  // of the document has to know.
  static std::int32_t FlattenFile(const GPathName& path, const Settings& settings, bool& changed, bool& flag);
};
