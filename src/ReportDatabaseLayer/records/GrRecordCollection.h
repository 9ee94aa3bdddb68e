#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "ReportDatabaseLayer/records/GrRecord.h"

class GrReportDatabase;

// A place that has records: a page slice, a document slice, or a database.
class GrRecordCollectionParent : public GNonCopyable {
 public:
  virtual GrReportDatabase& GetReportDatabase() = 0;
  // The records of the same place in the parent database; null when there are none.
  virtual GrRecordCollection* GetInheritedRecords() = 0;
  virtual std::int32_t GetPageIndex() const { return -1; }
  // The GOAnnotation::Kind of each annotation that findings here count; null away from pages.
  virtual const GTable<std::uint32_t>* GetAnnotationKinds() const { return nullptr; }

  // Whether anything here or below changed since the last flush.
  bool IsModified() const { return modified_; }
  void MarkModified() {
    for (GrRecordCollectionParent* place = this; place; place = place->above_) place->modified_ = true;
  }

 protected:
  explicit GrRecordCollectionParent(GrRecordCollectionParent* above) : above_(above) {}
  ~GrRecordCollectionParent() = default;
  void ClearModified() { modified_ = false; }

 private:
  GrRecordCollectionParent* above_;
  bool modified_ = false;
};

// The records of one place, one for each kind of finding, and the objects that they name.
class GrRecordCollection : public GNonCopyable {
 public:
  explicit GrRecordCollection(GrRecordCollectionParent& parent) : parent_(parent) {}
  GrRecordCollectionParent& GetParent() const { return parent_; }

  // The configuration is one of this database. A record lives until it is removed, its page is deleted, or a flush
  // finds it empty.
  GrRecord& GetOrCreateRecord(GrRecordConfiguration& configuration);
  GrRecord* FindRecord(const GrRecordConfiguration& configuration) const;
  void RemoveRecord(const GrRecordConfiguration& configuration);
  bool IsEmpty() const { return records_.empty(); }

  // Those of this kind, whatever database the configuration is of: here, else in the nearest parent that has any.
  std::vector<GrRecord*> FindLinkedRecords(const GrRecordConfiguration& configuration);
  // What a reader sees here: the own records, and those of parent databases that none of them stands for; in the order
  // of their configurations' numbers.
  std::vector<GrRecord*> GetVisibleRecords();
  // Appends those of its own records.
  void CollectConfigurations(GTable<GrRecordConfiguration*>& out) const;

  // Steps of a flush, in this order. Findings whose object is gone lose their place, and sign-offs take effect.
  void RefreshObjectIDs(GrPagePlaces& places);
  void CompactRecords();  // drops duplicates and incomplete instances
  void Finish();          // fixes first boxes, drops empty records
  void RewriteObjectIDs(const GrObjectPool::Change& change);
  void MoveBoxes(const GMatrix& matrix);
  void KeepResources(GrResourceKeeper& keeper);

  // What is no array holds no records. Throws 1000000 for damaged ones.
  void ReadFrom(const GAObject& stored, GrRecordStore::Reader& configurations);
  GAArray WriteTo(const GADoc& doc, GrRecordStore::Writer& configurations) const;

 private:
  friend class GrRecord;

  using Index = GDict<const GrRecordConfiguration*, GrRecord*>;
  struct Box {
    GrObjectPool::Index object;  // kNone for one that was read
    GRect box;
  };
  // The number of that box among those here. Many records in turn find the same object.
  std::uint32_t AddBox(GrObjectPool::Index object, const GRect& box);
  void DropUnusedBoxes();

  GrRecordCollectionParent& parent_;
  GrObjectPool objects_;
  std::vector<Box> boxes_;
  std::vector<std::uint32_t> boxOfObject_;  // the last, by the objects' indices, while they are logged
  std::vector<std::unique_ptr<GrRecord>> records_;
  mutable std::unique_ptr<Index> byConfiguration_;  // made when somebody looks for a record
};
