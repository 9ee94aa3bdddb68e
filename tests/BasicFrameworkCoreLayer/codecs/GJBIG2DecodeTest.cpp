/*
 * Checks the JBIG2 decoder at two levels, the GJBIG2Decode stream and the JBIG2Stream and
 * arithmetic decoder beneath it. Small helpers put together segments byte by byte, so that a page
 * is a string made of a page segment and the regions drawn on it, with symbols optionally in
 * separate globals. The pictures are compared with those of the jbig2dec tool or with known bytes.
 * The stream delivers black as 0 while the layer below has black as 1, hence the inversions.
 * Damaged and exaggerated input must end early and keep what was drawn.
 */
#include "BasicFrameworkCoreLayer/codecs/GJBIG2Decode.h"

#include <vector>

#include "BasicFrameworkCoreLayer/codecs/GCCITTStream.h"
#include "BasicFrameworkCoreLayer/codecs/GDamageWatch.h"
#include "BasicFrameworkCoreLayer/codecs/JBIG2Stream.h"
#include "tests/BasicFrameworkCoreLayer/codecs/CodecTest.h"

namespace {

// Writes big-endian, as JBIG2 does: Number(3, 2) gives the bytes 0 and 3. At most 4 bytes make
// sense, as the shift must stay below 32 bits.
std::string Number(std::uint32_t value, int bytes = 4) {
  std::string result;
  while (bytes-- > 0) result += static_cast<char>(value >> (8 * bytes));
  return result;
}

// The values are the type numbers that stand in the segment headers.
enum SegmentType {
  kSymbols = 0,
  kText = 6,
  kPatterns = 16,
  kHalftone = 22,
  // Such a region is not drawn but kept for a later segment that refers to it.
  kKeptGeneric = 36,
  kGeneric = 38,
  kRefinement = 42,
  kPageInformation = 48
};

// The header holds the number, the type, the count of segments referred to in the upper three bits
// of a byte, their numbers, the page and the length of the data. Each character of uses is one
// segment number, so "\2" gives the count byte 0x20 and then 2. Symbols belong to page 0, which
// means all pages; everything else belongs to page 1.
std::string Segment(std::uint32_t number, SegmentType type, const std::string& data, const std::string& uses = "") {
  return Number(number) + Number(type, 1) + Number(static_cast<std::uint32_t>(uses.size()) << 5, 1) + uses +
         Number(type == kSymbols ? 0 : 1, 1) + Number(static_cast<std::uint32_t>(data.size())) + data;
}

std::string Page(std::uint32_t width, std::uint32_t height) {
  // Behind the size come two resolutions, a byte of flags and two bytes for stripes. All are zero,
  // so the page starts out white and regions are added by "or".
  return Segment(1, kPageInformation, Number(width) + Number(height) + Number(0) + Number(0) + Number(0, 3));
}

std::string Region(std::uint32_t width, std::uint32_t height, std::uint32_t x, std::uint32_t y) {
  // The last byte chooses how the region combines with the page; 0 is "or".
  return Number(width) + Number(height) + Number(x) + Number(y) + Number(0, 1);
}

// Bits given as digits; blanks are for the eye.
std::string Bits(const std::string& digits) {
  std::string result;
  int count = 0;
  for (const char digit : digits) {
    if (digit == ' ') continue;
    // A new zero byte starts with each eighth digit, so the last one is padded with zeros: "1110
    // 100" becomes 0xE8.
    if (count++ % 8 == 0) result += '\0';
    // The first digit goes to the highest bit. count has already moved on, hence the 1 taken off.
    if (digit == '1') result.back() |= static_cast<char>(0x80 >> ((count - 1) % 8));
  }
  return result;
}

// A dictionary with one symbol, an arrow of 8 by 8 pixels.
const std::string kArrow("\x18\x3C\x7E\xFF\x18\x18\x18\x18", 8);
// Flags of 1 choose Huffman codes. The prefix 1110 announces three more bits, counted from 4 for
// heights and from 3 for widths, so 100 gives 4 + 4 = 8 and 101 gives 3 + 5 = 8. The closing run
// lengths say that 0 symbols are held back and then 1 is exported.
const std::string kGlobals = Segment(0, kSymbols,
                                     Number(1, 2) + Number(1) + Number(1) +
                                         Bits("1110 100"   // height 8
                                              "1110 101"   // width 8
                                              "111111"     // no more of this height
                                              "0 0000") +  // not compressed
                                         kArrow +
                                         Bits("0 0000 0 0001"));  // all are for use

// The arrow twice, at (3, 2) and (11, 2).
const std::string kArrows =
    Page(25, 12) + Segment(2, kText,
                           Region(25, 12, 0, 2) + Number(0x0011, 2) + Number(0, 2) + Number(2) +
                               Bits("0000 0001" + std::string(33 * 4, '0') + "0") +  // the symbol's code is 0
                               Bits("0 0"                                            // row 0
                                    "00 0000011 0"                                   // column 3
                                    "00 1 0"                                         // one column on from 10
                                    "01"),                                           // no more in this row
                           std::string(1, 0));

std::string Decode(const std::string& page, const std::string* globals = nullptr) {
  // Blocks of 7 bytes do not fit the rows of these pages, so reads also begin and end inside a
  // row.
  GJBIG2Decode decode(Over(page), globals ? Over(*globals) : nullptr);
  return ReadRest(decode, 7);
}

std::string Invert(std::string bits) {
  for (char& byte : bits) byte = static_cast<char>(~byte);
  return bits;
}

TEST(GJBIG2Decode, DrawsWithTheSymbolsOfTheGlobals) {
  const ToolFolder folder;
  folder.Write("globals", kGlobals);
  folder.Write("page", kArrows);
  ASSERT_TRUE(folder.Run("jbig2dec -t pbm -o pixels globals page"));
  const std::string file = folder.Read("pixels");
  // 25 pixels take 4 bytes in each of the 12 rows. Counting from the end of the file leaves out
  // the header of the tool.
  const std::string expected = Invert(file.substr(file.size() - 4 * 12));
  // Row 5 of the page is row 3 of the arrows, their widest: 3 white pixels, twice 8 black ones, 6
  // white ones and 7 bits of padding. This makes sure that the tool has drawn something.
  EXPECT_EQ(expected.substr(4 * 5, 4), Invert(Bits("000 11111111 11111111 000000 0000000")));
  EXPECT_EQ(Decode(kArrows, &kGlobals), expected);
  // Without the globals the text has no symbols to draw with; the page stays white and nothing is
  // thrown.
  EXPECT_EQ(Decode(kArrows), std::string(4 * 12, '\xFF'));
}

TEST(GJBIG2Decode, ClonesAndRewindsWithoutItsSources) {
  std::string pixels;
  for (int i = 0; i < 200 * 13; ++i) pixels += static_cast<char>(i * i / 50);
  GCCITTEncode encode(Over(pixels), {.k = -1, .columns = 100, .blackIs1 = true});
  // The flag 1 says that the region is fax-coded, which is why the output of the fax encoder can
  // stand in it as it is.
  auto source = Over(Page(100, 200) + Segment(2, kGeneric, Region(100, 200, 0, 0) + Number(1, 1) + ReadRest(encode)));
  GJBIG2Decode decode(*source);
  // The decoder was given only a reference, so it must have taken what it needs by now.
  source.reset();
  // 100 columns fill 12 bytes and 4 bits. The low half of each thirteenth byte is padding, which
  // is white in the decoded page whatever the source held.
  for (std::size_t i = 12; i < pixels.size(); i += 13) pixels[i] &= '\xF0';
  const std::string expected = Invert(pixels);
  // Stops inside a row, as 700 = 53 * 13 + 11.
  EXPECT_EQ(decode.Skip(700), 700);
  const std::unique_ptr<GInStream> clone = decode.Clone();
  EXPECT_TRUE(ReadRest(decode) == expected.substr(700));
  EXPECT_TRUE(ReadRest(*clone, 1) == expected.substr(700));
  decode.Rewind();
  EXPECT_TRUE(ReadRest(decode, 1 << 20) == expected);
}

TEST(GJBIG2Decode, DeliversWhatWasDrawnBeforeTheDamage) {
  const std::string white(4 * 12, '\xFF');
  const struct {
    const char* name;
    std::string page;
    std::string pixels;
  } cases[] = {
      {"empty", "", ""},
      {"no page", kArrows.substr(Page(25, 12).size()), ""},
      {"only a page", Page(10, 2), std::string(4, '\xFF')},
      {"cut off", kArrows.substr(0, kArrows.size() - 9), white},
      {"no JBIG2 data behind the page", Page(25, 12) + "The quick brown fox jumps over the lazy dog", white},
      {"page of 2^61 bytes", Page(0xFFFFFFF0, 0xFFFFFFF0), ""},
      {"page of 4 GB", Page(1 << 17, 1 << 18), ""},
  };
  for (const auto& c : cases) EXPECT_EQ(Decode(c.page, &kGlobals), c.pixels) << c.name;
  // Nothing is read from the decoder here, so the error of the source has to come out of the
  // constructor.
  EXPECT_EQ(CodeOf([] { GJBIG2Decode(std::make_unique<FailingStream>(Page(10, 2))); }), GErrorCode::kReadFailed);
}

TEST(GJBIG2Decode, TellsWhoeverWatchesOfDamage) {
  // A line end behind the last segment is accepted in silence, while other bytes there and even
  // one missing byte are damage.
  const std::pair<std::string, bool> cases[] = {{kArrows, false},
                                                {kArrows + "\r\n", false},
                                                {kArrows + "more", true},
                                                {kArrows.substr(0, kArrows.size() - 1), true},
                                                {kArrows.substr(0, kArrows.size() - 9), true}};
  for (const auto& [page, isDamaged] : cases) {
    const GDamageWatch watch;
    Decode(page, &kGlobals);
    EXPECT_EQ(watch.HasSeenDamage(), isDamaged) << page.size();
  }
}

std::span<const std::uint8_t> AsBytes(const std::string& data) {
  // The span does not own the bytes, so the string has to outlive its use; a temporary lasts until
  // the end of the full expression.
  return {reinterpret_cast<const std::uint8_t*>(data.data()), data.size()};
}

// Goes past the stream class and gives the rows as the bitmap holds them, with black as 1, the way
// jbig2dec writes them to its files.
std::string Draw(const std::string& page, const std::string& globals = "") {
  JBIG2Stream stream;
  stream.ReadGlobals(AsBytes(globals));
  const JBIG2Bitmap bitmap = stream.ReadPage(AsBytes(page));
  std::string rows;
  for (std::int32_t y = 0; y < bitmap.GetHeight(); ++y) {
    rows.append(reinterpret_cast<const char*>(bitmap.GetRow(y)), static_cast<std::size_t>(bitmap.GetRowBytes()));
  }
  return rows;
}

TEST(JBIG2ArithmeticDecoder, ReadsTheSequenceOfTheStandard) {
  // The two zero bytes are added as a string of their own, because the literal would end at the
  // first of them.
  const std::string coded = "\x84\xC7\x3B\xFC\xE1\xA1\x43\x04\x02\x20" + std::string(2, 0) +
                            "\x41\x0D\xBB\x86\xF4\x31\x7F\xFF\x88\xFF\x37\x47\x1A\xDB\x6A\xDF\xFF\xAC";
  const std::string plain(
      "\x00\x02\x00\x51\x00\x00\x00\xC0\x03\x52\x87\x2A\xAA\xAA\xAA\xAA"
      "\x82\xC0\x20\x00\xFC\xD7\x9E\xF6\xBF\x7F\xED\x90\x4F\x46\xA3\xBF",
      32);
  JBIG2ArithmeticDecoder decoder(AsBytes(coded));
  // A single context serves all 256 bits, so an error in how it adapts would spoil the bits after
  // it.
  std::uint8_t context = 0;
  for (const char byte : plain) {
    unsigned decoded = 0;
    // The first bit decoded is the highest of its byte.
    for (int i = 0; i < 8; ++i) decoded = decoded << 1 | decoder.Decode(context);
    ASSERT_EQ(decoded, static_cast<std::uint8_t>(byte));
  }
}

TEST(JBIG2ArithmeticDecoder, MakesUpWhatWritersLeaveOut) {
  // The last byte is known not to be FF, a value after which the decoder treats the next byte in a
  // special way.
  const std::string coded = Noise(40) + '\1';
  std::string whole = coded;
  // Bytes that the data lack have to decode as if these pairs had followed.
  for (int i = 0; i < 5000; ++i) whole += "\xFF\x7F";
  JBIG2ArithmeticDecoder decoder(AsBytes(coded)), other(AsBytes(whole));
  // Each decoder gets its own set of contexts, chosen by the three bits decoded last, so that the
  // states can only agree if every step did.
  std::uint8_t contexts[2][8] = {};
  unsigned before = 0;
  for (int i = 0; i < 50000; ++i) {
    const unsigned bit = decoder.Decode(contexts[0][before]);
    ASSERT_EQ(bit, other.Decode(contexts[1][before])) << i;
    before = (before << 1 | bit) & 7;
  }
}

// Any bytes are arithmetic-coded pixels, so noise tells whether two decoders agree. The noise for symbols and text was
// chosen because it gives some.
TEST(JBIG2Stream, DrawsWhatJbig2decDoes) {
  // Pairs of signed offsets, x before y, for the pixels of a template that can be moved: 3, FF is
  // three to the right and one up. The first list has the usual places, the second unusual ones.
  const std::string places("\3\xFF\xFD\xFF\2\xFE\xFE\xFE", 8), others("\5\xFC\xF8\0\xFF\xFA\2\xFE", 8);
  const std::string refinedPlaces("\xFF\xFF\xFF\xFF", 4), otherRefinedPlaces("\xFE\xFD\3\2", 4);
  const std::string region = Region(70, 50, 3, 1), noise = Noise(1500);
  std::vector<std::string> pages;
  // Bit 0 would mean fax coding and stays clear. Bits 1 and 2 choose the template and bit 3 the
  // shortcut for repeated rows.
  for (int flags = 0; flags < 16; flags += 2) {
    // Template 0 has four movable pixels of two bytes each, the others just one.
    const std::size_t count = flags & 6 ? 2 : 8;
    const std::string usual = flags & 4 ? "\2\xFF" : places.substr(0, count);
    for (const std::string& free : {usual, others.substr(0, count)}) {
      pages.push_back(Segment(2, kGeneric, region + Number(static_cast<std::uint32_t>(flags), 1) + free + noise));
    }
  }
  const std::string picture = pages[0];
  for (const char* flags : {"\0", "\1", "\2"}) {
    for (const std::string& free : {refinedPlaces, otherRefinedPlaces}) {
      // With flags of 1 the template has no movable pixels, so no places may be written. The flags
      // are copied by length because the first of them is a zero byte.
      pages.push_back(
          picture + Segment(3, kRefinement,
                            Region(60, 40, 0, 0) + std::string(flags, 1) + (*flags == 1 ? "" : free) + Noise(1500, 5)));
    }
  }
  // Patterns are 5 by 4 pixels, and 11 is the highest index, which makes 12 of them.
  const std::string patterns = Segment(2, kPatterns, std::string(1, 0) + "\5\4" + Number(11) + noise);
  for (const std::uint32_t flags : {0x00u, 0x22u, 0x24u, 0x26u, 0x08u}) {
    // The grid has 14 by 12 cells and its numbers count 256ths of a pixel. It starts at x = -4, y
    // = 9 and steps by 4.5 and 1.1875, so it is tilted and partly outside the region.
    pages.push_back(patterns + Segment(3, kHalftone,
                                       region + Number(flags, 1) + Number(14) + Number(12) + Number(0xFFFFFC00) +
                                           Number(0x900) + Number(0x480, 2) + Number(0x130, 2) + Noise(900, 3),
                                       "\2"));
  }
  const std::string symbol = Segment(2, kSymbols, Number(0, 2) + places + Number(1) + Number(1) + Noise(300, 30447));
  // Goes through the reference corner in bits 4 and 5, transposition in bit 6 and the way of
  // combining in bits 7 and 8.
  for (std::uint32_t flags = 0; flags < 0x200; flags += 0x10) {
    if ((flags & 0x180) == 0x080) continue;  // "and" leaves all white
    pages.push_back(symbol +
                    Segment(3, kText, Region(64, 48, 0, 0) + Number(flags, 2) + Number(2) + Noise(300, 95041), "\2"));
    // Adding 2 to the flags turns on refinement of symbols, which needs places for its own movable
    // pixels.
    pages.push_back(symbol +
                    Segment(3, kText,
                            Region(64, 48, 0, 0) + Number(flags | 2, 2) + refinedPlaces + Number(1) + Noise(120, 21713),
                            "\2"));
  }

  const ToolFolder folder;
  for (std::size_t i = 0; i < pages.size(); ++i) {
    pages[i] = Page(80, 60) + pages[i];
    folder.Write(std::to_string(i), pages[i]);
  }
  // A page on which the tool fails must not stop the loop, so its status is dropped; a file that
  // is missing or too short shows up in the size check below.
  ASSERT_TRUE(folder.Run("for i in *; do jbig2dec -q -e -t pbm -o $i.pbm $i || true; done"));
  std::size_t drawn = 0;
  for (std::size_t i = 0; i < pages.size(); ++i) {
    const std::string file = folder.Read(std::to_string(i) + ".pbm");
    ASSERT_GT(file.size(), 600u) << i;
    // 80 by 60 pixels are 10 * 60 = 600 bytes behind the header.
    const std::string expected = file.substr(file.size() - 600);
    drawn += expected != std::string(600, 0);
    EXPECT_TRUE(Draw(pages[i]) == expected) << i;
  }
  // Two blank pages agree too, so the comparison says little unless most of the pages show
  // something.
  EXPECT_GT(drawn, pages.size() * 3 / 4);  // some symbols lie outside
}

TEST(JBIG2Stream, RefinesRegionsThatWereKept) {
  const std::string noise = Noise(1500), data = Region(64, 50, 8, 4) + std::string("\6\2\xFF", 3) + noise;
  const std::string refinement = Region(64, 50, 8, 4) + "\1" + Noise(1500, 9);
  // A kept region leaves the page white as long as nothing refers to it.
  EXPECT_EQ(Draw(Page(80, 60) + Segment(2, kKeptGeneric, data)), std::string(600, 0));
  // With no segment named, the refinement starts from what is already on the page.
  const std::string direct = Draw(Page(80, 60) + Segment(2, kGeneric, data) + Segment(3, kRefinement, refinement));
  // Here it names segment 2 and starts from the kept bitmap instead.
  const std::string kept =
      Draw(Page(80, 60) + Segment(2, kKeptGeneric, data) + Segment(3, kRefinement, refinement, "\2"));
  EXPECT_NE(kept, std::string(600, 0));
  EXPECT_NE(kept, direct);  // which has the first picture below
}

// A hundred bytes must not keep anybody for long.
TEST(JBIG2Stream, DoesNoMoreThanTheDataAreWorth) {
  // Every region claims 100 million pixels, or 12.5 MB, for very few bytes of data.
  const std::string region = Region(10000, 10000, 0, 0);
  std::string fax;
  for (std::uint32_t i = 2; i < 20; ++i) fax += Segment(i, kGeneric, region + "\1" + "\x10\x01\x80");
  // In turn these are a huge bitmap with little data, many huge fax regions, and counts of text
  // symbols, patterns and new symbols near 2^32. Work bound to the claimed sizes instead of the
  // data would take very long.
  const std::string pages[] = {
      Segment(2, kGeneric, region + std::string(1, 0) + "\3\xFF\xFD\xFF\2\xFE\xFE\xFE" + Noise(20)),
      fax,
      kGlobals + Segment(2, kText, region + Number(0x0011, 2) + Number(0, 2) + Number(0xFFFFFFFF) + Noise(90), "\0"),
      Segment(2, kPatterns, std::string(1, 0) + "\xFF\xFF" + Number(0xFFFFFFFF) + Noise(90)),
      Segment(2, kSymbols, std::string(2, 0) + Noise(8) + Number(1) + Number(0xFFFFFFFF) + Noise(90)),
  };
  for (const std::string& page : pages) {
    // The picture is ignored; what counts is that each call returns soon and without an exception.
    JBIG2Stream().ReadPage(AsBytes(Page(10000, 10000) + page));
  }
}

}  // namespace
