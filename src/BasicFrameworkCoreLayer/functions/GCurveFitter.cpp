/*
 * Turns functions into chains of cubic Bezier segments and such chains back into sampled
 * functions. CurveFromFunction takes points along the graph, cuts them into parts at jumps and
 * where the graph runs along a bound of its range, and hands each part to FitCurve. That tries one
 * cubic for the whole part and, where it is too far off, splits at the worst point and tries again
 * on both sides. SampledFunctionFromCurve goes the other way, reading y at evenly spaced x.
 */
#include "BasicFrameworkCoreLayer/functions/GCurveFitter.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"

namespace {

constexpr double kEqual = 1e-10;
constexpr std::int32_t kMaxIterations = 4;

GPoint operator+(const GPoint& a, const GPoint& b) { return {a.x + b.x, a.y + b.y}; }
GPoint operator-(const GPoint& a, const GPoint& b) { return {a.x - b.x, a.y - b.y}; }
GPoint operator*(const GPoint& a, double factor) { return {a.x * factor, a.y * factor}; }
double Dot(const GPoint& a, const GPoint& b) { return a.x * b.x + a.y * b.y; }
double Length(const GPoint& a) { return std::sqrt(Dot(a, a)); }
double Distance(const GPoint& a, const GPoint& b) { return Length(a - b); }
bool IsEqual(double a, double b, double tolerance) { return std::fabs(a - b) <= tolerance; }

// Of length 1, unless it has none.
GPoint Normalized(const GPoint& a) {
  const double length = Length(a);
  return length == 0 ? a : GPoint{a.x / length, a.y / length};
}

struct Cubic {
  GPoint p[4];
};

// Blends neighbouring points until one is left, on a copy that has room for a degree of 3 at most.
// Degree 1 with x values 2 and 4 at t = 0.5 gives 3.
GPoint EvaluateBezier(int degree, const GPoint* points, double t) {
  GPoint work[4];
  std::copy(points, points + degree + 1, work);
  for (int r = 1; r <= degree; ++r) {
    for (int j = 0; j <= degree - r; ++j) work[j] = work[j] * (1 - t) + work[j + 1] * t;
  }
  return work[0];
}

std::vector<double> ChordLengthParameterize(const GPoint* d, std::int32_t count) {
  std::vector<double> u(static_cast<std::size_t>(count));
  for (std::size_t i = 1; i < u.size(); ++i) u[i] = u[i - 1] + Distance(d[i], d[i - 1]);
  // The last element is the total and is itself divided last, so the others still see it whole:
  // distances 3 and 1 give 0, 3, 4 and then 0, 0.75, 1. If all the points coincide, the values
  // stay 0.
  for (double& value : u) value /= u.back() == 0 ? 1 : u.back();
  return u;
}

// The least-squares cubic through both ends with the given directions there.
Cubic GenerateBezier(const GPoint* d, const std::vector<double>& u, const GPoint& tangent1, const GPoint& tangent2) {
  const GPoint t1 = Normalized(tangent1), t2 = Normalized(tangent2);
  const GPoint &first = d[0], &last = d[u.size() - 1];
  // The sums of a system of two linear equations whose unknowns are the lengths of the two
  // handles, left and right.
  double c11 = 0, c12 = 0, c22 = 0, x1 = 0, x2 = 0;
  for (std::size_t i = 0; i < u.size(); ++i) {
    const double t = u[i], s = 1 - t;
    const double b0 = s * s * s, b1 = 3 * t * s * s, b2 = 3 * t * t * s, b3 = t * t * t;
    const GPoint a1 = t1 * b1, a2 = t2 * b2;
    c11 += Dot(a1, a1);
    c12 += Dot(a1, a2);
    c22 += Dot(a2, a2);
    // What the handles must still explain once both inner control points sit on their ends.
    const GPoint rest = d[i] - (first * (b0 + b1) + last * (b2 + b3));
    x1 += Dot(a1, rest);
    x2 += Dot(a2, rest);
  }
  double det = c11 * c22 - c12 * c12;
  if (det == 0) det = c11 * c22 * 1e-11;
  double left = (x1 * c22 - x2 * c12) / det, right = (c11 * x2 - c12 * x1) / det;
  // A negative length would turn a handle against its direction. The negated test also catches
  // NaN, which a zero determinant leaves behind; both handles then get a third of the chord.
  if (!(left >= 0 && right >= 0)) left = right = Distance(last, first) / 3;
  return {{first, first + t1 * left, last + t2 * right, last}};
}

// The squared distance of the point farthest from the curve; `split` becomes its index.
double ComputeMaxError(const GPoint* d, const Cubic& bezier, const std::vector<double>& u, std::int32_t& split) {
  double maxError = 0;
  split = static_cast<std::int32_t>(u.size() - 1) / 2;
  // Skips both ends, so with three or more points the split is an inner one and both sides get
  // fewer points than before. That is what brings the splitting in FitCurve to an end.
  for (std::size_t i = 1; i + 1 < u.size(); ++i) {
    const GPoint off = EvaluateBezier(3, bezier.p, u[i]) - d[i];
    if (Dot(off, off) < maxError) continue;
    maxError = Dot(off, off);
    split = static_cast<std::int32_t>(i);
  }
  return maxError;
}

// Points backwards, from the next neighbour to the previous one: neighbours at (0, 0) and (2, 0)
// give (-1, 0). Both d[-1] and d[1] must exist, as they do at an inner split.
GPoint ComputeCenterTangent(const GPoint* d) { return Normalized(((d[-1] - d[0]) + (d[0] - d[1])) * 0.5); }

// A better parameter for the point of the curve nearest to `point`.
double NewtonRaphsonRootFind(const Cubic& bezier, const GPoint& point, double u) {
  GPoint first[3], second[2];
  // The control points of the first and second derivative, which are Beziers of degree 2 and 1.
  for (int i = 0; i < 3; ++i) first[i] = (bezier.p[i + 1] - bezier.p[i]) * 3;
  for (int i = 0; i < 2; ++i) second[i] = (first[i + 1] - first[i]) * 2;
  const GPoint off = EvaluateBezier(3, bezier.p, u) - point;
  const GPoint q1 = EvaluateBezier(2, first, u), q2 = EvaluateBezier(1, second, u);
  const double denominator = Dot(q1, q1) + Dot(off, q2);
  // One Newton step towards the place where the offset is at right angles to the curve. With a
  // zero denominator there is no step to take.
  return denominator == 0 ? u : u - Dot(off, q1) / denominator;
}

void EmitSegment(const Cubic& bezier, GTable<GCurveSegment>& curve) {
  // The segment takes both ends first and then the inner control points.
  curve.Append({bezier.p[0], bezier.p[3], bezier.p[1], bezier.p[2]});
}

// One cubic for all the points, or false and where to split them.
bool FitCubic(const GPoint* d, std::int32_t count, const GPoint& tangent1, const GPoint& tangent2, double error,
              GTable<GCurveSegment>& curve, std::int32_t& split) {
  // Two points leave nothing to fit, so the handles get a third of the distance.
  if (count == 2) {
    const double third = Distance(d[1], d[0]) / 3;
    EmitSegment({{d[0], d[0] + Normalized(tangent1) * third, d[1] + Normalized(tangent2) * third, d[1]}}, curve);
    return true;
  }
  std::vector<double> u = ChordLengthParameterize(d, count);
  Cubic bezier = GenerateBezier(d, u, tangent1, tangent2);
  double maxError = ComputeMaxError(d, bezier, u, split);
  if (maxError >= error && maxError < error * error) {
    for (std::int32_t i = 0; i < kMaxIterations && maxError >= error; ++i) {
      // Moves the parameters towards the curve's nearest places; the new fit and its error then
      // use the moved ones.
      for (std::size_t k = 0; k < u.size(); ++k) u[k] = NewtonRaphsonRootFind(bezier, d[k], u[k]);
      bezier = GenerateBezier(d, u, tangent1, tangent2);
      maxError = ComputeMaxError(d, bezier, u, split);
    }
  }
  // The error is a squared distance: a tolerance of 0.01 accepts points less than 0.1 away.
  if (maxError >= error) return false;
  EmitSegment(bezier, curve);
  return true;
}

GPoint FunctionPoint(const GFunction& function, double x) {
  GTable<double> out;
  function.Evaluate({x}, out);
  // A function that yields no value counts as 0.
  return {x, out.IsEmpty() ? 0 : out[0]};
}

}  // namespace

bool GCurveFitter::SampledFunctionFromCurve(const GTable<GCurveSegment>& curve, GSampledFunction& out) const {
  if (curve.IsEmpty() || sampleCount_ < 2 || !GCurveIsValid(curve)) return false;
  const GPoint &start = curve[0].start, &end = curve.GetLast().end;
  const double span = std::fabs(end.x - start.x);
  double low = std::min(start.y, end.y), high = std::max(start.y, end.y);
  GTable<double> samples{start.y};
  // A single straight segment needs no inner samples: its two ends and order 1 describe it.
  const bool straight = curve.GetCount() == 1 && curve[0].IsStraight();
  if (!straight) {
    // Can move forward alone, because x grows with i.
    const GCurveSegment* segment = curve.begin();
    // Inner samples only, as both ends are added exactly: 5 samples over a span of 1 compute x at
    // 0.25, 0.5 and 0.75 from the start.
    for (std::uint32_t i = 1; i + 1 < sampleCount_; ++i) {
      const double x = start.x + i * span / (sampleCount_ - 1);
      while (segment->end.x < x && segment + 1 != curve.end()) ++segment;
      double y;
      if (IsEqual(x, segment->start.x, kEqual)) {
        y = segment->start.y;
      } else if (IsEqual(x, segment->end.x, kEqual)) {
        y = segment->end.y;
      } else if (segment->YAtX(x, y)) {
        low = std::min(low, y);
        high = std::max(high, y);
      } else {
        // Nothing has been written to out yet, so it keeps its old content.
        return false;
      }
      samples.Append(y);
    }
  }
  samples.Append(end.y);
  // Counted before the samples are moved away below.
  const std::int32_t count = samples.GetCount();
  out = GSampledFunction();
  out.SetDomain({start.x, end.x});
  out.SetRange({low, high});
  out.SetSamples(std::move(samples), {count}, {low, high});
  out.SetOrder(straight ? 1 : 3);
  return true;
}

// Points about one step apart along the function's graph, so that steep parts get many.
std::vector<GPoint> GCurveFitter::SampleByArcLength(const GFunction& function) const {
  constexpr double kClose = 0.0001;
  if (function.GetDomainSize() < 2) return {};
  const double from = function.GetDomain()[0], to = function.GetDomain()[1];
  // At least two samples, or the division would be by zero. A domain from 0 to 1 with 11 samples
  // gives 0.1.
  const double step = std::fabs(to - from) / (std::max(sampleCount_, 2u) - 1);
  const GPoint endPoint = FunctionPoint(function, to);
  std::vector<GPoint> points{FunctionPoint(function, from)};
  for (;;) {
    const GPoint last = points.back();
    double x = last.x + step, h = step;
    if (!(x < to - kClose)) {
      // The end is within reach, so the walk closes with it, unless the last point already lies
      // there.
      if (Distance(last, endPoint) <= step + kClose) {
        if (!IsEqual(last.x, endPoint.x, kClose)) points.push_back(endPoint);
        return points;
      }
      // The end is still farther than a step because the graph is steep here, so the search starts
      // from the end and works back.
      x = to;
      h = endPoint.x - last.x;
    }
    GPoint candidate = FunctionPoint(function, x);
    // Halves the move up to ten times until the candidate is one step away. With a step of 0.1 on
    // a line that is twice as long as its width, x = 0.1 is 0.2 away; h becomes 0.05, and x = 0.05
    // fits.
    for (int i = 0; i < 10; ++i) {
      const double distance = Distance(last, candidate);
      if (IsEqual(distance, step, kClose)) break;
      h /= 2;
      x += distance > step + kClose ? -h : h;
      candidate = FunctionPoint(function, x);
    }
    if (!(candidate.x > last.x && candidate.x <= to)) {  // a jump at the very end, or no numbers
      points.push_back(endPoint);
      return points;
    }
    points.push_back(candidate);
  }
}

void GCurveFitter::FitCurve(const GPoint* points, std::int32_t count, GTable<GCurveSegment>& curve) const {
  if (count < 2) return;
  const auto isFinite = [](const GPoint& p) { return std::isfinite(p.x) && std::isfinite(p.y); };
  // Adds nothing to the curve for infinite or undefined coordinates, nor below for points that all
  // coincide.
  if (!std::all_of(points, points + count, isFinite)) return;
  if (std::all_of(points, points + count, [points](const GPoint& p) { return p == points[0]; })) return;

  struct Piece {
    std::int32_t first, last;
    GPoint tangent1, tangent2;
  };
  // A stack instead of recursion. The directions at the two ends point into the piece, the second
  // one therefore backwards.
  std::vector<Piece> pieces{
      {0, count - 1, Normalized(points[1] - points[0]), Normalized(points[count - 2] - points[count - 1])}};
  while (!pieces.empty()) {
    const Piece piece = pieces.back();
    pieces.pop_back();
    const GPoint* d = points + piece.first;
    std::int32_t split = 0;
    if (FitCubic(d, piece.last - piece.first + 1, piece.tangent1, piece.tangent2, tolerance_, curve, split)) continue;
    const GPoint center = ComputeCenterTangent(d + split);
    // The right part goes in first, so the left one comes out first and the segments are appended
    // from left to right. Both share the split point: 0 to 10 split at 4 gives 0 to 4 and 4 to 10.
    // Using one direction with opposite signs keeps the joint smooth.
    pieces.push_back({piece.first + split, piece.last, center * -1, piece.tangent2});
    pieces.push_back({piece.first, piece.first + split, piece.tangent1, center});
  }
}

void GCurveFitter::CurveFromFunction(const GFunction& function, GTable<GCurveSegment>& curve) const {
  const std::vector<GPoint> points = SampleByArcLength(function);
  // Segments that were in the curve before are kept and left out of the clean-up below.
  const std::int32_t count = static_cast<std::int32_t>(points.size()), firstNew = curve.GetCount();
  std::int32_t pieceStart = 0;
  const auto fitUpTo = [&](std::int32_t last) { FitCurve(points.data() + pieceStart, last - pieceStart + 1, curve); };

  // A curve of its own for each part between jumps and for what runs along the bounds of the range.
  const GTable<double>* range = function.GetRange();
  if (range && range->GetCount() == 2) {
    const double low = std::min((*range)[0], (*range)[1]), high = std::max((*range)[0], (*range)[1]);
    enum State { kBetween, kAtLow, kAtHigh };
    const auto stateAt = [&](std::int32_t i) {
      const double y = points[static_cast<std::size_t>(i)].y;
      return IsEqual(y, low, kEqual) ? kAtLow : IsEqual(y, high, kEqual) ? kAtHigh : kBetween;
    };
    State state = count > 0 ? stateAt(0) : kBetween;
    for (std::int32_t i = 1; i < count; ++i) {
      const State now = stateAt(i);
      const GPoint* point = points.data() + i;
      // A difference above a tenth of the range's height counts as a jump. The parts then share no
      // point, so no segment bridges it.
      if (std::fabs(point[-1].y - point[0].y) > 0.1 * (high - low)) {
        fitUpTo(i - 1);
        pieceStart = i;
        state = now;
      } else if (state == kBetween ? now != kBetween && now == stateAt(i - 1) : now != state) {
        // A part on a bound begins with two points in a row there, so a single touch cuts nothing:
        // 0.9, 0.95, 1, 1 under a bound of 1 is cut at the first 1, which both parts share.
        // Leaving the bound cuts at the last point on it.
        fitUpTo(i - 1);
        pieceStart = i - 1;
        state = state == kBetween ? now : kBetween;
      }
    }
  }
  // The rest, or the whole graph if there is no range to compare with. A single point left over
  // makes no segment.
  if (pieceStart < count - 1) fitUpTo(count - 1);

  // Backwards, so a removal doesn't shift the segments still to be checked.
  for (std::int32_t i = curve.GetCount() - 1; i >= firstNew; --i) {
    if (IsEqual(curve[i].start.x, curve[i].end.x, 0.001) && !GCurveIsValid({curve[i]})) curve.RemoveAt(i);
  }
  for (std::int32_t i = firstNew + 1; i < curve.GetCount(); ++i) {
    double &end = curve[i - 1].end.x, &start = curve[i].start.x;
    // Closes the gap in x that a jump leaves, by meeting halfway: an end at 0.4 and a start at 0.5
    // both become 0.45. The y values stay, and with them the jump.
    if (!IsEqual(end, start, kEqual)) end = start = (end + start) / 2;
  }
}
