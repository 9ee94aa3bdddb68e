#include "PDFObjectActions/support/collectors/GOVCollectPaths.h"

#include "PDFObjectActions/support/GOVBoxTests.h"
#include "PDFObjectLayer/elements/GOPath.h"

bool GOCollectedPath::ShowsAt(const GPoint& place) const {
  constexpr double kNoise = 0.01;  // forms may be as large as the line that they hold
  return GOVBoxTests::Grow(room, kNoise).Contains(place);
}

void GOVCollectPaths::VisitPath(GOPath& path) {
  const GMatrix& toPage = GOContextStack::GetDisplayMatrix();
  GRect room = shown_.ClipToVisible(GOVBounds::kEverywhere, nullptr), window = GetWindow(path.GetClipping());
  if (!room.IsUnbounded()) room.Transform(GOContextStack::GetBaseMatrix());
  if (!window.IsUnbounded()) room = room.Intersect(window.Transform(toPage));
  paths_.Append({&path, toPage, room});
}

GRect GOVCollectPaths::GetWindow(const GOClipRef& clip) {
  if (!clip) return GOVBounds::kEverywhere;
  if (!clip->IsPlainGroup()) return clip->GetBounds(kGOContentSpace);
  const auto& group = static_cast<const GOClippingGroup&>(*clip);
  const std::int32_t common =
      windows_.empty() ? 0 : group.CountCommonMembers(static_cast<const GOClippingGroup&>(*windows_.back().clip));
  while (!windows_.empty() && windows_.back().depth > common) windows_.pop_back();
  Window window{clip, group.GetCount(), GOVBounds::kEverywhere};
  std::int32_t known = 0;
  if (!windows_.empty()) known = windows_.back().depth, window.bounds = windows_.back().bounds;
  for (const GOClipRef& member : group.GetMembers(known))
    window.bounds = window.bounds.Intersect(member->GetBounds(kGOContentSpace));
  if (known < window.depth) windows_.push_back(window);
  return window.bounds;
}
