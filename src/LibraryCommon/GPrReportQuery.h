#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"

class GODocument;
class GPrReportStatsGenerator;
class GrReportDatabaseSet;
class GrReportItem;
class GrReportObjectLocator;
enum class GrItemKind : std::int32_t;

// One item of a report.
struct GPrErrorWarningFixInfoSummary {
  GrItemKind kind{};
  bool allowSignOff = false;
  std::int32_t actionID = 0;
  GString text, signOffReason;
  std::int32_t instanceCount = 0, objectCount = 0;
};

// One object of an item.
struct GPrErrorWarningFixInfo {
  GrItemKind kind{};
  std::int32_t actionID = 0;
  GString text;
  std::int32_t pageIndex = -1;
  std::int32_t objectNumber = 0;  // its position in the page's signature
  GRect box;                      // all zero when it was not found
};

// Reads a report item by item. The lists are made with it and do not change.
class GPrReportQuery : public GNonCopyable {
 public:
  virtual ~GPrReportQuery() = default;

  virtual std::int32_t GetCount(GrItemKind kind) const = 0;
  // It becomes the current item. When there is none, there is no current one either: see ThrowNoSuchItem.
  virtual GPrErrorWarningFixInfoSummary GetItem(GrItemKind kind, std::int32_t index) = 0;
  // Of the current item: 3410 without one, 2201 for an index out of range.
  virtual GPrErrorWarningFixInfo GetObject(std::int32_t index) = 0;
  virtual std::vector<GPrErrorWarningFixInfo> GetAllObjects() = 0;
  // Of the current item in its list; absent without one.
  struct Place {
    GrItemKind kind{};
    std::int32_t index = 0;
  };
  const std::optional<Place>& GetPlace() const { return place_; }

 protected:
  // The result code that each kind has for that.
  [[noreturn]] static void ThrowNoSuchItem(GrItemKind kind);

  std::optional<Place> place_;
};

class GPrReportV2Query final : public GPrReportQuery {
 public:
  // The document, which must outlive the query, gives the boxes of objects; it may be null.
  GPrReportV2Query(std::shared_ptr<GrReportDatabaseSet> databases, GODocument* document);
  ~GPrReportV2Query() override;

  std::int32_t GetCount(GrItemKind kind) const override;
  GPrErrorWarningFixInfoSummary GetItem(GrItemKind kind, std::int32_t index) override;
  GPrErrorWarningFixInfo GetObject(std::int32_t index) override;
  std::vector<GPrErrorWarningFixInfo> GetAllObjects() override;

 private:
  const GrReportItem& GetCurrentItem() const;

  std::shared_ptr<GrReportDatabaseSet> databases_;
  std::unique_ptr<GPrReportStatsGenerator> generator_;
  std::unique_ptr<GrReportObjectLocator> locator_;  // null without a document
  const GrReportItem* current_ = nullptr;
};
