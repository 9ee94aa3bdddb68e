#include "PDFObjectActions/support/collectors/GOVCollectPaths.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

bool GOCollectedPath::ShowsAt(const GPoint& place) const {
  constexpr double kNoise = 0.01;  // forms may be as large as the line that they hold
  const GOClipRef& clip = path->GetClipping();
  const GRect window = clip ? clip->GetBounds(kGOContentSpace) : GOVBounds::kEverywhere;
  const auto holds = [&](const GRect& box) { return GOVBoxTests::Grow(box, kNoise).Contains(place); };
  return holds(room) && (window.IsUnbounded() || holds(GRect(window).Transform(matrix)));
}
