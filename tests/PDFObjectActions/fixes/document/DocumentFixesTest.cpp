#include <gtest/gtest.h>

#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAStream.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

class DocumentFixes : public testing::Test, public VisitorBench {};

TEST_F(DocumentFixes, OnlyFilesOfTheDocumentsFolderAreEmbedded) {
  WriteTestFile(folder_ / "beside.hex", "6162>");
  const auto document = Open(
      "root /A 10 0 R/B[10 0 R]/C 11 0 R/D 12 0 R & stream 10 <</F<</F(beside.hex)>>/FFilter/ASCIIHexDecode>> x & "
      "stream 11 <</F(/etc/hostname)>> x & stream 12 <</F<</F(none.bin)>>>> x");
  EXPECT_EQ(RunVisitors(*document, MakeVisitors("4320:")).GetText(), "Embedded data of 1 external streams");
  const GADict catalog = document->GetGADocRef().GetRoot();
  const GAStream embedded = catalog.GetStream("A"_name);
  EXPECT_EQ(embedded, catalog.GetArray("B"_name).GetAt(0));
  EXPECT_EQ(DescribeObject(embedded), "<</Filter /ASCIIHexDecode>> stream ab endstream");
  EXPECT_TRUE(catalog.GetStream("C"_name).GetDict().Contains("F"_name));
  EXPECT_TRUE(catalog.GetStream("D"_name).GetDict().Contains("F"_name));
}
