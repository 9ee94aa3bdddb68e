/*
 * Carries a printing condition between the parameters of an item and the form that the output
 * intent code uses, and derives one from an ICC profile.
 */
#include "MutatorLayer/itemcore/GpetOutputCondition.h"

#include "colour/GCColorManipulation.h"
#include "colour/GCOutputConditions.h"

void GpetOutputCondition::Set(const GOPDFXSupport::OutputCondition& condition) {
  identifier.Set(condition.GetIdentifier());
  registry.Set(condition.GetRegistryName());
  colorSpace.Set(condition.GetColorSpace());
}

GOPDFXSupport::OutputCondition GpetOutputCondition::Get() const {
  const bool isCustom = *identifier == GString(GOPDFXSupport::kCustomCondition);
  return {identifier, isCustom ? GString() : *registry, colorSpace};
}

GOPDFXSupport::OutputCondition GpetGetConditionOf(const GCICCProfileRef& profile) {
  if (!profile) {
    GOPDFXSupport::OutputCondition first;
    first.index = 0;
    return first;
  }
  const std::int32_t family = profile->GetColorSpace();
  // A family other than these three leaves the name of the color space empty.
  const GString space(family == kGCGray ? "GRAY" : family == kGCRGB ? "RGB" : family == kGCCMYK ? "CMYK" : "");
  const GString known = GCFindConditionOfProfile(*profile);
  // A CMYK profile that the library doesn't know gives "Custom", no registry and "CMYK". A known
  // one gives its own identifier and the ICC registry with the same "CMYK".
  if (known.IsEmpty()) return {GString(GOPDFXSupport::kCustomCondition), GString(), space};
  return {known, GString(kGCICCRegistry), space};
}

GCICCProfileRef GpetGetDefaultProfile(std::int32_t family) {
  const GCICCProfileRef profile = GCLoadDefaultICCProfile(*GCColorManipulation::Instance(), family);
  return profile && profile->IsValid() ? profile : nullptr;
}
