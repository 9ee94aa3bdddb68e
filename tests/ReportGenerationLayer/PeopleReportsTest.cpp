// Reports for people, made with the layouts that the library brings.

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "ReportDatabaseLayer/values/GrValueStringID.h"
#include "ReportGenerationLayer/annotated/GrHighlightMask.h"
#include "ReportGenerationLayer/document/GrReportPrivateData.h"
#include "ReportGenerationLayer/document/GrReportTool.h"
#include "ReportGenerationLayer/generator/GrCreateReportInfo.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/ReportGenerationLayer/ReportTest.h"

namespace {

// Object 0 is a red square from 20 to 60 in both directions, object 1 a blue one from 120 to 160.
// The link target and the pixel checks below depend on these places and colours.
constexpr const char* kSquares = "1 0 0 rg 20 20 40 40 re f 0 0 1 rg 120 120 40 40 re f";

class PeopleReports : public ReportTest {
 protected:
  PeopleReports() { InstallLibraryFonts(); }

  static GPathName GetLayout(const std::string& name) {
    return GPathName(std::string_view(GetBuildPath("Resources/ReportTemplates/Lumarin Library/Default/" + name)));
  }
  bool MakeReport(GrReportKind kind, const GPathName& settings) {
    // Findings still held by the database are written out first, so that the tool finds all of
    // them in set_.
    if (GrReportDatabase* database = set_.GetDatabase(false)) database->Flush();
    GrCreateReportInfo info;
    info.reportData = &set_;
    info.settingsPath = settings;
    info.document = document_.get();
    info.outputPath = report_;
    // Starts with a value that is not kMade, so a tool that returns true without telling a status
    // does not pass.
    std::int32_t status = -1;
    return GrReportToolManager::Instance().ToolFor(kind)->CreateReport(info, status) && status == GrReportTool::kMade;
  }
  // Asks the tool for annotated reports only. The manager is shared, so the reason is that of the
  // latest run.
  static std::string GetReason() {
    return GrReportToolManager::Instance().ToolFor(GrReportKind::kAnnotatedReport)->GetReason().ToString().ToUTF8();
  }
  std::string Show(const std::string& path) { return Run("mutool show " + report_.GetNative() + " " + path); }

  const GPathName report_ = folder_ / "report.pdf";
};

TEST_F(PeopleReports, ShowEveryFindingAndLeadToIt) {
  constexpr int kWarnings = 150;
  std::string lines;
  for (int i = 0; i < kWarnings; ++i) lines += "0 " + std::to_string(i) + " m 9 0 l S ";
  LoadPages({{lines}, {kSquares}});
  const std::string words = "Zażółć Ελλάδα Россия";
  TestFindings(set_, GrCategory::kCheck).Log(ObjectAt(1, 1), words);
  TestFindings warning(set_, GrCategory::kCheck, GrWarningLevel::kCaution);
  // Each text differs and is longer than the last, from "w0!" to one with 149 x, so that rows wrap
  // at many widths. The closing mark shows that a text was printed to its end.
  for (int i = 0; i < kWarnings; ++i) warning.Log(ObjectAt(i), "w" + std::to_string(i) + std::string(i, 'x') + "!");
  std::string endless;  // longer than a page
  for (int i = 0; i < 2500; ++i) endless += "n" + std::to_string(i) + " ";
  TestFindings(set_, GrCategory::kFix).Log(*document_, endless + "end!");

  const GPathName layout = GetLayout("LibraryReportDefault.prefs");
  const std::string before = ReadTestFile(layout);
  ASSERT_TRUE(MakeReport(GrReportKind::kPDFReport, layout));
  EXPECT_EQ(ReadTestFile(layout), before);
  ExpectSound(report_);
  const std::string file = report_.GetNative();
  EXPECT_EQ(Run("pdftotext " + file + " - | grep -c '" + words + "'"), "1\n");
  // Line breaks are taken out first, since a wrapped text may have its mark on a line of its own.
  // The "end!" of the fix does not match, because a d stands before its mark.
  EXPECT_EQ(Run("pdftotext " + file + " - | tr -d '\\n\\f ' | grep -o '[wx0-9]!' | wc -l"), "150\n");
  // Here breaks become spaces, so that a number at the end of a line still has one after it. 2500
  // different numbers mean that nothing was lost where the text runs on to the next page.
  EXPECT_EQ(Run("pdftotext " + file + " - | tr '\\n\\f' '  ' | grep -o 'n[0-9][0-9]* ' | sort -u | wc -l"), "2500\n");
  // Lists the words that stick out of the margins on the left, right or bottom, and there must be
  // none. The y values of -bbox grow downwards, so a large yMax is low on the page.
  EXPECT_EQ(Run("pdftotext -bbox " + file +
                " - | sed -n 's/.*xMin=\"\\([^\"]*\\)\".*xMax=\"\\([^\"]*\\)\" yMax=\"\\([^\"]*\\)\".*/\\1 \\2 \\3/p'"
                " | awk '$1 < 39 || $2 > 556 || $3 > 830'"),
            "");
  // The fourth field from the end tells whether a font is a subset. Fonts embedded whole would be
  // listed here.
  EXPECT_EQ(Run("pdffonts " + file + " | awk 'NR > 2 && $(NF - 3) != \"yes\"'"), "");
  // The link names the page by its index, so 1 is the second page, and shows just the blue square.
  EXPECT_EQ(Show("pages/1/Annots/1/A/D pages/1/Annots/1/A/F/UF"), "[ 1 /FitR 120 120 160 160 ]\n(document1.pdf)\n");

  const auto read = ReadReportDatabases(GODocument(report_).GetGADocRefConst());
  ASSERT_TRUE(read);
  // The report carries its findings with it: a generator that has only the database read from the
  // file comes to the same summary.
  SortingGenerator again(*read);
  again.Generate();
  EXPECT_EQ(again.MakeResultSummary(), Generate().MakeResultSummary());
}

TEST_F(PeopleReports, TellEveryEntryOfAnImageAndNoMissingOnesOfASoundIntent) {
  static const GText kOpi{9900111, "%OPIType% %Transparency%"}, kIntent{9900112, "%SubType% %RequiredEmptyKeys%"};
  constexpr std::int32_t kOpi13 = 4300519;
  LoadPages({{kSquares}});
  TestFindings images(set_, GrCategory::kOPIInfo, GrWarningLevel::kCaution, kOpi);
  images.Log(ObjectAt(0), "OPIType"_name, std::make_unique<GrValueStringID>(kOpi13));
  images.Log(ObjectAt(0), "Transparency"_name, std::make_unique<GrValueBool>(true));
  TestFindings intents(set_, GrCategory::kOutputIntentInfo, GrWarningLevel::kCaution, kIntent);
  intents.Log(*document_, "SubType"_name, std::make_unique<GrValueBuffer>(GBuffer("GTS_PDFX")));
  intents.Log(*document_, "RequiredEmptyKeys"_name, std::make_unique<GrValueString>(GString()));
  ASSERT_TRUE(MakeReport(GrReportKind::kPDFReport, GetLayout("LibraryReportDefault.prefs")));
  // The pattern also picks out lines with "Missing", so a row about missing keys would break the
  // comparison.
  EXPECT_EQ(
      Run("pdftotext -layout " + report_.GetNative() + " - | grep -oE '(Transparency|GTS|Missing).*' | tr -s ' '"),
      "Transparency true\nGTS_PDFX\n");
}

TEST_F(PeopleReports, GiveTheThousandPicturesOfAHatchingOneRow) {
  static const GText kImage{9900113, "%ImageType%"}, kStamp{9900114, "Stamp"}, kPhoto{9900115, "Photo"};
  constexpr int kStamps = 1000;
  std::string lines;
  for (int i = 0; i < kStamps + 2; ++i) lines += "0 " + std::to_string(i) + " m 9 0 l S ";
  LoadPages({{lines}, {lines}});
  TestFindings images(set_, GrCategory::kImageInfo, GrWarningLevel::kCaution, kImage);
  const auto log = [&](int page, int first, int count, const GText& type) {
    for (int i = first; i < first + count; ++i) {
      images.Log(ObjectAt(i, page), "ImageType"_name, std::make_unique<GrValueStringID>(type));
    }
  };
  // The thousand stamps of the first page are logged in two halves with the photos between them,
  // so joining them must not depend on their being logged one after the other.
  log(0, 0, kStamps / 2, kStamp);
  log(0, kStamps, 2, kPhoto);
  log(0, kStamps / 2, kStamps / 2, kStamp);
  log(1, 0, 3, kStamp);
  ASSERT_TRUE(MakeReport(GrReportKind::kPDFReport, GetLayout("LibraryReportDefault.prefs")));
  // The thousand stamps share one row with "(1000x)". The two photos and the three stamps of the
  // second page are too few for that and keep a row each.
  EXPECT_EQ(Run("pdftotext -layout " + report_.GetNative() +
                " - | grep -oE 'Photo|Stamp|[(][0-9]+x[)]' | uniq -c"
                " | tr -s ' '"),
            " 2 Photo\n 1 Stamp\n 1 (1000x)\n 3 Stamp\n");
}

TEST_F(PeopleReports, AnnotatedOnesLookLikeTheDocumentUntilAFindingIsChosen) {
  LoadPages({{kSquares}, {kSquares}});
  TestFindings(set_, GrCategory::kCheck).Log(ObjectAt(1), "blue");
  // Without the summary note, since a note would show on the page and change the picture that is
  // compared.
  WriteTestFile(folder_ / "plain.prefs",
                "#BEGINPREFS\n\"LumarinReport\"\n#BEGINDICT\n\"ReportLayoutVersion\" \"2\"\n#ENDDICT\n"
                "\"AnnotatedReportSettings\"\n#BEGINDICT\n\"AddSummaryAnnotation\" \"false\"\n#ENDDICT\n#ENDPREFS\n");
  ASSERT_TRUE(MakeReport(GrReportKind::kAnnotatedReport, folder_ / "plain.prefs"));
  ExpectSound(report_);
  const std::string file = report_.GetNative(), source = document_->GetPathName().GetNative();
  const auto draw = [&](const std::string& path) { return Run("pdftoppm -r 36 " + path + " 2> /dev/null | md5sum"); };
  EXPECT_EQ(draw(file), draw(source));

  // Without its end it is the document again.
  const std::string length = Show("trailer/Root/NVRL:Norvane/AnnotatedReport/EditDocumentLength");
  const GPathName cut = folder_ / "cut.pdf";
  Run("head -c " + length.substr(0, length.find('\n')) + " " + file + " > " + cut.GetNative());
  ExpectSound(cut);
  EXPECT_EQ(Run("mutool show " + cut.GetNative() + " pages/1/Annots"), "null\n");

  // In a copy where the layers have changed places: only the blue square stays as it is.
  const std::string other = (folder_ / "other.pdf").GetNative();
  // The qdf form has each key on a line of its own, where sed can reach it. ON and OFF change
  // places by way of WAS, as renaming one straight to the other would make them the same. The edit
  // shifts offsets, which fix-qdf puts right.
  Run("cd " + folder_.GetPath().GetNative() +
      " && qpdf --qdf --object-streams=disable report.pdf - | "
      "sed -e 's:^ */OFF : /WAS :' -e 's:^ */ON : /OFF :' -e 's:^ */WAS : /ON :' > other.qdf; "
      "fix-qdf other.qdf > other.pdf");
  const auto pixel = [&](int x, int y) {
    // The last three bytes of a picture of one pixel are its red, green and blue.
    return Run("pdftoppm -r 72 -f 1 -l 1 -x " + std::to_string(x) + " -y " + std::to_string(y) + " -W 1 -H 1 " + other +
               " | tail -c 3 | od -An -tx1 | tr -d ' '");
  };
  // At 72 dpi a pixel is one unit, and y counts from the top, so this one lies in the blue square
  // and the next in the red one, which has to be dimmed.
  EXPECT_EQ(pixel(140, 60), "0000ff\n");
  EXPECT_NE(pixel(40, 160), "ff0000\n");
}

TEST_F(PeopleReports, AnnotatedOnesNeedNoRightsBeyondThoseOfTheOpenDocument) {
  LoadPages({{kSquares}});
  TestFindings(set_, GrCategory::kCheck).Log(ObjectAt(1), "blue");
  GADocSaveParams params(GADocSaveParams::kMerge, folder_ / "locked.pdf");
  params.SetOwnerPassword(GBuffer("owner"));
  // Printing and copying stay allowed, so changing is the right that the reopened document lacks.
  params.SetSecuritySettings({.level = GASecuritySettings::kRC4With128Bits,
                              .printing = GASecuritySettings::kPrintAll,
                              .changes = GASecuritySettings::kChangeNothing,
                              .copying = GASecuritySettings::kCopyAll,
                              .metadata = GASecuritySettings::kClearMetadata});
  document_->Save(params);
  const GPathName layout = GetLayout("LibraryAnnotatedReport.prefs");
  ASSERT_TRUE(MakeReport(GrReportKind::kAnnotatedReport, layout));
  ExpectSound(report_);

  // Until now the document was open with its full rights, though its file was locked. Opened again
  // without the password, it may not be changed and the report is refused.
  document_ = std::make_unique<GODocument>(folder_ / "locked.pdf");
  EXPECT_FALSE(MakeReport(GrReportKind::kAnnotatedReport, layout));
  EXPECT_NE(GetReason().find("owner password"), std::string::npos);
}

// A slip of the pen must not open a report that has to be secured.
TEST_F(PeopleReports, AnnotatedOnesAreSecuredOrNotMade) {
  LoadPages({{kSquares}});
  TestFindings(set_, GrCategory::kCheck).Log(ObjectAt(1), "blue");
  const GPathName settings = folder_ / "secure.prefs";
  const struct {
    std::string between;
    bool isMade;
  } cases[] = {{"", true}, {"\n", true}, {"\n \n\n", true}, {"ReportPassword secret\n", false}};
  // Blank lines are no slip. A line without quotes stops the report even though a proper password
  // entry follows it.
  for (const auto& [between, isMade] : cases) {
    WriteTestFile(settings,
                  "#BEGINPREFS\n\"LumarinReport\"\n#BEGINDICT\n\"ReportLayoutVersion\" \"2\"\n#ENDDICT\n"
                  "\"AnnotatedReportSettings\"\n#BEGINDICT\n\"ChangeSecurity\" \"true\"\n" +
                      between + "\"ReportPassword\" \"secret\"\n#ENDDICT\n#ENDPREFS\n");
    const std::string before = ReadTestFile(settings);
    // Otherwise the check for encryption could find the report of the case before.
    Run("rm -f " + report_.GetNative());
    EXPECT_EQ(MakeReport(GrReportKind::kAnnotatedReport, settings), isMade) << between;
    if (isMade) {
      EXPECT_EQ(Run("qpdf --is-encrypted " + report_.GetNative() + " && echo secured"), "secured\n") << between;
    } else {
      EXPECT_EQ(ReadTestFile(settings), before);
      EXPECT_NE(GetReason().find("secure.prefs"), std::string::npos);
    }
  }
}

TEST_F(PeopleReports, AFailureLeavesTheEarlierReportAndTheDocument) {
  LoadPages({{kSquares}});
  TestFindings(set_, GrCategory::kCheck).Log(ObjectAt(1), "blue");
  const std::string source = ReadTestFile(document_->GetPathName());
  for (const auto& [kind, layout] : {std::pair(GrReportKind::kPDFReport, "LibraryReportDefault.prefs"),
                                     std::pair(GrReportKind::kAnnotatedReport, "LibraryAnnotatedReport.prefs")}) {
    // The fault is moved to a later file call each time, by growing steps: 0, 1, 2, 3, 5, 7, 10.
    // This reaches all stages of the work without a run for every call.
    for (int step = 0;; step += 1 + step / 3) {
      WriteTestFile(report_, "earlier");
      GFileFault fault(step, ENOSPC, true);
      try {
        MakeReport(kind, GetLayout(layout));
      } catch (const GException&) {
      }
      // The fault was never reached, so this run is the one that made the report, and the loop is
      // done. Before that, both a false result and an exception are fine as long as the earlier
      // report is there.
      if (!fault.GetCall()) break;
      ASSERT_EQ(ReadTestFile(report_), "earlier") << step;
    }
    ExpectSound(report_);
  }
  EXPECT_EQ(ReadTestFile(document_->GetPathName()), source);
}

TEST_F(PeopleReports, CancelledAnywhereLeaveTheEarlierOneAndNothingElse) {
  struct CancelAt final : GDefaultProgressCenter {
    explicit CancelAt(int call) : left(call) {}
    void PushRange(double share) override {
      // True at one call only: the counter passes zero once and later calls clear the flag again.
      abort_ = --left == 0;
      GDefaultProgressCenter::PushRange(share);
    }
    int left;
  };
  LoadPages({{kSquares}, {kSquares}});
  TestFindings(set_, GrCategory::kCheck).Log(ObjectAt(1), "blue");
  const std::string source = ReadTestFile(document_->GetPathName());
  const GPathName usualFolder = GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder);
  // Temporary files now go to the test folder, so that the listing below shows any that a
  // cancelled run leaves behind.
  GFileSystem::SetSpecialFolder(kSystemGlobalTempFolder, folder_.GetPath());
  for (const auto& [kind, layout] : {std::pair(GrReportKind::kPDFReport, "LibraryReportDefault.prefs"),
                                     std::pair(GrReportKind::kAnnotatedReport, "LibraryAnnotatedReport.prefs")}) {
    WriteTestFile(report_, "earlier");
    int call = 0;
    for (bool isCancelled = true; isCancelled;) {
      // Each run is cancelled later than the one before, one call at a time up to 10 and then 12,
      // 14 and so on. Once the number is higher than the calls that a report makes, the run gets
      // through.
      GProgressCenter::SetCurrent(std::make_unique<CancelAt>(call += 1 + call / 10));
      try {
        EXPECT_TRUE(MakeReport(kind, GetLayout(layout)));
        isCancelled = false;
      } catch (const GAbortException&) {
        ASSERT_EQ(ReadTestFile(report_), "earlier") << call;
        ASSERT_EQ(Run("ls " + folder_.GetPath().GetNative()), "document1.pdf\nreport.pdf\n") << call;
      }
    }
    // Shows that the progress was asked often enough for the cancelling to be tried at many
    // stages.
    EXPECT_GT(call, 10);
    ExpectSound(report_);
  }
  // The progress center and the temporary folder are shared by the process and have to be put
  // back.
  GProgressCenter::SetCurrent(std::make_unique<GDefaultProgressCenter>());
  GFileSystem::SetSpecialFolder(kSystemGlobalTempFolder, usualFolder);
  EXPECT_EQ(ReadTestFile(document_->GetPathName()), source);
}

GQuad MakeQuad(double x0, double y0, double x1, double y1) {
  GQuad quad;
  GQuad::FromRect(quad, {x0, y0, x1, y1});
  return quad;
}

TEST(GrHighlightMask, HolesNeverOverlap) {
  EXPECT_EQ(GrOutsetQuad(MakeQuad(0, 0, 10, 10), 5).GetBounds(), (GRect{-5, -5, 15, 15}));
  // A point has no direction to widen in, but still becomes a square of 10 around it.
  EXPECT_EQ(GrOutsetQuad(MakeQuad(3, 4, 3, 4), 5).GetBounds(), (GRect{-2, -1, 8, 9}));
  EXPECT_EQ(GrOutsetQuad(MakeQuad(3, 4, 9, 4), 5).GetBounds(), (GRect{-2, -1, 14, 9}));
  const GQuad slanted{true, {{0, 0}, {10, 10}, {20, 10}, {10, 0}}};
  const GQuad wider = GrOutsetQuad(slanted, 1);
  // Each side moves outwards by 1 and stays parallel. The height grows from 10 to 12, and as the
  // slanted side rises one for one, so does its run.
  EXPECT_NEAR(wider.corners[1].y - wider.corners[0].y, 12, 1e-9);
  EXPECT_NEAR(wider.corners[1].x - wider.corners[0].x, 12, 1e-9);

  const auto count = [](const GTable<GQuad>& quads) {
    std::vector<std::size_t> sizes;
    for (const auto& group : GrGroupQuads(quads)) sizes.push_back(group.size());
    return sizes;
  };
  using Sizes = std::vector<std::size_t>;
  const GQuad small = MakeQuad(1, 1, 3, 3), second = MakeQuad(5, 5, 8, 8), large = MakeQuad(0, 0, 10, 10);
  // Quads that are apart share a group. One that lies within another is dropped, and of two equal
  // ones a single one is kept.
  EXPECT_EQ(count({small, second}), Sizes{2});
  EXPECT_EQ(count({small, second, large}), Sizes{1});
  EXPECT_EQ(count({large, large}), Sizes{1});
  // The middle quad overlaps both others, which are apart: they share the first group and it gets
  // the second. Boxes decide what is apart, so the quad beside the slanted one needs its own
  // group, but it is not dropped, as it is not inside.
  EXPECT_EQ(count({large, MakeQuad(9, 9, 20, 20), MakeQuad(19, 19, 30, 30)}), (Sizes{2, 1}));
  // In the box of the slanted one, but not in it.
  EXPECT_EQ(count({slanted, MakeQuad(1, 7, 3, 9)}), (Sizes{1, 1}));
  EXPECT_EQ(count({}), Sizes());
}

// Thousands of lines that cross: a viewer clips the page for each group, and pairs take the square of the time.
TEST_F(PeopleReports, AnnotatedOnesDimAllButThousandsOfObjectsInOneFigure) {
  const GRect page{0, 0, 600, 800};
  GTable<GQuad> quads{MakeQuad(500, 500, 700, 520), MakeQuad(100, 700, 110, 710), MakeQuad(-50, 0, -10, 900)};
  quads.Append({true, {{300, 100}, {400, 200}, {300, 300}, {200, 200}}});
  for (int i = 0; i < 60000; ++i) quads.Append(MakeQuad(20 + i * 0.001, 20, 120 + i * 0.001, 60 + i * 0.001));
  const std::vector<GrOutline> outlines = GrUniteQuads(quads, page);
  // The first quad is cut at the page edge to 100 by 20, and the third lies off the page and gives
  // nothing. With the small square and the diamond, the 60000 strips joined into one make four.
  ASSERT_EQ(outlines.size(), 4u);
  double area = 0;
  for (const GrOutline& outline : outlines) {
    double own = 0;
    for (std::size_t i = 0; i < outline.size(); ++i) {
      // The area comes from the corners taken in a circle, the last with the first. Its sign
      // depends on the direction of the outline, hence the absolute value.
      const GPoint &a = outline[i], &b = outline[(i + 1) % outline.size()];
      own += (a.x * b.y - b.x * a.y) / 2;
    }
    area += std::abs(own);
  }
  // The strips cover x from 20 to 180. Up to y 60 that is 160 by 40, and over the next 60 the left
  // edge moves in one for one, which takes off a triangle of 60 by 60.
  EXPECT_NEAR(area, 100 * 20 + 10 * 10 + 20000 + 160 * 40 + (160 * 60 - 60 * 60 / 2), 300);
  EXPECT_FALSE(GrMakeMaskPath(page, quads, page)->GetClipping());

  // Two that touch at a corner are a line that crosses itself.
  EXPECT_EQ(GrUniteQuads({MakeQuad(0, 0, 10, 10), MakeQuad(10, 10, 20, 20)}, page).front().size(), 6u);
}

TEST_F(PeopleReports, TheNoteOfAnnotatedOnesLiesWhereThePageIsShown) {
  LoadPages({{kSquares, "", "/CropBox [50 60 150 180]"}});
  TestFindings(set_, GrCategory::kCheck).Log(ObjectAt(1), "blue");
  ASSERT_TRUE(MakeReport(GrReportKind::kAnnotatedReport, GetLayout("LibraryAnnotatedReport.prefs")));
  // Prints the left and top edge of the note: 10 in from the left edge of the crop box at 50, and
  // 20 below its top at 180.
  EXPECT_EQ(Run("mutool show " + report_.GetNative() +
                " grep | grep '/Subtype */Text' | grep -o 'Rect *.[^]]*' | awk -F'[[ ]+' '{ print $2, $5 }'"),
            "60 160\n");
}

}  // namespace
