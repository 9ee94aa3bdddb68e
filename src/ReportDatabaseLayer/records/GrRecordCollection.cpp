/*
 * Keeps the records of one place, with the pool of objects and the list of boxes that these
 * records refer to by index. Logging looks records up by configuration and adds boxes; a flush
 * then rewrites object ids, compacts the records and finishes them. Searches for linked or visible
 * records also go on through the inherited records of the parent. As the records hold bare
 * indices, whatever reorders objects or boxes here must pass the new numbers on to them.
 */
#include "ReportDatabaseLayer/records/GrRecordCollection.h"

#include <algorithm>

#include "pdf-core/objects/GADoc.h"

GrRecord& GrRecordCollection::GetOrCreateRecord(GrRecordConfiguration& configuration) {
  if (GrRecord* known = FindRecord(configuration)) return *known;
  records_.push_back(std::make_unique<GrRecord>(configuration, *this));
  if (byConfiguration_) byConfiguration_->Put(&configuration, records_.back().get());
  return *records_.back();
}

// The index goes by the configuration's address, so an equal one of another database isn't found.
// It is either absent or complete: GetOrCreateRecord adds to an existing index, and whatever
// erases records resets it.
GrRecord* GrRecordCollection::FindRecord(const GrRecordConfiguration& configuration) const {
  if (records_.empty()) return nullptr;
  if (!byConfiguration_) {
    byConfiguration_ = std::make_unique<Index>();
    for (const auto& record : records_) byConfiguration_->Put(&record->GetConfiguration(), record.get());
  }
  GrRecord* const* record = byConfiguration_->Find(&configuration);
  return record ? *record : nullptr;
}

void GrRecordCollection::RemoveRecord(const GrRecordConfiguration& configuration) {
  byConfiguration_.reset();
  std::erase_if(records_, [&](const auto& record) { return &record->GetConfiguration() == &configuration; });
  parent_.MarkModified();
}

// An own record under this very configuration is the whole answer. Otherwise the walk starts here
// again, now by Equals, and ends after the first place with a match.
std::vector<GrRecord*> GrRecordCollection::FindLinkedRecords(const GrRecordConfiguration& configuration) {
  if (GrRecord* own = FindRecord(configuration)) return {own};
  std::vector<GrRecord*> found;
  for (GrRecordCollection* place = this; place && found.empty(); place = place->parent_.GetInheritedRecords()) {
    for (const auto& record : place->records_) {
      if (GrRecordConfiguration::Equals(record->GetConfiguration(), configuration)) found.push_back(record.get());
    }
  }
  return found;
}

std::vector<GrRecord*> GrRecordCollection::GetVisibleRecords() {
  std::vector<GrRecord*> visible;
  for (GrRecordCollection* place = this; place; place = place->parent_.GetInheritedRecords()) {
    // Only records of nearer places can hide one, so equal ones at the same place all stay. With
    // two own records, newer is 2 while the first parent is searched.
    const auto newer = static_cast<std::ptrdiff_t>(visible.size());
    for (const auto& record : place->records_) {
      const auto standsForIt = [&](const GrRecord* other) {
        return GrRecordConfiguration::Equals(other->GetConfiguration(), record->GetConfiguration());
      };
      if (std::none_of(visible.begin(), visible.begin() + newer, standsForIt)) visible.push_back(record.get());
    }
  }
  const auto getNumber = [](const GrRecord* record) {
    return record->GetFirstWithFindings().GetConfiguration().GetNumber();
  };
  std::ranges::stable_sort(visible, {}, getNumber);
  return visible;
}

void GrRecordCollection::CollectConfigurations(GTable<GrRecordConfiguration*>& out) const {
  for (const auto& record : records_) out.Append(&record->GetConfiguration());
}

void GrRecordCollection::RewriteObjectIDs(const GrObjectPool::Change& change) {
  const std::vector<GrObjectPool::Index> newIndices = objects_.Rewrite(change);
  GrObjectPool::Index next = 0;
  // Entry i is the new index of object i. If all are unchanged, nothing needs renumbering; with
  // {0, 0, 1}, a box of object 2 becomes one of object 1.
  if (std::all_of(newIndices.begin(), newIndices.end(), [&](GrObjectPool::Index index) { return index == next++; }))
    return;
  for (Box& box : boxes_) {
    if (box.object != GrObjectPool::kNone) box.object = newIndices[box.object];
  }
  for (const auto& record : records_) record->Renumber(newIndices);
}

void GrRecordCollection::MoveBoxes(const GMatrix& matrix) {
  for (Box& box : boxes_) box.box.Transform(matrix);
}

// What was found of an object, or done to it, counts also when a later action has taken the object away.
void GrRecordCollection::RefreshObjectIDs(GrPagePlaces& places) {
  // An id that can't be resolved gets a fresh one in its place instead of being removed, so its
  // findings stay.
  RewriteObjectIDs([&](GSharedObject<GrObjectID>& id) {
    if (!id->Resolve(places)) id = GSharedObject<GrObjectID>(GrAnyObjectID::CreateNext().release());
    return true;
  });
  for (const auto& record : records_) record->CommitStates();
}

void GrRecordCollection::CompactRecords() {
  for (const auto& record : records_) {
    record->RemoveIncompleteObjects();
    record->RemoveDuplicateIDs();
    record->DropLaterBoxes();
    record->Shrink();
  }
  DropUnusedBoxes();
  records_.shrink_to_fit();
  byConfiguration_.reset();
  objects_.Shrink();
}

std::uint32_t GrRecordCollection::AddBox(GrObjectPool::Index object, const GRect& box) {
  const auto next = static_cast<std::uint32_t>(boxes_.size());
  if (object != GrObjectPool::kNone) {
    // The object must be in the pool already, as the table grows just to the pool's count.
    if (object >= boxOfObject_.size()) boxOfObject_.resize(objects_.GetCount(), GrObjectPool::kNone);
    std::uint32_t& known = boxOfObject_[object];
    // Only an object's last box is compared: the same box twice gives one number, but boxes A, B,
    // A give three.
    if (known != GrObjectPool::kNone && boxes_[known].box == box) return known;
    known = next;
  }
  boxes_.push_back({object, box});
  return next;
}

void GrRecordCollection::DropUnusedBoxes() {
  // This table holds box numbers, which the renumbering below would make stale.
  boxOfObject_ = std::vector<std::uint32_t>();
  std::vector<std::uint32_t> newIndices(boxes_.size(), GrObjectPool::kNone);
  std::vector<Box> used;
  for (const auto& record : records_) {
    // Here finding.object is a box number. New numbers go by first use: if the records use box 3
    // and then box 1, these become 0 and 1.
    record->boxes_.ForEach([&](const GrFinding& finding) {
      std::uint32_t& index = newIndices[finding.object];
      if (index != GrObjectPool::kNone) return;
      index = static_cast<std::uint32_t>(used.size());
      used.push_back(boxes_[finding.object]);
    });
  }
  // With every box in use, boxes_ and the old numbers both stay, even where newIndices has another
  // order.
  if (used.size() == boxes_.size()) return;
  boxes_ = std::vector<Box>(used);  // no larger than need be
  for (const auto& record : records_) record->RenumberBoxes(newIndices);
}

void GrRecordCollection::Finish() {
  // Fixing leaves a record its first box alone, so the unused boxes can only be dropped
  // afterwards.
  for (const auto& record : records_) record->FixFirstObjectBox();
  std::erase_if(records_, [](const auto& record) { return record->IsEmpty(); });
  byConfiguration_.reset();
  DropUnusedBoxes();
}

void GrRecordCollection::KeepResources(GrResourceKeeper& keeper) {
  for (const auto& record : records_) record->KeepResources(keeper);
}

void GrRecordCollection::ReadFrom(const GAObject& stored, GrRecordStore::Reader& configurations) {
  if (!stored.Is(kGAArray)) return;
  const GAArray records = GAArray::FromObject(stored);
  for (std::int32_t i = 0; i < records.GetCount(); ++i) {
    const GADict record = records.GetDictAt(i);
    GetOrCreateRecord(configurations.ReadConfiguration(record.GetDict("Configuration"_name))).ReadFrom(record);
  }
  objects_.Shrink();
}

GAArray GrRecordCollection::WriteTo(const GADoc& doc, GrRecordStore::Writer& configurations) const {
  const GAArray records(doc);
  for (const auto& record : records_) {
    if (!record->IsEmpty()) records.Append(record->WriteTo(doc, configurations));
  }
  return records;
}
