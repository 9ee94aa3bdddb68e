/*
 * Sorts a report's items once and then files them by kind, so that each list keeps the sorted
 * order.
 */
#include "LibraryCommon/GPrReportStats.h"

void GPrReportStatsGenerator::WriteReport() {
  SortItems();
  for (const GrReportItem* item : GetItems()) {
    // An item without a kind is in none of the lists.
    if (const auto kind = GrItemKindOf(item->GetConfiguration())) {
      itemsByKind_[static_cast<std::size_t>(*kind)].push_back(item);
    }
  }
}

const GrReportItem* GPrReportStatsGenerator::GetItem(GrItemKind kind, std::int32_t index) const {
  return index >= 0 && index < GetCount(kind) ? ItemsOf(kind)[static_cast<std::size_t>(index)] : nullptr;
}
