/*
 * Collects what was logged for one configuration, prepares it for storage, and answers queries
 * over it and the records linked below it. Each column holds the values of one key, and its
 * findings pair a value's number with an object's index in the pool of collection_. Boxes and
 * states refer to the collection in the same way, so whenever its lists are rewritten, Renumber
 * and RenumberBoxes must bring the record along. State changes wait as pending until CommitStates,
 * and only committed ones are read or written. Reading walks from this record down the linked ones
 * with a single set of sign-offs, so the upper records decide.
 */
#include "ReportDatabaseLayer/records/GrRecord.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <utility>

#include "ReportDatabaseLayer/records/GrRecordCollection.h"
#include "ReportDatabaseLayer/storage/GrReportDatabase.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"

namespace {

// Only the first box is ever shown; the others stand by in case its object goes. So there are those of the first
// objects and of some later ones while a page is visited, and a few afterwards.
constexpr std::uint32_t kDenseBoxes = 4096, kSparseBoxStep = 61, kSpareBoxes = 4;
// Among these it is quicker to look at each than to hash a text.
constexpr std::size_t kFewValues = 8;

// A state and its opposite cancel each other. False when the object had this state.
bool ApplyLoggedState(std::map<GrObjectPool::Index, bool>& states, GrObjectPool::Index object, bool logged) {
  // With object 5 signed off, logging it again erases the entry and answers true, as if neither
  // had happened. Signing it off a second time changes nothing and answers false.
  const auto [state, isNew] = states.try_emplace(object, logged);
  if (isNew || state->second == logged) return isNew;
  states.erase(state);
  return true;
}

}  // namespace

// The states met on the way down the linked records; the first of an object counts.
struct GrRecord::SignOffs {
  void Add(const GrObjectID& object, bool logged) {
    // The pool and isLogged grow together, so the returned index equals the size only for a new
    // object. A known one has a smaller index, and its first state stays. Taking the subject makes
    // one state hold for all numbered instances on the same object.
    if (objects.Intern(object.GetSubject().Clone()) == isLogged.size()) isLogged.push_back(logged);
  }
  bool IsSignedOff(const GrObjectID& object, std::int32_t pageIndex) const {
    if (isLogged.empty()) return false;
    const GrObjectID& subject = object.GetSubject();
    // An area is looked up by its page, so signing off the page hides it. Where there is no page
    // index, the area is looked up by itself.
    const bool isArea = subject.GetKind() == GrObjectIDKind::kArea && pageIndex >= 0;
    const Index found = isArea ? objects.Find(GrPageID(pageIndex)) : Find(subject);
    // A state of true found first also ends the search, so an object that was logged again higher
    // up stays visible although a deeper record signs it off.
    return found != GrObjectPool::kNone && !isLogged[found];
  }
  Index Find(const GrObjectID& subject) const {
    const auto* annotation = moved.empty() ? nullptr : subject.As<GrAnnotationID>();
    // The moved ones come first, since their present index could otherwise be found as that of
    // another annotation.
    const auto place = annotation ? moved.find(annotation->GetIndex()) : moved.end();
    return place != moved.end() ? place->second : objects.Find(subject);
  }
  void FollowAnnotations(const GrObjectPool& found, const GTable<std::uint32_t>* kindsNow);

  GrObjectPool objects;
  std::vector<bool> isLogged;
  const GTable<std::uint32_t>* kinds = nullptr;   // of the annotations among which the first states were met
  std::unordered_map<std::int32_t, Index> moved;  // by the index that an annotation has now
};

// Annotations get other indices when some come or go in front of them. Each state then goes with one annotation: that
// of its index, or else the first that looks like it.
void GrRecord::SignOffs::FollowAnnotations(const GrObjectPool& found, const GTable<std::uint32_t>* kindsNow) {
  // Each record on the way down has its own annotations, so the mapping of the record before does
  // not hold here.
  moved.clear();
  // Equal lists of kinds are taken to mean that the indices still fit. Without both lists there is
  // nothing to compare, and states go by index alone.
  if (!kinds || !kindsNow || *kinds == *kindsNow) return;
  const auto hashOf = [](const GrAnnotationID& annotation) {
    const GRect& rect = annotation.GetRect();
    // This only narrows the search; the kind and the whole rectangle are compared before a state
    // is given away.
    return static_cast<std::uint32_t>(GrTruncateNumber(rect.x0)) * 31 +
           static_cast<std::uint32_t>(GrTruncateNumber(rect.y0));
  };
  GrHashIndex byPlace;
  std::vector<bool> isFree(objects.GetCount());
  for (Index i = 0; i < objects.GetCount(); ++i) {
    const auto* annotation = objects.Get(i)->As<GrAnnotationID>();
    isFree[i] = annotation != nullptr;
    // Other kinds get an entry too, so that the numbers in byPlace stay the same as those in
    // objects. isFree keeps them from being matched.
    byPlace.Add(annotation ? hashOf(*annotation) : 0);
  }
  std::vector<const GrAnnotationID*> others;
  for (Index i = 0; i < found.GetCount(); ++i) {
    const auto* annotation = found.Get(i)->GetSubject().As<GrAnnotationID>();
    // Exact matches claim their states in this pass, before any lookalike is sought. Otherwise a
    // similar annotation could take the state of one that is still in its place.
    const Index same = annotation ? objects.Find(*annotation) : GrObjectPool::kNone;
    if (same != GrObjectPool::kNone) {
      isFree[same] = false;
    } else if (annotation) {
      others.push_back(annotation);
    }
  }
  for (const GrAnnotationID* annotation : others) {
    // Several identifiers can share an index, for instance as numbered instances of one
    // annotation; the first of them has settled it.
    if (moved.contains(annotation->GetIndex())) continue;
    const Index like = byPlace.Find(hashOf(*annotation), [&](Index i) {
      if (!isFree[i]) return false;
      const auto& known = *objects.Get(i)->As<GrAnnotationID>();
      return known.GetAnnotationKind() == annotation->GetAnnotationKind() &&
             GRect::IsEqual(known.GetRect(), annotation->GetRect());
    });
    if (like == GrObjectPool::kNone) continue;
    // A state is given away once. When two annotations look like the only free one, the first gets
    // its state and the second stays without.
    isFree[like] = false;
    moved.emplace(annotation->GetIndex(), like);
  }
}

// Logging.

std::uint32_t GrRecord::Column::FindValue(const GrValue& value) {
  // Findings in a row often repeat a value, so the last one is tried first. Its number means
  // something only when there are findings, hence the test before values is read.
  const std::uint32_t last = findings.GetLastRun().value;
  if (!findings.IsEmpty() && values[last]->IsEqual(value)) return last;
  if (values.size() <= kFewValues) {
    const auto isEqual = [&](const GSharedObject<GrValue>& known) { return known->IsEqual(value); };
    const auto found = std::find_if(values.begin(), values.end(), isEqual);
    return found == values.end() ? GrHashIndex::kNone : static_cast<std::uint32_t>(found - values.begin());
  }
  // Made when the ninth value is already there. Entry i stands for values[i], so the loop below
  // adds the missing hashes in the order of the values.
  if (!index) index = std::make_unique<GrHashIndex>();
  while (index->GetCount() < values.size()) index->Add(values[index->GetCount()]->Hash());
  return index->Find(value.Hash(), [&](std::uint32_t i) { return values[i]->IsEqual(value); });
}

std::uint32_t GrRecord::Column::Intern(std::unique_ptr<GrValue> value) {
  if (const std::uint32_t known = FindValue(*value); known != GrHashIndex::kNone) return known;
  // The column takes over the value here. When an equal one is known, the new one is freed on
  // return.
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

GrRecord::AllStates& GrRecord::GetStates() {
  if (!states_) states_ = std::make_unique<AllStates>();
  return *states_;
}

void GrRecord::Add(Column& column, std::uint32_t value, std::unique_ptr<GrObjectID> object, const GRect* bounds) {
  // The identifier is given up here, and from now on only its index counts. An equal one that is
  // already in the pool is used instead.
  const Index index = collection_.objects_.Intern(std::move(object));
  collection_.GetParent().MarkModified();
  // After 4096 boxes only objects whose pool index is a multiple of 61 get one: index 4880 does,
  // 4881 does not. Once the first box is fixed no more are added.
  if (bounds && !isFirstBoxFixed_ && (boxCount_ < kDenseBoxes || index % kSparseBoxStep == 0)) {
    const GrFindingList::Run& last = boxes_.GetLastRun();
    // The object field of boxes_ is an index into collection_.boxes_, not into the pool. The end
    // of the last run is thus the newest box, and several findings on one object in a row store it
    // once. Testing the count first avoids reading the last run of an empty list.
    if (boxCount_ == 0 || collection_.boxes_[last.object + last.count - 1].object != index) {
      // Boxes have no value, so the list gets 0 for it; consecutive boxes can then share a run.
      boxes_.Add({0, collection_.AddBox(index, *bounds)});
      ++boxCount_;
    }
  }
  column.findings.Add({value, index});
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
  // Instances without a value of their own share a single zero. Searching with a temporary one
  // first avoids allocating a value for each instance.
  std::uint32_t zero = column.FindValue(GrValueNumber());
  if (zero == GrHashIndex::kNone) zero = column.Intern(std::make_unique<GrValueNumber>());
  Add(column, zero, std::move(object), bounds);
}

void GrRecord::ReplaceValue(GrRecordEntry& entry, const GInternedName& key, std::unique_ptr<GrValue> value) {
  const GrValue* old = entry.GetValue(key);
  if (old && old->IsEqual(*value)) return;
  Column& column = GetColumn(key);
  const Index object = collection_.objects_.Find(entry.GetObjectID());
  std::vector<GrFinding> findings = column.findings.Read();
  // Only findings that pair this object with its old value go. Other objects keep that value, and
  // without an old value nothing is removed.
  std::erase_if(findings, [&](const GrFinding& finding) {
    return finding.object == object && old && column.values[finding.value]->IsEqual(*old);
  });
  column.findings.Assign(findings);
  // The order matters: the old value belongs to the entry and was needed for the removal above,
  // while the new one is handed over in the next line and must be copied before.
  entry.SetValue(key, *value);
  AddValue(key, std::move(value), entry.GetObjectID().Clone());
}

// True when findings went.
template <class IsKept>
bool GrRecord::KeepObjects(IsKept&& isKept) {
  // A run stands for neighbouring objects with one value: value 2, object 10 and count 3 mean the
  // objects 10, 11 and 12. The list is unpacked only if one of them has to go. isKept can be asked
  // several times about an object, so it must give the same answer each time.
  const auto keepIn = [](GrFindingList& list, auto&& isWanted) -> std::size_t {
    const auto isWhollyWanted = [&](const GrFindingList::Run& run) {
      for (std::uint32_t i = 0; i < run.count; ++i) {
        if (!isWanted(GrFinding{run.value, run.object + i})) return false;
      }
      return true;
    };
    if (list.AllRuns(isWhollyWanted)) return 0;  // as nearly always
    std::vector<GrFinding> findings = list.Read();
    const std::size_t removed = std::erase_if(findings, [&](const GrFinding& finding) { return !isWanted(finding); });
    list.Assign(findings);
    return removed;
  };
  std::size_t removed = 0;
  for (Column& column : columns_) {
    removed += keepIn(column.findings, [&](const GrFinding& finding) { return isKept(finding.object); });
  }
  // A column without findings must not stay, because GetFirstWithFindings takes a record with
  // columns for one that has findings.
  std::erase_if(columns_, [](const Column& column) { return column.findings.IsEmpty(); });
  if (!isFirstBoxFixed_) {
    // The way leads from the box to the object it belongs to. A fixed box is not asked about, so
    // it outlives its object.
    const auto isBoxKept = [&](const GrFinding& box) { return isKept(collection_.boxes_[box.object].object); };
    boxCount_ -= static_cast<std::uint32_t>(keepIn(boxes_, isBoxKept));
  }
  // Boxes are not counted; the answer is about findings alone.
  return removed > 0;
}

bool GrRecord::RemoveObject(const GrObjectID& object) {
  collection_.GetParent().MarkModified();
  // An unknown object gives kNone, which is no finding's index, so everything is kept.
  const Index index = collection_.objects_.Find(object);
  return KeepObjects([&](Index other) { return other != index; });
}

void GrRecord::SetObjectLogged(std::unique_ptr<GrObjectID> object, bool logged) {
  const Index index = collection_.objects_.Intern(object->GetSubject().Clone());
  // The state waits here until CommitStates. Taking the opposite state back cancels both, and
  // repeating one does not mark anything as modified.
  if (ApplyLoggedState(GetStates().pending, index, logged)) collection_.GetParent().MarkModified();
}

// Reading.

std::vector<GrRecord*> GrRecord::GetLinkedRecords() const {
  GrRecordCollection* inherited = collection_.GetParent().GetInheritedRecords();
  return inherited ? inherited->FindLinkedRecords(configuration_) : std::vector<GrRecord*>();
}

std::vector<GrRecordEntry> GrRecord::GetObjectValues() {
  std::vector<GrRecordEntry> entries;
  // The entries come out with this record's first, then those of the linked records in the order
  // they are visited.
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
  if (states_) {
    // This record's states are added before its findings are read, so they hide findings here and
    // further down. They do not override what a record above has said.
    for (const auto& [object, logged] : states_->logged) seen.Add(*pool.Get(object), logged);
    if (!seen.kinds) seen.kinds = collection_.GetParent().GetAnnotationKinds();
  }
  // Needs the states added above, since it matches them with the objects of this pool.
  seen.FollowAnnotations(pool, collection_.GetParent().GetAnnotationKinds());

  const std::int32_t pageIndex = collection_.GetParent().GetPageIndex();
  const auto table = std::make_shared<GrRecordEntry::Table>();
  // Maps an object's index to its row. The pool allows one set of marks at a time, and this one is
  // finished before the linked records start theirs.
  GrObjectPool::Marks rows(pool);
  std::vector<std::vector<GrFinding>> findings;
  for (const Column& column : columns_) {
    for (const GrFinding& finding : findings.emplace_back(column.findings.Read())) {
      // Rows are numbered as objects are first met, so the first column leads the order and later
      // ones only add objects that it lacks. Objects signed off get no row, and the second pass
      // skips them by that.
      if (rows.Has(finding.object) || seen.IsSignedOff(*pool.Get(finding.object), pageIndex)) continue;
      rows.Set(finding.object, static_cast<std::uint32_t>(table->objects.size()));
      table->objects.push_back(pool.Get(finding.object));
    }
  }
  for (std::size_t i = 0; i < columns_.size(); ++i) {
    const Column& column = columns_[i];
    std::vector<GSharedObject<const GrValue>> cells(table->objects.size());
    for (const GrFinding& finding : findings[i]) {
      // When an object has several values under a key, the last one read stands in the cell. An
      // object without a value for the key keeps an empty cell.
      if (rows.Has(finding.object)) cells[rows.Get(finding.object)] = column.values[finding.value];
    }
    table->columns.push_back({column.key, std::move(cells)});
  }
  std::vector<GrRecordEntry>& instances = out.emplace_back(Findings{this, {}}).instances;
  instances.reserve(table->objects.size());
  // The entries share one table and differ only in their row number.
  for (std::uint32_t row = 0; row < table->objects.size(); ++row) instances.push_back(GrRecordEntry(table, row));

  // The same sign-offs travel on, so the states met so far keep precedence in the linked records.
  for (GrRecord* linked : GetLinkedRecords()) linked->CollectFindings(seen, out);
}

const GrRecord& GrRecord::GetFirstWithFindings() const {
  if (!columns_.empty()) return *this;
  const std::vector<GrRecord*> linked = GetLinkedRecords();
  // Only the first linked record is followed at each step. If none on that path has findings, the
  // last one reached is returned, so the result may be empty.
  return linked.empty() ? *this : linked.front()->GetFirstWithFindings();
}

GRect GrRecord::GetFirstObjectBox() const {
  const GrRecord& record = GetFirstWithFindings();
  GRect box;
  // Answering false stops after the first run, whose first object is the first box. An empty list
  // leaves the default rectangle.
  record.boxes_.AllRuns([&](const GrFindingList::Run& first) {
    box = record.collection_.boxes_[first.object].box;
    return false;
  });
  return box;
}

// The flush.

void GrRecord::Renumber(const std::vector<Index>& newIndices) {
  for (Column& column : columns_) {
    std::vector<GrFinding> findings = column.findings.Read();
    // Several old indices may become one, which can leave duplicates for RemoveDuplicateIDs.
    // Dropped objects get kNone here and lose their findings below.
    for (GrFinding& finding : findings) finding.object = newIndices[finding.object];
    column.findings.Assign(findings);
  }
  KeepObjects([](Index object) { return object != GrObjectPool::kNone; });
  if (!states_) return;
  for (States* states : {&states_->pending, &states_->logged}) {
    // Each map is emptied and filled again under the new indices. If objects 3 and 7 both become 2
    // and had opposite states, these cancel and 2 has none.
    for (const auto& [object, logged] : std::exchange(*states, {})) {
      if (newIndices[object] != GrObjectPool::kNone) ApplyLoggedState(*states, newIndices[object], logged);
    }
  }
}

void GrRecord::CommitStates() {
  if (!states_) return;
  States& loggedStates = states_->logged;
  // A pending state can cancel a committed one, so logging an object again may leave no entry at
  // all.
  for (const auto& [object, logged] : std::exchange(states_->pending, {}))
    ApplyLoggedState(loggedStates, object, logged);
  if (loggedStates.empty()) return;
  // An object that is signed off where it was found loses its findings, and then needs no state.
  GrObjectPool::Marks removed(collection_.objects_);
  KeepObjects([&](Index object) {
    const auto state = loggedStates.find(object);
    // Only sign-offs whose object has findings or boxes here are marked. Those of other objects
    // stay, because they have to hide findings in linked records.
    if (state != loggedStates.end() && !state->second) removed.Set(object);
    return !removed.Has(object);
  });
  std::erase_if(loggedStates, [&](const auto& state) { return removed.Has(state.first); });
}

void GrRecord::RemoveIncompleteObjects() {
  const GTable<GInternedName> keys = configuration_.GetInstanceKeys();
  // With fewer than two keys there is no combination that could be incomplete.
  if (keys.GetCount() < 2) return;
  GrObjectPool::Marks keysFound(collection_.objects_);
  std::uint32_t count = 0;
  for (const GInternedName& key : keys) {
    if (const Column* column = FindColumn(key)) {
      column->findings.ForEach([&](const GrFinding& finding) {
        // An object moves up by one only if it had all the keys before. Of three keys, one that
        // has the first and the last stays at 1, since the last step asks for 2, and goes because
        // 1 is not 3. A second finding under the same key changes nothing.
        if (count == 0 || keysFound.Get(finding.object) == count) keysFound.Set(finding.object, count + 1);
      });
    }
    // Counted even when the column is missing, so that no object can then reach the full count.
    ++count;
  }
  KeepObjects([&](Index object) { return keysFound.Get(object) == count; });
}

// Leaves the findings as they are stored: value by value, each object once, at its last place.
void GrRecord::RemoveDuplicateIDs() {
  for (Column& column : columns_) {
    // Frees memory; FindValue builds the index again when it needs one.
    column.index.reset();
    GrFindingList::Run before;
    const bool isInOrder = column.findings.AllRuns([&](const GrFindingList::Run& run) {
      // Runs must rise by value and, within a value, by object without overlap. After a run of
      // objects 4 to 6, the next one with the same value has to start at 7 or later. Such a list
      // has no duplicates and needs no sorting.
      const bool isBehind = before.count == 0 || run.value > before.value ||
                            (run.value == before.value && run.object >= before.object + before.count);
      before = run;
      return isBehind;
    });
    if (isInOrder) continue;
    std::vector<GrFinding> findings = column.findings.Read();
    // Stable, so that within a value the order of logging remains and the last place of an object
    // can be told.
    std::stable_sort(findings.begin(), findings.end(),
                     [](const GrFinding& a, const GrFinding& b) { return a.value < b.value; });
    GrObjectPool::Marks lastValue(collection_.objects_);
    auto kept = findings.rbegin();
    for (auto finding = kept; finding != findings.rend(); ++finding) {
      // One remembered value per object is enough, because equal values lie together after
      // sorting. Going backwards, the objects 5, 6, 5 of one value become 6, 5.
      if (lastValue.Get(finding->object) == finding->value) continue;
      lastValue.Set(finding->object, finding->value);
      *kept++ = *finding;
    }
    // The kept findings have gathered at the end, so what lies in front of them is left over.
    findings.erase(findings.begin(), kept.base());
    column.findings.Assign(findings);
  }
}

void GrRecord::DropLaterBoxes() {
  const std::uint32_t wanted = isFirstBoxFixed_ ? 1 : kSpareBoxes;
  if (boxCount_ <= wanted) return;
  std::vector<GrFinding> boxes = boxes_.Read();
  // The first boxes stay, and the count is set along with the list, since other methods rely on it
  // instead of reading the list.
  boxes.resize(boxCount_ = wanted);
  boxes_.Assign(boxes);
}

void GrRecord::Shrink() {
  GrRecordStore& store = collection_.GetParent().GetReportDatabase().GetRecordStore();
  columns_.shrink_to_fit();
  for (Column& column : columns_) {
    column.values.shrink_to_fit();
    for (GSharedObject<GrValue>& value : column.values) store.ShareValue(value);
  }
}

void GrRecord::FixFirstObjectBox() {
  // Without a box nothing is fixed yet, so the next one that is added can still become the first.
  isFirstBoxFixed_ = isFirstBoxFixed_ || boxCount_ > 0;
  DropLaterBoxes();
}

void GrRecord::RenumberBoxes(const std::vector<std::uint32_t>& newIndices) {
  std::vector<GrFinding> boxes = boxes_.Read();
  // These are indices of boxes, unlike the object indices that Renumber receives.
  for (GrFinding& box : boxes) box.object = newIndices[box.object];
  boxes_.Assign(boxes);
}

void GrRecord::KeepResources(GrResourceKeeper& keeper) {
  for (Column& column : columns_) {
    for (const auto& value : column.values) value->KeepResources(keeper);
    column.index.reset();
  }
}

// The stored form.

void GrRecord::ReadFrom(const GADict& stored) {
  if (const GAObject variables = stored.Get("LoggedVariables"_name); variables.Is(kGADict)) {
    ReadLoggedVariables(GADict::FromObject(variables));
  }
  ReadLoggedStates(stored.Get("UnLoggedIDs"_name), false);
  ReadLoggedStates(stored.Get("ReLoggedIDs"_name), true);
  if (const GAObject box = stored.Get("FirstObjectBBox"_name); box.Is(kGAArray) && !isFirstBoxFixed_) {
    // The stored box names no object, hence kNone. Fixing it below keeps KeepObjects from dropping
    // it for that.
    boxes_.Add({0, collection_.AddBox(GrObjectPool::kNone, GrStored::ReadRect(GAArray::FromObject(box)))});
    boxCount_ = 1;
    isFirstBoxFixed_ = true;
  }
  // Stored lists may repeat an identifier or a value, and WriteValueTable needs the findings
  // grouped by value.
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
      // Tested before the column is made, so that entries without objects leave no empty column
      // behind.
      if (ids.GetCount() == 0) continue;
      Column& column = GetColumn(key);
      // Entries with equal values are joined under one number.
      const std::uint32_t value = column.Intern(GrValue::CreateFromObject(GADict::FromObject(entry).Get("Value"_name)));
      for (std::int32_t k = 0; k < ids.GetCount(); ++k) {
        column.findings.Add({value, collection_.objects_.Intern(GrObjectID::CreateFromObject(ids.GetAt(k)))});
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
    // An identifier in both stored lists meets its opposite here and ends up without a state.
    ApplyLoggedState(GetStates().logged, collection_.objects_.Intern(GrObjectID::CreateFromObject(id)), logged);
  }
}

GADict GrRecord::WriteTo(const GADoc& doc, GrRecordStore::Writer& configurations) const {
  const GADict dict(doc, kGAIndirect);
  if (boxCount_ > 0) {
    const GRect& box = collection_.boxes_[boxes_.Read()[0].object].box;
    // An empty rectangle is what a record without a box answers anyway, so it is not stored.
    if (!GRect::IsEqual(box, GRect())) dict.Put("FirstObjectBBox"_name, GrStored::NewRect(doc, box));
  }
  dict.Put("Configuration"_name, configurations.WriteConfiguration(configuration_, doc));
  if (!columns_.empty()) {
    const GADict variables(doc, kGAIndirect);
    for (const Column& column : columns_) variables.Put(column.key, WriteValueTable(column, doc));
    dict.Put("LoggedVariables"_name, variables);
  }
  // Pending states are not written, so CommitStates has to run before.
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
    // Takes neighbouring findings with one value together. Values in the order 0, 0, 1 give two
    // entries, but 0, 1, 0 would give three, which is why RemoveDuplicateIDs sorts them first.
    for (; finding != findings.end() && finding->value == value; ++finding) {
      // Identifiers that name nothing are left out. The entry is written even if no identifier
      // remains, and reading skips it then.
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
  if (!states_ || states_->logged.empty()) return;
  const GADoc doc = dict.GetDoc();
  const GAArray ids(doc);
  for (const auto& [object, state] : states_->logged) {
    if (state != logged) continue;
    if (const GAObject id = collection_.objects_.Get(object)->WriteTo(doc); !id.IsNull()) ids.Append(id);
  }
  if (ids.GetCount() > 0) dict.Put(key, ids);
}
