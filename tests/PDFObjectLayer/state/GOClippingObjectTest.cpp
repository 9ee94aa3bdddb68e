/*
 * Checks clips that several paths of a page share: how groups of them are compared, measured,
 * copied and changed. The contents set clip after clip without restoring the state, so each later
 * path is under a longer group that holds the same clip objects as the earlier ones. The tests
 * change a clip or group through one path and look at what the others see.
 */
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "tests/PDFObjectLayer/SegmentText.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

class GOClippingObjectTest : public ContentTest {
 protected:
  // Three paths: under A, under A and B, under A, B and C.
  GOClippingObjectTest() {
    // On both axes A covers 10 to 60, B 20 to 70 and C 90 to 99, so A and B overlap from 20 to 60
    // and C meets neither.
    Load("10 10 50 50 re W n 0 0 1 1 re f 20 20 50 50 re W n 0 0 1 1 re f 90 90 9 9 re W n 0 0 1 1 re f");
  }
  GOClipRef ClipOf(int path) { return ObjectAt<GOPath>(path).GetClipping(); }
  GOClippingGroup& GroupOf(int path) { return dynamic_cast<GOClippingGroup&>(*ClipOf(path)); }
};

TEST_F(GOClippingObjectTest, GroupsGrowWithoutChangingEachOther) {
  EXPECT_EQ(GroupOf(1).GetCount(), 2);
  EXPECT_EQ(GroupOf(2).GetAt(0), ClipOf(0));
  EXPECT_EQ(GroupOf(2).CountCommonMembers(GroupOf(1)), 2);
  EXPECT_TRUE(GroupOf(2).IncludesClip(ClipOf(0).Get()) && GroupOf(2).IncludesClip(ClipOf(1).Get()));
  EXPECT_FALSE(GroupOf(1).IncludesClip(ClipOf(2).Get()));

  // An empty group has no effect and counts as included. With B and then A it is still included,
  // yet shares 0 common members with the group A, B: the count goes by position, not by
  // membership.
  GOClippingGroup reordered;
  EXPECT_TRUE(!reordered.IsEffective() && GroupOf(1).IncludesClip(&reordered));
  reordered.Append(GroupOf(1).GetAt(1));
  reordered.Append(ClipOf(0));
  EXPECT_TRUE(GroupOf(1).IncludesClip(&reordered));
  EXPECT_EQ(GroupOf(1).CountCommonMembers(reordered), 0);

  EXPECT_TRUE(GroupOf(2).Remove(*ClipOf(0)));
  EXPECT_FALSE(GroupOf(2).Remove(*ClipOf(0)));
  EXPECT_EQ(GroupOf(1).GetAt(0), ClipOf(0));
  EXPECT_TRUE(Page().GetContent()->IsModified());
}

TEST_F(GOClippingObjectTest, Geometry) {
  EXPECT_EQ(GroupOf(1).GetBounds(kGOContentSpace), (GRect{20, 20, 60, 60}));
  EXPECT_TRUE(GroupOf(2).GetBounds(kGOContentSpace).IsEmpty());
  // 9.6 is just left of A, which begins at 10: Intersects accepts the square around it, the clip
  // area does not.
  EXPECT_TRUE(ClipOf(0)->Intersects(SquareAround(9.6, 30)));
  EXPECT_FALSE(GOClippingObject::IntersectsClipArea(SquareAround(9.6, 30), ClipOf(0).Get()));
  // 30, 30 is well inside both boxes, which counts only when IntersectsRegion gets true.
  EXPECT_FALSE(ClipOf(1)->Intersects(SquareAround(30, 30)));
  EXPECT_TRUE(ClipOf(1)->IntersectsRegion(SquareAround(30, 30), true));
  EXPECT_TRUE(GOClippingObject::IntersectsClipArea(SquareAround(30, 30), ClipOf(1).Get()));
  EXPECT_FALSE(GOClippingObject::IntersectsClipArea(SquareAround(15, 15), ClipOf(1).Get()));
  const GOSubPath& outline = dynamic_cast<GOClipPath&>(*ClipOf(0)).GetSubPathAt(0);
  EXPECT_TRUE(outline.IntersectsQuadEx(SquareAround(30, 30), true) && !outline.IntersectsQuad(SquareAround(30, 30)));
}

// The sides of a point have no direction, and those of a slanted square have that of the figure.
TEST_F(GOClippingObjectTest, BesideSlantedSides) {
  // The figure is the band between y = x and y = x + 10. The point 20, 25 is in it, 30, 10 is
  // below. The matrix gives a square with the corners 30 5, 40 15, 30 25 and 20 15, which comes no
  // closer than y = x - 5, although the bounding boxes overlap.
  Load("0 0 m 50 50 l 40 50 l 0 10 l W n 0 0 1 1 re f");
  const auto meets = [&](const GRect& part, const GMatrix& matrix) {
    GQuad quad;
    GQuad::FromRect(quad, part);
    return GOClippingObject::IntersectsClipArea(quad.Transform(matrix), ClipOf(0).Get());
  };
  EXPECT_TRUE(meets({20, 25, 20, 25}, {}));
  EXPECT_FALSE(meets({30, 10, 30, 10}, {}));
  EXPECT_FALSE(meets({0, 0, 1, 1}, {10, 10, -10, 10, 30, 5}));
}

TEST_F(GOClippingObjectTest, AUniqueCopyChangesAlone) {
  // The page still uses A, so MakeUnique has to copy it. The copy has a single holder and is
  // handed back as it is.
  const GOClipRef copy = ClipOf(0)->MakeUnique();
  dynamic_cast<GOClipPath&>(*copy).SetMatrix(GMatrix::Scaling(2, 2));
  EXPECT_EQ(copy->GetBounds(kGOContentSpace), (GRect{20, 20, 120, 120}));
  EXPECT_EQ(ClipOf(0)->GetBounds(kGOContentSpace), (GRect{10, 10, 60, 60}));
  EXPECT_EQ(copy->MakeUnique(), copy);
}

// What long chains keep goes stale by itself, whichever way a member changes.
TEST_F(GOClippingObjectTest, BoundsOfManyClipsFollowEveryChange) {
  constexpr int kClips = 100;
  std::string content = "BT /F1 9 Tf 7 Tr 30 30 Td (a) Tj 40 30 Td (b) Tj ET ";
  for (int i = 0; i < kClips; ++i) content += "0 0 150 150 re W n 0 0 1 1 re f ";
  Load(content, "/Font << /F1 << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >> >>");
  const int last = Page().GetContent()->GetObjectCount() - 1;
  // The text clip is member 0, so one group has the members 0 to 100 and the other, 50 paths
  // earlier, 0 to 50. Once the text is gone, member 20 is in both and member 60 in the longer one
  // alone.
  GOClippingGroup &all = GroupOf(last), &half = GroupOf(last - kClips / 2);
  const auto expectBounds = [&](const std::string& change) {
    for (const GOClippingGroup* group : {&all, &half}) {
      GRect common{-1e6, -1e6, 1e6, 1e6};
      bool oneFigure = true;
      for (const GOClipRef& member : group->GetMembers()) {
        common = common.Intersect(member->GetBounds(kGOContentSpace));
        oneFigure = oneFigure && member->IsOneFigure();
      }
      EXPECT_EQ(group->GetBounds(kGOContentSpace), common) << change;
      EXPECT_EQ(group->IsOneFigure(), oneFigure) << change;
      // A quarter turn keeps rectangles upright, so the turned common box is exact: 0 to 150 on
      // both axes becomes -250 to 50 by 0 to 300.
      const GOContextGuard turned = GOContextGuard::GOContextGuardMatrix({0, 2, -2, 0, 50, 0});
      EXPECT_EQ(group->GetBounds(kGOUserSpace), common.Transform({0, 2, -2, 0, 50, 0})) << change;
    }
  };
  const auto pathAt = [&](int index) -> GOClipPath& { return dynamic_cast<GOClipPath&>(*all.GetAt(index)); };
  expectBounds("none");
  auto& texts = dynamic_cast<GOTextClippingGroup&>(*all.GetAt(0));
  dynamic_cast<GOClipText&>(*texts.GetAt(0)).SetFontSize(20);
  expectBounds("text");
  texts.Append(GMakeShared<GOClipPath>(pathAt(2)));
  expectBounds("a member's member");
  EXPECT_TRUE(all.Remove(texts) && half.Remove(texts));
  EXPECT_TRUE(all.IsOneFigure());
  expectBounds("member that goes");
  pathAt(20).SetMatrix(GMatrix::Scaling(0.5, 0.5));
  expectBounds("matrix");
  pathAt(60).GetSubPathAt(0).SetRectFromBox({10, 10, 70, 70});
  expectBounds("figure");
  pathAt(60).AppendSubPath(std::make_unique<GOSubPath>()).SetRectFromBox({1, 1, 2, 2});
  expectBounds("second figure");
  pathAt(60).DeleteSubPathAt(0);
  expectBounds("figure that goes");
  all.SetAt(60, GMakeShared<GOClipPath>(pathAt(2)));
  expectBounds("other member");
}

TEST_F(GOClippingObjectTest, WhatAVisitorRemovesGoesFromAllGroups) {
  struct Remover : GOVCollector {
    Remover() : GOVCollector(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kEverything)) {}
    void VisitClipPath(GOClipPath& clip) override {
      // Null in place of B takes it out of both groups that hold it, leaving A in one and A, C in
      // the other. Three visits in all show that a shared clip is visited once.
      if (++visits == 2) GetProcessingStrategy().ReplaceResource(GOClipRef(&clip), nullptr, false);
    }
    int visits = 0;
  } remover;
  Page().Accept(remover);
  EXPECT_EQ(remover.visits, 3);
  EXPECT_EQ(GroupOf(1).GetCount(), 1);
  EXPECT_EQ(SegmentText(dynamic_cast<GOClipPath&>(*GroupOf(2).GetAt(1))), "90 90 9 9 re");
}

}  // namespace
