/*
 * Reads and writes the values of one row in a table of columns that copies of an entry share.
 */
#include "ReportDatabaseLayer/records/GrRecordEntry.h"

#include <algorithm>

GrRecordEntry::GrRecordEntry(const GrObjectID& object) : table_(std::make_shared<Table>()) {
  table_->objects.push_back(GSharedObject<const GrObjectID>(object.Clone().release()));
}

const GrValue* GrRecordEntry::GetValue(const GInternedName& key) const {
  for (const Column& column : table_->columns) {
    if (column.key == key) return column.cells[row_].Get();
  }
  return nullptr;
}

void GrRecordEntry::SetValue(const GInternedName& key, const GrValue& value) {
  std::vector<Column>& columns = table_->columns;
  auto column = std::find_if(columns.begin(), columns.end(), [&](const Column& known) { return known.key == key; });
  if (column == columns.end()) {
    // The new column gets an empty cell for each object, because rows index the objects and the
    // cells of each column alike.
    column = columns.insert(column, {key, std::vector<GSharedObject<const GrValue>>(table_->objects.size())});
  }
  column->cells[row_] = GSharedObject<const GrValue>(value.Clone().release());
}
