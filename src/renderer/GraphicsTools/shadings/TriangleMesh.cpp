/*
 * Paints meshes of triangles or Bézier patches row by row. The constructor maps them to the
 * device, cuts patches into grids of triangles, and drops what misses the area; points_ and
 * colours_ run in parallel, with count_ values for each vertex. ResolveSpan keeps a list of the
 * triangles that the current row crosses, cuts each into a section, and paints the sections in the
 * order of the mesh, so that later ones win. GetCoverage cuts the triangles by the same rule
 * without touching that row state.
 */
#include "renderer/GraphicsTools/shadings/TriangleMesh.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <numeric>

#include "renderer/GraphicsTools/Exception.h"
#include "renderer/GraphicsTools/regions/RasterisePath.h"

namespace GraphicsTools {
namespace {

constexpr double kPatchFlatness = 0.5;  // in pixels
constexpr int kDeepestPatchCut = 8;
constexpr std::size_t kMostTriangles = 4'000'000;
constexpr double kMostLayers = 200;  // how often the triangles together may cover the area

[[noreturn]] void ThrowTooComplex() { throw Exception("A mesh shading is too complex"); }

// How often a curve must be halved to stay near its chords.
int FlatnessDepth(const BezierCurve& curve, int depth = 0) {
  if (depth == kDeepestPatchCut) return depth;
  // The curve is compared with the chord at the same parameter, so a straight curve with uneven
  // speed strays too. AddGrid spaces its vertices evenly in the parameter, and so needs this
  // stricter test.
  const auto strays = [&](double t) {
    return Distance(BezierPoint(curve, t), SegmentPoint(curve[0], curve[3], t)) > kPatchFlatness;
  };
  const bool early = strays(1.0 / 3), late = strays(2.0 / 3);
  // Where only the middle strays, one more cut is enough. Otherwise only a half with a straying
  // third is followed, and the deeper one decides, since the grid is cut evenly.
  if (!early && !late) return depth + strays(0.5);
  const auto halves = BezierSplit(curve);
  return std::max(early ? FlatnessDepth(halves.first, depth + 1) : 0,
                  late ? FlatnessDepth(halves.second, depth + 1) : 0);
}

class TriangleMeshShadingResolver final : public ShadingResolver {
 public:
  TriangleMeshShadingResolver(const GMatrix& matrix, const Mesh& mesh, const PixelBox& area)
      : area_(area), count_(mesh.extents.size()) {
    const std::size_t pointCount = mesh.hasPatches ? 16 : 3, cornerCount = mesh.hasPatches ? 4 : 3;
    std::vector<GPoint> points(pointCount);
    for (std::size_t i = 0; i < mesh.points.size() / pointCount; ++i) {
      for (std::size_t k = 0; k < pointCount; ++k) points[k] = Map(matrix, mesh.points[i * pointCount + k]);
      // A patch lies within the hull of its 16 control points, so the test of their bounds cannot
      // lose one that shows.
      if (!MeetsArea(points)) continue;
      const float* corners = &mesh.values[i * cornerCount * count_];
      if (mesh.hasPatches) {
        AddPatch(points, corners, mesh.extents);
        continue;
      }
      const auto first = static_cast<std::uint32_t>(points_.size());
      points_.insert(points_.end(), points.begin(), points.end());
      colours_.insert(colours_.end(), corners, corners + 3 * count_);
      AddTriangle({first, first + 1, first + 2});
    }
    byTop_.resize(triangles_.size());
    std::iota(byTop_.begin(), byTop_.end(), 0);
    // Sorted by the top vertex, so that UpdateScanline can take up triangles with a single index
    // that moves forward.
    std::ranges::stable_sort(byTop_, {}, [this](std::uint32_t index) { return points_[triangles_[index][0]].y; });
  }

  std::int32_t GetValueCount() const override { return static_cast<std::int32_t>(count_); }

  Ress GetCoverage(const PixelBox& area) const override {
    std::vector<std::vector<RessSpan>> rows(static_cast<std::size_t>(std::max(area.y1 - area.y0, 0)));
    for (const Triangle& triangle : triangles_) {
      // A row belongs to a triangle when its centre lies from the top to before the bottom:
      // heights 2.5 to 5.5 give rows 2, 3 and 4. Columns follow the same rule, so triangles that
      // share an edge neither overlap nor leave a gap there.
      const std::int32_t end = std::min(area.y1, CeilToInt(points_[triangle[2]].y - 0.5));
      for (std::int32_t y = std::max(area.y0, CeilToInt(points_[triangle[0]].y - 0.5)); y < end; ++y) {
        const Section section = Cut(triangle, y + 0.5);
        const RessSpan span = {std::max(area.x0, CeilToInt(section.left.x - 0.5)),
                               std::min(area.x1, CeilToInt(section.right.x - 0.5))};
        if (span.x0 >= span.x1) continue;
        std::vector<RessSpan>& row = rows[y - area.y0];
        // Only the last span of the row is tried for joining, which suits neighbouring triangles;
        // the spans of a row may therefore be out of order or overlap when MakeRess gets them.
        if (row.empty() || span.x0 > row.back().x1 || span.x1 < row.back().x0) {
          row.push_back(span);
        } else {
          row.back() = {std::min(row.back().x0, span.x0), std::max(row.back().x1, span.x1)};
        }
      }
    }
    Ress region = MakeRess(area.y0, rows);
    // Triangles can be so thin that they contain no pixel centre; their outlines are then
    // rasterised instead, so that the mesh does not vanish.
    if (region.IsEmpty()) return CoverThinTriangles(area);
    region.Compact();
    return region;
  }

  void ResolveSpan(std::int32_t y, std::int32_t x, std::int32_t step, std::span<float> cells) override {
    const double centre = y + 0.5, first = x + 0.5;
    // Further spans of the same row reuse the sections.
    if (centre != scanline_) UpdateScanline(centre);
    isPainted_.assign(cells.size() / count_, false);
    const double beyond = first + static_cast<double>(isPainted_.size()) * step;
    for (const Section& s : sections_) {
      if (s.right.x <= first || s.left.x >= beyond) continue;  // as do nearly all, where a row has many spans
      const std::int32_t end = std::min<std::int64_t>(CeilToInt((s.right.x - first) / step), std::ssize(isPainted_));
      // With a step of 4, first at 0.5 and a section from 3 to 10, start is 1 and end is 3: the
      // cells at 4.5 and 8.5 are painted.
      const std::int32_t start = std::max(CeilToInt((s.left.x - first) / step), 0);
      // A section without width always ends here, which keeps the slope below from dividing by 0.
      if (start >= end) continue;
      std::fill(isPainted_.begin() + start, isPainted_.begin() + end, true);
      for (std::size_t c = 0; c < count_; ++c) {
        const double left = ValueAt(s.left, c), slope = (ValueAt(s.right, c) - left) / (s.right.x - s.left.x);
        for (std::int32_t k = start; k < end; ++k)
          cells[k * count_ + c] = static_cast<float>(left + slope * (first + k * step - s.left.x));
      }
    }
    FillHoles(cells);
  }

  bool ConvertColours(const ColourTransform& transform) override {
    transform(colours_);
    // The transform may change how many values a vertex has, so the count is taken anew. Sections
    // hold only positions and vertex numbers, and stay valid. GetValueCount gives the new number
    // from now on.
    if (!points_.empty()) count_ = colours_.size() / points_.size();
    return true;
  }

 private:
  using Triangle = std::array<std::uint32_t, 3>;  // its vertices from the top down
  // Where an edge meets the row: the fraction of the way between two vertices, from which ValueAt
  // gets any component.
  struct EdgePoint {
    double x;
    std::uint32_t from, to;
    double fraction;
  };
  struct Section {
    EdgePoint left, right;
  };

  // False for points that are no numbers.
  bool MeetsArea(std::span<const GPoint> points) const {
    const auto any = [&](auto test) { return std::ranges::any_of(points, test); };
    // The negated comparison also catches values that are not numbers, and the limit keeps out
    // infinite and huge ones. The bounds below leave a margin of a pixel, more than the half pixel
    // by which AddGrid may shift a vertex.
    return !any([](const GPoint& p) { return !(std::abs(p.x) + std::abs(p.y) < 1e30); }) &&
           any([&](const GPoint& p) { return p.x > area_.x0 - 1.0; }) &&
           any([&](const GPoint& p) { return p.x < area_.x1 + 1.0; }) &&
           any([&](const GPoint& p) { return p.y > area_.y0 - 1.0; }) &&
           any([&](const GPoint& p) { return p.y < area_.y1 + 1.0; });
  }

  void AddTriangle(Triangle triangle) {
    std::ranges::sort(triangle, {},
                      [this](std::uint32_t vertex) { return std::pair(points_[vertex].y, points_[vertex].x); });
    const GPoint corners[] = {points_[triangle[0]], points_[triangle[1]], points_[triangle[2]]};
    const double size = std::abs(Cross(corners[0], corners[1], corners[2])) / 2;
    // A triangle whose vertices share one height has no area, so those that remain have a top
    // above their bottom, and Cut can divide by the difference.
    if (size == 0 || !MeetsArea(corners)) return;
    const double width = static_cast<double>(area_.x1) - area_.x0, height = static_cast<double>(area_.y1) - area_.y0;
    // A row of a triangle costs about as much as ten pixels.
    work_ += std::min(size, width * height) + 10 * std::min(corners[2].y - corners[0].y, height);
    // For an area of 1000 by 1000 pixels the limit is 200 · (1e6 + 1e6), or 4e8. The added million
    // leaves small areas room for detailed meshes.
    if (triangles_.size() == kMostTriangles || work_ > kMostLayers * (width * height + 1e6)) ThrowTooComplex();
    triangles_.push_back(triangle);
  }

  void AddPatch(const std::vector<GPoint>& net, const float* corners, const std::vector<float>& extents) {
    BezierPatch columns;
    int across = 0, down = 0;
    double length = 0;
    for (std::size_t i = 0; i < 4; ++i) {
      const BezierCurve row = {net[4 * i], net[4 * i + 1], net[4 * i + 2], net[4 * i + 3]};
      columns[i] = {net[i], net[4 + i], net[8 + i], net[12 + i]};
      across = std::max(across, FlatnessDepth(row));
      // All four rows and columns of the net count, inner ones too, since they bend the surface
      // between the edges.
      down = std::max(down, FlatnessDepth(columns[i]));
      length = std::max({length, Distance(row[0], row[3]), Distance(columns[i][0], columns[i][3])});
    }
    // Two triangles miss the colour in the middle of a cell by a quarter of its twist.
    double twist = 0;
    for (std::size_t c = 0; c < count_; ++c) {
      const float difference = corners[c] - corners[count_ + c] + corners[2 * count_ + c] - corners[3 * count_ + c];
      // A component without extent is skipped, as it would divide by 0.
      if (extents[c] > 0) twist = std::max<double>(twist, std::abs(difference) / extents[c]);
    }
    // Each halving in one direction halves the twist of a cell. A twist of 1 with no cuts yet
    // gives 1/4, and falls below 1/256 after seven, here down = 4 and across = 3. The loop also
    // stops when cells get about as small as a pixel. The direction with fewer cuts goes first.
    while (twist / (4 << (across + down)) >= 1.0 / 256 && (1 << std::min(across, down)) < length &&
           std::min(across, down) < kDeepestPatchCut) {
      ++(across < down ? across : down);
    }
    AddGrid(columns, corners, 1u << across, 1u << down);
  }

  void AddGrid(const BezierPatch& columns, const float* corners, std::uint32_t width, std::uint32_t height) {
    // A grid has at most 257 by 257 vertices, so checking before it is added bounds the memory and
    // keeps vertex numbers within 32 bits.
    if (points_.size() > kMostTriangles) ThrowTooComplex();
    const auto first = static_cast<std::uint32_t>(points_.size());
    for (std::uint32_t r = 0; r <= height; ++r) {
      const double v = static_cast<double>(r) / height;
      // Each column's curve at v gives one control point of the curve that crosses the patch at
      // that height.
      const BezierCurve row = {BezierPoint(columns[0], v), BezierPoint(columns[1], v), BezierPoint(columns[2], v),
                               BezierPoint(columns[3], v)};
      for (std::uint32_t k = 0; k <= width; ++k) {
        const double u = static_cast<double>(k) / width;
        const GPoint point = BezierPoint(row, u);
        // Vertices move to the centre of their pixel, 3.2 to 3.5 for example. Cells smaller than
        // that collapse to no area, and AddTriangle drops them.
        points_.push_back({std::floor(point.x) + 0.5, std::floor(point.y) + 0.5});
        for (std::size_t c = 0; c < count_; ++c) {
          // Blends the four corner colours, which go around the patch: 0 and 1 at v = 0, then 2 at
          // u = 1 and 3 at u = 0 on the side of v = 1.
          colours_.push_back(static_cast<float>((1 - v) * ((1 - u) * corners[c] + u * corners[count_ + c]) +
                                                v * (u * corners[2 * count_ + c] + (1 - u) * corners[3 * count_ + c])));
        }
      }
    }
    // Where a patch folds over itself, what lies further along its rows shows (ISO 32000-1, 8.7.4.5.7).
    for (std::uint32_t k = 0; k < width; ++k) {
      for (std::uint32_t r = 0; r < height; ++r) {
        // A grid row has width + 1 vertices: with first = 10 and width = 2, the cell r = 1, k = 0
        // has above = 13 and below = 16.
        const std::uint32_t above = first + r * (width + 1) + k, below = above + width + 1;
        AddTriangle({above, below, above + 1});
        AddTriangle({below + 1, below, above + 1});
      }
    }
  }

  // At a height from its top to before its bottom.
  Section Cut(const Triangle& triangle, double y) const {
    const auto cross = [&](std::uint32_t from, std::uint32_t to) {
      const GPoint &a = points_[from], &b = points_[to];
      const double fraction = (y - a.y) / (b.y - a.y);
      return EdgePoint{a.x + (b.x - a.x) * fraction, from, to, fraction};
    };
    const EdgePoint one = cross(triangle[0], triangle[2]);
    // The long edge spans the full height; the other side is the upper short edge above the middle
    // vertex and the lower one from there on. The edge chosen is thus never level, and the
    // fraction is always defined.
    const EdgePoint other =
        y < points_[triangle[1]].y ? cross(triangle[0], triangle[1]) : cross(triangle[1], triangle[2]);
    return one.x < other.x ? Section{one, other} : Section{other, one};
  }

  double ValueAt(const EdgePoint& point, std::size_t component) const {
    const double from = colours_[point.from * count_ + component];
    return from + (colours_[point.to * count_ + component] - from) * point.fraction;
  }

  // Rows are cheapest from the top down.
  void UpdateScanline(double y) {
    // Going up, finished triangles may be needed again, so the list is built anew from the start.
    if (y < scanline_) active_.clear(), next_ = 0;
    scanline_ = y;
    const auto before = std::ssize(active_);
    for (; next_ < byTop_.size() && points_[triangles_[byTop_[next_]][0]].y <= y; ++next_)
      active_.push_back(byTop_[next_]);
    // Later triangles paint over earlier ones.
    std::sort(active_.begin() + before, active_.end());
    // Both parts are sorted by triangle number, so merging restores the painting order without
    // sorting the whole list for each row.
    std::inplace_merge(active_.begin(), active_.begin() + before, active_.end());
    // Triangles that began and ended between two requested rows are taken up above and leave again
    // here. The bottom itself is excluded, as in GetCoverage.
    std::erase_if(active_, [&](std::uint32_t index) { return points_[triangles_[index][2]].y <= y; });
    sections_.clear();
    for (const std::uint32_t index : active_) sections_.push_back(Cut(triangles_[index], y));
  }

  // Cells that no triangle reached run from the colour on their left to that on their right.
  void FillHoles(std::span<float> cells) const {
    const std::size_t total = isPainted_.size();
    for (std::size_t start = 0, end; start < total; start = end + 1) {
      for (end = start; end < total && !isPainted_[end];) ++end;
      if (end - start == total) return static_cast<void>(std::ranges::fill(cells, 0.0f));
      // A hole at either end of the row has just one painted neighbour and takes its colour
      // throughout. Elsewhere start - 1 is the painted cell where the last search stopped.
      const std::size_t left = start > 0 ? start - 1 : end, right = end < total ? end : left;
      for (std::size_t k = start; k < end; ++k) {
        // A hole of three cells between 0 and 1 gets 1/4, 2/4 and 3/4.
        const float fraction = static_cast<float>(k - start + 1) / static_cast<float>(end - start + 1);
        for (std::size_t c = 0; c < count_; ++c)
          cells[k * count_ + c] = std::lerp(cells[left * count_ + c], cells[right * count_ + c], fraction);
      }
    }
  }

  Ress CoverThinTriangles(const PixelBox& area) const {
    RasterPath path;
    for (const Triangle& triangle : triangles_) {
      GPoint corners[] = {points_[triangle[0]], points_[triangle[1]], points_[triangle[2]]};
      // All outlines turn the same way, so that the winding of overlapping triangles adds up
      // instead of cancelling.
      if (Cross(corners[0], corners[1], corners[2]) < 0) std::swap(corners[1], corners[2]);
      path.AddPolygon(corners);
    }
    return RasteriseCoverage(path, area);
  }

  PixelBox area_;
  std::size_t count_;  // values of a vertex
  std::vector<GPoint> points_;
  std::vector<float> colours_;
  std::vector<Triangle> triangles_;
  double work_ = 0;

  // Numbers into triangles_: the first sorted by top for the whole mesh, the second ascending and
  // only for the current row.
  std::vector<std::uint32_t> byTop_, active_;
  std::vector<Section> sections_;  // of the active ones with the scanline
  std::size_t next_ = 0;           // in byTop_
  double scanline_ = std::numeric_limits<double>::lowest();
  std::vector<char> isPainted_;
};

}  // namespace

// What lies away from this area is dropped for good, so coverage and spans should later be asked
// for only within it.
std::unique_ptr<ShadingResolver> MakeMeshResolver(const GMatrix& matrix, const Mesh& mesh, const PixelBox& area) {
  return std::make_unique<TriangleMeshShadingResolver>(matrix, mesh, area);
}

}  // namespace GraphicsTools
