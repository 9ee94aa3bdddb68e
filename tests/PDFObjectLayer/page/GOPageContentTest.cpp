/*
 * Checks how a page's content is read, visited, changed and written back to its dictionary. The
 * tests load a small page and compare raw dictionary entries, stored text or the string of letters
 * that PageStory gathers on a visit. Content is parsed on demand and stays with the page until it
 * is released. A change lives only in that loaded content until UpdateContent writes it, hence the
 * order of edit, update and look.
 */
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "pdf-core/objects/GAStream.h"
#include "tests/PDFObjectLayer/TestVisitor.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

constexpr GOObjectTypeSet kWantsElements = GOObjectTypeSet::Of(GOObjectKind::kElement);

// A whole visit with its order and nesting becomes one string: "([ee]a)" is a page whose loaded
// content holds two elements, followed by one annotation.
struct PageStory : TestVisitor {
  using TestVisitor::TestVisitor;
  std::string story;
  void BeginPage(GOPage&) override { story += "("; }
  void BeginPageContent(GOPageContent&) override { story += "["; }
  void VisitElement(GOElement&) override { story += "e"; }
  void EndPageContent(GOPageContent&) override { story += "]"; }
  void VisitAnnotation(GOAnnotation&) override { story += "a"; }
  void EndPage(GOPage&) override { story += ")"; }
};

class GOPageContentTest : public ContentTest {
 protected:
  std::string Story(const GOObjectTypeSet& kinds = kWantsElements, bool whileParsing = false) {
    PageStory visitor(kinds);
    visitor.GetProcessingStrategy().SetParseWhileVisiting(whileParsing);
    Page().Accept(visitor);
    // One "!" is added for each failure that the visitor counted.
    return visitor.story + std::string(visitor.failures, '!');
  }
  GAObject Entry(const GInternedName& key) { return Page().GetGAObject().Get(key); }
};

TEST_F(GOPageContentTest, ParsesOnlyForVisitorsThatWantContent) {
  GOPage& page = Load("0 0 9 9 re f 0 0 m 9 9 l S", "", "", "/Annots [<< /Subtype /Text /Rect [0 0 1 1] >>]");
  // The stories build on each other. A visitor that wants no elements causes no parsing. Parsing
  // while visiting hands out both elements without brackets, and the page keeps no content from
  // it. The plain visit then loads one that stays, so the last story has brackets although it asks
  // for parsing while visiting.
  EXPECT_EQ(Story(GOObjectTypeSet::Of(GOObjectKind::kPage)), "(a)");
  EXPECT_EQ(Story(kWantsElements, true), "(eea)");
  EXPECT_EQ(page.GetLoadedContent(), nullptr);
  EXPECT_EQ(Story(), "([ee]a)");
  EXPECT_EQ(Story(kWantsElements, true), "([ee]a)");
  page.ReleaseContent();
  EXPECT_EQ(page.GetLoadedContent(), nullptr);

  page.GetGAObject().Remove("Contents"_name);
  EXPECT_EQ(Story(), "([]a)");
  EXPECT_TRUE(page.IsContentComplete());
}

TEST_F(GOPageContentTest, ABrokenContentIsVisitedButNeverWritten) {
  const std::string text = "0 0 9 9 re f /Missing Do 0 0 m 9 9 l S";
  GOPage& page = Load(text);
  // The fill before the missing XObject is visited, the stroke behind it is not. The second visit
  // has to report the failure again, or the shortened content would pass for the whole one.
  EXPECT_EQ(Story(), "([e])!");
  EXPECT_EQ(Story(), "([e])!");
  EXPECT_EQ(GetThrownCode([&] { page.GetContent(); }), GOCode::kXObjectMissing);
  EXPECT_EQ(Rewrite(), text);

  page.ReleaseCaches();
  const GAArray numbers(Doc());
  numbers.Append(GANumber(Doc(), 1));
  page.GetGAObject().Put("Contents"_name, numbers);
  EXPECT_EQ(Story(), "([])!");
  EXPECT_FALSE(page.IsContentComplete());
}

TEST_F(GOPageContentTest, WritesOnlyWhatWasModified) {
  GOPage& page = Load("% old\n/A MP /B MP", "", "", "/PieceInfo << >>");
  const GAObject old = Entry("Contents"_name);
  GOContent& content = *page.GetContent();
  page.UpdateContent(true);
  EXPECT_EQ(Entry("Contents"_name), old);

  content.DeleteObjectAtIndex(0);
  page.ReleaseContent();  // must not lose the change
  page.UpdateContent(true);
  EXPECT_EQ(StoredContent().find("/A"), std::string::npos);
  EXPECT_NE(StoredContent().find("/B MP"), std::string::npos);
  EXPECT_TRUE(GAStream::FromObject(Entry("Contents"_name)).GetDict().Contains("Filter"_name));
  EXPECT_FALSE(Entry("LastModified"_name).IsNull());
  // The reference outlives ReleaseContent because modified content is kept; the flag is cleared
  // once the update has written it.
  EXPECT_FALSE(content.IsModified());
  ExpectSound(Save(*document_));
}

// As tickets do, or letters: what they share is changed on each page by itself.
TEST_F(GOPageContentTest, PagesGoOnSharingContentsThatComeOutAlike) {
  constexpr int kPages = 5;
  constexpr int kOther = 3;  // which is changed in another place
  const std::string font = "/Font << /F << /Subtype /Type1 /BaseFont /Helvetica >> >>";
  std::string letterhead = "q ";
  for (int i = 0; i < 100; ++i) letterhead += "BT /F 9 Tf 9 " + std::to_string(i) + " Td (a) Tj ET\n";
  std::vector<TestPage> pages = {{letterhead + "Q ", font}};
  for (int i = 1; i < kPages; ++i) pages.push_back({"BT /F 9 Tf 9 -" + std::to_string(i) + " Td (b) Tj ET ", font});
  LoadPages(pages);
  const GAObject shared = Entry("Contents"_name);
  // Pages 1 to 4 get the stream of page 0 in front of their own: 100 texts plus one make 101
  // objects, while page 0 has 100.
  for (int i = 1; i < kPages; ++i) {
    const GADict page = Page(i).GetGAObject();
    const GAArray parts(Doc());
    parts.Append(shared);
    parts.Append(page.Get("Contents"_name));
    page.Put("Contents"_name, parts);
  }
  const auto change = [&](int page, int object) {
    Page(page).GetContent()->DeleteObjectAtIndex(object);
    Page(page).UpdateContent(true);
    return StoredContent(page);
  };
  const auto getPart = [&](int page, int part) {
    return Page(page).GetGAObject().GetArray("Contents"_name).GetAt(part);
  };

  std::vector<std::string> written;
  // Page 3 loses object 2 and the others object 1, so the shared part comes out alike on pages 0,
  // 1, 2 and 4.
  for (int i = 0; i < kPages; ++i) written.push_back(change(i, i == kOther ? 2 : 1));
  EXPECT_TRUE(Entry("Contents"_name).Is(kGAStream));
  EXPECT_EQ(getPart(1, 0), getPart(2, 0));
  EXPECT_EQ(getPart(1, 0), getPart(4, 0));
  EXPECT_NE(getPart(1, 1), getPart(2, 1));

  // They are as separate as they were.
  const std::string again = change(2, 1);
  EXPECT_NE(again, written[2]);
  for (int i = 0; i < kPages; ++i) EXPECT_EQ(StoredContent(i), i == 2 ? again : written[i]) << i;
  const auto saved = Save(*document_);
  ExpectSound(saved);
  ReloadPages();
  // Page 0 has 100 - 1 = 99 objects, page 2 after two deletions 101 - 2 = 99, and the others 101 -
  // 1 = 100.
  for (int i = 0; i < kPages; ++i) EXPECT_EQ(Page(i).GetContent()->GetObjectCount(), i == 0 || i == 2 ? 99 : 100) << i;
}

TEST_F(GOPageContentTest, AFailedWritingLeavesContentsAndResources) {
  struct Unwritable : GOContentObject {
    std::unique_ptr<GOContentObject> Clone(GOCloneStrategy&) const override { return nullptr; }
    void Accept(GOVisitor& visitor) override {
      visitor.Guard([] { throw GAbortException(); });
    }
  };
  GOPage& page = Load("/X Do", "/XObject << /X 10 0 R >>", FormObject(10, ""));
  page.GetContent()->ReplaceObject(ObjectAt(0), std::make_unique<Unwritable>());
  EXPECT_THROW(page.UpdateContent(false), GAbortException);
  EXPECT_EQ(StoredContent(), "/X Do");
  // The loaded content no longer uses X but the stored one still does, so the resource has to
  // survive the failed update.
  EXPECT_TRUE(GADict::FromObject(Entry("Resources"_name)).GetDict("XObject"_name).Contains("X"_name));
  EXPECT_TRUE(page.GetContent()->IsModified());
}

TEST_F(GOPageContentTest, AlternateContentsComeAndGoWithoutAChange) {
  GOPage& page = Load("0 0 9 9 re f");
  const GAObject contents = Entry("Contents"_name), resources = Entry("Resources"_name);
  const bool wasModified = Doc().IsModified();
  GOPageContent other(&page);
  other.AppendObject(std::make_unique<GOMark>("Other"_name, GOMark::kPoint));
  // The second call finds an alternate in place and must not take it for the original, or
  // restoring would bring back the wrong content.
  for (int twice = 0; twice < 2; ++twice) page.SetAlternateContents(other);
  GBuffer shown;
  GAStream::FromObject(Entry("Contents"_name)).GetDecodedData(shown);
  EXPECT_NE(shown.View().find("/Other MP"), std::string::npos);
  EXPECT_EQ(StoredContent(), "0 0 9 9 re f");
  page.RestoreOriginalContents();
  EXPECT_EQ(Entry("Contents"_name), contents);
  EXPECT_EQ(Entry("Resources"_name), resources);
  EXPECT_FALSE(page.GetViewModeSupport().IsValid());
  EXPECT_EQ(Doc().IsModified(), wasModified);

  // A content that was read under the other view brings its new resources to the page.
  page.SetAlternateContents(other);
  page.ReleaseCaches();
  // The page reads its own fill here, not the mark that is shown. The alpha needs an ExtGState, so
  // the update has to end the alternate view and leave that entry in the page's resources.
  ObjectAt<GOElement>(0).SetFillAlpha(0.5);
  page.UpdateContent(false);
  EXPECT_FALSE(page.GetViewModeSupport().IsValid());
  EXPECT_EQ(GADict::FromObject(Entry("Resources"_name)).GetDict("ExtGState"_name).GetCount(), 1);
}

TEST_F(GOPageContentTest, AVisitorKeepsNoClipsOfPagesBehindIt) {
  GOPage& page = Load("0 0 5 5 re W n 0 0 9 9 re f");
  PageStory visitor(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kEverything));
  page.Accept(visitor);
  const GSharedObject<GOClippingObject> clip = ObjectAt<GOElement>(0).GetClipping();
  page.ReleaseContent();
  // The visitor is still alive here. A count of 1 means that the local pointer is the last owner.
  EXPECT_EQ(clip->GetRefCount(), 1);
  EXPECT_EQ(clip->GetParent(), nullptr);
}

}  // namespace
