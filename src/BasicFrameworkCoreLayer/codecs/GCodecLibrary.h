#pragma once

#include "BasicFrameworkCoreLayer/text/GBaseLibrary.h"

// For whoever uses codec streams: each start needs its stop. They keep nothing for the process themselves, but need
// what the base library does.
inline bool GCodecLibraryInitialize() { return GBaseLibraryInitialize(); }
inline void GCodecLibraryTerminate() { GBaseLibraryTerminate(); }
