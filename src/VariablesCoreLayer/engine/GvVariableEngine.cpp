/*
 * Computes variables by name and keeps their values and errors for as long as the engine lives. A
 * request goes through the operator engine to its variable environment, which answers from the
 * stored values or runs the variable's graph and converts the outcome to the declared result type.
 * Operators that need another variable come back to the same environment, whose stack of names
 * under way reveals recursion.
 */
#include "VariablesCoreLayer/engine/GvVariableEngine.h"

#include <algorithm>

#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/engine/GvOperatorEngine.h"
#include "VariablesCoreLayer/sets/GvAppliedVariableSet.h"
#include "VariablesCoreLayer/sets/GvVariableSet.h"

GvVariableEngine::GvVariableEngine(bool useAppliedVariableSet) : useAppliedVariableSet_(useAppliedVariableSet) {}
GvVariableEngine::~GvVariableEngine() = default;

const GvVariableSet& GvVariableEngine::GetVariableSet() {
  GvAppliedVariableSet* applied = GvAppliedVariableSet::GetInstance();
  if (!set_ && useAppliedVariableSet_ && applied) set_ = applied->GetVariableSet();
  if (!set_) throw GvException(GvText::kNoAppliedSet);
  return *set_;
}

GvOperatorEngine& GvVariableEngine::GetOperatorEngine() {
  if (!operatorEngine_) {
    auto engine = std::make_unique<GvOperatorEngine>();
    engine->AddEnvironment(std::make_unique<GvEnvironmentVariable>(*this));
    // Stored once the environment is in place, so a throw above leaves no engine without one.
    operatorEngine_ = std::move(engine);
  }
  return *operatorEngine_;
}

GvEnvironment& GvVariableEngine::GetEnvironment(const GInternedName& identifier) {
  return GetOperatorEngine().GetEnvironment(identifier);
}

GvValue GvVariableEngine::EvaluateVariable(const GString& name) {
  return static_cast<GvEnvironmentVariable&>(GetEnvironment(GInternedName(GvEnvironmentVariable::kIdentifier)))
      .Evaluate(name);
}

GvValue GvEnvironmentVariable::Evaluate(const GString& name) {
  GvVariableEngine::Results& results = engine_.GetResults();
  if (const GvValue* known = results.values.Find(name)) return *known;
  try {
    GvValue value = Compute(name);
    // An earlier try may have failed; its error no longer holds once there is a value.
    results.errors.Remove(name);
    return results.values.Put(name, std::move(value));
  } catch (const GAbortException&) {
    throw;
  } catch (const GException& exception) {
    results.errors.Put(name, exception.GetFullMessage());
    throw;
  }
}

GvValue GvEnvironmentVariable::Compute(const GString& name) {
  const GvVariable& variable = engine_.GetVariableSet().GetVariable(name);
  // If a asks for b and b for a, the stack holds a and b when a comes up again, and the exception
  // names a.
  if (std::ranges::find(inProgress_, name) != inProgress_.end()) throw GvException(GvText::kRecursion, name);
  inProgress_.push_back(name);
  // Takes the name off on a throw too; left behind, it would make the next try look like
  // recursion. It is set up after the push, so the throw above removes nothing.
  struct Leave {
    std::vector<GString>& names;
    ~Leave() { names.pop_back(); }
  } const leave{inProgress_};
  return GvVariableTypes::ConvertToResultType(engine_.GetOperatorEngine().Evaluate(variable.graph, name), variable);
}
