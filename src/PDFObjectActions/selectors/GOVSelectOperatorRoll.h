#pragma once

#include <cstdint>

#include "PDFObjectLayer/core/GOObject.h"
#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

// Turns the `depth` top entries of every selection stack, so that the one at `count` comes to the top: with 3 and 1,
// (a, b, c) becomes (b, c, a).
class GOVSelectOperatorRoll final : public GOVClass<GOVSelectOperatorRoll, GOVStackOperator> {
 public:
  GOVSelectOperatorRoll(std::int32_t depth, std::int32_t count)
      : GOVClass({.name = kName, .certify = GOVCertify::kNothing}), depth_(depth), count_(count) {
    Ready();
  }

  std::int32_t GetSelectionInputs() const override { return depth_; }
  std::int32_t GetSelectionRemovals() const override { return 1; }  // and puts another one on top
  void Apply(GOObject& object) override {
    object.RotateSelection(static_cast<std::uint8_t>(depth_), static_cast<std::uint8_t>(count_));
  }

 private:
  void Fields(GOVFields& f) override {
    f.Choice(nullptr, 1, depth_, 1, kDeepest);
    f.Choice(nullptr, 2, count_, 0, kDeepest);
  }

  static inline const GText kName{474510, "ROLL"};
  static constexpr std::int32_t kDeepest = 31;

  std::int32_t depth_, count_;
};
