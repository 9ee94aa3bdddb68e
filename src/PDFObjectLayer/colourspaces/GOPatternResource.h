#pragma once

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

class GADict;

// Base of the patterns, which this model takes for colour spaces: GOShadingColorSpace, GOTilingColorSpace and
// GOUncoloredTilingColorSpace. Only the last has colour values.
class GOPatternResource : public GOColorSpaceResource {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kPatternResource;
  static constexpr GOObjectTypeSet kTypes = GOColorSpaceResource::kTypes | GOObjectTypeSet::Of(kKind);

  std::int32_t GetComponentCount() const override { return 0; }
  std::unique_ptr<GOColorValue> AdoptValue(std::unique_ptr<GOColorValue>) const override { return nullptr; }
  std::unique_ptr<GOColorValue> CreateDefaultValue() const override { return nullptr; }

  // The pattern's dictionary, or that of its stream.
  virtual GADict GetDict() const;
  // In the pattern's own space: the cell, or the box of the shading, which may be unbounded.
  virtual GRect GetBBox() const = 0;
  // From the pattern's space to the default space of the content that names it; the identity without an entry.
  GMatrix GetMatrix() const;
  // For all who use the pattern.
  void SetMatrix(const GMatrix& matrix);

 protected:
  using GOColorSpaceResource::GOColorSpaceResource;
};
