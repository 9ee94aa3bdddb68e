#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

// Some writers count the parts of a tile wrongly. This number is added, in the whole process, to the counts that
// code-streams state. 0 at first, and rarely anything else: the decoder puts up with counts that are one too small.
extern "C" [[gnu::visibility("default")]] void Set_OpenJPEG_TNsot_Increment(std::int32_t increment);

// Adds the number to the counts in a code-stream.
void GJPXCorrectTileParts(GBuffer& codeStream);
