/*
 * Loads small pages with image XObjects or inline images, changes them through the object model
 * and checks the model, the decoded values or what pdfimages finds in the saved file. Many tests
 * draw one XObject twice and change the first placement, so that the second shows whether a change
 * leaked into the shared stream. Tests of written content release the page's content and fetch the
 * object again, so that they see what was parsed from the output.
 */
#include <functional>

#include "PDFObjectLayer/core/GOCloneStrategies.h"
#include "PDFObjectLayer/core/GOVCollector.h"
#include "PDFObjectLayer/images/GOInlineImage.h"
#include "pdf-core/filters/GAFilterImps.h"
#include "tests/PDFObjectLayer/images/ImageTest.h"

namespace {

using Images = ImageTest;
const std::string kGreyPixel = "/Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray ";

TEST_F(Images, UnreadableEntriesFailWithTheirCodes) {
  const struct {
    std::string entries;
    std::function<void(GOImage&)> ask;
    int code;
  } cases[] = {
      {"/Width 1", [](GOImage& image) { image.GetSize(); }, 1116000},
      {"", [](GOImage& image) { image.GetColorSpace(); }, 1116001},
      {"", [](GOImage& image) { image.GetBitsPerComponent(); }, 1116017},
      {"/Decode [0 /X]", [](GOImage& image) { image.GetImageResource().GetDecode(); }, 1116015},
      {"/Intent (Saturation)", [](GOImage& image) { image.GetRenderingIntent(); }, 1120000},
      {"/ImageMask true",
       [](GOImage& image) {
         image.SetColorMask({0, 0});
       },
       1116008},
      {"/ImageMask true", [](GOImage& image) { image.SetColorSpace({}); }, 1116001},
      {kGreyPixel, [](GOImage& image) { image.SetColorSpace({}); }, 1116002},
  };
  for (const auto& c : cases) {
    GOImage& image = LoadImage(c.entries, "00");
    EXPECT_EQ(CodeOf([&] { c.ask(image); }), c.code) << c.entries;
    // A setter that fails must do so before it gives the image an XObject of its own or marks the
    // page as changed.
    EXPECT_EQ(image.GetXObjectResource(), Twin().GetXObjectResource());
    EXPECT_FALSE(Page().GetContent()->IsModified());
  }
}

TEST_F(Images, TellWhereAndHowFineTheyAre) {
  GOImage& image =
      LoadImage("/Width 300 /Height 100 /BitsPerComponent 4 /ColorSpace [/Indexed /DeviceGray 0 <00>]", "00");
  // The matrix 100 0 0 50 10 20 gives a box from 10, 20 to 110, 70. At 72 units to the inch, 300
  // samples over 100 units are 300 * 72 / 100 = 216, and 100 over 50 are 144.
  EXPECT_EQ(image.GetBoundingBox(kGOContentSpace), (GRect{10, 20, 110, 70}));
  EXPECT_DOUBLE_EQ(image.GetResolution(kGOContentSpace).horizontal, 216);
  EXPECT_DOUBLE_EQ(image.GetResolution(kGOContentSpace).vertical, 144);
  // Indexed values are indices, so four bits decode to 0 to 15. A row takes 300 * 4 / 8 = 150
  // bytes, and 100 rows take 15000. The class follows the base space, which is grey.
  EXPECT_EQ(image.GetDefaultDecode(), (GTable<double>{0, 15}));
  EXPECT_EQ(image.GetDecodedLength(), 15000);
  EXPECT_EQ(image.ClassifyColor(), GOImageColorClass::kGray);
  const auto meets = [&](const GRect& rect) {
    GQuad quad;
    GQuad::FromRect(quad, rect);
    return image.Intersects(quad);
  };
  // One rectangle lies inside the image, one surrounds it, and one crosses it with no corner of
  // either inside the other.
  EXPECT_TRUE(meets({20, 30, 30, 40}) && meets({0, 0, 200, 200}) && meets({50, 0, 60, 100}));
  EXPECT_FALSE(meets({111, 20, 120, 70}));
  image.SetMatrix({0, 0, 0, 0, 0, 0});
  EXPECT_FALSE(meets({20, 30, 30, 40}));
}

TEST_F(Images, SettersReachOnePlacementOnly) {
  // The soft mask 11 and the empty list of alternates 12 are shared by both placements too, so a
  // setter must not write into them either.
  GOImage& image = LoadImage(kGreyPixel + "/Intent /Saturation /SMask 11 0 R /Alternates 12 0 R", "80",
                             HexImage(11, kGreyPixel + "/Matte [0]", "40") + "12 0 obj [] endobj");
  EXPECT_TRUE(image.SetMatteColor(GOColor::Gray(1)));
  EXPECT_FALSE(image.SetMatteColor(GOColor::RGB(1, 1, 1)));
  image.SetDecode({1, 0});
  image.AsElement().SetRenderingIntent("Perceptual"_name);
  image.AddAlternate(GAStream::FromObject(Doc().GetObject(11)));
  EXPECT_EQ(image.GetMatteColor().View()[0], 1);
  // Decode [1 0] turns 0x80, which is 128, into 255 - 128 = 127.
  EXPECT_EQ(PixelsOf(image), std::vector<int>{127});
  EXPECT_EQ(image.GetImageResource().GetRenderingIntent(), "Perceptual"_name);
  EXPECT_TRUE(image.HasAlternates(false) && !image.HasAlternates(true));

  EXPECT_EQ(Twin().GetMatteColor().View()[0], 0);
  EXPECT_EQ(PixelsOf(Twin()), std::vector<int>{128});
  EXPECT_EQ(Twin().AsElement().GetRenderingIntent(), "Saturation"_name);
  // Object 12 is still empty, so the new alternate went into another array.
  EXPECT_FALSE(Twin().HasAlternates(false));

  image.SetColorMask({1, 2});
  EXPECT_TRUE(image.IsColorMasked() && !image.IsSoftMasked());
  image.DisableMasking();
  EXPECT_TRUE(image.IsUnmaskedDeviceGray());
  // An image reports the fill setting, true here, as its stroke overprint, whatever the stroke
  // setting says.
  image.AsElement().SetFillOverprint(true);
  image.AsElement().SetStrokeOverprint(false);
  EXPECT_TRUE(image.GetStrokeOverprint());
}

TEST_F(Images, BecomeMasksAndImagesAgain) {
  GOImage& image = LoadImage("/Width 1 /Height 1 /ImageMask true", "80");
  image.SetImageMask(false);
  EXPECT_EQ(image.ClassifyColor(), GOImageColorClass::kOneBit);
  EXPECT_EQ(PixelsOf(image), std::vector<int>{255});
  // The twin still uses the XObject with ImageMask, so taking it over makes this a mask again.
  image.SetXObjectResource(Twin().GetXObjectResource());
  EXPECT_TRUE(image.IsImageMask());

  GOImage& bits = LoadImage("/Width 1 /Height 1 /BitsPerComponent 1 /ColorSpace /DeviceGray", "80");
  EXPECT_EQ(bits.GetMaskFillValue(), nullptr);
  bits.SetImageMask(true);
  EXPECT_TRUE(bits.GetMaskColor().Equals(GOColor::RGB(1, 0, 0)));
}

TEST_F(Images, AnOverrideStaysInTheModelUntilItIsApplied) {
  GOImage& image = LoadImage(kGreyPixel, "80");
  image.SetColorSpaceOverride(Factory().CreateCalGraySpace(Doc()));
  EXPECT_EQ(image.GetColorSpace()->GetFamily(), GOColorSpaceResource::kCalGray);
  GOCloneStrategyShallow strategy;
  // Cloning puts the override into the copy's resource, while the original's resource keeps
  // DeviceGray.
  EXPECT_EQ(GOClone(image, strategy)->GetImageResource().GetColorSpace()->GetFamily(), GOColorSpaceResource::kCalGray);
  EXPECT_EQ(image.GetImageResource().GetColorSpace()->GetFamily(), GOColorSpaceResource::kDeviceGray);
  EXPECT_FALSE(Page().GetContent()->IsModified());
}

TEST_F(Images, AreMadeFromSamples) {
  Load("");
  GMemoryInStream samples(GBuffer("abcdef"));
  // Two pixels of three eight-bit components take the six bytes of the samples. LZW is asked for,
  // but the image gets Flate.
  auto image = GOImage::GOImageFromSamples(Doc(), {samples, {GALZWFilterImp::Create()}, {2, 1}, 3, 8},
                                           Factory().GetDeviceRGBSpace<GOColorSpaceResource>());
  EXPECT_EQ(image->GetFilters()[0].GetFilterType(), kGAFlateFilter);
  Page().GetContent()->AppendObject(std::move(image));
  Page().UpdateContent(true);
  const std::string root = (folder_ / "image").GetNative();
  EXPECT_EQ(Run("pdfimages " + Save(*document_).GetNative() + " " + root + " && tail -c 6 " + root + "-000.ppm"),
            "abcdef");
}

// Puts another space in the place of DeviceGray.
class GreyReplacer final : public GOVCollector {
 public:
  explicit GreyReplacer(const GOColorSpaceRef& replacement)
      : GOVCollector(GOObjectTypeSet::FromPreset(GOObjectTypeSet::kColorSpaces) |
                     GOObjectTypeSet::FromPreset(GOObjectTypeSet::kPageAndFormContents)),
        replacement_(replacement) {}
  void VisitColorSpace(GOColorSpaceResource& space) override {
    if (space.GetFamily() == GOColorSpaceResource::kDeviceGray) {
      GetProcessingStrategy().AddReplacement(space, *replacement_, false);
    }
  }

 private:
  GOColorSpaceRef replacement_;
};

TEST_F(Images, ALogoIsRecolouredWhereItIsSelectedAndCopiedOnce) {
  for (const std::vector<int>& selected : {std::vector{1}, std::vector{0, 1, 2}}) {
    const TestPage page{"200 0 0 200 0 0 cm /I Do", "20 0 R"};
    LoadPages({page, page, page}, HexImage(10, kGreyPixel, "80") + "20 0 obj << /XObject << /I 10 0 R >> >> endobj");
    // One replacer serves all three pages, so that the later pages can get the copy made for the
    // first.
    GreyReplacer replacer(Factory().CreateSeparationSpace(Doc(), GBuffer("Gold"), 0, 0, 1, 0));
    for (int i = 0; i < 3; ++i) {
      ObjectAt(0, i).PushSelection(std::count(selected.begin(), selected.end(), i) > 0);
      Page(i).GetContent()->Accept(replacer);
      Page(i).UpdateContent(true);
      Page(i).ReleaseContent();
    }
    const std::string listing = "pdfimages -list " + Save(*document_).GetNative() + " | tail -n 3 | awk ";
    // Column 6 of the list is the colour and column 11 the object number. With one page selected,
    // the grey image and its recoloured copy are two objects; with all selected, the three pages
    // share one.
    EXPECT_EQ(Run(listing + "'{printf $6}'"), selected.size() == 1 ? "graysepgray" : "sepsepsep");
    EXPECT_EQ(Run(listing + "'{print $11}' | sort -u | wc -l"), selected.size() == 1 ? "2\n" : "1\n");
  }
}

TEST_F(Images, CopiesShareTheirBytesAlsoAfterTheFileIsReplaced) {
  LoadImage(kGreyPixel, "80");
  const GPathName path = Save(*document_, "own.pdf");
  GODocument reopened(path);
  const GSharedObject<GOPage> page = reopened.GetPage(0);
  dynamic_cast<GOImage&>(page->GetContent()->GetObjectAt(0)).SetDecode({1, 0});
  page->UpdateContent(true);
  // The document stays open on the file it overwrites, so the second round needs image data whose
  // file the first has replaced.
  for (int round = 0; round < 2; ++round) Save(reopened, "own.pdf");
  GODocument result(path);
  EXPECT_EQ(PixelsOf(dynamic_cast<GOImage&>(result.GetPage(0)->GetContent()->GetObjectAt(0))), std::vector<int>{127});
}

// Inline images.

TEST_F(Images, InlineOnesEndWhereTheirDataAreComplete) {
  // "EI" inside the data must not end an image; the length follows from size and colour space, or
  // from the end mark of the filter. In the run-length case, byte 4 copies the five bytes "a EI "
  // and 0x80 ends the data. The sample @ is 0x40 and starts with the bits 0 and 1; Decode [1 0]
  // makes them the indices 1 and 0, so the second colour comes first. /Own has three components,
  // so one pixel takes three bytes.
  const struct {
    std::string text;
    std::vector<int> values;
  } cases[] = {
      {"/W 4 /H 1 /BPC 8 /CS /G ID  EI \nEI", {' ', 'E', 'I', ' '}},
      {"/Width 2 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray ID a EI", {'a', ' '}},
      {"/W 5 /H 1 /BPC 8 /CS /G /F /RL ID \4a EI \x80 EI", {'a', ' ', 'E', 'I', ' '}},
      {"/W 4 /H 1 /BPC 8 /CS /G /F /A85 ID 8 EI 7c~> EI", {72, 229, 181, 179}},
      {"/W 2 /H 1 /BPC 1 /CS [/I /RGB 1 <010203040506>] /D [1 0] ID @ EI", {4, 5, 6, 1, 2, 3}},
      {"/W 1 /H 1 /BPC 8 /CS /Own ID abc EI", {'a', 'b', 'c'}},
      {"/W 2 /H 1 /IM true ID @ EI", {0, 255}},
  };
  for (const auto& c : cases) {
    Load("BI " + c.text + " 0 0 1 1 re f", "/ColorSpace << /Own [/CalRGB << /WhitePoint [1 1 1] >>] >>");
    const std::vector<int> values = PixelsOf(ObjectAt<GOInlineImage>(0));
    EXPECT_EQ(values, c.values) << c.text;
    Rewrite();
    Page().ReleaseContent();
    EXPECT_EQ(Page().GetContent()->GetObjectCount(), 2) << c.text;
    EXPECT_EQ(PixelsOf(ObjectAt<GOInlineImage>(0)), values) << c.text;
  }
}

TEST_F(Images, AnInlineJPEGIsNotTakenBeforeItsEnd) {
  Load("BI /W 1 /H 1 /BPC 8 /CS /G ID a EI");
  auto& image = ObjectAt<GOInlineImage>(0);
  GBuffer noise;
  for (int i = 0; i < 64 * 64; ++i) noise.AppendByte(static_cast<std::uint8_t>(i * i / 7));
  GMemoryInStream samples(noise);
  image.SetData({samples, {GADCTFilterImp::Create(-1, 0, 0, 0, 90)}, {64, 64}, 1, 8});
  const GBuffer jpeg = image.GetEncodedData();
  const std::span<const std::uint8_t> bytes(jpeg.begin(), jpeg.end());
  // Half of the bytes lack the end of the JPEG and are refused; the whole comes back byte for byte
  // after writing and parsing.
  EXPECT_FALSE(image.TrySetData(bytes.first(bytes.size() / 2)));
  EXPECT_TRUE(image.TrySetData(bytes));
  Rewrite();
  Page().ReleaseContent();
  EXPECT_EQ(ObjectAt<GOInlineImage>(0).GetEncodedData(), jpeg);
}

TEST_F(Images, InlineDataOfNothingButEndsAreGivenUp) {
  std::string ends;
  for (int i = 0; i < 20000; ++i) ends += "\2EI ";
  // In each four bytes, 2 copies the three bytes "EI ", so there are 20000 possible ends, yet the
  // data decode to 60000 bytes, far below 9999 * 9999. The search has to stop with an error.
  Load("BI /W 9999 /H 9999 /BPC 8 /CS /G /F /RL ID " + ends);
  EXPECT_EQ(CodeOf([&] { Page().GetContent(); }), 1110003);
}

TEST_F(Images, InlineOnesChangeAloneAndWholly) {
  Load("BI /W 2 /H 1 /IM true ID @ EI");
  auto& image = ObjectAt<GOInlineImage>(0);
  GOCloneStrategyShallow strategy;
  const std::unique_ptr<GOInlineImage> copy = GOClone(image, strategy);
  copy->SetImageMask(false);
  EXPECT_EQ(PixelsOf(*copy), (std::vector<int>{0, 255}));
  GMemoryInStream samples(GBuffer("abc"));
  copy->SetData({samples, {GAFlateFilterImp::Create()}, {3, 1}, 1, 8});
  EXPECT_EQ(PixelsOf(*copy), (std::vector<int>{'a', 'b', 'c'}));
  EXPECT_TRUE(image.IsImageMask());
  EXPECT_EQ(image.GetSize(), (GOImageSize{2, 1}));

  samples.Rewind();  // too few for the encoder
  EXPECT_ANY_THROW(copy->SetData({samples, {GADCTFilterImp::Create(-1, 0, 0, 0, 90)}, {64, 64}, 1, 8}));
  // A failed SetData leaves the previous data in place; 3 bytes were offered where 64 * 64 = 4096
  // are needed.
  EXPECT_EQ(PixelsOf(*copy), (std::vector<int>{'a', 'b', 'c'}));
}

}  // namespace
