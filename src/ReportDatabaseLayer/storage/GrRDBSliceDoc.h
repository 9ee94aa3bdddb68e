#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/platform/GPathName.h"
#include "ReportDatabaseLayer/storage/GrRDBPageSliceCache.h"
#include "pdf-core/objects/GADoc.h"

class GRangeSet;

// All that a report database holds about one document: the records of the document itself and the slices of its pages.
// It knows the document by its file identifier, and is attached to it while that is open. The database owns it.
class GrRDBSliceDoc final : public GrRecordCollectionParent {
 public:
  GrRDBSliceDoc(GrReportDatabase& database, const GADoc& doc);
  // Throws 1000000 or 1122200 when it is damaged.
  GrRDBSliceDoc(GrReportDatabase& database, const GADict& stored, GrRecordStore::Reader& configurations);
  GADict WriteTo(const GADoc& doc, GrRecordStore::Writer& configurations);

  GrReportDatabase& GetReportDatabase() override { return database_; }
  GrRecordCollection* GetInheritedRecords() override;
  // The slice of the same document in the parent database, or null.
  GrRDBSliceDoc* GetParent() const;

  const GPathName& GetPathName() const { return path_; }
  const GADoc& GetDocumentRef() const { return doc_; }  // empty while it is detached
  // As they were when the document was last attached, saved or flushed.
  void GetDocumentIDs(GBuffer& permanent, GBuffer& changing) const { permanent = permanentID_, changing = changingID_; }
  const GBuffer& GetPermanentID() const { return permanentID_; }
  // An empty handle detaches it.
  void AttachDocument(const GADoc& doc);
  // Takes path and identifiers from the attached document.
  void UpdateIdentity();

  GrRecordCollection& GetRecords() { return records_; }
  GrRecord& GetRecord(GrRecordConfiguration& configuration) { return records_.GetOrCreateRecord(configuration); }

  GrRDBPageSliceCache& GetPageSlices() { return pages_; }
  GrRDBSlicePage& GetPageSlice(GOPage& page) { return pages_.GetPageSlice(page); }
  // Its own, else that of the nearest parent that has one, else null.
  GrRDBSlicePage* FindPageSlice(std::int32_t pageIndex);
  // Its own and those of its parents, rising, each once.
  GTable<std::int32_t> CollectPageIndices() const;

  // The records that tell which file was checked, when, and by what. Only for an attached slice without a parent.
  void AddDocumentInformation(const GRangeSet& pages);
  // The slice's part of a flush.
  void PrepareForWrite();
  void KeepResources(GrResourceKeeper& keeper);

 private:
  void AddFileInfoRecord(const GRangeSet& pages);
  void AddEngineRecord();

  GrReportDatabase& database_;
  GADoc doc_;
  GBuffer permanentID_, changingID_;
  GPathName path_;
  GrRecordCollection records_{*this};
  GrRDBPageSliceCache pages_{*this};
};

// Empty for a document that has none, or a damaged one.
void GrGetFileID(const GADoc& doc, GBuffer& permanent, GBuffer& changing);
