/*
 * Chains two functions through a local table, so the first never writes to `out`.
 */
#include "BasicFrameworkCoreLayer/functions/GFunctionPair.h"

#include "BasicFrameworkCoreLayer/core/GTable.h"

void GFunctionPair::Evaluate(const GTable<double>& in, GTable<double>& out) const {
  GTable<double> between;
  first_.Evaluate(in, between);
  second_.Evaluate(between, out);
}
