#include "PDFObjectActions/support/marks/GOColorBarSupport.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOPathGeometry.h"

namespace {

constexpr std::int32_t kFewestPatches = 3, kMostPatches = 50;
constexpr double kPatchGap = 2;

bool IsPatch(const GOPath& path) {
  constexpr std::int32_t kCorners = 4;
  if (!path.IsFilled() || path.IsStroked() || path.GetSubPathCount() != 1 || path.GetNodeCount() != kCorners)
    return false;
  bool isRectangle = false;
  path.ForEachSegments([&](const GPathData& segments) {
    GOPathFlattener figures(segments);
    GOEdgeList edges;
    isRectangle = figures.NextFigure(edges) && edges.GetCount() == kCorners - 1 && edges[0].closed &&
                  std::ranges::none_of(edges, [](const GOEdge& edge) { return edge.kind == GOEdge::kCurve; });
  });
  return isRectangle;
}

// With x and y exchanged a column is a row.
GRect ExchangeAxes(const GRect& box) { return {box.y0, box.x0, box.y1, box.x1}; }

void FindRows(std::vector<GRect> patches, bool exchanged, std::vector<GRect>& bars) {
  std::ranges::stable_sort(patches, {}, &GRect::y0);
  for (auto row = patches.begin(); row != patches.end();) {
    auto end = std::next(row);
    while (end != patches.end() && GDoubleEqual(row->y0, end->y0)) ++end;
    std::stable_sort(row, end, [](const GRect& a, const GRect& b) { return a.x0 < b.x0; });
    while (row != end) {
      GRect bar = *row;
      std::int32_t count = 1;
      double last = row->x0;
      for (++row; row != end && row->x0 <= bar.x1 + kPatchGap && GDoubleEqual(row->y1, bar.y1); ++row) {
        count += !GDoubleEqual(row->x0, last);  // one that is painted twice counts once
        last = row->x0;
        GOVBounds::Unite(bar, *row);
      }
      if (count >= kFewestPatches && count <= kMostPatches) bars.push_back(exchanged ? ExchangeAxes(bar) : bar);
    }
  }
}

}  // namespace

std::vector<GRect> GOColorBarSupport::FindPatchGroups(const GTable<GOCollectedPath>& paths, const PatchSizes& sizes) {
  std::vector<GRect> patches;
  for (const GOCollectedPath& collected : paths) {
    if (!IsPatch(*collected.path)) continue;
    const GRect box = collected.path->GetBounds(kGOContentSpace).Transform(collected.matrix);
    const double side = box.GetWidth();
    if (GDoubleEqual(side, box.GetHeight()) && side >= sizes.smallest && side <= sizes.largest) patches.push_back(box);
  }
  std::vector<GRect> bars;
  FindRows(patches, false, bars);
  std::ranges::transform(patches, patches.begin(), ExchangeAxes);
  FindRows(std::move(patches), true, bars);
  return bars;
}
