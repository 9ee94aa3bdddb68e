#pragma once

#include <optional>

#include "PDFObjectLayer/core/GOHostCallbacks.h"
#include "pdf-core/objects/GAContainers.h"

// The file that one version of an OPI dictionary names, as the host is asked about it.
struct GOVOPIReference {
  GAObject fileSpec;
  GOOPIFileNames names;
};

// `version` is "1.3" or "2.0"; nothing where the dictionary lacks it.
std::optional<GOVOPIReference> GOVReadOPIReference(const GADict& opi, const GInternedName& version);
