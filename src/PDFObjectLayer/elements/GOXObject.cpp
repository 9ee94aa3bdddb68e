#include "PDFObjectLayer/elements/GOXObject.h"

#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/core/GORebind.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOXObjectCopies.h"
#include "PDFObjectLayer/elements/GOXObjectTags.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/state/GOClippingObject.h"
#include "pdf-core/objects/GAExceptions.h"

std::unique_ptr<GOXObject> GOXObject::Create(const GSharedObject<GOXObjectResource>& resource) {
  if (resource->IsKind(GOObjectKind::kImageResource)) {
    return std::make_unique<GOImage>(GSharedObject<GOImageResource>(static_cast<GOImageResource*>(resource.Get())));
  }
  if (resource->IsKind(GOObjectKind::kFormResource)) {
    return std::make_unique<GOForm>(GSharedObject<GOFormResource>(static_cast<GOFormResource*>(resource.Get())));
  }
  if (resource->IsKind(GOObjectKind::kPSXObjectResource)) return std::make_unique<GOPSXObject>(resource);
  return std::make_unique<GOXObject>(resource);
}

GOXObject::GOXObject(const GOXObject& source, GOCloneStrategy& strategy)
    : GOElement(source, strategy), resource_(strategy.CloneResourceOf(source.resource_)) {
  if (!source.IsOfItsKind(*resource_)) throw GAExWrongObjectType();
}

std::unique_ptr<GOContentObject> GOXObject::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOXObject>(*this, strategy);
}

void GOXObject::Accept(GOVisitor& visitor) {
  if (GOWantsClips(visitor)) ProcessClipping(visitor);
  ProcessResource(visitor);
  visitor.Guard([&] { visitor.VisitXObject(*this); });
}

void GOXObject::ProcessResource(GOVisitor& visitor) {
  GORebind(visitor, *this, resource_.Get(), [this](const GSharedObject<GOXObjectResource>& replacement) {
    if (IsOfItsKind(*replacement)) TakeResource(replacement);
  });
}

GRect GOXObject::GetBoundingBox(GOBoundsMode) const { return {}; }

bool GOXObject::Intersects(const GQuad& quad) const {
  const GRect box = GetBoundingBox(kGOContentSpace);
  return quad.ContainsRect(box) || quad.EdgesMeetRect(box) || (GetClipping() && GetClipping()->Intersects(quad));
}

bool GOXObject::IsOfItsKind(const GOXObjectResource& resource) const {
  if (IsKind(GOObjectKind::kImage)) return resource.IsKind(GOObjectKind::kImageResource);
  return !IsKind(GOObjectKind::kForm) || resource.IsKind(GOObjectKind::kFormResource);
}

void GOXObject::SetXObjectResource(const GSharedObject<GOXObjectResource>& resource) {
  if (!resource || !IsOfItsKind(*resource)) throw GAExWrongObjectType();
  TakeResource(resource);
}

void GOXObject::TakeResource(const GSharedObject<GOXObjectResource>& resource) {
  // One that lies in no content, such as an image that is to become an alternate, has no place in the structure.
  if (GetParent()) GOMoveXObjectTags(resource_->GetStream(), resource->GetStream());
  resource_ = resource;
  ResourceChanged();
  GOContentObject::MarkContentModified();
}

GSharedObject<GOXObjectResource> GOXObject::CopyResource(std::initializer_list<GInternedName> keys) const {
  GACloneKeepStrategy strategy;
  for (const GInternedName& key : keys) strategy.AddCopyKey(key);
  GAObject stream = resource_->GetObject();
  stream.ReplaceWithCopy(strategy, stream.GetDoc());
  return GSharedObject<GOXObjectResource>(static_cast<GOXObjectResource*>(resource_->CreateFromObject(stream).Get()));
}

GSharedObject<GOXObjectResource> GOXObject::ShareCopy(const GSharedObject<GOXObjectResource>& copy) const {
  const GAStream made = copy->GetStream();
  const GAStream shared = GOShareXObjectCopy(resource_->GetStream(), made.GetDict(), nullptr, [&] { return made; });
  if (shared == made) return copy;
  return GSharedObject<GOXObjectResource>(static_cast<GOXObjectResource*>(copy->CreateFromObject(shared).Get()));
}

void GOXObject::SetOPI(const GAObject& opi) {
  ChangeResource<GOXObjectResource>({}, [&](GOXObjectResource& copy) { copy.SetOPI(opi); });
}

void GOXObject::SetOptionalContent(const GAObject& condition) {
  ChangeResource<GOXObjectResource>(
      {}, [&](GOXObjectResource& copy) { copy.GetStream().GetDict().Put("OC"_name, condition); });
}

void GOXObject::RemoveOPI() {
  ChangeResource<GOXObjectResource>({}, [](GOXObjectResource& copy) { copy.RemoveOPI(); });
}

std::unique_ptr<GOContentObject> GOPSXObject::Clone(GOCloneStrategy& strategy) const {
  return std::make_unique<GOPSXObject>(*this, strategy);
}

void GOPSXObject::Accept(GOVisitor& visitor) {
  if (GOWantsClips(visitor)) ProcessClipping(visitor);
  ProcessResource(visitor);
  visitor.Guard([&] { visitor.VisitPSXObject(*this); });
}
