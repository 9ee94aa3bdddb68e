/*
 * Checks how anchors, alignments and placement matrices behave when a page is shown turned.
 * Anchors are named as the viewer sees them, while points and rectangles are in the coordinates of
 * the file, so each turn maps a name to another corner. The later tests build on this: a matrix
 * keeps an anchor in place, or brings an anchor of one rectangle to that of another.
 */
#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"

#include <limits>

#include <gtest/gtest.h>

namespace {

using namespace GPositionSupport;

// Prints the translation of the first matrix, the part that goes wrong when an anchor is mistaken.
void ExpectNear(const GMatrix& a, const GMatrix& b) { EXPECT_TRUE(GMatrix::IsClose(a, b)) << a.e << ' ' << a.f; }

TEST(GPlacement, AnchorsFollowTheDisplayedPage) {
  const GRect rect{0, 0, 100, 50};
  const struct {
    std::uint32_t position;
    GPoint at[4];  // by quarter turns
  } cases[] = {
      {0, {{50, 25}, {50, 25}, {50, 25}, {50, 25}}}, {1, {{0, 0}, {100, 0}, {100, 50}, {0, 50}}},
      {2, {{0, 50}, {0, 0}, {100, 0}, {100, 50}}},   {3, {{100, 0}, {100, 50}, {0, 50}, {0, 0}}},
      {4, {{100, 50}, {0, 50}, {0, 0}, {100, 0}}},   {5, {{0, 25}, {50, 0}, {100, 25}, {50, 50}}},
      {6, {{50, 50}, {0, 25}, {50, 0}, {100, 25}}},  {7, {{100, 25}, {50, 50}, {0, 25}, {50, 0}}},
      {8, {{50, 0}, {100, 25}, {50, 50}, {0, 25}}},
  };
  for (const auto& c : cases) {
    // Position 1 is the lower left corner of an unturned page. Turned by 90 degrees, that place
    // shows the file's lower right corner, 100, 0. Angles below zero name the same turns.
    for (int turn = 0; turn < 4; ++turn) {
      EXPECT_EQ(GRectAnchorPoint(rect, c.position, 90 * turn), c.at[turn]) << c.position << ' ' << turn;
      EXPECT_EQ(GRectAnchorPoint(rect, c.position, 90 * turn - 360), c.at[turn]) << c.position << ' ' << turn;
    }
  }
  // Angles that are no quarter turn and unknown positions give the origin, not an error.
  EXPECT_EQ(GRectAnchorPoint(rect, 4, 45), GPoint());
  EXPECT_EQ(GRectAnchorPoint(rect, 9, 0), GPoint());
  EXPECT_EQ(GAnchorHorizontalAlignment(kTopRight), kRight);
  EXPECT_EQ(GAnchorVerticalAlignment(kTopRight), kTop);
  EXPECT_EQ(GAnchorVerticalAlignment(kLeftMiddle), kMiddle);
  EXPECT_EQ(GAnchorHorizontalAlignment(12), kMiddle);
}

TEST(GPlacement, Portrait) {
  // The lower left corner stays and the sides are swapped: 100 by 50 becomes 50 by 100. An
  // unbounded side is left alone.
  EXPECT_EQ(GRectMakePortrait({10, 20, 110, 70}), (GRect{10, 20, 60, 120}));
  EXPECT_EQ(GRectMakePortrait({0, 0, 50, 100}), (GRect{0, 0, 50, 100}));
  const GRect unbounded{0, 0, std::numeric_limits<double>::infinity(), 5};
  EXPECT_EQ(GRectMakePortrait(unbounded), unbounded);
  EXPECT_EQ(GOrderedRange({5, 2}), (GDoubleRange{2, 5}));
}

TEST(GPlacement, Matrices) {
  const GRect rect{10, 10, 30, 20};
  // Doubling moves the centre 20, 15 to 40, 30, so the matrix has to shift back by 20 and 15.
  ExpectNear(GMatrixKeepAnchor(GMatrix::Scaling(2, 2), rect, kCentre), {2, 0, 0, 2, -20, -15});
  ExpectNear(GMatrixKeepAnchor(GMatrix::Scaling(2, 2), rect, kBottomLeft), {2, 0, 0, 2, -10, -10});
  ExpectNear(GMatrixInRotatedSpace(GMatrix::Translation(7, 8), {3, 4}, 0), GMatrix());
  // A quarter turn exchanges the axes, and with them the two factors.
  ExpectNear(GMatrixInRotatedSpace(GMatrix::Scaling(2, 3), {0, 0}, 90), GMatrix::Scaling(3, 2));
  // Position 4 is the upper right corner, which has to travel from 10, 10 to 100, 100.
  ExpectNear(GPlacementMatrix({0, 0, 10, 10}, 4, 0, {0, 0}, {0, 0, 100, 100}, 4, 0), GMatrix::Translation(90, 90));

  // On a page shown turned by 90 degrees, "top left, 5 to the right" lies at the file's lower left, 5 up.
  GRect placed{0, 0, 20, 10};
  placed.Transform(GPlacementMatrix(placed, kTopLeft, 0, {5, 0}, {0, 0, 100, 200}, kTopLeft, 90));
  EXPECT_TRUE(GRect::IsEqual(placed, {0, 5, 10, 25})) << placed.x0 << ' ' << placed.y0;
}

}  // namespace
