/*
 * Embeds streams whose data lies in other files, but only those whose file stands in the folder
 * that a preference names. The same visitor runs twice on one document: without a folder it only
 * reports, with one it rewrites the streams in place.
 */
#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/preferences/GPrefModule.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAStream.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

class DocumentFixes : public testing::Test, public VisitorBench {};

TEST_F(DocumentFixes, OnlyFilesFromTheFolderThatIsNamedAreEmbedded) {
  WriteTestFile(folder_ / "beside.hex", "6162>");
  WriteTestFile(folder_ / "old.lzw", "\x80\x40\x40");
  const auto document = Open(
      "root /A 10 0 R/B[10 0 R]/C 11 0 R/D 12 0 R/E 13 0 R & stream 10 <</F<</F(beside.hex)>>/FFilter/ASCIIHexDecode>> "
      "x & "
      "stream 11 <</F(/etc/hostname)>> x & stream 12 <</F<</F(none.bin)>>>> x & "
      "stream 13 <</F(old.lzw)/FFilter/LZWDecode>> x");
  const auto run = [&] { return RunVisitors(*document, MakeVisitors("4320:")).GetText(); };
  EXPECT_NE(run().find(" has its data in another file."), std::string::npos);
  // The preference is set only after the first run, which must see no folder.
  GPrefRegistry::Register(kPrefSystemModule, std::make_unique<GPrefMemoryModule>());
  GPrefRegistry::SetValue(kPrefSystemModule, "ExternalData", "Folder",
                          GString::FromUTF8(folder_.GetPath().GetNative()));
  EXPECT_NE(run().find("Embedded data of 2 external streams"), std::string::npos);
  GPrefRegistry::Stop();
  const GADict catalog = document->GetGADocRef().GetRoot();
  const GAStream embedded = catalog.GetStream("A"_name);
  // A and the first entry of B refer to object 10, so both must see the result.
  EXPECT_EQ(embedded, catalog.GetArray("B"_name).GetAt(0));
  EXPECT_EQ(DescribeObject(embedded), "<</Filter /ASCIIHexDecode>> stream ab endstream");
  EXPECT_TRUE(catalog.GetStream("E"_name).GetDict().GetName("Filter"_name).EqualsCString("LZWDecode"));
  // An absolute path and a file that doesn't exist both leave the stream external.
  EXPECT_TRUE(catalog.GetStream("C"_name).GetDict().Contains("F"_name));
  EXPECT_TRUE(catalog.GetStream("D"_name).GetDict().Contains("F"_name));
}
