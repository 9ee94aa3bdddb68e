#include "LibraryCommon/GPrConfig.h"

#include <exception>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/platform/GMachineIdentity.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "FontLayer/files/GFFileManager.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrConfigurationManager.h"
#include "LibraryCommon/GPrFontFiles.h"
#include "LibraryCommon/GPrReportDocumentV2.h"
#include "LibraryCommon/GPrSupportedLanguages.h"
#include "LumarinLibrary/include/NLM.h"
#include "ReportGenerationLayer/document/GrOnlineHelp.h"
#include "VariablesCoreLayer/sets/GvAppliedVariableSet.h"
#include "VariablesCoreLayer/sets/GvVariableSet.h"
#include "VeltracePDFCoreLayer/manager/GvwCoreLayer.h"
#include "colour/GCColorManipulation.h"
#include "colour/GCConverterFactory.h"
#include "font-services/GSkyFontsManager.h"

namespace {

constexpr std::int32_t kGroups[] = {GDCColorManagement::kImages, GDCColorManagement::kOtherObjects};

void CheckFile(const GPathName& path) {
  const GExceptionLocation location(path);
  if (path.IsRelative() || !GFileSystem::FileExistsNoThrow(path)) throw GDCException(NLM_E_NO_FILE);
}

GBuffer ToSystemBytes(const GString& text) {
  GBuffer bytes;
  text.ConvertTo(bytes, GPlatformEncoding::GetSystemEncoding());
  return bytes;
}

void PassFontServiceToken(const GString& token) {
  if (GSkyFontsManager* manager = GSkyFontsManager::Instance()) manager->SetToken(token);
}

}  // namespace

GPrConfig::GPrConfig() {
  const GMachineIdentity& machine = GetMachineIdentity();
  settings_.machineIdentity = {machine.userName, machine.computerName, machine.networkAddress};
}

bool GPrConfig::IsCurrent() const {
  const GPrConfigurationManager* const manager = GPrConfigurationManager::Instance();
  return manager && manager->GetCurrentConfiguration() == this;
}

void GPrConfig::CheckNotInUse() const {
  if (inUse_) throw GDCException(NLM_E_CONFIGURATION_LOCKED);
}

GPrSettings& GPrConfig::Edit() {
  CheckNotInUse();
  return settings_;
}

void GPrConfig::Deactivate() {
  for (const std::int32_t group : kGroups) GPrApplyColorManagementGroup(nullptr, group);
  GPrGetFontFiles(kCustomFonts).Clear();
  PassFontServiceToken(GString());
}

void GPrConfig::Activate() {
  const GPrSettings& settings = Edit();
  ApplyVpdfNetSettings();
  for (const GPathName& folder : settings.customFontFolders) GPrGetFontFiles(kCustomFonts).AddFolder(folder);
  PassFontServiceToken(settings.fontServiceToken);
  SetCurrentLanguage(settings.language);
  GUnits::SetPreferred(settings.measurementUnit);
  ApplyMaxNumReportItems();
  ApplyVariableSet();
  GrSetHelpLinkTemplate(settings.helpLinkAddress);
  GPrSetDefaultReportTemplate(settings.reportTemplatePath);
  GCColorManipulation::Instance()->SetTopBlackPointCompensation(settings.colorManagementFlag);

  std::exception_ptr failure;
  const auto apply = [&](const auto& step) {
    try {
      step();
    } catch (const GException&) {
      if (!failure) failure = std::current_exception();
    }
  };
  apply([&] { ApplyPersonalInfo(); });
  apply([&] { ApplyMachineIdentity(); });
  ApplyColorEngine();
  for (const std::int32_t group : kGroups) {
    apply([&] { GPrApplyColorManagementGroup(GetColorManagement(group), group); });
  }
  if (failure) std::rethrow_exception(failure);
}

void GPrConfig::SetMeasurementUnit(std::int32_t unit) {
  Edit().measurementUnit = unit;
  if (IsCurrent()) GUnits::SetPreferred(unit);
}

void GPrConfig::SetLanguage(const GString& language) {
  GPrSettings& settings = Edit();
  GPrCheckLanguage(language);
  settings.language = language;
  if (IsCurrent()) SetCurrentLanguage(language);
}

// Fonts.

void GPrConfig::AddCustomFontFolder(const GPathName& folder) {
  GPrSettings& settings = Edit();
  const GExceptionLocation location(folder);
  if (folder.IsRelative() || !GFileSystem::FolderExistsNoThrow(folder)) throw GDCException(NLM_E_NO_FOLDER);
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

void GPrConfig::SetFontServiceToken(const GString& token) {
  Edit().fontServiceToken = token;
  if (IsCurrent()) PassFontServiceToken(token);
}

// The history of documents.

void GPrConfig::SetPersonalInfoText(GPrPersonalText index, const GString& text) {
  Edit().personalInfo[index] = text;
  if (IsCurrent()) ApplyPersonalInfo();
}

void GPrConfig::SetMachineIdentityText(GPrMachineText index, const GString& text) {
  Edit().machineIdentity[index] = text;
  if (IsCurrent()) ApplyMachineIdentity();
}

void GPrConfig::ApplyPersonalInfo() {
  const GPrPersonalInfo& info = settings_.personalInfo;
  GvwCoreLayer::Instance()->SetOperatorInfo({.userName = info[kOperatorUserName],
                                             .department = info[kOperatorDepartment],
                                             .street = info[kOperatorStreet],
                                             .city = info[kOperatorCity],
                                             .state = info[kOperatorState],
                                             .country = info[kOperatorCountry],
                                             .phone = info[kOperatorPhone],
                                             .fax = info[kOperatorFax],
                                             .email = info[kOperatorEmail],
                                             .message = info[kOperatorMessage],
                                             .postalCode = info[kOperatorPostalCode]});
  PersonalInfoChanged();
}

void GPrConfig::ApplyMachineIdentity() {
  const GPrMachineIdentity& machine = settings_.machineIdentity;
  GvwCoreLayer::Instance()->SetSystemInfo(
      {machine[kSystemLogonName], machine[kSystemNetworkName], machine[kSystemMacAddress]});
  MachineIdentityChanged();
}

void GPrConfig::SetVeltraceWFDefaults() { Edit().veltraceWFParams = {}; }

void GPrConfig::StopVeltraceWF() {
  SetVeltraceWFDefaults();
  settings_.veltraceWFParams.kind = GPrVeltraceWFParams::kStop;
}

// The service that knows the state of documents.

void GPrConfig::ApplyVpdfNetSettings() const {
  if (!IsCurrent()) return;
  GDCVpdfNetSettings& service = GDCVpdfNetSettings::Instance();
  service.SetConnection(settings_.vpdfNet);
  service.SetIdentity1(settings_.vpdfNetIdentity1);
  service.SetIdentity2(settings_.vpdfNetIdentity2);
}

void GPrConfig::SetVpdfNetHost(const GString& host) {
  Edit().vpdfNet.host = ToSystemBytes(host);
  ApplyVpdfNetSettings();
}

void GPrConfig::SetVpdfNetUser(const GString& user) {
  Edit().vpdfNet.user = ToSystemBytes(user);
  ApplyVpdfNetSettings();
}

void GPrConfig::SetVpdfNetPassword(const GString& password) {
  Edit().vpdfNet.password = ToSystemBytes(password);
  ApplyVpdfNetSettings();
}

void GPrConfig::SetVpdfNetPort(std::int32_t port) {
  Edit().vpdfNet.port = port > 0 ? port : GDCVpdfNetConnection::kDefaultPort;
  ApplyVpdfNetSettings();
}

void GPrConfig::SetVpdfNetTimeout(std::int32_t seconds) {
  Edit().vpdfNet.timeout = seconds > 0 ? seconds : GDCVpdfNetConnection::kDefaultTimeout;
  ApplyVpdfNetSettings();
}

void GPrConfig::SetVpdfNetIdentity1(const GString& text) {
  Edit().vpdfNetIdentity1 = text;
  ApplyVpdfNetSettings();
}

void GPrConfig::SetVpdfNetIdentity2(const GString& text) {
  Edit().vpdfNetIdentity2 = text;
  ApplyVpdfNetSettings();
}

// Colours.

const GDCColorManagement* GPrConfig::GetColorManagement(std::int32_t group) const {
  if (group != GDCColorManagement::kImages && group != GDCColorManagement::kOtherObjects) return nullptr;
  const std::optional<GDCColorManagement>& settings = settings_.colorManagement[group];
  return settings ? &*settings : nullptr;
}

void GPrConfig::SetColorManagement(std::int32_t which, const GDCColorManagement& settings) {
  auto& groups = Edit().colorManagement;
  changes_.colorManagementChanged = true;
  for (const std::int32_t group : kGroups) {
    if (which != group && which != GDCColorManagement::kBothGroups) continue;
    groups[group] = settings;
    if (IsCurrent()) GPrApplyColorManagementGroup(&settings, group);
  }
}

void GPrConfig::SetColorEngine(std::int32_t engine) {
  Edit().colorEngine = engine;
  if (IsCurrent()) ApplyColorEngine();
}

// Without any engine no profile would count.
void GPrConfig::ApplyColorEngine() const {
  const std::int32_t engine = settings_.colorEngine;
  GCColorManipulation::Instance()->SetTopEngine(engine == -1 ? GCConverterFactory::kPlatform : engine);
}

void GPrConfig::SetColorManagementFlag(bool on) {
  Edit().colorManagementFlag = on;
  if (IsCurrent()) GCColorManipulation::Instance()->SetTopBlackPointCompensation(on);
}

// Reports.

void GPrConfig::SetHelpLinkAddress(const GString& address) {
  Edit().helpLinkAddress = address;
  if (IsCurrent()) GrSetHelpLinkTemplate(address);
}

void GPrConfig::SetReportTemplatePath(const GPathName& path) {
  GPrSettings& settings = Edit();
  CheckFile(path);
  settings.reportTemplatePath = path;
  if (IsCurrent()) GPrSetDefaultReportTemplate(path);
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

// Profiles, action lists and variables.

void GPrConfig::AddMutatorFile(const GPathName& path) {
  CheckNotInUse();
  const UseScope use(*this);
  CheckFile(path);
  const GExceptionLocation location(path);
  if (mutators_.SetProfileFromFile(path)) {
    changes_.profileChanged = true;
  } else if (mutators_.AddActionListFromFile(path)) {
    changes_.actionListsChanged = true;
  } else {
    GPrRequireCopy(path);
    throw GDCException(NLM_E_ARGUMENT, GLngMessage(GLCException::kFirstMessage + NLM_E_MUTATOR_FILE));
  }
}

void GPrConfig::RemoveMutators(std::int32_t kind) {
  CheckNotInUse();
  if (kind != kActionLists && kind != kProfile) throw GDCException(NLM_E_ENUM_VALUE);
  kind == kProfile ? mutators_.RemoveProfile() : mutators_.RemoveAllActionLists();
  (kind == kProfile ? changes_.profileChanged : changes_.actionListsChanged) = true;
}

void GPrConfig::SetVariableSetPath(const GPathName& path) {
  GPrSettings& settings = Edit();
  CheckFile(path);
  const GExceptionLocation location(path);
  if (GvVariableSet set; !GPrReadVariableSet(path, set)) throw GDCException(NLM_E_VARIABLE_SET);
  settings.variableSetPath = path;
  changes_.variableSetChanged = true;
  if (IsCurrent()) ApplyVariableSet();
}

void GPrConfig::ClearVariableSet() {
  Edit().variableSetPath.Clear();
  changes_.variableSetChanged = true;
  if (IsCurrent()) ApplyVariableSet();
}

void GPrConfig::ApplyVariableSet() const { GvAppliedVariableSet::GetInstance()->SetPath(settings_.variableSetPath); }
