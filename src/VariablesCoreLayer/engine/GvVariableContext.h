#pragma once

#include <cstdint>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "VariablesCoreLayer/engine/GvVariableEngine.h"

// The variables of one run. Whoever compiles a profile or an action list names those that it uses, has them all
// evaluated to learn early of failures, and then takes each value in the type of its parameter. Only a cancel is
// thrown: why a variable failed stands in the engine's results.
class GvVariableContext : GNonCopyable {
 public:
  explicit GvVariableContext(bool useAppliedVariableSet) : engine_(useAppliedVariableSet) {}

  GvVariableEngine& GetEngine() { return engine_; }
  void AddVariableNames(const GTable<GString>& names);
  // Whether all that were named have a value.
  bool EvaluatePending();
  // `type` is the code of a GValueType.
  std::optional<GValue> GetValue(const GString& name, std::uint32_t type);

 private:
  GvVariableEngine engine_;
  GTable<GString> names_;
};

// As a truth value, bytes, a set of ranges, a text, an integer or a double; for the last two a length becomes points.
// Nothing for any other type, and when it fails.
std::optional<GValue> GvEvaluateVariableAs(GvVariableEngine& engine, const GString& name, std::uint32_t type);
// Whether there is such a form of a value.
bool GvCanEvaluateAs(std::uint32_t type);
