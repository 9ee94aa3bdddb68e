#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/core/GCallbackAssert.h"
#include "BasicFrameworkCoreLayer/core/GDict.h"

class GPathName;

// Switches for diagnosis, read once from a preference file that a developer puts into the debug folder, and the host's
// handler of failed assertions.
struct GTraceSettings {
  GTraceSettings() = default;  // without a file
  explicit GTraceSettings(const GPathName& file);

  // The file of this library: its name with the extension "tpr" in the debug folder.
  static GPathName GetDefaultFile();
  // Null while the base library is stopped.
  static GTraceSettings* GetInstance();
  static void SetInstance(std::unique_ptr<GTraceSettings> settings);

  bool log = false, logAssert = false, logDetail = false;
  bool assertOnLog = false, assertOnAssert = false, assertOnDetail = false;
  bool alwaysUseNewFile = false;
  bool logLocation = true, logTime = true;
  GBuffer indent{" "}, prefix{" *** "};

  static constexpr std::int32_t kLog = 1, kAssert = 2;
  GDict<GBuffer, std::int32_t> categories;  // by name, what the category does

  std::unique_ptr<GCallbackAssert> assertHandler;
};
