/*
 * Checks which encoding and codes GFEncodingNormalizerPDF finds for a text that is to be shown in
 * a given font. The Normalizer class here catches the outcome in its two callbacks and keeps it in
 * codes, encoding and state. A success leaves a letter in state and a failure a digit up to '2',
 * so a state above '2' means success. A normalizer goes on using its encodings from one string to
 * the next, so the order of the calls within a test matters. The later tests start from a source
 * encoding whose codes, glyph names and texts disagree.
 */
#include <gtest/gtest.h>

#include <map>

#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/encodings/GFEncodingNormalizerPDF.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/FontLayer/cmaps/CMapText.h"

namespace {

class Normalizer final : public GFEncodingNormalizerPDF {
 public:
  explicit Normalizer(std::int32_t mode = 0) : GFEncodingNormalizerPDF(mode, GetManager()) {}

  // 'c' for a changed encoding, 's' for one that stays, '0' to '2' for a failure and its reason.
  char Write(const std::string& text, const GFFont& font, bool embed = true, bool accepts = true) {
    // A run that calls neither callback leaves 0, which no test expects.
    state = 0;
    accepts_ = accepts;
    NormalizeString(GString::FromUTF8(text), font, embed);
    return state;
  }
  // The outcome is kept even if it is then refused, so a test can compare it with a later try.
  // Returning false makes the normalizer undo what it added to the encoding.
  bool OnNormalized(const GBuffer& written, const GSharedObject<const GFEncoding>& used, bool isChanged) override {
    codes = written;
    encoding = used;
    state = isChanged ? 'c' : 's';
    return accepts_;
  }
  void OnNormalizeFailed() override { state = static_cast<char>('0' + GetFailureReason()); }
  // Needs an earlier success, since the text is read back from the codes through the encoding that
  // was found.
  std::string GetText() const {
    GBuffer units;
    encoding->ToUnicode(codes, units);
    return GString(units, GUnicodeEncoding::GetInstance()).ToUTF8();
  }

  GBuffer codes;
  GSharedObject<const GFEncoding> encoding;
  char state = 0;

 private:
  // One manager serves all normalizers and stays alive until the program ends.
  static GFParsedStreamManager* GetManager() {
    static const auto manager = MakeCMapManager();
    return manager.Get();
  }
  bool accepts_ = true;
};

std::string RepeatText(const std::string& text, int count) {
  std::string out;
  while (count-- > 0) out += text;
  return out;
}

// Every character from first to last.
std::string MakeAlphabet(char32_t first, char32_t last) {
  GBuffer units;
  // Each character becomes one unit, so the range has to end below U+10000.
  for (char32_t c = first; c <= last; ++c) units.AppendUInt16(static_cast<std::uint16_t>(c));
  return GString(std::move(units), GUnicodeEncoding::GetInstance()).ToUTF8();
}

TEST(GFEncodingNormalizer, TextsShareAnEncodingWhileItHasRoom) {
  const GFFont font = OpenType1Font();
  Normalizer normalizer;
  EXPECT_EQ(normalizer.Write("plain text", font), 's');
  const auto first = normalizer.encoding;
  EXPECT_EQ(normalizer.Write("more of it", font), 's');
  EXPECT_EQ(normalizer.encoding, first);
  EXPECT_EQ(normalizer.Write("Привет", font), 'c');
  // The letters were added to the encoding that is already in use, so strings written before keep
  // their meaning.
  EXPECT_EQ(normalizer.encoding, first);
  EXPECT_EQ(normalizer.GetText(), "Привет");
  // One code for a letter, however often it comes.
  EXPECT_EQ(normalizer.Write(RepeatText("ŵ", 400), font), 'c');
  // An encoding of one-byte codes has 256 of them, so 400 letters fit only if they share one.
  EXPECT_EQ(normalizer.GetText(), RepeatText("ŵ", 400));

  // When all codes are taken, another encoding follows.
  const std::string cyrillic = MakeAlphabet(0x410, 0x44F), latin = MakeAlphabet(0x100, 0x17E);
  EXPECT_EQ(normalizer.Write(cyrillic, font), 'c');
  EXPECT_EQ(normalizer.Write(MakeAlphabet(0x21, 0x7E), font), 'c');
  // The three alphabets have 64, 94 and 127 characters, 285 together, which is more than 256 codes
  // can hold. The last must still succeed, if in another encoding.
  EXPECT_NE(normalizer.Write(latin, font), '2');
  EXPECT_EQ(normalizer.GetText(), latin);
  EXPECT_FALSE(normalizer.encoding == first);
}

TEST(GFEncodingNormalizer, WhatIsRefusedIsTakenBack) {
  const GFFont font = OpenType1Font();
  Normalizer normalizer;
  ASSERT_EQ(normalizer.Write("abc", font), 's');
  // The state is 'c' although the string is refused, because the callback hears of the change
  // before it answers.
  EXPECT_EQ(normalizer.Write("ŵŷΩ", font, true, false), 'c');
  const GBuffer codes = normalizer.codes;
  const auto& encoding = static_cast<const GFEncodingSimple&>(*normalizer.encoding);
  GCharCode code;
  encoding.GetCodeForGlyphName(GBuffer("wcircumflex"), code);
  // The name that the refused string brought is gone again from the same encoding object.
  EXPECT_TRUE(code.IsEmpty());
  EXPECT_EQ(normalizer.Write("ŵŷΩ", font), 'c');
  // The codes were given back, so the second try finds the same ones free. The third finds its
  // letters in place and changes nothing.
  EXPECT_EQ(normalizer.codes, codes);
  EXPECT_EQ(normalizer.Write("ŵŷΩ", font), 's');
  EXPECT_EQ(normalizer.GetText(), "ŵŷΩ");
}

TEST(GFEncodingNormalizer, RefusalsLeaveNoTraceBesideAToUnicodeMap) {
  const GFFont font = OpenFontWithoutTellingNames();
  Normalizer normalizer;
  ASSERT_GT(normalizer.Write("abc", font), '2');
  const auto encoding = normalizer.encoding;
  // Copies the names out, as the encoding is changed in place and a reference to them would change
  // with it. The map sorts them by code, so the order in which they are listed doesn't matter.
  const auto getDifferences = [&] {
    std::map<int, std::string> names;
    for (const auto& entry : static_cast<const GFEncodingSimple&>(*encoding).GetDifferences()) {
      names[entry.key] = entry.value.ToStdString();
    }
    return names;
  };
  ASSERT_TRUE(encoding->HasToUnicodeCMap());
  const auto before = getDifferences();
  // The 64 letters are new to the encoding and all have to be taken back, so the names must be the
  // same as before.
  EXPECT_EQ(normalizer.Write(MakeAlphabet(0x410, 0x44F), font, true, false), 'c');
  EXPECT_EQ(normalizer.encoding, encoding);
  EXPECT_EQ(getDifferences(), before);
}

TEST(GFEncodingNormalizer, KindOfEncodingByFontAndMode) {
  const GFFont trueType = OpenTrueTypeFont(), type1 = OpenType1Font(), openType = OpenOpenTypeFont(),
               japanese = OpenFont("/usr/share/fonts/opentype/ipafont-mincho/ipam.ttf");
  // In these rows mode 1 gives a simple encoding or fails, and mode 2 does so with a composite
  // one; in mode 0 the font, the embedding and the text decide. The same "abc" in the TrueType
  // font is composite when embedded and simple when not. An empty font fails with reason 0, before
  // its glyphs matter.
  const struct {
    const GFFont& font;
    std::int32_t mode;
    bool embed;
    const char* text;
    const char* expected;  // the class, or the reason of a failure
  } cases[] = {{trueType, 0, true, "abc", "GFEncodingComposite"},
               {trueType, 0, false, "abc", "GFEncodingSimple"},
               {trueType, 0, false, "Жук", "2"},  // viewers would show it in a Japanese font
               {japanese, 0, false, "漢字", "GFEncodingComposite"},
               {japanese, 0, true, "𠀋田", "GFEncodingComposite"},  // rare characters have two units
               {trueType, 1, true, "abc", "GFEncodingSimple"},
               {trueType, 1, false, "Жук", "2"},
               {trueType, 2, false, "abc", "2"},
               {type1, 0, false, "abc", "GFEncodingSimple"},
               {openType, 2, true, "abc", "GFEncodingComposite"},
               {openType, 2, false, "abc", "2"},
               {openType, 0, true, "漢字", "2"},
               {openType, 1, true, "₫", "2"},  // a character with a name that the font lacks
               {GFFont(), 0, true, "abc", "0"}};
  for (const auto& c : cases) {
    Normalizer normalizer(c.mode);
    const char state = normalizer.Write(c.text, c.font, c.embed);
    // The digits sort before the letters, so one comparison tells a failure, which has no encoding
    // to ask for its name.
    const std::string result = state <= '2' ? std::string(1, state) : normalizer.encoding->GetName().ToStdString();
    EXPECT_EQ(result, c.expected) << c.text << " in mode " << c.mode;
  }
}

// Subsets of TrueType fonts give their glyphs codes at will, so the names that these codes have elsewhere say nothing.
TEST(GFEncodingNormalizer, LettersOfSubsetsGoByTheirTextNotByTheirCode) {
  const auto source = GMakeShared<GFEncodingSimple>();
  source->SetBaseEncodingName(GBuffer("BuiltInEncoding"));
  source->SetFont(OpenTrueTypeFont());
  // In the usual Windows encoding 9C is "œ", but the text says U+021B, and that has to win. An
  // expected "" stands for a failure. The letters n and i have no text in the CMap and still come
  // through. Two letters on one code fail, while three dots are found as the one sign they make
  // up.
  const struct {
    const char *codes, *text, *expected;
  } cases[] = {{"\x9C", "bfchar <9C> <021B>", "ț"},
               {"n\x9Ci", "bfchar <9C> <021B>", "nți"},
               {"\x9C", "bfchar <9C> <2009>", ""},  // a thin space, which the font lacks
               {"\x9C", "bfchar <9C> <00660069>", ""},
               {"\xC9", "bfchar <C9> <002E002E002E>", "…"}};  // one sign, told as its three dots
  for (const auto& c : cases) {
    source->SetToUnicodeCMap(MakeCMap<GFCMapUnicode>({c.text}));
    // Each row gets a normalizer of its own, so that letters added for one can't help the next.
    Normalizer normalizer(GFEncodingNormalizerPDF::kSimpleOnly);
    normalizer.Normalize(GBuffer(c.codes), GSharedObject<const GEncoding>(source), OpenType1Font(), true, false);
    EXPECT_EQ(normalizer.state > '2' ? normalizer.GetText() : "", c.expected) << c.text;
  }
}

// In TeX's fonts "phi" and "epsilon" are other letters than elsewhere, and "rho1" is none that everybody knows.
TEST(GFEncodingNormalizer, AnotherCopyOfTheFontShowsTheSameGlyphs) {
  const auto source = GMakeShared<GFEncodingSimple>();
  source->SetFont(OpenType1Font());
  source->SetDifference(1, GBuffer("beta"));
  source->SetDifference(2, GBuffer("gamma"));
  // Name and text disagree on purpose: code 1 is named "beta" but told as gamma, and code 2 is
  // named "gamma" but told as phi. The font is a copy of the one that the names belong to, so the
  // names have to choose the glyphs while the texts are kept for reading.
  source->SetToUnicodeCMap(MakeCMap<GFCMapUnicode>({"bfchar <01> <03B3>", "bfchar <02> <03D5>"}));
  Normalizer normalizer(GFEncodingNormalizerPDF::kSimpleOnly);
  // All three strings go through one normalizer, so the codes added for one have to stay right for
  // the next. Only the first code of each is looked at.
  for (const char* codes : {"\x01", "\x02\x01", "\x02"}) {
    normalizer.Normalize(GBuffer(codes), GSharedObject<const GEncoding>(source), OpenType1Font(), true, false);
    ASSERT_GT(normalizer.state, '2');
    ASSERT_EQ(normalizer.codes.GetLength(), GBuffer(codes).GetLength());
    GBuffer name;
    normalizer.encoding->MapCodeToGlyphName(GCharCode(normalizer.codes[0]), name);
    EXPECT_EQ(name, *codes == 1 ? "beta" : "gamma");
  }
  // This is the text of the last string, code 2: the character of its CMap and not the one that
  // its glyph name would give.
  EXPECT_EQ(normalizer.GetText(), "ϕ");
}

// Some writers name the glyphs of a subset at will, also those of the same width.
TEST(GFEncodingNormalizer, LettersGoByTheirTextWhereACopyHasOtherNames) {
  const GFFont whole = OpenOpenTypeFont();
  for (const char* other : {"W", "j", "one", "L"}) {
    // Each foreign name is paired with the glyph that is really drawn, so "W" and "j" stand for an
    // i, "one" and "L" for a seven.
    const char* const own = *other == 'W' || *other == 'j' ? "i" : "seven";
    std::int32_t ownGlyph, otherGlyph;
    ASSERT_TRUE(whole.GetGlyphIDByName(GBuffer(own), 2, ownGlyph));
    ASSERT_TRUE(whole.GetGlyphIDByName(GBuffer(other), 2, otherGlyph));
    const auto source = GMakeShared<GFEncodingSimple>();
    source->SetFont(OpenFontWithOtherNames([&](GFCFF& program) {
      // Only the names change places and the outlines stay, so the glyph called "W" in this copy
      // draws an i. In the whole font the same name would bring a real W.
      std::swap(program.charset[static_cast<std::size_t>(ownGlyph)],
                program.charset[static_cast<std::size_t>(otherGlyph)]);
    }));
    source->SetDifference(1, GBuffer(other));
    source->SetToUnicodeCMap(MakeCMap<GFCMapUnicode>({*own == 'i' ? "bfchar <01> <0069>" : "bfchar <01> <0037>"}));
    Normalizer normalizer(GFEncodingNormalizerPDF::kSimpleOnly);
    normalizer.Normalize(GBuffer("\x01"), GSharedObject<const GEncoding>(source), whole, true, false);
    ASSERT_GT(normalizer.state, '2');
    GBuffer name;
    normalizer.encoding->MapCodeToGlyphName(GCharCode(normalizer.codes[0]), name);
    EXPECT_EQ(name, own);
  }
}

TEST(GFEncodingNormalizer, HyphensStayHyphensBesideSoftOnesOfTheSameGlyph) {
  const auto source = GMakeShared<GFEncodingSimple>();
  source->SetFont(OpenType1Font());
  // Codes 1 and 2 share a glyph, as do 3 and 4, so their texts are all that tells them apart.
  for (const std::uint8_t code : {1, 2}) source->SetDifference(code, GBuffer("hyphen"));
  for (const std::uint8_t code : {3, 4}) source->SetDifference(code, GBuffer("space"));
  source->SetToUnicodeCMap(MakeCMap<GFCMapUnicode>(
      {"bfchar <01> <00AD>", "bfchar <02> <002D>", "bfchar <03> <00A0>", "bfchar <04> <0020>"}));
  const GFFont whole = OpenType1Font();
  Normalizer normalizer(GFEncodingNormalizerPDF::kSimpleOnly);
  // The second string finds codes for the same glyphs already in the encoding. It must not take
  // them, or its hyphen would be read as a soft one and its space as one that doesn't break.
  for (const char* codes : {"\x01\x03", "\x02\x04"}) {
    normalizer.Normalize(GBuffer(codes), GSharedObject<const GEncoding>(source), whole, true, false);
    ASSERT_GT(normalizer.state, '2');
    EXPECT_EQ(normalizer.GetText(), *codes == 1 ? "\u00AD\u00A0" : "- ");
  }
}

// Readers find "fi" by the name of the ligature, but not where a CMap tells the ligature's character.
TEST(GFEncodingNormalizer, TextsThatTheNamesTellGetNoToUnicode) {
  // In the second round the source has a CMap, but it says of "e" only what the name says already,
  // so the result is to be the same.
  for (const bool isTold : {false, true}) {
    const auto source = GMakeShared<GFEncodingSimple>();
    source->SetFont(OpenType1Font());
    source->SetDifference(1, GBuffer("fi"));
    source->SetDifference(2, GBuffer("e"));
    if (isTold) source->SetToUnicodeCMap(MakeCMap<GFCMapUnicode>({"bfchar <02> <0065>"}));
    Normalizer normalizer(GFEncodingNormalizerPDF::kSimpleOnly);
    normalizer.Normalize(GBuffer("\x01\x02"), GSharedObject<const GEncoding>(source), OpenType1Font(), true, false);
    ASSERT_GT(normalizer.state, '2');
    EXPECT_FALSE(normalizer.encoding->HasToUnicodeCMap());
  }
}

// A letter whose name tells little brings such a CMap.
TEST(GFEncodingNormalizer, LigaturesAreToldAsTheirLetters) {
  const auto source = GMakeShared<GFEncodingSimple>();
  source->SetDifference(1, GBuffer("fi"));
  source->SetDifference(2, GBuffer("afii10017"));
  Normalizer normalizer(GFEncodingNormalizerPDF::kSimpleOnly);
  normalizer.Normalize(GBuffer("\x01\x02"), GSharedObject<const GEncoding>(source), OpenType1Font(), true, false);
  ASSERT_GT(normalizer.state, '2');
  ASSERT_TRUE(normalizer.encoding->HasToUnicodeCMap());
  // Once there is a CMap, the ligature has to be in it as f and i and not as U+FB01. The last
  // letter is the Cyrillic А that "afii10017" names.
  EXPECT_EQ(normalizer.GetText(), "fiА");
}

TEST(GFEncodingNormalizer, EncodingsInUseComeFirst) {
  const GFFont font = OpenTrueTypeFont();
  const auto known = GMakeShared<GFEncodingSimple>();
  known->SetFont(font);
  Normalizer normalizer;
  normalizer.RegisterEncoding(known);
  // Without the registered encoding this embedded TrueType font would get a composite one.
  EXPECT_EQ(normalizer.Write("known", font), 's');
  EXPECT_EQ(normalizer.encoding, GSharedObject<const GFEncoding>(known));
  EXPECT_EQ(normalizer.Write("Привет", font), 's');
  // The registered encoding has no Cyrillic letters, and it isn't extended for them: another one
  // takes the string.
  EXPECT_FALSE(normalizer.encoding == GSharedObject<const GFEncoding>(known));

  // Readers rely on what stands at these two codes.
  const auto odd = GMakeShared<GFEncodingSimple>(*known);
  // Code 32 shows an "a" here instead of a space. That alone rules the encoding out, although it
  // has all letters of "known", and a composite one is used.
  odd->SetDifference(32, GBuffer("a"));
  Normalizer other;
  other.RegisterEncoding(odd);
  EXPECT_EQ(other.Write("known", font), 's');
  EXPECT_EQ(other.encoding->GetName(), "GFEncodingComposite");
}

}  // namespace
