// Reads a variable set, evaluates all its variables, writes it and reads it again.

#include <cstdint>
#include <cstdlib>

#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/GvModule.h"
#include "VariablesCoreLayer/engine/GvOperatorEngine.h"
#include "VariablesCoreLayer/engine/GvVariableEngine.h"
#include "VariablesCoreLayer/sets/GvVariableChecker.h"
#include "VariablesCoreLayer/sets/GvVariableSet.h"

// Parses the input as XML into a variable set, checks and evaluates each variable with one shared
// engine, then writes the set and reads it into a second one.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  [[maybe_unused]] static const bool isStarted = (GvxStartModule(), true);
  GvVariableSet set;
  set.Read(GxfParseXml(GBuffer(std::string_view(reinterpret_cast<const char*>(data), size))).get());
  GvVariableEngine engine(false);
  for (const auto& variable : set.GetVariables()) {
    GvVariableCheckerRegistry::Check(*variable);
    // Each variable has its own try, so one that fails to evaluate does not keep the rest from
    // their turn.
    try {
      GvVariableTypes::ConvertToResultType(engine.GetOperatorEngine().Evaluate(variable->graph, variable->name),
                                           *variable)
          .ToInt();
    } catch (const GException& failure) {
      failure.GetText();
    }
  }
  try {
    GvVariableSet again;
    again.Read(GxfParseXml(set.WriteDocument()).get());
    // The number of variables must survive the round trip, but only a second set that calls itself
    // valid is held to that.
    if (again.IsValid() && again.GetVariables().size() != set.GetVariables().size()) std::abort();
  } catch (const GvException&) {
  }
  return 0;
}
