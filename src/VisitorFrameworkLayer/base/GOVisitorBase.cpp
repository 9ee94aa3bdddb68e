/*
 * Holds what visitors have in common: the stored form, the parameters by key and the descriptions
 * in each language. Writing puts the shared tags first and then calls the visitor's own
 * WriteSettings; reading mirrors this and fills in defaults for tags that are absent. The version
 * helpers let a visitor pick, from several stored layouts, the one that it can read.
 */
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "BasicFrameworkCoreLayer/text/GLanguageScope.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"
#include "pdf-core/settings/GSettingsStore.h"

const GText GOVisitorBase::kUnknownAction{410330, "Unknown action"};

bool GOVisitorDefaultLogging::InterpretRecordWithMessage(GrReportDataV1& data, std::int32_t message) {
  std::int32_t count = 1;
  GOGetTaggedInteger(data, GrTag::kCount, count);
  // A stored count of 0 or less still gives a message with the count 1.
  GODBInterpreter::Current()->PutMessage(GODBKind::kFixed, LookupMessage(message), std::max(count, 1),
                                         GODBCountMode::kAddCount);
  return true;
}

GOVisitorBase::GOVisitorBase() = default;
GOVisitorBase::GOVisitorBase(const GOVisitorBase& other) = default;
GOVisitorBase::~GOVisitorBase() = default;

void GOVisitorBase::ExpandInto(GOVisitorList& list) const { list.Append(Clone()); }

const GOVDescriptions& GOVisitorBase::GetDescriptionsByLanguage() const {
  // An empty table means "not made yet". The new one is built aside and moved in when complete, so
  // an exception halfway leaves no partial list behind.
  if (descriptions_->IsEmpty()) {
    GOVDescriptions all;
    for (const GString& language : GTable<GString>(GetAvailableLanguages())) {
      const GLanguageScope scope(language);
      all.Append({language, GetDescription()});
    }
    *descriptions_ = std::move(all);
  }
  return *descriptions_;
}

void GOVisitorBase::WriteWithIdentity(GSettingsStore& store, GSettingsRepository* repository) const {
  store.SetLong(kIDTag, id_);
  GOVFamily family = GetVisitorFamily();
  // Removing and adding are stored as kChange, so the stored family does not tell the three apart.
  // A kBlock gets no family tag.
  if (family == GOVFamily::kRemove || family == GOVFamily::kAdd) family = GOVFamily::kChange;
  if (family != GOVFamily::kBlock) store.SetLong(kFamilyTag, static_cast<std::int32_t>(family));
  store.SetBool(kLoggingOnTag, GetMode() != GrWarningLevel::kIgnore);
  store.SetLongArray(kVersionsTag, {GetSettingsVersion()});
  store.SetLong(kFailureModeTag, static_cast<std::int32_t>(GetFailureMode()));
  // Without this tag the reader goes by the logging flag alone: kCaution when it is on, kIgnore
  // when it is off.
  if (const auto mode = static_cast<std::int32_t>(GetMode()); mode != -1) store.SetLong(kLoggingModeTag, mode);
  store.SetBool(kSignOffTag, GetLevel() == GrAllowSignOff::kYes);
  store.PutObject(kVariablesTag, variables_.GetCount() > 0 ? WriteVariableData(variables_, store.GetDoc()) : GANull());
  WriteSettings(store, repository);
}

void GOVisitorBase::ReadWithIdentity(const GSettingsStore& store, GSettingsRepository* repository) {
  const auto readMode = [&](Tag tag, GrWarningLevel absent) {
    std::int32_t code = 0;
    return store.GetLong(tag, code) ? static_cast<GrWarningLevel>(code) : absent;
  };
  if (!store.GetLong(kIDTag, id_)) id_ = kNoID;
  bool on = false, signOff = false;
  store.GetBool(kLoggingOnTag, on);
  store.GetBool(kSignOffTag, signOff);
  GrWarningLevel mode = readMode(kLoggingModeTag, GrWarningLevel::kIgnore);
  // The flag can only raise the mode: on with kIgnore gives kCaution, but off leaves a stored
  // kCaution as it is.
  if (on && mode == GrWarningLevel::kIgnore) mode = GrWarningLevel::kCaution;
  SetMode(mode);
  SetLevel(static_cast<GrAllowSignOff>(signOff));
  // Without a stored failure mode, failures are ignored if findings are, and else enforced.
  SetFailureMode(readMode(kFailureModeTag, mode == GrWarningLevel::kIgnore ? mode : GrWarningLevel::kEnforce));

  // ReadVariableData only adds, so bindings from an earlier read must go first.
  variables_ = GOVariableBindings();
  if (GAObject variables; store.GetObject(kVariablesTag, variables)) ReadVariableData(variables_, variables);
  ReadSettings(store, repository);
}

bool GOVisitorBase::ReadSettingsVersions(const GSettingsStore& store, GTable<std::int32_t>& versions) {
  versions.Clear();
  std::int32_t single = 1;
  // Three forms are accepted: no tag means version 1, a single number stands for itself, and
  // anything else must be an array.
  if (store.Contains(kVersionsTag) && !store.GetLong(kVersionsTag, single))
    return store.GetLongArray(kVersionsTag, versions);
  versions.Append(single);
  return true;
}

std::int32_t GOVisitorBase::GetStoredSettingsVersion(const GSettingsStore& store) const {
  if (!store.Contains(kVersionsTag)) return 1;
  GTable<std::int32_t> versions;
  if (!ReadSettingsVersions(store, versions)) return -1;
  // Searching from the end finds the newest only if versions are stored in ascending order: {1, 2,
  // 4} with a known version 3 gives 2.
  for (std::int32_t i = versions.GetCount() - 1; i >= 0; --i) {
    if (versions[i] <= GetSettingsVersion()) return versions[i];
  }
  return -1;
}

const GValue* GOVisitorBase::GetParameter(std::string_view key) const { return parameters_.Find(GBuffer(key)); }

void GOVisitorBase::SetParameter(std::string_view key, const GValue& value) { parameters_.Put(GBuffer(key), value); }

bool GOVisitorBase::AssignParameter(std::string_view key, const GValue& value) {
  GValue* known = parameters_.Find(GBuffer(key));
  if (known) *known = value;
  return known != nullptr;
}
