/*
 * Tests the coder and decoder for CCITT fax data. The broad test sends generated pixels through
 * both Ghostscript and the streams here, and compares the results in both directions. The smaller
 * ones use a few rows of 10 pixels or the generated ones to settle where decoding ends, what
 * damage does, and how streams clone and rewind. Pixels are packed eight to a byte with the first
 * in the highest bit, and a row begins with a new byte.
 */
#include "BasicFrameworkCoreLayer/codecs/GCCITTStream.h"

#include <vector>

#include "tests/BasicFrameworkCoreLayer/codecs/CodecTest.h"

namespace {

std::string Decode(const std::string& data, const GCCITTParameters& parameters) {
  GCCITTDecode decode(Over(data), parameters);
  return ReadRest(decode);
}

std::string Encode(const std::string& pixels, const GCCITTParameters& parameters) {
  GCCITTEncode encode(Over(pixels), parameters);
  return ReadRest(encode);
}

// Rows with runs of every length up to the longest codes, in both colours, then rows like their neighbours, as drawings
// have them. Bits behind the last pixel are 1.
std::string MakePixels(std::int32_t columns) {
  std::vector<bool> row(static_cast<std::size_t>(columns));
  std::string pixels;
  const auto add = [&] {
    const std::size_t start = pixels.size();
    // The row starts as all ones and only the zeros are cleared, which leaves the bits behind the
    // last pixel at 1.
    pixels.append((row.size() + 7) / 8, '\xFF');
    for (std::size_t i = 0; i < row.size(); ++i) {
      // Pixel 10 lies in the row's second byte under the mask 0x80 >> 2 = 0x20.
      if (!row[i]) pixels[start + i / 8] &= static_cast<char>(~(0x80 >> (i & 7)));
    }
  };
  std::size_t at = 0;
  bool colour = true;
  // Lengths grow by one up to 70 and then by 31, so 101 and 132 come next.
  for (std::int32_t length = 0; length < columns; length += length < 70 ? 1 : 31) {
    for (std::int32_t i = 0; i < length; ++i) {
      row[at++] = colour;
      // A run that reaches the row's end goes on in the next row. What is left unfinished after
      // the loop is not added but serves as the start for the rows below.
      if (at < row.size()) continue;
      add();
      at = 0;
    }
    if (length % 3 != 0) colour = !colour;
  }
  // A fixed seed gives the same pixels on each run; the unsigned product may wrap.
  std::uint32_t seed = 7;
  for (int i = 0; i < 60; ++i) {
    for (int change = 0; change < 12; ++change) {
      seed = seed * 1664525 + 1013904223;
      // Each of the 12 changes flips up to 7 pixels and stops at the row's end, so a row stays
      // close to the one above it.
      const std::size_t from = (seed >> 8) % row.size();
      for (std::size_t k = from; k < std::min(from + (seed >> 4 & 7), row.size()); ++k) row[k] = !row[k];
    }
    add();
    // After every tenth row the next one starts from a plain row, in turn all ones and all zeros,
    // so that the changes do not pile up into noise.
    if (i % 10 == 0) row.assign(row.size(), i % 20 == 0);
  }
  return pixels;
}

// Ghostscript's filters take the same parameters: for every combination they must read ours and write the same bytes.
// One they write their own way: mixed rows without end-of-line codes then lack the bit that tells a row's coding.
TEST(GCCITT, WritesAndReadsWhatGhostscriptDoes) {
  // Longer than 2560, the longest run that a single code can give, and no multiple of 8: a row
  // takes 663 bytes with 3 bits left over.
  const std::int32_t columns = 5301;
  const std::string pixels = MakePixels(columns);
  const std::int32_t rows = static_cast<std::int32_t>(pixels.size() / ((columns + 7) / 8));
  const ToolFolder folder;
  folder.Write("pixels", pixels);
  std::vector<GCCITTParameters> kinds;
  std::ostringstream program;
  // PostScript spells its booleans true and false, not 1 and 0.
  program << std::boolalpha;
  for (const std::int32_t k : {-1, 0, 4}) {
    // Each bit switches one parameter, which makes 16 combinations for each k and 48 in all.
    for (int bits = 0; bits < 16; ++bits) {
      const std::size_t i = kinds.size();
      const bool endOfBlock = (bits & 4) != 0;
      // The number of rows is given just where no end-of-block marker will tell the end.
      const GCCITTParameters p{k,          (bits & 1) != 0, (bits & 2) != 0, columns, endOfBlock ? 0 : rows,
                               endOfBlock, (bits & 8) != 0};
      kinds.push_back(p);
      folder.Write("ours" + std::to_string(i), Encode(pixels, p));
      // Each piece of the program does two things: it codes the pixels into a file of its own, and
      // it decodes what was written here into another.
      program << "/parameters << /K " << p.k << " /EndOfLine " << p.endOfLine << " /EncodedByteAlign "
              << p.encodedByteAlign << " /Columns " << p.columns << " /Rows " << p.rows << " /EndOfBlock "
              << p.endOfBlock << " /BlackIs1 " << p.blackIs1 << " >> def /buffer " << pixels.size() << " string def\n"
              << "(coded" << i << ") (w) file parameters /CCITTFaxEncode filter dup "
              << "(pixels) (r) file buffer readstring pop writestring closefile\n"
              << "(decoded" << i << ") (w) file dup "
              << "(ours" << i << ") (r) file parameters /CCITTFaxDecode filter buffer readstring pop writestring "
              << "closefile\n";
    }
  }
  folder.Write("program.ps", program.str());
  // Without -dNOSAFER Ghostscript would refuse to open the files.
  ASSERT_TRUE(folder.Run("gs -q -dNOSAFER -dNODISPLAY -dBATCH program.ps")) << folder.Read("log");
  for (std::size_t i = 0; i < kinds.size(); ++i) {
    const GCCITTParameters& p = kinds[i];
    const std::string ours = folder.Read("ours" + std::to_string(i));
    if (p.k <= 0 || p.endOfLine) {
      EXPECT_TRUE(ours == folder.Read("coded" + std::to_string(i))) << "combination " << i;
    }
    EXPECT_TRUE(Decode(ours, p) == pixels) << "combination " << i;
    std::string decoded = folder.Read("decoded" + std::to_string(i));
    // Sets the unused bits of each row to 1 as in the generated pixels: 5301 % 8 is 5, and 0xFF >>
    // 5 covers the last 3 bits.
    for (std::size_t end = (columns + 7) / 8; end <= decoded.size(); end += (columns + 7) / 8) {
      decoded[end - 1] |= 0xFF >> columns % 8;
    }
    EXPECT_TRUE(decoded == pixels) << "combination " << i;
  }
}

// Two rows of 10 pixels: 3 black ones from the third on; the same again. Then the end-of-block marker.
const std::string kGroup4("\x2F\x78\x00\x80\x08", 5);

TEST(GCCITTDecode, EndsWhereTheDataOrTheRowsDo) {
  // Ten pixels take two bytes: zeros for the three black ones, ones for the rest and for the six
  // unused bits.
  const std::string row = "\xC7\xFF";
  const std::string white = "\xFF\xFF";
  // A marker ends the data even behind more rows than announced, while without one the number
  // counts. Rows missing before a marker are added in white, though not up to a huge number. Data
  // that are cut off still give the row they broke off in, but no more rows after it.
  const struct {
    const char* name;
    std::string data;
    std::int32_t rows;
    std::string pixels;
    bool endOfBlock = true;
  } cases[] = {
      {"marker, rows not given", kGroup4, 0, row + row},
      {"marker before the last row", kGroup4, 4, row + row + white + white},
      {"marker long before it", kGroup4, 0x7FFFFFFF, row + row},
      {"more rows than the number, then a marker", kGroup4, 1, row + row},
      {"more rows than the number, which counts", kGroup4, 1, row, false},
      {"no marker, but what is no row", "\x2F\x78\x0F\xFF\xFF", 2, row + row},
      {"no marker, only fill bits", kGroup4.substr(0, 2), 0, row + row},
      {"cut off in the second row", "\x2F\x64", 5, row + row},
      {"cut off in the first row", "\x2F", 5, white},
      {"empty", "", 5, ""},
      {"nothing but zeros", std::string(100000, 0), 0, ""},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(Decode(c.data, {.k = -1, .columns = 10, .rows = c.rows, .endOfBlock = c.endOfBlock}), c.pixels) << c.name;
  }
}

// Whether rows begin with end-of-line codes the data tell, whatever the parameters say; also when rows begin with
// bytes.
TEST(GCCITTDecode, FindsEndOfLineCodesByItself) {
  const std::int32_t columns = 3000;
  const std::string pixels = MakePixels(columns);
  for (const std::int32_t k : {-1, 0}) {
    for (const bool aligned : {false, true}) {
      for (const bool marked : {false, true}) {
        const std::string data =
            Encode(pixels, {.k = k, .endOfLine = marked, .encodedByteAlign = aligned, .columns = columns});
        // The parameter says the opposite of what was written, so the decoder can succeed only by
        // looking at the data.
        EXPECT_TRUE(Decode(data, {.k = k, .endOfLine = !marked, .encodedByteAlign = aligned, .columns = columns}) ==
                    pixels)
            << k << aligned << marked;
      }
    }
  }
}

TEST(GCCITTDecode, DeliversTheRowsBeforeDamageThenThrows) {
  GCCITTDecode decode(Over("\x2F\x40\x7F\xFF\xFF"), {.k = -1, .columns = 10});
  GBuffer out;
  // The intact first row is delivered although more was asked for; the error waits for the next
  // call.
  EXPECT_EQ(decode.Read(out, 100), 2);
  // Twice, because a failed stream must go on failing and not pass for one that has ended.
  for (int i = 0; i < 2; ++i) {
    try {
      decode.Read(out, 100);
      ADD_FAILURE();
    } catch (const GSimpleException& error) {
      EXPECT_EQ(error.GetCode(), GErrorCode::kTIFF);
    }
  }
  // A width of zero is refused when reading, not when the stream is made.
  GCCITTDecode narrow(Over(kGroup4), {.columns = 0});
  EXPECT_THROW(narrow.Read(out, 1), GSimpleException);
}

TEST(GCCITTDecode, ClonesAndRewindsInsideARow) {
  const std::int32_t columns = 3000;
  const std::string pixels = MakePixels(columns);
  for (const std::int32_t k : {-1, 0, 4}) {
    const GCCITTParameters parameters{.k = k, .columns = columns};
    GCCITTDecode decode(Over(Encode(pixels, parameters)), parameters);
    // A row takes 375 bytes, so 10000 is 26 whole rows and 250 bytes of the next.
    ASSERT_EQ(decode.Skip(10000), 10000);
    const std::unique_ptr<GInStream> clone = decode.Clone();
    // The original is read to its end first, which must not move the clone.
    EXPECT_TRUE(ReadRest(decode, 1) == pixels.substr(10000));
    EXPECT_TRUE(ReadRest(*clone, 100000) == pixels.substr(10000));
    clone->Rewind();
    EXPECT_TRUE(ReadRest(*clone, 700) == pixels);
  }
}

TEST(GCCITTEncode, CodesWholeRowsOnly) {
  const std::string row = "\xC7\xFF";
  const GCCITTParameters open{.k = -1, .columns = 10};
  // Without a number of rows, the single byte of a third row is left out and the data end as after
  // two rows.
  EXPECT_EQ(Encode(row + row + "\xC7", open), kGroup4);
  GCCITTEncode encode(Over(row + row), open);
  ReadRest(encode);
  encode.Rewind();
  EXPECT_EQ(ReadRest(encode, 1), kGroup4);
  // With three rows announced, the same unfinished row is an error.
  EXPECT_THROW(Encode(row + row + "\xC7", {.k = -1, .columns = 10, .rows = 3}), GSimpleException);
}

}  // namespace
