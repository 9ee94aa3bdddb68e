/*
 * Changes the view settings of small documents through GODocument and compares the whole catalogue
 * with the expected text, so an entry that is left over or lands in the wrong place fails as well.
 * Further tests count the starts and stops of the object model, look at a document made from
 * nothing and watch the open file descriptors of the process. The object model is shared by its
 * users, so the test that stops it has to start it again before it ends.
 */
#include "tests/PDFObjectLayer/ObjectModelTest.h"
#include "tests/pdf-core/filters/FilterTest.h"

namespace {

using GODocumentViewTest = ObjectModelTest;

TEST_F(GODocumentViewTest, ViewSettingsAreReadAndWritten) {
  // ToText prints the keys sorted by name and puts braces around an indirect object, so 2 0 R
  // appears here in full, after /PageMode and before /Type.
  const std::string pages = "/Pages {<</Count 0 /Kids [] /Type /Pages>>} ";
  const struct {
    const char* name;
    std::string before;  // entries of the catalogue
    // A plain function pointer accepts lambdas without captures, so a case can work on nothing but
    // the document it is given.
    void (*change)(GODocument&);
    std::string after;
  } cases[] = {
      {"first flag", "", [](GODocument& d) { d.SetViewerPreferenceFlag(GODocument::kFitWindow, true); },
       pages + "/Type /Catalog /ViewerPreferences {<</FitWindow true>>}"},
      {"last flag", "/ViewerPreferences << /FitWindow true >>",
       [](GODocument& d) { d.SetViewerPreferenceFlag(GODocument::kFitWindow, false); }, pages + "/Type /Catalog"},
      {"unknown flag", "", [](GODocument& d) { d.SetViewerPreferenceFlag(GODocument::ViewerPreferenceFlag(6), true); },
       pages + "/Type /Catalog"},
      {"left is what no entry says", "",
       [](GODocument& d) {
         // Without a Direction entry the binding is left already: the first call answers true but
         // leaves just an empty preferences dictionary, and the second answers false.
         EXPECT_TRUE(d.SetBinding(GODocument::kLeftBinding));
         EXPECT_FALSE(d.SetBinding(GODocument::kLeftBinding));
       },
       pages + "/Type /Catalog /ViewerPreferences {<<>>}"},
      {"old key of the binding", "/ViewerPreferences << /Direction (R2L) /PageDirection /R2L >>",
       [](GODocument& d) {
         EXPECT_EQ(d.GetBinding(), GODocument::kRightBinding);
         // Left is written out this time: Direction, a string before, becomes the name L2R, and
         // PageDirection goes away so that it can't contradict it.
         EXPECT_TRUE(d.SetBinding(GODocument::kLeftBinding));
       },
       pages + "/Type /Catalog /ViewerPreferences <</Direction /L2R>>"},
      {"layout", "/PageLayout /OneColumn",
       [](GODocument& d) {
         EXPECT_EQ(d.GetPageLayout(), GODocument::kOneColumn);
         d.SetPageLayout(GODocument::kTwoPageRight);
       },
       "/PageLayout /TwoPageRight " + pages + "/Type /Catalog"},
      {"full screen keeps the mode", "/PageMode /UseOC",
       [](GODocument& d) {
         // FullScreen takes the place of UseOC in PageMode, so the old mode moves to
         // NonFullScreenPageMode, from where GetPageMode still answers it.
         d.SetFullScreen(true);
         EXPECT_TRUE(d.IsFullScreen());
         EXPECT_EQ(d.GetPageMode(), GODocument::kUseOC);
       },
       "/PageMode /FullScreen " + pages + "/Type /Catalog /ViewerPreferences {<</NonFullScreenPageMode /UseOC>>}"},
      {"and gives it back", "/PageMode /FullScreen /ViewerPreferences << /NonFullScreenPageMode /UseThumbs >>",
       [](GODocument& d) { d.SetFullScreen(false); }, "/PageMode /UseThumbs " + pages + "/Type /Catalog"},
      {"no mode", "/PageMode /UseThumbs", [](GODocument& d) { d.SetPageMode(GODocument::kUseNone); },
       pages + "/Type /Catalog"},
      {"what can't be read is replaced", "/PageMode (UseNone) /PageLayout null /ViewerPreferences << /FitWindow 1 >>",
       [](GODocument& d) {
         // The number 1 is no boolean and reads as false, yet it stays in the dictionary because
         // the calls below set other keys.
         EXPECT_FALSE(d.GetViewerPreferenceFlag(GODocument::kFitWindow));
         d.SetPageLayout(GODocument::kOneColumn);
         d.SetPageMode(GODocument::kUseOC);
       },
       "/PageLayout /OneColumn /PageMode /UseOC " + pages + "/Type /Catalog /ViewerPreferences <</FitWindow 1>>"},
      {"also by full screen", "/PageMode null", [](GODocument& d) { d.SetFullScreen(true); },
       "/PageMode /FullScreen " + pages + "/Type /Catalog"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const auto document = Open("1 0 obj << /Type /Catalog /Pages 2 0 R " + test.before +
                               " >> endobj 2 0 obj << /Type /Pages /Count 0 /Kids [] >> endobj");
    test.change(*document);
    EXPECT_EQ(ToText(document->GetGADocRef().GetRoot()), "{<<" + test.after + ">>}");
  }
}

TEST_F(GODocumentViewTest, TheModelStartsForAllItsUsers) {
  // The model runs before the test does anything, so the Initialize below adds a second user and
  // the first Terminate takes just that one away.
  GODocument* const standard = GOGetDefaultDocument();
  ASSERT_TRUE(standard);
  EXPECT_TRUE(GOModule::Initialize());
  GOModule::Terminate();
  EXPECT_EQ(GOGetDefaultDocument(), standard);
  // This ends the use that was there at the start, and the default document goes with the last
  // user.
  GOModule::Terminate();
  EXPECT_EQ(GOGetDefaultDocument(), nullptr);
  // Puts back the one use that the test found.
  EXPECT_TRUE(GOModule::Initialize());
  EXPECT_TRUE(GOGetDefaultDocument());
}

TEST_F(GODocumentViewTest, NewDocumentsHaveACatalogueAndNoPages) {
  GODocument document;
  EXPECT_EQ(document.GetPageCount(), 0);
  EXPECT_EQ(ToText(document.GetGADocRef().GetRoot()),
            "{<</Pages {<</Count 0 /Kids [] /Type /Pages>>} /Type /Catalog>>}");
}

TEST_F(GODocumentViewTest, DocumentsLeaveNoFileOpen) {
  // Linux lists one entry in this directory for each open descriptor. The iterator holds one
  // itself while it counts, but that adds the same to both counts and cancels out.
  const auto countOpen = [] {
    return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), std::filesystem::directory_iterator());
  };
  const auto before = countOpen();
  for (int i = 0; i < 10; ++i) {
    const auto document = OpenPage("/MediaBox [0 0 9 9]");
    document->InsertBlankPage(1, {0, 0, 99, 99});
    document->GetPage(0)->SetRotation(90);
    Save(*document);
  }
  // Each document was destroyed at the end of its round, so a descriptor that one of them kept
  // would show up here.
  EXPECT_EQ(countOpen(), before);
}

}  // namespace
