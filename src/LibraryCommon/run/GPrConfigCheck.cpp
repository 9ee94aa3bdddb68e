// The part of GPrConfig that finds what keeps it from running, and makes the visitors of a run.

#include "LibraryCommon/GPrConfig.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "LumarinLibrary/include/NLM.h"
#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/profiles/GfmFile.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "PDFObjectLayer/core/GOHostCallbacks.h"
#include "VariablesCoreLayer/GvException.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VariablesCoreLayer/sets/GvVariableSet.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

namespace {

// Loads each profile that has a path, with the family of the same index, just to see whether that
// throws. The first failure ends the loop; a set without any path is usable.
bool AreUsable(const GDCICCProfiles& profiles) {
  return GTry([&] {
    for (std::size_t i = 0; i < profiles.paths.size(); ++i) {
      if (!profiles.paths[i].IsEmpty()) GLCLoadICCProfile(profiles.paths[i], GDCICCProfiles::kFamilies[i]);
    }
  });
}

// Pairs compare the major number first and the minor one only on a tie: (8, 0) is later than (7,
// 9), and a version equal to the known one is not later.
bool IsOfLaterVersion(const GmProfile& profile) {
  return std::pair(profile.GetMajorVersion(), profile.GetMinorVersion()) >
         std::pair(kGpetMajorVersion, kGpetMinorVersion);
}

}  // namespace

bool GPrReadVariableSet(const GPathName& path, GvVariableSet& set) {
  return GTry([&] { GxfXmlPresetFileReaderWriter::ReadFile(path, set); }) && set.IsValid();
}

void GPrConfig::ReloadChangedMutators() {
  const UseScope use(*this);
  const GPrMutators::Reloaded reloaded = mutators_.ReloadChangedMutators();
  // Or-ed in, so that a change found by an earlier call stays noted until Check() has dealt with
  // it.
  changes_.profileChanged |= reloaded.profile;
  changes_.actionListsChanged |= reloaded.actionLists;
}

// What was wrong is looked at again: a file may only have been out of reach.
GPrConfig::Problems GPrConfig::Check() {
  ReloadChangedMutators();
  if (changes_.profileChanged || changes_.actionListsChanged) {
    // New mutators may need other variables, so the set is checked again even if its file is the
    // same. The two mutator flags stay up, as the condition for CheckMutators() further down
    // depends on them.
    requiredVariables_ = mutators_.CollectRequiredVariables();
    changes_.variableSetChanged = true;
  }
  // Taken before the set is read: a file written to during the check then differs from the stored
  // identity, and the next call reads it again.
  const GFileIdentity variableSet = GFileIdentity::OfPath(settings_.variableSetPath);
  if (changes_.variableSetChanged || found_.variables != NLM_OK || variableSet != checkedVariableSet_) {
    CheckVariables();
    checkedVariableSet_ = variableSet;
    changes_.variableSetChanged = false;
  }
  if (changes_.profileChanged || changes_.actionListsChanged || changes_.callbacksChanged || found_.syntaxErrors ||
      found_.invalidActionList) {
    CheckMutators();
    changes_.profileChanged = changes_.actionListsChanged = changes_.callbacksChanged = false;
  }
  if (changes_.colorManagementChanged || found_.invalidColors) {
    found_.invalidColors = !CheckColorManagementProfiles();
    changes_.colorManagementChanged = false;
  }

  // The order counts, since a run throws the first code. If only a font folder is missing and a
  // color profile is bad, the host gets NLM_E_FONT_PATH. The folders are looked up on each call,
  // as no result is kept for them.
  const std::pair<bool, std::int32_t> inOrder[] = {
      {found_.nothingToProcess, NLM_E_NO_PROFILE},
      {found_.invalidProfile, NLM_E_PROFILE},
      {found_.unknownProfileVersion, NLM_E_PROFILE_VERSION},
      {found_.invalidActionList, NLM_E_ACTION_LIST},
      {found_.variables != NLM_OK, found_.variables},
      {found_.noActions, NLM_E_NO_ACTIONS},
      {found_.syntaxErrors, NLM_E_SYNTAX},
      {!std::ranges::all_of(settings_.customFontFolders, GFileSystem::FolderExistsNoThrow), NLM_E_FONT_PATH},
      {found_.invalidColors, NLM_E_COLOR_CONFIGURATION}};
  Problems problems{{}, found_.missingVariables, found_.profileNotUnderstood, {}, found_.syntaxError};
  for (const auto& problem : inOrder) {
    if (problem.first) problems.codes.push_back(problem.second);
  }
  if (found_.invalidProfile || found_.unknownProfileVersion || found_.profileNotUnderstood) {
    problems.mutator = mutators_.GetProfilePath();
  } else if (found_.invalidActionList) {
    // CheckMutators() also sets the flag from a result code, so there may be no such list to name.
    if (const GPathName* actionList = mutators_.FindInvalidActionList()) problems.mutator = *actionList;
  }
  return problems;
}

void GPrConfig::CheckVariables() {
  found_.variables = NLM_OK;
  found_.missingVariables = GDict<GString, GLngMessage>();
  // With no variable required the set is not even read, so a wrong path to it is no problem.
  if (requiredVariables_.IsEmpty()) return;
  GvVariableSet set;
  if (settings_.variableSetPath.IsEmpty()) {
    found_.variables = NLM_E_NO_VARIABLE_SET;
  } else if (!GPrReadVariableSet(settings_.variableSetPath, set)) {
    found_.variables = NLM_E_VARIABLE_SET;
  } else {
    // Only the first gap is told: when a, b and c are required and the set has a alone, the answer
    // names b.
    const auto missing =
        std::ranges::find_if(requiredVariables_, [&](const GString& name) { return !set.HasVariable(name); });
    if (missing == requiredVariables_.end()) return;
    found_.variables = NLM_E_MISSING_VARIABLE;
    found_.missingVariables.Put(*missing, GLngMessage(GvText::kUndefinedVariable).AddArgString(GString()));
  }
}

void GPrConfig::CheckMutators() {
  const GmProfile* profile = mutators_.GetProfileMutator();
  found_.nothingToProcess = mutators_.IsEmpty() && !GOCallbackChangeOPI::Current();
  found_.invalidProfile = mutators_.HasProfile() && !profile;
  found_.unknownProfileVersion = profile && !GpetCanReadProfile(*profile, false);
  found_.invalidActionList = mutators_.FindInvalidActionList() != nullptr;
  // Dropped before the new build, so that PrepareRunVisitors() can't use visitors of older
  // mutators if that build fails.
  visitorTable_.reset();
  found_.syntaxError.Clear();

  std::int32_t result;
  if (requiredVariables_.IsEmpty()) {
    GvVariableContext noVariables(false);
    auto table = std::make_shared<GOVTable>();
    result = mutators_.BuildVisitorList(noVariables, *table, nullptr);
    found_.noActions = result == NLM_OK && table->GetCount() == 0;
    found_.syntaxErrors = result != NLM_OK || !GPrHasCorrectSyntax(*table, &found_.syntaxError);
    if (result == NLM_OK) visitorTable_ = std::move(table);
  } else {
    // The settings may hang on values that only a run has, so no table is kept and a lack of
    // actions can't be told here.
    result = mutators_.CheckMutatorSyntax();
    found_.noActions = false;
    found_.invalidActionList |= result == NLM_E_ACTION_LIST;
    found_.syntaxErrors = result == NLM_E_SYNTAX;
  }
  // A profile of a later version remains a plain version problem. For one that is not later, the
  // run replaces the version and syntax codes by NLM_E_ACTION_LIST_UNKNOWN.
  const bool hasUnknownParts = found_.unknownProfileVersion || result == NLM_E_ACTION_LIST_UNKNOWN;
  found_.profileNotUnderstood = hasUnknownParts && profile && !IsOfLaterVersion(*profile);
}

bool GPrConfig::CheckColorManagementProfiles() const {
  return std::ranges::all_of(settings_.colorManagement, [](const std::optional<GDCColorManagement>& group) {
    return !group || !group->enabled ||
           (AreUsable(group->firstProfiles) && (group->secondEqualsFirst || AreUsable(group->secondProfiles)));
  });
}

std::int32_t GPrConfig::PrepareRunVisitors(GOVTable& out, GvVariableContext& variables, GmProfile* profileCopy,
                                           GString& syntaxError) const {
  // No table is kept when variables are required, so this run evaluates them. The local table
  // keeps `out` untouched on failure.
  if (!visitorTable_) {
    GOVTable table;
    if (const std::int32_t code = mutators_.BuildVisitorList(variables, table, profileCopy)) return code;
    // The values of variables are settings like any other.
    if (!GPrHasCorrectSyntax(table, &syntaxError)) return NLM_E_SYNTAX;
    out.AppendTable(table);
    return NLM_OK;
  }
  out.AppendTable(*visitorTable_);
  const GmProfile* profile = mutators_.GetProfileMutator();
  if (profile && profileCopy) {
    GDateTime date = GDateTime::Now();
    // Read before the copy and set after it, so the copy bears the profile's date whatever
    // CopyFrom() does to it.
    profile->GetLastChanged(date);
    profileCopy->CopyFrom(*profile);
    profileCopy->SetLastChanged(date);
  }
  return NLM_OK;
}
