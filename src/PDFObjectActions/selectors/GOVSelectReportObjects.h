#pragma once

#include <unordered_set>
#include <vector>

#include "ReportDatabaseLayer/records/GrRecordEntry.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

class GrRDBSlicePage;

// Selects what findings of a report are about: the document, pages, annotations, objects of contents. The class above
// it knows the report and says which findings.
class GOVSelectReportObjects : public GOVDefaultSelect {
 public:
  bool SelectDocument(GODocument&) override { return SelectsDocument(); }
  bool SelectEndVisitDocument(GODocument&) override { return SelectsDocument(); }
  bool SelectBeginPage(GOPage& page) override;
  bool SelectObject(GOObject& object) override { return objects_->contains(&object); }
  bool SelectEndPage(GOPage&) override;

 protected:
  GOVSelectReportObjects();

  virtual bool SelectsDocument() = 0;
  // The instances of the findings on this page.
  virtual std::vector<GrRecordEntry> GetEntries(std::int32_t pageIndex) = 0;
  // What the report knows of the page, or null.
  virtual GrRDBSlicePage* FindPageSlice(std::int32_t pageIndex) = 0;
  // The page is another than the report describes, so some of its objects were not found.
  virtual void OnPageChanged(std::int32_t /*pageIndex*/) {}

 private:
  bool FindContentObjects(GOPage& page, GrRDBSlicePage& slice, const GTable<std::int32_t>& positions);
  bool FindAnnotations(GOPage& page, GrRDBSlicePage& slice, const std::vector<std::int32_t>& indices);

  GOVWork<std::unordered_set<const GOObject*>> objects_;  // of the current page
};
