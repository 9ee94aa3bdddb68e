/*
 * Finds where function-based, axial and radial shadings paint, and their values at device samples.
 * Each resolver leads device points back through the inverse of its matrix. The function-based one
 * then evaluates its functions itself and yields colour components; the axial and radial ones find
 * a parameter s, 0 at the start and 1 at the end, and yield the matching value between t0 and t1
 * for the caller to turn into a colour. ResolveSpan fills its cells outside the coverage too, so
 * GetCoverage has to decide what is painted.
 */
#include "renderer/GraphicsTools/shadings/ShadingResolver.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "renderer/GraphicsTools/Exception.h"
#include "renderer/GraphicsTools/regions/RasterisePath.h"

namespace GraphicsTools {
namespace {

Ress CoverPolygon(const std::vector<GPoint>& polygon, const PixelBox& area) {
  RasterPath path;
  path.AddPolygon(polygon);
  return RasteriseCoverage(path, area);
}

// Beyond the ends the value stays that of the nearer end, which is what extended parts show: with
// t0 = 0.2 and t1 = 0.8, an s of 1.5 gives 0.8. An s that is not a number gives t0.
float ValueAt(const Gradient& gradient, double s) {
  return static_cast<float>(s > 0 ? s < 1 ? gradient.t0 + (gradient.t1 - gradient.t0) * s : gradient.t1 : gradient.t0);
}

class ShadingType1Resolver final : public ShadingResolver {
 public:
  ShadingType1Resolver(const GMatrix& toDevice, const GRect& domain, std::vector<FunctionRef> functions,
                       std::int32_t components)
      : toDevice_(toDevice),
        toDomain_(InverseOrIdentity(toDevice)),
        domain_(domain),
        functions_(std::move(functions), 2, components),
        components_(components) {}

  std::int32_t GetValueCount() const override { return components_; }

  Ress GetCoverage(const PixelBox& area) const override {
    std::vector<GPoint> corners = {
        {domain_.x0, domain_.y0}, {domain_.x1, domain_.y0}, {domain_.x1, domain_.y1}, {domain_.x0, domain_.y1}};
    for (GPoint& corner : corners) corner = Map(toDevice_, corner);
    return CoverPolygon(corners, area);
  }

  void ResolveSpan(std::int32_t y, std::int32_t x, std::int32_t step, std::span<float> cells) override {
    for (std::size_t at = 0; at < cells.size(); at += components_, x += step) {
      const GPoint point = Map(toDomain_, {static_cast<double>(x), static_cast<double>(y)});
      // Samples beside the domain take the value at its edge, so the functions get no input from
      // outside it.
      const double in[] = {Clip(point.x, domain_.x0, domain_.x1), Clip(point.y, domain_.y0, domain_.y1)};
      functions_.Evaluate(in, &cells[at]);
    }
  }

 private:
  GMatrix toDevice_, toDomain_;
  GRect domain_;
  ColourFunctions functions_;
  std::int32_t components_;
};

class ShadingType2Resolver final : public ShadingResolver {
 public:
  ShadingType2Resolver(const GMatrix& matrix, const Gradient& gradient) : gradient_(gradient) {
    // Without an axis the projection would divide by 0. The half-plane then stays all zero, and
    // GetCoverage returns nothing.
    if (gradient.start == gradient.end) return;
    const GMatrix n = InverseOrIdentity(matrix);
    const GPoint axis = {gradient.end.x - gradient.start.x, gradient.end.y - gradient.start.y};
    const auto project = [&](double x, double y) {
      return (x * axis.x + y * axis.y) / (axis.x * axis.x + axis.y * axis.y);
    };
    // The parameter is linear in device x and y, so three coefficients replace the matrix and the
    // projection for each sample. With an identity matrix and an axis from (0, 0) to (10, 0) they
    // are 0.1, 0 and 0, and x = 5 gives 0.5.
    along_ = {project(n.a, n.b), project(n.c, n.d), project(n.e - gradient.start.x, n.f - gradient.start.y)};
  }

  Ress GetCoverage(const PixelBox& area) const override {
    if (gradient_.start == gradient_.end) return {};  // ISO 32000-1, 8.7.4.5.3
    if (gradient_.extendStart && gradient_.extendEnd) return Ress(area);
    const double x0 = area.x0, y0 = area.y0, x1 = area.x1, y1 = area.y1;
    std::vector<GPoint> strip = {{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}};
    if (!gradient_.extendStart) strip = ClipPolygon(strip, along_);
    // This half-plane is 1 - s, which is 0 at the end of the axis and grows towards its start.
    if (!gradient_.extendEnd) strip = ClipPolygon(strip, {-along_.a, -along_.b, 1 - along_.c});
    return CoverPolygon(strip, area);
  }

  void ResolveSpan(std::int32_t y, std::int32_t x, std::int32_t step, std::span<float> cells) override {
    for (float& cell : cells) {
      cell = ValueAt(gradient_, along_({static_cast<double>(x), static_cast<double>(y)}));
      x += step;
    }
  }

 private:
  Gradient gradient_;
  HalfPlane along_ = {};  // of a device point: 0 at the start, 1 at the end
};

// A point lies on the circle of the parameter s where A·s² - 2·B·s + C is 0.
class ShadingType3Resolver final : public ShadingResolver {
  static constexpr std::int32_t kAround = 2;  // rounding may move a border by so many samples

 public:
  ShadingType3Resolver(const GMatrix& matrix, const Gradient& gradient)
      : gradient_(gradient),
        toDevice_(matrix),
        toShading_(InverseOrIdentity(matrix)),
        delta_{gradient.end.x - gradient.start.x, gradient.end.y - gradient.start.y},
        growth_(gradient.r1 - gradient.r0) {
    // One circle is a point on the other.
    const bool touches = (gradient.r0 == 0 || gradient.r1 == 0) &&
                         AlmostEqual(Distance(gradient.start, gradient.end), std::abs(growth_));
    // For such circles A is 0 by geometry, as with radii 0 and 5 and centres 5 apart: 25 - 25. A
    // tiny remainder from rounding would add a second, huge root, which FindParameter would try
    // first.
    a_ = touches ? 0 : delta_.x * delta_.x + delta_.y * delta_.y - growth_ * growth_;
  }

  // The very samples that have a value: outlines of cones that are cut at the area miss some. Between two borders of a
  // row either all have one or none.
  Ress GetCoverage(const PixelBox& area) const override {
    const bool grows = growth_ > 0 ? gradient_.extendEnd : gradient_.extendStart,
               shrinks = growth_ > 0 ? gradient_.extendStart : gradient_.extendEnd;
    // A negative A means that one circle lies inside the other. Extending the larger one then
    // covers everything outside it, and the hole in the smaller one is gone if that is extended
    // too or is a point.
    if (a_ < 0 && grows && (shrinks || std::min(gradient_.r0, gradient_.r1) == 0)) return Ress(area);
    // Without extensions nothing lies outside the box around both circles, so only its rows are
    // searched.
    const PixelBox box =
        gradient_.extendStart || gradient_.extendEnd ? area : Ress(area).Intersect(GetReach()).GetBounds();
    RessBuilder builder;
    std::vector<std::int32_t> borders;
    for (std::int32_t y = box.y0; y < box.y1; ++y) {
      FindBorders(box, y, borders);
      std::int32_t x = box.x0;
      for (const std::int32_t border : borders) {
        // With a row from 0 to 100 and a border at 40, sample 19 decides for columns 0 to 37, and
        // columns 38 to 41 are each tested. Since the end of the row is the last border, the
        // stretch behind 41 is handled in the next turn.
        const std::int32_t before = std::max(border - kAround, x), behind = std::min(border + kAround, box.x1);
        if (before > x && FindParameter(x + (before - x) / 2, y)) builder.AddSpan(x, before);
        for (x = before; x < behind; ++x) {
          if (FindParameter(x, y)) builder.AddSpan(x, x + 1);
        }
      }
      builder.EndBand(y, y + 1);
    }
    return builder.Finish();
  }

  void ResolveSpan(std::int32_t y, std::int32_t x, std::int32_t step, std::span<float> cells) override {
    for (float& cell : cells) {
      // Samples that miss the cone take the value at the smaller circle: s is 1 when the radii
      // shrink, and otherwise 0.
      cell = ValueAt(gradient_, FindParameter(x, y).value_or(growth_ < 0));
      x += step;
    }
  }

 private:
  Ress GetReach() const {
    const Gradient& g = gradient_;
    GRect box = {std::min(g.start.x - g.r0, g.end.x - g.r1), std::min(g.start.y - g.r0, g.end.y - g.r1),
                 std::max(g.start.x + g.r0, g.end.x + g.r1), std::max(g.start.y + g.r0, g.end.y + g.r1)};
    box.Transform(toDevice_);
    return MakeTouchRect({box.x0, box.y0, box.x1 + 1, box.y1 + 1});
  }

  // From left to right, and then the end of the row: where it meets one of the two circles, or a line that touches all
  // of the cone.
  void FindBorders(const PixelBox& box, std::int32_t y, std::vector<std::int32_t>& borders) const {
    borders.clear();
    const auto add = [&](double x) {
      if (x > box.x0 - kAround && x < box.x1) borders.push_back(FloorToInt(x));
    };
    const auto addRoots = [&](double a, double b, double c) {  // of a·x² + 2·b·x + c
      // Adding two terms of the same sign avoids the loss of digits that the usual formula has
      // when b² is much larger than a·c. For x² - 6·x + 8, b is -3 and q is 4, so the roots are q
      // / a = 4 and c / q = 2. A negative discriminant counts as 0; the border this may add costs
      // only a few more tests.
      const double discriminant = b * b - a * c, q = -b - std::copysign(std::sqrt(std::max(discriminant, 0.0)), b);
      if (a != 0) add(q / a);
      if (q != 0) add(c / q);
    };
    const GMatrix& m = toShading_;
    const GPoint first = Map(m, {0, static_cast<double>(y)});
    // One column to the right moves the point by (m.a, m.b) in the shading's space, so the square
    // of that length is the factor of x² below.
    const double r0 = gradient_.r0, r1 = gradient_.r1, square = m.a * m.a + m.b * m.b;
    const auto addCircle = [&](const GPoint& middle, double radius) {
      const double px = first.x - middle.x, py = first.y - middle.y;
      addRoots(square, px * m.a + py * m.b, px * px + py * py - radius * radius);
      return GPoint{px, py};
    };
    addCircle(gradient_.end, r1);
    const GPoint p = addCircle(gradient_.start, r0);
    const double b0 = p.x * delta_.x + p.y * delta_.y + r0 * growth_, b1 = m.a * delta_.x + m.b * delta_.y;
    // This is the discriminant B² - A·C of FindParameter, written as a polynomial in x. Where it
    // is 0, the row crosses a line that bounds the cone, and solutions appear or vanish.
    addRoots(b1 * b1 - a_ * square, b0 * b1 - a_ * (p.x * m.a + p.y * m.b),
             b0 * b0 - a_ * (p.x * p.x + p.y * p.y - r0 * r0));
    std::sort(borders.begin(), borders.end());
    // Added after the sort, it is still the largest, because only borders left of it were let in.
    borders.push_back(box.x1);
  }

  // The largest one that is painted and whose radius is not negative (ISO 32000-1, 8.7.4.5.4).
  std::optional<double> FindParameter(std::int32_t x, std::int32_t y) const {
    const GPoint point = Map(toShading_, {static_cast<double>(x), static_cast<double>(y)});
    const double px = point.x - gradient_.start.x, py = point.y - gradient_.start.y, r0 = gradient_.r0;
    const double b = px * delta_.x + py * delta_.y + r0 * growth_, c = px * px + py * py - r0 * r0;
    const double discriminant = b * b - a_ * c;
    // Written so that a discriminant that is not a number also ends here.
    if (!(discriminant >= 0)) return std::nullopt;
    const double q = b + std::copysign(std::sqrt(discriminant), b);
    if (q == 0 && a_ == 0) return std::nullopt;
    // With a point at (0, 0), a circle of radius 1 at (4, 0) and the sample (2, 0), A is 15, B is
    // 8 and C is 4; q is 10, and the solutions are 0.4 and 2/3, of which the larger wins. When A
    // is 0 the equation is linear and c / q is its only solution.
    const double one = q == 0 ? 0 : c / q, other = a_ == 0 ? one : q / a_;
    for (const double s : {std::max(one, other), std::min(one, other)}) {
      if (r0 + s * growth_ >= 0 && (s >= 0 || gradient_.extendStart) && (s <= 1 || gradient_.extendEnd)) return s;
    }
    return std::nullopt;
  }

  Gradient gradient_;
  GMatrix toDevice_, toShading_;
  GPoint delta_;
  double growth_, a_;
};

}  // namespace

ColourFunctions::ColourFunctions(std::vector<FunctionRef> functions, std::int32_t inputs, std::int32_t components)
    : functions_(std::move(functions)), components_(components) {
  std::size_t most = 0;
  for (const FunctionRef& function : functions_) {
    if (function->inputCount > inputs) throw Exception("The function of a shading takes too many inputs");
    most = std::max<std::size_t>(most, function->outputCount);
  }
  // A single function must give all components itself; several are counted, since each gives one.
  // Surplus outputs or functions are ignored.
  if ((functions_.size() == 1 ? most : functions_.size()) < static_cast<std::size_t>(components)) {
    throw Exception("The functions of a shading give too few colour components");
  }
  // Sized for the function with the most outputs, as EvaluateN gets no length. Evaluate overwrites
  // this buffer, so one object cannot serve two calls at once.
  outputs_.resize(most);
}

void ColourFunctions::Evaluate(const double* in, float* colour) {
  if (functions_.size() == 1) {
    functions_[0]->EvaluateN(in, outputs_.data());
    std::copy_n(outputs_.begin(), components_, colour);
    return;
  }
  for (std::int32_t k = 0; k < components_; ++k) {
    functions_[k]->EvaluateN(in, outputs_.data());
    colour[k] = static_cast<float>(outputs_[0]);
  }
}

std::unique_ptr<ShadingResolver> MakeType1Resolver(const GMatrix& matrix, const GMatrix& shadingMatrix,
                                                   const GRect& domain, std::vector<FunctionRef> functions,
                                                   std::int32_t components) {
  // The shading's own matrix applies first, and then the one to the device.
  return std::make_unique<ShadingType1Resolver>(shadingMatrix.Then(matrix), domain, std::move(functions), components);
}

std::unique_ptr<ShadingResolver> MakeType2Resolver(const GMatrix& matrix, const Gradient& gradient) {
  return std::make_unique<ShadingType2Resolver>(matrix, gradient);
}

std::unique_ptr<ShadingResolver> MakeType3Resolver(const GMatrix& matrix, const Gradient& gradient) {
  return std::make_unique<ShadingType3Resolver>(matrix, gradient);
}

}  // namespace GraphicsTools
