/*
 * Turns a membership dictionary into a tree of operators and layers, and such a tree back into a
 * dictionary. The constructor and both setters end in Read, which prefers the expression under VE
 * and falls back on the policy with its list of layers. AppendGroup fills the members while the
 * tree is built, so tree and members match after each Read. Visibility and description then come
 * from the tree alone, without another look at the dictionary.
 */
#include "PDFObjectLayer/layers/GOOCMemberDict.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/text/GLngMessage.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/layers/GOOCArrayWalk.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "pdf-core/objects/GAFind.h"

namespace {

using Node = GOOCExpressionNode;

const GInternedName& GetOperatorName(Node::Kind kind) {
  return kind == Node::kNot ? "Not"_name : kind == Node::kAnd ? "And"_name : "Or"_name;
}

GString GetOperatorLabel(Node::Kind kind) {
  return GLngMessage(kind == Node::kNot ? 1130540 : kind == Node::kOr ? 1130541 : 1130542).ToString();
}

const GInternedName& GetPolicyName(GOOCMemberDict::Policy policy) {
  switch (policy) {
    case GOOCMemberDict::kAllOn:
      return "AllOn"_name;
    case GOOCMemberDict::kAnyOff:
      return "AnyOff"_name;
    case GOOCMemberDict::kAllOff:
      return "AllOff"_name;
    default:
      return "AnyOn"_name;
  }
}

// Copies everything but the layers.
class MemberDictStrategy final : public GACloneStrategy {
 public:
  std::int32_t GetObjectAction(const GAObject& element) override {
    if (!element.Is(kGADict)) return kGACopy;
    // Layers are shared because the owner keeps one object for each dictionary: a copied layer
    // would count as a different one, with a state of its own.
    const GAObject type = GADict::FromObject(element).Get("Type"_name);
    return type.Is(kGAName) && GAName::FromObject(type).Equals("OCG"_name) ? kGAShare : kGACopy;
  }
  std::int32_t GetEntryAction(const GInternedName&, const GAObject& value) override { return GetObjectAction(value); }
};

}  // namespace

bool GOOCExpressionNode::IsVisible(const GOOCGroupStateMap& states) const {
  const auto isVisible = [&](const Node& child) { return child.IsVisible(states); };
  switch (kind) {
    case kGroup:
      return group->IsVisible(states);
    case kNot:
      return !children.empty() && !children.front().IsVisible(states);
    case kAnd:
      // Without operands And is visible and Or is not, which is what all_of and any_of return for
      // an empty range. Reading keeps no such node.
      return std::all_of(children.begin(), children.end(), isVisible);
    case kOr:
      return std::any_of(children.begin(), children.end(), isVisible);
    default:
      return false;
  }
}

GString GOOCExpressionNode::Describe(bool topLevel) const {
  if (kind == kGroup) return group->GetDescription();
  if (children.empty()) return {};
  const GString space(" ");
  const GString label = GetOperatorLabel(kind);
  GString text;
  if (kind == kNot) {
    text = label + space + children.front().Describe(false);
  } else {
    // An And or Or with one operand shows neither its label nor brackets, so the operand inherits
    // topLevel. At the top, Or(And(A, B)) reads like And(A, B), while And(A, Or(B, C)) puts
    // brackets around B and C only.
    text = children.front().Describe(topLevel && children.size() == 1);
    for (std::size_t i = 1; i < children.size(); ++i) text += space + label + space + children[i].Describe(false);
  }
  if (topLevel || (kind != kNot && children.size() == 1)) return text;
  return GString("( ") + text + GString(" )");
}

// Works from the leaves up: a layer that matches becomes kEmpty, its parent erases it, and an
// operator left without operands becomes kEmpty in turn. Without A, And(A, Or(A, B)) becomes
// And(Or(B)); Or(A) alone ends as an empty root, which the caller has to check for.
bool GOOCExpressionNode::RemoveGroup(const GOOCGroup& removed) {
  if (kind == kGroup && group == &removed) {
    *this = Node();
    return true;
  }
  bool found = false;
  std::erase_if(children, [&](Node& child) {
    if (!child.RemoveGroup(removed)) return false;
    // Set before the kind is checked, so that a removal deeper down is reported even when the
    // child itself stays.
    found = true;
    return child.kind == kEmpty;
  });
  if (IsOperator() && children.empty()) kind = kEmpty;
  return found;
}

// Reading.

void GOOCMemberDict::Read() {
  members_.Clear();
  isMember_.clear();
  expression_.reset();
  GOOCArrayWalk walk;
  if (const auto expression = GAFind<GAArray>(dictionary_, "VE"_name)) expression_ = ReadExpression(*expression, walk);
  // An expression that fails has added no members: a node with even one layer is kept, and so are
  // the operators around it. The policy therefore starts with empty lists.
  if (!expression_) expression_ = ReadPolicy(dictionary_.Get("OCGs"_name));
}

std::optional<Node> GOOCMemberDict::ReadPolicy(const GAObject& groups) {
  Policy policy = kAnyOn;
  const auto name = GAFind<GAName>(dictionary_, "P"_name);
  // A policy that is missing or has an unknown name leaves kAnyOn in place.
  for (const Policy candidate : {kAllOn, kAnyOff, kAllOff}) {
    if (name && name->Equals(GetPolicyName(candidate))) policy = candidate;
  }
  // Two operators and a Not express all four: AllOn is And, AnyOn is Or, AnyOff is Not(And) and
  // AllOff is Not(Or). With A on and B off, AnyOff finds And false and so shows the content.
  Node list{policy == kAllOn || policy == kAnyOff ? Node::kAnd : Node::kOr, nullptr, {}};
  if (groups.Is(kGAArray)) {
    const GAArray array = GAArray::FromObject(groups);
    for (std::int32_t i = 0; i < array.GetCount(); ++i) AppendGroup(array.GetAt(i), list);
  } else {
    AppendGroup(groups, list);
  }
  // No expression means visible. An Or without operands would hide the content instead.
  if (list.children.empty()) return {};
  if (policy == kAllOn || policy == kAnyOn) return list;
  return Node{Node::kNot, nullptr, {std::move(list)}};
}

std::optional<Node> GOOCMemberDict::ReadExpression(const GAArray& array, GOOCArrayWalk& walk) {
  const GAObject first = array.GetAt(0);
  if (!first.Is(kGAName)) return {};
  Node node;
  for (const Node::Kind kind : {Node::kNot, Node::kAnd, Node::kOr}) {
    if (GAName::FromObject(first).Equals(GetOperatorName(kind))) node.kind = kind;
  }
  // An unknown operator is turned down before Enter is tried. Once Enter succeeds, no return comes
  // before Leave, which keeps the two in pairs.
  if (node.kind == Node::kEmpty || !walk.Enter(array)) return {};
  for (std::int32_t i = 1; i < array.GetCount(); ++i) {
    const GAObject operand = array.GetAt(i);
    // An operand that yields nothing, whether it is no dictionary or an expression without layers,
    // is dropped, and the others still count.
    if (!operand.Is(kGAArray)) {
      AppendGroup(operand, node);
    } else if (std::optional<Node> child = ReadExpression(GAArray::FromObject(operand), walk)) {
      node.children.push_back(std::move(*child));
    }
  }
  walk.Leave();
  return node.children.empty() ? std::nullopt : std::optional(std::move(node));
}

void GOOCMemberDict::AppendGroup(const GAObject& object, Node& node) {
  GOOCGroup* group = owner_.GetGroup(object);
  if (!group) return;
  // A layer named twice gets two nodes in the tree but one place among the members, that of its
  // first mention.
  if (isMember_.insert(group).second) members_.Append(group);
  node.children.push_back({Node::kGroup, group, {}});
}

void GOOCMemberDict::CollectGroups(GTable<GOOCGroup*>& groups) {
  // The members hold no duplicates, so an empty table can take them without a search for each.
  if (groups.IsEmpty()) {
    groups.AppendTable(members_);
  } else {
    for (GOOCGroup* group : members_) groups.AddUnique(group);
  }
}

// Writing.

GAObject GOOCMemberDict::WriteExpression(const Node& node) const {
  if (node.kind == Node::kGroup) return node.group->GetDictionary();
  const GADoc doc = dictionary_.GetDoc();
  const GAArray array(doc);
  array.Append(GAName(doc, GetOperatorName(node.kind)));
  for (const Node& child : node.children) array.Append(WriteExpression(child));
  return array;
}

void GOOCMemberDict::SetVisibilityExpression(const Node& root) {
  // The root may be the very node that GetVisibilityExpression returned: it is written out in full
  // before Read discards the old tree.
  dictionary_.Put("VE"_name, WriteExpression(root));
  dictionary_.Remove("P"_name);
  dictionary_.Remove("OCGs"_name);
  Read();
}

void GOOCMemberDict::SetPolicy(const GTable<GOOCGroup*>& groups, Policy policy) {
  const GADoc doc = dictionary_.GetDoc();
  dictionary_.Put("P"_name, GAName(doc, GetPolicyName(policy)));
  // A single layer is stored without an array, a form that ReadPolicy accepts as well.
  if (groups.GetCount() == 1) {
    dictionary_.Put("OCGs"_name, groups[0]->GetDictionary());
  } else {
    const GAArray array(doc);
    for (const GOOCGroup* group : groups) array.Append(group->GetDictionary());
    dictionary_.Put("OCGs"_name, array);
  }
  // Were VE to stay, Read would prefer it and ignore the new policy.
  dictionary_.Remove("VE"_name);
  Read();
}

GOOCMemberDict& GOOCMemberDict::Clone() const {
  // The copy is a new dictionary, so the owner makes a new object for it, whose constructor reads
  // the expression again.
  return owner_.GetMemberDict(GOCopyDict(dictionary_, kGAIndirect, MemberDictStrategy()));
}
