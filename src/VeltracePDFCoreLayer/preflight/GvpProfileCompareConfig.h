#pragma once

#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/preferences/GPrefFileModule.h"
#include "BasicFrameworkCoreLayer/presets/GfmFileProperties.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"

// By which profiles a document's own one is to be judged. This library keeps such configurations; who uses them judges.
class GvpProfileCompareConfig final : public GfmFileProperties {
 public:
  enum Method { kAtLeastOne, kAll };

  GvpProfileCompareConfig();

  // It is not valid, and holds what came before, when something is missing. Profiles that can't be added are left out.
  void Read(const GSettingsInterface& settings);
  void Write(GPrefModule& settings);

  enum class Added { kDone, kInvalid, kListed, kUsesVariables };
  Added AddProfile(std::unique_ptr<GmAcquiredProfile> profile);
  const std::vector<std::unique_ptr<GmAcquiredProfile>>& GetProfiles() const { return profiles_; }

  Method GetMethod() const { return method_; }
  void SetMethod(Method method) { method_ = method, isModified_ = true; }
  bool AllowsStricterProfiles() const { return stricter_; }
  void SetAllowStricterProfiles(bool allow) { stricter_ = allow, isModified_ = true; }
  bool AllowsAdditionalProfiles() const { return additional_; }
  void SetAllowAdditionalProfiles(bool allow) { additional_ = allow, isModified_ = true; }

  const GFileTypeRecord* GetFileType() const override;
  bool IsValid() const override { return isValid_; }
  bool IsModified() const override { return isModified_; }
  GString GetName() const override { return name_; }
  void SetName(const GString& name) override { name_ = name, isModified_ = true; }
  GString GetAuthor() const override { return GString(); }
  GString GetCompany() const override { return GString(); }
  GString GetDescription() const override { return description_; }
  void SetDescription(const GString& description) override { description_ = description, isModified_ = true; }
  bool GetLastChanged(GDateTime&) const override { return false; }

 private:
  bool isValid_ = true, isModified_ = false;
  Method method_ = kAtLeastOne;
  bool stricter_ = true, additional_ = true;
  std::vector<std::unique_ptr<GmAcquiredProfile>> profiles_;
  GString name_, description_;
};

// A file of preferences that holds one.
class GvpProfileCompareConfigFile final : public GfmFile {
 public:
  GvpProfileCompareConfigFile(const GPathName& path, bool isNew);

  GvpProfileCompareConfig* GetConfig() const { return config_.get(); }
  GfmFileProperties* GetFileProperties() const override { return GetConfig(); }
  bool IsWritable() const override { return config_ && config_->IsValid(); }
  bool Save() override;

 private:
  std::unique_ptr<GPrefFileModule> preferences_;
  std::unique_ptr<GvpProfileCompareConfig> config_;
};

// Lets them be managed files.
void GvpRegisterProfileCompareFiles();
