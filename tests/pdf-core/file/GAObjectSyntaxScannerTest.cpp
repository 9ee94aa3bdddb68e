/*
 * Feeds small objects and streams to the syntax scanner and compares its result and findings,
 * written as one line of text. Scan writes the text to a file, lets the scanner run over it and
 * turns each finding into a number and the place inside the object. The tables cover well-formed
 * input, one deviation at a time and both sides of each size limit; the last test bounds the
 * memory that findings take.
 */
#include "pdf-core/file/GAObjectSyntaxScanner.h"

#include <gtest/gtest.h>

#include "pdf-core/native/GANativePDFFile.h"
#include "tests/TestFolder.h"

namespace {

std::string Repeat(const std::string& text, int count) {
  std::string all;
  for (int i = 0; i < count; ++i) all += text;
  return all;
}

// Scans the object behind the first byte; the result, then "code context" of each finding.
std::string Scan(const std::string& text, std::int64_t length = -1) {
  const TestFolder folder;
  WriteTestFile(folder / "object", text);
  GANativePDFFile file(folder / "object");
  // Starts at offset 1, so that byte 0 can show how the byte in front is judged: a blank there
  // instead of a line feed gives finding 1.
  GAObjectSyntaxScanner scanner(file, 1);
  std::string found = std::to_string(length < 0 ? scanner.Scan() : scanner.ScanStream(length));
  // Message 1001028 is written as 28. The context is the object number and the way down: "1 /K [2]
  // /N" is key N in the third element of array K in object 1.
  for (const GAObjectSyntaxScanner::Finding& finding : scanner.GetFindings()) {
    found += "; " + std::to_string(scanner.GetMessageNumber(finding) - 1001000) + " " +
             scanner.GetContextText(finding).ToStdString();
  }
  return found;
}

TEST(GAObjectSyntaxScanner, JudgesTheBytesOfAnObject) {
  // The long cases sit on the limits. A reference counts as one element, so 8191 of "1 0 R" pass.
  // "/#41" and 126 letters are 127 bytes, since the escape is one. The repeated string piece
  // decodes to 7 bytes, as a line end counts once and an escaped one not at all: 9362 * 7 + 1 =
  // 65535 passes, and one more byte gives 31. Blanks between hexadecimal digits do not count.
  const struct {
    std::string text, found;
  } cases[] = {
      {"\n1 0 obj\n<< /A [1 0 R (a\\)b) <41> 2.5 null] /B /C >>\nendobj\n", "15"},
      {" 1 0 obj\n1\nendobj\n", "15; 1 1"},
      {" \n1 0 obj\n1\nendobj\n", "15"},
      {"\n1  0   obj\n1\nendobj\n", "15; 5 1; 9 1"},
      {"\n1 0 obj<<>>\nendobj\n", "15; 11 1"},
      {"\nx 0 obj\n", "0; 2 1"},
      {"\n1/0 obj\n", "0; 4 1"},
      {"\n1 /0 obj\n", "0; 3 1"},
      {"\n1 x obj\n", "0; 6 1"},
      {"\n1 0/obj\n", "0; 8 1"},
      {"\n1 0 /obj\n", "0; 7 1"},
      {"\n1 0 object\n", "0; 10 1"},
      {"\n1 0 obj\n[1 R]\nendobj\n", "0; 12 1 [1]"},
      {"\n1 0 obj\n<< /K [0 [7] << /N 2147483648 /M -2147483649 >>] >>\nendobj\n",
       "15; 27 1 /K [2] /N; 26 1 /K [2] /M"},
      {"\n1 0 obj\n[<414> <4G> <>]\nendobj\n", "15; 13 1 [0]; 14 1 [1]"},
      {"\n1 0 obj\n<4<1>\nendobj\n", "0; 14 1"},
      {"\n1 0 obj\n[" + Repeat("1 0 R ", 8191) + "]\nendobj\n", "15"},
      {"\n1 0 obj\n[" + Repeat("1 ", 8192) + "]\nendobj\n", "15; 28 1"},
      {"\n1 0 obj\n<<" + Repeat("/A 1 ", 4095) + ">>\nendobj\n", "15"},
      {"\n1 0 obj\n<<" + Repeat("/A 1 0 R", 4096) + ">>\nendobj\n", "15; 30 1"},
      {"\n1 0 obj\n/#41" + std::string(126, 'a') + "\nendobj\n", "15"},
      {"\n1 0 obj\n/#41" + std::string(127, 'a') + "\nendobj\n", "15; 29 1"},
      {"\n1 0 obj\n(" + Repeat("a(\\053\\\\)\r\n\\\r\n\\)", 9362) + "a)\nendobj\n", "15"},
      {"\n1 0 obj\n(" + Repeat("a(\\053\\\\)\r\n\\\r\n\\)", 9362) + "ab)\nendobj\n", "15; 31 1"},
      {"\n1 0 obj\n[<" + Repeat("4 1", 65535) + "> <" + Repeat("41", 65536) + ">]\nendobj\n", "15; 31 1 [1]"},
      {"\n1 0 obj\n<< /A >>\nendobj\n", "15"},
      {"\n1 0 obj\n<< /A 1\nendobj\n2 0 obj\n<< /B 1 >>\nendobj\n", "0"},
      {"\n1 0 obj\n<< /A ", "0"},
      {"\n1 0 obj\n1 endobj\n", "15; 21 1"},
      {"\n1 0 obj\n1\n% more\nendobj\n", "0; 22 1"},
      {"\n1 0 obj\n1\n/ endobj\n", "0; 20 1"},
      {"\n1 0 obj\n1\nendobj", "15; 23 1"},
      {"\n1 0 obj\n" + std::string(100000, '['), "0"},
      {"\n1 0 obj\n" + std::string(1000000, '<'), "0"},
  };
  // Some texts are a million bytes long, hence the cut. The last two nest without end and must
  // give 0, not use up the stack.
  for (const auto& item : cases) EXPECT_EQ(Scan(item.text), item.found) << item.text.substr(0, 80);
}

TEST(GAObjectSyntaxScanner, JudgesTheDataOfAStream) {
  // The length is what the caller claims. 900 reaches past the end of the file and gives a bare 0;
  // 4 where more data follow gives finding 25. An open parenthesis among the data is no finding,
  // since data are not parsed.
  const struct {
    const char* data;
    std::int64_t length;
    const char* found;
  } cases[] = {
      {"% note\nstream\nab(d\nendstream", 4, "11"},
      {"stream\r\nab(d\r\nendstream", 4, "11"},
      {"stream\n\nendstream", 0, "11"},
      {"stream\rabcd\nendstream", 4, "11; 15 1"},
      {"stream abcd\nendstream", 4, "0; 16 1"},
      {"steam\nabcd\nendstream", 4, "0; 24 1"},
      {"stream\na b c\nendstream", 4, "11; 17 1; 25 1"},
      {"stream\nabcd\nendstream", 900, "0"},
      {"stream\nabcd\nefgh\nendstream", 4, "11; 25 1"},
      {"stream\nabcd\n \rendstream", 4, "11; 25 1; 17 1"},
      {"stream\nabcd\nendsteam", 4, "0; 25 1; 19 1"},
      {"stream\nabcdendstream", 4, "11; 17 1"},
  };
  for (const auto& item : cases) {
    EXPECT_EQ(Scan("\n1 0 obj\n<<>>\n" + std::string(item.data) + "\nendobj\n", item.length), item.found) << item.data;
  }
}

TEST(GAObjectSyntaxScanner, MemoryForFindingsIsBounded) {
  // A million findings under a name of a megabyte.
  const std::string text =
      "\n1 0 obj\n<< /" + std::string(1 << 20, 'n') + " [" + Repeat("<4>", 100000) + "] >>\nendobj\n";
  // There are 100000 strings with an odd digit below a name of 1 MiB. Spelling out the name in
  // each context would take about 100 GB, so the contexts have to be limited for the result to
  // stay below 40 MiB.
  EXPECT_LT(Scan(text).size(), 40u << 20);
}

}  // namespace
