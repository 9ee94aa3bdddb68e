/*
 * Tests what happens to a document when its pages are inserted, deleted, moved or copied from
 * another document. Small PDFs are written as text, changed through GODocument, and then judged by
 * the objects in memory, by the saved file read again, and by other programs that extract text,
 * render pages or list fields. Beyond the page tree itself, the tests follow what hangs on a page:
 * inherited entries, links, labels, layers, form fields, fonts, article threads and bookmarks.
 * Several tests bracket edits with BeginRun and EndRun and look for leftover resources only after
 * the run has ended.
 */
#include <algorithm>
#include <ctime>
#include <functional>
#include <map>
#include <random>
#include <sstream>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/document/GODestinations.h"
#include "PDFObjectLayer/document/GOPageIndexMap.h"
#include "PDFObjectLayer/document/GOPageLabel.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/document/GOPermission.h"
#include "PDFObjectLayer/document/GORemovedPages.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "pdf-core/graph/GAClone.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

const GRect kA4{0, 0, 595, 842};

class GODocumentPagesTest : public ObjectModelTest {
 protected:
  // Pages that show "NAME1" and so on. Font, boxes and rotation stand in the nodes above them.
  std::unique_ptr<GODocument> MakeBook(const std::string& name, int count) {
    // The first half of the pages hangs under node 3, which rotates by 90 degrees, and the rest
    // under node 4, which has a crop box. A book of 12 is split 6 and 6, one of 5 is split 2 and
    // 3. Tests that work out the expected look of a page have to use the same split.
    const int half = count / 2;
    std::ostringstream text, first, second;
    for (int i = 0; i < count; ++i) {
      const std::string content = "BT /F1 24 Tf 30 100 Td (" + name + std::to_string(i + 1) + ") Tj ET";
      // Each page takes two object numbers, an even one for itself and the next for its content:
      // page 0 is 10 and 11, page 3 is 16 and 17. Numbers 1 to 5 belong to the catalog, the nodes
      // and the font.
      const int page = 10 + 2 * i;
      text << page << " 0 obj << /Type /Page /Parent " << (i < half ? 3 : 4) << " 0 R /Contents " << page + 1
           << " 0 R >> endobj\n"
           << page + 1 << " 0 obj << /Length " << content.size() << " >> stream\n"
           << content << "\nendstream endobj\n";
      (i < half ? first : second) << page << " 0 R ";
    }
    // The leaves carry no boxes, rotation or resources of their own. A page that is moved or
    // copied without its inherited entries would therefore change its look, and that is what the
    // tests want to notice.
    text << "1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj\n"
         << "2 0 obj << /Type /Pages /Count " << count << " /Kids [3 0 R 4 0 R] /MediaBox [0 0 300 200] /Resources "
         << "<< /Font << /F1 5 0 R >> >> >> endobj\n"
         << "3 0 obj << /Type /Pages /Parent 2 0 R /Count " << half << " /Rotate 90 /Kids [" << first.str()
         << "] >> endobj\n"
         << "4 0 obj << /Type /Pages /Parent 2 0 R /Count " << count - half << " /CropBox [20 20 250 150] /Kids ["
         << second.str() << "] >> endobj\n"
         << "5 0 obj << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >> endobj\n";
    return Open(text.str());
  }

  // What each page says, by another program.
  static std::vector<std::string> ReadTexts(const GPathName& path) {
    std::vector<std::string> texts;
    std::istringstream output(Run("pdftotext -raw " + path.GetNative() + " -"));
    // pdftotext ends every page with a form feed, so each piece read is one page and a blank page
    // gives an empty string. Line ends are dropped to leave just the shown name.
    for (std::string text; std::getline(output, text, '\f');) {
      std::erase(text, '\n');
      texts.push_back(text);
    }
    return texts;
  }

  // What each page looks like to another program.
  static std::vector<std::string> Render(const GPathName& path) {
    const TestFolder pictures;
    Run("pdftoppm -r 30 -gray -cropbox " + path.GetNative() + " " + (pictures / "page").GetNative());
    std::vector<std::string> pages;
    // The raw bytes of the pictures are returned, so comparing two pages means comparing files.
    // pdftoppm pads the page numbers in the names to equal width, and the order by name is thus
    // the order of the pages.
    for (const std::string& name : pictures.List()) pages.push_back(ReadTestFile(pictures / name));
    EXPECT_FALSE(pages.empty());
    return pages;
  }

  // Counts and parents of the tree as it stands in the file.
  static int CheckNode(const GADict& node, const GAObject& parent) {
    // Walks down from a node and returns the number of leaves below it, which has to equal the
    // Count that the node states. The root is called with null as its parent and may lack the key;
    // below it the key must name the very node that was just left. No node may have more than 10
    // kids.
    EXPECT_TRUE(node.Get("Parent"_name) == parent || (parent.IsNull() && !node.Contains("Parent"_name)));
    if (node.GetName("Type"_name).Equals("Page"_name)) return 1;
    const GAArray kids = node.GetArray("Kids"_name);
    EXPECT_LE(kids.GetCount(), 10);
    int count = 0;
    for (int i = 0; i < kids.GetCount(); ++i) count += CheckNode(kids.GetDictAt(i), node);
    EXPECT_EQ(node.GetNumber("Count"_name).GetInteger(), count);
    return count;
  }
  void ExpectPages(GODocument& document, const std::vector<std::string>& texts) {
    // Saves first and then judges only the file: the text of each page by pdftotext, and the count
    // and the tree through a freshly opened document. The length of the list is the expected
    // number of pages, and an empty string stands for a page without text.
    const GPathName path = Save(document);
    ExpectSound(path);
    EXPECT_EQ(ReadTexts(path), texts);
    GODocument saved(path);
    EXPECT_EQ(saved.GetPageCount(), static_cast<int>(texts.size()));
    EXPECT_EQ(CheckNode(saved.GetGADocRef().GetRoot().GetDict("Pages"_name), GANull()), static_cast<int>(texts.size()));
  }
};

TEST_F(GODocumentPagesTest, ManyEditsKeepTheOrderAndTheLook) {
  for (const unsigned seed : {1u, 2u}) {
    SCOPED_TRACE(seed);
    // The generator gives the same sequence for the same seed on each platform, so a failure can
    // be repeated from the seed in the trace.
    std::mt19937 random(seed);
    const auto pick = [&](std::size_t count) { return static_cast<int>(random() % count); };
    const auto document = MakeBook("own", 12), other = MakeBook("other", 5);
    // Pictures of the untouched pages by the text that they show. 12 of one book and 5 of the
    // other make the 17 that are asserted below, and no two texts are equal.
    std::map<std::string, std::string> looks;
    for (const auto& [name, book] : {std::pair{"own", document.get()}, {"other", other.get()}}) {
      const std::vector<std::string> pictures = Render(book->GetPathName());
      for (std::size_t i = 0; i < pictures.size(); ++i) looks[name + std::to_string(i + 1)] = pictures[i];
    }
    ASSERT_EQ(looks.size(), 17u);
    // What the test expects of one page. The vector of these is changed in step with the document,
    // and at the end the two have to agree.
    struct Page {
      std::string text;
      GRect crop;
      int rotation;
    };
    // States the inherited values directly. Below the split a page has the rotation 90 and no crop
    // box, so its crop box is the media box; from the split on it has the crop box of node 4 and
    // no rotation.
    const auto describe = [](const std::string& name, int index, int half) {
      return index < half ? Page{name + std::to_string(index + 1), {0, 0, 300, 200}, 90}
                          : Page{name + std::to_string(index + 1), {20, 20, 250, 150}, 0};
    };
    std::vector<Page> pages;
    for (int i = 0; i < 12; ++i) pages.push_back(describe("own", i, 6));
    for (int step = 0; step < 40; ++step) {
      const int at = pick(pages.size()), to = pick(pages.size());
      switch (pick(4)) {
        case 0:
          document->DeletePage(at);
          pages.erase(pages.begin() + at);
          break;
        case 1: {
          const auto page = document->GetPage(at);
          document->DeletePage(at);
          // The position was picked before the deletion. At its largest it now equals the page
          // count, which means behind the last page and is still a legal place for both the
          // document and the vector.
          document->InsertPage(to, page);
          // A moved page has to remain the same object, not become a copy, so that those who hold
          // it keep a live page.
          EXPECT_EQ(document->GetPage(to), page);
          const Page moved = pages[at];
          pages.erase(pages.begin() + at);
          pages.insert(pages.begin() + to, moved);
          break;
        }
        case 2: {
          // The first page is 0 to 3, so two pages always exist in the book of five. Its split
          // lies at 2, and a first page of 1 therefore takes one page from each node.
          const int first = pick(4);
          document->InsertPages(to, *other, first, 2);
          pages.insert(pages.begin() + to, {describe("other", first, 2), describe("other", first + 1, 2)});
          break;
        }
        default:
          document->InsertBlankPage(to, kA4);
          pages.insert(pages.begin() + to, Page{"", kA4, 0});
      }
      ASSERT_EQ(document->GetPageCount(), static_cast<int>(pages.size()));
    }
    std::vector<std::string> texts;
    for (std::size_t i = 0; i < pages.size(); ++i) {
      const auto page = document->GetPage(static_cast<int>(i));
      // The pages now hang under nodes other than those they came from. Box and rotation must
      // still be what they inherited at the start, and the lookup of the index must agree with the
      // order.
      EXPECT_EQ(page->GetBox(GOPage::kCropBox), pages[i].crop);
      EXPECT_EQ(page->GetRotation(), pages[i].rotation);
      EXPECT_EQ(document->GetPageIndexOfPage(page->GetGAObject()), static_cast<int>(i));
      texts.push_back(pages[i].text);
    }
    ExpectPages(*document, texts);
    const std::vector<std::string> pictures = Render(document->GetPathName());
    ASSERT_EQ(pictures.size(), texts.size());
    // Blank pages have no text and no picture to compare with. For each other page the rendering
    // must be byte for byte that of its source.
    for (std::size_t i = 0; i < texts.size(); ++i) EXPECT_TRUE(texts[i].empty() || pictures[i] == looks[texts[i]]) << i;
  }
}

TEST_F(GODocumentPagesTest, DamagedTreesAreReadAsTheyAreAndPutInOrderByTheFirstChange) {
  const std::string page = "<< /Type /Page /MediaBox [0 0 9 9] /Parent 2 0 R >> endobj ";
  const struct {
    // The first number is the count as reported before any change, the second the pages that can
    // really be reached. A stated count is reported even where it is wrong, like 7 for two pages,
    // but a negative, huge or absent one is replaced by counting. A root that is neither node nor
    // page gives -1.
    const char* name;
    std::string objects;  // beside pages 3 and 4
    int count, pages;
  } cases[] = {
      {"wrong count", "2 0 obj << /Type /Pages /Count 7 /Kids [3 0 R 4 0 R] >> endobj", 7, 2},
      {"count 0", "2 0 obj << /Type /Pages /Count 0 /Kids [3 0 R 4 0 R] >> endobj", 0, 2},
      {"negative count", "2 0 obj << /Type /Pages /Count -2 /Kids [3 0 R 4 0 R] >> endobj", 2, 2},
      {"huge count", "2 0 obj << /Type /Pages /Count 9999999999 /Kids [3 0 R 4 0 R] >> endobj", 2, 2},
      {"no count", "2 0 obj << /Kids [3 0 R 4 0 R] >> endobj", 2, 2},
      {"kids that are none", "2 0 obj << /Type /Pages /Count 5 /Kids [null 3 0 R 99 0 R 17 4 0 R] >> endobj", 5, 2},
      {"ring",
       "2 0 obj << /Type /Pages /Count 3 /Kids [3 0 R 5 0 R 4 0 R] >> endobj "
       "5 0 obj << /Type /Pages /Count 3 /Kids [2 0 R 5 0 R] >> endobj",
       3, 2},
      {"a ring of lists",
       "2 0 obj << /Type /Pages /Count 2 /Kids 5 0 R >> endobj 5 0 obj [3 0 R << /Kids 5 0 R >> 4 0 R] endobj", 2, 2},
      {"a page twice", "2 0 obj << /Type /Pages /Count 2 /Kids [3 0 R 3 0 R] >> endobj", 2, 2},
      {"a page in the array",
       "2 0 obj << /Type /Pages /Count 2 /Kids [<< /Type /Page /MediaBox [0 0 9 9] >> 4 0 R] >> endobj", 2, 2},
      {"a page as root", "2 0 obj << /Type /Page /MediaBox [0 0 9 9] >> endobj", 1, 1},
      {"neither node nor page", "2 0 obj << /X 5 >> endobj", -1, 0},
      {"an empty node",
       "2 0 obj << /Type /Pages /Count 4 /Kids [5 0 R 3 0 R] >> endobj 5 0 obj << /Type /Pages /Kids [] >> endobj", 4,
       1},
      {"no tree", "2 0 obj 5 endobj", -1, 0},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    const auto document =
        Open("1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj 3 0 obj " + page + "4 0 obj " + page + test.objects);
    EXPECT_EQ(document->GetPageCount(), test.count);
    // Asks for one page after the other until an exception comes, since the reported count cannot
    // be used as the limit here. A thrown code of 0 means that nothing was thrown.
    int pages = 0;
    while (GetThrownCode([&] { document->GetPage(pages); }) == 0) ++pages;
    EXPECT_EQ(pages, test.pages);
    // The first change has to rebuild the tree from the pages that can be reached. After it the
    // count is right, even for a document that had no tree at all, and the saved file passes the
    // strict walk over its nodes.
    document->InsertBlankPage(0, kA4);
    EXPECT_EQ(document->GetPageCount(), test.pages + 1);
    ExpectPages(*document, std::vector<std::string>(test.pages + 1));
  }
}

TEST_F(GODocumentPagesTest, EntriesThatSayNothingHideNoInheritedOnes) {
  // Three ways for an entry to be there without a usable value: null, a reference to an object
  // that does not exist, and a value of the wrong type. In each case the value of the parent has
  // to show through.
  for (const char* entries : {"/MediaBox null /Rotate null /Resources null",
                              "/MediaBox 99 0 R /Rotate 99 0 R /Resources 99 0 R", "/MediaBox 7 /Rotate (none)"}) {
    SCOPED_TRACE(entries);
    const auto document = OpenPage(entries, "/MediaBox [0 0 30 20] /Rotate 90 /Resources << /Font << >> >>");
    GODocument other;
    // Copying a page writes inherited values down to it, and the insertion below changes the tree
    // it hangs in. Both have to recognize that the entry on the page is useless, otherwise they
    // would keep it and lose the good one.
    other.InsertPages(0, *document, 0, 1);
    document->InsertBlankPage(1, kA4);
    for (const auto& page : {document->GetPage(0), other.GetPage(0)}) {
      EXPECT_EQ(page->GetBox(GOPage::kMediaBox), (GRect{0, 0, 30, 20}));
      EXPECT_EQ(page->GetRotation(), 90);
      EXPECT_TRUE(page->GetResourceManager()->GetResourceDict().Contains("Font"_name));
    }
  }
}

TEST_F(GODocumentPagesTest, ADamagedLabelKeepsNoPageOut) {
  const auto document = OpenPage("/MediaBox [0 0 9 9]");
  const GADoc& doc = document->GetGADocRef();
  // In a number tree keys and values alternate, so index 1 is the value of the first label range.
  // A number now stands where a dictionary belongs, and the caches are reset so that this is read
  // again.
  document->GetPageLabelsRoot().GetArray("Nums"_name).SetAt(1, GANumber(doc, 7));
  document->ResetCaches(true);
  EXPECT_EQ(GetThrownCode([&] { document->InsertBlankPage(0, kA4); }), 0);
  EXPECT_EQ(document->GetPageCount(), 2);
  EXPECT_EQ(GetThrownCode([&] { document->InsertPages(1, *document, 0, 1); }), 0);
  EXPECT_EQ(document->GetPageCount(), 3);
}

TEST_F(GODocumentPagesTest, CopiedPagesBringNoOthersAlong) {
  // Pages 3 and 4 will be copied and page 5 will not. The links of page 3 cover the possible
  // targets: object 6 leads to a page that comes along, 7 and 8 to the one that stays behind, and
  // 9 has an action with an ordinary destination and one into the structure tree.
  const auto source = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj 2 0 obj << /Type /Pages /Count 3 /Kids [3 0 R 4 0 R 5 0 R] "
      "/MediaBox [0 0 9 9] >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R /Annots [6 0 R 7 0 R 8 0 R 9 0 R] /DPart << /Start 3 0 R >> >> endobj "
      "4 0 obj << /Type /Page /Parent 2 0 R >> endobj 5 0 obj << /Type /Page /Parent 2 0 R >> endobj "
      "6 0 obj << /Type /Annot /Subtype /Link /Rect [0 0 1 1] /P 3 0 R /Dest [4 0 R /Fit] >> endobj "
      "7 0 obj << /Type /Annot /Subtype /Link /Rect [0 0 1 1] /P 3 0 R /Dest [5 0 R /Fit] >> endobj "
      "8 0 obj << /Type /Annot /Subtype /Link /Rect [0 0 1 1] /P 3 0 R /Dest [5 0 R /Fit] >> endobj "
      "9 0 obj << /Type /Annot /Subtype /Link /A << /S /GoTo /D [4 0 R /Fit] /SD [<< /S /P >> /Fit] >> >> endobj");
  GODocument document;
  // Both pages come in a single call. That is why the link on the first can be led to the new copy
  // of the second.
  document.InsertPages(0, *source, 0, 2);
  EXPECT_EQ(document.GetPageCount(), 2);
  const auto page = document.GetPage(0);
  const GAArray annots = page->GetGAObject().GetArray("Annots"_name);
  EXPECT_EQ(annots.GetDictAt(0).Get("P"_name), page->GetGAObject());
  EXPECT_EQ(annots.GetDictAt(0).GetArray("Dest"_name).GetAt(0), document.GetPage(1)->GetGAObject());
  // The link stays, but its page becomes null. A reference to page 5 would pull that page and,
  // through its parent, the rest of the source into the new file.
  EXPECT_TRUE(annots.GetDictAt(1).GetArray("Dest"_name).GetAt(0).IsNull());
  EXPECT_TRUE(annots.GetDictAt(2).GetArray("Dest"_name).GetAt(0).IsNull());
  // Through its part and its tags it would bring those of the whole document.
  EXPECT_FALSE(page->GetGAObject().Contains("DPart"_name));
  EXPECT_TRUE(annots.GetDictAt(3).GetDict("A"_name).Contains("D"_name));
  EXPECT_FALSE(annots.GetDictAt(3).GetDict("A"_name).Contains("SD"_name));
  // The source keeps its inherited entries.
  EXPECT_FALSE(source->GetPage(0)->GetGAObject().Contains("MediaBox"_name));
  // Writing down inherited entries must happen on the copy alone, so reading pages for another
  // document leaves the source without a change to save.
  EXPECT_FALSE(source->GetGADocRef().IsModified());
}

TEST_F(GODocumentPagesTest, CopiesThatShareWhatTheyShowLeadToTheirOwnNeighbours) {
  const auto source = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R /OCProperties << /OCGs [7 0 R] /D << >> >> >> endobj "
      "2 0 obj << /Type /Pages /Count 2 /Kids [3 0 R 4 0 R] /MediaBox [0 0 9 9] "
      "/Resources << /Properties << /L 7 0 R >> >> >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R /Annots [<< /Subtype /Link /Dest [4 0 R /Fit] /OC 7 0 R >>] "
      "/AA << /O << /S /GoTo /D [4 0 R /Fit] >> >> /Contents 6 0 R >> endobj "
      "4 0 obj << /Type /Page /Parent 2 0 R >> endobj 6 0 obj << /Length 4 >> stream\nq Q \nendstream endobj "
      "7 0 obj << /Type /OCG /Name (layer) >> endobj");
  GODocument document;
  GADeepCloneStrategy shown;
  // The calls append, in this order, the second page alone (index 0), the first alone (1), and
  // both together twice (2 and 3, then 4 and 5). The copies of the first page are therefore at 1,
  // 2 and 4, which are the indices checked below.
  const std::pair<std::int32_t, std::int32_t> runs[] = {{1, 1}, {0, 1}, {0, 2}, {0, 2}};  // first page and count
  for (const auto& [first, count] : runs) document.InsertPages(INT32_MAX, *source, first, count, &shown);
  ASSERT_EQ(document.GetPageCount(), 6);
  const auto get = [&](std::int32_t index) { return document.GetPage(index)->GetGAObject(); };
  const GAObject layer = get(0).GetDict("Resources"_name).GetDict("Properties"_name).Get("L"_name);
  for (const std::int32_t index : {1, 2, 4}) {
    const GADict page = get(index), link = page.GetArray("Annots"_name).GetDictAt(0);
    // A link may lead only to a page of the same call. The copy at 1 gets null although a copy of
    // its neighbour already stands at 0, while 2 leads to 3 and 4 to 5. Contents and layer are
    // shared through the common strategy, but the annotations and actions must not be, or all
    // copies would lead to one place.
    const GAObject next = index == 1 ? GAObject(GANull()) : get(index + 1);  // came alone
    EXPECT_TRUE(page.Get("Contents"_name).Is(kGAStream));
    EXPECT_EQ(page.Get("Contents"_name), get(1).Get("Contents"_name));
    EXPECT_EQ(link.GetArray("Dest"_name).GetAt(0), next) << index;
    EXPECT_EQ(page.GetDict("AA"_name).GetDict("O"_name).GetArray("D"_name).GetAt(0), next) << index;
    EXPECT_EQ(link.Get("OC"_name), layer);
  }
  // Four calls with the same strategy bring the layer only once.
  EXPECT_EQ(document.GetOCProperties()->GetGroups().GetCount(), 1);
}

// Names belong to their document: in another they lead nowhere, or to a page that has the same one.
TEST_F(GODocumentPagesTest, NamedLinksOfCopiedPagesLeadWhereTheyDid) {
  const auto open = [&](const std::string& names, const std::string& links) {
    return Open(
        "1 0 obj << /Type /Catalog /Pages 2 0 R /Dests << /old [4 0 R /FitH 7] >> /Names << /Dests << /Names [" +
        names +
        "] >> >> >> endobj 2 0 obj << /Type /Pages /Count 3 /Kids [3 0 R 4 0 R 5 0 R] "
        "/MediaBox [0 0 9 9] >> endobj 3 0 obj << /Type /Page /Parent 2 0 R /Annots [" +
        links +
        "] >> endobj 4 0 obj << /Type /Page /Parent 2 0 R >> endobj 5 0 obj << /Type /Page /Parent 2 0 R >> endobj");
  };
  // Name a leads to the second page, b to the first, c to the third, and d is not defined here.
  // The old style name is kept in the catalog's own dictionary. The last link goes to another
  // file, where the name belongs to that file.
  const auto source =
      open("(a) [4 0 R /Fit] (b) << /D [3 0 R /FitV 5] >> (c) [5 0 R /Fit]",
           "<< /Subtype /Link /Dest (a) >> << /Subtype /Link /A << /S /GoTo /D (b) >> >> "
           "<< /Subtype /Link /Dest /old >> << /Subtype /Link /Dest (c) >> << /Subtype /Link /Dest (d) >> "
           "<< /Subtype /Link /A << /S /GoToR /F (x.pdf) /D (a) >> >>");
  // The target has a, c and d too, but all of them mean its own last page. A name that was copied
  // as it stands would silently lead there.
  const auto target = open("(a) [5 0 R /Fit] (c) [5 0 R /Fit] (d) [5 0 R /Fit]", "");
  target->InsertPages(1, *source, 0, 2);
  const GAArray links = target->GetPage(1)->GetGAObject().GetArray("Annots"_name);
  // Describes the explicit destination of a link as page index and kind, with -1 where no page is
  // left. It reads both forms, the destination in the link itself and the one in its action.
  const auto lead = [&](int link) {
    const GADict dict = links.GetDictAt(link);
    const GAArray place =
        dict.Contains("A"_name) ? dict.GetDict("A"_name).GetArray("D"_name) : dict.GetArray("Dest"_name);
    const GAObject page = place.GetAt(0);
    return std::to_string(page.Is(kGADict) ? target->GetPageIndexOfPage(GADict::FromObject(page)) : -1) + " " +
           std::string(GAName::FromObject(place.GetAt(1)).GetName().View());
  };
  // The two copies stand at 1 and 2, so names a and old lead to 2 and b to 1. Name c meant a page
  // that was not copied and d meant nothing, so both have no page, although the target knows these
  // names.
  EXPECT_EQ(lead(0), "2 Fit");
  EXPECT_EQ(lead(1), "1 FitV");
  EXPECT_EQ(lead(2), "2 FitH");
  EXPECT_EQ(lead(3), "-1 Fit");
  EXPECT_EQ(lead(4), "-1 Fit");
  EXPECT_TRUE(links.GetDictAt(5).GetDict("A"_name).Get("D"_name).Is(kGAString));
  EXPECT_FALSE(source->GetGADocRef().IsModified());
}

// A layer for the screen alone must not be printed from where it was copied to, nor two variants be shown together.
TEST_F(GODocumentPagesTest, CopiedLayersKeepTheirOccasionsAndChoices) {
  // The page uses layers 4 and 5 but not 6. Of the print occasion only layer 4 should remain, and
  // the export occasion, which concerns 6 alone, has to go. Of the exclusive groups the first
  // would keep a single member and is dropped, while the second becomes 5 and 4.
  const auto source = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R /OCProperties << /OCGs [4 0 R 5 0 R 6 0 R] /D << /AS "
      "[<< /Event /Print /Category [/Print] /OCGs [6 0 R 4 0 R] >> << /Event /Export /OCGs [6 0 R] >>] "
      "/RBGroups [[6 0 R 5 0 R] [5 0 R 6 0 R 4 0 R]] >> >> >> endobj "
      "2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [0 0 9 9] >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R /Resources << /Properties << /A 4 0 R /B 5 0 R >> >> >> endobj "
      "4 0 obj << /Type /OCG /Name (screen) /Usage << /Print << /PrintState /OFF >> >> >> endobj "
      "5 0 obj << /Type /OCG /Name (always) >> endobj 6 0 obj << /Type /OCG /Name (elsewhere) >> endobj");
  GODocument document;
  // The second round brings new layers for the same page. They join the print occasion that is
  // already there, so its count stays 1 while its list grows, but they need an exclusive group of
  // their own.
  for (int copies = 1; copies <= 2; ++copies) {
    document.InsertPages(0, *source, 0, 1);
    const GAArray occasions = document.GetOCProperties()->GetDefaultConfig().GetDictionary().GetArray("AS"_name);
    ASSERT_EQ(occasions.GetCount(), 1);
    EXPECT_TRUE(GAName::FromObject(occasions.GetDictAt(0).Get("Event"_name)).Equals("Print"_name));
    EXPECT_EQ(occasions.GetDictAt(0).GetArray("Category"_name).GetCount(), 1);
    const GAArray groups = occasions.GetDictAt(0).GetArray("OCGs"_name);
    ASSERT_EQ(groups.GetCount(), copies);
    const GADict properties = document.GetPage(0)->GetGAObject().GetDict("Resources"_name).GetDict("Properties"_name);
    // The new page is inserted at the front and its layers are appended to the lists, so the last
    // entry belongs to page 0.
    EXPECT_EQ(groups.GetAt(copies - 1), properties.Get("A"_name));
    EXPECT_TRUE(properties.GetDict("A"_name).GetDict("Usage"_name).Contains("Print"_name));
    const GAArray choices = document.GetOCProperties()->GetDefaultConfig().GetDictionary().GetArray("RBGroups"_name);
    ASSERT_EQ(choices.GetCount(), copies);
    const GAArray choice = GAArray::FromObject(choices.GetAt(copies - 1));
    ASSERT_EQ(choice.GetCount(), 2);
    EXPECT_EQ(choice.GetAt(1), properties.Get("A"_name));
  }
}

// What was removed from a page must not stay in the file by way of the tree.
TEST_F(GODocumentPagesTest, ResourcesOfANodeGoWithTheLastPageThatUsesThem) {
  const auto document = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj 2 0 obj << /Type /Pages /Count 3 /Kids [3 0 R 4 0 R] "
      "/MediaBox [0 0 9 9] /Resources << /ExtGState << /G << /LW 7 >> >> >> >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R /Contents 6 0 R >> endobj "
      "4 0 obj << /Type /Pages /Parent 2 0 R /Count 2 /Kids [5 0 R 7 0 R] >> endobj "
      "5 0 obj << /Type /Page /Parent 4 0 R /Contents 6 0 R >> endobj "
      "6 0 obj << /Length 20 >> stream\n/G gs 0 0 5 5 re f  \nendstream endobj "
      "7 0 obj << /Type /Page /Parent 4 0 R /Resources << >> >> endobj");
  // This handle is taken before the changes and follows the node itself, so the loop sees at once
  // whether the entry was removed.
  const GADict node = GADict::FromObject(document->GetGADocRef().GetObject(2));
  const struct {
    int page;
    bool isKept;
  } steps[] = {{0, true}, {1, false}};
  for (const auto& [index, isKept] : steps) {
    document->BeginRun();
    const auto page = document->GetPage(index);
    // The rectangle is the only object on the page, and with it goes the only use of G. Both pages
    // refer to the same stream 6, so rewriting the content of one must leave the other page its
    // rectangle.
    page->GetContent()->DeleteObjectAtIndex(0);
    page->UpdateContent(false);
    document->EndRun();
    EXPECT_EQ(node.Contains("Resources"_name), isKept) << index;
  }
}

// Office programs name the resources of the node in each page as well.
TEST_F(GODocumentPagesTest, ResourcesOfANodeGoWhenItsPagesNameThemToo) {
  const auto document = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj "
      "2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [0 0 9 9] /Resources 5 0 R >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources 5 0 R >> endobj "
      "4 0 obj << /Length 20 >> stream\n/G gs 0 0 5 5 re f  \nendstream endobj "
      "5 0 obj << /ExtGState << /G << /LW 7 >> >> >> endobj");
  document->BeginRun();
  const auto page = document->GetPage(0);
  page->GetContent()->DeleteObjectAtIndex(0);
  page->UpdateContent(false);
  document->EndRun();
  // Node and page refer to the same dictionary 5. Taking the unused entry away from the page alone
  // would leave it in the file through the node.
  EXPECT_FALSE(GADict::FromObject(document->GetGADocRef().GetObject(2)).Contains("Resources"_name));
}

// Office programs give all pages, and their transparent groups, one dictionary with all pictures of the document.
TEST_F(GODocumentPagesTest, PicturesGoWithTheirPageWhereAllPagesShareTheirResources) {
  const auto open = [&] {
    // Each name reaches picture 8 by another way: A directly from the first page, B through the
    // form Group, C through the soft mask that the form sets, and D through a stamp on the second
    // page whose own resources lack that name. A search for unused names has to follow all of
    // these.
    return Open(
        "1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj "
        "2 0 obj << /Type /Pages /Count 2 /Kids [3 0 R 4 0 R] /MediaBox [0 0 9 9] /Resources 7 0 R >> endobj "
        "3 0 obj << /Type /Page /Parent 2 0 R /Contents 5 0 R /Resources 7 0 R >> endobj "
        "4 0 obj << /Type /Page /Parent 2 0 R /Contents 6 0 R /Resources 7 0 R /Annots [12 0 R] >> endobj "
        "5 0 obj << /Length 14 >> stream\n/A Do /Group Do\nendstream endobj "
        "6 0 obj << /Length 9 >> stream\n/Group Do\nendstream endobj "
        "7 0 obj << /XObject << /A 8 0 R /B 8 0 R /C 8 0 R /D 8 0 R /Group 9 0 R >> /ExtGState << /G 10 0 R >> >> "
        "endobj "
        "8 0 obj << /Subtype /Image /Length 0 >> stream\n\nendstream endobj "
        "9 0 obj << /Subtype /Form /Resources 7 0 R /Length 11 >> stream\n/G gs /B Do\nendstream endobj "
        "10 0 obj << /SMask << /S /Alpha /G 11 0 R >> >> endobj "
        "11 0 obj << /Subtype /Form /Length 5 >> stream\n/C Do\nendstream endobj "
        "12 0 obj << /Subtype /Stamp /AP << /N << /On 13 0 R >> >> >> endobj "
        "13 0 obj << /Subtype /Form /Resources << /XObject << /E 8 0 R >> >> /Length 11 >> stream\n/E Do /D "
        "Do\nendstream "
        "endobj");
  };
  // Joins the names that are left in a fixed order, so the result does not depend on the order in
  // the dictionary.
  const auto getNames = [](const GADict& resources) {
    std::string names;
    GInternedName name;
    for (const char* each : {"A", "B", "C", "D", "Group"}) {
      name.Assign(each);
      if (resources.GetDict("XObject"_name).Contains(name)) names += each;
    }
    return names;
  };
  const auto changed = open(), removed = open();
  changed->BeginRun();
  const auto page = changed->GetPage(0);
  // Object 0 is the picture A, and Group remains on the page. Only A has lost its last user; B, C,
  // D and Group are still needed by the second page.
  page->GetContent()->DeleteObjectAtIndex(0);
  page->UpdateContent(false);
  changed->EndRun();
  EXPECT_EQ(getNames(GADict::FromObject(changed->GetGADocRef().GetObject(7))), "BCDGroup");
  removed->BeginRun();
  removed->DeletePage(0);
  removed->EndRun();
  EXPECT_EQ(getNames(GADict::FromObject(removed->GetGADocRef().GetObject(7))), "BCDGroup");
  GODocument target;
  target.BeginRun();
  // The source lives only until the end of this statement. What is read from the target afterwards
  // must no longer depend on it.
  target.InsertPages(0, *open(), 1, 1);
  target.EndRun();
  EXPECT_EQ(getNames(target.GetPage(0)->GetGAObject().GetDict("Resources"_name)), "BCDGroup");
}

// The numbers lead to places in the tree of tags, where the original stands.
TEST_F(GODocumentPagesTest, CopiedPagesHaveNoTags) {
  // The three kinds of places that hold such a number: the page, an annotation, and a form in the
  // resources. Each must lose it in the copy.
  const auto source = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R /StructTreeRoot << >> >> endobj "
      "2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [0 0 9 9] /StructParents 0 /Annots [4 0 R] /Resources "
      "<< /XObject << /F 5 0 R >> >> >> endobj 4 0 obj << /Subtype /Link /Rect [0 0 1 1] /StructParent 1 >> endobj "
      "5 0 obj << /Subtype /Form /BBox [0 0 1 1] /StructParents 2 /Length 0 >> stream\n\nendstream endobj");
  GODocument other;
  other.InsertPages(0, *source, 0, 1);
  // grep prints the count 0 but ends with status 1, as it does when nothing matches. Run reports
  // that as 256, the wait status of the shell, so this odd text is the success.
  EXPECT_EQ(Run("qpdf --qdf " + Save(other).GetNative() + " - | grep -ac StructParent"), "exit 256: 0\n");
  source->InsertPages(1, *source, 0, 1);
  const GADict copy = source->GetPage(1)->GetGAObject();
  EXPECT_FALSE(copy.Contains("StructParents"_name));
  EXPECT_FALSE(copy.GetArray("Annots"_name).GetDictAt(0).Contains("StructParent"_name));
  // Within one document the copy loses its numbers as well, while the page it was made from keeps
  // its own.
  EXPECT_TRUE(source->GetPage(0)->GetGAObject().Contains("StructParents"_name));
}

TEST_F(GODocumentPagesTest, CopiedPagesBringTheirFieldsAndNoOthers) {
  // "a.one" is on the first page, "a.two" on the second; neither has an appearance. "s" is signed.
  const auto makeForm = [&](const std::string& font, const std::string& settings) {
    return Open(
        "1 0 obj << /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [5 0 R 8 0 R] /NeedAppearances true " + settings +
        " /DA (/" + font + " 20 Tf 0 g) /DR << /Font << /" + font + " << /Type /Font /Subtype /Type1 /BaseFont /" +
        font +
        " >> >> >> >> >> endobj 2 0 obj << /Type /Pages /Count 2 /Kids [3 0 R 4 0 R] /MediaBox [0 0 300 99] >> endobj "
        "3 0 obj << /Type /Page /Parent 2 0 R /Annots [6 0 R 8 0 R] >> endobj "
        "4 0 obj << /Type /Page /Parent 2 0 R /Annots [7 0 R] >> endobj "
        "5 0 obj << /T (a) /FT /Tx /Kids [7 0 R 6 0 R] >> endobj "
        "6 0 obj << /Type /Annot /Subtype /Widget /Rect [9 9 290 50] /P 3 0 R /Parent 5 0 R /T (one) /V (first) "
        "/A << /S /ResetForm /Fields [7 0 R] >> >> endobj "
        "7 0 obj << /Type /Annot /Subtype /Widget /Rect [9 9 290 50] /P 4 0 R /Parent 5 0 R /T (two) /V (second) >> "
        "endobj 8 0 obj << /Type /Annot /Subtype /Widget /Rect [0 0 0 0] /P 3 0 R /FT /Sig /T (s) "
        "/V << /ByteRange [0 1 2 3] /Reference [<< /Data 1 0 R >>] >> >> endobj");
  };
  // Takes the full names from qpdf's description of the form and puts them on one line, each
  // followed by a space, in the order in which qpdf lists them.
  const auto listFields = [](const GPathName& path) {
    return Run("qpdf --json --json-key=acroform " + path.GetNative() +
               " | sed -n 's/.*\"fullname\": \"\\(.*\\)\".*/\\1/p' | tr '\\n' ' '");
  };
  // The forms differ in font and in alignment, and both settings stand in the form dictionary, not
  // in the fields. Copied fields have to bring them along, or they would take on those of the
  // target. The assertion makes sure that such a mixture would be visible.
  const auto source = makeForm("Courier", ""), other = makeForm("Helvetica", "/Q 2");
  const std::vector<std::string> looks = Render(source->GetPathName()), otherLooks = Render(other->GetPathName());
  ASSERT_TRUE(looks[0] != looks[1] && looks[0] != otherLooks[0]);

  GODocument empty;
  empty.InsertPages(0, *source, 0, 1);
  GPathName path = Save(empty, "empty.pdf");
  EXPECT_TRUE(Render(path) == std::vector{looks[0]});
  EXPECT_EQ(listFields(path), "a.one s ");
  // Three things must not come along: the field of the other page, the value of the signature,
  // which cannot hold for another file, and the source's catalog, to which the signature refers.
  // The one catalog that is found is the new document's own.
  EXPECT_EQ(Run("qpdf --qdf " + path.GetNative() + " - | grep -a -e '(second)' -e ByteRange -e /Catalog"),
            "  /Type /Catalog\n");

  other->InsertPages(2, *source, 0, 1);
  path = Save(*other, "other.pdf");
  EXPECT_TRUE(Render(path) == (std::vector{otherLooks[0], otherLooks[1], looks[0]}));
  // The target already has fields a and s. The copies are renamed at the top of their names, so
  // a.one becomes a+1.one, and no two fields of different origin share a name and with it a value.
  EXPECT_EQ(listFields(path), "a.one s a.two a+1.one s+1 ");

  source->InsertPages(2, *source, 1, 1);
  source->InsertPages(3, *source, 1, 1);
  path = Save(*source, "same.pdf");
  // Copying the second page twice within its own document gives a+1 and a+2. The copied group has
  // only the child of that page, not its sibling from the first.
  EXPECT_TRUE(Render(path) == (std::vector{looks[0], looks[1], looks[1], looks[1]}));
  EXPECT_EQ(listFields(path), "a.one s a.two a+1.two a+2.two ");
  ExpectSound(path);
}

// Each form counts its fonts from F1 on, and LibreOffice has them in common with its pages. What has no appearance is
// drawn with the font that it names.
TEST_F(GODocumentPagesTest, CopiedFieldsKeepTheirFonts) {
  const auto makeForm = [&](const std::string& font) {
    // Pages and form share one font dictionary under the name F1. Field b writes the name as F#31,
    // which is the same name in PDF syntax because 31 is the hexadecimal code of the digit 1, so
    // any renaming has to compare decoded names.
    return Open(
        "1 0 obj << /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [4 0 R 5 0 R] /NeedAppearances true "
        "/DA (/F1 20 Tf 0 g) /DR 7 0 R >> >> endobj "
        "2 0 obj << /Type /Pages /Count 2 /Kids [3 0 R 6 0 R] /MediaBox [0 0 300 99] /Resources 7 0 R >> endobj "
        "3 0 obj << /Type /Page /Parent 2 0 R /Annots [4 0 R 5 0 R] >> endobj 4 0 obj << /Type /Annot /Subtype /Widget "
        "/T (a) /FT /Tx /V (t\\344xt) /Rect [9 9 290 40] /P 3 0 R >> endobj 5 0 obj << /Type /Annot /Subtype /Widget "
        "/T (b) /FT /Tx /V (text) /Rect [9 50 290 90] /P 3 0 R /DA (0 g /F#31 20 Tf) >> endobj "
        "6 0 obj << /Type /Page /Parent 2 0 R /Contents 9 0 R >> endobj 7 0 obj << /Font 8 0 R >> endobj "
        "8 0 obj << /F1 10 0 R >> endobj 10 0 obj << /Type /Font /Subtype /Type1 /BaseFont /" +
        font + " >> endobj 9 0 obj << /Length 33 >> stream\nBT /F1 20 Tf 9 20 Td (page) Tj ET \nendstream endobj");
  };
  const auto document = makeForm("Helvetica"), other = makeForm("Courier");
  const auto third = makeForm("Helvetica /Encoding /WinAnsiEncoding");  // without it, there are no umlauts
  // The expected pictures in page order: the two pages of the document, then the first page of the
  // second, the third and again the second form. The page content of the document also uses F1, so
  // the test notices if a copied font replaces that one.
  std::vector<std::string> looks = Render(document->GetPathName());
  for (const GODocument* each : {&*other, &*third, &*other}) looks.push_back(Render(each->GetPathName())[0]);
  ASSERT_TRUE(looks[0] != looks[2] && looks[2] != looks[3] && looks[3] != looks[0]);
  document->InsertPages(2, *other, 0, 1);
  document->InsertPages(3, *third, 0, 1);
  document->InsertPages(4, *other, 0, 1);
  // Saves, compares every page with the expected pictures, and counts the lines that name a base
  // font or the form. The count thus tells whether unused fonts and an empty form have left the
  // file.
  const auto countFonts = [&](const std::string& name) {
    const GPathName path = folder_ / name.c_str();
    document->Save(GADocSaveParams(0, path));
    EXPECT_TRUE(Render(path) == looks) << name;
    return Run("qpdf --qdf " + path.GetNative() + " - | grep -ac -e BaseFont -e AcroForm || true");
  };
  EXPECT_EQ(countFonts("all.pdf"), "5\n");

  // They leave with the last field that names them, and the form with its last field.
  const auto remove = [&](std::int32_t page) {
    document->DeletePage(page);
    looks.erase(looks.begin() + page);
  };
  remove(3);
  // Page 3 was the only one with the font in the third form's encoding. One line fewer means that
  // this font went and the others stayed.
  EXPECT_EQ(countFonts("fewer.pdf"), "4\n");
  remove(0);
  countFonts("page.pdf");
  // The page without fields is now at 0, and the two copies behind it go one after the other. What
  // remains is the font that this page draws with, and no form.
  remove(1);
  remove(1);
  EXPECT_EQ(countFonts("none.pdf"), "1\n");
}

// LaTeX lists only the first button of a group, and each copy in a set of forms.
TEST_F(GODocumentPagesTest, CopiedFieldsOfOneNameStayOneField) {
  const auto makeForm = [&] {
    // Button 5 is on the page but not in the list of fields, while both text fields named t are
    // listed. The two habits of writing such files have to give the same result.
    return Open(
        "1 0 obj << /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [4 0 R 6 0 R 7 0 R] >> >> endobj "
        "2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [0 0 9 9] >> endobj "
        "3 0 obj << /Type /Page /Parent 2 0 R /Annots [4 0 R 5 0 R 6 0 R 7 0 R] >> endobj "
        "4 0 obj << /Subtype /Widget /FT /Btn /T (b) >> endobj 5 0 obj << /Subtype /Widget /FT /Btn /T (b) >> endobj "
        "6 0 obj << /Subtype /Widget /FT /Tx /T (t) >> endobj 7 0 obj << /Subtype /Widget /FT /Tx /T (t) >> endobj");
  };
  const auto document = makeForm(), other = makeForm();
  document->InsertPages(1, *other, 0, 1);
  document->InsertPages(2, *other, 0, 1);
  std::string names;
  for (std::int32_t page = 0; page < 3; ++page) {
    const GAArray widgets = document->GetPage(page)->GetGAObject().GetArray("Annots"_name);
    for (std::int32_t i = 0; i < widgets.GetCount(); ++i) {
      names += GAString::FromObject(widgets.GetDictAt(i).Get("T"_name)).GetText().ToUTF8() + " ";
    }
  }
  // Widgets with the same name belong together, so within one copy they get the same suffix. If
  // each were renamed by itself, one copy would get b+1 and b+2, and a group of buttons would fall
  // apart.
  EXPECT_EQ(names, "b b t t b+1 b+1 t+1 t+1 b+2 b+2 t+2 t+2 ");
}

// Viewers work out the fields of this list only. A script finds the fields that it adds up by their names.
TEST_F(GODocumentPagesTest, CopiedFieldsGoOnAddingUpWhereTheyFindTheSameOnes) {
  const auto source = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [5 0 R 6 0 R] /CO [6 0 R] >> >> endobj "
      "2 0 obj << /Type /Pages /Count 2 /Kids [3 0 R 4 0 R] /MediaBox [0 0 9 9] >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R /Annots [5 0 R] >> endobj "
      "4 0 obj << /Type /Page /Parent 2 0 R /Annots [6 0 R] >> endobj "
      "5 0 obj << /Subtype /Widget /FT /Tx /T (price) >> endobj 6 0 obj << /Subtype /Widget /FT /Tx /T (sum) >> "
      "endobj");
  // Tells how many fields stand in the calculation order, with 0 where there is no such list.
  const auto countSums = [](const GODocument& document) {
    const GAObject sums = document.GetGADocRefConst().GetRoot().GetDict("AcroForm"_name).Get("CO"_name);
    return sums.Is(kGAArray) ? GAArray::FromObject(sums).GetCount() : 0;
  };
  GODocument letter, part;
  letter.InsertPages(0, *source, 0, 2);
  ASSERT_EQ(countSums(letter), 1);
  EXPECT_EQ(letter.GetGADocRefConst().GetRoot().GetDict("AcroForm"_name).GetArray("CO"_name).GetDictAt(0),
            letter.GetPage(1)->GetGAObject().GetArray("Annots"_name).GetDictAt(0));
  // The second copy gets new names, but its script still asks for price, which is now the field of
  // the first copy. It would add up the wrong fields, so it is not entered in the list.
  letter.InsertPages(0, *source, 0, 2);
  EXPECT_EQ(countSums(letter), 1);
  // Only the page with the sum is copied. There is no price for it to find, and the list stays
  // empty.
  part.InsertPages(0, *source, 1, 1);
  EXPECT_EQ(countSums(part), 0);
}

// LibreOffice gives them an appearance that is empty.
TEST_F(GODocumentPagesTest, CopiedFieldsShowTheirValueBesideAFormThatIsDrawn) {
  const auto makeForm = [&](const std::string& settings, const std::string& content) {
    return Open(
        "1 0 obj << /Type /Catalog /Pages 2 0 R /AcroForm << /Fields [4 0 R] /DA (/F 20 Tf 0 g) /DR << /Font << /F << "
        "/Type /Font /Subtype /Type1 /BaseFont /Helvetica >> >> >> " +
        settings +
        " >> >> endobj 2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] /MediaBox [0 0 300 99] >> endobj "
        "3 0 obj << /Type /Page /Parent 2 0 R /Annots [4 0 R] >> endobj 4 0 obj << /Type /Annot /Subtype /Widget /T "
        "(a) "
        "/FT /Tx /V (text) /Rect [9 9 290 50] /P 3 0 R /AP << /N 5 0 R >> >> endobj 5 0 obj << /Subtype /Form "
        "/BBox [0 0 281 41] /Length " +
        std::to_string(content.size()) + " >> stream\n" + content + "\nendstream endobj");
  };
  // The source relies on viewers to draw the value, as its appearance shows nothing. The target
  // has a drawn appearance and does not ask for that.
  const auto source = makeForm("/NeedAppearances true", "/Tx BMC EMC"), other = makeForm("", "0 0 9 9 re f");
  const std::vector<std::string> looks = Render(source->GetPathName());
  // Without the request the value is invisible. This has to be so, or the comparison below would
  // succeed even if nothing were done for the copied field.
  ASSERT_TRUE(looks != Render(makeForm("", "/Tx BMC EMC")->GetPathName()));
  other->InsertPages(1, *source, 0, 1);
  EXPECT_EQ(Render(Save(*other, "other.pdf")).back(), looks[0]);
}

TEST_F(GODocumentPagesTest, CopiedPagesBringTheirLayersAndShareWhatTheyShared) {
  const std::string content = "/OC /On BDC 0 0 40 40 re f EMC /OC /Off BDC 50 50 40 40 re f EMC";
  // Layer 7 is off by default and layer 8 is used by no page. Both pages share content stream 5,
  // and the resources that name the layers stand in the node.
  const auto source = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R /OCProperties << /OCGs [6 0 R 7 0 R 8 0 R] /D << /OFF [7 0 R] >> >> >> "
      "endobj 2 0 obj << /Type /Pages /Count 2 /Kids [3 0 R 4 0 R] /MediaBox [0 0 99 99] /Resources 9 0 R >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R /Contents 5 0 R /Annots [<< /Subtype /Link /Rect [0 0 0 0] /OC 7 0 R "
      "/Dest [4 0 R /Fit] >>] >> endobj 4 0 obj << /Type /Page /Parent 2 0 R /Contents 5 0 R >> endobj "
      "6 0 obj << /Type /OCG /Name (on) >> endobj 7 0 obj << /Type /OCG /Name (off) >> endobj "
      "8 0 obj << /Type /OCG /Name (unused) >> endobj 9 0 obj << /Properties << /On 6 0 R /Off 7 0 R >> >> endobj "
      "5 0 obj << /Length " +
      std::to_string(content.size()) + " >> stream\n" + content + "\nendstream endobj");
  const auto document = GODocument::GODocumentNew();
  document->InsertPages(0, *source, 0, INT32_MAX);
  // Two of the three layers come along, as nothing on the pages refers to the one called unused.
  // The equal rendering below shows that the layer that was off is still off.
  EXPECT_EQ(document->GetOCProperties()->GetGroupCount(), 2);
  const auto entry = [](GODocument& owner, int page, const GInternedName& key) {
    return owner.GetPage(page)->GetGAObject().Get(key);
  };
  EXPECT_EQ(entry(*document, 0, "Contents"_name), entry(*document, 1, "Contents"_name));
  EXPECT_TRUE(Render(Save(*document)) == Render(source->GetPathName()));

  // Within a document they have those that are there.
  source->InsertPages(2, *source, 0, 1);
  // A copy within the document uses its existing layer 7 instead of a new one. Its link leads to
  // the page that was there, although that page was not part of the call; copied into another
  // document, such a link would have lost its page.
  const GADict link = GAArray::FromObject(entry(*source, 2, "Annots"_name)).GetDictAt(0);
  EXPECT_EQ(link.Get("OC"_name), source->GetGADocRef().GetObject(7));
  EXPECT_EQ(link.GetArray("Dest"_name).GetAt(0), source->GetPage(1)->GetGAObject());
  EXPECT_EQ(source->GetOCProperties()->GetGroupCount(), 3);
}

TEST_F(GODocumentPagesTest, IndicesBeyondTheEndsConfuseNoPages) {
  const auto document = MakeBook("p", 4), other = MakeBook("q", 2);
  const auto first = document->GetPage(0), second = document->GetPage(1);
  // Neither call does anything: there is no page -1, and the other book ends long before its page
  // 7. Inserting is lenient too, as 99 means at the end and -5 at the front, but asking for page
  // 99 throws.
  document->DeletePage(-1);
  document->InsertPages(0, *other, 7, 3);
  EXPECT_EQ(document->GetPage(1), second);
  document->DeletePage(0);
  document->InsertPage(99, first);
  EXPECT_EQ(document->GetPage(3), first);
  EXPECT_EQ(GetThrownCode([&] { document->GetPage(99); }), GOCode::kPageNotFound);
  // The count is cut to what exists behind the first page taken, so of q1 and q2 only q2 comes. It
  // must not overflow when it is added to the start.
  document->InsertPages(-5, *other, 1, INT32_MAX);
  EXPECT_EQ(second->GetPageIndex(), 1);
  ExpectPages(*document, {"q2", "p2", "p3", "p4", "p1"});
}

TEST_F(GODocumentPagesTest, LabelsGoWithTheirPages) {
  const std::string pages =
      "/Pages 2 0 R >> endobj 2 0 obj << /Type /Pages /MediaBox [0 0 9 9] /Count 5 /Kids [10 0 R "
      "11 0 R 12 0 R 13 0 R 14 0 R] >> endobj ";
  std::string leaves;
  for (int i = 10; i < 15; ++i) leaves += std::to_string(i) + " 0 obj << /Type /Page /Parent 2 0 R >> endobj ";
  // The first two pages are i and ii, and the third starts again at 1, so the untouched document
  // reads i ii 1 2 3.
  const std::string labels = "/PageLabels << /Nums [0 << /S /r >> 2 << /S /D >>] >> ";
  // Every label is followed by one space. A page without a label therefore shows as a space of its
  // own, which explains the leading and the doubled spaces in the expected texts.
  const auto getLabels = [](GODocument& document) {
    std::string text;
    for (int i = 0; i < document.GetPageCount(); ++i) {
      GOPageLabel label;
      document.GetPageLabel(i, label);
      text += label.Format().ToUTF8() + " ";
    }
    return text;
  };
  const struct {
    void (*change)(GODocument&, GODocument& plain, GODocument& lettered);
    // A blank page goes on with the numbering of the page before it, iii after ii, but in front it
    // has nothing to continue and stays without a label. Pages from a document without labels stay
    // without them in the middle and are counted on at the end. Pages that remain keep their
    // labels, so deleting the fourth and the first leaves ii 1 3. Lettered pages bring their
    // letters, even when only the fifth, E, is taken.
    const char* labels;
  } cases[] = {
      {[](GODocument& d, GODocument&, GODocument&) { d.InsertBlankPage(0, kA4); }, " i ii 1 2 3 "},
      {[](GODocument& d, GODocument&, GODocument&) { d.InsertBlankPage(2, kA4); }, "i ii iii 1 2 3 "},
      {[](GODocument& d, GODocument& p, GODocument&) { d.InsertPages(3, p, 0, 2); }, "i ii 1   2 3 "},
      {[](GODocument& d, GODocument& p, GODocument&) { d.InsertPages(5, p, 0, 2); }, "i ii 1 2 3 4 5 "},
      {[](GODocument& d, GODocument&, GODocument&) { d.InsertBlankPage(1, kA4), d.DeletePage(1); }, "i ii 1 2 3 "},
      {[](GODocument& d, GODocument&, GODocument&) { d.DeletePage(1); }, "i 1 2 3 "},
      {[](GODocument& d, GODocument&, GODocument&) { d.DeletePage(0), d.DeletePage(0); }, "1 2 3 "},
      {[](GODocument& d, GODocument&, GODocument&) { d.DeletePage(3), d.DeletePage(0); }, "ii 1 3 "},
      {[](GODocument& d, GODocument&, GODocument&) { d.DeletePage(0), d.DeletePage(0), d.DeletePage(0); }, "2 3 "},
      {[](GODocument& d, GODocument&, GODocument& l) { d.InsertPages(3, l, 0, 2); }, "i ii 1 A B 2 3 "},
      {[](GODocument& d, GODocument&, GODocument& l) { d.InsertPages(0, l, 4, 9); }, "E i ii 1 2 3 "},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.labels);
    const auto document = Open("1 0 obj << /Type /Catalog " + labels + pages + leaves),
               plain = Open("1 0 obj << /Type /Catalog " + pages + leaves),
               lettered = Open("1 0 obj << /Type /Catalog /PageLabels << /Nums [0 << /S /A >>] >> " + pages + leaves);
    test.change(*document, *plain, *lettered);
    EXPECT_EQ(getLabels(*document), test.labels);
    ExpectSound(Save(*document));
  }
}

TEST_F(GODocumentPagesTest, PagesAreTheSameAsLongAsAnybodyHoldsThem) {
  const auto document = MakeBook("p", 6);
  document->PinPage(5);
  GSharedObject<GOPage> first = document->GetPage(0), last = document->GetPage(5);
  EXPECT_EQ(document->GetPage(0), first);
  // Two document objects over one file. They have separate page objects but have to agree on the
  // tree, so a change through the first must also correct the cache of the second.
  GODocument second(document->GetGADocRef());
  const GSharedObject<GOPage> lastOfSecond = second.GetPage(5);

  document->InsertBlankPage(1, kA4);
  EXPECT_EQ(first->GetPageIndex(), 0);
  EXPECT_EQ(last->GetPageIndex(), 6);
  EXPECT_EQ(document->GetPage(6), last);
  // A document over the same file sees the change, too.
  EXPECT_EQ(second.GetPageCount(), 7);
  EXPECT_EQ(second.GetPage(6), lastOfSecond);
  EXPECT_EQ(second.GetPage(5)->GetGAObject(), document->GetPage(5)->GetGAObject());

  // Pins follow their page.
  const GOPage* pinned = last.Get();
  // Gives up the reference held here, so that through the purge the pin has to keep the page. Its
  // address is only compared, and the pin has to have moved from index 5 to 6 with its page.
  last.Reset();
  document->PurgePageCache();
  EXPECT_EQ(document->GetPage(6).Get(), pinned);
  document->UnpinLastPage();

  document->DeletePage(0);
  EXPECT_EQ(document->GetPage(5).Get(), pinned);
  // The caller still holds the deleted page, but index 0 now has to give the one that followed it.
  // Six pages are left, so 6 is the first index that fails, both for reading and for deleting.
  EXPECT_NE(document->GetPage(0), first);
  EXPECT_EQ(GetThrownCode([&] { document->GetPage(6); }), GOCode::kPageNotFound);
  EXPECT_EQ(GetThrownCode([&] { document->DeletePage(6); }), GOCode::kPageRemoval);
  // A page stands in the tree once.
  EXPECT_EQ(GetThrownCode([&] { document->InsertPage(0, document->GetPage(1)); }), GOCode::kPageInsertion);
  first.Reset();
}

// A run that deleted page 2 and inserted one at the front.
class TestMap final : public GOPageIndexMapBase {
 public:
  // Turns an index from before the run into the present one, and MapBackward does the reverse; -1
  // means that the page has no counterpart. Old pages 0 and 1 are now at 1 and 2, old page 2 is
  // gone, and from 3 on the insertion and the deletion cancel out, which is also why the total is
  // 0.
  std::int32_t MapForward(std::int32_t index) const override { return index == 2 ? -1 : index < 2 ? index + 1 : index; }
  std::int32_t MapBackward(std::int32_t index) const override {
    return index == 0 ? -1 : index < 3 ? index - 1 : index;
  }
  std::int32_t GetTotalDelta() const override { return 0; }
};

TEST_F(GODocumentPagesTest, ARunCountsThePagesAsTheyWereWhenItBegan) {
  const auto document = MakeBook("p", 6);
  const auto third = document->GetPage(2);  // p 3
  document->DeletePage(2);
  document->InsertBlankPage(0, kA4);
  // The order is now blank, p1, p2, p4, p5, p6, so index 2 is p2.
  const auto blank = document->GetPage(0), second = document->GetPage(2);
  const TestMap map;
  document->SetPageIndexMap(&map);
  // With the map, 1 means the page that stood there at the start, p2, though it is now third. The
  // page itself still reports its place in the file.
  EXPECT_EQ(document->GetPage(1), second);
  EXPECT_EQ(second->GetPageIndex(), 2);  // in the file
  EXPECT_EQ(blank->GetPageIndex(), 0);
  EXPECT_EQ(GetThrownCode([&] { document->GetPage(2); }), GOCode::kPageNotFound);
  document->GetPage(5)->SetFlags(1);
  document->PurgePageCache();  // pins could not be told
  EXPECT_EQ(document->GetPage(5)->GetFlags(), 1u);
  // The index is that of the old count. Old page 1 is now at 2, so the page goes to 3, not to the
  // place before the blank page's neighbour that the bare number would suggest.
  document->InsertPage(2, third);  // where it was: behind page 1
  EXPECT_EQ(document->GetPageIndexOfPage(third->GetGAObject()), 3);
  document->SetPageIndexMap(nullptr);
  EXPECT_EQ(document->GetPage(2), second);
  EXPECT_EQ(document->GetPage(0), blank);
}

TEST_F(GODocumentPagesTest, ListenersHearOfChangesBeforeAndAfter) {
  struct Log final : GReceiver<GPair<GODocument*, std::int32_t>>, GReceiver<GODocument*> {
    Log() {
      // Counts through the keys for single pages, which follow each other from 301 to 304. The two
      // base classes both have a Subscribe, so each call has to name the one it means.
      for (std::intptr_t key = kGOWillDeletePage; key <= kGODidInsertPage; ++key) {
        GReceiver<GPair<GODocument*, std::int32_t>>::Subscribe(key);
      }
      GReceiver<GODocument*>::Subscribe(kGOWillChangeDocument);
      GReceiver<GODocument*>::Subscribe(kGODidChangeDocument);
    }
    void Receive(std::intptr_t key, const GPair<GODocument*, std::int32_t>& message) override {
      text += std::to_string(key) + "(" + std::to_string(message.second) + ") of " +
              std::to_string(message.first->GetPageCount()) + " ";
    }
    void Receive(std::intptr_t key, GODocument* const&) override { text += std::to_string(key) + " "; }
    std::string text;
  };
  const auto document = MakeBook("p", 3), other = MakeBook("q", 3);
  const auto held = document->GetPage(2);
  Log log;
  document->InsertBlankPage(1, kA4);
  document->DeletePage(0);
  // The announcement comes while the old count still holds and the report when the new one does: 3
  // then 4 for the insertion, 4 then 3 for the deletion.
  EXPECT_EQ(log.text, "303(1) of 3 304(1) of 4 301(0) of 4 302(0) of 3 ");
  log.text.clear();
  document->InsertPages(0, *other, 0, 2);
  // Inserting several pages at once sends one pair for the document and none for the single pages.
  EXPECT_EQ(log.text, "307 308 ");
  // The held page began at 2, went to 3 with the blank page, back to 2 with the deletion, and to 4
  // with the two inserted pages.
  EXPECT_EQ(document->GetPage(4), held);  // the caches were kept
}

TEST_F(GODocumentPagesTest, EncryptedDocumentsSayWhatMayBeChanged) {
  const auto document = MakeBook("p", 2);
  const GPathName path = folder_ / "locked.pdf";
  Save(*document, "open.pdf");
  const std::string made =
      Run("qpdf --allow-weak-crypto --encrypt '' owner 128 --annotate=y --modify-other=n --assemble=n -- " +
          (folder_ / "open.pdf").GetNative() + " " + path.GetNative());
  ASSERT_EQ(made, "");
  GODocument locked(path);
  EXPECT_EQ(GetThrownCode([&] { locked.InsertBlankPage(0, kA4); }), GOCode::kMayNotModify);
  EXPECT_EQ(GetThrownCode([&] { locked.DeletePage(0); }), GOCode::kMayNotModify);
  EXPECT_EQ(GetThrownCode([&] { locked.CheckPermission(kGOMayAnnotate); }), 0);
  // Several rights in one call must all be granted. Annotating alone passes, but together with
  // modifying the check throws, and the code then speaks of annotating.
  EXPECT_EQ(GetThrownCode([&] { locked.CheckPermission(kGOMayAnnotate | kGOMayModify); }), GOCode::kMayNotAnnotate);
  EXPECT_EQ(locked.GetPageCount(), 2);
  // What a check paints for its report lies elsewhere.
  const auto current = GOContextGuard::GOContextGuardDocument(locked);
  const auto change = [](GODocument& owner) {
    // The object is asked for its own document. Although the locked one is current during both
    // calls, the page of the other may be changed.
    return GetThrownCode([&] { GOCheckPermissionFor(owner.GetPage(0)->GetGAObject(), kGOMayModify); });
  };
  EXPECT_EQ(change(locked), GOCode::kMayNotModify);
  EXPECT_EQ(change(*document), 0);
}

TEST_F(GODocumentPagesTest, DeletedPagesLeaveTheirArticleThreads) {
  // Thread 8: bead 20 on page 3, beads 21 and 22 on page 4, in a ring. Thread 9 lies on page 3 alone.
  const auto document = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R /Threads [8 0 R 9 0 R] >> endobj "
      "2 0 obj << /Type /Pages /Count 2 /Kids [3 0 R 4 0 R] /MediaBox [0 0 9 9] >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R /B [20 0 R 23 0 R] >> endobj "
      "4 0 obj << /Type /Page /Parent 2 0 R /B [21 0 R 22 0 R] >> endobj "
      "8 0 obj << /F 20 0 R >> endobj 9 0 obj << /F 23 0 R >> endobj "
      "20 0 obj << /T 8 0 R /N 21 0 R /V 22 0 R /P 3 0 R >> endobj 21 0 obj << /N 22 0 R /V 20 0 R /P 4 0 R >> endobj "
      "22 0 obj << /N 20 0 R /V 21 0 R /P 4 0 R >> endobj 23 0 obj << /T 9 0 R /N 23 0 R /V 23 0 R /P 3 0 R >> endobj");
  const GADoc& doc = document->GetGADocRef();
  // Bead 21 is the one that follows the deleted bead 20. It is to become the first of the thread,
  // and then it needs the reference to the thread that so far only bead 20 had.
  const GADict thread = GADict::FromObject(doc.GetObject(8)), bead = GADict::FromObject(doc.GetObject(21));
  document->DeletePage(0);
  EXPECT_EQ(thread.Get("F"_name), bead);
  EXPECT_EQ(bead.Get("T"_name), thread);
  EXPECT_EQ(bead.Get("V"_name), doc.GetObject(22));
  EXPECT_EQ(GADict::FromObject(doc.GetObject(22)).Get("N"_name), bead);
  // Thread 9 had its only bead on the deleted page, so it leaves the list at once. Thread 8
  // follows when its last two beads go with the other page.
  EXPECT_EQ(doc.GetRoot().GetArray("Threads"_name).GetCount(), 1);
  document->DeletePage(0);
  EXPECT_EQ(doc.GetRoot().GetArray("Threads"_name).GetCount(), 0);
}

TEST_F(GODocumentPagesTest, ArticlesStayOnAPageThatLosesOneOfItsPlaces) {
  const auto document = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R /Threads [8 0 R] >> endobj "
      "2 0 obj << /Type /Pages /Count 3 /Kids [3 0 R 4 0 R 3 0 R] /MediaBox [0 0 9 9] >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R /B [20 0 R] >> endobj 8 0 obj << /F 20 0 R >> endobj "
      "4 0 obj << /Type /Page /Parent 2 0 R /B [21 0 R] >> endobj "
      "20 0 obj << /T 8 0 R /N 21 0 R /V 21 0 R /P 3 0 R >> endobj 21 0 obj << /N 20 0 R /V 20 0 R /P 4 0 R >> endobj");
  const GADoc& doc = document->GetGADocRef();
  document->InsertPages(2, *document, 2, 1);
  // The copy was inserted before the last place, which is thus at 3 and is now removed. The page
  // with bead 20 is still at 0, so the thread has to go on beginning there and bead 21 has to lead
  // back to it.
  document->DeletePage(3);
  EXPECT_EQ(GADict::FromObject(doc.GetObject(8)).Get("F"_name), doc.GetObject(20));
  EXPECT_EQ(GADict::FromObject(doc.GetObject(21)).Get("N"_name), doc.GetObject(20));
}

TEST_F(GODocumentPagesTest, BookmarksFollowAPageThatMoves) {
  const auto document = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R /Outlines 8 0 R >> endobj "
      "2 0 obj << /Type /Pages /Count 3 /Kids [3 0 R 4 0 R 5 0 R] /MediaBox [0 0 9 9] >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R >> endobj 4 0 obj << /Type /Page /Parent 2 0 R >> endobj "
      "5 0 obj << /Type /Page /Parent 2 0 R >> endobj 8 0 obj << /First 9 0 R /Last 10 0 R /Count 2 >> endobj "
      "9 0 obj << /Title (Moves) /Parent 8 0 R /Next 10 0 R /Dest [3 0 R /Fit] >> endobj "
      "10 0 obj << /Title (Goes) /Parent 8 0 R /Prev 9 0 R /Dest [4 0 R /Fit] >> endobj");
  // Holding the page lets it return after the deletion. Whether a bookmark has lost its target can
  // only be decided later, at the latest when the file is saved, so deleting must not clear it at
  // once.
  const auto page = document->GetPage(0);
  document->DeletePage(0);
  document->DeletePage(0);
  document->InsertPage(1, page);
  const GPathName path = folder_ / "moved.pdf";
  document->Save(GADocSaveParams(0, path));
  const std::string outline = Run("mutool show " + path.GetNative() + " outline");
  // The order is now page 5, then page 3, so the bookmark leads to page 2 in mutool's count from
  // 1. The bookmark of the page that did not come back has left the outline.
  EXPECT_NE(outline.find("\"Moves\"\t#page=2"), std::string::npos) << outline;
  EXPECT_EQ(outline.find("Goes"), std::string::npos) << outline;
}

TEST_F(GODocumentPagesTest, NothingIsTakenForANewPageThatWent) {
  const auto document = MakeBook("p", 200);
  const GADoc doc = document->GetGADocRefConst();
  GODestinations destinations;
  // The dictionary is a temporary that nobody else holds, so after this line the number of the
  // removed page can become free.
  destinations.PageRemoved(GADict(doc, kGAIndirect));
  for (std::int32_t i = 0; i < 200; ++i) document->GetPage(i);  // as more is read, what nobody holds goes
  const GADict other(doc, kGAIndirect);                         // might get the number of that page
  other.Put("Is"_name, GANumber(doc, 1));
  // Settling must not take a new object for the removed page merely because it has the same
  // number; if it did, the entry put in above could be lost.
  destinations.Settle(*document, *GOPageTree::For(doc));
  EXPECT_TRUE(other.Contains("Is"_name));
}

TEST_F(GODocumentPagesTest, RingsOfParentsAndBeadsEnd) {
  // Node 2 names its own page as parent, so a search for inherited values goes from 3 to 2 and
  // back to 3. The beads form a ring that never returns to its start: 20 leads to 21, and 21 to
  // itself. A walk that stops only at a missing parent or at the first bead would not end.
  const auto document = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj "
      "2 0 obj << /Type /Pages /Count 1 /Kids [3 0 R] /Parent 3 0 R >> endobj "
      "3 0 obj << /Type /Page /Parent 2 0 R /Resources << >> /B [20 0 R] >> endobj "
      "20 0 obj << /N 21 0 R /P 3 0 R >> endobj 21 0 obj << /N 21 0 R /P 3 0 R >> endobj");
  const auto page = document->GetPage(0);
  EXPECT_FALSE(page->HasBox(GOPage::kCropBox));
  EXPECT_EQ(page->GetRotation(), 0);
  // Each of these steps has to come to an end in spite of the rings, and the page must still be
  // found, expanded and deleted like any other.
  EXPECT_TRUE(page->GetResourceManager()->HasResourceDict());
  EXPECT_EQ(document->GetPageIndexOfPage(page->GetGAObject()), 0);
  document->ExpandInheritedPageAttributes();
  document->DeletePage(0);
  EXPECT_EQ(document->GetPageCount(), 0);
}

// In one node.
std::string ManyPages(int count) {
  std::string kids, objects;
  for (int i = 0; i < count; ++i) {
    kids += std::to_string(i + 3) + " 0 R ";
    objects += std::to_string(i + 3) + " 0 obj <</Type/Page/Parent 2 0 R>> endobj ";
  }
  return "1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj 2 0 obj <</Type/Pages/MediaBox[0 0 9 9]/Count " +
         std::to_string(count) + "/Kids[" + kids + "]>> endobj " + objects;
}

// Each lookup must cost the same.
TEST_F(GODocumentPagesTest, LargeFlatTreesAreReadInProportion) {
  constexpr int kPages = 20000;
  const auto document = Open(ManyPages(kPages));
  // Goes from the last page to the first, so a search that starts at the front gains nothing from
  // the step before. At 10000 kids on average, 20000 such searches would take 200 million steps in
  // each direction. The trim box falls back to the inherited media box, which brings the way up to
  // the node into the test.
  for (int i = kPages - 1; i >= 0; --i) {
    const auto page = document->GetPage(i);
    ASSERT_EQ(page->GetBox(GOPage::kTrimBox).x1, 9);
    ASSERT_EQ(document->GetPageIndexOfPage(page->GetGAObject()), i);
  }
}

// Statements that are printed on both sides have thousands of blank backs.
TEST_F(GODocumentPagesTest, PagesWithoutFilesAskForNoHeir) {
  constexpr int kPages = 20000;
  const auto document = Open(ManyPages(kPages));
  std::clock_t spent = 0;
  // Each deletion moves the following pages down by one, so raising the index takes every second
  // page: those that stood at 1, 3, 5 and so on. This makes 5000 rounds.
  for (int i = 1; i <= kPages / 4; ++i) {
    const GADict page = document->GetPage(i)->GetGAObject();
    // Only the call under test is timed, not the lookup or the deletion. The limit of a quarter of
    // a second of processor time leaves about 50 microseconds for each of the 5000 calls, too
    // little to search all remaining pages for an heir each time.
    const std::clock_t start = std::clock();
    GOHandOnFiles(page);
    spent += std::clock() - start;
    document->DeletePage(i);
  }
  EXPECT_LT(spent, CLOCKS_PER_SEC / 4);
}

}  // namespace
