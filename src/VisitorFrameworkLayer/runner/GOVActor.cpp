#include "VisitorFrameworkLayer/runner/GOVActor.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/core/GOSelectionMarks.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/layers/GOOCGroup.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"
#include "VisitorFrameworkLayer/frame/GOVDocumentEnd.h"
#include "VisitorFrameworkLayer/frame/GOVPageLooks.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "VisitorFrameworkLayer/base/GOVKnownFailures.h"
#include "VisitorFrameworkLayer/frame/GOPartialPDFXCheck.h"
#include "VisitorFrameworkLayer/runner/GOVKeptSelection.h"
#include "VisitorFrameworkLayer/runner/GOVPageList.h"
#include "VisitorFrameworkLayer/runner/GOVSelectionHeirs.h"
#include "VisitorFrameworkLayer/runner/GOVSeparateAnnotations.h"
#include "VisitorFrameworkLayer/runner/GOVSteps.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"
#include "VisitorFrameworkLayer/runner/GOVUnseenWork.h"
#include "VisitorFrameworkLayer/runner/GOVisitorBlock.h"

namespace {

const GText kCriticalFailure{4301007, "Critical PDF failure"};
const GText kUnreadablePages{4301006, "Critical PDF failure: %[]FailureDescription%"};
const GText kPageCountIsWrong{4301005, "the number of pages is not that of the page tree"};
const GText kPageIsUnreadable{4301004, "page %1 cannot be read"};
const GText kMayNotEditContent{4301008, "Not allowed to edit the page content"};

constexpr std::string_view kOptimization = "ActionList_Optimization";
constexpr double kGreatestPassShare = 0.05, kGreatestSaveShare = 0.1;
// Not after each page: fonts and profiles that every other page uses would be read again and again.
constexpr std::int32_t kPagesBetweenReleases = 8;
// A page tree that fails so often in a row only claims to have more pages.
constexpr std::int32_t kMostMissingPages = 100;

std::unique_ptr<GOVActor> currentActor;

void AppendDump(const GPathName& path, const GOVTable& table, std::int32_t countBefore) {
  constexpr std::size_t kRuleLength = 52, kNameColumn = 30;
  GBuffer now;
  GDateTime::Now().ToPDFString(now);
  std::string text = "\n\n" + std::string(kRuleLength, '#') + '\n' + now.ToStdString() + '\n';
  for (const std::unique_ptr<GOVisitorBase>& visitor : table.GetVisitors()) {
    if (const auto* block = dynamic_cast<const GOVisitorBlock*>(visitor.get())) {
      for (const GString& line : block->Dump()) text += line.ToUTF8() + '\n';
    } else {
      std::string id = "ID: " + std::to_string(visitor->GetVisitorID());
      id.resize(kNameColumn, ' ');
      text += id + ": " + visitor->GetName().ToUTF8() + '\n';
    }
  }
  text += "Reduced amount of visitors: " + std::to_string(table.GetCount()) + '/' + std::to_string(countBefore) + '\n';
  GFileOutStream file(path, false);
  file.Skip(file.GetLength());
  file.WriteBytes(text.data(), static_cast<std::int32_t>(text.size()));
  file.Close();
}

// Selectors, and what else only has a bearing on others.
bool PreparesOthers(const GOVisitorBase& visitor) {
  const GOVFamily family = visitor.GetVisitorFamily();
  return family == GOVFamily::kSelect || family == GOVFamily::kSettings || family == GOVFamily::kGroup;
}

// An entry may be a block of several visitors.
template <class Call>
void ForEachPreparing(GOVisitorBase& entry, Call call) {
  if (const auto* block = dynamic_cast<const GOVisitorBlock*>(&entry)) {
    for (const std::unique_ptr<GOVisitorBase>& child : block->GetChildren()) {
      if (PreparesOthers(*child)) call(*child);
    }
  } else if (PreparesOthers(entry)) {
    call(entry);
  }
}

// The selection also serves the next part of the list, which wants the kinds.
void Compile(GOVTable& table, const GOObjectTypeSet& wantedBehind) {
  const std::int32_t countBefore = table.GetCount();
  GOVUnseenWork::KeepSelectorsOutOfContents(table.GetVisitors(), wantedBehind);
  GOVUnseenWork::KeepSelectorsFromSubPaths(table.GetVisitors(), wantedBehind);
  if (!GPrefRegistry::GetBool(kOptimization, "DisableCombineSelect")) table.CombineSelectOperators();
  const bool group = !GPrefRegistry::GetBool(kOptimization, "DisableGroup");
  for (std::int32_t i = 0; i < table.GetCount(); ++i) {
    const std::int32_t count = group ? GOVisitorBlock::CountSharedTraversal(table.GetVisitors(), i) : 1;
    GOVisitorBase& first = *table.GetVisitors()[i];
    // Also alone, a check that goes by size sees patterns in each size only in a block.
    if (count < 2 && (first.ModifiesDocument() || !first.GetProcessingStrategy().GetGoesBySize())) continue;
    GOVisitorList children;
    while (children.GetCount() < count) children.Append(table.TakeVisitor(i));
    auto block = std::make_unique<GOVisitorBlock>(std::move(children));
    if (GPrefRegistry::GetBool(kOptimization, "DisableJump")) block->DisableJumps();
    table.InsertVisitor(i, std::move(block));
  }
  if (const GPathName dump = GPrefRegistry::GetPath(kOptimization, "Dump"); !dump.IsEmpty())
    AppendDump(dump, table, countBefore);
}

// Files one failure of the run itself, which is no visitor's.
class RunFailure final : public GrDefaultLogging {
 public:
  explicit RunFailure(const GText& message) : GrDefaultLogging(GrWarningLevel::kEnforce), message_(message) {}
  void Log() {
    MakeConstants();
    LogInstance();
  }
  void Log(const GString& reason) {
    AssignUniqueNumber();
    Log();
    if (HasRecord()) LogValue("FailureDescription"_name, std::make_unique<GrValueString>(reason));
  }
  std::int32_t GetActionID() const override { return GOVisitorBase::kNoID; }
  GrCategory GetCategory() const override { return GrCategory::kFailure; }

 private:
  void CreateMessages() override { SetContextMessage(message_); }

  GText message_;
};

[[noreturn]] void ThrowUnreadablePage(std::int32_t index) {
  throw GCustomException(GOCode::kPageNotFound, kPageIsUnreadable.Format(index + 1));
}

// Keeps the report contexts of a run apart from those around it.
class ReportContexts : GNonCopyable {
 public:
  ReportContexts() {
    if (GrReportDatabase* database = GrReportDatabase::Current()) store_ = &database->GetRecordStore();
    if (store_) floorBefore_ = store_->RaiseReportContextFloor();
  }
  ~ReportContexts() {
    Reset();
    if (store_) store_->RestoreReportContextFloor(floorBefore_);
  }
  // A page that begins or ends in the middle of the list has seen half a bracket.
  void Reset() {
    if (store_) store_->ResetReportContexts();
  }

 private:
  GrRecordStore* store_ = nullptr;
  std::int32_t floorBefore_ = 0;
};

// One pass over the pages with a list, or with a part of one.
class ListRun final : GReceiver<GOPageTreeEdit> {
 public:
  // The selection is kept when there is somebody to keep it. `areMarksWanted`: by the next parts.
  ListRun(GODocument& document, GOVTable table, const GOVScope& scope, GOVKeptSelection* selection, bool areMarksWanted)
      : document_(document),
        table_(std::move(table)),
        scope_(scope),
        selection_(selection),
        areMarksWanted_(areMarksWanted),
        pageCount_(document.GetPageCount()),
        pages_(pageCount_) {
    Subscribe(kGODidEditPageTree);
  }
  void Run();
  // The same pages as the next pass finds them, with those that were inserted.
  GOVScope GetScopeBehind();

 private:
  void Receive(std::intptr_t, const GOPageTreeEdit& edit) override;
  std::int32_t GetCount() const { return table_.GetCount(); }
  template <class Call>
  void WithEntry(std::int32_t index, Call call);
  template <class Visit>
  void VisitWith(std::int32_t index, double share, Visit visit);
  template <class Work>
  void Between(void (GOVisitorBase::*begin)(), void (GOVisitorBase::*end)(), Work work);
  template <class Work>
  void GuardPage(Work work);

  void ProcessPages();
  void ShowLayers(GOVisitorBase& entry);
  void ProcessPageLoop(std::int32_t expected);
  void ProcessPage(GOPage& page, std::int32_t firstVisitor);
  void ShowPage(GOPage& page, GOVisitorBase& entry);
  void GiveSelectionToNewObjects(GOPage& page, std::int32_t entry, std::uint32_t before);
  bool IsInScope(const GOVPageList::Page& page) const;
  std::int32_t CountPagesInScope() const;
  void FailAll();

  GODocument& document_;
  GOVTable table_;
  const GOVScope& scope_;
  GOVKeptSelection* const selection_;
  const bool areMarksWanted_;
  const std::int32_t pageCount_;  // before the run
  GOVPageList pages_;
  std::vector<GOObjectTypeSet> wantedBehind_;  // for each entry: what those behind it see, also in the next parts
  std::int32_t currentEntry_ = 0;
  std::unordered_set<const GOOCGroup*> shownLayers_;
  ReportContexts contexts_;
  GOVKnownFailures failures_;
  RunFailure critical_{kCriticalFailure}, unreadable_{kUnreadablePages}, forbidden_{kMayNotEditContent};
};

void ListRun::Receive(std::intptr_t, const GOPageTreeEdit& edit) {
  if (edit.doc != document_.GetGADocRef()) return;
  if (edit.count > 0) {
    pages_.Insert(currentEntry_, edit.index, edit.count);
  } else {
    pages_.Remove(currentEntry_, edit.index);
  }
}

// Calls an entry of the list while the document shows the pages that it sees; a failure goes to its handler.
template <class Call>
void ListRun::WithEntry(std::int32_t index, Call call) {
  GOVisitorBase& entry = *table_.GetVisitors()[index];
  currentEntry_ = index;
  document_.SetPageIndexMap(pages_.GetMap(index));
  GOVThenAlways([&] { entry.Guard([&] { call(entry); }); }, [&] { document_.SetPageIndexMap(nullptr); });
}

template <class Visit>
void ListRun::VisitWith(std::int32_t index, double share, Visit visit) {
  WithEntry(index, [&](GOVisitorBase& entry) {
    const GProgressScope progress(share);
    entry.MakeConstants();
    GOVThenAlways([&] { visit(entry); }, [&] { entry.OnLogged(); });
  });
}

// Every entry that got `begin` gets `end`, however the work ends.
template <class Work>
void ListRun::Between(void (GOVisitorBase::*begin)(), void (GOVisitorBase::*end)(), Work work) {
  std::int32_t begun = 0;
  GOVThenAlways(
      [&] {
        while (begun < GetCount()) WithEntry(begun++, [&](GOVisitorBase& entry) { (entry.*begin)(); });
        work();
      },
      [&] { GOVForAll(begun, [&](std::int32_t i) { WithEntry(i, [&](GOVisitorBase& entry) { (entry.*end)(); }); }); });
}

// For work on a page that is no single entry's.
template <class Work>
void ListRun::GuardPage(Work work) {
  try {
    work();
  } catch (const GException& exception) {
    FailAll();
    contexts_.Reset();
    if (exception.GetCode() == GOCode::kContentNotGenerated) {
      critical_.Log();
    } else if (exception.GetCode() == GOCode::kPageNotFound) {
      unreadable_.Log(exception.GetText());
    } else if (exception.GetCode() == GOCode::kMayNotModify) {
      forbidden_.Log();
    } else if (GetCount() > 0) {
      table_.GetVisitors()[0]->GetExceptionHandler().HandleCurrent();
    } else {
      throw;
    }
  }
}

void ListRun::FailAll() {
  for (const std::unique_ptr<GOVisitorBase>& entry : table_.GetVisitors()) entry->OnFailure();
}

void ListRun::Run() {
  table_.ExpandVisitors();
  const std::uint32_t permissions = document_.GetGADocRef().GetPermissions();
  if (!(permissions & kGOFullAccess) && table_.RemoveVisitorsNotPermitted(permissions)) forbidden_.Log();
  GOVUnseenWork::DropMarks(table_, areMarksWanted_);
  // What only works on the selection behind the last action does so for nobody.
  while (!selection_ && GetCount() > 1 && dynamic_cast<const GOVStackOperator*>(table_.GetVisitors().GetLast().get()))
    table_.TakeVisitor(GetCount() - 1);
  const GOObjectTypeSet wantedByNextParts = selection_ ? selection_->GetKinds() : GOVKinds::kNone;
  Compile(table_, wantedByNextParts);
  wantedBehind_.assign(GetCount(), wantedByNextParts);
  for (std::int32_t i = GetCount() - 1; i > 0; --i)
    wantedBehind_[i - 1] = wantedBehind_[i] | table_.GetVisitors()[i]->GetProcessingStrategy().GetTypeMask();
  Between(&GOVisitorBase::BeginRun, &GOVisitorBase::EndRun, [&] { ProcessPages(); });
}

GOVScope ListRun::GetScopeBehind() {
  if (!scope_.HasPageRange() || scope_.GetPageRange().IsAll()) return scope_;
  GRangeSet pages;
  for (const GOVPageList::Page& page : pages_.GetTaken()) {
    if (IsInScope(page)) pages.AddValue(page.position);
  }
  return GOVScope(pages);
}

void ListRun::ProcessPages() {
  const GProgressScope all(1);
  const std::int32_t expected = CountPagesInScope();
  const double passShare = std::min(1 / (expected + 2.0), kGreatestPassShare);
  const auto pass = [&](auto visit) {
    const GProgressScope progress(passShare);
    contexts_.Reset();
    for (std::int32_t i = 0; i < GetCount(); ++i) VisitWith(i, 1.0 / GetCount(), visit);
  };
  const auto passes = [&] {
    pass([&](GOVisitorBase& entry) {
      entry.Guard([&] { entry.VisitDocument(document_); });
      ShowLayers(entry);
    });
    if (selection_) selection_->Keep(document_);
    {
      const GProgressScope progress(1 - 2 * passShare);
      ProcessPageLoop(expected);
    }
    pass([&](GOVisitorBase& entry) {
      entry.Guard([&] { entry.EndVisitDocument(document_); });
      entry.GetProcessingStrategy().ClearTables();
    });
  };
  document_.BeginRun();
  GOVThenAlways(passes, [&] { document_.EndRun(); });
}

void ListRun::ShowLayers(GOVisitorBase& entry) {
  GOOCProperties* const layers = document_.GetOCProperties();
  for (GOOCGroup* layer : layers ? layers->GetGroups() : GTable<GOOCGroup*>()) {
    // Added pages bring layers. Those behind go by what the entries in front select, here as on the pages.
    const std::int32_t missed = shownLayers_.insert(layer).second ? currentEntry_ : 0;
    for (std::int32_t i = 0; i < missed; ++i)
      ForEachPreparing(*table_.GetVisitors()[i], [&](GOVisitorBase& visitor) { layer->Accept(visitor); });
    layer->Accept(entry);
  }
}

bool ListRun::IsInScope(const GOVPageList::Page& page) const {
  return page.insertedBy >= 0 || !scope_.HasPageRange() || scope_.GetPageRange().Contains(page.original);
}

std::int32_t ListRun::CountPagesInScope() const {
  if (pageCount_ <= 0 || !scope_.HasPageRange() || scope_.GetPageRange().IsAll()) return std::max(pageCount_, 0);
  GRangeSet existing;
  existing.AddCount(0, pageCount_);
  return GRangeSet(scope_.GetPageRange(), existing).GetCount();
}

void ListRun::ProcessPageLoop(std::int32_t expected) {
  // Pages that the document's count leaves out would pass unseen.
  const auto tree = GOPageTree::For(document_.GetGADocRefConst());
  GuardPage([&] {
    if (pageCount_ < 0 || tree->GetPage(std::max(document_.GetPageCount(), 0)).IsValid())
      throw GCustomException(GOCode::kPageNotFound, kPageCountIsWrong.ToString());
  });
  const GRangeSet& range = scope_.GetPageRange();
  const bool isWhole = !scope_.HasPageRange() || range.IsAll();
  std::int32_t lowest = 0, highest = 0, known = -1;
  range.GetBounds(lowest, highest);
  std::int32_t started = 0, missing = 0;
  while (const std::optional<GOVPageList::Page> next = pages_.TakeNext(isWhole ? INT32_MAX : highest)) {
    if (!IsInScope(*next)) {
      // The tree may claim any number of pages in front of the next one that is wanted.
      if (next->original <= known) continue;
      known = range.GetNext(next->original);
      if (tree->GetPage(next->position + (known - next->original)).IsValid()) continue;
      return GuardPage([&] { ThrowUnreadablePage(known); });
    }
    const GProgressScope progress(started++ < expected ? 1.0 / expected : 0);
    GSharedObject<GOPage> page;
    GuardPage([&] {
      try {
        page = document_.GetPage(next->position);
      } catch (const GOSimpleException& exception) {
        if (exception.GetCode() != GOCode::kPageNotFound) throw;
        ThrowUnreadablePage(next->position);
      }
    });
    missing = page ? 0 : missing + 1;
    if (missing == kMostMissingPages) return;
    if (!page) continue;
    const auto process = [&] {
      const auto pageGuard = GOContextGuard::GOContextGuardPage(page.Get());
      contexts_.Reset();
      failures_.Forget();
      Between(&GOVisitorBase::BeforePage, &GOVisitorBase::AfterPage, [&] { ProcessPage(*page, next->insertedBy + 1); });
      if (started % kPagesBetweenReleases == 0) GOObjectFactory::GetInstance()->ReleaseUnused(document_.GetGADocRef());
    };
    // After an abort this also drops what was changed and not yet written, which the next run would write.
    GOVThenAlways(process, [&] {
      page.Reset();
      document_.PurgePageCache();
    });
  }
  if (!range.IsAll() && highest >= pageCount_ && highest >= 0 && highest != GRangeSet::kOpenEnd) {
    throw GOSimpleException(GOCode::kPageNotFound);
  }
}

void ListRun::ShowPage(GOPage& page, GOVisitorBase& entry) {
  GOVThenAlways([&] { page.Accept(entry); },
                [&] {
                  entry.GetProcessingStrategy().ClearProcessed();
                  entry.GetProcessingStrategy().ForgetSharedObjects();
                });
}

void ListRun::GiveSelectionToNewObjects(GOPage& page, std::int32_t entry, std::uint32_t before) {
  const GOPageContent* const content = page.GetLoadedContent();
  if (!content || !content->IsModified() || GOVSelectionHeirs::GetCreationNumber() == before + 1) return;
  const GProgressScope progress(0);  // the share of this page belongs to the entries
  GOVSelectionHeirs heirs(before, wantedBehind_[entry]);
  page.Accept(heirs);
}

void ListRun::ProcessPage(GOPage& page, std::int32_t firstVisitor) {
  const double saveShare = std::min(1.0 / (GetCount() + 1), kGreatestSaveShare);
  for (std::int32_t i = 0; i < GetCount(); ++i) {
    const std::uint32_t before = GOVSelectionHeirs::GetCreationNumber();
    const bool isLast = !wantedBehind_[i].Meets(GOVKinds::kEverything - GOVKinds::kDocument);
    const GOSelectionMarks::LastAction scope(isLast);
    VisitWith(i, (1 - saveShare) / GetCount(), [&](GOVisitorBase& entry) {
      if (i >= firstVisitor) return ShowPage(page, entry);
      // Those in front of the one that inserted the page have no work here, but those behind go by what they select.
      ForEachPreparing(entry, [&](GOVisitorBase& visitor) { ShowPage(page, visitor); });
    });
    if (pages_.IsTakenPageRemoved()) return;
    if (!isLast && table_.GetVisitors()[i]->ModifiesDocument()) GiveSelectionToNewObjects(page, i, before);
  }
  if (selection_) selection_->Keep(page);
  const GProgressScope progress(saveShare);
  GuardPage([&] { page.UpdateContent(true); });
}

bool MayRun(const GOVisitorBase& visitor, std::uint32_t permissions) {
  return (permissions & kGOFullAccess) || (visitor.GetActionFlags() & ~permissions) == 0;
}

// The entries of a list that belong together: from the first to the last one of a set that tests a standard. What the
// set has found must still be known at its end.
class StandardSets {
 public:
  void Add(std::int32_t entry, const GOVisitorBase& visitor) {
    const auto* member = dynamic_cast<const GOPDFXSupport::GOPartialPDFXCheck*>(&visitor);
    if (!member || !member->HasFailureFlag()) return;
    sets_.try_emplace(member->GetFailureFlag().get(), entry, entry).first->second.second = entry;
  }
  // The last place up to `entry` where a list can be parted.
  std::int32_t FindGap(std::int32_t entry) const {
    const auto isParted = [&](const auto& set) { return set.second.first < entry && entry <= set.second.second; };
    for (auto set = sets_.begin(); set != sets_.end();) {
      set = std::find_if(sets_.begin(), sets_.end(), isParted);
      if (set != sets_.end()) entry = set->second.first;
    }
    return entry;
  }

 private:
  std::unordered_map<const bool*, std::pair<std::int32_t, std::int32_t>> sets_;
};

// What visitors of one part go by and change. One that goes by the looks of the pages, but wants to see no more than
// the document, acts before any page: all behind it find what it did, and those in front must have seen the pages by
// then. Whatever changes the document comes after those in front that answer at its end.
struct PartFacts {
  static constexpr std::uint32_t kSeenPages = 1u << 31;

  void Add(GOVisitorBase& visitor) {
    const GOObjectTypeSet& kinds = visitor.GetProcessingStrategy().GetTypeMask();
    const bool seesPages = kinds.Meets(GOVKinds::kEverything - GOVKinds::kDocument);
    const GOVFamily family = visitor.GetVisitorFamily();
    needs |= visitor.GetNeededFacts() & ~GOVFacts::kDocumentEnd;
    if (visitor.ModifiesDocument()) needs |= GOVFacts::kDocumentEnd;
    if (seesPages) needs |= GOVFacts::kShownLayers;
    changes |= visitor.GetNeededFacts() & GOVFacts::kDocumentEnd;
    if (seesPages && (family == GOVFamily::kCheck || family == GOVFamily::kInform)) changes |= kSeenPages;
    if (visitor.ModifiesDocument() && !(visitor.GetChangedFacts() & GOVFacts::kKeepsPageLooks))
      changes |= GOVFacts::kPageLooks;
    if (seesPages || (visitor.GetNeededFacts() & GOVFacts::kOthers) == 0) {
      changes |= visitor.GetChangedFacts();
    } else if (visitor.ModifiesDocument()) {
      needs |= kSeenPages;
    }
  }

  std::uint32_t needs = 0, changes = 0;
};

// Where a part of the list has to begin because of what one of its visitors goes by.
std::vector<std::int32_t> FindParts(const GOVisitorList& list, std::uint32_t permissions) {
  std::vector<PartFacts> facts(list.GetCount());
  StandardSets sets;
  for (std::int32_t i = 0; i < list.GetCount(); ++i) {
    GOVisitorList expanded;
    list[i]->ExpandInto(expanded);
    for (const std::unique_ptr<GOVisitorBase>& visitor : expanded) {
      sets.Add(i, *visitor);
      if (MayRun(*visitor, permissions)) facts[i].Add(*visitor);
    }
  }
  std::vector<std::int32_t> starts = {0};
  for (std::int32_t i = 0; i < list.GetCount(); ++i) {
    const std::int32_t gap = sets.FindGap(i);
    std::uint32_t changed = 0;
    for (std::int32_t k = starts.back(); k < gap; ++k) changed |= facts[k].changes;
    if (facts[i].needs & changed) starts.push_back(gap);
  }
  return starts;
}

// The selectors in front of `start` whose answers still matter to somebody behind it stand from here on.
std::int32_t FindNeededSelectors(const GOVisitorList& list, std::int32_t start) {
  std::int32_t first = list.GetCount(), needed = 0;
  while (first > 0 && (first > start || needed > 0)) {
    const GOVisitorBase& visitor = *list[--first];
    if (first >= start || visitor.GetVisitorFamily() == GOVFamily::kSelect)
      needed = GOVUnseenWork::CountEntriesNeeded(visitor, needed);
  }
  return first;
}

// The selectors in front of a part belong to it, too, as far as it goes by them.
std::vector<GOVTable> Divide(GOVTable list, const std::vector<std::int32_t>& starts,
                             const std::shared_ptr<const GOVKeptSelection>& selection) {
  std::vector<GOVTable> parts(starts.size());
  std::vector<std::int32_t> firstSelectors(starts.size());
  for (std::size_t k = 1; k < parts.size(); ++k) {
    firstSelectors[k] = FindNeededSelectors(list.GetVisitors(), starts[k]);
  }
  for (std::size_t k = parts.size(); --k > 0;) {
    for (std::int32_t i = 0; i < starts[k]; ++i) {
      const GOVisitorBase& visitor = *list.GetVisitors()[i];
      // The first of the list is also the first to meet what can't be read of a page.
      const bool isNeeded = i == 0 || i >= firstSelectors[k] || visitor.GetVisitorFamily() != GOVFamily::kSelect;
      if (isNeeded && PreparesOthers(visitor)) parts[k].AddVisitor(visitor.Clone());
    }
    parts[k].AddVisitor(std::make_unique<GOVGiveBackSelection>(selection));
    while (list.GetCount() > starts[k]) parts[k].AddVisitor(list.TakeVisitor(starts[k]));
  }
  parts[0] = std::move(list);
  return parts;
}

// Whether the selector judges objects by what was selected before it, as the one does for pages with selected content.
bool GoesBySelectedContents(const GOVisitorBase& visitor) {
  const auto* selector = dynamic_cast<const GOVSelect*>(&visitor);
  return selector && selector->GetSelectionInputs() > 0 && !dynamic_cast<const GOVStackOperator*>(selector) &&
         !dynamic_cast<const GOVPageAnswer*>(selector);
}

GOVisitorList ExpandFrom(const GOVisitorList& list, std::int32_t start) {
  GOVisitorList expanded;
  for (std::int32_t i = start; i < list.GetCount(); ++i) list[i]->ExpandInto(expanded);
  return expanded;
}

// What the visitors from `start` on may search for selected objects: a fix does so by itself, also when it wants to see
// no more than the page, and some selectors do so for those behind them.
GOObjectTypeSet FindKindsWantedFrom(const GOVisitorList& list, std::int32_t start) {
  GOObjectTypeSet kinds;
  for (const std::unique_ptr<GOVisitorBase>& visitor : ExpandFrom(list, start)) {
    if (GoesBySelectedContents(*visitor)) kinds |= GOVKinds::kAllContents;
    if (PreparesOthers(*visitor) || GOVUnseenWork::IsMarker(*visitor)) continue;
    const GOObjectTypeSet& own = visitor->GetProcessingStrategy().GetTypeMask();
    const bool mayAskForMore =
        !GOVUnseenWork::GoesByWhatItSees(*visitor) && own.Meets(GOVKinds::kEverything - GOVKinds::kDocument);
    kinds |= mayAskForMore ? own | GOVKinds::kAllContents : own;
  }
  return kinds;
}

void RunInParts(GODocument& document, GOVTable list, GOVScope scope) {
  const auto documentGuard = GOContextGuard::GOContextGuardDocument(document);
  list.EnsureLeadingSelection();
  const GOVisitorList& entries = list.GetVisitors();
  const std::uint32_t permissions = document.GetGADocRef().GetPermissions();
  const bool modifies = std::any_of(entries.begin(), entries.end(), [&](auto& entry) {
    return entry->ModifiesDocument() && MayRun(*entry, permissions);
  });
  const std::vector<std::int32_t> starts = modifies ? FindParts(entries, permissions) : std::vector<std::int32_t>{0};
  const auto selection = std::make_shared<GOVKeptSelection>(
      FindKindsWantedFrom(entries, starts.size() > 1 ? starts[1] : entries.GetCount()));
  std::vector<bool> areMarksWanted;  // behind each part
  for (std::size_t k = 1; k <= starts.size(); ++k)
    areMarksWanted.push_back(k < starts.size() && GOVUnseenWork::AreMarksWantedFrom(entries, starts[k]));
  std::vector<GOVTable> parts = Divide(std::move(list), starts, selection);
  const auto work = [&] {
    for (std::size_t k = 0; k < parts.size(); ++k) {
      const GProgressScope progress(1.0 / parts.size());
      ListRun run(document, std::move(parts[k]), scope, k + 1 < parts.size() ? selection.get() : nullptr,
                  areMarksWanted[k]);
      run.Run();
      scope = run.GetScopeBehind();
    }
  };
  if (!modifies) return work();
  GOVChangeLogger& logger = GOVChangeLogger::GetCurrent();
  logger.BeginLogging();
  GOVThenAlways(work, [&] { logger.EndLogging(); });
}

// A page that stands in several places gets a copy for each, or what is changed for one place would show in all.
void SeparateRepeatedPages(GODocument& document, const GOVTable& table) {
  const GOVisitorList& visitors = table.GetVisitors();
  const bool mayAssemble = document.GetGADocRef().GetPermissions() & (kGOFullAccess | kGOMayAssemble);
  if (!mayAssemble || std::none_of(visitors.begin(), visitors.end(), [](auto& v) { return v->ModifiesDocument(); }))
    return;
  const auto tree = GOPageTree::For(document.GetGADocRefConst());
  const std::int32_t count = document.GetPageCount();
  std::vector<std::int32_t> repeated;
  for (std::int32_t i = 0; i < count; ++i) {
    const GADict page = tree->GetPage(i);
    if (!page.IsValid()) return;
    if (page.IsIndirect() && tree->GetIndex(page) != i) repeated.push_back(i);
  }
  for (const std::int32_t index : repeated) {
    // Behind it, so that the pages that follow keep their labels.
    document.InsertPages(index + 1, document, index, 1);
    document.DeletePage(index);
  }
  if (!repeated.empty()) tree->TakeFormerNumbers();  // what led to a copy leads to the other
}

bool ChangesPages(const GOVTable& table) {
  const GOVisitorList visitors = ExpandFrom(table.GetVisitors(), 0);
  return std::any_of(visitors.begin(), visitors.end(), [](const auto& visitor) {
    return visitor->ModifiesDocument() &&
           visitor->GetProcessingStrategy().GetTypeMask().Meets(GOVKinds::kEverything - GOVKinds::kDocument);
  });
}

}  // namespace

GOVActor::~GOVActor() = default;
GOVActor* GOVActor::GetCurrent() { return currentActor.get(); }
void GOVActor::SetCurrent(std::unique_ptr<GOVActor> actor) { currentActor = std::move(actor); }

void GOVActor::Act(GODocument& document, const GOVTable& table) { Act(document, table, GOVScope()); }
void GOVActor::RunVisitor(GODocument& document, const GOVisitorBase& visitor) {
  RunVisitor(document, visitor, GOVScope());
}

void GOVActor::RunVisitor(GODocument& document, const GOVisitorBase& visitor, const GOVScope& scope) {
  GOVTable table;
  table.AddVisitor(visitor.Clone());
  Act(document, table, scope);
}

void GOVDefaultActor::Act(GODocument& document, const GOVTable& table, const GOVScope& scope) {
#ifdef LUMARIN_CHECK_BUILD
  if (isRunning_) {
    std::fputs("A run inside a run does nothing: let the object accept the inner visitor\n", stderr);
    std::abort();
  }
#endif
  if (std::exchange(isRunning_, true)) return;
  const auto run = [&] {
    SeparateRepeatedPages(document, table);
    if (ChangesPages(table)) GOVSeparateAnnotations(document);
    RunInParts(document, table, scope);
  };
  GOVThenAlways(run, [&] { isRunning_ = false; });
}
