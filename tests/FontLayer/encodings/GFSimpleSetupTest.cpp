/*
 * Checks how a simple encoding gets its base, its differences, its glyph lookup mode and sometimes
 * a delegate, either from the entries of a font dictionary or from the font program itself. A
 * second group builds an encoding for a given text and then converts the text with it. The tables
 * of cases hold inputs next to expected results, and each case starts with a new encoding so that
 * nothing carries over. Only the Dingbats test reuses one on purpose.
 */
#include <gtest/gtest.h>

#include <set>

#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/encodings/GFSimpleSetup.h"
#include "tests/FontLayer/TestFonts.h"

namespace {

TEST(GFConfigureSimpleEncoding, FollowsTheDictionary) {
  const struct {
    const char* what;
    // The name matters for some fonts: with a Mac base, symbolic and not embedded, "F" gets no
    // delegate, while "Wingdings" gets one with WinAnsiEncoding.
    const char* fontName;
    // Symbolic and nonsymbolic are separate because a dictionary can set both or neither: "Symbol"
    // has both, "TrueType without anything" has neither. Embedding can change the outcome alone:
    // the same WinAnsiEncoding gives mode 2 inside the PDF and 0 outside.
    bool isTrueType, hasSymbolMapOnly, isSymbolic, isNonsymbolic, isEmbedded;
    // Not every name is taken as it stands. MacExpertEncoding is kept for Type 1 but becomes
    // NoEncoding for TrueType, and the unknown "Odd" falls back to BuiltInEncoding.
    const char* base;
    bool hasDifferences;
    const char* expected;
    const char* delegate;  // base of the second encoding, null when there is none
    std::int32_t mode;
  } cases[] = {
      {"Type 1", "F", false, false, false, true, true, "", false, "StandardEncoding", nullptr, 2},
      {"symbolic Type 1", "F", false, false, true, false, true, "", false, "BuiltInEncoding", nullptr, 2},
      {"expert", "F", false, false, false, true, true, "MacExpertEncoding", false, "MacExpertEncoding", nullptr, 2},
      {"unknown base", "F", false, false, false, true, true, "Odd", false, "BuiltInEncoding", nullptr, 2},
      {"standard by name", "F", false, false, false, true, false, "StandardEncoding", false, "StandardEncoding",
       nullptr, 2},
      {"TrueType without anything", "F", true, false, false, false, true, "", false, "BuiltInEncoding", nullptr, 2},
      {"embedded TrueType without an encoding", "F", true, false, false, true, true, "", false, "BuiltInEncoding",
       nullptr, 2},
      {"another one outside the PDF", "F", true, false, false, true, false, "", false, "StandardEncoding", nullptr, 0},
      {"plain TrueType", "F", true, false, false, true, true, "WinAnsiEncoding", false, "WinAnsiEncoding", nullptr, 2},
      {"outside the PDF", "F", true, false, false, true, false, "WinAnsiEncoding", false, "WinAnsiEncoding", nullptr,
       0},
      {"expert TrueType", "F", true, false, false, true, true, "MacExpertEncoding", false, "NoEncoding", nullptr, 2},
      {"Symbol", "Symbol", true, false, true, true, true, "WinAnsiEncoding", false, "WinAnsiEncoding", nullptr, 0},
      {"Symbol by mistake", "Symbol", true, false, false, true, true, "", true, "StandardEncoding", nullptr, 1},
      {"symbolic with a Mac base", "F", true, false, true, false, true, "MacRomanEncoding", false, "MacRomanEncoding",
       "WinAnsiEncoding", 2},
      {"the same outside the PDF", "F", true, false, true, false, false, "MacRomanEncoding", false, "MacRomanEncoding",
       nullptr, 0},
      {"signs outside the PDF", "Wingdings", true, false, true, false, false, "MacRomanEncoding", false,
       "MacRomanEncoding", "WinAnsiEncoding", 0},
      {"differences outside the PDF", "F", true, false, true, false, false, "", true, "StandardEncoding", nullptr, 0},
      {"symbolic, no base", "F", true, false, true, true, true, "", false, "WinAnsiEncoding", nullptr, 2},
      {"symbol map only", "F", true, true, true, true, true, "", false, "WinAnsiEncoding", "BuiltInEncoding", 2}};
  for (const auto& c : cases) {
    // Adds the name of the case to each failure, as the expectations below don't say which row
    // they belong to.
    SCOPED_TRACE(c.what);
    const auto encoding = GMakeShared<GFEncodingSimple>();
    GFEncodingSimple::Differences differences;
    // A single entry, code 65 showing "B", is enough to tell whether the differences are handed
    // on.
    if (c.hasDifferences) differences.Put(65, GBuffer("B"));
    GFConfigureSimpleEncoding(GString(c.fontName), c.isTrueType, c.hasSymbolMapOnly, c.isSymbolic, c.isNonsymbolic,
                              c.isEmbedded, GBuffer(c.base), differences, GFCMapUnicode(), *encoding);
    EXPECT_EQ(encoding->GetBaseEncodingName(), c.expected);
    EXPECT_EQ(encoding->HasDifferences(), c.hasDifferences);
    EXPECT_EQ(encoding->GetGlyphLookupMode(), c.mode);
    EXPECT_EQ(bool(encoding->GetDelegate()), c.delegate != nullptr);
    // The expectation above does not stop the test when it fails, so the pointer is checked again
    // before it is used.
    if (c.delegate && encoding->GetDelegate()) {
      EXPECT_EQ(encoding->GetDelegate()->GetBaseEncodingName(), c.delegate);
      // The delegate has to look for glyphs in the same way as the encoding that holds it.
      EXPECT_EQ(encoding->GetDelegate()->GetGlyphLookupMode(), c.mode);
    }
  }
}

TEST(GFConfigureSimpleEncodingForFont, EmbeddedProgramsEncodeThemselves) {
  // The symbol font appears twice and only the embedding differs: its own encoding counts when the
  // program is in the PDF. The text font gets StandardEncoding even when embedded.
  const struct {
    const char* program;
    bool isEmbedded;
    const char* expected;
  } cases[] = {{"StandardSymbolsPS", true, "BuiltInEncoding"},
               {"StandardSymbolsPS", false, "StandardEncoding"},
               {"NimbusRoman-Regular", true, "StandardEncoding"}};
  for (const auto& c : cases) {
    GFEncodingSimple encoding;
    // All other arguments are the same for every case, so a different base can only come from the
    // program or the embedding.
    GFConfigureSimpleEncodingForFont(OpenType1Font(c.program), false, true, c.isEmbedded, GBuffer(),
                                     GFEncodingSimple::Differences(), GFCMapUnicode(), encoding);
    EXPECT_EQ(encoding.GetBaseEncodingName(), c.expected) << c.program;
  }
}

TEST(GFBuildSimpleEncodingForFont, GivesTheTextsGlyphsCodes) {
  const GFFont font = OpenType1Font();  // with over 800 glyphs
  const GString text = GString::FromUTF8("Ωж ünï");
  const auto encoding = GMakeShared<GFEncodingSimple>();
  GFBuildSimpleEncodingForFont(font, false, text, *encoding);
  GBuffer bytes, name, units;
  // A complete result means that each character of the text got a code and no question mark
  // slipped in; the way back then has to give the same text.
  EXPECT_EQ(encoding->ConvertFrom(text.GetBytes(), *text.GetEncoding(), bytes), GEncoding::kComplete);
  EXPECT_EQ(encoding->ToUnicode(bytes, units), GEncoding::kComplete);
  EXPECT_EQ(GString(units, GUnicodeEncoding::GetInstance()), text);
  // The space keeps its usual code although the other characters may be placed anywhere.
  EXPECT_TRUE(encoding->GetGlyphNameForByte(32, name));
  EXPECT_EQ(name, "space");
  std::set<std::string> names;
  // The set counts a name once even if several codes show it, and code 0 is left out.
  for (int code = 1; code < 256; ++code) {
    if (encoding->GetGlyphNameForByte(static_cast<std::uint8_t>(code), name)) names.insert(name.ToStdString());
  }
  // The text needs only six glyphs, so more than 230 names mean that the spare codes were filled
  // with other glyphs of the font.
  EXPECT_GT(names.size(), 230u);
}

// Most readers take "a20" for a tick only in a font that is called Dingbats.
TEST(GFBuildSimpleEncodingForFont, TellsReadersWhatTheSignsOfDingbatsAre) {
  const auto encoding = GMakeShared<GFEncodingSimple>();
  GFBuildSimpleEncodingForFont(OpenType1Font("D050000L"), false, GString::FromUTF8("✔"), *encoding);
  EXPECT_TRUE(encoding->HasToUnicodeCMap());
  // Built into the same encoding, which still has the map from Dingbats; the build has to remove
  // it, as the names of this font are enough.
  GFBuildSimpleEncodingForFont(OpenType1Font("StandardSymbolsPS"), false, GString::FromUTF8("α"), *encoding);
  EXPECT_FALSE(encoding->HasToUnicodeCMap());
}

TEST(GFBuildSimpleEncodingForFont, TrueTypeFontsHaveABaseEncodingOnly) {
  const GFFont font = OpenTrueTypeFont();
  const struct {
    // Allows the font's own encoding; the other two rows forbid it and show the choice between the
    // named bases.
    bool acceptBuiltIn;
    // The signs of the last row, 16 of them repeated four times, are in the Mac set and not in
    // WinAnsi, so the base follows from the text.
    const char* text;
    const char* expected;
  } cases[] = {{true, "a", "BuiltInEncoding"},
               {false, "a short text, and characters from all over the font", "WinAnsiEncoding"},
               {false, "∞≠≤≥∂∑∏π∫Ω√≈∆◊ﬁﬂ∞≠≤≥∂∑∏π∫Ω√≈∆◊ﬁﬂ∞≠≤≥∂∑∏π∫Ω√≈∆◊ﬁﬂ∞≠≤≥∂∑∏π∫Ω√≈∆◊ﬁﬂ", "MacRomanEncoding"}};
  for (const auto& c : cases) {
    const auto encoding = GMakeShared<GFEncodingSimple>();
    GFBuildSimpleEncodingForFont(font, c.acceptBuiltIn, GString::FromUTF8(c.text), *encoding);
    EXPECT_EQ(encoding->GetBaseEncodingName(), c.expected);
    // Holds for each row: the characters are covered by choosing a base, not by adding names to
    // it.
    EXPECT_FALSE(encoding->HasDifferences());
  }
}

}  // namespace
