/*
 * Keeps the numbered change records of a session beside a copy of each application's description,
 * and carries both to and from two dictionaries of a document. Add fills both containers, and the
 * key that it forms from the application's number links a record to its application, in memory as
 * in the stored form. Write cuts a log that is too long and leaves the one in memory whole. Read
 * appends to what is there and gives fresh numbers, because record numbers aren't stored.
 */
#include "VeltracePDFCoreLayer/editlog/GvwEditLog.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GException.h"
#include "VeltracePDFCoreLayer/Texts.h"
#include "VeltracePDFCoreLayer/editlog/GvwApplicationRegistry.h"
#include "pdf-core/objects/GADoc.h"

namespace {

// Readers of old can't hold longer arrays.
constexpr std::int32_t kMostElements = 8191;

// Stops at the limit without leaving a mark: of 8200 regions the first 8191 are written. Records
// that are too many have been through Shorten before they get here.
template <class Element, class Write>
GAArray WriteElements(const GADoc& doc, const GTable<Element>& elements, Write write) {
  const GAArray array(doc);
  const std::int32_t count = std::min(elements.GetCount(), kMostElements);
  for (std::int32_t i = 0; i < count; ++i) array.Append(write(elements[i], doc));
  return array;
}

// Application 12 gets the key "12A", which is both the key in the applications' dictionary and the
// AppID of its records.
GInternedName GetApplicationKey(std::int32_t application) { return GInternedName(std::to_string(application) + "A"); }

}  // namespace

const GvwApplicationRecord* GvwEditLog::GetApplication(std::int32_t index) const {
  return applications_.Find(items_[index].application);
}

const GvwEditLogItem* GvwEditLog::Find(std::int32_t number) const {
  const auto at = std::find_if(items_.begin(), items_.end(), [&](const auto& item) { return item.number == number; });
  return at == items_.end() ? nullptr : at;
}

bool GvwEditLog::Remove(std::int32_t number) {
  const GvwEditLogItem* item = Find(number);
  if (!item) return false;
  // Find returns a pointer into the table, so its distance from the beginning is the index. The
  // pointer must not be used after the removal.
  items_.RemoveAt(static_cast<std::int32_t>(item - items_.begin()));
  return true;
}

bool GvwEditLog::IsFull() const { return items_.GetCount() >= kMostElements; }

std::int32_t GvwEditLog::Add(std::int32_t application, const GvwEditLogRecord& record) {
  const GInternedName key = GetApplicationKey(application);
  // Only the first record under a key consults the registry; later changes there don't reach this
  // log. An unregistered application gets an empty description, so that its key still has an entry
  // when the log is written.
  if (!applications_.Contains(key)) {
    const GvwApplicationRecord* registered = GvwApplicationRegistry::Lookup(application);
    applications_.Put(key, registered ? *registered : GvwApplicationRecord());
  }
  // The counter only goes up, also after a removal: when record 3 is removed and was the last, the
  // next one still becomes 4.
  items_.Append({record, key, nextNumber_});
  return nextNumber_++;
}

// As many records as there is room for.
GTable<GvwEditLogItem> GvwEditLog::Shorten() const {
  // Must be called only for a log above the limit. Of 9000 records the first 8190 stay as they
  // are, and the 8191st keeps its application and number but gets the text about further changes.
  GTable<GvwEditLogItem> items(items_);
  items.SetCount(kMostElements);
  const auto text = static_cast<std::uint32_t>(GvwTexts::kFurtherChanges.GetNumber());
  items[kMostElements - 1].record = GvwEditLogRecord(text);
  return items;
}

void GvwEditLog::Write(const GADoc& doc, GAObject& records, GAObject& applications) const {
  // Set before anything else, so that an empty log leaves two null objects even when applications
  // are still noted from removed records.
  records = applications = GANull();
  if (items_.IsEmpty()) return;

  const GADict names(doc, kGAIndirect);
  for (const auto& slot : applications_) {
    const GADict name(doc);
    name.Put("Cryptic"_name, GAString(doc, slot.value.codedName));
    name.Put("ShortUser"_name, GAString(doc, slot.value.shortName));
    name.Put("LongUser"_name, GAString(doc, slot.value.longName));
    name.Put("Version"_name, GAString(doc, slot.value.GetShownVersion()));
    names.Put(slot.key, name);
  }
  applications = names;

  const GADict log(doc, kGAIndirect);
  // An empty table here means that nothing had to be cut, which spares a copy of the log. Exactly
  // 8191 records are still written unchanged.
  const GTable<GvwEditLogItem> shortened = items_.GetCount() > kMostElements ? Shorten() : GTable<GvwEditLogItem>();
  const GTable<GvwEditLogItem>& items = shortened.IsEmpty() ? items_ : shortened;
  log.Put("Records"_name, WriteElements(doc, items, [](const GvwEditLogItem& item, const GADoc& target) {
            const GADict dict(target);
            dict.Put("Version"_name, GANumber(target, 1));
            dict.Put("AppID"_name, GAName(target, item.application));
            dict.Put("Description"_name, WriteElements(target, item.record.GetDescriptions(), WriteEditLogDescription));
            if (!item.record.GetEntries().IsEmpty()) {
              dict.Put("Regions"_name, WriteElements(target, item.record.GetEntries(), WriteEditLogRegion));
            }
            return dict;
          }));
  log.Put("Version"_name, GANumber(doc, 1));
  records = log;
}

void GvwEditLog::ReadApplications(const GADict& dict) {
  GInternedName key;
  GAObject value;
  for (GADictIterator i(dict); i.Next(key, value);) {
    const GADict name = GADict::FromObject(value);
    GvwApplicationRecord record;
    record.shortName = name.GetString("ShortUser"_name).GetText();
    record.longName = name.GetString("LongUser"_name).GetText();
    record.version = name.GetString("Version"_name).GetText();
    applications_.Put(key, record);
  }
}

void GvwEditLog::ReadRecords(const GADict& dict) {
  dict.GetNumber("Version"_name);
  const GAArray records = dict.GetArray("Records"_name);
  for (std::int32_t i = 0, count = records.GetCount(); i < count; ++i) {
    const GADict stored = records.GetDictAt(i);
    GvwEditLogItem item;
    item.application = stored.GetName("AppID"_name).GetName();
    const GAArray descriptions = stored.GetArray("Description"_name);
    for (std::int32_t j = 0, size = descriptions.GetCount(); j < size; ++j) {
      item.record.GetDescriptions().Append(ReadEditLogDescription(descriptions.GetDictAt(j)));
    }
    if (stored.Contains("Regions"_name)) {
      const GAArray regions = stored.GetArray("Regions"_name);
      for (std::int32_t j = 0, size = regions.GetCount(); j < size; ++j) {
        item.record.AppendEntry(ReadEditLogRegion(regions.GetDictAt(j)));
      }
    }
    // Counting goes on from the numbers already given, so records that are read can't clash with
    // those added before.
    item.number = nextNumber_++;
    items_.Append(std::move(item));
  }
}

void GvwEditLog::Read(const GAObject& records, const GAObject& applications) {
  // The handler for aborts has to come first, since the first one that matches is taken: an abort
  // reaches the caller and drops nothing, while any other GException ends in the drop.
  const auto attempt = [](auto&& read, auto&& drop) {
    try {
      read();
    } catch (const GAbortException&) {
      throw;
    } catch (const GException&) {
      drop();
    }
  };
  if (applications.Is(kGADict)) {
    attempt([&] { ReadApplications(GADict::FromObject(applications)); }, [&] { applications_.RemoveAll(); });
  }
  // Tried apart from the applications, so damage to one leaves the other readable. Clearing also
  // takes the records that the log held before this call.
  if (records.Is(kGADict)) {
    attempt([&] { ReadRecords(GADict::FromObject(records)); }, [&] { items_.Clear(); });
  }
}
