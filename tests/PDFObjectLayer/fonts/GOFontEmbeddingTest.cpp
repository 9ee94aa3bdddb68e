/*
 * Follows a font program into a document and out again: Embed puts it in, a subsetter cuts it down
 * to the codes that were shown, and Unembed removes it. Each step is checked in the dictionaries
 * and with other programs, which tell the kind of font, the places of the letters, the text and
 * the picture. Glyphs have to be added to a subsetter before it is applied, and OnSubset follows
 * once the subset is in place. The later tests cover streams and subsets that fonts share,
 * composite fonts whose CMap changes along with the program, and failures that must leave the
 * document as it was.
 */
#include <filesystem>

#include "FontLayer/subsetting/GFSubsetter.h"
#include "PDFObjectLayer/fonts/GOFontDescriptor.h"
#include "PDFObjectLayer/fonts/GOType0FontResource.h"
#include "tests/PDFObjectLayer/fonts/FontTest.h"

namespace {

class GOFontEmbeddingTest : public FontTest {
 protected:
  GOFontEmbeddingTest() {
    InstallLibraryFonts();
    InstallFontFolder(kTrueTypeFonts);
  }
  // Adds the glyphs of the codes, which the font's own encoding finds, and then writes the reduced
  // program. If either step fails, the result is false and OnSubset isn't called, since the font
  // has no new subset to adapt to.
  static bool Subset(GOFontResource& font, const GBuffer& codes) {
    GFSubsetter subsetter(font.GetFontRef(), font.GetDisplayName().ToUTF8());
    GFReport report;
    if (!subsetter.AddGlyph(codes, *font.GetEncoding(), report) || !font.ApplySubsetter(subsetter)) return false;
    font.OnSubset(subsetter);
    return true;
  }
  // Joins each program key that is present with the Subtype of its stream, such as
  // FontFile3/Type1C, or FontFile2 alone if the stream has none. Looking at all three keys also
  // shows a program left behind under an old one. Without a program the result is empty.
  static std::string Programs(const GOFontResource& font) {
    std::string found;
    for (const char* key : {"FontFile", "FontFile2", "FontFile3"}) {
      const GAObject file = GADict::FromObject(font.GetFontDescriptor()).Get(GInternedName(key));
      if (!file.IsNull()) found += key + Entry(GAStream::FromObject(file).GetDict(), "Subtype");
    }
    return found;
  }
  // The decoded length, so that compression doesn't blur the comparison of sizes. It is 0 if the
  // font has no program in the document.
  static std::int32_t ProgramSize(const GOFontResource& font) {
    GAStream file;
    GBuffer data;
    if (font.GetFontFile(file)) file.GetDecodedData(data);
    return data.GetLength();
  }
  // A fingerprint of the pages and what they use. They are copied into a new file with a fixed ID
  // and without notes of the old object numbers, so that two states can be compared by content.
  std::string Everything() {
    return Ask("qpdf --empty --pages $F -- --qdf --no-original-object-ids --static-id - | md5sum");
  }
  // Writes the program of an open font to a folder of the test and installs that folder, so that
  // the font can be found by name. The folder may exist already.
  void InstallFontFile(const GFFont& font, const char* name) {
    GInternedName kind;
    GBuffer data;
    GInStreamReadAll(*font.GetFontProgram(kind), data);
    std::filesystem::create_directory((folder_ / "fonts").GetNative());
    WriteTestFile(folder_ / (std::string("fonts/") + name), data.ToStdString());
    InstallFontFolder((folder_ / "fonts").GetNative());
  }
};

TEST_F(GOFontEmbeddingTest, EachKindIsEmbeddedSubsetAndUnembedded) {
  // Gives the table a program in the plain Type 1 format, which goes under FontFile. The file name
  // doesn't tell the font's name, so the search has to take it from the program.
  InstallFontFile(OpenType1Font("P052-Roman"), "font.t1");
  const struct {
    const char* name;
    GOFontResourceKind kind;
    std::string type, subsetType, program, subsetProgram;
  } cases[] = {
      {"NimbusSans-Regular", GOFontResourceKind::kType1, "Type 1C", "Type 1C", "FontFile3/Type1C", "FontFile3/Type1C"},
      {"P052-Roman", GOFontResourceKind::kType1, "Type 1", "Type 1C", "FontFile", "FontFile3/Type1C"},
      {"LiberationSerif", GOFontResourceKind::kTrueType, "TrueType", "TrueType", "FontFile2", "FontFile2"},
      {"NimbusRoman-Bold", GOFontResourceKind::kCIDFontType0, "CID Type 0C", "CID Type 0C", "FontFile3/CIDFontType0C",
       "FontFile3/CIDFontType0C"},
      {"LiberationSerif", GOFontResourceKind::kCIDFontType2, "CID TrueType", "CID TrueType", "FontFile2", "FontFile2"}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.type);
    Load("");
    // The font starts outside the document, so that Embed has something to do.
    const auto font = Factory().CreateFontResourceByName(
        GString(c.name), Doc(),
        {.mode = GOEmbeddingMode::kNotEmbedded, .text = GString("Wave"), .allowedKinds = {c.kind}});
    ASSERT_TRUE(font);
    const GBuffer codes = Show(*font, "Wavy lines, mill café");
    // The braces make the redirection cover the whole of the command, not just its last part. The
    // places come from the font outside the document, and embedding mustn't move a letter.
    const std::string places = Ask("{ " + std::string(kPlaces) + "; } 2>/dev/null");
    ASSERT_TRUE(font->Embed());
    // There is nothing left to embed the second time, and the call says so with false.
    EXPECT_FALSE(font->Embed());
    // The two words after the type tell whether the font is embedded and whether it is a subset.
    EXPECT_EQ(Listed(), c.type + " yes no \n");
    EXPECT_EQ(Programs(*font), c.program);
    EXPECT_EQ(Ask(kPlaces), places);
    // The picture and the size of the whole program serve as measures for the subset, and the
    // picture again for the last Embed.
    const std::string whole = Drawn();
    const std::int32_t wholeSize = ProgramSize(*font);

    ASSERT_TRUE(Subset(*font, codes));
    EXPECT_EQ(Listed(), c.subsetType + " yes yes\n");
    EXPECT_EQ(Programs(*font), c.subsetProgram);
    EXPECT_LT(ProgramSize(*font), wholeSize / 5);
    EXPECT_FALSE(font->HasUnavailableGlyphs(codes));
    EXPECT_EQ(Text(), "Wavy lines, mill café\n");
    if (c.program == c.subsetProgram) {  // else it has lost its hints
      EXPECT_EQ(Drawn(), whole);
    }

    ASSERT_TRUE(font->Unembed());
    EXPECT_FALSE(font->Unembed());
    EXPECT_TRUE(Listed().ends_with(" no no \n"));
    // The name must be free of any subset prefix again, or the Embed below would not find the
    // installed font.
    EXPECT_EQ(font->GetFontName(false), GString(c.name));
    // CharSet and CIDSet list the glyphs of a subset, so they have to go with it.
    EXPECT_EQ(
        Programs(*font) + Entry(font->GetFontDescriptor(), "CharSet") + Entry(font->GetFontDescriptor(), "CIDSet"), "");
    ASSERT_TRUE(font->Embed());
    EXPECT_EQ(Drawn(), whole);
  }
}

// Documents that were merged may have one font thousands of times.
TEST_F(GOFontEmbeddingTest, FontsShareTheStreamOfAProgram) {
  for (const auto& [name, kind] : {std::pair{"LiberationSerif", GOFontResourceKind::kTrueType},
                                   {"LiberationSerif", GOFontResourceKind::kCIDFontType2},
                                   {"NimbusRoman-Bold", GOFontResourceKind::kCIDFontType0}}) {
    Load("");
    // The captures copy name and kind because some compilers don't let a lambda capture structured
    // bindings directly.
    const auto create = [&, name = name, kind = kind] {
      return Factory().CreateFontResourceByName(
          GString(name), Doc(),
          {.mode = GOEmbeddingMode::kNotEmbedded, .text = GString("Wave"), .allowedKinds = {kind}});
    };
    const auto first = create(), second = create();
    // Both fonts show the same installed program, so the stream that the first one writes can
    // serve the second.
    const GFFont program = first->GetFontRef();
    GAStream stream, shared;
    first->EmbedFont(program);
    ASSERT_TRUE(first->GetFontFile(stream));
    const GBuffer codes = Show(*second, "Wave");
    auto* const composite = dynamic_cast<GOType0FontResource*>(second.Get());
    GOType0FontResource::ProgramTables tables;
    // A composite font depends on an encoding and a glyph map besides the program. They are handed
    // over before EmbedFont, so that the second font takes those of the first instead of working
    // out its own.
    if (composite) tables = static_cast<const GOType0FontResource&>(*first).GetProgramTables();
    if (composite) composite->ReuseProgramTables(tables);
    // With the stream given, no second copy of the program is written.
    second->EmbedFont(program, stream);
    if (composite) {
      EXPECT_TRUE(composite->GetProgramTables().encoding.IsEquivalent(tables.encoding));
      EXPECT_EQ(composite->GetProgramTables().map, tables.map);
    }
    ASSERT_TRUE(second->GetFontFile(shared));
    EXPECT_EQ(shared, stream);
    EXPECT_FALSE(second->HasUnavailableGlyphs(codes));
    EXPECT_EQ(Text(), "Wave\n");
  }
}

TEST_F(GOFontEmbeddingTest, AStandardFontGetsWhatItLacksAndKeepsItsWidths) {
  // The second round has widths that differ from those of the program. The text uses the codes 33,
  // 32 and 34, so its letters advance by 800, 900 and 700 and must still do so after embedding.
  for (const std::string widths : {"", "/FirstChar 32 /LastChar 34 /Widths [900 800 700]"}) {
    const auto font = Load("/Subtype /Type1 /BaseFont /Times-Roman " + widths);
    Show(*font, "! \"");
    const std::string places = Ask(kPlaces);
    ASSERT_TRUE(font->EmbedWholeFont());
    EXPECT_EQ(Programs(*font), "FontFile3/OpenType");
    EXPECT_FALSE(font->EmbedWholeFont());
    // The whole OpenType font doesn't count as done for Embed, which replaces it with the compact
    // form.
    ASSERT_TRUE(font->Embed());
    EXPECT_EQ(Programs(*font), "FontFile3/Type1C");
    EXPECT_EQ(Ask(kPlaces), places);
  }
}

TEST_F(GOFontEmbeddingTest, FontsShareASubsetAndListItsGlyphs) {
  Load("");
  const GFFont program = OpenType1Font();
  const auto make = [&](GOFontResourceKind kind) {
    return Factory().CreateFontResourceOfKind(program, Doc(), {}, GString(), kind);
  };
  const auto first = make(GOFontResourceKind::kType1), second = make(GOFontResourceKind::kType1),
             third = make(GOFontResourceKind::kCIDFontType0);
  GFSubsetter subsetter(program, "Name");
  GFReport report;
  // All three fonts add their glyphs before the subset is written, since a glyph added afterwards
  // would not be in the program.
  for (const auto& [font, text] : {std::pair{first, "b"}, {second, "a"}, {third, "b"}}) {
    ASSERT_TRUE(subsetter.AddGlyph(Show(*font, text), *font->GetEncoding(), report));
  }
  GAStream file;
  ASSERT_TRUE(first->ApplySubsetter(subsetter) && first->GetFontFile(file));
  for (const auto& font : {second, third}) {
    // The others don't write a subset of their own: they take the name and the stream of the
    // first. The name includes its subset prefix, which GetDisplayName leaves out below.
    ASSERT_TRUE(font->ApplySubset(subsetter, first->GetFontName(false), file));
    font->OnSubset(subsetter);
    // The CID font needs another Subtype on its stream than the simple fonts, though the subset is
    // the same.
    EXPECT_EQ(Programs(*font), font == third ? "FontFile3/CIDFontType0C" : "FontFile3/Type1C");
    EXPECT_EQ(font->GetDisplayName(), GString("Name"));
    EXPECT_TRUE(font->IsSubset());
  }
  // The second font showed only "a", but the entry describes the program, which also has the "b"
  // of the others.
  EXPECT_EQ(Entry(second->GetFontDescriptor(), "CharSet"), "(/a/b)");
  EXPECT_EQ(*dynamic_cast<GOType1FontResource&>(*second).GetCharSet(), (std::set{GBuffer("a"), GBuffer("b")}));
  std::int32_t a, b;
  ASSERT_TRUE(program.GetGlyphIDByName(GBuffer("a"), 0, a) && program.GetGlyphIDByName(GBuffer("b"), 0, b));
  // CID 0, the glyph for missing characters, belongs to the set though nobody showed it. The other
  // CIDs equal the glyph numbers of the program.
  EXPECT_EQ(*dynamic_cast<GOType0FontResource&>(*third).GetCIDSet(), (std::set{0, a, b}));
  EXPECT_EQ(Text(), "b\na\nb\n");
}

TEST_F(GOFontEmbeddingTest, CMapAndGlyphMapComeAndGoWithTheProgram) {
  const auto font = Load<GOType0FontResource>(Composite(
      "/BaseFont /LiberationSans /Encoding /UniJIS-UCS2-H",
      "/Subtype /CIDFontType2 /BaseFont /LiberationSans /FontDescriptor << /FontName /LiberationSans /Flags 32 >> "
      "/CIDSystemInfo << /Registry (Adobe) /Ordering (Japan1) /Supplement 4 >>"));
  const GBuffer codes = Show(*font, "Wave");
  // Measured while the font is still outside the document, to see that W leads to the same glyph
  // once the CMap and the map are replaced.
  const GRect box = font->GetEncoding()->GetGlyph(GCharCode(std::uint16_t{'W'})).GetBBox();
  ASSERT_TRUE(font->Embed());
  // The CIDs of Japan1 are not the glyph numbers of LiberationSans, so both entries become streams
  // written for this program.
  EXPECT_EQ(Entry(font->GetObject(), "Encoding") + Entry(font->GetDescendantFont(), "CIDToGIDMap"), "streamstream");
  EXPECT_EQ(font->GetEncoding()->GetGlyph(GCharCode(std::uint16_t{'W'})).GetBBox(), box);
  EXPECT_EQ(Ask("mutool trace $F | grep -o 'glyph=\"[A-Za-z]*\"' | tr -d '\\n'"),
            R"(glyph="W"glyph="a"glyph="v"glyph="e")");
  ASSERT_TRUE(font->Unembed());
  // The predefined CMap is back under its name, and the glyph map is gone, so its entry adds
  // nothing to the string.
  EXPECT_EQ(Entry(font->GetObject(), "Encoding") + Entry(font->GetDescendantFont(), "CIDToGIDMap"), "/UniJIS-UCS2-H");
}

TEST_F(GOFontEmbeddingTest, VerticalTextKeepsItsCodesOfOneByte) {
  // This CMap mixes codes of one and two bytes, and "Wave" takes four single bytes. A CMap
  // embedded with only two-byte codes would read them as two letters.
  const auto font = Load<GOType0FontResource>(Composite(
      "/BaseFont /LiberationSans /Encoding /90msp-RKSJ-V",
      "/Subtype /CIDFontType2 /BaseFont /LiberationSans /FontDescriptor << /FontName /LiberationSans /Flags 32 >> "
      "/CIDSystemInfo << /Registry (Adobe) /Ordering (Japan1) /Supplement 2 >>"));
  Show(*font, "Wave");
  ASSERT_TRUE(font->Embed());
  EXPECT_EQ(Ask("mutool trace $F | grep -o 'glyph=\"[A-Za-z]*\"' | tr -d '\\n'"),
            R"(glyph="W"glyph="a"glyph="v"glyph="e")");
  ASSERT_TRUE(font->Unembed());
  EXPECT_EQ(Entry(font->GetObject(), "Encoding"), "/90msp-RKSJ-V");
}

TEST_F(GOFontEmbeddingTest, GlyphNumbersOfAnotherFontAreMappedByTheirText) {
  // The codes 1 and 2 are glyph numbers of a font that isn't there, so they say nothing about
  // LiberationSans. ToUnicode maps them to U+0078 and U+0079, and by this text the glyphs of x and
  // y are found.
  const auto font = Load<GOType0FontResource>(
      Composite(
          "/BaseFont /LiberationSans /Encoding /Identity-H /ToUnicode 5 0 R",
          "/Subtype /CIDFontType2 /BaseFont /LiberationSans /FontDescriptor << /FontName /LiberationSans /Flags 32 >> "
          "/CIDSystemInfo << /Registry (Adobe) /Ordering (Identity) /Supplement 0 >>"),
      Stream(5, "",
             "/CIDInit /ProcSet findresource begin 12 dict begin begincmap /CMapName /U def /CMapType 2 def 1 "
             "begincodespacerange "
             "<0000> <ffff> endcodespacerange 1 beginbfrange <0001> <0002> <0078> endbfrange endcmap end end"));
  Show(*font, "xy");
  ASSERT_TRUE(font->Embed());
  EXPECT_EQ(Ask("mutool trace $F | grep -o 'glyph=\"[A-Za-z]*\"' | tr -d '\\n'"), R"(glyph="x"glyph="y")");
}

TEST_F(GOFontEmbeddingTest, WhatFailsChangesNothing) {
  GBuffer rights;
  // An OS/2 table of 78 bytes. Its bytes 8 and 9 are fsType, and the value 2 there forbids
  // embedding. The length 10 is given because the literal starts with a null byte, where a plain C
  // string would end.
  rights.AppendView(std::string("\0\0\0\0\0\0\0\0\0\2", 10) + std::string(68, '\0'));
  InstallFontFile(OpenFontWithTable("OS/2", rights), "restricted.ttf");
  const auto restricted = Load(Composite("/BaseFont /LiberationSans /Encoding /UniJIS-UCS2-H",
                                         "/Subtype /CIDFontType2 /BaseFont /LiberationSans /FontDescriptor << >>"));
  ShowCodes(*restricted, GBuffer("AA"));
  std::string before = Everything();
  GOFontResource::EmbedRefusal reason = GOFontResource::kNoRefusal;
  // Each call runs only if those before it returned false, so one expectation covers all four.
  EXPECT_FALSE(restricted->CanEmbed(reason) || restricted->Embed() || restricted->EmbedWholeFont() ||
               Subset(*restricted, GBuffer("AA")));
  EXPECT_EQ(reason, GOFontResource::kLicenceForbids);
  EXPECT_EQ(Everything(), before);

  // The CMap can't be embedded, and the name can't be changed.
  const auto composite =
      Load(Composite("/BaseFont /Courier /Encoding /Unknown-H",
                     "/Subtype /CIDFontType0 /BaseFont /Courier /FontDescriptor << /FontFile3 5 0 R >>"),
           Stream(5, "/Subtype /OpenType", "old"));
  ShowCodes(*composite, GBuffer("AA"));
  before = Everything();
  EXPECT_FALSE(composite->CanEmbed(reason));
  EXPECT_EQ(reason, GOFontResource::kCMapMissing);
  // Embed throws for the reason that CanEmbed only reports, and has to do so before it changes an
  // entry.
  EXPECT_EQ(FailureOf([&] { composite->Embed(); }), GFErrorCode::kCMapNotFound);
  EXPECT_EQ(Everything(), before);

  const auto font = Load("/Subtype /MMType1 /FontDescriptor << /FontFile 5 0 R >>", Stream(5, "", "old"));
  ShowCodes(*font, GBuffer("A"));
  before = Everything();
  GFSubsetter subsetter(OpenOpenTypeFont(), "Name");
  EXPECT_FALSE(font->ApplySubsetter(subsetter));  // it has no name to change
  // A TrueType program doesn't fit a dictionary of the Type 1 family. The calls after it are given
  // bytes that are no font at all, and each must notice this before the old program is replaced.
  EXPECT_EQ(FailureOf([&] { font->EmbedFont(OpenTrueTypeFont()); }), GFErrorCode::kFontFormat);
  EXPECT_EQ(FailureOf([&] { font->SetFontFile(GANewStreamFromBuffer(GBuffer("new"), Doc())); }),
            GFErrorCode::kFontFormat);
  GMemoryInStream data{GBuffer("new")};
  EXPECT_EQ(FailureOf([&] { GOWriteFontFileStream(font->GetFontDescriptorDict(), data, false, "FontMMType1"_name); }),
            GFErrorCode::kFontFormat);
  EXPECT_EQ(Everything(), before);
  font->EmbedFont(OpenOpenTypeFont());
  // A fitting program goes in after all these failures. The Subtype changes from MMType1 to Type1,
  // and the old FontFile is gone.
  EXPECT_EQ(Entry(font->GetObject(), "Subtype") + Programs(*font), "/Type1FontFile3/Type1C");
}

TEST_F(GOFontEmbeddingTest, AFontThatUsedUpItsTimeIsRefused) {
  const GFFont slow = OpenFontWithSlowGlyphs(3);
  // Reading glyph after glyph uses up the time that the font is allowed. The font remembers this,
  // so the calls below are refused though they start anew.
  ASSERT_EQ(FailureOf([&] {
              for (std::int32_t gid = 0; gid < slow.GetGlyphCount(); ++gid) slow.GetGlyph(gid);
            }),
            GFErrorCode::kGlyphTime);
  const auto font = Load("/Subtype /Type1 /BaseFont /X /FontDescriptor << /FontFile 5 0 R >>", Stream(5, "", "old"));
  GFSubsetter subsetter(slow, "Name");
  // The subsetter reports the failure with false, while embedding and creating throw.
  EXPECT_FALSE(font->ApplySubsetter(subsetter));
  EXPECT_EQ(FailureOf([&] { font->EmbedFont(slow); }), GFErrorCode::kGlyphTime);
  EXPECT_EQ(FailureOf([&] { Factory().CreateFontResourceForFont(slow, Doc(), {}); }), GFErrorCode::kGlyphTime);
  EXPECT_EQ(Programs(*font), "FontFile");
}

}  // namespace
