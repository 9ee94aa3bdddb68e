/*
 * Checks cubic segments, the curves made of them, and the conversion between such curves and
 * functions in both directions. The segment tests come first, because the fitter tests judge their
 * results with GCurveIsValid and with ValueAt, which looks a height up through YAtX. Fitted curves
 * are compared with the formula at chosen points and by their number of segments, not by exact
 * control points, so the fitting may change within those limits.
 */
#include "BasicFrameworkCoreLayer/functions/GCurveFitter.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/functions/GSampledFunction.h"

namespace {

using Curve = GTable<GCurveSegment>;

// Wraps a plain function pointer as a function of one input and one output. Evaluate clips neither
// to the domain nor to the range, so the fitter sees whatever the formula returns, NaN and
// infinity included.
class Graph : public GFunction {
 public:
  Graph(GTable<double> domain, GTable<double> range, double (*formula)(double))
      : domain_(std::move(domain)), range_(std::move(range)), formula_(formula) {}
  void Evaluate(const GTable<double>& in, GTable<double>& out) const override { out = {formula_(in[0])}; }
  std::int32_t GetInputCount() const override { return 1; }
  std::int32_t GetOutputCount() const override { return 1; }
  std::int32_t GetDomainSize() const override { return 2; }
  std::int32_t GetRangeSize() const override { return 2; }
  const GTable<double>& GetDomain() const override { return domain_; }
  const GTable<double>* GetRange() const override { return &range_; }

 private:
  GTable<double> domain_, range_;
  double (*formula_)(double);
};

// The first segment that covers x decides, so at a joint the left one wins. The result starts as
// NaN, which fails the comparisons of the tests, rather than as a number that could pass for a
// height.
double ValueAt(const Curve& curve, double x) {
  double y = std::nan("");
  for (const GCurveSegment& segment : curve) {
    if (segment.YAtX(x, y)) break;
  }
  return y;
}

TEST(GCurveSegment, StraightLinesAndFunctions) {
  const struct {
    GCurveSegment segment;
    bool straight, function;
  } cases[] = {
      {{{0, 0}, {1, 1}, {0.25, 0.25}, {0.75, 0.75}}, true, true},
      {{{0, 0}, {1, 1}, {0.5, 0}, {0.5, 1}}, false, true},
      {{{0, 0}, {1, 1}, {-0.1, 0}, {0.5, 1}}, false, false},
      {{{0, 0}, {1, 1}, {0.5, 0}, {1.1, 1}}, false, false},
      {{{1, 0}, {0, 1}, {0.75, 0.25}, {0.25, 0.75}}, true, true},
      {{{1, 0}, {0, 1}, {0.75, 0}, {0.25, 1}}, false, false},
      {{{1, 0}, {1, 1}, {1, 0.2}, {1, 0.8}}, true, false},
      {{{0, 0}, {1, 1}, {2, 2}, {0.5, 0.5}}, false, false},
  };
  // Rows give start, end and then the two handles. A straight segment may run from right to left
  // and still be a function, a bent one may not. The upright line is straight but no function, and
  // the last row has a handle on the line but beyond its end, which makes it neither. The printed
  // number is the index of the row.
  for (const auto& c : cases) {
    EXPECT_EQ(c.segment.IsStraight(), c.straight) << &c - cases;
    EXPECT_EQ(c.segment.IsFunctionOfX(), c.function) << &c - cases;
  }
  double t, y;
  // Both x and y are 0.5 at t = 0.5: for y the weights of the third and fourth points are 0.375
  // and 0.125, and both points have height 1.
  EXPECT_TRUE(cases[1].segment.PointAtX(0.5, t, y));
  EXPECT_NEAR(t, 0.5, 1e-12);
  EXPECT_NEAR(y, 0.5, 1e-12);
  // A point even slightly before the start is not on the segment, although joints between segments
  // may be that far apart.
  EXPECT_FALSE(cases[1].segment.PointAtX(-5e-11, t, y));
}

// Handles at thirds leave next to nothing of the cubic's first term, and upright handles give double roots at the ends.
TEST(GCurveSegment, UsualHandlesGiveFunctions) {
  for (const double share : {0.0, 1.0 / 3}) {
    for (std::int32_t i = 1; i < 20; ++i) {
      const double x = i / 20.0;
      // The handles go up to 0.3 and back to 0.2, yet the curve between 0 and 0.4 rises
      // throughout, as the second one does. That is why the loop below may ask for heights that
      // never fall.
      const Curve curve{{{0, 0}, {x, 0.4}, {share * x, 0.3}, {x - share * x, 0.2}},
                        {{x, 0.4}, {1, 1}, {x + share * (1 - x), 0.7}, {1 - share * (1 - x), 0.6}}};
      EXPECT_TRUE(GCurveIsValid(curve)) << share << ' ' << x;
      double last = 0;
      for (std::int32_t step = 0; step <= 100; ++step) {
        const double y = ValueAt(curve, step / 100.0);
        EXPECT_GE(y, last - 1e-9) << share << ' ' << x << ' ' << step;
        last = std::max(last, y);
      }
      // Exact on purpose: x = 1 has to be found on the last segment and has to give its end point.
      EXPECT_EQ(last, 1);
    }
  }
}

TEST(GCurveSegment, CurvesHaveNoGaps) {
  const GCurveSegment first{{0, 0}, {0.5, 0.5}, {0.1, 0.1}, {0.4, 0.4}};
  // A gap of 5e-11 counts as joined, one of 1e-9 does not.
  GCurveSegment second{{0.5 + 5e-11, 0.5}, {1, 1}, {0.6, 0.6}, {0.9, 0.9}};
  EXPECT_TRUE(GCurveIsValid({}));
  EXPECT_TRUE(GCurveIsValid({first, second}));
  second.start.x = 0.5 + 1e-9;
  EXPECT_FALSE(GCurveIsValid({first, second}));
}

TEST(GCurveFitter, SamplesCurves) {
  const GCurveFitter fitter(1000, 0.0001);
  GSampledFunction function;
  ASSERT_TRUE(fitter.SampledFunctionFromCurve({{{0, 0}, {1, 1}, {0.25, 0.25}, {0.75, 0.75}}}, function));
  // A single straight segment needs no dense table: its two ends with linear interpolation say
  // everything.
  EXPECT_EQ(function.GetSamples(), (GTable<double>{0, 1}));
  EXPECT_EQ(function.GetOrder(), 1);

  // It overshoots above 1.
  const Curve curve{{{0, 0}, {0.5, 0.8}, {0.1, 0.4}, {0.3, 0.6}}, {{0.5, 0.8}, {1, 1}, {0.7, 1.0}, {0.8, 1.3}}};
  ASSERT_TRUE(fitter.SampledFunctionFromCurve(curve, function));
  ASSERT_EQ(function.GetSamples().GetCount(), 1000);
  // The second segment reaches about 1.12 at t = 0.6. The range has to grow with it, or the
  // function would cut the samples off at 1.
  EXPECT_GT((*function.GetRange())[1], 1);
  GTable<double> out;
  for (const double x : {0.0, 0.2, 0.5, 0.7001, 0.93, 1.0}) {
    function.Evaluate({x}, out);
    EXPECT_NEAR(out[0], ValueAt(curve, x), 1e-4) << x;
  }

  Curve gap = curve;
  gap[1].start.x = 0.6;
  EXPECT_FALSE(fitter.SampledFunctionFromCurve(gap, function));
  // A refused curve leaves the function as the last success made it.
  EXPECT_EQ(function.GetSamples().GetCount(), 1000);
}

TEST(GCurveFitter, FollowsFunctions) {
  const GCurveFitter fitter(1000, 0.0001);
  const struct {
    const char* name;
    double (*formula)(double);
    std::int32_t least, most;  // segments
  } cases[] = {
      {"identity", [](double x) { return x; }, 1, 1},
      {"gamma", [](double x) { return std::pow(x, 1.8); }, 1, 4},
      {"flat start", [](double x) { return x < 0.3 ? 0.0 : (x - 0.3) / 0.7; }, 2, 4},
      {"flat end", [](double x) { return std::min(1.0, 1.25 * x); }, 2, 4},
      {"step", [](double x) { return x < 0.5 ? 0.2 * x : 0.8 + 0.2 * x; }, 2, 4},
      {"step at the end", [](double x) { return x < 1 ? 0.5 * x : 1.0; }, 1, 4},
  };
  for (const auto& c : cases) {
    // A segment placed in the curve beforehand shows that CurveFromFunction appends to the curve.
    // It is removed before the checks, which are meant for the new segments.
    Curve curve{{{-1, 0}, {0, 0}, {-0.5, 0}, {-0.5, 0}}};
    fitter.CurveFromFunction(Graph({0, 1}, {0, 1}, c.formula), curve);
    EXPECT_EQ(curve[0].start.x, -1);  // what was there stays
    curve.RemoveAt(0);
    EXPECT_GE(curve.GetCount(), c.least) << c.name;
    EXPECT_LE(curve.GetCount(), c.most) << c.name;
    EXPECT_TRUE(GCurveIsValid(curve)) << c.name;
    // The points keep away from the jump at 0.5, where the step goes from 0.1 to 0.9 and a fitted
    // curve cannot be held to 0.011.
    for (const double x : {0.01, 0.1, 0.31, 0.4, 0.6, 0.77, 0.9, 0.99}) {
      EXPECT_NEAR(ValueAt(curve, x), c.formula(x), 0.011) << c.name << ' ' << x;
    }
  }
}

TEST(GCurveFitter, EndsOnAnyFunction) {
  const GCurveFitter fitter(1000, 0.0001);
  Curve curve;
  // A domain without width has nothing to follow, so no segment is added.
  fitter.CurveFromFunction(Graph({2, 2}, {0, 1}, [](double) { return 0.5; }), curve);
  EXPECT_TRUE(curve.IsEmpty());
  // NaN over half of the domain, then a pole at 0.25, then a domain whose ends are swapped. The
  // calls share one curve, and what they add to it is left open as long as they return and each
  // coordinate is finite.
  fitter.CurveFromFunction(Graph({0, 1}, {0, 1}, [](double x) { return x > 0.5 ? std::nan("") : x; }), curve);
  fitter.CurveFromFunction(Graph({0, 1}, {0, 1}, [](double x) { return 0.05 / (x - 0.25); }), curve);
  fitter.CurveFromFunction(Graph({1, 0}, {0, 1}, [](double x) { return x; }), curve);
  for (const GCurveSegment& segment : curve) {
    for (const GPoint& p : {segment.start, segment.end, segment.control1, segment.control2}) {
      EXPECT_TRUE(std::isfinite(p.x) && std::isfinite(p.y));
    }
  }
}

}  // namespace
