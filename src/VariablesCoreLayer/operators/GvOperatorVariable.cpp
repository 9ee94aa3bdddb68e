#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/engine/GvVariableEngine.h"
#include "VariablesCoreLayer/operators/GvOperatorRegistry.h"

// The operators that know of variables.

namespace {

template <class Self>
class OperatorOnVariables : public GvPlainOperator<Self> {
 public:
  GInternedName GetEnvironmentIdentifier() const override { return GInternedName(GvEnvironmentVariable::kIdentifier); }
  GvValue Evaluate(GvEnvironment& environment, GvArguments& arguments) const override {
    return Self::Run(static_cast<GvEnvironmentVariable&>(environment), arguments);
  }
};

struct GvOperatorVariable final : OperatorOnVariables<GvOperatorVariable> {
  static constexpr const char* kIdentifier = "com.norvane.operator.variable";
  static GvValue Run(GvEnvironmentVariable& variables, GvArguments& arguments) {
    return variables.Evaluate(arguments.At(0).ToString());
  }
};

struct GvOperatorVariableCurrent final : OperatorOnVariables<GvOperatorVariableCurrent> {
  static constexpr const char* kIdentifier = "com.norvane.operator.variable.current";
  static GvValue Run(GvEnvironmentVariable& variables, GvArguments&) {
    return GvValue(variables.GetCurrentVariableName());
  }
};

// The first argument is the message, the others fill its placeholders.
struct GvOperatorFail final : OperatorOnVariables<GvOperatorFail> {
  static constexpr const char* kIdentifier = "com.norvane.operator.fail";
  static GvValue Run(GvEnvironmentVariable& variables, GvArguments& arguments) {
    GLngMessage message = arguments.Count() > 0
                              ? GLngMessage(arguments.At(0).ToString())
                              : GLngMessage(GvText::kNoConditionMet).AddArgString(variables.GetCurrentVariableName());
    for (std::int32_t i = 1; i < arguments.Count(); ++i) message.AddArgString(arguments.At(i).ToString());
    throw GvException(GvText::kFailure, message);
  }
};

}  // namespace

void GvRegisterVariableOperators(GvOperatorRegistry& registry) {
  registry.Register(GvOperatorRef(new GvOperatorFail));
  registry.Register(GvOperatorRef(new GvOperatorVariable));
  registry.Register(GvOperatorRef(new GvOperatorVariableCurrent));
}
