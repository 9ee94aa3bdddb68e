#pragma once

#include <functional>

#include "pdf-core/objects/GAContainers.h"

// An action with those that follow it, but without the ones that are to go: what follows one of these takes its place.
// Null when none stays. Something else may lead to one of them, so each stays as it is: when one goes, the others
// become copies in a row. Those that stay lose the entry, if one is named.
GAObject GOActionsWithout(const GAObject& first, const std::function<bool(const GADict&)>& goes,
                          const GInternedName& entry = GInternedName());
