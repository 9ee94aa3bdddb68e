#pragma once

#include <cstdint>
#include <map>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "pdf-core/objects/GADoc.h"

// The findings of an old report: a dictionary in the private data of the report's catalog, with an array of entries
// for each visitor ID. GrReportDataV1 reads them.
class GrReportDatabaseV1 : public GNonCopyable {
 public:
  // Without `replaceExisting` it only reads: the document never changes, and one without findings gives an empty
  // dictionary. With it the document gets a new, empty dictionary, is marked as a report in its Info, and is saved.
  GrReportDatabaseV1(const GADoc& doc, bool replaceExisting);

  const GADoc& GetDoc() const { return doc_; }
  const GADict& GetDictionary() const { return dict_; }
  GTable<std::int32_t> ListVisitorIDs() const;

  // Makes its findings a copy of those of the source. The document is not saved.
  void CopyInto(const GrReportDatabaseV1& source);
  // Makes the target a report, saves it, and then copies the findings there.
  void CopyToDocument(const GADoc& target) const;

  // Lists that were made from a visitor's array of that length; null when there is none.
  const GTable<std::int32_t>* FindCachedList(std::int32_t visitorID, std::int32_t elementCount) const;
  const GTable<std::int32_t>& StoreCachedList(std::int32_t visitorID, std::int32_t elementCount,
                                              GTable<std::int32_t> list);

 private:
  struct CachedList {
    std::int32_t elementCount;
    GTable<std::int32_t> list;
  };
  void MakeNewReport();

  GADoc doc_;
  GADict dict_;
  std::map<std::int32_t, CachedList> lists_;
};
