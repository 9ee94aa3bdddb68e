#pragma once

#include "MutatorLayer/itemcore/GpetParam.h"
#include "PDFObjectToolsLayer/standards/GOOutputCondition.h"

// The printing condition of an output intent, as three parameters.
struct GpetOutputCondition {
  GpetString identifier, registry, colorSpace;

  void Set(const GOPDFXSupport::OutputCondition& condition);
  // "Custom" stands in no registry, whatever the parameter says.
  GOPDFXSupport::OutputCondition Get() const;
};

// That of the profile: a registered one where the library knows it, else "Custom". Without a profile the first that the
// ICC registers.
GOPDFXSupport::OutputCondition GpetGetConditionOf(const GCICCProfileRef& profile);

// Null unless the library has a profile of that family that can be embedded.
GCICCProfileRef GpetGetDefaultProfile(std::int32_t family);
