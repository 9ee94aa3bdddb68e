#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "PDFObjectLayer/resources/GOResource.h"

class GOColorSpaceResource;
class GOShadingImp;

// The values of "ShadingType".
enum class GOShadingType : std::int32_t {
  kUnknown = 0,
  kFunctionBased,
  kAxial,
  kRadial,
  kFreeFormMesh,
  kLatticeMesh,
  kCoonsMesh,
  kTensorMesh,
};

// A shading, which the "sh" operators and the patterns that paint it share. What belongs to its type lies in its
// implementation (GOShadingImp.h), which it owns. One of an unknown type has none: it paints nothing that we could
// tell, anywhere, and has no colour space. Colours are given as components of the shading's space.
class GOShadingResource final : public GOResource {
 public:
  static constexpr GOObjectTypeSet kTypes = GOResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kShadingResource);

  // Lets the object factory make them.
  static void Register();
  // Throws 1000000 without a "ShadingType", or when the object is not the dictionary or stream that its type asks for.
  explicit GOShadingResource(const GAObject& shading);
  ~GOShadingResource() override;

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  // The visit, then that of its colour space.
  void Accept(GOVisitor& visitor) override;
  GSharedObject<GOResource> CreateFromObject(const GAObject& object) const override;

  // Null for an unknown type. Valid until the resource gets another object.
  GOShadingImp* GetImplementation() const;
  GOShadingType GetShadingType() const;

  // Empty for an unknown type. Throws 1117001 when another has none, or a pattern.
  GSharedObject<GOColorSpaceResource> GetColorSpace() const;
  // Writes at once, for all who use the shading: see CopyForColorSpace. False, with nothing changed, when its colours
  // can't have that number of components.
  bool SetColorSpace(const GSharedObject<GOColorSpaceResource>& space);
  // A copy whose colour space can be set without harm to anybody.
  GSharedObject<GOShadingResource> CopyForColorSpace() const;

  // Where it may paint, in its own space and without the background: unbounded on any side that nothing limits.
  GRect GetBBox() const;
  // Empty without one. Only patterns paint it.
  const GTable<double>& GetBackground() const;
  // False where it paints nothing. With `forceExtend` the nearest colour counts there.
  bool GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const;
  // Those at both ends of an axial or radial shading; of others, the colours without ink and with all.
  void GetEndColors(GTable<double>& first, GTable<double>& second) const;

 private:
  static std::unique_ptr<GOShadingImp> CreateImplementation(const GAObject& shading);

  mutable GAObject implemented_;  // the object for which imp_ was made
  mutable std::unique_ptr<GOShadingImp> imp_;
};
