/*
 * Collects records of changes in memory during a run and hands them to the workflow of the current
 * document when the run ends. The Record methods go through Merge, which finds or begins the
 * record with the given descriptions, and then note the page. The list pending_ keeps the records
 * in the order they began, places_ finds their index by text, and latest_ remembers the one used
 * last. BeginLogging drops what is left of an earlier run, and EndLogging delivers.
 */
#include "PDFObjectActions/support/GOVChangeLoggerCertify.h"

#include <utility>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/certification/GvwCertifyWorkflowInterface.h"

namespace {

struct WorkflowOfDocument {
  GvwCertifyWorkflowInterface* workflow = nullptr;  // null when the current document has no history
  GADoc doc;
};

// Looked up afresh at each use, so the answer follows the current document. Callers must test the
// workflow for null before they use the document.
WorkflowOfDocument FindWorkflow() {
  GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance();
  GODocument* document = GOContextStack::GetCurrentDocument();
  if (!workflow || !document || !workflow->IsInWorkflow(document->GetGADocRef())) return {};
  return {workflow, document->GetGADocRef()};
}

// The order of the languages counts here, as it does in MakeKey, so both ways of finding a record
// agree.
bool HasTexts(const GvwEditLogRecord& record, const GOVDescriptions& descriptions) {
  const GTable<GvwEditLogDescription>& own = record.GetDescriptions();
  if (own.GetCount() != descriptions.GetCount()) return false;
  for (std::int32_t i = 0; i < own.GetCount(); ++i) {
    if (!(own[i].language == descriptions[i].first && own[i].text == descriptions[i].second)) return false;
  }
  return true;
}

std::string MakeKey(const GOVDescriptions& descriptions) {
  std::string key;
  // The zero after each part keeps the borders apart: without it, "a" with "bc" and "ab" with "c"
  // would both give "abc".
  for (const auto& [language, text] : descriptions) key += language.ToUTF8() + '\0' + text.ToUTF8() + '\0';
  return key;
}

std::int32_t CurrentPageIndex() {
  const GOPage* page = GOContextStack::GetCurrentPage();
  return page ? page->GetPageIndex() : -1;
}

// An area without bounds is the whole page; an empty one is none.
void AddChangedArea(GvwEditLogRegion& region, GRect area) {
  const GOPage* page = GOContextStack::GetCurrentPage();
  if (area.IsUnbounded() && page) area = page->GetBox(GOPage::kMediaBox);
  // Without a current page an unbounded area is still unbounded here, and is left out.
  if (!area.IsUnbounded() && !(area == GRect())) region.GetRects().Append(area);
}

}  // namespace

GOVChangeLoggerCertify::GOVChangeLoggerCertify() = default;
GOVChangeLoggerCertify::~GOVChangeLoggerCertify() = default;

bool GOVChangeLoggerCertify::IsRecording() const { return FindWorkflow().workflow != nullptr; }

void GOVChangeLoggerCertify::BeginLogging() {
  pending_.clear();
  places_.clear();
  if (const auto [workflow, doc] = FindWorkflow(); workflow) batch_ = std::make_unique<GvwSuspendedEditLog>(doc);
}

void GOVChangeLoggerCertify::EndLogging() {
  // The local variable keeps the batch alive until Flush has handed over the records; it is
  // destroyed only after that.
  const std::unique_ptr<GvwSuspendedEditLog> batch = std::move(batch_);
  Flush();
}

void GOVChangeLoggerCertify::Flush() {
  // The indexes in places_ point into pending_, so both are emptied together. The records are gone
  // even when no workflow is found below.
  places_.clear();
  const std::vector<GvwEditLogRecord> records = std::exchange(pending_, {});
  if (records.empty()) return;
  const auto [workflow, doc] = FindWorkflow();
  if (!workflow) return;
  for (const GvwEditLogRecord& record : records) {
    std::int32_t number;
    workflow->AddEditLogRecord(doc, record, number, GvwCertifyWorkflowInterface::kCurrentApplication);
  }
}

GvwEditLogRecord& GOVChangeLoggerCertify::Begin(const GOVDescriptions& descriptions) {
  GTable<GvwEditLogDescription> texts;
  for (const auto& [language, text] : descriptions) texts.Append({language, text});
  // The size before the append is the index of the new record. The entry in places_ is
  // overwritten, so later changes with these texts go to the newest record. The returned reference
  // holds only until the next append, which may move the records.
  latest_ = pending_.size();
  pending_.emplace_back(texts).SetCategories(GOVCertify::kNothing);
  places_[MakeKey(descriptions)] = latest_;
  return pending_.back();
}

GvwEditLogRecord& GOVChangeLoggerCertify::Merge(const GOVDescriptions& descriptions, std::uint32_t certifyFlags) {
  // Changes in a row often share their texts, so the last record is tried before a key is built.
  // An unknown key yields an index past the end, which leads to Begin below.
  if (latest_ >= pending_.size() || !HasTexts(pending_[latest_], descriptions)) {
    const auto known = places_.find(MakeKey(descriptions));
    latest_ = known == places_.end() ? pending_.size() : known->second;
  }
  constexpr std::int32_t kMostPages = 8000;  // that the stored form has room for
  // A record with 8000 entries takes no more, even for the page it ended with; the next change
  // begins another with the same texts.
  const bool isOpen = latest_ < pending_.size() && pending_[latest_].GetEntries().GetCount() < kMostPages;
  GvwEditLogRecord& record = isOpen ? pending_[latest_] : Begin(descriptions);
  record.SetCategories(record.GetCategories() | certifyFlags);
  return record;
}

GvwEditLogRegion& GOVChangeLoggerCertify::AddPage(GvwEditLogRecord& record) {
  GTable<GvwEditLogRegion>& regions = record.GetEntries();
  const std::int32_t page = CurrentPageIndex();
  // Only the last region is compared: changes on pages 1, 1, 2 and 1 give three regions, for 1, 2
  // and 1.
  if (regions.IsEmpty() || regions[regions.GetCount() - 1].GetPage() != page) {
    record.AppendEntry(GvwEditLogRegion(page));
  }
  return regions[regions.GetCount() - 1];
}

void GOVChangeLoggerCertify::RecordChange(const GOVDescriptions& descriptions, std::uint32_t certifyFlags) {
  GvwEditLogRecord& record = Merge(descriptions, certifyFlags);
  if (CurrentPageIndex() >= 0) AddPage(record);
}

void GOVChangeLoggerCertify::RecordSignOff(const GOVDescriptions& descriptions, std::uint32_t certifyFlags) {
  const std::size_t count = pending_.size();
  GvwEditLogRecord& record = Merge(descriptions, certifyFlags);
  // Only a record that Merge has just begun becomes quiet; one that already held changes stays as
  // it was.
  if (pending_.size() > count) record.SetQuiet(true);
  if (CurrentPageIndex() >= 0) AddPage(record);
}

void GOVChangeLoggerCertify::RecordChangedArea(const GOVDescriptions& descriptions, std::uint32_t certifyFlags,
                                               const GRect& before, const GRect& after) {
  GvwEditLogRegion& region = AddPage(Merge(descriptions, certifyFlags));
  AddChangedArea(region, before);
  // An area that stays the same is listed once.
  if (!(after == before)) AddChangedArea(region, after);
}
