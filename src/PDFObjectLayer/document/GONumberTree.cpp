/*
 * Keeps the pairs of a number tree twice: as the sorted vector entries_, which answers all
 * lookups, and as the nodes in the document. The constructor reads whatever it can from the nodes
 * and notes in inOrder_ whether they are fit for changes in place; if not, the first change
 * rebuilds them from entries_. Insert, Remove and ShiftKeys first ask WritesNow, then change the
 * nodes, and entries_ last. While isHeld_ is set only entries_ changes, and Write later rebuilds
 * the nodes from it.
 */
#include "PDFObjectLayer/document/GONumberTree.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "pdf-core/objects/GADoc.h"

namespace {

constexpr std::int32_t kMaxNumberTreeDepth = 50;
constexpr std::int32_t kFull = 101;  // kids of a node, pairs of a leaf
// A node that reaches 101 keeps its first 51 and gives 50 to a new sibling.
constexpr std::int32_t kMoved = 50;  // of them, when it is split

struct Limits {
  std::int32_t low = 0, high = 0;
  bool operator==(const Limits&) const = default;
};

bool HasKids(const GADict& node) { return node.Get("Kids"_name).Is(kGAArray); }

std::int32_t GetKeyAt(const GAArray& nums, std::int32_t pair) { return nums.GetNumberAt(2 * pair).GetInteger(); }

// Leaves `limits` as it was when it returns false.
bool ReadLimits(const GADict& node, Limits& limits) {
  const GAObject entry = node.Get("Limits"_name);
  if (!entry.Is(kGAArray)) return false;
  const GAArray array = GAArray::FromObject(entry);
  const GAObject low = array.GetAt(0), high = array.GetAt(1);
  if (!low.Is(kGANumber) || !high.Is(kGANumber)) return false;
  limits = {GANumber::FromObject(low).GetInteger(), GANumber::FromObject(high).GetInteger()};
  return true;
}

// For nodes that are in order; the root has none.
Limits GetLimits(const GADict& node) {
  Limits limits;
  ReadLimits(node, limits);
  return limits;
}

// Takes the limits of a node with kids from those of its first and last kid, so kids must be
// updated before their parent. Without a Limits array, as at the root, nothing happens. Numbers
// that are right already are not written again.
void UpdateLimits(const GADict& node) {
  const GAObject entry = node.Get("Limits"_name);
  if (!entry.Is(kGAArray)) return;
  Limits wanted;
  if (HasKids(node)) {
    const GAArray kids = node.GetArray("Kids"_name);
    if (const std::int32_t count = kids.GetCount()) {
      wanted = {GetLimits(kids.GetDictAt(0)).low, GetLimits(kids.GetDictAt(count - 1)).high};
    }
  } else {
    const GAArray nums = node.GetArray("Nums"_name);
    if (const std::int32_t count = nums.GetCount() / 2) wanted = {GetKeyAt(nums, 0), GetKeyAt(nums, count - 1)};
  }
  const Limits old = GetLimits(node);
  const GAArray array = GAArray::FromObject(entry);
  if (old.low != wanted.low) array.SetAt(0, GANumber(node.GetDoc(), wanted.low));
  if (old.high != wanted.high) array.SetAt(1, GANumber(node.GetDoc(), wanted.high));
}

// The zeros only hold the two places; UpdateLimits can't fill an array that isn't there, and
// callers run it next.
GADict MakeNode(const GADoc& doc, const GInternedName& content, const GAArray& values) {
  const GADict node(doc, kGAIndirect);
  const GAArray limits(doc);
  limits.Append(GANumber(doc, 0));
  limits.Append(GANumber(doc, 0));
  node.Put("Limits"_name, limits);
  node.Put(content, values);
  return node;
}

// A new node with the last entries of one that is full, else an empty handle.
GADict SplitIfFull(const GADict& node) {
  const bool hasKids = HasKids(node);
  const GInternedName& content = hasKids ? "Kids"_name : "Nums"_name;
  const std::int32_t size = hasKids ? 1 : 2;
  const GAArray values = node.GetArray(content);
  if (values.GetCount() / size < kFull) return {};
  const GADoc doc = node.GetDoc();
  const GAArray moved(doc);
  // Counted in entries, two for each pair: a leaf with 101 pairs has 202, so first is 102 and 51
  // pairs stay.
  const std::int32_t first = values.GetCount() / size * size - kMoved * size;
  std::vector<GAObject> taken;
  // Taken from the end, so nothing has to move up; `taken` is thus in reverse, and emptying it
  // from its back restores the order.
  while (values.GetCount() > first) {
    taken.push_back(values.GetAt(values.GetCount() - 1));
    values.RemoveAt(values.GetCount() - 1);
  }
  while (!taken.empty()) {
    moved.Append(taken.back());
    taken.pop_back();
  }
  const GADict sibling = MakeNode(doc, content, moved);
  UpdateLimits(sibling);
  UpdateLimits(node);
  return sibling;
}

// The first pair whose key is not below this one.
std::int32_t FindPair(const GAArray& nums, std::int32_t key) {
  std::int32_t from = 0, to = nums.GetCount() / 2;
  while (from < to) {
    const std::int32_t middle = from + (to - from) / 2;
    GetKeyAt(nums, middle) < key ? from = middle + 1 : to = middle;
  }
  return from;
}

// The kid to which the key belongs: the one whose range it is in, else the nearest, the earlier of two.
std::int32_t FindKid(const GAArray& kids, std::int32_t key) {
  // `to` starts at the last kid and not behind it, so a key above all ranges still gets a kid.
  std::int32_t from = 0, to = kids.GetCount() - 1;
  while (from < to) {  // the first that does not end below the key
    const std::int32_t middle = from + (to - from) / 2;
    GetLimits(kids.GetDictAt(middle)).high < key ? from = middle + 1 : to = middle;
  }
  if (from == 0) return from;
  // With ranges 1 to 10 and 20 to 30, key 14 is 4 behind the first and 6 before the second, so it
  // goes to the first; 15 is a tie and goes there too; 16 goes to the second. For a key inside the
  // second range the right side is zero or less, so that kid is chosen. 64 bits keep the
  // differences from overflowing.
  const std::int64_t behind = std::int64_t{key} - GetLimits(kids.GetDictAt(from - 1)).high;
  return behind <= std::int64_t{GetLimits(kids.GetDictAt(from)).low} - key ? from - 1 : from;
}

// FindKid may give a kid that ends below `first`; nothing in it changes then, and all later kids
// are shifted whole. Keys move by one distance, so they stay in order among themselves, but a
// negative distance must not bring them down to the keys before `first`.
void ShiftKeysInNode(const GADict& node, std::int32_t first, std::int32_t distance) {
  if (HasKids(node)) {
    const GAArray kids = node.GetArray("Kids"_name);
    for (std::int32_t i = FindKid(kids, first); i < kids.GetCount(); ++i)
      ShiftKeysInNode(kids.GetDictAt(i), first, distance);
  } else {
    const GAArray nums = node.GetArray("Nums"_name);
    const GADoc doc = node.GetDoc();
    for (std::int32_t pair = FindPair(nums, first); 2 * pair < nums.GetCount(); ++pair) {
      nums.SetAt(2 * pair, GANumber(doc, GetKeyAt(nums, pair) + distance));
    }
  }
  UpdateLimits(node);
}

}  // namespace

GONumberTree::GONumberTree(const GADict& root) : root_(root) {
  std::unordered_set<GAObject> read;
  inOrder_ = ReadNode(root, read, 0);
  const auto isBelow = [](const Entry& a, const Entry& b) { return a.key < b.key; };
  const auto isNotBelow = [](const Entry& a, const Entry& b) { return a.key >= b.key; };
  // Strictly rising keys need no more work. Else sorting has to be stable, so that std::unique
  // keeps the pair that was read first among equal keys.
  if (std::adjacent_find(entries_.begin(), entries_.end(), isNotBelow) == entries_.end()) return;
  inOrder_ = false;
  std::stable_sort(entries_.begin(), entries_.end(), isBelow);
  const auto isSame = [](const Entry& a, const Entry& b) { return a.key == b.key; };
  entries_.erase(std::unique(entries_.begin(), entries_.end(), isSame), entries_.end());
}

// Whether what changes rely on is as it should be.
bool GONumberTree::ReadNode(const GADict& node, std::unordered_set<GAObject>& read, std::int32_t depth) {
  // A node or array met twice is read once only, and makes the tree unfit for changes in place, as
  // one change would show in two places.
  if (depth > kMaxNumberTreeDepth || !read.insert(node).second) return false;
  const std::size_t first = entries_.size();
  bool inOrder = true;
  if (HasKids(node)) {
    const GAArray kids = node.GetArray("Kids"_name);
    if (!read.insert(kids).second) return false;
    for (std::int32_t i = 0; i < kids.GetCount(); ++i) {
      const GAObject kid = kids.GetAt(i);
      if (!kid.Is(kGADict) || !ReadNode(GADict::FromObject(kid), read, depth + 1)) inOrder = false;
    }
  } else if (const GAObject entry = node.Get("Nums"_name); entry.Is(kGAArray) && read.insert(entry).second) {
    const GAArray nums = GAArray::FromObject(entry);
    const std::int32_t count = nums.GetCount();
    inOrder = count % 2 == 0;
    for (std::int32_t i = 0; i + 1 < count; i += 2) {
      const GAObject key = nums.GetAt(i);
      if (key.Is(kGANumber)) {
        entries_.push_back({GANumber::FromObject(key).GetInteger(), nums.GetAt(i + 1)});
      } else {
        inOrder = false;
      }
    }
  } else {
    inOrder = false;
  }
  // An empty node is not in order either, so also a new, empty root goes through PutInOrder, which
  // gives it the Nums array that inserting needs.
  if (entries_.size() == first) return false;
  Limits limits;
  // The limits must be exactly the first and last key read below this node, since FindKid relies
  // on them. The root is not checked for any.
  return inOrder &&
         (depth == 0 || (ReadLimits(node, limits) && limits == Limits{entries_[first].key, entries_.back().key}));
}

std::vector<GONumberTree::Entry>::const_iterator GONumberTree::Find(std::int32_t key) const {
  return std::lower_bound(entries_.begin(), entries_.end(), key,
                          [](const Entry& entry, std::int32_t wanted) { return entry.key < wanted; });
}

// The result tells a key whose value is null from one that is missing; `value` is null in both
// cases.
bool GONumberTree::Lookup(std::int32_t key, GAObject& value) const {
  const auto found = Find(key);
  const bool isThere = found != entries_.end() && found->key == key;
  value = isThere ? found->value : GANull();
  return isThere;
}

GTable<std::int32_t> GONumberTree::GetKeys() const {
  GTable<std::int32_t> keys;
  keys.Reserve(static_cast<std::int32_t>(entries_.size()));
  for (const Entry& entry : entries_) keys.Append(entry.key);
  return keys;
}

// Empties the root and inserts all entries anew, while the root dictionary itself stays, so what
// refers to it still does. Keys come in rising order and so go to the end of the last leaf: 101
// pairs end up as leaves of 51 and 50.
void GONumberTree::PutInOrder() {
  if (inOrder_) return;
  root_.Remove("Kids"_name);
  root_.Remove("Limits"_name);
  root_.Put("Nums"_name, GAArray(root_.GetDoc()));
  for (Entry& entry : entries_) {
    // A direct value still belongs to the old leaf.
    entry.value.CopyIntoDoc(root_.GetDoc());
    InsertIntoTree(entry.key, entry.value);
  }
  inOrder_ = true;
}

// Whether the caller is to change the nodes too. Must be asked before entries_ changes, as
// PutInOrder writes the entries as they are at that moment.
bool GONumberTree::WritesNow() {
  isHeld_ ? void(hasHeldChanges_ = true) : PutInOrder();
  return !isHeld_;
}

void GONumberTree::Write() {
  isHeld_ = false;
  if (!std::exchange(hasHeldChanges_, false)) return;
  // The nodes know nothing of the held changes, so they count as out of order and are rebuilt.
  inOrder_ = false;
  PutInOrder();
}

void GONumberTree::Insert(std::int32_t key, const GAObject& value) {
  if (WritesNow()) InsertIntoTree(key, value);
  const auto at = entries_.begin() + (Find(key) - entries_.cbegin());
  if (at != entries_.end() && at->key == key) {
    at->value = value;
  } else {
    entries_.insert(at, {key, value});
  }
}

void GONumberTree::InsertIntoTree(std::int32_t key, const GAObject& value) {
  InsertIntoNode(root_, key, value);
  const GADict sibling = SplitIfFull(root_);
  if (!sibling.IsValid()) return;
  // A root leaf can't get a sibling, so its remaining pairs move into a new leaf and it becomes a
  // node with kids.
  if (!HasKids(root_)) {
    const GADoc doc = root_.GetDoc();
    const GAArray nums = root_.GetArray("Nums"_name);
    root_.Remove("Nums"_name);
    const GADict leaf = MakeNode(doc, "Nums"_name, nums);
    UpdateLimits(leaf);
    const GAArray kids(doc);
    kids.Append(leaf);
    root_.Put("Kids"_name, kids);
  }
  // A root with 101 kids keeps 51 and gets the sibling, with the other 50, as its 52nd. Leaves may
  // therefore lie at different depths, but their order holds.
  root_.GetArray("Kids"_name).Append(sibling);
}

void GONumberTree::InsertIntoNode(const GADict& node, std::int32_t key, const GAObject& value) {
  if (HasKids(node)) {
    const GAArray kids = node.GetArray("Kids"_name);
    const std::int32_t at = FindKid(kids, key);
    const GADict kid = kids.GetDictAt(at);
    InsertIntoNode(kid, key, value);
    // The sibling has the higher keys, so it stands right behind. It must be in before
    // UpdateLimits below, which reads the last kid.
    if (const GADict sibling = SplitIfFull(kid); sibling.IsValid()) kids.InsertAt(at + 1, sibling);
  } else {
    const GAArray nums = node.GetArray("Nums"_name);
    const std::int32_t pair = FindPair(nums, key);
    if (2 * pair < nums.GetCount() && GetKeyAt(nums, pair) == key) {
      nums.SetAt(2 * pair + 1, value);
    } else {
      nums.InsertAt(2 * pair, GANumber(node.GetDoc(), key));
      nums.InsertAt(2 * pair + 1, value);
    }
  }
  UpdateLimits(node);
}

bool GONumberTree::Remove(std::int32_t key) {
  const auto found = Find(key);
  if (found == entries_.end() || found->key != key) return false;
  // The key is still in entries_ here, so a rebuild puts it into the nodes and RemoveFromNode
  // finds it. `found` stays valid, as the rebuild adds and removes no entries.
  if (WritesNow() && RemoveFromNode(root_, key)) {  // no kid is left
    root_.Remove("Kids"_name);
    root_.Put("Nums"_name, GAArray(root_.GetDoc()));
  }
  entries_.erase(found);
  return true;
}

void GONumberTree::ShiftKeys(std::int32_t first, std::int32_t distance) {
  const auto hasAny = [&] { return !entries_.empty() && entries_.back().key >= first; };
  // Keys that would pass the largest integer are dropped from the top: with keys 5 and 2147483647,
  // a shift by 1 from 5 removes the second and makes the first 6.
  while (hasAny() && std::int64_t{entries_.back().key} + distance > std::numeric_limits<std::int32_t>::max()) {
    Remove(entries_.back().key);
  }
  if (!hasAny()) return;
  if (WritesNow()) ShiftKeysInNode(root_, first, distance);
  // After the nodes: a rebuild in WritesNow would otherwise write shifted keys, and
  // ShiftKeysInNode would shift them again.
  for (auto at = entries_.begin() + (Find(first) - entries_.cbegin()); at != entries_.end(); ++at) at->key += distance;
}

// Whether a node with kids, or a leaf below the root, has become empty.
bool GONumberTree::RemoveFromNode(const GADict& node, std::int32_t key) {
  if (HasKids(node)) {
    const GAArray kids = node.GetArray("Kids"_name);
    const std::int32_t at = FindKid(kids, key);
    // An emptied kid has limits of 0 and 0, so it must go before the limits of this node are taken
    // from its kids.
    if (RemoveFromNode(kids.GetDictAt(at), key)) kids.RemoveAt(at);
    UpdateLimits(node);
    return kids.GetCount() == 0;
  }
  const GAArray nums = node.GetArray("Nums"_name);
  const std::int32_t pair = FindPair(nums, key);
  // The value first, while its index still holds.
  nums.RemoveAt(2 * pair + 1);
  nums.RemoveAt(2 * pair);
  UpdateLimits(node);
  return nums.GetCount() == 0;
}
