#pragma once

#include "pdf-core/objects/GAContainers.h"

// The array under a key, for changes; made when missing. Some programs use one array in several places, such as a list
// of annotations for all pages, or of layers that are there and are on: what is changed here stays as it is elsewhere.
GAArray GATakeOwnArray(const GADict& dict, const GInternedName& key);
