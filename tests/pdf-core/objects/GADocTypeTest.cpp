/*
 * Writes small PDF files whose entries differ and checks the kind that Classify gives each of
 * them. A row holds entries for the catalog's private dictionary, entries for the info dictionary,
 * the number of a file type and the expected kind. The file type picks the extension, because the
 * same entries can mean another kind under another extension. A document fresh from MakeDoc must
 * come out as kPDF.
 */
#include "pdf-core/objects/GADocType.h"

#include "BasicFrameworkCoreLayer/platform/GFileTypeRegistry.h"
#include "tests/pdf-core/TestDoc.h"

namespace {

using DocType = DocTest;

TEST_F(DocType, PrivateDataMakerAndFileNameTellTheKind) {
  // Used with three outcomes: kind 11 under file type 41, kind 10 under 32, and kind 5 under 1
  // once a /JobProfile stands beside it.
  const std::string lists = "/Lumarin << /ActionListDatabase [ 1 ] >>";
  const struct {
    std::string data, info;
    int fileType, kind;
  } cases[] = {
      {"", "", 1, 4},
      {"/EditLog 1", "/Creator (a Tessaro) /Producer (Tessaro b)", 1, 0},
      {"", "/Creator (Brimwell) /Producer (Brimwell)", 1, 0},
      {"", "/Creator (Brimwell) /Producer (Brimwell a_to_b)", 1, 4},
      {"", "/Creator (Tessaro) /Producer (Brimwell)", 1, 4},
      {"/EditLog 1 /PDFPackage 1 /ReportDatabase << >>", "", 1, 3},
      {"/PDFPackage 1 /AnnotatedReport << >>", "", 1, 7},
      {"/AnnotatedReport << >> /ReportDatabase << >>", "", 1, 8},
      {"/JobProfile2 << >> /ReportDatabase << >>", "", 41, 1},
      {"/ReportDatabase 3 0 R", "", 1, 2},
      {"/ReportDatabase 4 0 R /JobProfile << >>", "", 1, 4},
      {lists, "", 41, 11},
      {lists + "/JobProfile << >>", "", 1, 5},
      {lists, "", 32, 10},
      {"", "", 32, 4},
      {"/JobProfile3 << >> /OutputIntentTemplate << >>", "", 1, 6},
      {"/Lumarin << /JobProfileDatabase [ ] >>", "", 1, 6},
      {"/JobProfile [ ] /OutputIntentTemplate << >>", "", 1, 9},
  };
  for (const auto& item : cases) {
    const GPathName path = folder_ / ("a." + GFileTypeRegistry::FindByID(item.fileType)->extension.ToUTF8());
    // Objects 3 and 4 are what the rows with "3 0 R" and "4 0 R" point to, one stream with
    // /Version 2.0 and one with /Version 1. There is no cross-reference table, so opening relies
    // on the reader finding the objects itself.
    WriteTestFile(path, "%PDF-1.4\n1 0 obj << /Type /Catalog /NVRL:Norvane << " + item.data +
                            " >> >> endobj 2 0 obj << " + item.info +
                            " >> endobj 3 0 obj << /Version 2.0 /Length 0 >> stream\n\nendstream endobj\n"
                            "4 0 obj << /Version 1 /Length 0 >> stream\n\nendstream endobj\n"
                            "trailer << /Root 1 0 R /Info 2 0 R >>\n");
    const GADoc doc(path);
    EXPECT_EQ(GADocType::Classify(doc), item.kind) << item.data << item.info << item.fileType;
    EXPECT_FALSE(GADocType::IsMultiActionListDatabase(doc));
    doc.Close();
  }
  const GADoc unsaved = MakeDoc();
  EXPECT_EQ(GADocType::Classify(unsaved), GADocType::kPDF);
  unsaved.Close();
}

}  // namespace
