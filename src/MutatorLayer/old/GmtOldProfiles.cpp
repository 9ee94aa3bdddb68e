#include "MutatorLayer/old/GmtOldProfiles.h"

#include <algorithm>

#include "MutatorLayer/compile/GpetEmbeddedActionLists.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "MutatorLayer/old/GmtStandardsSets.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

namespace {

constexpr std::pair kNewestOldVersion(2, 15);

// Sections and items of a version-2 profile that are more than rows.
enum OldKey : std::int32_t {
  kActionLists = 1034,
  kPDFX = 37000,
  kPDFXSection = 1028,
  kOutputIntentSection = 1029,
  kPDFA = 40200,
  kPDFASection = 1035,
};

void AppendInforms(const GmtOldKeys& keys, GmtOldVisitors& visitors) {
  struct Inform {
    std::int32_t id, key;
  };
  constexpr Inform kInforms[] = {
      {1213, kNoOldKey},  // pages
      {1208, kNoOldKey},  // compression and data format
      {1209, 2002},       // fonts
      {1207, 2004},       // colours
      {1210, 2003},       // images
      {1212, 2005},       // OPI
      {4331, 38010},      // page boxes
      {4333, 38011},      // output intents
  };
  GOVisitorList own;
  GpetList list(own, {}, false);
  const bool wantsAll = keys.GetProfile().GetMajorVersion() == 1;
  for (const Inform& each : kInforms) {
    if (wantsAll || each.key == kNoOldKey || keys.On(each.key)) list.Inform(each.id);
  }
  visitors.finalChecks.Append(GpetScope::kAll, std::move(own));
}

// False when an embedded action list is not understood.
bool ConvertVersion2(GmtOldKeys& keys, GmtOldVisitors& visitors) {
  if (kGmtOldRows.size() < 2) keys.SetLossy();  // they aren't all there yet
  GvVariableContext variables(false);
  const auto appendLists = [&](std::int32_t section) {
    return !keys.On(kActionLists) ||
           GpetAppendEmbeddedActionLists(keys.GetProfile(), section, {keys.AppliesFixes(), keys.LogsFixes()}, variables,
                                         visitors.fixes);
  };
  bool understood = appendLists(GmProfile::kOldChanges);
  const bool hasPDFX = keys.On(kPDFXSection) && keys.On(kPDFX);
  if (hasPDFX) GmtBuildPDFXChecks(keys, visitors);
  if (keys.On(kPDFASection) && keys.On(kPDFA)) GmtBuildPDFAChecks(keys, visitors);
  for (const GmtOldRows& group : kGmtOldRows) {
    for (const GmtOldRow& row : group) {
      // These say again what the set for PDF/X has.
      if (hasPDFX && (row.group == kPDFXSection || row.group == kOutputIntentSection)) continue;
      row.Append(keys, visitors);
    }
  }
  understood &= appendLists(GmProfile::kOldChecks);
  return understood;
}

}  // namespace

GpetCompileResult GmtConvertProfileByVersion(GOVTable& table, GmProfile& profile) {
  const std::pair version(profile.GetMajorVersion(), profile.GetMinorVersion());
  if (version.first != 1 && version.first != 2) return GpetCompileResult::kUnknownVersion;
  if (version > kNewestOldVersion) return GpetCompileResult::kNotUsable;

  GmtOldKeys keys(profile);
  GmtOldVisitors visitors;
  bool understood = true;
  if (version.first == 1) {
    GmtConvertVersion1(keys, visitors);
  } else {
    understood = ConvertVersion2(keys, visitors);
  }
  if (!understood) return GpetCompileResult::kNotUsable;
  if (keys.IsLossy()) return GpetCompileResult::kLossy;
  AppendInforms(keys, visitors);
  visitors.MoveTo(table);
  return GpetCompileResult::kCompiled;
}

bool GmtIsOldProfileConvertible(GmProfile& profile, bool checkSyntax) {
  GOVTable table;
  if (GmtConvertProfileByVersion(table, profile) != GpetCompileResult::kCompiled) return false;
  GString message;
  std::int32_t line;
  return !checkSyntax || table.CheckSelectionSyntax(message, line, true) == GOVTable::kCorrect;
}
