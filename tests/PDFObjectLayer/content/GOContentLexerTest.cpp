/*
 * Checks how content streams are cut into tokens. Lex turns strings into streams, reads them to
 * the end and prints tokens and syntax issues as one line, which the tests compare; others drive
 * the lexer directly or listen for its warnings.
 */
#include "PDFObjectLayer/content/GOContentLexer.h"

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "pdf-core/objects/GAObjectUtilities.h"
#include "tests/PDFObjectLayer/ObjectModelTest.h"

namespace {

class GOContentLexerTest : public ObjectModelTest {
 protected:
  // Operands with their values, other tokens by their numbers, then the syntax issues.
  std::string Lex(const std::vector<std::string>& parts) {
    using enum GOContentTokenKind;
    GTable<GAStream> streams;
    for (const std::string& part : parts)
      streams.Append(GANewStreamFromBuffer(GBuffer(part), document_->GetGADocRef()));
    GOContentLexer lexer(streams);
    std::string text;
    for (GOContentTokenKind token; (token = lexer.NextToken()) != kEnd;) {
      // Operators print as their enum value, so the expected texts depend on the order of
      // GOContentTokenKind.
      text += token == kName      ? "/" + lexer.GetTokenText().ToStdString()
              : token == kString  ? (lexer.IsHexString() ? "<" : "(") + lexer.GetStringBytes().ToStdString() + ")"
              : token == kInteger ? "i" + std::to_string(lexer.GetInteger())
              : token == kReal    ? "r" + std::to_string(lexer.GetReal())
                                  : std::to_string(static_cast<int>(token));
      text += ' ';
    }
    for (const GOContentSyntaxIssue issue : lexer.GetSyntaxIssues())
      text += "!" + std::to_string(static_cast<int>(issue));
    return text;
  }

  std::unique_ptr<GODocument> document_ = OpenPage("");
};

TEST_F(GOContentLexerTest, Tokens) {
  using namespace std::string_literals;
  const std::string name127(127, 'n'), longString(32768, 's');
  // Words that are no operator give 84. 2147483648 no longer fits an int and becomes a real. In
  // strings, \501 is octal 321, cut to a byte 65, "A", and the 1 behind it stays. The lone digit
  // in <41 4> is filled up to 40, "@". The s suffix keeps the text behind a zero byte.
  const std::pair<std::string, std::string> cases[] = {
      {"0.5 2 -.5 + 7. 1.0000000009", "r0.500000 i2 r-0.500000 i0 r7.000000 r1.000000 "},
      {"--5 0.00-35 --.5 4.5- -1.5-2.5", "i-5 r0.000000 r-0.500000 r4.500000 r-1.500000 !6"},
      {"-- 60-3 0.-5 +-5 ---5", "84 84 84 84 84 "},
      {"2147483647 -2147483648", "i2147483647 i-2147483648 "},
      {"2147483648 -2147483649", "r2147483648.000000 r-2147483649.000000 !1!2"},
      {"32767. 32768 -32767.5", "r32767.000000 i32768 r-32767.500000 !8"},
      {"scn sc s sh d0 d F f ' \" T* true null d1", "29 20 38 81 82 14 43 43 64 65 51 71 73 83 "},
      {"cmx tj nul 12abc 1.2.3 falsely ) {x", "84 84 84 84 84 84 84 84 "},
      {"Q(a)q\fn\0h%c\rl% end"s, "8 (a) 9 41 34 35 "},
      {"[<<>>]>", "2 4 5 3 84 "},
      {"/A#20B/A# /#4x/##41//", "/A B /A# /#4x /#A / / "},
      {"/" + name127, "/" + name127 + " "},
      {"/n" + name127, "/n" + name127 + " !4"},
      {"(a(b)\\)\\053\\5011\\q\\\r\nc\r\nd\0\\n)"s, "(a(b))+A1qc\nd\0\n) "s},
      {"<41 4><><4x>", "<A@) <) <\xFF) "},
      {"(" + longString + ")", "(" + longString + ") !3"},
      {"(abc\\", "(abc) !0"},
  };
  for (const auto& [content, tokens] : cases) EXPECT_EQ(Lex({content}), tokens) << content.substr(0, 80);
}

// Some kilobytes that unfold to more than any page holds.
TEST_F(GOContentLexerTest, ContentEndsWhereItIsMoreThanItsDataAreWorth) {
  const GADoc doc = document_->GetGADocRef();
  const std::string blanks(70 << 20, ' ');
  const auto hasBrokenOff = [&](const GTable<GAFilter>& filters) {
    GTable<GAStream> streams;
    streams.Append(GAStream(doc, GADict(doc), GBuffer(blanks), filters));
    GOContentLexer lexer(streams);
    while (lexer.NextToken() != GOContentTokenKind::kEnd) {
    }
    return lexer.HasBrokenOff();
  };
  // The same 70 MiB of blanks are read to the end when stored plainly, so the limit depends on the
  // stored size and not on the length alone.
  EXPECT_TRUE(hasBrokenOff({GAFlateFilterImp::Create(), GAFlateFilterImp::Create()}));
  EXPECT_FALSE(hasBrokenOff({}));
}

TEST_F(GOContentLexerTest, StreamsAreJoinedByASpace) {
  // Without the space B and T would merge into BT. It goes into a string that crosses the border,
  // too.
  EXPECT_EQ(Lex({"1 B", "", "T (a", "b)"}), "i1 46 84 (a b) ");
  EXPECT_EQ(Lex({}), "");
}

TEST_F(GOContentLexerTest, EveryTokenMayCrossTheEndOfABlock) {
  const std::string content = "12.5 /A#42 (x\\101\r\ny)<4142><</k>>BDC%c\n1";
  const std::string tokens = Lex({content});
  // Moves the content from ending at byte 2048 to beginning there, so that this border passes
  // through every token. Blanks add no tokens of their own.
  for (std::size_t padding = 2048 - content.size(); padding <= 2048; ++padding) {
    ASSERT_EQ(Lex({std::string(padding, ' ') + content}), tokens) << padding;
  }
  // The name takes 200002 characters with slash and blank, Q gives "8 ", and the issue for a long
  // name "!4": 200006.
  EXPECT_EQ(Lex({"/" + std::string(200000, 'a') + " Q"}).size(), 200006u);
}

TEST_F(GOContentLexerTest, UnterminatedStringsAreAnnounced) {
  struct Listener : GReceiver<GString> {
    void Receive(std::intptr_t, const GString& text) override { texts.Append(text); }
    GTable<GString> texts;
  } listener;
  // Has to come before Lex, as the warning is sent while reading. Lex itself shows no issue for
  // the open hex string.
  listener.Subscribe(kContentWarningSignal);
  EXPECT_EQ(Lex({"<41"}), "<A) ");
  ASSERT_EQ(listener.texts.GetCount(), 1);
  EXPECT_TRUE(listener.texts[0] == GString("Unterminated string"));
}

}  // namespace
