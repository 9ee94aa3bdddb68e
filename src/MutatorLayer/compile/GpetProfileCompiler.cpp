#include "MutatorLayer/compile/GpetProfileCompiler.h"

#include <algorithm>
#include <optional>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/compile/GpetVariables.h"
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/old/GmtOldProfiles.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

namespace {

// All items but colour management, which comes first, and the General item, which comes last.
constexpr std::int32_t GpetCompileOrder[] = {
    47, 48, 101, 110, 42,  43,  37,  39,  40,  36,  38,  34,  35,  44,  41,  46,  92,  96,  98,  95,  97,  108, 109,
    70, 59, 58,  60,  62,  73,  74,  135, 136, 67,  69,  63,  52,  51,  50,  54,  55,  53,  64,  71,  72,  81,  82,
    83, 84, 106, 105, 100, 103, 142, 121, 122, 123, 139, 126, 127, 128, 129, 130, 131, 124, 125, 6,   111, 112, 137,
    75, 76, 77,  93,  78,  79,  80,  94,  9,   10,  12,  16,  13,  15,  14,  17,  1,   3,   7,   8,   27,  28,  29,
    30, 31, 32,  33,  11,  45,  99,  132, 133, 134, 85,  86,  87,  88,  89,  91,  90,  115, 117, 104, 102, 68,  56,
    49, 61, 57,  113, 114, 118, 116, 120, 107, 2,   4,   5,   18,  19,  20,  23,  21,  24,  25,  22,  26,  119};
static_assert(std::size(GpetCompileOrder) == 137);

constexpr std::int32_t kInformPagesID = 1213, kInformFilterFormatComprID = 1208;

bool IsSelector(const std::unique_ptr<GOVisitorBase>& visitor) {
  return visitor->GetVisitorFamily() == GOVFamily::kSelect;
}

// One of the lists of a run, which knows what is selected at its end.
class ScopedVisitors {
 public:
  void Append(GpetScope scope, GOVisitorList visitors) {
    if (visitors.IsEmpty()) return;
    GpetList list(visitors_, {}, false);
    if (scope != scope_) GpetCreateScopeSelector(scope, list);
    // The next item must never inherit a selection that this one made for itself.
    scope_ = std::ranges::any_of(visitors, IsSelector) ? GpetScope::kOwn : scope;
    for (auto& visitor : visitors) visitors_.Append(std::move(visitor));
  }
  void MoveTo(GOVTable& table) {
    table.AddVisitors(std::exchange(visitors_, {}));
    scope_ = GpetScope::kOwn;
  }

 private:
  GOVisitorList visitors_;
  GpetScope scope_ = GpetScope::kOwn;
};

// Compiles a profile of version 3 that has the values of its variables.
class GpetProfileCompiler {
 public:
  GpetProfileCompiler(GmProfile& profile, GvVariableContext& variables) : profile_(profile), variables_(variables) {}

  GpetCompileResult Run(GOVTable& table) {
    const auto general = GpetLoadOnlyItem(kGpetGeneral, profile_);
    if (!general || !GpetCanReadProfile(profile_, false)) return GpetCompileResult::kNotUsable;
    appliesFixes_ = general->Get<bool>(kGpetApplyFixes);
    logsFixes_ = general->Get<bool>(kGpetReportFixes);
    for (std::int32_t category = kGmStandards; category < kGmNoCategory; ++category) {
      if (GpetIsCategoryRun(profile_, category)) items_.merge(GpetIndexCategoryItems(category, profile_));
    }
    const bool understood = CompileItems(table);
    CompileClosing(table);
    return understood ? GpetCompileResult::kCompiled : GpetCompileResult::kNotUsable;
  }

 private:
  bool CompileItems(GOVTable& table) {
    CompileItem(kGpetColorManagement, true);
    bool understood = CompileSection(GmProfile::kChanges);
    for (const std::int32_t id : GpetCompileOrder) CompileItem(id, appliesFixes_);
    understood &= CompileSection(GmProfile::kChecks);
    MoveListsTo(table);
    return understood;
  }

  void CompileClosing(GOVTable& table) {
    checks_.Append(GpetScope::kAll, Write({}, [](GpetList& list) {
                     list.Inform(kInformPagesID);
                     list.Inform(kInformFilterFormatComprID);
                   }));
    CompileItem(kGpetGeneral, true);
    MoveListsTo(table);
  }

  void CompileItem(std::int32_t id, bool withFixes) {
    for (const auto& item : items_[id]) {
      if (GpetPDFStandardsProblemItem* standard = GpetAsStandardsItem(*item)) {
        standard->ShareFailureFlag(standard->IsPDFX() ? pdfxFailed_ : pdfaFailed_);
      }
      const auto create = [&](auto operation) {
        return Write(GpetItemLoggingFromState(item->GetState()),
                     [&](GpetList& list) { (*item.*operation)(profile_, list); });
      };
      checks_.Append(item->GetCheckScope(), create(&GpetProfileItem::CreateChecks));
      if (!withFixes) continue;
      fixes_.Append(item->GetFixScope(), create(&GpetProfileItem::CreateFixes));
      finalFixes_.Append(GpetScope::kOwn, create(&GpetProfileItem::CreateFinalFixes));
      finalChecks_.Append(GpetScope::kOwn, create(&GpetProfileItem::CreateFinalChecks));
    }
  }

  bool CompileSection(GmProfile::Section section) {
    if (!profile_.IsCategoryOn(kGmActionLists)) return true;
    bool understood = true, endsWithSelector = false;
    for (std::int32_t i = 0; i < profile_.GetEmbeddedActionListCount(section); ++i) {
      if (!profile_.IsEmbeddedActionListEnabled(section, i)) continue;
      const GmActionList* list = profile_.GetEmbeddedActionList(section, i);
      GOVisitorList visitors;
      if (!list || !list->IsValid() || GmtCompileEmbeddedActionList(*list, variables_, visitors) != 0) {
        understood = false;
        continue;
      }
      if (section == GmProfile::kChanges) FollowFixSwitches(visitors);
      if (visitors.IsEmpty()) continue;
      // It works on everything, as it does alone, unless the list before it ends by selecting for it.
      const bool hasSelection = endsWithSelector || IsSelector(visitors[0]);
      endsWithSelector = IsSelector(visitors.GetLast());
      fixes_.Append(hasSelection ? GpetScope::kOwn : GpetScope::kAll, std::move(visitors));
    }
    return understood;
  }

  void FollowFixSwitches(GOVisitorList& visitors) const {
    for (std::int32_t i = visitors.GetCount(); i-- > 0;) {
      if (appliesFixes_) {
        visitors[i]->EnableLogging(logsFixes_ && visitors[i]->GetMode() != GrWarningLevel::kIgnore);
      } else if (visitors[i]->GetVisitorFamily() != GOVFamily::kSettings) {
        visitors.RemoveAt(i);
      }
    }
  }

  template <class Fill>
  GOVisitorList Write(GpetLogging logging, Fill fill) const {
    GOVisitorList visitors;
    GpetList list(visitors, logging, logsFixes_);
    fill(list);
    return visitors;
  }

  void MoveListsTo(GOVTable& table) {
    for (ScopedVisitors* list : {&fixes_, &checks_, &finalFixes_, &finalChecks_}) list->MoveTo(table);
  }

  GmProfile& profile_;
  GvVariableContext& variables_;
  std::map<std::int32_t, GpetItemList> items_;
  bool appliesFixes_ = false, logsFixes_ = false;
  const std::shared_ptr<bool> pdfxFailed_ = std::make_shared<bool>(false), pdfaFailed_ = std::make_shared<bool>(false);
  ScopedVisitors fixes_, checks_, finalFixes_, finalChecks_;
};

void CopyWithDate(GmProfile* target, const GmProfile& content, const GmProfile& original) {
  if (!target) return;
  GDateTime date = GDateTime::Now();
  original.GetLastChanged(date);
  target->CopyFrom(content);
  target->SetLastChanged(date);
}

}  // namespace

GpetCompileResult GpetCompileProfile(GOVTable& table, GmProfile& profile, GvVariableContext& variables,
                                     GmProfile* compiled) {
  const std::int32_t major = profile.GetMajorVersion();
  if (major < 1 || major > kGpetMajorVersion) return GpetCompileResult::kUnknownVersion;

  GpetCompileResult result = GpetCompileResult::kVariablesFailed;
  if (major < 3) {
    result = GmtConvertProfileByVersion(table, profile);
  } else if (!GpetProfileUsesVariables(profile)) {
    result = GpetProfileCompiler(profile, variables).Run(table);
  } else if (const GmAcquiredProfile copy; copy.IsValid() && copy.GetProfile()->CopyFrom(profile) &&
                                           GpetApplyProfileVariables(variables, *copy.GetProfile())) {
    CopyWithDate(compiled, *copy.GetProfile(), profile);
    return GpetProfileCompiler(*copy.GetProfile(), variables).Run(table);
  }
  CopyWithDate(compiled, profile, profile);
  return result;
}

GpetCompiles GpetTestProfileCompiles(GmProfile& profile, bool checkSyntax) {
  const std::int32_t major = profile.GetMajorVersion();
  if (major < 1 || major > kGpetMajorVersion) return GpetCompiles::kNo;
  if (major < 3) return GmtIsOldProfileConvertible(profile, checkSyntax) ? GpetCompiles::kYes : GpetCompiles::kNo;
  if (GpetProfileUsesVariables(profile)) return GpetCompiles::kNeedsVariables;

  GvVariableContext variables(false);
  GOVTable table;
  if (GpetProfileCompiler(profile, variables).Run(table) != GpetCompileResult::kCompiled) return GpetCompiles::kNo;
  GString message;
  std::int32_t line;
  const bool isWrong = checkSyntax && table.CheckSelectionSyntax(message, line, true) != GOVTable::kCorrect;
  return isWrong ? GpetCompiles::kNo : GpetCompiles::kYes;
}
