/*
 * Feeds hand-written findings of the old report format to its readers and checks the messages and
 * the PDF report that come out. OpenOld loads a document with the findings in it, MakeReport turns
 * them into a PDF file, and Text reads that file back. Two tests also hand chapters straight to
 * the page writer. The results are judged with pdftotext and mutool, which must be installed.
 */
#include "PDFObjectLayer/images/GOOpiInfo.h"
#include "ReportDatabaseLayer/version1/GrReportFileInfo.h"
#include "ReportGenerationLayer/generator/GrWorkflowReportInfo.h"
#include "ReportGenerationLayer/version1/GOInterpreteDBtoLibMessages.h"
#include "ReportGenerationLayer/version1/GOInterpreteDBtoPDFReport.h"
#include "ReportGenerationLayer/version1/InterpreterReportPages.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/ReportGenerationLayer/ReportTest.h"

namespace {

// Keys are numbers in base 62. Of an entry: 7 the result, 8 the count, B the place, H the page or visitor, L pages.
constexpr const char* kOldFindings =
    "/0 [<< /H 6 >>] /5 [<< >>] /7 [<< /8 3 /SubArray [1 2] >>] /Hb2 [<< /7 /E >>] "
    "/3 [<< /7 /F /8 3 >> << /B [/1 4 0 0 0 10.9 20 10.2 300] >> << /L [/0 0 3 4 1] >>] "
    "/NVRL:Norvane_SingleErrorString 2450";

class OldReportsTest : public ReportTest {
 protected:
  const GADoc& OpenOld(const std::string& findings) {
    LoadPages({{""}}, "", "/NVRL:Norvane << /ReportDatabase << " + findings + " >> >>");
    return Doc();
  }
  std::string MakeReport(const std::string& findings) {
    GrReportDatabaseV1 database(OpenOld(findings), false);
    GrReportFileInfo info(*document_, false);
    info.SetProfile(GString("Press \"A\""), GString(), GString());
    EXPECT_FALSE(GrCreatePDFReportDocument(report_, database, nullptr, info));
    ExpectSound(report_);
    return Text();
  }
  // The tr command squeezes the runs of spaces that -layout puts between columns, so a test can
  // look for the cells of a row joined by single spaces.
  std::string Text() { return Run("pdftotext -layout " + report_.GetNative() + " - | tr -s ' '"); }
  // Asks for message 0, 1, 2 and so on until there is none, with the number of lines so far as the
  // next index. A line holds text, count and link: "General Exception 1 0" was found once and has
  // link 0. Sorting makes the expectations independent of the reader's order.
  static std::vector<std::string> List(GOInterpreteDBtoLibMessages& reader, GODBKind kind) {
    std::vector<std::string> lines;
    while (const auto message = reader.GetMessage(kind, static_cast<std::int32_t>(lines.size())))
      lines.push_back(message->text.ToUTF8() + " " + std::to_string(message->count) + " " +
                      std::to_string(message->link));
    std::ranges::sort(lines);
    return lines;
  }

  // One folder below folder_, so a relative link back to the document has to start with ../.
  const GPathName report_ = folder_ / "reports/report.pdf";
};

#define EXPECT_HOLDS(text, part) EXPECT_NE((text).find(part), std::string::npos) << (text)

TEST_F(OldReportsTest, TheEntriesOfTheRunItselfBecomeMessages) {
  GOInterpreteDBtoLibMessages reader(OpenOld(kOldFindings));
  // A kind without messages and a negative index both answer false.
  EXPECT_FALSE(reader.HasMessage(GODBKind::kFixed, 0));
  EXPECT_FALSE(reader.HasMessage(GODBKind::kError, -1));
  // Stored pages count from 0: /H 6 becomes page 7 and the 4 in /B page 5. The numbers in /L are
  // pairs of first page and length, so 0 3 4 1 becomes 1-3,5.
  EXPECT_EQ(List(reader, GODBKind::kError),
            (std::vector<std::string>{"Critical PDF failure on page 7 1 0",
                                      "Failure (General Exception) occurred on page 1-3,5 1 0",
                                      "Failure (General Exception) occurred on page 5 1 0", "General Exception 1 0"}));
  EXPECT_EQ(List(reader, GODBKind::kWarning),
            (std::vector<std::string>{"Document contains unsupported shading objects 3 2",
                                      "Failure (General Exception) occurred 3 0"}));
  // The reader is still alive here, so it must not stay the current interpreter between calls.
  EXPECT_FALSE(GODBInterpreter::Current());
  EXPECT_FALSE(Doc().IsModified());
}

TEST_F(OldReportsTest, ThePDFReportShowsTheFindingsAndHoldsThem) {
  const std::string text = MakeReport(kOldFindings);
  for (const char* part :
       {"Error Critical PDF failure on page 7", "Warning Document contains unsupported shading objects (3x)",
        "Error The original report contains an Action that is unknown", "Preflight Profile Press \"A\"",
        "PDF Version 1.7", "Printing high resolution", "Page 2"}) {
    EXPECT_HOLDS(text, part);
  }
  // Compares the last error with the first warning, so all errors must come first. The space at
  // the end keeps words such as "Errors" from matching.
  EXPECT_LT(text.rfind("Error "), text.find("Warning "));
  EXPECT_EQ(text.find("Font Information"), std::string::npos);
  const std::string links = Run("mutool show -g " + report_.GetNative() + " 'pages/1/Annots/*/A'");
  // The place 10.9 20 10.2 300 has next to no width; the link is expected to show it five units
  // wide.
  EXPECT_HOLDS(links, "/D[4/FitR 10 20 15 300]");
  EXPECT_HOLDS(links, "/F(../");

  // The report carries the findings along, so reading it gives the same four errors as the checked
  // document.
  EXPECT_EQ(GOInterpreteDBtoLibMessages(GODocument(report_).GetGADocRefConst()).CountMessages(GODBKind::kError), 4);
  EXPECT_HOLDS(MakeReport(""), "No Errors or Warnings");
}

TEST_F(OldReportsTest, InformationFillsItsChaptersOverManyPages) {
  GOInterpreteDBtoPDFReport interpreter;
  const GODBPlace place = {2, {0, 0, 9, 9}};
  for (int i = 0; i < 40; ++i)
    interpreter.AddFontRowText(GString("Fo\"nt"), 4502, GString("Custom"), 4502, 4503, place);
  // Shown as "1200x800 72.5x72.5": the pixel size loses its fraction and the resolution keeps it.
  interpreter.AddImageRow({.type = 4502,
                           .colorSpaceBase = 4500,
                           .colorSpace = 2,
                           .secondColorSpace = 3,
                           .pixelSize = {1200.7, 800.2},
                           .horizontalResolution = 72.5,
                           .verticalResolution = 72.5,
                           .flipped = true},
                          place);
  GOOpiInfo opi;
  opi.kind = opi.kBothVersions;
  opi.filePath = GBuffer("C:\\temp\\new.tif");
  opi.inks = opi.kRegistration;
  interpreter.BeginOPIEntry(opi, place);
  interpreter.EndColorEntry();
  GrReportDatabaseV1 database(OpenOld(""), false);
  GrWorkflowReportInfo workflow;
  workflow.outgoing.inWorkflow = true;
  workflow.outgoingStatusSet = false;
  auto [chapters, passed] = interpreter.MakeReport(database, {}, 0, &workflow);
  EXPECT_TRUE(passed && workflow.IsAccepted());
  // Two links go on one row, yet the first page is expected to hold a single annotation.
  chapters[0].rows.back().links = {{2, InterpreterWebLink{"http://127.0.0.1/"}},
                                   {9, InterpreterDataLink{"X", {1, 2, 3}}}};

  GODocument report;
  WriteInterpreterReportPages(report, chapters,
                              {folder_ / "a.pdf", folder_.GetPath(), GString("Beta Version"), GString("App 1"), {}});
  // These numbers depend on the 40 font rows above and on the page layout, so a change of row
  // height or margins can move them.
  EXPECT_EQ(report.GetPageCount(), 8);
  EXPECT_EQ(report.GetPage(0)->GetAnnotationCount(), 1);
  EXPECT_EQ(report.GetPage(3)->GetAnnotationCount(), 39);
  report.Save(GADocSaveParams(0, report_));
  const std::string text = Text();
  for (const char* part : {"Status Outgoing Document", "Document Status Preflighted successfully",
                           "Fo\"nt yes Custom yes no", "No Colors", "1200x800 72.5x72.5", "... no",
                           "File C:\\temp\\new.tif", "Inks (2.0) registration", "Report for a.pdf", "Page 8"}) {
    EXPECT_HOLDS(text, part);
  }
}

TEST_F(OldReportsTest, LongTextsAndOtherLettersStayOnThePage) {
  InstallLibraryFonts();
  InstallFontFolder("/usr/share/fonts/truetype/dejavu");
  // The first text can break at its spaces, while the second has none and must be broken inside
  // the word.
  std::string words, endless(300, 'W');
  for (int i = 0; i < 1500; ++i) words += "w" + std::to_string(i) + " ";
  GODocument report;
  WriteInterpreterReportPages(
      report,
      {{GString::FromUTF8("Ελλάδα"),
        {{GString("Item"), 0}, {GString("Value"), 160}},
        {{{GString("short"), GString::FromUTF8(words)}}, {{GString(endless.c_str()), GString("end")}}}}},
      {GPathName("/Россия.pdf"), folder_.GetPath(), {}, GString("App 1"), {}});
  report.Save(GADocSaveParams(0, report_));
  ExpectSound(report_);
  const std::string file = report_.GetNative();
  // Breaks become spaces, and sort -u keeps each word once. A word that was lost or split over two
  // lines would bring the number below 1500.
  EXPECT_EQ(Run("pdftotext " + file + " - | tr '\\n\\f' '  ' | grep -o 'w[0-9][0-9]* ' | sort -u | wc -l"), "1500\n");
  EXPECT_EQ(Run("pdftotext " + file + " - | tr -d '\\n\\f' | grep -o W | wc -l"), "300\n");
  // Prints the right edge of each word that reaches beyond 536 points; no output means that
  // nothing runs past the margin.
  EXPECT_EQ(Run("pdftotext -bbox " + file + " - | sed -n 's/.*xMax=\"\\([0-9.]*\\)\".*/\\1/p' | awk '$1 > 536'"), "");
  EXPECT_HOLDS(Text(), "Ελλάδα");
  EXPECT_HOLDS(Text(), "Россия.pdf");
}

}  // namespace
