/*
 * Exercises the walk through a page's contents and resources: which visitor methods are called,
 * what the context reports on the way, and how resources are replaced or copied. A visitor is
 * handed to Accept, its type set decides what the walk enters, and its processing strategy
 * collects the replacements that the walk applies to the objects using them. GOContextStack holds
 * the state of the walk, so the tests ask it while a walk, a guard or a chain is alive. The last
 * test copies objects with the clone strategies instead.
 */
#include <functional>
#include <span>

#include "PDFObjectLayer/content/GOMark.h"
#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOContextChain.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunction.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "tests/PDFObjectLayer/TestVisitor.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

constexpr GOObjectTypeSet kWantsAll = GOObjectTypeSet::FromPreset(GOObjectTypeSet::kEverything);

// Calls back at every mark, wherever it lies.
struct AtMarks : TestVisitor {
  explicit AtMarks(std::function<void(GOMark&)> callback) : TestVisitor(kWantsAll), callback(std::move(callback)) {}
  void VisitMark(GOMark& mark) override {
    ++count;
    callback(mark);
  }
  std::function<void(GOMark&)> callback;
  int count = 0;
};

using GOWalkingTest = ContentTest;

TEST_F(GOWalkingTest, DefaultsLeadToTheGeneralOperations) {
  struct Levels : TestVisitor {
    Levels() : TestVisitor(kWantsAll - GOObjectTypeSet::Of(GOObjectKind::kSubPath)) {}
    std::string met;
    void VisitPathBase(GOPathBase&) override { met += "shape "; }
    void VisitElement(GOElement&) override { met += "element "; }
    void VisitClippingObject(GOClippingObject&) override { met += "clip "; }
    void VisitMarkable(GOMarkable&) override { met += "markable "; }
    void VisitResource(GOResource&) override { met += "resource "; }
    void BeginContent(GOContent&) override { met += "[ "; }
    void EndContent(GOContent&) override { met += "] "; }
  } visitor;
  // The clip is met once although two paths use it. Specific methods that are not overridden pass
  // on to the more general ones, so a clip path shows up as shape, clip and resource, and a
  // painted path as shape and element.
  Load("0 0 5 5 re W n 0 0 9 9 re f 0 0 9 9 re f /M MP").Accept(visitor);
  EXPECT_EQ(visitor.met, "[ shape clip resource shape element shape element markable ] ");
}

TEST_F(GOWalkingTest, HandlersSwallowOrPassOn) {
  struct Counting : GODefaultExHandler {
    int reports = 0;
    void Report(const GException&) override { ++reports; }
  };
  // Returns 0 if the handler swallowed the exception and otherwise the code of what came out.
  // HandleCurrent has to run inside the catch block, as it works on the exception in flight.
  const auto fate = [](GExceptionHandler& handler, void (*raise)()) {
    try {
      try {
        raise();
      } catch (...) {
        handler.HandleCurrent();
      }
    } catch (const GException& passed) {
      return passed.GetCode();
    }
    return 0;
  };
  const int kWrapped = GOCode::kContentNotGenerated;
  // Running out of memory is reported but passed on, and an abort is passed on without a report;
  // neither may be hidden behind the generator's own code.
  const struct {
    void (*raise)();
    int reports, byDefault, byGenerator;
  } cases[] = {
      {[] { throw GOSimpleException(GOCode::kFontMissing); }, 1, 0, kWrapped},
      {[] { throw GAExWrongObjectType(); }, 1, 0, kWrapped},
      {[] { throw GSimpleException(); }, 1, 0, kWrapped},
      {[] { throw GMemoryException(); }, 1, GMemoryException::kCode, GMemoryException::kCode},
      {[] { throw GAbortException(); }, 0, GAbortException::kCode, GAbortException::kCode},
  };
  for (const auto& row : cases) {
    Counting counting;
    GOGeneratorExHandler generator;
    EXPECT_EQ(fate(counting, row.raise), row.byDefault);
    EXPECT_EQ(counting.reports, row.reports);
    EXPECT_EQ(fate(generator, row.raise), row.byGenerator);
  }
}

TEST_F(GOWalkingTest, SelectedUsersTakeAReplacementAlsoOfAPart) {
  struct Replacer : TestVisitor {
    using TestVisitor::TestVisitor;
    GSharedObject<GOColorSpaceResource> old, fresh;
    int visits = 0;
    std::string changed;
    void VisitColorSpace(GOColorSpaceResource& space) override {
      if (&space != old.Get()) return;
      ++visits;
      GetProcessingStrategy().AddReplacement(space, *fresh, false);
    }
    void VisitPath(GOPath&) override { changed += GetProcessingStrategy().TakeRestartRequest() ? 'y' : 'n'; }
  } visitor(kWantsAll);
  const std::string fill = " 0 0 9 9 re f ";
  Load("/A cs 0 sc" + fill + fill + "/I cs 0 sc" + fill + fill + "0 g" + fill + "/B cs 0 sc" + fill,
       "/ColorSpace << /A 10 0 R /B 11 0 R /I [/Indexed 10 0 R 0 <00>] >>",
       "10 0 obj [/CalGray << /WhitePoint [1 1 1] >>] endobj 11 0 obj [/CalGray << /WhitePoint [.9 1 1] >>] endobj");
  const auto spaceOf = [&](int i) { return ObjectAt<GOPath>(i).GetFillColor().GetColorSpace(); };
  visitor.old = spaceOf(0);
  visitor.fresh = spaceOf(5);
  // Objects 0 and 1 use the old space directly, 2 and 3 as the base of an Indexed space, and 4 is
  // plain grey. Of the selected ones only 1 and 3 therefore change, which gives nynynn.
  for (const int i : {1, 3, 4}) ObjectAt(i).PushSelection(true);
  Page().Accept(visitor);
  EXPECT_EQ(visitor.visits, 1);
  EXPECT_EQ(visitor.changed, "nynynn");
  EXPECT_EQ(spaceOf(0), visitor.old);
  EXPECT_EQ(spaceOf(1), visitor.fresh);
  // Entry 1 of an Indexed space is its base. Objects 2 and 3 shared one such space; the unselected
  // 2 keeps the old base, and 3 gets a space with the new one.
  EXPECT_EQ(GAArray::FromObject(spaceOf(2)->GetObject()).GetAt(1), visitor.old->GetObject());
  EXPECT_EQ(GAArray::FromObject(spaceOf(3)->GetObject()).GetAt(1), visitor.fresh->GetObject());

  GOProcessingStrategyDefault copy = visitor.GetProcessingStrategy();
  EXPECT_EQ(copy.GetTypeMask(), kWantsAll);
  EXPECT_TRUE(copy.GetReplacementMap().empty());
}

TEST_F(GOWalkingTest, ARemovedClipLeavesAllItsUsers) {
  struct Remover : TestVisitor {
    using TestVisitor::TestVisitor;
    int visits = 0;
    void VisitClippingObject(GOClippingObject& clip) override {
      ++visits;
      // An empty replacement removes the clip. The shared clip is met only at the first path, yet
      // the second path must lose it too.
      GetProcessingStrategy().ReplaceResource(GSharedObject<GOClippingObject>(&clip), {}, false);
    }
  } visitor(kWantsAll);
  Load("0 0 5 5 re W n 0 0 9 9 re f 0 0 9 9 re S").Accept(visitor);
  EXPECT_EQ(visitor.visits, 1);
  EXPECT_FALSE(ObjectAt<GOElement>(0).GetClipping() || ObjectAt<GOElement>(1).GetClipping());
  EXPECT_TRUE(Page().GetContent()->IsModified());
}

TEST_F(GOWalkingTest, NestedClipsAreMetOnceAndStillReplacedLater) {
  struct Remover : TestVisitor {
    using TestVisitor::TestVisitor;
    std::vector<GSharedObject<GOClippingObject>> met;
    void VisitClipPath(GOClipPath& clip) override {
      met.emplace_back(&clip);
      // The first clip is removed while the third is being visited, after it was met itself. The
      // last path is read with all four clips, so met[1] to met[3] must remain in its group.
      if (met.size() == 3) GetProcessingStrategy().ReplaceResource(met[0], {}, false);
    }
  } visitor(kWantsAll);
  Load("0 0 9 9 re W n 0 0 8 8 re W n 0 0 5 5 re f 0 0 7 7 re W n 0 0 5 5 re f 0 0 6 6 re W n 0 0 5 5 re f")
      .Accept(visitor);
  EXPECT_EQ(visitor.met.size(), 4u);
  const auto& last = dynamic_cast<const GOClippingGroup&>(*ObjectAt<GOElement>(2).GetClipping());
  EXPECT_EQ(last.GetMembers(), std::vector(visitor.met.begin() + 1, visitor.met.end()));
}

TEST_F(GOWalkingTest, TheContextInsideNestedForms) {
  GOPage& page =
      Load("2 0 0 2 10 10 cm /A Do", "/XObject << /A 10 0 R /B 11 0 R >>",
           FormObject(10, "3 0 0 3 0 0 cm /B Do", "/Matrix [1 0 0 1 5 5]") + FormObject(11, "/M MP"), "/Rotate 90");
  GOMark* found = nullptr;
  const auto check = [&](GOMark& mark) {
    found = &mark;
    EXPECT_EQ(GOContextStack::GetCurrentElement(), &mark);
    EXPECT_EQ(GOContextStack::GetHostElement(), &mark);
    EXPECT_EQ(GOContextStack::GetForms().size(), 2u);
    // The form matrix shifts by 5, which the page scales by 2 and moves by 10: 2 * 5 + 10 = 20;
    // the scale is 2 * 3 = 6. Turned by 90 degrees, a point (x, y) lands at (y, 200 - x), so the
    // display shift is 20 and 200 - 20 = 180.
    EXPECT_EQ(GOContextStack::GetUserMatrix(), (GMatrix{6, 0, 0, 6, 20, 20}));
    EXPECT_TRUE(GMatrix::IsClose(GOContextStack::GetDisplayMatrix(), {0, -6, 6, 0, 20, 180}));
    const GOContent& outerForm = *ObjectAt<GOForm>(0).GetContent();
    EXPECT_TRUE(GMatrix::IsClose(GOContextStack::GetMatrixToContent(outerForm, false), {3, 0, 0, 3, 0, 0}));
    EXPECT_TRUE(GMatrix::IsClose(GOContextStack::GetMatrixToContent(outerForm, true), {0, -3, 3, 0, 0, 0}));
    GQuad quad;
    GQuad::FromRect(quad, {20, 20, 40, 40});
    // Maps x to (x - 10) / 2 - 5, the way back through the page's cm and the form matrix: 20 gives
    // 0 and 40 gives 10.
    GOContextStack::MapQuadToContent(quad, outerForm);
    EXPECT_TRUE(GRect::IsEqual(quad.GetBounds(), {0, 0, 10, 10}));
  };
  AtMarks visitor(check);
  page.Accept(visitor);
  ASSERT_EQ(visitor.count, 1);
  {
    // Outside the walk the chain builds the same context from the mark alone, so check must hold
    // again.
    const GOContextChain chain(found);
    EXPECT_EQ(GOContextStack::GetCurrentDocument(), document_.get());
    check(*found);
  }
  EXPECT_EQ(GOContextStack::GetCurrentPage(), nullptr);
  EXPECT_TRUE(GOContextStack::GetDisplayMatrix().IsIdentity());

  GOTilingPatternContent cell(nullptr, true);
  GOContentObject& inCell = cell.AppendObject(std::make_unique<GOMark>("M"_name, GOMark::kPoint));
  EXPECT_THROW(GOContextChain chain(&inCell), GOSimpleException);
}

TEST_F(GOWalkingTest, OpenFormsCanBeReadWhileMoreOpen) {
  Load("/A Do", "/XObject << /A 10 0 R >>", FormObject(10, "/M MP"));
  GOForm& form = ObjectAt<GOForm>(0);
  const std::function<void(int)> open = [&](int more) {
    const GOContextGuard guard = GOContextGuard::GOContextGuardForm(form);
    // The span is taken before up to 1000 more forms open and read after they have closed, so the
    // storage behind it must not move when the stack grows.
    const std::span<GOForm* const> forms = GOContextStack::GetForms();
    if (more > 0) open(more - 1);
    EXPECT_EQ(forms.back(), &form);
  };
  open(1000);
}

TEST_F(GOWalkingTest, APatternInAMaskBelongsToTheUserOfTheMask) {
  GOPage& page = Load(
      "2 0 0 2 0 0 cm /G gs 5 0 0 5 0 0 cm 0 0 9 9 re f 0 0 9 9 re f",
      "/ExtGState << /G << /SMask << /S /Alpha /G 10 0 R >> >> >>",
      FormObject(10, "/Pattern cs /P scn 0 0 9 9 re f", "/Resources << /Pattern << /P 11 0 R >> >>") +
          StreamObject(11,
                       "/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 1 1] /XStep 1 /YStep 1 /Resources << >> "
                       "/Matrix [1 0 0 1 7 0]",
                       "/M MP"));
  AtMarks visitor([&](GOMark&) {
    // Both paths share the mask, which is met once, for the first. It keeps the matrix in force at
    // gs, so the later 5 0 0 5 cm has no part in it, and the pattern's shift of 7 becomes 2 * 7 =
    // 14.
    EXPECT_EQ(GOContextStack::GetHostElement(), &ObjectAt(0));
    EXPECT_EQ(GOContextStack::GetSpecialContentDepth(), 2);
    EXPECT_EQ(GOContextStack::GetSoftMaskDepth(), 1);
    EXPECT_EQ(GOContextStack::GetTilingPatternDepth(), 1);
    EXPECT_EQ(GOContextStack::GetUserMatrix(), (GMatrix{2, 0, 0, 2, 14, 0}));
  });
  page.Accept(visitor);
  EXPECT_EQ(visitor.count, 1);
  EXPECT_EQ(visitor.failures, 0);
}

TEST_F(GOWalkingTest, CopiesShareWhatTheirOriginalsShare) {
  Load("/G gs /A cs 0 sc 0 0 5 5 re W n 0 0 9 9 re f 0 0 9 9 re f",
       "/ExtGState << /G << /SMask << /S /Alpha /G 10 0 R >> /TR << /FunctionType 2 /Domain [0 1] /N 2 >> >> >> "
       "/ColorSpace << /A [/CalGray << /WhitePoint [1 1 1] >>] >>",
       FormObject(10, ""));
  GOPath& first = ObjectAt<GOPath>(0);
  const auto other = OpenPage("");
  const GADoc& target = other->GetGADocRefConst();

  // One strategy used for both clones lets them share the copied clip, mask and functions as the
  // originals do.
  GOCloneStrategyMergeRes merge(target);
  const auto a = GOClone(first, merge), b = GOClone(ObjectAt<GOPath>(1), merge);
  EXPECT_NE(a->GetClipping(), first.GetClipping());
  EXPECT_EQ(a->GetClipping(), b->GetClipping());
  EXPECT_EQ(a->GetSoftMask(), b->GetSoftMask());
  EXPECT_EQ(a->GetSoftMask()->GetDict().GetDoc(), target);
  EXPECT_EQ(a->GetTransferFunctions()[0], b->GetTransferFunctions()[0]);
  EXPECT_EQ(a->GetTransferFunctions()[0]->GetObject().GetDoc(), target);
  const auto& space = first.GetFillColor().GetColorSpace();
  EXPECT_EQ(a->GetFillColor().GetColorSpace()->GetObject().GetDoc(), target);
  // A new strategy finds the space that an earlier one put into the target, and inside its own
  // document a space is simply itself.
  EXPECT_EQ(GOCloneStrategyMergeRes(target).CloneResourceOf(space), a->GetFillColor().GetColorSpace());
  EXPECT_EQ(GOCloneStrategyMergeRes(Doc()).CloneResourceOf(space), space);

  // With true each request makes a new copy; by default repeated requests give the same one.
  GOCloneStrategyDeepRes once(target), fresh(target, true);
  EXPECT_EQ(once.CloneResource(space), once.CloneResource(space));
  EXPECT_NE(fresh.CloneResource(space), fresh.CloneResource(space));

  GOCloneStrategyShallow shallow;
  const auto near = GOClone(first, shallow);
  near->SetFillAlpha(0.5);
  EXPECT_EQ(near->GetSoftMask(), first.GetSoftMask());
  EXPECT_EQ(near->GetTransferFunctions()[0], first.GetTransferFunctions()[0]);
  EXPECT_EQ(near->GetClipping(), first.GetClipping());
  EXPECT_EQ(first.GetFillAlpha(), 1);
}

}  // namespace
