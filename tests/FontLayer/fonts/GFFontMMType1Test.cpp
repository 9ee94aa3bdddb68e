/*
 * Builds a small Type 1 font with two masters byte by byte and checks the fonts that
 * CreateInstance() makes of it. Glyph() and Encrypt() pack the drawings, MakeFont() puts them into
 * the encrypted half of a program, and the test compares widths and boxes with the values given to
 * Blend().
 */
#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "tests/FontLayer/TestFonts.h"
#include "tests/TestFolder.h"

namespace {

std::string Encrypt(const std::string& text, std::uint16_t key) {
  std::string out;
  // Readers skip four bytes, which carry nothing. With the key 55665 the first becomes 0xD9, no
  // hexadecimal digit, so the part is taken as binary.
  for (const char c : std::string(4, '\0') + text) {
    out += static_cast<char>(c ^ (key >> 8));
    key = static_cast<std::uint16_t>((static_cast<std::uint8_t>(out.back()) + key) * 52845 + 22719);
  }
  return out;
}

std::string Number(int value) {
  const char bytes[] = {char(255), char(value >> 24), char(value >> 16), char(value >> 8), char(value)};
  return std::string(bytes, sizeof bytes);
}

// The value of the light master, and what the heavy one has more.
std::string Blend(int value, int more) {
  // 2 is the count of arguments and 14 the routine that makes them one value: value + w * more,
  // with w the weight of the heavy master. The last two pairs of bytes call it and fetch the
  // result.
  return Number(value) + Number(more) + Number(2) + Number(14) + "\x0c\x10" + "\x0c\x11";
}

std::string Glyph(const std::string& name, const std::string& drawing) {
  const std::string code = Encrypt(drawing, 4330);
  return "/" + name + " " + std::to_string(code.size()) + " RD " + code + " ND\n";
}

// A font with two masters of different weight, and a bar for an A.
GFFont MakeFont() {
  // A box 700 high from x = 50, whose advance is 400 + 200 w and whose width is 100 + 300 w.
  const std::string bar = Number(0) + Blend(400, 200) + "\x0d" + Number(50) + Number(0) + "\x15" + Blend(100, 300) +
                          "\x06" + Number(700) + "\x07" + Blend(-100, -300) + "\x06" + "\x09\x0e";
  const std::string hidden =
      "dup /Private 8 dict dup begin\n/RD {string currentfile exch readstring pop} executeonly def\n"
      "/ND {def} def /NP {put} def\n/BlueValues [] def /password 5839 def\n/lenIV 4 def\n"
      "2 index /CharStrings 2 dict dup begin\n" +
      Glyph(".notdef", Number(0) + Number(250) + "\x0d\x0e") + Glyph("A", bar) +
      "end\nend\nreadonly put\nnoaccess put\ndup /FontName get exch definefont pop\nmark currentfile closefile\n";
  const std::string text =
      "%!PS-AdobeFont-1.0: TestMM\n12 dict begin\n/FontInfo 8 dict dup begin\n/FullName (Test MM) def\n"
      "/FamilyName (Test MM) def\n/FSType 4 def\n/BlendDesignPositions [[0][1]] def\n/BlendDesignMap [[[200 0][800 "
      "1]]] def\n"
      "/BlendAxisTypes [/Weight] def\nend readonly def\n/FontName /TestMM def\n/Encoding StandardEncoding def\n"
      "/PaintType 0 def\n/FontType 1 def\n/FontMatrix [0.001 0 0 0.001 0 0] def\n/FontBBox {0 0 1000 1000} def\n"
      "/WeightVector [0.75 0.25] def\n/Blend 3 dict dup begin\n/Private 8 dict def\nend def\n"
      "currentdict end\ncurrentfile eexec\n" +
      Encrypt(hidden, 55665) + "\n" + std::string(512, '0') + "\ncleartomark\n";
  GMemoryInStream stream{GBuffer(std::string_view(text))};
  return GFFont(stream);
}

TEST(GFFontMMType1, InstancesLieBetweenTheMasters) {
  const GFFontMMType1 font(MakeFont());
  // The font maps weights from 200 to 800 to w from 0 to 1. 500 gives 0.5, thus 400 + 100 = 500
  // and 100 + 150 = 250. 9000 is cut to 800. An axis the font lacks changes nothing, and the
  // font's own weights, 0.75 and 0.25, give 450 and 175.
  const struct {
    const char* axis;
    double weight, width, bar;
  } cases[] = {
      {"Weight", 200, 400, 100}, {"Weight", 500, 500, 250}, {"weight", 9000, 600, 400}, {"Width", 5, 450, 175}};
  for (const auto& c : cases) {
    GDict<GBuffer, double> design;
    design.Put(GBuffer(c.axis), c.weight);
    const GFFont instance = font.CreateInstance(design);
    EXPECT_TRUE(GFFontCFF::CanHold(instance));
    std::uint16_t rights = 0;
    EXPECT_TRUE(instance.GetEmbeddingFlags(rights) && rights == 4);
    std::int32_t gid;
    ASSERT_TRUE(instance.GetGlyphIDByName(GBuffer("A"), 2, gid));
    EXPECT_EQ(instance.GetGlyph(gid).GetWidth(), c.width) << c.axis << c.weight;
    EXPECT_EQ(instance.GetGlyph(gid).GetBBox(), (GRect{50, 0, 50 + c.bar, 700}));
  }
  EXPECT_EQ(GetThrownCode([] { GFFontMMType1{OpenType1Font()}; }), 700027);
}

}  // namespace
