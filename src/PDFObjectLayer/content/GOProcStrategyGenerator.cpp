/*
 * Updates a soft mask at the first meeting only, but sends the visitor into a clip at every
 * meeting and hands back the same clip.
 */
#include "PDFObjectLayer/content/GOProcStrategyGenerator.h"

#include "PDFObjectLayer/state/GOClippingObject.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"

GOProcStrategyGenerator::GOProcStrategyGenerator() = default;

GOProcStrategyGenerator::~GOProcStrategyGenerator() = default;

void GOProcStrategyGenerator::ProcessOnce(const GSharedObject<GOSoftMaskDict>& mask, GOVisitor&) {
  // The mask is entered before Update runs, so meeting it again during its own update does
  // nothing.
  if (mask && masks_.insert(mask).second) mask->Update();
}

GSharedObject<GOClippingObject> GOProcStrategyGenerator::RegisterObject(const GSharedObject<GOClippingObject>& object,
                                                                        GOVisitor& visitor) {
  if (object) object->Accept(visitor);
  return object;
}
