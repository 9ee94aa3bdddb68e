/*
 * Checks that text is read from bytes as lines, words and quoted strings, and that what the writer
 * produces can be read back. The encoding is either passed in or, with a null pointer, taken from
 * a mark at the start of the bytes. Small chunks beneath the reader make characters, marks and
 * line ends fall across borders. Line ends and escapes have to be recognized in characters rather
 * than bytes, since a byte of a wide character may look like one of them.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GText2BinStream.h"
#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"

namespace {

using Words = std::vector<std::string>;
using ReadText = bool (GBin2TextStream::*)(GString&);

// Cut into chunks, so that units, marks and escapes lie across their borders.
Words ReadAll(const std::string& bytes, ReadText read, const GEncoding* encoding = nullptr, std::int32_t chunk = 3) {
  // The memory stream only serves the buffered one, whose chunk size decides where the text is
  // cut. Reading ends with the first call that returns false.
  GMemoryInStream memory(bytes.data(), static_cast<std::int32_t>(bytes.size()));
  GBufferedInStreamDecorator buffered(memory, chunk);
  GBin2TextStream text(buffered, encoding);
  Words words;
  for (GString word; (text.*read)(word);) words.push_back(word.ToUTF8());
  return words;
}

std::string Wide(const std::u16string& text, bool swapped) {
  std::string bytes;
  // The mark U+FEFF goes first and tells the reader the byte order; swapped puts the high byte
  // first.
  for (const char16_t unit : u"\xFEFF" + text) {
    const char low = static_cast<char>(unit), high = static_cast<char>(unit >> 8);
    bytes += swapped ? high : low;
    bytes += swapped ? low : high;
  }
  return bytes;
}

TEST(GBin2TextStream, ReadsLinesAndWordsInEveryEncoding) {
  // "\r\n" ends one line, "\n\r" ends two, and an end at the very end begins no further line.
  // Words pass over any run of white space. The UTF-8 mark selects the encoding and is not part of
  // the text.
  const struct {
    const char* bytes;
    Words lines, words;
  } kCases[] = {
      {"", {}, {}},
      {"a\rb", {"a", "b"}, {"a", "b"}},
      {"a b\r\n\nc\n\rd\r", {"a b", "", "c", "", "d"}, {"a", "b", "c", "d"}},
      {"\xEF\xBB\xBF\xC3\xA9t\xC3\xA9 \tx\r\n", {"été \tx"}, {"été", "x"}},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(c.lines, ReadAll(c.bytes, &GBin2TextStream::ReadLine)) << c.bytes;
    EXPECT_EQ(c.words, ReadAll(c.bytes, &GBin2TextStream::ReadWord)) << c.bytes;
  }
  for (const bool swapped : {false, true}) {
    for (std::int32_t chunk = 1; chunk < 6; ++chunk) {
      // U+0A0D and U+0D0A consist of the byte values of carriage return and line feed but are
      // ordinary characters. A search by bytes would cut the line there.
      const std::string bytes = Wide(u"\u0A0D\u0D0A \u00E9\r\n\u2022", swapped);
      EXPECT_EQ((Words{"\u0A0D\u0D0A é", "•"}), ReadAll(bytes, &GBin2TextStream::ReadLine, nullptr, chunk));
      // The added "x" is half a unit and must not produce a word.
      EXPECT_EQ((Words{"\u0A0D\u0D0A", "é", "•"}), ReadAll(bytes + "x", &GBin2TextStream::ReadWord, nullptr, chunk));
    }
  }
  EXPECT_EQ(Words{"•"}, ReadAll("\x95", &GBin2TextStream::ReadWord, GWinAnsiEncoding::GetInstance()));
  // The invalid byte gives an empty word, not a false result that would end the reading before
  // "b".
  EXPECT_EQ((Words{"a", "", "b"}), ReadAll("a \xFF b", &GBin2TextStream::ReadWord, GUTF8Encoding::GetInstance()));
}

TEST(GBin2TextStream, ReadsQuotedStrings) {
  // "\n" in a quoted string becomes a carriage return, and an unknown escape such as "\x" keeps
  // its backslash. Without a closing quote the result is false but the text so far is delivered;
  // without an opening one nothing is consumed.
  const struct {
    const char* bytes;
    bool complete;
    const char* text;
    const char* rest;
  } kCases[] = {
      {R"("a\tb\"c" d)", true, "a\tb\"c", " d"},
      {R"("\n\'\\\x"")", true, "\r'\\\\x", "\""},
      {R"("abc)", false, "abc", ""},
      {R"("abc\)", false, "abc\\", ""},
      {"xyz", false, "", "xyz"},
      {"", false, "", ""},
  };
  for (const auto& c : kCases) {
    for (const bool wide : {false, true}) {
      const std::string bytes = wide ? Wide(std::u16string(c.bytes, c.bytes + strlen(c.bytes)), true) : c.bytes;
      GMemoryInStream memory(bytes.data(), static_cast<std::int32_t>(bytes.size()));
      GBin2TextStream text(memory, nullptr);
      // Starts with old content, which must be gone even when no string is found.
      GString out("old");
      EXPECT_EQ(c.complete, text.ReadQuotedString(out)) << c.bytes;
      EXPECT_EQ(c.text, out.ToUTF8()) << c.bytes;
      // Reads what the quoted string left behind, to show where it stopped.
      text.ReadLine(out);
      EXPECT_EQ(c.rest, out.ToUTF8()) << c.bytes;
    }
  }
}

TEST(GBin2TextStream, SkipsAndStepsBack) {
  const GBuffer bytes(" \t\r\n  , ;word rest");
  GMemoryInStream memory(bytes);
  GBin2TextStream text(memory, GWinAnsiEncoding::GetInstance());
  // Without line ends only the space and the tab go. With them, the next call counts "\r\n" as two
  // and adds two spaces.
  EXPECT_EQ(2, text.SkipSpaces(false));
  EXPECT_EQ(4, text.SkipSpaces(true));
  EXPECT_EQ(3, text.SkipCharsOf(GString(", ;")));
  GString word;
  EXPECT_TRUE(text.ReadWord(word));
  // Steps back from right behind "word", so the space after it was not consumed and the line goes
  // on with "rd rest".
  text.Unread(2);
  EXPECT_TRUE(text.ReadNextLine(word));
  EXPECT_EQ("rd rest", word.ToUTF8());
  EXPECT_FALSE(text.ReadNextLine(word));
}

TEST(GText2BinStream, WritesWhatTheReaderReads) {
  // In Japanese encodings of the Shift-JIS family the second byte of 表 equals a backslash, so
  // escaping by bytes would break the string.
  const GString text = GString::FromUTF8("a\"b\\\t表é");
  for (const GEncoding* encoding :
       std::initializer_list<const GEncoding*>{GUTF8Encoding::GetInstance(), GUnicodeEncoding::GetInstance(),
                                               GPlatformEncoding::GetMacJapaneseEncoding()}) {
    GBuffer bytes;
    GMemoryOutStream memory(bytes);
    GText2BinStream writer(memory, encoding);
    writer.WriteCText("head");
    writer.WriteLineEnd();
    writer.WriteQuotedString(text);
    // Written as plain bytes, without quotes or encoding.
    writer.Write(GBuffer("raw"));

    GMemoryInStream source(bytes);
    GBin2TextStream reader(source, encoding);
    GString out;
    EXPECT_TRUE(reader.ReadLine(out));
    EXPECT_EQ("head", out.ToUTF8());
    EXPECT_TRUE(reader.ReadQuotedString(out));
    const bool japanese = encoding == GPlatformEncoding::GetMacJapaneseEncoding();
    // Mac Japanese does not preserve é; it comes back as "@".
    EXPECT_EQ(japanese ? "a\"b\\\t表@" : text.ToUTF8(), out.ToUTF8());
    std::uint8_t raw[4];
    // Four bytes are asked for and three remain, so the reader stopped exactly behind the closing
    // quote.
    EXPECT_EQ(3, reader.ReadInto(raw, 4));
  }
  GBuffer bytes;
  GMemoryOutStream memory(bytes);
  GText2BinStream(memory, GWinAnsiEncoding::GetInstance()).WriteQuotedString(GString("a\"b\n"));
  EXPECT_EQ("\"a\\\"b\\n\"", bytes.ToStdString());
}

}  // namespace
