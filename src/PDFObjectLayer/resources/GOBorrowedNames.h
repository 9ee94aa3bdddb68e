#pragma once

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "pdf-core/objects/GAStream.h"

// Forms, tiling patterns, Type 3 fonts and the groups of soft masks that have no resources of their own use those of
// the content that draws them. For all such among the named entries of a resource dictionary, this adds every name that
// stands in their streams, and goes on with what those name. So it does for those that lie deeper and find no such name
// around them. False when a stream can't be read: it may use any name.
bool GOAddBorrowedNames(const GADict& resources, GSet<GInternedName>& names);
// The same, beginning with the names in this stream.
bool GOAddNamesInBorrower(const GADict& resources, const GAStream& borrower, GSet<GInternedName>& names);
