/*
 * Holds an area and the share of it under single inks as plain data that compares member by
 * member. The value class takes that data whole or fills it from a stored object, and hands it out
 * for reading.
 */
#pragma once

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "ReportDatabaseLayer/values/GrValue.h"

// Areas are in square points.
struct GrInkCoverageEntry {
  GString name;
  double level = 0;  // the area that the ink covers
  bool operator==(const GrInkCoverageEntry&) const = default;
};
struct GrInkCoverageData {
  double area = 0;
  GTable<GrInkCoverageEntry> inks;
  bool operator==(const GrInkCoverageData&) const = default;
};

// An area, and how much of it each ink covers.
class GrValueInkCoverage final : public GrValueOf<GrValueInkCoverage, GrValueType::kInkCoverage> {
 public:
  GrValueInkCoverage() = default;
  explicit GrValueInkCoverage(GrInkCoverageData data) : data_(std::move(data)) {}
  double GetArea() const { return data_.area; }
  const GTable<GrInkCoverageEntry>& GetInks() const { return data_.inks; }

  bool HasContentOf(const GrValueInkCoverage& other) const { return data_ == other.data_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void Accept(GrValueVisitor& visitor) const override;
  std::uint32_t Hash() const override;
  // An order by hash, not by area or level: a larger area may well sort first. Different values
  // that share a hash count as neither less nor greater.
  bool IsLess(const GrValue& other) const override { return other.GetType() == kType && Hash() < other.Hash(); }

 private:
  GrInkCoverageData data_;
};
