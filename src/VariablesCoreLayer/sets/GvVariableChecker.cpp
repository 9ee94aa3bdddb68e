#include "VariablesCoreLayer/sets/GvVariableChecker.h"

#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/sets/GvVariable.h"

namespace {

struct RegisteredChecker {
  GInternedName sourceType;
  std::unique_ptr<GvVariableChecker> checker;
};

std::vector<RegisteredChecker>& TheCheckers() {
  static auto& checkers = *new std::vector<RegisteredChecker>;
  return checkers;
}

}  // namespace

GString GvOperatorDataChecker::Check(const GvVariable& variable) const {
  for (const GvOperatorRef& node : variable.graph.Collect(variable.graph.GetRoots())) {
    if (!node->IsDataSupported()) return GvText::kUnsupportedData.ToString();
  }
  return GString();
}

void GvVariableCheckerRegistry::Register(const GInternedName& sourceType, std::unique_ptr<GvVariableChecker> checker) {
  TheCheckers().push_back({sourceType, std::move(checker)});
}

void GvVariableCheckerRegistry::Clear() { TheCheckers().clear(); }

std::vector<GString> GvVariableCheckerRegistry::Check(const GvVariable& variable) {
  std::vector<GString> remarks;
  for (const RegisteredChecker& entry : TheCheckers()) {
    if (!entry.sourceType.View().empty() && entry.sourceType != variable.sourceType) continue;
    if (GString remark = entry.checker->Check(variable); !remark.IsEmpty()) remarks.push_back(std::move(remark));
  }
  return remarks;
}
