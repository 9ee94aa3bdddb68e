/*
 * Keeps one client for each file type ID in a map shared by the whole process, and finds it again
 * by type record.
 */
#include "MutatorLayer/files/GfmFactoryRegistry.h"

#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"

GfmFactoryRegistry& GfmFactoryRegistry::GetInstance() {
  // Not destroyed at exit, so other static objects may still use it in their destructors.
  static auto& instance = *new GfmFactoryRegistry;
  return instance;
}

void GfmFactoryRegistry::Register(std::int32_t type, std::unique_ptr<GfmFileBaseFactoryClient> client) {
  clients_[type] = std::move(client);
}

const GfmFileBaseFactoryClient* GfmFactoryRegistry::FindClient(const GFileTypeRecord* type) const {
  // A null type gets the same answer as an unregistered one.
  const auto found = type ? clients_.find(type->id) : clients_.end();
  return found == clients_.end() ? nullptr : found->second.get();
}
