/*
 * Checks that GRegExMatch accepts only a match of the whole text, and that GRegExReplace returns
 * the formatted matches alone. Patterns that are malformed or cost too much have to end in a
 * GException, not in a crash or an endless search. The last tests cover the cost of repeated
 * failures and independence from the global locale.
 */
#include "BasicFrameworkCoreLayer/core/GRegEx.h"

#include <chrono>
#include <locale>
#include <string>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

TEST(GRegEx, MatchesWholeTexts) {
  // "ab|abc" has to go on to its second branch, as the first leaves "c" over. The dot takes line
  // breaks too, and a character of several UTF-8 bytes counts as one.
  const struct {
    const char *text, *pattern;
    bool matches;
  } cases[] = {{"abc", "b", false},
               {"abc", "a.c", true},
               {"", "a*", true},
               {"PANTONE 185 C", "PANTONE \\d+ [CU]", true},
               {"abc", "ab|abc", true},
               {"Abc", "abc", false},
               {"Abc", "(?i)abc", true},
               {"a\nb", "a.b", true},
               {"\u00E9", "\u00E9", true},
               {"", "", true},
               {"\u00E9", ".", true},
               {"\u00E9", "[\u00E8\u00E9]", true},
               {"\u00C9a", "(?i)\u00E9\\w", true}};
  for (const auto& c : cases) EXPECT_EQ(GRegExMatch(GBuffer(c.text), GBuffer(c.pattern)), c.matches) << c.pattern;
  // The text ends at its first zero byte, so "c" is not looked at.
  EXPECT_TRUE(GRegExMatch(GBuffer(std::string_view("ab\0c", 4)), GBuffer("ab")));
}

TEST(GRegEx, FormatsEveryMatchAndNothingElse) {
  const struct {
    // What lies between matches is dropped: "a1b22" gives "<1><22>" without its letters.
    const char *text, *pattern, *format, *result;
  } cases[] = {{"a1b22", "[0-9]+", "<$0>", "<1><22>"},
               {"a1b22", "x", "<$0>", ""},
               {"Layer 12", "(\\w+) (\\d+)", "$2-$1", "12-Layer"},
               {"", "a", "b", ""},
               {"\u00E9a", ".", "<$0>", "<\u00E9><a>"}};
  for (const auto& c : cases) {
    EXPECT_EQ(GRegExReplace(GBuffer(c.text), GBuffer(c.pattern), GBuffer(c.format)), c.result) << c.pattern;
  }
}

TEST(GRegEx, EndsWhereAPatternIsWrongOrRunsAway) {
  const std::string many(5000, 'a');
  // The cases are malformed patterns, a recursion that consumes nothing, searches that backtrack
  // without bound, and a text that is not UTF-8. Forty letters already split into groups for (a+)+
  // in 2^39 ways.
  const struct {
    std::string text, pattern;
  } cases[] = {{"a", "a("},       {"a", "\\1(a)"},  {"a", std::string(100000, '(')},
               {"aaa", "(?R)*"},  {many, "(a+)+b"}, {many.substr(0, 40), "(a+)+b"},
               {many, "(a|a)*b"}, {many, "(.*)*x"}, {many, "a*a*a*a*b"},
               {"\xFF", "."}};
  for (const auto& c : cases) {
    const GBuffer text(c.text), pattern(c.pattern);
    EXPECT_THROW(GRegExMatch(text, pattern), GException) << c.pattern.substr(0, 20);
    EXPECT_THROW(GRegExReplace(text, pattern, GBuffer("$0")), GException) << c.pattern.substr(0, 20);
  }
  // The failures before must leave nothing behind that spoils an ordinary match.
  EXPECT_TRUE(GRegExMatch(GBuffer("a"), GBuffer("a")));
}

// Fonts are judged anew on each page.
TEST(GRegEx, GivesUpOnceForEachText) {
  const GBuffer pattern("([A-Za-z]+ ?)+_x");
  const auto start = std::chrono::steady_clock::now();
  for (int page = 0; page < 1000; ++page) {
    EXPECT_THROW(GRegExMatch(GBuffer("HelveticaNeueLTStdBoldCondensedOblique"), pattern), GException);
  }
  // This allows 0.3 seconds a page on average, too little for trying all 2^37 divisions of the 38
  // letters.
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(300));
  // A failure belongs to its text: the same pattern still has to match another one.
  EXPECT_TRUE(GRegExMatch(GBuffer("HelveticaNeueLTStdBoldCondensedOblique_x"), pattern));
}

// A host may have any locale: here one in which "!" is a letter.
TEST(GRegEx, FollowsNoLocale) {
  struct Letters : std::ctype<char> {
    // The facet keeps only a pointer to the table and does not free it, hence the static array.
    Letters() : ctype(Table()) {}
    static const mask* Table() {
      static mask table[table_size];
      std::copy_n(classic_table(), table_size, table);
      table['!'] = alpha;
      return table;
    }
  };
  // The new locale owns the facet and deletes it; the former global locale is kept so that later
  // tests get it back.
  const std::locale host = std::locale::global(std::locale(std::locale::classic(), new Letters));
  EXPECT_FALSE(GRegExMatch(GBuffer("a!"), GBuffer("[[:alpha:]]+")));
  std::locale::global(host);
}

}  // namespace
