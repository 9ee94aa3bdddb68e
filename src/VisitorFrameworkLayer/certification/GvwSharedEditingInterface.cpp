/*
 * Holds the one shared editing instance of the process, null until it is set. Setting another
 * destroys the one before, so pointers from Instance() end there.
 */
#include "VisitorFrameworkLayer/certification/GvwSharedEditingInterface.h"

namespace {

std::unique_ptr<GvwSharedEditingInterface>& TheSharedEditing() {
  static auto& instance = *new std::unique_ptr<GvwSharedEditingInterface>;
  return instance;
}

}  // namespace

GvwSharedEditingInterface* GvwSharedEditingInterface::Instance() { return TheSharedEditing().get(); }

void GvwSharedEditingInterface::SetInstance(std::unique_ptr<GvwSharedEditingInterface> instance) {
  TheSharedEditing() = std::move(instance);
}
