#pragma once

#include <cstdint>

// Translates between the page numbering that one visitor of an action list sees, in which the visitors behind it have
// not yet inserted or removed anything, and the positions in the page tree.
class GOPageIndexMapBase {
 public:
  virtual ~GOPageIndexMapBase() = default;
  virtual std::int32_t MapForward(std::int32_t index) const = 0;   // to the position; -1 for a removed page
  virtual std::int32_t MapBackward(std::int32_t index) const = 0;  // from a position; -1 for an inserted page
  virtual std::int32_t GetTotalDelta() const = 0;
  // Where a new page with this index goes: right behind the nearest page before it that still exists.
  virtual std::int32_t GetInsertPosition(std::int32_t index) const {
    std::int32_t position = -1;
    while (position < 0 && index > 0) position = MapForward(--index);
    return position + 1;
  }
};
