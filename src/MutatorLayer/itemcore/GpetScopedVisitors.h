#pragma once

#include <utility>

#include "MutatorLayer/itemcore/GpetProfileItem.h"
#include "VisitorFrameworkLayer/base/GOVisitorBase.h"

class GOVTable;

// For profiles that allow no signing off: takes the permission from the findings of the visitors from that place on.
void GpetForbidSignOff(const GOVTable& table, std::int32_t first);

// One of the lists of a run, which knows what is selected at its end.
class GpetScopedVisitors {
 public:
  // Behind that scope's selector when it isn't what is selected already.
  void Append(GpetScope scope, GOVisitorList visitors);
  void MoveTo(GOVTable& table);

 private:
  GOVisitorList visitors_;
  GpetScope scope_ = GpetScope::kOwn;
};
