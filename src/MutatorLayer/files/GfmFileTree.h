#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSubject.h"
#include "MutatorLayer/files/GfmFileBase.h"

// The positions of a node and its ancestors among their siblings, from the top down. Empty for the top itself.
struct GfmTreePath : std::vector<std::int32_t> {
  using vector::vector;
  GfmTreePath GetChild(std::int32_t index) const;
  GfmTreePath GetParent() const { return GfmTreePath(begin(), end() - !empty()); }

  static std::size_t CommonPrefix(const GfmTreePath& a, const GfmTreePath& b);
  // Makes `to` what it is once `from` was taken out. False for a move into itself.
  static bool FixMoveTarget(const GfmTreePath& from, GfmTreePath& to);
};

// Only the top of the tree has no file, and only collections have children.
class GfmFileTreeNode : GNonCopyable {
 public:
  using Owned = std::unique_ptr<GfmFileTreeNode>;
  explicit GfmFileTreeNode(GfmEntry file = nullptr) : file_(std::move(file)) {}

  const GfmEntry& GetFile() const { return file_; }
  bool Is(GfmFileBase::Kind kind) const { return file_ && file_->GetKind() == kind; }
  GfmFileTreeNode* GetParent() const { return parent_; }
  const std::vector<Owned>& GetChildren() const { return children_; }
  std::int32_t GetChildCount() const { return static_cast<std::int32_t>(children_.size()); }
  GfmTreePath GetPath() const;
  // These take paths from this node down. The first answers null for one that leads nowhere; the others need good ones.
  GfmFileTreeNode* Find(const GfmTreePath& path);
  GfmFileTreeNode& Insert(const GfmTreePath& path, Owned subtree);
  Owned Detach(const GfmTreePath& path);
  void Move(const GfmTreePath& from, GfmTreePath to);

 private:
  friend class GfmFileTree;
  GfmFileTreeNode* parent_ = nullptr;
  GfmEntry file_;
  std::vector<Owned> children_;
};

// Walks a node and all below it, parents first. The tree must keep its shape meanwhile.
//   for (GfmTreeCursor i(node); i.Next();) Use(i.Current());
class GfmTreeCursor {
 public:
  explicit GfmTreeCursor(GfmFileTreeNode& start) : waiting_{&start} {}
  bool Next();
  // The next step passes over what is below the current node.
  void SkipChildren() { skips_ = true; }
  GfmFileTreeNode& Current() const { return *current_; }

 private:
  std::vector<GfmFileTreeNode*> waiting_;
  GfmFileTreeNode* current_ = nullptr;
  bool skips_ = true;
};

struct GfmTreeChange {
  enum Type : std::int32_t { kChanged, kReplace, kMove, kInsert, kRemove, kNewRoot };
  Type type;
  GfmTreePath target;
  GfmFileTreeNode::Owned subtree = nullptr;  // what goes in; afterwards what came out
  GfmTreePath source = {};                   // of a move
};

// Every change of the tree goes through Apply, which tells the observers.
class GfmFileTree final : public GSubject {
 public:
  enum Message : std::int32_t { kWillChange = 10, kDidChange = 11 };

  GfmFileTreeNode& GetRoot() const { return *root_; }
  void Apply(GfmTreeChange& change);
  // For observers, while they are told.
  const GfmTreeChange* GetCurrentChange() const { return current_; }

  // Nobody is told between the two.
  void Hold() { ++holdCount_; }
  void Release() { --holdCount_; }
  // Whether there is a kWillChange too.
  void SetAnnounces(bool announces) { announces_ = announces; }
  // Whether a replacement shows as kChanged, or where there are children, as a removal and an insertion.
  void SetReplacesInPlace(bool inPlace) { replacesInPlace_ = inPlace; }

 private:
  template <class Step>
  void Tell(const GfmTreeChange& change, Step step);
  void ReplaceInPlace(GfmTreeChange& change);

  GfmFileTreeNode::Owned root_ = std::make_unique<GfmFileTreeNode>();
  const GfmTreeChange* current_ = nullptr;
  std::int32_t holdCount_ = 0;
  bool announces_ = false, replacesInPlace_ = false;
};

// The links of a tree that lead to a path, or with the flag, to anything within it. They are found at once, so that the
// tree may change between the steps.
class GfmLinkCursor {
 public:
  GfmLinkCursor(const GfmFileTree& tree, const GPathName& path, bool within);
  bool Next() { return ++position_ <= links_.size(); }
  const GfmFileLink& GetCurrent() const { return *links_[position_ - 1]; }

 private:
  std::vector<GSharedObject<GfmFileLink>> links_;
  std::size_t position_ = 0;
};
