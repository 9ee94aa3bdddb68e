#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "pdf-core/objects/GAContainers.h"

class GACloneStrategy;
class GAHashingStrategy;

// What arrays and dictionaries of both families do alike, written once on their handles.

// Copies for a clone strategy: the copy has the kind of the source, an indirect container is copied once.
GAObject GACloneArray(const GAArray& source, GACloneStrategy& strategy, const GADoc& target);
GAObject GACloneDict(const GADict& source, GACloneStrategy& strategy, const GADoc& target);
// The entries alone, but for one key.
void GACopyEntries(const GADict& source, const GADict& copy, GACloneStrategy& strategy, const GADoc& target,
                   const GInternedName& except = GInternedName());

// Copies of the other storage kind; a container met twice, or 500 levels down, throws 1000000.
GAObject GAConvertArray(const GAArray& source, std::int32_t mode, const GADoc& target, GAConversionMap& converted);
GAObject GAConvertDict(const GADict& source, std::int32_t mode, const GADoc& target, GAConversionMap& converted);

std::uint32_t GAHashOfArray(const GAArray& array, GAHashingStrategy& strategy);
std::uint32_t GAHashOfDict(const GADict& dict, GAHashingStrategy& strategy);

// The records of a walk, see GAVisitor.h.
void GAPushArray(const GAArray& array, GATraversalStack& stack);
void GAPushDict(const GADict& dict, GATraversalStack& stack);
