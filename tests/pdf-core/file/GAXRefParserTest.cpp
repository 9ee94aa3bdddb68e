/*
 * Builds small PDF files, lets GAXRefParser fill a GAXRefOriginal from them and checks the table
 * for objects 0 to 9, or the code of the failure. Link fills in the positions, so that the cases
 * can be written without counting bytes. Further tests look at revisions and free numbers, at a
 * file made to cost its reader much time, and at finding the header and version.
 */
#include "pdf-core/file/GAXRefParser.h"

#include <gtest/gtest.h>

#include "pdf-core/native/GADocNativeFactory.h"
#include "pdf-core/native/GANativePDFFile.h"
#include "tests/TestFolder.h"

namespace {

// Puts a text together whose parts refer to each other: "@a" marks a place, "#a" becomes its position.
std::string Link(std::string text) {
  // Indexed by the mark's character, so marks have to be ASCII; a mark that is not set stands for
  // position 0.
  std::size_t places[128] = {};
  // Going from front to back, all earlier marks are already gone when one is found, so its
  // position is final. This pass has to finish before the next, because "#a" may stand in front of
  // "@a".
  for (std::size_t at = text.find('@'); at != std::string::npos; at = text.find('@')) {
    places[static_cast<unsigned char>(text[at + 1])] = at;
    text.erase(at, 2);
  }
  // Positions are written with as many digits as their marks have bytes, so that nothing moves.
  for (std::size_t at = text.find('#'); at != std::string::npos; at = text.find('#')) {
    char digits[8];
    // Four digits replace four bytes, the mark and the two blanks behind it. "@a" right behind the
    // header that Parse adds is at 9, so "#a  " becomes "0009".
    std::snprintf(digits, sizeof(digits), "%04zu", places[static_cast<unsigned char>(text[at + 1])]);
    text.replace(at, 4, digits);
  }
  return text;
}

class GAXRefParserTest : public testing::Test {
 protected:
  GAXRefParserTest() { GADocNativeFactory::Install(); }
  // The factory is shared by the process and would otherwise stay installed for later tests.
  ~GAXRefParserTest() override { GADocFactory::SetInstance(nullptr); }

  // What the table says of objects 0 to 9: an offset, "3.1" for stream and index, "f" or "-"; or the failure's code.
  std::string Parse(const std::string& text) {
    WriteTestFile(folder_ / "file.pdf", Link("%PDF-1.5\n" + text));
    // The table refers to the file, so it has to go before the file is replaced.
    table_.reset();
    file_ = std::make_unique<GANativePDFFile>(folder_ / "file.pdf");
    try {
      table_ = std::make_unique<GAXRefOriginal>(*file_, -1);
      GAXRefParser(*table_).Parse();
    } catch (const GException& exception) {
      return std::to_string(exception.GetCode());
    }
    std::string found;
    for (std::uint32_t number = 0; number < 10; ++number) {
      // A direct reference means that the number is not in use: "f" up to the highest number the
      // table knows, "-" above it.
      const GAObjRef ref = table_->GetReferenceInUse(number);
      if (ref.IsDirect()) {
        found += number <= table_->GetHighestObjectNumber() ? "f" : "-";
      } else if (table_->IsObjectCompressed(ref)) {
        found += std::to_string(table_->GetObjectStreamOf(ref).GetNumber()) + "." +
                 std::to_string(table_->GetIndexInObjectStream(ref));
      } else {
        found += std::to_string(table_->GetObjectOffset(ref));
      }
      found += " ";
    }
    return found;
  }

  TestFolder folder_;
  std::unique_ptr<GANativePDFFile> file_;
  std::unique_ptr<GAXRefOriginal> table_;
};

// The newest section is read first and the first entry for a number wins, even a free one: in "an
// update wins" object 2 stays free although the older section has it at 12. A hybrid file is the
// exception: its stream may fill a number that its own table calls free, so 2 becomes 5.0 while 3
// stays at 13. The /Prev of such a stream is not followed.
TEST_F(GAXRefParserTest, ReadsEveryFormOfSections) {
  const std::string end = "startxref\n#a  \n%%EOF\n";
  // The stream is object 9 and stands at offset 9 in the cases where it comes first, which gives
  // the 9 at the end of their results although no row lists it.
  const std::string stream = "9 0 obj << /Type /XRef /Size 4 ";
  // With /W [1 1 1] the bytes 1 15 0 put an object at offset 15, and 2 7 3 put it into stream 7 at
  // index 3. A type of width 0 counts as 1, a plain offset. Object 536870913 is 2^29 + 1 and would
  // turn into 1 if the upper bits were dropped. Two billion rows of no bytes have to be refused,
  // not counted through.
  const struct {
    const char* name;
    std::string text, found;
  } cases[] = {
      {"rows of any width",
       "@axref\n0 2\n0000000000 65535 f \n0000000015 00000 n \n3 0\n% note\n4 2 17 0 n\n18 00002 n\n"
       "trailer<< >>\n" +
           end,
       "f 15 f f 17 18 - - - - "},
      {"an update wins",
       "@bxref\n1 3\n11 0 n 12 0 n 13 0 n\ntrailer <<>>\n@axref\n1 2 21 0 n 0 1 f trailer << /Prev #b   >>\n" + end,
       "f 21 f 13 - - - - - - "},
      {"a stream",
       "@a" + stream + "/W [1 1 1] >> stream\n" + std::string("\0\0\0\1\xf\0\2\7\3\1\x10\0", 12) + "endstream\n" + end,
       "f 15 7.3 16 f f f f f 9 "},
      {"parts of a stream and fields left out",
       "@a" + stream + "/W [0 2 0] /Index [1 1 5 2] >> stream\n" + std::string("\0\x5\0\x6\0\x7", 6) + "endstream\n" +
           end,
       "f 5 f f f 6 7 f f 9 "},
      {"an empty list of parts", "@a" + stream + "/W [0 1 0] /Index [] >> stream\n\5\6\7\10endstream\n" + end,
       "5 6 7 8 f f f f f 9 "},
      {"numbers that would be taken for small ones",
       "@a" + stream + "/W [0 1 0] /Index [536870913 1] >> stream\n\5endstream\n" + end, "f f f f f f f f f 9 "},
      {"a hybrid file",
       "@b" + stream + "/W [1 1 1] /Index [2 2] >> stream\n" + std::string("\2\5\0\2\5\1", 6) +
           "endstream\n@axref\n0 4\n0 65535 f 11 0 n 0 0 f 13 0 n trailer << /XRefStm #b   >>\n" + end,
       "f 11 5.0 13 f f f f f 9 "},
      {"a hybrid file whose stream follows another",
       "@b" + stream + "/W [1 1 1] /Index [2 1] /Prev #d   >> stream\n" + std::string("\2\5\0", 3) + "endstream\n@d" +
           stream + "/W [0 1 0] /Index [3 1] >> stream\n\5endstream\n@cxref\n1 1\n12 0 n trailer <<>>\n" +
           "@axref\n0 1\n0 65535 f trailer << /XRefStm #b   /Prev #c   >>\n" + end,
       "f 12 5.0 f f f f f f 9 "},
      {"free for ever, but used again",
       "@bxref\n1 2\n0 65535 f 12 0 n trailer <<>>\n@axref\n1 1 11 0 n trailer << /Prev #b   >>\n" + end,
       "f 11 12 - - - - - - - "},
      {"a row of unknown type", "@a" + stream + "/W [1 1 1] >> stream\n\3\3\3\nendstream\n" + end, "1000114"},
      {"fewer rows than there should be",
       "@a" + stream + "/W [0 1 0] /Filter /ASCIIHexDecode >> stream\n050607>\nendstream\n" + end, "1000114"},
      {"more rows than are counted",
       "@a" + stream + "/W [1 1 0] /Index [1 2] /Filter /ASCIIHexDecode >> stream\n010501060107>\nendstream\n" + end,
       "1000114"},
      {"rows without bytes", "@a" + stream + "/W [0 0 0] /Index [0 2000000000] >> stream\n\nendstream\n" + end,
       "1000114"},
      {"too great a width", "@a" + stream + "/W [1 9 1] >> stream\n1234\nendstream\n" + end, "1000114"},
      {"a negative width", "@a" + stream + "/W [1 -1 1] >> stream\n1234\nendstream\n" + end, "1000114"},
      {"a section that follows itself", "@axref trailer << /Prev #a   >>\n" + end, "1000108"},
      {"two that follow each other", "@axref trailer << /Prev #b   >>\n@bxref trailer << /Prev #a   >>\n" + end,
       "1000108"},
      {"no section there", "@agarbage\n" + end, "1000108"},
      {"a bad row", "@axref 0 1 5 0 x trailer <<>>\n" + end, "1000109"},
      {"a row of another kind", "@axref\n0 2\n0000000000 65535 x \n0000000015 00000 n \ntrailer <<>>\n" + end,
       "1000109"},
      {"a negative count", "@axref 0 -1 trailer <<>>\n" + end, "1000109"},
      {"half a header", "@axref 0 trailer <<>>\n" + end, "1000114"},
      {"position 0", "startxref 0\n%%EOF", "1000113"},
      {"no position", "xref 0 1 0 0 f trailer <<>>", "1000113"},
  };
  // 1000108 stands for a missing or circular section, 1000109 for a bad row or count in a table,
  // 1000113 for a startxref that is missing or 0.
  for (const auto& item : cases) EXPECT_EQ(Parse(item.text), item.found) << item.name;
}

TEST_F(GAXRefParserTest, KnowsRevisionsTrailersAndFreeNumbers) {
  const std::string first =
      "@bxref\n0 4\n0000000000 65535 f \n0000000011 00000 n \n0000000012 00004 n \n0000000013 00000 n \n"
      "trailer << /First 1 >>\nstartxref\n#b  \n%%EOF \r\n";
  const std::string second =
      "@axref  \n2 2\n0000000000 00005 f \n0000000000 65535 f \ntrailer << /Prev #b   >>\nstartxref\n#a  \n%%EOF\n";
  Parse(first + second);
  ASSERT_TRUE(table_);
  // Linking the first part alone gives the right length, as marks are replaced by text of a fixed
  // size.
  const std::int64_t firstEnd = static_cast<std::int64_t>(Link("%PDF-1.5\n" + first).size());
  // The first revision ends behind the blank and the carriage return, one byte before the line
  // feed; the second reaches the end of the file.
  EXPECT_EQ(table_->GetRevisionEnds(), (std::vector<std::int64_t>{firstEnd - 1, file_->GetLength()}));
  EXPECT_TRUE(GADict::FromObject(table_->GetTrailer()).Contains("Prev"_name));
  EXPECT_TRUE(GADict::FromObject(table_->GetPreviousTrailer()).Contains("First"_name));
  // Sections are listed as they were read, the newest first.
  ASSERT_EQ(table_->GetClassicSections().size(), 2u);
  EXPECT_EQ(table_->GetClassicSections()[0].spaceBehindKeyword.ToStdString(), "  \n");
  EXPECT_EQ(table_->GetClassicSections()[1].spaceBehindKeyword.ToStdString(), "\n");
  EXPECT_TRUE(table_->GetClassicSections()[0].hasWellFormedHeaders);
  // The newest entry frees object 2, but the older section still holds it in use with generation
  // 4. The two questions differ in whether older entries count.
  EXPECT_FALSE(table_->IsObjectInUse({2, 4}));
  EXPECT_TRUE(table_->HasInUseEntry({2, 4}));
  std::vector<GAObjRef> used;
  table_->GetInUseObjects(used);
  EXPECT_EQ(used, (std::vector<GAObjRef>{{1, 0}}));
  // Object 2 comes back with generation 5, as its free entry says. Object 3 is free with 65535 and
  // can't be used again, so the second call finds nothing.
  const GAObjRef free = table_->TakeFreeObject();
  EXPECT_EQ(free, (GAObjRef{2, 5}));
  EXPECT_TRUE(table_->TakeFreeObject().IsDirect());
  // A number can be returned with the generation it was taken with, 5, but not with the old 4.
  EXPECT_FALSE(table_->ReturnFreeObject({2, 4}));
  EXPECT_TRUE(table_->ReturnFreeObject(free));
}

// Sections can share bytes, and each can send its reader over all of the file.
TEST_F(GAXRefParserTest, SharedRowsAreNotReadWithoutEnd) {
  std::string text;
  for (int i = 0; i < 20000; ++i) {
    // Sections are 100 bytes long and the header 9, so this is where the previous one starts; the
    // first has none and gets 0. If each were read to the end of the file, 20000 sections in 2 MB
    // would cost about 20 GB of reading.
    const std::size_t next = text.empty() ? 0 : 9 + text.size() - 100;
    std::string section = "1 0 obj<</W[0 1 0]/Size 99999999/Prev " + std::to_string(next) + ">>stream\n";
    section.resize(100, ' ');
    text += section;
  }
  text += "startxref " + std::to_string(9 + text.size() - 100) + "\n%%EOF";
  EXPECT_EQ(Parse(text), "1000114");
}

TEST(GAPDFFile, FindsTheHeader) {
  // A negative offset is the code of the failure. The version is looked for separately and can be
  // found where the header is refused, as behind 1044 other bytes. Its position is that of the
  // first digit: 500 + 5 = 505.
  const struct {
    std::string text;
    std::int64_t offset;
    const char* version;
  } cases[] = {
      {"%PDF-1.4\n", 0, "1.4 at 5"},
      {std::string(500, 'x') + "%PDF-1.10", 500, "1.10 at 505"},
      {std::string(1044, 'x') + "%PDF-1.4", -1000120, "1.4 at 1049"},
      {"%!PS-Adobe-3.0 PDF-1.3\n", 0, "1.3 at 19"},
      {"%!PS-Adobe-3.0\n%%Title: a PDF-1.3\n", -1000120, "1.3 at 30"},
      {"%!PS-Adobe-3.0\n", -1000120, "none"},
      {"%PDF-x %PDF-2.0", 0, "2.0 at 12"},
  };
  const TestFolder folder;
  for (const auto& item : cases) {
    WriteTestFile(folder / "file", item.text);
    GANativePDFFile file(folder / "file");
    std::int64_t offset = 0;
    const std::int32_t code = GetThrownCode([&] { offset = file.GetHeaderOffset(); });
    EXPECT_EQ(code ? -code : offset, item.offset) << item.text;
    std::int32_t position, length, major, minor;
    const bool isFound = GADocImp::ReadHeaderVersion(*file.OpenStreamAt(0), position, length, major, minor);
    EXPECT_EQ(
        isFound ? std::to_string(major) + "." + std::to_string(minor) + " at " + std::to_string(position) : "none",
        item.version);
  }
  std::int32_t major = 7, minor = 7, length = 7;
  for (const char* text : {"1.", ".4", "123.4", "x"}) EXPECT_FALSE(GADocImp::ParseVersion(text, major, minor, length));
  EXPECT_TRUE(GADocImp::ParseVersion("10.234", major, minor, length));
  // The minor number takes at most two digits, so "10.234" gives 10 and 23 and a length of 5, the
  // bytes that were used.
  EXPECT_EQ((std::vector<std::int32_t>{major, minor, length}), (std::vector<std::int32_t>{10, 23, 5}));
  GBuffer text;
  // The last argument is the width to fill: "1.4" gets a blank to make four bytes.
  GADocImp::FormatVersion(1, 4, 4, text);
  EXPECT_EQ(text.ToStdString(), "1.4 ");
}

}  // namespace
