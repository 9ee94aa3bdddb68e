#pragma once

#include "MutatorLayer/itemcore/GpetParam.h"
#include "PDFObjectToolsLayer/standards/GOOutputCondition.h"

// The printing condition of an output intent, as three parameters.
struct GpetOutputCondition {
  GpetString identifier, registry, colorSpace;

  // To the first that the ICC registers.
  void SetDefault();
  GOPDFXSupport::OutputCondition Get() const { return {identifier, registry, colorSpace}; }
};

// Null unless the library has a CMYK profile that can be embedded.
GCICCProfileRef GpetGetDefaultCMYKProfile();
