/*
 * Reads and writes annotation entries through GOAnnotation and compares them with the dictionary
 * below. The fixture also receives the two change messages and gathers them as text, so that a
 * test can check their order, key and page.
 */
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

class GOAnnotationEntriesTest : public ObjectModelTest, private GReceiver<GOAnnotChangeMessage> {
 protected:
  GOAnnotationEntriesTest() {
    Subscribe(kGOWillChangeAnnotation);
    Subscribe(kGODidChangeAnnotation);
  }
  GOAnnotation& Annotation(const std::string& entries) {
    document_ = OpenPage("/Annots [<< /Type /Annot " + entries + " >>]");
    page_ = document_->GetPage(0);
    // The result is a reference, so the fixture keeps the page and the document behind it.
    return page_->GetAnnotation(0);
  }
  void Receive(std::intptr_t key, const GOAnnotChangeMessage& message) override {
    changes_ +=
        std::to_string(key) + " " + std::string(message.key.View()) + " " + std::to_string(message.pageIndex) + ";";
  }

  std::unique_ptr<GODocument> document_;
  GSharedObject<GOPage> page_;
  std::string changes_;
};

TEST_F(GOAnnotationEntriesTest, ReadsWhatItWrote) {
  GOAnnotation& note = Annotation("/Subtype /Highlight /Rect [9 8 1 2] /Border [0 0 2] /CA 0.5");
  // The corners are in the wrong order in the file and come back sorted.
  EXPECT_EQ(note.GetRect(), (GRect{1, 2, 9, 8}));
  note.SetRect({1, 2, 3, 4});
  // One change sends two messages, the announcement first.
  EXPECT_EQ(changes_, "312 Rect 0;313 Rect 0;");
  EXPECT_EQ(note.GetRect(), (GRect{1, 2, 3, 4}));
  EXPECT_EQ(note.GetOpacity(), 0.5);

  GOAnnotation::Border border;
  EXPECT_TRUE(note.GetBorder(border));
  EXPECT_EQ(border.width, 2);
  border.dash = {3, 1};
  note.SetBorder(border);
  EXPECT_TRUE(note.GetBorder(border));
  EXPECT_EQ(border.dash.GetCount(), 2);

  GTable<GQuad> quads;
  EXPECT_FALSE(note.GetQuadPoints(quads));
  GQuad quad;
  GQuad::FromRect(quad, {0, 0, 10, 5});
  note.SetQuadPoints({quad});
  EXPECT_TRUE(note.GetQuadPoints(quads));
  ASSERT_EQ(quads.GetCount(), 1);
  EXPECT_TRUE(GRect::IsEqual(quads[0].GetBounds(), {0, 0, 10, 5}));
  // An empty table takes the entry away instead of leaving an empty array.
  note.SetQuadPoints({});
  EXPECT_FALSE(note.GetDictionary().Contains("QuadPoints"_name));

  GString title;
  EXPECT_FALSE(note.GetTitle(title));
  note.SetTitle(GString::FromUTF8("Größe"));
  EXPECT_TRUE(note.GetTitle(title));
  EXPECT_EQ(title.ToUTF8(), "Größe");
  EXPECT_EQ(GOAnnotation::GetKindDisplayName(GBuffer("Link")), GString("Hyperlink"));
  // Subtype names are compared with their case.
  EXPECT_EQ(GOAnnotation::GetKindDisplayName(GBuffer("link")), GString("Custom"));
}

TEST_F(GOAnnotationEntriesTest, LinksAreOpaque) {
  GOAnnotation& link = Annotation("/Subtype /Link /CA 0.5");
  EXPECT_EQ(link.GetOpacity(), 1);
  link.SetOpacity(0.25);
  // For a link neither reading nor setting opacity touches /CA.
  EXPECT_EQ(link.GetDictionary().GetNumber("CA"_name).GetDouble(), 0.5);
}

TEST_F(GOAnnotationEntriesTest, HidingKeepsTheFlagsOfTheAuthor) {
  GOAnnotation& note = Annotation("/Subtype /Text /F 4");
  // Reads the entry itself, which includes the hidden bit that GetFlags leaves out.
  const auto written = [&] { return note.GetDictionary().GetNumber("F"_name).GetInteger(); };
  note.HideForViewMode();
  // The second call must not take the hidden state for the author's flags: 4 + 2 = 6 is written,
  // and 4 is still what GetFlags tells.
  note.HideForViewMode();
  EXPECT_EQ(written(), 6);
  EXPECT_EQ(note.GetFlags(), 4);
  EXPECT_FALSE(document_->GetGADocRef().IsModified());
  // Flags set while hidden replace the author's 4, but the hidden bit stays, so 2 is written.
  note.SetFlags(0);
  EXPECT_EQ(written(), 2);
  EXPECT_EQ(note.GetFlags(), 0);
  EXPECT_TRUE(note.RestoreViewModeFlags());
  EXPECT_EQ(written(), 0);
  EXPECT_FALSE(note.GetDictionary().Contains(GInternedName("NVRL:ViewModeSupport")));
  // The first restore removed the saved entry, so there is nothing left to go back to.
  EXPECT_FALSE(note.RestoreViewModeFlags());
}

}  // namespace
