/*
 * Computes MD5 digests of a buffer or a whole stream, raw or as hexadecimal text. The work runs
 * through one Digest per call: Add for the data, then a single Finish, which writes 16 bytes to
 * `out`; the hex variants encode that result in place. OpenSSL failures become a GException.
 */
#include "BasicFrameworkCoreLayer/codecs/GMD5.h"

#include <cstdint>
#include <memory>

#include <openssl/evp.h>

#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

namespace {

constexpr int kDigestLength = 16;

class Digest {
 public:
  // The null check comes first, so a failed allocation throws before OpenSSL gets the context.
  Digest() : context_(EVP_MD_CTX_new()) { Check(context_ && EVP_DigestInit_ex(context_.get(), EVP_md5(), nullptr)); }
  void Add(const std::uint8_t* data, std::int32_t count) {
    Check(EVP_DigestUpdate(context_.get(), data, static_cast<std::size_t>(count)));
  }
  void Finish(GBuffer& out) {
    std::uint8_t digest[kDigestLength];
    Check(EVP_DigestFinal_ex(context_.get(), digest, nullptr));
    out.AssignData(digest, kDigestLength);
  }

 private:
  struct Free {
    void operator()(EVP_MD_CTX* context) const { EVP_MD_CTX_free(context); }
  };
  static void Check(int good) {
    if (!good) throw GException();
  }

  std::unique_ptr<EVP_MD_CTX, Free> context_;
};

}  // namespace

void GMD5Digest(const GBuffer& data, GBuffer& out) {
  Digest digest;
  digest.Add(data.GetData(), data.GetLength());
  digest.Finish(out);
}

void GMD5HexDigest(const GBuffer& data, GBuffer& out) {
  // `data` and `out` may be the same buffer, since the input is read completely before the digest
  // replaces it.
  GMD5Digest(data, out);
  HexEncodeBuffer(out, out);
}

void GMD5StreamDigest(GInStream& source, GBuffer& out) {
  Digest digest;
  GByteSource input(source);
  std::int32_t have;
  for (const std::uint8_t* block = input.GetBlock(have); have > 0; block = input.GetBlock(have)) {
    digest.Add(block, have);
    input.Advance(have);
  }
  digest.Finish(out);
}

void GMD5StreamHexDigest(GInStream& source, GBuffer& out) {
  GMD5StreamDigest(source, out);
  HexEncodeBuffer(out, out);
}
