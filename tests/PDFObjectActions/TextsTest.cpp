/*
 * Runs the shared check of action wordings while a VisitorBench is alive.
 */
#include "tests/VisitorFrameworkLayer/shared/OneWording.h"
#include "tests/VisitorFrameworkLayer/shared/VisitorBench.h"

TEST(ActionTexts, HaveOneWordingForEachNumber) {
  const VisitorBench bench;
  ExpectOneWordingForEachNumber();
}
