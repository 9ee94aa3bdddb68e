/*
 * Turns the colour functions of an axial or radial shading into a short list of stops, and such a
 * list back into a stitching function. The constructor hands the shading to a GradientBuilder,
 * which goes down through nested stitching functions, takes exponential pieces directly where it
 * can and samples the rest. GradientSamples cuts those samples into spans, each of which becomes a
 * stop with a midpoint. Simplify has to come after the builder, which leaves doubled stops at the
 * ends and joints.
 */
#include "PDFObjectLayer/shadings/GOShadingGradient.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"
#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/functions/GOFunctionType0.h"
#include "PDFObjectLayer/functions/GOFunctionType2.h"
#include "PDFObjectLayer/shadings/GOShadingImp.h"

namespace {

constexpr double kStraightMidpoint = 0.5;

double ExponentOfMidpoint(double midpoint) {
  return GDoubleEqual(midpoint, kStraightMidpoint) ? 1 : std::log(0.5) / std::log(midpoint);
}

// A part of the gradient, from t0 to t1 >= t0, over which a function's input runs from x0 to x1.
struct GradientStretch {
  double t0, t1, x0, x1;

  // Interpolates, also when x0 is greater than x1. The test for x1 gives that end without rounding
  // and avoids 0 / 0 when both inputs are the same.
  double GetLocation(double x) const { return x == x1 ? t1 : t0 + (x - x0) / (x1 - x0) * (t1 - t0); }
};

// The colours at evenly spaced places, to be cut into spans that one power curve each can follow.
class GradientSamples {
 public:
  void Append(GTable<double> outputs) { outputs_.push_back(std::move(outputs)); }
  const GTable<double>& GetAt(std::size_t index) const { return outputs_[index]; }

  // The last sample of the span that begins at `first`, which has one after it.
  std::size_t FindSpan(std::size_t first, double& midpoint) const {
    constexpr std::size_t kCoarseStep = 10;
    // Two neighbours are taken without a test, so every span advances by at least one sample and
    // the caller's loop ends.
    std::size_t last = first + 1;
    midpoint = kStraightMidpoint;
    // Grows by tens while a curve fits, then by ones. If fits from sample 0 hold up to 37, last
    // goes 1, 11, 21, 31, fails at 41 and creeps on to 37. Fit refuses an index past the samples.
    for (const std::size_t step : {kCoarseStep, std::size_t{1}}) {
      while (const std::optional<double> fitted = Fit(first, last + step)) {
        midpoint = *fitted;
        last += step;
      }
    }
    return last;
  }

 private:
  static constexpr double kTolerance = 0.0075;

  // The midpoint of a curve from sample a to sample b that follows all between them.
  std::optional<double> Fit(std::size_t a, std::size_t b) const {
    if (b >= outputs_.size()) return {};
    if (Follows(a, b, 1)) return kStraightMidpoint;
    // FindSpan asks for two steps or more, so the sample found lies strictly between a and b.
    // Sample 7 of a span from 0 to 10 gives 0.7, an exponent of about 1.94.
    const double midpoint = static_cast<double>(FindHalfChange(a, b) - a) / static_cast<double>(b - a);
    return Follows(a, b, ExponentOfMidpoint(midpoint)) ? std::optional(midpoint) : std::nullopt;
  }
  // Bisects for the sample that is as far in colour from a as from b. Where the colour doesn't
  // move steadily the result is only a guess, which Fit tests with Follows.
  std::size_t FindHalfChange(std::size_t a, std::size_t b) const {
    constexpr double kEven = 1e-5;
    std::size_t middle = a + 1;
    for (std::size_t low = a, high = b; high - low > 1;) {
      middle = (low + high) / 2;
      const double lead = GetDistance(a, middle) - GetDistance(middle, b);
      if (std::fabs(lead) <= kEven) break;
      (lead < 0 ? low : high) = middle;
    }
    return middle;
  }
  double GetDistance(std::size_t a, std::size_t b) const {
    double sum = 0;
    for (std::int32_t c = 0; c < outputs_[a].GetCount(); ++c) sum += std::fabs(outputs_[a][c] - outputs_[b][c]);
    return sum;
  }
  // Also half way between the samples: where they are few, a curve can meet them all and bulge between.
  bool Follows(std::size_t a, std::size_t b, double exponent) const {
    const GTable<double>&start = outputs_[a], &end = outputs_[b];
    // Even values of half hit a sample, where before and after are the same one; odd ones compare
    // with the mean of two neighbours. For b - a = 2 the fractions are 0.25, 0.5 and 0.75.
    for (std::size_t half = 1; half < 2 * (b - a); ++half) {
      const double fraction = static_cast<double>(half) / static_cast<double>(2 * (b - a));
      const double weight = exponent == 1 ? fraction : std::pow(fraction, exponent);
      const GTable<double>&before = outputs_[a + half / 2], &after = outputs_[a + (half + 1) / 2];
      for (std::int32_t c = 0; c < start.GetCount(); ++c) {
        const double wanted = (before[c] + after[c]) / 2;
        // Negated, so that a NaN from a function counts as a miss.
        if (!(std::fabs(start[c] + weight * (end[c] - start[c]) - wanted) <= kTolerance)) return false;
      }
    }
    return true;
  }

  std::vector<GTable<double>> outputs_;
};

// Makes the stops of a shading's functions, in the order of their locations.
class GradientBuilder {
 public:
  explicit GradientBuilder(const GOShadingImp& shading)
      : shading_(shading), space_(shading.GetColorSpace()), components_(space_->GetComponentCount()) {}

  // Empty when a function is unusable, or when there is no end of them.
  GTable<GOGradientStop> Build(double low, double high) {
    const GOShadingImp::Functions& functions = shading_.GetFunctions();
    const GradientStretch whole{low, high, low, high};
    // The ends by themselves: their colours are extended, and may differ from those next to them.
    AddStop(Evaluate(nullptr, low), low);
    // A single function can be taken apart by its kind; several are sampled together through the
    // shading.
    functions.GetCount() == 1 ? AddFunction(*functions[0], whole) : SampleFunctions(nullptr, whole, kSteps);
    AddStop(Evaluate(nullptr, high), high);
    return failed_ ? GTable<GOGradientStop>() : std::move(stops_);
  }

 private:
  static constexpr std::int32_t kSteps = 1023, kMostSteps = 4095;
  // About a thousand samplings of 1024 points; it bounds the work when stitching functions are
  // nested.
  static constexpr std::int64_t kMostEvaluations = 1 << 20;

  // Of one function, or of all that the shading has.
  GTable<double> Evaluate(const GOFunction* function, double x) {
    GTable<double> outputs;
    function ? function->Evaluate({x}, outputs) : shading_.EvaluateAt(x, outputs);
    if (outputs.GetCount() < components_ || ++evaluations_ > kMostEvaluations) failed_ = true;
    // Also after a failure: GetDistance and Follows index two samples with the count of one, so
    // all need the same length.
    outputs.SetCount(components_);
    return outputs;
  }
  void AddStop(const GTable<double>& outputs, double location, double midpoint = kStraightMidpoint) {
    if (!stops_.IsEmpty()) location = std::max(location, stops_.GetLast().location);  // against rounding
    stops_.Append({GOColor(space_, {outputs.begin(), outputs.end()}), location, midpoint});
  }

  // Outside its domain a function stays as it is at the end.
  void AddFunction(const GOFunction& function, const GradientStretch& whole) {
    const GTable<double>& domain = function.GetDomain();
    GradientStretch inside = whole;
    if (domain.GetCount() >= 2) {
      inside.x0 = std::min(std::max(whole.x0, domain[0]), domain[1]);
      inside.x1 = std::min(std::max(whole.x1, domain[0]), domain[1]);
    }
    // The input comes down to one value, for example when it lies wholly beyond one end of the
    // domain. inside still has the locations of whole here, so that one colour fills the full
    // width.
    if (inside.x0 == inside.x1) return AddLine(function, inside);
    inside.t0 = whole.GetLocation(inside.x0);
    inside.t1 = whole.GetLocation(inside.x1);
    if (inside.x0 != whole.x0) AddStop(Evaluate(&function, inside.x0), whole.t0);
    if (function.GetKind() == GOFunction::kExponential) {
      AddExponential(static_cast<const GOFunctionType2&>(function), inside);
    } else if (function.GetKind() == GOFunction::kStitching) {
      AddStitching(static_cast<const GOFunctionType3&>(function), inside);
    } else {
      SampleFunctions(&function, inside, CountSteps(function, inside));
    }
    if (inside.x1 != whole.x1) AddStop(Evaluate(&function, inside.x1), whole.t1);
  }
  void AddLine(const GOFunction& function, const GradientStretch& stretch, double midpoint = kStraightMidpoint) {
    AddStop(Evaluate(&function, stretch.x0), stretch.t0, midpoint);
    AddStop(Evaluate(&function, stretch.x1), stretch.t1);
  }

  // It is a power curve of the stretch only from 0 upward, and only where no Range cuts it.
  void AddExponential(const GOFunctionType2& function, const GradientStretch& stretch) {
    const double exponent = function.GetN();
    const bool isLine = exponent == 1 || exponent == 0;
    // From 0 to x1, x^N is x1^N times (x / x1)^N, so the midpoint doesn't depend on x1. A stretch
    // that starts elsewhere or runs backwards has no such form and is sampled.
    const bool isPower = exponent > 0 && stretch.x0 == 0 && stretch.x1 > 0;
    // Each component only rises or only falls along the curve, so testing the two ends is enough.
    if (!(isLine || isPower) || function.IsCutByRange(stretch.x0) || function.IsCutByRange(stretch.x1)) {
      return SampleFunctions(&function, stretch, kSteps);
    }
    // The inverse of ExponentOfMidpoint: N = 2 gives about 0.707.
    AddLine(function, stretch, isLine ? kStraightMidpoint : std::pow(0.5, 1 / exponent));
  }

  void AddStitching(const GOFunctionType3& function, const GradientStretch& stretch) {
    const GTable<double>&bounds = function.GetBounds(), &encode = function.GetEncode();
    const std::int32_t count = function.GetFunctions().GetCount();
    const bool backwards = stretch.x1 < stretch.x0;
    const auto [low, high] = std::minmax(stretch.x0, stretch.x1);
    evaluations_ += count;
    for (std::int32_t k = 0; k < count && !failed_; ++k) {
      // Stops have to come in rising location, so a backward stretch takes the last piece first.
      // With bounds 0, 0.25, 1 and an input from 1 to 0 over locations 0 to 1, piece 1 gets 0 to
      // 0.75 and piece 0 the rest.
      const std::int32_t i = backwards ? count - 1 - k : k;
      double from = std::max(bounds[i], low), to = std::min(bounds[i + 1], high);
      if (!(from < to)) continue;
      if (backwards) std::swap(from, to);
      // Borrows GetLocation for the encoding, with the bounds as x and the encode values as t.
      // With bounds 0.25 to 1 and Encode 1 0, an input of 0.25 becomes 1.
      const GradientStretch part{encode[2 * i], encode[2 * i + 1], bounds[i], bounds[i + 1]};
      if (const GSharedObject<GOFunction>& piece = function.GetFunctions()[i]) {
        AddFunction(*piece,
                    {stretch.GetLocation(from), stretch.GetLocation(to), part.GetLocation(from), part.GetLocation(to)});
      } else {
        failed_ = true;
      }
    }
  }

  // A sampled function is read at its own points when the stretch covers exactly those.
  static std::int32_t CountSteps(const GOFunction& function, const GradientStretch& stretch) {
    if (function.GetKind() != GOFunction::kSampled || function.GetInputCount() != 1) return kSteps;
    const GSampledFunction& sampled = static_cast<const GOFunctionType0&>(function).GetSampledFunction();
    const std::int32_t steps = sampled.GetSize()[0] - 1;
    const auto spans = [](double a, double b, double low, double high) {
      return std::min(a, b) == low && std::max(a, b) == high;
    };
    const bool isWhole = spans(stretch.x0, stretch.x1, function.GetDomain()[0], function.GetDomain()[1]) &&
                         spans(sampled.GetEncode()[0], sampled.GetEncode()[1], 0, steps);
    // A table of 256 entries, read whole and with order 1, gets 255 steps, one for each gap; cut
    // or encoded otherwise it gets 1023. Beyond 4096 entries the points are no longer the table's
    // own.
    return std::clamp(steps, isWhole && sampled.GetOrder() == 1 ? 1 : kSteps, kMostSteps);
  }
  void SampleFunctions(const GOFunction* function, const GradientStretch& stretch, std::int32_t steps) {
    const auto last = static_cast<std::size_t>(steps);
    const auto at = [last](std::size_t i, double from, double to) {
      return i == last ? to : from + static_cast<double>(i) * (to - from) / static_cast<double>(last);
    };
    GradientSamples samples;
    for (std::size_t i = 0; i <= last; ++i) samples.Append(Evaluate(function, at(i, stretch.x0, stretch.x1)));
    // A span ends on the sample that begins the next, and its midpoint goes to the stop at its
    // start. The last sample begins none and is added after the loop.
    for (std::size_t first = 0; first < last && !failed_;) {
      double midpoint;
      const std::size_t end = samples.FindSpan(first, midpoint);
      AddStop(samples.GetAt(first), at(first, stretch.t0, stretch.t1), midpoint);
      first = end;
    }
    AddStop(samples.GetAt(last), stretch.t1);
  }

  const GOShadingImp& shading_;
  GOColorSpaceRef space_;
  std::int32_t components_;
  GTable<GOGradientStop> stops_;
  std::int64_t evaluations_ = 0;
  bool failed_ = false;
};

// Each segment has its own domain of 0 to 1, onto which the stitching function maps it. A midpoint
// of about 0.707, made from N = 2 by AddExponential, becomes N = 2 again.
GADict CreateSegmentFunction(const GADoc& doc, const GOColor& start, const GOColor& end, double midpoint) {
  const GADict function(doc, kGAIndirect);
  function.Put("FunctionType"_name, GANumber(doc, 2));
  function.Put("Domain"_name, GONewNumbers(doc, {0, 1}));
  function.Put("N"_name, GANumber(doc, ExponentOfMidpoint(midpoint)));
  function.Put("C0"_name, GONewNumbers(doc, start.View()));
  function.Put("C1"_name, GONewNumbers(doc, end.View()));
  return function;
}

}  // namespace

GOShadingGradient::GOShadingGradient(const GOShadingResource& shading) {
  const GOShadingType type = shading.GetShadingType();
  if (type != GOShadingType::kAxial && type != GOShadingType::kRadial) return;
  const GOShadingImp& imp = *shading.GetImplementation();
  const GTable<double> domain = imp.GetDomain();
  if (domain.GetCount() != 2 || domain[0] == domain[1] || imp.GetFunctions().IsEmpty()) return;
  // The entry may have its larger number first, while the builder goes from low to high.
  low_ = std::min(domain[0], domain[1]);
  high_ = std::max(domain[0], domain[1]);
  stops_ = GradientBuilder(imp).Build(low_, high_);
  Simplify();
}

// Drops the stops that say nothing: doubles, those inside a run of one colour, and the outer ends of such runs.
void GOShadingGradient::Simplify() {
  GTable<GOGradientStop> kept;
  const auto repeats = [&kept](std::int32_t back, const GOGradientStop& stop) {
    return kept.GetCount() >= back && kept[kept.GetCount() - back].color.Equals(stop.color);
  };
  for (GOGradientStop& stop : stops_) {
    // The newer of two equal stops in one place stays, because its midpoint shapes the way to the
    // next; the one that Build puts at the low end has just the default.
    if (repeats(1, stop) && kept.GetLast().location == stop.location) kept.RemoveLast();
    // A at 0, 0.3 and 0.6 leaves A at 0 and 0.6.
    if (repeats(1, stop) && repeats(2, stop)) kept.RemoveLast();
    if (repeats(1, stop)) kept.GetLast().midpoint = kStraightMidpoint;
    kept.Append(std::move(stop));
  }
  // A at 0, A at 0.3 and B at 1 become A at 0.3 and B at 1. Two stops are left in any case, as
  // IsValid asks for them.
  if (kept.GetCount() > 2 && kept[0].color.Equals(kept[1].color)) kept.RemoveAt(0);
  if (kept.GetCount() > 2 && repeats(2, kept.GetLast())) kept.RemoveLast();
  stops_ = std::move(kept);
}

GSharedObject<GOFunction> GOShadingGradient::CreateFunction(const GADoc& doc) const {
  if (!IsValid()) return {};
  const GAArray functions(doc);
  GTable<double> bounds, encode;
  const auto addSegment = [&](const GOColor& start, const GOColor& end, double midpoint, double upTo) {
    functions.Append(CreateSegmentFunction(doc, start, end, midpoint));
    bounds.Append(upTo);
    encode.AppendTable({0, 1});
  };
  const GOGradientStop &first = stops_[0], &last = stops_.GetLast();
  // Fills the gap where Simplify dropped the outer stop. Stops at 0.3 and 1 over a domain of 0 to
  // 1 give one segment up to 0.3 and one up to 1.
  if (first.location > low_) addSegment(first.color, first.color, kStraightMidpoint, first.location);
  for (std::int32_t i = 1; i < stops_.GetCount(); ++i) {
    const GOGradientStop &from = stops_[i - 1], &to = stops_[i];
    // A segment of no width at an end is there for the colour of that end alone.
    addSegment(from.location == high_ ? to.color : from.color, to.location == low_ ? from.color : to.color,
               from.midpoint, to.location);
  }
  if (last.location < high_) addSegment(last.color, last.color, kStraightMidpoint, high_);
  // Bounds holds the inner limits alone, one fewer than the functions; the last one added is the
  // end of the domain.
  bounds.RemoveLast();

  const GADict stitching(doc, kGAIndirect);
  stitching.Put("FunctionType"_name, GANumber(doc, 3));
  stitching.Put("Domain"_name, GONewNumbers(doc, {low_, high_}));
  stitching.Put("Functions"_name, functions);
  stitching.Put("Bounds"_name, GONewNumbers(doc, bounds));
  stitching.Put("Encode"_name, GONewNumbers(doc, encode));
  return GOObjectFactory::GetInstance()->CreateFunction(stitching);
}
