/*
 * Reads font dictionaries written out as text and checks what the resources make of them: the
 * kind, the source of the program, flags, names, widths and CMaps. Load puts the dictionary into a
 * new document, together with further objects numbered from 5 that the entries refer to. Many of
 * the dictionaries are damaged or contradict themselves, and the expected values show which entry
 * wins or what stands in for a missing one. The tests near the end cover the caches, copies and
 * the levels of font folders. No fonts are installed by the fixture here, so a test that needs
 * them does it first.
 */
#include <ctime>

#include "PDFObjectLayer/fonts/GOFontCaches.h"
#include "PDFObjectLayer/fonts/GOFontNames.h"
#include "PDFObjectLayer/fonts/GOMMFontResource.h"
#include "PDFObjectLayer/fonts/GOTrueTypeFontResource.h"
#include "tests/BrokenFile.h"
#include "tests/PDFObjectLayer/TestCloneStrategy.h"
#include "tests/PDFObjectLayer/fonts/FontTest.h"

namespace {

using GOFontResourceTest = FontTest;

TEST_F(GOFontResourceTest, DictionariesAreToldApart) {
  InstallFontFolder(kTrueTypeFonts);
  // A known Subtype wins even over a program of another format, and without one the other entries
  // decide. Two subset prefixes are dropped from a name, which then leads to the installed
  // TrueType font. Lower-case letters are no prefix, so that name finds nothing, and kType1 is
  // what remains.
  const std::pair<std::string, GOFontResource::FontKind> cases[] = {
      {"/Subtype /Type1 /FontDescriptor << /FontFile2 5 0 R >>", GOFontResource::kType1},
      {"/Subtype /MMType1", GOFontResource::kMultipleMaster},
      {"/Subtype /Type0 /BaseFont /Unknown", GOFontResource::kType0},
      {"/DescendantFonts []", GOFontResource::kType0},
      {"/CharProcs << >>", GOFontResource::kType3},
      {"/Subtype /Odd /FontDescriptor << /FontFile2 5 0 R >>", GOFontResource::kTrueType},
      {"/BaseFont /ABCDEF+GHIJKL+LiberationSans", GOFontResource::kTrueType},
      {"/BaseFont /abcdef+LiberationSans", GOFontResource::kType1},
      {"", GOFontResource::kType1}};
  for (const auto& [entries, kind] : cases) EXPECT_EQ(Load(entries, Stream(5, "", ""))->GetFontKind(), kind) << entries;
  // A descriptor that is no dictionary is an error and not taken as absent.
  EXPECT_EQ(FailureOf([&] { Load("/FontDescriptor 1"); }), GAExWrongObjectType::kCode);
}

TEST_F(GOFontResourceTest, TellsWhereItsProgramComesFrom) {
  InstallLibraryFonts();
  const std::string file = " /FontDescriptor << /FontFile3 5 0 R >>",
                    openType = " /FontDescriptor << /FontFile3 6 0 R >>";
  // The state follows from the dictionary alone, while hasFont needs a program that can be read.
  // So ABCDEF+Courier with the bytes "no font" is an embedded subset without a font, though
  // Courier is installed. ABCDE+ has one letter too few for a subset prefix, and Type1C data
  // doesn't count as embedded in a TrueType font.
  const struct {
    std::string entries;
    GOFontResource::EmbeddingState state;
    GOFontResource::FontSource source;
    bool hasFont, isInstalled;
  } cases[] = {
      {"/Subtype /Type1 /BaseFont /Unknown", GOFontResource::kNotEmbedded, GOFontResource::kSourceNone, false, false},
      {"/Subtype /Type1 /BaseFont /Helvetica,Bold", GOFontResource::kNotEmbedded, GOFontResource::kSourceSubstitute,
       true, true},
      {"/Subtype /Type1 /BaseFont /ABCDEF+NimbusSans-Bold", GOFontResource::kNotEmbedded,
       GOFontResource::kSourceInstalled, true, true},
      {"/Subtype /Type1 /BaseFont /ABCDE+Courier" + file, GOFontResource::kEmbeddedWhole,
       GOFontResource::kSourceEmbedded, false, false},
      {"/Subtype /Type1 /BaseFont /ABCDEF+Courier" + file, GOFontResource::kEmbeddedSubset,
       GOFontResource::kSourceSubset, false, true},
      {"/Subtype /TrueType /BaseFont /X" + file, GOFontResource::kNotEmbedded, GOFontResource::kSourceNone, false,
       false},
      {"/Subtype /TrueType /BaseFont /abcdef+X" + openType, GOFontResource::kEmbeddedOpenType,
       GOFontResource::kSourceSubset, false, false},
      {Composite("/BaseFont /X", "/Subtype /CIDFontType0 /BaseFont /ABCDEF+X" + file), GOFontResource::kEmbeddedSubset,
       GOFontResource::kSourceSubset, false, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.entries);
    const auto font = Load(c.entries, Stream(5, "/Subtype /Type1C", "no font") + Stream(6, "/Subtype /OpenType", ""));
    EXPECT_EQ(font->GetEmbeddingState(), c.state);
    EXPECT_EQ(font->GetFontSourceKind(), c.source);
    EXPECT_EQ(font->HasFont(), c.hasFont);
    EXPECT_EQ(font->IsFontInstalled(), c.isInstalled);
    // FailureOf gives 0 if nothing is thrown, so GetFontRef has to fail exactly where HasFont is
    // false.
    EXPECT_EQ(FailureOf([&] { font->GetFontRef(); }), c.hasFont ? 0 : GOCode::kFontMetricsMissing);
  }
  EXPECT_EQ(FailureOf([&] { Load("/Subtype /Type1")->GetFontName(true); }), GOCode::kFontHasNoName);
  // There is no descendant font to ask here, and the answer is still false and not a failure.
  EXPECT_FALSE(Load("/Subtype /Type0 /BaseFont /X")->IsSubset());
}

TEST_F(GOFontResourceTest, HasExactlyOneOfTheTwoFlags) {
  // Bit 4 means symbolic and 32 nonsymbolic. With both set, 32 stays: 38 is 2 + 4 + 32 and becomes
  // 34. With neither, an embedded font counts as symbolic. The string (4) is no number, so it is
  // ignored.
  const std::pair<std::string, std::uint32_t> cases[] = {{"/BaseFont /MyZapfDINGBATS", 4},
                                                         {"/BaseFont /Helvetica", 32},
                                                         {"/FontDescriptor << /Flags 38 >>", 34},
                                                         {"/FontDescriptor << /Flags 0 /FontFile 5 0 R >>", 4},
                                                         {"/FontDescriptor << /Flags (4) >>", 32}};
  for (const auto& [entries, flags] : cases)
    EXPECT_EQ(Load("/Subtype /Type1 " + entries, Stream(5, "", ""))->GetFlags(), flags) << entries;
  const auto font = Load<GOTrueTypeFontResource>("/Subtype /TrueType /FontDescriptor << /Flags 98 >>");
  font->SetSymbolic(true);
  // Setting one flag clears the other: 98 is 64 + 32 + 2, and 70 is 64 + 4 + 2.
  EXPECT_EQ(Entry(font->GetFontDescriptor(), "Flags"), "70");
}

TEST_F(GOFontResourceTest, NamesOfAnyScriptComeBack) {
  const auto font = Load(Composite("/BaseFont /X", "/Subtype /CIDFontType0 /BaseFont /X /FontDescriptor << >>"));
  for (const char* name : {"Café", "خط"}) {
    font->SetFontName(GString::FromUTF8(name));
    EXPECT_EQ(font->GetFontName(false).ToUTF8(), name);
    EXPECT_EQ(font->GetDisplayName().ToUTF8(), name);
  }
  font->SetFontName(GString::FromUTF8("明朝"));
  // Japanese names are stored in Shift-JIS, two bytes for each of these letters.
  EXPECT_EQ(Entry(font->GetFontDescriptor(), "FontName"), "/\x96\xbe\x92\xa9");

  const auto bare = Load("/Subtype /Type1 /BaseFont /X");
  // Without a descriptor the name can't be written everywhere. The call fails before it touches
  // BaseFont, so the old name is still there.
  EXPECT_EQ(FailureOf([&] { bare->SetFontName(GString("Y")); }), GAExWrongObjectType::kCode);
  EXPECT_EQ(bare->GetFontName(false), GString("X"));

  // Case and the sign between the words don't matter for standard names.
  EXPECT_TRUE(GOIsStandardFontName(GString("times roman")));
  EXPECT_FALSE(GOIsStandardFontName(GString("Arial")));
  EXPECT_EQ(GOGetStandardFontAliases(GString("SYMBOL")),
            (std::vector{GString("StandardSymbolsL"), GString("NorvaneSym")}));
}

TEST_F(GOFontResourceTest, InstanceNamesHoldDesignValues) {
  using Values = std::map<std::string, std::int32_t>;
  // The values after the name are weight, width, optical size and style, in this order, and a
  // fifth is dropped. An empty field counts as 0, and a number ends at the first other character,
  // so -12x is -12. An underscore at the end adds no value.
  const std::pair<std::string, Values> cases[] = {
      {"ABCDEF+A_367_400_", {{"Weight", 367}, {"Width", 400}}},
      {"A__-12x", {{"Weight", 0}, {"Width", -12}}},
      {"A_1_2_3_4_5", {{"Weight", 1}, {"Width", 2}, {"Optical-Size", 3}, {"Style", 4}}},
      {"A", {}}};
  for (const auto& [name, values] : cases) {
    GBuffer family;
    GOFontDesign design;
    Load<GOMMFontResource>("/Subtype /MMType1 /BaseFont /" + name)->ParseInstanceName(family, design);
    EXPECT_EQ(family, "A");
    EXPECT_EQ(design.values, values) << name;
  }
}

TEST_F(GOFontResourceTest, SimpleFontsMeasureTheirCodes) {
  // The three widths belong to the codes 65 to 67, whatever LastChar says, and other codes get
  // MissingWidth. In Differences, names before any number start at code 255 and go on at 0, so /a
  // is 255 and /b is 0. Code 65 is named twice, and the later /y wins.
  const auto font = Load<GOSimpleFontResource>(
      "/Subtype /Type1 /BaseFont /X /FirstChar 65 /LastChar 256 /Widths [500 -5 0] "
      "/FontDescriptor << /MissingWidth 250 /FontBBox [-50 -200 1000 900] >> "
      "/Encoding << /Differences [/a /b 65 /x 65 /y] >> /ToUnicode 5 0 R",
      Stream(5, "", "no CMap"));
  for (const auto& [code, width] : {std::pair{64, 250}, {65, 500}, {66, -5}, {67, 0}})
    EXPECT_EQ(font->GetWidth(code), width);
  EXPECT_EQ(font->GetWidth(68), 250);
  EXPECT_EQ(font->GetWidthForGlyphName(GBuffer("y")), 500);
  // Without a program the box runs from 0 to the width of the code, and its height is that of
  // FontBBox.
  EXPECT_EQ(font->GetGlyphBounds(65), (GRect{0, -200, 500, 900}));
  // The bytes are 255, 0 and 65. ToUnicode can't be read, so the text comes from the glyph names.
  EXPECT_EQ(GString(GBuffer(std::string_view("\xff\0A", 3)), font->GetEncoding().Get()).ToUTF8(), "aby");
  // Even no text at all counts as unavailable if there is no program to show it.
  EXPECT_TRUE(font->HasUnavailableGlyphs(GBuffer()));

  InstallLibraryFonts();
  const auto helvetica = Load<GOSimpleFontResource>("/Subtype /Type1 /BaseFont /Helvetica");
  EXPECT_EQ(helvetica->GetWidth('W'), 944);
  EXPECT_EQ(helvetica->GetCapHeight(), 729);
  EXPECT_FALSE(helvetica->HasUnavailableGlyphs(GBuffer("AW")));
  // Code 1 has no glyph in this encoding, and one such code is enough.
  EXPECT_TRUE(helvetica->HasUnavailableGlyphs(GBuffer("A\x01")));

  // Neither there nor with widths of its own: as viewers do, with those of a standard font.
  const struct {
    const char *subtype, *name, *descriptor;
    int widthOfA, widthOfI;
  } missing[] = {{"TrueType", "ArialMT", "", 667, 278},
                 {"Type1", "Arial,Bold", "", 722, 278},
                 {"TrueType", "TimesNewRoman,Italic", "", 611, 333},
                 {"TrueType", "CourierNewPSMT", "", 600, 600},
                 {"TrueType", "Unknown", "/Flags 34", 722, 333},
                 {"Type1", "Unknown", "/Flags 33 /MissingWidth 7", 600, 600}};
  // The name decides first, so ArialMT measures like Helvetica and TimesNewRoman,Italic like the
  // italic Times. For an unknown name the flags do: 34 includes 2 for serifs and leads to Times,
  // 33 includes 1 for a fixed pitch and leads to Courier, even against a MissingWidth of 7.
  for (const auto& c : missing) {
    const auto font = Load<GOSimpleFontResource>(
        std::string("/Encoding /WinAnsiEncoding /Subtype /") + c.subtype + " /BaseFont /" + c.name +
        (*c.descriptor ? std::string(" /FontDescriptor << ") + c.descriptor + " >>" : ""));
    EXPECT_EQ(font->GetWidth('A'), c.widthOfA) << c.name;
    EXPECT_EQ(font->GetWidth('I'), c.widthOfI) << c.name;
  }
}

TEST_F(GOFontResourceTest, CompositeFontsMeasureTheirCIDs) {
  // One range in W ends at 2147483647. Writing out a width for each of its CIDs would take far
  // longer than the second allowed below, so ranges have to be kept as ranges.
  const std::clock_t start = std::clock();
  const auto font = Load<GOType0FontResource>(
      Composite("/BaseFont /X",
                "/Subtype /CIDFontType0 /DW 700 /W [20 2147483647 100 1 [500 600] 10 30 300 5 3 1 7 1 [900] 25 [50 "
                "null] 6 8 null 26 "
                "(x)] "
                "/DW2 [900] /W2 [3 [-800 250 880 -900 300 870] 20 21 -500 400 600] /FontDescriptor << /FontBBox [-1 -2 "
                "3 4] /CIDSet 5 0 R >>"),
      Stream(5, "", "\xa0\x01"));
  // Later entries win: CID 1 is first 500 and then 900, and 10 to 30 at 300 lie over the range
  // from 20 on at 100, so 31 is 100 again. The reversed range 5 3 and the entries with null or a
  // string are skipped without losing those that follow. CIDs that no entry covers get the 700 of
  // DW.
  for (const auto& [cid, width] : {std::pair{0, 700},
                                   {1, 900},
                                   {2, 600},
                                   {4, 700},
                                   {10, 300},
                                   {24, 300},
                                   {25, 50},
                                   {26, 300},
                                   {30, 300},
                                   {31, 100},
                                   {65535, 100}}) {
    EXPECT_EQ(font->GetCIDWidth(cid), width) << cid;
  }
  EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
  EXPECT_EQ(font->GetCIDVerticalDisplacement(4), -900);
  EXPECT_EQ(font->GetCIDPositionVector(21), (GPoint{400, 600}));
  // W2 has nothing for CID 2, so the position is half its width of 600 and the 900 of DW2.
  EXPECT_EQ(font->GetCIDPositionVector(2), (GPoint{300, 900}));
  EXPECT_EQ(font->GetGlyphBoundsForCID(2), (GRect{-1, -100, 600, 4}));
  // The highest bit comes first: a0 stands for the CIDs 0 and 2, and 01 in the second byte for 15.
  EXPECT_EQ(*font->GetCIDSet(), (GOType0FontResource::CIDSet{0, 2, 15}));
}

TEST_F(GOFontResourceTest, WhatIsDamagedReadsAsAbsent) {
  // The last range in W lacks its width and is dropped, while the entry before it still counts.
  // CID 2 gets 1000, the default of the format when DW is missing.
  const auto composite =
      Load<GOType0FontResource>(Composite("/BaseFont /X /Encoding 5 0 R", "/W [1 [5] 2 3]"), Stream(5, "", "no CMap"));
  EXPECT_EQ(composite->GetCIDWidth(1), 5);
  EXPECT_EQ(composite->GetCIDWidth(2), 1000);
  EXPECT_TRUE(composite->GetCompositeEncoding()->UsesEmptyFallbackCMap());
  // Without a usable descendant the font still answers with defaults, so callers needn't check for
  // one first.
  for (const char* descendants : {"", "/DescendantFonts [null]"}) {
    const auto bare =
        Load<GOType0FontResource>(std::string("/Subtype /Type0 /BaseFont /X /Encoding /Identity-H ") + descendants);
    EXPECT_EQ(bare->GetCIDWidth(1), 1000);
    EXPECT_FALSE(bare->IsEmbedded() || bare->HasFont() || bare->GetGlyphBoundsForCID(1));
  }
  GBuffer name;
  // The string in Differences is skipped without using up a code, so /b gets 1 and not 2.
  const auto simple = Load<GOSimpleFontResource>("/Subtype /Type1 /Encoding << /Differences [1 (a) /b] >> /Widths 5");
  EXPECT_TRUE(simple->GetSimpleEncoding()->GetGlyphNameForByte(1, name) && name == "b");
  EXPECT_EQ(simple->GetWidth(1), 0);
}

TEST_F(GOFontResourceTest, WhatNobodyStatesIsUnknown) {
  const std::string font = "/Subtype /Type1 /BaseFont /X /FirstChar 65 /Widths [500]";
  // The width of 500 is known, but nothing tells the height. An empty box of zeros is treated like
  // none at all, so the result has no value instead of a flat box.
  for (const char* descriptor : {"", "/FontDescriptor << /FontBBox [0 0 0 0] >>", "/FontDescriptor << /FontBBox 1 >>"})
    EXPECT_FALSE(Load<GOSimpleFontResource>(font + descriptor)->GetGlyphBounds(65)) << descriptor;
}

TEST_F(GOFontResourceTest, CMapsBuildOnOthersButNotOnThemselves) {
  InstallLibraryFonts();
  const std::string text =
      "/CIDInit /ProcSet findresource begin 12 dict begin begincmap /CMapName /Own def /CMapType 1 def "
      "1 begincodespacerange <0000> <ffff> endcodespacerange 1 begincidchar <0001> 7 endcidchar endcmap end end";
  // Object 5 builds on Identity-H and 6 builds on 5, while 7 and 8 refer to each other and so make
  // a circle.
  Load("", Stream(5, "/UseCMap /Identity-H", text) + Stream(6, "/UseCMap 5 0 R", text) +
               Stream(7, "/UseCMap 8 0 R", text) + Stream(8, "/UseCMap 7 0 R", text));
  GFCMap cmap, again;
  ASSERT_TRUE(Factory().GetCMap(Doc().GetObject(6), cmap));
  GTable<std::int32_t> cids;
  GFCMapCID(cmap).GetCIDsForString(GBuffer(std::string_view("\0\1\0\2", 4)), cids);
  // Code 1 gets 7 from the CMap itself, and code 2 gets its own number from Identity-H, two levels
  // down.
  EXPECT_EQ(std::vector(cids.begin(), cids.end()), (std::vector{7, 2}));
  // Asking again gives the same CMap, not one parsed a second time.
  EXPECT_TRUE(Factory().GetCMap(Doc().GetObject(6), again) && again.IsSame(cmap));
  // The circle is refused, and the variable, which held a CMap until now, is emptied.
  EXPECT_FALSE(Factory().GetCMap(Doc().GetObject(7), cmap));
  EXPECT_TRUE(cmap.IsEmpty());
}

TEST_F(GOFontResourceTest, ReadsTheTextOfPredefinedCMapsAsOthersDo) {
  InstallLibraryFonts();
  const struct {
    const char *cmap, *ordering;
    std::uint32_t first, count;  // of two-byte codes that are all in use
  } cases[] = {{"90ms-RKSJ-H", "Japan1", 0x8980, 120},
               {"UniGB-UTF16-V", "GB1", 0x4E00, 20000},
               {"KSCms-UHC-H", "Korea1", 0xB0A1, 90}};
  for (const auto& c : cases) {
    const auto font =
        Load(Composite(std::string("/BaseFont /X /Encoding /") + c.cmap,
                       std::string("/Subtype /CIDFontType0 /BaseFont /X /FontDescriptor << /FontName /X /Flags 4 >> "
                                   "/CIDSystemInfo << /Registry (Adobe) /Supplement 2 /Ordering (") +
                           c.ordering + ") >>"));
    GBuffer codes;
    // The remainder keeps the codes within the range that is in use, and the large factor spreads
    // them over it: for UniGB-UTF16-V the offsets start with 0, 7919, 15838 and 3757.
    for (std::uint32_t i = 0; i < 10; ++i) codes.AppendView(GCharCode(c.first + i * 7919 % c.count, 2).View());
    ShowCodes(*font, codes);
    const std::string text = GString(codes, font->GetEncoding().Get()).ToUTF8();
    // Two other programs must read the same letters. Spaces and line breaks are taken out, as each
    // program sets its own.
    EXPECT_EQ(text, Ask("pdftotext -raw $F - 2>/dev/null | tr -d ' \\n\\f'"));
    EXPECT_EQ(text, Ask("mutool draw -q -F txt $F 2>/dev/null | tr -d ' \\n\\f'"));
  }
}

TEST_F(GOFontResourceTest, WidthsLoadNoProgram) {
  InstallLibraryFonts();
  Load("");
  for (const auto kind : {GOFontResourceKind::kType1, GOFontResourceKind::kCIDFontType0}) {
    const auto font = Factory().CreateFontResourceByName(GString("Helvetica"), Doc(), {.allowedKinds = {kind}});
    GAStream file;
    ASSERT_TRUE(font->GetFontFile(file));
    const GSharedObject<GFEncoding> encoding = font->GetEncoding();
    GCharCode code;
    encoding->GetCodeForGlyphName(GBuffer("W"), code);
    // Drops what was read while the font was made, so that the cache shows whether the calls below
    // read the program again.
    Factory().GetFontCaches().ForgetDocument(Doc());
    EXPECT_EQ(font->GetDisplacement(code).x, 944);
    EXPECT_FALSE(font->IsVertical() || font->IsSubset() || font->HasFlags(GOFontResource::kSymbolic));
    EXPECT_EQ(font->GetFontSourceKind(), GOFontResource::kSourceEmbedded);
    // Nothing to remove means that the width, the flags and the source were answered from the
    // dictionary. Only HasFont reads the program, and the next Remove finds it.
    EXPECT_FALSE(Factory().GetFontCaches().programs.Remove(file));
    EXPECT_TRUE(font->HasFont());
    EXPECT_TRUE(Factory().GetFontCaches().programs.Remove(file));
  }
}

// It would count as damaged for as long as the document is open.
TEST_F(GOFontResourceTest, AProgramThatCantBeReadForAMomentIsReadLater) {
  const std::string program = ReadTestFile(GPathName(std::string(kTrueTypeFonts) + "/LiberationSans-Regular.ttf"));
  const auto font = Load<GOSimpleFontResource>(
      "/Subtype /TrueType /BaseFont /X /FontDescriptor << /FontName /X /Flags 32 /FontFile2 5 0 R >>",
      Stream(5, "", program));
  {
    // The document's file can't be read while this object lives, and the end of the block makes it
    // readable again.
    const BrokenFile broken(Doc().GetPathName());
    ASSERT_TRUE(broken.WasOpen());
    // A failure to read must be thrown. The answer false would be kept as a fact about the font.
    EXPECT_NE(FailureOf([&] { font->HasFont(); }), 0);
    EXPECT_NE(FailureOf([&] { font->GetGlyphBounds(65); }), 0);
  }
  EXPECT_TRUE(font->HasFont());
}

TEST_F(GOFontResourceTest, OnlyTheLatestFontsKeepWhatTheyRead) {
  std::string objects;
  for (int i = 5; i < 55; ++i) objects += std::to_string(i) + " 0 obj << /Subtype /Type1 /BaseFont /X >> endobj ";
  const auto first = Load("/Subtype /Type1 /BaseFont /X", objects);
  const GSharedObject<GFEncoding> encoding = first->GetEncoding();
  // With the first font, 50 have now read their encoding, and the first still has its own. The
  // next one is the 51st and pushes it out, although it was asked again just before.
  for (int i = 5; i < 54; ++i) FontAt(i)->GetEncoding();
  EXPECT_EQ(first->GetEncoding(), encoding);
  FontAt(54)->GetEncoding();
  // The variable keeps the old encoding alive, so the new one can't take its address and look the
  // same.
  EXPECT_NE(first->GetEncoding(), encoding);

  GOFontEngineCache cache;
  GFParsedStream held = GFCMapCID::GFCMapCIDFromName("held"), found;
  cache.Insert(Doc().GetObject(4), held);
  for (int i = 5; i < 18; ++i) {
    cache.Insert(Doc().GetObject(i), GFCMapCID::GFCMapCIDFromName("idle"));
    // The lookup makes entry 5 count as recently used. The variable ends with the statement, so it
    // doesn't hold the entry in use any longer.
    if (GFParsedStream used; i == 10) cache.Lookup(Doc().GetObject(5), used);
  }
  // Of 14 entries 12 remain. Entry 4 is the oldest but still referred to by held, and 5 was
  // renewed, so 6 and 7 go first.
  for (int i = 4; i < 18; ++i) EXPECT_EQ(cache.Lookup(Doc().GetObject(i), found), i != 6 && i != 7) << i;
  // The last lookup left entry 17 in this variable, which would keep it in use. Now only 4 is.
  found = held;
  EXPECT_TRUE(cache.ForgetIdleOfDocument(Doc()));
  EXPECT_TRUE(cache.Remove(Doc().GetObject(4)));
  // Entry 4 survived the removal of the idle ones and was then taken out by hand, so nothing is
  // left to forget.
  EXPECT_FALSE(cache.ForgetDocument(Doc()));
}

TEST_F(GOFontResourceTest, ACopySharesTheProgram) {
  InstallLibraryFonts();
  const auto font = Load("/Subtype /Type1 /BaseFont /Courier");
  ASSERT_TRUE(font->Embed());
  font->SetMarked(true);
  const GFFont program = font->GetFontRef();
  TestCloneStrategy strategy(Doc());
  const GSharedObject<GOResource> resource = font->Clone(strategy);
  auto& copy = dynamic_cast<GOType1FontResource&>(*resource);
  // The copy has to find the program through its own dictionary, not through what it took over in
  // memory. Getting the same font then shows that both use one program.
  copy.ResetCaches();
  EXPECT_TRUE(copy.IsMarked() && copy.GetFontRef().IsSame(program));
  EXPECT_TRUE(copy.Unembed());
  // Unembedding the copy mustn't reach the original, so the copy needs a descriptor of its own.
  EXPECT_TRUE(font->IsEmbedded());
}

TEST_F(GOFontResourceTest, LevelsOfFoldersFallBackOnThoseBelow) {
  // The stack belongs to the whole module and not to one document, so what is pushed here affects
  // each search by name until it is popped.
  GOFontStateStack& stack = *GOGetFontModuleState();
  const auto finds = [&] {
    GFFont font;
    return Factory().FindFontByName(GString("LiberationSans"), GOFontResourceKind::kTrueType, font);
  };
  EXPECT_FALSE(finds());
  InstallFontFolder(kTrueTypeFonts);
  // The new level has no fonts, and pushed with true it hides the folder installed before it.
  stack.Push(std::make_unique<GFFileManager>(), true);
  EXPECT_FALSE(finds());
  stack.PushAt(std::make_unique<GFFileManager>(), 0);
  EXPECT_TRUE(finds());
  for (int i = 0; i < 4; ++i) stack.Pop();
  EXPECT_FALSE(finds());
}

}  // namespace
