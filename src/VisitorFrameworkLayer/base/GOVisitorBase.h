#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectLayer/core/GOVDefault.h"
#include "PDFObjectLayer/core/GPtrTable.h"
#include "ReportDatabaseLayer/GrDefaultLogging.h"
#include "VisitorFrameworkLayer/base/GOVCertify.h"
#include "VisitorFrameworkLayer/base/GOVWork.h"
#include "VisitorFrameworkLayer/base/GOVariableBindings.h"

class GOVisitorBase;
class GSettingsRepository;
class GSettingsStore;
class GrReportDataV1;

using GOVisitorList = GPtrTable<GOVisitorBase>;
// Pairs of a language code and a text in that language.
using GOVDescriptions = GTable<GPair<GString, GString>>;

enum class GOVFamily : std::int32_t { kChange = 1, kCheck, kInform, kSelect, kRemove, kAdd, kBlock, kGroup, kSettings };

// Whether a visitor may share its walk over a page with its neighbours in the list.
enum class GOVBarrier : std::uint32_t {
  kShares = 0,
  kLeads = 1,   // only as the first: it needs all that those before it do to a page
  kCloses = 2,  // only as the last: it answers at the end of a page or a form
  kAlone = 3,
};

// What concerns the whole document, to be joined with |. A run takes each page through the whole list; but where a
// visitor goes by something that one before it may change, all pages go through the first part of the list first.
namespace GOVFacts {
constexpr std::uint32_t kPageCount = 1 << 0;
constexpr std::uint32_t kLayers = 1 << 1;
constexpr std::uint32_t kOthers = 1 << 2;  // how pages look and the like: every fix may change these
constexpr std::uint32_t kAll = kPageCount | kLayers | kOthers;
}  // namespace GOVFacts

// The part of a visitor that files findings, and reads those of old reports.
class GOVisitorDefaultLogging : public GrDefaultLogging {
 public:
  // Hands the visitor's entries of an old report to the current GODBInterpreter. False when one was an error.
  virtual bool InterpretRecord(GrReportDataV1&) { return true; }
  // The newest layout of entries that it reads; negative: none.
  virtual std::int32_t GetReportDataVersion() const { return 1; }
  // The line "Fixed" with this message and the entry's count. Always true.
  static bool InterpretRecordWithMessage(GrReportDataV1& data, std::int32_t message);
};

// The part of a visitor that the history of a certified document asks.
class GOVisitorCertify {
 public:
  virtual bool ModifiesDocument() const = 0;
  // Bits of GOVCertify.
  std::uint32_t GetCertifyFlags() const { return certifyFlags_; }
  void SetCertifyFlags(std::uint32_t flags) { certifyFlags_ = flags; }

 protected:
  ~GOVisitorCertify() = default;

 private:
  std::uint32_t certifyFlags_ = GOVCertify::kAll;
};

// Whatever can stand in a profile or an action list, as its users see it: it has an ID and a name, settings that are
// stored by tag and edited by key, and it files findings. Runs work on clones. To write one, see frame/GOVAction.h.
class GOVisitorBase : public GOVDefault, public GOVisitorDefaultLogging, public GOVisitorCertify {
 public:
  static constexpr std::int32_t kNoID = -1;
  // What stands in every visitor's stored form.
  enum Tag : std::int32_t {
    kIDTag = 100000,
    kFamilyTag = 100001,
    kLoggingOnTag = 100003,
    kLoggingModeTag = 100004,
    kVersionsTag = 100005,
    kFailureModeTag = 100006,
    kSignOffTag = 100007,
    kVariablesTag = 100008,
    kDataTag = 0x7FFFFFF0,  // embedded data, or the name of an entry of the repository
  };
  static const GText kUnknownAction;

  ~GOVisitorBase() override;
  GOVisitorBase& operator=(const GOVisitorBase&) = delete;
  // With the settings and the logging state, without what it has seen in a run.
  virtual std::unique_ptr<GOVisitorBase> Clone() const = 0;
  // Appends what it stands for in a run: a clone, unless it needs selectors and operators around it.
  virtual void ExpandInto(GOVisitorList& list) const;

  std::int32_t GetVisitorID() const { return id_; }
  void SetVisitorID(std::int32_t id) { id_ = id; }
  virtual GOVFamily GetVisitorFamily() const = 0;
  // The category of its findings.
  virtual GrCategory GetVisitorKind() const { return GrCategory::kNone; }
  // The GOPermission bits without which it does not run.
  virtual std::uint32_t GetActionFlags() const { return 0; }
  GOVBarrier GetGroupBarrier() const { return barrier_; }
  void SetGroupBarrier(GOVBarrier barrier) { barrier_ = barrier; }
  // Bits of GOVFacts: what it goes by, and what it may change.
  std::uint32_t GetNeededFacts() const { return neededFacts_; }
  void SetNeededFacts(std::uint32_t facts) { neededFacts_ = facts; }
  std::uint32_t GetChangedFacts() const { return ModifiesDocument() ? changedFacts_ | GOVFacts::kOthers : 0; }
  void SetChangedFacts(std::uint32_t facts) { changedFacts_ = facts; }

  // In the current language.
  virtual GString GetName() const { return kUnknownAction.ToString(); }
  virtual GString GetDescription() const { return GetName(); }
  // In every language there is; made once, until the settings change.
  const GOVDescriptions& GetDescriptionsByLanguage() const;
  // False for settings that it cannot work with. The message may stay empty; its "%1" becomes the line in the list.
  virtual bool CheckSettings(GString& /*message*/) const { return true; }

  // From the runner. Whoever got the first of a pair gets the second, also after a failure or an abort.
  virtual void BeginRun() {}
  virtual void EndRun() {}
  virtual void BeforePage() {}
  virtual void AfterPage() {}
  // It could not do all of its work: one of its visits ended in an exception, or a content that it was to see could not
  // be read to its end.
  virtual void OnFailure() {}
  bool NeedsWholeContents() const final { return ModifiesDocument(); }

  // The stored form: ID, logging state and variables, then its own settings. Model objects among them lie in the
  // repository; without one they are neither written nor read.
  void WriteWithIdentity(GSettingsStore& store, GSettingsRepository* repository = nullptr) const;
  void ReadWithIdentity(const GSettingsStore& store, GSettingsRepository* repository = nullptr);
  virtual void WriteSettings(GSettingsStore& store, GSettingsRepository* repository) const = 0;
  virtual void ReadSettings(const GSettingsStore& store, GSettingsRepository* repository) = 0;
  // The newest layout that it knows.
  virtual std::int32_t GetSettingsVersion() const { return 1; }
  // The newest of the stored versions that it knows; -1 when there is none.
  std::int32_t GetStoredSettingsVersion(const GSettingsStore& store) const;
  static bool ReadSettingsVersions(const GSettingsStore& store, GTable<std::int32_t>& versions);

  // The settings by key, for editors: assign, then LoadParameters. A value of the wrong type is passed over.
  using Parameters = GDict<GBuffer, GValue>;
  const Parameters& GetParameters() const { return parameters_; }
  const GValue* GetParameter(std::string_view key) const;
  bool HasParameter(std::string_view key) const { return GetParameter(key) != nullptr; }
  void SetParameter(std::string_view key, const GValue& value);
  // False, and nothing happens, when there is no such key.
  bool AssignParameter(std::string_view key, const GValue& value);
  // From the fields to the parameters, and back.
  virtual void StoreParameters() {}
  virtual void LoadParameters() {}

  GOVariableBindings& GetVariableData() { return variables_; }
  const GOVariableBindings& GetVariableData() const { return variables_; }

  std::int32_t GetActionID() const final { return id_; }
  GrCategory GetCategory() const final { return GetVisitorKind(); }

 protected:
  GOVisitorBase();
  GOVisitorBase(const GOVisitorBase& other);
  void ForgetDescriptions() { descriptions_.Reset(); }

 private:
  std::int32_t id_ = kNoID;
  GOVBarrier barrier_ = GOVBarrier::kAlone;
  std::uint32_t neededFacts_ = 0, changedFacts_ = 0;
  Parameters parameters_;
  GOVariableBindings variables_;
  mutable GOVWork<GOVDescriptions> descriptions_;
};
