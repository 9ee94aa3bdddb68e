#include "BasicFrameworkCoreLayer/text/GUUID.h"

#include <set>
#include <string>

#include <gtest/gtest.h>

#include "BasicFrameworkCoreLayer/core/GBuffer.h"

namespace {

TEST(GUUIDGenerator, EveryIdentifierIsNew) {
  GUUIDGenerator generators[2];
  std::set<std::string> seen;
  for (int i = 0; i < 10000; ++i) {
    GBuffer id;
    generators[i % 2].Generate(id);
    ASSERT_EQ(id.GetLength(), 16);
    EXPECT_EQ(id[6] >> 4, 1);
    EXPECT_EQ(id[8] >> 7, 1);
    EXPECT_EQ(id[10] >> 7, 1);
    EXPECT_TRUE(seen.insert(id.ToStdString()).second) << i;
  }
  GBuffer text;
  generators[0].GenerateText(text);
  EXPECT_EQ(text.GetLength(), 32);
  EXPECT_EQ(text.ToStdString().find_first_not_of("0123456789abcdef"), std::string::npos);
}

TEST(GUniqueNumber, CountsUp) {
  const std::uint32_t first = GUniqueNumber().Get();
  EXPECT_EQ(GUniqueNumber().Get(), first + 1);
}

}  // namespace
