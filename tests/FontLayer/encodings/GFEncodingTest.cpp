/*
 * Checks how font encodings turn character codes into glyph names, glyph numbers and Unicode text,
 * and how they turn text back into codes. The helpers open installed fonts, build a simple
 * encoding from a base name and an optional font, and flatten each answer into a string or a
 * number, with "none" or -1 for no answer. GetText and Encode also check the result code
 * themselves, so a test that only calls them still verifies something. Several tests change one
 * encoding step by step, so their later expectations depend on the earlier calls.
 */
#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/streams/GFileStream.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/GFFontEngine.h"
#include "FontLayer/encodings/GFBaseEncodings.h"
#include "FontLayer/encodings/GFEncodingCodeIterator.h"
#include "FontLayer/encodings/GFEncodingComposite.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "FontLayer/encodings/GFEncodingUnicode.h"
#include "FontLayer/encodings/GFToUnicodeWriter.h"
#include "tests/FontLayer/cmaps/CMapText.h"
#include "tests/TestFolder.h"

namespace {

constexpr const char* kTrueTypeFont = "/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf";
constexpr const char* kType1Font = "/usr/share/fonts/type1/urw-base35/NimbusSans-Regular.t1";
constexpr const char* kSymbol = "/usr/share/fonts/type1/urw-base35/StandardSymbolsPS.t1";

// The stream is a local that ends with this function while the font lives on, so the font must
// have taken over what it needs by the time it is returned.
GFFont OpenFont(const char* path, std::int32_t marks = 0) {
  GFileInStream file{GPathName(path)};
  return GFFont(file, marks);
}

// Keeps the engine up for the length of a scope; the destructor also runs when a failed ASSERT
// leaves the test early.
class Engine {
 public:
  Engine() { GFFontEngine::Initialize(); }
  ~Engine() { GFFontEngine::Terminate(); }
};

// An empty font is not passed on, so the encoding then has no font at all, and the tests for
// missing fonts rely on that.
GSharedObject<GFEncodingSimple> MakeSimple(const char* base, const GFFont& font = GFFont()) {
  auto encoding = GMakeShared<GFEncodingSimple>();
  encoding->SetBaseEncodingName(GBuffer(base));
  if (!font.IsEmpty()) encoding->SetFont(font);
  return encoding;
}

// The cast makes a code of one byte; for codes above 0x7F it also keeps the number from turning
// negative on the way.
std::string GetName(const GEncoding& encoding, int code) {
  GBuffer name;
  return encoding.GetGlyphName(GCharCode(static_cast<std::uint8_t>(code)), name) ? name.ToStdString() : "none";
}

// A failed lookup gives -1 and not 0, because 0 is a valid glyph number.
std::int32_t GetGID(const GFEncoding& encoding, const GCharCode& code) {
  std::int32_t gid = -1;
  return encoding.GetGlyphID(code, gid) ? gid : -1;
}
// Character literals such as 'A' land here by promotion to int and become one-byte codes. Two-byte
// codes have to be passed as a GCharCode.
std::int32_t GetGID(const GFEncoding& encoding, int code) {
  return GetGID(encoding, GCharCode(static_cast<std::uint8_t>(code)));
}

// The expected result is kComplete unless the caller says otherwise; kReplaced stands for text in
// which some code had no character and got a substitute. A mismatch is reported, but the text is
// still returned.
std::string GetText(const GEncoding& encoding, const GBuffer& bytes, std::int32_t result = GEncoding::kComplete) {
  GBuffer units;
  EXPECT_EQ(encoding.ToUnicode(bytes, units), result);
  return GString(units, GUnicodeEncoding::GetInstance()).ToUTF8();
}

// The bytes come back even when characters were replaced, so callers can see the substitute: "Cж"
// may give "C?". The text is added to the failure message because many calls run in loops.
std::string Encode(const GEncoding& encoding, std::string_view text, std::int32_t result = GEncoding::kComplete) {
  const GString string = GString::FromUTF8(text);
  GBuffer bytes;
  EXPECT_EQ(encoding.ConvertFrom(string.GetBytes(), *string.GetEncoding(), bytes), result) << text;
  return bytes.ToStdString();
}

TEST(GFBaseEncodings, HaveTheTablesOfTheirFonts) {
  // These three checks have to come before the engine starts: they show that the tables are absent
  // until then, and that asking for a name in the meantime gives none instead of failing.
  EXPECT_EQ(GFEncodingBaseSymbol::GetInstance(), nullptr);
  EXPECT_EQ(GetName(*MakeSimple("SymbolEncoding"), 'a'), "none");
  EXPECT_EQ(GFGetMacRomanEncodingTT(), nullptr);
  // Has to stay in scope to the end of the test, since the checks below read the tables it brings.
  const Engine engine;
  struct {
    const char* base;
    int code;
    const char *name, *text;
  } const kCodes[] = {{"SymbolEncoding", 0x61, "alpha", "α"},      {"SymbolEncoding", 0xA0, "Euro", "€"},
                      {"SymbolEncoding", 0xD5, "product", "∏"},    {"ZapfDingbatsEncoding", 0x21, "a1", "✁"},
                      {"ZapfDingbatsEncoding", 0xFE, "a191", "➾"}, {"ZapfDingbatsEncoding", 0x20, "space", " "}};
  for (const auto& [base, code, name, text] : kCodes) {
    const auto encoding = MakeSimple(base);
    EXPECT_EQ(GetName(*encoding, code), name);
    EXPECT_EQ(GetText(*encoding, GBuffer(std::string(1, static_cast<char>(code)))), text);
  }
  // Holes in both tables: a code without a glyph must have no name, not a neighbour's or a default
  // one.
  for (const int code : {0x7F, 0x80, 0x8D, 0xF0}) {
    EXPECT_EQ(GetName(*MakeSimple("SymbolEncoding"), code), "none");
    EXPECT_EQ(GetName(*MakeSimple("ZapfDingbatsEncoding"), code), "none");
  }

  // Unicode has two pairs of angle brackets that are canonically equivalent, and text may use
  // either. Both must reach the same codes, 0xE1 and 0xF1.
  for (const char* brackets : {"\u2329\u232A", "\u3008\u3009"}) {
    EXPECT_EQ(Encode(*MakeSimple("SymbolEncoding"), brackets), "\xE1\xF1");
  }

  // The Mac table for TrueType fonts differs in a few places: 219 (0xDB) is the Euro, 202 (0xCA)
  // is a second space and 240 is empty.
  const GSimpleEncoding& mac = *GFGetMacRomanEncodingTT();
  EXPECT_EQ(GetName(mac, 219), "Euro");
  EXPECT_EQ(GetName(mac, 202), "space");
  EXPECT_EQ(GetName(mac, 240), "none");
  EXPECT_FALSE(mac.HasCode(240));
  EXPECT_EQ(GetText(mac, GBuffer("\xDB\x80\xCA")), "€Ä ");
}

TEST(GFEncodingSimple, NamesCodesByBaseAndDifferences) {
  GFEncodingSimple encoding;
  EXPECT_EQ(GetName(encoding, 'A'), "none");  // nobody chose a base yet
  // Reset also chooses a base, after which 'A' has its ordinary name.
  encoding.Reset();
  EXPECT_EQ(GetName(encoding, 'A'), "A");
  encoding.SetDifference('A', GBuffer("B"));
  EXPECT_EQ(GetName(encoding, 'A'), "B");
  GCharCode code;
  // The difference has taken code 65 away from the glyph "A", and no other code shows it, so the
  // search leaves the code empty.
  encoding.GetCodeForGlyphName(GBuffer("A"), code);
  EXPECT_TRUE(code.IsEmpty());
  EXPECT_EQ(GetText(encoding, GBuffer("ABC")), "BBC");
  encoding.SetDifference(0x90, GBuffer("Omega"));
  for (const char* omega : {"\u03A9", "\u2126"}) EXPECT_EQ(Encode(encoding, omega), "\x90");  // the letter, the sign
  // The letter ж has no code here: a question mark takes its place, and the result says so.
  EXPECT_EQ(Encode(encoding, "Cж", GEncoding::kReplaced), "C?");
  // The base name was only covered by the difference and shows again once that is gone.
  encoding.RemoveDifference('A');
  EXPECT_EQ(GetName(encoding, 'A'), "A");
  // Without a font there is nothing to look in, so the answer is unknown and not missing.
  EXPECT_EQ(encoding.CheckGlyph(GCharCode(std::uint8_t{'A'})), GFEncoding::kGlyphUnknown);
}

// Producers write one-byte codes with two bytes and the reverse; other readers go by the number too.
TEST(GFEncoding, ToUnicodeCodesMayHaveAnotherLength) {
  const auto simple = GMakeShared<GFEncodingSimple>();
  const auto composite = GMakeShared<GFEncodingComposite>();
  // Gives the composite encoding two-byte codes, so that it can be paired with a map that writes
  // them with one.
  composite->SetCMap(MakeCMap<GFCMapCID>({"codespacerange <0000> <ffff>", "cidrange <0000> <ffff> 0"}));
  const struct {
    GFEncoding& encoding;
    std::string code;
    // In the last case the map has both <01> and <0001>. The entry with the code's own length
    // wins, so the byte 1 reads as Б and not as Ж.
    const char *texts, *text;
  } cases[] = {{*simple, "\1", "bfchar <0001> <0416>", "Ж"},
               {*composite, std::string("\0\1", 2), "bfchar <01> <0416>", "Ж"},
               {*simple, "\1", "bfchar <01> <0411> <0001> <0416>", "Б"}};
  for (const auto& [encoding, code, texts, text] : cases) {
    encoding.SetToUnicodeCMap(MakeCMap<GFCMapUnicode>({texts}));
    EXPECT_EQ(GetText(encoding, GBuffer(code)), text);
    EXPECT_EQ(Encode(encoding, text), code);
  }
  // The simple encoding still has the map of the last case. Its <0001> entry names Ж, but byte 1
  // reads as Б, so writing it for Ж would not read back. The check is the one inside Encode, hence
  // the unused return value.
  Encode(*simple, "Ж", GEncoding::kReplaced);  // its code shows something else
}

TEST(GFEncodingSimple, FindsGlyphs) {
  for (const char* path : {kTrueTypeFont, kType1Font}) {
    const GFFont font = OpenFont(path);
    const auto encoding = MakeSimple("WinAnsiEncoding", font);
    std::int32_t a, b;
    // The font itself supplies the expected numbers, so the test does not depend on the glyph
    // order of the installed version.
    ASSERT_TRUE(font.GetGlyphIDByName(GBuffer("A"), 2, a) && font.GetGlyphIDByName(GBuffer("B"), 2, b));
    EXPECT_EQ(GetGID(*encoding, 'A'), a);
    EXPECT_EQ(encoding->GetGlyphForByte('A').GetWidth(), font.GetGlyph(a).GetWidth());
    EXPECT_TRUE(encoding->GetGlyphForByte('A') == encoding->GetGlyphForGlyphName(GBuffer("A")));
    // Now 'A' (65) and 'z' (122) both show the glyph "A", which makes the way back from glyph to
    // code ambiguous.
    encoding->SetDifference('z', GBuffer("A"));
    GCharCode code;
    EXPECT_TRUE(encoding->GetCodeForGlyphID(a, code));
    EXPECT_EQ(code, GCharCode(std::uint8_t{'A'}));  // the lower one of two
    encoding->SetDifference('A', GBuffer("B"));
    EXPECT_EQ(GetGID(*encoding, 'A'), b);
    EXPECT_TRUE(encoding->GetGlyphForByte('A') == font.GetGlyph(b));
    EXPECT_EQ(encoding->CheckGlyph(code), GFEncoding::kGlyphPresent);
    encoding->SetDifference('A', GBuffer("g77"));  // says something in PostScript fonts only
    EXPECT_EQ(GetGID(*encoding, 'A'), path == kTrueTypeFont ? a : -1);
    // At 'A' the TrueType font still found a glyph in spite of this name; at 0x80 neither font
    // does.
    encoding->SetDifference(0x80, GBuffer("g77"));
    EXPECT_EQ(encoding->CheckGlyph(GCharCode(std::uint8_t{0x80})), GFEncoding::kGlyphMissing);
    // Asking for a glyph object throws when there is none, while the lookups by code above just
    // return false.
    EXPECT_EQ(GetThrownCode([&] { encoding->GetGlyphForGlyphName(GBuffer("nosuchname")); }), 700050);

    // Glyphs come from the delegate, names from the encoding itself.
    const auto wrapped = MakeSimple("WinAnsiEncoding");
    wrapped->SetDifference('A', GBuffer("B"));
    const auto wrapper = MakeSimple("WinAnsiEncoding", font);
    // The delegate was made without a font, yet it decides the glyph: its difference sends 'A' to
    // "B", while the wrapper goes on calling the code "A".
    wrapper->SetDelegate(wrapped);
    EXPECT_EQ(GetGID(*wrapper, 'A'), b);
    EXPECT_EQ(GetName(*wrapper, 'A'), "A");
    // Clearing the wrapper must not leave a font behind in the delegate.
    wrapper->ClearFont();
    EXPECT_FALSE(wrapped->HasFont());
  }
  // A missing font has an error number of its own when the font is asked for. Asking for a glyph
  // gives the same number as a name that no glyph has.
  EXPECT_EQ(GetThrownCode([&] { MakeSimple("WinAnsiEncoding")->GetFont(); }), 700021);
  EXPECT_EQ(GetThrownCode([&] { MakeSimple("WinAnsiEncoding")->GetGlyphForByte('A'); }), 700050);
}

TEST(GFEncodingSimple, FollowsTheEncodingOfTheFont) {
  const GFFont font = OpenFont(kSymbol);
  // With this base the names come from the font program, so 'a' is "alpha" and text, names and
  // glyphs all follow from that.
  const auto encoding = MakeSimple("BuiltInEncoding", font);
  std::int32_t alpha;
  ASSERT_TRUE(font.GetGlyphIDByName(GBuffer("alpha"), 2, alpha));
  EXPECT_EQ(GetGID(*encoding, 'a'), alpha);
  EXPECT_EQ(GetName(*encoding, 'a'), "alpha");
  EXPECT_EQ(GetText(*encoding, GBuffer("abc")), "αβχ");
  EXPECT_EQ(Encode(*encoding, "βα"), "ba");
  GBuffer name;
  // No difference was ever set; with the built-in base the font's own names are reported as such.
  // A named base reports none.
  EXPECT_TRUE(encoding->GetDifferenceGlyphName('a', name));
  EXPECT_FALSE(MakeSimple("WinAnsiEncoding", font)->GetDifferenceGlyphName('a', name));
  // The names belonged to the font and go with it.
  encoding->ClearFont();
  EXPECT_EQ(GetName(*encoding, 'a'), "none");
  EXPECT_EQ(GetGID(*encoding, 'a'), -1);
}

TEST(GFEncoding, ToUnicodeMapsCountFirst) {
  const auto encoding = MakeSimple("WinAnsiEncoding");
  // Three kinds of entry: A becomes another letter, B two letters and C a space. D is left out and
  // keeps the meaning the base gives it, hence "αfi D".
  encoding->SetToUnicodeCMap(MakeCMap<GFCMapUnicode>({"bfchar <41> <03b1> <42> <00660069> <43> <0020>"}));
  EXPECT_EQ(GetText(*encoding, GBuffer("ABCD")), "αfi D");
  EXPECT_EQ(GetName(*encoding, 'A'), "alpha");
  EXPECT_EQ(GetName(*encoding, 'B'), "B");  // two characters have no name
  EXPECT_EQ(Encode(*encoding, "αD"), "AD");
  GCharCode code;
  encoding->GetCodeForGlyphName(GBuffer("alpha"), code);
  EXPECT_EQ(code, GCharCode(std::uint8_t{'A'}));
  // The answer has three values: 2 for a code that reads as a space, 0 for one that reads as
  // another character, and 1 for B, which reads as two characters, and for 0x01, which the map
  // leaves out.
  const std::pair<char, int> kCodes[] = {{'C', 2}, {'D', 0}, {'B', 1}, {'\x01', 1}};
  for (const auto& [byte, result] : kCodes) {
    EXPECT_EQ(encoding->IsWhitespaceCode(GCharCode(static_cast<std::uint8_t>(byte))), result) << byte;
  }
  // Cloned before the reset, to show that the copy keeps its map when the source loses its own.
  const auto clone = encoding->Clone();
  encoding->Reset();
  EXPECT_FALSE(encoding->HasToUnicodeCMap());
  EXPECT_EQ(GetText(*clone, GBuffer("A")), "α");
  EXPECT_EQ(GetText(*encoding, GBuffer("A\x01"), GEncoding::kReplaced), "A?");
}

// As cairo, LuaTeX and Chromium tell vertical and joined forms. Another font has a sign of its own for it.
TEST(GFEncoding, PlaceholdersAreNoText) {
  const auto encoding = MakeSimple("WinAnsiEncoding");
  encoding->SetToUnicodeCMap(MakeCMap<GFCMapUnicode>({"bfchar <41> <fffd> <42> <0000> <43> <fffc>"}));
  // The base has letters for A and B, but the map's entries count first, so U+FFFD and U+0000
  // there end in a replacement. U+FFFC passes as a character.
  for (const auto& [code, result] : {std::pair("A", GEncoding::kReplaced), std::pair("B", GEncoding::kReplaced),
                                     std::pair("C", GEncoding::kComplete)}) {
    GBuffer units;
    EXPECT_EQ(encoding->ToUnicode(GBuffer(code), units), result) << code;
  }
}

// As in Type 3 fonts, and in those that are not installed.
TEST(GFEncodingSimple, GlyphNamesBeyondTheListTellTheirCharacters) {
  const auto encoding = MakeSimple("NoEncoding");
  // In order of their codes from 0x80: a number, parts joined by underscores, a suffix after a
  // dot, a number beyond 0xFFFF, and two names that tell no character.
  const char* const kNames[] = {"uni0416", "f_f_i", "A.small", "u1D400", "g12", ".notdef"};
  std::uint8_t code = 0x80;
  for (const char* name : kNames) encoding->SetDifference(code++, GBuffer(name));
  EXPECT_EQ(GetText(*encoding, GBuffer("\x80\x81\x82\x83")), "ЖffiA\U0001D400");
  EXPECT_EQ(GetText(*encoding, GBuffer("\x84\x85"), GEncoding::kReplaced), "??");
  EXPECT_EQ(Encode(*encoding, "Ж"), "\x80");
}

TEST(GFEncoding, EncodingsOfOneFontKeepTheGlyphs) {
  const GFFont font = OpenFont(kTrueTypeFont);
  const auto win = MakeSimple("WinAnsiEncoding", font), mac = MakeSimple("MacRomanEncoding", font);
  GBuffer out;
  // Ä is 0xC4 in the source and 0x80 in the target. The next call converts between equal
  // encodings, so 0x80, the Euro there, must stay as it is.
  EXPECT_EQ(mac->ConvertFrom(GBuffer("\xC4z"), *win, out), GEncoding::kComplete);
  EXPECT_EQ(out, GBuffer("\x80z"));
  EXPECT_EQ(win->ConvertFrom(GBuffer("\x80z"), *win, out), GEncoding::kComplete);
  EXPECT_EQ(out, GBuffer("\x80z"));
  EXPECT_EQ(mac->ConvertFrom(GBuffer("A\xBE"), *win, out), GEncoding::kReplaced);  // three quarters
  EXPECT_EQ(out, GBuffer("A?"));

  // A glyph without a character of its own goes by its number.
  GFEncodingUnicode unicode(0);
  unicode.SetFont(font);
  GBuffer units;
  units.AppendUInt16('A');
  units.AppendUInt16(0x0416);
  // The code 0x90 is the only one given this glyph, so finding it for U+0416 shows that the glyph
  // led the way.
  win->SetDifference(0x90, GBuffer("afii10024"));
  EXPECT_EQ(win->ConvertFrom(units, unicode, out), GEncoding::kComplete);
  EXPECT_EQ(out, GBuffer("A\x90"));
}

TEST(GFEncoding, WrittenToUnicodeMapsReadBack) {
  const auto encoding = MakeSimple("WinAnsiEncoding");  // has no ligatures
  const auto composite = GMakeShared<GFEncodingComposite>();
  // The ranges leave out d800 to dfff, the surrogates, which are no characters by themselves. That
  // leaves 55264 + 8192 = 63456 codes, hence the limit of 60'000 below.
  composite->SetCMap(MakeCMap<GFCMapCID>({"codespacerange <0000> <ffff>", "cidrange <0020> <d7ff> 32 <e000> <ffff> 1"},
                                         "/CMapName /Uni-UTF16-H def"));
  for (const GFEncoding* written :
       {static_cast<GFEncoding*>(encoding.Get()), static_cast<GFEncoding*>(composite.Get())}) {
    // The map goes into a clone, so the original goes on answering from its own tables; otherwise
    // the map would be compared with itself.
    const GSharedObject<GFEncoding> mapped = written->Clone();
    ASSERT_TRUE(GFCreateToUnicodeCMap(*mapped));
    GFCMapUnicode cmap;
    ASSERT_TRUE(mapped->QueryToUnicodeCMap(cmap));
    // Parsing the written stream again must give an equal map, so nothing is lost in its text
    // form.
    EXPECT_TRUE(cmap == GFCMapUnicode(*cmap.GetStream()));
    int codes = 0, different = 0;
    for (std::uint32_t i = 0; i < (written == encoding.Get() ? 256u : 65536u); ++i) {
      const GCharCode code(i, written == encoding.Get() ? 1 : 2);
      GBuffer bytes, own, units;
      code.ToBuffer(bytes);
      const bool isKnown = written->ToUnicode(bytes, own) == GEncoding::kComplete;
      codes += isKnown;
      // Counts a code when just one side knows it, or when both do and their texts differ. A
      // single total keeps a failure from printing thousands of lines.
      different += cmap.GetUnicodeForCode(code, units) != isKnown || (isKnown && units != own);
    }
    // Without a lower limit, an encoding and a map that both know nothing would agree and pass.
    EXPECT_GT(codes, written == encoding.Get() ? 200 : 60'000);
    EXPECT_EQ(different, 0);
  }
}

TEST(GFEncoding, FilesTellTheLettersOfLigatures) {
  const auto spell = [](const char* cmap) { return GFSpellLigatures(GBuffer(cmap)).ToStdString(); };
  // Only complete targets with a known ligature are spelled out: FB01 becomes f and i, FB03
  // becomes f, f and i. FB02 stands as a source code here and stays, as do the unassigned FB07,
  // the three-digit value and the one cut off at the end.
  EXPECT_EQ(spell("<0001> <FB01>\n<FB02> <FB03>\n<0003> <FB07>\n<0004> <FB0>\n<0005> <FB0"),
            "<0001> <00660069>\n<FB02> <006600660069>\n<0003> <FB07>\n<0004> <FB0>\n<0005> <FB0");
  // A range counts up from its target: 1 is FB00, 2 is FB01 and 3 is FB02. Spelling out the first
  // would spoil the others.
  EXPECT_EQ(spell("1 beginbfrange <0001> <0003> <FB00>"), "1 beginbfrange <0001> <0003> <FB00>");
}

TEST(GFEncodingUnicode, CodesAreCharacters) {
  GFEncodingUnicode encoding(0);
  GBuffer units;
  // The letter e and a combining acute accent, then x: three units that must become two codes,
  // since the pair is composed into U+00E9.
  for (const std::uint16_t unit : {0x65, 0x301, 0x78}) units.AppendUInt16(unit);
  GTable<GCharCode> codes;
  EXPECT_TRUE(encoding.SplitCodes(units, codes));
  EXPECT_EQ(codes, (GTable<GCharCode>{GCharCode(std::uint16_t{0xE9}), GCharCode(std::uint16_t{'x'})}));
  GBuffer composed;
  encoding.AppendCodes(codes, composed);
  EXPECT_EQ(GetText(encoding, composed), "éx");
  // A code is a character even without a font, but it has no glyph until one is set.
  EXPECT_EQ(GetGID(encoding, codes[0]), -1);

  const GFFont font = OpenFont(kTrueTypeFont);
  encoding.SetFont(font);
  std::int32_t gid;
  ASSERT_TRUE(font.GetGlyphIndexForUnicode(codes[0], 2, gid));
  EXPECT_EQ(GetGID(encoding, codes[0]), gid);
  GCharCode code;
  EXPECT_TRUE(encoding.GetCodeForGlyphID(gid, code));
  EXPECT_EQ(code, codes[0]);
  GBuffer name;
  EXPECT_TRUE(encoding.GetGlyphName(code, name));
  EXPECT_EQ(name, GBuffer("eacute"));

  // The map now decides the glyph instead of the font: 'x' (0x78) goes to 36, and the way back
  // from 36 leads to 'x' again.
  encoding.SetCMap(MakeCMap<GFCMapCID>({"cidchar <0078> 36 <0079> 60000"}));
  EXPECT_EQ(GetGID(encoding, codes[1]), 36);
  EXPECT_EQ(GetGID(encoding, GCharCode(std::uint16_t{'y'})), -1);  // the font has fewer glyphs
  EXPECT_TRUE(encoding.GetCodeForGlyphID(36, code));
  EXPECT_EQ(code, codes[1]);
}

TEST(GFEncodingCodeIterator, WalksAString) {
  const auto encoding = MakeSimple("WinAnsiEncoding", OpenFont(kTrueTypeFont));
  GFEncodingCodeIterator i(GBuffer("A\x01"), *encoding);
  EXPECT_FALSE(i.HasSplitFailed());
  // The iterator starts before the first code, so Next has to succeed before the code or glyph is
  // read.
  ASSERT_TRUE(i.Next());
  EXPECT_EQ(i.GetCode(), GCharCode(std::uint8_t{'A'}));
  EXPECT_EQ(i.GetGlyphID(), GetGID(*encoding, 'A'));
  ASSERT_TRUE(i.Next());
  // A code without a glyph gives 0 here, while the encoding's own lookup reports failure.
  EXPECT_EQ(i.GetGlyphID(), 0);
  EXPECT_FALSE(i.Next());
  // Asking again after the end must stay false and not run past the string.
  EXPECT_FALSE(i.Next());
  EXPECT_FALSE(GFEncodingCodeIterator(GBuffer(), *encoding).Next());
}

}  // namespace
