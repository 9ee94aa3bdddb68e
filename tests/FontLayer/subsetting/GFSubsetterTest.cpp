/*
 * Checks that cutting a font down to chosen glyphs leaves those glyphs unchanged and still
 * reachable under their old numbers. Tests open a font or build an altered one in memory, look up
 * glyph numbers by character, feed them to a subsetter, reopen its output as a font and compare it
 * with the source through shared helpers. TrueType output also goes through the external
 * ots-sanitize tool. Further tests cover CID-keyed programs, accented letters, refused calls,
 * subset tags and the conversion from Type 1 to CFF.
 */
#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GCharCode.h"
#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/streams/GStreamUtilities.h"
#include "FontLayer/encodings/GFEncodingSimple.h"
#include "FontLayer/fonts/GFSFNT.h"
#include "FontLayer/subsetting/GFCFFFromType1.h"
#include "FontLayer/subsetting/GFCFFToCFF.h"
#include "FontLayer/subsetting/GFSubsetter.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/TestFolder.h"

namespace {

// A failed lookup doesn't stop the test: the expectation reports the character, and the caller
// goes on with whatever the call left in gid, which starts as -1.
std::int32_t FindGlyph(const GFFont& font, std::uint16_t character) {
  std::int32_t gid = -1;
  EXPECT_TRUE(font.GetGlyphIndexForUnicode(GCharCode(character), 2, gid)) << character;
  return gid;
}

// An empty font stands for a subset that could not be made, so callers assert IsEmpty() is false
// before comparing glyphs.
GFFont MakeSubset(const GFFont& font, const std::vector<std::int32_t>& gids) {
  GFSubsetter subsetter(font, "Name");
  for (const std::int32_t gid : gids) subsetter.AddGlyphID(gid);
  std::string name;
  GInternedName kind;
  const auto program = subsetter.GetSubsetProgram(name, kind);
  return program ? GFFont(*program) : GFFont();
}

// The same number is used on both sides, so this holds only for subsets that keep glyph numbers
// rather than closing the gaps. The ASSERT leaves just this helper; the calling test carries on.
void ExpectSameGlyphs(const GFFont& a, const GFFont& b, const std::vector<std::int32_t>& gids) {
  for (const std::int32_t gid : gids) {
    ASSERT_LT(gid, b.GetGlyphCount());
    EXPECT_EQ(a.GetGlyph(gid).GetWidth(), b.GetGlyph(gid).GetWidth()) << gid;
    EXPECT_TRUE(a.GetGlyph(gid).GetOutline() == b.GetGlyph(gid).GetOutline()) << gid;
    GBuffer nameA, nameB;
    EXPECT_EQ(a.GetGlyphNameForGID(gid, 2, nameA), b.GetGlyphNameForGID(gid, 2, nameB));
    EXPECT_EQ(nameA, nameB);
  }
}

TEST(GFSubsetter, KeepsGlyphsInTheirPlaces) {
  for (const GFFont& font : {OpenTrueTypeFont(), OpenOpenTypeFont(), OpenType1Font(), OpenType1Font("D050000L")}) {
    std::vector<std::int32_t> gids{0};
    std::string name;
    font.GetPostScriptName(name);
    SCOPED_TRACE(name);
    if (name == "D050000L") {
      // This font gets fixed glyph numbers, while the others are asked for H, a, Ä and the Greek
      // alpha by character.
      gids = {0, 3, 77};
    } else {  // an accented letter is made of parts
      for (const std::uint16_t character : {0x48, 0x61, 0xC4, 0x3B1}) gids.push_back(FindGlyph(font, character));
    }
    const GFFont subset = MakeSubset(font, gids);
    ASSERT_FALSE(subset.IsEmpty());
    ExpectSameGlyphs(font, subset, gids);
    std::int32_t gid;
    // Z was not asked for, so a subset that still knows its name has kept too much.
    EXPECT_FALSE(subset.GetGlyphIDByName(GBuffer("Z"), 2, gid));
  }
}

TEST(GFSubsetter, TrueTypeSubsetsPassTheSanitizerOfBrowsers) {
  const TestFolder folder;
  for (const char* name : {"LiberationSans-Regular", "LiberationMono-Bold", "LiberationSerif-Italic"}) {
    const GFFont font = OpenTrueTypeFont(name);
    GFSubsetter subsetter(font, name);
    for (const std::uint16_t character : {0x41, 0xE9, 0x416, 0x2013}) subsetter.AddGlyphID(FindGlyph(font, character));
    WriteTestFile(folder / "subset.ttf", subsetter.GetResult().View());
    const std::string file = (folder / "subset.ttf").GetNative();
    // The exit status is the whole verdict, so the test also fails where ots-sanitize can't be
    // found.
    EXPECT_EQ(std::system(("ots-sanitize " + file + " " + file + ".out > /dev/null").c_str()), 0) << name;
    EXPECT_LT(subsetter.GetResult().GetLength(), 20000);
  }
}

TEST(GFSubsetter, GlyphsMayBeStoredOutOfOrder) {
  const GFFont source = OpenTrueTypeFont();
  GBuffer data, places;
  GInternedName kind;
  GInStreamReadAll(*source.GetFontProgram(kind), data);
  const GFSFNT tables(data.View());
  // The 16-bit field at offset 50 of "head" tells the width of the entries in "loca": zero means 2
  // bytes, anything else 4.
  const std::size_t size = tables.GetTable("head").GetUInt16(50) ? 4 : 2;
  const GFTableReader old = tables.GetTable("loca");
  // From "A" on, glyphs far ahead take turns with the font's own, which stand in reverse.
  std::vector<std::int32_t> gids;
  for (std::size_t gid = 0; gid < old.GetLength() / size; ++gid) {
    const bool isMoved = gid >= 36 && gid < 62;
    // Even glyphs take the entry 100 further on and odd ones the mirrored entry: 36 takes 136, 37
    // takes 60, 38 takes 138 and 61 takes 36. As a glyph ends where the next entry begins, glyph
    // 37 now seems to run from old entry 60 up to 138, and glyph 36 from 136 back to 60, if the
    // old entries ascend.
    places.AppendView(old.Slice(size * (!isMoved ? gid : gid % 2 ? 97 - gid : 100 + gid), size));
    if (isMoved) gids.push_back(static_cast<std::int32_t>(gid));
  }
  const GFFont font = OpenFontWithTable("loca", places), subset = MakeSubset(font, gids);
  // Proves that the new table is in use: entry 37 was taken from 97 - 37 = 60.
  EXPECT_EQ(font.GetGlyph(37).GetOutline().CountPoints(), source.GetGlyph(60).GetOutline().CountPoints());
  ASSERT_FALSE(subset.IsEmpty());
  ExpectSameGlyphs(font, subset, gids);
  // The stretches between neighbouring entries overlap, so copying each of them in full would add
  // up quickly; the bound is there to notice that.
  EXPECT_LT(GInStreamGetLength(*subset.GetFontProgram(kind)), 20000);
}

// Some formats of character maps can't be empty.
TEST(GFSubsetter, MapsWithoutTheGlyphsAreLeftOut) {
  GBuffer data, maps;
  GFileInStream file{GPathName(std::string(kTrueTypeFonts) + "/LiberationSans-Regular.ttf")};
  GInStreamReadAll(file, data);
  const GFSFNT source(data.View());
  std::vector<GFSFNT::Table> tables = source.GetTables();
  const std::string_view old = source.GetTable("cmap").GetBytes();
  // The map is written by hand: a version and a count of two, then a record each for platform 3
  // with encodings 1 and 10. The header takes 4 + 2 * 8 = 20 bytes, which is the first offset, and
  // the first subtable takes 32, so the second begins at 52.
  for (const std::uint32_t number : {0, 2}) GFPutUInt16(maps, number);
  for (const std::uint32_t number : {0x30001u, 20u, 0x3000Au, 52u}) GFPutUInt32(maps, number);
  // A format 4 subtable of 16 numbers, 32 bytes. Its one real segment holds just 0x41, and the
  // delta 0xFFE3 wraps at 16 bits: 65 + 65507 - 65536 = 36. The closing segment 0xFFFF has the
  // delta 1 and so leads to glyph 0.
  for (const std::uint32_t number : {4, 32, 0, 4, 4, 1, 0, 0x41, 0xFFFF, 0, 0x41, 0xFFFF, 0xFFE3, 1, 0, 0}) {
    GFPutUInt16(maps, number);  // A is glyph 36
  }
  // A format 12 subtable of 28 bytes, with a single group that leads from 0x41 to glyph 36.
  // Changing the number of groups means changing the length too.
  for (const std::uint32_t number : {0xC0000u, 28u, 0u, 1u, 0x41u, 0x41u, 36u}) GFPutUInt32(maps, number);
  for (GFSFNT::Table& table : tables) {
    // The table is recognised by its address, since both lookups give views of the same bytes in
    // data. The replacement is a view as well, so maps must live until Write has run.
    if (table.bytes.data() == old.data()) table.bytes = maps.View();
  }
  GMemoryInStream stream(GFSFNT::Write(source.GetVersion(), std::move(tables)));
  const GFFont font(stream);
  EXPECT_EQ(FindGlyph(font, 'A'), 36);
  EXPECT_TRUE(GFFontTrueType(font).HasCmapSubtable(3, 10));
  const TestFolder folder;
  // Glyph 36 is the one both maps lead to. Glyph 37 has no character, so its subset would need
  // maps with nothing in them, and the sanitizer has to accept the result all the same.
  for (const std::int32_t gid : {36, 37}) {
    GFSubsetter subsetter(font, "Name");
    subsetter.AddGlyphID(gid);
    WriteTestFile(folder / "subset.ttf", subsetter.GetResult().View());
    const std::string path = (folder / "subset.ttf").GetNative();
    EXPECT_EQ(std::system(("ots-sanitize " + path + " " + path + ".out > /dev/null").c_str()), 0) << gid;
  }
}

// Nimbus Sans as a program whose glyphs are numbered by characters of a collection: glyph i has the CID 3 i.
GFFont MakeCIDKeyedFont() {
  const GFFontOTFCFF source(OpenOpenTypeFont());
  GBuffer data, written;
  GInStreamReadAll(*source.GetCFFStream(), data);
  GFCFF program = GFCFF::Read(data.View());
  program.top.Set(kCFFROS, {double(program.AddString("Adobe")), double(program.AddString("Japan1")), 4});
  // The charset holds 16-bit numbers, so tripling works up to glyph 21845.
  for (std::size_t i = 0; i < program.charset.size(); ++i) program.charset[i] = static_cast<std::uint16_t>(3 * i);
  // A second private dictionary, equal to the first, serves glyphs 100 to 199, so that a subset
  // has to deal with more than one group. The loop below needs a font of at least 200 glyphs.
  program.privates.push_back(program.privates[0]);
  program.groups.assign(program.glyphs.size(), 0);
  for (std::size_t i = 100; i < 200; ++i) program.groups[i] = 1;
  GFReportException report;
  EXPECT_TRUE(GFCFFToCFF(program).Write(written, report));
  GMemoryInStream stream(std::move(written));
  return GFFont(stream);
}

TEST(GFSubsetter, CIDKeyedProgramsAreFoundByCID) {
  const GFFont font = MakeCIDKeyedFont(), names = OpenOpenTypeFont();
  std::string registry, ordering;
  std::int32_t supplement = 0;
  ASSERT_TRUE(GFFontCFF(font).GetCIDSystemInfo(registry, ordering, supplement));
  EXPECT_EQ(registry + ordering + std::to_string(supplement), "AdobeJapan14");
  const std::int32_t gid = FindGlyph(names, 'R');
  // In a CID-keyed font the number given to GetGlyph is the CID, so glyph gid of the source
  // answers to 3 * gid here. 3 * gid + 1 is no multiple of three and falls back to glyph 0.
  EXPECT_TRUE(font.GetGlyph(3 * gid).GetOutline() == names.GetGlyph(gid).GetOutline());
  EXPECT_EQ(font.GetGlyph(3 * gid + 1), font.GetGlyph(0));  // there is no such character

  // CID 450 is glyph 150, which belongs to the second group. CID 447 is glyph 149, which was not
  // asked for and so must look like glyph 0 below.
  const GFFont subset = MakeSubset(font, {3 * gid, 450});
  ExpectSameGlyphs(font, subset, {0, 3 * gid, 450});
  EXPECT_EQ(subset.GetGlyph(447), subset.GetGlyph(0));
  GInternedName kind;
  EXPECT_LT(GInStreamGetLength(*subset.GetFontProgram(kind)), 2500);
}

TEST(GFSubsetter, KeepsThePartsOfAccentedLettersAndDropsTheFontsIdentity) {
  const GFFontOTFCFF source(OpenOpenTypeFont());
  const std::int32_t whole = FindGlyph(source, 0xC4), letter = FindGlyph(source, 'A'), accent = FindGlyph(source, 0xA8);
  GBuffer data, written;
  GInStreamReadAll(*source.GetCFFStream(), data);
  // The second one computes its offset, which nobody follows.
  for (const char* offset : {"\x8b", "\x8b\x8b\x0c\x0a"}) {
    GFCFF program = GFCFF::Read(data.View());
    program.glyphs[whole] = program.Keep(std::string(offset) + "\xef\xcc\xf7\x5c\x0e");  // 100 higher, codes 65 and 200
    // Set on purpose, so that the last check of the loop shows the subsetter removing it and not
    // merely a font that never had one.
    program.top.Set(kCFFUniqueID, {4711});
    GFReportException report;
    GFCFFToCFF(program).Write(written, report);
    GMemoryInStream stream(written);
    const GFFont font(stream);
    // Makes sure that the font really draws the letter with its accent; otherwise comparing the
    // outlines below would prove little.
    ASSERT_GT(font.GetGlyph(whole).GetOutline().CountPoints(), font.GetGlyph(letter).GetOutline().CountPoints());
    GFSubsetter subsetter(font, "Name");
    subsetter.AddGlyphID(whole);
    GMemoryInStream subset(subsetter.GetResult());
    ExpectSameGlyphs(font, GFFont(subset), {whole, letter, accent});
    // Only the accented letter was added. Its two parts are named by character codes inside its
    // program, so the subsetter must find and keep them itself, along with glyph 0.
    EXPECT_TRUE(subsetter.IsGlyphKept(0) && subsetter.IsGlyphKept(letter) && subsetter.IsGlyphKept(accent));
    EXPECT_FALSE(GFCFF::Read(subsetter.GetResult().View()).top.Has(kCFFUniqueID));
  }
}

TEST(GFSubsetter, RefusesWhatDoesNotBelongToIt) {
  const GFFont font = OpenTrueTypeFont();
  const auto encoding = GMakeShared<GFEncodingSimple>();
  GFSubsetter subsetter(font, "Name");
  GFReport report;
  const GBuffer text("ab");
  // Gives 0 for an accepted text. The report is read only after a refusal, so an error left from
  // an earlier call can't be mistaken for a new one.
  const auto getError = [&] {
    return subsetter.AddGlyph(text, *encoding, report) ? 0 : report.GetLastError().GetNumber();
  };
  EXPECT_EQ(getError(), 700209);
  encoding->SetFont(OpenTrueTypeFont());  // the same file, but another font
  EXPECT_EQ(getError(), 700210);
  encoding->SetFont(font);
  EXPECT_EQ(getError(), 0);
  EXPECT_TRUE(subsetter.IsGlyphKept(FindGlyph(font, 'a')) && !subsetter.IsGlyphKept(FindGlyph(font, 'c')));
  EXPECT_TRUE(subsetter.Finish());
  // Even a text accepted before is refused once Finish has run, so glyphs have to be added first.
  EXPECT_EQ(getError(), 700212);
  EXPECT_EQ(GFSubsetter(GFFont(), "Name").GetReport().GetLastError().GetNumber(), 700206);
}

TEST(GFSubsetter, TagsFollowFromTheGlyphs) {
  // In PDF a subset tag is six capital letters and a plus sign, hence the seven characters.
  const std::string tag = GFSubsetterBase::MakeSubsetTag({0, 5, 9});
  EXPECT_EQ(tag.size(), 7u);
  EXPECT_EQ(tag, GFSubsetterBase::MakeSubsetTag({9, 0, 5}));
  EXPECT_NE(tag, GFSubsetterBase::MakeSubsetTag({0, 5}));
  std::set<std::string> used;
  // The set remembers the tags given out: the first call finds it empty and returns the plain tag,
  // the second meets that tag and changes only its first letter.
  EXPECT_EQ(GFSubsetterBase::MakeSubsetTag({0, 5, 9}, &used), tag);
  const std::string next = GFSubsetterBase::MakeSubsetTag({0, 5, 9}, &used);
  EXPECT_NE(next, tag);
  EXPECT_EQ(next.substr(1), tag.substr(1));
}

TEST(GFConvertType1ToCFF, KeepsTheGlyphs) {
  const GFFont font = OpenType1Font("P052-Italic");
  const GFFontCFF converted = GFConvertType1ToCFF(font);
  std::vector<std::int32_t> gids;
  for (std::int32_t gid = 0; gid < font.GetGlyphCount(); ++gid) gids.push_back(gid);
  ExpectSameGlyphs(font, converted, gids);
  std::int32_t before[256], after[256];
  EXPECT_TRUE(font.GetBuiltInEncodingGlyphs(before) && converted.GetBuiltInEncodingGlyphs(after));
  // Equal tables of 256 codes show that the conversion keeps glyph numbers as well as shapes.
  EXPECT_TRUE(std::equal(std::begin(before), std::end(before), after));
  EXPECT_EQ(font.GetStemV(), converted.GetStemV());

  const GFFont openType = OpenOpenTypeFont();
  // A font that already holds CFF comes back as the very same font, while TrueType outlines are
  // refused with an exception.
  EXPECT_TRUE(GFConvertType1ToCFF(openType).IsSame(openType));
  EXPECT_EQ(GetThrownCode([] { GFConvertType1ToCFF(OpenTrueTypeFont()); }), 700624);
}

}  // namespace
