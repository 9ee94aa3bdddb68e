#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "ReportDatabaseLayer/records/GrObjectID.h"
#include "ReportDatabaseLayer/values/GrHashIndex.h"

// The identifiers that the records of one page or document use, each once. Records name them by their index here, so
// a finding costs a few bytes and an object is resolved once, however many checks found it.
class GrObjectPool {
 public:
  using Index = std::uint32_t;
  static constexpr Index kNone = GrHashIndex::kNone;

  Index GetCount() const { return static_cast<Index>(objects_.size()); }
  const GSharedObject<GrObjectID>& Get(Index index) const { return objects_[index]; }
  Index Find(const GrObjectID& id) const;
  Index Intern(std::unique_ptr<GrObjectID> id);

  // Lets `change` alter or replace each identifier, or drop it by answering false. Those that are equal then become
  // one. Answers the new index for each old one, or kNone.
  using Change = std::function<bool(GSharedObject<GrObjectID>& id)>;
  std::vector<Index> Rewrite(const Change& change);

  // A number for each object, which costs nothing to start: all are kNone at first. One is in use at a time.
  class Marks {
   public:
    explicit Marks(const GrObjectPool& pool) : marks_(pool.marks_), round_(++pool.markRound_) {
      marks_.resize(pool.objects_.size());
    }
    std::uint32_t Get(Index index) const { return Has(index) ? marks_[index].number : kNone; }
    bool Has(Index index) const { return marks_[index].round == round_; }
    void Set(Index index, std::uint32_t number = 0) { marks_[index] = {round_, number}; }

   private:
    friend class GrObjectPool;
    struct Mark {
      std::uint32_t round = 0, number = 0;
    };
    std::vector<Mark>& marks_;
    std::uint32_t round_;
  };
  // Gives back what memory it can. Identifiers of resolved content objects are shared afterwards: replace them, don't
  // change them.
  void Shrink();

 private:
  std::vector<GSharedObject<GrObjectID>> objects_;
  mutable GrHashIndex index_;  // of the first objects; brought up to date when it is needed
  mutable std::vector<Marks::Mark> marks_;
  mutable std::uint32_t markRound_ = 0;
};
