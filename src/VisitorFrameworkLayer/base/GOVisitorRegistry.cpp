/*
 * Collects the registered makers in a linked list and builds the sorted table of prototypes from
 * it on demand. After Clear the next question builds the table anew, so pointers to prototypes
 * must not be kept across it.
 */
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"

#include <algorithm>

namespace {

const GOVPrototypeMaker* lastPrototypeMaker = nullptr;

GOVisitorList& Prototypes() {
  static auto& prototypes = *new GOVisitorList;  // they may hold model objects, which must not go after the model
  return prototypes;
}

}  // namespace

// Runs while static objects are constructed, in any order of units; this works because the list's
// head is a constant null before that.
GOVPrototypeMaker::GOVPrototypeMaker() : next_(std::exchange(lastPrototypeMaker, this)) {}

const GOVisitorList& GOVisitorRegistry::GetPrototypes() {
  if (Prototypes().IsEmpty()) {
    GOVisitorList all;
    for (const GOVPrototypeMaker* maker = lastPrototypeMaker; maker; maker = maker->next_) maker->MakePrototypes(all);
    std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a->GetVisitorID() < b->GetVisitorID(); });
    Prototypes() = std::move(all);
  }
  return Prototypes();
}

const GOVisitorBase* GOVisitorRegistry::FindPrototype(std::int32_t id) {
  // Several prototypes may share kNoID, so it names none of them.
  if (id == GOVisitorBase::kNoID) return nullptr;
  const GOVisitorList& all = GetPrototypes();
  // The binary search relies on the sorting in GetPrototypes.
  const auto* found = std::partition_point(all.begin(), all.end(), [&](auto& one) { return one->GetVisitorID() < id; });
  return found != all.end() && (*found)->GetVisitorID() == id ? found->get() : nullptr;
}

std::unique_ptr<GOVisitorBase> GOVisitorRegistry::CreateByID(std::int32_t id) {
  const GOVisitorBase* prototype = FindPrototype(id);
  return prototype ? prototype->Clone() : nullptr;
}

void GOVisitorRegistry::Clear() { Prototypes().RemoveAll(); }
