// What rows can't say about the visitors of fonts and text: real programs, and what other readers make of the results.

#include <gtest/gtest.h>

#include "PDFObjectActions/fixes/fonts/GOVChangeEmbedFont.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeFontEntries.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeFontWidths.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeRemoveGlyphSets.h"
#include "PDFObjectActions/fixes/fonts/GOVChangeTrueTypeEncoding.h"
#include "PDFObjectActions/support/fonts/GOVFontCanShow.h"
#include "PDFObjectActions/support/text/GOVTextCreator.h"
#include "font-services/GSkyFontsTool.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/PDFObjectLayer/shared/InstallFonts.h"
#include "tests/TestFolder.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

// The fixture carries one PDF through each test: Start writes it to disk, Apply runs visitors on
// it and saves the result under file_, and the helpers below ask qpdf, Poppler and MuPDF what they
// make of that result. So a call of Apply builds on the one before it, unless the test sets file_
// back.
class FontFixes : public testing::Test, public VisitorBench {
 protected:
  // GoogleTest makes a new fixture for each test, so this runs before each of them. Tests that
  // need other fonts install them on top.
  FontFixes() { InstallFontFolder(kTrueTypeFonts); }

  // Puts one font, called A, into the resources. The default names Liberation Sans without a
  // descriptor or a program, so it isn't embedded until a visitor does that.
  static std::string Show(
      const std::string& content,
      const std::string& font = "/Subtype/TrueType/BaseFont/LiberationSans/Encoding/WinAnsiEncoding") {
    // The font's entries go between << and >>, so a caller's string must have balanced brackets.
    // Further parts, such as "& stream 12", can be appended to the result because the notation
    // separates parts by "&".
    return content + " & res Font /A<</Type/Font" + font + ">>";
  }
  // The entries of a font that has this program as object 11.
  static std::string ShowEmbedded(const std::string& content, const GFFont& program, bool byGlyphNumbers = false) {
    GInternedName kind;
    GBuffer bytes;
    GInStreamReadAll(*program.GetFontProgram(kind), bytes);
    std::string hex;
    // Writes the program as hexadecimal digits, the upper half of the byte first, so 0x4F becomes
    // "4F". That keeps binary data out of the text that describes the file; the '>' at the end of
    // the stream marks the end of the data for ASCIIHexDecode.
    for (const std::uint8_t byte : bytes) hex += {"0123456789ABCDEF"[byte >> 4], "0123456789ABCDEF"[byte & 15]};
    // The kind of program decides three entries that must agree: TrueType goes into FontFile2 with
    // the subtype TrueType, anything else into FontFile3 as an OpenType stream with the subtype
    // Type1.
    const bool isTrueType = GFFontTrueType::CanHold(program);
    // Flags 32 means nonsymbolic. Several tests look for this text, for /Encoding/WinAnsiEncoding
    // or for /FirstChar and change it, so a new wording here has to be carried over to them.
    const std::string descriptor = std::string("/BaseFont/Own/FontDescriptor<</FontName/Own/Flags 32") +
                                   (isTrueType ? "/FontFile2" : "/FontFile3") + " 11 0 R>>";
    // The composite form takes two-byte codes as CIDs and gives all of them a width of 556. It is
    // a CIDFontType0, so it suits only programs that aren't TrueType. The simple form has widths
    // for the codes 97 and 98 alone, "a" and "b"; other letters have none, which some tests rely
    // on.
    return Show(content,
                byGlyphNumbers
                    ? "/Subtype/Type0/BaseFont/Own/Encoding/Identity-H/DescendantFonts[<</Type/Font/DW 556"
                      "/Subtype/CIDFontType0/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>" +
                          descriptor + ">>]"
                    : std::string(isTrueType ? "/Subtype/TrueType" : "/Subtype/Type1") +
                          "/Encoding/WinAnsiEncoding/FirstChar 97/LastChar 98/Widths[556 556]" + descriptor) +
           " & stream 11 <</Filter/ASCIIHexDecode" + (isTrueType ? "" : "/Subtype/OpenType") + ">> " + hex + '>';
  }
  // Returns a copy of the font whose program states other embedding rights. The font that was
  // passed in stays as it is, since the change is made in the bytes read from it.
  static GFFont WithLicence(std::uint16_t flags, const GFFont& font = OpenTrueTypeFont()) {
    GInternedName kind;
    GBuffer bytes;
    GInStreamReadAll(*font.GetFontProgram(kind), bytes);
    const std::string_view table = GFSFNT(bytes.View()).GetTable("OS/2").GetBytes();
    // The table is a view into the same bytes, so its distance from their start is its place in
    // the program. The field fsType follows four fields of two bytes in OS/2, hence the 8. It is
    // big-endian: 0x0100 is written as 01 00.
    std::uint8_t* fsType = bytes.GetWritable() + (table.data() - bytes.View().data()) + 8;
    fsType[0] = static_cast<std::uint8_t>(flags >> 8);
    fsType[1] = static_cast<std::uint8_t>(flags);
    GMemoryInStream stream(bytes);
    return GFFont(stream);
  }

  // Runs the list on the file at hand, which the result then is; the findings.
  std::string Apply(const GOVTable& table) {
    // Reads the file from disk again rather than going on with a document in memory, so each step
    // also depends on what was really saved by the last one.
    GODocument document(file_);
    const std::string findings = RunVisitors(document, table).GetText();
    file_ = Save(document);
    // qpdf exits with 0 only if it has neither errors nor warnings, so each saved result is also
    // checked for its structure, whatever the test itself looks at.
    EXPECT_EQ(Ask("qpdf --check $F >/dev/null; echo $?"), "0\n");
    return findings;
  }
  // A list names visitors by number, separated by ";", each followed by its settings. The findings
  // come back as one text, joined by "&", and are empty if nothing was found.
  std::string Apply(const std::string& list) { return Apply(MakeVisitors(list)); }
  // Has to come before Apply and the helpers that read the file. It runs no visitor.
  void Start(const TestPdf& pdf) { file_ = Save(*Open(pdf)); }

  // Sets the shell variable F to the current file, which is why the commands can write $F. The
  // answer is what the command prints, with its line break, so expected values end in "\n".
  std::string Ask(const std::string& command) const { return RunCommand("F=" + file_.GetNative() + "; " + command); }
  // One checksum over all pages, so equal strings mean that no pixel changed anywhere. The tests
  // use it where a visitor must not touch the look at all; Difference is for those where edges may
  // come out slightly otherwise.
  std::string Pixels() const { return Ask("pdftoppm -gray -r 100 $F | md5sum"); }
  // The option -raw keeps the order of the content stream, and tr drops the form feed that ends
  // each page. Texts of two pages therefore follow each other, a line each.
  std::string Text() const { return Ask("pdftotext -raw $F - | tr -d '\\f'"); }
  // Of each font: type, embedded, subset.
  std::string Listed() const { return Ask("pdffonts $F | tail -n +3 | cut -c38-54,73-79 | tr -s ' '"); }
  std::string Origins() const {
    // Splitting at quotation marks puts the values of the attributes into the even fields, so $6
    // and $8 are the third and fourth attribute of a glyph: x and y. Two decimals hide differences
    // from rounding.
    return Ask("mutool trace $F 2>/dev/null | awk -F'\"' '/<g /{printf \"%.2f %.2f,\", $6, $8}'");
  }
  // The share of pixels that differ by more than half.
  double Difference(const GPathName& other) const {
    const std::string a = Ask("pdftoppm -gray -r 300 $F"), b = Ask("pdftoppm -gray -r 300 " + other.GetNative());
    // Pages of another size, or no output at all, count as wholly different. Without this, two
    // failed renderings would have nothing to compare and could pass for equal.
    if (a.size() != b.size() || a.empty()) return 1;
    std::size_t count = 0;
    // The casts matter where char is signed: white, 255, would be -1 there and differ from black
    // by 1 instead of 255.
    for (std::size_t i = 0; i < a.size(); ++i)
      count += std::abs(static_cast<std::uint8_t>(a[i]) - static_cast<std::uint8_t>(b[i])) > 160;
    return static_cast<double>(count) / static_cast<double>(a.size());
  }

  // The latest saved state. Tests copy this path to return to an earlier state or to compare with
  // it, which needs Save to choose a new file each time.
  GPathName file_;
};

// Both pages use the same font object but different sizes, so that a selection by size 20 takes
// the first text alone. The visitor then has to give this text a font of its own instead of
// changing the shared one.
TEST_F(FontFixes, ChangeOnlyTheFontOfSelectedTexts) {
  Start(Show("BT /A 20 Tf 9 90 Td (First) Tj ET & next & BT /A 21 Tf 9 90 Td (Second) Tj ET"));
  EXPECT_EQ(Apply("1034:"), "Embedded font LiberationSans (2x on pages 1-2)");
  EXPECT_EQ(Listed(), "TrueType yes no \n");
  const std::string pixels = Pixels();
  const GPathName whole = file_;

  // From one shared font two must come: a subset for the first page, while the second keeps the
  // whole program.
  Apply("1233:1=3,2=20 ; 1038:");
  EXPECT_EQ(Listed(), "TrueType yes yes\nTrueType yes no \n");
  EXPECT_EQ(Pixels(), pixels);
  EXPECT_EQ(Apply("4324:1=true ; 4507:"), "");
  // Embedding anew turns the subset back into a whole font, so neither of the two is listed as a
  // subset now.
  Apply("1039:");
  EXPECT_EQ(Listed(), "TrueType yes no \nTrueType yes no \n");

  // Goes back to the state before the subset, so that unembedding starts from one shared font
  // again. Afterwards only the first page's font may be without a program, and both texts must
  // still be readable.
  file_ = whole;
  Apply("1233:1=3,2=20 ; 1035:");
  EXPECT_EQ(Listed(), "TrueType no no \nTrueType yes no \n");
  EXPECT_EQ(Text(), "First\nSecond\n");
}

// The fonts A and B are separate objects with the same name, and only A states an encoding. Each
// shows other letters, so one program has to hold the glyphs of "one" and "two" together.
TEST_F(FontFixes, ShareOneSubsetThatListsItsGlyphs) {
  Start(
      Show("BT /A 20 Tf 9 90 Td (one) Tj /B 20 Tf (two) Tj ET & res Font "
           "/B<</Type/Font/Subtype/Type1/BaseFont/NimbusSans-Regular>>",
           "/Subtype/Type1/BaseFont/NimbusSans-Regular/Encoding/WinAnsiEncoding"));
  GOVTable table;
  table.AddVisitor(std::make_unique<GOVChangeEmbedFont>(GOVChangeEmbedFont::kSubset, true, true));
  Apply(table);
  EXPECT_EQ(Listed(), "Type 1C yes yes\nType 1C yes yes\n");
  // The option --qdf writes each dictionary entry on a line of its own, so grep counts entries.
  // One Type1C entry for two fonts means that they share the program.
  EXPECT_EQ(Ask("qpdf --qdf $F - | grep -ac /Type1C"), "1\n");
  EXPECT_EQ(Apply("4726: ; 4324:1=true"), "");
  EXPECT_EQ(Text(), "onetwo\n");
}

// Documents that were merged from many have a font for each page.
TEST_F(FontFixes, ShareWhatCompositeFontsOfOneCollectionNeed) {
  const std::string font =
      "/Subtype/Type0/BaseFont/NimbusSans-Regular/Encoding/UniJIS-UTF16-H/DescendantFonts[<</Type/Font/Subtype"
      "/CIDFontType0/BaseFont/NimbusSans-Regular/DW 600/FontDescriptor<</FontName/NimbusSans-Regular/Flags 4>>"
      "/CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)/Supplement 0>>>>]";
  // The needs overlap without being equal: A shows "AB" and B shows "BC". The shared program must
  // therefore hold all three letters, not just those of the font that comes first.
  Start(Show("BT /A 20 Tf 9 90 Td <00410042> Tj /B 20 Tf <00420043> Tj ET & res Font /B<</Type/Font" + font + ">>",
             font));
  Apply("1034:");
  EXPECT_EQ(Text(), "ABBC\n");
  // The pattern takes only lines that hold nothing but one of the two entries. Two lines are
  // expected for the two fonts together: one CMap and one program.
  EXPECT_EQ(Ask("qpdf --qdf --object-streams=disable $F - | grep -acE '^ +/(Type /CMap|Subtype /CIDFontType0C)$'"),
            "2\n");
}

TEST_F(FontFixes, CompleteWhatASubsetTells) {
  const std::string embedded =
      ShowEmbedded("BT /A 20 Tf 9 90 Td <00240025> Tj /A 21 Tf <0026> Tj ET", OpenTrueTypeFont());
  // Only the stream with the program is taken from ShowEmbedded. Its simple font isn't used; the
  // composite font below refers to the same object 11.
  const std::string program = embedded.substr(embedded.find(" & stream 11"));
  // The prefix of six capitals and a plus sign marks the font as a subset. Both CIDSet and
  // CIDToGIDMap are left out on purpose, as these are the entries to be completed. The findings
  // give the name without the prefix.
  Start(Show("BT /A 20 Tf 9 90 Td <00240025> Tj /A 21 Tf <0026> Tj ET",
             "/Subtype/Type0/BaseFont/ABCDEF+Own/Encoding/Identity-H/DescendantFonts[<</Type/Font/Subtype/CIDFontType2"
             "/BaseFont/ABCDEF+Own/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>/DW 600"
             "/FontDescriptor<</FontName/ABCDEF+Own/Flags 4/FontFile2 11 0 R>>>>]") +
        program);
  const std::string pixels = Pixels();
  EXPECT_EQ(Apply("4602: ; 4726:"),
            "Font Own has no CIDSet & CIDToGIDMap of composite TrueType font Own is not present (2x on page 1)");
  GOVTable table;
  table.AddVisitor(std::make_unique<GOVChangeFontEntries>());
  Apply(table);
  EXPECT_EQ(Apply("4602: ; 4726:"), "");
  EXPECT_EQ(Pixels(), pixels);
  // Two texts use the font, in sizes 20 and 21. One descriptor at the end shows that completing
  // the entries didn't split it into a copy for each text.
  EXPECT_EQ(Ask("qpdf --qdf --object-streams=disable $F - | grep -a -c '/Type /FontDescriptor'"), "1\n");
}

TEST_F(FontFixes, ListAllGlyphsOfASubset) {
  // Logging is turned on because the finding tells whether the visitor did anything. The second
  // call must return nothing, so a complete font isn't completed again.
  const auto complete = [&] {
    GOVTable table;
    table.Add<GOVChangeFontEntries>().EnableLogging(true);
    return Apply(table);
  };
  const std::string text = "BT /A 20 Tf 9 90 Td <00240025> Tj ET", embedded = ShowEmbedded(text, OpenTrueTypeFont());
  // In a CIDSet the highest bit of the first byte stands for CID 0. "80" lists that one alone.
  // "8000000008" also has the bit 0x08 in its fifth byte, which is CID 4 * 8 + 4 = 36 or 0x24, so
  // the first letter of the text is listed and the second, 0x25, is missing. Both lists are too
  // short for the program.
  for (const std::string list : {"80", "8000000008>"}) {
    Start(Show(text,
               "/Subtype/Type0/BaseFont/ABCDEF+Own/Encoding/Identity-H/DescendantFonts[<</Type/Font/Subtype"
               "/CIDFontType2/BaseFont/ABCDEF+Own/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>"
               "/DW 600/CIDToGIDMap/Identity/FontDescriptor<</Type/FontDescriptor/FontName/ABCDEF+Own/Flags 4"
               "/FontFile2 11 0 R/CIDSet 12 0 R>>>>]") +
          embedded.substr(embedded.find(" & stream 11")) + " & stream 12 <</Filter/ASCIIHexDecode>> " + list);
    EXPECT_EQ(complete(), "Completed the entries of font Own (1x on page 1)");
    EXPECT_EQ(complete(), "");
  }
}

TEST_F(FontFixes, ListAsManyWidthsAsCodes) {
  std::string page = ShowEmbedded("BT /A 20 Tf 9 90 Td (ab) Tj ET", OpenTrueTypeFont());
  // Claims the codes 97 to 255 while the array has just two widths. The 12 is the length of
  // "/LastChar 98".
  page.replace(page.find("/LastChar 98"), 12, "/LastChar 255");
  Start(page);
  const std::string pixels = Pixels();
  GOVTable table;
  table.AddVisitor(std::make_unique<GOVChangeFontEntries>());
  Apply(table);
  // The entry has to follow the array: two widths from code 97 on end at 98. Since the text shows
  // "ab" only, no pixel may move.
  EXPECT_EQ(Ask("qpdf --qdf --object-streams=disable $F - | grep -a -c '/LastChar 98'"), "1\n");
  EXPECT_EQ(Pixels(), pixels);
}

// As ReportLab writes them: the last glyphs have the width of the one before. Whoever searches "abab" finds it only
// where nothing stands between the letters.
TEST_F(FontFixes, WriteTheWidthsOfTheLastGlyphsIntoTheProgram) {
  // Glyphs 0 to 67 keep a width of their own. The format gives the glyphs after them the width of
  // the last one listed, here that of glyph 67.
  constexpr std::size_t kOwnWidths = 68;  // up to "a"
  GInternedName kind;
  GBuffer bytes;
  GInStreamReadAll(*OpenTrueTypeFont().GetFontProgram(kind), bytes);
  const GFSFNT whole(bytes.View());
  const GFTableReader measures = whole.GetTable("hmtx");
  GBuffer header(whole.GetTable("hhea").GetBytes()), cut(measures.Slice(0, 4 * kOwnWidths));
  // The number of full entries in hmtx is the last field of hhea, big-endian in the bytes 34 and
  // 35. As 68 fits into one byte, the upper one is 0. It must match the cut made below, or the
  // rest of the table would be read at the wrong places.
  header.GetWritable()[34] = 0, header.GetWritable()[35] = kOwnWidths;
  // A full entry has four bytes: two for the width, two for the left side bearing. The first 272
  // bytes are copied as they are; from then on only the bearings are kept.
  for (std::size_t at = 4 * kOwnWidths; at < measures.GetLength(); at += 4) cut.AppendView(measures.Slice(at + 2, 2));
  std::vector<GFSFNT::Table> tables = whole.GetTables();
  // The replaced tables are views of header and cut, so both buffers must live until Write has put
  // the new program together.
  for (GFSFNT::Table& table : tables) {
    if (table.tag == GFSFNT::Tag("hhea")) table.bytes = header.View();
    if (table.tag == GFSFNT::Tag("hmtx")) table.bytes = cut.View();
  }
  GMemoryInStream program(GFSFNT::Write(whole.GetVersion(), tables));
  // The dictionary says 556 for both letters, which the cut program no longer does. The text is
  // laid out by the dictionary, so the program is what has to change if nothing is to move.
  Start(ShowEmbedded("BT /A 20 Tf 9 90 Td (abab) Tj ET", GFFont(program)));
  const std::string pixels = Pixels();
  EXPECT_EQ(Apply("4507:"), "Font contains corrupt widths for used characters (1x on page 1)");
  EXPECT_EQ(Apply("4508:"), "Fixed all corrupt font widths (including unused characters) (1x on page 1)");
  EXPECT_EQ(Apply("4507: ; 4508:"), "");
  EXPECT_EQ(Pixels(), pixels);
  EXPECT_EQ(Ask("qpdf --qdf --object-streams=disable $F - | grep -a -c '(abab)'"), "1\n");

  // A font with the same descriptor, whose texts are not selected, stays right.
  const std::string font = "/Type/Font/Subtype/TrueType/BaseFont/Own/Encoding/WinAnsiEncoding/FontDescriptor 12 0 R";
  const std::string embedded = ShowEmbedded("", GFFont(program));
  // Both fonts show "b" through the one descriptor 12, but A claims a width of 700 and B 333. Only
  // the text of size 20, that of A, is selected below. If the shared program simply took over the
  // 700, B would become wrong.
  Start("BT /A 20 Tf 9 90 Td (b) Tj /B 21 Tf (b) Tj ET & res Font /A<<" + font +
        "/FirstChar 98/LastChar 98/Widths[700]>> & res Font /B<<" + font + "/FirstChar 98/LastChar 98/Widths[333]>>" +
        embedded.substr(embedded.find(" & stream 11")) + " & obj 12 <</FontName/Own/Flags 32/FontFile2 11 0 R>>");
  Apply("1233:1=3,2=20 ; 4508:");
  EXPECT_EQ(Apply("4507:"), "");
}

// As Scribus, Ghostscript, Quartz and TCPDF write them: the standards want one map, or one of two plain encodings.
TEST_F(FontFixes, GiveTrueTypeFontsOneMapOfTheSameGlyphs) {
  const std::string found = "TrueType font encoding is not compatible with PDF/X-4 or PDF/X-4p (1x on page 1)";
  // In each row the encoding and the flags replace those of ShowEmbedded. The field shown is the
  // text that must be read afterwards. In the third row it is "Xb" because the ToUnicode map turns
  // code 61 into U+0058.
  const struct {
    const char *text, *encoding, *flags, *shown;
    // False where no single map or plain encoding can show the same glyphs. The visitor must then
    // leave the font as it is, and the finding stays.
    bool isMended;
  } cases[] = {
      {"ab", "/Encoding<</Differences[97/uni0416/fi]>>", "32", "\u0416fi", true},
      {"ab\\200", "/Encoding<</BaseEncoding/WinAnsiEncoding/Differences[97/Omega]>>", "32", "\u2126b\u20ac", true},
      {"ab", "/ToUnicode 12 0 R/Encoding<</BaseEncoding/MacRomanEncoding/Differences[99/A]>>", "32", "Xb", true},
      {"ab\\200", "/Encoding/WinAnsiEncoding", "4", "ab\u20ac", true},
      {"ab", "", "4", "ab", true},
      {"ab", "", "32", "ab", true},
      {"ab\\351", "", "4", "", false},  // the maps for Windows and for the Mac have different glyphs
      {"ab\\003", "/Encoding<</Differences[97/c]>>", "32", "", false},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(std::string(row.encoding) + row.flags);
    std::string page = ShowEmbedded("BT /A 20 Tf 9 90 Td (" + std::string(row.text) + ") Tj ET", OpenTrueTypeFont());
    // The old text must occur in the page: std::string::replace throws if find returns npos.
    const auto replace = [&](const std::string& old, const std::string& with) {
      page.replace(page.find(old), old.size(), with);
    };
    replace("/Encoding/WinAnsiEncoding", row.encoding);
    replace("/Flags 32", std::string("/Flags ") + row.flags);
    // Object 12 is in the file of each row, but only the third refers to it.
    Start(page +
          " & stream 12 <<>> begincmap 1 begincodespacerange <00> <ff> endcodespacerange 1 beginbfchar <61> <0058> "
          "endbfchar endcmap");
    // For rows that can't be mended, the expected text is whatever Poppler reads before the
    // change. It has to be asked here, since Apply replaces the file.
    const std::string pixels = Pixels(), text = row.isMended ? std::string(row.shown) + '\n' : Text();
    ASSERT_EQ(Apply("4379:"), found);
    GOVTable table;
    table.AddVisitor(std::make_unique<GOVChangeTrueTypeEncoding>());
    Apply(table);
    // The finding must go away exactly where the font was mended, while the checks after it hold
    // for both kinds of rows: same pixels, and the text as expected.
    EXPECT_EQ(Apply("4379:"), row.isMended ? "" : found);
    EXPECT_EQ(Pixels(), pixels);
    EXPECT_EQ(Text(), text);
  }
}

TEST_F(FontFixes, LeaveTextsWhoseFontNamesAWrongCollection) {
  const std::string text = "BT /A 20 Tf 9 90 Td <00240025> Tj ET", embedded = ShowEmbedded(text, OpenTrueTypeFont());
  // The two files differ in the ordering alone, so the outcome can depend on nothing else.
  const auto start = [&](const std::string& ordering) {
    Start(Show(text,
               "/Subtype/Type0/BaseFont/Own/Encoding/Identity-H/DescendantFonts[<</Type/Font/Subtype/CIDFontType2"
               "/BaseFont/Own/CIDSystemInfo<</Registry(Adobe)/Ordering(" +
                   ordering +
                   ")/Supplement 0>>/DW 667/CIDToGIDMap/Identity"
                   "/FontDescriptor<</FontName/Own/Flags 4/FontFile2 11 0 R>>>>]") +
          embedded.substr(embedded.find(" & stream 11")));
  };
  // The codes are glyph numbers of the embedded program, where 36 and 37 are "A" and "B". In the
  // Japan1 collection these CIDs would be "C" and "D", so the dictionary contradicts what the page
  // shows. The visitor must refuse rather than write the wrong letters.
  start("Japan1");
  EXPECT_EQ(Apply("1019:0=0 1=(LiberationSans)"),
            "Could not change font to LiberationSans: Could not convert char codes to unicode (1x on page 1)");
  start("Identity");
  EXPECT_EQ(Apply("1019:0=0 1=(LiberationSans)"), "Changed font to LiberationSans (1x on page 1)");
  EXPECT_EQ(Text(), "AB\n");
}

TEST_F(FontFixes, KeepWhatASubsetWouldHide) {
  const std::string text = "BT /A 20 Tf 9 90 Td <00240025> Tj ET";
  const std::string embedded = ShowEmbedded(text, OpenOpenTypeFont());
  // The font calls itself CIDFontType2, the kind for TrueType outlines, yet its program is an
  // OpenType one in FontFile3. Making a subset must be refused, and embedding has nothing to do,
  // so the page keeps its look.
  Start(Show(text,
             "/Subtype/Type0/BaseFont/Own/Encoding/Identity-H/DescendantFonts[<</Type/Font/Subtype/CIDFontType2"
             "/BaseFont/Own/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>/DW 600/CIDToGIDMap"
             "/Identity/FontDescriptor<</FontName/Own/Flags 4/FontFile3 11 0 R>>>>]") +
        embedded.substr(embedded.find(" & stream 11")));
  const std::string pixels = Pixels();
  EXPECT_EQ(Apply("1038:"), "Font Own could not be subset (1x on page 1)");
  EXPECT_EQ(Apply("1034:"), "");
  EXPECT_EQ(Pixels(), pixels);
}

TEST_F(FontFixes, ListOnlyTheCIDsOfASubset) {
  // A CID-keyed program with a square for CID 7 alone.
  const std::string program =
      "0100040100010101044F776E00010101241C01871C01888B0C1E1D000000490F1D0000004C111D000000630C251D000000660C24000201"
      "01060E41646F62654964656E7469747900000000070002010102120E8B8B151C01F4061C01F4071CFE0C060E00000000010101088B1D00"
      "00007212>";
  // Some programs number the glyphs of a subset anew, and list the old numbers.
  for (const std::string list : {"", "/CIDSet 12 0 R"}) {
    // The list 8080 sets the highest bit of two bytes, which stands for the CIDs 0 and 8. The text
    // shows CID 7, the only one that the program draws, so CID 8 is listed without being there.
    Start(
        Show("BT /A 20 Tf 9 90 Td <0007> Tj ET & stream 12 <</Filter/ASCIIHexDecode>> 8080> & stream 11 "
             "<</Subtype/CIDFontType0C/Filter/ASCIIHexDecode>> " +
                 program,
             "/Subtype/Type0/BaseFont/ABCDEF+Own/Encoding/Identity-H/DescendantFonts[<</Type/Font/Subtype/CIDFontType0"
             "/BaseFont/ABCDEF+Own/CIDSystemInfo<</Registry(Adobe)/Ordering(Identity)/Supplement 0>>/DW 600"
             "/FontDescriptor<</FontName/ABCDEF+Own/Flags 4/FontFile3 11 0 R" +
                 list + ">>>>]"));
    EXPECT_EQ(Apply("4726:"),
              list.empty() ? "Font Own has no CIDSet" : "Not all CIDs in CIDSet are present in Own subset");
    GOVTable table;
    // The flag is on only where the list is missing. Where a wrong one exists the flag is off, and
    // the visitor still has to leave nothing for 4726 to find.
    table.AddVisitor(std::make_unique<GOVChangeFontEntries>(/*withGlyphSets=*/list.empty()));
    Apply(table);
    EXPECT_EQ(Apply("4726:"), "");
    // Removing the lists is the other way, and it runs on the file whose entries were just
    // completed. No CIDSet may be left in either case.
    GOVTable without;
    without.AddVisitor(std::make_unique<GOVChangeRemoveGlyphSets>());
    Apply(without);
    EXPECT_EQ(Ask("qpdf --qdf --object-streams=disable $F - | grep -a -c /CIDSet"), "0\n");
  }
}

TEST_F(FontFixes, CarryTextsOverToOtherFonts) {
  // A row without an expected listing, the last one, skips that check; its text and the other
  // findings are still compared.
  const struct {
    const char *list, *listed;
  } cases[] = {{"1019:0=0,1=(LiberationSerif)", "CID TrueType yes yes\n"},
               {"1019:0=0,1=(LiberationSerif),2=1,5=false", "CID TrueType yes no \n"},
               // The second page makes the encoding grow after the first one was subset.
               {"1019:0=0,1=(NimbusRoman-Regular),2=0 ; 1038:", nullptr}};
  for (const auto& row : cases) {
    SCOPED_TRACE(row.list);
    // The gap of -400 moves by 0.4 * 20 = 8 points and reads as a space. On the second page the
    // codes 1 and 2 mean Lslash and fi only through the Differences, and octal 344 is "ä" from the
    // base encoding. All of them must survive the move to a font with other codes.
    Start(
        Show("BT /A 20 Tf 9 90 Td [(Two)-400(words)] TJ ET & next & BT /A 20 Tf 9 90 Td (a\\001\\344\\002) Tj ET",
             "/Subtype/Type1/BaseFont/Times-Roman/Encoding<</BaseEncoding/WinAnsiEncoding/Differences[1/Lslash/fi]>>"));
    Apply(row.list);
    EXPECT_EQ(Text(), "Two words\naŁäfi\n");
    EXPECT_EQ(Apply("1180: ; 4324:1=true ; 4507:"), "");
    if (row.listed) {
      EXPECT_EQ(Listed(), row.listed);
    }
  }
}

TEST_F(FontFixes, EmbedTheWordsWhateverTheProgramCallsItsGlyphs) {
  // Shared start of two rows. It breaks off after /Ordering, so each row adds its collection and
  // the closing brackets.
  const std::string cid =
      "/Subtype/Type0/BaseFont/NimbusRoman-Regular/DescendantFonts[<</Type/Font/Subtype/CIDFontType0"
      "/BaseFont/NimbusRoman-Regular/DW 600/FontDescriptor<</FontName/NimbusRoman-Regular/Flags 4>>/CIDSystemInfo"
      "<</Registry(Adobe)/Supplement 0/Ordering";
  // The rows name their characters in different ways: by glyph names, by a ToUnicode map over
  // names without meaning, by CIDs of a collection, or by glyph numbers. Whichever it is, the
  // embedded font must give the words in the third field.
  const struct {
    std::string codes, font;
    const char* words;
    // False where Poppler doesn't draw the font rightly before it is embedded. Its picture is then
    // no measure, and only the text is compared.
    bool isKnownToPoppler = true;
  } cases[] = {
      {"(ABC)",
       "/Subtype/Type1/BaseFont/NimbusRoman-Regular/Encoding<</Differences[65/uni0416/middot/mu1]>>/FirstChar 65"
       "/LastChar 67/Widths[900 300 500]",
       "Ж·µ\n"},
      {"(ABD)",
       "/Subtype/Type1/BaseFont/NimbusRoman-Regular/Encoding<</Differences[65/g1/g2/g3/g4]>>/FirstChar 65"
       "/LastChar 68/Widths[900 300 500 500]/ToUnicode 12 0 R",
       "Ж·ö\n", false},
      {"<004100420043>", cid + "(Identity)>>>>]/Encoding/Identity-H/ToUnicode 12 0 R", "Ж·µ\n"},
      {"<0041042600E9>", cid + "(Japan1)>>>>]/Encoding/UniJIS-UTF16-H", "AЦé\n", false},
      // Most numbers are those of the installed font, but not that of the last letter.
      {"<002400250044>",
       "/Subtype/Type0/BaseFont/LiberationSans/DescendantFonts[<</Type/Font/Subtype/CIDFontType2/BaseFont"
       "/LiberationSans/DW 600/FontDescriptor<</FontName/LiberationSans/Flags 4>>/CIDSystemInfo<</Registry(Adobe)"
       "/Supplement 0/Ordering(Identity)>>>>]/Encoding/Identity-H/ToUnicode 12 0 R",
       "ABö\n"},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(row.font);
    // The map serves all rows that refer to object 12. Code 0x44 gives U+00F6, "ö", and the range
    // from 0x24 on gives "A", "B" and so on. Hence <002400250044> reads "ABö", although 0x44 as a
    // glyph number of the installed font would be another letter.
    Start(Show("BT /A 20 Tf 9 90 Td " + row.codes + " Tj ET", row.font) +
          " & stream 12 <<>> /CIDInit /ProcSet findresource begin 12 dict begin begincmap /CMapName /U def /CMapType 2 "
          "def 1 begincodespacerange <0000> <ffff> endcodespacerange 4 beginbfchar <0041> <0416> <0042> <00b7> <0043> "
          "<00b5> <0044> <00f6> endbfchar 1 beginbfrange <0024> <0029> <0041> endbfrange endcmap end end");
    const GPathName before = file_;
    Apply("1034:");
    EXPECT_EQ(Text(), row.words);
    EXPECT_EQ(Apply("1180: ; 4324:1=true"), "");
    if (row.isKnownToPoppler) {
      // Text drawn from an embedded program may differ at its edges, so a small share is allowed
      // here instead of equal checksums.
      EXPECT_LT(Difference(before), 0.0005);
    }
    // The subset is made from the font that was just embedded, so the words have to come through
    // both steps.
    Apply("1038:");
    EXPECT_EQ(Text(), row.words);
  }
}

TEST_F(FontFixes, LeaveADocumentAloneThatTheyCannotHelp) {
  for (const char* list :
       {"1034:", "1036:", "1039:", "2058:0=4 10=(日本) @2=(BT /F1 9 Tf (a) Tj ET) @0=(0 g 0 0 9 9 re f)"}) {
    Start("BT /F1 20 Tf 9 90 Td (Helvetica) Tj ET");
    // Doesn't use Apply, because the document itself has to be asked whether it was modified. Each
    // list must report something and still leave the document untouched.
    GODocument document(file_);
    EXPECT_NE(RunVisitors(document, MakeVisitors(list)).GetText(), "") << list;
    EXPECT_FALSE(document.GetGADocRef().IsModified()) << list;
  }
}

// Some producers call each glyph of a subset by the letter that stands at its code, whatever it shows.
TEST_F(FontFixes, KeepASubsetWhoseGlyphsTheWholeFontCallsOtherwise) {
  InstallFontFolder(kOpenTypeFonts);
  const std::string embedded = ShowEmbedded("BT /A 20 Tf 9 90 Td (ab) Tj ET", OpenOpenTypeFont());
  for (const std::string name : {"StandardSymbolsPS", "Z003-MediumItalic"}) {  // without such names, and with others
    std::string page = embedded;
    // Renames the font in both of its places, BaseFont and FontName. The search goes on from the
    // last hit, and the loop ends because the new name doesn't contain "/Own".
    for (std::size_t at = 0; (at = page.find("/Own", at)) != page.npos;) page.replace(at, 4, "/ABCDEF+" + name);
    Start(page);
    GODocument document(file_);
    // The program is that of another font than the name says, so the installed font of this name
    // can't take its place. The refusal must come before anything has been changed.
    EXPECT_EQ(
        RunVisitors(document, MakeVisitors("1039:")).GetText(),
        "Could not embed Font " + name + ": Could not unembed the font as part of the reembed action (1x on page 1)");
    EXPECT_FALSE(document.GetGADocRef().IsModified());
  }
}

// As a Georgian text in Arial, for which the machine has a font that stands for Arial.
TEST_F(FontFixes, KeepASubsetWithLettersThatTheWholeFontLacks) {
  GBuffer map;
  // A cmap table with one map: version 0 and one entry, platform 3 with encoding 10, the map at
  // byte 12. That is format 12 with a length of 28 bytes, 16 for its head and 12 for one group,
  // which sends U+10D0 and U+10D1 to the glyphs 68 and 69.
  for (const std::uint32_t number : {1u, 0x3000Au, 12u, 0xC0000u, 28u, 0u, 1u, 0x10D0u, 0x10D1u, 68u})
    GFPutUInt32(map, number);
  std::string page = ShowEmbedded("BT /A 20 Tf 9 90 Td (ab) Tj ET", OpenFontWithTable("cmap", map));
  for (std::size_t at = 0; (at = page.find("/Own", at)) != page.npos;) page.replace(at, 4, "/ABCDEF+LiberationSans");
  const std::string encoding = "/WinAnsiEncoding";
  // The codes of "a" and "b" now name two Georgian letters, in line with the map above. The font
  // also bears the name of an installed one, which makes it a candidate for being replaced.
  page.replace(page.find(encoding), encoding.size(), "<</Differences[97/uni10D0/uni10D1]>>");
  Start(page);
  GODocument document(file_);
  EXPECT_EQ(RunVisitors(document, MakeVisitors("1039:")).GetText(),
            "Could not embed Font LiberationSans: Could not unembed the font as part of the reembed action (1x on page "
            "1)");
  EXPECT_FALSE(document.GetGADocRef().IsModified());
}

TEST_F(FontFixes, ReadVerticalFormsAsTheirCharacters) {
  InstallFontFolder("/usr/share/fonts/opentype/ipafont-mincho");
  // The encoding ends in V, for vertical writing, where the comma, the brackets, the full stop and
  // the small kana have glyphs of their own. The text must read as the ordinary characters, not as
  // those forms.
  Start(Show("BT /A 20 Tf 90 190 Td <65E53001300C304B300D30023041> Tj ET",
             "/Subtype/Type0/BaseFont/Own/Encoding/UniJIS-UTF16-V/DescendantFonts[<</Type/Font/Subtype/CIDFontType2"
             "/BaseFont/Own/CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)/Supplement 0>>>>]"));
  // The second round reads the font that the first has embedded, so the vertical glyphs have to be
  // recognised in the program's own numbering too.
  for (int i = 0; i < 2; ++i) {
    Apply("1019:0=0,1=(IPAMincho)");
    EXPECT_EQ(Ask("mutool draw -q -F txt -o - $F 2>/dev/null | tr -d '\\n\\f'"), "日、「か」。ぁ");
    EXPECT_EQ(Apply("4748:"), "");
  }
  // The quotation marks of the embedded font lie on their side.
  EXPECT_TRUE(Apply("1019:0=0,1=(IPAPMincho)").starts_with("Changed"));
}

// "Add separation names" of an ink whose letters are one glyph.
TEST_F(FontFixes, JoinTheLettersOfInksInHindi) {
  InstallFontFolder("/usr/share/fonts/truetype/lohit-devanagari");
  // The name of the ink is UTF-8 written with # escapes: U+0915, U+094D and U+0937. These three
  // characters are joined into one sign in Devanagari.
  Start(
      "/S cs 1 scn 9 9 9 9 re f & page /TrimBox[50 50 150 150] & res ColorSpace /S[/Separation"
      "/#E0#A4#95#E0#A5#8D#E0#A4#B7/DeviceGray<</FunctionType 2/N 1/Domain[0 1]>>]");
  EXPECT_EQ(Apply("4808:2=(Lohit Devanagari)"), "Added separation names (1x on page 1)");
  // MuPDF lists each glyph with an attribute of that name. One glyph for three characters shows
  // that they were joined and not set one after the other.
  EXPECT_EQ(Ask("mutool trace $F 2>/dev/null | grep -c ' glyph='"), "1\n");
}

TEST_F(FontFixes, RespectLicences) {
  // The text stands in a form, so the visitors have to look into it to find the font.
  const std::string inForm = "/Fm0 Do & form BT /A 20 Tf (ab) Tj ET";
  Start(ShowEmbedded(inForm, WithLicence(8)));
  EXPECT_EQ(Apply("4523:"), "");
  // 6 is 2 and 4 together: restricted, but also preview and print. The looser right counts, so
  // only subsetting and outlines are reported, not embedding.
  Start(ShowEmbedded(inForm, WithLicence(6)));
  EXPECT_EQ(Apply("4523:"),
            "Font Own does not allow subsetting, outlining without first obtaining permission from the font's owner "
            "(1x on page 1)");
  // The settings 2 and 3 stand for subsetting and outlines, as the test
  // SelectByWhatTheProgramAllows shows. With both off, the flags 6 leave nothing to select.
  EXPECT_EQ(Selected(*Open(ShowEmbedded(inForm, WithLicence(6))), MakeVisitors("4522:2=false,3=false")), "");

  // 2 alone forbids everything. The settings below ask for embedding and for preview and print
  // only, so the finding names just these.
  Start(ShowEmbedded(inForm, WithLicence(2)));
  EXPECT_EQ(Apply("4523:1=true,2=false,3=false,4=true"),
            "Font Own does not allow embedding, preview, print without first obtaining permission from the font's "
            "owner (1x on page 1)");
  EXPECT_EQ(Selected(*Open(ShowEmbedded(inForm, WithLicence(2))), MakeVisitors("4522:")), "text 1");
  // The visitors that would change such a font must refuse by themselves, without a check having
  // run before.
  EXPECT_EQ(Apply("1038:"), "Could not subset font Own: license does not allow subsetting (1x on page 1)");
  EXPECT_EQ(Apply("4302:"),
            "Font Own could not be converted to outlines: the font permissions do not allow this (1x on page 1)");
}

TEST_F(FontFixes, StripOpenType) {
  const std::string text = "BT /A 20 Tf 9 90 Td (ab) Tj ET";
  // The same program with other rights: with 4 stripping is refused, with 0 it is allowed.
  Start(ShowEmbedded(text, WithLicence(4, OpenOpenTypeFont())));
  EXPECT_EQ(Apply("4700:"),
            "Could not strip OpenType information: license does not allow stripping (Own) (1x on page 1)");
  Start(ShowEmbedded(text, WithLicence(0, OpenOpenTypeFont())));
  const std::string pixels = Pixels();
  EXPECT_EQ(Listed(), "Type 1C (OT) yes no \n");
  EXPECT_EQ(Apply("4700:"), "OpenType information has been stripped from Own (1x on page 1)");
  // Poppler no longer adds "(OT)", so the bare CFF program is what the file holds now. The pixels
  // must be the same.
  EXPECT_EQ(Listed(), "Type 1C yes no \n");
  EXPECT_EQ(Pixels(), pixels);

  // WeasyPrint writes such fonts. Bare, their programs need CIDs.
  Start(ShowEmbedded("BT /A 20 Tf 9 90 Td <00420043> Tj ET", WithLicence(0, OpenOpenTypeFont()), true));
  const std::string compositePixels = Pixels();
  EXPECT_EQ(Listed(), "CID Type 0C (OT) yes no \n");
  EXPECT_EQ(Apply("4700:"), "OpenType information has been stripped from Own (1x on page 1)");
  EXPECT_EQ(Listed(), "CID Type 0C yes no \n");
  EXPECT_EQ(Pixels(), compositePixels);
  // The names in a CFF program follow each other without a separator, hence one word. The strings
  // in the font dictionary are apart and don't match. LC_ALL=C lets grep read the binary data byte
  // by byte.
  EXPECT_EQ(Ask("qpdf --qdf $F - | LC_ALL=C grep -ac AdobeIdentity"), "1\n");  // the collection that the program names
}

TEST_F(FontFixes, LeaveAloneWhatTheInstalledFontNumbersDifferently) {
  // Some producers list the usual width for glyphs that the text doesn't use.
  for (const std::string widths : {"667]", "667]38 99 1000", "722]"}) {
    const bool fits = widths != "722]";
    Start(Show("BT /A 20 Tf 9 90 Td <00240025> Tj ET",
               "/Subtype/Type0/BaseFont/LiberationSans/DescendantFonts[<</Type/Font/Subtype/CIDFontType2/BaseFont"
               "/LiberationSans/W[36[667 " +
                   widths +
                   "]/FontDescriptor<</FontName/LiberationSans/Flags 4>>/CIDSystemInfo<</Registry(Adobe)"
                   "/Supplement 0/Ordering(Identity)>>>>]/Encoding/Identity-H"));
    // A width that disagrees is the sign that the number means another glyph in the installed
    // font. The codes are glyph numbers, so embedding it would then show other letters.
    EXPECT_EQ(Apply("1034:"),
              fits ? "Subsetted font LiberationSans instead of completely embedding it because it is a composite font "
                     "(1x on page 1)"
                   : "Could not embed Font LiberationSans: the installed font lacks characters of the text (1x on page "
                     "1)");
  }
}

TEST_F(FontFixes, EmbedTheFontThatAnAliasNames) {
  // The apostrophe and code 174 depend on the encoding: 174 is the registered sign in
  // WinAnsiEncoding and the ligature fi in StandardEncoding. So the text shows whether a
  // replacement keeps the encoding that the font had.
  const std::string text = "BT /A 20 Tf 9 90 Td (Don't \\256) Tj ET";
  // 95 widths of 500 for the codes 32 to 126, which are hardly those of a proportional font.
  // Glyphs must stay where these widths put them, whatever the new font says.
  std::string widths = "/FirstChar 32/LastChar 126/Widths[";
  for (int code = 32; code <= 126; ++code) widths += "500 ";
  widths += ']';
  const std::string type1 = "/Subtype/Type1/BaseFont/Helvetica", trueType = "/Subtype/TrueType/BaseFont/ArialMT",
                    composite =
                        "/Subtype/Type0/BaseFont/ArialMT/Encoding/Identity-H/DescendantFonts[<</Type/Font"
                        "/Subtype/CIDFontType2/BaseFont/ArialMT/CIDSystemInfo<</Registry(Adobe)/Ordering"
                        "(Identity)/Supplement 0>>/FontDescriptor<</FontName/ArialMT/Flags 4>>>>]";
  // Each row holds the entries of the font, the line for the alias file, the expected finding and
  // what Poppler lists afterwards. The rows with a refusal expect the font to stay unembedded.
  const struct {
    std::string font, aliases, findings, listed;
  } cases[] = {
      {type1, "", "Could not embed Font Helvetica: Could not find Type 1 version (1x on page 1)", "Type 1 no no \n"},
      {type1, "Helvetica = NimbusSans-Regular", "Embedded font NimbusSans-Regular for font Helvetica (1x on page 1)",
       "Type 1C yes no \n"},
      {type1 + widths, "Helvetica = Liberation Sans", "Embedded font LiberationSans for font Helvetica (1x on page 1)",
       "TrueType yes no \n"},
      {type1, "Helvetica = Liberation Mono", "Embedded font LiberationMono for font Helvetica (1x on page 1)",
       "TrueType yes no \n"},
      {"/Subtype/Type1/BaseFont/Symbol", "Symbol = StandardSymbolsPS",
       "Embedded font StandardSymbolsPS for font Symbol (1x on page 1)", "Type 1C yes no \n"},
      {trueType + "/Encoding/WinAnsiEncoding", "ArialMT = NimbusSans-Regular",
       "Embedded font NimbusSans-Regular for font ArialMT (1x on page 1)", "Type 1C yes no \n"},
      {"/Subtype/TrueType/BaseFont/ZapfDingbats", "ZapfDingbats = D050000L",
       "Embedded font D050000L for font ZapfDingbats (1x on page 1)", "Type 1C yes no \n"},
      // Its codes are the numbers that glyphs have in Arial itself.
      {composite, "ArialMT = LiberationSans",
       "Could not embed Font ArialMT: Could not find Composite version (1x on page 1)", "CID TrueType no no \n"}};
  InstallLibraryFonts();
  InstallFontFolder(kOpenTypeFonts);
  InstallFontFolder(kTrueTypeFonts);
  for (const auto& row : cases) {
    SCOPED_TRACE(row.font + row.aliases);
    const TestFolder folder;
    WriteTestFile(folder / "fonts.alias", row.aliases);
    InstallFontFolder(folder.GetPath().GetNative());
    Start(Show(text, row.font));
    // Both are taken before embedding. Comparing text and positions with them shows that the
    // replacement, even one of fixed pitch, moves no glyph and changes no letter.
    const std::string before = Text(), origins = Origins();
    EXPECT_EQ(Apply("1034:"), row.findings);
    EXPECT_EQ(Listed(), row.listed);
    EXPECT_EQ(Text(), before);
    EXPECT_EQ(Origins(), origins);
    // Takes back what was installed for this row, so that its alias doesn't reach the next one,
    // which may name another font for Helvetica.
    GOGetFontModuleState()->Pop();
  }
}

// Viewers pass over the letters that the encoding names, until the font is embedded.
TEST_F(FontFixes, SymbolKeepsItsSignsWhateverItsEncodingSays) {
  InstallLibraryFonts();
  InstallFontFolder(kOpenTypeFonts);
  const TestFolder folder;
  WriteTestFile(folder / "fonts.alias", "Symbol = StandardSymbolsPS");
  InstallFontFolder(folder.GetPath().GetNative());
  // Flags 4 means symbolic, which contradicts the WinAnsiEncoding that two of the three fonts
  // state.
  const std::string descriptor = "/FontDescriptor<</Type/FontDescriptor/FontName/Symbol/Flags 4>>";
  for (const std::string font :
       {"/Subtype/Type1/BaseFont/Symbol/Encoding/WinAnsiEncoding",
        "/Subtype/TrueType/BaseFont/Symbol/Encoding/WinAnsiEncoding", "/Subtype/TrueType/BaseFont/Symbol"}) {
    SCOPED_TRACE(font);
    const std::string page = Show("BT /A 20 Tf 9 90 Td (abc \\256) Tj ET", font + descriptor);
    Start(page);
    EXPECT_EQ(Apply("1034:"), "Embedded font StandardSymbolsPS for font Symbol (1x on page 1)");
    // In Symbol's own encoding 97 to 99 are alpha, beta and chi, and 174 is an arrow to the right.
    // Going by WinAnsiEncoding, the text would be "abc" and the registered sign.
    EXPECT_EQ(Text(), "αβχ →\n");
    const GPathName embedded = file_;
    // Starts afresh from the font without a program. Outlines made directly from it must look like
    // the embedded font, so both ways have to read the codes alike.
    Start(page);
    EXPECT_EQ(Apply("4302:"), "Converted text to outlines (1x on page 1)");
    EXPECT_LT(Difference(embedded), 0.001);
  }
  GOGetFontModuleState()->Pop();
}

TEST_F(FontFixes, SplitAndOutlineWithoutMovingAGlyph) {
  // Combines what decides where glyphs stand: spacing of characters and words, horizontal scaling
  // and moves within TJ. It adds stroked text, clipping by texts in two sizes, and text in a
  // pattern, each of which could get lost when texts are split or outlined.
  const std::string page = Show(
      "BT /A 20 Tf 1 Tc 3 Tw 90 Tz 9 170 Td [(Ke)80(rned )-700(words)] TJ 1 Tr 0 -30 Td (stro ked) Tj ET & "
      "q BT 7 Tr /A 40 Tf 9 90 Td (Cl ip) Tj /A 30 Tf (ped) Tj ET 0 0 200 110 re f Q & "
      "q /Pattern cs /T0 scn 0 0 200 40 re f Q & pattern BT /A 8 Tf (ab) Tj ET");
  // The first list embeds the font as a simple one, the second changes the texts to another font,
  // so splitting has to cope with codes of both kinds.
  for (const char* prepare : {"1034:", "1019:0=0,1=(LiberationSans),2=1"}) {
    SCOPED_TRACE(prepare);
    Start(page);
    Apply(prepare);
    const GPathName before = file_;
    const std::string pixels = Pixels(), text = Text();
    // The second split works on the result of the first, and both must keep the checksum from
    // before. The outlines may differ by a small share, because paths and glyphs aren't drawn in
    // quite the same way.
    for (const char* split : {"1101:", "1100:"}) {
      EXPECT_NE(Apply(split), "");
      EXPECT_EQ(Pixels(), pixels) << split;
      EXPECT_EQ(Text(), text) << split;
    }
    Apply("4302:");
    // No font is listed at all, so no text was left over, neither in the clipping path nor in the
    // pattern.
    EXPECT_EQ(Listed(), "");
    EXPECT_LT(Difference(before), 0.001);
  }
}

TEST_F(FontFixes, CorrectWidthsWithoutMovingAGlyph) {
  Start(ShowEmbedded("BT /A 20 Tf 2 Tc 9 90 Td [(abc)30(ccba)] TJ (a) Tj ET", OpenTrueTypeFont()));  // "c" has no width
  const std::string origins = Origins();
  EXPECT_NE(Apply("4507:"), "");
  Apply("4508:");
  EXPECT_EQ(Apply("4507:"), "");
  // Guards the comparison after it: if MuPDF printed nothing, two empty strings would be equal.
  EXPECT_NE(origins, "");
  EXPECT_EQ(Origins(), origins);

  // Conversions to a standard leave alone what shows none of the wrong ones.
  for (const auto& [text, stay] : {std::pair("ab", "1\n"), std::pair("abc", "0\n")}) {
    Start(ShowEmbedded("BT /A 20 Tf 9 90 Td (" + std::string(text) + ") Tj ET", OpenTrueTypeFont()));
    GOVTable table;
    table.AddVisitor(std::make_unique<GOVChangeFontWidths>(GOVChangeFontWidths::Unfinished::kCorrect));
    Apply(table);
    EXPECT_EQ(Ask("qpdf --qdf $F - | grep -ac 'LastChar 98'"), stay);
    EXPECT_EQ(Apply("4507:"), "");
  }
}

// Umlauts mean nothing there until the font is embedded, and then need their room.
TEST_F(FontFixes, GiveAnEmbeddedFontTheWidthsOfWhatItShows) {
  // Octal 374 is "ü" in WinAnsiEncoding, but this font states neither an encoding nor widths.
  // Embedding has to supply both, or the check of widths would find something afterwards.
  Start(Show("BT /A 20 Tf 9 90 Td (M\\374ller) Tj ET", "/Subtype/TrueType/BaseFont/LiberationSans"));
  EXPECT_EQ(Apply("1034:"), "Embedded font LiberationSans (1x on page 1)");
  EXPECT_EQ(Text(), "Müller\n");
  EXPECT_EQ(Apply("4507:"), "");
}

TEST_F(FontFixes, AskTheFontServiceOnceForEachFont) {
  // Stands in for the font service, as its source and its tool in one, and counts the calls. It
  // sells a single font, ForSale; for others it returns a code that isn't kDownloaded, and the
  // visitor then asks for the error text.
  struct Service final : GSkyFontsToolSource, GSkyFontsTool {
    GSkyFontsTool* GetTool(GODocument&, bool) override { return this; }
    std::int32_t DownloadFont(const GOFontResource& font, GFFont& program) override {
      ++downloads;
      if (font.GetFontName(true) != GString("ForSale")) return 1;
      // The program has Latin letters but none of the Chinese and Japanese ones that the fonts D
      // and E need.
      program = OpenTrueTypeFont();
      return kDownloaded;
    }
    GString GetErrorText(std::int32_t) const override { return GString("sold out"); }
    void RegisterReplacement(const GFFont&, const GSharedObject<GOFontResource>& font,
                             const GSkyFontsLogContext&) override {
      // Adds 1 for a font that is a subset and 0 for one that isn't.
      subsets += font->IsSubset();
    }
    int downloads = 0, subsets = 0;
  };
  GSkyFontsToolSource::Install(std::make_unique<Service>());
  // Seven texts with five fonts: A and B are used in two sizes. D names U+4E00 for its letter and
  // E shows U+65E5.
  Start(Show(
      "BT /A 9 Tf (a) Tj /B 9 Tf (b) Tj /A 8 Tf (c) Tj /B 8 Tf (d) Tj /C 8 Tf (e) Tj /D 8 Tf (f) Tj /E 8 Tf <65E5> Tj "
      "ET & res Font "
      "/B<</Type/Font/Subtype/Type1/BaseFont/Gone>>/C<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"
      "/D<</Type/Font/Subtype/TrueType/BaseFont/ForSale/Encoding<</BaseEncoding/WinAnsiEncoding"
      "/Differences[102/uni4E00]>>>>"
      "/E<</Type/Font/Subtype/Type0/BaseFont/ForSale/Encoding/UniJIS-UTF16-H/DescendantFonts[<</Type/Font"
      "/Subtype/CIDFontType2/BaseFont/ForSale/CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)/Supplement 2>>"
      "/FontDescriptor<</Type/FontDescriptor/FontName/ForSale/Flags 4>>>>]>>",
      "/Subtype/TrueType/BaseFont/ForSale/Encoding/WinAnsiEncoding"));
  EXPECT_EQ(
      Apply("1034:"),
      "Downloaded and subsetted font LiberationSans from Monotype Baseline platform (2x on page 1) & "
      "Could not download font Gone, Helvetica from Monotype Baseline platform: sold out (3x on page 1) & "
      "Could not download font ForSale from Monotype Baseline platform: the font lacks characters of the text (2x "
      "on page 1)");
  const auto& service = static_cast<const Service&>(*GSkyFontsToolSource::Current());
  // One request for each of the five fonts, although there are seven texts. The findings still
  // count texts: 2, 3 and 2.
  EXPECT_EQ(service.downloads, 5);
  EXPECT_EQ(service.subsets, 3);  // two have no text
  EXPECT_EQ(Listed(), "TrueType yes yes\nType 1 no no \nType 1 no no \nTrueType no no \nCID TrueType no no \n");
  // The source is shared by the whole process, so it is taken out again before other tests run.
  // The reference to the service must not be used after this.
  GSkyFontsToolSource::Install(nullptr);
}

TEST_F(FontFixes, CreateTextsThatShareTheirFont) {
  const auto document = Open("");
  const GFFont program = OpenOpenTypeFont();
  GOVTextCreator creator(*document);
  GPtrTable<GOText> texts;
  // A font without a program, and a character that the program lacks, both fail. Neither may add
  // to the table, which is why it holds exactly two texts below.
  EXPECT_FALSE(creator.CreateText(GString("Cyan"), GFFont(), texts));
  EXPECT_FALSE(creator.CreateText(GString::FromUTF8("金"), program, texts));
  ASSERT_TRUE(creator.CreateText(GString("Cyan"), program, texts));
  ASSERT_TRUE(creator.CreateText(GString::FromUTF8("Złoty"), program, texts));
  ASSERT_EQ(texts.GetCount(), 2);
  // The second text brings letters that the first doesn't have, yet no second font is made. The
  // font of the first text can therefore show "Złoty" too, as the check below confirms.
  EXPECT_EQ(texts[0]->GetFont(), texts[1]->GetFont());
  GString shown;
  EXPECT_TRUE(texts[1]->GetUnicodeText(shown));
  EXPECT_EQ(shown.ToUTF8(), "Złoty");
  EXPECT_EQ(GOVFontCanShow(*texts[0]->GetFont(), shown), GOVShowing::kShown);
  EXPECT_EQ(GOVFontCanShow(*texts[0]->GetFont(), GString::FromUTF8("金")), GOVShowing::kNotEncoded);
}

TEST_F(FontFixes, SelectByWhatTheProgramAllows) {
  const struct {
    std::uint16_t fsType;
    // One place for each use, with a dot where the program allows it. 0xA combines restricted with
    // editable and gives no letter, because the looser right counts; 0x100 forbids subsetting
    // alone.
    std::string selected;  // for embedding, subsetting, outlines, preview and print
  } cases[] = {{0x0, "...."}, {0x2, "ESOP"}, {0xA, "...."}, {0x4, ".SO."}, {0x100, ".S.."}, {0x200, "ESOP"}};
  for (const auto& row : cases) {
    const auto document = Open(ShowEmbedded("BT /A 9 Tf (a) Tj ET", WithLicence(row.fsType)));
    std::string selected;
    // Turns on one setting at a time and the other three off. For use 2 that is "1=false 2=true
    // 3=false 4=false", and if the text is selected, "ESOP"[1] adds an S.
    for (int use = 1; use <= 4; ++use) {
      std::string settings = "4522:";
      for (int tag = 1; tag <= 4; ++tag) settings += std::to_string(tag) + (tag == use ? "=true " : "=false ");
      selected += Selected(*document, MakeVisitors(settings)) == "text 1" ? "ESOP"[use - 1] : '.';
    }
    EXPECT_EQ(selected, row.selected) << row.fsType;
  }
}

TEST_F(FontFixes, KeepAFontThatDrawsOtherSignsThanLetters) {
  const std::string text = "BT /A 20 Tf 9 90 Td (ab) Tj ET";
  GInternedName kind;
  GBuffer bytes;
  GInStreamReadAll(*OpenTrueTypeFont().GetFontProgram(kind), bytes);
  GBuffer places(GFSFNT(bytes.View()).GetTable("loca").GetBytes());
  constexpr std::int32_t kMoved = 300 * 2;  // each glyph draws one that is far behind it
  // Without enough entries the copy below would start behind the end of the table.
  ASSERT_GT(places.GetLength(), kMoved);
  std::uint8_t* const first = places.GetWritable();
  // Moves the places of the glyphs 600 bytes towards the front. The ranges overlap, which
  // std::copy permits because the target begins before the source. The last 600 bytes keep their
  // values, so the table has its old length.
  std::copy(first + kMoved, first + places.GetLength(), first);
  for (const bool isLatin : {true, false}) {
    Start(ShowEmbedded(text, isLatin ? OpenTrueTypeFont() : OpenFontWithTable("loca", places)));
    const std::string pixels = Pixels();
    // The same list must act on the normal font and do nothing for the changed one, whose names
    // and codes still claim "a" and "b" although it draws something else.
    EXPECT_EQ(Apply("1237: ; 1037:").empty(), !isLatin);
    EXPECT_EQ(Listed(), isLatin ? "TrueType no no \n" : "TrueType yes no \n");
    // Pixels are compared only for the font that stays embedded; the other is now drawn with
    // whatever the viewer has.
    EXPECT_TRUE(isLatin || Pixels() == pixels);
  }
}

// Some producers number the letters of a text from the exclamation mark on, and name a usual encoding all the same.
TEST_F(FontFixes, KeepAFontWhoseEncodingNamesOtherLetters) {
  GBuffer map;  // for Macintosh: the exclamation mark shows a "d"
  // A cmap table with one map for platform 1, at byte 12. It has format 6 and 12 bytes: 10 for its
  // head and 2 for the single glyph. The first code is 0x21, the count 1 and the glyph 0x47.
  for (const std::uint32_t number : {1u, 0x10000u, 12u, 0x6000Cu, 0x21u, 0x10047u}) GFPutUInt32(map, number);
  std::string page = ShowEmbedded("BT /A 20 Tf 9 90 Td (!) Tj ET", OpenFontWithTable("cmap", map, false));
  // The encoding says that the code is an exclamation mark, the map in object 12 that it is a "d",
  // which is also what the program draws. Without the program a viewer would go by the encoding,
  // so the font has to stay.
  page.insert(page.find("/FirstChar"), "/ToUnicode 12 0 R");
  page +=
      " & stream 12 <<>> /CIDInit /ProcSet findresource begin 12 dict begin begincmap /CMapName /U def /CMapType 2 "
      "def 1 begincodespacerange <00> <ff> endcodespacerange 1 beginbfchar <21> <0064> endbfchar endcmap end end";
  Start(page);
  const std::string pixels = Pixels();
  EXPECT_EQ(Apply("1237: ; 1037:"), "");
  EXPECT_EQ(Pixels(), pixels);
}

// As macOS prints prices and formulas.
TEST_F(FontFixes, UnembeddedFontsKeepTheSignsOfMacOS) {
  constexpr std::uint32_t kFirst = 178, kCount = 42;  // up to the Euro sign
  GBuffer map;
  // Format 6 again, with a length of 10 + 2 * 42 = 94 bytes. It covers the codes 178 to 219; the
  // count and the glyphs follow as numbers of 16 bits.
  for (const std::uint32_t number : {1u, 0x10000u, 12u, 0x60000u + 10 + 2 * kCount, kFirst}) GFPutUInt32(map, number);
  GFPutUInt16(map, kCount);
  // Only the first and the last code get a glyph: the signs for less or equal and for the Euro.
  // The others stay at 0, the missing glyph.
  for (std::uint32_t i = 0; i < kCount; ++i) {
    std::int32_t gid = 0;
    if (i == 0) OpenTrueTypeFont().GetGlyphIndexForUnicode(GCharCode(std::uint16_t{0x2264}), 0, gid);
    if (i == kCount - 1) OpenTrueTypeFont().GetGlyphIndexForUnicode(GCharCode(std::uint16_t{0x20AC}), 0, gid);
    GFPutUInt16(map, static_cast<std::uint16_t>(gid));
  }
  std::string page = ShowEmbedded("BT /A 20 Tf 9 90 Td (\\262\\333) Tj ET", OpenFontWithTable("cmap", map, false));
  // Octal 262 and 333 are these two signs in the character set of macOS. The MacRomanEncoding of
  // PDF has no sign at 178 and the currency sign at 219, so the name of the encoding alone would
  // lose both.
  page.replace(page.find("WinAnsi"), 7, "MacRoman");
  Start(page);
  EXPECT_EQ(Apply("1035:"), "Unembedded font Own but found no matching system font (1x on page 1)");
  EXPECT_EQ(Ask("mutool draw -q -F txt $F 2>/dev/null | head -1"), "\u2264\u20AC\n");
}

// As text in other languages that Ghostscript has written anew.
TEST_F(FontFixes, KeepTextsWhoseCodesAreMereNumbers) {
  GBuffer map;  // for Macintosh: the code 128 shows a "d"
  for (const std::uint32_t number : {1u, 0x10000u, 12u, 0x6000Cu, 0x80u, 0x10047u}) GFPutUInt32(map, number);
  // Whether the program has names for its glyphs decides if code 128 can be understood at all.
  for (const bool hasNames : {true, false}) {
    std::string page = ShowEmbedded("BT /A 20 Tf 9 90 Td (\\200) Tj ET", OpenFontWithTable("cmap", map, hasNames));
    const std::string encoding = "/Encoding/WinAnsiEncoding", nonsymbolic = "/Flags 32";
    // Without an encoding and with the flag for symbolic fonts, the code means nothing outside the
    // program. Only the name of the glyph can tell that it is a "d". Without names the text must
    // be left alone, and the pixels stay the same in both cases.
    page.erase(page.find(encoding), encoding.size());
    page.replace(page.find(nonsymbolic), nonsymbolic.size(), "/Flags 4");
    Start(page);
    const std::string pixels = Pixels();
    EXPECT_EQ(Apply("1019:0=0,1=(LiberationSans)").starts_with("Changed"), hasNames);
    EXPECT_EQ(Pixels(), pixels);
  }
}

// As in Hebrew and Arabic documents from LibreOffice.
TEST_F(FontFixes, KeepTextsWhoseBracketsAreToldTheWrongWayRound) {
  // The texts are codes in hexadecimal: "(a)", "[" and "a{". The map below swaps the round
  // brackets and calls "[" a "]", so the first two texts would come out mirrored if it were
  // believed. It is right about "{", so the third can be changed.
  for (const auto& [text, isChanged] : {std::pair("286129", false), {"5b", false}, {"617b", true}}) {
    std::string page = ShowEmbedded(std::string("BT /A 20 Tf 9 90 Td <") + text + "> Tj ET", OpenTrueTypeFont());
    // ShowEmbedded has no parameter for a ToUnicode map, so it is put in before the widths.
    page.insert(page.find("/FirstChar"), "/ToUnicode 12 0 R");
    page +=
        " & stream 12 <<>> /CIDInit /ProcSet findresource begin 12 dict begin begincmap /CMapName /U def /CMapType 2 "
        "def 1 begincodespacerange <00> <ff> endcodespacerange 4 beginbfchar <28> <0029> <29> <0028> <5b> <005d> <7b> "
        "<007b> endbfchar endcmap end end";
    Start(page);
    const std::string pixels = Pixels();
    EXPECT_EQ(Apply("1019:0=0,1=(LiberationSans)").starts_with("Changed"), isChanged) << text;
    EXPECT_EQ(Pixels(), pixels);
  }
}
