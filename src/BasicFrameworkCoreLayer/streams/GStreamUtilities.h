#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

// Bytes of the whole stream, which is left rewound.
std::int64_t GInStreamGetLength(GInStream& stream);
// Appends the whole stream from its first byte and leaves it rewound. Throws 2451 beyond what a buffer holds.
std::int32_t GInStreamReadAll(GInStream& stream, GBuffer& out);
// From the source's position to its end. A place to cancel at every chunk, like GInStreamsEqual.
std::int64_t GInStreamCopyToOutStream(GInStream& source, GOutStream& target);
bool GInStreamsEqual(GInStream& a, GInStream& b);
