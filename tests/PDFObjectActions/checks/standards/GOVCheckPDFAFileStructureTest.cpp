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
  const auto check = [&](std::size_t at, char letter) {
    std::string changed = bytes;
    changed[at] = letter;
    WriteTestFile(linearized, changed);
    GODocument document(linearized);
    return RunVisitors(document, MakeVisitors("4728:")).GetText();
  };
  EXPECT_EQ(check(0, '%'), "");
  EXPECT_EQ(check(identifier + 1, 'X'), "");
  const std::size_t digit = identifier + 6;
  EXPECT_EQ(check(digit, bytes[digit] == '0' ? '1' : '0'),
            "Different Document IDs in 1st page trailer and last trailer in Linearized file");
}
