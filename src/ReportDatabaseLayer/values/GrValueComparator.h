/*
 * Holds the operator of a check as one number, from which equality, hash, text and stored name all
 * follow. It overrides neither IsLess nor Equals, so comparators have no order and are the same
 * only when their codes match.
 */
#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GComparator.h"
#include "ReportDatabaseLayer/values/GrValue.h"

// How a check compared: "less than", "equal to".
class GrValueComparator final : public GrValueOf<GrValueComparator, GrValueType::kComparator> {
 public:
  // The first six are those of GComparatorBase; the others have no text.
  enum Code : std::int32_t {
    // Files hold the symbol, not this number.
    kUnknown = 0,
    kLess,
    kLessOrEqual,
    kEqual,
    kNotEqual,
    kGreaterOrEqual,
    kGreater,
    kNotLess,
    kNotGreater,
    kAlmostEqual,
    kAlmostEqualOrEqual,
  };
  explicit GrValueComparator(Code code = kUnknown) : code_(code) {}
  // The cast needs each operator to have the same number here as in GComparatorBase.
  explicit GrValueComparator(GComparatorBase::Operator op) : code_(static_cast<Code>(op)) {}
  Code GetCode() const { return code_; }
  GString GetText() const;

  bool HasContentOf(const GrValueComparator& other) const { return code_ == other.code_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void Accept(GrValueVisitor& visitor) const override;
  std::uint32_t Hash() const override { return static_cast<std::uint32_t>(code_); }

 private:
  Code code_;
};
