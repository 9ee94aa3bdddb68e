#pragma once

#include <array>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/text/GLngMessage.h"
#include "LibraryCommon/GDCColorManagement.h"
#include "LibraryCommon/GDCVpdfNetSettings.h"
#include "LibraryCommon/mutators/GPrMutators.h"

class GvVariableSet;

// Who works where: these texts go into a document's history.
enum GPrPersonalText : std::int32_t {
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
};
enum GPrMachineText : std::int32_t { kSystemLogonName, kSystemNetworkName, kSystemMacAddress };
using GPrPersonalInfo = std::array<GString, kOperatorPostalCode + 1>;
using GPrMachineIdentity = std::array<GString, kSystemMacAddress + 1>;

// What becomes of a document's history when it is processed.
struct GPrVeltraceWFParams {
  enum Kind : std::int32_t { kStart, kKeep, kStop };
  std::int32_t kind = kKeep;
  bool flag = false;
  GString text;
  bool isOn = false;
};

// The values of a configuration: all that a copy takes over.
struct GPrSettings {
  std::int32_t measurementUnit = 0;  // as in GUnits
  GString language = GString("enUS");
  GTable<GPathName> customFontFolders;
  GString fontServiceToken;

  GPrPersonalInfo personalInfo;
  GPrMachineIdentity machineIdentity;
  GPrVeltraceWFParams veltraceWFParams;
  GDCVpdfNetConnection vpdfNet;
  GString vpdfNetIdentity1, vpdfNetIdentity2;

  std::array<std::optional<GDCColorManagement>, 2> colorManagement;  // by group
  std::int32_t colorEngine = -1;                                     // none chosen
  bool colorManagementFlag = false;                                  // black-point compensation

  GString helpLinkAddress;              // empty for the usual one
  GPathName reportTemplatePath;         // empty for the usual one
  std::int32_t maxNumReportItems = -1;  // negative: no limit
  GPathName variableSetPath;
};

// The settings with which documents are processed; the configuration manager owns it. Those of the current
// configuration are in force: its setters also change what the library does from then on. While a run uses a
// configuration nothing in it changes: the setters throw 2216.
class GPrConfig {
 public:
  // What a check of the configuration has to look at again. All of it, in a new one and in a copy.
  struct Changes {
    bool actionListsChanged = true;
    bool profileChanged = true;
    bool variableSetChanged = true;
    bool callbacksChanged = true;
    bool colorManagementChanged = true;
  };
  // What keeps it from running.
  struct Problems {
    std::vector<std::int32_t> codes;  // result codes, each once, in a fixed order
    GDict<GString, GLngMessage> missingVariables;
    // Why one of the codes is there: a profile of a known version has unknown parts, or not its one General item.
    bool profileNotUnderstood;
    GPathName mutator;    // the file of the profile or action list that the first code is about; else empty
    GString syntaxError;  // what NLM_E_SYNTAX is about, where that is known
  };
  enum MutatorKind : std::int32_t { kActionLists = 1, kProfile = 2 };

  GPrConfig& operator=(const GPrConfig&) = delete;
  virtual ~GPrConfig() = default;
  // The copy is not in use.
  virtual std::unique_ptr<GPrConfig> Clone() const = 0;

  const GPrSettings& GetSettings() const { return settings_; }
  Changes& GetChanges() { return changes_; }
  // While one lives the configuration is in use: the host's functions may run then, and can't change or close it.
  class UseScope {
   public:
    explicit UseScope(GPrConfig& configuration)
        : configuration_(configuration), wasInUse_(std::exchange(configuration.inUse_, true)) {}
    UseScope(const UseScope&) = delete;
    UseScope& operator=(const UseScope&) = delete;
    ~UseScope() { configuration_.inUse_ = wasInUse_; }

   private:
    GPrConfig& configuration_;
    const bool wasInUse_;
  };
  bool IsInUse() const { return inUse_; }

  void SetMeasurementUnit(std::int32_t unit);
  void SetLanguage(const GString& language);  // 2213 for one that the library does not know

  void AddCustomFontFolder(const GPathName& folder);  // 2020 unless it is there
  void RemoveCustomFontFolder(const GPathName& folder);
  void RemoveAllCustomFontFolders();
  void SetFontServiceToken(const GString& token);

  void SetPersonalInfoText(GPrPersonalText index, const GString& text);
  void SetMachineIdentityText(GPrMachineText index, const GString& text);
  // These may change at any time.
  GPrVeltraceWFParams& GetVeltraceWFParams() { return settings_.veltraceWFParams; }
  void SetVeltraceWFDefaults();
  void StopVeltraceWF();

  void SetVpdfNetHost(const GString& host);
  void SetVpdfNetUser(const GString& user);
  void SetVpdfNetPassword(const GString& password);
  // What is not above 0 stands for the default.
  void SetVpdfNetPort(std::int32_t port);
  void SetVpdfNetTimeout(std::int32_t seconds);
  void SetVpdfNetIdentity1(const GString& text);
  void SetVpdfNetIdentity2(const GString& text);

  // Null for a group that was never set.
  const GDCColorManagement* GetColorManagement(std::int32_t group) const;
  void SetColorManagement(std::int32_t which, const GDCColorManagement& settings);
  std::int32_t GetColorEngine() const { return settings_.colorEngine; }
  void SetColorEngine(std::int32_t engine);
  bool GetColorManagementFlag() const { return settings_.colorManagementFlag; }
  void SetColorManagementFlag(bool on);

  void SetHelpLinkAddress(const GString& address);
  void SetReportTemplatePath(const GPathName& path);  // 2018 unless it is there
  void SetMaxNumReportItems(std::int32_t count);

  // Both give 2018 unless the file is there; 2201 and 3501 for one of another kind.
  void AddMutatorFile(const GPathName& path);
  void SetVariableSetPath(const GPathName& path);
  void RemoveMutators(std::int32_t kind);  // 2211 for what is no MutatorKind
  void ClearVariableSet();
  const GPrMutators& GetMutators() const { return mutators_; }
  void ReloadChangedMutators();

  // Looks again only at what has changed since the last time, in the settings or on disk.
  Problems Check();
  // These two go by the last check. The second answers a result code, and appends nothing unless that is 0;
  // `profileCopy` may be null, and gets the profile with the values of its variables. `syntaxError` gets what
  // NLM_E_SYNTAX is about, where that is known.
  bool RequiresVariables() const { return !requiredVariables_.IsEmpty(); }
  std::int32_t PrepareRunVisitors(GOVTable& out, GvVariableContext& variables, GmProfile* profileCopy,
                                  GString& syntaxError) const;

  // For the manager. The first takes out of force what any configuration may have left, also one that is closed by
  // now. What can fail comes last in the second: it keeps nothing else from being put in force.
  static void Deactivate();
  void Activate();

 protected:
  GPrConfig();
  GPrConfig(const GPrConfig& source) : settings_(source.settings_), mutators_(source.mutators_) {}

  // Called while it is current, and when it becomes so.
  virtual void PersonalInfoChanged() = 0;
  virtual void MachineIdentityChanged() = 0;

 private:
  struct Found {
    bool nothingToProcess = false, noActions = false, syntaxErrors = false;
    GString syntaxError;
    bool invalidProfile = false, unknownProfileVersion = false, profileNotUnderstood = false;
    bool invalidActionList = false, invalidColors = false;
    std::int32_t variables = 0;  // a result code
    GDict<GString, GLngMessage> missingVariables;
  };
  void CheckVariables();
  void CheckMutators();
  bool CheckColorManagementProfiles() const;

  void CheckNotInUse() const;
  GPrSettings& Edit();
  bool IsCurrent() const;
  void ApplyPersonalInfo();
  void ApplyMachineIdentity();
  void ApplyVpdfNetSettings() const;
  void ApplyMaxNumReportItems() const;
  void ApplyColorEngine() const;
  void ApplyVariableSet() const;

  GPrSettings settings_;
  GPrMutators mutators_;
  Changes changes_;
  bool inUse_ = false;

  // Of the last check.
  Found found_;
  GTable<GString> requiredVariables_;
  GFileIdentity checkedVariableSet_;
  std::shared_ptr<const GOVTable> visitorTable_;  // null when the visitors hang on variables, or can't be made
};

// False for a file that holds no valid set.
bool GPrReadVariableSet(const GPathName& path, GvVariableSet& set);
