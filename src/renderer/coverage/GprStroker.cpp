/*
 * Turns outlines into stroke coverage with two AGG generators, one that cuts dashes and one that
 * widens lines. Stroke sets the matrices, the pen and the visible window, then sends the figures
 * that may be seen to the pen, either directly or through the dash generator. Both ways end in
 * StrokeFigure, which adds polygons to the rasteriser for one sweep at the end. The private
 * methods read members that Stroke fills, so it has to set them before any of these runs.
 */
#include "renderer/coverage/GprStroker.h"

#include <agg2/agg_vcgen_dash.h>
#include <agg2/agg_vcgen_stroke.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "PDFObjectLayer/state/GOLineState.h"
#include "renderer/GprBudget.h"
#include "renderer/GprException.h"
#include "renderer/coverage/GprOutline.h"
#include "renderer/coverage/GprRasterizer.h"
#include "renderer/coverage/GprScanlines.h"

namespace {

constexpr std::size_t kMostDashEntries = 32;
constexpr double kMostDashPeriods = 1 << 22;
constexpr double kFinestDashPeriod = 0.125;  // pixels; a finer pattern is a paler solid line
constexpr double kArcFineness = 4;           // the library strays by 1/8 pixel over this
constexpr double kSmoothestRadius = 1e5;     // pixels; larger arcs get no more chords

double SumOfLengths(std::span<const double> lengths) { return std::accumulate(lengths.begin(), lengths.end(), 0.0); }

// How much of the line the dashes cover, with caps that add `capLength` to each.
double ShareOfDashes(std::span<const double> dashes, double capLength) {
  // Only the gaps, at odd places, are added up, less what the caps fill. Dashes 1 1 with caps of
  // 0.5 leave 0.5 of 2 open, so the share is 0.75.
  double open = 0;
  for (std::size_t i = 1; i < dashes.size(); i += 2) open += std::max(0.0, dashes[i] - capLength);
  return 1 - open / SumOfLengths(dashes);
}

// Whether a dash has just ended. The phase then goes back a little, so that there surely is a rest of it.
bool TakesRestOfDash(std::span<const double> dashes, double period, double& phase) {
  constexpr double kRounding = 1e-12;
  // At most a quarter of the shortest entry, so that going back by it cannot leave the dash that
  // has just ended.
  const double step = std::min(period * kRounding, *std::min_element(dashes.begin(), dashes.end()) / 4);
  double end = 0;
  for (std::size_t i = 0; i < dashes.size(); i += 2) {
    end += dashes[i];
    if (std::abs(phase - end) <= step) return phase = end - step, true;
    end += dashes[i + 1];
  }
  return false;
}

// The part of a line that lies in a box, as shares of its length; none when the first is not below the second.
std::pair<double, double> PartInBox(const GPoint& from, const GPoint& to, const GRect& box) {
  double first = 0, last = 1;
  const auto cut = [&](double start, double end, double low, double high) {
    const double way = end - start;
    // A line parallel to this side has no crossing to divide by; outside the limits it ends at 0,
    // which makes the range empty.
    if (way == 0) return void(last = start >= low && start <= high ? last : 0);
    // From -10 to 30 with limits of 0 and 20, the line enters at 0.25 and leaves at 0.75. The
    // braces matter: this minmax returns values, while the one with two arguments would return
    // references to temporaries.
    const auto [enter, leave] = std::minmax({(low - start) / way, (high - start) / way});
    first = std::max(first, enter), last = std::min(last, leave);
  };
  cut(from.x, to.x, box.x0, box.x1);
  cut(from.y, to.y, box.y0, box.y1);
  return {first, last};
}

template <class Generator>
void FeedFigure(Generator& generator, std::span<const GPoint> points, bool closed, const GMatrix& matrix) {
  generator.remove_all();
  unsigned command = agg::path_cmd_move_to;
  for (GPoint point : points) {
    point.Transform(matrix);
    generator.add_vertex(point.x, point.y, std::exchange(command, agg::path_cmd_line_to));
  }
  if (closed) generator.add_vertex(0, 0, unsigned{agg::path_cmd_end_poly} | agg::path_flags_close);
}

// Calls `use` with the points of each figure that the generator makes.
template <class Generator, class F>
void DrainFigures(Generator& generator, std::vector<GPoint>& points, F use) {
  points.clear();
  generator.rewind(0);
  for (unsigned command = agg::path_cmd_move_to; !agg::is_stop(command);) {
    GPoint point;
    command = generator.vertex(&point.x, &point.y);
    // A figure ends at whatever is not a line_to, and has to be handed over before the next point
    // is stored. The buffer is then used again, so `use` must not keep the points, and a nested
    // drain needs a buffer of its own.
    if (!agg::is_line_to(command) && !points.empty()) {
      use(points);
      points.clear();
    }
    if (agg::is_vertex(command)) points.push_back(point);
  }
}

}  // namespace

GprLineSettings GprLineSettings::Of(const GOLineState& line) {
  const GOLineCap cap = line.GetLineCap();
  const GOLineJoin join = line.GetLineJoin();
  // Caps and joins other than these fall back to butt and mitre. The dashes are a span on the
  // array of the state, so the settings must not outlive it.
  return {line.GetLineWidth(),
          cap == kGORoundCap || cap == kGOSquareCap ? Cap(cap) : kButtCap,
          join == kGORoundJoin || join == kGOBevelJoin ? Join(join) : kMiterJoin,
          line.GetMiterLimit(),
          {line.GetDashArray().begin(), line.GetDashArray().end()},
          line.GetDashPhase()};
}

double GprLineSettings::GetReach() const {
  // The corner of a square cap lies half the width times the root of 2 away. A width of 2 with a
  // mitre limit of 10 reaches 10.
  return std::abs(width) / 2 * std::max(std::numbers::sqrt2, join == kMiterJoin ? miterLimit : 0);
}

struct GprStroker::Generators {
  agg::vcgen_stroke stroke;
  agg::vcgen_dash dash;
};

GprStroker::GprStroker(GprRasterizer& rasterizer)
    : rasterizer_(rasterizer), generators_(std::make_unique<Generators>()) {}
// Stands here because unique_ptr can delete Generators only where that type is complete.
GprStroker::~GprStroker() = default;

std::vector<double> GprStroker::NormalizeDashes(std::span<const double> dashes, GprLineSettings::Cap cap) {
  std::vector<double> entries(dashes.begin(), dashes.end());
  // Dashes and gaps change places in the second round, as in PDF: 1 2 3 becomes 1 2 3 1 2 3.
  if (entries.size() % 2 != 0) entries.insert(entries.end(), dashes.begin(), dashes.end());
  entries.resize(std::min(entries.size(), kMostDashEntries));
  const double total = SumOfLengths(entries);
  // Written as a negation so that NaN fails too; an empty list also stops here, before its least
  // entry is asked for.
  if (!(total > 0) || std::isinf(total) || *std::min_element(entries.begin(), entries.end()) < 0) return {};
  const double least = cap == GprLineSettings::kButtCap ? std::min(0.1, total / 10) : std::min(1e-10, total / 1e5);
  // What empty dashes gain, the entries after them give up.
  double debt = 0;
  std::size_t lastLong = 0;
  for (std::size_t i = 0; i < entries.size(); ++i) {
    double& entry = entries[i];
    if (entry == 0) {
      // An empty dash after an empty gap only continues the dash before and stays empty. Any other
      // one grows: 0 3 with butt caps becomes 0.1 2.9, so the period is still 3.
      if (i % 2 == 0 && (i == 0 || entries[i - 1] != 0)) debt += entry = least;
    } else if (debt == 0 || entry > least + debt) {
      entry -= std::exchange(debt, 0);
      lastLong = i;
    } else if (entry > least) {
      // This entry can pay only a part. With a least length and a debt of 0.1 each, 0.15 becomes
      // 0.1 and 0.05 is still owed.
      debt -= std::exchange(entry, least) - least;
    }
  }
  if (debt > 0) entries[lastLong] = std::max(least, entries[lastLong] - debt);
  return entries;
}

void GprStroker::Stroke(const GprOutline& outline, const GprLineSettings& line, const GMatrix& matrix,
                        const GIntRect& clip, GprScanlines& out) {
  const double scale = GprLargestScale(matrix);
  if (!(scale > 0) || !std::isfinite(scale * line.width)) return out.Clear();
  const bool hairline = line.width == 0;
  // A hairline is taken to pixels first, so that the matrix cannot change its width. Any other
  // line is widened in its own units, so that an uneven matrix distorts the pen as well.
  before_ = hairline ? matrix : GMatrix();
  after_ = hairline ? GMatrix() : matrix;
  const double width = hairline ? line.thinnest : std::abs(line.width), pixelsInUnit = hairline ? 1 : scale;
  dotLength_ = line.cap == GprLineSettings::kRoundCap ? width / 1000 : 0;

  // Indexed by Cap and Join, so the order must follow those enums. miter_join_revert falls back to
  // a bevel beyond the mitre limit, as PDF asks.
  constexpr agg::line_cap_e kCaps[] = {agg::butt_cap, agg::round_cap, agg::square_cap};
  constexpr agg::line_join_e kJoins[] = {agg::miter_join_revert, agg::round_join, agg::bevel_join};
  agg::vcgen_stroke& stroke = generators_->stroke;
  stroke.width(width);
  stroke.line_cap(kCaps[line.cap]);
  stroke.line_join(kJoins[line.join]);
  stroke.miter_limit(line.miterLimit);
  stroke.inner_join(agg::inner_round);
  // From 1 to 1e5 pixels of width this is four times the scale: 2 units at 3 pixels each give 4 *
  // 6 / 2 = 12. Thinner lines count as 1 pixel wide.
  stroke.approximation_scale(kArcFineness * std::clamp(pixelsInUnit * width, 1.0, kSmoothestRadius) / width);

  std::vector<double> dashes = NormalizeDashes(line.dashes, line.cap);
  const double period = SumOfLengths(dashes);
  double share = 1, phase = 0;
  if (!dashes.empty() && period * scale < kFinestDashPeriod) {
    // The two caps of a dash add one width. A hairline has its width in pixels, so the scale takes
    // it back to the units of the dashes.
    share = ShareOfDashes(dashes, line.cap == GprLineSettings::kButtCap ? 0 : width * pixelsInUnit / scale);
    dashes.clear();
  } else if (!dashes.empty()) {
    generators_->dash.remove_all_dashes();
    for (std::size_t i = 0; i < dashes.size(); i += 2) generators_->dash.add_dash(dashes[i], dashes[i + 1]);
    // fmod keeps the sign: with a period of 5, a phase of -2 stays -2 and then becomes 3.
    if (std::isfinite(line.dashPhase)) phase = std::fmod(line.dashPhase, period);
    if (phase < 0) phase += period;
  }

  rasterizer_.SetClipBox(clip);
  // The second term makes room for hairlines, whose reach is 0 because their width is.
  const double margin = line.GetReach() * scale + line.thinnest * std::max(1.0, line.miterLimit);
  toDevice_ = matrix;
  window_ = {clip.x0 - margin, clip.y0 - margin, clip.x1 + margin, clip.y1 + margin};
  for (const GprOutline::Figure& figure : outline.GetFigures()) {
    const std::span<const GPoint> points = outline.GetPoints(figure);
    if (!IsSeen(points) || (points.size() == 1 && !figure.closed)) continue;
    dashes.empty() ? StrokeLongFigure(points, figure.closed)
                   : StrokeDashed(points, figure.closed, dashes, phase, period);
  }
  // One non-zero sweep for all figures, so that dashes and parts that overlap do not add up.
  rasterizer_.Sweep(GprFillRule::kNonZero, out);
  if (share < 1) out.ScaleCovers(share);
}

// Only the stretches that pass the window get dashes, each from the phase that the line has there.
void GprStroker::StrokeDashed(std::span<const GPoint> points, bool closed, std::span<const double> dashes, double phase,
                              double period) {
  const std::size_t count = points.size(), lines = closed ? count : count - 1;
  double walked = 0, start = 0;
  part_.clear();
  const auto finish = [&] {
    // The part starts where the pattern has got to by then: 40 units along, with a period of 15
    // and a phase of 0, that is 10.
    if (!part_.empty()) StrokeDashes(part_, dashes, std::fmod(phase + start, period), period);
    part_.clear();
  };
  for (std::size_t i = 0; i < lines; ++i) {
    const GPoint &from = points[i], &to = points[(i + 1) % count];
    const double length = agg::calc_distance(from.x, from.y, to.x, to.y);
    if (length == 0) continue;
    const auto [first, last] = PartInBox(GPoint(from).Transform(toDevice_), GPoint(to).Transform(toDevice_), window_);
    const auto at = [&](double share) {
      return GPoint{from.x + share * (to.x - from.x), from.y + share * (to.y - from.y)};
    };
    if (first > 0 || first >= last) finish();
    if (first < last) {
      if (part_.empty()) start = walked + first * length, part_.push_back(at(first));
      part_.push_back(last < 1 ? at(last) : to);
      if (last < 1) finish();
    }
    // Lines outside the window count as well, or the dashes would move with the clip.
    walked += length;
  }
  finish();
  if (walked == 0) StrokeFigure(points, closed);
}

void GprStroker::StrokeDashes(std::span<const GPoint> points, std::span<const double> dashes, double phase,
                              double period) {
  double length = 0;
  for (std::size_t i = 1; i < points.size(); ++i)
    length += agg::calc_distance(points[i - 1].x, points[i - 1].y, points[i].x, points[i].y);
  if (!(length / period < kMostDashPeriods)) throw GprSimpleException(GprCode::kTooComplex);
  bool isRest = TakesRestOfDash(dashes, period, phase);  // which would show as a dot
  generators_->dash.dash_start(phase);
  // No matrix yet, as the pattern is measured in the units of the outline; StrokeFigure transforms
  // each dash.
  FeedFigure(generators_->dash, points, false, GMatrix());
  DrainFigures(generators_->dash, dash_, [&](std::span<const GPoint> dash) {
    // A single point does not use up `isRest`, so the first real dash is the one dropped.
    if (dash.size() > 1 && !std::exchange(isRest, false)) StrokeFigure(dash, false);
  });
}

bool GprStroker::IsSeen(std::span<const GPoint> points) const {
  const GRect box = GprOutline::GetBounds(points).Transform(toDevice_);
  return box.x1 > window_.x0 && box.x0 < window_.x1 && box.y1 > window_.y0 && box.y0 < window_.y1;
}

// A part ends one line behind the last that is seen, so that nobody sees its caps.
void GprStroker::StrokeLongFigure(std::span<const GPoint> points, bool closed) {
  constexpr std::size_t kLong = 100;
  const std::size_t count = points.size(), lines = closed ? count : count - 1;
  if (count < kLong) return StrokeFigure(points, closed);
  isNear_.assign(lines, false);
  for (std::size_t i = 0; i < lines; ++i) {
    const GPoint ends[] = {points[i], points[(i + 1) % count]};
    if (!IsSeen(ends)) continue;
    isNear_[i] = true;
    if (i > 0 || closed) isNear_[(i + lines - 1) % lines] = true;
    if (i + 1 < lines || closed) isNear_[(i + 1) % lines] = true;
  }
  const std::size_t opening = std::find(isNear_.begin(), isNear_.end(), false) - isNear_.begin();
  if (opening == lines) return StrokeFigure(points, closed);
  const std::size_t start = closed ? opening : 0;
  part_.clear();
  // One round more than there are lines, to stroke a part that is still open.
  for (std::size_t k = 0; k <= lines; ++k) {
    const std::size_t i = (start + k) % lines;
    if (k < lines && isNear_[i]) {
      if (part_.empty()) part_.push_back(points[i]);
      part_.push_back(points[(i + 1) % count]);
    } else if (!part_.empty()) {
      StrokeFigure(part_, false);
      part_.clear();
    }
  }
}

void GprStroker::StrokeFigure(std::span<const GPoint> points, bool closed) {
  agg::vcgen_stroke& stroke = generators_->stroke;
  const auto add = [this](std::span<const GPoint> polygon) { rasterizer_.AddPolygon(polygon, after_); };
  const GPoint from = points[0];
  const auto other = std::find_if(points.begin(), points.end(), [&](const GPoint& p) { return p != from; });
  if (other == points.end()) {
    if (dotLength_ == 0) return;  // ISO 32000, 8.5.3.2: it shows with round caps only
    // AGG drops points that coincide, so the dot gets a tiny length for its round caps. It is
    // already in the space where lines are widened and needs no matrix.
    const GPoint dot = GPoint(from).Transform(before_), ends[] = {dot, {dot.x + dotLength_, dot.y}};
    FeedFigure(stroke, ends, false, GMatrix());
    return DrainFigures(stroke, polygon_, add);
  }
  const GPoint to = *other;
  if (!closed || std::any_of(other, points.end(), [&](const GPoint& p) { return p != from && p != to; })) {
    FeedFigure(stroke, points, closed, before_);
    return DrainFigures(stroke, polygon_, add);
  }
  // There and back, with joins at both ends. The library would take so few points for an open line, and it draws both
  // sides of a closed one, which are the same here.
  const GPoint middle{(from.x + to.x) / 2, (from.y + to.y) / 2}, way[] = {from, middle, to, middle};
  FeedFigure(stroke, way, true, before_);
  bool isFirst = true;
  DrainFigures(stroke, polygon_, [&](std::span<const GPoint> polygon) {
    if (std::exchange(isFirst, false)) add(polygon);
  });
}
