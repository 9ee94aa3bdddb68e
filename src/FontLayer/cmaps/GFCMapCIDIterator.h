#pragma once

#include <cstdint>
#include <memory>

#include "FontLayer/cmaps/GFCMap.h"

// Walks the codes that a CMap and the CMaps below it map, in ascending order; a mapping hides those of the same code
// further down. With `notdef` it walks the mappings of undefined characters instead of the others.
//   for (GFCMapCIDIterator i(cmap); i.Next();) Use(i.GetCode(), i.GetCID());
class GFCMapCIDIterator {
 public:
  explicit GFCMapCIDIterator(const GFCMapCID& cmap, bool notdef = false);
  ~GFCMapCIDIterator();

  bool Next();
  // Valid until the next call of Next.
  const GCharCode& GetCode() const { return code_; }
  std::int32_t GetCID() const { return cid_; }

 private:
  struct State;

  std::unique_ptr<State> state_;
  GCharCode code_;
  std::int32_t cid_ = -1;
};
