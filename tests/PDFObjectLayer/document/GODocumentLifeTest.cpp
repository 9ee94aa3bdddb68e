/*
 * Checks that documents and the object model release what they hold and survive being closed,
 * restarted or saved at awkward moments. One test opens, changes and saves two hundred pairs of
 * documents and then compares memory, open files and folders with their earlier state. The others
 * stop the module while a file is open and hold a page across a save. The fixture points the
 * global temporary folder to one of its own, so that leftover work files can be listed.
 */
#include <filesystem>

#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/annotations/GOBookmark.h"
#include "PDFObjectLayer/document/GOOutputIntent.h"
#include "PDFObjectLayer/document/GOPageLabel.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "PDFObjectLayer/resources/GOPropertiesResource.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "tests/MemoryGrowth.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

class GODocumentLifeTest : public ObjectModelTest {
 protected:
  GODocumentLifeTest() : oldTemporary_(GFileSystem::GetSpecialFolder(kSystemGlobalTempFolder)) {
    GFileSystem::SetSpecialFolder(kSystemGlobalTempFolder, temporary_.GetPath());
  }
  // The destructor's body runs before the members go, so the global setting never names a folder
  // whose owner is already destroyed.
  ~GODocumentLifeTest() override { GFileSystem::SetSpecialFolder(kSystemGlobalTempFolder, oldTemporary_); }

  // Lists this process's descriptors, which Linux shows under /proc. The listing may count its
  // own, but that is the same each time and does not matter when two counts are compared.
  static auto CountOpenFiles() {
    return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), std::filesystem::directory_iterator());
  }

  // Uses everything that a document or the factory keeps.
  static void Change(GODocument& document, GODocument& other) {
    GOObjectFactory& factory = *GOObjectFactory::GetInstance();
    const GADoc& doc = document.GetGADocRef();
    // The page from the other document goes in behind the only one, a blank page before both, and
    // then the original in the middle is deleted. Page 1 is now the imported one, whose link
    // annotation is changed below.
    document.InsertPages(1, other, 0, 1);
    document.InsertBlankPage(0, {0, 0, 99, 99});
    document.DeletePage(1);
    const auto page = document.GetPage(1);
    page->SetRotation(90);
    page->SetBox(GOPage::kTrimBox, {1, 1, 8, 8}, true);
    page->GetResourceManager()->GetResourceDict();
    page->GetAnnotation(0).SetRect({0, 0, 2, 2});
    document.SetPageLabel(1, GOPageLabel(GOPageLabel::kLowerRoman, GString("x"), 4));
    // "xiv" is the label set just before: the prefix x and 4 in small Roman numerals.
    document.SetOpenDestination(GString("xiv"), GODocument::kFitPage, 100);
    document.GetPageForDestination(GAString(doc, GBuffer("here")));
    document.GetOutlines(true)->AppendChild(*factory.CreateBookmark(doc, GString("item")));
    factory.GetPropertiesResource(
        document.GetOCPropertiesCreate(true)->CreateGroup(GString("a"), true).GetDictionary());
    factory.GetInteractiveFormManager<GODocumentObject>(doc);
    document.AddOutputIntent()->SetInfo(GString("press"));
    document.GetXMPMetadata(true);
    document.SetInfoEntry("Title"_name, GString("changed"));
  }

  TestFolder temporary_;

 private:
  GPathName oldTemporary_;
};

TEST_F(GODocumentLifeTest, TwoHundredDocumentsLeaveNothingBehind) {
  const std::string content(300000, ' ');  // enough for its copy to need a work file
  const GPathName path =
      Open(
          "1 0 obj << /Type /Catalog /Pages 2 0 R /Names << /Dests << /Names [(here) [3 0 R /Fit]] >> >> >> endobj "
          "2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [0 0 9 9] /Resources << >> >> endobj "
          "3 0 obj << /Type /Page /Parent 2 0 R /Contents 4 0 R /Annots [<< /Subtype /Link /Rect [0 0 1 1] >>] >> "
          "endobj 4 0 obj << /Length 300000 >> stream\n" +
          content + "\nendstream endobj")
          ->GetPathName();
  const GPathName changed = folder_ / "changed.pdf";
  const auto openFiles = CountOpenFiles();
  std::size_t afterTen = 0;
  for (int i = 1; i <= 200; ++i) {
    {
      // The other document is declared last and so destroyed first, while the changed one still
      // has a page that came from it.
      const auto document = GODocument::GODocumentFromPath(path), other = GODocument::GODocumentFromPath(path);
      Change(*document, *other);
      document->Save(GADocSaveParams(0, changed));
    }
    // Memory is measured once both documents are gone, and only after ten rounds, so that what is
    // set up once in the early rounds does not count as growth.
    if (i == 10) afterTen = GetAllocatedBytes();
  }
  EXPECT_FALSE(HasMemoryGrown(afterTen));
  EXPECT_EQ(CountOpenFiles(), openFiles);
  EXPECT_EQ(temporary_.List(), std::set<std::string>());
  EXPECT_EQ(folder_.List(), (std::set<std::string>{"changed.pdf", "document1.pdf"}));
  ExpectSound(changed);
}

TEST_F(GODocumentLifeTest, TheModelStopsAndStartsAgainWhileAFileIsOpen) {
  const GPathName path = Save(*OpenPage("/MediaBox [0 0 9 9]"));
  for (int i = 0; i < 3; ++i) {
    GADoc doc(path);
    GODocument::GODocumentFromGADoc(doc, false)->GetPage(0)->SetRotation(90);
    // Gives the factory a resource of the open document, so that Terminate has something to let
    // go.
    GOObjectFactory::GetInstance()->GetPropertiesResource(doc.GetRoot());
    GOModule::Terminate();
    EXPECT_EQ(GOObjectFactory::GetInstance(), nullptr);
    ASSERT_TRUE(GOModule::Initialize());
    // The rotation was never saved. It lives in the low-level document, which stayed open, and a
    // newly started model has to read it from there.
    EXPECT_EQ(GODocument::GODocumentFromGADoc(doc, false)->GetPage(0)->GetRotation(), 90);
    doc.Close();
  }
}

TEST_F(GODocumentLifeTest, APageThatWasHeldDuringASaveIsNotHandedOutAgain) {
  const auto document = OpenPage("/MediaBox [0 0 9 9]");
  // This reference keeps the page object alive during the save. The rotation is set on the page
  // asked for afterwards and has to reach the second file, which it would not if it went to an
  // outdated object.
  const auto held = document->GetPage(0);
  Save(*document, "first.pdf");
  document->GetPage(0)->SetRotation(90);
  EXPECT_EQ(GODocument(Save(*document)).GetPage(0)->GetRotation(), 90);
}

}  // namespace
