#pragma once

#include <cstdint>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "pdf-core/objects/GAContainers.h"

struct GALinearLayout;

// Hint tables hold positions and lengths in 32 bits. Throws 40037 for what does not fit.
void GACheckHintPosition(std::int64_t position);

// The hint tables of a linearized file, one behind the other (ISO 32000-1, F.4). `positions` are those of the objects'
// numbers in the file, in its order, with one more for the end of the last object, all as if there was no hint stream.
// The dictionary gets the places of all tables but the first.
void GABuildHintTables(const GALinearLayout& layout, const std::vector<std::int64_t>& positions, GBuffer& tables,
                       const GADict& dict);
