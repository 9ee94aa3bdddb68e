#pragma once

#include <unordered_set>
#include <vector>

#include "pdf-core/objects/GADoc.h"

class GACloneStrategy;

// The part of an interactive form that goes with pages which are copied: their widgets and the fields above those.
// Widgets take their value, and often their look, from there and from the form.
class GOCopiedFields {
 public:
  explicit GOCopiedFields(const std::vector<GADict>& pages);

  // Whether it is a field or a widget that only other pages need.
  bool StaysBehind(const GADict& dict) const;
  // After the strategy has copied the pages: makes the copies fields of the target's form. One whose name is taken
  // there becomes "name+1", or both would have to show the same value.
  void Admit(const GADoc& source, const GADoc& target, GACloneStrategy& strategy) const;

 private:
  std::vector<GADict> GetCopies(const std::vector<GADict>& fields, GACloneStrategy& strategy) const;

  std::vector<GADict> fields_;
  std::unordered_set<GAObject> isField_;
};
