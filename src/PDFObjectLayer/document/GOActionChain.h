#pragma once

#include <functional>
#include <unordered_map>

#include "pdf-core/objects/GAContainers.h"

// What is left of each action and those that follow it.
using GOActionRests = std::unordered_map<GAObject, GAObject>;

// An action with those that follow it, but without the ones that are to go: what follows one of these takes its place.
// Null when none stays. Something else may lead to one of them, so each stays as it is: those that led to one that goes
// become copies. Those that stay lose the entry, if one is named. Rows with the same end still share it when all calls
// get the same rests.
GAObject GOActionsWithout(const GAObject& first, const std::function<bool(const GADict&)>& goes, GOActionRests& rests,
                          const GInternedName& entry = GInternedName());
// The same for a row by itself.
inline GAObject GOActionsWithout(const GAObject& first, const std::function<bool(const GADict&)>& goes) {
  GOActionRests rests;
  return GOActionsWithout(first, goes, rests);
}
