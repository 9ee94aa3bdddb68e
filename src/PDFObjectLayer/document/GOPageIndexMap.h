#pragma once

#include <cstdint>

// Translates between the page numbering at the start of an action list and that after the pages it inserted and
// removed.
class GOPageIndexMapBase {
 public:
  virtual ~GOPageIndexMapBase() = default;
  virtual std::int32_t MapForward(std::int32_t index) const = 0;   // to the numbering now; -1 for a removed page
  virtual std::int32_t MapBackward(std::int32_t index) const = 0;  // to that at the start; -1 for an inserted page
  virtual std::int32_t GetTotalDelta() const = 0;
};
