#include "BasicFrameworkCoreLayer/codecs/GSHA256.h"

// As for GMD5. What took the place of these functions also stays broken for the whole process, the host's own calls
// included, when memory is short as it is first used.
#include <openssl/sha.h>

#include "BasicFrameworkCoreLayer/streams/GInStream.h"

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"

struct GSHA256::State {
  State() { SHA256_Init(&context); }
  SHA256_CTX context;
};

GSHA256::GSHA256() : state_(std::make_unique<State>()) {}
GSHA256::~GSHA256() = default;

void GSHA256::Add(const void* data, std::size_t count) { SHA256_Update(&state_->context, data, count); }

void GSHA256::Add(GInStream& source) {
  GByteSource input(source);
  std::int32_t have;
  for (const std::uint8_t* block = input.GetBlock(have); have > 0; block = input.GetBlock(have)) {
    Add(block, static_cast<std::size_t>(have));
    input.Advance(have);
  }
}

GSHA256::Digest GSHA256::Finish() {
  Digest digest;
  SHA256_Final(digest.data(), &state_->context);
  SHA256_Init(&state_->context);
  return digest;
}

#pragma GCC diagnostic pop
