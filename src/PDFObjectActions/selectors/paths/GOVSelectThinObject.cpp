/*
 * Selects what is drawn narrower on the page than a limit. The select methods ask for a width as
 * an optional, and IsThin compares it by the rules of GOVSelectLineWidth. No width means that the
 * element is not selected, whereas a width of 0 is a real measurement.
 */
#include "PDFObjectActions/selectors/paths/GOVSelectThinObject.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/selectors/paths/GOVSelectLineWidth.h"
#include "PDFObjectActions/support/GOVFigureCorners.h"
#include "PDFObjectActions/support/GOVPageMatrix.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"

namespace {

// Only when this holds are both colours there to be drawn as one shape, and only then may the
// stroke width be read without a test.
bool HasSameStrokeAndFill(const auto& element) {
  return element.IsStroked() && element.IsFilled() && element.GetStrokeColor().Equals(element.GetFillColor());
}

std::optional<double> GetStrokeVisualWidth(const auto& element) {
  if (!element.IsStroked()) return {};
  return GOVSelectLineWidth::GetVisualWidth(element, element.GetLineWidth());
}

// The shorter side of what is a rectangle on the page.
std::optional<double> GetFillVisualWidth(const GOPath& path) {
  constexpr double kCosineTolerance = 0.001;
  if (!path.IsFilled()) return {};
  std::vector<GPoint> p = GOVGetCorners(path);
  if (p.size() == 2) return 0;  // a single line
  if (p.size() != 4) return {};
  // Measured after the transformation, because a matrix that skews can turn a rectangle into
  // something else, and scaling changes its sides.
  const GMatrix toPage = GOVPageMatrix(path).GetMatrix();
  for (GPoint& point : p) point.Transform(toPage);
  const auto side = [&](int from, int to) { return std::hypot(p[to].x - p[from].x, p[to].y - p[from].y); };
  const double s0 = side(0, 1), s1 = side(1, 2), s2 = side(2, 3), s3 = side(3, 0);
  // Opposite sides must be equal, and the corner at p[1] must be a right angle. For (0,0), (10,0),
  // (10,2), (0,2) the sides are 10, 2, 10, 2, the dot product is 0 and the result is 2.
  if (!GDoubleEqual(s0, s2) || !GDoubleEqual(s1, s3)) return {};
  // Must come before the division by s0 * s1 below. A rectangle without area has the width 0.
  if (s0 * s1 == 0) return 0;
  const double product = (p[1].x - p[0].x) * (p[2].x - p[1].x) + (p[1].y - p[0].y) * (p[2].y - p[1].y);
  if (!GDoubleEqual(product / (s0 * s1), 0, kCosineTolerance)) return {};
  return std::min(std::max(s0, s2), std::max(s1, s3));
}

}  // namespace

GOVSelectThinObject::GOVSelectThinObject(Type type, bool allowCombined, double width)
    : GOVClass({.id = 4760, .name = kName, .certify = GOVCertify::kGeometry, .barrier = GOVBarrier::kCloses}),
      type_(type),
      allowCombined_(allowCombined),
      width_(width) {
  Ready();
}

GOVSelectThinObject::Width GOVSelectThinObject::GetPathVisualWidth(const GOPath& path) const {
  if (allowCombined_ && HasSameStrokeAndFill(path)) {
    const Width fill = GetFillVisualWidth(path);
    // Half of the stroke lies outside the fill on either side, so a fill of 2 with a stroke of 0.5
    // measures 2.5. If the fill can't be measured, there is no falling back to the stroke alone.
    return fill ? Width(*fill + *GetStrokeVisualWidth(path)) : std::nullopt;
  }
  if (type_ == kStrokes) return GetStrokeVisualWidth(path);
  return type_ == kFilledRectangles ? GetFillVisualWidth(path) : std::nullopt;
}

GOVSelectThinObject::Width GOVSelectThinObject::GetTextVisualWidth(const GOText& text) const {
  // Glyph fills have no measured width, so a text whose stroke and fill count as a whole gets
  // none.
  if (type_ != kStrokes || (allowCombined_ && HasSameStrokeAndFill(text))) return {};
  return GetStrokeVisualWidth(text);
}

bool GOVSelectThinObject::IsThin(Width width) const {
  return width && GOVSelectLineWidth::CompareWidths(*width, GComparatorBase::Less, width_);
}

const GOVRegistration<GOVSelectThinObject> kRegisterSelectThinObject;
