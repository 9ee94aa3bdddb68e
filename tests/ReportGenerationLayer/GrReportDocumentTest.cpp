/*
 * Tests parts that a PDF report is built from: the diagram of page boxes, help links, the stamp
 * over the saved file, embedded databases and links to files. Geometry is first checked as plain
 * numbers and then as objects drawn on a page. What ends up in a file is read back, in part with
 * external tools such as pdftotext and md5sum, so the expectation doesn't rest on the code under
 * test.
 */
#include "BasicFrameworkCoreLayer/platform/GFileBase.h"
#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "ReportGenerationLayer/document/GrOnlineHelp.h"
#include "ReportGenerationLayer/document/GrPageBoxDrawing.h"
#include "ReportGenerationLayer/document/GrReportActions.h"
#include "ReportGenerationLayer/document/GrReportPrivateData.h"
#include "ReportGenerationLayer/document/GrReportStamp.h"
#include "ReportGenerationLayer/layout/GrReportFontCache.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "pdf-core/objects/GASavedFile.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/ReportGenerationLayer/ReportTest.h"

namespace {

class ReportParts : public ReportTest {
 protected:
  // In inches the media box is 8.5 x 11. The trim box lies 9 points = 0.125 inches inside it,
  // which leaves 8.25 x 10.75.
  static GotPageBoxSet Trimmed() {
    GotPageBoxSet boxes;
    boxes.SetBox(GotPageBoxSet::kMediaBox, {0, 0, 612, 792});
    boxes.SetBox(GotPageBoxSet::kTrimBox, {9, 9, 603, 783});
    return boxes;
  }
  static std::string Describe(const GotPageBoxDiagram& diagram) {
    std::string text;
    for (const auto& edge : diagram.GetEdges(GotPageBoxDiagram::kX)) {
      // The letter is picked by the number of the box, so the string must follow the order of the
      // box constants in GotPageBoxSet.
      text += "ABCMT"[edge.box] + std::to_string(static_cast<int>(edge.offset)) + " ";
    }
    for (const auto& distance : diagram.PlaceDimensions(GotPageBoxDiagram::kX, 10, false).distances) {
      text += "|" + distance.text.ToUTF8();
    }
    return text;
  }
};

TEST_F(ReportParts, EdgesOfPageBoxesLieAtFixedSteps) {
  GotPageBoxSet boxes = Trimmed();
  // Offsets are steps of the drawing and not lengths: margins of 0.125 inches take 15 units, while
  // 8.25 inches take 75. With `true`, boxes that aren't set are drawn too, 3 units apart, without
  // adding distances.
  EXPECT_EQ(Describe(GotPageBoxDiagram(boxes, false)), "M0 T15 T90 M105 |0.125|8.25|0.125");
  EXPECT_EQ(Describe(GotPageBoxDiagram(boxes, true)), "M0 C3 B6 A9 T24 T99 A114 B117 C120 M123 |0.125|8.25|0.125");
  boxes.SetBox(GotPageBoxSet::kTrimBox, {0.072, 0, 999, 72});
  // The trim box now sticks out on the right, so its edge follows that of the media box: (999 -
  // 612) / 72 = 5.375. The gap of 0.001 inches on the left still gets 3 units, so the two edges
  // stay apart.
  EXPECT_EQ(Describe(GotPageBoxDiagram(boxes, false)), "M0 T3 M78 T93 |0.001|8.499|5.375");
  boxes.SetRotation(90);
  boxes.SetScaling(2);
  // The box is first cut to the media box, 999 to 612, then turned and doubled: x comes from 2 * y
  // and y from -2 * x, so 612 becomes -1224 and 0.072 becomes -0.144.
  EXPECT_TRUE(GRect::IsEqual(*boxes.GetDiagramBox(GotPageBoxSet::kTrimBox, true), {0, -1224, 144, -0.144}));
  boxes.SetBox(GotPageBoxSet::kArtBox, {700, 0, 800, 9});
  // A box that lies wholly outside gives way to the crop box, and without one, or with an empty
  // one, to the media box.
  EXPECT_EQ(boxes.GetEffectiveBox(GotPageBoxSet::kArtBox), (GRect{0, 0, 612, 792}));
  boxes.SetBox(GotPageBoxSet::kCropBox, {10, 10, 600, 700});
  EXPECT_EQ(boxes.GetEffectiveBox(GotPageBoxSet::kArtBox), (GRect{10, 10, 600, 700}));
  boxes.SetBox(GotPageBoxSet::kCropBox, {});
  EXPECT_EQ(boxes.GetEffectiveBox(GotPageBoxSet::kBleedBox), (GRect{0, 0, 612, 792}));
}

TEST_F(ReportParts, TheDrawingOfPageBoxesFitsItsPlaceOrStaysAway) {
  InstallLibraryFonts();
  GOContent& content = *Load("").GetContent();
  GrReportFontCache fonts(*document_);
  GrPageBoxStyle style{fonts.GetFont(GString("Helvetica"), false), 14, {}, GOColor::Gray(0.3), GOColor::Gray(1)};
  style.boxColors.fill(GOColor::RGB(0, 0, 1));
  const GotPageBoxDiagram diagram(Trimmed(), true);
  const GRect low{0, 100, 200, 190};
  double bottom = 0;
  // Without boxes there is nothing to draw. That counts as success, and the bottom stays at the
  // upper edge of the place.
  EXPECT_TRUE(DrawPageBoxDiagram(GotPageBoxDiagram(GotPageBoxSet(), false), content, low, true, style, bottom));
  EXPECT_EQ(bottom, low.y1);
  EXPECT_FALSE(DrawPageBoxDiagram(diagram, content, low, false, style, bottom));
  // A refused drawing must leave nothing half done on the page.
  EXPECT_EQ(content.GetObjectCount(), 0);

  EXPECT_TRUE(DrawPageBoxDiagram(diagram, content, low, true, style, bottom));
  GRect all;
  for (int i = 0; i < content.GetObjectCount(); ++i)
    all.AddRect(ObjectAt<GOElement>(i).GetBoundingBox(kGOContentSpace));
  EXPECT_NEAR(bottom, low.y0, 0.01);
  EXPECT_NEAR(all.y0, low.y0, 0.01);
  EXPECT_NEAR(all.y1, low.y1, 0.01);
  // `low` starts at x = 0, so a centred drawing has edges that add up to its width.
  EXPECT_NEAR(all.x0 + all.x1, low.x1, 0.01);
  // The objects must be written back to the page before saving, or pdftotext would find no sizes.
  Page().UpdateContent(true);
  const std::string text = Run("pdftotext " + Save(*document_).GetNative() + " -");
  for (const char* size : {"8.25 in\n", "10.75 in\n"}) EXPECT_NE(text.find(size), std::string::npos) << text;
}

TEST_F(ReportParts, HelpLinksNeedATemplate) {
  const auto link = [](std::int32_t id, const char* ofLayout = "") {
    // The text starts as "none", so a call that finds no link shows by leaving it alone.
    GString topic, text("none");
    GrGetHelpLink(GrChooseHelpLinkTemplate(GString(ofLayout), GString("A b&c")), id, topic, text);
    return text.ToUTF8();
  };
  EXPECT_EQ(link(1164), "none");
  SetPreference("OnlineHelpURLTemplate", "http://127.0.0.1/help?topic=%1&language=%2");
  EXPECT_EQ(link(1164), "http://127.0.0.1/help?topic=CheckAllPagesSameSize&language=enUS&product=A%20b%26c");
  EXPECT_EQ(link(0), "none");
  // The template of the layout wins over the preference, and the one set by the call below wins
  // over both.
  EXPECT_EQ(link(3306, "layout/%1"), "layout/VCheckScalingFactor");
  GrSetHelpLinkTemplate(GString("host/%2"));
  EXPECT_EQ(link(1120, "layout/%1"), "host/enUS");
}

TEST_F(ReportParts, TheStampIsTheDigestOfTheRestOfTheFile) {
  Load("");
  const GAArray stamp(Doc(), kGAIndirect);
  GrInitReportStamp(stamp);
  GetReportPrivateDict(Doc()).Put("AnnotatedReportStamp"_name, stamp);
  GADocSaveParams params(0, folder_ / "stamped.pdf");
  std::int64_t offset = -1;
  // The finisher gets the file as saved, since the digest can only be taken once the other bytes
  // are final.
  params.SetFinisher([&](const GASavedFile& saved) {
    GFileBase& file = *saved.GetFile();
    offset = GrCloseStampGap(file, GrFindStampOffset(file));
    // One byte beside the gap the patch must be refused, or it would overwrite part of the
    // document.
    EXPECT_FALSE(GrPatchStamp(file, offset + 1, GrComputeStamp(file, offset)));
    EXPECT_TRUE(GrWriteReportStamp(file));
    // A second stamp is refused, as the gap is already filled.
    EXPECT_FALSE(GrWriteReportStamp(file));
  });
  document_->Save(params);
  ASSERT_GE(offset, 0);
  ExpectSound(params.GetPathName());
  std::string bytes = ReadTestFile(params.GetPathName());
  // The length is that of the whole file and has to be taken before the gap is cut out below.
  const std::size_t length = bytes.size(), at = static_cast<std::size_t>(offset);
  EXPECT_EQ(bytes[at - 1], '[');  // where other readers look for it
  // The gap is 24 numbers of three digits with 23 blanks between them: 72 + 23 = 95 bytes.
  std::istringstream numbers(bytes.substr(at, 95));
  WriteTestFile(folder_ / "rest", bytes.erase(at, 95));
  const std::string digest = Run("md5sum " + (folder_ / "rest").GetNative());
  for (std::size_t i = 0, number; i < 24; ++i) {
    ASSERT_TRUE(numbers >> number);
    // The first 16 numbers are the bytes of the MD5 digest, two hex digits each. The other 8 are
    // the file length, lowest byte first.
    EXPECT_EQ(number, i < 16 ? std::stoul(digest.substr(2 * i, 2), nullptr, 16) : length >> 8 * (i - 16) & 255) << i;
  }
}

TEST_F(ReportParts, PrivateDataHoldDatabasesOfVersion2Only) {
  LoadPages({{""}}, "", "/NVRL:Norvane 5");
  // The private entry is a number instead of a dictionary, which has to read as no databases and
  // not as an error.
  EXPECT_FALSE(ReadReportDatabases(Doc()));
  TestFindings(set_, GrCategory::kCheck).Log(Page(), "a");
  set_.GetLinkedDatabase(true);
  GrEngineInfo engine;
  EXPECT_FALSE(ReadEngineInfo(*Generate().GetItems().front(), engine));
  // Only items made from findings carry engine data: the first item has none, the last one does.
  // The generator keeps the items of the call above.
  EXPECT_TRUE(ReadEngineInfo(*generator_->GetItems().back(), engine));
  EXPECT_TRUE(engine.date && !engine.dateText.IsEmpty());
  WriteReportDatabases(Doc(), set_);
  const std::unique_ptr<GrReportDatabaseSet> read = ReadReportDatabases(Doc());
  EXPECT_TRUE(read->HasLinkedDatabase());
  EXPECT_EQ(read->GetDatabase(false)->GetID(), set_.GetDatabase(false)->GetID());
  GAStream::FromObject(GetReportPrivateDict(Doc()).Get("ReportDatabase"_name))
      .GetDict()
      .Put("Version"_name, GANumber(Doc(), 1));
  EXPECT_FALSE(ExtractEmbeddedDatabase(Doc(), folder_ / "out", "ReportDatabase"_name));
  // The refusal has to come before the target file is created.
  EXPECT_FALSE(folder_.List().contains("out"));
}

// Viewers look for the file by "UF", where "ü" as one letter and as two are two names.
TEST_F(ReportParts, LinksNameTheFileToTheLetter) {
  LoadPages({{""}});
  const GADict action(Doc());
  const auto getName = [&](const char* path) {
    SetReportLinkFile(action, GPathName(path));
    GBuffer name;
    GADictGetBytes(action.GetDict("F"_name), "UF"_name, name);
    return name.ToStdString();
  };
  // The length is given because the string contains a zero byte, where it would otherwise end. The
  // bytes are UTF-16 with its byte order mark.
  EXPECT_EQ(getName("u\u0308"), std::string("\xFE\xFF\0u\x03\x08", 6));
  EXPECT_EQ(getName("\u00FC"), "\xFC");
  // The action is reused, so an empty result also means that the name of the call before was
  // removed.
  EXPECT_EQ(getName("Gr\xFCn"), "");  // the bytes alone are its name
}

}  // namespace
