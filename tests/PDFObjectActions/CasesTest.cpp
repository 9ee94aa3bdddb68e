/*
 * Runs the case files of tests/PDFObjectActions, one test for each file, and checks on a made-up
 * file that the runner finds wrong rows and names them by line.
 */
#include <gtest/gtest.h>

#include "tests/SourceFolder.h"
#include "tests/TestFolder.h"
#include "tests/VisitorFrameworkLayer/shared/CaseFile.h"

class Cases : public testing::TestWithParam<std::string> {};

TEST_P(Cases, Rows) {
  for (const std::string& complaint : RunCases(GetParam(), ReadTestFile(GPathName(GetSourcePath(GetParam()))))) {
    // Not fatal, so one run tells all complaints about the file.
    ADD_FAILURE() << complaint;
  }
}

// The file name without its ending becomes the test's name, so it must be unique and made of
// letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(, Cases, testing::ValuesIn(FindCaseFiles("tests/PDFObjectActions")),
                         [](const auto& file) { return std::filesystem::path(file.param).stem().string(); });

TEST(CaseRunner, TellsWhereAndHowARowFails) {
  const std::vector<std::string> complaints = RunCases("GOVChangeLineCap.cases",
                                                       "# The first is right.\n"
                                                       "1=1 | 0 0 m 9 9 l S | 1 J 0 0 m 9 9 l S | 1\n"
                                                       "1=1 | 0 0 m 9 9 l S | 1 J 0 0 m 9 9 l S | 2\n"
                                                       "1=1 | 0 0 m 9 9 l S | 2 J 0 0 m 9 9 l S | 1\n"
                                                       "1=1 | 0 0 m 9 9 l S | same | 1\n"
                                                       "1=1 | 0 0 m 9 9 l S | lacks 1 J | 1\n"
                                                       "1=1 | 0 0 m 9 9 l S | page/Rotate = 90 | 1\n"
                                                       "3113: | | Document binding is right\n"
                                                       "7: | |\n");
  ASSERT_EQ(complaints.size(), 7u);
  EXPECT_EQ(complaints[0], "GOVChangeLineCap.cases:3: the hits\n  expected: 2\n  found:    1");
  EXPECT_EQ(complaints[6], "GOVChangeLineCap.cases:9: no visitor is registered as 7");
}
