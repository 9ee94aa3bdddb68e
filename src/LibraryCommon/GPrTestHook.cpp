/*
 * Makes a call fail or ends the process when the leaf name of its path asks for it.
 */
#include "LibraryCommon/GPrTestHook.h"

#include <cstdlib>
#include <optional>
#include <string>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "LibraryCommon/GLCException.h"

void GPrRunTestHook(std::string_view operation, const GPathName& path) {
  if (!GPrefRegistry::GetBool("Debug", "TestHook")) return;
  const std::string name = path.GetLeafNameWithoutExtension().ToUTF8();
  const auto numberAfter = [&](const char* word) -> std::optional<std::int32_t> {
    const std::string prefix = std::string(operation) + word;
    if (!name.starts_with(prefix)) return {};
    // For the operation NorvaneSaveReport, the name NorvaneSaveReportTestError3003 leaves 3003.
    return GString::FromUTF8(name.substr(prefix.size())).ToLong();
  };
  // No match and the number 0 both mean no error; an exit status of 0 does end the process.
  if (const std::int32_t code = numberAfter("TestError").value_or(0)) throw GDCException(code);
  if (const auto status = numberAfter("TestExit")) std::exit(*status);
}
