/*
 * Tests the AES and RC4 streams. AES is compared with openssl for both modes and all key lengths,
 * then checked for cloning, wrong input and the choice of vectors; RC4 is checked against fixed
 * triples of key, text and result. Chained AES data carry their 16-byte vector in front:
 * encrypting writes it there and decrypting reads it from there.
 */
#include "BasicFrameworkCoreLayer/codecs/GCipherStream.h"

#include "tests/BasicFrameworkCoreLayer/codecs/CodecTest.h"

namespace {

constexpr auto kEncrypt = GAESEnDeCrypt::kEncrypt;
constexpr auto kDecrypt = GAESEnDeCrypt::kDecrypt;
constexpr auto kSingleBlocks = GAESEnDeCrypt::kSingleBlocks;
constexpr auto kChained = GAESEnDeCrypt::kChained;

// Exactly 16 characters, the size of an AES block.
const GBuffer kVector("initialise by 16");

// The numbers tell their own position, as in "0 0 obj 8 0 obj 16 0 obj ", so lost or swapped
// blocks show up. A shorter text is always the beginning of a longer one, which the tests of
// damaged data rely on.
std::string MakePlainText(std::size_t length) {
  std::string text;
  while (text.size() < length) text += std::to_string(text.size()) + " 0 obj ";
  text.resize(length);
  return text;
}

std::string ToHex(std::string_view bytes) {
  std::string digits;
  for (const char byte : bytes) {
    // The mask removes the sign bits that shifting a negative char brings in.
    digits += "0123456789abcdef"[byte >> 4 & 15];
    digits += "0123456789abcdef"[byte & 15];
  }
  return digits;
}

TEST(GAESEnDeCrypt, WritesAndReadsWhatOpenSSLDoes) {
  const ToolFolder folder;
  // The lengths lie around one block, where padding changes: 15 bytes grow to 16, but 16 grow to
  // 32, and even empty text becomes a block.
  for (const std::size_t length : {0, 1, 15, 16, 17, 100000}) {
    const std::string text = MakePlainText(length);
    folder.Write("text", text);
    for (const int keyLength : {16, 24, 32}) {
      for (const auto mode : {kSingleBlocks, kChained}) {
        const GBuffer key(MakePlainText(static_cast<std::size_t>(keyLength)));
        const std::string option = mode == kChained ? "cbc -iv " + ToHex(kVector.View()) : "ecb";
        ASSERT_TRUE(folder.Run("openssl enc -in text -out coded -K " + ToHex(key.View()) + " -aes-" +
                               std::to_string(8 * keyLength) + "-" + option));
        // openssl does not write the vector it was given, so it is put in front here.
        const std::string expected = (mode == kChained ? kVector.ToStdString() : "") + folder.Read("coded");
        GAESEnDeCrypt encrypt(Over(text), key, kEncrypt, mode, kVector);
        EXPECT_TRUE(ReadRest(encrypt, 1000) == expected) << length << " " << keyLength;
        // Rewinding must bring back the same vector, or the second result would differ.
        encrypt.Rewind();
        EXPECT_TRUE(ReadRest(encrypt, 1 << 20) == expected) << length << " " << keyLength;
        // No vector is passed, since the decrypting stream has to find it in the data.
        GAESEnDeCrypt decrypt(Over(expected), key, kDecrypt, mode);
        EXPECT_TRUE(ReadRest(decrypt, 1000) == text) << length << " " << keyLength;
        decrypt.Rewind();
        EXPECT_TRUE(ReadRest(decrypt, 1 << 20) == text) << length << " " << keyLength;
      }
    }
  }
}

TEST(GAESEnDeCrypt, ClonesGoOnWhereTheirOriginalStands) {
  const std::string text = MakePlainText(100000);
  const GBuffer key("0123456789abcdef");
  GAESEnDeCrypt encrypt(Over(text), key, kEncrypt, kChained);
  const std::string coded = ReadRest(encrypt);
  // Reading the coded text has used the stream up, and the cases below start at its beginning.
  encrypt.Rewind();
  GAESEnDeCrypt decrypt(Over(coded), key, kDecrypt, kChained);
  const struct {
    GInStream& stream;
    const std::string& all;
  } cases[] = {{encrypt, coded}, {decrypt, text}};
  for (const auto& c : cases) {
    // The stream is not rewound in between, so the skips add up: 0, then 70001, which lies inside
    // a block, then far beyond the end. There the clone must give nothing, which the capped start
    // of substr matches.
    for (const std::int32_t step : {0, 70001, 200000}) {
      c.stream.Skip(step);
      const std::unique_ptr<GInStream> clone = c.stream.Clone();
      EXPECT_TRUE(ReadRest(*clone) ==
                  c.all.substr(std::min<std::size_t>(static_cast<std::size_t>(step), c.all.size())));
      clone->Rewind();
      EXPECT_TRUE(ReadRest(*clone) == c.all);
    }
  }
}

TEST(GAESEnDeCrypt, ChecksKeysVectorsAndPadding) {
  const GBuffer key("0123456789abcdef");
  const auto code = [](const std::string& data, const GBuffer& key, auto direction, auto mode, const GBuffer& vector) {
    // The stream is both made and read in here, so an error from either step is caught; 0 stands
    // for none.
    return CodeOf([&] {
      GAESEnDeCrypt stream(Over(data), key, direction, mode, vector);
      ReadRest(stream);
    });
  };
  const GBuffer none, eight("8 bytes.");
  EXPECT_EQ(code("", GBuffer("a key of 20 bytes ..."), kEncrypt, kSingleBlocks, none), GErrorCode::kAESKeyLength);
  EXPECT_EQ(code("", key, kEncrypt, kChained, eight), GErrorCode::kInvalidDataToEncode);
  // Single blocks use no vector, so its wrong length does not matter.
  EXPECT_EQ(code("", key, kEncrypt, kSingleBlocks, eight), 0);
  // Ten bytes are too few for the vector, whereas no data at all, or a vector with nothing behind
  // it, simply give empty text.
  EXPECT_EQ(code("ten bytes.", key, kDecrypt, kChained, none), GErrorCode::kInvalidData);
  EXPECT_EQ(code("", key, kDecrypt, kChained, none), 0);
  EXPECT_EQ(code(std::string(16, 'v'), key, kDecrypt, kChained, none), 0);

  // What stands before the damage comes first.
  GAESEnDeCrypt encrypt(Over(MakePlainText(40)), key, kEncrypt, kChained);
  const std::string coded = ReadRest(encrypt);
  // 40 bytes of text are padded to 48 and make 64 with the vector. Cut to 40, they hold one whole
  // block and half of another. Cut to 48, they hold two whole blocks, but the last has no valid
  // padding: decrypting holds it back and fails, recovering delivers it, hence 16 and 32.
  const struct {
    std::string data;
    std::size_t good;
    std::int32_t code;
    std::size_t recovered;
  } cases[] = {{coded.substr(0, 40), 16, GErrorCode::kUnexpectedEnd, 16},
               {coded.substr(0, 48), 16, GErrorCode::kInvalidData, 32}};
  for (const auto& c : cases) {
    GAESEnDeCrypt decrypt(Over(c.data), key, kDecrypt, kChained);
    GBuffer out;
    // The first read gives the good part without an error; only the second one throws.
    decrypt.Read(out, 100);
    EXPECT_EQ(out.View(), MakePlainText(c.good));
    EXPECT_EQ(CodeOf([&] { decrypt.Read(out, 100); }), c.code);
    GAESEnDeCrypt recover(Over(c.data), key, GAESEnDeCrypt::kRecover, kChained);
    EXPECT_EQ(ReadRest(recover), MakePlainText(c.recovered));
  }
  // Recovering accepts even data that are too short for a vector.
  EXPECT_EQ(code("ten bytes.", key, GAESEnDeCrypt::kRecover, kChained, none), 0);
  // Some writers count the line end behind a stream as data.
  GAESEnDeCrypt withLineEnd(Over(coded + "\r\n"), key, GAESEnDeCrypt::kRecover, kChained);
  // The two extra bytes are dropped and the padding before them is still found and removed.
  EXPECT_EQ(ReadRest(withLineEnd), MakePlainText(40));
}

TEST(GAESEnDeCrypt, DrawsAVectorWhenNoneIsGiven) {
  const GBuffer key("0123456789abcdef");
  GBuffer first, second, read;
  GAESEnDeCrypt encrypt(Over("text"), key, kEncrypt, kChained);
  encrypt.GetIV(first);
  // Key and text are the same as before, so only the vector can make a difference.
  GAESEnDeCrypt(Over("text"), key, kEncrypt, kChained).GetIV(second);
  EXPECT_EQ(first.GetLength(), 16);
  EXPECT_NE(first, second);
  const std::string coded = ReadRest(encrypt);
  EXPECT_EQ(coded.substr(0, 16), first.View());
  // The vector in the data takes precedence over the one passed in.
  GAESEnDeCrypt(Over(coded), key, kDecrypt, kChained, kVector).GetIV(read);
  EXPECT_EQ(read, first);
}

TEST(GRC4EnDeCrypt, GivesTheKnownStreams) {
  const struct {
    const char* key;
    const char* text;
    const char* coded;
  } cases[] = {{"Key", "Plaintext", "bbf316e8d940af0ad3"},
               {"Wiki", "pedia", "1021bf0420"},
               {"Secret", "Attack at dawn", "4543cb48deea40ac797757fb1333"}};
  for (const auto& c : cases) {
    GRC4EnDeCrypt encrypt(Over(c.text), GBuffer(c.key));
    const std::string coded = ReadRest(encrypt, 4);
    EXPECT_EQ(ToHex(coded), c.coded);
    // RC4 combines data with a key stream, so applying it again with the same key restores the
    // text.
    GRC4EnDeCrypt decrypt(Over(coded), GBuffer(c.key));
    // The clone has to take over the state of the key stream after 3 bytes, and its rewinding has
    // to start that stream anew.
    decrypt.Skip(3);
    const std::unique_ptr<GInStream> clone = decrypt.Clone();
    EXPECT_EQ(ReadRest(decrypt), c.text + 3);
    EXPECT_EQ(ReadRest(*clone), c.text + 3);
    clone->Rewind();
    EXPECT_EQ(ReadRest(*clone), c.text);
  }
  // An empty key fails on construction, before anything is read.
  EXPECT_EQ(CodeOf([] { GRC4EnDeCrypt(Over(""), GBuffer()); }), GErrorCode::kInvalidData);
}

}  // namespace
