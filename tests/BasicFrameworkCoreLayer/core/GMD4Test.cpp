/*
 * Checks MD4 digests against known values, then checks that hashing a stream gives the same digest
 * as hashing the whole buffer. Each digest goes through init, update and final in that order, and
 * Finish writes the sixteen bytes as hexadecimal text.
 */
#include "BasicFrameworkCoreLayer/core/GMD4.h"

#include <cstdio>
#include <string>

#include <gtest/gtest.h>

#include "tests/BasicFrameworkCoreLayer/streams/TestStreams.h"

namespace {

std::string Finish(GMD4Context& context) {
  std::uint8_t digest[16];
  GMD4Final(context, digest);
  std::string text;
  for (const std::uint8_t byte : digest) {
    // Two digits and the terminating zero.
    char digits[3];
    std::snprintf(digits, sizeof digits, "%02x", byte);
    text += digits;
  }
  return text;
}

std::string Digest(const std::string& bytes) {
  GMD4Context context;
  GMD4Init(context);
  GMD4UpdateBuffer(context, GBuffer(bytes));
  return Finish(context);
}

TEST(GMD4, TestSuiteOfTheRFC) {
  const struct {
    // MD4 works on blocks of 64 bytes. The 62 letters and digits leave no room for the padding and
    // length, which need a second block, and the 80 digits fill more than one block by themselves.
    const char *text, *digest;
  } cases[] = {
      {"", "31d6cfe0d16ae931b73c59d7e0c089c0"},
      {"a", "bde52cb31de33e46245e05fbdbd6fb24"},
      {"abc", "a448017aaf21d8525fc10ae87aa6729d"},
      {"message digest", "d9130a8164549fe818874806e1c7014b"},
      {"abcdefghijklmnopqrstuvwxyz", "d79e1c308aa5bbcdeea8ed63df412da9"},
      {"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789", "043f8582f241db351ce627e153e7f0e4"},
      {"12345678901234567890123456789012345678901234567890123456789012345678901234567890",
       "e33b4ddc9c38f2199c3e7b164fcc0536"},
  };
  for (const auto& c : cases) EXPECT_EQ(Digest(c.text), c.digest) << c.text;
}

TEST(GMD4, StreamsInAnyPieces) {
  const std::string data = Noise(3'000'000);
  // 4096 is exactly 64 blocks, while 999'983 leaves 47 bytes over.
  for (const std::int32_t step : {999'983, 4096}) {
    GShortReads stream(data, step);
    GMD4Context context;
    GMD4Init(context);
    GMD4UpdateStream(context, stream);
    EXPECT_EQ(Finish(context), Digest(data));
  }
}

}  // namespace
