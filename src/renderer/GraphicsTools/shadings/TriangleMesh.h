#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "renderer/GraphicsTools/shadings/ShadingResolver.h"

namespace GraphicsTools {

// The triangles or the patches of a mesh in the shading's space, in the order in which they are painted.
struct Mesh {
  bool hasPatches = false;
  std::vector<GPoint> points;  // three for a triangle; sixteen for a patch, by rows
  std::vector<float> values;   // of each corner; those of a patch at (0, 0), (0, 3), (3, 3) and (3, 0)
  std::vector<float> extents;  // for each value of a corner, how far apart two can be
};

// For what of the mesh meets the area. Patches are cut into triangles. Throws when that would take time or memory
// beyond all proportion to the area.
std::unique_ptr<ShadingResolver> MakeMeshResolver(const GMatrix& matrix, const Mesh& mesh, const PixelBox& area);

}  // namespace GraphicsTools
