#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "ReportDatabaseLayer/records/GrRecordStore.h"
#include "ReportDatabaseLayer/values/GrReportItem.h"

class GrLayoutValues;

enum class GrReportItemClass : std::int32_t { kCriticalFailure, kFailure, kError, kWarning, kFix, kOther };

// How many items of each class a report lists: at first what the preference "MaxNumReportItems" says, else 1,000. It
// makes the items that say that a list is incomplete, and must outlive them.
class GrReportItemLimits {
 public:
  static constexpr std::int32_t kNoLimit = -1;  // like every negative one
  GrReportItemLimits();

  void SetLimit(GrReportItemClass itemClass, std::int32_t limit) { limits_[Index(itemClass)] = limit; }
  // Those that a layout names; it can't lift one.
  void ReadLimits(const GrLayoutValues& values);
  static constexpr const char* kLayoutKeys[] = {"MaxNumFatalFailureItems", "MaxNumFailureItems",
                                                "MaxNumErrorItems",        "MaxNumWarningItems",
                                                "MaxNumFixItems",          "MaxNumInfoChapterItems"};
  void SetAllLimits(std::int32_t limit) { limits_.fill(limit); }
  bool IsLimitReached(GrReportItemClass itemClass, std::int32_t count) const;

  static GrReportItemClass ClassOf(const GrRecordConfiguration& record);
  // Once for each class, and never for kOther.
  std::optional<GrReportItem> MakeOverflowItem(GrReportItemClass itemClass);

 private:
  static constexpr std::size_t kClassCount = 6;
  static std::size_t Index(GrReportItemClass itemClass) { return static_cast<std::size_t>(itemClass); }

  GrRecordStore recordStore_;
  std::array<std::int32_t, kClassCount> limits_;
  std::array<bool, kClassCount> hasOverflowed_{};
};
