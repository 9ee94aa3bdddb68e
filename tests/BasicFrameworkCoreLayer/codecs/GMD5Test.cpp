/*
 * Checks the MD5 functions for buffers and for streams against known digests, reusing one output
 * buffer so that old content must be replaced.
 */
#include "BasicFrameworkCoreLayer/codecs/GMD5.h"

#include <string>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"

namespace {

TEST(GMD5, GivesTheDigestsOfTheStandard) {
  const struct {
    const char* text;
    const char* digest;
  } cases[] = {
      {"", "d41d8cd98f00b204e9800998ecf8427e"},
      {"abc", "900150983cd24fb0d6963f7d28e17f72"},
      {"12345678901234567890123456789012345678901234567890123456789012345678901234567890",
       "57edf4a22be3c955ac49da2e2107b67a"},
  };
  for (const auto& c : cases) {
    const GBuffer data(c.text);
    GBuffer hex, raw;
    GMD5HexDigest(data, hex);
    EXPECT_EQ(hex.View(), c.digest);
    GMD5Digest(data, raw);
    EXPECT_EQ(raw.GetLength(), 16);
    EXPECT_EQ(raw[0], std::stoi(std::string(c.digest, 2), nullptr, 16));

    // Skipping the 12 bytes of "read before " shows that the digest starts at the current
    // position; afterwards the stream is at its end.
    GMemoryInStream stream(GBuffer(std::string("read before ") + c.text));
    stream.Skip(12);
    GMD5StreamHexDigest(stream, hex);
    EXPECT_EQ(hex.View(), c.digest);
    EXPECT_EQ(stream.Skip(1), 0);
  }
}

}  // namespace
