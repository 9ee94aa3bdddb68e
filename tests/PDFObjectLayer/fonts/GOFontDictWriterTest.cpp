/*
 * Checks the font dictionaries that the factory builds anew, from a name, an open font, a fixed
 * kind or an encoding. The constructor installs the library fonts and loads an empty document
 * first, because the fonts are made in Doc(). Show then writes text with a new font, and the
 * result is read back from dictionary entries, extracted text or pictures drawn by other programs.
 */
#include <filesystem>

#include "FontLayer/encodings/GFSimpleSetup.h"
#include "PDFObjectLayer/fonts/GOFontDictWriter.h"
#include "PDFObjectLayer/fonts/GOFontWidths.h"
#include "tests/PDFObjectLayer/fonts/FontTest.h"

namespace {

class GOFontDictWriterTest : public FontTest {
 protected:
  using Kind = GOFontResourceKind;
  GOFontDictWriterTest() {
    InstallLibraryFonts();
    Load("");
  }
};

TEST_F(GOFontDictWriterTest, ChoosesTheKindThatServesTheText) {
  InstallFontFolder(kTrueTypeFonts);
  constexpr auto kOutside = GOEmbeddingMode::kNotEmbedded;
  const GString latin("abc"), cyrillic = GString::FromUTF8("жук");
  // Latin text fits the one-byte codes of a simple font, so LiberationSans outside the document
  // becomes kTrueType for "abc", while "жук" needs kCIDFontType2. Where the allowed kinds can't
  // serve a request, as with writing mode 1 for kType1, no font is made.
  const struct {
    const char* name;
    GOFontRequest request;
    Kind kind;
  } cases[] = {{"LiberationSans", {kOutside, latin}, Kind::kTrueType},
               {"LiberationSans", {kOutside, cyrillic}, Kind::kCIDFontType2},
               {"LiberationSans", {.text = latin}, Kind::kCIDFontType2},
               {"LiberationSans", {kOutside, cyrillic, {Kind::kTrueType}, true}, Kind::kUndecided},
               {"NimbusSans-Regular", {kOutside, latin}, Kind::kType1},
               {"NimbusSans-Regular", {.text = latin}, Kind::kCIDFontType0},
               {"NimbusSans-Regular", {.allowedKinds = {Kind::kType1}}, Kind::kType1},
               {"NimbusSans-Regular", {.allowedKinds = {Kind::kType1}, .writingMode = 1}, Kind::kUndecided},
               {"NimbusSans-Regular", {.allowedKinds = {Kind::kTrueType}}, Kind::kUndecided}};
  // A null font counts as kUndecided, so refusals can stand in the same column as kinds.
  const auto kindOf = [](const GSharedObject<GOFontResource>& font) {
    return font ? Factory().ClassifyFont(font->GetDictionary()) : Kind::kUndecided;
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    EXPECT_EQ(kindOf(Factory().CreateFontResourceByName(GString(c.name), Doc(), c.request)), c.kind);
    GFFont font;
    // The first letter tells the Liberation rows from the Nimbus ones, which are looked up as
    // another kind. Starting from the open font must lead to the same choice as starting from its
    // name.
    ASSERT_TRUE(Factory().FindFontByName(GString(c.name), c.name[0] == 'L' ? Kind::kTrueType : Kind::kType1, font));
    EXPECT_EQ(kindOf(Factory().CreateFontResourceForFont(font, Doc(), c.request)), c.kind);
  }
  // Type, Subtype and BaseFont already make three entries, so there is no room for widths or a
  // descriptor.
  EXPECT_EQ(Factory().CreateStandardFontResource(GString("Courier"), nullptr, Doc())->GetDictionary().GetCount(), 3);
  EXPECT_FALSE(Factory().CreateStandardFontResource(GString("Arial"), nullptr, Doc()));
}

TEST_F(GOFontDictWriterTest, AFontThatStaysOutsideHasToBeFoundAgain) {
  // Both folders hold the same file and differ only in the case of one letter, so a comparison of
  // paths that ignores case would mix them up. It needs a file system that tells the two apart:
  // otherwise the second copy throws because the file exists.
  GFFont fonts[2];
  for (const int i : {0, 1}) {
    const std::string folder = (folder_ / (i ? "fonts" : "Fonts")).GetNative();
    std::filesystem::create_directory(folder);
    std::filesystem::copy(std::string(kTrueTypeFonts) + "/LiberationSans-Regular.ttf", folder);
    InstallFontFolder(folder);
    ASSERT_TRUE(Factory().FindFontByName(GString("LiberationSans"), Kind::kTrueType, fonts[i]));
  }
  // By now a search by name leads to the second folder, so a dictionary without a program would
  // not lead back to this font.
  EXPECT_FALSE(Factory().CreateFontResourceForFont(fonts[0], Doc(), {GOEmbeddingMode::kNotEmbedded}));
  EXPECT_TRUE(Factory().CreateFontResourceForFont(fonts[1], Doc(), {GOEmbeddingMode::kNotEmbedded}));
}

TEST_F(GOFontDictWriterTest, WrittenTextComesBackLetterForLetter) {
  // No font of the machine has Han characters: this one shows letters for them.
  GBuffer map;
  // A cmap table with one subtable for platform 3, encoding 10, at offset 12. It has format 12 and
  // 28 bytes, 16 of header and 12 for its one group, which maps U+4E00 to U+4E30 to the glyphs
  // from 40 on. So 丁, U+4E01, shows glyph 41.
  for (const std::uint32_t number : {1u, 0x3000Au, 12u, 0xC0000u, 28u, 0u, 1u, 0x4E00u, 0x4E30u, 40u})
    GFPutUInt32(map, number);
  const GFFont nameless = OpenFontWithoutTellingNames();
  const struct {
    GFFont font;
    Kind kind;
    std::string text;
  } cases[] = {{nameless, Kind::kCIDFontType0, "Жук λόγος"},
               {nameless, Kind::kType1, "Жук λόγος"},
               {OpenTrueTypeFont(), Kind::kCIDFontType2, "Жук λόγος"},
               {OpenFontWithTable("cmap", map), Kind::kCIDFontType2, "一丁七万"}};
  std::string expected;
  for (const auto& c : cases) {
    const auto font = Factory().CreateFontResourceForFont(
        c.font, Doc(), {.text = GString::FromUTF8(c.text), .allowedKinds = {c.kind}, .isStrict = true});
    ASSERT_TRUE(font) << c.text;
    // The fonts all go into one document, and the text is read once after the loop, so they
    // mustn't disturb each other.
    Show(*font, c.text);
    expected += c.text + "\n";
  }
  EXPECT_EQ(Text(), expected);
  Drawn();
}

TEST_F(GOFontDictWriterTest, AMonospacedFontTakesNewCodes) {
  GFFont mono;
  ASSERT_TRUE(Factory().FindFontByName(GString("Courier"), Kind::kType1, mono));
  const auto encoding = GMakeShared<GFEncodingSimple>();
  encoding->SetFont(mono);
  const auto font = Factory().CreateFontResourceForEncoding(GString(), *encoding, Doc(), GOEmbeddingMode::kEmbedded);
  Show(*font, "Latin");
  // Codes 1, 2 and 3 get the glyph names of Ж, у and к.
  std::uint8_t code = 1;
  for (const char* name : {"afii10024", "afii10085", "afii10076"}) encoding->SetDifference(code++, GBuffer(name));
  font->SetEncoding(encoding, false);
  // Show must work with the entries just written, not with what the font kept from showing
  // "Latin".
  font->ResetCaches();
  Show(*font, "Жук");
  EXPECT_EQ(Text(), "Latin\nЖук\n");
  // Five letters of 600 at size 14 take 5 * 0.6 * 14 = 42 units, from 20 to 62. The three new
  // codes take 25.2, so they are 600 wide too.
  EXPECT_EQ(Ask(kPlaces), R"(xMin="20.000000" xMax="62.000000" xMin="20.000000" xMax="45.200000" )");
  // Codes 1 to 3 lie below FirstChar and the array isn't extended for them, so their width has to
  // come from elsewhere in the font.
  EXPECT_EQ(Entry(font->GetObject(), "FirstChar") + Entry(font->GetObject(), "Widths"), "32[600]");
  EXPECT_EQ(Entry(font->GetDictionary().Get("Encoding"_name), "Differences"), "[1 /afii10024 /afii10085 /afii10076]");
  EXPECT_EQ(FailureOf([&] { font->SetEncoding(GMakeShared<GFEncodingComposite>(), true); }), GException::kGeneral);
}

TEST_F(GOFontDictWriterTest, AType1ProgramBecomesCompactUnderACIDFont) {
  std::string pictures[2];
  // The comparison below gives kType1 index 1 and the CID font index 0. The CID font has to come
  // last, because the program extracted at the end is that of the last document loaded.
  for (const Kind kind : {Kind::kType1, Kind::kCIDFontType0}) {
    Load("");
    Show(*Factory().CreateFontResourceOfKind(OpenType1Font(), Doc(), {}, GString(), kind), "Wavy café");
    pictures[kind == Kind::kType1] = Ask("mutool draw -q -r 150 -F pgm -o - $F 2>/dev/null");
  }
  ASSERT_EQ(pictures[0].size(), pictures[1].size());
  int worst = 0;
  for (std::size_t i = 0; i < pictures[0].size(); ++i) {
    // The bytes are grey values from 0 to 255. As signed chars, 127 and 128 would seem 255 apart
    // instead of 1.
    worst = std::max(worst,
                     std::abs(static_cast<std::uint8_t>(pictures[0][i]) - static_cast<std::uint8_t>(pictures[1][i])));
  }
  EXPECT_LT(worst, 64);
  // The tool writes what it extracts into the current folder, hence the change of folder first.
  EXPECT_EQ(
      Ask("cd $(dirname $F) && mutool extract $F >/dev/null 2>&1; fc-scan -f '%{fontformat} %{postscriptname}' font-*"),
      "CFF NimbusRoman-Regular");
}

TEST_F(GOFontDictWriterTest, DescriptorsTellTheProgramsMeasures) {
  const GAObject descriptor =
      Factory().CreateFontResourceForFont(OpenTrueTypeFont("LiberationSerif-Italic"), Doc(), {})->GetFontDescriptor();
  std::string entries;
  for (const char* key : {"FontName", "FontFamily", "Flags", "ItalicAngle", "CapHeight"})
    entries += Entry(descriptor, key) + " ";
  // The flags are 2 for serifs, 32 for nonsymbolic and 64 for italic, which make 98.
  EXPECT_EQ(entries, "/LiberationSerif-Italic (Liberation Serif) 98 -16 655 ");
}

TEST_F(GOFontDictWriterTest, WidthsOfCIDsTakeTheShortForms) {
  const GFFont font = OpenOpenTypeFont();
  // The letters that the CIDs from 1 on show; a space is as wide as the default.
  const std::pair<std::string, std::string> cases[] = {{"   ", "[]"},
                                                       {"Wiii", "[1 [944] 2 4 222]"},
                                                       {"Wii m", "[1 [944 222 222] 5 5 833]"},
                                                       {"WWi", "[1 2 944 3 3 222]"},
                                                       {"Wiiima", "[1 [944] 2 4 222 5 [833 556]]"},
                                                       {"W W", "[1 1 944 3 3 944]"}};
  // In "Wiii" the three equal widths become the range 2 4 222, but in "Wii m" the two stay in the
  // list. There the space, CID 4, is left out, and the next entry starts at 5.
  for (const auto& [letters, expected] : cases) {
    GBuffer table;
    // The table has two bytes for each CID. CID 0 takes glyph 0, so the first letter is CID 1.
    GFPutUInt16(table, 0);
    for (const char letter : letters) {
      std::int32_t gid;
      ASSERT_TRUE(font.GetGlyphIndexForUnicode(GCharCode(static_cast<std::uint16_t>(letter)), 0, gid));
      GFPutUInt16(table, gid);
    }
    GFEncodingComposite encoding;
    encoding.SetFont(font);
    encoding.SetCIDToGIDMap(std::make_unique<GFCIDToGIDMap>(table));
    EXPECT_EQ(Written(GOCompositeArrayCreator(encoding, Doc()).CreateWArray()), expected);
  }
}

TEST_F(GOFontDictWriterTest, AnotherCMapBringsItsCollectionAndWidths) {
  const auto made = Factory().CreateFontResourceForFont(OpenTrueTypeFont(), Doc(), {});
  auto& font = dynamic_cast<GOType0FontResource&>(*made);
  const GADict descendant = font.GetDescendantFont();
  // These are taken before the change to compare with later. The old collection must still say
  // Identity at the end, so the new one has to be another object, not the old one rewritten.
  const GAObject widths = descendant.Get("W"_name), collection = descendant.Get("CIDSystemInfo"_name);
  font.ChangeCMap(GString("Identity-V"));
  EXPECT_TRUE(font.IsVertical());
  EXPECT_EQ(Written(descendant.Get("W"_name)), Written(widths));
  EXPECT_EQ(Entry(font.GetObject(), "Encoding") + Entry(descendant, "CIDToGIDMap"), "/Identity-V/Identity");
  EXPECT_EQ(FailureOf([&] { font.ChangeCMap(GString("Unknown-H")); }), GFErrorCode::kCMapNotFound);

  font.ChangeCMap(GString("UniJIS-UCS2-H"));
  EXPECT_EQ(Entry(descendant.Get("CIDSystemInfo"_name), "Ordering") + Entry(collection, "Ordering"),
            "(Japan1)(Identity)");
  // The code of W now leads to a CID of Japan1, so 944 is found only if the widths were written
  // again for the new CIDs.
  EXPECT_EQ(font.GetDisplacement(GCharCode(std::uint16_t{'W'})).x, 944);
  font.ResetCaches();
  Show(font, "Wave");
  EXPECT_EQ(Ask("mutool trace $F | grep -o 'glyph=\"[A-Za-z]*\"' | tr -d '\\n'"),
            R"(glyph="W"glyph="a"glyph="v"glyph="e")");
}

}  // namespace
