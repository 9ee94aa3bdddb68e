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

WorkflowOfDocument FindWorkflow() {
  GvwCertifyWorkflowInterface* workflow = GvwCertifyWorkflowInterface::Instance();
  GODocument* document = GOContextStack::GetCurrentDocument();
  if (!workflow || !document || !workflow->IsInWorkflow(document->GetGADocRef())) return {};
  return {workflow, document->GetGADocRef()};
}

bool HasTexts(const GvwEditLogRecord& record, const GOVDescriptions& descriptions) {
  const GTable<GvwEditLogDescription>& own = record.GetDescriptions();
  if (own.GetCount() != descriptions.GetCount()) return false;
  for (std::int32_t i = 0; i < own.GetCount(); ++i) {
    if (!(own[i].language == descriptions[i].first && own[i].text == descriptions[i].second)) return false;
  }
  return true;
}

std::int32_t CurrentPageIndex() {
  const GOPage* page = GOContextStack::GetCurrentPage();
  return page ? page->GetPageIndex() : -1;
}

// An area without bounds is the whole page; an empty one is none.
void AddChangedArea(GvwEditLogRegion& region, GRect area) {
  const GOPage* page = GOContextStack::GetCurrentPage();
  if (area.IsUnbounded() && page) area = page->GetBox(GOPage::kMediaBox);
  if (!area.IsUnbounded() && !(area == GRect())) region.GetRects().Append(area);
}

}  // namespace

GOVChangeLoggerCertify::GOVChangeLoggerCertify() = default;
GOVChangeLoggerCertify::~GOVChangeLoggerCertify() = default;

bool GOVChangeLoggerCertify::IsRecording() const { return FindWorkflow().workflow != nullptr; }

void GOVChangeLoggerCertify::BeginLogging() {
  pending_.reset();
  if (const auto [workflow, doc] = FindWorkflow(); workflow) batch_ = std::make_unique<GvwSuspendedEditLog>(doc);
}

void GOVChangeLoggerCertify::EndLogging() {
  const std::unique_ptr<GvwSuspendedEditLog> batch = std::move(batch_);
  Flush();
}

void GOVChangeLoggerCertify::Flush() {
  if (!pending_) return;
  const GvwEditLogRecord record = *std::exchange(pending_, std::nullopt);
  std::int32_t number;
  if (const auto [workflow, doc] = FindWorkflow(); workflow)
    workflow->AddEditLogRecord(doc, record, number, GvwCertifyWorkflowInterface::kCurrentApplication);
}

bool GOVChangeLoggerCertify::Merge(const GOVDescriptions& descriptions, std::uint32_t certifyFlags) {
  const bool isNew = !pending_ || !HasTexts(*pending_, descriptions);
  if (isNew) {
    Flush();
    GTable<GvwEditLogDescription> texts;
    for (const auto& [language, text] : descriptions) texts.Append({language, text});
    pending_.emplace(texts);
    pending_->SetCategories(GOVCertify::kNothing);
  }
  pending_->SetCategories(pending_->GetCategories() | certifyFlags);
  return isNew;
}

void GOVChangeLoggerCertify::AddPage() {
  const GTable<GvwEditLogRegion>& regions = pending_->GetEntries();
  const std::int32_t page = CurrentPageIndex();
  if (regions.IsEmpty() || regions[regions.GetCount() - 1].GetPage() != page)
    pending_->AppendEntry(GvwEditLogRegion(page));
}

void GOVChangeLoggerCertify::RecordChange(const GOVDescriptions& descriptions, std::uint32_t certifyFlags) {
  Merge(descriptions, certifyFlags);
  if (CurrentPageIndex() >= 0) AddPage();
}

void GOVChangeLoggerCertify::RecordSignOff(const GOVDescriptions& descriptions, std::uint32_t certifyFlags) {
  const bool isNew = Merge(descriptions, certifyFlags);
  if (isNew) pending_->SetQuiet(true);
  if (CurrentPageIndex() >= 0) AddPage();
}

void GOVChangeLoggerCertify::RecordChangedArea(const GOVDescriptions& descriptions, std::uint32_t certifyFlags,
                                               const GRect& before, const GRect& after) {
  Merge(descriptions, certifyFlags);
  AddPage();
  GTable<GvwEditLogRegion>& regions = pending_->GetEntries();
  GvwEditLogRegion& region = regions[regions.GetCount() - 1];
  AddChangedArea(region, before);
  if (!(after == before)) AddChangedArea(region, after);
}
