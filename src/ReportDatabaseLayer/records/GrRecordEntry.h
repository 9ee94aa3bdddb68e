#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GInternedName.h"
#include "ReportDatabaseLayer/records/GrObjectID.h"
#include "ReportDatabaseLayer/values/GrValue.h"

// One instance of a finding: an object and the values logged for it. It is a cheap handle on a row of a table that the
// record made when it was asked, and stays good whatever becomes of the record. Copies share the row.
class GrRecordEntry {
 public:
  // One without values, outside any record.
  explicit GrRecordEntry(const GrObjectID& object);

  const GrObjectID& GetObjectID() const { return *table_->objects[row_]; }
  const GrValue* GetValue(const GInternedName& key) const;  // null when there is none
  // Calls `visit(key, value)` for each of its values.
  template <class Visit>
  void ForEachValue(Visit&& visit) const {
    for (const Column& column : table_->columns) {
      if (const GrValue* value = column.cells[row_].Get()) visit(column.key, *value);
    }
  }
  // Keeps a copy. The record does not change: see GrRecord::ReplaceValue.
  void SetValue(const GInternedName& key, const GrValue& value);

 private:
  friend class GrRecord;
  struct Column {
    GInternedName key;
    std::vector<GSharedObject<const GrValue>> cells;
  };
  struct Table {
    std::vector<GSharedObject<const GrObjectID>> objects;
    std::vector<Column> columns;
  };
  GrRecordEntry(std::shared_ptr<Table> table, std::uint32_t row) : table_(std::move(table)), row_(row) {}

  std::shared_ptr<Table> table_;
  std::uint32_t row_ = 0;
};
