#include "ReportDatabaseLayer/records/GrFindingList.h"

#include <gtest/gtest.h>

TEST(GrFindingList, PacksRunsAndGivesThemBack) {
  std::vector<GrFinding> findings;
  for (std::uint32_t object = 5; object < 1005; ++object) findings.push_back({0, object});
  for (const GrFinding& single : {GrFinding{0, 3}, {1, 3}, {1, 5}, {7, 0}, {7, UINT32_MAX}, {UINT32_MAX, 0}, {2, 9}}) {
    findings.push_back(single);
  }
  GrFindingList list;
  list.Pack();
  EXPECT_TRUE(list.Open().empty());
  list.Open() = findings;
  list.Pack();
  const auto expectAll = [&](const std::vector<GrFinding>& found) {
    ASSERT_EQ(found.size(), findings.size());
    for (std::size_t i = 0; i < findings.size(); ++i) {
      EXPECT_EQ(found[i].value, findings[i].value) << i;
      EXPECT_EQ(found[i].object, findings[i].object) << i;
    }
  };
  expectAll(list.Read());
  expectAll(list.Open());
  list.Open().push_back({4, 4});
  EXPECT_EQ(list.Read().size(), findings.size() + 1);
}
