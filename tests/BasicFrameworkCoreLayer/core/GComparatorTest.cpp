/*
 * Checks the comparison operators, numbered 1 to 6, once exactly and once with a tolerance of
 * 1e-10, and then the negation of each operator.
 */
#include "BasicFrameworkCoreLayer/core/GComparator.h"

#include <cmath>

#include <gtest/gtest.h>

namespace {

using Operator = GComparatorBase::Operator;

TEST(GComparator, OperatorsWithAndWithoutTolerance) {
  const double nan = std::nan("");
  const struct {
    // With a tolerance, 5e-11 apart counts as equal: "less" (1) turns false and "less or equal"
    // (2) turns true. A gap of 2e-10 is still a difference. Numbers 0 and 7 are no operators and
    // answer false.
    int op;
    double value, limit;
    bool exact, tolerant;
  } cases[] = {
      {1, 1.0, 1.0 + 5e-11, true, false},
      {1, 1.0, 1.0 + 2e-10, true, true},
      {2, 1.0 + 5e-11, 1.0, false, true},
      {3, 0.3, 0.1 + 0.2, false, true},
      {4, 0.3, 0.1 + 0.2, true, false},
      {5, 1.0, 1.0 + 5e-11, false, true},
      {6, 1.0 + 5e-11, 1.0, true, false},
      {4, nan, nan, true, false},
      {3, nan, nan, false, false},
      {0, 1, 1, false, false},
      {7, 1, 1, false, false},
  };
  for (const auto& c : cases) {
    const auto op = static_cast<Operator>(c.op);
    EXPECT_EQ(GComparator<double>(op).Compare(c.value, c.limit), c.exact) << c.op << ' ' << c.value;
    EXPECT_EQ(GToleranceComparator(op, 1e-10).Compare(c.value, c.limit), c.tolerant) << c.op << ' ' << c.value;
  }
  EXPECT_TRUE(GComparator<std::int32_t>(Operator::Greater).Compare(5, 4));
}

TEST(GComparator, NegatesOperators) {
  for (int op = 0; op <= 7; ++op) {
    const Operator negated = GComparatorBase::NegateOperator(static_cast<Operator>(op));
    EXPECT_EQ(GComparatorBase::NegateOperator(negated), op);
    // 0 and 7 only have to survive a double negation; having no true answer, they have no opposite
    // one either.
    if (op < 1 || op > 6) continue;
    // One value below the limit 2, one on it and one above.
    for (const std::int32_t value : {1, 2, 3}) {
      EXPECT_NE(GComparator<std::int32_t>(static_cast<Operator>(op)).Compare(value, 2),
                GComparator<std::int32_t>(negated).Compare(value, 2));
    }
  }
}

}  // namespace
