/*
 * Works out how far each piece of a group of marks must move to reach its place and keep clear of
 * other marks outside the page box. LeaveBleed can shift the place outwards beforehand. FindMoves
 * tries to slip a line along the side of the box, then to push the whole group outwards, and else
 * keeps the plain moves. It returns translations only, one for each piece that remains.
 */
#include "PDFObjectActions/additions/marks/GOMarkPlaces.h"

#include <cmath>

#include "PDFObjectActions/support/bounds/GOVPageElements.h"

namespace {

GPoint Step(const GPoint& from, const GPoint& direction, double length) {
  return {from.x + direction.x * length, from.y + direction.y * length};
}

GRect MoveBox(GRect box, const GPoint& by) { return box.Transform(GMatrix::Translation(by.x, by.y)); }

GRect BoxAround(const std::vector<GRect>& pieces) {
  GRect all;
  for (const GRect& piece : pieces) GOVBounds::Unite(all, piece);
  return all;
}

}  // namespace

bool GOMarkPlaces::IsUpright() const {
  constexpr int kHalfTurn = 180;
  return static_cast<std::int64_t>(rotation) % kHalfTurn != 0;
}

// All pieces get the same move: if the box around them has its anchor at (10, 10) and the place is
// (100, 40), each goes by (90, 30).
std::vector<GPoint> GOMarkPlaces::Anchor(const std::vector<GRect>& pieces) const {
  const GPoint from = GRectAnchorPoint(BoxAround(pieces), anchor, 0);
  return std::vector<GPoint>(pieces.size(), {place.x - from.x, place.y - from.y});
}

// Nothing for what lies on the page box, where there is no telling what is a mark.
GPoint GOMarkPlaces::GetWayFromBox(const GRect& all) const {
  // Above and below are tested first, so marks beyond a corner go up or down and not sideways.
  if (all.y0 >= box.y1) return {0, 1};
  if (all.y1 <= box.y0) return {0, -1};
  if (all.x0 >= box.x1) return {1, 0};
  return {all.x1 <= box.x0 ? -1.0 : 0.0, 0};
}

GPoint GOMarkPlaces::LeaveBleed(const std::vector<GRect>& pieces, const GRect& trim, const GRect& bleed,
                                const GRect& crop) const {
  if (pieces.empty()) return place;
  const GRect all = MoveBox(BoxAround(pieces), Anchor(pieces)[0]);
  if (!all.Intersect(trim).IsEmpty() || all.Intersect(bleed).IsEmpty()) return place;
  const GPoint outwards = GetWayFromBox(all);
  // Just enough to clear the bleed: with its top at 810 and marks that begin at 805, the length is
  // 5. Without a way outwards the direction is 0 and the place stays.
  const double length = outwards.y > 0   ? bleed.y1 - all.y0
                        : outwards.y < 0 ? all.y1 - bleed.y0
                        : outwards.x > 0 ? bleed.x1 - all.x0
                                         : all.x1 - bleed.x0;
  const GRect moved = MoveBox(all, Step({}, outwards, length));
  const auto holds = [](GRect room, const GRect& box) { return GRect::IsEqual(room.Intersect(box), box); };
  // Marks that the crop box shows whole must remain so; those it already cuts may go further.
  const bool isSeen = holds(crop, moved) || !holds(crop, all);  // as before
  return isSeen && holds(mediaBox, moved) ? Step(place, outwards, length) : place;
}

std::vector<GPoint> GOMarkPlaces::FindMoves(std::vector<GRect> pieces, const GOOutsideMarks& others) const {
  std::vector<GPoint> asSet = Anchor(pieces);
  if (pieces.empty()) return asSet;
  const GRect all = MoveBox(BoxAround(pieces), asSet[0]);
  const GPoint outwards = GetWayFromBox(all);
  const double length = outwards == GPoint() ? 0 : others.GetWayOut(all, outwards);
  if (length == 0) return asSet;

  constexpr double kQuarterTurn = 90;
  // Slipping needs a quarter turn and a line along the side it lies on: sideways above or below
  // the box, upright beside it.
  if (isLine && std::fmod(rotation, kQuarterTurn) == 0 && IsUpright() == (outwards.x != 0)) {
    // Each try drops the last piece and anchors the rest anew, so a centred bar stays centred.
    for (; !pieces.empty() && pieces.size() >= fewest; pieces.pop_back()) {
      std::vector<GPoint> moves = Anchor(pieces);
      if (LeaveOut(others, pieces, moves)) return moves;
    }
  }
  const GRect moved = MoveBox(all, Step({}, outwards, length));
  if (GRect::IsEqual(mediaBox.Intersect(moved), moved)) {
    for (GPoint& move : asSet) move = Step(move, outwards, length);
  }
  return asSet;
}

// Away from the end that is held in place. False when the side of the page box is too short.
bool GOMarkPlaces::LeaveOut(const GOOutsideMarks& others, const std::vector<GRect>& pieces,
                            std::vector<GPoint>& moves) const {
  const auto getDistance = [&](std::size_t i) {
    const GRect piece = MoveBox(pieces[i], moves[i]);
    return std::hypot((piece.x0 + piece.x1) / 2 - place.x, (piece.y0 + piece.y1) / 2 - place.y);
  };
  const std::size_t last = pieces.size() - 1;
  const bool fromLast = getDistance(last) < getDistance(0);
  const GMatrix turn = GMatrix::Rotation(fromLast ? rotation + 180 : rotation);
  // Rounding removes the tiny remainders of sine and cosine at quarter turns.
  const GPoint along{std::round(turn.a), std::round(turn.b)};
  double way = 0;
  for (std::size_t k = 0; k <= last; ++k) {
    const std::size_t i = fromLast ? last - k : k;
    // The way carries over: once a piece has slipped by 5, those after it start from 5 too and
    // don't run into it.
    way += others.GetWayOut(MoveBox(pieces[i], Step(moves[i], along, way)), along);
    moves[i] = Step(moves[i], along, way);
    const GRect piece = MoveBox(pieces[i], moves[i]);
    const bool fits = IsUpright() ? piece.y0 >= box.y0 && piece.y1 <= box.y1 : piece.x0 >= box.x0 && piece.x1 <= box.x1;
    // Only a line that had to slip must fit; one that stands as set may reach beyond the box.
    if (way > 0 && !fits) return false;
  }
  return true;
}
