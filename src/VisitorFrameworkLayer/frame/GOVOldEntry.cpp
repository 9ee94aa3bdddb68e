/*
 * Reads values by tag from the entry at which the report data stands, and turns that entry into
 * lines for the current interpreter. Nothing read is kept here, so the data must stay at the entry
 * while the object is in use. The Put methods take their kind from TakeKind, which also records
 * whether an error was put out, so HasPassed has its answer once the lines are written.
 */
#include "VisitorFrameworkLayer/frame/GOVOldEntry.h"

#include "BasicFrameworkCoreLayer/text/GPlatformEncoding.h"
#include "ReportDatabaseLayer/version1/GrReportDataV1.h"

namespace {

constexpr std::int32_t kVisitorIDTag = 6;

// The reader's success flag is dropped: the default comes back only if the reader leaves value
// alone when the tag is absent.
template <class T>
T ReadTag(bool (*read)(const GADict&, std::int32_t, T&), const GADict& entry, std::int32_t tag, T value = T()) {
  read(entry, tag, value);
  return value;
}

}  // namespace

bool GOVOldEntry::Has(std::int32_t tag) const { return data_.GetEntry().Contains(GrTagKey(tag)); }
bool GOVOldEntry::GetBool(std::int32_t tag, bool absent) const { return ReadTag(GOGetTaggedBool, data_, tag, absent); }
std::int32_t GOVOldEntry::GetInteger(std::int32_t tag, std::int32_t absent) const {
  return ReadTag(GOGetTaggedInteger, data_, tag, absent);
}
double GOVOldEntry::GetDouble(std::int32_t tag, double absent) const {
  return ReadTag(GOGetTaggedDouble, data_, tag, absent);
}
// The name is read as unsigned, so the default makes a round trip: -1 goes in as 4294967295 and
// comes back as -1.
std::int32_t GOVOldEntry::GetCode(std::int32_t tag, std::int32_t absent) const {
  return static_cast<std::int32_t>(ReadTag(GOGetTaggedName, data_, tag, static_cast<std::uint32_t>(absent)));
}
GString GOVOldEntry::GetText(std::int32_t tag) const { return ReadTag(GOGetTaggedText, data_, tag); }
GBuffer GOVOldEntry::GetBytes(std::int32_t tag) const { return ReadTag(GOGetTaggedString, data_, tag); }
GString GOVOldEntry::GetSystemText(std::int32_t tag) const {
  return GString(GetBytes(tag), GPlatformEncoding::GetSystemEncoding());
}

std::int32_t GOVOldEntry::GetVisitorID() const { return GetCode(kVisitorIDTag); }
std::int32_t GOVOldEntry::GetCount() const { return GetInteger(GrTag::kCount, 1); }
bool GOVOldEntry::IsWarning() const { return GetCode(GrTag::kResult) == GrTag::kWarningResult; }

GODBPlace GOVOldEntry::GetPlace() const {
  GrReportField location;
  GOGetEntryLocation(data_, location);
  return location.GetPlace();
}

GOVOldEntry& GOVOldEntry::AsFixed() {
  fixed_ = true;
  return *this;
}

// Has a side effect: an error clears passed_, so call it just once for a line that is really put
// out. The test for fixed_ comes first, so a fixed error leaves passed_ true.
GODBKind GOVOldEntry::TakeKind() {
  if (fixed_) return GODBKind::kFixed;
  if (IsWarning()) return GODBKind::kWarning;
  passed_ = false;
  return GODBKind::kError;
}

void GOVOldEntry::Put(const GString& text) {
  GODBInterpreter::Current()->LogText(TakeKind(), text, GODBCountMode::kAddCount);
}

void GOVOldEntry::PutCounted(const GString& text) {
  GODBInterpreter::Current()->PutMessage(TakeKind(), text, GetCount(), GODBCountMode::kAddCount);
}

void GOVOldEntry::PutAtPlace(const GString& text) {
  GODBInterpreter::Current()->PutPlacedMessage(TakeKind(), text, GetPlace(), GODBCountMode::kAddCount);
}

void GOVOldEntry::PutAtObject(const GString& text) { PutAtObject(text, GetCount()); }
void GOVOldEntry::PutAtObject(const GString& text, std::int32_t count) {
  GODBInterpreter::Current()->PutObjectMessage(TakeKind(), text, count, GetPlace(), GODBCountMode::kAddCount);
}
