/*
 * Checks how much ink pages take and where they take too much. Visitor 4803 reports the ink of
 * each page and of all pages together, and 4731 the areas above a limit with an overlay that marks
 * them. Find() runs one of them into a report database and hands over its findings, while other
 * tests put the region finder and the marks directly on renderings of a few pixels. The expected
 * values come from Ghostscript's plates or from sums that can be done by hand. Further tests cover
 * pages that cannot be rendered, the estimate that spares a rendering, and cancelling.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <map>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"
#include "PDFObjectActions/checks/colour/inks/GOVCheckInkCoverageHighlighting.h"
#include "PDFObjectActions/checks/colour/inks/GOVCheckInkCoverage.h"
#include "PDFObjectActions/support/GOVScopes.h"
#include "PDFObjectActions/support/GOVSelectionScope.h"
#include "PDFObjectActions/support/inks/GOVImageInkAreaFinder.h"
#include "PDFObjectActions/support/inks/GOVInkBound.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "ReportDatabaseLayer/records/GrObjectID.h"
#include "ReportDatabaseLayer/storage/GrRDBIterator.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "ReportDatabaseLayer/values/GrValueInkCoverage.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "renderer/output/GprRenderedImage.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

// Patches of 299, 300 and 301 %, and one of 280 % on half of which a spot colour overprints with 30 %.
const std::string kInkPatches =
    "1 1 .99 0 k 10 10 20 20 re f 1 1 1 0 k 40 10 20 20 re f 1 1 1 .01 k 70 10 20 20 re f"
    " 1 1 .6 .2 k 10 100 40 40 re f /O gs /Gold cs .3 scn 30 100 60 40 re f"
    " & res ExtGState /O<</OP true/op true/OPM 1>>"
    " & res ColorSpace /Gold[/Separation/Gold/DeviceCMYK<</FunctionType 2/Domain[0 1]/N 1/C0[0 0 0 0]/C1[0 0 1 0]>>]";

class InkCoverageTest : public testing::Test, public VisitorBench {
 protected:
  // `look(const GrReportItem&)` for the findings of the visitor; how many there were.
  template <class Look>
  int Find(const std::string& page, std::int32_t id, const std::string& settings, Look look) {
    const auto document = Open(page);
    GrReportDatabase database;
    {
      // The database is the current one only within this block, while the visitor runs. It is
      // flushed before its items are collected.
      const GrReportDatabaseScope current(database);
      GOVActor::GetCurrent()->Act(*document, MakeVisitors(std::to_string(id) + settings), GOVScope());
    }
    database.Flush();
    int count = 0;
    for (const GrReportItem& item : GrCollectReportItems(database)) {
      if (item.GetActionID() == id) look(item), ++count;
    }
    return count;
  }

  // In square points, of the first page.
  double MeasureWithGhostscript(const std::string& ink) {
    // At 72 dpi a page of 200 by 200 points has one pixel for each square point, and the
    // uncompressed plate ends with one byte for each of them. 255 is no ink and 0 is full ink, so
    // a byte of 0 adds 1 and a byte of 204 adds 51 / 255 = 0.2.
    constexpr int kPixels = 200 * 200;
    const std::string plate = ReadTestFile(folder_ / ("p(" + ink + ").tif"));
    double sum = 0;
    // The unsigned type keeps bytes above 127 from becoming negative where char is signed.
    for (const std::uint8_t light : plate.substr(plate.size() - kPixels)) sum += 255 - light;
    return sum / 255;
  }
};

TEST_F(InkCoverageTest, InksAreThoseOfGhostscriptsPlatesAndAddUpOverPages) {
  WriteTestFile(folder_ / "in.pdf", TestPdf(kInkPatches).GetBytes());
  const std::string command = "cd " + folder_.GetPath().GetNative() +
                              " && gs -q -dUseFastColor -r72 -sDEVICE=tiffsep -sCompression=none -o p.tif in.pdf";
  ASSERT_EQ(std::system(command.c_str()), 0);
  // The key is the page index, and -1 stands for all pages together.
  std::map<std::int32_t, GrInkCoverageData> pages;
  Find(kInkPatches + " & next & 0 0 0 1 k 0 0 10 10 re f", 4803, "", [&](const GrReportItem& item) {
    for (std::int32_t i = 0; i < item.GetInstanceCount(); ++i) {
      const auto& value = dynamic_cast<const GrValueInkCoverage&>(*item.GetValue(i, "Coverage"_name));
      pages[item.GetInstancePageIndex(i)] = {value.GetArea(), value.GetInks()};
    }
  });
  // A std::map leaves these references valid when a later lookup adds an entry.
  const GrInkCoverageData &first = pages[0], &total = pages[-1];
  ASSERT_EQ(first.inks.GetCount(), 5);
  for (const GrInkCoverageEntry& ink : first.inks) {
    const double theirs = MeasureWithGhostscript(ink.name.ToUTF8());
    EXPECT_NEAR(ink.level, theirs, theirs / 100) << ink.name.ToUTF8();
  }
  // The second page holds only a black square of 10 by 10 points, so Black is its one ink, with
  // 100 of 40000 square points.
  EXPECT_EQ(pages[1], (GrInkCoverageData{40000, {{GString("Black"), 100}}}));
  EXPECT_EQ(total.area, 80000);
  ASSERT_EQ(total.inks.GetCount(), 5);
  // Index 3 is Black. The first page takes about 400 * .01 + 1600 * .2 = 324 of it, and the second
  // adds its 100.
  EXPECT_DOUBLE_EQ(total.inks[3].level, first.inks[3].level + 100);
}

// A line one point wide would take 200 * 1 = 200 square points. The expected 20 means that a line
// of width 0 counts as about a tenth of a point wide.
TEST_F(InkCoverageTest, LinesWithoutAWidthTakeHardlyAnyInk) {
  const int found = Find("0 w 0 20.5 m 200 20.5 l S", 4803, "", [](const GrReportItem& item) {
    const auto& value = dynamic_cast<const GrValueInkCoverage&>(*item.GetValue(0, "Coverage"_name));
    ASSERT_EQ(value.GetInks().GetCount(), 1);
    EXPECT_NEAR(value.GetInks()[0].level, 20, 2);
  });
  EXPECT_EQ(found, 1);
}

TEST_F(InkCoverageTest, AreasAndOverlayLieInUserSpaceHoweverThePageIsTurned) {
  for (const std::string turn : {"0", "90"}) {
    const std::string page = kInkPatches + " & page /MediaBox[0 0 100 150]/Rotate " + turn;
    // The patches of 299 and 300 % are not above the limit of 300. What remains is the strip from
    // x 30 to 50, where the spot colour makes 280 + 30 = 310 %, and the patch of 301 %. The rest
    // of the spot colour's rectangle has only 30 %. The coordinates are the same for both
    // rotations.
    const int found = Find(page, 4731, ":1=300,2=6,4=1", [&](const GrReportItem& item) {
      const GTable<GRect>& areas = dynamic_cast<const GrAreaID&>(item.GetInstanceObjectID(0)).GetAreas();
      ASSERT_EQ(areas.GetCount(), 2);
      EXPECT_TRUE(GRect::IsEqual(areas[0], {30, 100, 50, 140})) << turn;
      EXPECT_TRUE(GRect::IsEqual(areas[1], {70, 10, 90, 30})) << turn;
      const auto& shown = dynamic_cast<const GrValueViewingMode&>(*item.GetValue(0, "SeverityHighlighting"_name));
      GOForm overlay(GSharedObject<GOFormResource>(&dynamic_cast<GOFormResource&>(*shown.GetResource())));
      // Ends the lambda if an object is missing, as the index 2 below needs all three.
      ASSERT_EQ(overlay.GetContent()->GetObjectCount(), 3);
      const auto& marks = dynamic_cast<GOImage&>(overlay.GetContent()->GetObjectAt(2));
      EXPECT_TRUE(GRect::IsEqual(marks.GetBoundingBox(kGOContentSpace), {0, 0, 100, 150})) << turn;
      EXPECT_TRUE(marks.IsColorMasked());
    });
    // The checks above run only for findings, so without this count a visitor that finds nothing
    // would pass.
    EXPECT_EQ(found, 1);
  }
}

TEST_F(InkCoverageTest, OverlaysGoWithTheirReport) {
  // The number of the next new object in the document that lasts as long as the process.
  const auto next = [] { return GADict(GAGetDefaultDoc(), kGAIndirect).GetObjectNumber(); };
  const auto run = [&] { return Find(kInkPatches, 4731, ":1=300", [](const GrReportItem&) {}); };
  // This first run creates whatever is needed only once, so that it does not count below.
  ASSERT_EQ(run(), 1);
  const std::int32_t before = next();
  for (int i = 0; i < 20; ++i) run();
  // If each run left even one object behind, 20 runs would move the next number on by at least 20.
  EXPECT_LT(next() - before, 20);
}

TEST_F(InkCoverageTest, MarksGoFromYellowOverRedToMagenta) {
  const auto document = Open("1 1 1 0 k 0 0 1 1 re f 1 1 1 .25 k 1 0 1 1 re f 1 1 1 1 k 2 0 1 1 re f");
  const GSharedObject<GOPage> page = document->GetPage(0);
  const GOVSelectionScope all(*page);
  GprRenderedImage rendering(page, {0, 0, 4, 1}, 72, false);
  // The four pixels have 300, 325, 400 and 0 %. GreaterOrEqual lets 300 count, and it becomes
  // yellow. At 325 the green has fallen to 127, and at 400 it is gone and some blue has come in.
  // The pixel without ink gets no mark and stays 0, 0, 0.
  GOVCheckInkCoverageHighlighting marks(rendering, {GComparatorBase::GreaterOrEqual, 300});
  std::uint8_t bytes[12];
  ASSERT_EQ(ReadFully(marks, bytes, 12), 12);
  const int expected[] = {255, 255, 0, 255, 127, 0, 255, 0, 51, 0, 0, 0};
  for (int i = 0; i < 12; ++i) EXPECT_NEAR(bytes[i], expected[i], 1) << i;
}

TEST_F(InkCoverageTest, RunsThatTouchFormOneRegion) {
  // A "U" with a pixel at its corner, and one apart.
  const auto document = Open("0 0 0 1 k 0 2 1 3 re 2 2 1 3 re 0 2 3 1 re 3 1 1 1 re 6 4 1 1 re f");
  const GSharedObject<GOPage> page = document->GetPage(0);
  const GOVSelectionScope all(*page);
  GprRenderedImage rendering(page, {0, 0, 8, 5}, 72, false);
  // Rectangles are given as left, top, right and bottom in pixels, with y counted from the top:
  // the bar at y 2 to 3 of a page 5 high lies in row 2. The legs of the "U" start apart in row 0
  // and meet only there, so two regions have to be merged. The pixel in row 3 touches the bar just
  // at a corner, which is enough to belong to it.
  const GOVImageInkAreaFinder::Regions expected{{{0, 0, 1, 2}, {0, 2, 3, 3}, {2, 0, 3, 2}, {3, 3, 4, 4}},
                                                {{6, 0, 7, 1}}};
  EXPECT_EQ(GOVImageInkAreaFinder(rendering).FindInkAreas({0, 0}, {GComparatorBase::Greater, 50}), expected);
}

TEST_F(InkCoverageTest, TheFailureModeSaysWhatBecomesOfAPageThatCannotBeRendered) {
  const auto document =
      Open("BT /U 9 Tf 9 9 Td (a) Tj ET & res Font /U<</Type/Font/Subtype/TrueType/BaseFont/Unheard>>");
  // Ignoring the problem leaves no failure. The other two modes count one each but word it
  // differently: as a failed check or as a failure with its reason.
  for (const auto& [mode, start] : {std::pair{GrWarningLevel::kIgnore, ""},
                                    {GrWarningLevel::kCaution, "Check ink coverage failed: Font has"},
                                    {GrWarningLevel::kEnforce, "Failure (Font has"}}) {
    GOVCheckInkCoverage check;
    check.EnableLogging(true);
    check.SetFailureMode(mode);
    GOVTable table;
    GOVScopes(table).All().Add(check);
    const RunResult result = RunVisitors(*document, table);
    EXPECT_EQ(result.failures, mode == GrWarningLevel::kIgnore ? 0 : 1);
    EXPECT_TRUE(result.GetText().starts_with(start)) << result.GetText();
  }
}

TEST_F(InkCoverageTest, APageIsPaintedOnlyWhereItMayHoldMoreInk) {
  const std::string overprint = " & res ExtGState /O<</OP true/op true>>",
                    multiply = " & res ExtGState /O<</BM/Multiply>>",
                    spots =
                        " & res ColorSpace /Gold[/Separation/Gold/DeviceCMYK 10 0 R]/All[/Separation/All/DeviceCMYK 10"
                        " 0 R] & obj 10 <</FunctionType 2/Domain[0 1]/N 1/C0[0 0 0 0]/C1[1 1 1 1]>>",
                    image = " BI /W 1/H 1/BPC 8/CS/", rest = " ID \x80\x80\x80\x80 EI ",
                    font = " & res Font /U<</Type/Font/Subtype/TrueType/BaseFont/Unheard>>";
  // In ink, 1 is one ink at 100 %. The limit itself is not above it: 1 + 1 + .4 does not exceed
  // 2.4, but a further .01 does. Strokes count like fills, and a colour that is set but replaced
  // before anything is painted does not count.
  const struct {
    std::string page;
    double ink;
    bool mayExceed;
  } cases[] = {
      {"1 1 .4 0 k 0 0 99 99 re f", 2.4, false},
      {"1 1 .4 .01 k 0 0 99 99 re f", 2.4, true},
      {"1 1 .4 0 K 9 w 0 0 99 99 re S", 2.3, true},
      {"1 1 1 1 k 1 0 0 rg 0 0 99 99 re f", 2, false},
      {"1 0 0 rg 0 0 99 99 re f", 1.9, true},
      {"1 1 0 0 k 0 0 99 99 re f 0 0 0 1 k 9 9 9 9 re f", 2, false},
      {"/O gs 1 1 0 0 k 0 0 99 99 re f 0 0 0 1 k 9 9 9 9 re f" + overprint, 2, true},
      {"/O gs 1 .5 0 0 k 0 0 99 99 re f 0 .5 .5 0 k 9 9 9 9 re f" + multiply, 2, true},
      {"/O gs 1 .5 0 0 k 0 0 99 99 re f 0 .5 .5 0 k 9 9 9 9 re f & res ExtGState /O<</ca .5>>", 2, false},
      {"/Gold cs 1 scn 0 0 99 99 re f" + spots, 2, false},
      {"/All cs .6 scn 0 0 99 99 re f" + spots, 2, true},
      {"1 1 1 1 k 0 0 99 99 re f & page /Group<</S/Transparency/CS/DeviceRGB>>", 2, true},
      {"1 1 0 0 k 0 0 99 99 re f & page /Group<</S/Transparency/CS/DeviceRGB>>", 2, false},
      {"/Gold cs 1 scn 0 0 99 99 re f & page /Group<</S/Transparency/CS/DeviceRGB>>" + spots, 2, true},
      {"1 1 1 1 k /Fm0 Do & form 0 0 9 9 re f", 2, true},
      {"1 1 1 1 k /Fm0 Do & form 0 g 0 0 9 9 re f", 2, false},
      {"q 99 0 0 99 0 0 cm" + image + "RGB" + rest + "Q", 2, false},
      {"q 99 0 0 99 0 0 cm" + image + "CMYK" + rest + "Q", 2, true},
      {"BT /U 9 Tf 3 Tr (a) Tj ET" + font, 2, false},
      {"BT /U 9 Tf (a) Tj ET" + font, 2, true},
  };
  // Normal paint replaces what lies below it, so 2 followed by 1 stays at 2, while overprinting
  // and Multiply may add up, as in 1.5 + 1. A spot colour counts as one ink whatever its alternate
  // colour is, unless the page blends in RGB. A form paints with the colour in force where it is
  // drawn until it sets its own. Invisible text takes no ink, but visible text in a font that
  // cannot be rendered gives true.
  for (const auto& [description, ink, mayExceed] : cases) {
    const auto document = Open(description);
    const GSharedObject<GOPage> page = document->GetPage(0);
    EXPECT_EQ(GOVMayExceedInk(*page, ink), mayExceed) << description;
    // A true only says that more ink is possible, so there is nothing to compare. A false would
    // spare the rendering and has to be right, which is why those pages are rendered here and must
    // show no area above the limit.
    if (mayExceed) continue;
    const GOVSelectionScope all(*page);
    GprRenderedImage rendering(page, {0, 0, 99, 99}, 30, false);
    // Rounding keeps a product that lands just below a whole number from being cut to the next
    // lower one.
    EXPECT_FALSE(GOVImageInkAreaFinder(rendering).HasInkArea(
        {1, 1}, {GComparatorBase::Greater, static_cast<std::int32_t>(std::lround(ink * GOVInkLimit::kFullInk))}))
        << description;
  }
}

TEST_F(InkCoverageTest, ACancelIsNoFailureInAnyMode) {
  // Lets call - 1 calls of PushRange() through and throws at the next. What is left above 0 after
  // a run shows that the run ended before the abort was due.
  struct CancelAt final : GDefaultProgressCenter {
    explicit CancelAt(int call) : left(call) {}
    void PushRange(double share) override {
      if (--left <= 0) throw GAbortException();  // from now on
      GDefaultProgressCenter::PushRange(share);
    }
    int left;
  };
  const auto document = Open(kInkPatches);
  for (const GrWarningLevel mode : {GrWarningLevel::kIgnore, GrWarningLevel::kCaution, GrWarningLevel::kEnforce}) {
    GOVCheckInkCoverage check;
    check.EnableLogging(true);
    check.SetFailureMode(mode);
    GOVTable table;
    GOVScopes(table).All().Add(check);
    // Cancels at the first PushRange(), then at the second, and so on until a run finishes first.
    // If a run makes 5 calls, the passes 1 to 5 are cancelled, and pass 6 ends with left at 1,
    // which stops the loop.
    for (int call = 1, left = 0; left <= 0; ++call) {
      auto center = std::make_unique<CancelAt>(call);
      // The center belongs to GProgressCenter after the move, so this reference is used only until
      // the next SetCurrent() replaces it.
      const CancelAt& canceller = *center;
      GProgressCenter::SetCurrent(std::move(center));
      bool isCancelled = false;
      try {
        RunVisitors(*document, table);
      } catch (const GAbortException&) {
        isCancelled = true;
      }
      left = canceller.left;
      // The abort has to come out of RunVisitors() in each mode. If the check took it for a failed
      // rendering, as kIgnore might invite, left would be 0 or less with nothing caught.
      EXPECT_EQ(isCancelled, left <= 0) << call;
    }
    GProgressCenter::SetCurrent(nullptr);
  }
}

}  // namespace
