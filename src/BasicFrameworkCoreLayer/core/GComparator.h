#pragma once

#include <cmath>
#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GValue.h"

// Comparison of a measured value with a limit by an operator that is itself a setting. Operators outside the list make
// every comparison false.
class GComparatorBase {
 public:
  enum Operator : std::int32_t { Less = 1, LessOrEqual, Equal, NotEqual, GreaterOrEqual, Greater };

  // True exactly where the given one is false.
  static constexpr Operator NegateOperator(Operator op) {
    switch (op) {
      case Less:
        return GreaterOrEqual;
      case LessOrEqual:
        return Greater;
      case Equal:
        return NotEqual;
      case NotEqual:
        return Equal;
      case GreaterOrEqual:
        return Less;
      case Greater:
        return LessOrEqual;
    }
    return op;
  }

  virtual ~GComparatorBase() = default;
  Operator GetOperator() const { return operator_; }

 protected:
  explicit GComparatorBase(Operator op) : operator_(op) {}

 private:
  Operator operator_;
};

// Compares exactly.
template <class T>
class GComparator : public GComparatorBase {
 public:
  explicit GComparator(Operator op) : GComparatorBase(op) {}

  virtual bool Compare(T value, T limit) const {
    switch (GetOperator()) {
      case Less:
        return value < limit;
      case LessOrEqual:
        return value <= limit;
      case Equal:
        return value == limit;
      case NotEqual:
        return value != limit;
      case GreaterOrEqual:
        return value >= limit;
      case Greater:
        return value > limit;
    }
    return false;
  }
};

// Values closer than the tolerance count as equal; comparisons with NaN are false.
class GToleranceComparator final : public GComparator<double> {
 public:
  GToleranceComparator(Operator op, double tolerance) : GComparator(op), tolerance_(tolerance) {}

  bool Compare(double value, double limit) const override {
    switch (GetOperator()) {
      case Less:
        return value < limit - tolerance_;
      case LessOrEqual:
        return value <= limit + tolerance_;
      case Equal:
        return std::fabs(value - limit) <= tolerance_;
      case NotEqual:
        return std::fabs(value - limit) > tolerance_;
      case GreaterOrEqual:
        return value >= limit - tolerance_;
      case Greater:
        return value > limit + tolerance_;
    }
    return false;
  }

 private:
  double tolerance_;
};

template <>
struct GValueType<GComparatorBase::Operator> : GValueTypeCode<3> {};
