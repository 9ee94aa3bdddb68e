#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "pdf-core/objects/GADoc.h"

// A part of a document for variable-data printing: a set of pages, or of parts below it, with metadata about them.
// The tree owns it.
class GODPartNode {
 public:
  GODPartNode(const GADict& dictionary, GODPartNode* parent)
      : dictionary_(dictionary), parent_(parent), level_(parent ? parent->level_ + 1 : 0) {}

  const GADict& GetDictionary() const { return dictionary_; }
  std::int32_t GetLevel() const { return level_; }  // 0 for the root
  GODPartNode* GetParent() const { return parent_; }
  const std::vector<GODPartNode*>& GetChildren() const { return children_; }

  // Metadata that are kept up to date, and those that may no longer be right. The first is an empty handle when there
  // are none, the second is made.
  GADict GetManagedMetadata() const;
  GADict GetSuspectMetadata() const;
  void MoveToSuspect(const GInternedName& key) const;
  void MoveAllToSuspect() const;

 private:
  friend class GODPartTree;

  GADict dictionary_;
  GODPartNode* parent_;
  std::int32_t level_;
  std::vector<GODPartNode*> children_;
};

// The parts of a document, read once. What is no part is passed over, and a part counts once.
class GODPartTree {
 public:
  explicit GODPartTree(const GADict& rootDictionary);

  // Each before those below it: the root, if there is any, comes first.
  const std::vector<std::unique_ptr<GODPartNode>>& GetNodes() const { return nodes_; }
  // What the parts of a level are; no text where the document does not tell.
  GString GetLevelName(std::int32_t level) const;

 private:
  void Read(const GADict& root);

  std::vector<std::unique_ptr<GODPartNode>> nodes_;
  std::vector<GString> levelNames_;
};
