#pragma once

#include "LibraryCommon/GLCDocument.h"
#include "LibraryCommon/GPrConfigurationManager.h"
#include "LumarinLibrary/include/NLM.h"

// A configuration that the host has a handle on. While it is current, the flattening library, when there is one, hears
// who works where; what that library refuses fails the setting, with its code.
class GVLConfig final : public GPrConfig, public GLCItem {
 public:
  GVLConfig() = default;
  GVLConfig(const GVLConfig& source) : GPrConfig(source), GLCItem() {}

  std::unique_ptr<GPrConfig> Clone() const override { return std::make_unique<GVLConfig>(*this); }
  std::uint32_t GetClassCode() const override { return kGLCConfiguration; }

 private:
  void PersonalInfoChanged() override;
  void MachineIdentityChanged() override;
};

// Makes configurations of that class.
class GVLConfigurationManager final : public GPrConfigurationManager {
 public:
  static void Create() { SetInstance(std::make_unique<GVLConfigurationManager>()); }
  GPrConfig& NewConfiguration() override { return Add(std::make_unique<GVLConfig>()); }
};

// 2209 for a handle that stands for nothing, 2201 for one of another kind.
GVLConfig& GVLGetConfig(const NLM_ConfigHandle* field);
