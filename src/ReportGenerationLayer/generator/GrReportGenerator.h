#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "ReportDatabaseLayer/values/GrHashIndex.h"
#include "ReportGenerationLayer/generator/GrReportItemLimits.h"

class GmProfile;
class GrRDBIterator;
class GrReportDatabase;
class GrReportDatabaseSet;
class GrWorkflowReportInfo;

// The items that count; information is of no kind.
enum class GrItemKind : std::int32_t { kError, kWarning, kFix, kSignOff, kFailure, kNonCriticalFailure };
std::optional<GrItemKind> GrItemKindOf(const GrRecordConfiguration& record);

struct GrReportCounts {
  void CountItem(const GrReportItem& item);
  // Where errors are: pages from 1, and 0 for the document.
  void AddErrorPlaces(const GRangeSet& places);
  // Without the pages.
  void CountRecord(const GrRecordConfiguration& record);
  // What a limit is compared with: the count of its kind, else of its category.
  std::int32_t GetClassCount(const GrRecordConfiguration& record) const;

  std::int32_t criticalFailures = 0, nonCriticalFailures = 0, errors = 0, warnings = 0, fixes = 0, signOffs = 0;
  std::array<std::int32_t, 18> perCategory{};
  bool documentError = false, pageError = false;
  GRangeSet errorPages;  // from 1; also of errors that the list has no room for
};

// Base of all that make a report of findings. It turns the flushed databases, which must outlive it, into items, cuts
// their lists at the limits, counts and sorts them; a subclass writes them. It generates once.
class GrReportGenerator : public GNonCopyable {
 public:
  // The numbers are those of GvpPreflightState.
  enum ResultCode : std::int32_t { kErrors = 3, kWarningsOnly = 4, kClean = 5 };

  explicit GrReportGenerator(GrReportDatabaseSet& reportData);
  virtual ~GrReportGenerator() = default;

  // Before generating. The first two are borrowed, and may be null.
  void SetProfile(GmProfile* profile) { profile_ = profile; }
  void SetWorkflowStatus(const GrWorkflowReportInfo* status) { workflowStatus_ = status; }
  GrReportItemLimits& GetItemLimits() { return limits_; }

  virtual void Generate();

  // Afterwards. Critical failures count as errors, other failures not at all.
  const GrReportCounts& GetCounts() const { return counts_; }
  // In the order of reports. They live as long as the generator.
  const std::vector<const GrReportItem*>& GetItems() const { return sortedItems_; }
  virtual bool HasNoErrors() const { return counts_.errors == 0 && counts_.criticalFailures == 0; }
  // Whether information of that kind was left out at its limit. Findings have an item that says so.
  bool IsIncomplete(GrCategory information) const { return incomplete_[static_cast<std::size_t>(information)]; }
  bool HasNoErrorsOrWarnings() const { return GrReportGenerator::HasNoErrors() && counts_.warnings == 0; }
  ResultCode GetResultCode() const {
    return !HasNoErrors() ? kErrors : HasNoErrorsOrWarnings() ? kClean : kWarningsOnly;
  }
  // "2 errors, 1 warning, 3 fixes"
  GString MakeResultSummary() const;

 protected:
  // Begins with SortItems.
  virtual void WriteReport() = 0;
  // Fills the list of items and counts again.
  void SortItems();

  GrReportDatabaseSet& GetReportData() const { return reportData_; }
  // With the sign-offs applied; null when there are no findings at all.
  GrReportDatabase* GetReportDatabase() const { return database_; }
  GmProfile* GetProfile() const { return profile_; }
  const GrWorkflowReportInfo* GetWorkflowStatus() const { return workflowStatus_; }

 private:
  void AddRecordInstances(const GrRDBIterator& at);

  GrReportDatabaseSet& reportData_;
  GrReportDatabase* database_;
  GmProfile* profile_ = nullptr;
  const GrWorkflowReportInfo* workflowStatus_ = nullptr;
  GrReportItemLimits limits_;
  std::deque<GrReportItem> items_;  // as they came
  GrHashIndex itemIndex_;
  std::vector<const GrReportItem*> sortedItems_;
  GrReportCounts counts_;
  GRangeSet omittedErrorPlaces_;
  std::array<bool, std::tuple_size_v<decltype(GrReportCounts::perCategory)>> incomplete_{};
};
