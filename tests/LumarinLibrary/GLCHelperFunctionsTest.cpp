/*
 * Checks how the blocks that a host program passes in are turned into the library's own strings,
 * paths and page ranges, and how results are written back. Each block states its own size, so the
 * tests fill that field first. Bad input is expected to surface as an error code, which
 * GetErrorCode takes from the call it runs, with 0 for success.
 */
#include "LumarinLibrary/GLCHelperFunctions.h"

#include <gtest/gtest.h>

#include "LumarinLibrary/GVLRangeBlocks.h"
#include "tests/LumarinLibrary/GetErrorCode.h"
#include "tests/TestFolder.h"

namespace {

// The versions of a block are told apart by its size, so no two may have the same.
static_assert(offsetof(NLM_SavePdfBlock, linearize) == 52 && sizeof(NLM_SavePdfBlock) == 56);
// This holds for any member there is, so what it demands is that the field exists.
static_assert(offsetof(NLM_LibraryInfoBlock, reportForm) < sizeof(NLM_LibraryInfoBlock));
static_assert(offsetof(NLM_InitializeBlock, networkFramework) < offsetof(NLM_InitializeBlock, flatteningLibrary));

TEST(GLCHelperFunctions, ReadsHostTexts) {
  const char16_t units[] = u"\u0100b";  // its first byte is zero, and ends nothing
  // A null text is empty, yet its encoding is still checked: 7 fails even without a text. A real
  // text with no encoding fails too. The last result is written in two pieces because "\x80b"
  // would take the b as another hex digit.
  const struct {
    const void* text;
    std::int32_t encoding;
    std::int32_t code;
    const char* result;
  } kCases[] = {
      {nullptr, NLM_ENCODING_NONE, 0, ""},
      {nullptr, NLM_ENCODING_UTF8, 0, ""},
      {nullptr, 7, NLM_E_ENCODING, ""},
      {"a", NLM_ENCODING_NONE, NLM_E_ENCODING, ""},
      {"a\xC3\xA9", NLM_ENCODING_UTF8, 0, "a\xC3\xA9"},
      {"a\xC3\xA9", NLM_ENCODING_SYSTEM, 0, "a\xC3\xA9"},
      {units, NLM_ENCODING_UTF16, 0,
       "\xC4\x80"
       "b"},
  };
  for (const auto& test : kCases) {
    GString text;
    EXPECT_EQ(test.code,
              GetErrorCode([&] { text = GLCStringFromCharPtr(static_cast<const char*>(test.text), test.encoding); }));
    // When the call throws, text is never assigned, which is why failing cases expect an empty
    // result.
    EXPECT_EQ(test.result, text.ToUTF8());
  }
}

// The fields are filled in one by one to show the order of the checks: without a path nothing else
// matters, then the encoding is judged, and the style only after it.
TEST(GLCHelperFunctions, APathBlockWithoutTextIsNoPath) {
  NLM_FilePath block = {};
  block.size = sizeof block;
  EXPECT_TRUE(GLCFilePath::Read(&block).IsEmpty());
  block.path = "/a";
  EXPECT_EQ(NLM_E_ENCODING, GetErrorCode([&] { GLCFilePath::Read(&block); }));
  block.encoding = NLM_ENCODING_UTF8;
  EXPECT_EQ(NLM_E_ENUM_VALUE, GetErrorCode([&] { GLCFilePath::Read(&block); }));
  block.style = NLM_PATH_NATIVE;
  EXPECT_EQ("/a", GLCFilePath::Read(&block).GetText().ToUTF8());
}

// "ü" as one letter and as two are two names, and some systems write the second.
TEST(GLCHelperFunctions, PathsStayAsTheyAreInEveryEncoding) {
  const GPathName path("/Gr\u00FCn/Gru\u0308n.pdf");
  for (const std::int32_t encoding : {NLM_ENCODING_UTF8, NLM_ENCODING_UTF16}) {
    const GBuffer bytes = GLCFilePath::ToBytes(path, encoding);
    // The block merely points into bytes, so bytes has to outlive it.
    const NLM_FilePath block = {sizeof block, bytes.CStr(), encoding, NLM_PATH_NATIVE, nullptr};
    EXPECT_EQ(GLCFilePath::Read(&block), path);
  }
  const NLM_FilePath ascii = {sizeof ascii, "/Gr\u00FCn.pdf", NLM_ENCODING_ASCII, NLM_PATH_NATIVE, nullptr};
  EXPECT_EQ(NLM_E_ENCODING, GetErrorCode([&] { GLCFilePath::Read(&ascii); }));
  // A lone 0xFC byte is not valid UTF-8. As UTF-8 the path is handed on byte for byte, but UTF-16
  // has no way to express it, so that is an error instead of a changed name.
  EXPECT_EQ(GLCFilePath::ToBytes(GPathName("/Gr\xFCn"), NLM_ENCODING_UTF8), "/Gr\xFCn");
  EXPECT_EQ(NLM_E_NOT_ENCODABLE, GetErrorCode([] { GLCFilePath::ToBytes(GPathName("/Gr\xFCn"), NLM_ENCODING_UTF16); }));
}

TEST(GLCHelperFunctions, TheFolderAboveALinkIsThatOfItsTarget) {
  const TestFolder folder;
  std::filesystem::create_directories((folder / "real/inner").GetNative());
  std::filesystem::create_directory_symlink("real/inner", (folder / "link").GetNative());
  const struct {
    // Crossing out "link/.." as text would give "a.pdf", but the link leads to real/inner, whose
    // parent is real. Only a whole ".." counts, so "..b.pdf" is an ordinary name, and a folder
    // that doesn't exist is simply crossed out.
    const char *given, *read;
  } kCases[] = {{"link/../a.pdf", "real/a.pdf"},  {"link/..", "real"},
                {"real/../a.pdf", "a.pdf"},       {"link/a.pdf", "link/a.pdf"},
                {"link/..b.pdf", "link/..b.pdf"}, {"none/../a.pdf", "a.pdf"}};
  for (const auto& test : kCases) {
    // Joined as plain text, so that the ".." reaches Read just as given.
    const std::string given = folder.GetPath().GetNative() + '/' + test.given;
    const NLM_FilePath block = {sizeof block, given.c_str(), NLM_ENCODING_UTF8, NLM_PATH_NATIVE, nullptr};
    EXPECT_EQ(GLCFilePath::Read(&block), folder / test.read) << test.given;
  }
}

TEST(GLCHelperFunctions, JoinsAllOrNothing) {
  char room[6] = "-----";
  // The length is the room on the way in. "a, bc" needs 1 + 2 + 2 = 5 characters, so 4 is too
  // little and must leave room untouched, while 5 is enough without counting a closing zero.
  NLM_Text block = {sizeof block, room, 4};
  const std::vector<GBuffer> parts = {GBuffer("a"), GBuffer("bc")};
  EXPECT_EQ(NLM_E_BUFFER_TOO_SMALL, GetErrorCode([&] { GLCJoinToBlock(parts, GBuffer(", "), &block); }));
  EXPECT_STREQ("-----", room);
  block.length = 5;
  GLCJoinToBlock(parts, GBuffer(", "), &block);
  EXPECT_STREQ("a, bc", room);
  // With nothing to join no buffer is needed, and the length comes back as 0.
  block.text = nullptr;
  GLCJoinToBlock({}, GBuffer(", "), &block);
  EXPECT_EQ(0, block.length);
}

TEST(GVLRangeBlocks, PagesComeAndGo) {
  // Both ends are inclusive, so 5 to 5 is one page. A last page of -1 leaves the range open, while
  // any other negative number or a last page before the first is refused.
  const struct {
    std::int32_t first, last, code;
  } kCases[] = {{0, -1, 0}, {5, 5, 0}, {5, 3, NLM_E_PAGE_RANGE}, {-1, 3, NLM_E_PAGE_RANGE}, {0, -2, NLM_E_PAGE_RANGE}};
  for (const auto& test : kCases) {
    const NLM_PageRange range = {sizeof range, test.first, test.last};
    EXPECT_EQ(test.code, GetErrorCode([&] { GVLRangeSetFromBlock(&range); }));
  }
  const NLM_PageRange all = {sizeof all, 2, -1};
  std::int32_t first, length;
  // With first at 2 the length is 2147483645, so first and length together just reach the largest
  // 32-bit number without overflowing.
  GVLRangeSetFromBlock(&all).GetRange(0, first, length);
  EXPECT_EQ(2147483647 - first, length);  // how an open range is told

  GRangeSet pages(GString("1-3,7"));
  NLM_PageRange out[2] = {{sizeof out[0], 0, 0}, {sizeof out[0], 0, 0}};
  NLM_PageRanges block = {sizeof block, out, 1};
  // "1-3,7" makes two ranges, one more than the block has room for.
  EXPECT_EQ(NLM_E_RANGES_TOO_SMALL, GetErrorCode([&] { GVLRangeSetToBlock(pages, &block); }));
  block.length = 2;
  EXPECT_EQ(2, GVLRangeSetToBlock(pages, &block));
  // The numbers arrive as they stand in the text, with no shift between counting from one and from
  // zero.
  EXPECT_EQ(1, out[0].first);
  EXPECT_EQ(3, out[0].last);
  EXPECT_EQ(7, out[1].last);
}

}  // namespace
