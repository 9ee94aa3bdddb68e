/*
 * Measures the work that grouping a path's figures takes, from a budget that the call counts down,
 * and checks what it returns when the budget runs out.
 */
#include "PDFObjectActions/fixes/paths/GOVFigureGroups.h"

#include <memory>
#include <numeric>

#include <gtest/gtest.h>

#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/state/GOGraphicsState.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

namespace {

// What it takes to find that so many rows of boxes lie apart.
std::int64_t GetWork(int rows) {
  GPathData boxes;
  // Boxes 9 wide stand 10 apart, so the gaps of 1 exceed the distance of 0.1 and each box is its
  // own group.
  for (int i = 0; i < rows * 50; ++i) boxes.AppendRect({i % 50 * 10.0, i / 50 * 10.0}, {9, 9});
  const std::unique_ptr<GOPath> path = GOPath::GOPathFromSegments(GOGraphicsState(), boxes);
  path->SetFillMode(kGOEvenOdd);
  constexpr std::int64_t kMuch = 1'000'000'000;
  std::int64_t work = kMuch;
  const std::vector<std::int32_t> groups = GOVGroupFigures(*path, 0.1, work);
  std::vector<std::int32_t> apart(rows * 50);
  std::iota(apart.begin(), apart.end(), 0);
  EXPECT_EQ(groups, apart);

  // Half the work needed can't suffice: all figures then fall into group 0.
  std::int64_t tooLittle = (kMuch - work) / 2;
  EXPECT_EQ(GOVGroupFigures(*path, 0.1, tooLittle), std::vector<std::int32_t>(groups.size()));
  EXPECT_LT(tooLittle, 0);
  return kMuch - work;
}

class FigureGroups : public testing::Test, protected VisitorBench {};

// Twice the rows must cost less than three times as much; comparing all pairs would cost four
// times.
TEST_F(FigureGroups, StayWholeWhenTheWorkIsSpent) { EXPECT_LT(GetWork(200), 3 * GetWork(100)); }

}  // namespace
