#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "PDFObjectLayer/shadings/GOShadingImp.h"

// How the data of a mesh shading are laid out (ISO 32000-1, 8.7.4.5.5 to 8.7.4.5.8).
struct GOMeshFormat {
  // Whether the widths are possible and Decode is complete; data of any other format hold no mesh.
  bool IsValid() const;

  GOShadingType type = GOShadingType::kUnknown;
  std::int32_t bitsPerCoordinate = 0;
  std::int32_t bitsPerComponent = 0;
  std::int32_t bitsPerFlag = 0;     // none in a lattice
  std::int32_t verticesPerRow = 0;  // only in a lattice
  std::int32_t valueCount = 0;      // of each colour: 1 with functions, else the components of the space
  GTable<double> decode;            // pairs for x, y and each value
};

struct GOMeshVertex {
  GPoint point;
  GTable<double> values;
};
using GOMeshTriangle = std::array<GOMeshVertex, 3>;

// The control points of a patch, [i][j] with i along u and j along v.
using GOPatchPoints = std::array<std::array<GPoint, 4>, 4>;
struct GOMeshPatch {
  GOPatchPoints points;
  std::array<GTable<double>, 4> corners;  // the values at [0][0], [0][3], [3][3] and [3][0]
};

// The points as they follow each other in a record: round the boundary, then the inner ones, which only tensor patches
// have there.
constexpr std::size_t kBoundaryPointsOfPatch = 12, kPointsOfPatch = 16;
GPoint& PatchPointAt(GOPatchPoints& points, std::size_t place);

// Fills in the four inner points, so that the tensor patch is the Coons patch of the twelve outer ones.
void CoonsToTensor(GOPatchPoints& points);
// Neighbours that are quartered still meet exactly, and the quarters of a Coons patch are Coons patches.
GOPatchPoints QuarterOfPatch(GOPatchPoints points, bool upperU, bool upperV);

// Reads the triangles or the patches of a mesh, in the order in which they are painted. A record that is cut off ends
// it. Format and data are the caller's and outlive it.
class GOMeshReader {
 public:
  GOMeshReader(const GOMeshFormat& format, GInStream& data);

  // Valid until the next call; null at the end, and for a mesh of the other kind. Coons patches come as tensor patches.
  const GOMeshTriangle* NextTriangle();
  const GOMeshPatch* NextPatch();

 private:
  bool NextFreeTriangle();
  bool NextLatticeTriangle();
  bool ReadFlag(std::uint32_t& flag);
  bool ReadNumber(std::int32_t bits, std::int32_t pair, double& number);
  bool ReadPoint(GPoint& point);
  bool ReadValues(GTable<double>& values);
  bool ReadVertex(GOMeshVertex& vertex);

  const GOMeshFormat& format_;
  GBitReader bits_;
  bool isValid_;
  bool hasPrevious_ = false;
  GOMeshTriangle triangle_;
  GOMeshPatch patch_;
  // Of a lattice: the row above, what was read of the current one, and whether a cell has a triangle left.
  std::vector<GOMeshVertex> above_, row_;
  std::size_t latticeStep_ = 0;
};

// What the four types of meshes share. Their box is that of Decode: the data are read only to find colours.
class GOShadingImpMesh : public GOShadingImp {
 public:
  GOShadingType GetShadingType() const override { return type_; }
  void ForgetEntries() override;
  bool GetShapeBounds(GRect& bounds) const override;
  GTable<bool> GetUsedComponents(bool withBackground) const override;
  // Throws 1000000 when an entry is missing.
  GOMeshFormat ReadEntries() const;
  std::unique_ptr<GInStream> OpenData() const;

 protected:
  GOShadingImpMesh(const GAObject& shading, GOShadingType type) : GOShadingImp(shading, kGAStream), type_(type) {}
  // From the values of the mesh to a colour; false when its functions are unusable.
  bool ValuesToColor(const GTable<double>& values, GTable<double>& color) const;
  bool GetTriangleColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const;

 private:
  GTable<bool> ReadUsedComponents(bool withBackground) const;

  GOShadingType type_;
  // Thousands of objects may share a large mesh, and each asks. With a background, the second counts.
  mutable std::array<std::optional<GTable<bool>>, 2> used_;
};

// Triangles that may share an edge with the one before.
class GOShadingImpType4 final : public GOShadingImpMesh {
 public:
  explicit GOShadingImpType4(const GAObject& shading) : GOShadingImpMesh(shading, GOShadingType::kFreeFormMesh) {}
  bool GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const override {
    return GetTriangleColorAt(point, color, forceExtend);
  }
};

// Triangles between rows of vertices.
class GOShadingImpType5 final : public GOShadingImpMesh {
 public:
  explicit GOShadingImpType5(const GAObject& shading) : GOShadingImpMesh(shading, GOShadingType::kLatticeMesh) {}
  bool GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const override {
    return GetTriangleColorAt(point, color, forceExtend);
  }
};

// Coons or tensor patches, which are never extended.
class GOShadingImpType6_7 final : public GOShadingImpMesh {
 public:
  GOShadingImpType6_7(const GAObject& shading, GOShadingType type) : GOShadingImpMesh(shading, type) {}
  bool GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const override;
};
