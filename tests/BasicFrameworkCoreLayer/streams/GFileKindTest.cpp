/*
 * Checks that the kind of a file is told from its bytes alone, with the same table run over a
 * memory stream and a file on disk. Small helpers build just enough of a font or resource file for
 * its offsets and lengths to agree. Near misses stand beside the good cases, because a matching
 * signature with inconsistent contents must give the unknown kind. Detection on a stream must also
 * leave its position as it was.
 */
#include "BasicFrameworkCoreLayer/streams/GFileKind.h"

#include <initializer_list>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/streams/GInStreamDecorators.h"
#include "BasicFrameworkCoreLayer/streams/GMemoryStream.h"
#include "tests/TestFolder.h"

namespace {

// Writes the high byte first: Number(50, 2) gives the bytes 0 and 50. Bits beyond the given bytes
// are dropped.
std::string Number(std::uint32_t value, int bytes) {
  std::string result;
  for (int shift = 8 * (bytes - 1); shift >= 0; shift -= 8) result += static_cast<char>(value >> shift);
  return result;
}

// Fills up with zero bytes, and would cut a text longer than the length.
std::string Padded(std::string text, std::size_t length) {
  text.resize(length);
  return text;
}

// A font of tables that all begin at byte 12.
std::string Font(std::string_view version, std::initializer_list<const char*> tags) {
  // Four bytes of version, two of table count and six zeros make a 12-byte header.
  std::string font = std::string(version) + Number(static_cast<std::uint32_t>(tags.size()), 2) + std::string(6, '\0');
  // An entry has 16 bytes: tag, four zeros, offset 12 and length 0. Because the length is 0, no
  // table reaches past the end of the file.
  for (const char* tag : tags) font += tag + std::string(4, '\0') + Number(12, 4) + std::string(4, '\0');
  return font + "x";
}

// One resource of four bytes, 'TEST' 128.
std::string ResourceFile(std::uint32_t dataLength, std::uint32_t resourceOffset) {
  // The data begin at 16 and the map at 24, so exactly 8 bytes of data fit: a length of 4 and the
  // word "data".
  std::string file = Number(16, 4) + Number(24, 4) + Number(dataLength, 4) + Number(50, 4) + Number(4, 4) + "data";
  // The type list begins 28 bytes into the map. Two bytes of count and one entry of 8 follow,
  // which puts the references 10 bytes behind its start.
  file += std::string(24, '\0') + Number(28, 2) + Number(50, 2) + Number(0, 2);  // map: lists of types and names
  file += "TEST" + Number(0, 2) + Number(10, 2);                                 // its references begin behind
  // This reference ends the map at byte 50, the length given in the header. An offset of 5 would
  // need 5 + 4 bytes for the resource's length field alone, more than the 8 available.
  file += Number(128, 2) + Number(0xFFFF, 2) + Number(resourceOffset, 4) + Number(0, 4);
  return file;
}

TEST(GFileKind, DetectsByContent) {
  // The length is given because the text contains zero bytes, at which a plain literal would end.
  const std::string_view openType("\0\1\0\0", 4);
  const std::string type1 = "%!PS-AdobeFont-1.0: X\n";
  // Some kinds rest on lengths: the bitmap stores 1000 low byte first, the ICC profile 3144 high
  // byte first, and both are padded to match. "EPSF" counts only on the first line. The binary EPS
  // header points to byte 12, right behind itself; an offset outside the file is unknown.
  const struct {
    std::string content;
    std::int32_t kind;
  } cases[] = {
      {"", kEmptyKind},
      {"abc", kUnknownKind},
      {"%PDF-1.4", kPDFKind},
      {"junk\n%PDF-1.4 %!PS-Adobe-3.0", kPDFKind},
      {"%!PS-Adobe-3.0\n%%EPSF", kPostScriptKind},
      {"%!PS-Adobe-3.0 EPSF-3.0\n", kEPSKind},
      {"\xC5\xD0\xD3\xC6" + std::string("\x0C\0\0\0\0\0\0\0", 8) + "%!PS-Adobe-3.0 EPSF-3.0\n", kEPSKind},
      {"\xC5\xD0\xD3\xC6\xFF\xFF\xFF\xFF....", kUnknownKind},
      {"\xFF\xD8\xFF\xE0", kJPEGKind},
      {"\xFF\xD8\xFF\xE1", kUnknownKind},
      {"GIF89a", kGIFKind},
      {std::string("MM\0*", 4), kTIFFKind},
      {Padded(std::string("??\xE8\x03\0\0", 6), 1000), kBitmapKind},
      {"%!PS-Adobe-3.0 Resource-CMap\n", kCMapKind},
      {type1 + "BlendDesignPositions", kMMType1Kind},
      {"\x80\1...." + type1, kWinType1Kind},
      {type1, kPSType1Kind},
      {Font("OTTO", {"CFF ", "cmap", "head", "hhea", "hmtx", "maxp", "post", "name"}), kOpenTypeCFFKind},
      {Font("OTTO", {"CFF ", "cmap", "head", "hhea", "hmtx", "maxp", "OS/2", "name"}), kUnknownKind},
      {Font(openType, {"glyf", "loca", "cmap", "head", "hhea", "hmtx", "maxp", "post"}), kTrueTypeKind},
      {Font(openType, {"glyf", "loca", "cmap", "head", "hhea", "hmtx", "maxp", "post", "CFF "}),
       kOpenTypeCFFTrueTypeKind},
      {Font("true", {"cmap", "glyf", "head", "hhea", "hmtx", "loca", "maxp", "name", "post"}), kMacTrueTypeKind},
      {Font("typ1", {"x   "}), kMacType1SfntKind},
      {"ttcf" + std::string("\0\1\0\0\0\0\0\2........", 16), kTrueTypeCollectionKind},
      {ResourceFile(8, 0), kResourceForkKind},
      {ResourceFile(9, 0), kUnknownKind},  // data that reach into the map
      {ResourceFile(8, 5), kUnknownKind},  // a resource that reaches out of the data
      {Padded(Number(3144, 4), 3144), kICCProfileKind},
      {Padded(Number(100, 4), 100), kUnknownKind},
      {"StartFontMetrics 4.1\n", kFontMetricsKind},
      {"<?xml version=\"1.0\"?>", kXMLKind},
  };
  TestFolder folder;
  for (const auto& c : cases) {
    GMemoryInStream stream(GBuffer(std::string_view(c.content)));
    // Moves off the start, so that detection has a position to restore; the two shortest contents
    // end here.
    stream.Skip(3);
    EXPECT_EQ(DetectStreamKind(stream), c.kind) << c.content.substr(0, 30);
    // What remains to be skipped shows that the position came back to 3, or to the end for shorter
    // contents.
    EXPECT_EQ(stream.Skip(100000), std::max<std::int64_t>(static_cast<std::int64_t>(c.content.size()) - 3, 0));
    // The stream is now at its end, and the answer must still come from the whole content. The
    // empty and unknown results are not kinds a stream can be of.
    EXPECT_EQ(IsStreamOfKind(stream, c.kind), c.kind > kEmptyKind);
    WriteTestFile(folder / "a", c.content);
    EXPECT_EQ(DetectFileKind(folder / "a"), c.kind) << c.content.substr(0, 30);
  }
  // EPS also passes as PostScript, although detection names the narrower kind.
  EXPECT_TRUE(IsStreamOfKind(GMemoryInStream(GBuffer("%!PS-Adobe-3.0 EPSF-3.0\n")), kPostScriptKind));
  // A missing file gives an answer here, not an exception.
  EXPECT_EQ(DetectFileKind(folder / "missing"), kUnknownKind);
  EXPECT_FALSE(IsFileOfKind(folder / "missing", kPDFKind));
}

}  // namespace
