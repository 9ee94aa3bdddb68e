/*
 * Holds the encoders against another program. One string is coded in many ways, each result
 * becomes a stream object of a single PDF put together by hand, and qpdf has to turn each of them
 * back into the same bytes. Filter entry and coded bytes travel together as a case, whose index
 * gives the object number and the name of the output file.
 */
#include "tests/BasicFrameworkCoreLayer/codecs/CodecTest.h"

#include "BasicFrameworkCoreLayer/codecs/GASCII85Stream.h"
#include "BasicFrameworkCoreLayer/codecs/GFlateStream.h"
#include "BasicFrameworkCoreLayer/codecs/GHexStream.h"
#include "BasicFrameworkCoreLayer/codecs/GPNGPredictor.h"
#include "BasicFrameworkCoreLayer/codecs/GRunLengthStream.h"
#include "BasicFrameworkCoreLayer/codecs/GTIFFPredictor.h"
#include "tests/BasicFrameworkCoreLayer/codecs/LZWCoder.h"

namespace {

template <class Stream, class... Arguments>
std::string Encoded(const std::string& data, Arguments... arguments) {
  Stream stream(MemoryStream(data), arguments...);
  return ReadRest(stream);
}

std::string Parameters(int predictor, int columns, int colors, int bits) {
  return " /DecodeParms <</Predictor " + std::to_string(predictor) + " /Columns " + std::to_string(columns) +
         " /Colors " + std::to_string(colors) + " /BitsPerComponent " + std::to_string(bits) + ">>";
}

// What the encoders write (and the coder that the tests of LZW use), another reader of PDF must decode.
TEST(Filters, OtherProgramsReadWhatIsWritten) {
  // 4800 bytes divide evenly into all rows used below: 150, 100, 50 and 5 bytes for the shapes,
  // and 6 to 96 bytes for the TIFF predictor.
  const std::string data = Noise(3000, 9, 3) + std::string(500, '\0') + Noise(1300);  // whole rows for all
  struct Case {
    std::string filter, coded;
  };
  // An early change is the default in PDF, so only the other kind of LZW needs a parameter.
  std::vector<Case> cases = {{"/ASCIIHexDecode", Encoded<GHexEncode>(data, true)},
                             {"/ASCII85Decode", Encoded<GASCII85Encode>(data)},
                             {"/RunLengthDecode", Encoded<GRunLengthEncode>(data)},
                             {"/LZWDecode", CompressLZW(data, true)},
                             {"/LZWDecode /DecodeParms <</EarlyChange 0>>", CompressLZW(data, false)},
                             {"/FlateDecode", Encoded<GFlateEncode>(data)}};
  // The last shape ends inside a byte: 33 bits take 5 bytes.
  const struct { int columns, colors, bits; } shapes[] = {{50, 3, 8}, {25, 4, 8}, {25, 1, 16}, {33, 1, 1}};
  for (const auto& s : shapes) {
    const std::string rows[] = {Encoded<GPNGNoneEncode>(data, s.columns, s.colors, s.bits),
                                Encoded<GPNGSubEncode>(data, s.columns, s.colors, s.bits),
                                Encoded<GPNGUpEncode>(data, s.columns, s.colors, s.bits),
                                Encoded<GPNGAvgEncode>(data, s.columns, s.colors, s.bits),
                                Encoded<GPNGPaethEncode>(data, s.columns, s.colors, s.bits)};
    // PDF numbers the PNG predictors from 10 to 14 as None, Sub, Up, Average and Paeth, so the
    // rows above must keep this order.
    for (int i = 0; i < 5; ++i)
      cases.push_back(
          {"/FlateDecode" + Parameters(10 + i, s.columns, s.colors, s.bits), Encoded<GFlateEncode>(rows[i])});
  }
  for (const int bits : {1, 2, 4, 8, 16}) {
    // 16 pixels of 3 colours make 48 samples, which fill whole bytes even with 1 bit each.
    const std::string rows = Encoded<GTIFFPred2Encode>(data, 16, 3, bits);  // without bits behind the last pixel
    cases.push_back({"/FlateDecode" + Parameters(2, 16, 3, bits), Encoded<GFlateEncode>(rows)});
  }

  std::string file =
      "%PDF-1.4\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n2 0 obj <</Type /Pages /Kids [] /Count 0>> endobj\n";
  std::string commands;
  for (std::size_t i = 0; i < cases.size(); ++i) {
    // Objects 1 and 2 are the catalog and the page tree, so case 0 becomes object 3.
    const std::string number = std::to_string(i + 3);
    file += number + " 0 obj <</Length " + std::to_string(cases[i].coded.size()) + " /Filter " + cases[i].filter +
            ">>\nstream\n" + cases[i].coded + "\nendstream endobj\n";
    // Semicolons let the next command run although qpdf reports a warning for each one.
    commands +=
        "qpdf --decode-level=all --filtered-stream-data --show-object=" + number + " file.pdf > " + number + "; ";
  }
  const ToolFolder folder;
  folder.Write("file.pdf", file + "trailer <</Root 1 0 R /Size " + std::to_string(cases.size() + 3) + ">>\n%%EOF\n");
  // The result is not checked for that reason; the comparison of the bytes decides.
  folder.Run(commands);  // there is no cross-reference table, and qpdf says so
  // Comparing inside EXPECT_TRUE keeps thousands of binary bytes out of a failure's message, which
  // shows the filter and the start of the log instead.
  for (std::size_t i = 0; i < cases.size(); ++i)
    EXPECT_TRUE(folder.Read(std::to_string(i + 3)) == data) << cases[i].filter << "\n"
                                                            << folder.Read("log").substr(0, 500);
}

}  // namespace
