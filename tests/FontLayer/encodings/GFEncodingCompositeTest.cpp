/*
 * Checks how GFEncodingComposite gets from codes through CIDs to glyphs of a font, and the
 * functions that set it up, choose its CMap and write its ToUnicode CMap. Configure builds an
 * encoding from a font, an embed flag and a CMap name; ConfigureForeign adds texts and marks the
 * font program as another one than the codes were made for. GetGlyphID and FindGlyph then give the
 * encoding's answer and the font's own, which the tests compare. Texts, widths and the foreign
 * mark are set before the first look-up.
 */
#include <gtest/gtest.h>

#include <cstdio>
#include <fstream>
#include <functional>

#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "BasicFrameworkCoreLayer/text/GSimpleEncoding.h"
#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/encodings/GFCompositeSetup.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "FontLayer/encodings/GFToUnicodeWriter.h"
#include "FontLayer/fonts/GFSFNT.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/FontLayer/cmaps/CMapText.h"
#include "tests/TestFolder.h"

namespace {

// The 16-bit type makes this a code of two bytes, so Code('A') is 00 41. Where a CMap takes single
// bytes, the tests give GCharCode a length of 1 instead.
GCharCode Code(std::uint16_t value) { return GCharCode(value); }

// The manager is static so that it outlives the encodings that the tests make with it. A CMap name
// that can't be found throws 700040.
GSharedObject<GFEncodingComposite> Configure(const GFFont& font, bool embed, const char* cmap) {
  static const auto manager = MakeCMapManager();
  const auto encoding = GMakeShared<GFEncodingComposite>();
  GFConfigureCompositeEncodingByCMapName(manager.Get(), font, embed, cmap, *encoding);
  return encoding;
}

// Of a file without the program, which tells the texts of its glyph numbers.
GSharedObject<GFEncodingComposite> ConfigureForeign(const GFFont& font, const std::string& texts) {
  // With Identity-H a code is the CID, and so the glyph number that the producer used. The texts
  // are the only hint of what that number meant there.
  const auto encoding = Configure(font, false, "Identity-H");
  encoding->SetToUnicodeCMap(MakeCMap<GFCMapUnicode>({"codespacerange <0000> <ffff>", texts}));
  encoding->SetForeignProgram(true);
  return encoding;
}

// A failed look-up becomes -1, which no glyph has, so one expectation covers both outcomes. The
// number is read only after success, as it has no value before.
std::int32_t GetGlyphID(const GFEncoding& encoding, const GCharCode& code) {
  std::int32_t gid;
  return encoding.GetGlyphID(code, gid) ? gid : -1;
}

std::int32_t FindGlyph(const GFFont& font, std::uint16_t character) {
  std::int32_t gid;
  font.GetGlyphIndexForUnicode(Code(character), 0, gid);
  return gid;
}

// Reset doesn't lead back to the state of a new encoding: both fallback flags are set at first and
// cleared afterwards.
TEST(GFEncodingComposite, NewAndReset) {
  const auto encoding = GMakeShared<GFEncodingComposite>();
  EXPECT_TRUE(encoding->IsEmptyFallbackCollection() && encoding->UsesEmptyFallbackCMap());
  EXPECT_EQ(GetGlyphID(*encoding, Code(1)), -1);
  EXPECT_EQ(encoding->CheckGlyph(Code(1)), GFEncoding::kGlyphUnknown);
  // GetGlyphID and CheckGlyph answer without a font, while GetGlyphForCID throws.
  EXPECT_EQ(GetThrownCode([&] { encoding->GetGlyphForCID(1); }), 700050);
  encoding->Reset();
  EXPECT_FALSE(encoding->IsEmptyFallbackCollection() || encoding->UsesEmptyFallbackCMap());
  EXPECT_EQ(encoding->GetSupplement(), -1);
  EXPECT_EQ(GetThrownCode([&] { encoding->SetCMap(GFCMap(OpenTrueTypeFont())); }), 700041);
}

TEST(GFEncodingComposite, MapsFromCIDToGlyph) {
  std::int32_t gid, cid;
  // 200000 bytes would make 100000 entries of two bytes, but the table ends at 65536, as many as
  // there are two-byte CIDs.
  GMemoryInStream tooMuch(GBuffer(std::string(200000, '\1')));
  EXPECT_EQ(GFCIDToGIDMap(tooMuch).GetCount(), 65536);
  // Entries are two bytes, the high one first: CID 0 has glyph 5 and CID 1 has 0x102. The fifth
  // byte is half an entry and is dropped, so CID 2 has none. The length is given because the bytes
  // begin with a zero.
  const GFCIDToGIDMap table(GBuffer(std::string_view("\0\5\1\2\7", 5)));
  EXPECT_TRUE(table.GetGlyphID(1, gid));
  EXPECT_EQ(gid, 0x102);
  EXPECT_FALSE(table.GetGlyphID(2, gid) || table.GetGlyphID(-1, gid));
  // The way back searches the entries: glyph 5 stands at CID 0, and glyph 9 in none.
  EXPECT_TRUE(table.GetCID(5, cid));
  EXPECT_EQ(cid, 0);
  EXPECT_FALSE(table.GetCID(9, cid));

  const GFFont font = OpenTrueTypeFont();
  const auto encoding = Configure(font, true, "Identity-H");
  ASSERT_TRUE(encoding->GetCIDToGIDMap() && encoding->GetCIDToGIDMap()->IsIdentity());
  EXPECT_EQ(GetGlyphID(*encoding, Code(100)), 100);
  // Glyph numbers start at 0, so the count itself is the first number that the identity must
  // refuse.
  EXPECT_EQ(GetGlyphID(*encoding, Code(static_cast<std::uint16_t>(font.GetGlyphCount()))), -1);
  EXPECT_EQ(encoding->CheckGlyph(Code(0)), GFEncoding::kGlyphPresent);
  EXPECT_EQ(encoding->CheckGlyph(Code(0xFFF0)), GFEncoding::kGlyphMissing);
}

// With no pairs at all isSame stays true, so its value means something only once the count is
// known.
struct CountPairs final : GFEncodingComposite::CIDGIDProcessor {
  void ProcessCIDGID(std::int32_t cid, std::int32_t gid) override {
    ++count;
    isSame &= cid == gid;
  }
  int count = 0;
  bool isSame = true;
};

// Without embedding there is no table from CIDs to glyphs, so the way leads from the CID to a
// character and from there to the font's glyph.
TEST(GFEncodingComposite, FontsThatStayOutsideAreAskedForCharacters) {
  const GFFont font = OpenTrueTypeFont();
  for (const char* cmap : {"UniJIS-UTF16-H", "90msp-RKSJ-H"}) {
    SCOPED_TRACE(cmap);
    const auto encoding = Configure(font, false, cmap);
    EXPECT_FALSE(encoding->GetCIDToGIDMap());
    GBuffer bytes;
    // The two CMaps write R differently, as 00 52 and as the single byte 52, so the code is taken
    // from the encoding rather than written here.
    ASSERT_TRUE(encoding->UnicodeToCode('R', bytes));
    GCharCode code;
    ASSERT_TRUE(encoding->GetSingleCode(bytes, code));
    EXPECT_EQ(GetGlyphID(*encoding, code), FindGlyph(font, 'R'));
    GBuffer name;
    EXPECT_TRUE(encoding->GetGlyphName(code, name));
    EXPECT_EQ(name, "R");
    CountPairs pairs;
    encoding->ProcessCIDGIDPairs(pairs);
    EXPECT_GT(pairs.count, 100);
    // CIDs follow the Japanese collection and glyph numbers the font, so an identity here would
    // mean that the characters weren't asked.
    EXPECT_FALSE(pairs.isSame);

    // Embedded, the same look-ups are written down.
    const auto embedded = Configure(font, true, cmap);
    ASSERT_TRUE(embedded->GetCIDToGIDMap());
    EXPECT_EQ(GetGlyphID(*embedded, code), FindGlyph(font, 'R'));
    GCharCode back;
    EXPECT_TRUE(embedded->GetCodeForGlyphID(FindGlyph(font, 'R'), back));
  }
}

TEST(GFEncodingComposite, AnotherProgramShowsTheLettersOfTheText) {
  const GFFont font = OpenTrueTypeFont();
  // A row's codes are this font's glyph numbers of the first string, and the second string gives
  // their texts. In the first row the fourth code is the number of "a" but is told as "ö". As the
  // other three agree, the code has to show ö, not the a that stands at its number here.
  const struct {
    std::u16string glyphs, text,
        shown;  // what the producer's numbers show here, what it meant, and what is to be shown
  } cases[] = {{u"ABCa", u"ABC\u00F6", u"ABC\u00F6"},
               {u"ABC\u0100", u"ABC\uFB01", u"ABC\uFB01"},                 // which the texts tell as its two letters
               {u"\u00AA\u00BA\u00B2", u"ao2", u"\u00AA\u00BA\u00B2"},     // forms, as Arabic letters have them
               {u"(b", u")b", u"(b"},                                      // mirrored in a line that runs to the left
               {u"ABC\u010C", u"ABC\u010D", u"ABC\u010D"},                 // whose capital stands beside it
               {u"ABC\u010C", u"abc\u010D", u"ABC\u010C"},                 // small capitals
               {u"AB\u2013\u201C", u"AB\u2014\u201D", u"AB\u2014\u201D"},  // the dash is as far off as the quote
               {u"AB\u2013\u201C", u"AB\u2014\u201C", u"AB\u2013\u201C"},
               {u"AB\u2013", u"AB\uFFFD", u"AB\u2013"}};
  for (const auto& row : cases) {
    std::string texts = "bfchar";
    for (std::size_t i = 0; i < row.text.size(); ++i) {
      char entry[24];
      // The ligature is told as f and i, two units that take eight digits: <00660069>. The number
      // 0x660069 is above 0xFFFF, which picks the longer format. That entry has 18 characters and
      // a final zero, so 24 are enough.
      const int told = row.text[i] == u'\uFB01' ? 0x660069 : row.text[i];
      std::snprintf(entry, sizeof entry, told > 0xFFFF ? " <%04x> <%08x>" : " <%04x> <%04x>",
                    FindGlyph(font, row.glyphs[i]), told);
      texts += entry;
    }
    const auto encoding = ConfigureForeign(font, texts);
    for (const bool isEmbedded : {false, true}) {
      // The first round asks without a table. The second writes the same answers into one, which
      // must not change any of them.
      if (isEmbedded) encoding->BuildCIDToGIDMap();
      for (std::size_t i = 0; i < row.text.size(); ++i) {
        const auto code = static_cast<std::uint16_t>(FindGlyph(font, row.glyphs[i]));
        EXPECT_EQ(GetGlyphID(*encoding, Code(code)), FindGlyph(font, row.shown[i])) << texts;
      }
    }
  }
}

// Their joined forms have no text of their own.
TEST(GFEncodingComposite, ArabicLettersAreMissingWhereAnotherProgramNumbersThemDifferently) {
  const GFFont font = OpenTrueTypeFont();
  // A and B are told for the numbers they have here, so B stays. 0x26 is told as an Arabic letter
  // that isn't at that number in this font. Its plain form could be the wrong one within a word,
  // so the code gets no glyph.
  const auto encoding = ConfigureForeign(font, "bfchar <0024> <0041> <0025> <0042> <0026> <0628> <0027> <0627>");
  EXPECT_EQ(GetGlyphID(*encoding, Code(0x25)), FindGlyph(font, 'B'));
  EXPECT_EQ(GetGlyphID(*encoding, Code(0x26)), -1);
}

TEST(GFEncodingComposite, GlyphsStayWhereOneOfThemHasTheTextOfTheWord) {
  const GFFont font = OpenTrueTypeFont();
  // The last code is told as two Hebrew letters, which no single character can be compared with.
  // That is no sign of another numbering, so 0x26 keeps its glyph, and so does 0x27, which has no
  // text.
  const auto encoding = ConfigureForeign(font, "bfchar <0024> <0041> <0025> <0042> <0026> <05E905DC>");
  EXPECT_EQ(GetGlyphID(*encoding, Code(0x26)), 0x26);
  EXPECT_EQ(GetGlyphID(*encoding, Code(0x27)), 0x27);
}

TEST(GFEncodingComposite, GlyphsAreNotTakenFromAProgramThatHasOtherWidthsThere) {
  const GFFont font = OpenTrueTypeFont();
  const auto a = static_cast<std::uint16_t>(FindGlyph(font, 'A'));
  const auto i = static_cast<std::uint16_t>(FindGlyph(font, 'i'));
  // The change is added to the listed width of "i". A difference of 0.4 is let pass. With 40 and
  // no texts the whole numbering is in doubt, and A is lost too. Where A has a matching text it
  // stays, and "i" is lost only if it has no text itself. With a text the character decides, so
  // <006A> shows j in spite of the width.
  const struct {
    const char* texts;
    double change;
    std::int32_t shownA, shownI;
  } cases[] = {
      {nullptr, 0.4, a, i},
      {nullptr, 40, -1, -1},
      {"bfchar <0024> <0041> <004c> <>", 0.4, a, i},
      {"bfchar <0024> <0041> <004c> <>", 40, a, -1},  // without a text, as parts of a word may be
      {"bfchar <0024> <0041> <004c> <0069>", 40, a, i},
      {"bfchar <0024> <0041> <004c> <006A>", 40, a, FindGlyph(font, 'j')},
  };
  // The rows write both codes as literal numbers, so they only make sense in a font that numbers A
  // and i this way.
  ASSERT_TRUE(a == 0x24 && i == 0x4C);
  for (const auto& row : cases) {
    const auto encoding = Configure(font, false, "Identity-H");
    // Configure may have brought a ToUnicode CMap; the rows without texts need an encoding that
    // has none.
    encoding->ClearToUnicodeCMap();
    if (row.texts) {
      encoding->SetToUnicodeCMap(MakeCMap<GFCMapUnicode>({"codespacerange <0000> <ffff>", row.texts}));
    }
    encoding->SetForeignProgram(true);
    // Only "i" has a listed width. An empty result means that nothing is known of the others,
    // which differs from a width of 0.
    encoding->SetListedWidths([&](std::int32_t cid) {
      return cid == i ? std::optional(font.GetGlyph(cid).GetWidth() + row.change) : std::nullopt;
    });
    EXPECT_EQ(GetGlyphID(*encoding, Code(a)), row.shownA) << row.change;
    EXPECT_EQ(GetGlyphID(*encoding, Code(i)), row.shownI) << row.change;
    EXPECT_EQ(GetGlyphID(*encoding, Code(0)), 0);
    // A text that takes this program says so rather than lose the glyph. One without characters of its own is drawn
    // with its neighbour.
    GBuffer text, kept;
    encoding->AppendCode(Code(i), text);
    EXPECT_EQ(Configure(font, true, "Identity-H")->ConvertFrom(text, *encoding, kept),
              row.shownI < 0 && !row.texts ? GEncoding::kReplaced : GEncoding::kComplete)
        << row.change;
  }
}

// Producers differ in what they list for glyphs that the text doesn't use, and versions of a font in some signs.
TEST(GFEncodingComposite, GlyphsStayWhereOnlyOthersHaveOtherWidths) {
  const GFFont font = OpenTrueTypeFont();
  const auto widthOf = [&](std::int32_t cid) { return font.GetGlyph(cid).GetWidth(); };
  const std::int32_t space = 3, a = 0x24, i = 0x4C;
  // The second row gives each CID the width of the last used glyph up to it, so 0x30 gets that of
  // A (0x24). Rows three and four change a single glyph each. In the last one, CIDs above 60 have
  // the width of the glyph before them: "i" (76) gets that of 75, as do its neighbours in turn, so
  // its number can't be trusted. A (36) lies below the shift and stays.
  const struct {
    const char* what;
    std::function<double(std::int32_t)> width;
    std::int32_t shownI;
  } cases[] = {
      {"nothing for others", [&](std::int32_t cid) { return cid == a || cid == i ? widthOf(cid) : 0; }, i},
      {"that of the glyph before", [&](std::int32_t cid) { return widthOf(cid < a   ? space
                                                                          : cid < i ? a
                                                                                    : i); }, i},
      {"a redrawn sign", [&](std::int32_t cid) { return widthOf(cid) + (cid == 200 ? 50 : 0); }, i},
      {"stretched spaces", [&](std::int32_t cid) { return widthOf(cid) + (cid == space ? 50 : 0); }, i},
      {"one glyph more before the small letters", [&](std::int32_t cid) { return widthOf(cid - (cid > 60)); }, -1},
  };
  for (const auto& row : cases) {
    const auto encoding = Configure(font, false, "Identity-H");
    encoding->ClearToUnicodeCMap();
    encoding->SetForeignProgram(true);
    // Each CID has a listed width here, if only 0, so the encoding has to tell from the values
    // which of them count.
    encoding->SetListedWidths([&](std::int32_t cid) { return std::optional(row.width(cid)); });
    EXPECT_EQ(GetGlyphID(*encoding, Code(space)), space) << row.what;
    EXPECT_EQ(GetGlyphID(*encoding, Code(a)), a) << row.what;
    EXPECT_EQ(GetGlyphID(*encoding, Code(i)), row.shownI) << row.what;
  }
}

TEST(GFEncodingComposite, HalfwidthSpacesAndBarsAreDrawn) {
  const GFFont font = OpenFont("/usr/share/fonts/opentype/ipafont-mincho/ipam.ttf");
  // The CMaps belong to three collections, the Japanese one and two Chinese ones, and each has
  // CIDs of its own for the halfwidth characters. Both characters are single bytes in all four.
  for (const char* cmap : {"90ms-RKSJ-H", "EUC-H", "GBK-EUC-H", "ETen-B5-H"}) {
    for (const char character : {' ', '|'}) {
      EXPECT_EQ(GetGlyphID(*Configure(font, true, cmap), GCharCode(character, 1)), FindGlyph(font, character)) << cmap;
    }
  }
}

// A font that shows a W in vertical text where there is an A.
GFFont MakeVerticalFont(const char* path) {
  const GFFont source = OpenFont(path);
  std::ifstream file(path, std::ios::binary);
  const GBuffer data = GBuffer::FromStdString(std::string(std::istreambuf_iterator<char>(file), {}));
  std::vector<GFSFNT::Table> tables = GFSFNT(data.View()).GetTables();
  // A table that the font already has would stand beside the new one under the same tag, so it is
  // taken out first.
  std::erase_if(tables, [](const GFSFNT::Table& table) { return table.tag == GFSFNT::Tag("GSUB"); });
  GBuffer gsub;
  const int from = FindGlyph(source, 'A'), to = FindGlyph(source, 'W');
  // These are 16-bit words with offsets in bytes. The header puts the features at 10 and the
  // lookups at 24. The feature table follows at 10 + 8 = 18, the lookup at 24 + 4 = 28, its
  // subtable at 28 + 8 = 36 and the coverage at 36 + 6 = 42. The subtable adds to - from to the
  // one covered glyph, so A becomes W. A word put in or taken out shifts the offsets.
  for (const int value : {1, 0,      10,     10, 24,        // scripts stand in for nothing here
                          1, 0x7665, 0x7274, 8,  0,  1, 0,  // feature "vert" with lookup 0
                          1, 4,      1,      0,  1,  8, 1, 6, to - from, 1, 1, from}) {
    // The high byte goes first, as in all tables of such fonts. The casts keep the low 16 bits, so
    // a negative difference is stored as its two's complement, as the format wants it.
    gsub.AppendByte(static_cast<std::uint8_t>(value >> 8));
    gsub.AppendByte(static_cast<std::uint8_t>(value));
  }
  tables.push_back({GFSFNT::Tag("GSUB"), gsub.View()});
  // The first word of the file tells the kind of outlines: 0x00010000 for TrueType, OTTO for CFF.
  GMemoryInStream stream(GFSFNT::Write(GFFontTrueType::CanHold(source) ? 0x00010000 : GFSFNT::Tag("OTTO"), tables));
  return GFFont(stream);
}

// Whatever kind of outlines the new font has.
TEST(GFEncodingComposite, VerticalTextKeepsItsFormsInAnotherFont) {
  for (const char* path : {"/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf",
                           "/usr/share/fonts/opentype/urw-base35/NimbusSans-Regular.otf"}) {
    const GFFont font = MakeVerticalFont(path);
    const auto encoding = Configure(font, true, "Identity-V");
    GBuffer bytes;
    EXPECT_EQ(encoding->ConvertFrom(GBuffer("A"), *GWinAnsiEncoding::GetInstance(), bytes), GEncoding::kComplete);
    // Codes of Identity-V are glyph numbers, so the vertical form has to be chosen while the text
    // is converted. Afterwards nothing tells that the W was an A.
    EXPECT_EQ(GCharCode(bytes), Code(static_cast<std::uint16_t>(FindGlyph(font, 'W')))) << path;
  }
}

TEST(GFEncodingComposite, VerticalTextTakesVerticalForms) {
  const GFFont font = MakeVerticalFont("/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf");
  ASSERT_TRUE(GFFontTrueType(font).HasVerticalGlyphs());
  const std::int32_t a = FindGlyph(font, 'A'), w = FindGlyph(font, 'W');
  EXPECT_EQ(GFFontTrueType(font).GetVerticalGlyph(a), w);
  // A glyph without a vertical form comes back as it is, so callers needn't ask first whether
  // there is one.
  EXPECT_EQ(GFFontTrueType(font).GetVerticalGlyph(w), w);
  EXPECT_EQ(GetGlyphID(*Configure(font, false, "UniJIS-UTF16-H"), Code('A')), a);
  // The code stays that of A, and only the look-up of its glyph turns to the vertical form. With
  // Identity-V below, the code itself changes.
  EXPECT_EQ(GetGlyphID(*Configure(font, false, "UniJIS-UTF16-V"), Code('A')), w);
  GBuffer bytes;
  const auto identity = Configure(font, true, "Identity-V");
  EXPECT_EQ(identity->GetWritingMode(), 1);
  EXPECT_TRUE(identity->UnicodeToCode('A', bytes));
  EXPECT_EQ(GCharCode(bytes), Code(static_cast<std::uint16_t>(w)));
}

// The font has a table of vertical forms, but those of dashes and brackets are characters of their own.
TEST(GFEncodingComposite, VerticalDashesAndBracketsAreThoseOfTheFont) {
  const GFFont font = OpenFont("/usr/share/fonts/truetype/arphic/ukai.ttc");
  // Each pair is a character and the one whose glyph stands for it in vertical text. The last is
  // an ideograph, which keeps its shape and so has to map to itself.
  constexpr std::pair<std::uint16_t, std::uint16_t> kForms[] = {{0x2014, 0xFE31}, {0xFF08, 0xFE35}, {0x300C, 0xFE41},
                                                                {0x300F, 0xFE44}, {0x3016, 0xFE17}, {0x4E03, 0x4E03}};
  for (const auto& [character, form] : kForms) {
    EXPECT_EQ(GetGlyphID(*Configure(font, true, "UniGB-UTF16-V"), Code(character)), FindGlyph(font, form)) << character;
    EXPECT_EQ(GetGlyphID(*Configure(font, true, "UniGB-UTF16-H"), Code(character)), FindGlyph(font, character));
    GBuffer units;  // who looks for a bracket finds it
    const GCharCode glyph(static_cast<std::uint16_t>(FindGlyph(font, form)));
    // Back from the glyph, the text is the ordinary character, not the presentation form: the
    // glyph of U+FE35 is read as U+FF08.
    EXPECT_TRUE(Configure(font, true, "Identity-V")->CodeToUnicode(glyph, units));
    EXPECT_EQ(units.GetUnit(0), character);
  }
}

TEST(GFEncodingComposite, StringsOfOneCollectionAreConvertedByCID) {
  // Neither encoding has a font, so the only way from one to the other is the CID that both CMaps
  // give a character.
  const auto rksj = Configure(GFFont(), false, "90ms-RKSJ-H"), unicode = Configure(GFFont(), false, "UniJIS-UTF16-H");
  // The literal is split because a hexadecimal escape takes all digits that follow: "\x9FA" would
  // be a single character.
  const GBuffer text(
      "\x88\x9F"
      "A");
  GBuffer out, units;
  EXPECT_EQ(unicode->ConvertFrom(text, *rksj, out), GEncoding::kComplete);
  // 88 9F comes out as U+4E9C, and the one-byte A as two bytes. The length is needed because of
  // the zero byte among them.
  EXPECT_EQ(out, GBuffer(std::string_view("\x4E\x9C\0A", 4)));
  EXPECT_EQ(rksj->ToUnicode(text, units), GEncoding::kComplete);
  EXPECT_EQ(units.GetUnit(0), 0x4E9C);
  EXPECT_EQ(rksj->ConvertFrom(text, *Configure(GFFont(), false, "90ms-RKSJ-H"), out), GEncoding::kComplete);
  EXPECT_EQ(out, text);
  GCharCode code;
  EXPECT_TRUE(unicode->GetDefaultCode(code));
  EXPECT_EQ(code, Code('?'));
}

// Without a ToUnicode CMap the text is empty.
std::string GetText(const GFEncoding& encoding) {
  GFCMapUnicode cmap;
  GBuffer text;
  if (encoding.QueryToUnicodeCMap(cmap)) GInStreamReadAll(*cmap.GetStream(), text);
  return text.ToStdString();
}

TEST(GFCreateToUnicodeCMap, WritesTheFormOfPDF) {
  const auto encoding = GMakeShared<GFEncodingSimple>();
  encoding->SetBaseEncodingName(GBuffer("NoEncoding"));
  // No code has a name yet, so there is nothing to tell and no CMap is made.
  EXPECT_FALSE(GFCreateToUnicodeCMap(*encoding));
  encoding->SetDifference(65, GBuffer("A"));
  encoding->SetDifference(66, GBuffer("Euro"));
  ASSERT_TRUE(GFCreateToUnicodeCMap(*encoding));
  // The names supply the texts: "Euro" at 66 becomes <42> <20AC>. The codespace has one byte, as
  // the codes of a simple encoding do.
  EXPECT_EQ(GetText(*encoding),
            "/CIDInit /ProcSet findresource begin\n12 dict begin\nbegincmap\n/CIDSystemInfo\n<< /Registry (Adobe)\n"
            "/Ordering (UCS) /Supplement 0 >> def\n/CMapName /Adobe-Identity-UCS def\n/CMapType 2 def\n"
            "1 begincodespacerange\n<00> <FF>\nendcodespacerange\n"
            "2 beginbfchar\n<41> <0041>\n<42> <20AC>\nendbfchar\n"
            "endcmap CMapName currentdict /CMap defineresource pop end end\n");

  const auto composite = Configure(OpenTrueTypeFont(), true, "Identity-H");
  const std::string text = GetText(*composite);
  EXPECT_NE(text.find("1 begincodespacerange\n<0000> <FFFF>\n"), text.npos);
  // A section holds at most 100 entries, so the many glyphs are spread over several. The next line
  // makes sure that no empty section is written.
  EXPECT_NE(text.find("\n100 beginbfchar\n"), text.npos);
  EXPECT_EQ(text.find("\n0 beginbfchar\n"), text.npos);
}

TEST(GFCompositeSetup, ChoosesTheCMap) {
  const auto manager = MakeCMapManager();
  const GFFont trueType = OpenTrueTypeFont(), openType = OpenOpenTypeFont();
  // Names come without their ending, and the writing mode adds -H for 0 or -V for 1. Embedded
  // fonts get an identity, as does the OpenType font without names. Otherwise the text decides
  // between the names, so Korean picks the second of three, and a name that isn't installed is
  // passed over while another one is left.
  const struct {
    const GFFont& font;
    bool embed;
    const char* text;
    std::int32_t writingMode;
    GFCMapNames names;
    const char* expected;
  } cases[] = {{trueType, true, "abc", 0, {}, "Identity-H"},
               {trueType, true, "abc", 1, {}, "Identity-V"},
               {openType, false, "abc", 0, {}, "Identity-H"},
               {trueType,
                false,
                "한국어 한국어 한국어 한국어 한국어 한국어 한국어 한국어 한국어 한국어 한국어 한국어 한국어",
                0,
                {"UniJIS-UTF16", "UniKS-UTF16", "UniGB-UTF16"},
                "UniKS-UTF16-H"},
               {trueType, false, "abc", 1, {"Missing", "UniCNS-UTF16"}, "UniCNS-UTF16-V"}};
  for (const auto& c : cases) {
    GFCMapCID cmap;
    GFSelectCMapForFont(manager.Get(), c.font, c.embed, GString::FromUTF8(c.text), c.writingMode, c.names, cmap);
    std::string name;
    cmap.GetCMapName(name);
    EXPECT_EQ(name, c.expected);
  }
  GFCMapCID cmap;
  // Here the missing name is the only one, so there is nothing to fall back on.
  EXPECT_EQ(
      GetThrownCode([&] { GFSelectCMapForFont(manager.Get(), trueType, false, GString("a"), 0, {"Missing"}, cmap); }),
      700040);
  EXPECT_EQ(GetThrownCode([&] { Configure(trueType, true, "Missing-H"); }), 700040);
}

}  // namespace
