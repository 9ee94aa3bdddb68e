#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "VariablesCoreLayer/engine/GvEnvironment.h"
#include "VariablesCoreLayer/values/GvValue.h"

class GvArguments;
struct duk_hthread;

// Runs script operators, each in a script engine of its own that has bounded memory and no way to files or the network.
// The scripts are the library's; what comes from a set or a ticket reaches them only as values.
class GvEnvironmentJavascript final : public GvPlainEnvironment<GvEnvironmentJavascript> {
 public:
  static constexpr const char* kIdentifier = "com.norvane.environment.javascript";

  // A GSignal tells the function's name and the engine before the source runs, and before the function is called. A
  // receiver must make only protected calls.
  using Announcement = GPair<const GString*, duk_hthread*>;
  static constexpr std::intptr_t kEngineCreated = 0, kFunctionReady = 1;

  // Calls the function with an object that has `count()` and `at(i)`. No value when the source defines no such
  // function. Throws what an argument threw, or else 4380105.
  GvValue Evaluate(const GString& function, const GString& source, GvArguments& arguments);
};
