/*
 * Records each path with its matrix to the shown page and the box in which its own clip and the
 * forms around it let it show, against which ShowsAt then tests points. A clip counts with its
 * bounds, so a corner outside a round one passes.
 */
#include "PDFObjectActions/support/collectors/GOVCollectPaths.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOClippingObject.h"

bool GOCollectedPath::ShowsAt(const GPoint& place) const {
  constexpr double kNoise = 0.01;  // forms may be as large as the line that they hold
  return GOVBoxTests::Grow(room, kNoise).Contains(place);
}

void GOVCollectPaths::VisitPath(GOPath& path) {
  const GMatrix& toPage = GOContextStack::GetDisplayMatrix();
  GRect room = shown_.ClipToVisible(GOVBounds::kEverywhere, nullptr);
  if (!room.IsUnbounded()) room.Transform(GOContextStack::GetBaseMatrix());
  if (const GOClipRef& clip = path.GetClipping())
    room = room.Intersect(clip->GetBounds(kGOContentSpace).Transform(toPage));
  paths_.Append({&path, toPage, room});
}
