#pragma once

#include <cstdint>
#include <set>

#include "PDFObjectActions/support/bounds/GOVPaintedBefore.h"

// Opens the transparent groups around inks that overprint to the plates beneath. In an isolated group such an ink meets
// nothing, and the group hides these plates wherever it has ink. In one that is not, they print; but where the group
// blends, they would blend with themselves. One object should serve a whole run.
class GOVGroupsAround {
 public:
  // Isolates the groups around an element, or no longer does so. What is in a group looks the same either way, unless
  // it meets the background itself or mixes in a color space of its own. Such a group stays as it is, and so does one
  // whose blending lightens. Answers false when an ink that `isSeenThrough` would hide, darken or lighten what is
  // printed beneath that, or when the ink would vanish over it, and leaves the groups inside then.
  bool LetBackgroundPrint(const GOElement& element, bool isSeenThrough);

 private:
  std::set<std::uint32_t> mixed_;  // those that must stay isolated, or not
  GOVPaintedBefore paintedBefore_;
};
