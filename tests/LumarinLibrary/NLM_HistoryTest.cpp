/*
 * Preflights small documents and checks what the history inside a PDF keeps: sessions, edits, the
 * recorded report and the sign-offs of errors. The helpers of the fixture work on the current
 * document in pdf_ and the current report in report_, so a test turns them to another one by
 * assigning these. A usual path is a run, OpenRecorded, Change, SaveAndOpen and a second run,
 * whose List then tells whether the sign-off still holds. SmallDisk and GFileFault make file
 * operations fail, to show that a later attempt finds everything in order.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <array>
#include <csignal>
#include <list>
#include <random>
#include <set>

#include "BasicFrameworkCoreLayer/platform/GFileFault.h"
#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "LibraryCommon/GPrReportDocumentV1.h"
#include "LumarinLibrary/NLM_Frame.h"
#include "LumarinLibrary/include/NLM.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"
#include "VeltracePDFCoreLayer/preflight/GvpPreflightData.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/MutatorLayer/shared/ProfileBench.h"
#include "tests/SourceFolder.h"
#include "tests/TestFolder.h"
#include "tools/profile-text/ProfileText.h"

namespace {

// While it lives no file can hold more.
class SmallDisk {
 public:
  // A write beyond the limit raises SIGXFSZ, which would end the process; with the signal ignored
  // the write fails with an error instead. Only the soft limit is lowered, because the process
  // could not raise the hard one again without privileges.
  explicit SmallDisk(rlim_t room) : handler_(std::signal(SIGXFSZ, SIG_IGN)) {
    getrlimit(RLIMIT_FSIZE, &usual_);
    const rlimit small{room, usual_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
  }
  ~SmallDisk() {
    // The limit goes first: with the old handler back and the small limit still there, a write
    // could end the process.
    setrlimit(RLIMIT_FSIZE, &usual_);
    std::signal(SIGXFSZ, handler_);
  }

 private:
  void (*handler_)(int);
  rlimit usual_;
};

// A document with three thin lines on two pages, preflighted under the workflow, and the report that it carries.
class SignOffExports : public testing::Test {
 protected:
  // Page 1 gets two lines and page 2 one, all 0.1 pt wide, so the limit of 0.2 finds three
  // objects. The report of the run itself is left aside; report_ becomes the one that the document
  // carries.
  void SetUp() override {
    ASSERT_LT(NLM_Initialize(nullptr), NLM_FIRST_ERROR);
    WriteTestFile(folder_ / "lines.pdf",
                  TestPdf("0.1 w 0 0 m 9 9 l S 0 9 m 9 0 l S & next & 0.1 w 0 0 m 9 9 l S").GetBytes());

    pdf_ = Open("lines.pdf");
    NLM_ReportHandle ofRun = nullptr;
    Process("0.2", NLM_WORKFLOW_START, ofRun);
    OpenRecorded();
  }
  void TearDown() override { NLM_Finalize(); }

  // Looks for lines below that width.
  void Process(const std::string& width, std::int32_t workflow, NLM_ReportHandle& report,
               std::int32_t keepsEarlierFiles = NLM_WORKFLOW_OFF) {
    // The width ends the line of the profile, so a caller can add further settings after it, as in
    // "0.2 Fix=true". A failed ASSERT in this and the other helpers ends the helper and not the
    // test that called it.
    const std::unique_ptr<GmAcquiredProfile> lines =
        ProfileBench::MakeProfile("profile \"Lines\"\nitem General\nitem LineArtLineWeight signoff Weight=" + width);
    lines->SetSourcePath(folder_ / "lines.lpp");
    // The profile is written to the same file each time, so after several runs lines.lpp holds the
    // rules of the last one.
    ASSERT_TRUE(lines->SaveToSource());
    Run("lines.lpp", workflow, report, keepsEarlierFiles);
  }
  void RunList(const std::string& actions) {
    NLM_ReportHandle report = nullptr;
    WriteMutatorFile("actions \"List\"\n" + actions + "\n", folder_.GetPath().GetNative(),
                     (folder_ / "list.nal").GetNative());
    Run("list.nal", NLM_WORKFLOW_KEEP, report);
  }
  // Makes a new configuration for the run, with one mutator, the test's folder as a font folder
  // and the settings of the workflow, and makes it current. It stays in force after the run, so
  // later saves and RunAgain work under it, and limits set by an earlier configuration no longer
  // count.
  void Run(const char* mutator, std::int32_t workflow, NLM_ReportHandle& report,
           std::int32_t keepsEarlierFiles = NLM_WORKFLOW_OFF, std::int32_t changesProfile = 1) {
    const NLM_FilePath path = PathOf(mutator), folder = PathOf(".");
    NLM_ConfigHandle config = nullptr;
    ASSERT_EQ(NLM_CreateConfiguration(&config), NLM_OK);
    ASSERT_EQ(NLM_SetFilePathToSetting(&config, NLM_SETTING_ADD_MUTATOR, &path), NLM_OK);
    ASSERT_EQ(NLM_SetFilePathToSetting(&config, NLM_SETTING_ADD_FONT_FOLDER, &folder), NLM_OK);
    ASSERT_EQ(NLM_SetLongToSetting(&config, NLM_SETTING_WORKFLOW, workflow), NLM_OK);
    ASSERT_EQ(NLM_SetLongToSetting(&config, NLM_SETTING_WORKFLOW_SWITCH, keepsEarlierFiles), NLM_OK);
    ASSERT_EQ(NLM_SetBoolToSetting(&config, NLM_SETTING_WORKFLOW_FLAG, changesProfile), NLM_OK);
    if (!press_.empty()) SetPress(config);
    ASSERT_EQ(NLM_SetAsCurrentConfiguration(&config), NLM_OK);
    RunAgain(report);
  }
  // Processes all pages under whatever configuration is current, which lets a test repeat a run
  // without writing a new one.
  void RunAgain(NLM_ReportHandle& report) {
    NLM_PageSelection pages{};
    pages.size = sizeof pages;
    pages.kind = NLM_PAGES_ALL;
    const NLM_ProcessBlock run{sizeof run, &pdf_, &report, &pages, nullptr};
    ASSERT_EQ(NLM_Process(&run), NLM_OK);
  }

  // The host's colour management.
  void SetPress(const NLM_ConfigHandle& config) {
    const auto toPath = [](const char* file) {
      return NLM_FilePath{sizeof(NLM_FilePath), file, NLM_ENCODING_UTF8, NLM_PATH_NATIVE, nullptr};
    };
    // The profile is copied into the test's folder so that a test can remove it there. The string
    // has to live until the configuration call below, as the path block just points at it.
    const std::string press = (folder_ / "press.icc").GetNative();
    std::filesystem::copy_file(GetSourcePath("resources/ICC/" + press_), press,
                               std::filesystem::copy_options::overwrite_existing);
    const NLM_FilePath none = toPath(""), rgb = toPath("/usr/share/color/icc/sRGB.icc"), cmyk = toPath(press.c_str());
    const NLM_ICCProfiles profiles{sizeof profiles, &none, &rgb, &cmyk, &none};
    NLM_ColorManagementBlock block{};
    block.size = sizeof block;
    block.objects = NLM_COLOR_ALL;
    block.enabled = block.sameProfiles = 1;
    block.sourceProfiles = &profiles;
    block.intent = NLM_INTENT_RELATIVE;
    block.engine = NLM_ENGINE_LITTLE_CMS;
    ASSERT_EQ(NLM_ConfigureColorManagement(&config, &block), NLM_OK);
  }

  // Replaces report_ without closing the earlier handle, so a test that has kept that one can go
  // on using it as an older report.
  void OpenRecorded() {
    const NLM_EmbeddedReportBlock block{sizeof block, &pdf_, 0, &report_};
    ASSERT_EQ(NLM_CreateHandleForVpdfData(&block), NLM_OK);
  }

  NLM_FilePath PathOf(const char* name) {
    // The block returned points into the string, and a list keeps its strings in place when more
    // are added. In a vector, growth would move them and leave earlier blocks with stale pointers.
    const std::string& path = paths_.emplace_back((folder_ / name).GetNative());
    return {sizeof(NLM_FilePath), path.c_str(), NLM_ENCODING_UTF8, NLM_PATH_NATIVE, nullptr};
  }
  NLM_PdfHandle Open(const char* name) {
    NLM_PdfHandle pdf = nullptr;
    const NLM_FilePath path = PathOf(name);
    const NLM_CreatePdfBlock open{sizeof open, &path, &pdf, nullptr};
    EXPECT_EQ(NLM_CreatePdfHandle(&open), NLM_OK) << name;
    return pdf;
  }
  // Returns the code for tests in which the save is meant to fail, while Save demands success.
  std::int32_t TrySave(NLM_PdfHandle pdf, const char* name) {
    const NLM_FilePath path = PathOf(name);
    NLM_SavePdfBlock block{};
    block.size = sizeof block;
    block.pdf = &pdf;
    block.path = &path;
    return NLM_SavePdf(&block);
  }
  void Save(NLM_PdfHandle pdf, const char* name) { EXPECT_EQ(TrySave(pdf, name), NLM_OK) << name; }
  void SaveReport(NLM_ReportHandle report, const char* name) {
    const NLM_FilePath path = PathOf(name);
    NLM_SaveReportBlock block{};
    block.size = sizeof block;
    block.report = &report;
    block.path = &path;
    EXPECT_EQ(NLM_SaveReport(&block), NLM_OK) << name;
  }
  // Each save gets a new name, saved-1.pdf, saved-2.pdf and so on. Only pdf_ moves on to the new
  // file; report_ still belongs to the document before until OpenRecorded is called.
  void SaveAndOpen() {
    const std::string name = "saved-" + std::to_string(++saved_) + ".pdf";
    Save(pdf_, name.c_str());
    pdf_ = Open(name.c_str());
  }
  // After SaveAndOpen the count includes the session that has just begun, so the one that was
  // saved has the index count - 2 and the current one count - 1.
  static std::int32_t CountSessions(NLM_PdfHandle pdf) {
    NLM_SessionCountBlock block{sizeof block, &pdf, 0};
    EXPECT_EQ(NLM_Tallyview_GetNumSessions(&block), NLM_OK);
    return block.count;
  }

  // Of a session of the document.
  std::int32_t GetStatus(std::int32_t index, std::string* comment = nullptr, std::int32_t* edits = nullptr) {
    // Returns the preflight status of the session, and its comment and number of edits if the
    // caller asks for them. The length of the comment is what the call wrote into the block.
    char buffer[256];
    NLM_Text text{sizeof text, buffer, sizeof buffer};
    NLM_ProfileComparisons none{};
    none.size = sizeof none;
    NLM_SessionInfoBlock block{};
    block.size = sizeof block;
    block.pdf = &pdf_;
    block.index = index;
    block.comparisons = &none;
    block.encoding = NLM_ENCODING_UTF8;
    block.comment = &text;
    EXPECT_EQ(NLM_Tallyview_GetSessionInfo(&block), NLM_OK);
    if (comment) comment->assign(buffer, text.length);
    if (edits) *edits = block.editLogCount;
    return block.preflight;
  }

  // Signs off or takes back, depending on the function given. The index picks an entry of the list
  // of errors or of sign-offs, and the object one of its places, with -1 for all of them.
  std::int32_t Change(std::int32_t (*change)(const NLM_SignOffBlock*), std::int32_t object, std::int32_t index = 0) {
    const NLM_String reason{sizeof reason, "As ordered", NLM_ENCODING_UTF8};
    const NLM_SignOffBlock block{sizeof block, &pdf_, &report_, index, object, &reason};
    return change(&block);
  }
  // Runs a profile of this item alone, and opens the report that the document then carries.
  void CheckFor(const std::string& item) {
    NLM_ReportHandle ofRun = nullptr;
    const std::unique_ptr<GmAcquiredProfile> profile =
        ProfileBench::MakeProfile("profile \"One item\"\nitem General\nitem " + item);
    profile->SetSourcePath(folder_ / "item.lpp");
    EXPECT_TRUE(profile->SaveToSource());
    Run("item.lpp", NLM_WORKFLOW_START, ofRun);
    OpenRecorded();
  }
  // What errors, sign-offs and fixes say.
  std::string List() {
    // Opens a readout, reads it and closes it again. Tests that want to see a change while a
    // readout is open call BeginReadout and ReadItems themselves.
    BeginReadout();
    const std::string list = ReadItems();
    EXPECT_EQ(NLM_EndGetErrorsWarningsAndFixes(&report_), NLM_OK);
    return list;
  }
  void BeginReadout() {
    const NLM_BeginReadoutBlock begin{sizeof begin, &report_, &pdf_, 0, 0};
    EXPECT_EQ(NLM_BeginGetErrorsWarningsAndFixesFromReport(&begin), NLM_OK);
  }
  // Joins errors, then sign-offs, then fixes with " & ", reading each kind until an index fails.
  // In "A (2x on pages 1-2) & A" the first entry is therefore the open error and the second what
  // was accepted of it; sign-offs show no count.
  std::string ReadItems() const {
    std::string list;
    for (const auto get : {NLM_GetError, NLM_GetSignOff, NLM_GetFix}) {
      char buffer[256];
      for (std::int32_t i = 0;; ++i) {
        // Made afresh for each item, so that a length written by one call doesn't limit the next.
        NLM_Text text{sizeof text, buffer, sizeof buffer};
        NLM_Item item{};
        item.size = sizeof item;
        item.text = &text;
        item.encoding = NLM_ENCODING_UTF8;
        const NLM_ItemBlock block{sizeof block, &report_, i, &item};
        if (get(&block) != NLM_OK) break;
        list += (list.empty() ? "" : " & ") + std::string(buffer);
      }
    }
    return list;
  }

  TestFolder folder_;
  std::list<std::string> paths_;
  int saved_ = 0;
  std::string press_;  // an ICC profile; none: plain formulas
  NLM_PdfHandle pdf_ = nullptr;
  NLM_ReportHandle report_ = nullptr;
};

}  // namespace

// The three lines are the objects 0 to 2, so 3 is refused. Object 1 is the second line of page 1;
// without it one line is left on each page, hence 2x on pages 1-2. Taking it back gives the full
// list again, and -1 accepts all three under one sign-off.
TEST_F(SignOffExports, AcceptObjectsAndTakeThatBack) {
  const std::string thin = "Line weight is less than 0.2 pt", all = thin + " (3x on pages 1-2)";
  EXPECT_EQ(List(), all);
  EXPECT_EQ(Change(NLM_SignOff, 3), 3410);
  EXPECT_EQ(Change(NLM_SignOff, 1), NLM_OK);
  EXPECT_EQ(List(), thin + " (2x on pages 1-2) & " + thin);
  EXPECT_EQ(Change(NLM_UnSignOff, -1), NLM_OK);
  EXPECT_EQ(List(), all);
  EXPECT_EQ(Change(NLM_SignOff, -1), NLM_OK);
  EXPECT_EQ(List(), thin);
}

// The title holds both words, so both profiles find something in the same place. The sign-off for
// Draft must stay listed as such and not cover the error for secret, which differs only by the
// text looked for.
TEST_F(SignOffExports, WhoAcceptsAWordInTheTitleHasNotAcceptedAnother) {
  WriteTestFile(folder_ / "title.pdf", TestPdf("info /Title(Draft of a secret)").GetBytes());
  pdf_ = Open("title.pdf");
  const std::string draft = "Document Title contains : Draft", secret = "Document Title contains : secret";
  CheckFor("DocumentInfoTitle signoff Text=Draft");
  EXPECT_EQ(List(), draft + " ");
  EXPECT_EQ(Change(NLM_SignOff, -1), NLM_OK);
  SaveAndOpen();
  CheckFor("DocumentInfoTitle signoff Text=secret");
  EXPECT_EQ(List(), secret + "  & " + draft);
}

// The first check complains about the missing trim box alone. The last one also asks for a
// distance of 100 from media box to bleed box, so its message has a second reason and counts as a
// new error, while the same check as before is still covered.
TEST_F(SignOffExports, WhoAcceptsAPageWithoutTrimBoxHasNotAcceptedItsBleedBox) {
  WriteTestFile(folder_ / "boxes.pdf", TestPdf("page /MediaBox[0 0 200 200]").GetBytes());
  pdf_ = Open("boxes.pdf");
  const std::string start = "Page box layout does not conform with press layout specifications (",
                    trim = start + "Trim box is not present)",
                    both = start + "Distance between media box and bleed box is too small, Trim box is not present)";
  CheckFor("PageBoxLayout signoff");
  EXPECT_EQ(List(), trim + " (1x on page 1)");
  EXPECT_EQ(Change(NLM_SignOff, -1), NLM_OK);
  SaveAndOpen();
  CheckFor("PageBoxLayout signoff");
  EXPECT_EQ(List(), trim);
  CheckFor("PageBoxLayout signoff BleedToMedia=100");
  EXPECT_EQ(List(), both + " (1x on page 1) & " + trim);
}

// Also where the message doesn't show what is asked for.
TEST_F(SignOffExports, WhoAcceptsWhatBreaksOneRuleHasNotAcceptedWhatBreaksAnother) {
  // Each row has a page and two checks that it fails for different reasons. The first row fills
  // with full cyan, which is neither the magenta that the first check allows nor the yellow of the
  // second. In the last two rows the square starts 2 pt from the left and 2 pt from the bottom
  // edge, so it breaks either limit of 9.
  const std::string spots =
                        "/Gold cs 1 scn 0 0 9 9 re f 1 1 1 1 k 9 9 9 9 re f & res ColorSpace "
                        "/Gold[/Separation/Gold/DeviceCMYK<</FunctionType 2/Domain[0 1]/N 1/C0[0 0 0 0]/C1[0 1 0 0]>>]",
                    box = "0 0 0 1 k 2 2 60 60 re f & page /TrimBox[0 0 100 100]";
  struct Row {
    std::string page, first, second, found;
  };
  const Row rows[] = {
      {"1 0 0 0 k 0 0 9 9 re f", "ColorWrongTint signoff Colors=\"0 100 0 0\"",
       "ColorWrongTint signoff Colors=\"0 0 100 0\"", "Color is used that is not from the required color set"},
      {spots, "ColorNoOfSeparations signoff IgnoreProcessColors=true", "ColorNoOfSeparations signoff",
       "Document uses 5 separations"},
      {box, "PageSafeTypeZone signoff Margins=true LeftMargin=9",
       "PageSafeTypeZone signoff Margins=true BottomMargin=9", "Graphic element overlaps page's safe type zone"},
      {box, "PageBleed signoff CloseLeft=9 BleedLeft=3", "PageBleed signoff CloseBottom=9 BleedBottom=3",
       "Objects close to the page edge have been found"}};
  for (const Row& row : rows) {
    WriteTestFile(folder_ / "page.pdf", TestPdf(row.page).GetBytes());
    pdf_ = Open("page.pdf");
    CheckFor(row.first);
    EXPECT_EQ(Change(NLM_SignOff, -1), NLM_OK);
    SaveAndOpen();
    CheckFor(row.first);
    // The count of places is shown for open errors and not for sign-offs, so its absence means
    // that all was accepted.
    EXPECT_EQ(List().find("x on page"), std::string::npos) << List();
    CheckFor(row.second);
    // The second check must bring its own error and still list the earlier sign-off after it,
    // which the separator shows.
    EXPECT_TRUE(List().starts_with(row.found) && List().find(" & ") != std::string::npos) << List();
  }
}

// An upgrade of an old profile changes such settings, too.
TEST_F(SignOffExports, WhoAcceptsWhatBreaksARuleHasAcceptedItAlsoWhereTheProfileSaysItInAnotherWay) {
  // Here the two checks of a row ask for the same thing: once a further setting is added to the
  // resolution check, once the two allowed colours change places. The sign-off given under the
  // first must hold under the second.
  const std::array<std::string, 3> rows[] = {
      {"99 0 0 99 0 0 cm /Im0 Do", "ImagesResolution signoff Condition=less",
       "ImagesResolution signoff To=900 Condition=less"},
      {"1 0 0 0 k 0 0 9 9 re f", "ColorWrongTint signoff Colors=\"0 99 0 0; 0 0 99 0\"",
       "ColorWrongTint signoff Colors=\"0 0 99 0; 0 99 0 0\""}};
  for (const auto& [page, first, second] : rows) {
    WriteTestFile(folder_ / "page.pdf", TestPdf(page).GetBytes());
    pdf_ = Open("page.pdf");
    CheckFor(first);
    EXPECT_NE(List().find("x on page"), std::string::npos) << List();
    EXPECT_EQ(Change(NLM_SignOff, -1), NLM_OK);
    SaveAndOpen();
    CheckFor(second);
    EXPECT_EQ(List().find("x on page"), std::string::npos) << List();
  }
}

// As in a scanned book, where each page has a size of its own.
TEST_F(SignOffExports, WhoAcceptsErrorsOneByOneGetsToTheLast) {
  WriteTestFile(folder_ / "scan.pdf", TestPdf("page /MediaBox[0 0 200 100] & next & page /MediaBox[0 0 200 200] & next "
                                              "& page /MediaBox[0 0 200 300] & next & page /MediaBox[0 0 200 400]")
                                          .GetBytes());
  pdf_ = Open("scan.pdf");
  // Page 1 has the wanted size and the other three have sizes of their own, which gives three
  // separate errors with the indices 0 to 2.
  const std::string sizes = "PageSize signoff Width=200 Height=100";
  CheckFor(sizes);
  const auto listAtMost = [](std::int32_t items) {
    NLM_ConfigHandle config = nullptr;
    ASSERT_EQ(NLM_CreateConfiguration(&config), NLM_OK);
    ASSERT_EQ(NLM_SetLongToSetting(&config, NLM_SETTING_REPORT_ITEMS, items), NLM_OK);
    ASSERT_EQ(NLM_SetAsCurrentConfiguration(&config), NLM_OK);
  };
  for (const auto change : {NLM_SignOff, NLM_UnSignOff}) {
    // An object of -1 means all of them, but an index has no such meaning: negative ones are
    // refused before anything is changed.
    for (const std::int32_t index : {-1, -2, INT32_MIN}) EXPECT_EQ(Change(change, -1, index), NLM_E_ARGUMENT) << index;
  }
  EXPECT_EQ(Change(NLM_SignOff, -1, 2), NLM_OK);
  // With one item allowed in the report, index 2 is beyond its end, although two errors are still
  // open.
  listAtMost(1);
  EXPECT_EQ(Change(NLM_SignOff, -1, 2), NLM_E_NO_SUCH_ERROR);  // that list is shorter
  EXPECT_EQ(Change(NLM_SignOff, -1), NLM_OK);
  // The same index again: an accepted error leaves the list and the next one moves up to 0, so
  // repeated calls come to every error, even those that the short list did not show.
  EXPECT_EQ(Change(NLM_SignOff, -1), NLM_OK);
  EXPECT_EQ(Change(NLM_SignOff, -1), NLM_E_NO_SUCH_ERROR);
  SaveAndOpen();
  CheckFor(sizes);
  EXPECT_EQ(Change(NLM_SignOff, -1), NLM_E_NO_SUCH_ERROR);
  // CheckFor has brought in a new configuration without the limit of one item, and all three
  // errors are sign-offs by now, so index 2 is the last of them. Taking it back leaves one error
  // to accept.
  EXPECT_EQ(Change(NLM_UnSignOff, -1, 2), NLM_OK);
  EXPECT_EQ(Change(NLM_SignOff, -1), NLM_OK);
}

// The next index is that of the list as it is by then, of items and of objects.
TEST_F(SignOffExports, WhoReadsTheReportSeesWhatIsAccepted) {
  const std::string thin = "Line weight is less than 0.2 pt", all = thin + " (3x on pages 1-2)";
  // No room is offered, as the tests of single objects don't need their texts.
  NLM_Text text{sizeof text, nullptr, 0};
  NLM_Rect box{};
  box.size = sizeof box;
  NLM_Object object{sizeof object, 0, 0, &text, NLM_ENCODING_UTF8, 0, &box};
  NLM_Item item{};
  item.size = sizeof item;
  item.text = &text;
  item.encoding = NLM_ENCODING_UTF8;
  const NLM_ItemBlock get{sizeof get, &report_, 0, &item};
  NLM_ObjectBlock locate{sizeof locate, &report_, 2, &object};
  BeginReadout();
  EXPECT_EQ(ReadItems(), all);
  // The block for an object names no item, so the error is fetched once more after ReadItems has
  // gone through the lists.
  EXPECT_EQ(NLM_GetError(&get), NLM_OK);
  EXPECT_EQ(NLM_GetObject(&locate), NLM_OK);
  EXPECT_EQ(Change(NLM_SignOff, 1), NLM_OK);
  // After the sign-off the error has two objects left and index 2 is past the end. Index 1 is now
  // the line on the second page, which is reported as 1 because pages count from 0 here.
  EXPECT_EQ(NLM_GetObject(&locate), NLM_E_ARGUMENT);
  locate.index = 1;
  EXPECT_EQ(NLM_GetObject(&locate), NLM_OK);
  EXPECT_EQ(object.page, 1);
  // The readout was begun before the change and is not begun again, yet it has to show the new
  // state.
  EXPECT_EQ(ReadItems(), thin + " (2x on pages 1-2) & " + thin);
  EXPECT_EQ(Change(NLM_UnSignOff, -1), NLM_OK);
  EXPECT_EQ(ReadItems(), all);
}

TEST_F(SignOffExports, WhatIsCancelledIsNotAccepted) {
  // Asks for cancellation at the call with the given number and at no other, so each round of the
  // loop stops the sign-off one step later than the round before.
  struct Countdown {
    int calls;
    static std::int32_t Cancel(double, const NLM_Progress* progress) {
      return --static_cast<Countdown*>(progress->userData)->calls == 0;
    }
  };
  const std::string thin = "Line weight is less than 0.2 pt", all = thin + " (2x on pages 1-2) & " + thin;
  ASSERT_EQ(Change(NLM_SignOff, 1), NLM_OK);
  BeginReadout();
  for (int call = 1;; ++call) {
    Countdown countdown{call};
    NLM_ProgressBlock progress{sizeof progress, Countdown::Cancel, 0, 1e-9, 0, &countdown, 0};
    ASSERT_EQ(NLM_RegisterProgressCallback(&progress), NLM_OK);
    const std::int32_t result = Change(NLM_SignOff, -1);
    ASSERT_EQ(NLM_RemoveProgressCallback(progress.id), NLM_OK);
    // The sign-off came to its end before the countdown did, so every point at which it can be
    // cancelled has been tried.
    if (result == NLM_OK) break;
    ASSERT_EQ(result, NLM_E_ABORTED);
    // A cancelled attempt must leave the open readout as it was: one sign-off from the start and
    // the two remaining objects still open.
    ASSERT_EQ(ReadItems(), all) << call;
  }
  EXPECT_EQ(ReadItems(), thin + " & " + thin);
}

TEST_F(SignOffExports, WhatIsAcceptedOutlivesASaveThatFails) {
  const std::string thin = "Line weight is less than 0.2 pt";
  ASSERT_EQ(Change(NLM_SignOff, 1), NLM_OK);
  // Files may grow to 0, 256 or 4096 bytes, so the save fails at different stages of its writing.
  for (const rlim_t room : {0, 256, 4096}) {
    const SmallDisk disk(room);
    EXPECT_GE(TrySave(pdf_, "full.pdf"), NLM_FIRST_ERROR) << room;
  }
  // Objects 0 and 2 were left after the first sign-off, so index 1 is now the line on page 2, and
  // the one on page 1 stays open. Both sign-offs, from before and after the failed saves, must
  // also be in the saved file.
  ASSERT_EQ(Change(NLM_SignOff, 1), NLM_OK);
  const std::string list = List();
  EXPECT_EQ(list, thin + " (1x on page 1) & " + thin + " & " + thin);
  SaveAndOpen();
  OpenRecorded();
  EXPECT_EQ(List(), list);
}

TEST_F(SignOffExports, ARunThatFailedCanBeTriedAgain) {
  // The list of a run without trouble, which each repeated run has to match. The second attempt
  // uses the same handle, so the failed one must not leave the document half changed.
  const std::string findings = List();
  const NLM_PageSelection pages{sizeof pages, NLM_PAGES_ALL, {}};
  for (const rlim_t room : {0, 256, 1024, 4096}) {
    std::filesystem::copy_file((folder_ / "lines.pdf").GetNative(), (folder_ / "new.pdf").GetNative(),
                               std::filesystem::copy_options::overwrite_existing);
    pdf_ = Open("new.pdf");
    const NLM_ProcessBlock run{sizeof run, &pdf_, nullptr, &pages, nullptr};
    {
      const SmallDisk disk(room);
      EXPECT_GE(NLM_Process(&run), NLM_FIRST_ERROR) << room;
    }
    EXPECT_EQ(NLM_Process(&run), NLM_OK);
    OpenRecorded();
    EXPECT_EQ(List(), findings) << room;
    // The file is written anew in the next round, and without this the old document could be found
    // again under its path.
    EXPECT_EQ(NLM_DeletePdfHandle(&pdf_), NLM_OK);
  }
}

TEST_F(SignOffExports, ARunThatFailedTellsWhyInItsReport) {
  const NLM_PageSelection pages{sizeof pages, NLM_PAGES_ALL, {}};
  std::set<std::string> reasons;
  // Each round lets a later file operation fail, until a run ends in which none was hit.
  for (int step = 0;; ++step) {
    pdf_ = Open("lines.pdf");
    report_ = nullptr;
    const NLM_ProcessBlock run{sizeof run, &pdf_, &report_, &pages, nullptr};
    const GFileFault fault(step);
    const std::int32_t result = NLM_Process(&run);
    if (!fault.GetCall()) break;
    // Some faults do no harm, and some strike before there is a report, so only failed runs with a
    // report are asked for their reason.
    if (result < NLM_FIRST_ERROR || !report_) continue;
    BeginReadout();
    char buffer[256];
    NLM_Text text{sizeof text, buffer, sizeof buffer};
    NLM_Item item{};
    item.size = sizeof item;
    item.text = &text;
    item.encoding = NLM_ENCODING_UTF8;
    const NLM_ItemBlock get{sizeof get, &report_, 0, &item};
    ASSERT_EQ(NLM_GetFailure(&get), NLM_OK) << step;
    reasons.insert(buffer);
  }
  // The set drops repeats. Whichever operation failed, the reader must see one of these two texts.
  EXPECT_EQ(reasons,
            (std::set<std::string>{"Processing ended with a failure (No space left on device) ",
                                   "Processing ended with a failure (Unique file or folder can't be created) "}));
}

// Whatever did not fit on the disk.
TEST_F(SignOffExports, ASaveThatFailedCanBeTriedAgain) {
  std::string noise(1 << 19, ' ');  // so much that the earlier file has to go through the disk
  std::mt19937 random;
  // The letters run from '0' to 'o', 64 in all, with no line break among them, so the noise stays
  // within the one comment line of the PDF. The generator has its fixed default seed, which makes
  // the file the same each time.
  for (char& letter : noise) letter = static_cast<char>('0' + random() % 64);
  WriteTestFile(folder_ / "large.pdf", ReadTestFile(folder_ / "lines.pdf") + "%" + noise + "\n");
  pdf_ = Open("large.pdf");
  NLM_ReportHandle report = nullptr;
  RunAgain(report);
  OpenRecorded();
  const std::string findings = List();
  for (std::int32_t saves = 1; saves < 3; ++saves) {
    const std::string name = "done-" + std::to_string(saves) + ".pdf";
    const NLM_EditLogDescription text{sizeof text, NLM_ENCODING_UTF8, "Proof seen", "enUS"};
    NLM_EditLogEntryBlock note{};
    note.size = sizeof note;
    note.pdf = &pdf_;
    note.encoding = NLM_ENCODING_UTF8;
    note.descriptions = &text;
    note.descriptionCount = 1;
    note.page = -1;
    note.mode = NLM_EDIT_LOG_NOTE;
    EXPECT_EQ(NLM_AddEditLogEntry(&note), NLM_OK);
    std::int32_t result = NLM_E_SAVE, failures = 0;
    // The first save starts with 64 bytes and doubles the room until it fits. The second starts
    // with 65536 bytes and multiplies by 256, so its next attempt has 16 MB.
    for (rlim_t room = saves == 1 ? 64 : 1 << 16; result != NLM_OK; room *= saves == 1 ? 2 : 256) {
      const SmallDisk disk(room);
      result = TrySave(pdf_, name.c_str());
      failures += result >= NLM_FIRST_ERROR;
    }
    EXPECT_EQ(result, NLM_OK);
    // Without a failure on the way the test would have shown nothing about trying again.
    EXPECT_GT(failures, 0);
    EXPECT_EQ(NLM_DeletePdfHandle(&pdf_), NLM_OK);  // else it would be the same document
    pdf_ = Open(name.c_str());
    // One session for each successful save and the one that is open now; the failed attempts must
    // not add any.
    EXPECT_EQ(CountSessions(pdf_), saves + 1);
    for (std::int32_t i = 0; i < saves; ++i) EXPECT_EQ(GetStatus(i), NLM_PREFLIGHT_ERRORS) << name << i;
    OpenRecorded();
    EXPECT_EQ(List(), findings);
  }
}

TEST_F(SignOffExports, AHistoryBeginsWithItsProfileOrTheRunFails) {
  // Either the run reports an error, or the newest session has its profile embedded. A run that
  // claims success without the profile is what must not occur, whichever file operation is hit.
  const NLM_PageSelection pages{sizeof pages, NLM_PAGES_ALL, {}};
  std::int32_t failures = 0;
  for (int step = 0; step < 200; ++step) {
    std::filesystem::copy_file((folder_ / "lines.pdf").GetNative(), (folder_ / "new.pdf").GetNative(),
                               std::filesystem::copy_options::overwrite_existing);
    pdf_ = Open("new.pdf");
    const NLM_ProcessBlock run{sizeof run, &pdf_, nullptr, &pages, nullptr};
    const char* call;
    std::int32_t result;
    {
      // The block ends the fault before the history is read, so that the check itself isn't hit by
      // it.
      const GFileFault fault(step);
      result = NLM_Process(&run);
      call = fault.GetCall();
    }
    failures += result != NLM_OK;
    if (result == NLM_OK) {
      char buffers[5][256];
      NLM_Text texts[5];
      for (int i = 0; i < 5; ++i) texts[i] = {sizeof texts[i], buffers[i], sizeof buffers[i]};
      NLM_SessionProfile profile{sizeof profile, NLM_ENCODING_UTF8, 0, texts, texts + 1, texts + 2, texts + 3};
      NLM_ProfileComparisons none{};
      none.size = sizeof none;
      NLM_SessionInfoBlock block{};
      block.size = sizeof block;
      block.pdf = &pdf_;
      block.index = CountSessions(pdf_) - 1;
      block.profile = &profile;
      block.comparisons = &none;
      block.comment = texts + 4;
      block.encoding = NLM_ENCODING_UTF8;
      EXPECT_EQ(NLM_Tallyview_GetSessionInfo(&block), NLM_OK);
      EXPECT_EQ(profile.isEmbedded, 1) << step << call;
    }
    EXPECT_EQ(NLM_DeletePdfHandle(&pdf_), NLM_OK);
    // No operation was left to fail at this step, so later steps would merely repeat the run.
    if (!call) break;
  }
  // Guards against a loop in which the faults hit nothing.
  EXPECT_GT(failures, 0);
}

// The file is saved when the session that follows has no room.
TEST_F(SignOffExports, AHistoryThatCantBeReadAfterItsSaveIsReadLater) {
  const std::string findings = List();
  std::int32_t savedAllTheSame = 0;
  for (int step = 0; step < 200; ++step) {
    SCOPED_TRACE(step);
    pdf_ = Open("lines.pdf");
    NLM_ReportHandle report = nullptr;
    RunAgain(report);
    bool isWhole;
    std::int32_t result;
    {
      // The fault lasts for the save alone. The report, the status and the findings are read
      // afterwards, when files can be written again.
      const GFileFault fault(step, ENOSPC, true);
      result = TrySave(pdf_, "done.pdf");
      isWhole = !fault.GetCall();
    }
    if (result == NLM_OK) {
      // Counts the saves that succeeded although an operation failed. At least one is needed, as
      // those are the cases in which the history could not be read at once.
      savedAllTheSame += !isWhole;
      SaveReport(report, "report.pdf");
      EXPECT_EQ(GetStatus(0), NLM_PREFLIGHT_ERRORS);
      OpenRecorded();
      EXPECT_EQ(List(), findings);
    }
    EXPECT_EQ(NLM_DeletePdfHandle(&pdf_), NLM_OK);
    if (isWhole) break;
  }
  EXPECT_GT(savedAllTheSame, 0);
}

// Also where only the second generation of the history is written.
TEST_F(SignOffExports, AStubBringsTheHistoryBack) {
  const std::string findings = List();
  Save(pdf_, "done.pdf");
  for (const std::string writesFirst : {"true", "false"}) {
    // The names differ between the two rounds, so the second one doesn't meet documents of the
    // first.
    const std::string stubName = "stub-" + writesFirst + ".pdf", mergedName = "merged-" + writesFirst + ".pdf";
    GPrefRegistry::SetValue(kPrefSystemModule, "VeltracePDF", "WriteVeltracePDF1", GString::FromUTF8(writesFirst));
    const NLM_PdfHandle done = Open("done.pdf");
    const NLM_FilePath path = PathOf(stubName.c_str());
    const NLM_HistoryStubBlock make{sizeof make, &done, &path};
    ASSERT_EQ(NLM_CreateHistoryStub(&make), NLM_OK);
    const NLM_PdfHandle stub = Open(stubName.c_str()), target = Open("lines.pdf");
    // The stub holds one session more than its source, yet after the merge the target has just as
    // many as the source.
    EXPECT_EQ(CountSessions(stub), CountSessions(done) + 1);
    const NLM_MergeHistoryBlock merge{sizeof merge, &target, &stub, 0};
    ASSERT_EQ(NLM_MergeVeltraceHistory(&merge), NLM_OK);
    EXPECT_EQ(CountSessions(target), CountSessions(done));
    Save(target, mergedName.c_str());
    pdf_ = Open(mergedName.c_str());
    // Nobody knows what became of the document meanwhile.
    const NLM_EmbeddedReportBlock block{sizeof block, &pdf_, 0, &report_};
    // The merged sessions are there, but the recorded report can't be opened and the last status
    // is that of a document not preflighted. The next run therefore has to look for itself, and
    // finds the same again.
    EXPECT_EQ(NLM_CreateHandleForVpdfData(&block), NLM_E_EMBEDDED_REPORT) << writesFirst;
    EXPECT_EQ(GetStatus(CountSessions(pdf_) - 1), NLM_PREFLIGHT_NOT_PREFLIGHTED) << writesFirst;
    report_ = nullptr;
    Process("0.2", NLM_WORKFLOW_KEEP, report_);
    EXPECT_EQ(List(), findings);
  }
}

TEST_F(SignOffExports, AnOldReportNamesTheProfileThatItsDocumentCarries) {
  Save(pdf_, "done.pdf");
  GODocument document(folder_ / "done.pdf");
  const GPathName report = folder_ / "old.pdf";
  GVLGetInterface()->CreateReportDocumentV1({folder_ / "lines.pdf", &document, report});
  // The exit code is that of grep, so 0 means that the name of the profile is in the text of the
  // report.
  EXPECT_EQ(std::system(("pdftotext " + report.GetNative() + " - | grep -q Lines").c_str()), 0);
}

TEST_F(SignOffExports, TheRecordedReportNamesItsOwnProfile) {
  const std::unique_ptr<GmAcquiredProfile> other = ProfileBench::MakeProfile("profile \"Later rules\"\nitem General");
  other->SetSourcePath(folder_ / "other.lpp");
  ASSERT_TRUE(other->SaveToSource());
  NLM_ReportHandle ofRun = nullptr;
  // The later run is under another profile and with the workflow flag off, so the document goes on
  // carrying the report of its first profile. The two commands below look for the one name and
  // make sure that the other is absent.
  Run("other.lpp", NLM_WORKFLOW_KEEP, ofRun, NLM_WORKFLOW_OFF, 0);
  OpenRecorded();
  SaveReport(report_, "recorded.pdf");
  const std::string text = "pdftotext -layout " + (folder_ / "recorded.pdf").GetNative() + " - | grep -q ";
  // The pattern allows one or more blanks, since the text layout pads the space between the
  // columns.
  EXPECT_EQ(std::system((text + "'Preflight Profile  *Lines'").c_str()), 0);
  EXPECT_NE(std::system((text + "'Later rules'").c_str()), 0);
}

TEST_F(SignOffExports, AMergeDoesNotVouchForTheDocument) {
  // A line of 1 pt passes the check for 0.2. The history of this document then goes to one with
  // three thin lines, and the good result must not go with it.
  WriteTestFile(folder_ / "sound.pdf", TestPdf("1 w 0 0 m 9 9 l S").GetBytes());
  pdf_ = Open("sound.pdf");
  report_ = nullptr;
  Process("0.2", NLM_WORKFLOW_START, report_);
  Save(pdf_, "checked.pdf");
  const NLM_PdfHandle checked = Open("checked.pdf"), target = Open("lines.pdf");
  const NLM_FilePath path = PathOf("stub.pdf");
  const NLM_HistoryStubBlock make{sizeof make, &checked, &path};
  ASSERT_EQ(NLM_CreateHistoryStub(&make), NLM_OK);
  const NLM_PdfHandle stub = Open("stub.pdf");
  const NLM_MergeHistoryBlock merge{sizeof merge, &target, &stub, 0};
  ASSERT_EQ(NLM_MergeVeltraceHistory(&merge), NLM_OK);
  Save(target, "merged.pdf");
  // The earlier files stay in there.
  EXPECT_NE(RunCommand("qpdf --qdf " + (folder_ / "merged.pdf").GetNative() + " - | grep -ac /FileStream"), "0\n");
  pdf_ = Open("merged.pdf");
  report_ = nullptr;
  // Same profile as in the merged history, so a run that trusted the last session would find
  // nothing instead of the three lines.
  Process("0.2", NLM_WORKFLOW_KEEP, report_);
  EXPECT_EQ(List(), "Line weight is less than 0.2 pt (3x on pages 1-2)");
}

TEST_F(SignOffExports, SignOffsFollowTheirPages) {
  WriteTestFile(
      folder_ / "cards.pdf",
      TestPdf("0.1 w 0 0 m 9 9 l S & next & 0.1 w 0 9 m 9 9 l S & next & 0.1 w 0 0 m 0 9 l S & next & 1 w").GetBytes());
  const std::string thin = "Line weight is less than 0.2 pt";
  // The list of actions takes away the first page. If that page had the sign-off, it goes too, and
  // the other two lines are open on what are now pages 1-2. If the third page had it, the sign-off
  // moves with the page and only the line on page 1 stays open.
  for (const auto& [page, told] :
       {std::pair(0, thin + " (2x on pages 1-2)"), std::pair(2, thin + " (1x on page 1) & " + thin)}) {
    pdf_ = Open("cards.pdf");
    report_ = nullptr;
    Process("0.2", NLM_WORKFLOW_START, report_);
    OpenRecorded();
    ASSERT_EQ(Change(NLM_SignOff, page), NLM_OK);
    SaveAndOpen();
    RunList("1231 SpecialPageType=1\n2076");
    SaveAndOpen();
    report_ = nullptr;
    Process("0.2", NLM_WORKFLOW_START, report_);
    EXPECT_EQ(List(), told) << page;
    // Once more after another save, now that the sign-offs have been written with their new pages.
    SaveAndOpen();
    report_ = nullptr;
    Process("0.2", NLM_WORKFLOW_START, report_);
    EXPECT_EQ(List(), told) << page;
  }
}

TEST_F(SignOffExports, SignOffsDoNotPassToOtherObjects) {
  WriteTestFile(folder_ / "order.pdf", TestPdf("0.1 w 0 0 m 9 9 l S 0.15 w 0 9 m 9 0 l S").GetBytes());
  // The width 0.12 lies between the two lines of 0.1 and 0.15, so the selection takes the
  // signed-off line and not the other.
  const std::string thinnest = "1232 Operator=1 RefVisualWidth=0.12\n";
  const std::vector<std::string> reorder{thinnest + "1113 LayeringAction=2"},
      replace{thinnest + "1021", "2058 StrokeWidth=0.1"};
  // One way changes the order of the objects, the other removes the line and lets a second list
  // put in something else of the same width. In both, the place of the accepted object is taken by
  // another, so the sign-off must lapse and both lines be reported.
  for (const auto& lists : {reorder, replace}) {
    pdf_ = Open("order.pdf");
    report_ = nullptr;
    Process("0.2", NLM_WORKFLOW_START, report_);
    OpenRecorded();
    ASSERT_EQ(Change(NLM_SignOff, 0), NLM_OK);
    SaveAndOpen();
    for (const std::string& actions : lists) RunList(actions);
    report_ = nullptr;
    Process("0.2", NLM_WORKFLOW_START, report_);
    EXPECT_EQ(List(), "Line weight is less than 0.2 pt (2x on page 1)") << lists[0];
  }
}

// What it names may be another object by now, and later errors and sign-offs are not in it.
TEST_F(SignOffExports, NobodySignsOffInAnOlderReport) {
  // The same recorded report is opened twice. Two sign-offs through the second handle take both
  // lines of page 1, so the first handle still lists three objects; its object 2 exists there and
  // is refused all the same.
  const NLM_ReportHandle first = report_;
  OpenRecorded();
  ASSERT_EQ(Change(NLM_SignOff, 0), NLM_OK);
  ASSERT_EQ(Change(NLM_SignOff, 0), NLM_OK);
  report_ = first;
  EXPECT_EQ(Change(NLM_SignOff, 2), NLM_E_EMBEDDED_REPORT);
  OpenRecorded();
  const std::string thin = "Line weight is less than 0.2 pt";
  EXPECT_EQ(List(), thin + " (1x on page 2) & " + thin + " & " + thin);

  const NLM_ReportHandle earlier = report_;
  // Now the document itself changes and is checked again, which makes even the report with the
  // latest sign-offs an old one.
  RunList("1010 NewVisualLineWidth=0.1");
  report_ = nullptr;
  Process("0.2", NLM_WORKFLOW_START, report_);
  report_ = earlier;
  EXPECT_EQ(Change(NLM_SignOff, -1), NLM_E_EMBEDDED_REPORT);
  // The refused attempt must not void the result of the last run.
  EXPECT_EQ(GetStatus(CountSessions(pdf_) - 1), NLM_PREFLIGHT_ERRORS);
}

TEST_F(SignOffExports, AReportOutlivesASave) {
  const std::string thin = "Line weight is less than 0.2 pt";
  // Both handles stand for the same open document, as they come from the same path. After a save
  // through the first one the work goes on through the second, with the report from before the
  // save.
  const NLM_PdfHandle second = Open("lines.pdf");
  ASSERT_EQ(Change(NLM_SignOff, 0), NLM_OK);
  Save(pdf_, "once.pdf");
  pdf_ = second;
  EXPECT_EQ(Change(NLM_SignOff, 0), NLM_OK);
  EXPECT_EQ(List(), thin + " (1x on page 2) & " + thin + " & " + thin);
  SaveAndOpen();
  OpenRecorded();
  EXPECT_EQ(List(), thin + " (1x on page 2) & " + thin + " & " + thin);
}

// Also when that very report was the last that changed what a document carries.
TEST_F(SignOffExports, AReportServesOneDocumentAtATime) {
  SaveAndOpen();
  OpenRecorded();
  // The name is the one that SaveAndOpen gave to the first save. The twin has the same bytes, so a
  // report can't be told apart by its contents, and still it must be refused there.
  std::filesystem::copy_file((folder_ / "saved-1.pdf").GetNative(), (folder_ / "twin.pdf").GetNative());
  const NLM_PdfHandle own = pdf_, twin = Open("twin.pdf");
  const NLM_ReportHandle first = report_;
  const auto signOffIn = [&](NLM_PdfHandle pdf) {
    pdf_ = pdf;
    return Change(NLM_SignOff, 0);
  };
  EXPECT_EQ(signOffIn(own), NLM_OK);
  // The refusal must not bind the report to the twin: it goes on serving its own document right
  // after.
  EXPECT_EQ(signOffIn(twin), NLM_E_EMBEDDED_REPORT);
  EXPECT_EQ(signOffIn(own), NLM_OK);
  OpenRecorded();
  // A change through the newer report makes the first one outdated for the same document, while
  // the newer one stays usable.
  EXPECT_EQ(Change(NLM_UnSignOff, -1), NLM_OK);
  const NLM_ReportHandle second = report_;
  report_ = first;
  EXPECT_EQ(signOffIn(own), NLM_E_EMBEDDED_REPORT);
  report_ = second;
  EXPECT_EQ(signOffIn(own), NLM_OK);
}

// A document that was changed is checked again.
TEST_F(SignOffExports, OnlyAnotherProfileIsNotedAsOne) {
  struct Row {
    const char *line, *limit;
    std::int32_t edits;
  };
  SaveAndOpen();
  // The profile before the first row has the limit 0.2 as well, so that row counts the list of
  // actions as its one edit. The step from 0.2 to 0.3 in the second row adds an edit for the
  // changed profile, which makes two, and the third row keeps 0.3 and is back to one.
  for (const Row& row : {Row{"0.11", "0.2", 1}, {"0.12", "0.3", 2}, {"0.13", "0.3", 1}}) {
    // The width is another one in each round, so the list has something to change in the document
    // each time.
    WriteMutatorFile(std::string("actions \"List\"\n1010 NewVisualLineWidth=") + row.line, "",
                     (folder_ / "list.nal").GetNative());
    NLM_ReportHandle ofList = nullptr;
    Run("list.nal", NLM_WORKFLOW_KEEP, ofList, NLM_WORKFLOW_OFF, 0);
    report_ = nullptr;
    Process(row.limit, NLM_WORKFLOW_KEEP, report_);
    SaveAndOpen();
    std::int32_t edits = -1;
    // The saved session, as the last index belongs to the one that SaveAndOpen has begun.
    EXPECT_EQ(GetStatus(CountSessions(pdf_) - 2, nullptr, &edits), NLM_PREFLIGHT_ERRORS);
    EXPECT_EQ(edits, row.edits) << row.line;
  }
}

TEST_F(SignOffExports, ALookAtOnePageVoidsNothing) {
  NLM_ReportHandle report = nullptr;
  const std::int32_t page = 1;
  NLM_PageSelection pages{};
  pages.size = sizeof pages;
  pages.kind = NLM_PAGES_ONE;
  pages.pages.page = &page;
  const NLM_ProcessBlock run{sizeof run, &pdf_, &report, &pages, nullptr};
  // The run covers one of the two pages. The recorded result is for the whole document and must
  // stay, both as the status and as the report with all three lines.
  ASSERT_EQ(NLM_Process(&run), NLM_OK);
  EXPECT_EQ(GetStatus(CountSessions(pdf_) - 1), NLM_PREFLIGHT_ERRORS);
  OpenRecorded();
  EXPECT_EQ(List(), "Line weight is less than 0.2 pt (3x on pages 1-2)");
}

TEST_F(SignOffExports, ASaveWithOtherSecurityIsCheckedAnew) {
  // The profile complains about any encryption, so its result depends on how the document is saved
  // and not on its pages.
  const std::unique_ptr<GmAcquiredProfile> open =
      ProfileBench::MakeProfile("profile \"Open\"\nitem General\nitem SecurityUsage error AnyEncryption=true");
  open->SetSourcePath(folder_ / "open.lpp");
  ASSERT_TRUE(open->SaveToSource());
  SaveAndOpen();
  report_ = nullptr;
  Run("open.lpp", NLM_WORKFLOW_KEEP, report_);
  EXPECT_EQ(List(), "");
  char password[] = "secret";
  const NLM_FilePath path = PathOf("closed.pdf");
  // What is open and stays so is no other file.
  for (const std::int32_t length : {0, 6}) {
    const NLM_Text text{sizeof text, password, length};
    const NLM_Passwords passwords{sizeof passwords, length == 0 ? &text : nullptr, &text};
    NLM_SavePdfBlock block{};
    block.size = sizeof block;
    block.pdf = &pdf_;
    block.path = &path;
    block.passwords = &passwords;
    block.encryption = NLM_ENCRYPTION_AES_128;
    {
      const SmallDisk disk(1 << 12);
      // A save with the new security that fails must not void the result; the plain save that
      // follows still records a success.
      EXPECT_GE(NLM_SavePdf(&block), NLM_FIRST_ERROR);
    }
    SaveAndOpen();
    std::int32_t edits = -1;
    EXPECT_EQ(GetStatus(CountSessions(pdf_) - 2, nullptr, &edits), NLM_PREFLIGHT_SUCCESS);
    EXPECT_EQ(edits, length == 0 ? 1 : 0);  // the profile is another one
    OpenRecorded();
    ASSERT_EQ(NLM_SavePdf(&block), NLM_OK);
    EXPECT_EQ(GetStatus(CountSessions(pdf_) - 1), length == 0 ? NLM_PREFLIGHT_SUCCESS : NLM_PREFLIGHT_NOT_PREFLIGHTED);
  }
  report_ = nullptr;
  Run("open.lpp", NLM_WORKFLOW_KEEP, report_);
  // The document is closed by now, so the same profile has something to report.
  EXPECT_NE(List(), "");
}

TEST_F(SignOffExports, ADocumentThatStaysOpenGathersNoProfiles) {
  const auto countProfiles = [] {
    // Goes through the open files of the process by way of the links under /proc/self/fd and
    // counts those with tmpAcquired in their path. A descriptor may be gone by the time its link
    // is read, so the error goes into a variable and doesn't throw.
    const std::filesystem::directory_iterator files("/proc/self/fd");
    return std::count_if(begin(files), end(files), [](const auto& file) {
      std::error_code gone;
      return std::filesystem::read_symlink(file, gone).native().find("tmpAcquired") != std::string::npos;
    });
  };
  std::ptrdiff_t first = 0;
  for (int i = 0; i < 4; ++i) {
    Save(pdf_, ("kept-" + std::to_string(i) + ".pdf").c_str());
    EXPECT_EQ(GetStatus(CountSessions(pdf_) - 1), NLM_PREFLIGHT_ERRORS);
    // The first save sets the measure, as some files may rightly stay open; three more saves and
    // looks at the history must not add to them.
    if (i == 0) first = countProfiles();
  }
  EXPECT_EQ(countProfiles(), first);
}

// A text that breaks off within a character, or has one that XML can't hold.
TEST_F(SignOffExports, WhatAHostCallsItselfIsAlwaysReadable) {
  // In UTF-16 with the low byte first, the first text is the half of a surrogate pair, D83D,
  // without its partner, and the second is FFFE. The written zero and the one that ends the
  // literal together make the 16-bit terminator.
  constexpr char kHalf[] = "\x3D\xD8\0", kNone[] = "\xFE\xFF\0";
  for (const char* name : {kHalf, kNone}) {
    pdf_ = Open("lines.pdf");
    NLM_ReportHandle report = nullptr;
    Process("0.2", NLM_WORKFLOW_START, report);
    NLM_ConfigHandle config = nullptr;
    ASSERT_EQ(NLM_CreateConfiguration(&config), NLM_OK);
    const NLM_String text{sizeof text, name, NLM_ENCODING_UTF16};
    ASSERT_EQ(NLM_SetStringToSetting(&config, NLM_SETTING_USER_NAME, &text), NLM_OK);
    ASSERT_EQ(NLM_SetStringToSetting(&config, NLM_SETTING_WORKFLOW_TEXT, &text), NLM_OK);
    ASSERT_EQ(NLM_SetAsCurrentConfiguration(&config), NLM_OK);
    SaveAndOpen();
    std::string comment;
    GetStatus(CountSessions(pdf_) - 2, &comment);
    // The replacement character has to come back, neither an empty comment nor a history that
    // can't be read.
    EXPECT_EQ(comment, "\uFFFD");
  }
}

TEST_F(SignOffExports, OlderSessionsTellTheirPreflightWithoutTheirFiles) {
  // The lines are 0.1 pt wide, so the limits 0.2 and 0.05 give errors, success and errors. Each
  // run is saved and opened again and so ends up in a session of its own.
  constexpr std::pair<const char*, const char*> kRuns[] = {{"0.2", "1.pdf"}, {"0.05", "2.pdf"}, {"0.2", "3.pdf"}};
  for (const auto& [width, name] : kRuns) {
    NLM_ReportHandle report = nullptr;
    Process(width, NLM_WORKFLOW_START, report, NLM_WORKFLOW_ON);
    Save(pdf_, name);
    pdf_ = Open(name);
  }
  std::filesystem::remove((folder_ / "1.pdf").GetNative());
  std::filesystem::remove((folder_ / "2.pdf").GetNative());
  // The last run has left the rules with 0.2 in this file. Compared with it, the first and third
  // session have the same profile and the second another one.
  const NLM_FilePath latest = PathOf("lines.lpp");
  std::string told;
  for (std::int32_t i = 0; i < 3; ++i) {
    char name[64], comment[64];
    NLM_Text nameText{sizeof nameText, name, sizeof name}, commentText{sizeof commentText, comment, sizeof comment};
    NLM_Text author = nameText, company = nameText, description = nameText;
    char rest[3][64];
    // The three copies took over the buffer of the name, so each needs one of its own before the
    // call writes to them.
    author.text = rest[0], company.text = rest[1], description.text = rest[2];
    NLM_SessionProfile profile{sizeof profile, NLM_ENCODING_UTF8, 0, &nameText, &author, &company, &description};
    NLM_ProfileComparison comparison{sizeof comparison, &latest, NLM_COMPARE_IDENTITY, 0};
    NLM_ProfileComparisons comparisons{sizeof comparisons, &comparison, 1};
    NLM_SessionInfoBlock block{};
    block.size = sizeof block;
    block.pdf = &pdf_;
    block.index = i;
    block.profile = &profile;
    block.comparisons = &comparisons;
    block.encoding = NLM_ENCODING_UTF8;
    block.comment = &commentText;
    ASSERT_EQ(NLM_Tallyview_GetSessionInfo(&block), NLM_OK);
    told += std::string(name) + (profile.isEmbedded ? "" : "?") +
            (comparison.result == NLM_COMPARED_IDENTICAL   ? " same"
             : comparison.result == NLM_COMPARED_DIFFERENT ? " other"
                                                           : " ?") +
            (block.preflight == NLM_PREFLIGHT_ERRORS    ? " errors "
             : block.preflight == NLM_PREFLIGHT_SUCCESS ? " success "
                                                        : " ? ");
  }
  EXPECT_EQ(told, "Lines same errors Lines other success Lines same errors ");
}

TEST_F(SignOffExports, AnUnsavedRunLeavesTheLastSessionAsItWas) {
  // Tried with both settings of the preference for writing the first generation of the history.
  for (const char* writesFirst : {"true", "false"}) {
    GPrefRegistry::SetValue(kPrefSystemModule, "VeltracePDF", "WriteVeltracePDF1", GString::FromUTF8(writesFirst));
    SaveAndOpen();
    NLM_ReportHandle report = nullptr;
    Process("0.05", NLM_WORKFLOW_START, report);
    const std::int32_t count = CountSessions(pdf_);
    // The run with 0.05 finds nothing and sets the status of the open session alone; the session
    // saved before it keeps its errors.
    EXPECT_EQ(GetStatus(count - 1), NLM_PREFLIGHT_SUCCESS) << writesFirst;
    EXPECT_EQ(GetStatus(count - 2), NLM_PREFLIGHT_ERRORS) << writesFirst;
    // Puts the errors back, so that the session saved in the second round ends as that of the
    // first did.
    Process("0.2", NLM_WORKFLOW_START, report);
  }
}

// Also the run that the history could have stood for.
TEST_F(SignOffExports, NothingIsSignedOffWhenTheHistoryEnds) {
  ASSERT_EQ(Change(NLM_SignOff, 1), NLM_OK);
  SaveAndOpen();
  report_ = nullptr;
  Process("0.2", NLM_WORKFLOW_STOP, report_);
  // All three lines are open again, also the accepted one, and the removal of the history is
  // listed where fixes are.
  EXPECT_EQ(List(), "Line weight is less than 0.2 pt (3x on pages 1-2) & Removed Veltrace PDF information ");
}

TEST_F(SignOffExports, TheReportSaysThatTheHistoryIsGone) {
  report_ = nullptr;
  Process("0.3", NLM_WORKFLOW_STOP, report_);
  EXPECT_EQ(List(), "Line weight is less than 0.3 pt (3x on pages 1-2) & Removed Veltrace PDF information ");
  NLM_SessionCountBlock sessions{sizeof sessions, &pdf_, 0};
  // Without a history the count is refused with 5005 and is not given as zero.
  EXPECT_EQ(NLM_Tallyview_GetNumSessions(&sessions), 5005);
  report_ = nullptr;
  Process("0.3", NLM_WORKFLOW_STOP, report_);
  // The second run finds no history to remove and therefore reports no removal.
  EXPECT_EQ(List(), "Line weight is less than 0.3 pt (3x on pages 1-2)");
}

// Customers read what is in there.
TEST_F(SignOffExports, NoFolderGoesOutWithTheDocument) {
  // One sign-off, so that the document carries a database of sign-offs to extract besides that of
  // the findings.
  ASSERT_EQ(Change(NLM_SignOff, 1), NLM_OK);
  Save(pdf_, "out.pdf");
  const GADoc doc(folder_ / "out.pdf");
  GvpPreflightData& data = GvpPreflightData::Get(doc);
  const GPathName findings = folder_ / "findings.pdf", signOffs = folder_ / "sign-offs.pdf";
  ASSERT_EQ(data.ExtractReportDatabase(findings), 2);
  ASSERT_TRUE(data.ExtractSignOffDatabase(signOffs));
  doc.Close();
  const std::string folder = folder_.GetPath().GetLeafName().ToUTF8();
  for (const GPathName& file : {folder_ / "out.pdf", findings, signOffs}) {
    const std::string text = RunCommand("qpdf --qdf " + file.GetNative() + " -");
    // The file name must be found in each, which shows that the output of qpdf can be searched;
    // the absence of the folder's name would prove little otherwise.
    EXPECT_NE(text.find("lines.pdf"), std::string::npos) << file.GetNative();
    EXPECT_EQ(text.find(folder), std::string::npos) << file.GetNative();
  }
}

// The report that a document carries stands for a run that would find the same, but not for fixes.
TEST_F(SignOffExports, AProfileThatFixesRunsOnce) {
  // The weight is that of the recorded run, so the profile differs from it by the fix alone. The
  // fix must be reported in both rounds, though the document isn't saved between them.
  const std::string fixed = "Changed line weight (3x on pages 1-2)";
  for (int time = 0; time < 2; ++time) {
    report_ = nullptr;
    Process("0.2 Fix=true", NLM_WORKFLOW_KEEP, report_);
    EXPECT_EQ(List(), fixed) << time;
  }
}

// A font that is missing today may be installed tomorrow.
TEST_F(SignOffExports, WhatFailedIsTriedAgain) {
  WriteTestFile(folder_ / "text.pdf",
                TestPdf("BT /M 9 Tf (a) Tj ET & res Font /M<</Type/Font/Subtype/TrueType/BaseFont/Missing"
                        "/Encoding/WinAnsiEncoding/FirstChar 97/LastChar 97/Widths[556]>>")
                    .GetBytes());
  WriteMutatorFile("profile A\nitem General\nitem FontNotEmbedded error Fix=true", "",
                   (folder_ / "embed.lpp").GetNative());
  pdf_ = Open("text.pdf");
  for (const char* findings : {"Font Missing is not embedded (1x on page 1)",
                               "Embedded font LiberationSans for font Missing (1x on page 1)"}) {
    report_ = nullptr;
    // Run makes the test's folder a font folder, so the font that is copied there after the first
    // round can be found in the second, with the same profile and an unchanged page.
    Run("embed.lpp", NLM_WORKFLOW_START, report_);
    EXPECT_EQ(List(), findings);
    SaveAndOpen();
    // The second round finds the copy in place and skips it.
    std::filesystem::copy(std::string(kTrueTypeFonts) + "/LiberationSans-Regular.ttf", folder_.GetPath().GetNative(),
                          std::filesystem::copy_options::skip_existing);
    WriteTestFile(folder_ / "fonts.alias", "Missing = LiberationSans\n");
  }
}

// The recorded report can't stand for one that is to tell more.
TEST_F(SignOffExports, AReportTellsWhatItsProfileGathers) {
  ASSERT_EQ(Change(NLM_SignOff, -1), NLM_OK);
  const std::string accepted = List();
  // The rules for lines are the same as in the recorded report and the findings don't differ, but
  // the ink information must be in the XML exactly when the profile asks for it. The repeated true
  // shows that it is also there when the run before already gathered it.
  for (const char* inks : {"false", "true", "true"}) {
    WriteMutatorFile(
        std::string("profile \"Lines\"\nitem LineArtLineWeight signoff Weight=0.2\nitem General GatherInks=") + inks,
        "", (folder_ / "inks.lpp").GetNative());
    report_ = nullptr;
    Run("inks.lpp", NLM_WORKFLOW_KEEP, report_, NLM_WORKFLOW_OFF, 0);
    EXPECT_EQ(List(), accepted);
    const NLM_FilePath xml = PathOf("report.xml");
    const NLM_ExportXMLBlock block{sizeof block, &report_, &xml, 2, -1, -1, nullptr};
    ASSERT_EQ(NLM_ExportXMLReport(&block), NLM_OK);
    EXPECT_EQ(ReadTestFile(folder_ / "report.xml").find("type=\"InkInfo\"") != std::string::npos,
              inks == std::string("true"));
  }
}

// The press of the next host may take less ink.
TEST_F(SignOffExports, AnotherColorManagementIsAskedAnew) {
  WriteTestFile(folder_ / "dark.pdf", TestPdf("0.1 0.05 0.2 rg 0 0 100 100 re f").GetBytes());
  WriteMutatorFile("profile Ink\nitem General\nitem InkCoverage error Percent=250", "",
                   (folder_ / "ink.lpp").GetNative());
  pdf_ = Open("dark.pdf");
  // The page and the profile stay the same throughout. A round with the same colour management as
  // before may not change the result, the one with the press profile must find too much ink, and
  // the last must drop that again.
  for (const auto& [press, findings] : {std::pair("", ""),
                                        {"", ""},
                                        {"fogra39.icc", "Total ink coverage is more than 250% (1x on page 1)"},
                                        {"", ""}}) {
    press_ = press;
    report_ = nullptr;
    Run("ink.lpp", NLM_WORKFLOW_START, report_);
    EXPECT_EQ(List(), findings) << press;
    SaveAndOpen();
  }

  // A profile stays in use when its file goes.
  press_ = "fogra39.icc";
  report_ = nullptr;
  Run("ink.lpp", NLM_WORKFLOW_START, report_);
  const std::string findings = List();
  std::filesystem::remove((folder_ / "press.icc").GetNative());
  report_ = nullptr;
  // Goes on under the configuration that has the profile loaded. Run would copy the file back and
  // so hide its absence.
  RunAgain(report_);
  EXPECT_EQ(List(), findings);
}

// The files that a server puts in the place of previews do not travel with the document.
TEST_F(SignOffExports, FilesBesideTheDocumentAreLookedForAgain) {
  WriteTestFile(folder_ / "preview.pdf",
                TestPdf("/I Do & res XObject /I 10 0 R & stream 10 <</Subtype/Image/Width 1/Height 1/BitsPerComponent 8"
                        "/ColorSpace/DeviceGray/OPI<</1.3<</F(fine.tif)>>>>>> a")
                    .GetBytes());
  // The image names a file next to the document, whose presence is no part of the document or the
  // profile.
  WriteTestFile(folder_ / "fine.tif", "x");
  WriteMutatorFile("profile OPI\nitem General\nitem ImagesOPIMissing error", "", (folder_ / "opi.lpp").GetNative());
  pdf_ = Open("preview.pdf");
  for (const char* findings : {"", "", "OPI path of the high resolution image (fine.tif) is missing (1x on page 1)"}) {
    report_ = nullptr;
    Run("opi.lpp", NLM_WORKFLOW_START, report_);
    EXPECT_EQ(List(), findings);
    SaveAndOpen();
    // The file goes after the second round, as SetUp makes no use of SaveAndOpen and the count
    // starts at 0. Nothing else changes, so the third run can notice it only by looking for the
    // file again.
    if (saved_ == 2) std::filesystem::remove((folder_ / "fine.tif").GetNative());
  }
}
