/*
 * Turns position codes into pairs of sides, sides into points of a rectangle, and pairs of points
 * into the shift that lays one on the other. The matrix functions apply the turn or given matrix
 * first, find the anchor on the resulting bounding box, and append the shift last.
 */
#include "BasicFrameworkCoreLayer/geometry/GPlacement.h"

using namespace GPositionSupport;

namespace {

// The sides of a position as seen: -1 left or bottom, 0 middle, 1 right or top.
struct Sides {
  int x, y;
};
// Indexed by the Position value, so the order must follow the enum: kTopRight is 4 and finds {1,
// 1}.
constexpr Sides kSides[] = {{0, 0}, {-1, -1}, {-1, 1}, {1, -1}, {1, 1}, {-1, 0}, {0, 1}, {1, 0}, {0, -1}};

Sides GetSides(std::uint32_t position) { return position <= kBottomMiddle ? kSides[position] : Sides{0, 0}; }

double Pick(int side, double low, double high) { return side < 0 ? low : side > 0 ? high : (low + high) / 2; }

// The shift follows the matrix, so `from` must be a point already transformed by it.
GMatrix MoveBy(const GMatrix& matrix, const GPoint& from, const GPoint& to) {
  return matrix.Then(GMatrix::Translation(to.x - from.x, to.y - from.y));
}

}  // namespace

GPoint GRectAnchorPoint(const GRect& rect, std::uint32_t position, std::int32_t rotation) {
  if (position > kBottomMiddle || rotation % 90 != 0) return {};
  Sides sides = GetSides(position);
  // Each quarter turn moves the sides counter-clockwise in the unrotated rectangle: at 90 the
  // displayed bottom left is its bottom right, {1, -1}. Adding 4 makes negative rotations count,
  // -90 as three turns.
  for (std::int32_t turns = (rotation / 90 % 4 + 4) % 4; turns > 0; --turns) sides = {-sides.y, sides.x};
  return {Pick(sides.x, rect.x0, rect.x1), Pick(sides.y, rect.y0, rect.y1)};
}

Alignment GAnchorHorizontalAlignment(std::uint32_t position) {
  const int side = GetSides(position).x;
  return side < 0 ? kLeft : side > 0 ? kRight : kMiddle;
}

Alignment GAnchorVerticalAlignment(std::uint32_t position) {
  const int side = GetSides(position).y;
  return side < 0 ? kBottom : side > 0 ? kTop : kMiddle;
}

GDoubleRange GOrderedRange(const GDoubleRange& range) {
  return range.second >= range.first ? range : GDoubleRange{range.second, range.first};
}

bool GRectIsPortrait(const GRect& rect) { return rect.IsUnbounded() || rect.GetHeight() >= rect.GetWidth(); }

GRect GRectMakePortrait(const GRect& rect) {
  if (GRectIsPortrait(rect)) return rect;
  // {10, 20, 110, 70} becomes {10, 20, 60, 120}.
  return {rect.x0, rect.y0, rect.x0 + rect.GetHeight(), rect.y0 + rect.GetWidth()};
}

GMatrix GMatrixInRotatedSpace(const GMatrix& matrix, const GPoint& point, std::int32_t angle) {
  return GMatrix::TransformAboutPoint(matrix, point, angle);
}

GMatrix GMatrixKeepAnchor(const GMatrix& matrix, const GRect& rect, std::uint32_t position) {
  // Scaling {10, 10, 20, 20} by 2 gives {20, 20, 40, 40}; keeping the bottom left then shifts it
  // by -10 both ways.
  const GRect moved = GRect(rect).Transform(matrix);
  return MoveBy(matrix, GRectAnchorPoint(moved, position, 0), GRectAnchorPoint(rect, position, 0));
}

GMatrix GPlacementMatrix(const GRect& object, std::uint32_t objectPosition, double extraAngle, const GPoint& offset,
                         const GRect& target, std::uint32_t targetPosition, std::int32_t rotation) {
  const GMatrix turn = GMatrix::Rotation(rotation + extraAngle);
  const GRect turned = GRect(object).Transform(turn);
  const GPoint from = GRectAnchorPoint(turned, objectPosition, rotation);
  const GPoint to = GRectAnchorPoint(target, targetPosition, rotation);
  // The offset is given as displayed and must be turned into page space: at 90 degrees (5, 0)
  // becomes (0, 5).
  const GPoint shift = GPoint(offset).Transform(GMatrix::Rotation(rotation));
  return MoveBy(turn, from, {shift.x + to.x, shift.y + to.y});
}
