#pragma once

#include <cstdint>
#include <unordered_set>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjRef.h"

// How one object is written.
struct GASaveRecord {
  std::int64_t offset = 0;         // of its number, once written
  std::uint32_t number = 0;        // in the written file
  std::uint32_t streamNumber = 0;  // object stream that holds it, 0 for none
  std::uint32_t node = 0;          // in the plan of a linearized file
  std::uint16_t generation = 0;
  std::uint8_t streamIndex = 0;
  bool skip : 1 = false;          // is not written
  bool isCompressed : 1 = false;  // goes into an object stream

  GAObjRef GetRef() const { return {number, generation}; }
};

// The plan of one save: a record for every indirect object that the file will hold, by its reference in the document.
// Objects are written in the order of this table, those in object streams first.
class GASaveInfo {
 public:
  using Table = GDict<GAObjRef, GASaveRecord>;

  GASaveRecord* Find(const GAObjRef& ref) { return records_.Find(ref); }
  const GASaveRecord* Find(const GAObjRef& ref) const { return records_.Find(ref); }
  // Replaces one that is there.
  GASaveRecord& Add(const GAObjRef& ref) {
    GASaveRecord record;
    record.number = ref.GetNumber();
    record.generation = ref.generation;
    return records_.Put({ref.GetNumber(), ref.generation}, record);
  }
  Table& GetRecords() { return records_; }
  const Table& GetRecords() const { return records_; }

  // The next number that nobody uses.
  std::uint32_t DrawNumber() {
    do {
      if (++nextNumber >= GAObjRef::kNumberMask) throw GAExLowLevelNative(GACode::kReadOnlyCreate);
    } while (usedNumbers.count(nextNumber));
    return nextNumber;
  }

  std::unordered_set<std::uint32_t> usedNumbers;  // numbers that new objects must not take
  std::uint32_t nextNumber = 0;                   // the last one handed out
  // References to missing objects are kept up to here. Beyond the end of the file's table nothing would keep a later
  // object from taking their number.
  std::uint32_t lastKeptNumber = GAObjRef::kNumberMask;
  // A free number that stands for those beyond, 0 for none: many readers end the page tree at a null among its kids.
  std::uint32_t missingNumber = 0;
  // Object streams that were written: number and offset.
  std::vector<std::pair<std::uint32_t, std::int64_t>> objectStreams;

 private:
  Table records_;
};
