/*
 * Plugs property lists into the object factory, visitors and copying; a clone starts from the
 * copied dictionary and comes out of the factory.
 */
#include "PDFObjectLayer/resources/GOPropertiesResource.h"

#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"

void GOPropertiesResource::Register() {
  // Assigns rather than adds, so a second call leaves the same creator.
  GOObjectFactory::GetCreators().properties = [](const GAObject& object) {
    return GSharedObject<GOResource>(GMakeShared<GOPropertiesResource>(object));
  };
}

void GOPropertiesResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitProperties(*this); });
}

GSharedObject<GOPropertiesResource> GOPropertiesResource::Clone(GACloneStrategy& strategy, const GADoc& target) const {
  GAObject copy = GetObject();
  copy.ReplaceWithCopy(strategy, target);
  return GOObjectFactory::GetInstance()->GetPropertiesResource(GADict::FromObject(copy));
}
