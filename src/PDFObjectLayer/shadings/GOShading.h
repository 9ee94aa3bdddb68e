#pragma once

#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"

// What "sh" paints: a shading over the whole clip, without its background. It shares the resource with all who paint
// the same shading, until its colour space is set.
class GOShading final : public GOElement {
 public:
  static constexpr GOObjectTypeSet kTypes = GOElement::kTypes | GOObjectTypeSet::Of(GOObjectKind::kShading);

  explicit GOShading(const GSharedObject<GOShadingResource>& resource) : resource_(resource) {}
  GOShading(const GOShading& source, GOCloneStrategy& strategy);

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  std::unique_ptr<GOContentObject> Clone(GOCloneStrategy& strategy) const override;
  // Clip and soft mask, the resource, the colour space where the strategy wants those, then VisitShading.
  void Accept(GOVisitor& visitor) override;
  // Unlike that of other elements it is cut by the clip; without one it may be unbounded.
  GRect GetBoundingBox(GOBoundsMode mode) const override;
  // Cut by the form that it stands in, too: many programs leave it to that to end a gradient.
  GRect GetRoughBox(GOBoundsMode mode) const override;
  // Always: its box is all that is known.
  bool Intersects(const GQuad&) const override { return true; }

  const GSharedObject<GOShadingResource>& GetShadingResource() const { return resource_; }
  void SetShadingResource(const GSharedObject<GOShadingResource>& resource);
  GSharedObject<GOColorSpaceResource> GetColorSpace() const;  // see GOShadingResource::GetColorSpace
  // In a copy of the shading. False, with nothing changed, when its colours can't have that number of components.
  bool SetColorSpace(const GSharedObject<GOColorSpaceResource>& space);
  // As GOColor::kDevice for colours; any other resource ends it, unless it is in the same ink.
  bool StandsForDeviceSpace() const { return standsForDeviceSpace_; }
  void SetStandsForDeviceSpace(bool stands) { standsForDeviceSpace_ = stands; }
  // The point is one of its content; see GOShadingResource::GetColorAt.
  bool GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const;
  // Lets a visitor that wants fill colours visit the space, and takes what it puts in its place.
  void ProcessColorSpace(GOVisitor& visitor);

 private:
  GSharedObject<GOShadingResource> resource_;
  bool standsForDeviceSpace_ = false;
};
