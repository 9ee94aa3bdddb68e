#pragma once

#include <cstdint>
#include <optional>

#include "ReportDatabaseLayer/version1/GOTaggedSource.h"

class GrReportDatabaseV1;

// Reads the entries that visitors left in an old report, one at a time. The database must outlive it.
//   for (std::int32_t i = 0; i < data.CountEntries(id); ++i) {
//     data.SelectEntry(id, i);
//     GOGetTaggedInteger(data, GrTag::kCount, count);
//   }
// The usable entries of a visitor are those of the highest data version that it can read.
class GrReportDataV1 : public GOTaggedSource {
 public:
  // On the first usable entry. Throws 1000000 unless the visitor has an array that begins with a dictionary.
  GrReportDataV1(GrReportDatabaseV1& database, std::int32_t visitorID);
  // On that one. Throws 1000000 unless the visitor has an array.
  GrReportDataV1(GrReportDatabaseV1& database, std::int32_t visitorID, std::int32_t position);

  // The registry of visitors tells through this which data version the visitor of an ID reads: nothing for an unknown
  // ID, a negative one for a visitor that reads no entries.
  using VersionSource = std::optional<std::int32_t> (*)(std::int32_t visitorID);
  static void SetVersionSource(VersionSource source);

  std::int32_t CountEntries(std::int32_t visitorID) const;
  // A position that is not there means the first; without entries the entry is an empty dictionary. The current
  // interpreter is told the position.
  void SelectEntry(std::int32_t visitorID, std::int32_t position);
  // With its index in the stored array; null and -1 when there are none.
  GAObject GetEntryObject(std::int32_t visitorID, std::int32_t position, std::int32_t& arrayIndex) const;
  // The same for the entries of all versions.
  std::int32_t CountAllEntries(std::int32_t visitorID) const;
  void SelectAnyEntry(std::int32_t visitorID, std::int32_t position);
  GAObject GetAnyEntryObject(std::int32_t visitorID, std::int32_t position, std::int32_t& arrayIndex) const;

  // The last version that the entry lists and that is not above the greatest; 1 when it lists none; else -1. The first
  // form throws 1000000 for what is no number.
  static std::int32_t GetEntryVersion(const GADict& entry, std::int32_t maxVersion);
  static std::int32_t GetEntryVersionInRange(const GADict& entry, std::int32_t minVersion, std::int32_t maxVersion);
  static std::int32_t CountSubArray(const GADict& dict);

 private:
  GAObject GetArray(std::int32_t visitorID) const;
  const GTable<std::int32_t>& GetEntryIndices(std::int32_t visitorID) const;
  GTable<std::int32_t> GetAllEntryIndices(std::int32_t visitorID) const;
  GAObject Pick(std::int32_t visitorID, const GTable<std::int32_t>& indices, std::int32_t position,
                std::int32_t& arrayIndex) const;
  void Select(const GAObject& entry, std::int32_t toldIndex);

  GrReportDatabaseV1& database_;
};
