/*
 * Puts one resource class in front of the different shading types. It picks an implementation by
 * the number in "ShadingType", keeps it beside the object it was made for, and forwards questions
 * to it. Each access compares the two objects first and builds a new implementation if the
 * resource has received another one. For an unknown number there is no implementation, and the
 * forwarding methods answer with neutral values instead.
 */
#include "PDFObjectLayer/shadings/GOShadingResource.h"

#include "PDFObjectLayer/core/GOProcessingStrategy.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/shadings/GOShadingImpTypes.h"
#include "PDFObjectLayer/shadings/GOShadingMesh.h"
#include "pdf-core/graph/GAClone.h"

void GOShadingResource::Register() {
  GOObjectFactory::GetCreators().shading = [](const GAObject& object) {
    return GSharedObject<GOResource>(GMakeShared<GOShadingResource>(object));
  };
}

GOShadingResource::GOShadingResource(const GAObject& shading)
    : GOResource(shading, kGADict | kGAStream), implemented_(shading), imp_(CreateImplementation(shading)) {}

// Defined here, where GOShadingImp is complete, as the unique_ptr has to delete it; the header
// only declares that class.
GOShadingResource::~GOShadingResource() = default;

std::unique_ptr<GOShadingImp> GOShadingResource::CreateImplementation(const GAObject& shading) {
  // A stream keeps its entries in its own dictionary, so the type is looked up there.
  const GADict dict = shading.Is(kGADict) ? GADict::FromObject(shading) : GAStream::FromObject(shading).GetDict();
  switch (const auto type = static_cast<GOShadingType>(dict.GetNumber("ShadingType"_name).GetInteger())) {
    case GOShadingType::kFunctionBased:
      return std::make_unique<GOShadingImpType1>(shading);
    case GOShadingType::kAxial:
      return std::make_unique<GOShadingImpType2>(shading);
    case GOShadingType::kRadial:
      return std::make_unique<GOShadingImpType3>(shading);
    case GOShadingType::kFreeFormMesh:
      return std::make_unique<GOShadingImpType4>(shading);
    case GOShadingType::kLatticeMesh:
      return std::make_unique<GOShadingImpType5>(shading);
    case GOShadingType::kCoonsMesh:
    case GOShadingType::kTensorMesh:
      // One class serves both kinds of patches and has to be told which it is.
      return std::make_unique<GOShadingImpType6_7>(shading, type);
    default:
      return nullptr;
  }
}

GOShadingImp* GOShadingResource::GetImplementation() const {
  if (implemented_ != GetObject()) {
    // Made before implemented_ is updated: if this throws, the old pair stays together and the
    // next call tries again. Success deletes the former implementation, so pointers to it must not
    // be kept.
    imp_ = CreateImplementation(GetObject());
    implemented_ = GetObject();
  }
  return imp_.get();
}

void GOShadingResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitShadingResource(*this); });
  visitor.GetProcessingStrategy().ReplaceObject(GetColorSpace().Get(), visitor);
}

GSharedObject<GOResource> GOShadingResource::CreateFromObject(const GAObject& object) const {
  return GOObjectFactory::GetInstance()->GetShadingResource(object);
}

GSharedObject<GOShadingResource> GOShadingResource::CopyForColorSpace() const {
  GAObject copy = GetObject();
  GAShallowCloneStrategy strategy;
  // Shallow, so the shading gets a dictionary of its own while what it refers to isn't cloned in
  // depth.
  copy.ReplaceWithCopy(strategy, copy.GetDoc());
  return GOObjectFactory::GetInstance()->GetShadingResource(copy);
}

GOShadingType GOShadingResource::GetShadingType() const {
  const GOShadingImp* imp = GetImplementation();
  return imp ? imp->GetShadingType() : GOShadingType::kUnknown;
}

GSharedObject<GOColorSpaceResource> GOShadingResource::GetColorSpace() const {
  const GOShadingImp* imp = GetImplementation();
  return imp ? imp->GetColorSpace() : nullptr;
}

bool GOShadingResource::SetColorSpace(const GSharedObject<GOColorSpaceResource>& space) {
  GOShadingImp* imp = GetImplementation();
  return imp && imp->SetColorSpace(space);
}

GRect GOShadingResource::GetBBox() const {
  const GOShadingImp* imp = GetImplementation();
  // Unbounded, so that nobody clips by a limit that isn't known.
  return imp ? imp->GetBBox() : GOShadingImp::kEverywhere;
}

const GTable<double>& GOShadingResource::GetBackground() const {
  // Static because a reference to it is returned.
  static const GTable<double> kNone;
  const GOShadingImp* imp = GetImplementation();
  return imp ? imp->GetBackground() : kNone;
}

bool GOShadingResource::GetColorAt(const GPoint& point, GTable<double>& color, bool forceExtend) const {
  const GOShadingImp* imp = GetImplementation();
  // False without an implementation, and then `color` is left as it was.
  return imp && imp->GetColorAt(point, color, forceExtend);
}

void GOShadingResource::GetEndColors(GTable<double>& first, GTable<double>& second) const {
  // Cleared first, so an unknown type leaves both empty and not with the caller's former values.
  first.Clear();
  second.Clear();
  if (const GOShadingImp* imp = GetImplementation()) imp->GetEndColors(first, second);
}
