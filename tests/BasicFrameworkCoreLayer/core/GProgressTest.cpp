/*
 * Opens and closes GProgressScope objects and checks the fraction their GProgressCenter reports
 * and the values that reach a progressor. The fixture installs a fresh center as the current one
 * and removes it afterwards, since scopes find their center through that global and not through an
 * argument.
 */
#include "BasicFrameworkCoreLayer/core/GProgress.h"

#include <gtest/gtest.h>

#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GException.h"

namespace {

class Center : public GDefaultProgressCenter {
 public:
  // Sets the flag directly, as if a user had cancelled; it takes effect when the next scope opens.
  void Cancel() { abort_ = true; }
};

class Display : public GProgressor {
 public:
  explicit Display(std::vector<std::int32_t>& values) : values_(values) { SetState(100); }

 protected:
  void OnValueChanged(std::int32_t value) override { values_.push_back(value); }

 private:
  std::vector<std::int32_t>& values_;
};

class GProgressTest : public testing::Test {
 protected:
  void SetUp() override {
    auto owned = std::make_unique<Center>();
    // The pointer has to be taken before the move below, which gives up ownership; it is for use
    // only until TearDown.
    center = owned.get();
    center->SetProgressor(std::make_unique<Display>(values));
    GProgressCenter::SetCurrent(std::move(owned));
  }
  void TearDown() override { GProgressCenter::SetCurrent(nullptr); }

  std::vector<std::int32_t> values;
  Center* center;
};

TEST_F(GProgressTest, TurnsNestedRangesIntoOneFraction) {
  EXPECT_EQ(1.0, center->GetFraction());
  {
    const GProgressScope run(1.0);
    { const GProgressScope preparation(0.1); }
    {
      const GProgressScope work(0.9);
      { const GProgressScope half(0.5); }
      // 0.1 is done and half of the 0.9 is added: 0.1 + 0.9 * 0.5 = 0.55.
      EXPECT_DOUBLE_EQ(0.55, center->GetFraction());
    }
    { const GProgressScope tooMuch(0.6); }
    const GProgressScope evenMore(0.5);
    { const GProgressScope half(0.5); }
    // The first two ranges already fill the run, so the surplus 0.6 and 0.5 are cut off at 1.
    EXPECT_DOUBLE_EQ(1.0, center->GetFraction());
  }
  EXPECT_EQ((std::vector<std::int32_t>{10, 55, 100}), values);

  { const GProgressScope next(1.0); }
  // A second run reports nothing until the progressor is reset.
  EXPECT_EQ(3u, values.size());
  center->ResetProgressor();
  { const GProgressScope next(1.0); }
  EXPECT_EQ(4u, values.size());
}

TEST_F(GProgressTest, CancelsOnceWhereTheNextRangeWouldOpen) {
  const GProgressScope run(1.0);
  center->Cancel();
  std::optional<GProgressScope> step;
  EXPECT_THROW(step.emplace(0.5), GAbortException);
  // The exception used up the cancellation, and the failed step took no share: only this one
  // counts, giving 0.5.
  step.emplace(0.5);
  step.reset();
  EXPECT_DOUBLE_EQ(0.5, center->GetFraction());
}

TEST(GProgressScope, DoesNothingWithoutItsCentre) {
  const GProgressScope lonely(1.0);
  GProgressCenter::SetCurrent(std::make_unique<GDefaultProgressCenter>());
  // Its center is gone before the scope closes, so the destructor has to cope with that.
  const GProgressScope orphaned(1.0);
  GProgressCenter::SetCurrent(nullptr);
}

}  // namespace
