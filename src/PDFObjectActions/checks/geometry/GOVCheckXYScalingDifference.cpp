/*
 * Measures how far an image is stretched on the page per sample in each direction and reports it
 * when the two scales differ by more than the limit. Old entries get their text from the stored
 * difference.
 */
#include "PDFObjectActions/checks/geometry/GOVCheckXYScalingDifference.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectActions/support/GOVPageMatrix.h"
#include "PDFObjectActions/support/images/GOVImageConditions.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/images/GOImageInterface.h"

GOVCheckXYScalingDifference::GOVCheckXYScalingDifference(std::int32_t limit)
    : GOVClass({.id = 1126,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kGeometry,
                .kinds = kDefaultKinds | GOVKinds::kFormContent,
                .barrier = GOVBarrier::kShares}),
      limit_(limit) {
  Ready();
}

void GOVCheckXYScalingDifference::CheckImageInterface(GOImageInterface& image) {
  constexpr double kTolerance = 0.05;
  const GOImageSize size = image.GetSize();
  // Keeps the divisions below from dividing by zero.
  if (size.width <= 0 || size.height <= 0) return;
  if (const GOVPlainSides sides(image); sides.isWidthPlain || sides.isHeightPlain) return;
  const GOVPageMatrix axes(image.AsElement());
  const double x = axes.GetXScale() / size.width, y = axes.GetYScale() / size.height;
  // The larger scale goes on top, so the direction does not matter: 0.24 and 0.2 give 20 percent
  // either way.
  const double percent = (std::max(x, y) / std::min(x, y) - 1) * 100;
  // A scale of zero gives infinity or NaN and is not reported. With limit 15, a difference must
  // exceed 15.05.
  if (!std::isfinite(percent) || percent <= limit_ + kTolerance) return;
  Finding().Value("ScalingDifference", std::round(percent * 100) / 100).Value("XScaling", x).Value("YScaling", y);
}

void GOVCheckXYScalingDifference::InterpretEntry(GOVOldEntry& entry) {
  constexpr std::int32_t kDifferenceTag = 17;
  // Cuts off the fraction, so 17.9 is shown as 17.
  entry.PutAtObject(kOldFinding.Format(GString::GStringFromDouble(std::trunc(entry.GetDouble(kDifferenceTag)), 0)));
}

const GOVRegistration<GOVCheckXYScalingDifference> kRegisterCheckXYScalingDifference;
