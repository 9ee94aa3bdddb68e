#pragma once

#include "BasicFrameworkCoreLayer/text/GRectText.h"
#include "PDFObjectActions/support/GOVOldEntries.h"
#include "ReportDatabaseLayer/version1/GODBInterpreter.h"
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

// Entries of old reports about a whole page have its index and its box under tags of their own.
inline GODBPlace GOVGetOldPagePlace(const GOVOldEntry& entry, std::int32_t indexTag, std::int32_t boxTag) {
  GODBPlace place;
  place.page = static_cast<std::int32_t>(static_cast<std::uint32_t>(entry.GetInteger(indexTag, 0)) + 1);
  GRectFromText(place.box, entry.GetText(boxTag));
  return place;
}

// For an InterpretRecord: calls `use(GOVOldEntry&, GODBKind)` for each entry of the ID. True when all are warnings.
template <class Use>
bool GOVForEachOldPageEntry(GrReportDataV1& data, std::int32_t visitorID, Use use) {
  bool passed = true;
  GOVForEachOldEntry(data, visitorID, [&](GOVOldEntry& entry) {
    use(entry, entry.IsWarning() ? GODBKind::kWarning : GODBKind::kError);
    passed = passed && entry.IsWarning();
  });
  return passed;
}
