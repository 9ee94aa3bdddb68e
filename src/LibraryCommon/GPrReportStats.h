#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "ReportGenerationLayer/generator/GrReportGenerator.h"

// The generator that writes nothing: it counts the items of a report, and finds them by kind and number.
class GPrReportStatsGenerator final : public GrReportGenerator {
 public:
  using GrReportGenerator::GrReportGenerator;

  std::int32_t GetCount(GrItemKind kind) const { return static_cast<std::int32_t>(ItemsOf(kind).size()); }
  // Null when there is none.
  const GrReportItem* GetItem(GrItemKind kind, std::int32_t index) const;

 private:
  using Items = std::vector<const GrReportItem*>;
  const Items& ItemsOf(GrItemKind kind) const { return itemsByKind_[static_cast<std::size_t>(kind)]; }
  void WriteReport() override;

  std::array<Items, static_cast<std::size_t>(GrItemKind::kNonCriticalFailure) + 1> itemsByKind_;
};
