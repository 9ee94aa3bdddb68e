#pragma once

#include <cstdint>
#include <vector>

// Records that are open and get completed in any order, but are released only from the top.
class GvwEditLogCompletionStack {
 public:
  void Push(std::int32_t value, std::int32_t tag) { entries_.push_back({value, tag, false}); }
  // Completes the topmost entry of that tag. When that releases entries, `value` is that of the lowest. True when below
  // them nothing is left that was completed.
  bool Complete(std::int32_t tag, std::int32_t& value);
  void Clear() { entries_.clear(); }

 private:
  struct Entry {
    std::int32_t value, tag;
    bool done;
  };
  std::vector<Entry> entries_;
};
