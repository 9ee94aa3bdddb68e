#pragma once

#include <unordered_set>

#include "PDFObjectToolsLayer/content/GOOCGroupList.h"

// The layers that were selected when a visitor met them, at the begin of a run; it then asks about objects. The
// document owns the layers, so empty the set in BeginRun.
class GOOCGroupSet {
 public:
  // Whether it is selected.
  bool AddIfSelected(GOOCGroup& group);
  void Clear() { groups_.clear(); }

  // Whether one of the layers governs it.
  bool MatchesOwnMembership(const GOAnnotation& annotation) const;
  // Of an object being visited, see GOCollectEffectiveOC.
  bool MatchesGoverningMembership(const GOContentObject& object) const;

 private:
  bool Matches(const GOOCGroupList& conditions) const;

  std::unordered_set<const GOOCGroup*> groups_;
};
