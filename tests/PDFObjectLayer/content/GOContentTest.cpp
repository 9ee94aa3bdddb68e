/*
 * Checks the list of objects in a content: that it can be changed while a visitor walks it, keeps
 * its order and tracks modifications, and that marked-content sequences are compared and shared by
 * their rules. Many lists are built by hand from point marks with short tags, so that MarkNames
 * can give their order as one string, while MarkWalker records the order of the visits and lets a
 * test interfere at each mark.
 */
#include <functional>
#include <random>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/content/GOUnknownObject.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "tests/PDFObjectLayer/TestVisitor.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

std::unique_ptr<GOMark> NamedMark(const std::string& name) {
  return std::make_unique<GOMark>(GInternedName(name), GOMark::kPoint);
}

std::string MarkNames(const GOContent& content) {
  std::string names;
  for (int i = 0; i < content.GetObjectCount(); ++i) {
    names += dynamic_cast<GOMark&>(content.GetObjectAt(i)).GetTag().View();
  }
  return names;
}

struct MarkWalker : TestVisitor {
  std::function<void(GOMark&)> onMark = [](GOMark&) {};
  std::string met;
  void VisitMark(GOMark& mark) override {
    // The callback may delete or replace the mark, which the walk has to keep alive until its tag
    // is read here.
    onMark(mark);
    met += mark.GetTag().View();  // also of one that was just deleted
  }
};

using GOContentTest = ContentTest;

TEST_F(GOContentTest, WalksSurviveChangesOfTheList) {
  using Change = void (*)(GOContent&, GOMark&);
  const Change remove = [](GOContent& c, GOMark& b) { c.DeleteObject(b); };
  const Change before = [](GOContent& c, GOMark& b) { c.InsertObjectNextTo(b, NamedMark("x"), true); };
  const Change after = [](GOContent& c, GOMark& b) { c.InsertObjectNextTo(b, NamedMark("x"), false); };
  const Change one = [](GOContent& c, GOMark& b) { c.ReplaceObject(b, NamedMark("x")); };
  const Change several = [](GOContent& c, GOMark& b) {
    GOContent::Objects parts;
    for (const char* name : {"x", "y", "z"}) parts.push_back(NamedMark(name));
    c.ReplaceObject(b, std::move(parts));
  };
  const Change neighbours = [](GOContent& c, GOMark& b) {
    // Index 2 goes first, since deleting index 0 would move C to index 1.
    c.DeleteObjectAtIndex(2);
    c.DeleteObjectAtIndex(0);
    EXPECT_EQ(c.GetCurrentObject(), &b);
  };
  // The texts are the marks met forwards, those met backwards and the final list. An inserted x is
  // met only when it lies ahead of the walk: put before B it shows up in CBxA but not in ABC. What
  // replaces the current mark is not visited.
  const struct {
    Change change;
    const char *forwards, *backwards, *result;
  } cases[] = {{remove, "ABC", "CBA", "AC"}, {before, "ABC", "CBxA", "AxBC"},  {after, "ABxC", "CBA", "ABxC"},
               {one, "ABC", "CBA", "AxC"},   {several, "ABC", "CBA", "AxyzC"}, {neighbours, "AB", "CB", "B"}};
  for (const auto& row : cases) {
    for (const bool backwards : {false, true}) {
      GOPageContent content(nullptr);
      for (const char* name : {"A", "B", "C"}) content.AppendObject(NamedMark(name));
      content.ClearModified();
      MarkWalker walker;
      walker.GetProcessingStrategy().SetOptionA(backwards);
      walker.onMark = [&](GOMark& mark) {
        EXPECT_EQ(content.GetCurrentObject(), &mark);
        if (mark.GetTag() == "B"_name) row.change(content, mark);
      };
      content.Accept(walker);
      EXPECT_EQ(walker.met, backwards ? row.backwards : row.forwards) << row.result;
      EXPECT_EQ(MarkNames(content), row.result);
      EXPECT_TRUE(content.IsModified());
      EXPECT_EQ(content.GetCurrentObject(), nullptr);
    }
  }
}

TEST_F(GOContentTest, KeepsItsOrderThroughAnyChanges) {
  GOPageContent content(nullptr);
  std::string expected;
  std::mt19937 random(1);
  // The string is a model of the list and gets the same edits, which the fixed seed repeats on
  // each run. An index equal to the length can only insert at the end; otherwise about two steps
  // in five delete, so the list grows by roughly 0.2 objects a step.
  for (int step = 0; step < 1500; ++step) {
    const int index = random() % (expected.size() + 1);
    if (random() % 5 < 2 && index < content.GetObjectCount()) {
      content.DeleteObject(content.GetObjectAt(index));
      expected.erase(index, 1);
    } else {
      const std::string name(1, 'a' + step % 26);
      EXPECT_EQ(content.IndexOfObject(content.InsertObject(index, NamedMark(name))), index);
      expected.insert(index, name);
    }
  }
  EXPECT_EQ(MarkNames(content), expected);
}

TEST_F(GOContentTest, IgnoresStrangersAndUntrackedChanges) {
  GOPageContent content(nullptr);
  {
    const GOContent::UntrackedScope untracked(content);
    content.AppendObject(NamedMark("A"));
  }
  // A mark that is not in this list must leave it alone: nothing is deleted, replaced or inserted,
  // and the modified flag stays off.
  const auto stranger = NamedMark("S");
  content.DeleteObject(*stranger);
  EXPECT_FALSE(content.ReplaceObject(*stranger, NamedMark("x")));
  EXPECT_EQ(content.InsertObjectNextTo(*stranger, NamedMark("x"), true), nullptr);
  EXPECT_FALSE(content.IsModified());
  content.GetObjectAt(0).SetMarkIndex(1);
  EXPECT_TRUE(content.IsModified());
  EXPECT_EQ(content.RemoveObjectAtIndex(0)->GetParent(), nullptr);

  content.AddSyntaxIssue(GOContentSyntaxIssue::kPropertiesMissing);
  content.AddSyntaxIssue(GOContentSyntaxIssue::kNameTooLong);
  content.AddSyntaxIssue(GOContentSyntaxIssue::kPropertiesMissing);
  // Issues are kept once each and in a fixed order, not that of their arrival. The inner
  // parentheses keep the macro from splitting at the comma in the braces.
  EXPECT_TRUE((content.GetSyntaxIssues() ==
               GTable{GOContentSyntaxIssue::kNameTooLong, GOContentSyntaxIssue::kPropertiesMissing}));
}

TEST_F(GOContentTest, ACloneHasObjectsOfItsOwnAndAGlyphKeepsItsMetrics) {
  GOType3GlyphContent glyph(nullptr);
  glyph.SetWidth(600);
  glyph.SetBBox({0, 0, 5, 7});
  glyph.AppendObject(std::make_unique<GOUnknownObject>()).SetFlags(4);
  glyph.ClearModified();
  GOCloneStrategyShallow strategy;
  const auto clone = GOClone(glyph, strategy);
  EXPECT_EQ(clone->GetWidth(), 600);
  EXPECT_EQ(clone->GetBBox(), (GRect{0, 0, 5, 7}));
  EXPECT_TRUE(clone->IsShapeOnly() && clone->IsModified());
  EXPECT_EQ(clone->GetObjectAt(0).GetParent(), clone.get());
  EXPECT_EQ(clone->GetObjectAt(0).GetFlags(), 4u);
  EXPECT_FALSE(glyph.IsModified());
}

TEST_F(GOContentTest, AChangeInAFormMarksAllContentsAroundIt) {
  GOPage& page = Load("/A Do", "/XObject << /A 10 0 R /B 11 0 R >>", FormObject(10, "/B Do") + FormObject(11, "/M MP"));
  MarkWalker reader;
  // Without the contents of forms among the wanted types the walk would not reach M, which lies
  // two forms deep.
  reader.GetProcessingStrategy().AddObjectTypes(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kAllContents));
  page.Accept(reader);
  EXPECT_EQ(reader.met, "M");
  EXPECT_FALSE(page.GetContent()->IsModified());
  reader.onMark = [](GOMark& mark) { mark.MarkContentModified(); };
  page.Accept(reader);
  EXPECT_TRUE(ObjectAt<GOForm>(0).IsContentModified());
  EXPECT_TRUE(page.GetContent()->IsModified());
}

TEST_F(GOContentTest, ALongPageCanBeCancelled) {
  struct Center : GDefaultProgressCenter {
    void Cancel() { abort_ = true; }
  };
  GOPageContent content(nullptr);
  for (int i = 0; i < 2500; ++i) content.AppendObject(NamedMark("m"));
  GProgressCenter::SetCurrent(std::make_unique<Center>());
  MarkWalker walker;
  walker.onMark = [](GOMark&) { static_cast<Center*>(GProgressCenter::GetCurrent())->Cancel(); };
  // The first mark already cancels, yet 1000 are met, so the walk looks for an abort only once in
  // so many objects. The exception must also end the walk, or the content would go on counting as
  // being walked.
  EXPECT_THROW(content.Accept(walker), GAbortException);
  // The centre is global and must be taken back, or later tests would run into the cancelled one.
  GProgressCenter::SetCurrent(nullptr);
  EXPECT_EQ(walker.met.size(), 1000u);
  EXPECT_FALSE(content.IsBeingWalked());
}

TEST_F(GOContentTest, SequencesJoinWhenTheyAreEqualAndGiveNoText) {
  // Tag and properties must agree, and a named property list does not equal an inline one, even if
  // both hold /K 1. Sequences with /ActualText or /Alt do not join, since joining would leave one
  // text where there were two.
  const struct {
    const char *first, *second;
    bool equal;
  } cases[] = {
      {"/A BMC", "/A BMC", true},
      {"/A BMC", "/B BMC", false},
      {"/A BMC", "/A << /K 1 >> BDC", false},
      {"/A << /K 1 >> BDC", "/A << /K 1 >> BDC", true},
      {"/A << /K 1 >> BDC", "/A << /K 2 >> BDC", false},
      {"/A /P BDC", "/A /P BDC", true},
      {"/A /P BDC", "/A << /K 1 >> BDC", false},
      {"/Span << /ActualText (fi) >> BDC", "/Span << /ActualText (fi) >> BDC", false},
      {"/Span /T BDC", "/Span /T BDC", false},
  };
  for (const auto& row : cases) {
    Load(std::string(row.first) + " /M MP EMC " + row.second + " /M MP EMC",
         "/Properties << /P << /K 1 >> /T << /Alt (a) >> >>");
    const GOMarkedContentProperty& first = *ObjectAt(0).GetMarkedContent()[0];
    EXPECT_EQ(GOMarkedContentProperty::IsEqual(first, *ObjectAt(1).GetMarkedContent()[0]), row.equal) << row.second;
    GOCloneStrategyMergeRes strategy(Doc());
    EXPECT_TRUE(GOMarkedContentProperty::IsEqual(first, *first.Clone(strategy))) << row.first;
  }
}

TEST_F(GOContentTest, AnObjectLeavesItsSequenceAlone) {
  Load("/A BMC /M MP /N MP EMC");
  EXPECT_EQ(ObjectAt(0).GetMarkedContentState(), ObjectAt(1).GetMarkedContentState());
  // Both marks have the same record, so this has to give the first a new one and not empty the
  // shared one.
  ObjectAt(0).SetMarkedContentSequence({});
  EXPECT_TRUE(ObjectAt(0).GetMarkedContent().IsEmpty());
  EXPECT_EQ(ObjectAt(1).GetMarkedContent().GetCount(), 1);
  EXPECT_TRUE(ObjectAt<GOMark>(0).GetProperties().Is(kGANull));
  EXPECT_TRUE(Page().GetContent()->IsModified());
}

}  // namespace
