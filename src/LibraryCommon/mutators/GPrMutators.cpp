/*
 * Holds the profile and the action lists of a run and turns them into one table of visitors. Each
 * is kept as an entry with its path and file identity, so that changed files can be read again
 * between runs; those copied from objects have no path and stay as they are. BuildVisitorList puts
 * the action lists first, then the visitors for the host's callbacks, then the profile or, without
 * one, a few informing visitors. The other methods answer questions about the same entries without
 * running anything: validity, needed variables, syntax and what the lists would do.
 */
#include "LibraryCommon/mutators/GPrMutators.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "LibraryCommon/GLCException.h"
#include "LumarinLibrary/include/NLM.h"
#include "MutatorLayer/compile/GpetEmbeddedActionListsTool.h"
#include "MutatorLayer/compile/GpetProfileCompiler.h"
#include "MutatorLayer/compile/GpetVariables.h"
#include "MutatorLayer/old/GmtOldProfiles.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "PDFObjectActions/informs/document/GOVInformFilterFormatCompr.h"
#include "PDFObjectActions/informs/pages/GOVInformPages.h"
#include "PDFObjectLayer/core/GOHostCallbacks.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

namespace {

constexpr std::int32_t kChangeOpiInfoID = 2061, kCheckCallbackOPIID = 1205, kChangeRemoveVWInfoID = 2101;

// An ID that the registry can't create is passed over without an error.
void AddLoggingVisitor(GOVTable& out, std::int32_t id) {
  auto visitor = GOVisitorRegistry::CreateByID(id);
  if (!visitor) return;
  visitor->EnableLogging(true);
  out.AddVisitor(std::move(visitor));
}

// A visitor set to be ignored does not count, so the host's callback still gets its own visitor
// then.
bool ReportsMissingOPIFiles(const GOVTable& profile) {
  return std::ranges::any_of(profile.GetVisitors(), [](const auto& visitor) {
    return visitor->GetVisitorID() == kCheckCallbackOPIID && visitor->GetMode() != GrWarningLevel::kIgnore;
  });
}

// What the host has asked to be asked about, unless the profile asks it anyway.
void AddCallbackVisitors(GOVTable& out, const GOVTable& profile) {
  // Added even when no callback is set, so what follows does not depend on a selection left by the
  // action lists.
  out.Add<GOVSelectOperator>(GOVSelectOperator::kPushAll);
  if (GOCallbackChangeOPI::Current()) AddLoggingVisitor(out, kChangeOpiInfoID);
  if (GOCallbackCheckOPI::Current() && !ReportsMissingOPIFiles(profile)) AddLoggingVisitor(out, kCheckCallbackOPIID);
}

// kLossy, and any value not listed, ends as a syntax error.
std::int32_t GetCodeOf(GpetCompileResult result) {
  switch (result) {
    case GpetCompileResult::kCompiled:
      return NLM_OK;
    case GpetCompileResult::kNotUsable:
      return NLM_E_ACTION_LIST_UNKNOWN;
    case GpetCompileResult::kVariablesFailed:
      return NLM_E_VARIABLE_VALUE;
    case GpetCompileResult::kUnknownVersion:
      return NLM_E_PROFILE_VERSION;
    case GpetCompileResult::kLossy:
      break;
  }
  return NLM_E_SYNTAX;
}

}  // namespace

// `reason` may be null, and is written only when the check fails.
bool GPrHasCorrectSyntax(const GOVTable& table, GString* reason) {
  GString message;
  std::int32_t line = 0;
  if (table.CheckSelectionSyntax(message, line, true) == GOVTable::kCorrect) return true;
  if (reason) *reason = message;
  return false;
}

void GPrRequireCopy(const GPathName& path) {
  // The copy is thrown away at once; the call is of use only for the exception that reading or
  // writing may raise.
  GFileInStream file(path);
  GfmTemporaryFile("tmpAcquiredFile_XXXXXXX.tmp").Write(file);
}

template <class File>
GPrMutators::Entry<File> GPrMutators::Entry<File>::Load(const GPathName& path) {
  // Asked first: a file that changes while it is copied is read again.
  const GFileIdentity identity = GFileIdentity::OfPath(path);
  return {std::make_shared<File>(path), path, identity};
}

template <class File>
bool GPrMutators::Entry<File>::ReloadIfChanged() {
  // An entry without a path came from an object and has nothing to read again. An invalid file is
  // read again even when its identity is unchanged. The result says that it was read, not that it
  // is valid now.
  if (path.IsEmpty() || (file->IsValid() && GFileIdentity::OfPath(path) == identity)) return false;
  *this = Load(path);
  return true;
}

bool GPrMutators::SetProfileFromFile(const GPathName& path) {
  // Loaded into a local entry first, so a file that is not valid leaves the earlier profile in
  // place.
  auto entry = Entry<GmAcquiredProfile>::Load(path);
  if (!entry.file->IsValid()) return false;
  profile_ = std::move(entry);
  UpgradeOldProfile();
  return true;
}

bool GPrMutators::AddActionListFromFile(const GPathName& path) {
  auto entry = Entry<GmAcquiredActionList>::Load(path);
  if (!entry.file->IsValid()) return false;
  actionLists_.push_back(std::move(entry));
  return true;
}

void GPrMutators::SetProfileFromObject(const GmProfile& source) {
  auto file = std::make_shared<GmAcquiredProfile>();
  if (!file->IsValid() || !file->GetProfile()->CopyFrom(source)) throw GDCException(NLM_E_PROFILE);
  // The empty path keeps ReloadIfChanged away from this entry. It is set only after the copy
  // succeeded, so a failure keeps the earlier profile.
  profile_ = {std::move(file), {}, {}};
  UpgradeOldProfile();
}

void GPrMutators::AddActionListFromObject(const GmActionList& source) {
  auto file = std::make_shared<GmAcquiredActionList>();
  if (!file->IsValid() || !file->GetActionList()->CopyFrom(source)) throw GDCException(NLM_E_ACTION_LIST);
  actionLists_.push_back({std::move(file), {}, {}});
}

// Must follow every change of profile_, since later steps use the profile as it stands in memory.
// Profiles of other major versions are left alone.
void GPrMutators::UpgradeOldProfile() {
  constexpr std::int32_t kVersionWithOldKeys = 2;
  GmProfile* profile = GetProfileMutator();
  if (profile && profile->GetMajorVersion() == kVersionWithOldKeys) GmtUpgradeOldKeys(*profile);
}

GPrMutators::Reloaded GPrMutators::ReloadChangedMutators() {
  Reloaded reloaded;
  reloaded.profile = profile_.ReloadIfChanged();
  // The file on disk still has the old keys, so reading it again brings them back.
  if (reloaded.profile) UpgradeOldProfile();
  // `|=` does not stop at the first changed list, so each one is brought up to date.
  for (auto& entry : actionLists_) reloaded.actionLists |= entry.ReloadIfChanged();
  return reloaded;
}

// Null means either no profile or one whose file is not valid, so callers need a single test. The
// entry keeps ownership.
GmProfile* GPrMutators::GetProfileMutator() const {
  return HasProfile() && profile_.file->IsValid() ? profile_.file->GetProfile() : nullptr;
}

// The pointer leads into actionLists_ and lasts only while that is unchanged. For a list that came
// from an object it points to an empty path, so test the pointer and not the path.
const GPathName* GPrMutators::FindInvalidActionList() const {
  const auto list = std::ranges::find_if_not(actionLists_, [](const auto& entry) {
    return entry.file->IsValid() && GmtIsActionListUnderstood(*entry.file->GetActionList());
  });
  return list == actionLists_.end() ? nullptr : &list->path;
}

GPrMutators::Inspection GPrMutators::InspectMutators() const {
  Inspection found;
  found.hasChecks = GOCallbackCheckOPI::Current() != nullptr;
  // At this point hasChecks tells of the callback only. Any action list counts as an action, even
  // an invalid one, whose visitors are passed over below. The profile plays no part here.
  found.hasActions = !actionLists_.empty() || found.hasChecks || GOCallbackChangeOPI::Current();
  GOVisitorList visitors;
  for (const auto& entry : actionLists_) {
    if (entry.file->IsValid()) GmtCreateActionListVisitors(*entry.file->GetActionList(), visitors);
  }
  for (const auto& visitor : visitors) {
    found.hasChecks |= visitor->GetVisitorFamily() == GOVFamily::kCheck;
    found.removesVeltraceInfo |= visitor->GetVisitorID() == kChangeRemoveVWInfoID;
  }
  return found;
}

// Names from the action lists come before those of the profile, and a name that both use appears
// once.
GTable<GString> GPrMutators::CollectRequiredVariables() const {
  GTable<GString> names, unique;
  for (const auto& entry : actionLists_) {
    if (entry.file->IsValid()) GmtGetActionListVariableNames(*entry.file->GetActionList(), names);
  }
  if (GmProfile* profile = GetProfileMutator()) GpetCollectProfileVariables(*profile, names);
  for (const GString& name : names) unique.AddUnique(name);
  return unique;
}

std::int32_t GPrMutators::BuildVisitorList(GvVariableContext& variables, GOVTable& out, GmProfile* profileCopy) const {
  // Any code but zero ends the build. Should the profile fail later, `out` already holds the
  // visitors of the action lists.
  if (const std::int32_t code = BuildActionListVisitors(variables, out)) return code;
  // The profile is compiled into a table of its own because AddCallbackVisitors must see its
  // visitors first, yet has to put its own before them.
  GOVTable compiled;
  if (GmProfile* profile = GetProfileMutator()) {
    if (const std::int32_t code = GetCodeOf(GpetCompileProfile(compiled, *profile, variables, profileCopy)))
      return code;
    AddCallbackVisitors(out, compiled);
    out.AppendTable(compiled);
    return NLM_OK;
  }
  // `compiled` is empty here, so a callback for checking OPI always gets its visitor.
  // `profileCopy` is not used without a profile.
  AddCallbackVisitors(out, compiled);
  out.Add<GOVSelectOperator>(GOVSelectOperator::kPushAll);
  out.Add<GOVInformPages>().EnableLogging(true);
  out.Add<GOVInformFilterFormatCompr>().EnableLogging(true);
  return NLM_OK;
}

std::int32_t GPrMutators::BuildActionListVisitors(GvVariableContext& variables, GOVTable& out) const {
  const auto selects = [](const auto& visitor) { return visitor->GetVisitorFamily() == GOVFamily::kSelect; };
  // Gathered here first, so that `out` stays untouched when one of the lists fails.
  GOVTable all;
  for (const auto& entry : actionLists_) {
    if (!entry.file->IsValid()) return NLM_E_ACTION_LIST;
    GOVisitorList visitors;
    const GmtUnderstanding result = GmtCompileEmbeddedActionList(*entry.file->GetActionList(), variables, visitors);
    if (result != 0) return result == kGmtVariablesFailed ? NLM_E_VARIABLE_VALUE : NLM_E_ACTION_LIST;
    // A list works on everything, as it does alone, unless the one before it ends by selecting for it.
    if (!visitors.IsEmpty() && all.GetCount() > 0 && !selects(visitors[0]) && !selects(all.GetVisitors().GetLast())) {
      // Example: after a list that ends with a change, a list that starts with a change gets this
      // operator in between. If the first ended with a selection, or the second started with one,
      // nothing is added. The first visitors need none, as `all` is still empty.
      all.Add<GOVSelectOperator>(GOVSelectOperator::kPushAll);
    }
    all.AddVisitors(std::move(visitors));
  }
  out.AppendTable(all);
  return NLM_OK;
}

// Needs no variable values, unlike BuildActionListVisitors, so it can be called before they are
// known.
std::int32_t GPrMutators::CheckMutatorSyntax() const {
  GOVTable table;
  for (const auto& entry : actionLists_) {
    GmtVisitorTree tree;
    if (!entry.file->IsValid() || GmtCompileActionList(*entry.file->GetActionList(), tree) != 0) {
      return NLM_E_ACTION_LIST;
    }
    // The trees of all lists go into one table, so the syntax is checked for the lists as a
    // sequence.
    GmtAddVisitorTreeToTable(tree, table);
  }
  if (!GPrHasCorrectSyntax(table)) return NLM_E_SYNTAX;
  if (GmProfile* profile = GetProfileMutator()) {
    // The action lists embedded in the profile are checked section by section; the message is
    // dropped, as only the code is returned.
    for (const GmProfile::Section section : {GmProfile::kChanges, GmProfile::kChecks}) {
      GString message;
      if (!GpetEmbeddedActionListsTool(section, *profile).CheckActionLists(message)) return NLM_E_SYNTAX;
    }
  }
  return NLM_OK;
}
