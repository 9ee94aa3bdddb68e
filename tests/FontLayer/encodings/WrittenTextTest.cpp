/*
 * Writes texts with TrueType, OpenType and Type 1 fonts into small PDFs and compares what
 * pdftoppm, mutool and pdftotext make of them. Writer catches the codes and the encoding that the
 * normalizer chooses, and PDFWithFont needs both, together with a font program and its kind. The
 * same codes go to GFSubsetter, and the page with the subset has to look like the page with the
 * whole font, which GetDifference() measures on the drawn pixels. The later tests need no Writer
 * and set up their encodings by name.
 */
#include <gtest/gtest.h>

#include <random>

#include "BasicFrameworkCoreLayer/text/GUnicodeEncoding.h"
#include "FontLayer/GFFontEngine.h"
#include "FontLayer/cmaps/GFCMapCIDIterator.h"
#include "FontLayer/encodings/GFEncodingNormalizerPDF.h"
#include "FontLayer/subsetting/GFCFFFromType1.h"
#include "FontLayer/subsetting/GFSubsetter.h"
#include "tests/FontLayer/PDFWithFont.h"
#include "tests/FontLayer/TestFonts.h"

// Texts are written with a font, other programs read and draw the page.
namespace {

// Keeps the result of the normalizer where a test can read it. Codes mean something only under the
// encoding stored beside them, and a second call of OnNormalized() would replace both, so a text
// has to arrive in one piece to be compared as a whole.
class Writer final : public GFEncodingNormalizerPDF {
 public:
  using GFEncodingNormalizerPDF::GFEncodingNormalizerPDF;
  bool Write(const std::string& text, const GFFont& font, bool embed = true) {
    // Without the reset, the encoding of an earlier text would make a failed call look like a
    // success.
    encoding.Reset();
    NormalizeString(GString::FromUTF8(text), font, embed);
    return bool(encoding);
  }
  bool OnNormalized(const GBuffer& written, const GSharedObject<const GFEncoding>& used, bool) override {
    codes = written;
    encoding = used;
    return true;
  }

  GBuffer codes;
  GSharedObject<const GFEncoding> encoding;
};

struct Case {
  const char* what;
  GFFont font;
  // Handed to the constructor of Writer; 1 comes with the simple fonts and 2 with the composite
  // ones, while 0 occurs with both.
  std::int32_t mode;
  std::string text;
};

std::vector<Case> GetCases() {
  const std::string latin = "Hamburgefonstiv, 1234 fi", greekAndCyrillic = "Ελλάδα Привет Übung";
  return {{"TrueType, composite", OpenTrueTypeFont(), 0, greekAndCyrillic},
          {"TrueType, simple", OpenTrueTypeFont("LiberationSerif-Regular"), 1, latin},
          {"OpenType, simple", OpenOpenTypeFont(), 0, greekAndCyrillic},
          {"OpenType, composite", OpenOpenTypeFont("P052-Italic"), 2, greekAndCyrillic},
          {"Type 1, simple", OpenType1Font(), 0, greekAndCyrillic},
          {"names that tell nothing, simple", OpenFontWithoutTellingNames(), 1, greekAndCyrillic},
          {"names that tell nothing, composite", OpenFontWithoutTellingNames(), 2, greekAndCyrillic},
          {"monospaced", OpenType1Font("NimbusMonoPS-Regular"), 0, latin}};
}

// Takes line ends, form feeds and blanks from the end only, where pdftotext puts them after a
// page. What stands inside the text is still compared.
std::string Trim(std::string text) {
  while (!text.empty() && (text.back() == '\n' || text.back() == '\f' || text.back() == ' ')) text.pop_back();
  return text;
}

// How much of the ink lies elsewhere.
double GetDifference(const std::string& page, const std::string& other) {
  // Pages of different size, such as the empty output of a failed command beside a drawn page,
  // count as wholly different.
  if (page.size() != other.size()) return 1;
  double ink = 0, difference = 0;
  for (std::size_t i = 20; i < page.size(); ++i) {  // behind the header
    const int a = static_cast<std::uint8_t>(page[i]), b = static_cast<std::uint8_t>(other[i]);
    // White adds nothing and black adds 255. Where a black byte of page is white in other, ink and
    // difference both grow by 255, so a page that lost its text gives 1.
    ink += 255 - a;
    difference += std::abs(a - b);
  }
  // Two blank pages give 0 / 0, which is not a number and fails EXPECT_LE, EXPECT_LT and EXPECT_EQ
  // alike.
  return difference / ink;
}

TEST(WrittenText, IsReadAndLooksTheSameWithTheSubset) {
  const TestFolder folder;
  const auto cmaps = MakeCMapManager();
  for (const Case& c : GetCases()) {
    SCOPED_TRACE(c.what);
    Writer writer(c.mode, cmaps.Get());
    ASSERT_TRUE(writer.Write(c.text, c.font));
    GFSubsetter subsetter(c.font, "Test");
    GFReport report;
    ASSERT_TRUE(subsetter.AddGlyph(writer.codes, *writer.encoding, report));

    GInternedName kind;
    // Both calls that fetch a program write to kind. The first page has to be finished before
    // GetSubsetProgram() replaces the value, since a Type 1 font and its subset differ in kind.
    const auto whole = c.font.GetFontProgram(kind);
    WriteTestFile(folder / "whole.pdf", PDFWithFont(*writer.encoding, writer.codes, *whole, kind).GetBytes());
    std::string name;
    const auto subset = subsetter.GetSubsetProgram(name, kind);
    ASSERT_TRUE(subset);
    EXPECT_EQ(name.substr(6), "+Test");
    EXPECT_LT(5 * GInStreamGetLength(*subset), GInStreamGetLength(*whole));
    WriteTestFile(folder / "subset.pdf", PDFWithFont(*writer.encoding, writer.codes, *subset, kind).GetBytes());

    const std::string in = "cd " + folder.GetPath().GetNative() + " && ";
    for (const char* draw : {"pdftoppm -q -r 200 ", "mutool draw -q -r 200 -F ppm -o - 2>/dev/null "}) {
      const std::string page = RunCommand(in + draw + "whole.pdf");
      EXPECT_GT(page.size(), 100000u) << draw;
      // A black pixel has zero bytes and a blank page has none. The search starts behind the
      // header.
      EXPECT_NE(page.find('\0', 100), page.npos) << draw << "draws nothing";
      const std::string other = RunCommand(in + draw + "subset.pdf");
      // A Type 1 font becomes another kind of program, whose edges are drawn without hints.
      EXPECT_LE(GetDifference(page, other), GFFontType1::CanHold(c.font) ? 0.1 : 0) << draw;
    }
    EXPECT_EQ(Trim(RunCommand(in + "pdftotext -q subset.pdf -")), c.text);
  }
}

TEST(WrittenText, AType1FontServesACompositeFontAsCFF) {
  const TestFolder folder;
  const auto cmaps = MakeCMapManager();
  const GFFont font = OpenType1Font();
  GInternedName kind;
  for (const bool isComposite : {false, true}) {
    Writer writer(isComposite ? 2 : 1, cmaps.Get());
    ASSERT_TRUE(writer.Write("Ελλάδα Привет Übung", font));
    const auto program = (isComposite ? GFConvertType1ToCFF(font) : font).GetFontProgram(kind);
    WriteTestFile(folder / (isComposite ? "composite.pdf" : "simple.pdf"),
                  PDFWithFont(*writer.encoding, writer.codes, *program, kind).GetBytes());
  }
  const std::string in = "cd " + folder.GetPath().GetNative() + " && ", draw = in + "pdftoppm -q -r 200 ";
  EXPECT_LT(GetDifference(RunCommand(draw + "simple.pdf"), RunCommand(draw + "composite.pdf")), 0.01);
  // mutool writes the fonts of a PDF into the current directory as font-*, hence the change into
  // the folder. The format for fc-scan has no line end, so the output is the bare word.
  EXPECT_EQ(RunCommand(in + "mutool extract composite.pdf >/dev/null 2>&1; fc-scan -f %{fontformat} font-*"), "CFF");
}

// Ideographs drawn at random from all that a CMap has, with a font that stays outside the PDF.
TEST(WrittenText, PredefinedCMapsGiveTheTextThatOtherReadersFind) {
  const TestFolder folder;
  const auto cmaps = MakeCMapManager();
  // A fixed seed with the plain remainder below picks the same characters in every run.
  std::mt19937 random(1);
  for (const char* name : {"90ms-RKSJ-H", "UniGB-UTF16-V", "KSCms-UHC-H", "ETen-B5-H", "GBK-EUC-H"}) {
    const auto encoding = GMakeShared<GFEncodingComposite>();
    GFConfigureCompositeEncodingByCMapName(cmaps.Get(), GFFont(), false, name, *encoding);
    std::vector<GCharCode> all;
    GBuffer units, codes;
    for (GFCMapCIDIterator i(encoding->GetCMap()); i.Next();) {
      const bool isKnown = encoding->CodeToUnicode(i.GetCode(), units) && units.GetUnitCount() == 1;
      // From the first CJK ideograph to the last Hangul syllable, U+D7A3. Spaces and Latin letters
      // stay out, since the comparison below drops blanks.
      if (isKnown && units.GetUnit(0) >= 0x4E00 && units.GetUnit(0) < 0xD7A4) all.push_back(i.GetCode());
    }
    ASSERT_GT(all.size(), 5000u) << name;
    for (int i = 0; i < 30; ++i) encoding->AppendCode(all[random() % all.size()], codes);
    // From here units holds the expected text and no longer the character of one code.
    ASSERT_EQ(encoding->ToUnicode(codes, units), GEncoding::kComplete);
    WriteTestFile(folder / "text.pdf", PDFWithFont(*encoding, codes).GetBytes());
    for (const char* read : {"pdftotext -q text.pdf -", "mutool draw -q -F txt -o - text.pdf 2>/dev/null"}) {
      std::string text = RunCommand("cd " + folder.GetPath().GetNative() + " && " + read);
      std::erase_if(text, [](char c) { return c == ' ' || c == '\n' || c == '\f'; });
      EXPECT_EQ(text, GString(units, GUnicodeEncoding::GetInstance()).ToUTF8()) << name << ' ' << read;
    }
  }
}

// Signs of the Mac character set that MacRomanEncoding lacks, and codes on which a program's character maps disagree.
TEST(WrittenText, SubsetsKeepWhatOtherReadersShowForACode) {
  const TestFolder folder;
  // In the Mac character set the first six are ≠ ∞ ≤ ≥ π ◊. The last two are § and ¶ there, but ¤
  // and ¦ in the Windows one, so the result depends on the map a reader takes.
  const GBuffer codes("\xAD\xB0\xB2\xB3\xB9\xD7\xA4\xA6");
  const std::pair<GFFont, const char*> cases[] = {{OpenTrueTypeFont(), "MacRomanEncoding"},
                                                  {OpenTrueTypeFont(), "BuiltInEncoding"},
                                                  {OpenOpenTypeFont(), "MacRomanEncoding"}};
  for (const auto& [font, base] : cases) {
    const auto encoding = GMakeShared<GFEncodingSimple>();
    encoding->SetFont(font);
    encoding->SetBaseEncodingName(GBuffer(base));
    GFSubsetter subsetter(font, "Test");
    GFReport report;
    ASSERT_TRUE(subsetter.AddGlyph(codes, *encoding, report));
    GInternedName kind;
    std::string name;
    const auto whole = font.GetFontProgram(kind);
    WriteTestFile(folder / "whole.pdf", PDFWithFont(*encoding, codes, *whole, kind).GetBytes());
    const auto subset = subsetter.GetSubsetProgram(name, kind);
    WriteTestFile(folder / "subset.pdf", PDFWithFont(*encoding, codes, *subset, kind).GetBytes());
    for (const char* draw : {"pdftoppm -q ", "mutool draw -q -F ppm -o - 2>/dev/null "}) {
      const std::string in = "cd " + folder.GetPath().GetNative() + " && " + draw;
      // Not a single pixel may differ. A blank pair fails as well, as it gives no number.
      EXPECT_EQ(GetDifference(RunCommand(in + "whole.pdf"), RunCommand(in + "subset.pdf")), 0) << base << draw;
    }
  }
}

// As macOS writes them: MacRomanEncoding, and a program that has but the Mac character map. "≠" and "€" are in that
// alone.
TEST(WrittenText, FontsWithAMacMapShowAllItsCodes) {
  GFFontEngine::Initialize();
  GBuffer map;
  // One map for platform 1, encoding 0, at byte 12: format 0, with 262 bytes, which are 6 for its
  // header and 256 for the glyphs.
  for (const std::size_t value : std::initializer_list<std::size_t>{0, 1, 1, 0, 0, 12, 0, 262, 0})
    GFPutUInt16(map, value);
  // Code and glyph have the same number, so a right answer below is the code itself.
  for (int code = 0; code < 256; ++code) map.AppendByte(static_cast<std::uint8_t>(code));
  GFEncodingSimple encoding;
  encoding.SetFont(OpenFontWithTable("cmap", map, /*hasNames=*/false));
  encoding.SetBaseEncodingName(GBuffer("MacRomanEncoding"));
  for (const std::uint8_t code : {0x41, 0xAD, 0xDB}) {
    std::int32_t gid;
    EXPECT_TRUE(encoding.GetGlyphID(GCharCode(code), gid) && gid == code) << int{code};
  }
  GBuffer text;
  encoding.MapCodeToUnicode(GCharCode(std::uint8_t{0xDB}), text);
  EXPECT_TRUE(text.GetUnitCount() == 1 && text.GetUnit(0) == 0x20AC);
  encoding.MapCodeToUnicode(GCharCode(std::uint8_t{0xB2}), text);
  EXPECT_TRUE(text.GetUnitCount() == 1 && text.GetUnit(0) == 0x2264);

  // Other producers give these signs codes of their own, and name them.
  const std::pair<const char*, int> signs[] = {
      {"notequal", 173},    {"infinity", 176},  {"lessequal", 178}, {"greaterequal", 179},
      {"partialdiff", 182}, {"summation", 183}, {"product", 184},   {"pi", 185},
      {"integral", 186},    {"Omega", 189},     {"radical", 195},   {"approxequal", 197},
      {"Delta", 198},       {"lozenge", 215},   {"apple", 240},     {"mu", 181}};
  for (const char* base : {"WinAnsiEncoding", "MacRomanEncoding"}) {
    encoding.SetBaseEncodingName(GBuffer(base));
    // The numbers are Mac codes and, by the map above, glyphs as well: notequal is 0xAD, 173. Code
    // 33 gets one name after the other, so the glyph has to follow from the name, whatever the
    // base encoding.
    for (const auto& [name, glyph] : signs) {
      std::int32_t gid = -1;
      encoding.SetDifference(33, GBuffer(name));
      EXPECT_TRUE(encoding.GetGlyphID(GCharCode(std::uint8_t{33}), gid) && gid == glyph) << base << name << gid;
    }
  }
  GFFontEngine::Terminate();
}

}  // namespace
