#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "ReportDatabaseLayer/storage/GrRDBSlicePage.h"

// The page slices of a document slice, by their pages' positions in the page tree. It follows pages that come and go,
// and drops a slice that no longer matches the page that the parent database describes.
class GrRDBPageSliceCache : public GNonCopyable {
 public:
  explicit GrRDBPageSliceCache(GrRDBSliceDoc& owner) : owner_(owner) {}

  // Made when there is none, and attached to the page, which is in the tree.
  GrRDBSlicePage& GetPageSlice(GOPage& page);
  GrRDBSlicePage* FindSlice(std::int32_t pageIndex);
  void CollectPageIndices(GTable<std::int32_t>& out) const;  // appends, rising
  // Drops all that don't match their parents.
  void RelinkParents();

  void InsertPages(std::int32_t first, std::int32_t count);
  void RemovePages(std::int32_t first, std::int32_t count);
  // The page's objects are about to go.
  void ReleasePage(const GOPage& page);
  void ReleasePages();
  // Those that were put off. Also called when the document is about to close.
  void MakeDueSignatures();

  // Of two with one index the later counts.
  void ReadStore(const GAArray& stored, GrRecordStore::Reader& configurations);
  GAArray WriteStore(const GADoc& doc, GrRecordStore::Writer& configurations);

  auto begin() const { return slices_.begin(); }
  auto end() const { return slices_.end(); }

 private:
  using Slices = std::vector<std::unique_ptr<GrRDBSlicePage>>;
  Slices::iterator FindFrom(std::int64_t pageIndex);
  Slices::iterator Erase(Slices::iterator first, Slices::iterator last);
  void MoveFrom(Slices::iterator first, std::int32_t by);

  GrRDBSliceDoc& owner_;
  Slices slices_;  // rising
  std::vector<GrRDBSlicePage*> attached_;
};
