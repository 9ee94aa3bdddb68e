/*
 * Holds a document's sign-offs in an open database between reading them from the history and
 * writing them back. TakeOut fills held_ by way of a temporary file, LinkTo gives a report its own
 * copy, and PutBack stores a copy in the history if something changed. Messages about moved
 * objects drop the slices of the pages concerned. While held_ is null, PutBack and the receiver do
 * nothing, so TakeOut has to come first.
 */
#include "VeltracePDFCoreLayer/preflight/GvpSignOffs.h"

#include <limits>

#include "MutatorLayer/profiles/GfmFile.h"
#include "PDFObjectActions/support/GOVObjectPlaces.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrReportDatabaseSet.h"
#include "VeltracePDFCoreLayer/manager/GvwDamage.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"

namespace {

constexpr char kSignOffFile[] = "SignOffs_XXXXX.rdb2";

}  // namespace

GvpSignOffs::GvpSignOffs(GvpPreflightData& data) : data_(data) { Subscribe(kGOVDidMoveObjects); }
GvpSignOffs::~GvpSignOffs() = default;

void GvpSignOffs::Forget() {
  held_.reset();
  storedFrom_.reset();
  isTakenOut_ = hasMoved_ = false;
}

void GvpSignOffs::TakeOut() {
  if (isTakenOut_) return;
  storedFrom_.reset();
  if (data_.WasEditedOutsideSince()) data_.SetSignOffDatabase(GPathName());
  const GfmTemporaryFile file(kSignOffFile);
  if (data_.ExtractSignOffDatabase(file.GetPath())) {
    try {
      auto opened = std::make_unique<GrReportDatabaseSet>();
      opened->OpenLinkedDatabase(file.GetPath(), false);
      opened->SetDocument(data_.GetDoc());
      held_ = std::move(opened);
    } catch (...) {  // damaged ones are none
      if (!GvwIsDamageInHand()) throw;
    }
  }
  // Also set when nothing was extracted or the data were damaged, so that later calls don't try
  // again; an exception passed on leaves it unset.
  isTakenOut_ = true;
}

void GvpSignOffs::PutBack() {
  if (!held_ || !(hasMoved_ || held_->GetLinkedDatabase(false)->IsModified())) return;
  const GfmTemporaryFile file(kSignOffFile);
  held_->GetLinkedDatabase(false)->SaveCopy(file.GetPath(), GrReportDatabase::Paths::kNamesOnly);
  data_.SetSignOffDatabase(file.GetPath());
}

void GvpSignOffs::LinkTo(GrReportDatabaseSet& report) {
  TakeOut();
  if (!held_) return;
  GrReportDatabase& database = *held_->GetLinkedDatabase(false);
  // Noted before the copy is saved, so that PutBack still writes whatever SaveCopy does to the
  // database's own mark.
  hasMoved_ |= database.IsModified();
  const GfmTemporaryFile file(kSignOffFile);
  database.SaveCopy(file.GetPath());
  report.OpenLinkedDatabase(file.GetPath(), false);
}

void GvpSignOffs::Receive(std::intptr_t, const GPair<GODocument*, std::int32_t>& message) {
  const auto [document, page] = message;
  if (!held_ || !document || document->GetGADocRef() != data_.GetDoc()) return;
  GrRDBPageSliceCache& pages = held_->GetLinkedDatabase(false)->GetSliceForDocument(data_.GetDoc()).GetPageSlices();
  if (page < 0) return pages.RemovePages(0, std::numeric_limits<std::int32_t>::max());
  if (!pages.FindSlice(page)) return;
  pages.RemovePages(page, 1);
  // An empty page replaces the removed one, so that later pages keep their numbers; with page 3
  // merely removed, page 4 would become 3.
  pages.InsertPages(page, 1);
}
