#pragma once

#include <cstdint>

// Counts the changes to arrays, dictionaries and strings of all documents, inline ones excepted: what was found out
// about such objects holds as long as it stands still.
class GAChangeCount {
 public:
  static std::uint64_t Get() { return count_; }
  static void Raise() { ++count_; }

 private:
  static inline std::uint64_t count_ = 0;
};
