#include "BasicFrameworkCoreLayer/text/GMessageTable.h"

#include <gtest/gtest.h>

#include <string>

#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"

namespace {

class GMessageTableTest : public testing::Test {
 protected:
  void TearDown() override {
    SetLanguageLoader(nullptr);
    TerminateMessageTables();
  }
  static std::string Text(std::uint32_t number) { return LookupMessage(number).ToUTF8(); }
  static void Set(const char* language, std::uint32_t number, const char* text) {
    GetOrCreateMessageTable(GString(language)).Set(number, GString(text), nullptr);
  }
};

TEST_F(GMessageTableTest, SearchesNeutralThenCurrentThenEnglish) {
  Set("Neutral", 1, "neutral");
  Set("frFR", 1, "un");
  Set("frFR", 2, "deux");
  Set("enUS", 2, "two");
  Set("enUS", 3, "three");
  ASSERT_TRUE(SetCurrentLanguage(GString("frFR")));
  EXPECT_EQ("neutral", Text(1));
  EXPECT_EQ("deux", Text(2));
  EXPECT_EQ("three", Text(3));
  EXPECT_EQ("Disk or volume full", Text(40001));
  EXPECT_EQ("", Text(4));
  EXPECT_EQ("", LookupMessageForLanguage(GString("frFR"), 3).ToUTF8());
  GString out("old");
  EXPECT_FALSE(LookupMessageInto(4, out));
  EXPECT_TRUE(out.IsEmpty());

  GString language;
  EXPECT_TRUE(ExchangeCurrentLanguage(language, GString("enUS")));
  EXPECT_EQ("two", Text(2));
  EXPECT_TRUE(ExchangeCurrentLanguage(language, language));
  EXPECT_EQ("deux", Text(2));
  EXPECT_EQ("enUS", language.ToUTF8());
}

TEST_F(GMessageTableTest, RegisteredTextsNeverReplaceOthers) {
  static constexpr GMessageRecord kRecords[] = {{-1, "zero"}, {-1, "one"}, {10, "10 \200"}, {-1, "a\r\nb\nc"}};
  static constexpr GMessageRecord kLater[] = {{0, "later"}, {12, "twelve"}};
  RegisterMessageTable("enUS", "WinAnsiEncoding", kRecords, 4);
  RegisterMessageTable("enUS", "NoSuchEncoding", kLater, 2);
  EXPECT_EQ("zero", Text(0));
  EXPECT_EQ("one", Text(1));
  EXPECT_EQ("10 €", Text(10));
  EXPECT_EQ("a\rb\rc", Text(11));
  EXPECT_EQ(nullptr, GetOrCreateMessageTable(GString("enUS")).Find(12)->sourceEncoding);
  EXPECT_EQ(GWinAnsiEncoding::GetInstance(), GetOrCreateMessageTable(GString("enUS")).Find(0)->sourceEncoding);
  Set("enUS", 0, "from a file");
  EXPECT_EQ("from a file", Text(0));
}

TEST_F(GMessageTableTest, TextsStayWhereTheyAre) {
  const GString& first = LookupMessage(2450);
  for (std::uint32_t i = 0; i < 10000; ++i) Set("enUS", 5000000 + i, "more");
  EXPECT_EQ("General Exception", first.ToUTF8());
  EXPECT_EQ(&first, &LookupMessage(2450));
}

int searches = 0;

TEST_F(GMessageTableTest, AsksForTheFilesOfALanguageOnce) {
  searches = 0;
  SetLanguageLoader([](const GString& language) {
    ++searches;
    if (!(language == GString("deDE"))) return 0;
    Set("deDE", 2451, "Zu wenig Speicher");
    return 1;
  });
  EXPECT_FALSE(SetCurrentLanguage(GString("xxXX")));
  EXPECT_FALSE(SetCurrentLanguage(GString("xxXX")));
  EXPECT_EQ(1, searches);
  EXPECT_EQ("Out of memory", Text(2451));
  EXPECT_TRUE(SetCurrentLanguage(GString("deDE")));
  EXPECT_EQ("Zu wenig Speicher", Text(2451));
  EXPECT_EQ(2, searches);
}

}  // namespace
