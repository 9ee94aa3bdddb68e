#include <algorithm>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "FontLayer/files/GFFileManager.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrFontFiles.h"
#include "LumarinLibrary/GVLConfigHandle.h"
#include "LumarinLibrary/GVLFlattener.h"
#include "LumarinLibrary/NLM_Frame.h"

namespace {

GPrConfigurationManager& Manager() { return *GPrConfigurationManager::Instance(); }

GString ReadString(const NLM_String* block) {
  GLCCheckBlock(block);
  return GLCStringFromCharPtr(block->text, block->encoding);
}

struct TextSetting {
  std::int32_t key;
  GPrConfigText text;
};
constexpr TextSetting kTextSettings[] = {
    {NLM_SETTING_FONT_SERVICE_TOKEN, kFontServiceToken},
    {NLM_SETTING_LOGON_NAME, kSystemLogonName},
    {NLM_SETTING_COMPUTER_NAME, kSystemNetworkName},
    {NLM_SETTING_NETWORK_ADDRESS, kSystemMacAddress},
    {NLM_SETTING_USER_NAME, kOperatorUserName},
    {NLM_SETTING_DEPARTMENT, kOperatorDepartment},
    {NLM_SETTING_STREET, kOperatorStreet},
    {NLM_SETTING_CITY, kOperatorCity},
    {NLM_SETTING_STATE, kOperatorState},
    {NLM_SETTING_COUNTRY, kOperatorCountry},
    {NLM_SETTING_POSTAL_CODE, kOperatorPostalCode},
    {NLM_SETTING_PHONE, kOperatorPhone},
    {NLM_SETTING_FAX, kOperatorFax},
    {NLM_SETTING_EMAIL, kOperatorEmail},
    {NLM_SETTING_MESSAGE, kOperatorMessage},
    {NLM_SETTING_STATUS_HOST, kVpdfNetHost},
    {NLM_SETTING_STATUS_USER, kVpdfNetUser},
    {NLM_SETTING_STATUS_PASSWORD, kVpdfNetPassword},
    {NLM_SETTING_STATUS_IDENTITY_1, kVpdfNetIdentity1},
    {NLM_SETTING_STATUS_IDENTITY_2, kVpdfNetIdentity2},
    {NLM_SETTING_HELP_LINK, kHelpLinkAddress},
};

// The flattening library, when there is one, writes the names into documents. One that takes no names is fine.
void TellFlattener(const GPrConfig& config) {
  if (!GVLFlattener::IsLoaded() || Manager().GetCurrentConfiguration() != &config) return;
  const auto& texts = config.GetSettings().texts;
  std::array<GString, 3> machine;
  std::array<GString, 11> person;
  std::copy_n(texts.begin() + kSystemLogonName, machine.size(), machine.begin());
  std::copy_n(texts.begin() + kOperatorUserName, person.size(), person.begin());
  for (const std::int32_t result : {GVLFlattener::SetPersonalInfo(person), GVLFlattener::SetSystemInfo(machine)}) {
    if (result != 0 && result != NLM_E_NO_FLATTENING_LIBRARY) GLCThrow(result);
  }
}

// 2018 for a file without any preferences that can be read: those that there are must not go for it.
void ReadPreferences(const GPathName& path, GPrefModule& preferences) {
  const GExceptionLocation location(path);
  if (path.IsRelative() || !GFileSystem::FileExistsNoThrow(path)) GLCThrow(NLM_E_NO_FILE);
  try {
    GFileInStream file(path);
    if (preferences.ReadFrom(file, nullptr)) return;
  } catch (const GException& exception) {
    throw GLCException(NLM_E_NO_FILE, exception);
  }
  GTable<GBuffer> sections;
  preferences.GetSectionNames(sections);
  if (sections.IsEmpty()) GLCThrow(NLM_E_NO_FILE);
}

// The codes by which the host knows the kinds of GPrVeltraceWFParams.
constexpr std::int32_t kWorkflows[] = {NLM_WORKFLOW_START, NLM_WORKFLOW_KEEP, NLM_WORKFLOW_STOP};

void SetWorkflow(GPrVeltraceWFParams& params, std::int32_t value) {
  const auto found = std::find(std::begin(kWorkflows), std::end(kWorkflows), value);
  if (found == std::end(kWorkflows)) GLCThrow(NLM_E_ENUM_VALUE);
  params.kind = static_cast<std::int32_t>(found - kWorkflows);
}

}  // namespace

// Configurations.

std::int32_t NLM_CreateConfiguration(NLM_ConfigHandle* configuration) {
  return NLM_Call([=] {
    GLCCheckHandleField(configuration);
    GVLSetObjectHandle(Manager().NewConfiguration(), configuration);
  });
}

std::int32_t NLM_CloneConfiguration(const NLM_ConfigHandle* source, NLM_ConfigHandle* copy) {
  return NLM_Call([=] {
    const GPrConfig& configuration = GVLGetConfig(source);
    GLCCheckHandleField(copy);
    GVLSetObjectHandle(Manager().CloneConfiguration(configuration), copy);
  });
}

std::int32_t NLM_SetAsCurrentConfiguration(const NLM_ConfigHandle* configuration) {
  return NLM_Call([=] {
    GPrConfig& config = GVLGetConfig(configuration);
    if (Manager().GetCurrentConfiguration() == &config) return;
    Manager().SetCurrentConfiguration(config);
    TellFlattener(config);
  });
}

std::int32_t NLM_CloseConfiguration(NLM_ConfigHandle* configuration) {
  return NLM_Call([=] {
    Manager().CloseConfiguration(GVLGetConfig(configuration));
    GVLReleaseObjectHandle(configuration);
  });
}

// Settings by key.

std::int32_t NLM_SetStringToSetting(const NLM_ConfigHandle* configuration, std::int32_t key, const NLM_String* value) {
  return NLM_Call([=] {
    const GString text = ReadString(value);
    GPrConfig& config = GVLGetConfig(configuration);
    if (key == NLM_SETTING_LANGUAGE) return config.SetLanguage(text);
    if (key == NLM_SETTING_WORKFLOW_TEXT) {
      config.GetVeltraceWFParams().text = text;
      return;
    }
    const auto setting = std::find_if(std::begin(kTextSettings), std::end(kTextSettings),
                                      [&](const TextSetting& known) { return known.key == key; });
    if (setting == std::end(kTextSettings)) GLCThrow(NLM_E_ENUM_VALUE);
    config.Edit().texts[setting->text] = text;
    if (setting->text <= kOperatorPostalCode) TellFlattener(config);
  });
}

std::int32_t NLM_SetLongToSetting(const NLM_ConfigHandle* configuration, std::int32_t key, std::int32_t value) {
  return NLM_Call([=] {
    GPrConfig& config = GVLGetConfig(configuration);
    switch (key) {
      case NLM_SETTING_UNIT:
        if (value < NLM_UNIT_POINT || value > NLM_UNIT_MILLIMETRE) GLCThrow(NLM_E_ARGUMENT);
        return config.SetMeasurementUnit(value - NLM_UNIT_POINT);
      case NLM_SETTING_WORKFLOW:
        return SetWorkflow(config.GetVeltraceWFParams(), value);
      case NLM_SETTING_WORKFLOW_SWITCH:
        if (value != NLM_WORKFLOW_OFF && value != NLM_WORKFLOW_ON) GLCThrow(NLM_E_ENUM_VALUE);
        config.GetVeltraceWFParams().isOn = value == NLM_WORKFLOW_ON;
        return;
      case NLM_SETTING_STATUS_PORT:
        config.Edit().vpdfNetPort = value > 0 ? value : GPrSettings().vpdfNetPort;
        return;
      case NLM_SETTING_STATUS_TIMEOUT:
        config.Edit().vpdfNetTimeout = value > 0 ? value : GPrSettings().vpdfNetTimeout;
        return;
      case NLM_SETTING_REPORT_ITEMS:
        return config.SetMaxNumReportItems(value);
      default:
        GLCThrow(NLM_E_ENUM_VALUE);
    }
  });
}

std::int32_t NLM_SetBoolToSetting(const NLM_ConfigHandle* configuration, std::int32_t key, std::int32_t value) {
  return NLM_Call([=] {
    GPrConfig& config = GVLGetConfig(configuration);
    if (key != NLM_SETTING_WORKFLOW_FLAG) GLCThrow(NLM_E_ENUM_VALUE);
    config.GetVeltraceWFParams().flag = value == 1;
  });
}

std::int32_t NLM_SetFilePathToSetting(const NLM_ConfigHandle* configuration, std::int32_t key,
                                      const NLM_FilePath* value) {
  return NLM_Call([=] {
    const GPathName path = GLCFilePath::Read(value);
    GPrConfig& config = GVLGetConfig(configuration);
    switch (key) {
      case NLM_SETTING_ADD_FONT_FOLDER:
        return config.AddCustomFontFolder(path);
      case NLM_SETTING_REMOVE_FONT_FOLDER:
        return config.RemoveCustomFontFolder(path);
      case NLM_SETTING_ADD_SYSTEM_FONT_FOLDER:
        return GPrGetFontFiles(kSystemFonts).AddFolder(path);
      case NLM_SETTING_REMOVE_SYSTEM_FONT_FOLDER:
        return GPrGetFontFiles(kSystemFonts).RemoveFolder(path);
      case NLM_SETTING_REPORT_TEMPLATE:
        return config.SetReportTemplatePath(path);
      default:
        GLCThrow(NLM_E_ENUM_VALUE);
    }
  });
}

// Fonts.

std::int32_t NLM_FontAddDefaultSystemFontFolders() {
  return NLM_Call([] { GPrGetFontFiles(kSystemFonts).AddSource(std::make_unique<GFSystemFontIteratorDS>()); });
}

std::int32_t NLM_FontRemoveDefaultSystemFolders() {
  return NLM_Call([] { GPrGetFontFiles(kSystemFonts).Clear(); });
}

std::int32_t NLM_FontRemoveAllCustomFolders(const NLM_ConfigHandle* configuration) {
  return NLM_Call([=] { GVLGetConfig(configuration).RemoveAllCustomFontFolders(); });
}

// The history of documents.

std::int32_t NLM_StopVeltraceWF(const NLM_ConfigHandle* configuration) {
  return NLM_Call([=] {
    GPrVeltraceWFParams& params = GVLGetConfig(configuration).Edit().veltraceWFParams;
    params = {};
    params.kind = GPrVeltraceWFParams::kStop;
  });
}

std::int32_t NLM_SetVeltraceWFDefaultParams(const NLM_ConfigHandle* configuration) {
  return NLM_Call([=] { GVLGetConfig(configuration).Edit().veltraceWFParams = {}; });
}

std::int32_t NLM_GetVeltraceWFParams(const NLM_ConfigHandle* configuration, NLM_WorkflowBlock* block) {
  return NLM_Call([=] {
    const GPrVeltraceWFParams& params = GVLGetConfig(configuration).GetVeltraceWFParams();
    GLCCheckBlock(block);
    block->workflow = kWorkflows[params.kind];
    block->flag = params.flag;
    block->isOn = params.isOn ? NLM_WORKFLOW_ON : NLM_WORKFLOW_OFF;
    GLCStringToBlock(params.text, block->encoding, block->text);
  });
}

// Preferences.

std::int32_t NLM_SetSystemPreference(const NLM_PreferenceBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GBuffer section = GLCBufferFromBlock(block->section), key = GLCBufferFromBlock(block->key);
    GPrefRegistry::SetValue(kPrefSystemModule, section.View(), key.View(), ReadString(block->value));
  });
}

std::int32_t NLM_SetSystemPreferencesFilePath(const NLM_PreferenceFileBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GPathName path = GLCFilePath::Read(block->path);
    auto preferences = std::make_unique<GPrefMemoryModule>();
    ReadPreferences(path, *preferences);
    GPrefRegistry::Register(kPrefSystemModule, std::move(preferences));
  });
}
