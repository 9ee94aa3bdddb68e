/*
 * Writes a few language files into a folder and checks the lists of codes, names and Unicode names
 * that GPrSupportedLanguages makes of them. The three lists run in parallel, so a language without
 * a Unicode name keeps an empty entry in its place.
 */
#include "LibraryCommon/GPrSupportedLanguages.h"

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/text/GLanguageFiles.h"
#include "LumarinLibrary/include/NLM.h"
#include "tests/TestFolder.h"

namespace {

class GPrSupportedLanguagesTest : public testing::Test {
 protected:
  void SetUp() override { ASSERT_LT(NLM_Initialize(nullptr), NLM_FIRST_ERROR); }
  void TearDown() override { NLM_Finalize(); }
};

// The first German file has no string 921032, so the name comes from the second one. The first
// Japanese file has one, so "Later" in the second is passed over. English comes first although the
// folder has no file for it.
TEST_F(GPrSupportedLanguagesTest, NamesAreThoseOfEachLanguagesFirstFileThatHasOne) {
  const TestFolder folder;
  WriteTestFile(folder / "VL4000DEDE.lng", "StringTable deDE UTF8Encoding\n");
  WriteTestFile(folder / "VL4000JAJP.lng",
                "StringTable jaJP UTF8Encoding\nString 921032 \"Nihongo\"\nString Next, \"日本語\"\n");
  WriteTestFile(folder / "VL4001JAJP.lng", "StringTable jaJP UTF8Encoding\nString 921032 \"Later\"\n");
  WriteTestFile(folder / "VL4001DEDE.lng", "StringTable deDE UTF8Encoding\nString 921032 \"Deutsch\"\n");
  SetStringFilesLocation(folder.GetPath(), GString("VL"), 4000, 4100, 4);

  GPrSupportedLanguages languages;
  languages.AddLanguage(GString("enUS"));  // SetLanguages starts afresh
  languages.SetLanguages(GetAvailableLanguages());

  const auto units = [](const char* text) { return GString::FromUTF8(text).ToUnicodeBuffer(); };
  EXPECT_EQ(languages.GetCodes(), (std::vector{GBuffer("enUS"), GBuffer("deDE"), GBuffer("jaJP")}));
  EXPECT_EQ(languages.GetNames(), (std::vector{GBuffer("English"), GBuffer("Deutsch"), GBuffer("Nihongo")}));
  // The Unicode name is the string that follows 921032 in the file. The German file ends before
  // that, hence the empty buffer.
  EXPECT_EQ(languages.GetUnicodeNames(), (std::vector{units("English"), GBuffer(), units("日本語")}));
}

}  // namespace
