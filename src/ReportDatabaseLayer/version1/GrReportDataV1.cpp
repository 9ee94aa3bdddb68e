/*
 * Finds a visitor's entries in an old report and makes one of them current for the tagged readers.
 * An entry can list the versions it suits; the normal methods see only the entries with the
 * highest version that the visitor can read, while the "All" and "Any" methods skip that choice.
 * Positions count within such a filtered list and are mapped to indices in the stored array.
 * Selecting also tells the current interpreter which entry the next calls are about.
 */
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"

#include "ReportDatabaseLayer/version1/GrReportDatabaseV1.h"

namespace {

constexpr std::int32_t kNoVersion = -1, kFirstVersion = 1;
constexpr std::uint32_t kLastSystemID = 20;

GrReportDataV1::VersionSource versionSource = nullptr;

std::int32_t GetVisitorVersion(std::int32_t visitorID) {
  const std::optional<std::int32_t> version = versionSource ? versionSource(visitorID) : std::nullopt;
  // Used when no source is set or it has no answer. The unsigned cast makes negative IDs huge, so
  // they fail the comparison and get kNoVersion, as do IDs above 20.
  return version.value_or(static_cast<std::uint32_t>(visitorID) <= kLastSystemID ? kFirstVersion : kNoVersion);
}

std::int32_t CountElements(const GAObject& array) {
  return array.Is(kGAArray) ? GAArray::FromObject(array).GetCount() : 0;
}

}  // namespace

void GrReportDataV1::SetVersionSource(VersionSource source) { versionSource = source; }

GrReportDataV1::GrReportDataV1(GrReportDatabaseV1& database, std::int32_t visitorID)
    : GOTaggedSource(database.GetDoc()), database_(database) {
  entry_ = GAArray::FromObject(GetArray(visitorID)).GetDictAt(0);
  std::int32_t arrayIndex;
  const GAObject first = GetEntryObject(visitorID, 0, arrayIndex);
  // The interpreter is told the index in the stored array here, whereas SelectEntry tells it the
  // position asked for.
  Select(first, arrayIndex);
}

GrReportDataV1::GrReportDataV1(GrReportDatabaseV1& database, std::int32_t visitorID, std::int32_t position)
    : GOTaggedSource(database.GetDoc()), database_(database) {
  GAArray::FromObject(GetArray(visitorID));  // for what it throws
  SelectEntry(visitorID, position);
}

GAObject GrReportDataV1::GetArray(std::int32_t visitorID) const {
  return database_.GetDictionary().Get(GrTagKey(static_cast<std::uint32_t>(visitorID)));
}

// Searches from the end and takes the first version that is not too high: with 1, 3, 5 and a
// maximum of 4, it passes over 5 and answers 3. An entry without a list counts as version 1.
std::int32_t GrReportDataV1::GetEntryVersion(const GADict& entry, std::int32_t maxVersion) {
  const GAObject versions = entry.Get(GrTagKey(GrTag::kVersions));
  if (!versions.Is(kGAArray)) return maxVersion >= kFirstVersion ? kFirstVersion : kNoVersion;
  for (std::int32_t i = CountElements(versions) - 1; i >= 0; --i) {
    const std::int32_t version = GAArray::FromObject(versions).GetNumberAt(i).GetInteger();
    if (version <= maxVersion) return version;
  }
  return kNoVersion;
}

std::int32_t GrReportDataV1::GetEntryVersionInRange(const GADict& entry, std::int32_t minVersion,
                                                    std::int32_t maxVersion) {
  const GAObject versions = entry.Get(GrTagKey(GrTag::kVersions));
  if (!versions.Is(kGAArray)) return minVersion <= kFirstVersion ? kFirstVersion : kNoVersion;
  for (std::int32_t i = CountElements(versions) - 1; i >= 0; --i) {
    const GAObject element = GAArray::FromObject(versions).GetAt(i);
    // Elements that are not whole numbers are passed over instead of failing the entry.
    if (!element.Is(kGANumber) || !GANumber::FromObject(element).IsInteger()) continue;
    const std::int32_t version = GANumber::FromObject(element).GetInteger();
    // The first version within the maximum decides. With 1, 3, 5, a maximum of 4 and a minimum of
    // 4, that is 3, which is too low, so the entry has none.
    if (version <= maxVersion) return version < minVersion ? kNoVersion : version;
  }
  return kNoVersion;
}

std::int32_t GrReportDataV1::CountSubArray(const GADict& dict) { return CountElements(dict.Get("SubArray"_name)); }

GTable<std::int32_t> GrReportDataV1::GetAllEntryIndices(std::int32_t visitorID) const {
  const GAObject array = GetArray(visitorID);
  GTable<std::int32_t> indices;
  if (!array.Is(kGAArray) || GetVisitorVersion(visitorID) < 0) return indices;
  for (std::int32_t i = 0; i < CountElements(array); ++i) {
    // Other objects keep their index but are left out, so positions in the result can differ from
    // array indices.
    if (GAArray::FromObject(array).GetAt(i).Is(kGADict)) indices.Append(i);
  }
  return indices;
}

const GTable<std::int32_t>& GrReportDataV1::GetEntryIndices(std::int32_t visitorID) const {
  const GAObject array = GetArray(visitorID);
  // The number of stored elements goes into the lookup along with the visitor, and the same pair
  // is used for storing below.
  if (const GTable<std::int32_t>* known = database_.FindCachedList(visitorID, CountElements(array))) return *known;
  const std::int32_t readable = GetVisitorVersion(visitorID);
  GTable<std::int32_t> indices;
  std::int32_t best = kNoVersion;
  for (const std::int32_t index : GetAllEntryIndices(visitorID)) {
    // The best version so far is the lower bound, so the list only ever holds entries of one
    // version. If four entries have versions 1, 2, 1, 2 and 2 is readable, the list goes from {0}
    // to {1}, skips index 2 and ends as {1, 3}.
    const std::int32_t version = GetEntryVersionInRange(GAArray::FromObject(array).GetDictAt(index), best, readable);
    if (version == kNoVersion) continue;
    if (version > best) indices.Clear();
    best = version;
    indices.Append(index);
  }
  return database_.StoreCachedList(visitorID, CountElements(array), std::move(indices));
}

GAObject GrReportDataV1::Pick(std::int32_t visitorID, const GTable<std::int32_t>& indices, std::int32_t position,
                              std::int32_t& arrayIndex) const {
  arrayIndex = -1;
  if (indices.IsEmpty()) return GANull();
  // A position out of range falls back to the first entry. With indices {1, 3}, position 1 gives
  // array index 3, and positions -1 and 5 give 1.
  arrayIndex = indices[position >= 0 && position < indices.GetCount() ? position : 0];
  return GAArray::FromObject(GetArray(visitorID)).GetAt(arrayIndex);
}

void GrReportDataV1::Select(const GAObject& entry, std::int32_t toldIndex) {
  // Has to be opened before the next line, which may make a new dictionary in the document.
  const GAKeepModifiedScope unchanged(GetDoc());
  // Without a usable entry an empty dictionary stands in, so the tagged getters find no tag and
  // answer false.
  entry_ = entry.Is(kGADict) ? GADict::FromObject(entry) : GADict(GetDoc());
  if (GODBInterpreter* interpreter = GODBInterpreter::Current()) interpreter->SetEntryIndex(toldIndex);
}

std::int32_t GrReportDataV1::CountEntries(std::int32_t visitorID) const {
  return GetEntryIndices(visitorID).GetCount();
}

GAObject GrReportDataV1::GetEntryObject(std::int32_t visitorID, std::int32_t position, std::int32_t& arrayIndex) const {
  return Pick(visitorID, GetEntryIndices(visitorID), position, arrayIndex);
}

void GrReportDataV1::SelectEntry(std::int32_t visitorID, std::int32_t position) {
  std::int32_t arrayIndex;
  Select(GetEntryObject(visitorID, position, arrayIndex), position);
}

// Counts across versions: for versions 1, 2, 1, 2 this is 4 where CountEntries gives 2. A position
// from one count must not be used with the other's methods.
std::int32_t GrReportDataV1::CountAllEntries(std::int32_t visitorID) const {
  return GetAllEntryIndices(visitorID).GetCount();
}

GAObject GrReportDataV1::GetAnyEntryObject(std::int32_t visitorID, std::int32_t position,
                                           std::int32_t& arrayIndex) const {
  return Pick(visitorID, GetAllEntryIndices(visitorID), position, arrayIndex);
}

void GrReportDataV1::SelectAnyEntry(std::int32_t visitorID, std::int32_t position) {
  std::int32_t arrayIndex;
  Select(GetAnyEntryObject(visitorID, position, arrayIndex), position);
}
