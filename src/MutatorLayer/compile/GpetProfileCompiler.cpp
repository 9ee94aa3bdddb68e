/*
 * Turns a profile into visitors at the end of a table. Major versions below 3 go to the older
 * conversion; a later one is compiled as it stands or, if it uses variables, as a copy that has
 * their values. The compiler indexes the items of the categories that are run, lets them write
 * into five scoped lists and moves these to the table. It does so once for the ordinary items and
 * embedded lists, and once more for the closing ones. Order carries meaning throughout, since a
 * fix changes what later visitors find.
 */
#include "MutatorLayer/compile/GpetProfileCompiler.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "MutatorLayer/compile/GpetEmbeddedActionLists.h"
#include "MutatorLayer/compile/GpetProfileUpgrade.h"
#include "MutatorLayer/compile/GpetVariables.h"
#include "MutatorLayer/itemcore/GpetPDFStandardsItems.h"
#include "MutatorLayer/itemcore/GpetScopedVisitors.h"
#include "MutatorLayer/old/GmtOldProfiles.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "VariablesCoreLayer/engine/GvVariableContext.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

namespace {

// All items but colour management, which comes first, and the General item, which comes last. Black text is seen to
// before colours become CMYK: by an ICC profile it becomes a mix of inks, which nothing takes for black any more.
// Profiles are given to what colors have become, since some conversions leave alone what has one, but before the items
// that allow no color with a profile.
// Resampled images keep the filter that they have got before; what loses detail is compressed last.
constexpr std::int32_t GpetCompileOrder[] = {
    47, 48, 101, 110, 42,  43,  41,  37,  39,  40,  36,  38,  34,  35,  44,  46,  92,  96,  98,  95,  97,  108, 109,
    70, 59, 58,  60,  62,  135, 136, 67,  69,  63,  52,  51,  106, 50,  54,  55,  53,  73,  74,  64,  71,  72,  81,
    82, 83, 84,  105, 100, 103, 142, 121, 122, 123, 139, 126, 127, 128, 129, 130, 131, 124, 125, 6,   111, 112, 137,
    75, 76, 77,  93,  78,  79,  80,  94,  9,   10,  12,  16,  13,  15,  14,  17,  1,   3,   7,   8,   27,  28,  29,
    30, 31, 32,  33,  11,  45,  99,  132, 133, 134, 85,  86,  87,  88,  89,  91,  90,  115, 117, 104, 102, 68,  56,
    49, 61, 57,  113, 114, 118, 116, 120, 107, 2,   4,   5,   18,  19,  20,  23,  21,  24,  25,  22,  26,  119};
// The count guards against a number lost or doubled in an edit. A lost one would leave its items
// uncompiled without any error; a doubled one would compile them twice.
static_assert(std::size(GpetCompileOrder) == 137);

// The items that take annotations away, or keep them from being printed.
constexpr std::int32_t kAnnotationItems[] = {kGpetAnnotationsTextType,    kGpetAnnotationsOtherType,     123, 139,
                                             kGpetOtherObjectsFormFields, kGpetAnnotationInPrintableArea};

constexpr std::int32_t kInformPagesID = 1213, kInformFilterFormatComprID = 1208;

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
      // merge takes over just the IDs that items_ does not have yet, so this relies on each ID
      // belonging to one category.
      if (GpetIsCategoryRun(profile_, category)) items_.merge(GpetIndexCategoryItems(category, profile_));
    }
    // The table may already hold lines from before. GpetForbidSignOff gets the place where those
    // of this profile begin.
    const std::int32_t first = table.GetCount();
    const bool understood = CompileItems(table);
    CompileClosing(table);
    if (!general->Get<bool>(kGpetAllowSignOff)) GpetForbidSignOff(table, first);
    return understood ? GpetCompileResult::kCompiled : GpetCompileResult::kNotUsable;
  }

 private:
  bool CompileItems(GOVTable& table) {
    // Passes true, so colour management writes its fixes even when the profile does not apply
    // fixes.
    CompileItem(kGpetColorManagement, true);
    // The lists for changes go behind colour management and ahead of all the other items' fixes.
    bool understood = CompileSection(GmProfile::kChanges, fixes_);
    for (const std::int32_t id : GpetCompileOrder) {
      CompileItem(id, appliesFixes_);
      if (id == kGpetPageSize && appliesFixes_) CompileFrameFixes();  // it is the last that changes sizes
    }
    // Comes after the loop, so that these stand behind the last fixes of the ordinary items.
    if (appliesFixes_) CompileStreamFixes();
    // These checks go into lastFixes_, which enters the table after fixes_ and before checks_. The
    // &= compiles them even if the lists for changes were not understood.
    understood &= CompileSection(GmProfile::kChecks, lastFixes_);  // behind all that changes what they look at
    MoveListsTo(table);
    return understood;
  }

  void CompileClosing(GOVTable& table) {
    // The five lists are filled a second time from here, so MoveTo must have left them empty;
    // otherwise the first round would enter the table twice.
    checks_.Append(GpetScope::kAll, Write({}, [](GpetList& list) {
                     list.Inform(kInformPagesID);
                     list.Inform(kInformFilterFormatComprID);
                   }));
    CompileItem(kGpetGeneral, true);
    MoveListsTo(table);
  }

  void CompileItem(std::int32_t id, bool withFixes) {
    // CompileAnnotationFixes has written the fixes of these items ahead of their turn. When the
    // turn comes, they add their checks and nothing more.
    if (annotationsAreFixed_ && std::ranges::count(kAnnotationItems, id) > 0) withFixes = false;
    // CompileAnnotationFixes may add entries to items_ while this loop runs. A std::map keeps
    // references to its other elements valid then, so the loop can go on.
    for (const auto& item : items_[id]) {
      GpetPDFStandardsProblemItem* const standard = GpetAsStandardsItem(*item);
      if (standard) {
        // All items of one kind of standard share one flag, so a failure noted through one of them
        // is there for the others.
        standard->ShareFailureFlag(standard->IsPDFX() ? pdfxFailed_ : pdfaFailed_);
      }
      const auto create = [&](auto operation) {
        return Write(GpetItemLoggingFromState(item->GetState()),
                     [&](GpetList& list) { (*item.*operation)(profile_, list); });
      };
      // Checks are written whether or not fixes are wanted; what follows depends on withFixes.
      checks_.Append(item->GetCheckScope(), create(&GpetProfileItem::CreateChecks));
      if (!withFixes) continue;
      GOVisitorList fixes = create(&GpetProfileItem::CreateFixes);
      // The standard's fixes are made first, to see whether there are any, but appended only after
      // those of the annotation items. A standard without fixes pulls nothing forward and leaves
      // those items to their own place in the order.
      if (standard && !fixes.IsEmpty() && !annotationsAreFixed_) CompileAnnotationFixes();
      fixes_.Append(item->GetFixScope(), std::move(fixes));
      lastFixes_.Append(GpetScope::kOwn, create(&GpetProfileItem::CreateLastFixes));
      finalFixes_.Append(GpetScope::kOwn, create(&GpetProfileItem::CreateFinalFixes));
      finalChecks_.Append(GpetScope::kOwn, create(&GpetProfileItem::CreateFinalChecks));
    }
  }

  // The fixes of a standard make annotations part of the page, or have them printed: what is to go must go before.
  void CompileAnnotationFixes() {
    for (const std::int32_t id : kAnnotationItems) {
      for (const auto& item : items_[id]) {
        fixes_.Append(item->GetFixScope(), Write(GpetItemLoggingFromState(item->GetState()),
                                                 [&](GpetList& list) { item->CreateFixes(profile_, list); }));
      }
    }
    // Makes this happen once, even if several standards items have fixes.
    annotationsAreFixed_ = true;
  }

  void CompileFrameFixes() {
    for (const auto& item : items_[kGpetPDFXCompliancy]) {
      fixes_.Append(GpetScope::kOwn, Write(GpetItemLoggingFromState(item->GetState()),
                                           [&](GpetList& list) { item->CreateFrameFixes(profile_, list); }));
    }
  }

  void CompileStreamFixes() {
    for (const std::int32_t id : {kGpetPDFXCompliancy, kGpetPDFACompliancy}) {
      for (const auto& item : items_[id]) {
        lastFixes_.Append(GpetScope::kOwn, Write(GpetItemLoggingFromState(item->GetState()), [&](GpetList& list) {
                            // The cast is used without a test, so the items under both IDs have to
                            // be standards items.
                            GpetAsStandardsItem(*item)->CreateStreamFixes(list);
                          }));
      }
    }
  }

  bool CompileSection(GmProfile::Section section, GpetScopedVisitors& visitors) {
    // A profile with the category off has nothing to misunderstand, so the answer is true and its
    // lists are not looked at.
    return !profile_.IsCategoryOn(kGmActionLists) ||
           GpetAppendEmbeddedActionLists(profile_, section, {appliesFixes_, logsFixes_}, variables_, visitors);
  }

  template <class Fill>
  GOVisitorList Write(GpetLogging logging, Fill fill) const {
    GOVisitorList visitors;
    GpetList list(visitors, logging, logsFixes_);
    fill(list);
    return visitors;
  }

  void MoveListsTo(GOVTable& table) {
    // The order of these five is the order of work: checks see the document after the fixes and
    // last fixes, and final checks see what the final fixes leave.
    for (GpetScopedVisitors* list : {&fixes_, &lastFixes_, &checks_, &finalFixes_, &finalChecks_}) list->MoveTo(table);
  }

  GmProfile& profile_;
  GvVariableContext& variables_;
  std::map<std::int32_t, GpetItemList> items_;
  bool appliesFixes_ = false, logsFixes_ = false, annotationsAreFixed_ = false;
  const std::shared_ptr<bool> pdfxFailed_ = std::make_shared<bool>(false), pdfaFailed_ = std::make_shared<bool>(false);
  GpetScopedVisitors fixes_, lastFixes_, checks_, finalFixes_, finalChecks_;
};

void CopyWithDate(GmProfile* target, const GmProfile& content, const GmProfile& original) {
  if (!target) return;
  // Now is what remains if the original has no date to give.
  GDateTime date = GDateTime::Now();
  original.GetLastChanged(date);
  target->CopyFrom(content);
  // Set after CopyFrom, which could otherwise replace it. The date is the original's, because the
  // content may be a copy that was changed by filling in variables.
  target->SetLastChanged(date);
}

}  // namespace

GpetCompileResult GpetCompileProfile(GOVTable& table, GmProfile& profile, GvVariableContext& variables,
                                     GmProfile* compiled) {
  const std::int32_t major = profile.GetMajorVersion();
  if (major < 1 || major > kGpetMajorVersion) return GpetCompileResult::kUnknownVersion;

  // Remains the answer if the profile uses variables and either the copy cannot be made or the
  // values cannot be applied. `compiled` then gets the profile as it is.
  GpetCompileResult result = GpetCompileResult::kVariablesFailed;
  if (major < 3) {
    result = GmtConvertProfileByVersion(table, profile);
  } else if (!GpetProfileUsesVariables(profile)) {
    result = GpetProfileCompiler(profile, variables).Run(table);
  } else if (const GmAcquiredProfile copy; copy.IsValid() && copy.GetProfile()->CopyFrom(profile) &&
                                           GpetApplyProfileVariables(variables, *copy.GetProfile())) {
    // The values went into the copy, so the caller's profile keeps its variables and can be
    // compiled again with other values.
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

  // The test does a full compilation into a table of its own, which is thrown away, so it finds
  // what GpetCompileProfile would find.
  GvVariableContext variables(false);
  GOVTable table;
  if (GpetProfileCompiler(profile, variables).Run(table) != GpetCompileResult::kCompiled) return GpetCompiles::kNo;
  GString message;
  std::int32_t line;
  // A wrong selection shows only when all visitors stand in the table, which is why this comes
  // after the compilation.
  const bool isWrong = checkSyntax && table.CheckSelectionSyntax(message, line, true) != GOVTable::kCorrect;
  return isWrong ? GpetCompiles::kNo : GpetCompiles::kYes;
}
