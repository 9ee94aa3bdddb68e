/*
 * Lays out a schematic drawing of a page's boxes. The box set supplies each rectangle, either as
 * defined or cut, turned and scaled as shown. The diagram's constructor sorts the edges of both
 * axes, gives them offsets in fixed steps and derives the outlines from these. Letters and
 * dimensions are then placed from the stored edges and outlines, so they change nothing and can be
 * asked for in any order.
 */
#include "ReportGenerationLayer/document/GotPageBoxDiagram.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/text/GGeometry.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "BasicFrameworkCoreLayer/text/GUnits.h"
#include "PDFObjectActions/support/GOVBoxTests.h"
#include "ReportDatabaseLayer/values/GrReportText.h"
#include "ReportDatabaseLayer/values/GrValue.h"

namespace {

using BoxEdge = GotPageBoxDiagram::Edge;
using BoxEdges = GotPageBoxDiagram::Edges;

// In the order of the boxes. Ranks rise from the innermost box to the outermost.
constexpr std::int32_t kBoxRanks[] = {1, 3, 4, 5, 2};
const GText kBoxLetters[] = {{45323, "A"}, {45322, "B"}, {45320, "C"}, {45319, "M"}, {45321, "T"}};

// So near that the drawing shows them as one.
bool AreEdgesClose(const BoxEdge& a, const BoxEdge& b) { return GDoubleEqual(a.coordinate, b.coordinate, 1.0); }

// Low edges count with a negative rank. At one coordinate the media box therefore opens first (-5)
// and the art box last (-1), while the art box closes first (1) and the media box last (5).
bool EdgeLess(const BoxEdge& a, const BoxEdge& b) {
  if (!GDoubleEqual(a.coordinate, b.coordinate)) return a.coordinate < b.coordinate;
  const auto signedRank = [](const BoxEdge& edge) { return edge.isHigh ? kBoxRanks[edge.box] : -kBoxRanks[edge.box]; };
  return signedRank(a) < signedRank(b);
}

// With a tolerance the order is no strict one, which the library's sorts need.
void InsertEdge(BoxEdges& edges, const BoxEdge& edge) {
  // Goes before the first edge that is greater, so edges that compare equal keep the order in
  // which they came.
  edges.insert(std::find_if(edges.begin(), edges.end(), [&](const BoxEdge& e) { return EdgeLess(edge, e); }), edge);
}

// Of coincident edges those of the larger box lie further out. Answers the place of the first edge that closes a box.
std::size_t NestCoincidentEdges(BoxEdges& edges) {
  // The first edge met of a box sets its start, the second its extent. For a media box from 0 to
  // 600 and a trim box from 10 to 590 the edges are 0, 10, 590 and 600, and the split is 2, where
  // the trim box closes.
  GotPageBoxSet::ForEachBox<std::optional<double>> starts;
  GotPageBoxSet::ForEachBox<double> extents{};
  std::size_t split = edges.size();
  for (std::size_t i = 0; i < edges.size(); ++i) {
    std::optional<double>& start = starts[edges[i].box];
    if (start) split = std::min(split, i);
    extents[edges[i].box] = std::abs(edges[i].coordinate - start.value_or(0));
    start = edges[i].coordinate;
  }
  const auto isLarger = [&](std::size_t a, std::size_t b) { return extents[edges[a].box] > extents[edges[b].box]; };
  for (std::size_t i = 0; i + 1 < edges.size(); ++i) {
    if (!GDoubleEqual(edges[i].coordinate, edges[i + 1].coordinate)) continue;
    if (i < split) {
      for (std::size_t at = i + 1; at > 1 && isLarger(at, at - 1); --at) std::swap(edges[at], edges[at - 1]);
    } else {
      for (std::size_t at = i; at + 1 < edges.size() && isLarger(at, at + 1); ++at) std::swap(edges[at], edges[at + 1]);
    }
  }
  return split;
}

void AssignOffsets(BoxEdges& edges, double middleGap) {
  constexpr double kCloseStep = 3, kStep = 15;
  const std::size_t split = NestCoincidentEdges(edges);
  for (std::size_t i = 1; i < edges.size(); ++i) {
    // The first edge stays at offset 0. In the example above, with a middle gap of 120, the
    // offsets become 0, 15, 135 and 150. The split is tested first, so that even a tiny box gets
    // an inside.
    const double step = i == split ? middleGap : AreEdgesClose(edges[i], edges[i - 1]) ? kCloseStep : kStep;
    edges[i].offset = edges[i - 1].offset + step;
  }
}

// The outer box keeps the edge.
BoxEdges RemoveDuplicateEdges(BoxEdges edges) {
  // Runs from the back, so that erasing does not move the edges still to be compared, and the
  // survivor of a pair meets the next edge before it. Only exact equality counts here, and both
  // edges of a box without extent stay.
  for (std::ptrdiff_t i = std::ssize(edges) - 2; i >= 0; --i) {
    const auto first = edges.begin() + i, second = first + 1;
    if (first->coordinate != second->coordinate || first->box == second->box) continue;
    edges.erase(kBoxRanks[first->box] < kBoxRanks[second->box] ? first : second);
  }
  return edges;
}

GString MakeDistanceText(double points, bool withUnit) {
  constexpr std::int32_t kDecimals = 2, kDecimalsOfTiny = 6;
  GString text = GUnits::FormatNumber(points, kDecimals);
  // Texts are compared, not numbers, so the test holds in whatever unit they are written. A
  // distance of 0.004 would read as zero with two decimals and gets six.
  if (text == GUnits::FormatNumber(0, kDecimals)) text = GUnits::FormatNumber(points, kDecimalsOfTiny);
  if (withUnit) GrAppendUnitName(text);
  return text;
}

}  // namespace

// GotPageBoxSet

GRect GotPageBoxSet::GetEffectiveBox(Box box) const {
  // A missing box comes as an empty rectangle and so takes the same way as one outside the page:
  // trim, bleed and art boxes fall back to the crop box, and that to the media box, which ends the
  // recursion.
  const GRect own = GetBox(box), media = GetBox(kMediaBox);
  if (box == kMediaBox) return media;
  // If the two do not meet, the edges come out reversed: a box from 700 to 800 on a page from 0 to
  // 600 yields 700 to 600, which must count as without area.
  const GRect cut{std::max(own.x0, media.x0), std::max(own.y0, media.y0), std::min(own.x1, media.x1),
                  std::min(own.y1, media.y1)};
  return GOVBoxTests::HasArea(cut) ? cut : GetEffectiveBox(box == kCropBox ? kMediaBox : kCropBox);
}

std::optional<GRect> GotPageBoxSet::GetDiagramBox(Box box, bool transformed) const {
  // Only this case can answer nothing; the transformed one always has a box to show.
  if (!transformed) return boxes_[box];
  const GMatrix shown = GMatrix::Rotation(-static_cast<double>(rotation_)).Then(GMatrix::Scaling(scaling_, scaling_));
  return GetEffectiveBox(box).Transform(shown);
}

bool GotPageBoxSet::IsEqual(const GotPageBoxSet& other) const {
  const auto isSame = [&](Box box) {
    // An undefined box reads as an empty rectangle, so whether it exists is compared as well.
    return HasBox(box) == other.HasBox(box) && GRect::IsEqual(GetBox(box), other.GetBox(box));
  };
  return rotation_ == other.rotation_ && scaling_ == other.scaling_ &&
         std::all_of(std::begin(kBoxes), std::end(kBoxes), isSame);
}

std::uint32_t GotPageBoxSet::Hash() const {
  std::uint32_t hash = static_cast<std::uint32_t>(rotation_) + GrHashNumber(scaling_);
  for (const Box box : kBoxes) {
    const GRect rect = GetBox(box);
    // Adding 0.0 turns a negative zero into a positive one. The two compare equal and must hash
    // alike.
    for (const double edge : {rect.x0, rect.y0, rect.x1, rect.y1}) hash = hash * 31 + GrHashNumber(edge + 0.0);
  }
  return hash;
}

// GotPageBoxDiagram

GotPageBoxDiagram::GotPageBoxDiagram(const GotPageBoxSet& boxes, bool transformed) {
  // It is no scale drawing, but a wide page is to look like one.
  constexpr double kShortSide = 75, kLongSide = 90, kLongWidth = 120;
  const GRect media = boxes.GetDiagramBox(GotPageBoxSet::kMediaBox, transformed).value_or(GRect());
  // Without a media box both sides are zero, and the page counts as upright.
  const bool isWide = media.GetWidth() > media.GetHeight();
  for (const Box box : GotPageBoxSet::kBoxes) {
    const std::optional<GRect> rect = boxes.GetDiagramBox(box, transformed);
    if (!rect) continue;
    InsertEdge(edges_[kX], {rect->x0, 0, false, box});
    InsertEdge(edges_[kX], {rect->x1, 0, true, box});
    InsertEdge(edges_[kY], {rect->y0, 0, false, box});
    InsertEdge(edges_[kY], {rect->y1, 0, true, box});
  }
  AssignOffsets(edges_[kX], isWide ? kLongWidth : kShortSide);
  AssignOffsets(edges_[kY], isWide ? kShortSide : kLongSide);
  // This pass creates the outlines which the one over the y edges dereferences. Each box put its
  // edges into both axes, so none is missing there.
  for (const Edge& edge : edges_[kX]) {
    std::optional<GRect>& outline = outlines_[edge.box];
    if (!outline) outline = GRect();
    (edge.isHigh ? outline->x1 : outline->x0) = edge.offset;
  }
  for (const Edge& edge : edges_[kY]) (edge.isHigh ? outlines_[edge.box]->y1 : outlines_[edge.box]->y0) = edge.offset;
  // A box whose corners are given in reverse has its low edge sorted behind its high one, and its
  // outline comes out reversed too.
  for (std::optional<GRect>& outline : outlines_) {
    if (outline) outline->Normalize();
  }
}

GRect GotPageBoxDiagram::GetBounds() const {
  // Offsets start at 0 and only rise, so the last edge gives the extent.
  return edges_[kX].empty() ? GRect() : GRect{0, 0, edges_[kX].back().offset, edges_[kY].back().offset};
}

GPoint GotPageBoxDiagram::LabelPoint(const Edge& edge, Axis axis) const {
  const GRect& box = *outlines_[edge.box];
  return axis == kX ? GPoint{edge.offset, (box.y0 + box.y1) / 2} : GPoint{(box.x0 + box.x1) / 2, edge.offset};
}

std::vector<GotPageBoxDiagram::Letter> GotPageBoxDiagram::PlaceLetters(Axis axis, double size) const {
  const Edges& edges = edges_[axis];
  std::vector<Letter> letters;
  for (std::size_t first = 0, end; first < edges.size(); first = end) {
    // Closeness is measured from the first edge of the group, not from the neighbour. Of edges at
    // 0, 0.8 and 1.6 the third starts a new group.
    for (end = first + 1; end < edges.size() && AreEdgesClose(edges[end], edges[first]); ++end) {
      if (end > first + 1 && edges[end].box == edges[end - 1].box) break;
    }
    const auto count = static_cast<double>(end - first);
    GPoint middle;
    for (std::size_t i = first; i < end; ++i) {
      middle.x += LabelPoint(edges[i], axis).x / count;
      middle.y += LabelPoint(edges[i], axis).y / count;
    }
    for (std::size_t i = first; i < end; ++i) {
      // Three letters of size 10 are shifted by 10, 0 and -10 from the middle, two by 10 and 0.
      GPoint at{middle.x - size / 2, middle.y - size / 2};
      (axis == kX ? at.y : at.x) -= (static_cast<double>(i - first) - std::floor(count / 2)) * size;
      letters.push_back({edges[i].box, at, kBoxLetters[edges[i].box].ToString()});
    }
  }
  return letters;
}

GotPageBoxDiagram::Dimensions GotPageBoxDiagram::PlaceDimensions(Axis axis, double size, bool withUnit) const {
  constexpr double kLineLength = 20, kTextInset = 10, kDownwards = -90;
  const double base = axis == kX ? GetBounds().y0 - kLineLength : GetBounds().x1 + kLineLength;
  const Edges edges = RemoveDuplicateEdges(edges_[axis]);
  Dimensions dimensions;
  for (std::size_t i = 0; i < edges.size(); ++i) {
    const double offset = edges[i].offset;
    const GRect& box = *outlines_[edges[i].box];
    dimensions.lines.push_back(axis == kX ? ExtensionLine{{offset, base}, {offset, box.y0}}
                                          : ExtensionLine{{base, offset}, {box.x1, offset}});
    if (i == 0) continue;
    // Edges within the tolerance are ordered by rank and may fall in coordinate, hence the
    // absolute value.
    const GString text = MakeDistanceText(std::abs(edges[i].coordinate - edges[i - 1].coordinate), withUnit);
    // Centres the text between the two edges: offsets 0 and 15 with size 8 give 3.5.
    const double along = (edges[i - 1].offset + offset - size) / 2;
    dimensions.distances.push_back(axis == kX ? Distance{text, {along, base + kTextInset}, kDownwards}
                                              : Distance{text, {base - kTextInset, along}, 0});
  }
  return dimensions;
}
