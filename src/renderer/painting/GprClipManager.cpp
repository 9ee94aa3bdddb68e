/*
 * Turns the clip of an element into a region of device pixels. GetClipForObject compares the
 * wanted clip with the last one, keeps the regions for the members with which both begin, and lets
 * Narrow cut the last of them down by one further member at a time. Narrow has Analyze rasterize
 * that member into a scratch region and intersects the two. Each step builds on the one before it,
 * starting from outer_, so the order of steps_ matters.
 */
#include "renderer/painting/GprClipManager.h"

#include "PDFObjectLayer/state/GOClipPath.h"
#include "PDFObjectLayer/state/GOClipText.h"
#include "renderer/GprException.h"
#include "renderer/painting/GprRendering.h"

GprScanlinesRef GprNarrowRegion(const GprScanlinesRef& region, const GprScanlines& by) {
  if (by.GetSolidRect().Contains(region->GetBounds())) return region;
  const auto both = std::make_shared<GprScanlines>();
  GprIntersectScanlines(*region, by, *both);
  return both;
}

GprScanlinesRef GprMakeRectRegion(const GIntRect& rect) {
  const auto region = std::make_shared<GprScanlines>();
  GprDeviceRectToScanlines(rect, *region);
  return region;
}

// A clip that is no plain group counts as the only member of one.
std::int32_t GprClipManager::CountCommonMembers(const GOClippingObject& clip) const {
  if (!lastClip_ || !clip.IsPlainGroup()) return 0;
  const auto& group = static_cast<const GOClippingGroup&>(clip);
  if (lastClip_->IsPlainGroup()) return group.CountCommonMembers(static_cast<const GOClippingGroup&>(*lastClip_));
  return group.GetCount() > 0 && group.GetAt(0) == lastClip_;
}

const GprScanlinesRef& GprClipManager::GetClipForObject(const GOClipRef& clip) {
  constexpr std::size_t kMostSteps = 16;
  if (!clip) return outer_;
  if (clip != lastClip_) {
    const std::int32_t common = CountCommonMembers(*clip);
    // Forgotten until the new steps are complete: if Narrow throws, the next call finds no common
    // members and starts again from outer_.
    lastClip_.Reset();
    // With [A, B, C] before and [A, B, D] now, common is 2: the steps for one and two members
    // stay, and only D is rasterized.
    std::erase_if(steps_, [common](const Step& step) { return step.memberCount > common; });
    std::int32_t count = steps_.empty() ? 0 : steps_.back().memberCount;
    const std::vector<GOClipRef> members =
        clip->IsPlainGroup() ? static_cast<const GOClippingGroup&>(*clip).GetMembers(count) : std::vector{clip};
    for (const GOClipRef& member : members) {
      // Drops the ninth step, so the first eight and the latest ones stay. A region already
      // contains the cuts before it, so a gap does no harm; a later clip may just have to redo a
      // few members.
      if (steps_.size() == kMostSteps) steps_.erase(steps_.begin() + kMostSteps / 2);
      steps_.push_back({++count, Narrow(steps_.empty() ? outer_ : steps_.back().region, *member, 0)});
    }
    lastClip_ = clip;
  }
  return steps_.empty() ? outer_ : steps_.back().region;
}

GprScanlinesRef GprClipManager::Narrow(const GprScanlinesRef& region, const GOClippingObject& clip,
                                       std::int32_t depth) {
  rendering_.budget.Spend(GprBudget::kObject + GprBudget::kVertex * region->GetBounds().GetHeight());
  if (region->IsEmpty()) return region;
  const GprRendering::Region own(rendering_);
  // The bounds of the region so far limit the rasterizing to pixels that can still be let through.
  Analyze(clip, region->GetBounds(), depth, *own);
  return GprNarrowRegion(region, *own);
}

void GprClipManager::Analyze(const GOClippingObject& clip, const GIntRect& bounds, std::int32_t depth,
                             GprScanlines& out) {
  constexpr std::int32_t kDeepestGroup = 100;
  // Ends the recursion for a group that contains itself.
  if (depth > kDeepestGroup) throw GprSimpleException(GprCode::kUsesItself);
  GprRasterizer& rasterizer = rendering_.rasterizer;
  if (clip.IsKind(GOObjectKind::kClipPath)) {
    const auto& path = static_cast<const GOClipPath&>(clip);
    const GMatrix matrix = path.GetMatrix().Then(toDevice_);
    GprOutline& outline = rendering_.outline;
    outline.Reset(GprLargestScale(matrix));
    // The parts go into one outline, so that the fill rule sees them together.
    path.ForEachSegments([&](const GPathData& segments) { outline.AppendPath(segments); });
    const GprFillRule rule = path.GetFillMode() == kGOEvenOdd ? GprFillRule::kEvenOdd : GprFillRule::kNonZero;
    GprFillOutline(outline, matrix, rule, bounds, rasterizer, out);
  } else if (clip.IsKind(GOObjectKind::kClipText)) {
    const auto& text = static_cast<const GOClipText&>(clip);
    const GMatrix matrix = text.GetMatrix().Then(toDevice_);
    rasterizer.SetClipBox(bounds);
    rendering_.glyphs.ForEachGlyph(text, GprLargestScale(matrix), rendering_.missingGlyphs,
                                   [&](const GprGlyphCache::Glyph& glyph, const GMatrix& toText) {
                                     rasterizer.AddOutline(glyph.outline, toText.Then(matrix));
                                   });
    rasterizer.Sweep(GprFillRule::kNonZero, out);
  } else {
    const GprRendering::Region member(rendering_), combined(rendering_);
    // A plain group is an intersection and starts from the whole of bounds; another group is a
    // union and starts from nothing.
    GprDeviceRectToScanlines(clip.IsPlainGroup() ? bounds : GIntRect(), out);
    for (const GOClipRef& each : static_cast<const GOClippingGroup&>(clip).GetMembers()) {
      rendering_.budget.Spend(GprBudget::kObject + out.GetBounds().GetPixelCount() / 16);
      Analyze(*each, bounds, depth + 1, *member);
      if (!clip.IsPlainGroup() && member->IsEmpty()) continue;
      (clip.IsPlainGroup() ? GprIntersectScanlines : GprUniteScanlines)(out, *member, *combined);
      // out takes the result, and its old storage serves the next round.
      std::swap(out, *combined);
    }
  }
}
