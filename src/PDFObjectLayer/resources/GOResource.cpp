/*
 * Binds a resource to its PDF object. Clone and CopyForChange only prepare an object and leave it
 * to CreateFromObject to find or make its resource.
 */
#include "PDFObjectLayer/resources/GOResource.h"

#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"

GOResource::GOResource(const GAObject& object, std::uint32_t typeMask) : typeMask_(typeMask) { SetObject(object); }

void GOResource::SetObject(const GAObject& object) {
  if (!object.Is(typeMask_)) throw GAExWrongObjectType();
  object_ = object;
}

void GOResource::ReplaceObject(const GAObject& object) {
  const GAObject old = object_;
  // Throws for a wrong type before the factory's key is touched.
  SetObject(object);
  GOObjectFactory::GetInstance()->RekeyResource(old, object);
}

GSharedObject<GOResource> GOResource::Clone(GOCloneStrategy& strategy) const {
  const GSharedObject<GOResource> copy = CreateFromObject(strategy.CopyObject(object_));
  if (copy) copy->CopyMarks(*this);
  return copy;
}

GSharedObject<GOResource> GOResource::CopyForChange(GACloneStrategy& strategy) const {
  GAObject object = object_;
  // The factory and the caller hold it, and one place in the document names it.
  const std::int32_t uses = object.GetKeyCount();
  // With two references and one use the same object goes on; a third reference or a second use
  // leads to a copy.
  if (GetRefCount() >= 3 || uses == -1 || uses >= 2) object.ReplaceWithCopy(strategy, object.GetDoc());
  return CreateFromObject(object);
}
