#pragma once

#include <array>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "LibraryCommon/GLCColorManagement.h"
#include "LibraryCommon/GLCDocument.h"

// Texts that a configuration keeps for those who ask for them.
enum GPrConfigText : std::int32_t {
  kSystemLogonName,  // who works where: these go into a document's history
  kSystemNetworkName,
  kSystemMacAddress,
  kOperatorUserName,
  kOperatorDepartment,
  kOperatorStreet,
  kOperatorCity,
  kOperatorState,
  kOperatorCountry,
  kOperatorPhone,
  kOperatorFax,
  kOperatorEmail,
  kOperatorMessage,
  kOperatorPostalCode,
  kVpdfNetHost,  // the service that knows the state of documents
  kVpdfNetUser,
  kVpdfNetPassword,
  kVpdfNetIdentity1,
  kVpdfNetIdentity2,
  kFontServiceToken,
  kHelpLinkAddress,  // empty for the usual one
  kConfigTextCount
};

// What becomes of a document's history when it is processed.
struct GPrVeltraceWFParams {
  enum Kind : std::int32_t { kStart, kKeep, kStop };
  std::int32_t kind = kKeep;
  bool flag = false;
  GString text;
  bool isOn = false;
};

struct GPrSettings {
  std::array<GString, kConfigTextCount> texts;
  std::int32_t vpdfNetPort = 21;
  std::int32_t vpdfNetTimeout = 3;  // in seconds
  GPathName reportTemplatePath;     // empty for the usual one
  GPrVeltraceWFParams veltraceWFParams;

  std::int32_t measurementUnit = 0;  // as in GUnits
  GString language = GString("enUS");
  GTable<GPathName> customFontFolders;
  std::int32_t maxNumReportItems = -1;    // negative: no limit
  GLCColorManagement colorManagement[2];  // of images, and of all other objects
  std::int32_t colorEngine = -1;          // none chosen
  bool blackPointCompensation = false;
};

// The settings with which documents are processed. Those of the current configuration are in force: its setters also
// change what the library does from then on. While a run uses a configuration nothing in it changes: the setters throw
// 2216.
class GPrConfig final : public GLCItem {
 public:
  GPrConfig();
  explicit GPrConfig(const GPrSettings& settings) : settings_(settings) {}

  std::uint32_t GetClassCode() const override { return kGLCConfiguration; }
  const GPrSettings& GetSettings() const { return settings_; }
  void SetInUse(bool inUse) { inUse_ = inUse; }
  bool IsInUse() const { return inUse_; }

  // For the settings that are only kept.
  GPrSettings& Edit();
  // These may change at any time.
  GPrVeltraceWFParams& GetVeltraceWFParams() { return settings_.veltraceWFParams; }

  void SetMeasurementUnit(std::int32_t unit);
  void SetLanguage(const GString& language);  // 2213 for one that the library does not know
  void SetMaxNumReportItems(std::int32_t count);
  void AddCustomFontFolder(const GPathName& folder);  // 2020 unless it is there
  void RemoveCustomFontFolder(const GPathName& folder);
  void RemoveAllCustomFontFolders();
  void SetReportTemplatePath(const GPathName& path);  // 2018 unless it is there
  void SetColorManagement(const GLCColorManagement& settings, bool forImages);
  void SetColorEngine(std::int32_t engine, bool blackPointCompensation);

 private:
  friend class GPrConfigurationManager;
  void Activate() const;
  bool IsCurrent() const;
  void ApplyMaxNumReportItems() const;
  void ApplyColorEngine() const;

  GPrSettings settings_;
  bool inUse_ = false;
};

// Owns all configurations. None is current at first, or after the current one was closed; its settings then stay in
// force until another takes its place.
class GPrConfigurationManager {
 public:
  // Null while the library is not started.
  static GPrConfigurationManager* Instance();
  static void Create();
  static void Destroy();

  GPrConfig& NewConfiguration();
  GPrConfig& CloneConfiguration(const GPrConfig& source);
  void CloseConfiguration(GPrConfig& configuration);  // 3601 while it is in use
  // 2216 while the old or the new one is in use. When a setting cannot be put in force the configuration is current all
  // the same.
  void SetCurrentConfiguration(GPrConfig& configuration);
  GPrConfig* GetCurrentConfiguration() const { return current_; }

 private:
  std::vector<std::unique_ptr<GPrConfig>> configurations_;
  GPrConfig* current_ = nullptr;
};
