#pragma once

#include <cstdint>
#include <vector>

// One value of one object, by their indices in the lists of the record's column and of its collection.
struct GrFinding {
  std::uint32_t value, object;
};

// The findings under one key. Those of a finished page are packed: most checks find one thing in object after object,
// and a long document has millions of them.
class GrFindingList {
 public:
  // Unpacks them first.
  std::vector<GrFinding>& Open() {
    if (!packed_.empty()) Unpack();
    return open_;
  }
  // Without unpacking them for good.
  std::vector<GrFinding> Read() const;
  void Pack();

 private:
  void Unpack();

  std::vector<GrFinding> open_;
  std::vector<std::uint8_t> packed_;  // runs of a value in consecutive objects; empty while they are open
};
