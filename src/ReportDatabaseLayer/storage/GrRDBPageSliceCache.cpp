/*
 * Keeps the page slices of one document in a vector that rises by page index, so a page is found
 * by binary search, and pages that come or go shift the indices behind them. Slices attached to a
 * living page are also listed in attached_ by raw pointer, through which ReleasePage and
 * ReleasePages let go of pages before their objects die. Lookups check a slice against the parent
 * database and drop it when the two don't match.
 */
#include "ReportDatabaseLayer/storage/GrRDBPageSliceCache.h"

#include <algorithm>
#include <map>
#include <optional>

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "pdf-core/objects/GAExceptions.h"

// Takes 64 bits so that first + count in RemovePages can't overflow.
GrRDBPageSliceCache::Slices::iterator GrRDBPageSliceCache::FindFrom(std::int64_t pageIndex) {
  return std::partition_point(slices_.begin(), slices_.end(),
                              [&](const auto& slice) { return slice->GetPageIndex() < pageIndex; });
}

GrRDBPageSliceCache::Slices::iterator GrRDBPageSliceCache::Erase(Slices::iterator first, Slices::iterator last) {
  if (first == last) return last;
  owner_.GetReportDatabase().ForgetPlace();
  owner_.MarkModified();
  // attached_ doesn't own its slices, so the pointers must leave it before the vector destroys
  // them.
  for (auto slice = first; slice != last; ++slice) std::erase(attached_, slice->get());
  return slices_.erase(first, last);
}

GrRDBSlicePage* GrRDBPageSliceCache::FindSlice(std::int32_t pageIndex) {
  const auto slice = FindFrom(pageIndex);
  if (slice == slices_.end() || (*slice)->GetPageIndex() != pageIndex) return nullptr;
  if ((*slice)->MatchesParent()) return slice->get();
  Erase(slice, slice + 1);
  return nullptr;
}

GrRDBSlicePage& GrRDBPageSliceCache::GetPageSlice(GOPage& page) {
  const std::int32_t index = page.GetPageIndex();
  GrRDBSlicePage* slice = FindSlice(index);
  // The position is searched again since FindSlice may just have erased the slice that was there.
  // Inserting at this spot keeps the order rising.
  if (!slice) slice = slices_.insert(FindFrom(index), std::make_unique<GrRDBSlicePage>(owner_, index))->get();
  if (!slice->IsAttachedTo(page)) {
    slice->DetachPage();  // from another object for the same page
    owner_.GetReportDatabase().ForgetPlace();
    if (std::find(attached_.begin(), attached_.end(), slice) == attached_.end()) attached_.push_back(slice);
    slice->AttachPage(page);
  }
  return *slice;
}

void GrRDBPageSliceCache::CollectPageIndices(GTable<std::int32_t>& out) const {
  for (const auto& slice : slices_) out.Append(slice->GetPageIndex());
}

void GrRDBPageSliceCache::RelinkParents() {
  for (auto slice = slices_.begin(); slice != slices_.end();) {
    // Erase invalidates iterators into the vector, so the loop goes on from the one it returns.
    slice = (*slice)->MatchesParent() ? slice + 1 : Erase(slice, slice + 1);
  }
}

void GrRDBPageSliceCache::MoveFrom(Slices::iterator first, std::int32_t by) {
  for (; first != slices_.end(); ++first) (*first)->SetPageIndex((*first)->GetPageIndex() + by);
}

void GrRDBPageSliceCache::InsertPages(std::int32_t first, std::int32_t count) {
  // Keeps the shifted indices within 32 bits: with count 2, slices from INT32_MAX - 2 on go, and
  // the highest one left becomes INT32_MAX - 1.
  Erase(FindFrom(INT32_MAX - count), slices_.end());  // a file can name pages that no document has
  MoveFrom(FindFrom(first), count);
}

void GrRDBPageSliceCache::RemovePages(std::int32_t first, std::int32_t count) {
  // Removing 3 pages from index 2 drops the slices 2 to 4, and slice 5 becomes 2.
  MoveFrom(Erase(FindFrom(first), FindFrom(std::int64_t{first} + count)), -count);
}

void GrRDBPageSliceCache::ReleasePage(const GOPage& page) {
  const auto found = std::find_if(attached_.begin(), attached_.end(),
                                  [&](const GrRDBSlicePage* slice) { return slice->IsAttachedTo(page); });
  if (found == attached_.end()) return;
  GrRDBSlicePage* slice = *found;
  attached_.erase(found);
  owner_.GetReportDatabase().ForgetPlace();
  slice->DetachPage();
}

void GrRDBPageSliceCache::ReleasePages() {
  owner_.GetReportDatabase().ForgetPlace();
  for (GrRDBSlicePage* slice : std::exchange(attached_, {})) slice->DetachPage();
}

void GrRDBPageSliceCache::MakeDueSignatures() {
  if (!owner_.GetDocumentRef().IsValid()) return;
  std::optional<GODocument> document;
  for (const auto& slice : slices_) {
    if (!slice->IsSignatureDue()) continue;
    // Opened at the first slice that needs it, so a call with nothing due opens no document.
    if (!document) document.emplace(owner_.GetDocumentRef(), false);
    try {
      slice->MakeDueSignature(*document);
    } catch (const GAException&) {
      // A page that can't be read has none.
    }
  }
}

void GrRDBPageSliceCache::ReadStore(const GAArray& stored, GrRecordStore::Reader& configurations) {
  std::map<std::int32_t, GADict> latest;
  for (std::int32_t i = 0; i < stored.GetCount(); ++i) {
    const GADict slice = stored.GetDictAt(i);
    // A later entry overwrites an earlier one, and the map's order lets the loop below append in
    // rising order.
    latest[slice.GetNumber("PageIndex"_name).GetInteger()] = slice;
  }
  for (const auto& [index, slice] : latest) {
    if (index >= 0) slices_.push_back(std::make_unique<GrRDBSlicePage>(owner_, slice, configurations));
  }
}

GAArray GrRDBPageSliceCache::WriteStore(const GADoc& doc, GrRecordStore::Writer& configurations) {
  const GAArray stored(doc, kGAIndirect);
  for (const auto& slice : slices_) stored.Append(slice->WriteTo(doc, configurations));
  return stored;
}
