#pragma once

#include <cstdint>

class GBuffer;
class GInStream;

// The MD4 digest of RFC 1320, for certification records and subset font names; it protects nothing.
struct GMD4Context {
  std::uint32_t state[4];
  std::uint64_t bitCount;
  std::uint8_t block[64];
};

void GMD4Init(GMD4Context& context);
void GMD4Update(GMD4Context& context, const void* bytes, std::int64_t length);
void GMD4UpdateBuffer(GMD4Context& context, const GBuffer& buffer);
// Everything from the stream's position to its end.
void GMD4UpdateStream(GMD4Context& context, GInStream& stream);
void GMD4Final(GMD4Context& context, std::uint8_t (&digest)[16]);
