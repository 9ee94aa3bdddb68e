/*
 * Runs visitor 4728 on files whose raw bytes were prepared by hand. One test changes single bytes
 * of a file that qpdf linearized; the other appends two incremental updates, each with its own
 * cross-reference section. Neither may shift existing bytes, because the tables hold absolute
 * offsets.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

class GOVCheckPDFAFileStructureTest : public testing::Test, public VisitorBench {};

// The last trailer of a linearized file need not repeat the identifier, but it may not have another.
TEST_F(GOVCheckPDFAFileStructureTest, TheTrailersOfALinearizedFileAgree) {
  const GPathName plain = Save(*Open("0 0 9 9 re f")), linearized = folder_ / "linearized.pdf";
  const std::string command =
      "qpdf --linearize --object-streams=disable --newline-before-endstream " + plain.GetNative() + ' ';
  ASSERT_EQ(std::system((command + linearized.GetNative()).c_str()), 0);
  const std::string bytes = ReadTestFile(linearized);
  const std::size_t identifier = bytes.rfind("/ID [<");
  ASSERT_NE(identifier, std::string::npos);
  // Overwrites one byte of a fresh copy, so the changes don't add up and the length stays the
  // same.
  const auto check = [&](std::size_t at, char letter) {
    std::string changed = bytes;
    changed[at] = letter;
    WriteTestFile(linearized, changed);
    GODocument document(linearized);
    return RunVisitors(document, MakeVisitors("4728:")).GetText();
  };
  EXPECT_EQ(check(0, '%'), "");
  // Turns the key /ID into /XD, so the last trailer has no identifier.
  EXPECT_EQ(check(identifier + 1, 'X'), "");
  // The six characters of "/ID [<" come first, so this is the first hex digit.
  const std::size_t digit = identifier + 6;
  EXPECT_EQ(check(digit, bytes[digit] == '0' ? '1' : '0'),
            "Different Document IDs in 1st page trailer and last trailer in Linearized file");
}

// Numbers that were free for ever and are used after all, and objects that an update deleted.
TEST_F(GOVCheckPDFAFileStructureTest, OnlyObjectsInUseAreJudged) {
  std::string text = ReadTestFile(Save(*Open("0 0 9 9 re f")));
  const std::string trailer =
      text.substr(text.rfind("/Root "), text.find(" R", text.rfind("/Root ")) + 2 - text.rfind("/Root "));
  const auto update = [&](const std::string& objects, const std::string& rows) {
    // Has to be read before anything is appended, as it is the newest section so far and becomes
    // /Prev.
    const std::string previous = std::to_string(std::stoul(text.substr(text.rfind("startxref") + 9)));
    text += objects;
    const std::size_t start = text.size();
    text += "xref\n" + rows + "trailer\n<< /Size 92 " + trailer + " /Prev " + previous + " >>\nstartxref\n" +
            std::to_string(start) + "\n%%EOF\n";
  };
  // A row must be exactly 20 bytes: 10 digits, a space, 5 digits, a space, the letter, a space and
  // the line feed.
  const auto row = [](std::size_t offset) {
    char digits[32];
    std::snprintf(digits, sizeof(digits), "%010zu 00000 n \n", offset);
    return std::string(digits);
  };
  const std::string body = " 0 obj\n<< /Length 2 >>\nstream\nab\nendstream\nendobj\n";
  // The arguments are evaluated before the call appends anything, so text.size() is where the
  // object will begin.
  update("90" + body, "90 2\n" + row(text.size()) + "0000000000 65535 f \n");
  // Now 90 is deleted and 91 is used, although its generation of 65535 had ruled that out.
  update("91" + body, "90 2\n0000000000 00001 f \n" + row(text.size()));
  WriteTestFile(folder_ / "updated.pdf", text);
  GODocument document(folder_ / "updated.pdf");
  EXPECT_EQ(RunVisitors(document, MakeVisitors("4728:")).GetText(), "");
}
