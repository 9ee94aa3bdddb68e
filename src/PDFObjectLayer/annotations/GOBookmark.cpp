/*
 * Edits an outline as a tree of dictionaries that name their parent, their neighbours and their
 * first and last child. A change links the neighbours anew, sets or clears the item's own links,
 * and then carries the new count up through the parents; the counting reads the links, so these
 * must be right before it starts. Pruning works on a list of its own instead: one pass visits the
 * items from the top down, a second goes back from the end and relinks and recounts where
 * something went. Links may be missing or form rings, so the walks are bounded.
 */
#include "PDFObjectLayer/annotations/GOBookmark.h"

#include <algorithm>
#include <limits>
#include <unordered_set>
#include <utility>
#include <vector>

#include "PDFObjectLayer/core/GOCloneStrategy.h"
#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GOVisitor.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GAFind.h"

namespace {

constexpr std::int32_t kMaxDepth = 1000;   // of parents: more is a ring
constexpr std::int32_t kCheapCount = 100;  // siblings that are counted anew with every change

GADict GetLink(const GADict& item, const GInternedName& key) { return GAFind<GADict>(item, key).value_or(GADict()); }

// An empty handle removes the link.
void SetLink(const GADict& item, const GInternedName& key, const GADict& target) {
  if (target.IsValid()) {
    item.Put(key, target);
  } else {
    item.Remove(key);
  }
}

std::int32_t ReadCount(const GADict& item) { return GAFind<std::int32_t>(item, "Count"_name).value_or(0); }

// What an item adds to the count of the one above it.
std::int64_t GetWeight(const GADict& item) { return std::int64_t{1} + std::max(ReadCount(item), 0); }

// Follows First and Next and does not look at Last. The set ends the walk at an item met before;
// without it a ring of siblings would go on forever.
std::vector<GADict> GetChildren(const GADict& item) {
  std::vector<GADict> children;
  std::unordered_set<GAObject> met;
  for (GADict child = GetLink(item, "First"_name); child.IsValid() && met.insert(child).second;
       child = GetLink(child, "Next"_name)) {
    children.push_back(child);
  }
  return children;
}

// Items name each other, which they only can when each is an object of its own.
GADict AsOwnObject(const GADict& item) {
  if (item.IsIndirect()) return item;
  const GADict made = GOCopyDict(item, kGAIndirect);
  // The children still name the old dictionary as their parent. Those further down need nothing,
  // as their parents are the same objects as before.
  for (const GADict& child : GetChildren(made)) child.Put("Parent"_name, made);
  return made;
}

// Sum of the children's weights; -1 when there are too many to count each time.
std::int64_t CountCheaply(const GADict& item) {
  std::int64_t sum = 0;
  std::int32_t left = kCheapCount;
  for (GADict child = GetLink(item, "First"_name); child.IsValid(); child = GetLink(child, "Next"_name)) {
    // Up to 100 children are counted and the 101st gives up, which also ends a ring, so no set of
    // met items is needed.
    if (left-- == 0) return -1;
    sum += GetWeight(child);
  }
  return sum;
}

// After items that weigh `change` came to those below an item, or left them. An item that was closed opens.
void UpdateCounts(GADict item, std::int64_t change) {
  for (std::int32_t depth = 0; item.IsValid() && depth < kMaxDepth; ++depth) {
    const std::int64_t old = ReadCount(item);
    std::int64_t count = CountCheaply(item);
    // With too many children a stored count is adjusted instead: 250 and a new item of weight 4
    // make 254. It stays at least 1, since there are children even if the stored count was wrong.
    if (count < 0 && old != 0) {
      count = std::max<std::int64_t>(std::abs(old) + change, 1);
    } else if (count < 0) {
      count = 0;
      for (const GADict& child : GetChildren(item)) count += GetWeight(child);
    }
    count = std::min<std::int64_t>(count, std::numeric_limits<std::int32_t>::max());
    item.Put("Count"_name, GANumber(item.GetDoc(), static_cast<double>(count)));
    // Closed or without a count before and empty now: the item weighs 1 either way, so nothing
    // changes further up.
    if (count == 0 && old <= 0) break;
    // What this item's own weight changed by. From 2 to 3 passes on 1; from closed at -3 to open
    // at 4 passes on all 4, because a closed item added only itself.
    change = count - std::max<std::int64_t>(old, 0);
    item = GetLink(item, "Parent"_name);
  }
}

// Makes two items neighbours; at an end of the row one of them is empty, and the parent learns of the other.
void Join(const GADict& parent, const GADict& previous, const GADict& next) {
  // With both neighbours empty the parent loses First and Last, which is how RemoveAllChildren
  // empties it.
  if (previous.IsValid()) {
    SetLink(previous, "Next"_name, next);
  } else if (parent.IsValid()) {
    SetLink(parent, "First"_name, next);
  }
  if (next.IsValid()) {
    SetLink(next, "Prev"_name, previous);
  } else if (parent.IsValid()) {
    SetLink(parent, "Last"_name, previous);
  }
}

void Insert(const GADict& parent, const GADict& previous, const GADict& next, const GADict& item) {
  Join(parent, previous, item);
  Join(parent, item, next);
  item.Put("Parent"_name, parent);
  UpdateCounts(parent, GetWeight(item));
}

// First, Last and Count stay, so an item leaves with all beneath it and can still be weighed
// afterwards.
void Unlink(const GADict& item) {
  for (const GInternedName& key : {"Parent"_name, "Prev"_name, "Next"_name}) item.Remove(key);
}

// Takes out the item between the two.
void Remove(const GADict& parent, const GADict& previous, const GADict& next, const GADict& item) {
  Join(parent, previous, next);
  Unlink(item);
  UpdateCounts(parent, -GetWeight(item));
}

bool LeadsSomewhere(const GADict& item) { return item.Contains("Dest"_name) || item.Contains("A"_name); }

struct PrunedItem {
  GADict item;
  // Index in the list of items; the root has 0, its own.
  std::size_t above;
  bool hasLostTarget = false, hasLostItems = false, hasNewCount = false;
  std::vector<GADict> left = {};  // beneath it, the last one first
};

// Makes the items that are left the only ones.
void KeepOnly(const GADict& above, const std::vector<GADict>& left) {
  const auto link = [](const GADict& item, const GInternedName& key, const GADict& target) {
    if (GetLink(item, key) != target) SetLink(item, key, target);
  };
  for (std::size_t i = 0; i < left.size(); ++i) {
    // As the last comes first, the entry before in the list is the next in the outline: when B
    // went from A, B, C, the list is C, A, so A gets C as its Next and C gets A as its Prev.
    link(left[i], "Next"_name, i == 0 ? GADict() : left[i - 1]);
    link(left[i], "Prev"_name, i + 1 == left.size() ? GADict() : left[i + 1]);
  }
  link(above, "First"_name, left.empty() ? GADict() : left.back());
  link(above, "Last"_name, left.empty() ? GADict() : left.front());
}

// After items went from somewhere beneath it. What is closed stays closed. Whether the counts above change with it.
bool Recount(const GADict& item, const std::vector<GADict>& left) {
  const std::int32_t old = ReadCount(item);
  if (left.empty()) item.Remove("Count"_name);
  // A count of 0 is left alone. With two leaves left, a count of 3 becomes 2 and one of -3 becomes
  // -2; only the first changes the weight that those above see.
  if (left.empty() || old == 0) return old > 0;
  std::int64_t count = 0;
  for (const GADict& child : left) count += GetWeight(child);
  count = std::min<std::int64_t>(count, std::numeric_limits<std::int32_t>::max());
  item.Put("Count"_name, GANumber(item.GetDoc(), static_cast<double>(old < 0 ? -count : count)));
  return old > 0;
}

}  // namespace

void GOBookmark::Register() {
  GOObjectFactory::GetCreators().bookmark = [](const GAObject& object) {
    return GSharedObject<GRefCount>(GMakeShared<GOBookmark>(GADict::FromObject(object)));
  };
}

GSharedObject<GOBookmark> GOBookmark::Clone(GOCloneStrategy& strategy) const {
  const auto copy = GOObjectFactory::GetInstance()->GetBookmark(strategy.CopyObject(dictionary_));
  copy->CopyMarks(*this);
  return copy;
}

void GOBookmark::Accept(GOVisitor& visitor) {
  visitor.Guard([&] { visitor.VisitObject(*this); });
}

GSharedObject<GOBookmark> GOBookmark::GetRelated(const GInternedName& key) const {
  return GOObjectFactory::GetInstance()->GetBookmark(dictionary_.Get(key));
}

std::int32_t GOBookmark::GetCount() const { return ReadCount(dictionary_); }

void GOBookmark::SetOpen(bool open) {
  const std::int32_t count = GetCount();
  if (open ? count >= 0 : count <= 0) return;
  // The sign alone tells open from closed: opening -3 stores 3 and gives the parent 3 more. The
  // negation is done in wider types, since the lowest 32-bit number has no positive counterpart.
  dictionary_.Put("Count"_name, GANumber(dictionary_.GetDoc(), -static_cast<double>(count)));
  UpdateCounts(GetLink(dictionary_, "Parent"_name), -std::int64_t{count});
}

// Changes of the outline.

void GOBookmark::AppendChild(const GOBookmark& item) {
  GADict last = GetLink(dictionary_, "Last"_name);
  if (!last.IsValid()) {  // children must not get lost for that
    if (const std::vector<GADict> children = GetChildren(dictionary_); !children.empty()) last = children.back();
  }
  // If the item named by Last still has a Next, the new one goes between the two, so that those
  // behind are not cut off.
  Insert(dictionary_, last, last.IsValid() ? GetLink(last, "Next"_name) : GADict(), item.dictionary_);
}

void GOBookmark::PrependChild(const GOBookmark& item) {
  Insert(dictionary_, GADict(), GetLink(dictionary_, "First"_name), item.dictionary_);
}

void GOBookmark::InsertBefore(const GOBookmark& item) {
  // GetDict, unlike GetLink elsewhere, throws without a parent, and does so before Insert has
  // changed anything.
  Insert(dictionary_.GetDict("Parent"_name), GetLink(dictionary_, "Prev"_name), dictionary_, item.dictionary_);
}

void GOBookmark::InsertAfter(const GOBookmark& item) {
  Insert(dictionary_.GetDict("Parent"_name), dictionary_, GetLink(dictionary_, "Next"_name), item.dictionary_);
}

void GOBookmark::RemoveNext() {
  const GADict next = GetLink(dictionary_, "Next"_name);
  if (next.IsValid()) Remove(GetLink(dictionary_, "Parent"_name), dictionary_, GetLink(next, "Next"_name), next);
}

void GOBookmark::RemovePrevious() {
  const GADict previous = GetLink(dictionary_, "Prev"_name);
  if (!previous.IsValid()) return;
  Remove(GetLink(dictionary_, "Parent"_name), GetLink(previous, "Prev"_name), dictionary_, previous);
}

void GOBookmark::RemoveFirstChild() {
  const GADict first = GetLink(dictionary_, "First"_name);
  if (first.IsValid()) Remove(dictionary_, GADict(), GetLink(first, "Next"_name), first);
}

void GOBookmark::RemoveLastChild() {
  const GADict last = GetLink(dictionary_, "Last"_name);
  if (last.IsValid()) Remove(dictionary_, GetLink(last, "Prev"_name), GADict(), last);
}

void GOBookmark::RemoveAllChildren() {
  // Gathered before the unlinking, which takes away the Next links that lead from one to the
  // other.
  const std::vector<GADict> children = GetChildren(dictionary_);
  if (children.empty()) return;
  const std::int32_t count = GetCount();
  for (const GADict& child : children) Unlink(child);
  Join(dictionary_, GADict(), GADict());
  UpdateCounts(dictionary_, -std::int64_t{std::max(count, 0)});
}

bool GOBookmark::MoveChildrenTo(GOBookmark& target) {
  // Walks up from the target: were this item met there, the move would hang the target below
  // itself.
  GADict above = target.dictionary_;
  for (std::int32_t depth = 0; above.IsValid() && depth < kMaxDepth; ++depth) {
    if (above == dictionary_) return false;
    above = GetLink(above, "Parent"_name);
  }
  const std::vector<GADict> children = GetChildren(dictionary_);
  RemoveAllChildren();
  // The children were unlinked above, as AppendChild needs. One that is no object of its own is
  // copied first, so that its new neighbours can name it.
  for (const GADict& child : children) target.AppendChild(GOBookmark(AsOwnObject(child)));
  return true;
}

// What an item does and looks like.

void GOBookmark::SetAction(const GAObject& action) {
  dictionary_.Remove("Dest"_name);
  dictionary_.Put("A"_name, action);
}

void GOBookmark::SetFlags(std::int32_t flags) { dictionary_.Put("F"_name, GANumber(dictionary_.GetDoc(), flags)); }

void GOBookmark::SetColor(double red, double green, double blue) {
  const GADoc doc = dictionary_.GetDoc();
  const GAArray color(doc, kGAIndirect);
  for (const double component : {red, green, blue}) color.Append(GANumber(doc, component));
  dictionary_.Put("C"_name, color);
}

bool GOPruneOutline(const GADict& root, const std::function<void(const GADict& item)>& visit) {
  std::vector<PrunedItem> items;  // each before those beneath it
  std::unordered_set<GAObject> met;
  std::vector<std::pair<GADict, std::size_t>> waiting{{root, 0}};
  bool areOwnObjects = true;  // else they can't name each other
  while (!waiting.empty()) {
    const auto [item, above] = waiting.back();
    waiting.pop_back();
    if (!item.IsValid() || !met.insert(item).second) continue;
    const std::size_t index = items.size();
    const bool led = LeadsSomewhere(item);
    visit(item);
    items.push_back({item, above, led && !LeadsSomewhere(item)});
    if (index > 0) {
      areOwnObjects = areOwnObjects && item.IsIndirect();
      // Next goes on the stack before First, so what lies beneath an item is visited before its
      // siblings. The root's own Next is not followed. Both links are read after the visit, so a
      // visitor that changes them changes the walk.
      waiting.emplace_back(GetLink(item, "Next"_name), above);
    }
    waiting.emplace_back(GetLink(item, "First"_name), index);
  }
  // The visits have all taken place by now; only the removal is skipped.
  if (!areOwnObjects) return false;
  // From the end, so that each item is decided after all beneath it, and siblings enter `left`
  // last first.
  for (std::size_t i = items.size(); i-- > 0;) {
    const PrunedItem& one = items[i];
    PrunedItem& above = items[one.above];
    if (one.hasLostItems) KeepOnly(one.item, one.left);
    const bool changesAbove = (one.hasLostItems || one.hasNewCount) && Recount(one.item, one.left);
    // The root is relinked and recounted but never taken out.
    if (i == 0) break;
    // An item goes only if it lost something: a heading that had neither target nor items from the
    // start stays. A heading whose two items both lose their targets goes with them, and may empty
    // the one above in turn.
    if ((one.hasLostTarget || one.hasLostItems) && one.left.empty() && !LeadsSomewhere(one.item)) {
      above.hasLostItems = true;
    } else {
      above.left.push_back(one.item);
      if (changesAbove) above.hasNewCount = true;
    }
  }
  // An outline that was empty from the start answers false.
  return !items.empty() && items[0].hasLostItems && items[0].left.empty();
}
