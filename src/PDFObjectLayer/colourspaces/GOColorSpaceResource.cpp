#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

#include "PDFObjectLayer/factory/GOObjectFactory.h"

GSharedObject<GOResource> GOColorSpaceResource::CreateFromObject(const GAObject& object) const {
  return GOObjectFactory::GetInstance()->CreateColorSpace(object);
}
