/*
 * Tests the base classes for the different kinds of visitor: inform, check, fix, removal,
 * addition, selector and page answer. The visitors at the top note which methods are called or do
 * one small change, and the fixture installs a logger that writes each changed area into log_. The
 * tests then compare that log, the report or the list of selected objects with a fixed text.
 */
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "VisitorFrameworkLayer/base/GOVChangeLogger.h"
#include "VisitorFrameworkLayer/frame/GOVAnswers.h"
#include "VisitorFrameworkLayer/kinds/GOVAdd.h"
#include "VisitorFrameworkLayer/kinds/GOVInform.h"
#include "VisitorFrameworkLayer/kinds/GOVRemove.h"
#include "VisitorFrameworkLayer/runner/GOVActor.h"
#include "tests/VisitorFrameworkLayer/TestVisitors.h"

namespace {

class AreaLog final : public GOVBBoxLogger {
 public:
  explicit AreaLog(std::string& log) : log_(log) {}
  // Writes just the right edge before and after, cut to whole numbers. A path 9 wide that moves by
  // 5 gives "9>14 ", and a removed one "9>0 ".
  void LogBBox(const GRect& before, const GRect& after) override {
    log_ += std::to_string(static_cast<int>(before.x1)) + '>' + std::to_string(static_cast<int>(after.x1)) + ' ';
  }

 private:
  std::string& log_;
};

class ChainInform final : public GOVClass<ChainInform, GOVDefaultInform> {
 public:
  explicit ChainInform(std::string& log) : log_(&log) {}
  void InformXObject(GOXObject& object) override {
    *log_ += "XObject ";
    // Without this call the chain would end here, and the "Element " that follows "XObject " in
    // the expected log would be missing.
    GOVDefaultInform::InformXObject(object);
  }
  void InformElement(GOElement&) override { *log_ += "Element "; }
  void InformPathBase(GOPathBase&) override { *log_ += "PathBase "; }
  void InformImageInterface(GOImageInterface&) override { *log_ += "Image "; }
  void InformEndContent(GOContent&) override { *log_ += "End"; }

 private:
  std::string* log_;
};

class RemovePathsAndAnnotations final : public GOVClass<RemovePathsAndAnnotations, GOVDefaultRemoveBase> {
 public:
  explicit RemovePathsAndAnnotations(const GOObjectTypeSet& kinds) : GOVClass({.finding = kRemoved, .kinds = kinds}) {
    EnableLogging(true);
  }
  Result RemovePath(GOPath& path) override {
    // The value is taken before the path is deleted in the next line. After that the path must not
    // be used.
    Finding().Value("Width", path.GetLineWidth());
    path.GetParent()->DeleteObject(path);
    return kChanged;
  }
  Result RemoveAnnotation(GOAnnotation& annotation) override {
    // The page says whether it had the annotation, and a removal that did not happen is reported
    // as unchanged.
    return GOContextStack::GetCurrentPage()->RemoveAnnotation(annotation) ? kChanged : kUnchanged;
  }

 private:
  static inline const GText kRemoved{9900020, "Removed %Width%"};
};

// A copy of the first path, at the same place of the displayed page.
class AddInForms final : public GOVClass<AddInForms, GOVDefaultAdd> {
 public:
  AddInForms() : GOVClass({.kinds = GOVKinds::kPageAndFormContents}) {}
  Result AddAtEndFormContent(GOFormContent& content, Added& added) override {
    // The strategy is tied to the current document, which the copy is to belong to.
    GOCloneStrategyMergeRes strategy(GOContextStack::GetCurrentDocument()->GetGADocRef());
    std::unique_ptr<GOContentObject> copy = content.GetObjectAt(0).Clone(strategy);
    // Turns coordinates of the displayed page into those of the form, so that the form's own
    // matrix does not move the copy.
    MapToCurrentSpace(*copy);
    // The content takes ownership and returns the object where it now lives. Its address goes into
    // added, from which the new area is reported.
    added.Append(&content.AppendObject(std::move(copy)));
    return kChanged;
  }
};

class FirstPageOnly final : public GOVClass<FirstPageOnly, GOVPageAnswer> {
 public:
  FirstPageOnly() : GOVClass({}) {}
  // Says yes to the first page and throws on the others, so no answer exists for them.
  bool Judge(GOPage& page) override { return page.GetPageIndex() == 0 ? true : throw GException(); }
};

// Can be measured once.
class Unmeasurable final : public GOElement {
 public:
  // The first call, for the box before the change, succeeds, and the next one throws, as if the
  // change had made the box impossible to compute.
  GRect GetBoundingBox(GOBoundsMode) const override { return ++asked_ > 1 ? throw GException() : GRect{0, 0, 7, 7}; }
  bool Intersects(const GQuad&) const override { return false; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy&) const override { return nullptr; }
  void Accept(GOVisitor&) override {}

 private:
  mutable int asked_ = 0;
};

}  // namespace

class KindsTest : public VisitorTest {
 protected:
  // The logger keeps a reference to log_, which is a complete string by the time the constructor's
  // body runs.
  KindsTest() { GOVBBoxLogger::SetCurrent(std::make_unique<AreaLog>(log_)); }
  std::string log_;
};

TEST_F(KindsTest, OperationsLeadToTheMoreGeneralOnes) {
  GOVActor::GetCurrent()->RunVisitor(*Open("0 0 9 9 re f /Im0 Do"), ChainInform(log_));
  // The path leads to the first two words and the image to the next three. InformXObject writes
  // its word before it hands on, so "XObject " comes before "Element ".
  EXPECT_EQ(log_, "Element PathBase XObject Element Image End");
}

TEST_F(KindsTest, ACheckNeedsItsLoggingAndADatabase) {
  TestCheck check([&](GOObject&) { return (log_ = "called", true); });
  // First run: logging is on, but a visitor run directly has no report database. Second run: the
  // table has one, but the clone's logging is off. The function is called in neither.
  GOVActor::GetCurrent()->RunVisitor(*Open(""), check);
  check.EnableLogging(false);
  GOVTable table;
  table.AddVisitor(check.Clone());
  RunVisitors(*Open(""), table);
  EXPECT_EQ(log_, "");
}

TEST_F(KindsTest, AFixGetsUnselectedResourcesAndReportsAreas) {
  GOVTable table;
  table.Add<TestSelector>(IsA(GOObjectKind::kPath));
  table
      .Add<TestFix>(
          [&](GOObject& object) {
            if (object.IsKind(GOObjectKind::kFontResource)) log_ += "font ";
            if (object.IsKind(GOObjectKind::kText)) log_ += "text ";
            if (auto* path = dynamic_cast<GOPath*>(&object)) path->SetMatrix(GMatrix::Translation(5, 0));
            return object.IsKind(GOObjectKind::kPath);
          },
          GOVKinds::kEverything)
      .SetGroupBarrier(GOVBarrier::kShares);
  EXPECT_EQ(RunVisitors(*Open("0 0 9 9 re f BT /F1 9 Tf (a) Tj ET"), table).changes, 1);
  // Just the path is selected, yet the fix is also shown the font resource, since resources go
  // past the selection. The text is content and unselected, so "text " is missing.
  EXPECT_EQ(log_, "9>14 font ");
}

TEST_F(KindsTest, AChangeIsReportedAlsoWhenItsBoxIsNotToBeHad) {
  Unmeasurable element;
  // The element is marked as selected by hand, because no selector runs in front of a direct
  // visit.
  element.PushSelection(true);
  TestFix fix([](GOObject&) { return true; });
  EXPECT_THROW(fix.VisitElement(element), GException);
  // The box after the change cannot be had, so the one before is reported twice. The exception
  // still gets out.
  EXPECT_EQ(log_, "7>7 ");
}

TEST_F(KindsTest, FindingsOfARemovalOutliveTheObject) {
  for (const bool withAnnotations : {false, true}) {
    GOVTable table;
    // The second round also lets the visitor at annotations. The path findings and areas must be
    // the same in both.
    table.Add<RemovePathsAndAnnotations>(GOVKinds::kPageContent |
                                         (withAnnotations ? GOVKinds::kAnnotation : GOVKinds::kNone));
    const auto document = Open("0 0 9 9 re f 0 0 8 8 re f & annot /Subtype/Link");
    log_.clear();
    // Both paths have width 1, so their findings fold into one line that counts two.
    EXPECT_EQ(RunVisitors(*document, table).GetText(), "Removed 1 (2x on page 1)");
    EXPECT_EQ(log_, "9>0 8>0 ");
    EXPECT_EQ(document->GetPage(0)->GetAnnotationCount(), withAnnotations ? 0 : 1);
  }
}

TEST_F(KindsTest, AnAdditionIsPlacedOnTheDisplayedPage) {
  GOVActor::GetCurrent()->RunVisitor(*Open("2 0 0 2 0 0 cm /Fm0 Do & form 0 0 9 9 re f"), AddInForms());
  // The form is shown at double size. Put in unmapped, the copy would reach to 18 on the page, and
  // mapped it reaches to 9.
  EXPECT_EQ(log_, "0>9 ");
}

TEST_F(KindsTest, ASelectorThatFailsHasAnsweredNo) {
  GOVTable table;
  table.Add<Op>(Op::kPushAll);
  table.Add<TestSelector>(
      [](GOObject& object) { return object.IsKind(GOObjectKind::kPath) ? throw GException() : true; });
  // The path is missing from the selection, while document, page and image are in it. The failure
  // is reported as well.
  EXPECT_TRUE(Selected(*Open("0 0 9 9 re f /Im0 Do"), table).starts_with("document, page 1, image 1 & Failure ("));
}

TEST_F(KindsTest, APageThatCannotBeJudgedHasNotTheAnswerOfTheOneBefore) {
  GOVTable table;
  table.Add<FirstPageOnly>();
  // The first page was answered with yes, and that answer must not carry over to the second, where
  // the judging throws.
  EXPECT_TRUE(Selected(*Open("0 0 9 9 re f & next 0 0 9 9 re f"), table).starts_with("page 1, path 1 & Failure ("));
}

TEST_F(KindsTest, NoSubPathIsSelectedOfAPathThatIsLeftOut) {
  // The question is true just for whole paths, so a subpath gets a no even if its path is stroked.
  // Negating that alone would select the subpath of the path that is left out.
  const auto isStroked = [](GOObject& object) {
    return object.IsKind(GOObjectKind::kPath) && static_cast<GOPath&>(object).IsStroked();
  };
  GOVTable without, allBut;
  without.Add<TestSelector>(isStroked);
  without.Add<Op>(Op::kNot);
  allBut.Add<Op>(Op::kPushAll);
  allBut.Add<TestSelector>(isStroked);
  allBut.Add<Op>(Op::kXor);
  // Two ways to say "all but the stroked": negate the answer, or combine it with everything by
  // exclusive or. Both must keep the first path with its subpath and drop both for the second.
  for (GOVTable* table : {&without, &allBut}) {
    EXPECT_EQ(Selected(*Open("0 0 9 9 re f 0 0 9 9 re S"), *table, "subpath"), "document, page 1, subpath 1, path 1");
  }
}
