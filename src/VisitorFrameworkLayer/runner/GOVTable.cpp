/*
 * Keeps visitors and their origins in two lists that must stay of equal length and order, and
 * rewrites a table for a run. The rewriting steps depend on what they find: expansion sets the
 * origins by which the permission check later recognizes the steps of one fix, and the user's
 * selection goes in only behind selectors that are already there. The syntax check follows the
 * depth of the selection stack without running a visitor.
 */
#include "VisitorFrameworkLayer/runner/GOVTable.h"

#include <unordered_set>

#include "VisitorFrameworkLayer/kinds/GOVSelectOperator.h"

namespace {

const GText kListIsCorrect{14700, "Correct"};
const GText kIncompleteAction{14710, "Line %1: Incomplete Action"};

// `entries` is what must lie on the stack before the operator, `growth` what it adds to the depth:
// XOR takes two and leaves one, hence 2 and -1.
struct OperatorNeed {
  GOVSelectOperator::Code code;
  std::int32_t entries, growth;
  GText complaint;
};
const OperatorNeed kOperatorNeeds[] = {
    {GOVSelectOperator::kOr, 2, -1, {14701, "Line %1: OR needs to be preceded by 2 Selects"}},
    {GOVSelectOperator::kAnd, 2, -1, {14702, "Line %1: AND needs to be preceded by 2 Selects"}},
    {GOVSelectOperator::kXor, 2, -1, {14705, "Line %1: XOR needs to be preceded by 2 Selects"}},
    {GOVSelectOperator::kNot, 1, 0, {14713, "Line %1: NOT needs to be preceded by a Select"}},
    {GOVSelectOperator::kPop,
     1,
     -1,
     {14711, "Line %1: Remove top of selection stack needs to be preceded by a Select"}},
    {GOVSelectOperator::kDup,
     1,
     1,
     {14712, "Line %1: Duplicate top of selection stack needs to be preceded by a Select"}},
};

// Follows the depth of the stack over one selector; the complaint when it is too shallow for it.
const GText* FollowDepth(const GOVisitorBase& selector, std::int32_t& depth) {
  const GOVSelectOperator* single = GOVSelectOperator::From(selector);
  for (const OperatorNeed& need : kOperatorNeeds) {
    if (single && single->GetOperatorCode() == need.code) {
      // The exchange returns the depth before the operator. After a single Select that is 1, so OR
      // draws its complaint, since 1 < 2.
      return std::exchange(depth, depth + need.growth) < need.entries ? &need.complaint : nullptr;
    }
  }
  // Whatever has no row in the table counts as pushing one entry.
  ++depth;
  return nullptr;
}

bool ActsOnSelection(GOVFamily family) {
  return family == GOVFamily::kChange || family == GOVFamily::kCheck || family == GOVFamily::kInform ||
         family == GOVFamily::kRemove || family == GOVFamily::kAdd;
}

}  // namespace

void GOVTable::AddVisitors(GOVisitorList list) {
  for (std::unique_ptr<GOVisitorBase>& visitor : list) AddVisitor(std::move(visitor));
}

void GOVTable::AddVisitorClones(const GOVisitorList& list) {
  for (std::int32_t i = 0, count = list.GetCount(); i < count; ++i) AddVisitor(list[i]->Clone());
}

void GOVTable::AppendTable(const GOVTable& other) {
  for (std::int32_t i = 0, count = other.GetCount(); i < count; ++i) {
    AddVisitor(other.visitors_[i]->Clone());
    // A null origin is copied as null, which makes the clone its own; any other is shared by both
    // tables.
    origins_.back() = other.origins_[i];
  }
}

void GOVTable::InsertVisitor(std::int32_t index, std::unique_ptr<GOVisitorBase> visitor) {
  origins_.insert(origins_.begin() + index, nullptr);
  visitors_.InsertAt(index, std::move(visitor));
}

std::unique_ptr<GOVisitorBase> GOVTable::TakeVisitor(std::int32_t index) {
  // Moved out first, or RemoveAt would destroy the visitor.
  std::unique_ptr<GOVisitorBase> visitor = std::move(visitors_[index]);
  visitors_.RemoveAt(index);
  origins_.erase(origins_.begin() + index);
  return visitor;
}

void GOVTable::Clear() {
  visitors_.Clear();
  origins_.clear();
}

const GOVisitorBase& GOVTable::GetOrigin(std::int32_t index) const {
  return origins_[index] ? *origins_[index] : *visitors_[index];
}

void GOVTable::EnsureLeadingSelection() {
  if (GetCount() > 0 && visitors_[0]->GetVisitorFamily() != GOVFamily::kSelect) {
    InsertVisitor(0, std::make_unique<GOVSelectOperator>(GOVSelectOperator::kPushAll));
  }
}

void GOVTable::ExpandVisitors() {
  GOVisitorList expanded;
  std::vector<std::int32_t> ends;
  for (const std::unique_ptr<GOVisitorBase>& visitor : visitors_) {
    visitor->ExpandInto(expanded);
    ends.push_back(expanded.GetCount());
  }
  origins_.clear();
  // The ends are running totals: visitors that expand to 1, 3 and 2 give 1, 4 and 6, and each
  // resize fills just the new places with one shared pointer. That pointer takes over the visitor,
  // which lives on as an origin; one that expands to nothing is dropped here.
  for (std::int32_t i = 0; i < GetCount(); ++i) origins_.resize(ends[i], std::move(visitors_[i]));
  visitors_ = std::move(expanded);
}

bool GOVTable::RemoveVisitorsNotPermitted(std::uint32_t permissions) {
  std::unordered_set<const GOVisitorBase*> forbidden;
  for (std::int32_t i = 0; i < GetCount(); ++i) {
    if ((visitors_[i]->GetActionFlags() & ~permissions) != 0) forbidden.insert(&GetOrigin(i));
  }
  for (std::int32_t i = GetCount() - 1; i >= 0; --i) {
    // Say a fix expands to a step with flag 1, a selector without flags and a step with flag 2.
    // Permissions of 1 forbid its origin, so both steps go and the selector stays. Going backwards
    // keeps the indices of those still to be looked at.
    if (visitors_[i]->GetActionFlags() != 0 && forbidden.contains(&GetOrigin(i))) TakeVisitor(i);
  }
  return !forbidden.empty();
}

void GOVTable::CombineSelectOperators() {
  const auto combinable = [&](std::int32_t i) {
    return i < GetCount() && GOVCombinedSelectOperators::CanCombine(*visitors_[i]);
  };
  const auto getKinds = [&](std::int32_t i) { return visitors_[i]->GetProcessingStrategy().GetTypeMask(); };
  for (std::int32_t i = 0; i < GetCount(); ++i) {
    const auto isAlike = [&] { return combinable(i + 1) && getKinds(i + 1) == getKinds(i); };
    if (!combinable(i) || !isAlike()) continue;
    auto combined = std::make_unique<GOVCombinedSelectOperators>(*GOVSelectOperator::From(*visitors_[i]));
    combined->GetProcessingStrategy().RemoveObjectTypes(GOVKinds::kEverything);
    combined->GetProcessingStrategy().AddObjectTypes(getKinds(i));
    while (isAlike()) combined->Append(*GOVSelectOperator::From(*TakeVisitor(i + 1)));
    // Replaced only now, because isAlike compares with the kinds of the visitor that stands at i.
    visitors_[i] = std::move(combined);
  }
}

void GOVTable::InsertUserSelection() {
  bool afterSelector = false;
  for (std::int32_t i = 0; i < GetCount(); ++i) {
    const GOVFamily family = visitors_[i]->GetVisitorFamily();
    if (family == GOVFamily::kSelect) afterSelector = true;
    // The exchange lets only the first action through: Select, Fix, Fix becomes Select, user
    // selection, AND, Fix, Fix. The indices step over what was inserted.
    if (ActsOnSelection(family) && std::exchange(afterSelector, false)) {
      InsertVisitor(i++, std::make_unique<GOVSelectFromUser>());
      InsertVisitor(i++, std::make_unique<GOVSelectOperator>(GOVSelectOperator::kAnd));
    }
  }
}

GOVTable::Syntax GOVTable::CheckSelectionSyntax(GString& message, std::int32_t& line, bool checkOperators) const {
  std::int32_t depth = 0;
  for (line = 1; line <= GetCount(); ++line) {
    const GOVisitorBase& visitor = *visitors_[line - 1];
    message.Clear();
    // Variables may bring what is missing. The settings are asked again when they have their values.
    if (visitor.GetVariableData().IsEmpty() && !visitor.CheckSettings(message)) {
      if (message.IsEmpty()) message = kIncompleteAction.ToString();
      message.Format1(GString::GStringFromLong(line));
      return kBadSettings;
    }
    // Actions leave the depth as it is. Settings come first, so a line with both errors is
    // reported for its settings.
    if (!checkOperators || visitor.GetVisitorFamily() != GOVFamily::kSelect) continue;
    if (const GText* complaint = FollowDepth(visitor, depth)) {
      message = complaint->Format(line);
      return kBadOperator;
    }
  }
  message = kListIsCorrect.ToString();
  line = -1;
  return kCorrect;
}
