#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "ReportDatabaseLayer/records/GrFindingList.h"
#include "ReportDatabaseLayer/records/GrObjectPool.h"
#include "ReportDatabaseLayer/records/GrRecordEntry.h"
#include "ReportDatabaseLayer/records/GrRecordStore.h"

class GrRecordCollection;

// The findings of one kind at one place: a page, a document, or the database itself. A finding is a key, a value and
// an object; all those of one object make an instance. The record's collection owns it.
class GrRecord : public GNonCopyable {
 public:
  GrRecord(GrRecordConfiguration& configuration, GrRecordCollection& collection)
      : configuration_(configuration), collection_(collection) {}

  GrRecordConfiguration& GetConfiguration() const { return configuration_; }
  GrRecordCollection& GetCollection() const { return collection_; }

  void AddValue(const GInternedName& key, std::unique_ptr<GrValue> value, std::unique_ptr<GrObjectID> object);
  void AddValueWithBounds(const GInternedName& key, std::unique_ptr<GrValue> value, std::unique_ptr<GrObjectID> object,
                          const GRect& bounds);
  // The number 0 under "Instances", which every instance needs.
  void AddInstance(std::unique_ptr<GrObjectID> object, const GRect* bounds = nullptr);
  // In the record and in the entry, which is one of its instances.
  void ReplaceValue(GrRecordEntry& entry, const GInternedName& key, std::unique_ptr<GrValue> value);
  // False when the object had no findings here.
  bool RemoveObject(const GrObjectID& object);
  // False signs the object off, with all its instances here and in the linked records; true takes that back. It counts
  // from the next flush on.
  void SetObjectLogged(std::unique_ptr<GrObjectID> object, bool logged);

  // The instances of this record and of the linked ones, but for those that are signed off.
  std::vector<GrRecordEntry> GetObjectValues();
  // The same by the record that they were logged in; this one comes first.
  struct Findings {
    GrRecord* record;
    std::vector<GrRecordEntry> instances;
  };
  std::vector<Findings> GetFindings();
  // Those of the same kind at the same place in the nearest parent database that has any.
  std::vector<GrRecord*> GetLinkedRecords() const;
  // A record of nothing but sign-offs stands for the findings of those that it is linked to: this is the first of them.
  const GrRecord& GetFirstWithFindings() const;
  // Of the first instance that has one; else zero. The first flush fixes it.
  GRect GetFirstObjectBox() const;

 private:
  friend class GrRecordCollection;
  using Index = GrObjectPool::Index;
  // All findings under one key, each value once.
  struct Column {
    GInternedName key;
    std::vector<GSharedObject<GrValue>> values;
    std::unique_ptr<GrHashIndex> index;  // of the first values; brought up to date when there are many
    GrFindingList findings;

    std::uint32_t FindValue(const GrValue& value);
    std::uint32_t Intern(std::unique_ptr<GrValue> value);
  };
  using States = std::map<Index, bool>;  // whether the object is logged
  struct AllStates {
    bool IsEmpty() const { return pending.empty() && logged.empty(); }
    States pending, logged;
  };
  struct SignOffs;

  Column& GetColumn(const GInternedName& key);
  Column* FindColumn(const GInternedName& key);
  AllStates& GetStates();
  void Add(Column& column, std::uint32_t value, std::unique_ptr<GrObjectID> object, const GRect* bounds);
  template <class IsKept>
  bool KeepObjects(IsKept&& isKept);
  void CollectFindings(SignOffs& seen, std::vector<Findings>& out);

  // For the collection.
  bool IsEmpty() const { return columns_.empty() && (!states_ || states_->IsEmpty()); }
  void Renumber(const std::vector<Index>& newIndices);
  void CommitStates();
  void RemoveIncompleteObjects();
  void RemoveDuplicateIDs();
  void DropLaterBoxes();
  void Shrink();
  void FixFirstObjectBox();
  void RenumberBoxes(const std::vector<std::uint32_t>& newIndices);
  void KeepResources(GrResourceKeeper& keeper);
  void ReadFrom(const GADict& stored);
  void ReadLoggedVariables(const GADict& variables);
  void ReadLoggedStates(const GAObject& list, bool logged);
  GADict WriteTo(const GADoc& doc, GrRecordStore::Writer& configurations) const;
  GAArray WriteValueTable(const Column& column, const GADoc& doc) const;
  void WriteLoggedStates(const GADict& dict, const GInternedName& key, bool logged) const;

  GrRecordConfiguration& configuration_;
  GrRecordCollection& collection_;
  std::vector<Column> columns_;
  // Indices of the collection's boxes: those of the objects in the order of logging, and the first alone once it is
  // fixed.
  GrFindingList boxes_;
  std::uint32_t boxCount_ = 0;
  bool isFirstBoxFixed_ = false;
  std::unique_ptr<AllStates> states_;  // hardly any record has them
};
