#pragma once

#include <cstdint>
#include <vector>

#include "ReportDatabaseLayer/records/GrRecord.h"
#include "ReportDatabaseLayer/values/GrReportItem.h"

class GrRDBSliceDoc;
class GrReportDatabase;

// Walks the records of a flushed database and of its parents: those of no document, then those of the documents, then
// page by page; at each place in the order in which their kinds were made. Records of documents and pages without
// instances are left out. Of the database, only the current record may change meanwhile.
//   for (GrRDBIterator i(database); i.Next();) Use(i.GetConfiguration(), i.GetPageIndex(), i.GetInstances());
class GrRDBIterator : public GNonCopyable {
 public:
  explicit GrRDBIterator(GrReportDatabase& database);
  bool Next();

  // The one that the instances were logged in. Null before the first step and after the last.
  GrRecord* GetRecord() const { return record_; }
  GrRecordCollection* GetRecordCollection() const { return record_ ? &record_->GetCollection() : nullptr; }
  GrRecordConfiguration& GetConfiguration() const { return record_->GetConfiguration(); }
  GrRDBSliceDoc* GetDocumentSlice() const { return place_.document; }  // null for records of no document
  std::int32_t GetPageIndex() const { return place_.pageIndex; }       // -1 for those of no page
  const GRect& GetBounds() const { return bounds_; }                   // of the first object
  const std::vector<GrRecordEntry>& GetInstances() const { return instances_; }

 private:
  struct Place {
    GrRDBSliceDoc* document = nullptr;
    std::int32_t pageIndex = -1;
  };
  bool NextPlace();

  GrReportDatabase& database_;
  std::vector<Place> places_;
  std::size_t nextPlace_ = 0;
  Place place_;
  std::vector<GrRecord*> records_;
  std::size_t nextRecord_ = 0;
  std::vector<GrRecord::Findings> findings_;  // of one record of the place, the next last
  GrRecord* record_ = nullptr;
  std::vector<GrRecordEntry> instances_;
  GRect bounds_;
};

// Instances that belong in one line agree in it.
std::uint32_t GrHashPlainValues(const GrRecordConfiguration& configuration, const GrRecordEntry& instance);

// All lines of a flushed database, in the order of their first instances. Those about the file and the engine are
// among them: tell lines apart by their category.
std::vector<GrReportItem> GrCollectReportItems(GrReportDatabase& database);
