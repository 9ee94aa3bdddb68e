/*
 * Connects property lists to the object factory and to visitors. The registered creator constructs
 * them, while CreateFromObject asks the factory instead, so that a resource already kept for an
 * object can be shared.
 */
#include "PDFObjectLayer/resources/GOPropertiesResource.h"

#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"

void GOPropertiesResource::Register() {
  GOObjectFactory::GetCreators().properties = [](const GAObject& object) {
    return GSharedObject<GOResource>(GMakeShared<GOPropertiesResource>(object));
  };
}

void GOPropertiesResource::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitProperties(*this); });
}

GSharedObject<GOResource> GOPropertiesResource::CreateFromObject(const GAObject& object) const {
  return GOObjectFactory::GetInstance()->GetPropertiesResource(GADict::FromObject(object));
}
