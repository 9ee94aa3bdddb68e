/*
 * Logs findings into a report database and reads the finished report back through the exported C
 * calls, so that lists, located objects, XML exports and saved PDFs can be compared. A test
 * usually opens a PDF that the fixture writes, logs findings on its document, pages or objects,
 * and then hands the database set over to become a report behind a handle, so logging has to be
 * finished by then. Items are read in a readout that must be begun first, and fetching an item
 * selects it for the call that locates its objects. Command line tools inspect the written files
 * from the test's folder.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <array>
#include <csignal>
#include <random>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "LumarinLibrary/GLCHelperFunctions.h"
#include "LumarinLibrary/GVLDocumentManager.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "ReportDatabaseLayer/values/GrValueInkCoverage.h"
#include "ReportDatabaseLayer/values/GrValueResource.h"
#include "ReportDatabaseLayer/values/GrValueTable.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"
#include "tests/ReportGenerationLayer/shared/TestFindings.h"

namespace {

// The name between the percent signs is the one under which a test logs the value that belongs
// there.
const GText kSpacesFinding{9900103, "%ColorSpace%"};
const GText kInksFinding{9900104, "%Inks%"};

// Reports whose findings the test files itself, read as a host does.
class HostReport : public testing::Test {
 protected:
  using GetItem = std::int32_t (*)(const NLM_ItemBlock*);
  using Lines = std::vector<std::string>;

  // Results below NLM_FIRST_ERROR pass, so an answer other than NLM_OK need not stop the test.
  void SetUp() override { ASSERT_LT(NLM_Initialize(nullptr), NLM_FIRST_ERROR); }
  void TearDown() override {
    // Fixture members outlive TearDown, so the pages and the set are released by hand while the
    // library is still initialised.
    pages_.clear();
    set_.reset();
    NLM_Finalize();
  }

  NLM_FilePath PathOf(const std::string& name) {
    // The returned block holds a bare pointer to these characters. Appending to a deque leaves its
    // elements in place, so earlier blocks stay usable; a growing vector would move its strings
    // and could leave the pointers dangling.
    const std::string& path = paths_.emplace_back((folder_ / name).GetNative());
    return {sizeof(NLM_FilePath), path.c_str(), NLM_ENCODING_UTF8, NLM_PATH_NATIVE, nullptr};
  }
  std::string Shell(const std::string& command) const {
    // The braces make the redirection cover the whole command, error output included. As cd comes
    // first, shell.txt lands in the test's folder.
    const std::string line = "cd " + folder_.GetPath().GetNative() + " && { " + command + "; } > shell.txt 2>&1";
    const int status = std::system(line.c_str());
    const std::string output = ReadTestFile(folder_ / "shell.txt");
    // A non-zero status shows as a prefix, so a comparison with the expected output also checks
    // success. For empty output the search gives npos, and adding 1 wraps to 0, which yields an
    // empty string.
    return (status == 0 ? "" : "failed: ") + output.substr(0, output.find_last_not_of('\n') + 1);
  }

  void Open(const std::vector<TestPage>& pages, const std::string& objects = "", const std::string& info = "") {
    // Object 999 is the info dictionary and object 1 has to be the root from PagesAsObjects, so
    // the extra objects need other numbers.
    WriteTestFile(folder_ / "in.pdf", "%PDF-1.7\n" +
                                          PagesAsObjects(pages, objects + "\n999 0 obj <<" + info + ">> endobj") +
                                          "\ntrailer << /Root 1 0 R /Info 999 0 R >>\n");
    const NLM_FilePath path = PathOf("in.pdf");
    const NLM_CreatePdfBlock open = {sizeof open, &path, &pdf_, nullptr};
    // A failed assertion leaves this helper but not the test that called it.
    ASSERT_EQ(NLM_CreatePdfHandle(&open), NLM_OK);
    // document_ is a plain pointer without ownership. The pages are kept in pages_ so that the
    // references from Page() and Object() stay valid while findings are logged.
    document_ = GVLGetDocumentManager()->AcquirePdf(GLCGetDocHandleKey(&pdf_))->GetModelDocument();
    for (std::int32_t i = 0; i < document_->GetPageCount(); ++i) pages_.push_back(document_->GetPage(i));
  }
  GOPage& Page(std::size_t index = 0) { return *pages_.at(index); }
  GOContentObject& Object(int index, std::size_t page = 0) { return Page(page).GetContent()->GetObjectAt(index); }
  // As a run ends.
  void MakeReport() {
    // Pending findings are flushed before the set is moved away, and the test's hold on the pages
    // is dropped before the page cache is purged. Nothing can be logged through set_ afterwards.
    set_->GetDatabase(true)->Flush();
    pages_.clear();
    document_->PurgePageCache();
    GVLDocumentManager& manager = *GVLGetDocumentManager();
    const std::uint32_t key = manager.AddReportFromDatabase(std::move(set_));
    // The source document is what lets the report work out places later; the test with the old
    // report shows that saving is refused without one.
    manager.GetReport(key)->SetSourceDocument(manager.GetPdf(GLCGetDocHandleKey(&pdf_)));
    GLCNewDocHandle(key, &report_);
  }
  void MakeReportOfAllKinds(const std::string& info = "") {
    Open({{""}, {""}}, "", info);
    using enum GrCategory;
    // The error has one text on two pages and becomes a single item with two instances, while the
    // warning's text differs per page and makes two items. An anticipated failure counts as a
    // failure at the default level and as non-critical at kCaution. The finding of kind kNone is
    // counted nowhere, so the sums are 1 error, 2 warnings, 1 fix, 2 failures, 1 non-critical
    // failure and 1 sign-off.
    TestFindings error(*set_, kCheck), warning(*set_, kCheck, GrWarningLevel::kCaution);
    error.SetLevel(GrAllowSignOff::kYes);
    for (const std::size_t page : {0, 1}) error.Log(Page(page), "error");
    for (const std::size_t page : {0, 1}) warning.Log(Page(page), "warning " + std::to_string(page));
    TestFindings(*set_, kFix).Log(*document_, "fix");
    TestFindings(*set_, kSignOff).Log(*document_, "sign-off");
    TestFindings(*set_, kAnticipatedFailure).Log(*document_, "severe");
    TestFindings(*set_, kAnticipatedFailure, GrWarningLevel::kCaution).Log(*document_, "mild");
    TestFindings(*set_, kFailure).Log(*document_, "failure");
    TestFindings(*set_, kNone).Log(*document_, "nothing");
    MakeReport();
  }

  std::array<std::int32_t, 6> Count(std::size_t size = sizeof(NLM_ReportStatsBlock)) {
    // The size field tells the library how much of the block the caller knows. Fields start at -1,
    // so one that was left alone can be told from a count of 0.
    NLM_ReportStatsBlock b = {static_cast<std::int32_t>(size), &report_, -1, -1, -1, -1, -1, -1};
    EXPECT_EQ(NLM_GetReportStatsForReport(&b), NLM_OK);
    return {b.errors, b.warnings, b.fixes, b.failures, b.nonCriticalFailures, b.signOffs};
  }
  std::int32_t Begin(std::size_t size = sizeof(NLM_BeginReadoutBlock)) {
    // Without an open PDF the readout begins with no document, which is allowed but costs the
    // boxes of the objects.
    const NLM_BeginReadoutBlock begin = {static_cast<std::int32_t>(size), &report_, pdf_ ? &pdf_ : nullptr, 0, 0};
    return NLM_BeginGetErrorsWarningsAndFixesFromReport(&begin);
  }
  // "kind text"; the result code when there is none.
  std::string Get(GetItem get, std::int32_t index, std::size_t size = sizeof(NLM_Item)) {
    char buffer[256];
    NLM_Text text = {sizeof text, buffer, sizeof buffer};
    // The item is a member so that a test can look at its other fields after the call. All its
    // numbers start at -1 to show what was filled in.
    item_ = {static_cast<std::int32_t>(size), -1, -1, &text, NLM_ENCODING_UTF8, -1, -1, -1, -1};
    const NLM_ItemBlock block = {sizeof block, &report_, index, &item_};
    // Any non-zero result is returned as bare digits, with no space after the first, which List()
    // uses to find the end.
    if (const std::int32_t result = get(&block)) return std::to_string(result);
    return std::to_string(item_.kind) + " " + std::string(buffer, static_cast<std::size_t>(text.length));
  }
  Lines List(GetItem get, std::size_t size = sizeof(NLM_Item)) {
    Lines lines;
    // An item starts with a one-digit kind and a space, as in "0 Found error", whereas a result
    // code such as "3404" has a digit in second place. The code that ends the list is kept as its
    // last line, so tests also check why it ended.
    do lines.push_back(Get(get, static_cast<std::int32_t>(lines.size()), size));
    while (lines.back()[1] == ' ');
    return lines;
  }
  // "page x1 y1 x2 y2", or the result code.
  std::string Locate(std::int32_t index) {
    // The index counts within the item fetched last, so a successful Get() has to come before. The
    // text has no buffer because just the page and the box are wanted.
    NLM_Text text = {sizeof text, nullptr, 0};
    NLM_Rect box = {sizeof box, -1, -1, -1, -1};
    NLM_Object object = {sizeof object, -1, -1, &text, NLM_ENCODING_UTF8, -2, &box};
    const NLM_ObjectBlock block = {sizeof block, &report_, index, &object};
    if (const std::int32_t result = NLM_GetObject(&block)) return std::to_string(result);
    return (std::ostringstream() << +object.page << ' ' << +box.x1 << ' ' << +box.y1 << ' ' << +box.x2 << ' '
                                 << +box.y2)
        .str();
  }

  std::int32_t Export(const std::string& name, std::int32_t version, std::int32_t items = -1,
                      std::int32_t places = -1) {
    const NLM_FilePath path = PathOf(name);
    const NLM_ExportXMLBlock block = {sizeof block, &report_, &path, version, items, places, nullptr};
    return NLM_ExportXMLReport(&block);
  }
  // As "1.xml" and "2.xml".
  void ExportValid(std::int32_t items = -1, std::int32_t places = -1) {
    // Both versions are written under fixed names that Query() reads, so this must run first.
    // Empty output from xmllint means that both files are valid against their DTD.
    for (const std::int32_t version : {1, 2})
      ASSERT_EQ(Export(std::to_string(version) + ".xml", version, items, places), NLM_OK);
    EXPECT_EQ(Shell("xmllint --valid --noout 1.xml 2.xml"), "");
  }
  std::string Query(int version, const std::string& path) const {
    // The path stands in double quotes for the shell, so string literals inside it have to use
    // single quotes.
    return Shell("xmllint --xpath \"" + path + "\" " + std::to_string(version) + ".xml");
  }

  TestFolder folder_;
  std::deque<std::string> paths_;
  NLM_PdfHandle pdf_ = nullptr;
  NLM_ReportHandle report_ = nullptr;
  NLM_Item item_ = {};
  GODocument* document_ = nullptr;
  std::vector<GSharedObject<GOPage>> pages_;
  std::shared_ptr<GrReportDatabaseSet> set_ = std::make_shared<GrReportDatabaseSet>();
};

TEST_F(HostReport, SumsListsAndXMLAgree) {
  // The title is A, the control characters 1, 0 and 2, then B. XML cannot hold those three, so
  // each becomes U+FFFD in the export. The author is a lone surrogate followed by a noncharacter,
  // which must not make the files invalid either.
  MakeReportOfAllKinds("/Title <FEFF00410001000000020042> /Author <FEFFD800FFFF>");
  EXPECT_EQ(Count(), (std::array{1, 2, 1, 2, 1, 1}));
  // Before a readout has begun there is nothing to fetch from, and a second one is refused while
  // the first is running.
  EXPECT_EQ(Get(NLM_GetError, 0), "3409");
  ASSERT_EQ(Begin(), NLM_OK);
  EXPECT_EQ(Begin(), NLM_E_QUERY_RUNNING);
  EXPECT_EQ(List(NLM_GetError), (Lines{"0 Found error (2x on pages 1-2)", "3404"}));
  EXPECT_EQ(List(NLM_GetWarning),
            (Lines{"1 Found warning 0 (1x on page 1)", "1 Found warning 1 (1x on page 2)", "3405"}));
  EXPECT_EQ(List(NLM_GetFix), (Lines{"2 Found fix ", "3406"}));
  EXPECT_EQ(List(NLM_GetFailure), (Lines{"3 Found failure ", "3 Found severe ", "3407"}));
  EXPECT_EQ(List(NLM_GetNonCriticalFailure), (Lines{"4 Found mild ", "3413"}));
  EXPECT_EQ(List(NLM_GetSignOff), (Lines{"5 Found sign-off ", "3412"}));
  // List() ended on a failed call, so the error is fetched again to fill item_ and to select it
  // for Locate().
  Get(NLM_GetError, 0);
  EXPECT_EQ((std::array{item_.actionID, item_.instanceCount, item_.objectCount, item_.signOff}),
            (std::array{77, 2, 2, 1}));
  // The error has two objects, so the indexes 0 and 1 exist and both neighbours are refused.
  EXPECT_EQ(Locate(-1), "2201");
  EXPECT_EQ(Locate(2), "2201");
  // A failed fetch also drops the selection: Locate(0) then has no item to look in, although an
  // error was selected before.
  EXPECT_EQ(Get(NLM_GetWarning, -1), "3405");
  EXPECT_EQ(Locate(0), "3410");

  ExportValid();
  for (const int version : {1, 2}) {
    EXPECT_EQ(Query(version, "//PreflightResult/@*"),
              " errors=\"1\"\n criticalfailures=\"2\"\n noncriticalfailures=\"1\"\n signoffs=\"1\"\n fixes=\"1\"\n "
              "warnings=\"2\"");
    // The three parts run together: 1 error entry, 2 warning entries and the language.
    EXPECT_EQ(Query(version, "concat(count(//*[@level='error']), count(//*[@level='warning']), //@xml:lang)"),
              "12en-US");
  }
  EXPECT_EQ(Query(1, "count(//VarPair[VarName='FileInfo']/VarPairs/VarPair)"), "21");
  EXPECT_EQ(Query(2, "string(//Var[@name='Title'])"), "A\uFFFD\uFFFD\uFFFDB");
  // With room for one item per kind, the second warning entry carries a notice that the list is
  // incomplete.
  ExportValid(1, 1);
  EXPECT_EQ(Query(1, "count(//*[@level='error']//Location)"), "2");
  EXPECT_EQ(Query(2, "string(//*[@level='warning'][2]//Message)"), "Too many warnings. Reported list is incomplete. ");
}

TEST_F(HostReport, OlderBlocksGetTheNewerKindsAsWarnings) {
  MakeReportOfAllKinds();
  // A block that ends before nonCriticalFailures knows neither newer kind, so the 2 warnings, the
  // mild failure and the sign-off add up to 4. The next block knows non-critical failures and gets
  // 2 + 1 = 3.
  EXPECT_EQ(Count(offsetof(NLM_ReportStatsBlock, nonCriticalFailures)), (std::array{1, 4, 1, 2, -1, -1}));
  EXPECT_EQ(Count(offsetof(NLM_ReportStatsBlock, signOffs)), (std::array{1, 3, 1, 2, 1, -1}));
  ASSERT_EQ(Begin(offsetof(NLM_BeginReadoutBlock, reserved1)), NLM_OK);
  Lines warnings{"1 Found mild ", "1 Found sign-off ", "1 Found warning 0 (1x on page 1)",
                 "1 Found warning 1 (1x on page 2)", "3405"};
  EXPECT_EQ(List(NLM_GetWarning, offsetof(NLM_Item, reserved)), warnings);
  // With a full item the mild failure leaves the warnings, but the sign-off stays, because the
  // readout was begun with the shorter block. The two kinds thus depend on the sizes of different
  // blocks.
  warnings.erase(warnings.begin());
  EXPECT_EQ(List(NLM_GetWarning), warnings);
}

TEST_F(HostReport, ObjectsAreFoundOnTheirPages) {
  // The fixed seed gives the same rectangles in each run. Coordinates are quarters below 150,
  // which the stream prints exactly with its default six digits.
  std::mt19937 random(1);
  std::vector<TestPage> pages(4);
  // Entries with equal keys keep their order of insertion, so walking the map gives page order
  // and, within a page, the order of drawing, just as the findings are logged below.
  std::multimap<std::size_t, std::string> places;
  for (int i = 0; i < 10; ++i) {
    const std::size_t page = random() % pages.size();
    const double x = random() % 600 / 4.0, y = random() % 600 / 4.0;
    pages[page].content += (std::ostringstream() << x << ' ' << y << " 5 7 re f\n").str();
    places.emplace(page, (std::ostringstream() << page << ' ' << x << ' ' << y << ' ' << x + 5 << ' ' << y + 7).str());
  }
  // The page draws one form twice, so a place depends on the matrix of each use. The form's path
  // spans 0 to 6, which the first matrix turns into 10 to 22. The second use adds a shift of
  // 1234567 before the doubling: 2 * 1234567 + 10 = 2469144, printed as 2.46914e+06, while the
  // heights stay the same.
  pages.push_back({"2 0 0 2 10 10 cm /X Do 1 0 0 1 1234567 0 cm /X Do", "/XObject << /X 10 0 R >>",
                   "/Annots [<< /Subtype /Link /Rect [7 7 8 8] >>]"});
  Open(pages, FormObject(10, "0 0 1 1 re 5 5 1 1 re f"));
  TestFindings check(*set_, GrCategory::kCheck);
  Lines expected;
  for (std::size_t page = 0; page < 4; ++page) {
    for (int i = 0; i < Page(page).GetContent()->GetObjectCount(); ++i) check.Log(Object(i, page), "");
  }
  for (const auto& place : places) expected.push_back(place.second);
  const auto pathIn = [&](int form) -> GOPath& {
    // The casts are unchecked: the object at this index on the fifth page must be a form whose
    // first object is a path.
    return static_cast<GOPath&>(static_cast<GOForm&>(Object(form, 4)).GetContent()->GetObjectAt(0));
  };
  check.Log(pathIn(0), "");
  check.Log(pathIn(1), "");
  check.LogAnnotation(Page(4), 0, "");
  expected.insert(expected.end(), {"4 10 10 22 22", "4 2.46914e+06 10 2.46916e+06 22", "4 7 7 8 8"});
  check.Log(Page(4), "");
  MakeReport();

  ASSERT_EQ(Begin(), NLM_OK);
  ASSERT_EQ(NLM_DeletePdfHandle(&pdf_), NLM_OK);  // the readout holds the document
  Get(NLM_GetError, 0);
  for (std::size_t i = 0; i < expected.size(); ++i) EXPECT_EQ(Locate(static_cast<std::int32_t>(i)), expected[i]);
  // Ten rectangles, two paths and the annotation take the indexes 0 to 12, so 13 is the page
  // itself, which has a page number but no box here.
  EXPECT_EQ(Locate(13), "4 0 0 0 0");
  EXPECT_EQ(NLM_EndGetErrorsWarningsAndFixes(&report_), NLM_OK);
  // This readout begins after the PDF handle was deleted. The path that had a box before now comes
  // back with its page alone.
  ASSERT_EQ(Begin(), NLM_OK);
  Get(NLM_GetError, 0);
  EXPECT_EQ(Locate(10), "4 0 0 0 0");

  ExportValid();
  // Unlike the readout, the XML gives a finding on a page the box of the whole page.
  expected.push_back("4 0 0 200 200");
  std::string all;
  for (const std::string& line : expected) all += (all.empty() ? "" : "\n") + line;
  // Each query closes the quote opened in front of it. Split at the double quotes, the n-th
  // attribute value is field 2n, so the awk line relies on the order maxX, maxY, minX, minY, page
  // and puts the page first, then the lower and upper corners.
  for (const char* query : {"//Occurence/Location[@minX]' 1.xml", "//Instance/Location[@minX]' 2.xml"}) {
    EXPECT_EQ(Shell(std::string("xmllint --xpath '") + query + " | awk -F'\"' '{print $10, $6, $8, $2, $4}'"), all);
  }
}

// As when the next job's document is copied over this one while its report waits. Its places would go to this report.
TEST_F(HostReport, NothingHasAPlaceInAFileThatWasOverwritten) {
  Open({{"10 10 5 5 re f"}});
  TestFindings(*set_, GrCategory::kCheck).Log(Object(0), "");
  MakeReport();
  ExportValid();
  EXPECT_EQ(Query(1, "count(//Location[@minX])"), "1");
  // The replacement has the same length, so the file size does not give the change away. Using cat
  // writes into the existing file instead of putting another one in its place.
  EXPECT_EQ(Shell("sed 's/10 10 5/60 60 5/' in.pdf > new; cat new > in.pdf"), "");
  ExportValid();
  EXPECT_EQ(Query(1, "count(//Location[@minX])"), "0");
}

TEST_F(HostReport, EqualValuesShareAnInstanceInVersion2) {
  Open({{""}, {""}, {""}, {""}});
  TestFindings check(*set_, GrCategory::kCheck, GrWarningLevel::kEnforce, kMeasuredFinding);
  for (std::size_t page = 0; page < 4; ++page)
    check.Log(Page(page), "Width"_name, std::make_unique<GrValueNumber>(page == 1));
  TestFindings(*set_, GrCategory::kInkInfo, GrWarningLevel::kDefault, kInksFinding)
      .Log(Page(), "Inks"_name,
           std::make_unique<GrValueInkCoverage>(GrInkCoverageData{5184, {{GString::FromUTF8("G\x1B"), 2592}}}));
  MakeReport();
  ExportValid();
  EXPECT_EQ(Query(1,
                  "concat(count(//*[@level]//Occurence), count(//*[@level]/Location), "
                  "//*[@level]//VarPair[VarName='Instances']/VarValue)"),
            "440");
  EXPECT_EQ(Query(2, "//*[@level]//Instance[Var='0']/Location/@page"), " page=\"0\"\n page=\"2\"\n page=\"3\"");
  EXPECT_EQ(Query(2, "count(//*[@level]//Var)"), "2");
  EXPECT_EQ(Query(2, "concat(//Var[@name='Area'], '/', //Var[@name='G\uFFFD'])"), "1 sq in/0.5 sq in");
}

TEST_F(HostReport, ColorSpacesAreDescribed) {
  const std::string tint = "<< /FunctionType 2 /Domain [0 1] /N 1 /C0 [0 0 0 0] /C1 [0 0.25 1 0] >>";
  // Each pair is a colour space and the constants the export should give for it. Gold's function
  // yields C1 at full tint, hence 0, 0.25, 1, 0. The None channel is left out of the 2 separations
  // and counted apart. The stream behind the ICC space is no profile, 0.95046 is rounded to
  // 0.9505, and a missing black point is given as zeros.
  const std::pair<std::string, std::string> spaces[] = {
      {"[/Separation /Gold /DeviceCMYK " + tint + "]", "Name=Gold;Alternate Space=CMYK;CMYK values=[0, 0.25, 1, 0];"},
      {"[/DeviceN [/A /None /B] /DeviceCMYK " + tint + "]",
       "Separations=2;Separation Names=A;=B;Alternate Space=CMYK;None Channels=1;"},
      {"[/ICCBased 3 0 R]", "Range=[0, 1];Invalid ICC Space=;"},
      {"[/Indexed /DeviceGray 1 <0000>]", "Base Space=Gray;Range=1;"},
      {"[/CalGray << /WhitePoint [0.95046 1 1] /Gamma 2.2 >>]",
       "White Point=[0.9505, 1, 1];Black Point=[0, 0, 0];Gamma=2.2;"},
      {"[/Lab << >>]", ""}};
  std::string list;
  for (const auto& space : spaces) list += space.first;
  // The first space is written once more at the end, at index 6, so that an equal space can be
  // created from another object.
  Open({{"", "", "/Spaces [" + list + spaces[0].first + "]"}, {""}}, StreamObject(3, "/N 1", "no profile"));
  const auto valueOf = [&](std::int32_t index) {
    const GAObject object = Page().GetGAObject().GetArray("Spaces"_name).GetAt(index);
    return std::make_unique<GrValueColorSpace>(*GOObjectFactory::GetInstance()->CreateColorSpace(object));
  };
  auto table = std::make_unique<GrValueTable>();
  for (std::int32_t i = 0; i < std::ssize(spaces); ++i) table->Append(valueOf(i));
  TestFindings(*set_, GrCategory::kColorInfo, GrWarningLevel::kDefault, kSpacesFinding)
      .Log(Page(1), "ColorSpace"_name, std::move(table));
  TestFindings(*set_, GrCategory::kColorInfo, GrWarningLevel::kDefault).Log(*document_, "no colors");
  TestFindings ranges(*set_, GrCategory::kColorPageRanges, GrWarningLevel::kDefault, kSpacesFinding);
  // This value comes from the repeated space and equals the first one in the table, so its page
  // range is expected at that entry: "1-2,7" becomes the zero-based pages 0, 1 and 6. The other
  // entries keep page 1, where the table was logged.
  ranges.Log(*document_, "ColorSpace"_name, valueOf(std::ssize(spaces)));
  ranges.Log(*document_, "ColorSpacePageRange"_name, std::make_unique<GrValueString>(GString("1-2,7")));
  MakeReport();
  ExportValid();
  for (std::size_t i = 0; i < std::size(spaces); ++i) {
    // The parentheses make the number count over the whole document instead of within each parent.
    // XPath counts from 1.
    const std::string message = "(//*[@type='ColorInfo']/PreflightResultEntryMessage)[" + std::to_string(i + 1) + "]";
    // The pipeline turns each constant into name=value; and joins the lines. Its status is that of
    // tr, so a grep that passes no line, as may happen for the Lab space, does not count as a
    // failure.
    EXPECT_EQ(Shell("xmllint --xpath \"" + message + "//Const\" 2.xml | grep -v 'Category\\|ActionID' | " +
                    R"x(sed -E 's,<Const name="([^"]*)"/?>([^<]*).*,\1=\2;,' | tr -d '\n')x"),
              spaces[i].second);
    EXPECT_EQ(Query(2, message + "//Instance[last()]//@page"),
              i == 0 ? " page=\"0\"\n page=\"1\"\n page=\"6\"" : " page=\"1\"");
  }
}

TEST_F(HostReport, AFailedExportLeavesTheOldFile) {
  MakeReportOfAllKinds();
  // The folder does not exist yet and is made by the export. The percent sign belongs to the name
  // and must not be decoded.
  ASSERT_EQ(Export("new/50%25.xml", 1), NLM_OK);
  const std::string old = ReadTestFile(folder_ / "new/50%25.xml");
  ASSERT_EQ(Export("2.xml", 2), NLM_OK);
  rlimit usual;
  getrlimit(RLIMIT_FSIZE, &usual);
  // The first limit stops the export early, the second one byte short of the size that the same
  // export had under another name.
  for (const rlim_t room : {rlim_t{4096}, rlim_t{ReadTestFile(folder_ / "2.xml").size() - 1}}) {
    const rlimit small{room, usual.rlim_max};
    // Going over the limit raises SIGXFSZ, which ends the process by default. Ignored, it makes
    // the write fail with an error that the library can report.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    const std::int32_t result = Export("new/50%25.xml", 2);
    // The limit holds for the whole process, so it is lifted before anything else is checked.
    // Raising it again works because the hard limit was kept.
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
    EXPECT_GE(result, NLM_FIRST_ERROR);
    EXPECT_EQ(ReadTestFile(folder_ / "new/50%25.xml"), old);
  }
  // The report's own source document is still open and is refused as a target.
  EXPECT_EQ(Export("in.pdf", 2), NLM_E_STILL_OPEN);
}

TEST_F(HostReport, IsSavedMovedAndReadAgain) {
  MakeReportOfAllKinds();
  // Saves under the current configuration, which stays in force for later saves. Without a version
  // no template is set.
  const auto saveWithLayout = [&](const char* version) {
    NLM_ConfigHandle configuration = nullptr;
    EXPECT_EQ(NLM_CreateConfiguration(&configuration), NLM_OK);
    if (version) {
      WriteTestFile(folder_ / "a.prefs", "#BEGINPREFS\n\"LumarinReport\"\n#BEGINDICT\n\"ReportLayoutVersion\" \"" +
                                             std::string(version) + "\"\n#ENDDICT\n#ENDPREFS\n");
      const NLM_FilePath layout = PathOf("a.prefs");
      EXPECT_EQ(NLM_SetFilePathToSetting(&configuration, NLM_SETTING_REPORT_TEMPLATE, &layout), NLM_OK);
    }
    EXPECT_EQ(NLM_SetAsCurrentConfiguration(&configuration), NLM_OK);
    const NLM_FilePath path = PathOf("report.pdf");
    const NLM_SaveReportBlock save = {sizeof save, &report_, &path, nullptr, nullptr};
    return NLM_SaveReport(&save);
  };
  // The links are to suit a report that will move into a subfolder. From there the document lies
  // one folder up, which is "../in.pdf" in the link and "::in.pdf" in the path with colons.
  const NLM_FilePath location = PathOf("reports/report.pdf"), saved = PathOf("report.pdf");
  const NLM_ResetLinksBlock reset = {sizeof reset, &report_, &pdf_, &location};
  // Links can be reset once the report has been saved; before that the call is refused.
  EXPECT_EQ(NLM_ResetReportLinksForReport(&reset), NLM_E_ARGUMENT);
  EXPECT_EQ(saveWithLayout("7"), NLM_E_CREATE_REPORT);
  ASSERT_EQ(saveWithLayout(nullptr), NLM_OK);
  ASSERT_EQ(NLM_ResetReportLinksForReport(&reset), NLM_OK);
  EXPECT_EQ(Shell("mutool show report.pdf pages/1/Annots/1/A/F/UF trailer/Root/NVRL:Norvane/FileInfo/DIPath"),
            "(../in.pdf)\n(::in.pdf)");

  // The second round reopens the same file, so the comparison shows that reading and exporting
  // left the report as it was.
  for (const char* name : {"first.xml", "second.xml"}) {
    ASSERT_EQ(NLM_DeleteReportHandle(&report_), NLM_OK);
    const NLM_CreateReportBlock open = {sizeof open, &saved, &report_};
    ASSERT_EQ(NLM_CreateReportHandle(&open), NLM_OK);
    EXPECT_EQ(Count(), (std::array{1, 2, 1, 2, 1, 1}));
    EXPECT_EQ(Export(name, 2), NLM_OK);
  }
  // The prefix is expected: grep prints 0 and exits with 1 when nothing matches. A reopened report
  // has no source document here, so no place has a box.
  EXPECT_EQ(Shell("cmp first.xml second.xml && grep -c minX= first.xml"), "failed: 0");
}

TEST_F(HostReport, AnAnnotatedOneKeepsTheLinksOfItsDocument) {
  // The page has a link of its own to another file. It must survive the reset, which succeeds here
  // without changing a byte.
  Open({{"", "", "/Annots [<< /Subtype /Link /Rect [0 0 9 9] /A << /S /GoToR /F (prices.pdf) /D [0 /Fit] >> >>]"}});
  TestFindings(*set_, GrCategory::kCheck).Log(Page(), "error");
  MakeReport();
  WriteTestFile(folder_ / "a.prefs",
                "#BEGINPREFS\n\"LumarinReport\"\n#BEGINDICT\n\"ReportLayoutVersion\" \"2\"\n"
                "\"ReportLayoutType\" \"AnnotatedReport\"\n#ENDDICT\n#ENDPREFS\n");
  NLM_ConfigHandle configuration = nullptr;
  const NLM_FilePath layout = PathOf("a.prefs"), path = PathOf("report.pdf");
  ASSERT_EQ(NLM_CreateConfiguration(&configuration), NLM_OK);
  ASSERT_EQ(NLM_SetFilePathToSetting(&configuration, NLM_SETTING_REPORT_TEMPLATE, &layout), NLM_OK);
  ASSERT_EQ(NLM_SetAsCurrentConfiguration(&configuration), NLM_OK);
  const NLM_SaveReportBlock save = {sizeof save, &report_, &path, nullptr, nullptr};
  ASSERT_EQ(NLM_SaveReport(&save), NLM_OK);
  const std::string before = ReadTestFile(folder_ / "report.pdf");
  const NLM_ResetLinksBlock reset = {sizeof reset, &report_, &pdf_, &path};
  EXPECT_EQ(NLM_ResetReportLinksForReport(&reset), NLM_OK);
  EXPECT_EQ(Shell("mutool show report.pdf pages/1/Annots/1/A/F"), "(prices.pdf)");
  EXPECT_EQ(ReadTestFile(folder_ / "report.pdf"), before);
}

TEST_F(HostReport, AnOldReportIsReadThroughTheSameCallsAndGetsItsPagesWhenItIsSaved) {
  // A failure on page 7, a warning about shadings, and the check of the binding as a warning.
  const std::string findings = "/0 [<< /H 6 >>] /7 [<< /8 3 >>] /Do [<< /7 /D >>]";
  WriteTestFile(folder_ / "old.pdf",
                "%PDF-1.4\n" +
                    PagesAsObjects({{""}}, "", "/NVRL:Norvane << /ReportDatabase << " + findings + " >> >>") +
                    "\ntrailer << /Root 1 0 R >>\n");
  const std::string before = ReadTestFile(folder_ / "old.pdf");
  const NLM_FilePath path = PathOf("old.pdf"), output = PathOf("pages.pdf");
  const NLM_CreateReportBlock open = {sizeof open, &path, &report_};
  ASSERT_EQ(NLM_CreateReportHandle(&open), NLM_OK);
  ASSERT_EQ(Begin(), NLM_OK);
  // The old findings arrive as 1 error and 2 warnings, and the newer kinds are 0 instead of
  // missing. Page index 6 is reported as page 7.
  EXPECT_EQ(Count(), (std::array{1, 2, 0, 0, 0, 0}));
  EXPECT_EQ(List(NLM_GetError), (Lines{"0 Critical PDF failure on page 7", "3404"}));
  EXPECT_EQ(List(NLM_GetWarning).size(), 3u);
  EXPECT_EQ(Get(NLM_GetSignOff, 0), "3412");
  EXPECT_EQ(Locate(0), "3411");
  EXPECT_EQ(NLM_EndGetErrorsWarningsAndFixes(&report_), NLM_OK);

  NLM_SaveReportBlock save = {};
  save.size = sizeof save, save.report = &report_, save.path = &output;
  // Without a source document there are no pages to make the report from, so the save is refused
  // until one is set below.
  EXPECT_EQ(NLM_SaveReport(&save), NLM_E_ARGUMENT);
  Open({{""}});
  pages_.clear();
  GVLDocumentManager& manager = *GVLGetDocumentManager();
  manager.GetReport(GLCGetDocHandleKey(&report_))->SetSourceDocument(manager.GetPdf(GLCGetDocHandleKey(&pdf_)));
  ASSERT_EQ(NLM_SaveReport(&save), NLM_OK);
  // grep counts the lines that match either pattern, so 2 stands for the failure and the
  // document's name.
  EXPECT_EQ(Shell("pdftotext -layout pages.pdf - | grep -c -e 'Critical PDF failure' -e 'Document Name  *in.pdf'"),
            "2");
  EXPECT_EQ(Count(), (std::array{1, 2, 0, 0, 0, 0}));
  EXPECT_EQ(ReadTestFile(folder_ / "old.pdf"), before);
}

}  // namespace
