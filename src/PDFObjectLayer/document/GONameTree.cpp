/*
 * Searches and edits name trees, whose nodes hold either Kids or a flat Names array of alternating
 * names and values. GONameTree keeps a map from each name to its leaf and index, and checks that
 * place against the leaf before it trusts it. The free functions work on the tree alone and know
 * nothing of such maps, so Lookup reads the tree again when the two disagree. Inserting and the
 * check for a late name go down by the upper limits, which is why pruning and adding keep the
 * Limits of the nodes up to date.
 */
#include "PDFObjectLayer/document/GONameTree.h"

#include <algorithm>

#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAFind.h"

namespace {

// The root has depth 0, so 51 levels are visited at most. The path in GOAddToNameTree ends at the
// same number of nodes.
constexpr std::int32_t kMaxDepth = 50;

bool IsName(const GAObject& object, const GBuffer& name) {
  return object.Is(kGAString) && GAString::FromObject(object).GetBytes() == name;
}

// The first of `count` names in order that is not below the wanted one.
template <class NameAt>
std::int32_t FindName(std::int32_t count, const GBuffer& wanted, NameAt&& nameAt) {
  // What is no string counts as below the wanted name, so the search moves on behind it. The
  // result is `count` when all names are below.
  std::int32_t from = 0, to = count;
  while (from < to) {
    const std::int32_t middle = from + (to - from) / 2;
    const GAObject name = nameAt(middle);
    const bool isBelow = !name.Is(kGAString) || GAString::FromObject(name).GetBytes().View() < wanted.View();
    isBelow ? from = middle + 1 : to = middle;
  }
  return from;
}

// Null for a kid without usable limits. FindName takes that as below each name and passes over the
// kid.
GAObject GetUpperLimit(const GAObject& node) {
  const GAObject limits = node.Is(kGADict) ? GADict::FromObject(node).Get("Limits"_name) : GANull();
  return limits.Is(kGAArray) ? GAArray::FromObject(limits).GetAt(1) : GANull();
}

class NameTreePruner {
 public:
  using Test = std::function<bool(const GAString&, const GAObject&)>;
  explicit NameTreePruner(const Test& stays) : stays_(stays) {}

  // kEmptied tells the parent to drop the node, kPruned only that limits may have moved. Both mean
  // a change.
  enum Outcome { kSame, kPruned, kEmptied };
  Outcome Prune(const GADict& node, std::int32_t depth = 0) {
    // A node that was seen before, or lies too deep, is reported as unchanged, which also ends a
    // loop of Kids.
    if (depth > kMaxDepth || !seen_.insert(node).second) return kSame;
    if (const auto kids = GAFind<GAArray>(node, "Kids"_name)) return PruneKids(node, *kids, depth);
    const auto names = GAFind<GAArray>(node, "Names"_name);
    return names ? PruneNames(node, *names) : kSame;
  }

 private:
  Outcome PruneKids(const GADict& node, const GAArray& kids, std::int32_t depth) {
    bool changed = false;
    // Backwards, so that taking a kid out doesn't move those still to be visited.
    for (std::int32_t i = kids.GetCount(); i-- > 0;) {
      const auto kid = GAFind<GADict>(kids, i);
      const Outcome outcome = kid ? Prune(*kid, depth + 1) : kSame;
      if (outcome == kEmptied) kids.RemoveAt(i);
      changed = changed || outcome != kSame;
    }
    if (!changed) return kSame;
    if (kids.GetCount() == 0) return kEmptied;
    // The kids were pruned first, so their limits are already right: the lowest name is the first
    // kid's, the highest the last kid's.
    const auto getLimits = [&](std::int32_t i) {
      return GAFind<GAArray>(GAFind<GADict>(kids, i).value_or(GADict()), "Limits"_name);
    };
    const auto first = getLimits(0), last = getLimits(kids.GetCount() - 1);
    if (first && last) SetLimits(node, first->GetAt(0), last->GetAt(1));
    return kPruned;
  }

  Outcome PruneNames(const GADict& node, const GAArray& names) {
    bool changed = false;
    // Starts at the last full pair: with 7 entries at index 4, with none or one at -2, which skips
    // the loop. A pair without a string as its name stays.
    for (std::int32_t i = names.GetCount() / 2 * 2 - 2; i >= 0; i -= 2) {
      const auto name = GAFind<GAString>(names, i);
      if (!name || stays_(*name, names.GetAt(i + 1))) continue;
      // The value goes first, as the name's removal would move it to index i.
      names.RemoveAt(i + 1);
      names.RemoveAt(i);
      changed = true;
    }
    if (!changed) return kSame;
    // One entry without a partner is no pair, so the leaf counts as empty.
    if (names.GetCount() < 2) return kEmptied;
    SetLimits(node, names.GetAt(0), names.GetAt(names.GetCount() / 2 * 2 - 2));
    return kPruned;
  }

  // The root has none.
  static void SetLimits(const GADict& node, GAObject first, GAObject last) {
    const auto limits = GAFind<GAArray>(node, "Limits"_name);
    if (!limits) return;
    first.CopyIntoDoc(node.GetDoc());
    last.CopyIntoDoc(node.GetDoc());
    limits->SetAt(0, first);
    limits->SetAt(1, last);
  }

  const Test& stays_;
  std::unordered_set<GAObject> seen_;
};

}  // namespace

// An emptied root is not taken away here, since it has no parent node to do so;
// GORemoveEmptyNameTree does that for trees of the catalogue.
bool GOPruneNameTree(const GADict& root, const std::function<bool(const GAString&, const GAObject&)>& stays) {
  return NameTreePruner(stays).Prune(root) != NameTreePruner::kSame;
}

bool GOAddToNameTree(const GADict& root, const GAString& name, const GAObject& value) {
  const GADoc doc = root.GetDoc();
  const GBuffer& bytes = name.GetBytes();
  std::vector<GADict> path{root};
  while (std::ssize(path) <= kMaxDepth) {
    const auto kids = GAFind<GAArray>(path.back(), "Kids"_name);
    if (!kids || kids->GetCount() == 0) break;
    const std::int32_t count = kids->GetCount();
    // A name above all upper limits gives `count`, and std::min then leads it to the last kid,
    // whose range is widened below.
    const std::int32_t at = FindName(count, bytes, [&](std::int32_t i) { return GetUpperLimit(kids->GetAt(i)); });
    const auto kid = GAFind<GADict>(*kids, std::min(at, count - 1));
    if (!kid) break;
    path.push_back(*kid);
  }
  auto names = GAFind<GAArray>(path.back(), "Names"_name);
  if (!names) path.back().Put("Names"_name, *(names = GAArray(doc)));
  const std::int32_t pairs = names->GetCount() / 2;
  const std::int32_t pair = FindName(pairs, bytes, [&](std::int32_t i) { return names->GetAt(2 * i); });
  if (pair < pairs && IsName(names->GetAt(2 * pair), bytes)) return false;
  // The value goes in first and the name then pushes it back: for b in [a 1 c 3], pair is 1, and
  // index 2 takes the value, then b, giving [a 1 b 2 c 3].
  names->InsertAt(2 * pair, value);
  names->InsertAt(2 * pair, GAString(doc, bytes));
  // Each node on the way down must cover the new name, or a search by limits would miss it. Limits
  // only widen here, and nodes without them are passed over.
  for (const GADict& node : path) {
    const GAArray limits = GAFind<GAArray>(node, "Limits"_name).value_or(GAArray());
    const auto low = GAFind<GAString>(limits, 0), high = GAFind<GAString>(limits, 1);
    if (low && bytes.View() < low->GetBytes().View()) limits.SetAt(0, GAString(doc, bytes));
    if (high && high->GetBytes().View() < bytes.View()) limits.SetAt(1, GAString(doc, bytes));
  }
  return true;
}

bool GORemoveEmptyNameTree(const GADoc& doc, const GInternedName& key) {
  const auto trees = GAFind<GADict>(doc.GetRoot(), "Names"_name);
  const auto root = trees ? GAFind<GADict>(*trees, key) : std::nullopt;
  if (!root) return false;
  // An entry that is neither null nor an empty array counts as content, so the tree stays.
  for (const GInternedName& list : {"Names"_name, "Kids"_name}) {
    const GAObject entries = root->Get(list);
    if (!entries.IsNull() && !(entries.Is(kGAArray) && GAArray::FromObject(entries).GetCount() == 0)) return false;
  }
  trees->Remove(key);
  return true;
}

GONameTree::GONameTree(const GADict& root) : root_(root) { Read(); }

void GONameTree::Read() {
  // Both go together, as places_ holds indexes into leaves_.
  leaves_.clear();
  places_.clear();
  std::unordered_set<GAObject> read;
  ReadNode(root_, read, 0);
}

void GONameTree::ReadNode(const GADict& node, std::unordered_set<GAObject>& read, std::int32_t depth) {
  if (depth > kMaxDepth || !read.insert(node).second) return;
  const GAObject names = node.Get("Names"_name), kids = node.Get("Kids"_name);
  if (names.Is(kGAArray)) {
    if (!read.insert(names).second) return;
    const GAArray leaf = GAArray::FromObject(names);
    const std::int32_t count = leaf.GetCount();
    for (std::int32_t i = 0; i + 1 < count; i += 2) {
      const GAObject name = leaf.GetAt(i);
      if (!name.Is(kGAString)) continue;
      // The leaf is appended only after this loop, so the present size is the index it will get.
      // emplace keeps an earlier place, so the first of equal names wins.
      places_.emplace(GAString::FromObject(name).GetBytes(), Place{static_cast<std::int32_t>(leaves_.size()), i});
    }
    leaves_.push_back(leaf);
  } else if (kids.Is(kGAArray) && read.insert(kids).second) {
    const GAArray array = GAArray::FromObject(kids);
    for (std::int32_t i = 0; i < array.GetCount(); ++i) {
      const GAObject kid = array.GetAt(i);
      if (kid.Is(kGADict)) ReadNode(GADict::FromObject(kid), read, depth + 1);
    }
  }
}

// Whether the limits lead to the name.
bool GONameTree::IsInItsPlace(const GBuffer& name) const {
  // Looks at one node per level, which is much cheaper than reading the whole tree for each
  // unknown name.
  GAObject node = root_;
  for (std::int32_t depth = 0; depth <= kMaxDepth && node.Is(kGADict); ++depth) {
    const GADict dict = GADict::FromObject(node);
    if (const GAObject names = dict.Get("Names"_name); names.Is(kGAArray)) {
      const GAArray leaf = GAArray::FromObject(names);
      const std::int32_t pairs = leaf.GetCount() / 2;
      const std::int32_t pair = FindName(pairs, name, [&](std::int32_t i) { return leaf.GetAt(2 * i); });
      return pair < pairs && IsName(leaf.GetAt(2 * pair), name);
    }
    const GAObject entry = dict.Get("Kids"_name);
    if (!entry.Is(kGAArray)) break;
    const GAArray kids = GAArray::FromObject(entry);
    node = kids.GetAt(FindName(kids.GetCount(), name, [&](std::int32_t i) { return GetUpperLimit(kids.GetAt(i)); }));
  }
  return false;
}

GAObject GONameTree::Lookup(const GBuffer& name) {
  // A full read is worth it only when the tree really has the name, so asking for missing names
  // stays cheap.
  if (!places_.count(name) && IsInItsPlace(name)) Read();
  // Somebody may have taken names out since the tree was read.
  for (int attempt = 0; attempt < 2; ++attempt) {
    const auto found = places_.find(name);
    if (found == places_.end()) break;
    const GAArray& leaf = leaves_[found->second.leaf];
    // The value comes from the leaf and not from a stored copy, so one that was replaced in place
    // is found as it is now. Where the name has moved, the tree is read again and tried once more.
    if (IsName(leaf.GetAt(found->second.index), name)) return leaf.GetAt(found->second.index + 1);
    Read();
  }
  return GANull();
}
