/*
 * Gathers selected layers by address and tells whether the conditions on an object lead to one of
 * them. Both public questions collect the conditions, and Matches flattens these to plain layers
 * and looks each one up.
 */
#include "PDFObjectActions/support/GOOCGroupSet.h"

#include <algorithm>

#include "PDFObjectLayer/layers/GOOCGroup.h"

bool GOOCGroupSet::AddIfSelected(GOOCGroup& group) {
  if (group.IsSelected()) groups_.insert(&group);
  return group.IsSelected();
}

bool GOOCGroupSet::Matches(const GOOCGroupList& conditions) const {
  GTable<GOOCGroup*> layers;
  for (GOOCGroupBase* condition : conditions) condition->CollectGroups(layers);
  return std::any_of(layers.begin(), layers.end(), [&](const GOOCGroup* layer) { return groups_.contains(layer); });
}

bool GOOCGroupSet::MatchesOwnMembership(const GOAnnotation& annotation) const {
  GOOCGroupList conditions;
  // Nothing can match an empty set, so the collecting is spared and Matches answers false for the
  // empty list.
  if (!groups_.empty()) GOCollectAnnotationOC(annotation, conditions);
  return Matches(conditions);
}

bool GOOCGroupSet::MatchesGoverningMembership(const GOContentObject& object) const {
  GOOCGroupList conditions;
  if (!groups_.empty()) GOCollectEffectiveOC(object, conditions);
  return Matches(conditions);
}
