#pragma once

#include "PDFObjectToolsLayer/content/GOOCGroupList.h"

// The layers that were selected when a visitor met them, at the begin of a run; it then asks about objects. The
// document owns the layers, so empty the set in BeginRun.
class GOOCGroupSet {
 public:
  // Whether it is selected.
  bool AddIfSelected(GOOCGroup& group);
  void Add(GOOCGroup& group) { groups_.AddUnique(&group); }
  void Clear() { groups_.Clear(); }
  bool IsEmpty() const { return groups_.IsEmpty(); }
  const GTable<GOOCGroup*>& GetGroups() const { return groups_; }  // in the order met

  // Whether one of the conditions names one of the layers.
  bool Matches(const GOOCGroupBase& condition) const;
  bool Matches(const GOOCGroupList& conditions) const;
  bool MatchesOwnMembership(const GOAnnotation& annotation) const;
  // Of an object being visited, see GOCollectEffectiveOC.
  bool MatchesGoverningMembership(const GOContentObject& object) const;

 private:
  GTable<GOOCGroup*> groups_;
};
