#pragma once

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

class GInStream;

// MD5 digests: 16 bytes, or 32 lower-case hexadecimal digits. Those of a stream cover what it delivers from its
// position on and leave it at its end.
void GMD5Digest(const GBuffer& data, GBuffer& out);
void GMD5HexDigest(const GBuffer& data, GBuffer& out);
void GMD5StreamDigest(GInStream& source, GBuffer& out);
void GMD5StreamHexDigest(GInStream& source, GBuffer& out);
