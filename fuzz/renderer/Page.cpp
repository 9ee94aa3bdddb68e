// Any bytes as a small page and as the parts of what it can use, between "|": it is rendered, or fails with an error.

#include <cstdlib>
#include <string>

#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"
#include "renderer/GprModule.h"
#include "renderer/output/GprRenderedImage.h"
#include "renderer/output/GprRenderedImageStreams.h"
#include "tests/TestFolder.h"

namespace {

// Each "@" takes the next part of the input. Entries that come twice mean the later one.
constexpr std::string_view kPageTemplate = R"(%PDF-1.7
4 0 obj <<>> stream
@
endstream endobj
5 0 obj <</Subtype/Form/BBox[0 0 30 30]/Resources 9 0 R @>> stream
@
endstream endobj
6 0 obj <</PatternType 1/PaintType 1/TilingType 1/BBox[0 0 5 5]/XStep 5/YStep 5/Resources 9 0 R @>> stream
@
endstream endobj
7 0 obj <<>> stream
@
endstream endobj
8 0 obj <</Subtype/Form/BBox[0 0 30 30]/Resources 9 0 R/Group<</S/Transparency @>>>> stream
@
endstream endobj
10 0 obj <</Subtype/Image/Width 5/Height 3/BitsPerComponent 8/ColorSpace/DeviceGray @>> stream
@
endstream endobj
11 0 obj <</Subtype/Image/Width 3/Height 4/BitsPerComponent 8/ColorSpace/DeviceGray @>> stream
0123456789az
endstream endobj
12 0 obj <</ShadingType 2/ColorSpace 14 0 R/Coords[0 0 20 9 9 9]/Function 13 0 R @>> endobj
13 0 obj <</FunctionType 2/Domain[0 1]/N 1>> endobj
14 0 obj [/Separation/Gold/DeviceGray 13 0 R] endobj
9 0 obj <</XObject<</F 5 0 R/G 8 0 R/I 10 0 R>>/Shading<</S 12 0 R>>
/Pattern<</T 6 0 R/S<</PatternType 2/Shading 12 0 R>>>>/ColorSpace<</S 14 0 R/P[/Pattern 14 0 R]/A @>>
/ExtGState<</A<<@>>/O<</op true/OP true/OPM 1>>/H<</ca .5/CA .5/BM/Multiply>>/M<</SMask<</S/Luminosity/G 8 0 R @>>>>>>
/Font<</T<</Subtype/Type3/FontBBox[0 0 1 1]/FontMatrix[1 0 0 1 0 0]/FirstChar 65/LastChar 65/Widths[1]
/Encoding<</Differences[65/A]>>/CharProcs<</A 7 0 R>>/Resources 9 0 R>>
/X<</Subtype/Type1/BaseFont/X/FirstChar 65/LastChar 65/Widths[900]/FontDescriptor<</FontBBox[0 0 900 900]>>>>>>>> endobj
3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 30 30]/Contents 4 0 R/Resources 9 0 R @>> endobj
2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]>> endobj
1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj
trailer <</Root 1 0 R>>
)";

// Puts the parts of the input in the places marked "@", in template order. The loop runs over the
// template alone, so an "@" in the input is copied as it is. With the input "q Q|/Rotate 90" the
// page's content is "q Q", the next place gets "/Rotate 90", and all later ones get nothing; parts
// beyond the last "@" are dropped.
std::string FillPageTemplate(std::string_view input) {
  std::string file;
  for (const char letter : kPageTemplate) {
    if (letter != '@') {
      file += letter;
      continue;
    }
    // Without another "|" this takes all that is left, and from then on an empty part.
    const std::string_view part = input.substr(0, input.find('|'));
    // An empty part is fine elsewhere, but the colour space /A would be left as a key without a
    // value.
    file += part.empty() && file.ends_with("/A ") ? "/DeviceRGB" : part;
    // Drops the bar too. The last part has none: for "q Q" alone, 4 would go past the end, so the
    // minimum gives 3.
    input.remove_prefix(std::min(part.size() + 1, input.size()));
  }
  return file;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static const bool isStarted = GprModuleInitialize();
  // One folder serves the whole run, and each input overwrites the page of the one before.
  static const TestFolder folder;
  if (!isStarted) std::abort();
  WriteTestFile(folder / "page.pdf", FillPageTemplate({reinterpret_cast<const char*>(data), size}));
  try {
    GODocument document(folder / "page.pdf");
    const auto guard = GOContextGuard::GOContextGuardDocument(document);
    const GSharedObject<GOPage> page = document.GetPage(0);
    GOVSelectOperator all(GOVSelectOperator::kPushAll);
    page->Accept(all);
    // The size picks the paper, so the same input repeats the same run: 7 bytes give 7 % 3 = 1,
    // the RGB one.
    const GOColor papers[] = {GOColor::CMYK(0, 0, 0, 0), GOColor::RGB(1, 1, 1),
                              GOColor(GOColor::Gray(1).GetColorSpace())};
    GprRenderedImage image(page, {0, 0, 30, 30}, 72, papers[size % std::size(papers)], true);
    // The limit must stand before the preview is read below.
    image.SetWorkLimit(1 << 23);
    GBuffer bytes;
    GprRenderedImageOutputPreviewStream preview(image);
    // 30 units at 72 dpi are 30 pixels, so the 900 pixels stay far below the limit of 1 << 20
    // bytes. An exception is a fair answer to bad input, but an image that ends early without one
    // is not.
    if (ReadFully(preview, bytes, 1 << 20) != GprGetPixelCount(image) * preview.GetBytesPerPixel()) std::abort();
  } catch (const GException&) {
  }
  return 0;
}
