#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>

#include "renderer/GraphicsTools/shadings/Shading.h"
#include "renderer/GraphicsTools/shadings/TriangleMesh.h"
#include "renderer/PDFTools/FunctionFactory.h"

class GOShadingResource;

namespace PDFTools {

struct ShadingBuild {
  std::unique_ptr<GraphicsTools::Shading> shading;  // null when the coverage is empty
  GraphicsTools::Ress coverage;                     // what it paints of the area, whatever its Background and BBox
};

// Reads PDF shadings into those of the rasteriser. It keeps functions and decoded meshes, so one factory should serve
// all bands of a rendering.
class ShadingFactory {
 public:
  // `matrix` leads from the shading's space to device pixels. Colours come in the shading's colour space, so an Indexed
  // one must have been converted. The colour is worked out for every `step`th column. Throws for a damaged shading.
  ShadingBuild CreateShading(GOShadingResource& resource, const GMatrix& matrix, const GraphicsTools::PixelBox& area,
                             std::int32_t step, float tolerance);

 private:
  struct KnownMesh {
    GAObject object;
    GraphicsTools::Mesh mesh;
  };
  std::vector<GraphicsTools::FunctionRef> ReadShadingFunctions(const GADict& dict);
  const GraphicsTools::Mesh& GetMesh(GOShadingResource& resource, std::int32_t valueCount);

  FunctionFactory functions_;
  std::unordered_map<const GAObjectImp*, KnownMesh> meshes_;
  std::size_t meshPoints_ = 0;
};

}  // namespace PDFTools
