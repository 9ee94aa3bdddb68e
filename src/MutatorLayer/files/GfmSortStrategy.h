#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "MutatorLayer/files/GfmFileInfo.h"
#include "MutatorLayer/files/GfmFileTree.h"

// Keeps the children of a collection in order. With a tree its observers hear of the moves.
class GfmSortStrategy : GNonCopyable {
 public:
  virtual ~GfmSortStrategy() = default;
  virtual void OnEntryAdded() = 0;
  virtual void OnEntryChanged() { OnEntryAdded(); }
  virtual void OnEntryMoved(std::int32_t from, std::int32_t to) = 0;
  virtual void Resort() = 0;

 protected:
  GfmSortStrategy(GfmFileTreeNode& node, GfmFileTree* tree) : node_(node), tree_(tree) {}
  void MoveChild(std::int32_t from, std::int32_t to);
  // These children come first, in this order; the others keep theirs.
  void MoveToFront(const std::vector<const GfmFileTreeNode*>& children);

  GfmFileTreeNode& node_;

 private:
  GfmFileTree* const tree_;
};

class GfmAlphabeticSortStrategy final : public GfmSortStrategy {
 public:
  GfmAlphabeticSortStrategy(GfmFileTreeNode& node, GfmFileTree* tree) : GfmSortStrategy(node, tree) {}
  void OnEntryAdded() override { Resort(); }
  void OnEntryMoved(std::int32_t, std::int32_t) override { Resort(); }
  void Resort() override;
};

// The user's order, as the folder's sorting file has it. That file is changed, but not saved.
class GfmManualSortStrategy final : public GfmSortStrategy {
 public:
  GfmManualSortStrategy(GSharedObject<GfmSortingInfoFile> file, GfmFileTreeNode& node, GfmFileTree* tree)
      : GfmSortStrategy(node, tree), file_(std::move(file)) {}
  void OnEntryAdded() override { file_->RecordOrder(node_); }
  void OnEntryMoved(std::int32_t from, std::int32_t to) override;
  void Resort() override;

 private:
  const GSharedObject<GfmSortingInfoFile> file_;
};
