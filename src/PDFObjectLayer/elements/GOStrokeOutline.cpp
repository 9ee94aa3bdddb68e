/*
 * Turns figures into convex polygons that together cover their stroke. AddFigure sorts out edges
 * without length, closes closed figures, and gathers points in line_ through DrawTo, for the whole
 * figure or, in ApplyDash, for one dash at a time. StrokeOutline then follows line_ and hands
 * bodies, bends, joins and caps to the sink; a true from the sink travels back up and ends the
 * work. The dash pattern is prepared once, and each dashed figure starts from the same dashStart_.
 * Polygons share a buffer, so a sink must not keep the span it is given.
 */
#include "PDFObjectLayer/elements/GOStrokeOutline.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <utility>

namespace {

constexpr double kCircleControl = 0.552;  // of a quarter circle, in radii
constexpr double kShortestDash = 1e-6;    // in the place of 0, so that its caps have a direction
constexpr double kMostDashes = 100000;
constexpr double kCurveLengthTolerance = 1e-4;

GPoint Along(const GPoint& from, const GPoint& direction, double distance) {
  return {from.x + direction.x * distance, from.y + direction.y * distance};
}
GPoint RightOf(const GPoint& direction) { return {direction.y, -direction.x}; }
double ChordLength(const GPoint& from, const GPoint& to) { return std::hypot(to.x - from.x, to.y - from.y); }
// The points must differ, or this divides 0 by 0.
GPoint UnitDirection(const GPoint& from, const GPoint& to) {
  const double length = ChordLength(from, to);
  return {(to.x - from.x) / length, (to.y - from.y) / length};
}

bool IsZero(const GPoint& vector) { return vector.x == 0 && vector.y == 0; }
GPoint Normalized(const GPoint& vector) { return IsZero(vector) ? vector : UnitDirection({}, vector); }

double EdgeLength(const GOEdge& edge) {
  if (edge.kind != GOEdge::kCurve) return ChordLength(edge.start, edge.end);
  return GOCubic{edge.start, edge.control1, edge.control2, edge.end}.CubicLength(kCurveLengthTolerance);
}

// Appends the chords of quarter circles, counter-clockwise from the direction.
void AppendQuarters(const GPoint& centre, GPoint direction, double radius, int quarters, double tolerance,
                    std::vector<GPoint>& out) {
  std::int32_t chords = 0;
  out.push_back(Along(centre, direction, radius));
  for (int i = 0; i < quarters; ++i) {
    const GPoint next{-direction.y, direction.x};
    const GPoint start = Along(centre, direction, radius), end = Along(centre, next, radius);
    const GOCubic arc{start, Along(start, next, kCircleControl * radius),
                      Along(end, direction, kCircleControl * radius), end};
    // The quarters are congruent, so the count of the first serves the others. With centre (0, 0),
    // direction (1, 0) and radius 10 the first arc runs from (10, 0) by (10, 5.52) and (5.52, 10)
    // to (0, 10).
    if (i == 0) chords = arc.CurveSegmentCount(tolerance);
    arc.FlattenCubic(chords, out);
    direction = next;
  }
}

}  // namespace

GOStrokeStyle GOStrokeStyle::Of(const GOLineState& state) {
  const auto& dash = state.GetDashArray();
  return {state.GetLineWidth(),  state.GetLineCap(),         state.GetLineJoin(),
          state.GetMiterLimit(), {dash.begin(), dash.end()}, state.GetDashPhase()};
}

double GOStrokeStyle::GetReach() const {
  const double corner = cap == kGOSquareCap ? std::numbers::sqrt2 : 1;
  // In half widths, a miter may reach miterLimit and the corner of a square cap sqrt(2): width 4
  // with a mitered limit of 10 gives 2 * 10 = 20.
  return std::fabs(width) / 2 * std::max(corner, join == kGOMiterJoin ? miterLimit : 1);
}

GOStrokeOutline::GOStrokeOutline(const GOStrokeStyle& style, const GRect& area, double tolerance, GOPolygonSink& sink)
    : style_(style), radius_(std::fabs(style.width) / 2), area_(area), tolerance_(tolerance), sink_(sink) {
  if (!style.dash.empty()) PrepareDash();
}

bool GOStrokeOutline::AddFigure(GOEdgeList& edges) {
  // Read before edges are removed, because the mark sits on the first edge, which may go.
  const bool closed = edges[0].closed;
  // An edge without length gives no direction for a body or for other caps; with round caps it
  // stays, since it can become a dot.
  if (style_.cap != kGORoundCap) {
    const GOEdge* kept = std::remove_if(edges.begin(), edges.end(), [](const GOEdge& edge) {
      return edge.kind != GOEdge::kCurve && GOPointsCoincide(edge.start, edge.end);
    });
    edges.SetCount(static_cast<std::int32_t>(kept - edges.begin()));
    if (edges.IsEmpty()) return false;
  }
  if (closed && !GOPointsCoincide(edges.GetLast().end, edges[0].start)) {
    edges.Append({edges.GetLast().end, edges[0].start, {}, {}});
  }
  if (IsDashed(edges)) return ApplyDash(edges, closed);
  line_.assign(1, {edges[0].start});
  for (const GOEdge& edge : edges) DrawTo(edge.end, edge, true, true);
  return StrokeOutline(closed);
}

// Dashes.

void GOStrokeOutline::PrepareDash() {
  const std::span<const double> given = style_.dash;
  // Leaving dash_ empty makes figures solid: here when no length is positive, below when one is
  // negative or not finite.
  if (std::ranges::none_of(given, [](double length) { return length > 0; })) return;
  if (!std::ranges::all_of(given, [](double length) { return length >= 0 && std::isfinite(length); })) return;
  dash_.assign(given.begin(), given.end());
  while (dash_.size() > 2 && dash_.back() == 0 && dash_[dash_.size() - 2] == 0) dash_.resize(dash_.size() - 2);
  std::ranges::replace(dash_, 0.0, kShortestDash);
  // With an odd count, dashes and gaps swap roles on the second pass, so {3} repeats after 6 and
  // {1, 2, 3} after 12.
  dashPeriod_ = std::accumulate(dash_.begin(), dash_.end(), 0.0) * (dash_.size() % 2 == 0 ? 1 : 2);
  dashStart_.left = dash_[0];
  if (!std::isfinite(style_.phase)) return;
  const double phase = std::fmod(style_.phase, dashPeriod_);
  // The remainder keeps the sign of the phase. With {3}, a phase of -2 becomes 4, which skips the
  // dash and 1 of the gap, so figures start with 2 units of gap.
  SkipDashes(dashStart_, phase < 0 ? phase + dashPeriod_ : phase);
}

void GOStrokeOutline::NextDash(DashCursor& cursor) const {
  cursor.index = (cursor.index + 1) % dash_.size();
  cursor.left = dash_[cursor.index];
  cursor.on = !cursor.on;
}

void GOStrokeOutline::SkipDashes(DashCursor& cursor, double length) const {
  // Whole periods bring the cursor back to the same place. The limit on steps, two passes of the
  // pattern, ends the loop whatever rounding does.
  if (length > dashPeriod_) length = std::fmod(length, dashPeriod_);
  for (std::size_t steps = 0; length > cursor.left && steps <= 2 * dash_.size(); ++steps) {
    length -= cursor.left;
    NextDash(cursor);
  }
  cursor.left -= length;
}

// Nobody sees the gaps between more dashes than kMostDashes; a line without length is a dot.
bool GOStrokeOutline::IsDashed(const GOEdgeList& edges) const {
  if (dash_.empty()) return false;
  double near = 0, whole = 0;
  for (const GOEdge& edge : edges) {
    const double length = ChordLength(edge.start, edge.end);
    whole += length;
    if (edge.kind == GOEdge::kLine) near += length;
  }
  const auto dashesInPeriod = static_cast<double>(dash_.size() % 2 == 0 ? dash_.size() / 2 : dash_.size());
  // With {3} the period of 6 holds one dash, so up to 600,000 units of near lines are dashed.
  // Other edges don't count, as ApplyDash cuts no dashes from them.
  return whole > 0 && near / dashPeriod_ * dashesInPeriod <= kMostDashes;
}

bool GOStrokeOutline::ApplyDash(const GOEdgeList& edges, bool closed) {
  DashCursor cursor = dashStart_;
  line_.clear();
  firstDash_.clear();
  // The dash with which a closed figure ends goes on into the first one.
  bool isFirst = closed && cursor.on;
  // The first dash of a closed figure is put aside unstroked until it is known whether the last
  // one runs into it.
  const auto finish = [&] {
    if (!std::exchange(isFirst, false)) return FinishDash();
    firstDash_.swap(line_);
    return false;
  };
  for (const GOEdge& edge : edges) {
    const double length = EdgeLength(edge);
    // Nothing is drawn along such an edge: the dash in hand ends, and the cursor moves on by the
    // length, which keeps later dashes in place.
    if (edge.kind != GOEdge::kLine) {
      if (finish()) return true;
      SkipDashes(cursor, length);
      continue;
    }
    if (length == 0) continue;
    const GPoint direction = UnitDirection(edge.start, edge.end);
    if (cursor.on && line_.empty()) line_.push_back({edge.start});
    double done = 0;
    // With {3} and a line of 10 units the pieces end at 3, 6 and 9; the last unit leaves 2 of the
    // gap for the next edge.
    while (length - done > cursor.left) {
      const bool fromStart = done == 0;
      done += cursor.left;
      const GPoint point = Along(edge.start, direction, done);
      if (cursor.on) {
        DrawTo(point, edge, fromStart, false);
        if (finish()) return true;
      } else {
        line_.assign(1, {point});
      }
      NextDash(cursor);
    }
    cursor.left -= length - done;
    if (cursor.on) DrawTo(edge.end, edge, done == 0, true);
  }
  // The first dash never ended, so it goes round the whole figure and gets a join where it meets
  // itself, not two caps.
  if (isFirst) return StrokeOutline(true);
  // The last and the first dash meet at the start of the figure and become one line. The front of
  // firstDash_ is that same point, so only its departure is taken over.
  if (cursor.on && !line_.empty() && !firstDash_.empty()) {
    line_.back().departure = firstDash_.front().departure;
    line_.insert(line_.end(), firstDash_.begin() + 1, firstDash_.end());
    firstDash_.clear();
  }
  if (FinishDash()) return true;
  line_.swap(firstDash_);
  return FinishDash();
}

bool GOStrokeOutline::FinishDash() {
  bool near = false;
  for (std::size_t i = 1; i < line_.size() && !near; ++i)
    near = GOBoxesMeet(GOBoxOf(line_[i - 1].point, line_[i].point), area_);
  const bool enough = near && StrokeOutline(false);
  line_.clear();
  return enough;
}

// Lines, caps and joins.

void GOStrokeOutline::DrawTo(const GPoint& point, const GOEdge& edge, bool fromStart, bool toEnd) {
  // Keeps neighbouring corners distinct, as UnitDirection needs in StrokeOutline.
  if (point == line_.back().point) return;
  if (fromStart) {
    line_.back().departure = Normalized(edge.departure);
    line_.back().isSmooth = edge.continuesCurve;
  }
  line_.push_back({point, toEnd ? Normalized(edge.arrival) : GPoint()});
}

bool GOStrokeOutline::StrokeOutline(bool closed) {
  // A single point has no direction, so it shows only as the circle of a round cap.
  if (line_.size() == 1) return style_.cap == kGORoundCap && AppendCircle(line_[0].point);
  const auto directionOr = [](const GPoint& own, const GPoint& ofLine) { return IsZero(own) ? ofLine : own; };
  // On a closed line this is how the last line comes in, for the join at the first corner.
  GPoint before = directionOr(line_.back().arrival, UnitDirection(line_[line_.size() - 2].point, line_.back().point));
  if (!closed && AppendLineCap(line_.back().point, {-before.x, -before.y})) return true;
  for (std::size_t i = 1; i < line_.size(); ++i) {
    const Corner &start = line_[i - 1], &end = line_[i];
    const GPoint direction = UnitDirection(start.point, end.point);
    const GPoint leaving = directionOr(start.departure, direction), arriving = directionOr(end.arrival, direction);
    // Where a curve begins or ends, the body is cut square to the curve's own direction, so that
    // caps and joins fit the curve and not its chord. The bends below fill the wedge between the
    // two.
    const GPoint startSide = RightOf(leaving), endSide = RightOf(arriving);
    const GPoint body[] = {Along(start.point, startSide, radius_), Along(start.point, startSide, -radius_),
                           Along(end.point, endSide, -radius_), Along(end.point, endSide, radius_)};
    if (sink_.AddPolygon(body)) return true;
    if (AppendBend(start.point, leaving, direction) || AppendBend(end.point, direction, arriving)) return true;
    if (i == 1 && !closed         ? AppendLineCap(start.point, leaving)
        : i > 1 && start.isSmooth ? AppendBend(start.point, before, leaving)
                                  : AppendJoin(start.point, before, leaving))
      return true;
    before = arriving;
  }
  return false;
}

bool GOStrokeOutline::AppendLineCap(const GPoint& end, const GPoint& inward) {
  const GPoint left{-inward.y, inward.x};
  if (style_.cap == kGORoundCap) {
    polygon_.clear();
    // With inward (1, 0) the arc runs from (0, 1) by (-1, 0) to (0, -1), away from the line.
    AppendQuarters(end, left, radius_, 2, tolerance_, polygon_);
    return sink_.AddPolygon(polygon_);
  }
  if (style_.cap != kGOSquareCap) return false;
  const GPoint apex = Along(end, inward, -radius_);
  const GPoint square[] = {Along(end, left, radius_), Along(apex, left, radius_), Along(apex, left, -radius_),
                           Along(end, left, -radius_)};
  return sink_.AddPolygon(square);
}

bool GOStrokeOutline::AppendJoin(const GPoint& joint, const GPoint& before, const GPoint& after) {
  if (style_.join == kGORoundJoin) return AppendCircle(joint);
  if (style_.join != kGOMiterJoin && style_.join != kGOBevelJoin) return false;
  // Positive on a left turn, where the gap opens on the right.
  const double outward = before.x * after.y > before.y * after.x ? radius_ : -radius_;
  const GPoint first = Along(joint, RightOf(before), outward), second = Along(joint, RightOf(after), outward);
  // The miter is sqrt(2 / (1 + cos)) half widths long.
  const double straightness = 1 + before.x * after.x + before.y * after.y;
  // A right angle has a straightness of 1: a limit of 10 gives 100 and a miter, 1.4 gives 1.96 and
  // a bevel. A line that turns straight back has 0 and fails the test, so the division below never
  // meets 0.
  if (style_.join == kGOMiterJoin && style_.miterLimit > 1 &&
      style_.miterLimit * style_.miterLimit * straightness > 2) {
    const GPoint tip = Along(joint, RightOf({before.x + after.x, before.y + after.y}), outward / straightness);
    const GPoint miter[] = {joint, first, tip, second};
    return sink_.AddPolygon(miter);
  }
  const GPoint bevel[] = {joint, first, second};
  return sink_.AddPolygon(bevel);
}

bool GOStrokeOutline::AppendBend(const GPoint& joint, const GPoint& before, const GPoint& after) {
  constexpr double kWidestStep = std::numbers::pi / 8, kSharpestBend = std::numbers::pi * 3 / 4;
  if (before == after) return false;
  const double angle = std::atan2(before.x * after.y - before.y * after.x, before.x * after.x + before.y * after.y);
  // Where a curve turns back on itself nothing goes round the end.
  const bool turnsBack = std::fabs(angle) > kSharpestBend;
  // The fan takes steps of at most 22.5 degrees, so a bend of 30 degrees needs 2. An angle of 0
  // gives none, which the division below allows for.
  const auto steps = turnsBack ? 1 : static_cast<std::int32_t>(std::ceil(std::fabs(angle) / kWidestStep));
  const GPoint side = RightOf(before);
  polygon_.assign(1, joint);
  for (std::int32_t i = 0; i <= steps; ++i) {
    const double turn = steps > 0 ? angle * i / steps : 0, cosine = std::cos(turn), sine = std::sin(turn);
    const GPoint normal{side.x * cosine - side.y * sine, side.x * sine + side.y * cosine};
    polygon_.push_back(Along(joint, normal, angle > 0 ? radius_ : -radius_));
  }
  return sink_.AddPolygon(polygon_);
}

bool GOStrokeOutline::AppendCircle(const GPoint& centre) {
  polygon_.clear();
  AppendQuarters(centre, {1, 0}, radius_, 4, tolerance_, polygon_);
  return sink_.AddPolygon(polygon_);
}
