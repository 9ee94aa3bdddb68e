#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "pdf-core/objects/GADoc.h"

class GODPartTree;

// A part of a document for variable-data printing: a set of pages, or of parts below it, with metadata about them.
// The tree owns it.
class GODPartNode {
 public:
  GODPartNode(const GODPartTree& tree, const GADict& dictionary, GODPartNode* parent)
      : tree_(tree), dictionary_(dictionary), parent_(parent), level_(parent ? parent->level_ + 1 : 0) {}

  const GADict& GetDictionary() const { return dictionary_; }
  std::int32_t GetLevel() const { return level_; }  // 0 for the root
  GString GetLevelName() const;  // what the parts of its level are; no text where the document does not tell
  GODPartNode* GetParent() const { return parent_; }
  const std::vector<GODPartNode*>& GetChildren() const { return children_; }
  GODPartNode* GetNextSibling() const { return next_; }
  GODPartNode* GetPreviousSibling() const { return previous_; }

  // Metadata that are kept up to date, and those that may no longer be right. The first is an empty handle when there
  // are none, the second is made.
  GADict GetManagedMetadata() const;
  GADict GetSuspectMetadata() const;
  void MoveToSuspect(const GInternedName& key) const;
  void MoveAllToSuspect() const;

 private:
  friend class GODPartTree;

  const GODPartTree& tree_;
  GADict dictionary_;
  GODPartNode* parent_;
  GODPartNode* next_ = nullptr;
  GODPartNode* previous_ = nullptr;
  std::int32_t level_;
  std::vector<GODPartNode*> children_;
};

// Walks a part and those below it, each before its children; with a level name, only the parts of such levels. Beyond
// either end it equals the iterator without a part. The tree must outlive it.
template <class Node>
class GODPartNodeIterator {
 public:
  GODPartNodeIterator() = default;
  explicit GODPartNodeIterator(Node* start, const GString& levelName = {})
      : start_(start), current_(start), levelName_(levelName) {
    if (!IsStop()) ++*this;
  }

  Node* operator*() const { return current_; }
  bool operator==(const GODPartNodeIterator& other) const { return current_ == other.current_; }
  GODPartNodeIterator& operator++() {
    do current_ = GetNext();
    while (!IsStop());
    return *this;
  }
  GODPartNodeIterator& operator--() {
    do current_ = GetPrevious();
    while (!IsStop());
    return *this;
  }

 private:
  bool IsStop() const { return !current_ || levelName_.IsEmpty() || current_->GetLevelName() == levelName_; }
  Node* GetNext() const {
    if (!current_) return nullptr;
    if (!current_->GetChildren().empty()) return current_->GetChildren().front();
    for (Node* node = current_; node != start_; node = node->GetParent()) {
      if (node->GetNextSibling()) return node->GetNextSibling();
    }
    return nullptr;
  }
  Node* GetPrevious() const {
    if (!current_ || current_ == start_) return nullptr;
    Node* node = current_->GetPreviousSibling();
    if (!node) return current_->GetParent();
    while (!node->GetChildren().empty()) node = node->GetChildren().back();
    return node;
  }

  Node* start_ = nullptr;
  Node* current_ = nullptr;
  GString levelName_;
};

// The parts of a document, read once; it owns them. What is no part is passed over, and a part counts once.
class GODPartTree {
 public:
  explicit GODPartTree(const GADict& rootDictionary);
  GODPartTree(const GODPartTree&) = delete;
  GODPartTree& operator=(const GODPartTree&) = delete;

  GODPartNode* GetRootNode() const { return nodes_.empty() ? nullptr : nodes_.front().get(); }

 private:
  friend class GODPartNode;

  void Read(const GADict& root);

  std::vector<std::unique_ptr<GODPartNode>> nodes_;
  std::vector<GString> levelNames_;
};
