/*
 * Checks what a page tells about itself and what changing it does: boxes, rotation and scale,
 * annotations, copies, visitors and transparency groups. Most tests build a document from a few
 * dictionary entries for the page and its parent node, call GOPage and look at both its answers
 * and the raw dictionary. Values can be inherited from the node or fall back to other boxes, so an
 * answer often differs from the page's own entry. The current page and document are kept in
 * GOContextStack, which has to be empty again after each guard or visit.
 */
#include "PDFObjectLayer/page/GOPage.h"

#include <cmath>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOException.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"
#include "tests/PDFObjectLayer/TestCloneStrategy.h"
#include "tests/PDFObjectLayer/TestVisitor.h"

namespace {

using GOPageTest = ObjectModelTest;

// The order has to match the columns of the table below and the letters "MCATB".
constexpr GOPage::PageBoxType kBoxes[] = {GOPage::kMediaBox, GOPage::kCropBox, GOPage::kArtBox, GOPage::kTrimBox,
                                          GOPage::kBleedBox};

std::string ToText(const GRect& box) {
  char text[100];
  std::snprintf(text, sizeof(text), "%g %g %g %g", box.x0, box.y0, box.x1, box.y1);
  return text;
}

TEST_F(GOPageTest, BoxesAreInheritedAndStandInForEachOther) {
  // In the second case the media box has its corners swapped and is put in order. The crop box is
  // inherited from the node but the art box is not, so art falls back to crop, "0 0 500 500".
  // Entries that aren't arrays count as absent, and the parent's box is used. An array with a
  // wrong element is present but reads as empty.
  const struct {
    const char* page;
    const char* node;
    const char* boxes[5];  // media, crop, art, trim, bleed
    const char* present;   // first letters
  } cases[] = {
      {"/MediaBox [0 0 612 792]", "", {"0 0 612 792", "0 0 612 792", "0 0 612 792", "0 0 612 792", "0 0 612 792"}, "M"},
      {"/MediaBox [612 792 0 0] /TrimBox [9 9 600 700]",
       "/CropBox [0 0 500 500] /ArtBox [1 1 2 2]",
       {"0 0 612 792", "0 0 500 500", "0 0 500 500", "9 9 600 700", "0 0 500 500"},
       "MCT"},
      {"/CropBox 7 /BleedBox /None",
       "/MediaBox [0 0 9 9]",
       {"0 0 9 9", "0 0 9 9", "0 0 9 9", "0 0 9 9", "0 0 9 9"},
       "M"},
      {"", "", {"0 0 0 0", "0 0 0 0", "0 0 0 0", "0 0 0 0", "0 0 0 0"}, ""},
      {"/MediaBox [0 0 (x)]", "", {"0 0 0 0", "0 0 0 0", "0 0 0 0", "0 0 0 0", "0 0 0 0"}, "M"},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.page);
    const auto document = OpenPage(test.page, test.node);
    const auto page = document->GetPage(0);
    std::string present;
    for (int i = 0; i < 5; ++i) {
      EXPECT_EQ(ToText(page->GetBox(kBoxes[i])), test.boxes[i]) << i;
      if (page->HasBox(kBoxes[i])) present += "MCATB"[i];
    }
    EXPECT_EQ(present, test.present);
  }
  const auto document = OpenPage("/MediaBox [0 0 612 792] /TrimBox [700 0 800 100] /BleedBox [600 0 800 100]");
  const auto page = document->GetPage(0);
  // With true the box is cut to the media box: trim starts at 700, beyond 612, and nothing is
  // left, while bleed keeps 600 to 612.
  EXPECT_EQ(ToText(page->GetBox(GOPage::kTrimBox, true)), "0 0 0 0");
  EXPECT_EQ(ToText(page->GetBox(GOPage::kBleedBox, true)), "600 0 612 100");
  // Fallbacks in a ring end at the media box.
  GOPage::BoxFallbacks ring;
  // Art already falls back to crop, so this closes the ring.
  ring.Set(GOPage::kCropBox, GOPage::kArtBox);
  page->SetBoxFallbacks(ring);
  EXPECT_EQ(ToText(page->GetBox(GOPage::kCropBox)), "0 0 612 792");
}

TEST_F(GOPageTest, ABoxThatIsSetBringsTheOthersIntoLine) {
  struct Log final : GReceiver<GPair<GSharedObject<GOPage>, GOPage::PageBoxType>> {
    Log() { Subscribe(kGODidChangePageBox); }
    void Receive(std::intptr_t, const GPair<GSharedObject<GOPage>, GOPage::PageBoxType>& message) override {
      boxes.push_back(message.second);
    }
    std::vector<GOPage::PageBoxType> boxes;
  } log;
  auto document = OpenPage("/MediaBox [0 0 612 792] /CropBox [0 0 612 792] /TrimBox [550 550 600 600]");
  auto page = document->GetPage(0);
  page->SetBox(GOPage::kMediaBox, {0, 0, 500, 500}, true);
  EXPECT_EQ(ToText(page->GetBox(GOPage::kCropBox)), "0 0 500 500");
  EXPECT_FALSE(page->HasBox(GOPage::kTrimBox));
  // One message goes out for each box that changed: crop was cut to the new media box, and trim,
  // which starts at 550, lay outside and was removed.
  EXPECT_EQ(log.boxes, (std::vector{GOPage::kMediaBox, GOPage::kCropBox, GOPage::kTrimBox}));

  document = OpenPage("/MediaBox [0 0 612 792]");
  page = document->GetPage(0);
  page->SetBox(GOPage::kTrimBox, {-10, 0, 612, 792}, true);
  EXPECT_EQ(ToText(page->GetBox(GOPage::kMediaBox)), "-10 0 612 792");

  // It loses nothing on the other sides, where there may be marks.
  document = OpenPage("/MediaBox [0 0 612 792] /CropBox [50 50 500 700]");
  page = document->GetPage(0);
  page->SetBox(GOPage::kTrimBox, {-10, 50, 500, 700}, true);
  EXPECT_EQ(ToText(page->GetBox(GOPage::kMediaBox)), "-10 0 612 792");

  // Boxes that show nothing of the page don't pull it to where they are.
  document = OpenPage("/MediaBox [0 0 200 200] /CropBox [400 400 500 500] /ArtBox [200 0 300 99]");
  page = document->GetPage(0);
  page->SetBox(GOPage::kTrimBox, {10, 10, 250, 99}, true);
  // The media box takes in trim, which ends at 250, and art, which ends at 300, but not the crop
  // box at 400.
  EXPECT_EQ(ToText(page->GetBox(GOPage::kMediaBox)), "0 0 300 200");
  page->SetBox(GOPage::kMediaBox, {0, 99, 200, 200}, true);
  // Trim ends at 99, just where the new media box begins. Touching an edge leaves no area, so the
  // box goes.
  EXPECT_FALSE(page->HasBox(GOPage::kTrimBox));

  // A crop box that stands in the page tree goes as well, and other pages keep theirs.
  document = Open(
      "1 0 obj << /Type /Catalog /Pages 2 0 R >> endobj 2 0 obj << /Type /Pages /Count 2 /Kids [3 0 R 4 0 R] "
      "/MediaBox [0 0 9 9] /CropBox [1 1 5 5] >> endobj 3 0 obj << /Type /Page /Parent 2 0 R >> endobj "
      "4 0 obj << /Type /Page /Parent 2 0 R >> endobj");
  document->GetPage(0)->RemoveBox(GOPage::kCropBox);
  EXPECT_FALSE(document->GetPage(0)->HasBox(GOPage::kCropBox));
  EXPECT_EQ(ToText(document->GetPage(1)->GetBox(GOPage::kCropBox)), "1 1 5 5");
}

TEST_F(GOPageTest, AnAlternateCropBoxLeavesNoTrace) {
  for (const char* own : {"/CropBox [1 2 3 4]", ""}) {
    SCOPED_TRACE(own);
    const auto document = OpenPage(std::string("/MediaBox [0 0 9 9] ") + own);
    const auto page = document->GetPage(0);
    const GRect before = page->GetBox(GOPage::kCropBox);
    page->SetAlternateCropBox({5, 5, 6, 6});
    // The second call must keep the box saved by the first, or restoring would bring back an
    // alternate one. Until then the raw entry holds the new box, while GetBox and HasBox answer
    // for the original.
    page->SetAlternateCropBox({5, 5, 7, 7});
    EXPECT_EQ(page->GetGAObject().GetArray("CropBox"_name).GetNumberAt(2).GetInteger(), 7);
    EXPECT_EQ(page->GetBox(GOPage::kCropBox), before);
    EXPECT_EQ(page->HasBox(GOPage::kCropBox), *own != 0);
    page->RestoreOriginalCropBox();
    EXPECT_EQ(page->GetBox(GOPage::kCropBox), before);
    EXPECT_EQ(page->GetGAObject().Contains("CropBox"_name), *own != 0);
    EXPECT_FALSE(page->GetGAObject().Contains("NVRL:ViewModeSupport"_name));
    EXPECT_FALSE(document->GetGADocRef().IsModified());
  }
}

TEST_F(GOPageTest, PagesAreDisplayedTurnedAndScaled) {
  // With /Rotate 90, x becomes y and y becomes 612 - x, so the corner (612, 0) moves to the
  // origin. A user unit of 2 doubles this to 1224 - 2x, but 0.5 is ignored. In the shifted box, x
  // is y - 10 and y is 642 - x, which keeps the lower left corner of the turned page at (10, 20).
  const struct {
    const char* entries;
    GMatrix display;
    GOPage::Orientation orientation;
  } cases[] = {
      {"/MediaBox [0 0 612 792]", {1, 0, 0, 1, 0, 0}, GOPage::kPortrait},
      {"/MediaBox [0 0 612 792] /Rotate 90", {0, -1, 1, 0, 0, 612}, GOPage::kLandscape},
      {"/MediaBox [0 0 612 792] /Rotate -90", {0, 1, -1, 0, 792, 0}, GOPage::kLandscape},
      {"/MediaBox [0 0 612 792] /Rotate 180", {-1, 0, 0, -1, 612, 792}, GOPage::kPortrait},
      {"/MediaBox [0 0 612 792] /Rotate 720", {1, 0, 0, 1, 0, 0}, GOPage::kPortrait},
      {"/MediaBox [0 0 612 792] /Rotate 90 /UserUnit 2", {0, -2, 2, 0, 0, 1224}, GOPage::kLandscape},
      {"/MediaBox [10 20 622 812] /Rotate 90", {0, -1, 1, 0, -10, 642}, GOPage::kLandscape},
      {"/MediaBox [0 0 500 500] /UserUnit 0.5", {1, 0, 0, 1, 0, 0}, GOPage::kSquare},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.entries);
    const auto document = OpenPage(test.entries);
    const auto page = document->GetPage(0);
    EXPECT_TRUE(GMatrix::IsClose(page->GetDefaultMatrix(), test.display));
    EXPECT_EQ(page->GetOrientation(GOPage::kMediaBox), test.orientation);
    {
      const auto guard = GOContextGuard::GOContextGuardPage(page.Get());
      EXPECT_EQ(GOContextStack::GetCurrentPage(), page.Get());
      EXPECT_EQ(GOContextStack::GetDisplayMatrix(), page->GetDefaultMatrix());
      EXPECT_DOUBLE_EQ(GOContextStack::UserToDisplayLength(10), 10 * page->GetUserUnit());
      const auto form = GOContextGuard::GOContextGuardMatrix(GMatrix::Scaling(3, 3));
      // The form's matrix works on top of the page's: with user unit u, 30u / (3u) = 10.
      EXPECT_DOUBLE_EQ(GOContextStack::DisplayToUserLength(30 * page->GetUserUnit()), 10);
    }
    EXPECT_EQ(GOContextStack::GetCurrentPage(), nullptr);
    EXPECT_TRUE(GOContextStack::GetDisplayMatrix().IsIdentity());
  }

  const auto document = OpenPage("/MediaBox [0 0 612 792] /Rotate /Wrong", "/Rotate 180");
  const auto page = document->GetPage(0);
  // The page's own entry is a name and not a number, so the parent's value is used.
  EXPECT_EQ(page->GetRotation(), 180);
  page->SetRotation(-90);
  EXPECT_EQ(page->GetRotation(), 270);
  double unit = 0;
  EXPECT_FALSE(page->ReadUserUnit(unit));
  EXPECT_EQ(unit, 1);

  // Moving everything a little to the right as displayed.
  page->TransformBoxes(GMatrix::Translation(10, 0), true);
  // At 270 degrees the displayed x is 792 - y. Moving by 10 to the right therefore takes 10 from y
  // and leaves x alone.
  EXPECT_TRUE(GRect::IsEqual(page->GetBox(GOPage::kMediaBox), {0, -10, 612, 782}));
}

TEST_F(GOPageTest, AnnotationsComeInTheOrderOfThePage) {
  const auto document = OpenPage("/Annots [<< /Subtype /Text >> null 7 << /Rect [0 0 1 1] >> 4 0 R]");
  const auto page = document->GetPage(0);
  // null, 7 and the reference don't count. The dictionary without a Subtype does, as a custom
  // annotation.
  EXPECT_EQ(page->GetAnnotationCount(), 2);
  ASSERT_EQ(page->GetAnnotations().GetCount(), 2);
  EXPECT_EQ(page->GetAnnotation(0).GetKind(), GOAnnotation::kText);
  EXPECT_EQ(page->GetAnnotation(1).GetKind(), GOAnnotation::kCustom);
  EXPECT_EQ(page->GetAnnotation(1).GetPage(), page.Get());

  const GADoc& doc = document->GetGADocRef();
  const GADict dict(doc, kGAIndirect);
  dict.Put("Subtype"_name, GAName(doc, "Link"_name));
  const auto link = GMakeShared<GOAnnotation>(dict);
  page->AddAnnotation(link);
  EXPECT_EQ(&page->GetAnnotation(2), link.Get());
  EXPECT_EQ(page->GetAnnotationCount(), 3);
  EXPECT_TRUE(page->RemoveAnnotation(*link));
  EXPECT_FALSE(page->RemoveAnnotation(*link));
  EXPECT_EQ(page->GetAnnotations().GetCount(), 2);
}

TEST_F(GOPageTest, PagesWithOneListOfAnnotationsChangeTheirOwn) {
  const auto document = OpenPage("");
  const GADoc& doc = document->GetGADocRef();
  document->InsertBlankPage(1, {0, 0, 9, 9});
  const auto first = document->GetPage(0), second = document->GetPage(1);
  const GAArray list(doc, kGAIndirect);
  const GADict both(doc, kGAIndirect);
  list.Append(both);
  for (const auto& page : {first, second}) page->GetGAObject().Put("Annots"_name, list);
  // Both pages refer to one array, so the first needs an array of its own before it adds to it.
  first->AddAnnotation(GMakeShared<GOAnnotation>(GADict(doc, kGAIndirect)));
  EXPECT_EQ(first->GetAnnotationCount(), 2);
  EXPECT_EQ(second->GetAnnotationCount(), 1);
  // This is a new object around the same dictionary: annotations are matched by their dictionary,
  // not by the GOAnnotation.
  EXPECT_TRUE(second->RemoveAnnotation(*GMakeShared<GOAnnotation>(both)));
  EXPECT_EQ(first->GetAnnotationCount(), 2);
  EXPECT_EQ(second->GetAnnotationCount(), 0);
}

TEST_F(GOPageTest, AnAnnotationThatCameBeforeTheListLeavesIt) {
  const auto document = OpenPage("");
  const auto page = document->GetPage(0);
  const auto annotation = GMakeShared<GOAnnotation>(GADict(document->GetGADocRef(), kGAIndirect));
  page->AddAnnotation(annotation);
  // The annotation was added before the list was first asked for. It must appear once, and
  // removing it has to reach the list as well as the dictionary.
  EXPECT_EQ(page->GetAnnotations().GetCount(), 1);
  EXPECT_TRUE(page->RemoveAnnotation(*annotation));
  EXPECT_EQ(page->GetAnnotations().GetCount(), 0);
}

TEST_F(GOPageTest, ACopyReadsTheBoxesAsItsOriginalDid) {
  const auto document = OpenPage("/MediaBox [0 0 20 10] /BleedBox [1 1 19 9] /Rotate 90");
  auto page = document->GetPage(0);
  GOPage::BoxFallbacks fallbacks;
  fallbacks.Set(GOPage::kTrimBox, GOPage::kBleedBox);
  page->SetBoxFallbacks(fallbacks);
  TestCloneStrategy strategy(document->GetGADocRef());
  const auto copy = page->Clone(strategy);
  // Original and cache are dropped, so the copy can't lean on them for its boxes, rotation or
  // fallbacks.
  page.Reset();
  document->PurgePageCache();
  EXPECT_EQ(copy->GetPageIndex(), -1);
  // Trim falls back to bleed, [1 1 19 9]. Turned by 90 degrees, x becomes y and y becomes 20 - x,
  // which gives 1 to 9 and 1 to 19.
  EXPECT_TRUE(GRect::IsEqual(copy->GetBox(GOPage::kTrimBox, true, GOPage::kDisplaySpace), {1, 1, 9, 19}));
}

TEST_F(GOPageTest, VisitorsMayRemoveWhatTheyVisit) {
  // The first two callbacks throw on purpose. Each exception is counted as a failure and the visit
  // goes on, so the annotations and the end of the page are still reached.
  struct Visitor final : TestVisitor {
    void VisitDocument(GODocument& document) override {
      EXPECT_EQ(GOContextStack::GetCurrentDocument(), &document);
      throw GOException();
    }
    void BeginPage(GOPage& page) override {
      EXPECT_EQ(GOContextStack::GetCurrentPage(), &page);
      text += "begin ";
      throw GSimpleException();
    }
    void VisitAnnotation(GOAnnotation& annotation) override {
      text += annotation.GetKind() == GOAnnotation::kLink ? "link " : "other ";
      // This shortens the list during the walk; the second link must not be skipped because it
      // moved up.
      if (annotation.GetKind() == GOAnnotation::kLink) annotation.GetPage()->RemoveAnnotation(annotation);
    }
    void EndPage(GOPage&) override { text += "end"; }
    std::string text;
  } visitor;
  const auto document = OpenPage("/Annots [<< /Subtype /Link >> << /Subtype /Link >> << /Subtype /Ink >>]");
  document->Accept(visitor);
  const auto page = document->GetPage(0);
  page->Accept(visitor);
  EXPECT_EQ(visitor.text, "begin link link other end");
  EXPECT_EQ(visitor.failures, 2);
  EXPECT_EQ(page->GetAnnotationCount(), 1);
  EXPECT_EQ(GOContextStack::GetCurrentDocument(), nullptr);
}

TEST_F(GOPageTest, TransparencyGroups) {
  const auto document = OpenPage("/Group << /S /Other /K 1 >>");
  const auto page = document->GetPage(0);
  // The group's S is /Other, so its K doesn't count and removing a transparency group leaves the
  // entry alone.
  EXPECT_FALSE(page->HasTransparencyGroup());
  EXPECT_FALSE(page->IsKnockout());
  page->RemoveTransparencyGroup();
  EXPECT_TRUE(page->GetGAObject().Contains("Group"_name));
  page->SetKnockout(true);
  // Setting knockout makes a transparency group where there was none, and isolation stays off.
  EXPECT_TRUE(page->HasTransparencyGroup() && page->IsKnockout() && !page->IsIsolated());
  page->RemoveTransparencyGroup();
  EXPECT_FALSE(page->IsKnockout() || page->GetGAObject().Contains("Group"_name));
}

}  // namespace
