/*
 * Judges how the axes of an object lie on the page, by the matrix that GOVPageMatrix makes for it.
 * Elements, clip paths and clip texts all pass through the one Judge that each selector supplies;
 * only the selector for mirrored objects adds a second test, for images.
 */
#include "PDFObjectActions/selectors/geometry/GOVSelectTransformed.h"

#include <algorithm>
#include <cmath>

#include "PDFObjectActions/support/GOVPageMatrix.h"
#include "PDFObjectActions/support/images/GOVImageConditions.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"

bool GOVSelectTransformed::SelectElement(GOElement& element) { return Judge(element); }
bool GOVSelectTransformed::SelectClipPath(GOClipPath& path) { return Judge(path); }
bool GOVSelectTransformed::SelectClipText(GOClipText& text) { return Judge(text); }

GOVSelectRotated::GOVSelectRotated(std::int32_t angle, bool allowRotation)
    : GOVClass({.id = 4226, .certify = GOVCertify::kGeometry, .barrier = GOVBarrier::kShares}),
      angle_(angle),
      allowRotation_(allowRotation) {
  Ready();
}

bool GOVSelectRotated::Judge(const GOContentObject& object) const {
  constexpr double kAligned = 0.005, kFarthestOffAxis = 45;
  if (GOContextStack::GetSpecialContentDepth() > 0) return false;
  const double off = std::fabs(GOVPageMatrix(object).GetAngleOffAxis());
  // With an angle of 10, what is off by 3 degrees is selected and what is off by 12 is not. An
  // angle of 0 leaves a bound of 0.005, which the test below excludes, so nothing is selected.
  if (allowRotation_ && off >= std::clamp(angle_ + kAligned, kAligned, kFarthestOffAxis)) return false;
  return off > kAligned;
}

bool GOVSelectSkewed::Judge(const GOContentObject& object) const {
  return GOContextStack::GetSpecialContentDepth() == 0 && GOVPageMatrix(object).IsSkewed();
}

bool GOVSelectFlipped::SelectImage(GOImage& image) { return SelectUnlessPlain(image, image); }
bool GOVSelectFlipped::SelectInlineImage(GOInlineImage& image) { return SelectUnlessPlain(image, image); }
// Takes the same image twice, as image and as element. The sides are looked at only once the image
// is known to be mirrored, and one plain side is enough to leave it out.
bool GOVSelectFlipped::SelectUnlessPlain(const GOImageInterface& image, GOElement& element) {
  if (!SelectElement(element)) return false;
  const GOVPlainSides sides(image);
  return !sides.isWidthPlain && !sides.isHeightPlain;
}
bool GOVSelectFlipped::Judge(const GOContentObject& object) const { return GOVPageMatrix(object).IsMirrored(); }

const GOVRegistration<GOVSelectRotated> kRegisterSelectRotated;
const GOVRegistration<GOVSelectSkewed> kRegisterSelectSkewed;
const GOVRegistration<GOVSelectFlipped> kRegisterSelectFlipped;
