/*
 * Holds the one manager of the process and switches which of its configurations is in force.
 * Choosing a current configuration and renewing it both lead to PutInForce, which clears the old
 * state and then activates the current one. A flag beside the current pointer tells whether that
 * went through, so a failed switch can be tried again.
 */
#include "LibraryCommon/GPrConfigurationManager.h"

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/include/NLM.h"

namespace {

std::unique_ptr<GPrConfigurationManager>& Manager() {
  // The holder is allocated and not deleted, so no destructor touches it at process exit.
  static auto& manager = *new std::unique_ptr<GPrConfigurationManager>;
  return manager;
}

}  // namespace

GPrConfigurationManager* GPrConfigurationManager::Instance() { return Manager().get(); }

void GPrConfigurationManager::SetInstance(std::unique_ptr<GPrConfigurationManager> manager) {
  Manager() = std::move(manager);
}

void GPrConfigurationManager::DestroyInstance() {
  Manager().reset();
  GDCVpdfNetSettings::Clear();
}

GPrConfig& GPrConfigurationManager::Add(std::unique_ptr<GPrConfig> configuration) {
  return *configurations_.emplace_back(std::move(configuration));
}

void GPrConfigurationManager::CloseConfiguration(GPrConfig& configuration) {
  if (configuration.IsInUse()) throw GDCException(NLM_E_PROCESSING);
  if (current_ == &configuration) current_ = nullptr;
  // Erasing the owner destroys the configuration, so the caller's reference dangles from here on.
  std::erase_if(configurations_, [&](const auto& owned) { return owned.get() == &configuration; });
}

void GPrConfigurationManager::SetCurrentConfiguration(GPrConfig& configuration) {
  // Choosing the current one again does nothing, even while it is in use, unless its activation
  // had failed.
  if (current_ == &configuration && isInForce_) return;
  if ((current_ && current_->IsInUse()) || configuration.IsInUse()) throw GDCException(NLM_E_CONFIGURATION_LOCKED);
  current_ = &configuration;
  PutInForce();
}

void GPrConfigurationManager::PutInForce() {
  // Stays false when Activate throws, which is how RenewCurrentConfiguration knows that it has to
  // try again.
  isInForce_ = false;
  GPrConfig::Deactivate();
  current_->Activate();
  isInForce_ = true;
}

void GPrConfigurationManager::RenewCurrentConfiguration() {
  if (!current_ || isInForce_ || GTry([&] { PutInForce(); })) return;
  current_->GetChanges().colorManagementChanged = true;
}

void GPrConfigurationManager::MarkCallbacksChanged() {
  for (const auto& configuration : configurations_) configuration->GetChanges().callbacksChanged = true;
}
