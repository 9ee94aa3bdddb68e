/*
 * Exercises tiling and shading patterns used as colours: recolouring the cell of a tiling, walking
 * nested or damaged cells, resolving uncoloured patterns through their base space, and sampling an
 * axial gradient. The recolouring tests run a Recolorer over one page, then compare the document's
 * objects, its modified flag or checksums of rendered pages. The others build a colour space,
 * through the page or the factory, and query it directly.
 */
#include <array>

#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOTilingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"
#include "pdf-core/objects/GADefaultDoc.h"
#include "tests/PDFObjectLayer/colourspaces/ColorTest.h"
#include "tests/PDFObjectLayer/colourspaces/Recolorer.h"
#include "tests/pdf-core/filters/FilterTest.h"

namespace {

class GOPatternTest : public ColorTest {
 protected:
  // The box is given with its corners reversed, so readers must normalise it to 0 0 20 20. Paint
  // type 1 is a coloured cell; type 2 takes its colour from the scn operands.
  static std::string Tiling(int number, const std::string& cell, const std::string& resources = "", int paintType = 1) {
    return StreamObject(number,
                        "/PatternType 1 /TilingType 1 /BBox [20 20 0 0] /XStep 20 /YStep 25 /PaintType " +
                            std::to_string(paintType) + " /Resources << " + resources + " >>",
                        cell);
  }
  // Renders a single page and returns a checksum, so results are only good for testing equality.
  std::string Picture(const std::string& name, int page) {
    const std::string number = std::to_string(page);
    return Run("pdftoppm -r 72 -f " + number + " -l " + number + " " + (folder_ / name).GetNative() + " | md5sum");
  }
  static constexpr char kFill[] = "/Pattern cs /P scn 0 0 99 99 re f";
  static constexpr char kNamed[] = "/Pattern << /P 10 0 R >>";
};

TEST_F(GOPatternTest, AChangedCellBecomesANewPatternWithItsDefaultSpaces) {
  const std::string resources =
      "/ColorSpace << /DefaultRGB [/CalRGB << /WhitePoint [0.95 1 1.09] /Gamma [2 2 2] >>] >>";
  const auto load = [&](const std::string& first) {
    // The cell's line width is the page's too, and must still be written.
    const TestPage page{std::string("3 w ") + kFill, kNamed};
    // Both pages paint with pattern 10, so an edit made in place for the first would also show on
    // the second.
    LoadPages({page, page}, Tiling(10, first + " 0 0 9 9 re f 0.5 0.5 1 RG 3 w 0 15 m 20 15 l S", resources));
  };
  // Three loads: the expected result, the unchanged look, and the document that is really
  // recoloured.
  load("1 0 1 0 k");
  Save(*document_, "wanted.pdf");
  load("1 0 0 rg");
  Save(*document_, "before.pdf");
  load("1 0 0 rg");
  const std::string old = ToText(GAStream::FromObject(Doc().GetObject(10)).GetDict());

  Recolorer fix;
  fix.Run(*document_, Page(0));
  EXPECT_EQ(fix.failures.codes, "");
  EXPECT_EQ(ToText(GAStream::FromObject(Doc().GetObject(10)).GetDict()), old);
  const GOColorSpaceRef changed = ObjectAt<GOPath>(0).GetFillColor().GetColorSpace();
  EXPECT_NE(changed->GetObject(), Doc().GetObject(10));
  // The blue stroke is still written as RG, so the new pattern needs the default space as well or
  // that stroke would shift.
  EXPECT_TRUE(changed->As<GOTilingColorSpace>()->GetDefaultRGBSpace());
  EXPECT_TRUE(Factory().CreateColorSpace(Doc().GetObject(10))->As<GOTilingColorSpace>()->GetDefaultRGBSpace());
  ExpectSound(Save(*document_, "after.pdf"));
  EXPECT_EQ(Picture("after.pdf", 1), Picture("wanted.pdf", 1));
  EXPECT_EQ(Picture("after.pdf", 2), Picture("before.pdf", 2));
  // Guards the two comparisons above: had both pages looked alike, they could not tell a change
  // limited to page one from a change to both.
  EXPECT_NE(Picture("after.pdf", 1), Picture("after.pdf", 2));
}

TEST_F(GOPatternTest, CellsThatAreUntouchedBrokenOrEndlessAreLeftAlone) {
  std::string row;
  for (int n = 10; n < 500; ++n) row += Tiling(n, kFill, "/Pattern << /P " + std::to_string(n + 1) + " 0 R >>");
  // The count includes the page's own path. A plain cell adds one, the damaged cell adds one of
  // its two paths, and a cell that paints with itself is entered once. The chain of 490 patterns
  // stops at 33, the page's path and 32 cells.
  const struct {
    std::string objects;
    std::size_t paths;
    bool fails;
  } cases[] = {
      {Tiling(10, "0 0 9 9 re f"), 2, false},
      {Tiling(10, "1 0 0 rg 0 0 9 9 re f nonsense 0 0 5 5 re f"), 2, true},
      {Tiling(10, kFill, kNamed), 2, false},
      {row, 33, false},
  };
  for (const auto& test : cases) {
    Load(kFill, kNamed, test.objects);
    // Clears the flag after loading, so that any write during the run shows up below.
    Doc().SetModified(false);
    Recolorer fix;
    fix.Run(*document_, Page());
    EXPECT_EQ(fix.boxes.size(), test.paths);
    EXPECT_EQ(!fix.failures.codes.empty(), test.fails) << fix.failures.codes;
    EXPECT_FALSE(Doc().IsModified());
  }
}

TEST_F(GOPatternTest, UncolouredPatternsHaveTheValuesOfTheirBase) {
  Load("/C cs 1 /P scn 0 0 99 99 re f", std::string(kNamed) + " /ColorSpace << /C [/Pattern 11 0 R] >>",
       Tiling(10, "0 0 9 9 re f", "", 2) + "11 0 obj [/Indexed /DeviceRGB 1 <000000 FF0033>] endobj");
  // Index 1 is resolved in steps: the alternate colour is still Indexed 1, while the converted and
  // base colours are the table's second entry in DeviceRGB.
  const GOColor color = ObjectAt<GOPath>(0).GetFillColor();
  EXPECT_EQ(Text(&color), "UncoloredTilingPattern 1");
  EXPECT_EQ(Text(color.CreateAlternateColor()), "Indexed 1");
  EXPECT_EQ(Text(color.CreateConvertedColor()), "DeviceRGB 1 0 0.2");
  EXPECT_EQ(Text(color.CreateBaseColor()), "DeviceRGB 1 0 0.2");
  auto& space = *color.GetColorSpace()->As<GOUncoloredTilingColorSpace>();
  EXPECT_EQ(space.GetBBox(), (GRect{0, 0, 20, 20}));
  EXPECT_FALSE(space.GetPattern()->IsColored());
  EXPECT_EQ(space.GetPattern()->GetYStep(), 25);
  EXPECT_EQ(Outcome([&] { space.GetPattern()->GetBaseSpace(); }), "1118000");

  space.SetUnderlyingSpace(*Factory().GetDeviceSpaceFor(1));
  EXPECT_EQ(ToText(space.GetPatternColorSpace()->GetObject()), "{[/Pattern /DeviceGray]}");
  // Repeated calls must return the same space and not build a new one each time.
  EXPECT_EQ(space.GetPatternColorSpace(), space.GetPatternColorSpace());
}

TEST_F(GOPatternTest, AGradientRunsFromItsColourToWhite) {
  Load("", "", "10 0 obj << /ExtGState << /LW 2 >> >> endobj");
  // Refused, as a function built from two numbers is paired with a space of four components.
  EXPECT_FALSE(Factory().CreateAxialShadingPattern(Doc(), {}, {1, 0}, *Factory().GetDeviceSpaceFor(4),
                                                   *Factory().CreateLinearSampledFunction(Doc(), {}, {{0, 1}})));
  const GOColorSpaceRef made = Factory().CreateColorToWhiteShading(Doc(), {0, 0}, {10, 0}, GOColor::RGB(0.2, 0, 1));
  auto& pattern = *made->As<GOShadingColorSpace>();
  EXPECT_EQ(Text(GOColor(made).CreateConvertedColor()), "DeviceRGB");
  pattern.SetMatrix(GMatrix::Scaling(2, 2));
  GTable<double> color;
  // The matrix doubles the axis from 10 to 20 units, so x = 5 lies a quarter along it and y has no
  // effect. Moving 0.2, 0, 1 a quarter of the way to white gives 0.4, 0.25, 1.
  EXPECT_TRUE(pattern.GetColorAt({5, 7}, color, false));
  EXPECT_EQ(Text(color), "0.4 0.25 1");

  // A state that stands inside another object.
  pattern.SetExtGState(
      Factory().GetExtGStateResource(GADict::FromObject(Doc().GetObject(10)).GetDict("ExtGState"_name)));
  EXPECT_EQ(ToText(pattern.GetExtGState()->GetObject()), "<</LW 2>>");
  // A null state removes the entry, after which the getter returns nothing.
  pattern.SetExtGState(nullptr);
  EXPECT_FALSE(pattern.GetExtGState());
}

}  // namespace
