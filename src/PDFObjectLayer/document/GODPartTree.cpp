/*
 * Builds a tree of nodes from the dictionaries below DPartRootNode and reads the names of its
 * levels. The constructor does both; afterwards the nodes work directly on their dictionaries,
 * where they move metadata entries from GTS_Managed to GTS_Suspect, both inside DPM.
 */
#include "PDFObjectLayer/document/GODPartTree.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

namespace {

GADict FindDict(const GADict& dict, const GInternedName& key) {
  const GAObject value = dict.Get(key);
  return value.Is(kGADict) ? GADict::FromObject(value) : GADict();
}

// A value of another type under the key is replaced by a new dictionary.
GADict FindOrCreateDict(const GADict& dict, const GInternedName& key) {
  if (!dict.Get(key).Is(kGADict)) dict.Put(key, GADict(dict.GetDoc()));
  return dict.GetDict(key);
}

}  // namespace

GString GODPartNode::GetLevelName() const {
  // Levels beyond the list of names have an empty name.
  return static_cast<std::size_t>(level_) < tree_.levelNames_.size() ? tree_.levelNames_[level_] : GString();
}

GADict GODPartNode::GetManagedMetadata() const {
  const GADict metadata = FindDict(dictionary_, "DPM"_name);
  return metadata.IsValid() ? FindDict(metadata, "GTS_Managed"_name) : GADict();
}

GADict GODPartNode::GetSuspectMetadata() const {
  return FindOrCreateDict(FindOrCreateDict(dictionary_, "DPM"_name), "GTS_Suspect"_name);
}

void GODPartNode::MoveToSuspect(const GInternedName& key) const {
  const GADict managed = GetManagedMetadata();
  // Checked before GetSuspectMetadata, which creates what it doesn't find, so a key that isn't
  // there leaves the file unchanged.
  if (!managed.IsValid() || !managed.Contains(key)) return;
  const GAObject value = managed.Get(key);
  managed.Remove(key);
  GetSuspectMetadata().Put(key, value);
}

void GODPartNode::MoveAllToSuspect() const {
  const GADict managed = GetManagedMetadata();
  if (!managed.IsValid()) return;
  std::vector<GInternedName> keys;
  GInternedName key;
  // The keys are collected first because MoveToSuspect removes entries from the dictionary that is
  // being iterated.
  for (GADictIterator i(managed); i.NextKey(key);) keys.push_back(key);
  for (const GInternedName& moved : keys) MoveToSuspect(moved);
  dictionary_.GetDict("DPM"_name).Remove("GTS_Managed"_name);
}

GODPartTree::GODPartTree(const GADict& rootDictionary) {
  if (const GADict root = FindDict(rootDictionary, "DPartRootNode"_name); root.IsValid()) Read(root);
  const GAObject names = rootDictionary.Get("NodeNameList"_name);
  if (!names.Is(kGAArray)) return;
  const GAArray array = GAArray::FromObject(names);
  for (std::int32_t i = 0; i < array.GetCount(); ++i) {
    const GAObject name = array.GetAt(i);
    // Entries that aren't names still take a place, since the index is the level.
    levelNames_.push_back(name.Is(kGAName) ? GString::FromUTF8(GAName::FromObject(name).GetName().View()) : GString());
  }
}

void GODPartTree::Read(const GADict& root) {
  std::unordered_set<GAObject> met;
  std::vector<std::pair<GADict, GODPartNode*>> waiting{{root, nullptr}};
  while (!waiting.empty()) {
    const auto [dict, parent] = waiting.back();
    waiting.pop_back();
    // Each dictionary gets one node, under the parent that reaches it first; this also ends
    // circles.
    if (!met.insert(dict).second) continue;
    GODPartNode* node = nodes_.emplace_back(std::make_unique<GODPartNode>(*this, dict, parent)).get();
    if (parent) {
      if (!parent->children_.empty()) {
        // Siblings are linked across the inner lists, as all parts of a node share one row of
        // children.
        node->previous_ = parent->children_.back();
        node->previous_->next_ = node;
      }
      parent->children_.push_back(node);
    }

    const std::size_t first = waiting.size();
    const GAObject lists = dict.Get("DParts"_name);
    if (!lists.Is(kGAArray) || !met.insert(lists).second) continue;
    const GAArray outer = GAArray::FromObject(lists);
    for (std::int32_t i = 0; i < outer.GetCount(); ++i) {
      const GAObject list = outer.GetAt(i);
      if (!list.Is(kGAArray) || !met.insert(list).second) continue;
      const GAArray inner = GAArray::FromObject(list);
      for (std::int32_t j = 0; j < inner.GetCount(); ++j) {
        if (const GAObject part = inner.GetAt(j); part.Is(kGADict))
          waiting.emplace_back(GADict::FromObject(part), node);
      }
    }
    // The last entry is taken first, so parts A, B, C are turned into C, B, A. A is then read with
    // all below it before B, and children keep the order of the file.
    std::reverse(waiting.begin() + static_cast<std::ptrdiff_t>(first), waiting.end());
  }
}
