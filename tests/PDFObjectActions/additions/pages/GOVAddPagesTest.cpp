/*
 * Runs page-adding visitors over small documents and checks the page count, what the added pages
 * hold and which findings come back. Except in the cancel test, the pages come from a PDF file
 * that the test writes first. Parameters are set by name, LoadParameters() follows the last of
 * them, and then the visitor is cloned into a GOVTable or written to stored settings.
 * RunVisitors() applies the table to an open document. Because the table holds a clone, the
 * visitor that was set up may go out of scope before the run.
 */
#include "PDFObjectActions/additions/pages/GOVAddPages.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectActions/fixes/layers/GOVChangeOCFlatten.h"
#include "PDFObjectActions/removals/GOVDefaultRemove.h"
#include "PDFObjectActions/removals/layers/GOVRemoveEmptyLayers.h"
#include "PDFObjectActions/selectors/layers/GOVSelectLayers.h"
#include "PDFObjectActions/selectors/layers/GOVSelectOptionalContent.h"
#include "PDFObjectActions/support/annotations/GOVWrittenField.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"
#include "pdf-core/settings/GSettingsStore.h"

class GOVAddPagesTest : public testing::Test, public VisitorBench {};

// The four source pages are told apart by their rotation. The range 1-2,4 leaves 90, 180 and 360.
// The document starts with one page of rotation 0 and has to reach five, so the chosen pages are
// gone through again from the start: 0, 90, 180, 360 and then 90 once more.
TEST_F(GOVAddPagesTest, StoredSettingsCarryTheSourceFile) {
  const GPathName path =
      Save(*Open("page /Rotate 90 & next & page /Rotate 180 & next & page /Rotate 270 & next & page /Rotate 360"));
  GOVAddPages original;
  GRangeSet pages(GString("1-2,4"));
  original.SetParameter("InsertFromDocument", GValue(true));
  original.SetParameter("SourceFile", GValue(path));
  original.SetParameter("SourceFileAllPages", GValue(false));
  original.SetParameter("SourceFilePageRange", GValue(pages));
  original.SetParameter("NumOfPages", GValue(std::int32_t{5}));
  original.LoadParameters();
  // The settings have to be written while the file still exists, since they are to carry its
  // pages.
  const GADict stored = WriteVisitor(original);
  std::remove(path.c_str());

  const auto document = Open("");
  GOVTable lost, carried;
  // The clone still depends on the path. With the file gone it fails once and leaves the document
  // at its single page, whereas the visitor read back from the stored settings can do without the
  // file.
  lost.AddVisitor(original.Clone());
  EXPECT_EQ(RunVisitors(*document, lost).failures, 1);
  EXPECT_EQ(document->GetPageCount(), 1);

  carried.Add<GOVAddPages>().ReadWithIdentity(GSettingsStore(stored));
  RunVisitors(*document, carried);
  std::vector<std::int32_t> rotations;
  for (std::int32_t i = 0; i < document->GetPageCount(); ++i) rotations.push_back(document->GetPage(i)->GetRotation());
  EXPECT_EQ(rotations, (std::vector<std::int32_t>{0, 90, 180, 360, 90}));
}

TEST_F(GOVAddPagesTest, ACancelEndsIt) {
  // Throws at the hundredth call of PushRange() and at each later one, so the abort comes during a
  // long run and not at its start.
  struct CancelLater final : GDefaultProgressCenter {
    void PushRange(double share) override {
      if (--left <= 0) throw GAbortException();
      GDefaultProgressCenter::PushRange(share);
    }
    int left = 100;
  };
  constexpr std::int32_t kPages = 1000;
  GOVTable table;
  table.AddVisitor(GOVAddPages(GOVAddPages::kAtLeast, kPages).Clone());
  const auto document = Open("");
  GProgressCenter::SetCurrent(std::make_unique<CancelLater>());
  // EXPECT_THROW catches the exception, so the next line is reached and takes the cancelling
  // center away before other tests run.
  EXPECT_THROW(RunVisitors(*document, table), GAbortException);
  GProgressCenter::SetCurrent(nullptr);
  // Fewer than 1000 pages show that the work stopped, and that the abort was not just passed on
  // after all pages were there.
  EXPECT_LT(document->GetPageCount(), kPages);
}

// The one source page goes behind page 1 and behind page 2, which gives original, added, original,
// added. The copies are therefore at the indexes 1 and 3.
TEST_F(GOVAddPagesTest, PagesThatAreAddedInManyPlacesAreInTheFileOnce) {
  const GPathName path = Save(*Open("0 0 9 9 re f & annot /Subtype/Link/Rect[0 0 9 9]/A<</S/URI/URI(a)>>"));
  GOVAddPages add;
  add.SetParameter("InsertFromDocument", GValue(true));
  add.SetParameter("SourceFile", GValue(path));
  add.SetParameter("HasStopCondition", GValue(false));
  add.SetParameter("AfterLastPage", GValue(false));
  add.SetParameter("AfterPages", GValue(true));
  add.SetParameter("AfterPagesRange", GValue(GRangeSet(GString("1-2"))));
  add.LoadParameters();
  GOVTable table;
  table.AddVisitor(add.Clone());
  // Each page belongs to a document part of its own. Page objects are numbered from 101 here, so
  // part 11 starts at the first page and part 12 at the second.
  const auto document = Open(
      "page /DPart 11 0 R & next & page /DPart 12 0 R & root /DPartRoot<</DPartRootNode 10 0 R>> & "
      "obj 10 <</DParts[[11 0 R 12 0 R]]>> & obj 11 <</Parent 10 0 R/Start 101 0 R>> & "
      "obj 12 <</Parent 10 0 R/Start 102 0 R>>");
  RunVisitors(*document, table);
  std::remove(path.c_str());
  ASSERT_EQ(document->GetPageCount(), 4);
  const GADict first = document->GetPage(1)->GetGAObject(), second = document->GetPage(3)->GetGAObject();
  // The content has to be a stream before the two are compared, because two missing entries would
  // be equal as well.
  EXPECT_TRUE(first.Get("Contents"_name).Is(kGAStream));
  EXPECT_EQ(first.Get("Contents"_name), second.Get("Contents"_name));
  // Each has its own annotations, and belongs to the recipient before it.
  EXPECT_NE(first.GetArray("Annots"_name).GetAt(0), second.GetArray("Annots"_name).GetAt(0));
  // A missing annotation would also differ from the first one, so this makes sure that the second
  // copy has a real one.
  EXPECT_EQ(second.GetArray("Annots"_name).GetAt(0).Is(kGADict), true);
  EXPECT_EQ(second.Get("DPart"_name), document->GetPage(2)->GetGAObject().Get("DPart"_name));
}

// When the run starts, the document has only the layer Cover; Draft arrives with the added page.
// The rows check that selections made in front of the adding, and visitors behind it, treat both
// layers correctly.
TEST_F(GOVAddPagesTest, ActionsBehindItFindTheLayersOfAddedPages) {
  // Builds a page with one rectangle in a layer that is off by default, so the content of both
  // documents counts as hidden.
  const auto withLayer = [](const std::string& name) {
    return "/OC /A BDC 0 0 9 9 re f EMC & obj 10 <</Type/OCG/Name(" + name +
           ")>> & res Properties /A 10 0 R & root /OCProperties<</OCGs[10 0 R]/D<</OFF[10 0 R]>>>>";
  };
  const GPathName path = Save(*Open(withLayer("Draft")));
  GOVAddPages add;
  add.SetParameter("InsertFromDocument", GValue(true));
  add.SetParameter("SourceFile", GValue(path));
  add.SetParameter("HasStopCondition", GValue(false));
  add.LoadParameters();
  const GOVSelectOperator all(GOVSelectOperator::kPushAll), invert(GOVSelectOperator::kNot),
      pop(GOVSelectOperator::kPop);
  const GOVSelectLayersByName draft({GString("Draft"), true});
  const GOVSelectOptionalContent hidden(GOVSelectOptionalContent::kInvisibleByDefault);
  const GOVRemoveEmptyLayers removeEmpty(false);
  const GOVChangeOCFlatten flatten(GOVChangeOCFlatten::kHiddenByDefault, true);
  const GOVDefaultRemove remove;
  // The object counts are in page order: first the page with Cover, then the added one with Draft.
  const struct {
    std::vector<const GOVisitorBase*> list;
    std::vector<std::int32_t> objects;  // that are left on each page
    // In the third row everything but Draft is selected, so flattening drops Cover's rectangle and
    // layer and leaves 0 and 1 objects with one layer. In the fourth, kPushAll and kPop enclose
    // the adding, after which Draft is selected again, and the result is the other way round. The
    // last row removes both hidden rectangles but no layer, so two layers remain.
    std::int32_t layers;
  } cases[] = {{{&removeEmpty, &add}, {1, 1}, 2},  // which ends behind it
               {{&removeEmpty, &add, &flatten}, {0, 0}, 0},
               {{&draft, &invert, &add, &flatten}, {0, 1}, 1},
               {{&draft, &all, &add, &pop, &flatten}, {1, 0}, 1},
               {{&hidden, &all, &add, &pop, &remove}, {0, 0}, 2}};
  for (const auto& row : cases) {
    SCOPED_TRACE(&row - cases);
    GOVTable table;
    for (const GOVisitorBase* visitor : row.list) table.AddVisitor(visitor->Clone());
    const auto document = Open(withLayer("Cover"));
    RunVisitors(*document, table);
    std::vector<std::int32_t> objects;
    for (std::int32_t i = 0; i < document->GetPageCount(); ++i)
      objects.push_back(document->GetPage(i)->GetContent()->GetObjectCount());
    EXPECT_EQ(objects, row.objects);
    // A document without layers may have no such object at all, so null counts as 0 layers.
    GOOCProperties* const layers = document->GetOCProperties();
    EXPECT_EQ(layers ? layers->GetGroups().GetCount() : 0, row.layers);
  }
  std::remove(path.c_str());
}

// Pages 1 and 3 are taken twice, which gives 1 + 2 * 2 = 5 pages. Source page 1 links to the name
// "end", which is page 3, and page 3 links back to page 1. In the result each link has to lead to
// its partner in the same copy: index 1 to 2 and 2 to 1, then 3 to 4 and 4 to 3.
TEST_F(GOVAddPagesTest, LinksLeadFromEachAddedPageToTheOthersOfItsCopy) {
  // Some programs tell the page's number.
  for (const auto& [first, last] : {std::pair{"101 0 R", "103 0 R"}, std::pair{"0", "2"}}) {
    SCOPED_TRACE(first);
    const std::string link = "annot /Subtype/Link/Rect[0 0 9 9]/Dest";
    // Page numbers in a destination count from 0, so "0" and "2" mean the same pages as the
    // references 101 and 103. They can't simply be kept: 0 has to become index 1 in the first copy
    // and index 3 in the second.
    const GPathName path = Save(*Open(link + "(end) & next & next & " + link + "[" + first +
                                      "/Fit] & root /Names<</Dests<</Names[(end)[" + last + "/Fit]]>>>>"));
    GOVAddPages add;
    add.SetParameter("InsertFromDocument", GValue(true));
    add.SetParameter("SourceFile", GValue(path));
    add.SetParameter("SourceFileAllPages", GValue(false));
    add.SetParameter("SourceFilePageRange", GValue(GRangeSet(GString("1,3"))));
    add.SetParameter("HasStopCondition", GValue(false));
    add.SetParameter("ExactNumber", GValue(std::int32_t{2}));
    add.LoadParameters();
    GOVTable table;
    table.AddVisitor(add.Clone());
    const auto document = Open("");
    RunVisitors(*document, table);
    std::remove(path.c_str());
    ASSERT_EQ(document->GetPageCount(), 5);
    // Expects an array that starts with a page dictionary, so the named destination and the bare
    // page number must both have been turned into explicit references.
    const auto whereTo = [&](std::int32_t page) {
      const GADict link = GADict::FromObject(document->GetPage(page)->GetGAObject().GetArray("Annots"_name).GetAt(0));
      return document->GetPageIndexOfPage(GADict::FromObject(link.GetArray("Dest"_name).GetAt(0)));
    };
    EXPECT_EQ((std::vector{whereTo(1), whereTo(2), whereTo(3), whereTo(4)}), (std::vector{2, 1, 4, 3}));
  }
}

// Adds the pages of the file once behind the last page, as no stop condition is set.
void AddAllPagesOf(const GPathName& path, GOVTable& table) {
  GOVAddPages add;
  add.SetParameter("InsertFromDocument", GValue(true));
  add.SetParameter("SourceFile", GValue(path));
  add.SetParameter("HasStopCondition", GValue(false));
  add.LoadParameters();
  table.AddVisitor(add.Clone());
}

// A form that asks viewers to draw its fields would have them do so with those of the other one, too.
TEST_F(GOVAddPagesTest, FieldsThatViewersDrawAreDrawnBesideAFormThatIs) {
  // Objects 10, 12, 13, 14, 15 and 17 become fields[0] to fields[5] below: a text field whose
  // appearance is an empty stream, a signature, a push button without any appearance, two check
  // boxes and a radio button. The first check box has a plain dictionary where a stream belongs,
  // and the second keeps its /N dictionary in an object of its own.
  const auto withFields = [](const std::string& form, const std::string& field) {
    return "page /Annots[10 0 R 12 0 R 13 0 R 14 0 R 15 0 R 17 0 R] & "
           "root /AcroForm<</Fields[10 0 R 12 0 R 13 0 R 14 0 R 15 0 R 17 0 R]"
           "/DA(/F 9 Tf)/DR<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>" +
           form + ">> & obj 10 <</Subtype/Widget/FT/Tx/T(a)/V(text)/Rect[0 0 90 20]/AP<</N 11 0 R>>" + field +
           ">> & stream 11 <</Subtype/Form/BBox[0 0 90 20]>> & obj 12 <</Subtype/Widget/FT/Sig/T(s)/Rect[0 30 90 50]>> "
           "& obj 13 <</Subtype/Widget/FT/Btn/Ff 65536/T(b)/MK<</CA(Go)>>/Rect[0 60 90 80]>> & obj 14 <</Subtype/Widget"
           "/FT/Btn/T(c)/V/On/AS/On/AP<</N<</On<<>>>>>>/Rect[0 90 20 110]>> "  // so LaTeX writes it
           // and PDFBox this
           "& obj 15 <</Subtype/Widget/FT/Btn/T(d)/V/On/AS/On/AP<</N 16 0 R>>/Rect[0 120 20 140]>> & obj 16 <</On 11 0 "
           "R>> & obj 17 <</Subtype/Widget/FT/Btn/Ff 49152/T(e)/V/On/AS/On/MK<</BC[0]>>/AP<</N<</On 11 0 R>>>>"
           "/Rect[0 150 20 170]>>";
  };
  // canBeDrawn tells whether the fields can be drawn during the run, so that viewers need not be
  // asked. In the second row a format script decides which text the field shows, so there the
  // request to viewers has to stay.
  struct {
    const char *ofDocument, *ofAdded, *field;
    bool canBeDrawn;
  } const kCases[] = {{"", "/NeedAppearances true", "", true},
                      {"", "/NeedAppearances true", "/AA<</F<</S/JavaScript/JS(f())>>>>", false},
                      {"/NeedAppearances true", "", "", true}};
  for (const auto& [ofDocument, ofAdded, more, canBeDrawn] : kCases) {
    GOVTable table;
    AddAllPagesOf(Save(*Open(withFields(ofAdded, more))), table);
    const auto document = Open(withFields(ofDocument, ""));
    RunVisitors(*document, table);
    ASSERT_EQ(document->GetPageCount(), 2);
    EXPECT_EQ(GOVWrittenField::AreDrawnByViewers(document->GetGADocRef()), !canBeDrawn);
    // Looks at the page whose form asked viewers to draw its fields: the added page if ofAdded is
    // set, otherwise the document's own.
    const GSharedObject<GOPage> page = document->GetPage(*ofAdded ? 1 : 0);
    const GTable<GSharedObject<GOAnnotation>>& fields = page->GetAnnotations();
    GAStream look;
    ASSERT_TRUE(fields[0]->GetAppearanceStream(GOAnnotation::kNormal, GBuffer(), look));
    // The text field came with an empty stream, so its appearance shows the value only if it was
    // drawn anew.
    EXPECT_EQ(GOVWrittenField(*fields[0]).IsShownBy(look), canBeDrawn);
    EXPECT_TRUE(fields[2]->GetAppearanceStream(GOAnnotation::kNormal, GBuffer(), look));
    EXPECT_TRUE(fields[3]->GetAppearanceStream(GOAnnotation::kNormal, GBuffer("On"), look));
    // The radio button came with an appearance for On alone, so the one for Off has to be made.
    EXPECT_TRUE(fields[5]->GetAppearanceStream(GOAnnotation::kNormal, GBuffer("Off"), look));
    // When the fields are drawn, a direct dictionary takes the place of object 16. When drawing is
    // left to viewers, the reference stays.
    EXPECT_EQ(fields[4]->GetDictionary().GetDict("AP"_name).Get("N"_name).IsIndirect(), !canBeDrawn);
  }
}

// Two encrypted copies are made that differ only in whether extraction is allowed. Both open
// without a password, because the one for users is empty. The document has one page and is to have
// two, so a refusal leaves the count at 1.
TEST_F(GOVAddPagesTest, TakesNothingFromAFileThatForbidsCopying) {
  const std::string plain = Save(*Open("0 0 9 9 re f")).GetNative();
  // Gives the page count and the findings as one string. What CheckSettings() says ahead of the
  // run is handed out through complaint.
  const auto addFrom = [&](const std::string& path, GString& complaint) {
    GOVAddPages add;
    add.SetParameter("InsertFromDocument", GValue(true));
    add.SetParameter("SourceFile", GValue(GPathName(path)));
    add.SetParameter("NumOfPages", GValue(std::int32_t{2}));
    add.LoadParameters();
    add.CheckSettings(complaint);
    GOVTable table;
    table.AddVisitor(add.Clone());
    const auto document = Open("");
    const std::string findings = RunVisitors(*document, table).GetText();
    return std::to_string(document->GetPageCount()) + " pages, " + findings;
  };
  for (const char* allowed : {"n", "y"}) {
    const std::string locked = plain + allowed + ".pdf";
    const std::string command = "qpdf --encrypt '' owner 128 --use-aes=y --modify=none --extract=";
    ASSERT_EQ(std::system((command + allowed + " -- " + plain + ' ' + locked).c_str()), 0);
    GString complaint;
    const std::string result = addFrom(locked, complaint);
    if (*allowed == 'y') {
      EXPECT_EQ(result, "2 pages, ");
      EXPECT_TRUE(complaint.IsEmpty());
    } else {
      EXPECT_EQ(result, "1 pages, No pages added: the PDF file does not allow its content to be copied");
      // CheckSettings() leaves the %1 in its text, without a line number filled in.
      EXPECT_EQ(complaint.ToUTF8(), "Line %1: PDF does not allow its content to be copied");
    }
  }
}

// The file is written anew for each row. It has no cross-reference table and one intact page,
// followed by whatever arrived of the second. /Count promises two pages in every row.
TEST_F(GOVAddPagesTest, TellsThatAFileWhichArrivedInPartLacksPages) {
  const GPathName path = folder_ / "half.pdf";
  // What matters is whether each object that the page refers to is in the file. One of two content
  // streams is not enough. An empty array lacks nothing, and neither does an object 5 that is
  // there and says null, although PDF reads a reference to an absent object as null, too.
  const std::pair<const char*, bool> kSecondPages[] = {
      {"", false},
      {"4 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]/Contents 5 0 R>> endobj\n", false},
      {"4 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]/Contents[5 0 R 6 0 R]>> endobj\n", false},
      {"4 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]/Contents[]>> endobj\n", true},
      {"4 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]/Contents[5 0 R 6 0 R]>> endobj\n"
       "5 0 obj <</Length 0>> stream\n\nendstream endobj\n",
       false},
      {"4 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]/Contents[null 5 0 R]>> endobj\n5 0 obj null endobj\n",
       true},
  };
  for (const auto& [second, hasArrived] : kSecondPages) {
    WriteTestFile(path, std::string("%PDF-1.3\n1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj\n"
                                    "2 0 obj <</Type/Pages/Count 2/Kids[3 0 R 4 0 R]>> endobj\n"
                                    "3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>> endobj\n") +
                            second + "trailer <</Root 1 0 R>>\n");
    GOVTable table;
    AddAllPagesOf(path, table);
    const auto document = Open("");
    EXPECT_EQ(RunVisitors(*document, table).GetText(),
              hasArrived ? "" : "The PDF file is damaged and lacks pages that were to be added")
        << second;
    // The intact page is added in either case, so the count is 1 + 2 if everything arrived and 1 +
    // 1 if not.
    EXPECT_EQ(document->GetPageCount(), hasArrived ? 3 : 2) << second;
  }
}
