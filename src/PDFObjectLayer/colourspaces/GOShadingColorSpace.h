#pragma once

#include "PDFObjectLayer/colourspaces/GOPatternResource.h"

class GOExtGStateResource;
class GOShadingResource;
enum class GOShadingType : std::int32_t;

// A shading pattern. Most questions go on to its shading, which is read once; without one they throw 1000000.
class GOShadingColorSpace final : public GOPatternResource {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kShadingColorSpace;
  static constexpr GOObjectTypeSet kTypes = GOPatternResource::kTypes | GOObjectTypeSet::Of(kKind);

  explicit GOShadingColorSpace(const GAObject& dictionary);
  ~GOShadingColorSpace() override;
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  ColorSpaceType GetFamily() const override { return kShadingPattern; }
  GBuffer GetFamilyName() const override { return GBuffer::FromLiteral("ShadingPattern"); }
  GOColorSpaceRef GetBaseSpace() const override;
  GOColorSpaceRef GetRenderingSpace() const override;
  GRect GetBBox() const override;

  GSharedObject<GOShadingResource> GetShading() const;
  GOShadingType GetShadingType() const;
  // False when the shading's functions can't give that many components.
  bool SetBaseSpace(const GOColorSpaceRef& space);
  // The point is in the space that the pattern's matrix leads to. False where nothing is painted.
  bool GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const;
  void GetEndColors(GTable<double>& first, GTable<double>& second) const;

  GSharedObject<GOExtGStateResource> GetExtGState() const;             // null without one
  void SetExtGState(const GSharedObject<GOExtGStateResource>& state);  // of any document; null removes it

 private:
  void VisitParts(GOVisitor& visitor) override;

  mutable GSharedObject<GOShadingResource> shading_;
};
