/*
 * Keeps the one registry of environment prototypes and makes new environments by cloning them.
 * GetInstance gives null before Create and after Destroy.
 */
#include "VariablesCoreLayer/engine/GvEnvironment.h"

namespace {

std::unique_ptr<GvEnvironmentRegistry>& TheEnvironments() {
  // The holder is never deleted, so a Destroy during program exit still finds it.
  static auto& registry = *new std::unique_ptr<GvEnvironmentRegistry>;
  return registry;
}

}  // namespace

void GvEnvironmentRegistry::Create() { TheEnvironments() = std::make_unique<GvEnvironmentRegistry>(); }
void GvEnvironmentRegistry::Destroy() { TheEnvironments().reset(); }
GvEnvironmentRegistry* GvEnvironmentRegistry::GetInstance() { return TheEnvironments().get(); }

void GvEnvironmentRegistry::Register(std::unique_ptr<GvEnvironment> prototype) {
  // Read first, because the move below leaves the pointer null.
  const GInternedName identifier = prototype->GetIdentifier();
  prototypes_.Put(identifier, std::move(prototype));
}

std::unique_ptr<GvEnvironment> GvEnvironmentRegistry::CreateEnvironment(const GInternedName& identifier) const {
  const std::unique_ptr<GvEnvironment>* prototype = prototypes_.Find(identifier);
  return prototype ? (*prototype)->Clone() : nullptr;
}
