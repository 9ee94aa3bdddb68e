#include "BasicFrameworkCoreLayer/codecs/GMD5.h"

#include <cstdint>

// The functions that took the place of these start the whole of OpenSSL, which costs more than saving a small file, and
// refuse MD5 where a machine's policy forbids it as a protection. Here it is none: files are named by it.
#include <openssl/md5.h>

#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/streams/GInStream.h"

namespace {

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"
class Digest {
 public:
  Digest() { MD5_Init(&context_); }
  void Add(const std::uint8_t* data, std::int32_t count) {
    MD5_Update(&context_, data, static_cast<std::size_t>(count));
  }
  void Finish(GBuffer& out) {
    std::uint8_t digest[MD5_DIGEST_LENGTH];
    MD5_Final(digest, &context_);
    out.AssignData(digest, MD5_DIGEST_LENGTH);
  }

 private:
  MD5_CTX context_;
};
#pragma GCC diagnostic pop

}  // namespace

void GMD5Digest(const GBuffer& data, GBuffer& out) {
  Digest digest;
  digest.Add(data.GetData(), data.GetLength());
  digest.Finish(out);
}

void GMD5HexDigest(const GBuffer& data, GBuffer& out) {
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
