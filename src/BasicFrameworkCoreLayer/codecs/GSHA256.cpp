#include "BasicFrameworkCoreLayer/codecs/GSHA256.h"

#include <openssl/evp.h>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

namespace {

void Check(bool good) {
  if (!good) throw GException();
}

}  // namespace

struct GSHA256::State {
  // Fetched once: looking the method up costs more than the digest of a small content.
  std::unique_ptr<EVP_MD, decltype(&EVP_MD_free)> method{EVP_MD_fetch(nullptr, "SHA256", nullptr), EVP_MD_free};
  std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context{EVP_MD_CTX_new(), EVP_MD_CTX_free};
};

GSHA256::GSHA256() : state_(std::make_unique<State>()) {
  Check(state_->method && state_->context && EVP_DigestInit_ex2(state_->context.get(), state_->method.get(), nullptr));
}
GSHA256::~GSHA256() = default;

void GSHA256::Add(const void* data, std::size_t count) { Check(EVP_DigestUpdate(state_->context.get(), data, count)); }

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
  Check(EVP_DigestFinal_ex(state_->context.get(), digest.data(), nullptr) &&
        EVP_DigestInit_ex2(state_->context.get(), nullptr, nullptr));
  return digest;
}
