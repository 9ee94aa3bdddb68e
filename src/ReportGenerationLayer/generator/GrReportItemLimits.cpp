/*
 * Caps how many items of each class a report lists and supplies the notice that a list was cut
 * short. ClassOf maps a record to its class, IsLimitReached holds a count against the limit of
 * that class, and MakeOverflowItem makes the notice. The number of a class is the index into the
 * limits, the flags, the notices and the layout keys, so all of these have to keep the order of
 * the enum.
 */
#include "ReportGenerationLayer/generator/GrReportItemLimits.h"

#include <utility>

#include "BasicFrameworkCoreLayer/preferences/GPrefRegistry.h"
#include "BasicFrameworkCoreLayer/text/GText.h"
#include "ReportGenerationLayer/layout/GrLayoutValues.h"

namespace {

struct OverflowLine {
  GrCategory category;
  GrWarningLevel level;
  GText message;
};
// In the order of the classes.
const OverflowLine kOverflowLines[] = {
    {GrCategory::kFailure,
     GrWarningLevel::kEnforce,
     {45370, "Too many critical failures. Reported list is incomplete."}},
    {GrCategory::kAnticipatedFailure,
     GrWarningLevel::kCaution,
     {45371, "Too many failures. Reported list is incomplete."}},
    {GrCategory::kCheck, GrWarningLevel::kEnforce, {45372, "Too many errors. Reported list is incomplete."}},
    {GrCategory::kCheck, GrWarningLevel::kCaution, {45373, "Too many warnings. Reported list is incomplete."}},
    {GrCategory::kFix, GrWarningLevel::kCaution, {45374, "Too many fixes. Reported list is incomplete."}},
};

}  // namespace

GrReportItemLimits::GrReportItemLimits() {
  constexpr std::int32_t kDefaultLimit = 1000;
  constexpr const char *kSection = "LumarinReport", *kKey = "MaxNumReportItems";
  // The array has no initial values, so it must be filled here. A stored 0 is kept, not taken for
  // a missing value: IsLimitReached is then true at a count of 0.
  SetAllLimits(GPrefRegistry::AnyHasValue(kSection, kKey) ? GPrefRegistry::GetLong(kSection, kKey) : kDefaultLimit);
}

bool GrReportItemLimits::IsLimitReached(GrReportItemClass itemClass, std::int32_t count) const {
  const std::int32_t limit = limits_[Index(itemClass)];
  return limit >= 0 && count >= limit;
}

GrReportItemClass GrReportItemLimits::ClassOf(const GrRecordConfiguration& record) {
  const bool isSevere = record.GetWarningLevel() == GrWarningLevel::kEnforce;
  switch (record.GetCategory()) {
    case GrCategory::kCheck:
      return isSevere ? GrReportItemClass::kError : GrReportItemClass::kWarning;
    case GrCategory::kFix:
      return GrReportItemClass::kFix;
    case GrCategory::kFailure:
      return GrReportItemClass::kCriticalFailure;
    case GrCategory::kAnticipatedFailure:
      // An enforced anticipated failure shares the limit and the notice of the critical failures.
      return isSevere ? GrReportItemClass::kCriticalFailure : GrReportItemClass::kFailure;
    default:
      return GrReportItemClass::kOther;
  }
}

std::optional<GrReportItem> GrReportItemLimits::MakeOverflowItem(GrReportItemClass itemClass) {
  constexpr std::int32_t kNoAction = -1;
  // kOther has no line in the table, so it must be turned away before the index is used. The
  // exchange sets the flag and returns what it was, which makes a second call for the same class
  // return nothing.
  if (itemClass == GrReportItemClass::kOther || std::exchange(hasOverflowed_[Index(itemClass)], true)) return {};
  const OverflowLine& line = kOverflowLines[Index(itemClass)];
  GrReportItem item(GrCreateRecord(recordStore_, line.level, line.category, kNoAction, line.message));
  item.ForceInstance(GrRecordEntry(GrReportID()), 0);
  return item;
}

void GrReportItemLimits::ReadLimits(const GrLayoutValues& values) {
  for (std::size_t i = 0; i < std::size(kLayoutKeys); ++i) {
    // A layout value of -1 can't be told from an absent key, and leaves the earlier limit
    // standing.
    const std::int32_t limit = values.GetLong(kLayoutKeys[i], kNoLimit);
    if (limit != kNoLimit) SetLimit(static_cast<GrReportItemClass>(i), limit);
  }
}
