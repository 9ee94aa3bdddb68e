#include "MutatorLayer/old/GmtOldProfiles.h"

#include <algorithm>

#include "MutatorLayer/compile/GpetEmbeddedActionLists.h"
#include "MutatorLayer/itemcore/GpetColorSteps.h"
#include "MutatorLayer/itemcore/GpetConditions.h"
#include "MutatorLayer/old/GmtOldRows.h"
#include "MutatorLayer/old/GmtStandardsSets.h"
#include "MutatorLayer/profiles/GmProfile.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

namespace {

// Sections and items of a version-2 profile that are more than rows.
enum OldKey : std::int32_t {
  kNoSignOff = 38100,
  kActionLists = 1034,
  kPDFX = 37000,
  kPDFXSection = 1028,
  kPDFXFix = 37200,
  kPDFA = 40200,
  kPDFASection = 1035,
  kPDFAFix = 40203,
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

GpetColorConversion GetColorConversion(const GmtOldKeys& keys, std::int32_t toSet) {
  const GORenderingIntent intents[] = {kGONoIntent, kGORelativeColorimetric, kGOAbsoluteColorimetric, kGOSaturation,
                                       kGOPerceptual};
  const std::int32_t intent = keys.Long(9310 + toSet);
  GpetColorConversion conversion{keys.On(9298 + toSet), keys.On(9299 + toSet), keys.On(9312 + toSet),
                                 keys.On(9313 + toSet), kGONoIntent,           {}};
  if (intent >= 0 && intent < std::ssize(intents)) conversion.intent = intents[intent];
  for (std::int32_t i = 0; i < GpetColorTags::kProfileCount; ++i) {
    conversion.profiles[i] = keys.ICCProfile(GpetColorTags::kFirstProfile + toSet + i);
  }
  return conversion;
}

// It holds with and without fixes.
void AppendColorManagement(const GmtOldKeys& keys, GmtOldVisitors& visitors) {
  constexpr std::int32_t kItem = 9000;
  const GpetColorManagementSettings settings{GetColorConversion(keys, 0),
                                             GetColorConversion(keys, GpetColorTags::kForImages),
                                             keys.On(GpetColorTags::kImagesAsOthers), keys.On(9414), keys.Long(9311)};
  GOVisitorList fixes, checks;
  GpetList fixList(fixes, {}, false), checkList(checks, keys.GetLogging(kItem), false);
  settings.AppendFix(fixList);
  settings.AppendCheck(checkList);
  visitors.fixes.Append(GpetScope::kAll, std::move(fixes));
  visitors.checks.Append(GpetScope::kAll, std::move(checks));
}

// False when an embedded action list is not understood.
bool ConvertVersion2(GmtOldKeys& keys, GmtOldVisitors& visitors) {
  GvVariableContext variables(false);
  const auto appendLists = [&](std::int32_t section, GpetScopedVisitors& list) {
    return !keys.On(kActionLists) ||
           GpetAppendEmbeddedActionLists(keys.GetProfile(), section, {keys.AppliesFixes(), keys.LogsFixes()}, variables,
                                         list);
  };
  AppendColorManagement(keys, visitors);
  bool understood = appendLists(GmProfile::kOldChanges, visitors.fixes);
  const bool hasPDFX = keys.On(kPDFXSection) && keys.On(kPDFX), hasPDFA = keys.On(kPDFASection) && keys.On(kPDFA);
  // The fixes of a standard make annotations part of the page, or have them printed: what is to go must go before.
  const bool annotationsFirst = (hasPDFX && keys.On(kPDFXFix)) || (hasPDFA && keys.On(kPDFAFix));
  const auto append = [&](const GmtOldRows& rows) {
    for (const GmtOldRow& row : rows) row.Append(keys, row.IsFix() ? visitors.fixes : visitors.checks);
  };
  if (annotationsFirst) append(kGmtAnnotationFixes);
  if (hasPDFX) GmtBuildPDFXChecks(keys, visitors);
  if (hasPDFA) GmtBuildPDFAChecks(keys, visitors);
  for (const GmtOldRows& rows : GmtGetOldRows()) {
    // The set for PDF/X asks for these itself.
    const bool isInPDFX = rows.data() == kGmtOutputFixes.data() || rows.data() == kGmtOutputChecks.data();
    const bool isDone = annotationsFirst && rows.data() == kGmtAnnotationFixes.data();
    if (!isDone && !(hasPDFX && isInPDFX)) append(rows);
  }
  // Once more behind the fixes of the standards: ink with an ICC profile is no black before it is converted.
  for (const GmtOldRow& row : kGmtBlackTextFixes) row.Append(keys, visitors.lastFixes);
  understood &= appendLists(GmProfile::kOldChecks, visitors.lastFixes);  // behind all that changes what they look at
  return understood;
}

// Settings are texts, ICC profiles and action lists. Anything else would read as switched off.
bool IsDamaged(const GmProfile& profile) {
  return std::ranges::any_of(profile.GetDataKeys(), [&](const GInternedName& key) {
    GAObject value;
    profile.GetOldKeyObject(key.GetText().ToLong(), value);
    return !value.IsNull() && !value.Is(kGAString) && !value.Is(kGAStream) && !value.Is(kGAArray);
  });
}

}  // namespace

GpetCompileResult GmtConvertProfileByVersion(GOVTable& table, GmProfile& profile) {
  const std::int32_t major = profile.GetMajorVersion();
  if (major != 1 && major != 2) return GpetCompileResult::kUnknownVersion;
  if (IsDamaged(profile)) return GpetCompileResult::kNotUsable;
  // Settings of early releases stand under other keys.
  if (major == 2 && !GmtUpgradeOldKeys(profile)) return GpetCompileResult::kNotUsable;

  GmtOldKeys keys(profile);
  GmtOldVisitors visitors;
  bool understood = true;
  if (major == 1) {
    GmtConvertVersion1(keys, visitors);
  } else {
    understood = ConvertVersion2(keys, visitors);
  }
  if (!understood) return GpetCompileResult::kNotUsable;
  if (keys.IsLossy()) return GpetCompileResult::kLossy;
  AppendInforms(keys, visitors);
  const std::int32_t first = table.GetCount();
  visitors.MoveTo(table);
  if (major == 2 && keys.On(kNoSignOff)) GpetForbidSignOff(table, first);
  return GpetCompileResult::kCompiled;
}

bool GmtIsOldProfileConvertible(GmProfile& profile, bool checkSyntax) {
  GOVTable table;
  if (GmtConvertProfileByVersion(table, profile) != GpetCompileResult::kCompiled) return false;
  GString message;
  std::int32_t line;
  return !checkSyntax || table.CheckSelectionSyntax(message, line, true) == GOVTable::kCorrect;
}
