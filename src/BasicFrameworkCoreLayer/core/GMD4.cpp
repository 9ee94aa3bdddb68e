/*
 * Computes MD4 digests of bytes that arrive in pieces of any length. GMD4Init comes first, then
 * any number of updates, then GMD4Final once. Whole blocks of 64 bytes go through Transform, which
 * folds them into the four state words, while a shorter rest waits in the context. The bit count
 * also tells how many bytes are waiting.
 */
#include "BasicFrameworkCoreLayer/core/GMD4.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

namespace {

void PutLittleEndian(std::uint8_t* out, std::uint32_t word) {
  for (int i = 0; i < 4; ++i) out[i] = static_cast<std::uint8_t>(word >> (8 * i));
}

void Transform(std::uint32_t (&state)[4], const std::uint8_t* block) {
  std::uint32_t x[16];
  for (int i = 0; i < 16; ++i) {
    const std::uint8_t* b = block + 4 * i;
    // The bytes are widened first, since shifting a promoted int by 24 could reach its sign bit.
    x[i] = b[0] | std::uint32_t{b[1]} << 8 | std::uint32_t{b[2]} << 16 | std::uint32_t{b[3]} << 24;
  }
  std::uint32_t a = state[0], b = state[1], c = state[2], d = state[3];
  // Each step changes one word and hands the next one on.
  const auto step = [&](std::uint32_t mixed, std::uint32_t word, int shift) {
    // The four names rotate with each step, so after the 16 steps of a round every word is back
    // under its own name.
    const std::uint32_t changed = std::rotl(a + mixed + word, shift);
    a = d;
    d = c;
    c = b;
    b = changed;
  };
  constexpr int kShifts[3][4] = {{3, 7, 11, 19}, {3, 5, 9, 13}, {3, 9, 11, 15}};
  constexpr int kThirdOrder[16] = {0, 8, 4, 12, 2, 10, 6, 14, 1, 9, 5, 13, 3, 11, 7, 15};
  for (int i = 0; i < 16; ++i) step((b & c) | (~b & d), x[i], kShifts[0][i % 4]);
  for (int i = 0; i < 16; ++i) {
    // Takes the words by columns: 0, 4, 8, 12, then 1, 5, 9, 13 and so on.
    step(((b & c) | (b & d) | (c & d)) + 0x5A827999u, x[i % 4 * 4 + i / 4], kShifts[1][i % 4]);
  }
  for (int i = 0; i < 16; ++i) step((b ^ c ^ d) + 0x6ED9EBA1u, x[kThirdOrder[i]], kShifts[2][i % 4]);
  state[0] += a;
  state[1] += b;
  state[2] += c;
  state[3] += d;
}

}  // namespace

void GMD4Init(GMD4Context& context) { context = {{0x67452301u, 0xEFCDAB89u, 0x98BADCFEu, 0x10325476u}, 0, {}}; }

void GMD4Update(GMD4Context& context, const void* bytes, std::int64_t length) {
  const std::uint8_t* at = static_cast<const std::uint8_t*>(bytes);
  // Must be read before bitCount grows. With 10 bytes waiting and 100 new ones, 54 complete the
  // block and 46 wait for the next call.
  std::int64_t filled = static_cast<std::int64_t>(context.bitCount / 8 % 64);
  context.bitCount += static_cast<std::uint64_t>(length) * 8;
  while (length > 0) {
    if (filled == 0 && length >= 64) {
      Transform(context.state, at);
      at += 64;
      length -= 64;
      continue;
    }
    const std::int64_t part = std::min(length, 64 - filled);
    std::memcpy(context.block + filled, at, static_cast<std::size_t>(part));
    at += part;
    length -= part;
    filled += part;
    // A block that is still short means the input is used up.
    if (filled < 64) return;
    Transform(context.state, context.block);
    filled = 0;
  }
}

void GMD4UpdateBuffer(GMD4Context& context, const GBuffer& buffer) {
  GMD4Update(context, buffer.GetData(), buffer.GetLength());
}

void GMD4UpdateStream(GMD4Context& context, GInStream& stream) {
  constexpr std::int32_t kBlock = 1 << 20;
  GBuffer block;
  while (stream.Read(block, kBlock) > 0) GMD4UpdateBuffer(context, block);
}

void GMD4Final(GMD4Context& context, std::uint8_t (&digest)[16]) {
  static constexpr std::uint8_t kPadding[64] = {0x80};
  std::uint8_t length[8];
  // The length is saved before padding, because the updates below raise bitCount too.
  PutLittleEndian(length, static_cast<std::uint32_t>(context.bitCount));
  PutLittleEndian(length + 4, static_cast<std::uint32_t>(context.bitCount >> 32));
  const std::int64_t filled = static_cast<std::int64_t>(context.bitCount / 8 % 64);
  // Pads to 8 bytes short of a full block: 3 waiting bytes get 53, while 60 get 60 and run into a
  // second block. The padding is 1 to 64 bytes long, so the table suffices.
  GMD4Update(context, kPadding, filled < 56 ? 56 - filled : 120 - filled);
  GMD4Update(context, length, 8);
  for (int i = 0; i < 4; ++i) PutLittleEndian(digest + 4 * i, context.state[i]);
}
