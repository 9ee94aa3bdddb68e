#pragma once

#include <unordered_set>

#include "pdf-core/objects/GAContainers.h"

// Takes all elements that are one of these objects out of an array which nobody walks just now. One by one, each would
// move all those behind it.
void GARemoveElements(const GAArray& array, const std::unordered_set<GAObject>& objects);
