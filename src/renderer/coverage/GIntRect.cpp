/*
 * Does the arithmetic of pixel rectangles: it encloses real boxes, maps rectangles by whole-number
 * matrices, unites them and fits boxes to pixel edges. GIntRect::Transform maps its corners in one
 * of two ways. Bounded rectangles use sums and products that wrap around, while an unbounded side
 * calls for the Unbounded helpers, in which the extreme int32 values act as infinities.
 * GprFitToPixels stands apart and works in doubles.
 */
#include "renderer/coverage/GIntRect.h"

#include <cmath>
#include <limits>
#include <optional>

namespace {

constexpr std::int32_t kIntInfinity = std::numeric_limits<std::int32_t>::max();
constexpr std::int32_t kIntMinusInfinity = std::numeric_limits<std::int32_t>::min();

bool IsIntInfinite(std::int32_t value) { return value == kIntInfinity || value == kIntMinusInfinity; }
// Goes through unsigned because signed overflow is undefined: 65536 times 65536 gives 0.
std::int32_t WrapProduct(std::int32_t p, std::int32_t q) { return std::int32_t(std::uint32_t(p) * std::uint32_t(q)); }
std::int32_t WrapSum(std::int32_t p, std::int32_t q) { return std::int32_t(std::uint32_t(p) + std::uint32_t(q)); }

std::int32_t UnboundedProduct(std::int32_t p, std::int32_t q) {
  // Zero times an infinity is 0, so a matrix entry of 0 keeps an unbounded x out of the new y.
  if (p == 0 || q == 0 || !(IsIntInfinite(p) || IsIntInfinite(q))) return WrapProduct(p, q);
  return (p > 0) == (q > 0) ? kIntInfinity : kIntMinusInfinity;
}

std::optional<std::int32_t> UnboundedSum(std::optional<std::int32_t> p, std::int32_t q) {
  if (!p || (IsIntInfinite(*p) && IsIntInfinite(q) && *p != q)) return std::nullopt;
  return IsIntInfinite(*p) ? *p : IsIntInfinite(q) ? q : WrapSum(*p, q);
}

// What misses a pixel's edge only by rounding does not reach into the next pixel.
std::int32_t PixelEdgeBelow(double value) {
  constexpr double kNoise = 1e-9, kLimit = GIntRect::kMaxCoordinate;
  // The comparison fails for NaN, which becomes -kLimit, and +kLimit once Enclosing has negated it
  // for a far side.
  return std::int32_t(std::floor(value > -kLimit ? std::min(value + kNoise, kLimit) : -kLimit));
}

}  // namespace

GIntMatrix GIntMatrix::Rotation(std::int32_t degrees) {
  const GMatrix turn = GMatrix::Rotation(degrees);
  return {std::int32_t(turn.a), std::int32_t(turn.b), std::int32_t(turn.c), std::int32_t(turn.d), 0, 0};
}

GIntPoint& GIntMatrix::TransformPoint(GIntPoint& point, const GIntMatrix& m) {
  return point = {WrapSum(WrapSum(WrapProduct(point.x, m.a), WrapProduct(point.y, m.c)), m.e),
                  WrapSum(WrapSum(WrapProduct(point.x, m.b), WrapProduct(point.y, m.d)), m.f)};
}

GIntPoint& GIntMatrix::TransformPointUnbounded(GIntPoint& point, const GIntMatrix& m) {
  const auto map = [&](std::int32_t ofX, std::int32_t ofY, std::int32_t shift) {
    return UnboundedSum(UnboundedSum(UnboundedProduct(point.x, ofX), UnboundedProduct(point.y, ofY)), shift);
  };
  return point = {map(m.a, m.c, m.e).value_or(point.x), map(m.b, m.d, m.f).value_or(point.y)};
}

GIntRect GIntRect::Enclosing(const GRect& box) {
  // The far sides are negated so that floor rounds them up: 5.2 becomes 6, while 5.0000000001
  // stays 5.
  return {PixelEdgeBelow(box.x0), PixelEdgeBelow(box.y0), -PixelEdgeBelow(-box.x1), -PixelEdgeBelow(-box.y1)};
}

GIntRect& GIntRect::Transform(const GIntMatrix& matrix) {
  const bool unbounded = x0 == kIntMinusInfinity || y0 == kIntMinusInfinity || x1 == kIntInfinity || y1 == kIntInfinity;
  // Copied before *this becomes an inside-out box for the loop to widen. A quarter turn changes
  // which corners are extreme: {0, 0, 2, 3} under a = 0, b = 1, c = -1, d = 0 becomes {-3, 0, 0,
  // 2}.
  GIntPoint corners[] = {{x0, y0}, {x1, y1}, {x1, y0}, {x0, y1}};
  *this = {kIntInfinity, kIntInfinity, kIntMinusInfinity, kIntMinusInfinity};
  for (GIntPoint& p : corners) {
    unbounded ? GIntMatrix::TransformPointUnbounded(p, matrix) : GIntMatrix::TransformPoint(p, matrix);
    *this = {std::min(x0, p.x), std::min(y0, p.y), std::max(x1, p.x), std::max(y1, p.y)};
  }
  return *this;
}

GIntRect GIntRect::Unite(const GIntRect& other) const {
  // An empty rectangle is passed over, or its coordinates would stretch the result.
  if (IsEmpty()) return other;
  if (other.IsEmpty()) return *this;
  return {std::min(x0, other.x0), std::min(y0, other.y0), std::max(x1, other.x1), std::max(y1, other.y1)};
}

GMatrix GprFitToPixels(const GRect& box, const GMatrix& toDevice, double shortest, double overlap) {
  constexpr double kNoise = 1e-9, kOffMiddle = 1e-4;  // edges in the very middle of a pixel are frequent
  const GMatrix& m = toDevice;
  const double turned = std::max(std::abs(m.b), std::abs(m.c)), upright = std::max(std::abs(m.a), std::abs(m.d));
  if (std::min(turned, upright) > kNoise * std::max(turned, upright)) return toDevice;
  const GRect given = GRect(box).Transform(toDevice);
  const auto fit = [&](double low, double high, double& scale, double& shift) {
    // With no overlap, 10.3 and 20.6 go to 10 and 21, so scale is 11 / 10.3 and shift is -1.
    // Thanks to kOffMiddle, 10.5 and 10.49999 both go to 11, so neighbours whose shared edge was
    // rounded differently still meet.
    const double first = std::floor(low - overlap + 0.5 + kOffMiddle);
    const double end = std::floor(high + overlap + 0.5 + kOffMiddle);
    if (!(high - low >= shortest && end - first >= 1)) return;
    scale = (end - first) / (high - low);
    shift = first - low * scale;
  };
  GMatrix fitted;
  fit(given.x0, given.x1, fitted.a, fitted.e);
  fit(given.y0, given.y1, fitted.d, fitted.f);
  return toDevice.Then(fitted);
}
