/*
 * Writes a dictionary of strings as text and reads it back, then feeds the reader damaged texts to
 * see what it keeps.
 */
#include "BasicFrameworkCoreLayer/text/GDictText.h"

#include <gtest/gtest.h>

#include <string>

#include "BasicFrameworkCoreLayer/streams/GBin2TextStream.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GText2BinStream.h"
#include "BasicFrameworkCoreLayer/text/GUTF8Encoding.h"

namespace {

bool Read(const std::string& text, GDict<GString, GString>& map) {
  GMemoryInStream bytes(text.data(), static_cast<std::int32_t>(text.size()));
  GBin2TextStream reader(bytes, nullptr);
  return GReadDictText(map, reader);
}

TEST(GDictText, WritesWhatItReads) {
  GDict<GString, GString> map;
  // The value holds each kind of character that needs an escape. CR LF is written as a single \n
  // escape, which reads back as CR, so the value returns one character shorter.
  map.Put(GString::FromUTF8("clé"), GString("\"a\\\tb\r\nc"));
  GBuffer written;
  GMemoryOutStream bytes(written);
  GText2BinStream writer(bytes, GUTF8Encoding::GetInstance());
  GWriteDictText(map, writer);
  writer.Flush();
  EXPECT_EQ("#BEGINDICT\r\"clé\" \"\\\"a\\\\\\tb\\nc\"\r#ENDDICT\r", written.View());
  ASSERT_TRUE(Read(std::string(written.View()), map));
  ASSERT_TRUE(map.Contains(GString::FromUTF8("clé")));
  EXPECT_EQ("\"a\\\tb\rc", map.Find(GString::FromUTF8("clé"))->ToUTF8());
}

TEST(GDictText, KeepsTheEntriesBeforeAFault) {
  const struct {
    const char* text;
    bool whole;
    // Reading stops at the first bad line, such as an empty one, and keeps the entries before it.
    // A repeated key counts once.
    std::int32_t count;
  } kCases[] = {
      {"\n #BEGINDICT\n\"a\" \"1\" rest\r\n\t\"b\"\t\"2\"\r\"a\" \"3\"\n#END", true, 2},
      {"#BEGINDICT\r#ENDDICT\r", true, 0},
      {"#BEGINDICT\n\"a\" \"1\"\n\n\"b\" \"2\"\n#ENDDICT", false, 1},
      {"#BEGINDICT\n\"a\" \"1\"\n\"b\"\n#ENDDICT", false, 1},
      {"#BEGINDICT\n\"a\" \"1\"\n", false, 1},
      {"\"a\" \"1\"\n#ENDDICT", false, 0},
  };
  // All cases share the map, so the expected counts also show that each reading drops the earlier
  // entries.
  GDict<GString, GString> map;
  for (const auto& c : kCases) {
    EXPECT_EQ(c.whole, Read(c.text, map)) << c.text;
    EXPECT_EQ(c.count, map.GetCount()) << c.text;
  }
}

}  // namespace
