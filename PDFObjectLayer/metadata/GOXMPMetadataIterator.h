#pragma once

#include "PDFObjectLayer/metadata/GOXMPMetadata.h"

// Walks the properties of metadata: the leaves, the direct children of a schema, or each top-level property once, which
// then has its name without prefix as its path. An empty schema means all of them.
class GOXMPMetadataIterator {
 public:
  enum Scope : std::uint32_t {
    kLeaves = TXMPIterator::kJustLeafNodes,
    kChildren = TXMPIterator::kJustChildren,
    kTopLevel = TXMPIterator::kAllNodes
  };
  explicit GOXMPMetadataIterator(const GOXMPMetadata& metadata, Scope scope = kLeaves, const std::string& schema = {})
      : nodes_(*metadata.GetMeta(), schema, scope), scope_(scope) {}

  bool Next() {
    while (nodes_.Next()) {
      path_ = nodes_.GetPath();
      if (scope_ != kTopLevel) return true;
      if (path_.empty() || path_.find_first_of("[/") != path_.npos) continue;
      path_.erase(0, path_.find(':') + 1);
      return true;
    }
    return false;
  }
  const std::string& GetSchema() const { return nodes_.GetSchema(); }
  const std::string& GetPath() const { return path_; }
  const std::string& GetValue() const { return nodes_.GetValue(); }

 private:
  TXMPIterator nodes_;
  Scope scope_;
  std::string path_;
};
