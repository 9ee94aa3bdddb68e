/*
 * Edits outlines through GOBookmark and checks after each step that parent, sibling and child
 * links and the counts agree. ToText does the check: it walks a tree, compares its links and
 * writes it as one line. Further tests read saved outlines with other programs, copy an outline
 * between documents, and edit damaged ones.
 */
#include "PDFObjectLayer/annotations/GOBookmark.h"

#include <sstream>

#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GAExceptions.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"
#include "tests/PDFObjectLayer/TestCloneStrategy.h"

namespace {

using Bookmark = GSharedObject<GOBookmark>;

class GOBookmarkTest : public ObjectModelTest {
 protected:
  // The objects must bring the outline as object 5. Given none, the catalog's reference leads
  // nowhere and GetOutlines(true) still has to yield a root.
  std::unique_ptr<GODocument> OpenOutline(const std::string& objects) {
    return Open(
        "1 0 obj << /Type /Catalog /Pages 2 0 R /Outlines 5 0 R >> endobj 2 0 obj << /Type /Pages /Count 1 "
        "/Kids [3 0 R] >> endobj 3 0 obj << /Type /Page /Parent 2 0 R /MediaBox [0 0 9 9] >> endobj " +
        objects);
  }
  // "title count(children)", and all links as they should be.
  static std::string ToText(const Bookmark& item) {
    std::ostringstream text;
    const GAObject title = item->GetDictionary().Get("Title"_name);
    // The root has no title, so its line starts with the count, as in "3(a0 b0 c0)".
    text << (title.Is(kGAString) ? GAString::FromObject(title).GetText().ToUTF8() : "") << item->GetCount();
    if (!item->GetFirst()) {
      EXPECT_FALSE(item->GetLast());
      return text.str();
    }
    text << '(';
    Bookmark previous;
    // Goes on until there is no next item, so it is meant for outlines that end.
    for (Bookmark child = item->GetFirst(); child; child = child->GetNext()) {
      EXPECT_EQ(child->GetParent(), item);
      EXPECT_EQ(child->GetPrevious(), previous);
      text << (previous ? " " : "") << ToText(child);
      previous = child;
    }
    // The walk must end at the item the parent names as its last.
    EXPECT_EQ(item->GetLast(), previous);
    text << ')';
    return text.str();
  }
  static Bookmark Make(GODocument& document, const char* title) {
    return GOObjectFactory::GetInstance()->CreateBookmark(document.GetGADocRef(), GString::FromUTF8(title));
  }
};

TEST_F(GOBookmarkTest, EveryChangeKeepsLinksAndCounts) {
  GODocument document;
  EXPECT_FALSE(document.GetOutlines(false));
  const Bookmark root = document.GetOutlines(true);
  EXPECT_EQ(document.GetOutlines(false), root);
  // New items belong to no parent until one of the calls below puts them into the tree.
  const Bookmark a = Make(document, "a"), b = Make(document, "b"), c = Make(document, "c"), d = Make(document, "d"),
                 e = Make(document, "e");
  root->AppendChild(*b);
  root->AppendChild(*c);
  root->PrependChild(*a);
  EXPECT_EQ(ToText(root), "3(a0 b0 c0)");
  b->AppendChild(*d);
  d->InsertBefore(*e);
  // An open item adds its visible descendants to those above: three items and the two under b make
  // 5.
  EXPECT_EQ(ToText(root), "5(a0 b2(e0 d0) c0)");
  // Closing turns the sign of b's count and takes its 2 from the root, 5 - 2 = 3.
  b->SetOpen(false);
  EXPECT_EQ(ToText(root), "3(a0 b-2(e0 d0) c0)");
  // Closing twice must not subtract twice, and opening an item without children changes nothing.
  b->SetOpen(false);
  a->SetOpen(true);
  EXPECT_EQ(ToText(root), "3(a0 b-2(e0 d0) c0)");
  d->RemovePrevious();
  // With e gone b has one child and is open again, so the root has 3 + 1.
  EXPECT_EQ(ToText(root), "4(a0 b1(d0) c0)");  // what changes opens
  EXPECT_FALSE(e->GetParent() || e->GetNext() || e->GetPrevious());
  b->RemoveFirstChild();
  EXPECT_EQ(ToText(root), "3(a0 b0 c0)");
  d->AppendChild(*e);
  // d brings its child e along, which raises the root from 3 to 5.
  b->InsertAfter(*d);
  EXPECT_EQ(ToText(root), "5(a0 b0 d1(e0) c0)");
  d->RemoveNext();
  EXPECT_EQ(ToText(root), "4(a0 b0 d1(e0))");
  root->RemoveLastChild();
  EXPECT_EQ(ToText(root), "2(a0 b0)");
  a->AppendChild(*d);
  // Children cannot move to their own parent or to anything below it, as the tree would then form
  // a ring. All three calls must leave it as it was.
  EXPECT_FALSE(root->MoveChildrenTo(*root));
  EXPECT_FALSE(root->MoveChildrenTo(*e));
  EXPECT_FALSE(a->MoveChildrenTo(*d));
  EXPECT_EQ(ToText(root), "4(a2(d1(e0)) b0)");
  // d goes behind b with its child; the root's total stays 4, as the same items are visible.
  EXPECT_TRUE(a->MoveChildrenTo(*root));
  EXPECT_EQ(ToText(root), "4(a0 b0 d1(e0))");
  root->RemoveAllChildren();
  EXPECT_EQ(ToText(root), "0");
  EXPECT_FALSE(d->GetParent() || d->GetPrevious());
  // Removing children only cuts their links to the parent and each other; d keeps what is below
  // it.
  EXPECT_EQ(ToText(d), "d1(e0)");
  // An item without a parent has no row to insert into.
  EXPECT_THROW(d->InsertAfter(*a), GAExWrongObjectType);
  document.RemoveOutlines();
  EXPECT_FALSE(document.GetOutlines(false));
}

TEST_F(GOBookmarkTest, MovedItemsBecomeObjectsOfTheirOwn) {
  // The items a and b are written inside other dictionaries. To be linked from several sides they
  // must become indirect objects. In the result d counts a, c and b, and the root counts d as
  // well.
  const auto document = OpenOutline(
      "5 0 obj << /Count 3 /First << /Title (a) /Next << /Title (b) >> /First 6 0 R /Last 6 0 R /Count 1 >> >> endobj "
      "6 0 obj << /Title (c) >> endobj ");
  const Bookmark root = document->GetOutlines(true), folder = Make(*document, "d");
  EXPECT_TRUE(root->MoveChildrenTo(*folder));
  root->AppendChild(*folder);
  EXPECT_EQ(ToText(root), "4(d3(a1(c0) b0))");
}

TEST_F(GOBookmarkTest, OtherReadersShowWhatWasMade) {
  const auto document = OpenOutline("");
  const GADoc& doc = document->GetGADocRef();
  const Bookmark root = document->GetOutlines(true), chapter = Make(*document, "Kapitel \xC3\xA4 \xE2\x82\xAC"),
                 section = Make(*document, "Section");
  root->AppendChild(*chapter);
  chapter->AppendChild(*section);
  chapter->SetOpen(false);
  // Put in so that SetAction has something to remove: an outline item has a destination or an
  // action, not both.
  section->GetDictionary().Put("Dest"_name, GAName(doc, "old"_name));
  const GADict action(doc, kGAIndirect);
  const GAArray destination(doc);
  // Object 3 is the only page.
  destination.Append(doc.GetObject(3));
  destination.Append(GAName(doc, "Fit"_name));
  action.Put("S"_name, GAName(doc, "GoTo"_name));
  action.Put("D"_name, destination);
  section->SetAction(action);
  section->SetFlags(2);
  section->SetColor(1, 0.5, 0);
  EXPECT_FALSE(section->GetDictionary().Contains("Dest"_name));
  const GPathName path = Save(*document);
  ExpectSound(path);
  const std::string outline = Run("mutool show " + path.GetNative() + " outline");
  // mutool marks a closed item that has children with a plus and an item without children with a
  // bar.
  EXPECT_NE(outline.find("+\t\"Kapitel \xC3\xA4 \xE2\x82\xAC\""), std::string::npos) << outline;
  EXPECT_NE(outline.find("|\t\t\"Section\"\t#page=1"), std::string::npos) << outline;
  const std::string json = Run("qpdf --json --json-key=outlines " + path.GetNative());
  EXPECT_NE(json.find("\"destpageposfrom1\": 1"), std::string::npos) << json;
}

TEST_F(GOBookmarkTest, AnOutlineWithoutAnEndIsContinuedAndCopied) {
  // The root has neither /Last nor /Count, so appending has to find the end of the row from
  // /First.
  const auto document = OpenOutline("5 0 obj << /First 6 0 R >> endobj 6 0 obj << /Title (a) /Parent 5 0 R >> endobj");
  const Bookmark root = document->GetOutlines(false);
  root->AppendChild(*Make(*document, "b"));
  GODocument other;
  TestCloneStrategy strategy(other.GetGADocRef());
  const Bookmark copy = root->Clone(strategy);
  EXPECT_EQ(ToText(copy), "2(a0 b0)");
  EXPECT_TRUE(copy->GetFirst()->GetDictionary().GetDoc() == other.GetGADocRef());
}

TEST_F(GOBookmarkTest, DamagedOutlinesEnd) {
  // The second ring makes the root a child of its own child; the third links the root to itself,
  // with a count that one more would overflow; the last has a /Last but no first item.
  const char* const cases[] = {
      // Rings of siblings and of parents.
      "5 0 obj << /First 6 0 R /Last 7 0 R >> endobj 6 0 obj << /Parent 5 0 R /Next 7 0 R /Prev 7 0 R >> endobj "
      "7 0 obj << /Parent 5 0 R /Next 6 0 R /Prev 6 0 R >> endobj",
      "5 0 obj << /First 6 0 R /Last 6 0 R /Parent 6 0 R /Count 4 >> endobj "
      "6 0 obj << /Parent 5 0 R /First 5 0 R /Last 5 0 R /Next 6 0 R /Count -5 >> endobj",
      "5 0 obj << /First 5 0 R /Last 5 0 R /Next 5 0 R /Prev 5 0 R /Parent 5 0 R /Count 2147483647 >> endobj",
      "5 0 obj << /First null /Last 7 0 R /Count 9 >> endobj 7 0 obj << /Next (x) /Prev [] >> endobj",
  };
  for (const char* objects : cases) {
    // Each edit gets a fresh document, since the edit before may have changed the links. For most
    // of them the check is just that the call comes back.
    for (int edit = 0; edit < 8; ++edit) {
      const auto document = OpenOutline(objects);
      const Bookmark root = document->GetOutlines(false), item = Make(*document, "new");
      switch (edit) {
        case 0:
          root->AppendChild(*item);
          break;
        case 1:
          root->PrependChild(*item);
          EXPECT_EQ(root->GetFirst(), item);
          break;
        case 2:
          root->RemoveFirstChild();
          break;
        case 3:
          root->RemoveLastChild();
          break;
        case 4:
          root->SetOpen(false);
          break;
        case 5:
          root->RemoveAllChildren();
          EXPECT_FALSE(root->GetFirst());
          break;
        case 6:
          root->MoveChildrenTo(*item);
          break;
        default:
          document->RemoveOutlines();
      }
    }
  }
}

TEST_F(GOBookmarkTest, LongRowsGrowFast) {
  GODocument document;
  const Bookmark root = document.GetOutlines(true), parent = Make(document, "parent");
  root->AppendChild(*parent);
  // Walking the row on each append would take about 3000 * 3000 / 2 = 4.5 million steps.
  constexpr int kItems = 3000;
  for (int i = 0; i < kItems; ++i) parent->AppendChild(*Make(document, "item"));
  EXPECT_EQ(parent->GetCount(), kItems);
  EXPECT_EQ(root->GetCount(), kItems + 1);
  parent->SetOpen(false);
  // Closed, the parent hides all its items and counts as one.
  EXPECT_EQ(root->GetCount(), 1);
  parent->RemoveLastChild();
  EXPECT_EQ(parent->GetCount(), kItems - 1);
  // Removing an item opens the parent again: 2999 items and the parent itself make 3000.
  EXPECT_EQ(root->GetCount(), kItems);
  EXPECT_TRUE(parent->MoveChildrenTo(*root));
  // The moved items follow their former parent, which is left with none.
  EXPECT_EQ(ToText(root).substr(0, 20), "3000(parent0 item0 i");
}

}  // namespace
