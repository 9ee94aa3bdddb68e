#pragma once

#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/text/GLngMessage.h"
#include "VariablesCoreLayer/engine/GvEnvironment.h"
#include "VariablesCoreLayer/values/GvValue.h"

class GvOperatorEngine;
class GvVariableSet;

// Evaluates variables for one piece of work, and remembers every value and the last failure of each. It keeps the set
// that was applied when it first needed one, whatever becomes of the file.
class GvVariableEngine : GNonCopyable {
 public:
  struct Results {
    GDict<GString, GvValue> values;  // in the variable's result type
    GDict<GString, GLngMessage> errors;
  };

  // Without the applied set every evaluation fails.
  explicit GvVariableEngine(bool useAppliedVariableSet);
  ~GvVariableEngine();

  // Throws 4380100 when there is none.
  const GvVariableSet& GetVariableSet();
  Results& GetResults() { return results_; }
  GvOperatorEngine& GetOperatorEngine();
  GvEnvironment& GetEnvironment(const GInternedName& identifier);
  // A failure is recorded under the name of each variable that it passes, and thrown.
  GvValue EvaluateVariable(const GString& name);

 private:
  bool useAppliedVariableSet_;
  std::shared_ptr<const GvVariableSet> set_;
  Results results_;
  std::unique_ptr<GvOperatorEngine> operatorEngine_;
};

// Lets operators ask for other variables. Each engine makes its own.
class GvEnvironmentVariable final : public GvEnvironment {
 public:
  static constexpr const char* kIdentifier = "com.norvane.environment.variable";

  explicit GvEnvironmentVariable(GvVariableEngine& engine) : engine_(engine) {}
  GInternedName GetIdentifier() const override { return GInternedName(kIdentifier); }
  std::unique_ptr<GvEnvironment> Clone() const override { return std::make_unique<GvEnvironmentVariable>(engine_); }

  GvValue Evaluate(const GString& name);
  // Of the innermost variable under way.
  GString GetCurrentVariableName() const { return inProgress_.empty() ? GString() : inProgress_.back(); }

 private:
  GvValue Compute(const GString& name);

  GvVariableEngine& engine_;
  std::vector<GString> inProgress_;
};
