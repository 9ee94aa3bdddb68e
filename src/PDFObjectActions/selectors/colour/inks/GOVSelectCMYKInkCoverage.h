#pragma once

#include <cstdint>
#include <map>
#include <tuple>

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

class GOColor;

// Selects paths, texts and image masks by the total ink of a colour that they paint with, and on request images by that
// of some window of their samples. RGB, Lab and colours with a profile have no ink to measure, and are never selected.
class GOVSelectCMYKInkCoverage final : public GOVClass<GOVSelectCMYKInkCoverage, GOVDefaultSelect> {
 public:
  enum Operator : std::int32_t { kLess = 1, kGreater, kLessOrEqual, kEqual, kNotEqual, kGreaterOrEqual };

  // The reference is in per cent, the window in points.
  explicit GOVSelectCMYKInkCoverage(std::int32_t reference = 300, Operator op = kGreater, bool selectWholeImage = false,
                                    double windowWidth = 0, double windowHeight = 0);

  std::int32_t GetReferenceCoverage() const { return reference_; }
  Operator GetCompareOperator() const { return operator_; }
  // 0, which no value meets, for an unknown operator.
  GComparatorBase::Operator GetComparatorCode() const;
  double GetWindowWidth() const { return windowWidth_; }
  // The first version knew only "less" and "greater".
  std::int32_t WriteVersion(std::int32_t needed) const override {
    return operator_ == kLess || operator_ == kGreater ? 1 : needed;
  }

  bool SelectElement(GOElement& element) override;
  bool SelectImageInterface(GOImageInterface& image) override;

 private:
  // The answers for images that were met since any PDF object last changed.
  struct Measured {
    using Key = std::tuple<std::uint32_t, std::uint32_t, std::int32_t, std::int32_t>;  // image, space and window
    std::uint64_t changeCount = 0;
    std::map<Key, bool> images;
  };

  void Fields(GOVFields& f) override;
  bool SelectColorCoverage(const GOColor& color) const;
  bool SelectImageCoverage(const GOImageInterface& image);

  static inline const GText kName{433204, "Select by ink coverage (basic object check)"};

  std::int32_t reference_;
  Operator operator_;
  bool selectWholeImage_;
  double windowWidth_, windowHeight_;
  GOVWork<Measured> measured_;
};
