#pragma once

#include <cstdint>
#include <vector>

// One value of one object, by their indices in the lists of the record's column and of its collection.
struct GrFinding {
  std::uint32_t value, object;
};

// The findings under one key, in the order in which they were added. They are packed as they come: most checks find one
// thing in object after object, and a long document has millions of them.
class GrFindingList {
 public:
  // The same value of `count` consecutive objects.
  struct Run {
    std::uint32_t value = 0, object = 0, count = 0;
  };

  bool IsEmpty() const { return last_.count == 0; }
  const Run& GetLastRun() const { return last_; }  // of no objects while the list is empty
  void Add(const GrFinding& finding) {
    if (last_.count > 0 && last_.value == finding.value && last_.object + last_.count == finding.object) {
      ++last_.count;
    } else {
      StartRun(finding);
    }
  }
  // Replaces all.
  void Assign(const std::vector<GrFinding>& findings);
  void Shrink() { packed_.shrink_to_fit(); }

  std::vector<GrFinding> Read() const;
  // Whether `test(run)` holds for each; it stops at the first for which it does not.
  template <class Test>
  bool AllRuns(Test&& test) const {
    Run run;
    for (Reader reader(*this); reader.Next(run);) {
      if (!test(run)) return false;
    }
    return true;
  }
  template <class Visit>
  void ForEach(Visit&& visit) const {
    AllRuns([&](const Run& run) {
      for (std::uint32_t i = 0; i < run.count; ++i) visit(GrFinding{run.value, run.object + i});
      return true;
    });
  }

 private:
  class Reader {
   public:
    explicit Reader(const GrFindingList& list) : list_(list), at_(list.packed_.data()) {}
    bool Next(Run& run);

   private:
    std::uint32_t Get();
    std::uint32_t GetStep(std::uint32_t from);

    const GrFindingList& list_;
    const std::uint8_t* at_;
    GrFinding before_{};
    bool isAtEnd_ = false;
  };
  void StartRun(const GrFinding& finding);
  void Put(std::uint32_t number);
  void PutStep(std::uint32_t from, std::uint32_t to);

  std::vector<std::uint8_t> packed_;  // all runs but the last
  GrFinding packedEnd_{};             // the last finding there
  Run last_;
};
