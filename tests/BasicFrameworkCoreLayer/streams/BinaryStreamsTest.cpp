/*
 * Checks bit packing, byte scrambling and token cutting by sending small known inputs through
 * streams and comparing the bytes or values that come out. The expander, compressor, reader and
 * writer agree on one bit order, the high end of a byte first. Where two classes undo one another,
 * the output of one becomes the input of the other. Token kinds are compared as plain numbers:
 * positive ones come from the keyword table, negative ones are built in.
 */
#include "tests/BasicFrameworkCoreLayer/streams/TestStreams.h"

#include "BasicFrameworkCoreLayer/streams/GBitStream.h"
#include "BasicFrameworkCoreLayer/streams/GScrambleStream.h"
#include "BasicFrameworkCoreLayer/streams/GTokenizer.h"

namespace {

using std::string_literals::operator""s;

TEST(GScrambleStream, ComesBack) {
  std::string all;
  for (int i = 0; i < 256; ++i) all += static_cast<char>(i);
  GBuffer scrambled;
  GMemoryOutStream memory(scrambled);
  GEncryptOutStream encrypt(memory);
  EXPECT_EQ(encrypt.WriteView(all), 256);
  EXPECT_EQ(encrypt.WriteView(""), 0);
  // The position stays 0 although 256 bytes went through, so it cannot serve as a count of what
  // was written.
  EXPECT_EQ(encrypt.GetPosition(), 0);
  EXPECT_EQ(scrambled.GetLength(), 256);
  for (int i = 0; i < 256; ++i) EXPECT_NE(scrambled[i], i);
  GMemoryInStream source(scrambled);
  GDecryptInStream decrypt(source);
  EXPECT_EQ(ReadRest(decrypt, 100), all);
  decrypt.Rewind();  // the source stays where it is
  EXPECT_EQ(ReadRest(decrypt), "");
}

TEST(GBitExpander, Expands) {
  // 0xB4 is 10 11 01 00 in bits, which gives the bytes 2, 3, 1 and 0.
  ExpectDelivers(Makes<GBitExpander>(2), "\xB4", "\2\3\1\0"s);
  ExpectDelivers(Makes<GBitExpander>(1), "\xB4\x01", "\1\0\1\1\0\1\0\0\0\0\0\0\0\0\0\1"s);
  ExpectDelivers(Makes<GBitExpander>(4), "\xB4", "\xB\4");
  ExpectDelivers(Makes<GBitExpander>(8), "\xB4", "\xB4");
  ExpectDelivers(Makes<GBitExpander>(1), "", "");
}

TEST(GBitCompressor, Packs) {
  // With rows of three values, a row is filled up to a whole byte: 101 becomes 10100000, or 0xA0,
  // and the next row begins a new byte.
  ExpectDelivers(Makes<GBitCompressor>(1, 3), "\1\0\1\1\0\1"s, "\xA0\xA0");
  // Row length 0 means no rows, so the values run on: 10110100 and 1, filled up with zeros, give
  // 0xB4 0x80.
  ExpectDelivers(Makes<GBitCompressor>(1, 0), "\1\0\1\1\0\1\0\0\1"s, "\xB4\x80");
  // Only the low four bits of 0xF6 count, so the second row 4, 5, 6 packs to 0x45 0x60.
  ExpectDelivers(Makes<GBitCompressor>(4, 3), "\x1\x2\x3\x4\x5\xF6", "\x12\x30\x45\x60");
  ExpectDelivers(Makes<GBitCompressor>(8, 5), "abcdefg", "abcdefg");
  for (const int bits : {1, 2, 4}) {
    const std::string data = Noise(3001);
    GBitExpander expander(MemoryStream(data), bits);
    ExpectDelivers(Makes<GBitCompressor>(bits, 0), ReadRest(expander), data);
  }
  // Three bits do not divide a byte evenly, and the constructor itself refuses them.
  EXPECT_EQ(CodeOf([] { GBitCompressor(MemoryStream(""), 3); }), GErrorCode::kInvalidDataToEncode);
}

TEST(GBitReader, ReadsNumbers) {
  GMemoryInStream source("\xB4\x5A\xFF\x12\x34\x56\x78\x9A\xBC", 9);
  GBitReader reader(source);
  // 0xB4 splits into 101, which is 5, and 10100, which is 20. The last case takes one bit of 0xFF
  // and leaves seven for AlignToByte to drop.
  const struct {
    int count;
    std::uint32_t value;
  } cases[] = {{0, 0}, {3, 5}, {5, 20}, {8, 0x5A}, {1, 1}};
  std::uint32_t value;
  for (const auto& c : cases) {
    EXPECT_TRUE(reader.GetBits(c.count, value));
    EXPECT_EQ(value, c.value);
  }
  reader.AlignToByte();
  EXPECT_TRUE(reader.GetBits(4, value));
  // The reader stands in the middle of 0x12 here, so these 32 bits touch five bytes.
  EXPECT_TRUE(reader.GetBits(32, value));
  EXPECT_EQ(value, 0x23456789u);
  // Only the 12 bits 0xABC are left. The call reports failure but still sets the value, with those
  // bits on top and eight zeros below.
  EXPECT_FALSE(reader.GetBits(20, value));
  EXPECT_EQ(value, 0xABC00u);
  EXPECT_FALSE(reader.GetBits(1, value));
}

TEST(GBitWriter, WritesWhatTheReaderReads) {
  GBuffer target;
  GMemoryOutStream memory(target);
  {
    GBitWriter writer(memory);
    writer.PutBits(5, 3);
    writer.AlignToByte();
    // Bits above the given count are ignored, so 0xF5A in eight bits is written as 0x5A.
    writer.PutBits(0xF5A, 8);
  }
  // Compared only after the scope, because the writer's destructor hands on what it still holds.
  EXPECT_EQ(target, "\xA0\x5A");
  { const GBitWriter nothing(memory); }
  EXPECT_EQ(target.GetLength(), 2);

  target.Clear();
  GBitWriter writer(memory);
  // The widths run through 0 to 32, so values start at changing places within a byte; the
  // multiplier fills the high bits too.
  for (int i = 0; i < 3000; ++i) writer.PutBits(static_cast<std::uint32_t>(i) * 2654435761u, i % 33);
  writer.PutBits64(0xFEDCBA9876543210u, 61);
  writer.PutRepeatedBit(1, 70);
  writer.PutRepeatedBit(0, 3);
  // About 6011 bytes have been put, but the target has received only whole blocks of 1024. The
  // remainder needs Finish, and a second Finish must add nothing.
  EXPECT_EQ(target.GetLength() % 1024, 0);
  writer.Finish();
  const std::int32_t length = target.GetLength();
  writer.Finish();
  EXPECT_EQ(target.GetLength(), length);

  GMemoryInStream source(target);
  GBitReader reader(source);
  std::uint32_t value, low;
  for (int i = 0; i < 3000; ++i) {
    ASSERT_TRUE(reader.GetBits(i % 33, value));
    // The mask is built in 64 bits because a width of 32 shifts by 32; width 0 gives mask 0.
    ASSERT_EQ(value, static_cast<std::uint32_t>(i) * 2654435761u & ((std::uint64_t{1} << i % 33) - 1));
  }
  // The 61 bits come back as 29 and 32. The top three bits of 0xFEDC... were cut off, hence
  // 0x1EDC...
  reader.GetBits(29, value);
  reader.GetBits(32, low);
  EXPECT_EQ(static_cast<std::uint64_t>(value) << 32 | low, 0x1EDCBA9876543210u);
  for (int i = 0; i < 73; ++i) {
    reader.GetBits(1, value);
    EXPECT_EQ(value, i < 70 ? 1u : 0u);
  }
}

TEST(GTokenizer, KnowsItsTokens) {
  GTokenizer::KeywordTable keywords;
  keywords.Put(GBuffer("obj"), 1);
  keywords.Put(GBuffer("R"), 2);
  const struct {
    std::string data;
    std::vector<std::int32_t> kinds;
  } cases[] = {
      {"obj 12 0 R", {1, -1, -4, -1, -4, -1, 2}}, {"", {}}, {" \0\r"s, {-1, -1, -1}}, {"objR", {-3}}, {"a\fb", {-3}}};
  for (const auto& c : cases) {
    // Reads of 1 or 3 bytes cut tokens such as "obj" apart, and the tokens must not change.
    for (const std::int32_t step : {1, 3, 100}) {
      GTokenizer tokenizer(std::make_unique<GShortReads>(c.data, step), keywords, GTokenizer::GetDefaultDelimiters());
      std::string tokens;
      for (const std::int32_t kind : c.kinds) {
        EXPECT_EQ(tokenizer.NextToken(), kind);
        // Delimiters are tokens of their own, so the joined tokens give back the input and their
        // total length is the offset behind the latest one.
        tokens += tokenizer.GetToken().View();
        EXPECT_EQ(tokenizer.GetOffset(), static_cast<std::int64_t>(tokens.size()));
      }
      EXPECT_EQ(tokenizer.NextToken(), GTokenizer::kEnd);
      EXPECT_EQ(tokenizer.GetKind(), GTokenizer::kEnd);
      EXPECT_EQ(tokens, c.data);
    }
  }
}

TEST(GTokenizer, ReadsNumbers) {
  // A lone sign is the integer 0 and a lone point the real 0, while exponents, second points and
  // misplaced signs make a word. Integers wrap at 32 bits: 4294967298 is 2^32 + 2 and reads as 2.
  const struct {
    const char* text;
    std::int32_t kind;
    double value;
  } cases[] = {{"12", -4, 12},
               {"-3.5", -5, -3.5},
               {".5", -5, 0.5},
               {"5.", -5, 5},
               {"+7", -4, 7},
               {"-0.25", -5, -0.25},
               {"+", -4, 0},
               {".", -5, 0},
               {"1e5", -3, 0},
               {"1.2.3", -3, 0},
               {"--1", -3, 0},
               {"1-", -3, 0},
               {"4294967298", -4, 2},
               {"-", -4, 0},
               {"1.123456789", -5, 1.123456789},
               {"0.1234567890123456789012345", -5, 0.12345678901234568}};
  for (const auto& c : cases) {
    const GMemoryInStream source(c.text, static_cast<std::int32_t>(strlen(c.text)));
    GTokenizer tokenizer(source, GTokenizer::KeywordTable(), {' '});
    EXPECT_EQ(tokenizer.NextToken(), c.kind) << c.text;
    if (c.kind == GTokenizer::kWord) continue;
    EXPECT_DOUBLE_EQ(c.kind == GTokenizer::kReal ? tokenizer.GetReal() : tokenizer.GetInteger(), c.value);
  }
  // Far more digits than an integer holds: only the kind is checked, not the value.
  const GMemoryInStream vast("-99999999999999999999999", 24);
  GTokenizer tokenizer(vast, GTokenizer::KeywordTable(), {});
  EXPECT_EQ(tokenizer.NextToken(), GTokenizer::kInteger);
}

}  // namespace
