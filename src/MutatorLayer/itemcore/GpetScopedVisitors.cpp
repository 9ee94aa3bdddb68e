/*
 * Collects the visitors of one list and puts a scope selector before a group only where the
 * selection left by the previous group is of another scope. Append can run many times before
 * MoveTo, which hands all to the table and leaves this object empty.
 */
#include "MutatorLayer/itemcore/GpetScopedVisitors.h"

#include <algorithm>

#include "MutatorLayer/itemcore/GpetList.h"
#include "MutatorLayer/itemcore/GpetProfileItemFactory.h"
#include "VisitorFrameworkLayer/runner/GOVTable.h"

void GpetForbidSignOff(const GOVTable& table, std::int32_t first) {
  for (std::int32_t i = first; i < table.GetCount(); ++i) table.GetVisitors()[i]->SetLevel(GrAllowSignOff::kNo);
}

void GpetScopedVisitors::Append(GpetScope scope, GOVisitorList visitors) {
  // An empty group leaves scope_ as it was and adds no selector that nothing would use.
  if (visitors.IsEmpty()) return;
  GpetList list(visitors_, {}, false);
  if (scope != scope_) GpetCreateScopeSelector(scope, list);
  // The next one must never inherit a selection that this one made for itself.
  const bool selects = std::ranges::any_of(
      visitors, [](const auto& visitor) { return visitor->GetVisitorFamily() == GOVFamily::kSelect; });
  // After a kTextAndClips group with selectors of its own, kOwn is noted, so a further
  // kTextAndClips group gets a new selector.
  scope_ = selects ? GpetScope::kOwn : scope;
  for (auto& visitor : visitors) visitors_.Append(std::move(visitor));
}

void GpetScopedVisitors::MoveTo(GOVTable& table) {
  table.AddVisitors(std::exchange(visitors_, {}));
  scope_ = GpetScope::kOwn;
}
