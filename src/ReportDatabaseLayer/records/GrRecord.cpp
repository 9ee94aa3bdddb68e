#include "ReportDatabaseLayer/records/GrRecord.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "ReportDatabaseLayer/records/GrRecordCollection.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"

namespace {

// Only the first box is ever shown; the others stand by in case its object goes. So there are those of the first
// objects and of some later ones while a page is visited, and a few afterwards.
constexpr std::size_t kDenseBoxes = 4096, kSparseBoxStep = 61, kSpareBoxes = 4;

// A state and its opposite cancel each other. False when the object had this state.
bool ApplyLoggedState(std::map<GrObjectPool::Index, bool>& states, GrObjectPool::Index object, bool logged) {
  const auto [state, isNew] = states.try_emplace(object, logged);
  if (isNew || state->second == logged) return isNew;
  states.erase(state);
  return true;
}

}  // namespace

// The states met on the way down the linked records; the first of an object counts.
struct GrRecord::SignOffs {
  void Add(const GrObjectID& object, bool logged) {
    if (objects.Intern(object.GetSubject().Clone()) == isLogged.size()) isLogged.push_back(logged);
  }
  bool IsSignedOff(const GrObjectID& object, std::int32_t pageIndex) const {
    if (isLogged.empty()) return false;
    const GrObjectID& subject = object.GetSubject();
    const bool isArea = subject.GetKind() == GrObjectIDKind::kArea && pageIndex >= 0;
    const Index found = isArea ? objects.Find(GrPageID(pageIndex)) : objects.Find(subject);
    return found != GrObjectPool::kNone && !isLogged[found];
  }

  GrObjectPool objects;
  std::vector<bool> isLogged;
};

// Logging.

std::uint32_t GrRecord::Column::FindValue(const GrValue& value) {
  const std::vector<GrFinding>& known = findings.Open();
  if (!known.empty() && values[known.back().value]->IsEqual(value)) return known.back().value;
  while (index.GetCount() < values.size()) index.Add(values[index.GetCount()]->Hash());
  return index.Find(value.Hash(), [&](std::uint32_t i) { return values[i]->IsEqual(value); });
}

std::uint32_t GrRecord::Column::Intern(std::unique_ptr<GrValue> value) {
  if (const std::uint32_t known = FindValue(*value); known != GrHashIndex::kNone) return known;
  values.push_back(GSharedObject<GrValue>(value.release()));
  return static_cast<std::uint32_t>(values.size() - 1);
}

GrRecord::Column* GrRecord::FindColumn(const GInternedName& key) {
  for (Column& column : columns_) {
    if (column.key == key) return &column;
  }
  return nullptr;
}

GrRecord::Column& GrRecord::GetColumn(const GInternedName& key) {
  Column* column = FindColumn(key);
  return column ? *column : columns_.emplace_back(Column{key, {}, {}, {}});
}

void GrRecord::Add(Column& column, std::uint32_t value, std::unique_ptr<GrObjectID> object, const GRect* bounds) {
  const Index index = collection_.objects_.Intern(std::move(object));
  collection_.GetParent().MarkModified();
  const bool isWanted = bounds_.size() < kDenseBoxes || index % kSparseBoxStep == 0;
  if (bounds && isWanted && !firstObjectBox_ && (bounds_.empty() || bounds_.back().object != index)) {
    bounds_.push_back({index, *bounds});
  }
  column.findings.Open().push_back({value, index});
}

void GrRecord::AddValue(const GInternedName& key, std::unique_ptr<GrValue> value, std::unique_ptr<GrObjectID> object) {
  Column& column = GetColumn(key);
  Add(column, column.Intern(std::move(value)), std::move(object), nullptr);
}

void GrRecord::AddValueWithBounds(const GInternedName& key, std::unique_ptr<GrValue> value,
                                  std::unique_ptr<GrObjectID> object, const GRect& bounds) {
  Column& column = GetColumn(key);
  Add(column, column.Intern(std::move(value)), std::move(object), &bounds);
}

void GrRecord::AddInstance(std::unique_ptr<GrObjectID> object, const GRect* bounds) {
  Column& column = GetColumn("Instances"_name);
  std::uint32_t zero = column.FindValue(GrValueNumber());
  if (zero == GrHashIndex::kNone) zero = column.Intern(std::make_unique<GrValueNumber>());
  Add(column, zero, std::move(object), bounds);
}

void GrRecord::ReplaceValue(GrRecordEntry& entry, const GInternedName& key, std::unique_ptr<GrValue> value) {
  const GrValue* old = entry.GetValue(key);
  if (old && old->IsEqual(*value)) return;
  Column& column = GetColumn(key);
  const Index object = collection_.objects_.Find(entry.GetObjectID());
  std::erase_if(column.findings.Open(), [&](const GrFinding& finding) {
    return finding.object == object && old && column.values[finding.value]->IsEqual(*old);
  });
  entry.SetValue(key, *value);
  AddValue(key, std::move(value), entry.GetObjectID().Clone());
}

// True when findings went.
template <class IsKept>
bool GrRecord::KeepObjects(IsKept&& isKept) {
  std::size_t removed = 0;
  for (Column& column : columns_) {
    removed += std::erase_if(column.findings.Open(), [&](const GrFinding& finding) { return !isKept(finding.object); });
  }
  std::erase_if(columns_, [](Column& column) { return column.findings.Open().empty(); });
  std::erase_if(bounds_, [&](const Bounds& bounds) { return !isKept(bounds.object); });
  return removed > 0;
}

bool GrRecord::RemoveObject(const GrObjectID& object) {
  collection_.GetParent().MarkModified();
  const Index index = collection_.objects_.Find(object);
  return KeepObjects([&](Index other) { return other != index; });
}

void GrRecord::SetObjectLogged(std::unique_ptr<GrObjectID> object, bool logged) {
  const Index index = collection_.objects_.Intern(object->GetSubject().Clone());
  if (ApplyLoggedState(pendingStates_, index, logged)) collection_.GetParent().MarkModified();
}

// Reading.

std::vector<GrRecord*> GrRecord::GetLinkedRecords() const {
  GrRecordCollection* inherited = collection_.GetParent().GetInheritedRecords();
  return inherited ? inherited->FindLinkedRecords(configuration_) : std::vector<GrRecord*>();
}

std::vector<GrRecordEntry> GrRecord::GetObjectValues() {
  std::vector<GrRecordEntry> entries;
  for (Findings& findings : GetFindings()) {
    entries.insert(entries.end(), std::make_move_iterator(findings.instances.begin()),
                   std::make_move_iterator(findings.instances.end()));
  }
  return entries;
}

std::vector<GrRecord::Findings> GrRecord::GetFindings() {
  SignOffs seen;
  std::vector<Findings> findings;
  CollectFindings(seen, findings);
  return findings;
}

void GrRecord::CollectFindings(SignOffs& seen, std::vector<Findings>& out) {
  const GrObjectPool& pool = collection_.objects_;
  for (const auto& [object, logged] : loggedStates_) seen.Add(*pool.Get(object), logged);

  const std::int32_t pageIndex = collection_.GetParent().GetPageIndex();
  const auto table = std::make_shared<GrRecordEntry::Table>();
  GrObjectPool::Marks rows(pool);
  std::vector<std::vector<GrFinding>> findings;
  for (const Column& column : columns_) {
    for (const GrFinding& finding : findings.emplace_back(column.findings.Read())) {
      if (rows.Has(finding.object) || seen.IsSignedOff(*pool.Get(finding.object), pageIndex)) continue;
      rows.Set(finding.object, static_cast<std::uint32_t>(table->objects.size()));
      table->objects.push_back(pool.Get(finding.object));
    }
  }
  for (std::size_t i = 0; i < columns_.size(); ++i) {
    const Column& column = columns_[i];
    std::vector<GSharedObject<const GrValue>> cells(table->objects.size());
    for (const GrFinding& finding : findings[i]) {
      if (rows.Has(finding.object)) cells[rows.Get(finding.object)] = column.values[finding.value];
    }
    table->columns.push_back({column.key, std::move(cells)});
  }
  std::vector<GrRecordEntry>& instances = out.emplace_back(Findings{this, {}}).instances;
  instances.reserve(table->objects.size());
  for (std::uint32_t row = 0; row < table->objects.size(); ++row) instances.push_back(GrRecordEntry(table, row));

  for (GrRecord* linked : GetLinkedRecords()) linked->CollectFindings(seen, out);
}

const GrRecord& GrRecord::GetFirstWithFindings() const {
  if (!columns_.empty()) return *this;
  const std::vector<GrRecord*> linked = GetLinkedRecords();
  return linked.empty() ? *this : linked.front()->GetFirstWithFindings();
}

GRect GrRecord::GetFirstObjectBox() const {
  const GrRecord& record = GetFirstWithFindings();
  return record.firstObjectBox_.value_or(record.bounds_.empty() ? GRect() : record.bounds_.front().box);
}

// The flush.

void GrRecord::Renumber(const std::vector<Index>& newIndices) {
  for (Column& column : columns_) {
    for (GrFinding& finding : column.findings.Open()) finding.object = newIndices[finding.object];
  }
  for (Bounds& bounds : bounds_) bounds.object = newIndices[bounds.object];
  KeepObjects([](Index object) { return object != GrObjectPool::kNone; });
  for (States* states : {&pendingStates_, &loggedStates_}) {
    for (const auto& [object, logged] : std::exchange(*states, {})) {
      if (newIndices[object] != GrObjectPool::kNone) ApplyLoggedState(*states, newIndices[object], logged);
    }
  }
}

void GrRecord::CommitStates() {
  for (const auto& [object, logged] : std::exchange(pendingStates_, {}))
    ApplyLoggedState(loggedStates_, object, logged);
  if (loggedStates_.empty()) return;
  // An object that is signed off where it was found loses its findings, and then needs no state.
  GrObjectPool::Marks removed(collection_.objects_);
  KeepObjects([&](Index object) {
    const auto state = loggedStates_.find(object);
    if (state != loggedStates_.end() && !state->second) removed.Set(object);
    return !removed.Has(object);
  });
  std::erase_if(loggedStates_, [&](const auto& state) { return removed.Has(state.first); });
}

void GrRecord::RemoveIncompleteObjects() {
  const GTable<GInternedName> keys = configuration_.GetInstanceKeys();
  if (keys.GetCount() < 2) return;
  GrObjectPool::Marks keysFound(collection_.objects_);
  std::uint32_t count = 0;
  for (const GInternedName& key : keys) {
    if (Column* column = FindColumn(key)) {
      for (const GrFinding& finding : column->findings.Open()) {
        if (count == 0 || keysFound.Get(finding.object) == count) keysFound.Set(finding.object, count + 1);
      }
    }
    ++count;
  }
  KeepObjects([&](Index object) { return keysFound.Get(object) == count; });
}

// Leaves the findings as they are stored: value by value, each object once, at its last place.
void GrRecord::RemoveDuplicateIDs() {
  for (Column& column : columns_) {
    std::vector<GrFinding>& findings = column.findings.Open();
    const auto byValue = [](const GrFinding& a, const GrFinding& b) { return a.value < b.value; };
    if (!std::is_sorted(findings.begin(), findings.end(), byValue)) {
      std::stable_sort(findings.begin(), findings.end(), byValue);
    }
    GrObjectPool::Marks lastValue(collection_.objects_);
    auto kept = findings.rbegin();
    for (auto finding = kept; finding != findings.rend(); ++finding) {
      if (lastValue.Get(finding->object) == finding->value) continue;
      lastValue.Set(finding->object, finding->value);
      *kept++ = *finding;
    }
    findings.erase(findings.begin(), kept.base());
    column.findings.Pack();
    column.index.Clear();
  }
}

void GrRecord::DropLaterBoxes() {
  if (bounds_.size() > kSpareBoxes) bounds_ = std::vector<Bounds>(bounds_.begin(), bounds_.begin() + kSpareBoxes);
}

void GrRecord::FixFirstObjectBox() {
  if (!firstObjectBox_ && !bounds_.empty()) firstObjectBox_ = bounds_.front().box;
  bounds_ = std::vector<Bounds>();
}

void GrRecord::KeepResources(GrResourceKeeper& keeper) {
  for (Column& column : columns_) {
    for (const auto& value : column.values) value->KeepResources(keeper);
    column.index.Clear();
  }
}

// The stored form.

void GrRecord::ReadFrom(const GADict& stored) {
  if (const GAObject variables = stored.Get("LoggedVariables"_name); variables.Is(kGADict)) {
    ReadLoggedVariables(GADict::FromObject(variables));
  }
  ReadLoggedStates(stored.Get("UnLoggedIDs"_name), false);
  ReadLoggedStates(stored.Get("ReLoggedIDs"_name), true);
  if (const GAObject box = stored.Get("FirstObjectBBox"_name); box.Is(kGAArray) && !firstObjectBox_) {
    firstObjectBox_ = GrStored::ReadRect(GAArray::FromObject(box));
  }
  RemoveDuplicateIDs();
}

void GrRecord::ReadLoggedVariables(const GADict& variables) {
  GInternedName key;
  GAObject entries, entry;
  for (GADictIterator i(variables); i.Next(key, entries);) {
    if (!entries.Is(kGAArray)) continue;
    for (GAArrayIterator j(GAArray::FromObject(entries)); j.Next(entry);) {
      if (!entry.Is(kGADict)) continue;
      const GAArray ids = GADict::FromObject(entry).GetArray("IDs"_name);
      if (ids.GetCount() == 0) continue;
      Column& column = GetColumn(key);
      const std::uint32_t value = column.Intern(GrValue::CreateFromObject(GADict::FromObject(entry).Get("Value"_name)));
      for (std::int32_t k = 0; k < ids.GetCount(); ++k) {
        column.findings.Open().push_back(
            {value, collection_.objects_.Intern(GrObjectID::CreateFromObject(ids.GetAt(k)))});
      }
    }
  }
  // A file's dictionary has an order of its own, and the first key gives the order of the instances.
  std::stable_partition(columns_.begin(), columns_.end(),
                        [](const Column& column) { return column.key == "Instances"_name; });
}

void GrRecord::ReadLoggedStates(const GAObject& list, bool logged) {
  if (!list.Is(kGAArray)) return;
  GAObject id;
  for (GAArrayIterator i(GAArray::FromObject(list)); i.Next(id);) {
    ApplyLoggedState(loggedStates_, collection_.objects_.Intern(GrObjectID::CreateFromObject(id)), logged);
  }
}

GADict GrRecord::WriteTo(const GADoc& doc, GrRecordStore::Writer& configurations) const {
  const GADict dict(doc, kGAIndirect);
  if (firstObjectBox_ && !GRect::IsEqual(*firstObjectBox_, GRect())) {
    dict.Put("FirstObjectBBox"_name, GrStored::NewRect(doc, *firstObjectBox_));
  }
  dict.Put("Configuration"_name, configurations.WriteConfiguration(configuration_, doc));
  if (!columns_.empty()) {
    const GADict variables(doc, kGAIndirect);
    for (const Column& column : columns_) variables.Put(column.key, WriteValueTable(column, doc));
    dict.Put("LoggedVariables"_name, variables);
  }
  WriteLoggedStates(dict, "UnLoggedIDs"_name, false);
  WriteLoggedStates(dict, "ReLoggedIDs"_name, true);
  return dict;
}

GAArray GrRecord::WriteValueTable(const Column& column, const GADoc& doc) const {
  const GAArray entries(doc, kGAIndirect);
  const std::vector<GrFinding> findings = column.findings.Read();
  for (auto finding = findings.begin(); finding != findings.end();) {
    const std::uint32_t value = finding->value;
    const GAArray ids(doc);
    for (; finding != findings.end() && finding->value == value; ++finding) {
      if (const GAObject id = collection_.objects_.Get(finding->object)->WriteTo(doc); !id.IsNull()) ids.Append(id);
    }
    const GADict entry(doc);
    entry.Put("Value"_name, column.values[value]->WriteTo(doc));
    entry.Put("IDs"_name, ids);
    entries.Append(entry);
  }
  return entries;
}

void GrRecord::WriteLoggedStates(const GADict& dict, const GInternedName& key, bool logged) const {
  if (loggedStates_.empty()) return;
  const GADoc doc = dict.GetDoc();
  const GAArray ids(doc);
  for (const auto& [object, state] : loggedStates_) {
    if (state != logged) continue;
    if (const GAObject id = collection_.objects_.Get(object)->WriteTo(doc); !id.IsNull()) ids.Append(id);
  }
  if (ids.GetCount() > 0) dict.Put(key, ids);
}
