#include "LibraryCommon/GPrConfig.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GMachineIdentity.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "FontLayer/files/GFFileManager.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrFontFiles.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCConverterFactory.h"

namespace {

constexpr std::int32_t kLocked = 2216;

std::unique_ptr<GPrConfigurationManager>& Manager() {
  static auto& manager = *new std::unique_ptr<GPrConfigurationManager>;
  return manager;
}

}  // namespace

// GPrConfig

GPrConfig::GPrConfig() {
  const GMachineIdentity& machine = GetMachineIdentity();
  settings_.texts[kSystemLogonName] = machine.userName;
  settings_.texts[kSystemNetworkName] = machine.computerName;
  settings_.texts[kSystemMacAddress] = machine.networkAddress;
}

bool GPrConfig::IsCurrent() const { return Manager() && Manager()->GetCurrentConfiguration() == this; }

GPrSettings& GPrConfig::Edit() {
  if (inUse_) throw GDCException(kLocked);
  return settings_;
}

void GPrConfig::SetMeasurementUnit(std::int32_t unit) {
  Edit().measurementUnit = unit;
  if (IsCurrent()) GUnits::SetPreferred(unit);
}

void GPrConfig::SetLanguage(const GString& language) {
  GPrSettings& settings = Edit();
  const GTable<GString>& languages = GetAvailableLanguages();
  if (std::find(languages.begin(), languages.end(), language) == languages.end()) throw GDCException(2213);
  settings.language = language;
  if (IsCurrent()) SetCurrentLanguage(language);
}

void GPrConfig::SetMaxNumReportItems(std::int32_t count) {
  Edit().maxNumReportItems = count;
  if (IsCurrent()) ApplyMaxNumReportItems();
}

void GPrConfig::ApplyMaxNumReportItems() const {
  constexpr const char *kSection = "LumarinReport", *kKey = "MaxNumReportItems";
  if (settings_.maxNumReportItems < 0) {
    GPrefRegistry::RemoveValue(kPrefLibraryModule, kSection, kKey);
  } else {
    GPrefRegistry::SetLong(kPrefLibraryModule, kSection, kKey, settings_.maxNumReportItems);
  }
}

void GPrConfig::AddCustomFontFolder(const GPathName& folder) {
  GPrSettings& settings = Edit();
  if (folder.IsRelative() || !GFileSystem::FolderExistsNoThrow(folder)) throw GDCException(2020);
  if (settings.customFontFolders.AddUnique(folder) && IsCurrent()) GPrGetFontFiles(kCustomFonts).AddFolder(folder);
}

void GPrConfig::RemoveCustomFontFolder(const GPathName& folder) {
  GTable<GPathName>& folders = Edit().customFontFolders;
  const std::int32_t index = folders.Find(folder);
  if (index < 0) return;
  folders.RemoveAt(index);
  if (IsCurrent()) GPrGetFontFiles(kCustomFonts).RemoveFolder(folder);
}

void GPrConfig::RemoveAllCustomFontFolders() {
  Edit().customFontFolders.RemoveAll();
  if (IsCurrent()) GPrGetFontFiles(kCustomFonts).Clear();
}

void GPrConfig::SetReportTemplatePath(const GPathName& path) {
  GPrSettings& settings = Edit();
  if (path.IsRelative() || !GFileSystem::FileExistsNoThrow(path)) throw GDCException(2018);
  settings.reportTemplatePath = path;
}

void GPrConfig::SetColorManagement(const GLCColorManagement& settings, bool forImages) {
  GLCColorManagement& target = Edit().colorManagement[forImages ? 0 : 1];
  target = settings;
  if (IsCurrent()) target.Apply(forImages);
}

void GPrConfig::SetColorEngine(std::int32_t engine, bool blackPointCompensation) {
  GPrSettings& settings = Edit();
  settings.colorEngine = engine;
  settings.blackPointCompensation = blackPointCompensation;
  if (IsCurrent()) ApplyColorEngine();
}

void GPrConfig::ApplyColorEngine() const {
  GCColorManipulation& color = *GCColorManipulation::Instance();
  color.SetTopEngine(settings_.colorEngine == -1 ? GCConverterFactory::kPlatform : settings_.colorEngine);
  color.SetTopBlackPointCompensation(settings_.blackPointCompensation);
}

// Colours come last: a profile that is gone keeps nothing else from being put in force.
void GPrConfig::Activate() const {
  GFFileManager& fonts = GPrGetFontFiles(kCustomFonts);
  fonts.Clear();
  for (const GPathName& folder : settings_.customFontFolders) fonts.AddFolder(folder);
  SetCurrentLanguage(settings_.language);
  GUnits::SetPreferred(settings_.measurementUnit);
  ApplyMaxNumReportItems();
  ApplyColorEngine();
  for (const bool forImages : {true, false}) GLCColorManagement().Apply(forImages);
  for (const bool forImages : {true, false}) settings_.colorManagement[forImages ? 0 : 1].Apply(forImages);
}

// GPrConfigurationManager

GPrConfigurationManager* GPrConfigurationManager::Instance() { return Manager().get(); }
void GPrConfigurationManager::Create() { Manager() = std::make_unique<GPrConfigurationManager>(); }
void GPrConfigurationManager::Destroy() { Manager().reset(); }

GPrConfig& GPrConfigurationManager::NewConfiguration() {
  return *configurations_.emplace_back(std::make_unique<GPrConfig>());
}

GPrConfig& GPrConfigurationManager::CloneConfiguration(const GPrConfig& source) {
  return *configurations_.emplace_back(std::make_unique<GPrConfig>(source.GetSettings()));
}

void GPrConfigurationManager::CloseConfiguration(GPrConfig& configuration) {
  if (configuration.IsInUse()) throw GDCException(3601);
  if (current_ == &configuration) current_ = nullptr;
  std::erase_if(configurations_, [&](const auto& owned) { return owned.get() == &configuration; });
}

void GPrConfigurationManager::SetCurrentConfiguration(GPrConfig& configuration) {
  if (current_ == &configuration) return;
  if ((current_ && current_->IsInUse()) || configuration.IsInUse()) throw GDCException(kLocked);
  current_ = &configuration;
  configuration.Activate();
}
