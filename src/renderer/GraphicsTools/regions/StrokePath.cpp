/*
 * Turns the stroke of a path into a region. StrokeToRegion() flattens the path and has Dasher cut
 * the lines, then takes one of three ways: a trail of pixels for hairlines, a single rectangle for
 * a plain line along an axis, or StrokePath, which fills an EdgeTable with polygons for one scan.
 * Dasher measures in user space and StrokePath builds its shapes in pen space, but both take and
 * give device points.
 */
#include "renderer/GraphicsTools/regions/StrokePath.h"

#include <utility>
#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <optional>

#include "renderer/GraphicsTools/Exception.h"
#include "renderer/GraphicsTools/regions/EdgeTable.h"

namespace GraphicsTools {
namespace {

constexpr GRect kLimitSquare = {-kCoordinateLimit, -kCoordinateLimit, kCoordinateLimit, kCoordinateLimit};
constexpr std::size_t kMostDashes = 100'000;

GMatrix LinearPart(const GMatrix& m) { return {m.a, m.b, m.c, m.d, 0, 0}; }
GPoint Shifted(const GPoint& p, const GPoint& by, double factor = 1) {
  return {p.x + factor * by.x, p.y + factor * by.y};
}

// Cuts lines in device space into their dashes.
class Dasher {
 public:
  explicit Dasher(const StrokeParams& params)
      : params_(params), toUser_(InverseOrIdentity(LinearPart(params.matrix))) {}

  std::vector<Polyline> DashPath(std::vector<Polyline> lines) {
    const std::vector<double>& array = params_.dashArray;
    // Twice the sum, so that an array of odd length comes round with on and off in their old
    // places: [3] repeats after 6.
    const double period = 2 * std::accumulate(array.begin(), array.end(), 0.0);
    // The sum is tested first, as an empty array has no minimum. Lines that cannot be dashed go
    // back whole.
    if (!(period > 0) || std::ranges::min(array) < 0 || std::abs(params_.matrix.GetDeterminant()) < 1e-5) return lines;
    for (const Polyline& line : lines) {
      index_ = 0;
      used_ = std::isfinite(params_.dashPhase) ? std::fmod(std::max(params_.dashPhase, 0.0), period) : 0;
      // With [3, 2] and a phase of 4, the line begins in the gap with 1 of its 2 used. The search
      // stops at 0, so that an element of length 0 there is not skipped and can leave a dot.
      for (; used_ >= GetElement() && used_ > 0; ++index_) used_ -= GetElement();
      isDown_ = false;
      DashSubpath(line);
    }
    return std::move(dashes_);
  }

 private:
  double GetElement() const { return params_.dashArray[index_ % params_.dashArray.size()]; }
  bool IsOn() const { return index_ % 2 == 0; }

  void DashSubpath(const Polyline& line) {
    const std::size_t first = dashes_.size(), count = line.points.size();
    const bool beginsOn = IsOn();
    for (std::size_t i = 0; i + !line.isClosed < count; ++i)
      DashLine(line.points[i], line.points[(i + 1) % count], line.isSmooth[(i + 1) % count]);
    if (!line.isClosed || !beginsOn || !isDown_) return;
    // The last dash runs into the first, so that they are joined.
    const GPoint into = SegmentPoint(dashes_[first].points[0], dashes_[first].points[1], 0.1);
    // The pen is still down, so this adds just one point, a tenth along the first side of the
    // first dash; stroking then makes a join at the start.
    Draw(into, into, false);
  }

  // Dash lengths hold in user space, so the side is measured there; fractions of it are the same
  // in device space. With [3, 2], nothing used and a length of 9, it draws 0 to 3 and 5 to 8, and
  // leaves 1 of the second gap used for the next side.
  void DashLine(const GPoint& from, const GPoint& to, bool isSmooth) {
    const double length = Distance(Map(toUser_, from), Map(toUser_, to));
    GPoint start = from;
    double done = 0;
    for (; length - done > GetElement() - used_; ++index_) {
      // The count runs over all sub-paths and takes in gaps as well as dashes.
      if (++steps_ > kMostDashes) throw Exception("Scan-conversion of path failed");
      done += GetElement() - used_;
      const GPoint end = SegmentPoint(from, to, done / length);
      if (IsOn()) Draw(start, end, false);
      start = end;
      used_ = 0;
      isDown_ = false;
    }
    used_ += length - done;
    if (IsOn()) Draw(start, to, isSmooth);
  }

  void Draw(const GPoint& from, const GPoint& to, bool isSmooth) {
    // Only the first piece of a dash gives its start; later ones add their ends, so that a dash
    // bends round a corner as one line.
    if (!std::exchange(isDown_, true)) dashes_.push_back({{from}, {false}, false});
    dashes_.back().points.push_back(to);
    dashes_.back().isSmooth.push_back(isSmooth);
  }

  const StrokeParams& params_;
  const GMatrix toUser_;
  std::vector<Polyline> dashes_;
  std::size_t index_ = 0, steps_ = 0;
  double used_ = 0;
  bool isDown_ = false;
};

// Makes a polygon of each segment, join and cap. It works where the pen is a circle.
class StrokePath {
 public:
  StrokePath(const StrokeParams& params, EdgeTable& sink)
      : params_(params), toDevice_(LinearPart(params.matrix)), toPen_(InverseOrIdentity(toDevice_)), sink_(sink) {
    // A chord strays a third of a pixel at most.
    const double radius = Clip(std::sqrt(std::abs(toDevice_.GetDeterminant())) * params.halfWidth, 1, kCoordinateLimit);
    // An arc of angle t strays from its chord by r * (1 - cos(t / 2)), which at a radius of 100
    // allows steps of about 0.163. The lower limit of 1 on the radius keeps the argument of acos
    // in range.
    roundStep_ = std::min(std::numbers::pi / 3, 2 * std::acos(1 - 1 / (3 * radius)));
  }

  void Stroke(const Polyline& line) {
    std::vector<Segment> segments;
    GPoint from = line.points[0];
    for (std::size_t i = 1; i < line.points.size() + line.isClosed; ++i) {
      const std::size_t at = i % line.points.size();
      // A point left out does not move `from`, so short sides add up until they are long enough.
      // MakeSegment() divides by the length and relies on this.
      if (IsDegenerate(from, line.points[at])) continue;
      segments.push_back(MakeSegment(from, line.points[at], line.isSmooth[at]));
      from = line.points[at];
    }
    // A line without length paints a full circle or nothing. A closed one has no caps, so its join
    // decides.
    if (segments.empty()) {
      const bool isRound =
          line.isClosed ? params_.join == StrokeParams::kRoundJoin : params_.cap == StrokeParams::kRoundCap;
      if (isRound) EmitFan(Map(toPen_, from), {params_.halfWidth, 0}, 2 * std::numbers::pi);
      return;
    }
    for (std::size_t i = 0; i < segments.size(); ++i) {
      const Segment& s = segments[i];
      Emit({Shifted(s.from, s.normal), Shifted(s.from, s.normal, -1), Shifted(s.to, s.normal, -1),
            Shifted(s.to, s.normal)});
      if (i + 1 < segments.size() || line.isClosed) AddJoin(s, segments[(i + 1) % segments.size()]);
    }
    if (line.isClosed) return;
    AddCap(segments[0].from, segments[0].normal);
    // The normal is reversed so that this cap points forwards, as the first points backwards.
    AddCap(segments.back().to, Shifted({}, segments.back().normal, -1));
  }

 private:
  struct Segment {
    GPoint from, to;
    GPoint normal;  // to the left, of half the width
    bool endsSmooth;
  };

  bool IsDegenerate(const GPoint& a, const GPoint& b) const {
    constexpr double kShortestInInches = 0.000175 / 25.4;
    // Negated so that a distance that is no number counts as too short. At 600 pixels an inch the
    // limit is about 0.004 pixels.
    return !(std::hypot((a.x - b.x) / params_.resolution.width, (a.y - b.y) / params_.resolution.height) >
             kShortestInInches);
  }

  Segment MakeSegment(const GPoint& from, const GPoint& to, bool endsSmooth) const {
    const GPoint a = Map(toPen_, from), b = Map(toPen_, to);
    const double scale = params_.halfWidth / Distance(a, b);
    return {a, b, {(a.y - b.y) * scale, (b.x - a.x) * scale}, endsSmooth};
  }

  // The cap lies a quarter turn to the left of the normal.
  void AddCap(const GPoint& at, const GPoint& normal) {
    const GPoint left = Shifted(at, normal), right = Shifted(at, normal, -1), out = {-normal.y, normal.x};
    if (params_.cap == StrokeParams::kRoundCap) EmitFan(at, normal, std::numbers::pi);
    if (params_.cap == StrokeParams::kSquareCap) Emit({left, Shifted(left, out), Shifted(right, out), right});
  }

  // Fills the wedge on the outer side of the turn, which is the right one when turning left. In a
  // right turn the two normals change places, so that the polygon still goes round the same way.
  void AddJoin(const Segment& a, const Segment& b) {
    const double square = params_.halfWidth * params_.halfWidth;
    const double sine = Cross({}, a.normal, b.normal) / square,
                 cosine = (a.normal.x * b.normal.x + a.normal.y * b.normal.y) / square;
    // The outer corners, turning left.
    const GPoint first = sine >= 0 ? Shifted({}, a.normal, -1) : b.normal,
                 second = sine >= 0 ? Shifted({}, b.normal, -1) : a.normal;
    if (a.endsSmooth || params_.join == StrokeParams::kRoundJoin)
      return EmitFan(a.to, first, std::atan2(std::abs(sine), cosine));
    std::vector<GPoint> points = {a.to, Shifted(a.to, first), Shifted(a.to, second)};
    // For a turn of t the tip lies 1 / cos(t / 2) half widths out, and the square of that is 2 /
    // (1 + cosine). A right angle thus needs a limit of at least the root of 2. A full reversal
    // has 1 + cosine = 0, fails the test and so avoids the division.
    if (params_.join == StrokeParams::kMiterJoin && (1 + cosine) * params_.miterLimit * params_.miterLimit >= 2) {
      points.insert(points.begin() + 2, Shifted(a.to, Shifted(first, second), 1 / (1 + cosine)));
    }
    Emit(std::move(points));
  }

  void EmitFan(const GPoint& centre, const GPoint& radius, double sweep) {
    if (!(sweep > 0)) return;
    // Rounded up, so that no step is longer than `roundStep_`: half a turn at 0.163 takes 20.
    const std::int32_t count = CeilToInt(sweep / roundStep_);
    std::vector<GPoint> points = {centre};
    for (std::int32_t i = 0; i <= count; ++i) {
      const double sine = std::sin(sweep * i / count), cosine = std::cos(sweep * i / count);
      points.push_back(Shifted(centre, {radius.x * cosine - radius.y * sine, radius.x * sine + radius.y * cosine}));
    }
    Emit(std::move(points));
  }

  // All turn the same way, so the non-zero rule unites them.
  void Emit(std::vector<GPoint> points) {
    // A mirroring matrix turns all polygons over alike, so they still agree.
    for (GPoint& point : points) point = Map(toDevice_, point);
    sink_.AddPolygon(points);
  }

  const StrokeParams& params_;
  const GMatrix toDevice_, toPen_;
  EdgeTable& sink_;
  double roundStep_;
};

// A trail of one pixel.
Ress RasteriseHairline(const std::vector<Polyline>& lines, std::int32_t y0, std::int32_t y1) {
  std::vector<std::vector<RessSpan>> rows(static_cast<std::size_t>(y1 - y0));
  for (const Polyline& line : lines) {
    for (std::size_t i = 0; i + !line.isClosed < line.points.size(); ++i) {
      GPoint top = line.points[i], bottom = line.points[(i + 1) % line.points.size()];
      if (top == bottom) continue;
      if (top.y > bottom.y) std::swap(top, bottom);
      // A line within one row, such as from y = 3.2 to 3.7 or level at 3, still gets that row.
      const double first = std::floor(top.y), end = std::max(std::ceil(bottom.y), first + 1);
      const auto columnAt = [&](double row) {
        return FloorToInt(
            Clip(top.x + (bottom.x - top.x) * (row - first) / (end - first), -kCoordinateLimit, kCoordinateLimit));
      };
      const std::int32_t last = std::min(FloorToInt(end), y1);
      for (std::int32_t row = std::max(FloorToInt(first), y0); row < last; ++row) {
        // From (2.5, 0) to (8.5, 3) the row boundaries fall in columns 2, 4, 6 and 8, so the rows
        // get columns 2 to 3, 4 to 5 and 6 to 7. Where both ends share a column, one is added to
        // keep a pixel.
        const std::int32_t a = columnAt(row), b = columnAt(row + 1.0);
        rows[row - y0].push_back({std::min(a, b), std::max(a, b) + (a == b)});
      }
    }
  }
  return MakeRess(y0, rows);
}

// To the quarter points of pixels, so that lines of one width get one number of pixels.
RasterPath Snapped(RasterPath path) {
  std::vector<RasterPath::Segment>& segments = path.GetSegments();
  for (double GPoint::*axis : {&GPoint::x, &GPoint::y}) {
    // 3.1 becomes 3.25 and 3.6 becomes 3.75. A stroke 2 wide touches three columns at either,
    // where at exactly 3 it would touch two.
    const auto snap = [](double v) { return std::abs(v) <= 1e6 ? std::floor(2 * v) / 2 + 0.25 : v; };
    double before = 0;
    for (std::size_t i = 0; i < segments.size(); ++i) {
      if (segments[i].type == RasterPath::kCurve) {
        double &first = segments[i].point.*axis, &second = segments[i + 1].point.*axis;
        i += 2;
        // A control point level with its end point moves with it, or a curve that leaves along an
        // axis would tilt. `before` is the previous coordinate as it was before snapping, so that
        // this comparison holds.
        if (first == before) first = snap(first);
        if (second == segments[i].point.*axis) second = snap(second);
      }
      before = std::exchange(segments[i].point.*axis, snap(segments[i].point.*axis));
    }
  }
  return path;
}

// A single line along an axis, under a matrix that keeps the axes and the pen's shape.
std::optional<Ress> StrokeAsRectangle(const std::vector<Polyline>& lines, const StrokeParams& params) {
  const GMatrix& m = params.matrix;
  const bool keepsPen = (m.b == 0 && m.c == 0 && std::abs(m.a) == std::abs(m.d)) ||
                        (m.a == 0 && m.d == 0 && std::abs(m.b) == std::abs(m.c));
  if (!keepsPen || params.cap == StrokeParams::kRoundCap || lines.size() != 1 || lines[0].isClosed ||
      lines[0].points.size() != 2)
    return {};
  const GPoint &a = lines[0].points[0], &b = lines[0].points[1];
  // Just one coordinate may agree: with both it is a point, with neither it slants.
  if ((a.x == b.x) == (a.y == b.y)) return {};
  // One of m.a and m.b is 0 here, so their sum gives the scale: a half width of 2 at a scale of 3
  // reaches 6 pixels to each side.
  const double across = std::abs(params.halfWidth * (m.a + m.b)),
               along = params.cap == StrokeParams::kSquareCap ? across : 0;
  const double dx = a.x == b.x ? across : along, dy = a.x == b.x ? along : across;
  return MakeTouchRect(
      {std::min(a.x, b.x) - dx, std::min(a.y, b.y) - dy, std::max(a.x, b.x) + dx, std::max(a.y, b.y) + dy});
}

}  // namespace

Ress StrokeToRegion(const RasterPath& path, std::int32_t y0, std::int32_t y1, const StrokeParams& params,
                    double tolerance) {
  // RasteriseHairline() makes a list for each row, so the rows are limited first.
  y0 = std::max(y0, FloorToInt(-kCoordinateLimit));
  y1 = std::min(y1, FloorToInt(kCoordinateLimit));
  if (y0 >= y1) return {};
  const GMatrix& m = params.matrix;
  const auto isAdjustedBelow = [&](double limit) {
    const double a = std::abs(m.a), b = std::abs(m.b), c = std::abs(m.c), d = std::abs(m.d);
    // The second test allows for a turned matrix: at 45 degrees a and b are each 0.707 of the
    // scale, and their sum is 1.414 of it.
    return params.strokeAdjust && std::max({a, b, c, d}) * params.halfWidth <= limit &&
           std::max(a + b, c + d) * params.halfWidth <= limit * std::numbers::sqrt2;
  };
  const bool isHairline = isAdjustedBelow(0.45);
  // The window is the whole square and not just the rows: parts outside them use up dash lengths,
  // and a wide pen may reach in from there.
  const std::vector<Polyline> lines = Dasher(params).DashPath(
      (!isHairline && isAdjustedBelow(8) ? Snapped(path) : path).Flatten(tolerance, kLimitSquare));
  if (isHairline) return RasteriseHairline(lines, y0, y1);
  if (std::optional<Ress> rectangle = StrokeAsRectangle(lines, params)) return std::move(*rectangle);
  EdgeTable edges(y0, y1);
  StrokePath stroker(params, edges);
  for (const Polyline& line : lines) stroker.Stroke(line);
  // One non-zero scan over the polygons of all lines, so that dashes and sub-paths that cross
  // unite and do not cancel.
  return edges.ScanTouchEdges(false);
}

}  // namespace GraphicsTools
