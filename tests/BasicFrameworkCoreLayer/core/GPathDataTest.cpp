/*
 * Builds paths segment by segment and checks the stored result as opcode letters, as a byte length
 * and as points read back by GetPoint or a GPathIterator. Later tests close, reopen and transform
 * finished paths, and the last one walks raw bytes. An iterator starts before the first segment,
 * so Next has to succeed before its getters are asked.
 */
#include "BasicFrameworkCoreLayer/core/GPathData.h"

#include <limits>
#include <string>

#include <gtest/gtest.h>

namespace {

constexpr double kEndless = std::numeric_limits<double>::infinity();

std::string Operators(const GPathData& path) {
  std::string result;
  // The numeric value of the opcode picks the letter, so the string has to follow the order of the
  // enumerators; value 0 shows as a blank.
  for (GPathIterator i(path); i.Next();) result += " mrlcvyh"[static_cast<int>(i.GetOpcode())];
  return result;
}

TEST(GPathData, PointsOfEverySegment) {
  GPathData path;
  path.MoveTo({1, 2});
  path.LineTo({3, 4});
  path.CurveTo({5, 5}, {6, 6}, {7, 8});
  path.CurveToV({9, 9}, {10, 11});
  path.CurveToY({12, 12}, {13, 14});
  path.ClosePath();
  path.AppendRect({20, 30}, {10, 5});
  EXPECT_EQ(Operators(path), "mlcvyhr");
  // A segment takes one opcode byte and 16 bytes for each point it stores: 17 for a move, 1 + 3 *
  // 16 = 49 for a full curve, 1 for closing.
  EXPECT_EQ(path.GetBuffer().GetLength(), 17 + 17 + 49 + 33 + 33 + 1 + 33);

  using enum GPathOpcode;
  // A curve counts only its end point, closing counts none, and the rectangle counts its four
  // corners as a move and three lines.
  const struct {
    GPathOpcode opcode;
    GPoint point;
  } points[] = {{kMoveTo, {1, 2}},     {kLineTo, {3, 4}},     {kCurveTo, {7, 8}},
                {kCurveToV, {10, 11}}, {kCurveToY, {13, 14}}, {kMoveTo, {20, 30}},
                {kLineTo, {30, 30}},   {kLineTo, {30, 35}},   {kLineTo, {20, 35}}};
  ASSERT_EQ(path.CountPoints(), 9);
  for (std::int32_t i = 0; i < 9; ++i) {
    GPoint point;
    EXPECT_EQ(path.GetPoint(i, point), points[i].opcode) << i;
    EXPECT_EQ(point, points[i].point) << i;
  }
  GPoint none;
  EXPECT_EQ(path.GetPoint(9, none), kNone);
  EXPECT_EQ(path.GetPoint(-1, none), kNone);
}

TEST(GPathData, CurrentPointAndClosing) {
  GPathData path;
  EXPECT_FALSE(path.IsClosed());
  EXPECT_EQ(path.CountPoints(), 0);
  EXPECT_FALSE(GPathIterator(path).Next());
  EXPECT_EQ(path.GetCurrentPoint(), GPoint());

  path.MoveTo({1, 2});
  path.LineTo({3, 4});
  EXPECT_EQ(path.GetCurrentPoint(), (GPoint{3, 4}));
  path.ClosePath();
  // Closing twice stores one operator, or the single OpenLastFigure below would still leave an
  // "h".
  path.ClosePath();
  EXPECT_TRUE(path.IsClosed());
  EXPECT_EQ(path.GetCurrentPoint(), (GPoint{1, 2}));
  path.OpenLastFigure();
  EXPECT_EQ(Operators(path), "ml");
  EXPECT_EQ(path.GetCurrentPoint(), (GPoint{3, 4}));

  path.AppendRect({5, 6}, {1, 1});
  EXPECT_TRUE(path.IsClosed());
  EXPECT_EQ(path.GetCurrentPoint(), (GPoint{5, 6}));
  path.OpenLastFigure();
  // A rectangle is closed by nature, so opening it has to replace its one opcode by a move and
  // three lines.
  EXPECT_EQ(Operators(path), "mlmlll");
  path.ClosePath();
  EXPECT_EQ(path.GetCurrentPoint(), (GPoint{5, 6}));
}

TEST(GPathData, Transforms) {
  GPathData path;
  path.SetRect({0, 0}, {10, 5});
  // The matrix maps (x, y) to (-y, x), so corner (10, 5) becomes (-5, 10). The rectangle is
  // written out as 4 * 17 + 1 = 69 bytes.
  path.Transform({0, 1, -1, 0, 0, 0});
  EXPECT_EQ(Operators(path), "mlllh");
  EXPECT_EQ(path.GetBuffer().GetLength(), 69);
  GPoint point;
  path.GetPoint(2, point);
  EXPECT_EQ(point, (GPoint{-5, 10}));

  path.ResetMoveTo({1, 1});
  path.CurveToV({2, 2}, {3, 1});
  path.Transform(GMatrix::Translation(10, 20));
  GPathIterator i(path);
  ASSERT_TRUE(i.Next() && i.Next());
  GPoint points[2];
  i.GetTwoPoints(points);
  EXPECT_EQ(points[0], (GPoint{12, 22}));
  EXPECT_EQ(points[1], (GPoint{13, 21}));
}

TEST(GPathData, UnboundedBoxes) {
  GPathData path;
  path.SetRectFromBox({1, 2, kEndless, 4});
  GPathIterator i(path);
  ASSERT_TRUE(i.Next());
  // One endless side is enough to make both stored coordinates endless, although the box has a
  // finite 4.
  EXPECT_EQ(i.GetPoints()[1], (GPoint{kEndless, kEndless}));
  path.SetRectFromBox({-kEndless, -kEndless, kEndless, kEndless});
  // In a plain matrix product, infinity times zero and infinity minus infinity both give NaN, the
  // one value that differs from itself.
  path.Transform(GMatrix::Rotation(90));
  for (GPathIterator k(path); k.Next();) EXPECT_EQ(k.GetEndPoint().x, k.GetEndPoint().x);  // no NaN
}

// Stored bytes may be damaged: unknown opcodes are passed over one by one, a segment that is cut off ends the path.
TEST(GPathIterator, DamagedBytes) {
  GPathData path;
  path.MoveTo({1, 2});
  const GBuffer bytes = GBuffer::Concat(GBuffer("\x09\xFF"), path.GetBuffer());
  GPathIterator all(bytes);
  EXPECT_TRUE(all.Next() && all.Next() && all.GetOpcode() == GPathOpcode::kNone);
  EXPECT_TRUE(all.Next());
  EXPECT_EQ(all.GetEndPoint(), (GPoint{1, 2}));
  EXPECT_FALSE(all.Next());
  // A move needs 17 bytes, so this one lacks its last.
  const GBuffer cut = path.GetBuffer().SubBuffer(0, 16);
  EXPECT_FALSE(GPathIterator(cut).Next());
}

}  // namespace
