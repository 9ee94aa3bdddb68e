/*
 * Builds small JPX files in memory, box by box, and checks what the parser reports about them and
 * which code stream it hands out. The builders nest: numbers go into boxes, boxes into a file, and
 * one helper runs the parser and turns its outcome into a string that tables can compare. The
 * later tests go the other way, writing a header from an image description, appending a code
 * stream and reading both back. The last one also runs the OpenJPEG command line tools, which must
 * be installed.
 */
#include "BasicFrameworkCoreLayer/codecs/GJPXParser.h"

#include "BasicFrameworkCoreLayer/codecs/GJPXTileParts.h"
#include "tests/BasicFrameworkCoreLayer/codecs/CodecTest.h"

namespace {

// Puts the most significant byte first and drops what does not fit: 300 in 2 bytes gives 0x01
// 0x2C.
std::string BigEndian(std::uint64_t value, int bytes = 4) {
  std::string result;
  while (bytes-- > 0) result += static_cast<char>(value >> (8 * bytes));
  return result;
}

// The length counts its own 4 bytes and the 4 of the type, so "code" makes a box of length 12.
std::string Box(const std::string& type, const std::string& content) {
  return BigEndian(content.size() + 8) + type + content;
}

// Height comes before width. The depth byte holds the bits less one, with the sign in its top bit,
// so both 7 and 0x87 mean 8 bits; 255 leaves the depths to a "bpcc" box.
std::string ImageHeader(int depth = 7) {
  return Box("ihdr", BigEndian(20) + BigEndian(30) + BigEndian(3, 2) + BigEndian(static_cast<std::uint64_t>(depth), 1) +
                         "\7" + std::string(2, 0));
}

// The main brand is "jpx "; "jp2 " stands only in the list of compatible brands after it.
const std::string kStart = Box("jP  ", "\r\n\x87\n") + Box("ftyp", "jpx " + BigEndian(0) + "xxxxjp2 ");
const std::string kCodeStream = Box("jp2c", "code");

// Gives "invalid" for a file that is refused as a whole and "none" where no code stream is handed
// out. The image is copied out before either check, while the parser that owns it still lives.
std::string Parse(const std::string& file, GJPXImageInfo* image = nullptr) {
  GJPXParser parser(*Over(file));
  if (image) *image = *parser.GetImageInfo();
  if (!parser.IsValid()) return "invalid";
  const std::unique_ptr<GInStream> codeStream = parser.TakeCodeStream();
  return codeStream ? ReadRest(*codeStream) : "none";
}

TEST(GJPXParser, FindsTheCodeStream) {
  const std::string palette = BigEndian(300, 2) + "\1\7" + std::string(300, 0);
  // A length of 0 runs to the end of the enclosing box or file. A length of 1 puts the real one in
  // 8 bytes after the type: 20 is 4 + 4 + 8 and the 4 bytes of "code". With two code streams the
  // later one wins.
  const struct {
    const char* name;
    std::string file;
    std::string codeStream;
  } cases[] = {
      {"usual", kStart + Box("jp2h", ImageHeader()) + kCodeStream, "code"},
      {"to the end of the file", kStart + BigEndian(0) + "jp2ccode and more", "code and more"},
      {"long length", kStart + BigEndian(1) + "jp2c" + BigEndian(20, 8) + "code more", "code"},
      {"last child without a length", kStart + Box("jp2h", ImageHeader() + BigEndian(0) + "xml text") + kCodeStream,
       "code"},
      {"two", kStart + kCodeStream + Box("free", "") + Box("jp2c", "other"), "other"},
      {"no signature", kCodeStream, "invalid"},
      {"wrong signature", Box("jP  ", "\n\n\n\n") + kCodeStream, "invalid"},
      {"empty", "", "invalid"},
      {"foreign brand", Box("jP  ", "\r\n\x87\n") + Box("ftyp", "mjp2" + BigEndian(0) + "mjp2") + kCodeStream, "none"},
      {"other compression", kStart + Box("jp2h", Box("ihdr", std::string(14, 0))) + kCodeStream, "none"},
      {"short header", kStart + Box("jp2h", Box("ihdr", "short")) + kCodeStream, "none"},
      {"depth of each component", kStart + Box("jp2h", ImageHeader(255) + Box("bpcc", "\7\7\3")) + kCodeStream, "code"},
      {"big palette", kStart + Box("jp2h", ImageHeader() + Box("pclr", palette)) + kCodeStream, "none"},
      {"signed palette", kStart + Box("jp2h", ImageHeader() + Box("pclr", BigEndian(1, 2) + "\1\x87x")) + kCodeStream,
       "none"},
  };
  for (const auto& c : cases) EXPECT_EQ(Parse(c.file), c.codeStream) << c.name;
}

TEST(GJPXParser, RefusesFalseLengths) {
  // These lengths are smaller than the box's own header, reach past the file or the parent box, or
  // leave too little content for the fields inside.
  const std::string files[] = {
      kStart + BigEndian(2) + "jp2c",
      kStart + BigEndian(100) + "jp2ccode",
      kStart + BigEndian(0xFFFFFFFF) + "jp2ccode",
      kStart + BigEndian(1) + "jp2c" + BigEndian(0, 8),
      kStart + BigEndian(1) + "jp2c" + BigEndian(~0ull, 8),
      kStart + BigEndian(1) + "jp2c",
      kStart + Box("jp2h", BigEndian(1) + "colr" + BigEndian(0, 8)),
      kStart + Box("jp2h", BigEndian(4) + "colr"),
      kStart + Box("jp2h", BigEndian(50) + "colr"),
      kStart + Box("jp2h", Box("colr", "\1")),
      kStart + Box("jp2h", Box("cdef", "\xFF\xFF")),
      kStart + Box("jp2h", "abc"),
  };
  for (const std::string& file : files) {
    EXPECT_EQ(CodeOf([&] { Parse(file); }), GErrorCode::kUnexpectedEnd) << &file - files;
  }
}

TEST(GJPXParser, TellsWhatTheHeaderSays) {
  GJPXImageInfo image;
  // A colour box starts with method, precedence and approximation. Precedence is signed, so 0xFF
  // is -1 and puts grey last. Strings with zero bytes inside need their size given, or they would
  // end at the first zero.
  Parse(kStart +
            Box("jp2h", ImageHeader(0x87) + Box("colr", "\1" + BigEndian(0, 1) + "\2" + BigEndian(16)) +
                            Box("colr", "\2" + BigEndian(0, 1) + "\1profile") + Box("colr", "\1\2\1" + BigEndian(12)) +
                            Box("colr", "\1\xFF\1" + BigEndian(17)) + Box("pclr", BigEndian(2, 2) + "\1\7ab") +
                            Box("cmap", std::string("\0\0\1\0\0\0\1\2", 8)) +
                            Box("cdef", std::string("\0\1\0\1\0\0\0\3", 8)) + Box("res ", "raw")),
        &image);
  EXPECT_EQ(image.width, 30u);
  EXPECT_EQ(image.height, 20u);
  EXPECT_EQ(image.components, 3);
  EXPECT_EQ(image.bitsPerComponent, 8);
  EXPECT_EQ(image.palette.View(), "ab");
  ASSERT_EQ(image.componentMappings.GetCount(), 2);
  EXPECT_EQ(image.componentMappings[1].paletteColumn, 2);
  ASSERT_EQ(image.channelDefinitions.GetCount(), 1);
  EXPECT_EQ(image.channelDefinitions[0].association, 3);
  EXPECT_EQ(image.resolution.View(), "raw");

  // Higher precedence first, then the better approximation.
  const std::int32_t codes[] = {GJPXImageInfo::kCMYK, GJPXImageInfo::kByProfile, GJPXImageInfo::kSRGB,
                                GJPXImageInfo::kGrey};
  // The best entry is always at the front; removing it brings up the next, until none is left.
  for (const std::int32_t code : codes) {
    EXPECT_EQ(image.GetColourSpaceCode(), code);
    EXPECT_EQ(image.GetICCProfile().View(), code == GJPXImageInfo::kByProfile ? "profile" : "");
    image.colourSpecs->RemoveAt(0);
  }
  EXPECT_EQ(image.GetColourSpaceCode(), GJPXImageInfo::kNoSpace);

  // Colours of any depth take a byte each: here 4, 8 and 16 bits.
  Parse(kStart + Box("jp2h", ImageHeader(1) + Box("pclr", BigEndian(2, 2) + "\3\3\7\xF" +
                                                              "\1a\x80\x80\xF"
                                                              "b\xFF\xFF")),
        &image);
  // Values are scaled to the full range of a byte: of 4 bits, 1 becomes 0x11 and 15 becomes 0xFF;
  // 0x8080 becomes 0x80. The literals are split because "a" and "b" would otherwise count as hex
  // digits of the escape.
  EXPECT_EQ(image.palette.View(),
            "\x11"
            "a\x80\xFF"
            "b\xFF");
}

std::string WriteHeader(const GJPXImageInfo& image) {
  GBuffer out;
  GMemoryOutStream stream(out);
  GJPXWriteFileHeader(image, stream);
  return out.ToStdString();
}

TEST(GJPXWriteFileHeader, ParserReadsIt) {
  GJPXImageInfo image;
  image.width = 30;
  image.height = 20;
  image.components = 1;
  image.bitsPerComponent = 8;
  image.paletteEntries = 2;
  image.paletteColumns = 3;
  image.palette = GBuffer("abcdef");
  image.componentMappings = {{0, 1, 0}, {0, 1, 1}, {0, 1, 2}};
  image.channelDefinitions = {{0, 0, 1}};
  // The code -1 comes back as grey because the image has one component, and the profile survives
  // only with code 0.
  for (const std::int32_t code : {16, 0, 12, 14, -1, 17}) {
    image.SetColourSpace(code, GBuffer("profile"));
    GJPXImageInfo back;
    EXPECT_EQ(Parse(WriteHeader(image) + "code", &back), "code");
    EXPECT_EQ(back.GetColourSpaceCode(), code < 0 ? GJPXImageInfo::kGrey : code);
    EXPECT_EQ(back.GetICCProfile().View(), code == 0 ? "profile" : "");
    EXPECT_EQ(back.palette, image.palette);
    EXPECT_EQ(back.componentMappings.GetCount(), 3);
    EXPECT_EQ(back.channelDefinitions.GetCount(), 1);
  }
  GJPXImageInfo plain;
  plain.SetColourSpace(GJPXImageInfo::kNoSpace, GBuffer());
  plain.components = 3;
  // The bracket is the header box: 8 bytes of its own, 22 for the image header and 15 for a colour
  // box with a 4-byte code.
  EXPECT_EQ(WriteHeader(plain).size(), 12u + 28 + 30 + (8 + 22 + 15) + 8);
  plain.components = 2;
  const std::string vendor = WriteHeader(plain);
  // The closing "jp2c" box has length 0, so whatever is appended belongs to it.
  EXPECT_EQ(vendor.substr(vendor.size() - 12), std::string("\0\0\0\2\0\0\0\0jp2c", 12));
}

// What OpenJPEG makes of files from both sides; also with tile-part counts that are one off, which some writers state.
TEST(GJPXWriteFileHeader, OpenJPEGReadsIt) {
  const ToolFolder folder;
  std::string pixels = "P6\n40 50\n255\n";
  for (int i = 0; i < 40 * 50 * 3; ++i) pixels += static_cast<char>(i * i / 100);
  folder.Write("a.ppm", pixels);
  ASSERT_TRUE(folder.Run("opj_compress -i a.ppm -o a.jp2 -n 3 -TP R -t 32,32"));
  GJPXImageInfo image;
  std::string codeStream = Parse(folder.Read("a.jp2"), &image);
  EXPECT_EQ(image.GetColourSpaceCode(), GJPXImageInfo::kSRGB);
  // The setting outlasts the call, so it goes back to 0 before other parsing is done.
  Set_OpenJPEG_TNsot_Increment(-1);
  const std::string changed = Parse(folder.Read("a.jp2"));
  Set_OpenJPEG_TNsot_Increment(0);
  int counts = 0;
  for (std::size_t i = 0; i < changed.size(); ++i) counts += changed[i] != codeStream[i];
  // Tiles of 32 by 32 cut 40 by 50 pixels into 4, each with one tile-part for each of 3
  // resolutions; one byte changes in each part.
  EXPECT_EQ(counts, 4 * 3);
  for (const std::string& data : {codeStream, changed}) {
    folder.Write("b.jp2", WriteHeader(image) + data);
    ASSERT_TRUE(folder.Run("opj_decompress -i b.jp2 -o b.ppm")) << folder.Read("log");
    const std::string back = folder.Read("b.ppm");
    // Only the 40 * 50 * 3 pixel bytes are compared, as the text header may differ.
    EXPECT_TRUE(back.substr(back.size() - 6000) == pixels.substr(pixels.size() - 6000));
  }
}

}  // namespace
