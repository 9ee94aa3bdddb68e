#include "PDFObjectToolsLayer/shadings/GOCutMesh.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSampleGrid.h"
#include "BasicFrameworkCoreLayer/functions/GFunction.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

namespace {

constexpr std::int32_t kMostSteps = 16;  // along each side
constexpr std::size_t kMostPieces = 1 << 14;
constexpr std::int32_t kFlagBits = 8, kNumberBits = 24;

using Corners = std::array<GTable<double>, 4>;  // a triangle has no fourth
using Shares = std::array<double, 4>;

GTable<double> MixColors(const Corners& corners, const Shares& shares) {
  GTable<double> mixed;
  mixed.SetCount(corners[0].GetCount());
  for (std::size_t k = 0; k < shares.size(); ++k) {
    for (std::int32_t i = 0; i < corners[k].GetCount(); ++i) mixed[i] += shares[k] * corners[k][i];
  }
  return mixed;
}

class MeshCutter {
 public:
  MeshCutter(GOMeshFormat& format, const GFunction& converter, const GTable<double>& ranges)
      : format_(format), converter_(converter), ranges_(ranges) {}

  GBuffer Cut(GInStream& data) {
    GBuffer result;
    if (!Read(data)) return result;
    FindSteps();
    if (steps_ == 1) return result;
    SetFormat();
    GMemoryOutStream target(result);
    GBitWriter writer(target);
    for (const GOMeshPatch& piece : pieces_) isPatch_ ? WritePatch(piece, writer) : WriteTriangle(piece, writer);
    writer.Finish();
    return result;
  }

 private:
  // False for a mesh that is too fine to be cut. Triangles have their points in the first row.
  bool Read(GInStream& data) {
    GOMeshReader reader(format_, data);
    while (const GOMeshPatch* patch = reader.NextPatch()) {
      pieces_.push_back(*patch);
      if (pieces_.size() > kMostPieces / 4) return false;
    }
    while (const GOMeshTriangle* triangle = reader.NextTriangle()) {
      GOMeshPatch& piece = pieces_.emplace_back();
      for (std::size_t k = 0; k < triangle->size(); ++k) {
        piece.points[0][k] = (*triangle)[k].point;
        piece.corners[k] = (*triangle)[k].values;
      }
      if (pieces_.size() > kMostPieces / 4) return false;
    }
    return true;
  }

  // The error shrinks with the square of the steps, but for bends that stay too small to be seen. All pieces get the
  // same number, so that neighbours meet. The more there are, the smaller they are on the page, where less is seen: a
  // drawing of hundreds of meshes must not grow beyond what viewers show in seconds.
  void FindSteps() {
    constexpr double kToleranceOfSingle = 0.01;  // as for gradients
    const double tolerance = kToleranceOfSingle * std::sqrt(static_cast<double>(pieces_.size()));
    double error = 0;
    for (const GOMeshPatch& piece : pieces_) error = std::max(error, FindError(piece.corners));
    while (error > tolerance * steps_ * steps_ && steps_ < kMostSteps &&
           4 * steps_ * steps_ * pieces_.size() <= kMostPieces) {
      steps_ *= 2;
    }
  }

  // How far the mixed colours of converted corners are from the converted colours, as a part of their ranges.
  double FindError(const Corners& corners) const {
    constexpr std::int32_t kPlaces = 4;
    Corners converted;
    for (std::size_t k = 0; k < (isPatch_ ? 4 : 3); ++k) converted[k] = Convert(corners[k]);
    double error = 0;
    for (std::int32_t i = 0; i <= kPlaces; ++i) {
      for (std::int32_t j = 0; j <= (isPatch_ ? kPlaces : kPlaces - i); ++j) {
        const Shares shares = SharesAt(i, j, kPlaces);
        const GTable<double> exact = Convert(MixColors(corners, shares)), mixed = MixColors(converted, shares);
        for (std::int32_t n = 0; n < exact.GetCount(); ++n) {
          error = std::max(error, std::fabs(mixed[n] - exact[n]) / (ranges_[2 * n + 1] - ranges_[2 * n]));
        }
      }
    }
    return error;
  }

  GTable<double> Convert(const GTable<double>& color) const {
    GTable<double> converted;
    converter_.Evaluate(color, converted);
    converted.SetCount(ranges_.GetCount() / 2);
    return converted;
  }

  // How much each corner counts so many steps along both sides.
  Shares SharesAt(std::int32_t i, std::int32_t j, double steps) const {
    const double u = i / steps, v = j / steps;
    return isPatch_ ? Shares{(1 - u) * (1 - v), (1 - u) * v, u * v, u * (1 - v)} : Shares{1 - u - v, u, v, 0};
  }

  // The inner parts of a Coons patch may lie beyond the coordinates of its border.
  void SetFormat() {
    if (!isPatch_) format_.type = GOShadingType::kFreeFormMesh;
    format_.bitsPerFlag = kFlagBits;
    format_.bitsPerCoordinate = format_.bitsPerComponent = kNumberBits;
    GTable<double>& decode = format_.decode;
    GRect area = GRect{decode[0], decode[2], decode[1], decode[3]}.Normalize();
    for (const GOMeshPatch& piece : pieces_) {
      for (std::size_t k = 0; isPatch_ && k < kPointsOfPatch; ++k) area.AddPoint(piece.points[k / 4][k % 4]);
    }
    decode[0] = area.x0, decode[1] = area.x1, decode[2] = area.y0, decode[3] = area.y1;
  }

  // Without shared edges, for which every second part had to be turned over: poppler would show stripes. Where the
  // patch is folded, the greatest v is on top.
  void WritePatch(const GOMeshPatch& patch, GBitWriter& writer) const {
    const std::size_t count = format_.type == GOShadingType::kCoonsMesh ? kBoundaryPointsOfPatch : kPointsOfPatch;
    for (std::int32_t j = 0; j < steps_; ++j) {
      for (std::int32_t i = 0; i < steps_; ++i) {
        GOPatchPoints part = patch.points;
        for (std::int32_t bit = steps_ / 2; bit > 0; bit /= 2) part = QuarterOfPatch(part, i & bit, j & bit);
        writer.PutBits(0, kFlagBits);
        for (std::size_t k = 0; k < count; ++k) WritePoint(PatchPointAt(part, k), writer);
        WriteColor(patch, i, j, writer);
        WriteColor(patch, i, j + 1, writer);
        WriteColor(patch, i + 1, j + 1, writer);
        WriteColor(patch, i + 1, j, writer);
      }
    }
  }

  // In strips, whose vertices lie on either side in turn.
  void WriteTriangle(const GOMeshPatch& triangle, GBitWriter& writer) const {
    const auto& [a, b, c, none] = triangle.points[0];
    for (std::int32_t strip = 0; strip < steps_; ++strip) {
      for (std::int32_t k = 0; k <= 2 * (steps_ - strip); ++k) {
        const std::int32_t i = strip + k % 2, j = k / 2;
        const Shares shares = SharesAt(i, j, steps_);
        writer.PutBits(k < 3 ? 0 : 1, kFlagBits);
        WritePoint(
            {shares[0] * a.x + shares[1] * b.x + shares[2] * c.x, shares[0] * a.y + shares[1] * b.y + shares[2] * c.y},
            writer);
        WriteColor(triangle, i, j, writer);
      }
    }
  }

  void WriteNumber(double number, std::int32_t pair, GBitWriter& writer) const {
    const double low = format_.decode[2 * pair], high = format_.decode[2 * pair + 1];
    const double share = high == low ? 0 : std::clamp((number - low) / (high - low), 0.0, 1.0);
    writer.PutBits(static_cast<std::uint32_t>(std::llround(share * GMaxSample(kNumberBits))), kNumberBits);
  }
  void WritePoint(const GPoint& point, GBitWriter& writer) const {
    WriteNumber(point.x, 0, writer);
    WriteNumber(point.y, 1, writer);
  }
  void WriteColor(const GOMeshPatch& piece, std::int32_t i, std::int32_t j, GBitWriter& writer) const {
    const GTable<double> color = MixColors(piece.corners, SharesAt(i, j, steps_));
    for (std::int32_t n = 0; n < color.GetCount(); ++n) WriteNumber(color[n], n + 2, writer);
  }

  GOMeshFormat& format_;
  const GFunction& converter_;
  const GTable<double>& ranges_;
  const bool isPatch_ = format_.type == GOShadingType::kCoonsMesh || format_.type == GOShadingType::kTensorMesh;
  std::vector<GOMeshPatch> pieces_;
  std::int32_t steps_ = 1;
};

}  // namespace

GBuffer GOCutMesh(GOMeshFormat& format, GInStream& data, const GFunction& converter, const GTable<double>& ranges) {
  return MeshCutter(format, converter, ranges).Cut(data);
}
