#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "tests/PDFObjectLayer/SegmentText.h"
#include "tests/PDFObjectLayer/shared/ContentTest.h"

namespace {

class GOClippingObjectTest : public ContentTest {
 protected:
  // Three paths: under A, under A and B, under A, B and C.
  GOClippingObjectTest() {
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
  EXPECT_TRUE(ClipOf(0)->Intersects(SquareAround(9.6, 30)));
  EXPECT_FALSE(GOClippingObject::IntersectsClipArea(SquareAround(9.6, 30), ClipOf(0).Get()));
  EXPECT_FALSE(ClipOf(1)->Intersects(SquareAround(30, 30)));
  EXPECT_TRUE(ClipOf(1)->IntersectsRegion(SquareAround(30, 30), true));
  EXPECT_TRUE(GOClippingObject::IntersectsClipArea(SquareAround(30, 30), ClipOf(1).Get()));
  EXPECT_FALSE(GOClippingObject::IntersectsClipArea(SquareAround(15, 15), ClipOf(1).Get()));
  const GOSubPath& outline = dynamic_cast<GOClipPath&>(*ClipOf(0)).GetSubPathAt(0);
  EXPECT_TRUE(outline.IntersectsQuadEx(SquareAround(30, 30), true) && !outline.IntersectsQuad(SquareAround(30, 30)));
}

TEST_F(GOClippingObjectTest, AUniqueCopyChangesAlone) {
  const GOClipRef copy = ClipOf(0)->MakeUnique();
  dynamic_cast<GOClipPath&>(*copy).SetMatrix(GMatrix::Scaling(2, 2));
  EXPECT_EQ(copy->GetBounds(kGOContentSpace), (GRect{20, 20, 120, 120}));
  EXPECT_EQ(ClipOf(0)->GetBounds(kGOContentSpace), (GRect{10, 10, 60, 60}));
  EXPECT_EQ(copy->MakeUnique(), copy);
}

TEST_F(GOClippingObjectTest, WhatAVisitorRemovesGoesFromAllGroups) {
  struct Remover : GOVCollector {
    Remover() : GOVCollector(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kEverything)) {}
    void VisitClipPath(GOClipPath& clip) override {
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
