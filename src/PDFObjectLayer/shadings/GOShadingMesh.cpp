/*
 * Decodes the bit-packed data of mesh shadings into triangles or patches, and answers from them
 * which colour components a mesh uses. ReadEntries collects the layout from the dictionary,
 * OpenData gives the bytes, and GOMeshReader turns both into one shape per call. The reader keeps
 * the last triangle, patch or row, because the next record may take vertices or an edge from it;
 * so shapes have to be read in order, and a null ends the mesh. Coons patches get their inner
 * points here, which lets users treat them as tensor patches.
 */
#include "PDFObjectLayer/shadings/GOShadingMesh.h"

#include <algorithm>
#include <cmath>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "PDFObjectLayer/core/GONumberArrays.h"
#include "pdf-core/objects/GAStream.h"

namespace {

// A field has to fit the std::uint32_t into which it is read.
constexpr std::int32_t kMostFieldBits = 32, kMostFlagBits = 8;
constexpr std::int32_t kMostVerticesPerRow = 1 << 16;  // two rows are kept
// The first two pairs of Decode belong to x and y; those of the colour values follow.
constexpr std::int32_t kCoordinatePairs = 2;

// Only the two low bits of a flag count.
constexpr std::uint32_t kEdgeFlagMask = 3;
constexpr std::uint32_t kNoSharedEdge = 0, kSharesSecondEdge = 1;

struct PatchIndex {
  std::size_t i, j;
};
// The corners stand at places 0, 3, 6 and 9 of the walk round the boundary. NextPatch relies on
// this when it finds a shared edge at 3 * flag.
constexpr PatchIndex kPatchOrder[kPointsOfPatch] = {{0, 0}, {0, 1}, {0, 2}, {0, 3}, {1, 3}, {2, 3}, {3, 3}, {3, 2},
                                                    {3, 1}, {3, 0}, {2, 0}, {1, 0}, {1, 1}, {1, 2}, {2, 2}, {2, 1}};
constexpr std::size_t kEdgePoints = 4;

// Cuts a cubic Bezier curve at its middle by repeated halving and keeps one half in place. For the
// values 0, 0, 8, 8 the lower half is 0, 0, 2, 4 and the upper one 4, 6, 8, 8. Both compute the
// same centre, so the halves meet exactly.
void HalveCurve(GPoint& p0, GPoint& p1, GPoint& p2, GPoint& p3, bool upper) {
  const auto middle = [](const GPoint& a, const GPoint& b) { return GPoint{(a.x + b.x) / 2, (a.y + b.y) / 2}; };
  const GPoint a = middle(p0, p1), b = middle(p1, p2), c = middle(p2, p3);
  const GPoint ab = middle(a, b), bc = middle(b, c), centre = middle(ab, bc);
  if (upper) {
    p0 = centre, p1 = bc, p2 = c;
  } else {
    p1 = a, p2 = ab, p3 = centre;
  }
}

}  // namespace

// `place` counts along the record and must be below kPointsOfPatch; it isn't checked.
GPoint& PatchPointAt(GOPatchPoints& points, std::size_t place) {
  return points[kPatchOrder[place].i][kPatchOrder[place].j];
}

bool GOMeshFormat::IsValid() const {
  const auto isWidth = [](std::int32_t bits) { return bits >= 1 && bits <= kMostFieldBits; };
  // A flag may have no bits, as in a lattice, but coordinates and components need at least one.
  if (!isWidth(bitsPerCoordinate) || !isWidth(bitsPerComponent) || bitsPerFlag < 0 || bitsPerFlag > kMostFlagBits) {
    return false;
  }
  if (type == GOShadingType::kLatticeMesh && (verticesPerRow < 2 || verticesPerRow > kMostVerticesPerRow)) return false;
  // Four values need 12 numbers: 12 / 2 - 2 = 4. Surplus pairs are accepted, but they have to be
  // finite too.
  return valueCount >= 1 && decode.GetCount() / 2 - kCoordinatePairs >= valueCount &&
         std::all_of(decode.begin(), decode.end(), [](double number) { return std::isfinite(number); });
}

void CoonsToTensor(GOPatchPoints& p) {
  // Each inner point from the corner next to it; `near` and `far` lie one step from that corner and its opposite.
  for (const std::size_t i : {0u, 3u}) {
    for (const std::size_t j : {0u, 3u}) {
      // From corner 0 the neighbour is 1 and the opposite 3; from corner 3 they are 2 and 0.
      const std::size_t nearI = i == 0 ? 1 : 2, nearJ = j == 0 ? 1 : 2, farI = 3 - i, farJ = 3 - j;
      for (double GPoint::*axis : {&GPoint::x, &GPoint::y}) {
        // Reads boundary points only, so the order of the corners doesn't matter. The weights add
        // up to 9, which the division makes 1: on an even grid with x = i, the point [1][1] gets
        // (6 - 6 + 12 - 3) / 9 = 1.
        p[nearI][nearJ].*axis = (-4 * (p[i][j].*axis) + 6 * (p[i][nearJ].*axis + p[nearI][j].*axis) -
                                 2 * (p[i][farJ].*axis + p[farI][j].*axis) +
                                 3 * (p[farI][nearJ].*axis + p[nearI][farJ].*axis) - p[farI][farJ].*axis) /
                                9;
      }
    }
  }
}

GOPatchPoints QuarterOfPatch(GOPatchPoints p, bool upperU, bool upperV) {
  // First the four curves along u, then the four rows of that result along v. The patch was passed
  // by value, so the caller's stays whole.
  for (std::size_t j = 0; j < 4; ++j) HalveCurve(p[0][j], p[1][j], p[2][j], p[3][j], upperU);
  for (auto& row : p) HalveCurve(row[0], row[1], row[2], row[3], upperV);
  return p;
}

// Records.

GOMeshReader::GOMeshReader(const GOMeshFormat& format, GInStream& data)
    : format_(format), bits_(data), isValid_(format.IsValid()) {}

bool GOMeshReader::ReadFlag(std::uint32_t& flag) {
  if (!bits_.GetBits(format_.bitsPerFlag, flag)) return false;
  // The first record has nothing to share an edge with, whatever its flag says. Its bits are read
  // all the same, to stay in step with the data. Later, a flag of 5 counts as 1.
  flag = hasPrevious_ ? flag & kEdgeFlagMask : kNoSharedEdge;
  return true;
}

bool GOMeshReader::ReadNumber(std::int32_t bits, std::int32_t pair, double& number) {
  std::uint32_t field;
  if (!bits_.GetBits(bits, field)) return false;
  const double low = format_.decode[2 * pair], high = format_.decode[2 * pair + 1];
  // Maps 0 to the low end and the largest field to the high end: 51 of 8 bits with the pair 0 10
  // gives 51 * 10 / 255 = 2. The shift is made in 64 bits because a field may have 32.
  number = low + field * (high - low) / static_cast<double>((std::uint64_t{1} << bits) - 1);
  return true;
}

bool GOMeshReader::ReadPoint(GPoint& point) {
  return ReadNumber(format_.bitsPerCoordinate, 0, point.x) && ReadNumber(format_.bitsPerCoordinate, 1, point.y);
}

bool GOMeshReader::ReadValues(GTable<double>& values) {
  values.SetCount(format_.valueCount);
  for (std::int32_t i = 0; i < format_.valueCount; ++i) {
    if (!ReadNumber(format_.bitsPerComponent, kCoordinatePairs + i, values[i])) return false;
  }
  return true;
}

bool GOMeshReader::ReadVertex(GOMeshVertex& vertex) {
  const bool isWhole = ReadPoint(vertex.point) && ReadValues(vertex.values);
  // Each vertex record is padded to a whole byte, so the next one starts on a fresh byte.
  bits_.AlignToByte();
  return isWhole;
}

const GOMeshTriangle* GOMeshReader::NextTriangle() {
  if (!isValid_) return nullptr;
  // A patch mesh gets null here before a bit is read. ReadUsedComponents can therefore try
  // triangles first and then patches on the same reader.
  const bool found = format_.type == GOShadingType::kFreeFormMesh
                         ? NextFreeTriangle()
                         : format_.type == GOShadingType::kLatticeMesh && NextLatticeTriangle();
  return found ? &triangle_ : nullptr;
}

bool GOMeshReader::NextFreeTriangle() {
  std::uint32_t flag;
  if (!ReadFlag(flag)) return false;
  hasPrevious_ = true;
  auto& [a, b, c] = triangle_;
  // All three vertices carry a flag; those of the second and third are read and dropped.
  if (flag == kNoSharedEdge) return ReadVertex(a) && ReadFlag(flag) && ReadVertex(b) && ReadFlag(flag) && ReadVertex(c);
  // From a, b, c, flag 1 keeps b and c, and flag 2 keeps a and c. The swaps move the kept vertices
  // to the front, and the new one overwrites the third. A flag of 3 acts like 2.
  if (flag == kSharesSecondEdge) std::swap(a, b);
  std::swap(b, c);
  return ReadVertex(c);
}

// The strip of two rows takes its vertices from both in turn, and each from the third on ends a triangle.
bool GOMeshReader::NextLatticeTriangle() {
  const auto columns = static_cast<std::size_t>(format_.verticesPerRow);
  const auto readUpTo = [this](std::size_t count) {
    while (row_.size() < count) {
      GOMeshVertex vertex;
      if (!ReadVertex(vertex)) return false;
      row_.push_back(std::move(vertex));
    }
    return true;
  };
  // A strip of n columns has 2 * (n - 1) triangles. When they are done, row_ is already full and
  // becomes the row above without reading; at the very start this reads the first row.
  if (above_.empty() || latticeStep_ == 2 * (columns - 1)) {
    if (!readUpTo(columns)) return false;
    above_.swap(row_);
    row_.clear();
    latticeStep_ = 0;
  }
  const std::size_t column = latticeStep_ / 2;
  const bool isSecond = latticeStep_ % 2 == 1;
  // Reads no further than this triangle needs, so a row that is cut off still gives the triangles
  // before the cut.
  if (!readUpTo(column + (isSecond ? 2 : 1))) return false;
  // In column 0 the first triangle is above 0, row 0, above 1, and the second is above 1, row 0,
  // row 1.
  triangle_[0] = above_[isSecond ? column + 1 : column];
  triangle_[1] = row_[column];
  triangle_[2] = (isSecond ? row_ : above_)[column + 1];
  ++latticeStep_;
  return true;
}

const GOMeshPatch* GOMeshReader::NextPatch() {
  const bool isCoons = format_.type == GOShadingType::kCoonsMesh;
  std::uint32_t flag;
  if (!isValid_ || !(isCoons || format_.type == GOShadingType::kTensorMesh) || !ReadFlag(flag)) return nullptr;
  hasPrevious_ = true;
  const bool sharesEdge = flag != kNoSharedEdge;
  if (sharesEdge) {
    // The copy is needed for flag 3, which takes places 9, 10, 11 and 0: by then place 0 has been
    // overwritten.
    GOPatchPoints previous = patch_.points;
    for (std::size_t k = 0; k < kEdgePoints; ++k) {
      PatchPointAt(patch_.points, k) = PatchPointAt(previous, (3 * flag + k) % kBoundaryPointsOfPatch);
    }
    // Brings the two colours of the shared edge to the front: for flag 2, the old corners 2 and 3
    // become 0 and 1. The other two are read below.
    std::rotate(patch_.corners.begin(), patch_.corners.begin() + flag, patch_.corners.end());
  }
  // With a shared edge 8 points follow for a Coons patch and 12 for a tensor patch, instead of 12
  // and 16.
  for (std::size_t k = sharesEdge ? kEdgePoints : 0; k < (isCoons ? kBoundaryPointsOfPatch : kPointsOfPatch); ++k) {
    if (!ReadPoint(PatchPointAt(patch_.points, k))) return nullptr;
  }
  for (std::size_t k = sharesEdge ? 2 : 0; k < patch_.corners.size(); ++k) {
    if (!ReadValues(patch_.corners[k])) return nullptr;
  }
  bits_.AlignToByte();
  if (isCoons) CoonsToTensor(patch_.points);
  return &patch_;
}

// The shadings.

GOMeshFormat GOShadingImpMesh::ReadEntries() const {
  const GADict dict = GetDict();
  GOMeshFormat format;
  format.type = type_;
  format.bitsPerCoordinate = dict.GetNumber("BitsPerCoordinate"_name).GetInteger();
  format.bitsPerComponent = dict.GetNumber("BitsPerComponent"_name).GetInteger();
  if (type_ == GOShadingType::kLatticeMesh) {
    format.verticesPerRow = dict.GetNumber("VerticesPerRow"_name).GetInteger();
  } else {
    // Asked for only here, as a lattice has no flags and a missing number would throw.
    format.bitsPerFlag = dict.GetNumber("BitsPerFlag"_name).GetInteger();
  }
  format.valueCount = dict.Get("Function"_name).IsNull() ? GetComponentCount() : 1;
  format.decode = GOReadNumbers(dict.GetArray("Decode"_name));
  return format;
}

std::unique_ptr<GInStream> GOShadingImpMesh::OpenData() const {
  return GAStream::FromObject(GetObject()).GetInStream(true);
}

bool GOShadingImpMesh::GetShapeBounds(GRect& bounds) const {
  const GTable<double> decode = GOReadNumbers(GetDict().GetArray("Decode"_name));
  bounds = {};
  // Without both coordinate pairs the format is invalid and holds no mesh, so the box stays as it
  // was initialised.
  if (decode.GetCount() < 2 * kCoordinatePairs) return true;
  bounds = GRect{decode[0], decode[2], decode[1], decode[3]}.Normalize();
  if (bounds.IsEmpty()) bounds.AddPoint({});
  return true;
}

void GOShadingImpMesh::ForgetEntries() {
  GOShadingImp::ForgetEntries();
  // Both answers came from the old data or background.
  used_ = {};
}

GTable<bool> GOShadingImpMesh::GetUsedComponents(bool withBackground) const {
  std::optional<GTable<bool>>& used = used_[withBackground ? 1 : 0];
  if (!used) used = ReadUsedComponents(withBackground);
  return *used;
}

// All where functions or damaged data give the colours.
GTable<bool> GOShadingImpMesh::ReadUsedComponents(bool withBackground) const {
  const GTable<bool> all = GOShadingImp::GetUsedComponents(withBackground);
  const std::optional<double> noInk = FindNoInk();
  if (!noInk || !GetDict().Get("Function"_name).IsNull()) return all;
  GTable<bool> used = FindUsedComponents(withBackground);  // those of the background
  const auto add = [&](const GTable<double>& color) {
    // One colour that differs from the value without ink is enough to mark a component.
    for (std::int32_t i = 0; i < used.GetCount(); ++i) used[i] = used[i] || color[i] != *noInk;
  };
  try {
    const GOMeshFormat format = ReadEntries();
    const std::unique_ptr<GInStream> data = OpenData();
    GOMeshReader reader(format, *data);
    // Ends early once each component is marked, since more data can't change the answer. An
    // invalid format doesn't enter the loop and gets all of them.
    while (format.IsValid() && used != all) {
      if (const GOMeshTriangle* const triangle = reader.NextTriangle()) {
        for (const GOMeshVertex& vertex : *triangle) add(vertex.values);
      } else if (const GOMeshPatch* const patch = reader.NextPatch()) {
        for (const GTable<double>& color : patch->corners) add(color);
      } else {
        return used;
      }
    }
  } catch (const GException&) {
  }
  return all;
}

// With functions, `values` holds the single parameter that they turn into a colour; otherwise it
// is the colour already.
bool GOShadingImpMesh::ValuesToColor(const GTable<double>& values, GTable<double>& color) const {
  if (!GetDict().Get("Function"_name).IsNull()) return EvaluateColor(values, color);
  color = values;
  return true;
}
