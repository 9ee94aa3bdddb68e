#pragma once

#include <cstdint>
#include <optional>
#include <unordered_set>
#include <vector>

#include "PDFObjectLayer/layers/GOOCGroup.h"

class GOOCArrayWalk;

// When content is visible: a layer, or an operator with its operands.
struct GOOCExpressionNode {
  enum Kind : std::int32_t { kEmpty, kGroup, kNot, kAnd, kOr };

  Kind kind = kEmpty;
  GOOCGroup* group = nullptr;
  std::vector<GOOCExpressionNode> children;

  bool IsOperator() const { return kind >= kNot; }
  // Not looks at its first operand alone.
  bool IsVisible(const GOOCGroupStateMap& states) const;
  GString Describe(bool topLevel = true) const;
  // True when the layer was there. What is left may be empty.
  bool RemoveGroup(const GOOCGroup& removed);
};

// Content that is visible when its layers are on or off as an expression says, or a policy with a list, which reads as
// an expression, too. Without either it is visible, and so it is where none of the layers is there any more.
class GOOCMemberDict final : public GOOCGroupBase {
 public:
  enum Policy : std::int32_t { kAllOn = 1, kAnyOn, kAnyOff, kAllOff };

  GOOCMemberDict(GOOCProperties& owner, const GADict& dictionary) : GOOCGroupBase(owner, dictionary) { Read(); }

  bool IsMemberDict() const override { return true; }
  GString GetDescription() const override { return expression_ ? expression_->Describe() : GString(); }
  bool IsVisible(const GOOCGroupStateMap& states) const override {
    return !expression_ || expression_->IsVisible(states);
  }
  bool ContainsGroup(const GOOCGroup& group) const override { return isMember_.count(&group) != 0; }
  void CollectGroups(GTable<GOOCGroup*>& groups) override;

  const std::optional<GOOCExpressionNode>& GetVisibilityExpression() const { return expression_; }
  // Each takes the place of what the dictionary said before.
  void SetVisibilityExpression(const GOOCExpressionNode& root);
  void SetPolicy(const GTable<GOOCGroup*>& groups, Policy policy);

  // That of a copy of the dictionary, which names the same layers.
  GOOCMemberDict& Clone() const;

 private:
  void Read();
  std::optional<GOOCExpressionNode> ReadPolicy(const GAObject& groups);
  std::optional<GOOCExpressionNode> ReadExpression(const GAArray& array, GOOCArrayWalk& walk);
  void AppendGroup(const GAObject& object, GOOCExpressionNode& node);
  GAObject WriteExpression(const GOOCExpressionNode& node) const;

  GTable<GOOCGroup*> members_;  // in the order met
  std::unordered_set<const GOOCGroup*> isMember_;
  std::optional<GOOCExpressionNode> expression_;
};
