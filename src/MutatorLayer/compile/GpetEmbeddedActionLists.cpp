/*
 * Compiles the enabled action lists of one profile section and appends their visitors to the
 * caller's scoped list, in stored order. Each list goes into a visitor list of its own, which is
 * fitted to the fix switches if its section is for changes. It then gets a scope that depends on
 * its own first visitor and on the last visitor of the list appended before it. A list that fails
 * is left out and turns the answer false, while the lists after it are still appended.
 */
#include "MutatorLayer/compile/GpetEmbeddedActionLists.h"

#include "MutatorLayer/compile/GmtActionListVisitors.h"
#include "MutatorLayer/itemcore/GpetScopedVisitors.h"
#include "MutatorLayer/profiles/GmAcquiredMutators.h"

namespace {

bool IsSelector(const std::unique_ptr<GOVisitorBase>& visitor) {
  return visitor->GetVisitorFamily() == GOVFamily::kSelect;
}

void FollowFixSwitches(const GpetFixSwitches& fixes, GOVisitorList& visitors) {
  // Going from the end keeps the indices still to come valid when RemoveAt closes a gap.
  for (std::int32_t i = visitors.GetCount(); i-- > 0;) {
    const GOVFamily family = visitors[i]->GetVisitorFamily();
    if (!fixes.apply) {
      if (family != GOVFamily::kSettings) visitors.RemoveAt(i);
    } else if (family != GOVFamily::kCheck) {  // what a check finds is no fix
      visitors[i]->EnableLogging(fixes.report && visitors[i]->GetMode() != GrWarningLevel::kIgnore);
    }
  }
}

}  // namespace

bool GpetAppendEmbeddedActionLists(GmProfile& profile, std::int32_t section, const GpetFixSwitches& fixes,
                                   GvVariableContext& variables, GpetScopedVisitors& visitors) {
  bool understood = true, endsWithSelector = false;
  for (std::int32_t i = 0; i < profile.GetEmbeddedActionListCount(section); ++i) {
    if (!profile.IsEmbeddedActionListEnabled(section, i)) continue;
    const GmActionList* list = profile.GetEmbeddedActionList(section, i);
    GOVisitorList own;
    if (!list || !list->IsValid() || GmtCompileEmbeddedActionList(*list, variables, own) != 0) {
      understood = false;
      continue;
    }
    if (section == GmProfile::kChanges || section == GmProfile::kOldChanges) FollowFixSwitches(fixes, own);
    // A list can be emptied by FollowFixSwitches. Leaving here keeps own[0] valid and lets the
    // selection of an earlier list still count for the next one.
    if (own.IsEmpty()) continue;
    // It works on everything, as it does alone, unless the list before it ends by selecting for it.
    const bool hasSelection = endsWithSelector || IsSelector(own[0]);
    // Set after hasSelection, which needs the value of the list before.
    endsWithSelector = IsSelector(own.GetLast());
    visitors.Append(hasSelection ? GpetScope::kOwn : GpetScope::kAll, std::move(own));
  }
  return understood;
}
