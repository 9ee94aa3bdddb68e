#pragma once

#include <cstdint>
#include <functional>
#include <unordered_map>
#include <vector>

#include "VariablesCoreLayer/graph/GvOperator.h"

// The operators of one variable, each with its arguments in slots that may be empty. A node may have several parents;
// nothing prevents a cycle, so whoever walks the graph guards against one.
class GvOperatorGraph : GNonCopyable {
 public:
  using Nodes = std::vector<GvOperatorRef>;

  void AddNode(const GvOperatorRef& node);
  // The parent is added; the child is not, until it gets children. What no node lists any more goes with its
  // descendants. An empty child removes the slot.
  void SetChild(const GvOperatorRef& parent, std::int32_t index, const GvOperatorRef& child);
  // The slots behind it move up.
  void RemoveChild(const GvOperatorRef& parent, std::int32_t index);

  bool IsEmpty() const { return order_.empty(); }
  const Nodes& GetChildren(const GvOperator& node) const;
  bool IsChild(const GvOperator& node) const;
  // In the order in which they were added.
  Nodes GetRoots() const;
  // Empty when there is none; throws 4380109 when there are several.
  GvOperatorRef GetRoot() const;
  // All that these lead to, each once, a parent before its children.
  Nodes Collect(const Nodes& starts) const;

  // Called after each change.
  std::function<void()> Changed;

 private:
  bool Enter(const GvOperatorRef& node);
  void DropAndTell(GvOperatorRef node);

  Nodes order_;
  std::unordered_map<const GvOperator*, Nodes> children_;
};
