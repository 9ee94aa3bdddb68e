/*
 * Sends the same synthetic image through the filters and compares what comes back, first with the
 * layer's own decoders, then with qpdf and Ghostscript as independent readers. MakeCases lists the
 * filter chains, MakeImage makes matching samples and AddImage turns both into an image stream.
 * The remaining tests look at single points: the order of a chain, LZW data written again as
 * Flate, a predictor that is given up, and what the JPX decoder learns from its data.
 */
#include <cstdlib>
#include <functional>

#include "pdf-core/filters/GAJPXDecodeStream.h"
#include "pdf-core/security/GADocSaveParams.h"
#include "tests/pdf-core/filters/FilterTest.h"

namespace {

// Odd on purpose for the packing: a row of 61 one-bit samples takes 8 bytes and leaves 3 bits
// unused.
constexpr int kWidth = 61, kHeight = 47;

// Rows of smooth colours with edges, packed.
std::string MakeImage(int components, int bits) {
  const int rowBytes = (kWidth * components * bits + 7) / 8;
  std::string image(static_cast<std::size_t>(rowBytes * kHeight), '\0');
  for (int y = 0; y < kHeight; ++y) {
    for (int i = 0; i < kWidth * components; ++i) {
      const int x = i / components;
      // A ramp that differs by component, with 90 added on alternate tiles of 16 by 16. At x = 16,
      // y = 0 that is 64 + 90 = 154 for the first component.
      const int value = (x * 4 + y * (1 + i % components) * 2 + (x / 16 + y / 16) % 2 * 90) % 256;
      for (int bit = 0; bit < bits; ++bit) {
        const int at = i * bits + bit;
        // The upper bits of value come first, so 154 becomes 9 at four bits and 1 at one bit. At
        // 16 bits the low byte comes from x, lowest bit first, so x = 1 gives 0x80; without it, a
        // codec that drops the low byte could go unnoticed.
        const bool isSet = bit < 8 ? value >> (7 - bit) & 1 : x >> (bit - 8) & 1;
        if (isSet) image[static_cast<std::size_t>(y * rowBytes + at / 8)] |= static_cast<char>(0x80 >> at % 8);
      }
    }
  }
  return image;
}

// Whole rows without the bits that fill them up, which codecs need not keep.
std::string CleanRows(std::string rows, int rowBits) {
  const std::size_t rowBytes = static_cast<std::size_t>((rowBits + 7) / 8);
  for (std::size_t at = rowBytes; at <= rows.size(); at += rowBytes) {
    // The shift binds before the mask. With 61 bits in 8 bytes it is 3, which clears the three
    // lowest bits; with full bytes it is 0 and nothing changes.
    rows[at - 1] = static_cast<char>(rows[at - 1] & 0xFF << (rowBytes * 8 - static_cast<std::size_t>(rowBits)));
  }
  return rows;
}

// A chain together with the layout of the samples it is fed. Components and bits have to agree
// with what the filter was created with, as AddImage describes the image by them.
struct FilterCase {
  const char* name;
  GTable<GAFilter> filters;  // in encoding order
  int components = 3;
  int bits = 8;
};

std::vector<FilterCase> MakeCases() {
  std::vector<FilterCase> cases = {
      {"hexadecimal", {GAASCIIHexFilterImp::Create()}},
      {"base 85", {GAASCII85FilterImp::Create()}},
      {"run length", {GARunLengthFilterImp::Create()}, 1, 1},
      {"Flate", {GAFlateFilterImp::Create()}},
      {"LZW, as Flate", {GALZWFilterImp::Create(12, 3, 8, kWidth, 0)}},
      {"JBIG2, as Flate", {GAJBIG2FilterImp::Create()}, 1, 1},
      {"JPX", {GAJPXFilterImp::Create(kWidth, kHeight, 3, 8, 1, true)}},
      {"JPX of one bit", {GAJPXFilterImp::Create(kWidth, kHeight, 1, 1, 1, true)}, 1, 1},
      {"JPX of 16 bits", {GAJPXFilterImp::Create(kWidth, kHeight, 4, 16, 1, true)}, 4, 16},
      {"three filters", {GARunLengthFilterImp::Create(), GAFlateFilterImp::Create(), GAASCII85FilterImp::Create()}},
      {"JPX in base 85", {GAJPXFilterImp::Create(kWidth, kHeight, 1, 8, 1, true), GAASCII85FilterImp::Create()}, 1, 8},
  };
  // 2 is the TIFF predictor and 10 to 15 are the PNG ones. With four depths this makes 28 cases;
  // one-bit samples have one component, the others four.
  for (const std::int32_t predictor : {2, 10, 11, 12, 13, 14, 15}) {
    for (const int bits : {1, 4, 8, 16}) {
      const int components = bits == 1 ? 1 : 4;
      cases.push_back({"predictor", {GAFlateFilterImp::Create(predictor, kWidth, components, bits)}, components, bits});
    }
  }
  for (const std::int32_t k : {-1, 0, 4}) {
    // The bits of the counter switch the four options on and off, so each k is tested with all 16
    // combinations.
    for (int flags = 0; flags < 16; ++flags) {
      const GAFilter fax = GACCITTFilterImp::Create(k, flags & 1, flags & 2, kWidth, kHeight, flags & 4, flags & 8);
      cases.push_back({"fax", {fax}, 1, 1});
    }
  }
  return cases;
}

class FilterCodecsTest : public FilterTest {
 protected:
  FilterCodecsTest() { OpenWith(""); }

  GAStream AddImage(const FilterCase& test, const std::string& samples) {
    const GADict dict(doc_);
    const auto put = [&](const char* key, const GAObject& value) { dict.Put(GInternedName(key), value); };
    put("Type", GAName(doc_, GInternedName("XObject")));
    put("Subtype", GAName(doc_, GInternedName("Image")));
    put("Width", GANumber(doc_, kWidth));
    put("Height", GANumber(doc_, kHeight));
    put("BitsPerComponent", GANumber(doc_, test.bits));
    const char* space = test.components == 1 ? "DeviceGray" : test.components == 3 ? "DeviceRGB" : "DeviceCMYK";
    put("ColorSpace", GAName(doc_, GInternedName(space)));
    // The samples are handed over plain; the stream encodes them with the filters.
    return GAStream(doc_, dict, GBuffer(samples), test.filters);
  }
};

TEST_F(FilterCodecsTest, StreamsReadAsTheyWereWritten) {
  for (const FilterCase& test : MakeCases()) {
    const std::string samples = MakeImage(test.components, test.bits);
    const GAStream stream = AddImage(test, samples);
    GBuffer decoded;
    stream.GetDecodedData(decoded);
    const int rowBits = kWidth * test.components * test.bits;
    // Whole rows are skipped, because CleanRows takes its input to begin at a row: 80 bytes for
    // one-bit samples, 1830 for RGB.
    const std::int32_t tenRows = (rowBits + 7) / 8 * 10;
    EXPECT_TRUE(CleanRows(decoded.ToStdString(), rowBits) == samples) << test.name << " " << ToText(stream.GetDict());
    const std::unique_ptr<GInStream> in = stream.GetInStream(true);
    EXPECT_EQ(in->Skip(tenRows), tenRows);
    // Cloned in the middle of the data: the clone has to go on from row 10, and reading it to the
    // end must not disturb the original, which is then rewound and read in full.
    const std::unique_ptr<GInStream> clone = in->Clone();
    EXPECT_TRUE(CleanRows(ReadAll(*clone), rowBits) == samples.substr(static_cast<std::size_t>(tenRows))) << test.name;
    in->Rewind();
    EXPECT_TRUE(CleanRows(ReadAll(*in), rowBits) == samples) << test.name;
  }
}

// The page of each case shows the same image as one without filters.
TEST_F(FilterCodecsTest, OtherReadersSeeTheSameImages) {
  std::vector<FilterCase> cases = MakeCases();
  // Cases in front of this index have to come back exactly; those added behind it lose some
  // detail.
  const std::size_t lossless = cases.size();
  cases.push_back({"DCT", {GADCTFilterImp::Create(-1, kWidth, kHeight, 3, 95)}});
  cases.push_back({"gray DCT", {GADCTFilterImp::Create(-1, kWidth, kHeight, 1, 95)}, 1, 8});
  cases.push_back({"lossy JPX", {GAJPXFilterImp::Create(kWidth, kHeight, 3, 8, 1, false)}});
  cases.push_back({"lossy gray JPX", {GAJPXFilterImp::Create(kWidth, kHeight, 1, 8, 1, false)}, 1, 8});

  const GADict pages(doc_, kGAIndirect);
  const GAArray kids(doc_);
  const GAArray box(doc_, kGAIndirect);
  for (const int edge : {0, 0, kWidth, kHeight}) box.Append(GANumber(doc_, edge));
  // An image fills the unit square, so this scales it to the page of 61 by 47 points. At 72 dpi
  // one sample becomes one pixel and the renderer has nothing to interpolate.
  const std::string content = std::to_string(kWidth) + " 0 0 " + std::to_string(kHeight) + " 0 0 cm /I Do";
  const GAStream drawing(doc_, GADict(doc_), GBuffer(content), {});
  const auto addPage = [&](const FilterCase& test) {
    const GADict page(doc_, kGAIndirect), resources(doc_), images(doc_);
    images.Put("I"_name, AddImage(test, MakeImage(test.components, test.bits)));
    resources.Put("XObject"_name, images);
    page.Put("Type"_name, GAName(doc_, "Page"_name));
    page.Put("Parent"_name, pages);
    page.Put("MediaBox"_name, box);
    page.Put("Contents"_name, drawing);
    page.Put("Resources"_name, resources);
    kids.Append(page);
    // The count after appending is the page's number counted from 1, which is also the name of its
    // picture.
    return kids.GetCount();
  };
  for (const FilterCase& test : cases) addPage(test);
  std::map<std::pair<int, int>, int> plainPages;
  for (const FilterCase& test : cases) {
    // A missing key starts as 0, which no page has, so cases with the same layout share one plain
    // page. These follow all filtered pages, which keeps case i on page i + 1.
    int& number = plainPages[{test.components, test.bits}];
    if (number == 0) number = addPage({"", {}, test.components, test.bits});
  }
  pages.Put("Type"_name, GAName(doc_, "Pages"_name));
  // Filled in after the last page, when the count is final.
  pages.Put("Count"_name, GANumber(doc_, kids.GetCount()));
  pages.Put("Kids"_name, kids);
  doc_.GetRoot().Put("Pages"_name, pages);
  GADocSaveParams params;
  params.SetPathName(folder_ / "images.pdf");
  doc_.Save(params);
  // Ghostscript runs once qpdf has found the file sound. It can end with 0 in spite of complaints,
  // so its output is kept and has to be empty.
  const std::string command =
      "cd " + folder_.GetPath().GetNative() +
      " && qpdf --check images.pdf > log && gs -q -o %d.ppm -sDEVICE=ppmraw -r72 images.pdf > errors 2>&1";
  ASSERT_EQ(std::system(command.c_str()), 0) << ReadTestFile(folder_ / "log");
  EXPECT_EQ(ReadTestFile(folder_ / "errors"), "");

  for (std::size_t i = 0; i < cases.size(); ++i) {
    const int plainPage = plainPages[{cases[i].components, cases[i].bits}];
    const std::string plain = ReadTestFile(folder_ / (std::to_string(plainPage) + ".ppm"));
    const std::string filtered = ReadTestFile(folder_ / (std::to_string(i + 1) + ".ppm"));
    ASSERT_EQ(plain.size(), filtered.size()) << cases[i].name;
    // Three bytes for each pixel make 8601, and the header of the picture comes on top; an empty
    // or cut picture fails here.
    ASSERT_GT(plain.size(), 3u * kWidth * kHeight) << cases[i].name;
    double sum = 0;
    for (std::size_t at = 0; at < plain.size(); ++at) {
      sum += std::abs(static_cast<std::uint8_t>(plain[at]) - static_cast<std::uint8_t>(filtered[at]));
    }
    const double difference = sum / static_cast<double>(plain.size());
    // The mean difference per byte: 0 for lossless cases, up to 10 of 255 for the others.
    EXPECT_LE(difference, i < lossless ? 0 : 10) << cases[i].name << " " << i;
  }
}

TEST_F(FilterCodecsTest, EncodedDataGoThroughTheChainInOrder) {
  GMemoryInStream plain("ab", 2);
  // The first filter is applied first: "ab" becomes "6162>" in hexadecimal, and these five bytes
  // become "2DI*F4o~>" in base 85.
  const GTable<GAFilter> filters = {GAASCIIHexFilterImp::Create(), GAASCII85FilterImp::Create()};
  EXPECT_EQ(ReadAll(*Factory().CreateEncodingChain(plain, filters)), "2DI*F4o~>");
  plain.Rewind();
  const std::unique_ptr<GInStream> copy = Factory().CreateEncodingChain(plain, {});
  // Even without filters the caller gets a stream of its own. It is held by a unique_ptr, which
  // would otherwise delete the local variable.
  EXPECT_NE(copy.get(), &plain);
  EXPECT_EQ(ReadAll(*copy), "ab");
}

TEST_F(FilterCodecsTest, LZWDataAreWrittenAgainAsFlate) {
  OpenWith("9 0 obj << /Filter [ /AHx /LZWDecode ] /Length 19 >> stream\n800B6050220C0C8501>\nendstream endobj");
  const GAStream old = GAStream::FromObject(doc_.GetObject(9));
  GTable<GAFilter> filters;
  old.GetFilterChain(filters);
  // The data are read decoded and stored with the LZW filter alone, filters[1], which writes them
  // as Flate. The old dictionary is passed on, so its /Filter entry has to be replaced.
  doc_.GetRoot().Put("Data"_name, GAStream(doc_, old.GetDict(), *old.GetInStream(true), {filters[1]}));
  const std::string path = (folder_ / "flate.pdf").GetNative(), out = (folder_ / "out").GetNative();
  doc_.Save(GADocSaveParams(0, GPathName(path)));
  const std::string show =
      "qpdf --no-warn --show-object=" + std::to_string(doc_.GetRoot().Get("Data"_name).GetObjectNumber()) + " " + path;
  // The first command shows the dictionary, the second the decoded data, so one output holds both.
  // The exit code is not judged here, the text below is.
  EXPECT_NE(std::system(("(" + show + "; " + show + " --filtered-stream-data) > " + out).c_str()), -1);
  const std::string shown = ReadTestFile(GPathName(out));
  EXPECT_NE(shown.find("/Filter /FlateDecode"), std::string::npos) << shown;
  EXPECT_TRUE(shown.ends_with("\n-----A---B")) << shown;
}

TEST_F(FilterCodecsTest, FlateEncoderGivesUpTheBestPredictor) {
  const GAFilter best = GAFlateFilterImp::Create(15, 5);
  GMemoryInStream plain("ab", 2);
  // Encoding changes the filter itself: the predictor asked for is 15, but 1 is in force
  // afterwards, so parameters have to be read once the data have been encoded.
  ReadAll(*best.CreateEncodingStream(plain));
  EXPECT_EQ(best.GetImp()->AsFlate()->predictor, 1);
}

TEST_F(FilterCodecsTest, JPXDecoderDescribesItsImage) {
  const GAFilter filter = GAJPXFilterImp::Create(kWidth, kHeight, 3, 8, 1, true);
  filter.SetColorSpace(16);
  const std::string samples = MakeImage(3, 8);
  GMemoryInStream plain(samples.data(), static_cast<std::int32_t>(samples.size()));
  GMemoryInStream coded(GBuffer(ReadAll(*filter.CreateEncodingStream(plain))));

  const GAFilter found = GAJPXFilterImp::CreateDefault();
  // The default filter knows nothing of the image. Making the decoder fills in its fields from the
  // coded data, before a sample has been read.
  const std::unique_ptr<GInStream> decoder = found.CreateDecodingStream(coded);
  const GAJPXFilterImp& jpx = *found.GetImp()->AsJPX();
  EXPECT_EQ(jpx.width, kWidth);
  EXPECT_EQ(jpx.height, kHeight);
  EXPECT_EQ(jpx.colors, 3);
  EXPECT_EQ(jpx.bitsPerComponent, 8);
  EXPECT_EQ(jpx.colorSpaceCode, 16);
  EXPECT_EQ(jpx.quality, 1);
  EXPECT_TRUE(jpx.encodeLosslessly);
  const auto* const image = dynamic_cast<GAJPXDecodeStream*>(decoder.get());
  ASSERT_TRUE(image);
  EXPECT_EQ(image->GetImageInfo()->components, 3);
}

}  // namespace
