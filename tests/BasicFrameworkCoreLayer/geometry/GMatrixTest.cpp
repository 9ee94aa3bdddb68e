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
  for (const auto& c : cases) EXPECT_EQ(c.matrix.GetInverse(), c.inverse);
}

TEST(GMatrix, RectBecomesTheBoxOfItsCorners) {
  GRect turned{0, 0, 10, 20};
  turned.Transform(GMatrix::Rotation(90));
  EXPECT_NEAR(turned.x0, -20, 1e-12);
  EXPECT_NEAR(turned.y1, 10, 1e-12);

  EXPECT_EQ(GRect().Transform(GMatrix::Translation(5, 6)), (GRect{5, 6, 5, 6}));
  EXPECT_GT(GRect().Transform(GMatrix()).x1, 0);  // a point at the origin is not the empty rectangle

  const GRect everywhere{-kInfinity, -kInfinity, kInfinity, kInfinity};
  for (const GMatrix& matrix : {GMatrix(), GMatrix::Scaling(2, 2), GMatrix{-1, 0, 0, 1, 0, 0}, GMatrix::Rotation(90)}) {
    GRect rect = everywhere;
    EXPECT_EQ(rect.Transform(matrix), everywhere);
  }
}

}  // namespace
