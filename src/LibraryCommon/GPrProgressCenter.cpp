/*
 * Reports progress to the host each time a range closes and turns its wish to cancel into an
 * abort. PopRange only notes the wish in abort_; the next CheckAbort raises isAborting_ before it
 * hands over to the base class, and from then on PopRange no longer calls the host.
 * ResetProgressor takes back the stage and both flags.
 */
#include "LibraryCommon/GPrProgressCenter.h"

#include <tuple>
#include <utility>

#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAChangeCount.h"

namespace {

GPrProgressCenter* instance = nullptr;

// Each page reports hundreds of times.
std::int32_t CountPages(GODocument& document) {
  // A difference in any of the three makes the pages be counted again; otherwise the last count is
  // returned.
  static std::tuple<std::uint32_t, std::uint64_t, const GOPageIndexMapBase*> counted{};
  static std::int32_t count = 0;
  const std::tuple present(document.GetCreationNumber(), GAChangeCount::Get(), document.GetPageIndexMap());
  if (counted != present) {
    count = document.GetPageCount();
    counted = present;
  }
  return count;
}

}  // namespace

void GPrProgressCenter::Create() {
  auto center = std::make_unique<GPrProgressCenter>();
  // Only borrowed: the ownership goes to SetCurrent in the next line.
  instance = center.get();
  SetCurrent(std::move(center));
}

void GPrProgressCenter::Destroy() {
  instance = nullptr;
  SetCurrent(nullptr);
}

GPrProgressCenter* GPrProgressCenter::Instance() { return instance; }

void GPrProgressCenter::ResetCurrent() {
  if (instance) instance->ResetProgressor();
}

// Swaps the state of the work under way for another and returns the old one, which can be passed
// in again to go on with it. The host's callback is not part of it.
GPrProgressCenter::Work GPrProgressCenter::ExchangeWork(Work work) {
  Work before{std::exchange(ranges_, std::move(work.ranges)), stage_, abort_, isAborting_};
  stage_ = work.stage;
  abort_ = work.abort;
  isAborting_ = work.isAborting;
  return before;
}

void GPrProgressCenter::SetHostCallback(std::unique_ptr<GPrProgressor> callback) {
  callback_ = callback.get();
  SetProgressor(std::move(callback));
}

void GPrProgressCenter::PopRange() {
  GDefaultProgressCenter::PopRange();
  if (!callback_ || isAborting_) return;
  try {
    // A later answer of false does not take back an earlier true.
    if (Report()) abort_ = true;
  } catch (...) {  // a host that fails here can't go on
    abort_ = true;
  }
}

bool GPrProgressCenter::Report() {
  std::int32_t stage = stage_, page = 0, pageCount = 0;
  if (stage == kStagePages || stage == kStageAfterPages) {
    GODocument* const document = GOContextStack::GetCurrentDocument();
    const GOPage* const current = GOContextStack::GetCurrentPage();
    if (!document) {
      stage = kStageProcess;
    } else if (!current) {
      stage = kStageAfterPages;
    } else {
      // Page indices start at 0: index 4 of 10 pages is reported as page 5 of 10.
      page = current->GetPageIndex() + 1;
      pageCount = CountPages(*document);
    }
  }
  return callback_->ReportProgress(GetFraction(), page, pageCount, stage);
}

void GPrProgressCenter::CheckAbort() {
  if (abort_) isAborting_ = true;
  GDefaultProgressCenter::CheckAbort();
}

void GPrProgressCenter::ResetProgressor() {
  GDefaultProgressCenter::ResetProgressor();
  stage_ = kStageIdle;
  abort_ = false;
  isAborting_ = false;
}
