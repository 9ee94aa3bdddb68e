/*
 * Checks the reading of string files, the choice of the user's language and the search for
 * language files in a folder. Parsing fills message tables shared by the whole process, and
 * lookups by language and number then read from them. The fixtures therefore clear the tables
 * after each test, and the one for files also sets up a temporary folder and removes it. Calls
 * come in a fixed order: set the location, write the files, then ask for languages or messages.
 */
#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"

#include <gtest/gtest.h>

#include <fstream>
#include <string>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "BasicFrameworkCoreLayer/platform/GFileSystem.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/text/GLanguageFileCache.h"
#include "BasicFrameworkCoreLayer/text/GMessageTable.h"
#include "BasicFrameworkCoreLayer/text/GStringFile.h"

namespace {

std::string Text(const char* language, std::uint32_t number) {
  return LookupMessageForLanguage(GString(language), number).ToUTF8();
}

// Returns the language of the last table in the bytes; the texts themselves land in the shared
// message tables.
std::string Read(const std::string& bytes) {
  GMemoryInStream stream(bytes.data(), static_cast<std::int32_t>(bytes.size()));
  GStringFileReader reader;
  reader.Parse(stream);
  return reader.GetLanguage().ToUTF8();
}

class GStringFileTest : public testing::Test {
 protected:
  void TearDown() override { TerminateMessageTables(); }
};

TEST_F(GStringFileTest, ReadsTablesOfSeveralLanguages) {
  // "Next" is one more than the number before it, so 13 after 12, and 1 at the start of a table.
  // Each table is decoded by the encoding it names.
  EXPECT_EQ("Neutral",
            Read("words before\nStringTable German UTF8Encoding ignored\r\n"
                 "// String 1, \"comment\"\n"
                 "  String 12, \"zw\xC3\xB6lf\" ignored\r"
                 "\tString Next, \"drei\"\n  \"ze\\\"\\t\" x\n\"hn\"\n"
                 "/* String 12, \"no\" */ String 14,\n"
                 "/*x*/ goes on */String -1, \"last\"\n"
                 "EndStringTable\n"
                 "StringTable frFR WinAnsiEncoding\n String Next, \"\xE9t\xE9\" EndStringTable\n"
                 "EndStringTable StringTable \"Neutral\" MacRomanEncoding\nString 7 \"\x8E\"\nString 7 \"\xA5\""));
  EXPECT_EQ("zwölf", Text("deDE", 12));
  // Quoted pieces that follow each other form one text, across line ends and the stray word
  // between them.
  EXPECT_EQ("dreize\"\thn", Text("deDE", 13));
  EXPECT_EQ("", Text("deDE", 14));
  // -1 wraps around to the largest 32-bit number.
  EXPECT_EQ("last", Text("deDE", 4294967295u));
  EXPECT_EQ("été", Text("frFR", 1));
  // Number 7 appears twice and the later text wins: 0xA5 is the bullet in MacRoman.
  EXPECT_EQ("•", Text("Neutral", 7));
}

TEST_F(GStringFileTest, HeedsConditions) {
  const struct {
    const char* body;
    // A false outer condition also covers an inner true one, and a condition or comment left open
    // swallows the rest. A stray #endif does no harm, but a lone slash ends the reading.
    std::string stored;  // which of the texts 1 to 3
  } kCases[] = {
      {"#ifdef NV_OS_LINUX\nString 1 \"\"\n#endif\nString 2 \"\"\n", "12"},
      {"#ifdef WIN\nString 1 \"\"\n#endif\nString 2 \"\"\n", "2"},
      {"#ifndef WIN\nString 1 \"\"\n#endif\nString 2 \"\"\n", "12"},
      {"#ifdef WIN\n#ifndef X\nString 1 \"\"\n#endif\nString 2 \"\"\n#endif rest\nString 3 \"\"", "3"},
      {"String 1 \"\"\n#ifdef WIN\nString 2 \"\"\n", "1"},
      {"#endif\nString 1 \"\"\n# String 2 \"\"", "1"},
      {"String 1 \"\"\n/\nString 2 \"\"", "1"},
      {"String 1 \"\"\n/* String 2 \"\"", "1"},
      {"/* \xFF */ String 1 \"\"", "1"},
  };
  for (const auto& c : kCases) {
    // TearDown runs only after the whole loop, so strings of the case before would be counted
    // again.
    TerminateMessageTables();
    Read(std::string("StringTable xxXX UTF8Encoding\n") + c.body);
    std::string stored;
    for (std::uint32_t number = 1; number <= 3; ++number) {
      // The texts are empty, so only Find can tell a stored string from an absent one.
      if (GetOrCreateMessageTable(GString("xxXX")).Find(number)) stored += std::to_string(number);
    }
    EXPECT_EQ(c.stored, stored) << c.body;
  }
}

class GLanguageFilesTest : public testing::Test {
 protected:
  void SetUp() override {
    GFileSystem::CreateUniqueFolderPath(GPathName("/tmp/languages_XXXX"), folder);
    // File names need the prefix VL and a four-digit number from 4000 to 4100, both ends included.
    SetStringFilesLocation(folder, GString("VL"), 4000, 4100, 4);
  }
  void TearDown() override {
    TerminateStringFiles();
    TerminateMessageTables();
    GFileSystem::DeleteFolder(folder);
  }
  void Write(const char* name, const std::string& text) const {
    // The temporary stream closes at the end of the statement, so the file is complete when a test
    // reads it.
    std::ofstream((GPathName(folder, GPathName(name))).GetNative()) << text;
  }

  GPathName folder;
};

TEST_F(GLanguageFilesTest, TheLanguageOfTheUserAppears) {
  Write("VL4000FRFR.lng",
        "StringTable French UTF8Encoding\n"
        "String 40010, \"Fichier introuvable\"\nString 40075, \"D\xC3\xA9placement de %1 vers %2\"\n"
        "String 921032, \"Fran\xC3\xA7"
        "ais\"\nEndStringTable\n");
  Write("VL4100jaJP.LNG", "StringTable jaJP ShiftJISEncoding\nString 40010, \"\x95\x5C\"\nEndStringTable\n");
  // The number is one past the range, so this file must be ignored and deDE refused below.
  Write("VL4101deDE.lng", "StringTable deDE UTF8Encoding\nString 40010, \"zu neu\"\nEndStringTable\n");
  const GPathName from("/a"), to("/b");
  // Must stay in scope: it puts the "Moving" message, with the paths for %1 and %2, before the
  // text of the exceptions created below.
  const GExceptionLocation moving(40075, from, to);
  const GSimpleException missing(40010), full(40001);
  EXPECT_EQ("Moving /a to /b: File or directory not found or incomplete path name", missing.GetText().ToUTF8());

  // The exceptions exist already, yet their text changes with the language, as it is looked up
  // when asked for.
  ASSERT_TRUE(SetCurrentLanguage(GString("frFR")));
  EXPECT_EQ("Déplacement de /a vers /b: Fichier introuvable", missing.GetText().ToUTF8());
  // A message that the language lacks in part is English as a whole.
  EXPECT_EQ("Moving /a to /b: Disk or volume full", full.GetText().ToUTF8());
  EXPECT_EQ("Disk or volume full", full.GetMessageText().ToUTF8());
  EXPECT_EQ("Français", Text("frFR", kLanguageNameRoman));

  ASSERT_TRUE(SetCurrentLanguage(GString("jaJP")));
  // The second byte of this Shift JIS character is 0x5C, the ASCII backslash, which must not be
  // taken for an escape.
  EXPECT_EQ("表", missing.GetMessageText().ToUTF8());
  EXPECT_FALSE(SetCurrentLanguage(GString("deDE")));
  // A refused language leads back to English and does not leave Japanese in place.
  EXPECT_EQ("File or directory not found or incomplete path name", missing.GetMessageText().ToUTF8());
}

TEST_F(GLanguageFilesTest, ListsWhatThereIs) {
  Write("VL4000b.lng", "StringTable frFR UTF8Encoding\n");
  Write("VL4000a.lng", "StringTable deDE UTF8Encoding\n");
  Write("VL4001a.lng", "StringTable enUS UTF8Encoding\nString 2450, \"From a file\"\n");
  Write("VL4002a.lng", "no table");
  std::vector<std::string> codes;
  for (const GString& code : GetAvailableLanguages()) codes.push_back(code.ToUTF8());
  // English comes first although its file is the third; the others follow the order of the file
  // names. The file without a table adds nothing.
  EXPECT_EQ((std::vector<std::string>{"enUS", "deDE", "frFR"}), codes);
  EXPECT_EQ("From a file", LookupMessage(2450).ToUTF8());
  Write("VL4003a.lng", "StringTable esES UTF8Encoding\n");
  // The list is kept after the first call, so the file just written does not show up.
  EXPECT_EQ(3, GetAvailableLanguages().GetCount());

  EXPECT_EQ("fr-FR", GetLanguageTag(GString("frFR")).ToUTF8());
  // Chinese is tagged by script, not by region; a code of unknown form comes back as it is.
  EXPECT_EQ("zh-Hans", GetLanguageTag(GString("zhCN")).ToUTF8());
  EXPECT_EQ("zh-Hant", GetLanguageTag(GString("zhTW")).ToUTF8());
  EXPECT_EQ("x", GetLanguageTag(GString("x")).ToUTF8());
}

TEST_F(GLanguageFilesTest, RemembersEachFileAndTheNamesOfItsLanguage) {
  GLanguageFileCache& cache = GLanguageFileCache::GetInstance();
  const GPathName first(folder, GPathName("VL4000a.lng"));
  // The file does not exist yet. The failure is not remembered, as the same path works once the
  // file is written.
  EXPECT_THROW(cache.FindOrAdd(first), GException);
  Write("VL4000a.lng", "StringTable jaJP UTF8Encoding\nString 921032 \"Nihongo\"\nString Next, \"日本語\"\n");
  EXPECT_EQ("jaJP", cache.FindOrAdd(first).languageCode.ToUTF8());

  // Overwrites a file that the cache has already read; the scan must still report jaJP for it and
  // know nothing of esES.
  Write("VL4000a.lng", "StringTable esES UTF8Encoding\n");
  Write("VL4000b.lng", "StringTable jaJP UTF8Encoding\nString 921032 \"Later\"\n");
  Write("VL4000c.lng", "StringTable deDE UTF8Encoding\n");
  GTable<GString> codes;
  ScanLanguageFiles(codes);
  GString joined;
  GString::Join(codes, GString(" "), joined);
  EXPECT_EQ("jaJP jaJP deDE", joined.ToUTF8());
  // Two files offer a name for jaJP, and the one read first keeps its place.
  EXPECT_EQ("Nihongo", cache.GetNameRoman(GString("jaJP")).ToUTF8());
  EXPECT_EQ("日本語", cache.GetNameJapanese(GString("jaJP")).ToUTF8());
  EXPECT_EQ("", cache.GetNameRoman(GString("deDE")).ToUTF8());
  // enUS has a name without any file, while deDE, whose file gives none, has an empty one.
  EXPECT_EQ("English", cache.GetNameJapanese(GString("enUS")).ToUTF8());
  EXPECT_EQ(nullptr, cache.FindByLanguage(GString("esES")));
}

TEST(GLanguageFiles, KnowsItsFilesByName) {
  const struct {
    const char* name;
    // Case does not matter, and other letters may surround the language, but it must come after
    // the number. The number must have exactly four digits and lie from 4000 to 9000.
    bool matches;
  } kCases[] = {
      {"VL4000ENUS.lng", true},          {"vl8999enus.LNG", true},  {"VL4000xxENUSyy.lng", true},
      {"VL3999ENUS.lng", false},         {"VL9001ENUS.lng", false}, {"VL4000ENUS.txt", false},
      {"VL4000FRFR.lng", false},         {"VL400ENUS.lng", false},  {"XL4000ENUS.lng", false},
      {"VL4000ENUS\xC3\xA9.lng", false}, {"ENUS.lng", false},       {"VLENUS4000.lng", false},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(c.matches, MatchStringFileName(GPathName(c.name), GString("VL"), 4000, 9000, 4, GString("enUS")))
        << c.name;
  }
}

}  // namespace
