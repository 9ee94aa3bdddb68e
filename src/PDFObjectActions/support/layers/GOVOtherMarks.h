#pragma once

#include "PDFObjectLayer/content/GOMarkable.h"

class GOMarkOperands;

// Marked content puts objects on layers, and tells where a field shows its value; all other marks are notes for other
// programs, and may go. Good for one run.
class GOVOtherMarks {
 public:
  // In the current document. Where that has no layers, every mark is such a note.
  static bool IsOne(const GOMarkOperands& mark);
  // The state without them; the same one when there are none.
  const GSharedObject<GOMarkedContentState>& TakeOut(const GSharedObject<GOMarkedContentState>& state);

 private:
  GSharedObject<GOMarkedContentState> from_, to_;
};
