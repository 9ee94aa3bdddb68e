/*
 * Checks that a list gives findings back complete and in order, whether they were added singly,
 * assigned together or appended later.
 */
#include "ReportDatabaseLayer/records/GrFindingList.h"

#include <gtest/gtest.h>

TEST(GrFindingList, PacksRunsAndGivesThemBack) {
  std::vector<GrFinding> findings;
  for (std::uint32_t object = 5; object < 1005; ++object) findings.push_back({0, object});
  // Values and objects at their limits: UINT32_MAX + 1 wraps to 0, which must not join two
  // findings into a run.
  for (const GrFinding& single : {GrFinding{0, 3}, {1, 3}, {1, 5}, {7, 0}, {7, UINT32_MAX}, {UINT32_MAX, 0}, {2, 9}}) {
    findings.push_back(single);
  }
  GrFindingList list;
  EXPECT_TRUE(list.IsEmpty());
  EXPECT_TRUE(list.Read().empty());
  const auto expectAll = [&] {
    const std::vector<GrFinding> found = list.Read();
    ASSERT_EQ(found.size(), findings.size());
    for (std::size_t i = 0; i < findings.size(); ++i) {
      EXPECT_EQ(found[i].value, findings[i].value) << i;
      EXPECT_EQ(found[i].object, findings[i].object) << i;
    }
  };
  for (const GrFinding& finding : findings) list.Add(finding);
  expectAll();
  list.Assign(findings);
  expectAll();
  findings.push_back({2, 10});
  list.Add(findings.back());
  expectAll();
  // Object 10 follows 9 under the same value 2, so both share the last run.
  EXPECT_EQ(list.GetLastRun().count, 2u);
}
