#pragma once

#include "PDFObjectLayer/metadata/GOXMPMetadata.h"

// Walks the properties of metadata, which must outlive it: the leaves, the direct children of a schema, or each
// top-level property once, which then has its name without prefix as its path. An empty schema means all of them.
class GOXMPPropertyIterator {
 public:
  enum Scope : std::uint32_t {
    kLeaves = TXMPIterator::kJustLeafNodes,
    kChildren = TXMPIterator::kJustChildren,
    kTopLevel = TXMPIterator::kAllNodes
  };
  explicit GOXMPPropertyIterator(const GOXMPMetadata& metadata, Scope scope = kLeaves, const std::string& schema = {})
      : nodes_(*metadata.GetMeta(), schema, scope), scope_(scope) {}

  // To the first one, too; false at the end.
  bool Next() {
    while (nodes_.Next(current_)) {
      if (scope_ != kTopLevel) return true;
      if (current_.path.empty()) continue;  // a schema
      nodes_.SkipSubtree();
      current_.path.erase(0, current_.path.find(':') + 1);
      return true;
    }
    return false;
  }
  const GOXMPNodeInfo& GetCurrent() const { return current_; }

 private:
  TXMPIterator nodes_;
  Scope scope_;
  GOXMPNodeInfo current_;
};
