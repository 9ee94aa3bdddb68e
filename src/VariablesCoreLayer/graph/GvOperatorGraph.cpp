/*
 * Edits and walks the operators of one variable. `order_` holds the entered nodes in order of
 * entry and keeps them alive, while `children_` maps plain pointers to the same nodes to their
 * slots; Enter and DropAndTell change both and must keep them in step. Changes to slots end in
 * DropAndTell, which removes what is no longer listed and then raises Changed. Parents are not
 * stored, so they are found by searching the slots.
 */
#include "VariablesCoreLayer/graph/GvOperatorGraph.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "VariablesCoreLayer/GvException.h"

bool GvOperatorGraph::Enter(const GvOperatorRef& node) {
  // A known node keeps its slots and its place in the order.
  if (!children_.try_emplace(node.Get()).second) return false;
  order_.push_back(node);
  return true;
}

void GvOperatorGraph::AddNode(const GvOperatorRef& node) {
  if (Enter(node) && Changed) Changed();
}

void GvOperatorGraph::SetChild(const GvOperatorRef& parent, std::int32_t index, const GvOperatorRef& child) {
  if (!child || index < 0) return RemoveChild(parent, index);
  Enter(parent);
  Nodes& slots = children_[parent.Get()];
  // Setting index 2 on a node without slots makes three, the first two empty.
  if (index >= std::ssize(slots)) slots.resize(static_cast<std::size_t>(index) + 1);
  // The new child is in the slot before the old one is judged, so a descendant of the old one that
  // takes its place is still listed and stays.
  if (slots[index].Get() != child.Get()) DropAndTell(std::exchange(slots[index], child));
}

void GvOperatorGraph::RemoveChild(const GvOperatorRef& parent, std::int32_t index) {
  const auto found = children_.find(parent.Get());
  if (found == children_.end() || index < 0 || index >= std::ssize(found->second)) return;
  GvOperatorRef child = found->second[index];
  found->second.erase(found->second.begin() + index);
  DropAndTell(std::move(child));
}

void GvOperatorGraph::DropAndTell(GvOperatorRef first) {
  for (Nodes stack = {std::move(first)}; !stack.empty();) {
    const GvOperatorRef node = std::move(stack.back());
    stack.pop_back();
    const auto found = children_.find(node.Get());
    // Empty slots and leaves that were never entered have no entry and stop here, before IsChild
    // needs a node to refer to.
    if (found == children_.end() || IsChild(*node)) continue;
    stack.insert(stack.end(), found->second.rbegin(), found->second.rend());
    // Must go before the children are tested, as its slots would still count as listing them.
    children_.erase(found);
    std::erase_if(order_, [&](const GvOperatorRef& other) { return other.Get() == node.Get(); });
  }
  if (Changed) Changed();
}

// The reference points into the graph, so don't hold it across an edit.
const GvOperatorGraph::Nodes& GvOperatorGraph::GetChildren(const GvOperator& node) const {
  static const Nodes kNone;
  const auto found = children_.find(&node);
  return found == children_.end() ? kNone : found->second;
}

bool GvOperatorGraph::IsChild(const GvOperator& node) const {
  return std::ranges::any_of(children_, [&](const auto& entry) {
    return std::ranges::any_of(entry.second, [&](const GvOperatorRef& child) { return child.Get() == &node; });
  });
}

// Collects the listed nodes once; calling IsChild for each node would search all slots every time.
GvOperatorGraph::Nodes GvOperatorGraph::GetRoots() const {
  std::unordered_set<const GvOperator*> listed;
  for (const auto& entry : children_) {
    for (const GvOperatorRef& child : entry.second) listed.insert(child.Get());
  }
  Nodes roots = order_;
  std::erase_if(roots, [&](const GvOperatorRef& node) { return listed.contains(node.Get()); });
  return roots;
}

GvOperatorRef GvOperatorGraph::GetRoot() const {
  const Nodes roots = GetRoots();
  if (roots.size() > 1) throw GvException(GvText::kSeveralRoots);
  return roots.empty() ? GvOperatorRef() : roots[0];
}

// Depth first in slot order: A with slots B and C, where B leads to D, gives A, B, D, C. The stack
// is filled backwards so that the first slot is taken first.
GvOperatorGraph::Nodes GvOperatorGraph::Collect(const Nodes& starts) const {
  Nodes found;
  std::unordered_set<const GvOperator*> seen;
  for (Nodes stack(starts.rbegin(), starts.rend()); !stack.empty();) {
    GvOperatorRef node = std::move(stack.back());
    stack.pop_back();
    // Skips empty slots, and ends the walk in a cycle, since a node seen before is not expanded
    // again.
    if (!node || !seen.insert(node.Get()).second) continue;
    const Nodes& children = GetChildren(*node);
    stack.insert(stack.end(), children.rbegin(), children.rend());
    found.push_back(std::move(node));
  }
  return found;
}
