#include "MutatorLayer/itemcore/GpetOutputCondition.h"

#include "colour/GCColorManipulation.h"
#include "colour/GCOutputConditions.h"

void GpetOutputCondition::SetDefault() {
  identifier.Set(GCGetRegisteredIdentifier(0, GString()));
  registry.Set(GCGetRegisteredRegistryName(0, GString()));
  colorSpace.Set(GCGetRegisteredColorSpace(0, GString()));
}

GCICCProfileRef GpetGetDefaultCMYKProfile() {
  const GCICCProfileRef profile = GCLoadDefaultICCProfile(*GCColorManipulation::Instance(), kGCCMYK);
  return profile && profile->IsValid() ? profile : nullptr;
}
