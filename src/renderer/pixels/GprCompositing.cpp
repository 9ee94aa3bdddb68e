/*
 * Paints a plain colour or another layer on a target layer, one span at a time. Both public
 * functions pass their painting step as a callback to CompositeInPasses, which clips, builds the
 * blend function, charges the budget and decides whether a group has to come in between. When it
 * does, the second pass calls GprCompositeLayerRegion again, this time without overprint.
 */
#include "renderer/pixels/GprCompositing.h"

#include "renderer/GprBudget.h"

namespace {

// `paint` gets each span with the layer that is to take it and the blend function for that.
template <class F>
void CompositeInPasses(const GprScanlines* region, const GIntRect& area, const GprPaintMode& mode, GprLayer& target,
                       GprBudget& budget, F paint) {
  const GprLayerInfo& info = target.GetInfo();
  GprBlendFunction blend(mode.blendMode, mode.overprint, info.processCount, info.spotCount);
  const auto paintOn = [&](GprLayer& layer) {
    const GIntRect within = area.Intersect(layer.GetBounds());
    std::int64_t pixels = 0;
    const auto paintSpan = [&](const GprSpan& span) {
      pixels += span.x1 - span.x0;
      paint(span, layer, blend);
    };
    if (region) region->ForEachSpan(within, paintSpan);
    for (std::int32_t y = within.y0; !region && y < within.y1; ++y) {
      paintSpan({y, within.x0, within.x1, nullptr, kGprFullCover});
    }
    // Spot inks raise the price in whole steps: 3 of them cost 1 a pixel, 8 cost 3.
    budget.Spend(pixels * (1 + info.spotCount / 4));
  };
  if (mode.overprint.mode == GprOverprintRecord::kOff || mode.blendMode == GprBlendMode::kNormal)
    return paintOn(target);
  // Not isolated, so that overprinting finds the target's colours in the channels it keeps.
  GprLayer group(area, info.ForGroup(&target, false), target.GetPool());
  paintOn(group);
  // Shape, opacity and soft mask already went into the group, so just the blend mode is passed on.
  // With overprint off by default, this call takes the short way above and goes no deeper.
  GprCompositeLayerRegion(nullptr, group, nullptr, {.blendMode = mode.blendMode}, target, budget);
}

}  // namespace

void GprCompositeColorRegion(const GprScanlines& region, const double* color, const GprPaintMode& mode,
                             GprLayer& target, GprBudget& budget) {
  CompositeInPasses(&region, region.GetBounds(), mode, target, budget,
                    [&](const GprSpan& span, GprLayer& layer, GprBlendFunction& blend) {
                      layer.CompositeColorSpan(span, color, mode.transparency, blend, mode.isArea);
                    });
}

void GprCompositeLayerRegion(const GprScanlines* region, const GprLayer& source, GprRowConverter* converter,
                             const GprPaintMode& mode, GprLayer& target, GprBudget& budget) {
  GprPixelRow row;
  CompositeInPasses(region, region ? region->GetBounds().Intersect(source.GetBounds()) : source.GetBounds(), mode,
                    target, budget, [&](const GprSpan& span, GprLayer& layer, GprBlendFunction& blend) {
                      layer.CompositeLayerSpan(span, source, converter, mode.transparency, blend, mode.isArea, row);
                    });
}
