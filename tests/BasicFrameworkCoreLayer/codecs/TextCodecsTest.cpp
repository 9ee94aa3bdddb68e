/*
 * Covers the codecs for hexadecimal text, ASCII85 and run lengths. Tables give coded and plain
 * bytes for the decoders and encoders, and longer generated data go through an encoder and back
 * through its decoder. Much of the detail is about endings: what a decoder makes of a missing end
 * mark, a partial group or bytes after the end.
 */
#include "tests/BasicFrameworkCoreLayer/streams/TestStreams.h"

#include "BasicFrameworkCoreLayer/codecs/GASCII85Stream.h"
#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/codecs/GRunLengthStream.h"

namespace {

using std::string_literals::operator""s;

// Reads to the end, since bad input can show up only while decoding.
template <class Stream>
std::int32_t CodeOfDecoding(const std::string& data) {
  return CodeOf([&] {
    Stream stream(MemoryStream(data));
    ReadRest(stream);
  });
}

TEST(GHexDecode, Decodes) {
  // Before ">" a single digit is completed with 0, so "4>" is 0x40. Where the text just stops, the
  // single digit is dropped. White space may split a pair, and zero bytes and backspaces count as
  // white space here.
  const struct {
    std::string text, bytes;
  } cases[] = {{"48 65 6C6c 6F>", "Hello"},
               {"4>", "@"},
               {"414", "A"},
               {"41\r\n\t\v\b42 4\f3\0 >44"s, "ABC"},
               {" > ", ""},
               {"", ""},
               {"4 ", ""},
               {"00fF>", "\0\xFF"s},
               {"4 1 4 > 42", "A@"},
               {"41 42 43 4", "ABC"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    ExpectDelivers(Makes<GHexDecode>(), c.text, c.bytes);
  }
  for (const char* text : {"41x", "g>", "4<", "4~"})
    EXPECT_EQ(CodeOfDecoding<GHexDecode>(text), GErrorCode::kInvalidData) << text;
}

TEST(GHexEncode, Encodes) {
  // With true the text ends in ">", with false it does not.
  ExpectDelivers(Makes<GHexEncode>(true), "AB", "4142>");
  ExpectDelivers(Makes<GHexEncode>(false), "\xFF\0"s, "ff00");
  ExpectDelivers(Makes<GHexEncode>(true), "", ">");
  ExpectDelivers(Makes<GHexEncode>(false), "", "");
  const std::string data = Noise(100001);
  GBuffer text, bytes;
  HexEncodeBuffer(GBuffer(data), text);
  EXPECT_EQ(text.GetLength(), 200002);
  HexDecodeBuffer(text, bytes);
  EXPECT_TRUE(bytes == data);
  HexDecodeBuffer(text, text);  // in place
  EXPECT_TRUE(text == data);
}

TEST(GHexDecode, MessageTextsHaveEscapes) {
  // A backslash, 0x80 or 0xA5 before "n" or "t" makes an escape, and "n" becomes a carriage
  // return. Before anything else it stays: of two backslashes and "n", the first is kept and the
  // second is used up.
  const struct {
    const char *text, *expected;
  } cases[] = {{"a\\nb", "a\rb"},  {"a\\tb", "a\tb"},      {"nt", "nt"},
               {"\\x\\", "\\x\\"}, {"\x80n\xA5t", "\r\t"}, {"\\\\n", "\\\r"}};
  for (const auto& c : cases) {
    GBuffer digits, text("old");
    HexEncodeBuffer(GBuffer(c.text), digits);
    digits.AppendByte('6');  // half a byte does not count
    DecodeHexMessageText(digits.CStr(), digits.GetLength(), text);
    EXPECT_EQ(text, c.expected);
  }
}

TEST(GASCII85Decode, Decodes) {
  // A last group of n digits gives n - 1 bytes. "5l" has the digits 20 and 75; filled up with 84s
  // it makes 1090685999, whose top byte is 65, "A". White space may even stand between "~" and
  // ">".
  const struct {
    std::string text, bytes;
  } cases[] = {{"87cURD]j7BEbo7~>", "Hello world"},
               {"87cUR D]\r\nj7BE\t\v\bb\fo\0007~ \n>rest"s, "Hello world"},
               {"z~>", "\0\0\0\0"s},
               {"s8W-!z", "\xFF\xFF\xFF\xFF\0\0\0\0"s},
               {"!!!~>", "\0\0"s},
               {"5l~>", "A"},
               {"5l", "A"},
               {"~>", ""},
               {"", ""},
               {"~", ""}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    ExpectDelivers(Makes<GASCII85Decode>(), c.text, c.bytes);
  }
  // "z" is allowed only between groups. "s8W-!" is the largest value of 32 bits, so the next one
  // is too big, and "uu" is too big once filled up. One digit left over cannot make a byte and
  // counts as an unexpected end.
  const struct {
    std::string text;
    std::int32_t code;
  } errors[] = {{"87z~>", GErrorCode::kInvalidData},      {"s8W-\"~>", GErrorCode::kInvalidData},
                {"~~>", GErrorCode::kInvalidData},        {"~ x", GErrorCode::kInvalidData},
                {"87v", GErrorCode::kInvalidData},        {"87\x7F", GErrorCode::kInvalidData},
                {"uu~>", GErrorCode::kInvalidData},       {"<~87cUR~>", GErrorCode::kInvalidData},
                {"87cUR8~>", GErrorCode::kUnexpectedEnd}, {"87cUR 8", GErrorCode::kUnexpectedEnd},
                {"~z", GErrorCode::kInvalidData}};
  for (const auto& c : errors) EXPECT_EQ(CodeOfDecoding<GASCII85Decode>(c.text), c.code) << c.text;
}

TEST(GASCII85Encode, Encodes) {
  const struct {
    // Only a full group of four zeros shrinks to "z"; two zeros are written as digits.
    std::string bytes, text;
  } cases[] = {{"Hello world", "87cURD]j7BEbo7~>"},
               {"\0\0\0\0"s, "z~>"},
               {"\0\0"s, "!!!~>"},
               {"", "~>"},
               {"\xFF\xFF\xFF\xFF", "s8W-!~>"}};
  for (const auto& c : cases) ExpectDelivers(Makes<GASCII85Encode>(), c.bytes, c.text);
  // Four lengths in a row leave 0, 1, 2 and 3 bytes for the last group.
  for (std::size_t length = 40000; length < 40004; ++length) {
    const std::string data = Noise(length, 3, 2);  // with groups of zeros
    GASCII85Encode encode(MemoryStream(data));
    ExpectDelivers(Makes<GASCII85Decode>(), ReadRest(encode, 999), data);
  }
}

TEST(GRunLengthDecode, Decodes) {
  // A count below 128 copies that many bytes plus one, above 128 it repeats the next byte 257
  // minus count times (0xFE: 3), and 128 ends the data. A repeat without its byte gives nothing.
  const struct {
    std::string coded, bytes;
  } cases[] = {{"\2abc\xFEx\x80rest", "abcxxx"},
               {"\xFFz\x80", "zz"},
               {"\2ab", "ab"},
               {"\xFEx\xFD", "xxx"},
               {"\x81q", std::string(128, 'q')},
               {"", ""},
               {"\x80", ""}};
  for (const auto& c : cases) ExpectDelivers(Makes<GRunLengthDecode>(), c.coded, c.bytes);
}

TEST(GRunLengthEncode, Encodes) {
  const std::string noise = [] {  // no byte beside its like
    std::string all;
    for (int i = 0; i < 130; ++i) all += static_cast<char>(i);
    return all;
  }();
  // A pair between other bytes stays in the copied stretch: "abbc" takes 5 bytes that way, against
  // 6 when split. Runs and copies stop at 128 bytes, so 300 splits into 128, 128 and 44, the last
  // with count 0xD5.
  const struct {
    std::string bytes, coded;
  } cases[] = {{"", "\x80"},
               {"a", "\0a\x80"s},
               {"aa",
                "\xFF"
                "a\x80"},
               {"abc", "\2abc\x80"},
               {"abccc",
                "\1ab\xFE"
                "c\x80"},
               {"abbc", "\3abbc\x80"},
               {std::string(300, 'q'), "\x81q\x81q\xD5q\x80"},
               {noise, "\x7F" + noise.substr(0, 128) + "\1" + noise.substr(128) + "\x80"}};
  for (const auto& c : cases) ExpectDelivers(Makes<GRunLengthEncode>(), c.bytes, c.coded);
  for (const std::uint32_t values : {1, 2, 3, 256}) {
    const std::string data = Noise(30000, 7, values);
    GRunLengthEncode encode(MemoryStream(data));
    ExpectDelivers(Makes<GRunLengthDecode>(), ReadRest(encode, 999), data);
  }
}

}  // namespace
