#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "ReportDatabaseLayer/records/GrRecordConfiguration.h"
#include "ReportDatabaseLayer/records/GrRecordEntry.h"
#include "ReportDatabaseLayer/values/GrReportItemString.h"

// One line of a report: the instances of one kind of finding that agree under the message's plain placeholders. A
// reader offers each instance to the items of its configuration until one takes it, and else starts a new item;
// GrCollectReportItems (GrRDBIterator.h) does just that. The configuration's database must outlive the item.
class GrReportItem {
 public:
  static constexpr std::int32_t kWholeItem = -1;  // in the place of an instance's index

  explicit GrReportItem(const GrRecordConfiguration& configuration, const GRect& firstObjectBox = GRect());

  // False, and nothing changes, when the instance belongs in another line. The page counts from 0; -1 is none.
  bool AddInstance(const GrRecordEntry& instance, std::int32_t pageIndex);
  // For the first instance of a line, which must not be lost when one of its values contradicts a constant.
  void ForceInstance(const GrRecordEntry& instance, std::int32_t pageIndex);
  std::int32_t GetInstanceCount() const { return static_cast<std::int32_t>(instances_.size()); }
  const GrRecordEntry& GetInstance(std::int32_t index) const { return At(index).entry; }
  const GrObjectID& GetInstanceObjectID(std::int32_t index) const { return At(index).entry.GetObjectID(); }
  std::int32_t GetInstancePageIndex(std::int32_t index) const { return At(index).pageIndex; }
  // As GrGroupInstances tells them; false when the message itself has a placeholder "Instances".
  bool GetInstances(GRangeSet& pages, std::int32_t& count) const;
  const GrValueGroup* GetGroup(const GInternedName& key) const { return groups_.Find(key); }

  const GrRecordConfiguration& GetConfiguration() const { return *configuration_; }
  const GRect& GetFirstObjectBox() const { return firstObjectBox_; }
  GrCategory GetCategory() const { return configuration_->GetCategory(); }
  std::int32_t GetActionID() const { return configuration_->GetActionID(); }
  GrWarningLevel GetWarningLevel() const { return configuration_->GetWarningLevel(); }
  GrAllowSignOff GetAllowSignOff() const { return configuration_->GetAllowSignOff(); }

  // The message in the current language, a blank, and "(3x on page 1)", which is empty for a single instance on no
  // page. It is kept until the next instance comes.
  const GString& GetText() const;
  // The message alone, with the values of one instance or of all.
  GString FormatText(std::int32_t index = kWholeItem) const;
  void FillItemString(GrReportItemString& target, std::int32_t index = kWholeItem) const;
  void FillItemStringWithInstances(GrReportItemString& target) const;

  // The constant under the key, else the instance's value, else null. GrValueSupport has readers by kind.
  const GrValue* GetValue(std::int32_t index, const GInternedName& key) const;
  enum ValueState { kNoValue = 0, kHasValue = 1, kEmptyText = 2, kOtherType = 3 };
  const GrValue* GetValueState(std::int32_t index, const GInternedName& key, ValueState& state) const;
  const GrValue* GetTypedValueState(std::int32_t index, const GInternedName& key, GrValueType type,
                                    ValueState& state) const;

 private:
  struct Instance {
    GrRecordEntry entry;
    std::int32_t pageIndex;
  };
  const Instance& At(std::int32_t index) const { return instances_[static_cast<std::size_t>(index)]; }
  const GrValue* FindInstanceValue(std::int32_t index, const GInternedName& key) const;
  GString GetPlaceholderText(std::int32_t index, const GInternedName& key) const;
  GString Format(std::int32_t index, bool& showsInstances) const;

  const GrRecordConfiguration* configuration_;
  GRect firstObjectBox_;
  GrGroupList groups_;
  std::vector<Instance> instances_;
  mutable std::optional<GString> text_;
};
