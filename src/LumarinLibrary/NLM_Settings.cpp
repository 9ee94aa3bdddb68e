/*
 * Implements the C calls that create configurations, change their settings and set fonts and
 * preferences for the whole library. An entry point runs its work in a lambda under NLM_Call, so
 * that what the helpers throw reaches the caller as a result code. Handles are turned into
 * GPrConfig objects, block arguments into library strings and paths, and a switch over the key
 * then picks the setter. Configurations belong to one shared manager, while system font folders
 * and system preferences lie outside them and count for all.
 */
#include <algorithm>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "FontLayer/files/GFFileManager.h"
#include "LibraryCommon/GLCException.h"
#include "LibraryCommon/GPrFontFiles.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLConfig.h"
#include "LumarinLibrary/NLM_Frame.h"

namespace {

GPrConfigurationManager& Configurations() { return *GPrConfigurationManager::Instance(); }

// The block is checked before its fields are read. The encoding field decides how the bytes become
// a GString.
GString ReadString(const NLM_String* block) {
  GLCCheckBlock(block);
  return GLCStringFromCharPtr(block->text, block->encoding);
}

// The downcast is not checked at run time: whatever the manager hands out must really be a
// GVLConfig.
void WriteHandle(GPrConfig& config, NLM_ConfigHandle* field) {
  GVLSetObjectHandle(static_cast<GVLConfig&>(config), field);
}

void SetString(GPrConfig& config, std::int32_t key, const GString& text) {
  // From NLM_SETTING_USER_NAME on.
  constexpr GPrPersonalText kPersonalTexts[] = {
      kOperatorUserName,   kOperatorDepartment, kOperatorStreet, kOperatorCity,  kOperatorState,  kOperatorCountry,
      kOperatorPostalCode, kOperatorPhone,      kOperatorFax,    kOperatorEmail, kOperatorMessage};
  // The subtraction turns a key into a table index, so the table must keep the order of the enum
  // without gaps. NLM_SETTING_CITY is 3010, and 3010 - 3007 = 3 gives kOperatorCity. Without the
  // range test other keys would read outside the table.
  if (key >= NLM_SETTING_USER_NAME && key <= NLM_SETTING_MESSAGE) {
    return config.SetPersonalInfoText(kPersonalTexts[key - NLM_SETTING_USER_NAME], text);
  }
  switch (key) {
    case NLM_SETTING_LANGUAGE:
      return config.SetLanguage(text);
    case NLM_SETTING_FONT_SERVICE_TOKEN:
      return config.SetFontServiceToken(text);
    case NLM_SETTING_LOGON_NAME:
      return config.SetMachineIdentityText(kSystemLogonName, text);
    case NLM_SETTING_COMPUTER_NAME:
      return config.SetMachineIdentityText(kSystemNetworkName, text);
    case NLM_SETTING_NETWORK_ADDRESS:
      return config.SetMachineIdentityText(kSystemMacAddress, text);
    // The workflow parameters have no setter here: GetVeltraceWFParams gives a reference, and
    // writing through it changes the configuration itself.
    case NLM_SETTING_WORKFLOW_TEXT:
      config.GetVeltraceWFParams().text = text;
      return;
    case NLM_SETTING_STATUS_HOST:
      return config.SetVpdfNetHost(text);
    case NLM_SETTING_STATUS_USER:
      return config.SetVpdfNetUser(text);
    case NLM_SETTING_STATUS_PASSWORD:
      return config.SetVpdfNetPassword(text);
    case NLM_SETTING_STATUS_IDENTITY_1:
      return config.SetVpdfNetIdentity1(text);
    case NLM_SETTING_STATUS_IDENTITY_2:
      return config.SetVpdfNetIdentity2(text);
    case NLM_SETTING_HELP_LINK:
      return config.SetHelpLinkAddress(text);
    // Keys that belong to the integer, flag or path functions end here too.
    default:
      GLCThrow(NLM_E_ENUM_VALUE);
  }
}

// 2018 for a file without any preferences that can be read: those that there are must not go for it.
void ReadPreferences(const GPathName& path, GPrefModule& preferences) {
  const GExceptionLocation location(path);
  // These throws stand outside the try block, so they are not wrapped a second time. A relative
  // path is refused without asking the file system.
  if (path.IsRelative() || !GFileSystem::FileExistsNoThrow(path)) GLCThrow(NLM_E_NO_FILE);
  try {
    GFileInStream file(path);
    if (preferences.ReadFrom(file, nullptr)) return;
  } catch (const GException& exception) {
    // Whatever goes wrong while reading gets the one code that callers expect, with the first
    // exception kept as its cause.
    throw GLCException(NLM_E_NO_FILE, exception);
  }
  // Reached when ReadFrom returns false without throwing. One section that was read is enough to
  // accept the file; with none it is refused.
  GTable<GBuffer> sections;
  preferences.GetSectionNames(sections);
  if (sections.IsEmpty()) GLCThrow(NLM_E_NO_FILE);
}

// The codes by which the host knows the kinds of GPrVeltraceWFParams.
constexpr std::int32_t kWorkflows[] = {NLM_WORKFLOW_START, NLM_WORKFLOW_KEEP, NLM_WORKFLOW_STOP};

// Stores the position in kWorkflows, not the host's code: NLM_WORKFLOW_STOP becomes 2. The codes
// have a gap at 4000032, so a search is needed where a subtraction would give 3.
// NLM_GetVeltraceWFParams turns the index back, so the order of the table must match the meaning
// of `kind`.
void SetWorkflow(GPrVeltraceWFParams& params, std::int32_t value) {
  const auto found = std::find(std::begin(kWorkflows), std::end(kWorkflows), value);
  if (found == std::end(kWorkflows)) GLCThrow(NLM_E_ENUM_VALUE);
  params.kind = static_cast<std::int32_t>(found - kWorkflows);
}

}  // namespace

// Configurations.

std::int32_t NLM_CreateConfiguration(NLM_ConfigHandle* configuration) {
  return NLM_Call([=] {
    // Checked first, or a bad field would leave behind a new configuration that no handle stands
    // for.
    GLCCheckHandleField(configuration);
    WriteHandle(Configurations().NewConfiguration(), configuration);
  });
}

std::int32_t NLM_CloneConfiguration(const NLM_ConfigHandle* source, NLM_ConfigHandle* copy) {
  return NLM_Call([=] {
    const GPrConfig& configuration = GVLGetConfig(source);
    GLCCheckHandleField(copy);
    WriteHandle(Configurations().CloneConfiguration(configuration), copy);
  });
}

std::int32_t NLM_SetAsCurrentConfiguration(const NLM_ConfigHandle* configuration) {
  return NLM_Call([=] { Configurations().SetCurrentConfiguration(GVLGetConfig(configuration)); });
}

std::int32_t NLM_CloseConfiguration(NLM_ConfigHandle* configuration) {
  return NLM_Call([=] {
    // Closing comes before the release because the configuration is found through the handle. If
    // closing throws, the caller's handle is left as it was.
    Configurations().CloseConfiguration(GVLGetConfig(configuration));
    GVLReleaseObjectHandle(configuration);
  });
}

// Settings by key.

std::int32_t NLM_SetStringToSetting(const NLM_ConfigHandle* configuration, std::int32_t key, const NLM_String* value) {
  return NLM_Call([=] {
    // Converted in full before the configuration is looked up, so a bad text changes nothing.
    const GString text = ReadString(value);
    SetString(GVLGetConfig(configuration), key, text);
  });
}

std::int32_t NLM_SetLongToSetting(const NLM_ConfigHandle* configuration, std::int32_t key, std::int32_t value) {
  // One branch has a plain `return;`, so the lambda returns void, and a setter called in a
  // `return` here must return void as well.
  return NLM_Call([=] {
    GPrConfig& config = GVLGetConfig(configuration);
    switch (key) {
      case NLM_SETTING_UNIT:
        return config.SetMeasurementUnit(GLCUnitFromInterface(value));
      case NLM_SETTING_WORKFLOW:
        return SetWorkflow(config.GetVeltraceWFParams(), value);
      case NLM_SETTING_WORKFLOW_SWITCH:
        // Tested before the assignment, so a refused value leaves the switch as it was.
        if (value != NLM_WORKFLOW_OFF && value != NLM_WORKFLOW_ON) GLCThrow(NLM_E_ENUM_VALUE);
        config.GetVeltraceWFParams().isOn = value == NLM_WORKFLOW_ON;
        return;
      case NLM_SETTING_STATUS_PORT:
        return config.SetVpdfNetPort(value);
      case NLM_SETTING_STATUS_TIMEOUT:
        return config.SetVpdfNetTimeout(value);
      case NLM_SETTING_REMOVE_MUTATORS:
        // The value names what to remove. NLM_KIND_MUTATOR, which means both kinds, is refused:
        // clearing both takes two calls.
        if (value != NLM_KIND_PROFILE && value != NLM_KIND_ACTION_LIST) GLCThrow(NLM_E_ENUM_VALUE);
        return config.RemoveMutators(value == NLM_KIND_PROFILE ? GPrConfig::kProfile : GPrConfig::kActionLists);
      case NLM_SETTING_REMOVE_VARIABLE_SET:
        if (value != 0) GLCThrow(NLM_E_ARGUMENT);
        return config.ClearVariableSet();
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
    // Only 1 turns the flag on. Other numbers, 2 or -1 for example, turn it off without an error.
    config.GetVeltraceWFParams().flag = value == 1;
  });
}

std::int32_t NLM_SetFilePathToSetting(const NLM_ConfigHandle* configuration, std::int32_t key,
                                      const NLM_FilePath* value) {
  return NLM_Call([=] {
    const GPathName path = GLCFilePath::Read(value);
    // Looked up for every key, so even the system font folders, which do not use it, need a valid
    // handle.
    GPrConfig& config = GVLGetConfig(configuration);
    switch (key) {
      case NLM_SETTING_ADD_FONT_FOLDER:
        return config.AddCustomFontFolder(path);
      case NLM_SETTING_REMOVE_FONT_FOLDER:
        return config.RemoveCustomFontFolder(path);
      case NLM_SETTING_ADD_SYSTEM_FONT_FOLDER:
        if (path.IsRelative()) GLCThrow(NLM_E_NO_FOLDER);  // one that is absolute may come later
        return GPrGetFontFiles(kSystemFonts).AddFolder(path);
      case NLM_SETTING_REMOVE_SYSTEM_FONT_FOLDER:
        return GPrGetFontFiles(kSystemFonts).RemoveFolder(path);
      case NLM_SETTING_REPORT_TEMPLATE:
        return config.SetReportTemplatePath(path);
      case NLM_SETTING_ADD_MUTATOR:
        return config.AddMutatorFile(path);
      case NLM_SETTING_VARIABLE_SET:
        return config.SetVariableSetPath(path);
      default:
        GLCThrow(NLM_E_ENUM_VALUE);
    }
  });
}

// Fonts.

std::int32_t NLM_FontAddDefaultSystemFontFolders() {
  return NLM_Call([] { GVLGetInterface()->AddDefaultSystemFontFolders(); });
}

std::int32_t NLM_FontRemoveDefaultSystemFolders() {
  return NLM_Call([] { GVLGetInterface()->RemoveDefaultSystemFontFolders(); });
}

std::int32_t NLM_FontRemoveAllCustomFolders(const NLM_ConfigHandle* configuration) {
  return NLM_Call([=] { GVLGetConfig(configuration).RemoveAllCustomFontFolders(); });
}

// The history of documents.

std::int32_t NLM_StopVeltraceWF(const NLM_ConfigHandle* configuration) {
  return NLM_Call([=] { GVLGetConfig(configuration).StopVeltraceWF(); });
}

std::int32_t NLM_SetVeltraceWFDefaultParams(const NLM_ConfigHandle* configuration) {
  return NLM_Call([=] { GVLGetConfig(configuration).SetVeltraceWFDefaults(); });
}

std::int32_t NLM_GetVeltraceWFParams(const NLM_ConfigHandle* configuration, NLM_WorkflowBlock* block) {
  return NLM_Call([=] {
    const GPrVeltraceWFParams& params = GVLGetConfig(configuration).GetVeltraceWFParams();
    GLCCheckBlock(block);
    // Relies on `kind` being an index from 0 to 2, as SetWorkflow stores it; there is no range
    // check here.
    block->workflow = kWorkflows[params.kind];
    block->flag = params.flag;
    block->isOn = params.isOn ? NLM_WORKFLOW_ON : NLM_WORKFLOW_OFF;
    // Comes last, so the other three fields are already filled in when the text fails to fit.
    GLCStringToBlock(params.text, block->encoding, block->text);
  });
}

// Preferences.

std::int32_t NLM_SetSystemPreference(const NLM_PreferenceBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    // Section and key are taken as raw bytes, without an encoding; only the value is decoded. The
    // buffers are named locals because the views passed below point into them.
    const GBuffer section = GLCBufferFromBlock(block->section), key = GLCBufferFromBlock(block->key);
    GPrefRegistry::SetValue(kPrefSystemModule, section.View(), key.View(), ReadString(block->value));
  });
}

std::int32_t NLM_SetSystemPreferencesFilePath(const NLM_PreferenceFileBlock* block) {
  return NLM_Call([=] {
    GLCCheckBlock(block);
    const GPathName path = GLCFilePath::Read(block->path);
    // The file is read into a fresh module, which is registered only once that has succeeded; a
    // throw before then leaves the old preferences in force. Registering hands over ownership and
    // uses the name that NLM_SetSystemPreference writes to, so single values set earlier are
    // replaced too: load the file first, then set those.
    auto preferences = std::make_unique<GPrefMemoryModule>();
    ReadPreferences(path, *preferences);
    GPrefRegistry::Register(kPrefSystemModule, std::move(preferences));
  });
}
