#pragma once

#include <cstdint>

// Bounds the work of one band, so that no page renders for ever, and gives the user places to cancel at. A unit is
// about one painted pixel.
class GprBudget {
 public:
  static constexpr std::int64_t kDefaultLimit = std::int64_t{1} << 32;
  static constexpr std::int64_t kVertex = 8;
  static constexpr std::int64_t kObject = 200;

  void SetLimit(std::int64_t units) { limit_ = units; }
  void Restart() { spent_ = nextCheck_ = 0; }
  // Throws GprCode::kTooComplex beyond the limit, and what a cancelled run throws.
  void Spend(std::int64_t units) {
    spent_ += units;
    if (spent_ >= nextCheck_) Check();
  }

 private:
  void Check();

  std::int64_t limit_ = kDefaultLimit;
  std::int64_t spent_ = 0;
  std::int64_t nextCheck_ = 0;
};
