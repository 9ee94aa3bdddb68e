/*
 * Checks matrices and the points, rectangles and quads they transform. The cases centre on input
 * where the plain formulas break down: matrices without an inverse, rectangles without area or
 * without bounds, and coordinates where infinity meets zero.
 */
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity();

TEST(GMatrix, Inverts) {
  const struct {
    GMatrix matrix, inverse;
  } cases[] = {
      {{2, 0, 0, 4, 6, 8}, {0.5, 0, 0, 0.25, -3, -2}},
      {{0, 1, 1, 0, 5, 7}, {0, 1, 1, 0, -7, -5}},
      {{1e-31, 0, 0, 1, 0, 0}, {}},
      {{1, 2, 2, 4, 0, 0}, {}},
  };
  // A determinant of zero or next to zero has no usable inverse; the identity is returned instead.
  for (const auto& c : cases) EXPECT_EQ(c.matrix.GetInverse(), c.inverse);
}

TEST(GMatrix, RectBecomesTheBoxOfItsCorners) {
  GRect turned{0, 0, 10, 20};
  // The corner 10, 20 goes to -20, 10, so the new box runs from -20 to 0 and from 0 to 10.
  turned.Transform(GMatrix::Rotation(90));
  EXPECT_NEAR(turned.x0, -20, 1e-12);
  EXPECT_NEAR(turned.y1, 10, 1e-12);

  EXPECT_EQ(GRect().Transform(GMatrix::Translation(5, 6)), (GRect{5, 6, 5, 6}));
  EXPECT_GT(GRect().Transform(GMatrix()).x1, 0);  // a point at the origin is not the empty rectangle

  // Multiplying infinity by the zeros of a matrix would give NaN, so an unbounded rectangle has to
  // come through unchanged.
  const GRect everywhere{-kInfinity, -kInfinity, kInfinity, kInfinity};
  for (const GMatrix& matrix : {GMatrix(), GMatrix::Scaling(2, 2), GMatrix{-1, 0, 0, 1, 0, 0}, GMatrix::Rotation(90)}) {
    GRect rect = everywhere;
    EXPECT_EQ(rect.Transform(matrix), everywhere);
  }
}

TEST(GMatrix, InvertingTwiceGivesTheMatrix) {
  const GMatrix matrix{1.5, 0.25, -3, 2, 70, -11};
  EXPECT_TRUE(GMatrix::IsClose(matrix.GetInverse().GetInverse(), matrix));
  EXPECT_TRUE(GMatrix::IsClose(matrix.Then(matrix.GetInverse()), GMatrix()));
}

TEST(GMatrix, ElementaryKinds) {
  const struct {
    std::int32_t kind;
    double value;
    GMatrix matrix;
  } cases[] = {
      {0, 5, {}}, {1, 5, {1, 0, 0, 1, 5, 5}}, {2, 0, {0, 0, 0, 0, 0, 0}}, {3, 90, {0, 1, -1, 0, 0, 0}}, {4, 5, {}}};
  for (const auto& c : cases) {
    // Filled with nines, so that a field SetElementary forgets to write would show. An unknown
    // kind such as 4 gives the identity.
    GMatrix matrix{9, 9, 9, 9, 9, 9};
    EXPECT_TRUE(GMatrix::IsClose(GMatrix::SetElementary(matrix, c.kind, c.value), c.matrix)) << c.kind;
  }
}

TEST(GMatrix, InfinitePoints) {
  const struct {
    GPoint point;
    GMatrix matrix;
    GPoint result;
  } cases[] = {
      {{kInfinity, 3}, {0, 0, 0, 1, 0, 0}, {0, 3}},
      {{1, 1}, {kInfinity, 0, -kInfinity, 1, 0, 0}, {1, 1}},
      {{-kInfinity, 2}, {-2, 0, 0, 1, 5, 5}, {kInfinity, 7}},
  };
  // Infinity times zero counts as 0 here. Where two infinities cancel, as in the second row, x
  // stays 1 instead of becoming NaN.
  for (const auto& c : cases) {
    GPoint point = c.point;
    EXPECT_EQ(GMatrix::TransformPointExtended(point, c.matrix), c.result);
  }
}

TEST(GQuad, KeepsTheOrderOfTheRect) {
  GQuad quad;
  // Both pairs of the rectangle are swapped, and the corners keep that order; GetBounds sorts
  // them.
  GQuad::FromRect(quad, {5, 7, 2, 3});
  EXPECT_TRUE(quad.valid);
  const GPoint corners[] = {{5, 7}, {2, 7}, {2, 3}, {5, 3}};
  for (int i = 0; i < 4; ++i) EXPECT_EQ(quad.corners[i], corners[i]);
  EXPECT_EQ(quad.Transform(GMatrix::Scaling(2, 1)).GetBounds(), (GRect{4, 3, 10, 7}));
}

}  // namespace
