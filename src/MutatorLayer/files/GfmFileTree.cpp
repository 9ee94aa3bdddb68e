/*
 * Keeps a tree of entries and changes it by index paths. Apply carries out a change and tells the
 * observers, who can look it up meanwhile; for a replacement or removal, the change then carries
 * back the subtree that came out. Nodes own their children and point back to their parent, so
 * Insert and Detach keep both sides in step.
 */
#include "MutatorLayer/files/GfmFileTree.h"

#include <algorithm>

GfmTreePath GfmTreePath::GetChild(std::int32_t index) const {
  GfmTreePath child = *this;
  child.push_back(index);
  return child;
}

std::size_t GfmTreePath::CommonPrefix(const GfmTreePath& a, const GfmTreePath& b) {
  return static_cast<std::size_t>(std::ranges::mismatch(a, b).in1 - a.begin());
}

bool GfmTreePath::FixMoveTarget(const GfmTreePath& from, GfmTreePath& to) {
  if (from.size() > to.size()) return true;
  const std::size_t common = CommonPrefix(from, to);
  // Here the target is the moved node itself or lies below it.
  if (common == from.size()) return false;
  // Only taking out an earlier sibling shifts the target: from {0,1}, the target {0,3,2} becomes
  // {0,2,2}, while from {0,3}, {0,1} stays.
  if (common + 1 == from.size() && from.back() < to[common]) --to[common];
  return true;
}

GfmTreePath GfmFileTreeNode::GetPath() const {
  if (!parent_) return {};
  const auto& siblings = parent_->children_;
  return parent_->GetPath().GetChild(
      static_cast<std::int32_t>(std::ranges::find(siblings, this, &Owned::get) - siblings.begin()));
}

GfmFileTreeNode* GfmFileTreeNode::Find(const GfmTreePath& path) {
  GfmFileTreeNode* node = this;
  for (const std::int32_t index : path) {
    if (index < 0 || index >= node->GetChildCount()) return nullptr;
    node = node->children_[index].get();
  }
  return node;
}

GfmFileTreeNode& GfmFileTreeNode::Insert(const GfmTreePath& path, Owned subtree) {
  GfmFileTreeNode& parent = *Find(path.GetParent());
  subtree->parent_ = &parent;
  // An index equal to the child count appends; a larger one is out of range.
  return **parent.children_.insert(parent.children_.begin() + path.back(), std::move(subtree));
}

GfmFileTreeNode::Owned GfmFileTreeNode::Detach(const GfmTreePath& path) {
  std::vector<Owned>& siblings = Find(path.GetParent())->children_;
  Owned node = std::move(siblings[path.back()]);
  siblings.erase(siblings.begin() + path.back());
  node->parent_ = nullptr;
  return node;
}

void GfmFileTreeNode::Move(const GfmTreePath& from, GfmTreePath to) {
  // The target counts positions before the move: with A B C D, moving {0} to {2} gives B A C D.
  if (GfmTreePath::FixMoveTarget(from, to)) Insert(to, Detach(from));
}

bool GfmTreeCursor::Next() {
  // The flag starts out true because there is no current node before the first step.
  if (!std::exchange(skips_, false)) {
    const auto& children = current_->GetChildren();
    // Pushed backwards, since the last one pushed is visited first.
    for (auto child = children.rbegin(); child != children.rend(); ++child) waiting_.push_back(child->get());
  }
  if (waiting_.empty()) {
    // Keeps a further call from entering children that were skipped at the end.
    skips_ = true;
    return false;
  }
  current_ = waiting_.back();
  waiting_.pop_back();
  return true;
}

template <class Step>
void GfmFileTree::Tell(const GfmTreeChange& change, Step step) {
  // Puts back the outer change even if the step or an observer throws, so that changes can nest.
  struct Restore {
    const GfmTreeChange *&current, *before;
    ~Restore() { current = before; }
  } const restore{current_, std::exchange(current_, &change)};
  if (announces_ && holdCount_ <= 0) Notify(kWillChange);
  step();
  if (holdCount_ <= 0) Notify(kDidChange);
}

void GfmFileTree::ReplaceInPlace(GfmTreeChange& change) {
  GfmFileTreeNode& node = *root_->Find(change.target);
  // Two nodes without children just swap their files: the node object stays, and the old file goes
  // back in change.subtree.
  if (node.children_.empty() && change.subtree->children_.empty())
    return Tell({GfmTreeChange::kChanged, change.target}, [&] { std::swap(node.file_, change.subtree->file_); });
  GfmTreeChange removal{GfmTreeChange::kRemove, change.target};
  GfmTreeChange insertion{GfmTreeChange::kInsert, change.target, std::move(change.subtree)};
  Apply(removal);
  Apply(insertion);
  change.subtree = std::move(removal.subtree);
}

void GfmFileTree::Apply(GfmTreeChange& change) {
  if (replacesInPlace_ && change.type == GfmTreeChange::kReplace) return ReplaceInPlace(change);
  Tell(change, [&] {
    GfmFileTreeNode::Owned given = std::move(change.subtree);
    const bool takes = change.type == GfmTreeChange::kReplace || change.type == GfmTreeChange::kRemove;
    const bool gives = change.type == GfmTreeChange::kReplace || change.type == GfmTreeChange::kInsert;
    // Taken out before the insertion, so that a replacement lands at the same index.
    if (takes) change.subtree = root_->Detach(change.target);
    if (gives) root_->Insert(change.target, std::move(given));
    if (change.type == GfmTreeChange::kMove) root_->Move(change.source, change.target);
    if (change.type == GfmTreeChange::kNewRoot) root_ = std::move(given);
  });
}

GfmLinkCursor::GfmLinkCursor(const GfmFileTree& tree, const GPathName& path, bool within) {
  for (GfmTreeCursor i(tree.GetRoot()); i.Next();) {
    const auto link = GfmEntryAs<GfmFileLink>(i.Current().GetFile());
    if (link && (within ? link->GetTargetPath().IsWithin(path) : link->GetTargetPath() == path)) links_.push_back(link);
  }
}
