/*
 * Asks fonts for names, measures, glyphs, characters, rights and programs, and compares the
 * answers with another program, with figures from the fonts' tables or with tables built for the
 * purpose. Such tables are written number by number with GFPutUInt16() and GFPutUInt32(), and
 * OpenFontWithTable() makes a font that has them. Expected errors are told apart by the codes that
 * GetThrownCode() returns. The GreedyFont tests add a limit of time, and the last test cuts files
 * short at several places.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <ctime>
#include <filesystem>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/GFException.h"
#include "FontLayer/GFFontEngine.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "FontLayer/fonts/GFFontImp.h"
#include "FontLayer/fonts/GFSFNT.h"
#include "FontLayer/fonts/GFType1Stream.h"
#include "FontLayer/subsetting/GFCFFFromType1.h"
#include "FontLayer/subsetting/GFCFFToCFF.h"
#include "FontLayer/subsetting/GFSubsetter.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/TestFolder.h"

namespace {

// Another reader of fonts says the same about all of them.
TEST(GFFont, AgreesWithFontconfigOnNames) {
  // The command and the expected text grow in the same loop, so the lines of fc-scan match
  // whatever order the folders are read in. Spacing is 100 for a fixed pitch and empty otherwise.
  std::string command = "fc-scan -f '%{postscriptname}|%{family[0]}|%{spacing}\n'", expected;
  for (const char* folder : {kOpenTypeFonts, kType1Fonts, kTrueTypeFonts}) {
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
      const std::string extension = entry.path().extension();
      if (extension != ".otf" && extension != ".t1" && extension != ".ttf") continue;
      const GFFont font = OpenFont(entry.path());
      std::string name, family;
      font.GetPostScriptName(name);
      EXPECT_TRUE(font.GetFamilyName(family));
      command += " " + entry.path().string();
      expected += name + "|" + family + "|" + (font.IsFixedPitch() ? "100" : "") + "\n";
    }
  }
  // Without fonts both texts would be empty and agree.
  EXPECT_GT(std::count(expected.begin(), expected.end(), '\n'), 80);
  EXPECT_EQ(RunCommand(command), expected);
}

// Measures are in thousandths of the em: 1366 of 2048 units is 1366 / 2.048, about 667. A gidOfA
// of -1 is not compared.
struct Facts {
  GFFont font;
  const char* kind;
  std::int32_t gidOfA;
  double width, ascent, stemV, leading;
  bool isSerif, isItalic;
  const char* vendor;
};

TEST(GFFont, TellsMeasures) {
  // Taken from the fonts' tables, and from the programs' own dictionaries.
  const Facts all[] = {{OpenTrueTypeFont(), "FontTrueType", 36, 1366 / 2.048, 1854 / 2.048, 0, 67 / 2.048, false, false,
                        "Ascender Corporation"},
                       {OpenOpenTypeFont(), "FontOTFCFF", 34, 667, 729, 93, 200, false, false, ""},
                       {OpenType1Font("NimbusRoman-Italic"), "FontType1", -1, 611, 951, 78, 0, false, true, ""}};
  for (const Facts& facts : all) {
    SCOPED_TRACE(facts.kind);
    GInternedName kind;
    EXPECT_TRUE(facts.font.GetFontProgram(kind));
    EXPECT_EQ(kind, GInternedName(facts.kind));
    std::int32_t gid;
    ASSERT_TRUE(facts.font.GetGlyphIDByName(GBuffer("A"), 2, gid));
    EXPECT_TRUE(facts.gidOfA < 0 || gid == facts.gidOfA);
    EXPECT_DOUBLE_EQ(facts.font.GetGlyph(gid).GetWidth(), facts.width);
    EXPECT_DOUBLE_EQ(facts.font.GetAscent(), facts.ascent);
    EXPECT_DOUBLE_EQ(facts.font.GetStemV(), facts.stemV);
    EXPECT_NEAR(facts.font.GetLeading(), facts.leading, 0.01);
    EXPECT_EQ(facts.font.IsItalic(), facts.isItalic);
    std::string vendor;
    facts.font.GetVendorName(vendor);
    EXPECT_EQ(vendor, facts.vendor);
    // The letter, its box and its outline belong together.
    const GFGlyphRef glyph = facts.font.GetGlyph(gid);
    EXPECT_GT(glyph.GetOutline().CountPoints(), 8);
    EXPECT_GT(glyph.GetBBox().y1, 600);
    GCharCode character;
    EXPECT_TRUE(facts.font.GetUnicodeForGlyph(gid, 2, character));
    EXPECT_EQ(character, GCharCode(std::uint16_t{'A'}));
  }
  const GFFont serif = OpenTrueTypeFont("LiberationSerif-Regular");
  EXPECT_TRUE(serif.IsSerif());
}

// ReportLab writes wrong widths for glyphs that only serve as parts of others.
TEST(GFFont, ComposedGlyphsHaveTheirOwnWidth) {
  GBuffer data;
  GInternedName kind;
  GInStreamReadAll(*OpenTrueTypeFont().GetFontProgram(kind), data);
  std::string measures(GFSFNT(data.View()).GetTable("hmtx").GetBytes());
  constexpr std::size_t kA = 36;
  // An entry has four bytes and starts with the advance. 1366 is 0x0556; without its high byte 86
  // is left, about 42 thousandths. The entry of Aacute keeps 1366, so a width taken from its part
  // A would show.
  measures[4 * kA] = 0;
  const GFFont font = OpenFontWithTable("hmtx", GBuffer(measures));
  std::int32_t gid;
  ASSERT_TRUE(font.GetGlyphIDByName(GBuffer("Aacute"), 2, gid));
  EXPECT_LT(font.GetGlyph(kA).GetWidth(), 100);
  EXPECT_DOUBLE_EQ(font.GetGlyph(gid).GetWidth(), 1366 / 2.048);
}

// A glyph that memory lacks for is no missing one: its width would go into documents, and its outline be left out.
TEST(GFFont, GlyphsAreAskedForAgainWhereMemoryRanOut) {
  // Static, because a lambda that captures something could not become the plain function that
  // FreeType calls.
  static void* (*usual)(FT_Memory, long);
  for (GFFont (*open)(const std::string&) : {OpenTrueTypeFont, OpenOpenTypeFont, OpenType1Font}) {
    const GFFont font = open(open == OpenTrueTypeFont ? "LiberationSans-Regular" : "NimbusSans-Regular");
    const FT_Memory memory = static_cast<GFFontImp&>(*font.GetImp()).GetFace()->memory;
    usual = memory->alloc;
    // Fails once and puts the usual function back at the same time, so the next request finds
    // memory.
    memory->alloc = [](FT_Memory used, long) -> void* {
      used->alloc = usual;
      return nullptr;
    };
    EXPECT_THROW(font.GetGlyph(40), GMemoryException);
    // Shows that the failing function was really called.
    EXPECT_EQ(memory->alloc, usual);
    // The failure must not be kept: the second request gives the glyph itself and not glyph 0.
    EXPECT_FALSE(font.GetGlyph(40) == font.GetGlyph(0));
  }
}

// One design in three kinds of program.
TEST(GFFont, AllKindsOfProgramTellTheSameStemsAndSlant) {
  const GFFontOTFCFF openType(OpenOpenTypeFont("NimbusRoman-Italic"));
  const GFFont type1 = OpenType1Font("NimbusRoman-Italic");
  for (const GFFont& font : {type1, GFFont(*openType.GetCFFStream()), GFFont(GFConvertType1ToCFF(type1))}) {
    EXPECT_EQ(font.GetStemV(), openType.GetStemV());
    EXPECT_EQ(font.GetStemH(), openType.GetStemH());
    // Keeps stems that are swapped, or all 0, from passing.
    EXPECT_GT(font.GetStemV(), font.GetStemH());
    EXPECT_EQ(font.GetItalicAngle(), -15.5);
  }
}

TEST(GFFont, CharactersOutsideTheMapAreFoundByTheirNumberedNames) {
  std::int32_t gid;
  GBuffer name;
  const GFFont font = OpenTrueTypeFont();
  ASSERT_TRUE(font.GetGlyphIndexForUnicode(GCharCode(std::uint16_t{0x2074}), 0, gid));
  EXPECT_TRUE(font.GetGlyphNameForGID(gid, 0, name) && name == "uni2074");
}

TEST(GFFont, AGlyphOfSeveralCharactersStandsForTheCommonOne) {
  const struct {
    // low and high are two characters of one glyph, with low the smaller because the ranges of the
    // map must rise. The list shows which one wins: the space over the no-break space, ideographs
    // over radicals and compatibility forms, and the ligature fi over a code for private use.
    std::uint16_t low, high, meant;
  } cases[] = {{0x20, 0xA0, 0x20},       {0x2F47, 0x65E5, 0x65E5}, {0x2ED1, 0x9577, 0x9577}, {0x3B35, 0x80F6, 0x80F6},
               {0x2027, 0x30FB, 0x30FB}, {0x2329, 0x3008, 0x3008}, {0x91D1, 0xF90A, 0x91D1}, {0xF001, 0xFB01, 0xFB01}};
  for (const auto& c : cases) {
    GBuffer map;
    // A map of format 12 for platform 3, encoding 10, at byte 12. Its 40 bytes are 16 for the
    // header and 12 for each of two ranges, which have first code, last code and glyph.
    for (const std::uint32_t number : {1u, 0x3000Au, 12u, 0xC0000u, 40u, 0u, 2u}) GFPutUInt32(map, number);
    for (const int number : {+c.low, +c.low, 40, +c.high, +c.high, 40}) GFPutUInt32(map, number);
    GCharCode found;
    EXPECT_TRUE(OpenFontWithTable("cmap", map).GetUnicodeForGlyph(40, 0, found));
    EXPECT_EQ(found.ToNumber(), c.meant);
  }
}

TEST(GFFont, GlyphsThatAreNotThere) {
  const GFFont font = OpenTrueTypeFont();
  // Glyphs count from 0, so the count itself is the first number too many.
  EXPECT_EQ(GetThrownCode([&] { font.GetGlyph(font.GetGlyphCount()); }), 700050);
  EXPECT_EQ(GetThrownCode([&] { font.GetGlyph(-1); }), 700050);
  EXPECT_EQ(GetThrownCode([&] { GFFont().GetGlyphCount(); }), 700010);
  EXPECT_EQ(GetThrownCode([&] { GFGlyphRef().GetWidth(); }), 700010);
  std::int32_t gid = 5;
  EXPECT_FALSE(font.GetGlyphIndexForUnicode(GCharCode(std::uint16_t{0x4E00}), 2, gid));
  // A failed search does not leave the old value standing.
  EXPECT_EQ(gid, -1);
  EXPECT_EQ(font.GetGlyph(7), font.GetGlyph(7));
  EXPECT_FALSE(font.GetGlyph(7) == font.GetGlyph(8));

  GFileInStream file{GPathName(std::string(kTrueTypeFonts) + "/LiberationSans-Regular.ttf")};
  const GFFont pending(file, GFFont::kDownloadPending | GFFont::kOwnOrigin);
  EXPECT_TRUE(pending.HasOriginMark() && pending.IsDownloadPending() && !pending.IsPurchased());
  EXPECT_TRUE(pending.GetGlyph(0).IsValid());
}

TEST(GFFont, CodesOfSymbolsAreNoCharacters) {
  // The program gives them out as Unicode.
  const GFFont font = OpenOpenTypeFont("StandardSymbolsPS");
  std::int32_t alpha, gid;
  ASSERT_TRUE(font.GetGlyphIDByName(GBuffer("alpha"), 2, alpha));
  // In this font the byte of the letter a shows alpha, so a search for the character a must fail
  // rather than give a Greek letter.
  EXPECT_FALSE(font.GetGlyphIndexForUnicode(GCharCode(std::uint16_t{'a'}), 2, gid));
  EXPECT_TRUE(font.GetGlyphIndexForUnicode(GCharCode(std::uint16_t{0x3B1}), 2, gid));
  EXPECT_EQ(gid, alpha);
  GCharCode character;
  EXPECT_TRUE(font.GetUnicodeForGlyph(alpha, 2, character));
  EXPECT_EQ(character, GCharCode(std::uint16_t{0x3B1}));
}

// Programs that keep symbols apart from characters do so in a Unicode map, too.
TEST(GFFont, SymbolsInAUnicodeMapHaveTheirCodes) {
  constexpr std::size_t kSymbolA = 0xF041, kLetterH = 43, kLast = 0xFFFF;
  GBuffer map;
  // Format 4 finds a glyph by adding a number to the code and keeping 16 bits: 0xF041 + (43 -
  // 0xF041) is 43. The second range, 0xFFFF alone, is the end that the format asks for.
  for (const std::size_t value :
       std::initializer_list<std::size_t>{0,     1,        3,     1,
                                          0,     12,  // one map, for Windows and Unicode
                                          4,     32,       0,     4,
                                          4,     1,        0,     kSymbolA,
                                          kLast,  // two ranges, and their ends
                                          0,     kSymbolA, kLast, (kLetterH - kSymbolA) & kLast,
                                          1,     0,        0})
    GFPutUInt16(map, value);
  std::int32_t gids[256];
  ASSERT_TRUE(OpenFontWithTable("cmap", map).GetBuiltInEncodingGlyphs(gids));
  // The low byte of 0xF041 is 0x41, the letter A.
  EXPECT_EQ(gids['A'], static_cast<std::int32_t>(kLetterH));
  EXPECT_EQ(gids['B'], -1);
}

// Of the codes that show a bullet by WinAnsiEncoding, programs have one. What Windows writes no byte for is in the map
// for the Mac.
TEST(GFFont, NamesFindGlyphsInMapsOfBytes) {
  constexpr std::size_t kSymbols = 0xF000, kFirstSymbol = 300, kLast = 0xFFFF;
  GBuffer map;
  // Two maps: the one for the Mac at byte 20, with 262 bytes, and the one for Windows symbols
  // behind it, at 282.
  for (const std::size_t value : std::initializer_list<std::size_t>{0, 2, 1, 0, 0, 20, 3, 0, 0, 282, 0, 262, 0})
    GFPutUInt16(map, value);
  for (int code = 0; code < 256; ++code) map.AppendByte(static_cast<std::uint8_t>(code));
  // Codes from 0xF080 to 0xF0FF, with glyphs counted from 300 for 0xF000. bullet, 0x95 in
  // WinAnsiEncoding, is thus glyph 300 + 149 = 449. fi has no byte there, and its Mac code, 222,
  // is found in the other map as glyph 222.
  for (const std::size_t value :
       std::initializer_list<std::size_t>{4, 32, 0, 4, 4, 1, 0, kSymbols + 0xFF, kLast, 0, kSymbols + 0x80, kLast,
                                          (kFirstSymbol - kSymbols) & kLast, 1, 0, 0})
    GFPutUInt16(map, value);
  const GFFont font = OpenFontWithTable("cmap", map, /*hasNames=*/false);
  const std::pair<const char*, int> glyphs[] = {
      {"bullet", kFirstSymbol + 0x95}, {"Adieresis", kFirstSymbol + 0xC4}, {"fi", 222}, {"lessequal", 178}};
  for (const auto& [name, glyph] : glyphs) {
    std::int32_t gid = -1;
    EXPECT_TRUE(font.GetGlyphIDByName(GBuffer(name), 2, gid) && gid == glyph) << name << ' ' << gid;
  }
  GFFontEngine::Initialize();
  {
    GFEncodingSimple encoding;
    encoding.SetFont(font);
    encoding.SetBaseEncodingName(GBuffer("MacRomanEncoding"));
    std::int32_t gid = -1;
    EXPECT_TRUE(encoding.GetGlyphID(GCharCode(std::uint8_t{178}), gid) && gid == 178) << gid;
  }
  GFFontEngine::Terminate();
}

TEST(GFFont, CodesThatNumberTheGlyphsAreNoCharacters) {
  constexpr std::int32_t kLetterH = 43, kByAnyMap = 2;
  constexpr std::size_t kCount = 90;
  // A byte map that gives the glyphs from the space on their codes.
  const auto open = [&](std::size_t codeOfSpace) {
    GBuffer map;
    for (const std::size_t value :
         std::initializer_list<std::size_t>{0, 1, 1, 0, 0, 12, 6, 10 + 2 * kCount, 0, codeOfSpace, kCount})
      GFPutUInt16(map, value);
    for (std::size_t i = 0; i < kCount; ++i) GFPutUInt16(map, 3 + i);
    return OpenFontWithTable("cmap", map, /*hasNames=*/false);
  };
  GCharCode character;
  ASSERT_TRUE(open(' ').GetUnicodeForGlyph(kLetterH, kByAnyMap, character));
  EXPECT_EQ(character, GCharCode(std::uint16_t{'H'}));
  EXPECT_FALSE(open(3).GetUnicodeForGlyph(kLetterH, kByAnyMap, character));
}

TEST(GFFont, HandlesTakeTheirKindOnly) {
  const GFFont trueType = OpenTrueTypeFont(), openType = OpenOpenTypeFont(), type1 = OpenType1Font();
  EXPECT_EQ(GetThrownCode([&] { GFFontTrueType{openType}; }), 700025);
  EXPECT_EQ(GetThrownCode([&] { GFFontCFF{trueType}; }), 700024);
  EXPECT_TRUE(GFFontCFF::CanHold(openType) && GFFontOTFCFF::CanHold(openType) && !GFFontCFF::CanHold(type1));
  EXPECT_TRUE(GFFontType1::CanHold(GFFont()));
  // The table taken out of the OpenType font is a font of its own: it has as many glyphs, but is
  // no longer the wrapped kind.
  const auto table = GFFontOTFCFF(openType).GetCFFStream();
  const GFFontCFF bare(*table);
  ASSERT_FALSE(bare.IsEmpty());
  EXPECT_FALSE(GFFontOTFCFF::CanHold(bare));
  EXPECT_EQ(bare.GetGlyphCount(), openType.GetGlyphCount());
  GMemoryInStream text(GBuffer("no font at all"));
  EXPECT_EQ(GetThrownCode([&] { GFFont{text}; }), 700022);
}

// FreeType reads the outlines of variable fonts in a table that no viewer of PDF knows. This one has a single glyph.
TEST(GFFont, OutlinesThatNoViewerReadsAreNoFont) {
  using namespace std::string_view_literals;
  constexpr std::string_view kOutlines =
      "\2\0\5\0\15"  // header; the next line has the places of glyphs and font dictionaries
      "\35\0\0\0\26\21"
      "\35\0\0\0\40\14\44"
      "\0\0\0\0"  // subroutines
      "\0\0\0\1\1\1\4"
      "\x8b\x8b\25"  // glyphs
      "\0\0\0\1\1\1\4"
      "\x8b\x8b\22"sv;  // font dictionaries
  GBuffer data;
  GInternedName kind;
  GInStreamReadAll(*OpenOpenTypeFont().GetFontProgram(kind), data);
  const GFSFNT source(data.View());
  std::vector<GFSFNT::Table> tables = source.GetTables();
  for (GFSFNT::Table& table : tables) {
    // The other tables stay, so nothing but the outlines can be the reason for the error.
    if (table.tag == GFSFNT::Tag("CFF ")) table = {GFSFNT::Tag("CFF2"), kOutlines};
  }
  const GBuffer font = GFSFNT::Write(source.GetVersion(), std::move(tables));
  // FreeType opens this font, so the refusal below does not come from FreeType.
  ASSERT_TRUE(GFFreeType::Open(font.GetData(), static_cast<std::size_t>(font.GetLength()), 0));
  GMemoryInStream stream(font);
  EXPECT_EQ(GetThrownCode([&] { GFFont{stream}; }), 700022);
}

// Here the outlines come after all that FreeType asks for.
TEST(GFFont, OutlinesThatAreCutOffAreNoFont) {
  GBuffer whole;
  GFileInStream file{GPathName("/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf")};
  GInStreamReadAll(file, whole);
  GMemoryInStream half(whole.GetData(), whole.GetLength() / 2);
  EXPECT_EQ(GetThrownCode([&] { GFFont{half}; }), 700022);
}

// Old Macs keep several fonts in one file. FreeType unpacks them as it does web fonts, but viewers don't.
TEST(GFFont, PackedFontsAreReadAsTheFontsInThem) {
  GBuffer fonts, file;
  GInternedName kind;
  std::vector<GBuffer> programs;
  for (const char* name : {"LiberationSans-Regular", "LiberationSans-Bold"}) {
    GInStreamReadAll(*OpenTrueTypeFont(name).GetFontProgram(kind), programs.emplace_back());
    GFPutUInt32(fonts, static_cast<std::uint32_t>(programs.back().GetLength()));
    fonts.AppendView(programs.back().View());
  }
  const auto length = static_cast<std::uint32_t>(fonts.GetLength());
  // Places in the file. The data start at 256; behind them comes the map, in which the list of
  // kinds is at 28, the list of fonts 2 + 8 bytes later and the end after two entries of 12 bytes,
  // at 62.
  constexpr std::uint32_t kStart = 256, kTypes = 28, kFonts = kTypes + 10, kEnd = kFonts + 2 * 12;
  for (const std::uint32_t number : {kStart, kStart + length, length, kEnd}) GFPutUInt32(file, number);
  file.AppendView(std::string(kStart - 16, '\0'));
  file.AppendView(fonts.View());
  file.AppendView(std::string(kTypes - 4, '\0'));
  for (const std::uint32_t number : {kTypes, kEnd, 0U}) GFPutUInt16(file, number);
  file.AppendView("sfnt");
  for (const std::uint32_t number : {1U, kFonts - kTypes}) GFPutUInt16(file, number);
  // Counted from the start of the data. The second font comes after the first and the four bytes
  // of its length.
  for (const std::uint32_t place : {0U, static_cast<std::uint32_t>(programs[0].GetLength()) + 4}) {
    for (const std::uint32_t number : {0xFFFFU, place, 0U}) GFPutUInt32(file, number);
  }

  const auto data = std::make_shared<const GBuffer>(std::move(file));
  for (int i = 0; i < 2; ++i) {
    const GSharedObject<GFFontImp> font = GFFontImp::Open(data, i);
    ASSERT_TRUE(font);
    EXPECT_EQ(font->GetFace()->num_faces, 2);
    GBuffer program;
    GInStreamReadAll(*font->GetProgram(), program);
    // Each font comes out alone, byte for byte as it went in.
    EXPECT_TRUE(program == programs[static_cast<std::size_t>(i)]);
  }
}

// The font with other permission bits.
GFFont WithRights(std::uint16_t flags) {
  GBuffer data;
  GFileInStream file{GPathName(std::string(kTrueTypeFonts) + "/LiberationSans-Regular.ttf")};
  GInStreamReadAll(file, data);
  const std::string_view table = GFSFNT(data.View()).GetTable("OS/2").GetBytes();
  // The view points into data, so the difference of the two addresses is the place of the table.
  // The rights are at byte 8 of it, high byte first.
  std::uint8_t* at = data.GetWritable() + (table.data() - data.View().data());
  at[8] = static_cast<std::uint8_t>(flags >> 8);
  at[9] = static_cast<std::uint8_t>(flags);
  GMemoryInStream stream(std::move(data));
  return GFFont(stream);
}

TEST(GFFont, EmbeddingRights) {
  // Of several bits the mildest counts: 0xC gives what 8 gives, and 6 what 4 gives. The uses 0 and
  // 5 are allowed under each of these flags.
  const struct {
    std::uint16_t flags;
    bool allowed[6];  // by use
  } cases[] = {{0, {true, true, true, true, true, true}},       {2, {true, false, false, false, false, true}},
               {4, {true, true, false, true, false, true}},     {8, {true, true, true, true, true, true}},
               {0xC, {true, true, true, true, true, true}},     {6, {true, true, false, true, false, true}},
               {0x100, {true, true, true, false, false, true}}, {0x200, {true, false, false, false, false, true}}};
  for (const auto& c : cases) {
    const GFFont font = WithRights(c.flags);
    std::uint16_t flags;
    EXPECT_TRUE(font.GetEmbeddingFlags(flags));
    EXPECT_EQ(flags, c.flags);
    for (std::int32_t use = 0; use < 6; ++use) {
      EXPECT_EQ(font.IsEmbeddingAllowed(use), c.allowed[use]) << c.flags << " for use " << use;
    }
  }
}

TEST(GFFont, OnlyTheTableOfRightsForbids) {
  GBuffer data;
  GFileInStream file{GPathName(std::string(kType1Fonts) + "/NimbusSans-Regular.t1")};
  GInStreamReadAll(file, data);
  std::string program = data.ToStdString();
  // Goes into the readable part of the program, before the encrypted one. The same 2 in the OS/2
  // table of a TrueType font forbids the uses 1 and 4, as the test above shows; here it is
  // reported, yet both stay allowed.
  program.insert(program.find("/isFixedPitch"), "/FSType 2 def\n");
  GMemoryInStream stream{GBuffer(program)};
  const GFFont font(stream);
  std::uint16_t flags = 0;
  EXPECT_TRUE(font.GetEmbeddingFlags(flags));
  EXPECT_EQ(flags, 2);
  EXPECT_TRUE(font.IsEmbeddingAllowed(1) && font.IsEmbeddingAllowed(4));
}

TEST(GFFont, NoticesAreReadAsPostScriptWritesThem) {
  GBuffer data;
  GFileInStream file{GPathName(std::string(kType1Fonts) + "/NimbusSans-Regular.t1")};
  GInStreamReadAll(file, data);
  std::string program = data.ToStdString(), notice;
  const std::size_t begin = program.find("/Notice (") + 9;
  program.replace(begin, program.find(" readonly", begin) - begin, R"(Copyright \050c\051 \2512009 A\(M\)S\\1))");
  GMemoryInStream stream{GBuffer(program)};
  EXPECT_TRUE(GFFont(stream).GetCopyrightNotice(notice));
  EXPECT_EQ(notice, "Copyright (c) \u00a92009 A(M)S\\1");
}

TEST(GFType1Stream, AllFormsBecomeOneProgram) {
  // The same font with segment headers, and with its encrypted part in digits.
  GBuffer raw;
  GFileInStream file{GPathName(std::string(kType1Fonts) + "/NimbusSans-Regular.t1")};
  GInStreamReadAll(file, raw);
  std::int32_t lengths[3];
  ASSERT_TRUE(GFType1Stream::GetSegmentLengths(raw.View(), lengths));
  EXPECT_EQ(lengths[0] + lengths[1] + lengths[2], raw.GetLength());
  // The readable part ends with eexec and one more character, which makes six from its end.
  EXPECT_EQ(raw.View().substr(lengths[0] - 6, 5), "eexec");
  GBuffer segments, digits(raw.View().substr(0, lengths[0]));
  std::size_t at = 0;
  for (int i = 0; i < 3; ++i) {
    // A segment has the byte 0x80, its kind, 1 for text or 2 for binary, and its length with the
    // lowest byte first. 0x80 and 3 end the file.
    segments.AppendByte(0x80);
    segments.AppendByte(i == 1 ? 2 : 1);
    for (int shift = 0; shift < 32; shift += 8) segments.AppendByte(static_cast<std::uint8_t>(lengths[i] >> shift));
    segments.AppendView(raw.View().substr(at, lengths[i]));
    at += static_cast<std::size_t>(lengths[i]);
  }
  segments.AppendView("\x80\x03");
  for (int i = 0; i < lengths[1]; ++i) {
    char text[4];
    // 32 bytes, or 64 digits, make a line. The four characters of text are two digits, a line end
    // and the closing zero.
    std::snprintf(text, sizeof text, i % 32 == 31 ? "%02X\n" : "%02X", raw[lengths[0] + i]);
    digits.AppendView(text);
  }
  digits.AppendView(raw.View().substr(lengths[0] + lengths[1]));
  for (GBuffer* form : {&raw, &segments, &digits}) {
    EXPECT_EQ(GFType1Stream::MakeRaw(form->View()), raw);
    GMemoryInStream stream(*form);
    GInternedName kind;
    GBuffer program;
    GInStreamReadAll(*GFFont(stream).GetFontProgram(kind), program);
    EXPECT_EQ(program, raw);
  }
}

// Small fonts that would keep a reader busy for minutes, or fill its memory.
class GreedyFont : public testing::Test {
 protected:
  // Runs after the body of each test, so the time includes building the font. Waiting does not
  // count, as clock() measures processor time.
  ~GreedyFont() override { EXPECT_LT(std::clock() - start_, 3 * CLOCKS_PER_SEC); }

 private:
  std::clock_t start_ = std::clock();
};

TEST_F(GreedyFont, HasThousandsOfLongNames) {
  constexpr std::size_t kCount = 5400;
  GBuffer names;
  for (const std::size_t number : {std::size_t{0}, kCount, 6 + 12 * kCount}) GFPutUInt16(names, number);
  for (std::size_t i = 0; i < kCount; ++i) {
    // The 5400 names differ in language and place but lie over each other in the same 80000 bytes.
    // Read one by one they would be about 350 MB: 5400 times 65 KB.
    for (const std::size_t number : {std::size_t{3}, std::size_t{1}, i, std::size_t{4}, 65534 - 2 * (i % 7), 2 * i}) {
      GFPutUInt16(names, number);
    }
  }
  for (int i = 0; i < 40000; ++i) GFPutUInt16(names, static_cast<std::size_t>(0x4E00 + i % 5000));
  std::vector<std::string> texts;
  OpenFontWithTable("name", names).GetFontNames(texts);
  EXPECT_LT(texts.size(), 10u);
}

TEST_F(GreedyFont, HasThousandsOfCharacterMaps) {
  constexpr std::size_t kCount = 3000;
  GBuffer maps;
  GFPutUInt32(maps, kCount);
  for (std::size_t i = 0; i < kCount; ++i) {
    GFPutUInt32(maps, 0x3000A);
    // Each of the 3000 entries points to the one map behind them, which gives glyph 40 to 65536
    // codes. Going through it for each entry would take 196 million steps.
    GFPutUInt32(maps, 4 + 8 * kCount);
  }
  for (const std::uint32_t number : {0xD0000u, 28u, 0u, 1u, 0u, 0xFFFFu, 40u}) GFPutUInt32(maps, number);
  GFSubsetter subsetter(OpenFontWithTable("cmap", maps), "Name");
  subsetter.AddGlyphID(40);
  EXPECT_TRUE(subsetter.Finish());
}

TEST_F(GreedyFont, HasVerticalFormsThatShareOneList) {
  constexpr std::size_t kFeatures = 10000, kLookups = 60000;
  GBuffer table;
  for (const std::size_t number : {1, 0, 0, 12, 10, 0}) GFPutUInt16(table, number);
  GFPutUInt16(table, kFeatures);
  for (std::size_t i = 0; i < kFeatures; ++i) {
    table.AppendView("vert");
    GFPutUInt16(table, 2 + 6 * kFeatures);
  }
  // One list serves as feature for all 10000 records. Its second number is its length, 60000, and
  // the indices that follow are also 60000, while the table has no lookups at all. Following each
  // would be 600 million steps.
  for (std::size_t i = 0; i < kLookups + 2; ++i) GFPutUInt16(table, kLookups);
  EXPECT_FALSE(GFFontTrueType(OpenFontWithTable("GSUB", table)).HasVerticalGlyphs());
}

// Subroutines that call each other: without end, or for a few milliseconds in each of very many glyphs.
TEST_F(GreedyFont, HasSubroutinesThatCallEachOther) {
  for (const int depth : {9, 3}) {
    const GFFont font = OpenFontWithSlowGlyphs(depth);
    try {
      // The loop is meant to end by the exception, since the time for glyphs runs out on the way.
      for (std::int32_t gid = 0; gid < font.GetGlyphCount(); ++gid) font.GetGlyph(gid).GetOutline();
      ADD_FAILURE() << "glyphs that were never loaded passed for .notdef";
    } catch (const GFException& exception) {
      EXPECT_EQ(exception.GetCode(), GFErrorCode::kGlyphTime);
    }
    GFSubsetter subsetter(font, "Name");
    // Finish() reports the failure by its result and not by an exception.
    EXPECT_FALSE(subsetter.Finish());
  }
}

TEST(GFFont, DamagedFilesEndInAnError) {
  for (const char* path : {"/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf",
                           "/usr/share/fonts/opentype/urw-base35/P052-Roman.otf"}) {
    GBuffer whole;
    GFileInStream file{GPathName(path)};
    GInStreamReadAll(file, whole);
    for (const std::int32_t length : {0, 3, 100, 1000, whole.GetLength() / 2, whole.GetLength() - 10}) {
      GMemoryInStream stream(whole.GetData(), length);
      try {
        const GFFont font(stream);
        // A font that is cut may still open, and then each glyph has to load. If it does not open,
        // 700022 is the one code that may come.
        for (std::int32_t gid = 0; gid < font.GetGlyphCount(); ++gid) font.GetGlyph(gid);
      } catch (const GFException& exception) {
        EXPECT_EQ(exception.GetCode(), 700022);
      }
    }
  }
}

}  // namespace
