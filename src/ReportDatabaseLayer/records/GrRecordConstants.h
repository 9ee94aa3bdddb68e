#pragma once

#include <cstdint>
#include <memory>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "ReportDatabaseLayer/records/GrCategory.h"
#include "ReportDatabaseLayer/values/GrValue.h"

class GADict;

// The values that all findings of one kind share: "Category", "ActionID", and settings of the check such as its limit.
class GrRecordConstants {
 public:
  GrRecordConstants() = default;
  explicit GrRecordConstants(const GADict& stored);
  GrRecordConstants(const GrRecordConstants& other);
  GADict WriteTo(const GADoc& doc) const;

  void SetValue(const GInternedName& key, std::unique_ptr<GrValue> value);
  const GrValue* GetValue(const GInternedName& key) const;  // null when there is none
  void RemoveValue(const GInternedName& key);
  GTable<GInternedName> GetKeys() const;  // in the order in which XML reports show them

  // The two that every record has; kNone and 0 when they are missing.
  void SetOrigin(GrCategory category, std::int32_t actionID);
  GrCategory GetCategory() const { return category_; }
  std::int32_t GetActionID() const;

  // What the check looks for parts its findings from those of others; older findings don't tell it. It is no value, and
  // stored apart: reports don't show it, and have the others in the same order.
  void SetSought(const GString& sought) { sought_ = sought; }
  const GString& GetSought() const { return sought_; }

  void KeepResources(GrResourceKeeper& keeper);
  static bool Equals(const GrRecordConstants& a, const GrRecordConstants& b);
  // Whether both may come from the same check: one of them may not tell what was looked for.
  static bool Match(const GrRecordConstants& a, const GrRecordConstants& b);

 private:
  GDict<GInternedName, std::unique_ptr<GrValue>> values_;
  GrCategory category_ = GrCategory::kNone;
  GString sought_;
};
