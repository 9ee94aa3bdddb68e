#pragma once

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "VariablesCoreLayer/graph/GvOperator.h"

// Owns a prototype of each operator, while the module runs.
class GvOperatorRegistry {
 public:
  static void Create();
  static void Destroy();
  static GvOperatorRegistry* Instance();

  // Each replaces a prototype that is there.
  void Register(const GvOperatorRef& prototype) { RegisterAs(prototype->GetIdentifier(), prototype); }
  void RegisterAs(const GInternedName& identifier, const GvOperatorRef& prototype) {
    prototypes_.Put(identifier, prototype);
  }
  // Never empty: for an unknown identifier an operator that keeps it and its data, and fails when it is evaluated.
  GvOperatorRef CreateOperator(const GInternedName& identifier) const;

 private:
  GDict<GInternedName, GvOperatorRef> prototypes_;
};

// From the registry; without one every operator is unknown.
GvOperatorRef GvCreateSharedOperator(const GInternedName& identifier);

// Enters all operators of this layer, also under their older identifiers.
void GvRegisterOperators();
// Its steps.
void GvRegisterScriptOperators(GvOperatorRegistry& registry);
void GvRegisterBuiltInOperators(GvOperatorRegistry& registry);
void GvRegisterVariableOperators(GvOperatorRegistry& registry);
