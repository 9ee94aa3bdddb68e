/*
 * Checks a module that several users start and stop: its steps run forwards at the first Start and
 * backwards at the last Stop. The steps write capitals when they start and small letters when they
 * stop.
 */
#include "BasicFrameworkCoreLayer/core/GModuleStart.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

namespace {

std::string record;
bool fail = false;

// Either half of a step may be absent, and an exception from a stop must not keep the remaining
// stops from running.
constexpr GModuleStart::Step kSteps[] = {
    {[] { record += "A"; },
     [] {
       record += "a";
       throw std::runtime_error("dropped");
     }},
    {nullptr, [] { record += "b"; }},
    {[] {
       if (fail) throw std::runtime_error("no");
       record += "C";
     },
     [] {
       record += "c";
       throw std::runtime_error("dropped");
     }},
    {[] { record += "D"; }, nullptr},
};

TEST(GModuleStart, RunsForAllItsUsersTogether) {
  record.clear();
  GModuleStart module(kSteps);
  // A Stop without a Start does nothing and is not counted against later ones.
  module.Stop();
  module.Start();
  module.Start();
  module.Stop();
  EXPECT_EQ("ACD", record);
  EXPECT_TRUE(module.IsRunning());
  module.Stop();
  module.Stop();
  EXPECT_EQ("ACDcba", record);
  EXPECT_FALSE(module.IsRunning());
}

TEST(GModuleStart, AFailedStartLeavesNothingRunning) {
  record.clear();
  GModuleStart module(kSteps);
  fail = true;
  EXPECT_THROW(module.Start(), std::runtime_error);
  fail = false;
  // The third step failed, so its own stop is not run; the two before it are undone in reverse.
  EXPECT_EQ("Aba", record);
  EXPECT_FALSE(module.IsRunning());
  module.Start();
  EXPECT_EQ("AbaACD", record);
  module.Stop();
}

}  // namespace
