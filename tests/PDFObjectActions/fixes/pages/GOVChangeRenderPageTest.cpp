/*
 * Checks what becomes of a page when a fix turns its content into a picture. The tests write pages
 * in a short notation, run the fix and judge the result in one of two ways: by saving the document
 * and drawing it with mutool, which covers position and overprint, or by reading a pixel straight
 * from the new image, which covers the choice of inks. The last tests look at the counts of the
 * run and at the page's content, for pages that are too long or can't be rendered.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "PDFObjectLayer/content/GOContents.h"
#include "PDFObjectLayer/images/GOImage.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "tests/PDFObjectToolsLayer/shared/ManagedColors.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

const std::string kInCMYK[] = {"4744:v=3,1=18,2=2,6=4", "4761:v=3,1=18,2=2,5=false,6=false,7=4"};

class RenderPageTest : public testing::Test, public VisitorBench {
 protected:
  // Draws in CMYK at 18 dpi, so 4 points make a pixel and a pixel ends up as four bytes of ink.
  // Each call overwrites the same file, hence the bytes are returned rather than the path.
  std::string PictureOf(const GPathName& path) {
    const GPathName picture = folder_ / "picture.pam";
    const std::string command =
        "mutool draw -q -c cmyk -r 18 -o " + picture.GetNative() + ' ' + path.GetNative() + " 2>/dev/null";
    EXPECT_EQ(std::system(command.c_str()), 0);
    return ReadTestFile(picture);
  }

  std::string PictureAfter(const std::string& settings, const std::string& page) {
    const auto document = Open(page);
    EXPECT_EQ(RunVisitors(*document, MakeVisitors("4744:v=3,1=18,2=1," + settings)).hits, 1);
    return PictureOf(Save(*document));
  }

  // How much the middle of the page has of an ink when it is a picture.
  double InkAfter(const std::string& fix, const std::string& page, std::size_t ink) {
    const auto document = Open(page);
    EXPECT_EQ(RunVisitors(*document, MakeVisitors(fix)).hits, 1);
    GOContent& content = *document->GetPage(0)->ReadContent();
    // Searches from the end, as the picture need not be the last object. If there is none, the
    // cast below throws.
    std::int32_t last = content.GetObjectCount() - 1;
    while (last > 0 && !content.GetObjectAt(last).IsKind(GOObjectKind::kImage)) --last;  // text may be kept
    const auto& picture = dynamic_cast<const GOImage&>(content.GetObjectAt(last));
    GBuffer bytes;
    ReadFully(*picture.GetDataStream(), bytes, INT32_MAX / 2);
    const GOColorSpaceRef space = picture.GetColorSpace();
    const std::int32_t components = space->GetComponentCount();  // one with a palette
    // Half the data is the start of the middle row, provided the number of rows is even. For 50 by
    // 50 pixels with four components, 5000 bytes lead to row 25 and 100 more to its pixel 25.
    const std::uint8_t* const pixel = bytes.GetData() + bytes.GetLength() / 2 + 25 * components;
    // With several components the byte is the ink itself, so 51 means 0.2. A single one is looked
    // up through its color space, whose alternate color has the inks.
    return components > 1 ? pixel[ink] / 255.0
                          : GOColor(space, std::vector<double>{double(*pixel)}).CreateAlternateColor()->View()[ink];
  }
};

TEST_F(RenderPageTest, TheBitmapLiesWhereTheContentLay) {
  // Box origin, rotation and user unit all differ from the defaults, so ignoring one of them moves
  // the picture. The edges lie at multiples of 4 points from the box's corner and thus on pixel
  // borders, which allows an exact comparison. The hidden layer would flood the page with magenta
  // if it were drawn.
  const std::string page =
      "1 0 0 0 k 40 80 20 40 re f /Fm0 Do & form 0 1 0 0 k 100 60 40 8 re f /OC /Off BDC 0 0 200 200 re f EMC"
      " & page /MediaBox[20 40 180 160]/Rotate 90/UserUnit 2 & res Properties /Off 10 0 R"
      " & root /OCProperties<</OCGs[10 0 R]/D<</OFF[10 0 R]>>>> & obj 10 <</Type/OCG/Name(Off)>>";
  EXPECT_TRUE(PictureAfter("4=true", page) == PictureOf(Save(*Open(page))));
}

TEST_F(RenderPageTest, OverprintCanBeLeftOut) {
  const std::string page =
      "1 0 0 0 k 0 0 200 200 re f /G gs 0 0 0 1 k 0 0 200 200 re f & res ExtGState /G<</op true/OPM 1>>";
  // With OPM 1 the zero inks of the black leave the cyan below alone; without overprint the black
  // knocks it out. The strings need their length because they contain zero bytes.
  EXPECT_TRUE(PictureAfter("4=true", page).ends_with(std::string("\xFF\0\0\xFF", 4)));
  EXPECT_TRUE(PictureAfter("4=false", page).ends_with(std::string("\0\0\0\xFF", 4)));
}

// In black ink alone they would lie on a photo like fog. On paper and on gray, they need no other plates.
TEST_F(RenderPageTest, DarkPanelsStayDarkOnColors) {
  const ManagedColors colors;
  const auto cyanAfter = [&](const std::string& fix, const std::string& ground) {
    return InkAfter(fix, ground + " 0 0 200 200 re f /G gs 0 0 0 rg 20 20 160 160 re f & res ExtGState /G<</ca .5>>",
                    0);
  };
  // The colored ground has no cyan of its own, so what is found there must come from the half
  // transparent black.
  for (const std::string& fix : kInCMYK) {
    EXPECT_GT(cyanAfter(fix, "0 .5 .9 0 k"), 0.2) << fix;
    EXPECT_EQ(cyanAfter(fix, "1 g"), 0) << fix;
    EXPECT_EQ(cyanAfter(fix, ".4 g"), 0) << fix;
  }
}

// As on screen, red and green differ by yellow. Inks would make it black.
TEST_F(RenderPageTest, LightBlendsInRGBUnlessThePageIsForAPress) {
  const ManagedColors colors;
  constexpr std::size_t kBlack = 3;
  // This ends with resources, so further content has to go in front of it. It starts at a height
  // of 50, above the text and the dots: they can sway the choice of color space but not the pixel
  // measured.
  const std::string ground = "1 0 0 rg 0 0 200 200 re f ",
                    light = " /G gs 0 1 0 rg 0 50 200 150 re f & res ExtGState /G<</BM/Difference>>/O<</op true>>",
                    text = " BT /F1 9 Tf 20 20 Td (Text) Tj ET ",
                    tint = "<</FunctionType 2/Domain[0 1]/N 1/C1[0 1 0 0]>>",
                    group = " & page /Group<</S/Transparency/CS", dot = " 0 0 9 9 re f ";
  // Black text, even in CMYK, and an annotation with CMYK in its appearance don't make a page one
  // for the press.
  const std::string onScreen[] = {
      ground + light,
      ground + "0 g" + text + light,
      ground + "0 0 0 1 k" + text + light,
      ground + light + group + "/DeviceRGB>>",
      ground + light +
          " & annot /Subtype/Square/F 4/Rect[9 9 99 99]/AP<</N 10 0 R>> & "
          "stream 10 <</Subtype/Form/BBox[0 0 90 90]>> 0 1 0 0 k 0 0 9 9 re f",
  };
  // Each page has one sign of the press: a process color, black that isn't text, overprinted text,
  // a spot color, a CMYK group or an output intent.
  const std::string forPress[] = {
      ground + "0 1 0 0 k" + dot + light,
      ground + "0 0 0 1 k" + dot + light,
      ground + "q /O gs 0 0 0 1 k" + text + "Q" + light,
      ground + "/S cs 1 scn" + dot + light + " & res ColorSpace /S[/Separation/Varnish/DeviceCMYK" + tint + "]",
      ground + light + group + "/DeviceCMYK>>",
      ground + light +
          " & root /OutputIntents[<</S/GTS_PDFX/OutputConditionIdentifier(FOGRA39)"
          "/RegistryName(http://www.color.org)>>]",
  };
  for (const std::string& fix : kInCMYK) {
    for (const std::string& page : onScreen) EXPECT_LT(InkAfter(fix, page, kBlack), 0.1) << fix << ' ' << page;
    for (const std::string& page : forPress) EXPECT_GT(InkAfter(fix, page, kBlack), 0.9) << fix << ' ' << page;
  }
}

TEST_F(RenderPageTest, APageTooLongForJPEGIsCompressedAllTheSame) {
  // At one pixel per point this is 70000 pixels wide, while JPEG ends at 65535.
  const auto document = Open("0 0 9 9 re f & page /MediaBox[0 0 70000 1]");
  EXPECT_EQ(RunVisitors(*document, MakeVisitors("4744:v=3,4=false,1=72,2=0")).failures, 0);
  EXPECT_NE(DescribeContents(*document).find("/Filter /FlateDecode"), std::string::npos);
}

TEST_F(RenderPageTest, APageThatCannotBeRenderedStays) {
  const std::string square = "/G gs 0 0 9 9 re f & res ExtGState /G<</op true>>";
  // The square alone is harmless, so the first case fails by its setting. The others have an empty
  // page box, a pattern that would repeat 99 million times across 99 points, and a font that isn't
  // embedded.
  const std::pair<std::string, std::string> cases[] = {
      {"1=0", square},
      {"1=9", square + " & page /MediaBox[0 0 0 0]"},
      {"1=9", square + " & /Pattern cs /T0 scn 0 0 99 99 re f & pattern <</XStep .000001>> 0 0 9 9 re f"},
      {"1=9", square + " & BT /X 9 Tf (A) Tj ET & res Font /X<</Type/Font/Subtype/Type1/BaseFont/Nowhere/FirstChar 65"
                       "/LastChar 65/Widths[500]>>"},
  };
  for (const auto& [settings, page] : cases) {
    const auto document = Open(page);
    const RunResult result = RunVisitors(*document, MakeVisitors("4744:v=3,4=false," + settings));
    EXPECT_EQ(result.failures, 1) << page << result.GetText();
    EXPECT_EQ(result.hits + result.changes, 0) << page;
    // Comparing with a freshly opened copy also reveals content that was changed halfway before
    // the failure.
    EXPECT_EQ(DescribeContents(*document), DescribeContents(*Open(page)));
  }
}

}  // namespace
