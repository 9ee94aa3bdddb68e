/*
 * Ends a band whose spent units reach the limit; otherwise sets the next stop at most 4194304
 * units on.
 */
#include "renderer/GprBudget.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GProgress.h"
#include "renderer/GprException.h"

void GprBudget::Check() {
  constexpr std::int64_t kUnitsBetweenAbortPoints = 1 << 22;
  if (spent_ >= limit_) throw GprSimpleException(GprCode::kTooComplex);
  nextCheck_ = std::min(limit_, spent_ + kUnitsBetweenAbortPoints);
  const GProgressScope abortPoint(0);
}
