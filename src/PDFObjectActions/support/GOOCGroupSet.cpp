#include "PDFObjectActions/support/GOOCGroupSet.h"

#include <algorithm>

#include "PDFObjectLayer/layers/GOOCGroup.h"

bool GOOCGroupSet::AddIfSelected(GOOCGroup& group) {
  if (group.IsSelected()) Add(group);
  return group.IsSelected();
}

bool GOOCGroupSet::Matches(const GOOCGroupBase& condition) const {
  return std::any_of(groups_.begin(), groups_.end(), [&](GOOCGroup* group) { return condition.ContainsGroup(*group); });
}

bool GOOCGroupSet::Matches(const GOOCGroupList& conditions) const {
  return std::any_of(conditions.begin(), conditions.end(),
                     [&](GOOCGroupBase* condition) { return Matches(*condition); });
}

bool GOOCGroupSet::MatchesOwnMembership(const GOAnnotation& annotation) const {
  GOOCGroupList conditions;
  if (!IsEmpty()) GOCollectAnnotationOC(annotation, conditions);
  return Matches(conditions);
}

bool GOOCGroupSet::MatchesGoverningMembership(const GOContentObject& object) const {
  GOOCGroupList conditions;
  if (!IsEmpty()) GOCollectEffectiveOC(object, conditions);
  return Matches(conditions);
}
