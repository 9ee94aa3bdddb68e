/*
 * Finds rows, columns and blocks of equal filled squares among the collected paths. Each path that
 * passes the tests starts as a group of one patch, and groups are then joined along one axis and
 * along the other, their boxes united and their patches added up. The count decides at the end
 * which groups are reported.
 */
#include "PDFObjectActions/support/marks/GOColorBarSupport.h"

#include <algorithm>
#include <span>

#include "PDFObjectActions/support/GOVFigureCorners.h"
#include "PDFObjectActions/support/bounds/GOVPageElements.h"
#include "PDFObjectActions/support/marks/GOMarkLines.h"
#include "PDFObjectLayer/elements/GOPath.h"

namespace {

constexpr std::int32_t kFewestPatches = 3, kMostPatches = 50;
constexpr double kPatchGap = 2;

bool IsPatch(const GOPath& path, bool mayHaveOutline) {
  // Four corners are all that is asked of the shape; the caller tests the box for size and equal
  // sides.
  return path.IsFilled() && (mayHaveOutline || !path.IsStroked()) && GOVGetCorners(path).size() == 4;
}

// With x and y exchanged a column is a row.
GRect ExchangeAxes(const GRect& box) { return {box.y0, box.x0, box.y1, box.x1}; }

struct PatchGroup {
  GRect box;
  std::int32_t count = 1;  // of patches
};
using PatchGroups = std::vector<PatchGroup>;

// Calls `use` for each run of groups that have an edge in common.
template <class Use>
void ForEachAligned(std::span<PatchGroup> groups, double GRect::*edge, Use use) {
  std::ranges::stable_sort(groups, {}, [&](const PatchGroup& group) { return group.box.*edge; });
  for (std::size_t first = 0, end; first < groups.size(); first = end) {
    // Each group is compared with the first of its run, not with its neighbour, so small
    // differences cannot add up along a run.
    for (end = first + 1; end < groups.size() && GOIsSameMeasure(groups[first].box.*edge, groups[end].box.*edge);)
      ++end;
    use(groups.subspan(first, end - first));
  }
}

// Groups of one height side by side become one.
PatchGroups JoinRows(PatchGroups groups) {
  PatchGroups joined;
  const auto joinRow = [&](std::span<PatchGroup> row) {
    std::ranges::stable_sort(row, {}, [](const PatchGroup& group) { return group.box.x0; });
    double last = 0;
    for (const PatchGroup& next : row) {
      // Squares 12 wide at 0, 13 and 26 give one box from 0 to 38; a fourth at 41 lies beyond 38 +
      // 2 and starts another. The test for the front comes first, as `joined` may be empty or end
      // with a group of another row.
      if (&next == &row.front() || next.box.x0 > joined.back().box.x1 + kPatchGap) {
        joined.push_back(next);
      } else {
        if (!GOIsSameMeasure(next.box.x0, last)) joined.back().count += next.count;  // painted twice, it counts once
        GOVBounds::Unite(joined.back().box, next.box);
      }
      last = next.box.x0;
    }
  };
  // The inner calls reorder only their own run, whose end the outer loop has already found.
  ForEachAligned(groups, &GRect::y0, [&](std::span<PatchGroup> row) { ForEachAligned(row, &GRect::y1, joinRow); });
  return joined;
}

PatchGroups JoinColumns(PatchGroups groups) {
  for (PatchGroup& group : groups) group.box = ExchangeAxes(group.box);
  groups = JoinRows(std::move(groups));
  for (PatchGroup& group : groups) group.box = ExchangeAxes(group.box);
  return groups;
}

}  // namespace

std::vector<GRect> GOColorBarSupport::FindPatchGroups(const GTable<GOCollectedPath>& paths, const PatchSizes& sizes,
                                                      bool mayHaveOutline) {
  PatchGroups patches;
  for (const GOCollectedPath& collected : paths) {
    if (!IsPatch(*collected.path, mayHaveOutline)) continue;
    const GRect box = collected.path->GetBounds(kGOContentSpace).Transform(collected.matrix);
    const double side = box.GetWidth();
    if (GOIsSameMeasure(side, box.GetHeight()) && side >= sizes.smallest - kGOMarkTolerance &&
        side <= sizes.largest + kGOMarkTolerance && collected.ShowsAt({(box.x0 + box.x1) / 2, (box.y0 + box.y1) / 2}))
      patches.push_back({box});
  }
  std::vector<GRect> bars;
  // The order matters where a square belongs to both a row and a column, since the first pass
  // claims it. A plain row of three comes out of both orders, so its box is returned twice.
  for (const PatchGroups& groups : {JoinColumns(JoinRows(patches)), JoinRows(JoinColumns(patches))}) {
    for (const PatchGroup& group : groups) {
      if (group.count >= kFewestPatches && group.count <= kMostPatches) bars.push_back(group.box);
    }
  }
  return bars;
}
