/*
 * Tests that objects reported in one run can be selected again in a later one. A first run fills
 * the report database from a document, which is then closed. The same PDF is opened afresh, and a
 * selector walks its pages, taking the entries recorded for each from the slice of that document.
 * A page that differs from the reported one is counted instead, and nothing on it is selected.
 */
#include "PDFObjectActions/selectors/GOVSelectReportObjects.h"

#include <gtest/gtest.h>

#include "ReportDatabaseLayer/storage/GrRDBSliceDoc.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

// All that the database has about the document.
class SelectAllReported final : public GOVClass<SelectAllReported, GOVSelectReportObjects> {
 public:
  SelectAllReported(GrRDBSliceDoc& slice, int& changedPages) : slice_(slice), changedPages_(changedPages) {}

 private:
  bool SelectsDocument() override { return false; }
  GrRDBSlicePage* FindPageSlice(std::int32_t pageIndex) override { return slice_.FindPageSlice(pageIndex); }
  // Flattens the visible records of the page into one list of entries. A page without a slice has
  // an empty list.
  std::vector<GrRecordEntry> GetEntries(std::int32_t pageIndex) override {
    std::vector<GrRecordEntry> entries;
    GrRDBSlicePage* page = slice_.FindPageSlice(pageIndex);
    if (!page) return entries;
    for (GrRecord* record : page->GetRecords().GetVisibleRecords()) {
      for (const GrRecordEntry& entry : record->GetObjectValues()) entries.push_back(entry);
    }
    return entries;
  }
  void OnPageChanged(std::int32_t) override { ++changedPages_; }

  // Both references point to locals of the test, which must outlive the table holding this
  // visitor.
  GrRDBSliceDoc& slice_;
  int& changedPages_;
};

}  // namespace

class ReportObjects : public testing::Test, public VisitorBench {};

TEST_F(ReportObjects, AreFoundAgainUnlessThePageChanged) {
  const char* const pdf =
      "trailer /ID[(a)(a)] & 0 0 9 9 re f 0.1 w 0 0 m 9 9 l S /Im0 Do & annot /F 4 & annot & next & 0 0 9 9 re f";
  GrReportDatabase database;
  {
    // The document and the scope end with this block, so what follows relies on the database
    // alone.
    const auto document = Open(pdf);
    const GrReportDatabaseScope current(database);
    GOVActor::GetCurrent()->Act(*document, MakeVisitors("1215 ; GOVCheckLineWidth:1=0.25 ; 3180:"), GOVScope());
    database.Flush();
  }
  const auto document = Open(pdf);
  GrRDBSliceDoc& slice = database.GetSliceForDocument(document->GetGADocRef());
  int changedPages = 0;
  GOVTable table;
  table.AddVisitor(std::make_unique<SelectAllReported>(slice, changedPages));
  // Path 2 is the line, which at 0.1 is thinner than the 0.25 asked for.
  EXPECT_EQ(Selected(*document, table), "path 2, annot 1");
  EXPECT_EQ(changedPages, 0);
  // The same table meets a page with other contents.
  EXPECT_EQ(Selected(*Open("0 0 9 9 re f & annot"), table), "");
  EXPECT_EQ(changedPages, 1);
}
