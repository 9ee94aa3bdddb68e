#pragma once

#include <memory>
#include <vector>

#include "LibraryCommon/GPrConfig.h"

// Owns all configurations. None is current at first, or after the current one was closed; its settings then stay in
// force until another takes its place.
class GPrConfigurationManager {
 public:
  // Null while the library is not started.
  static GPrConfigurationManager* Instance();
  static void DestroyInstance();
  virtual ~GPrConfigurationManager() = default;

  virtual GPrConfig& NewConfiguration() = 0;
  GPrConfig& CloneConfiguration(const GPrConfig& source) { return Add(source.Clone()); }
  void CloseConfiguration(GPrConfig& configuration);  // 3601 while it is in use
  // 2216 while the old or the new one is in use. When a setting cannot be put in force the configuration is current all
  // the same.
  void SetCurrentConfiguration(GPrConfig& configuration);
  // Before work with the current one: tries again what could not be put in force then. If that fails again, the next
  // check of the configuration finds out why.
  void RenewCurrentConfiguration();
  GPrConfig* GetCurrentConfiguration() const { return current_; }
  // Tells all configurations that the host answers other questions than before.
  void MarkCallbacksChanged();

 protected:
  static void SetInstance(std::unique_ptr<GPrConfigurationManager> manager);
  GPrConfig& Add(std::unique_ptr<GPrConfig> configuration);

 private:
  void PutInForce();

  std::vector<std::unique_ptr<GPrConfig>> configurations_;
  GPrConfig* current_ = nullptr;
  bool isInForce_ = false;  // all of the current one
};
