#include "PDFObjectActions/additions/pages/GOVAddPages.h"

#include <gtest/gtest.h>

#include <cstdio>

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"
#include "pdf-core/settings/GSettingsStore.h"

class GOVAddPagesTest : public testing::Test, public VisitorBench {};

TEST_F(GOVAddPagesTest, StoredSettingsCarryTheSourceFile) {
  const GPathName path =
      Save(*Open("page /Rotate 90 & next & page /Rotate 180 & next & page /Rotate 270 & next & page /Rotate 360"));
  GOVAddPages original;
  GRangeSet pages(GString("1-2,4"));
  original.SetParameter("InsertFromDocument", GValue(true));
  original.SetParameter("SourceFile", GValue(path));
  original.SetParameter("SourceFileAllPages", GValue(false));
  original.SetParameter("SourceFilePageRange", GValue(pages));
  original.SetParameter("NumOfPages", GValue(std::int32_t{5}));
  original.LoadParameters();
  const GADict stored = WriteVisitor(original);
  std::remove(path.c_str());

  const auto document = Open("");
  GOVTable lost, carried;
  lost.AddVisitor(original.Clone());
  EXPECT_EQ(RunVisitors(*document, lost).failures, 1);
  EXPECT_EQ(document->GetPageCount(), 1);

  carried.Add<GOVAddPages>().ReadWithIdentity(GSettingsStore(stored));
  RunVisitors(*document, carried);
  std::vector<std::int32_t> rotations;
  for (std::int32_t i = 0; i < document->GetPageCount(); ++i) rotations.push_back(document->GetPage(i)->GetRotation());
  EXPECT_EQ(rotations, (std::vector<std::int32_t>{0, 90, 180, 360, 90}));
}
