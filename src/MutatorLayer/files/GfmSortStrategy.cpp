#include "MutatorLayer/files/GfmSortStrategy.h"

#include <algorithm>
#include <unordered_map>

void GfmSortStrategy::MoveChild(std::int32_t from, std::int32_t to) {
  if (!tree_) return node_.Move({from}, {to});
  const GfmTreePath path = node_.GetPath();
  GfmTreeChange move{GfmTreeChange::kMove, path.GetChild(to), nullptr, path.GetChild(from)};
  tree_->Apply(move);
}

void GfmSortStrategy::MoveToFront(const std::vector<const GfmFileTreeNode*>& children) {
  for (std::int32_t to = 0; to < std::ssize(children); ++to) {
    std::int32_t from = to;
    while (from < node_.GetChildCount() && node_.GetChildren()[from].get() != children[to]) ++from;
    if (from != to && from < node_.GetChildCount()) MoveChild(from, to);
  }
}

void GfmAlphabeticSortStrategy::Resort() {
  std::vector<const GfmFileTreeNode*> sorted;
  for (const auto& child : node_.GetChildren()) sorted.push_back(child.get());
  std::ranges::stable_sort(sorted, [](const GfmFileTreeNode* a, const GfmFileTreeNode* b) {
    return GString::CompareLocalized(a->GetFile()->GetName(), b->GetFile()->GetName(), true) < 0;
  });
  MoveToFront(sorted);
}

void GfmManualSortStrategy::OnEntryMoved(std::int32_t from, std::int32_t to) {
  MoveChild(from, to);
  file_->RecordOrder(node_);
}

void GfmManualSortStrategy::Resort() {
  std::unordered_map<GString, const GfmFileTreeNode*> unlisted;
  for (const auto& child : node_.GetChildren()) unlisted[child->GetFile()->GetPath().GetLeafName()] = child.get();
  std::vector<const GfmFileTreeNode*> listed;
  for (const GString& name : file_->GetOrderList()) {
    if (const auto found = unlisted.extract(name)) listed.push_back(found.mapped());
  }
  const bool isListExact = unlisted.empty() && std::ssize(listed) == file_->GetOrderList().GetCount();
  MoveToFront(listed);
  if (!isListExact) file_->RecordOrder(node_);
}
