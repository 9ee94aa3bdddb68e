/*
 * Reads the page tree of a document step by step and changes it by inserting and removing pages.
 * As long as nothing is changed, pages_ grows only as far as a caller asks, through a stack of
 * cursors that ReadNextPage carries on. Before a change, PutInOrder walks the whole tree once,
 * repairs it and fills pages_ anew; the changes rely on the right counts and parents it leaves.
 * From then on each change must keep tree and pages_ alike, and drop the positions derived from
 * them.
 */
#include "PDFObjectLayer/document/GOPageTree.h"

#include <algorithm>
#include <array>
#include <utility>

#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/core/GOException.h"
#include "pdf-core/objects/GAChangeCount.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectFactory.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// A node is split only when it has more kids than this: the eleventh makes one of 6 and one of 5.
constexpr std::int32_t kMaxKids = 10;
constexpr std::int32_t kMovedKids = 5;
constexpr std::int32_t kMaxPageTreeDepth = 1000;  // of parents: more is a ring

// Holds the trees weakly, so it keeps none alive. The map itself is not destroyed at exit, so that
// a tree that goes late can still take its entry out.
std::unordered_map<const GAObjectImp*, std::weak_ptr<GOPageTree>>& Trees() {
  static auto& trees = *new std::unordered_map<const GAObjectImp*, std::weak_ptr<GOPageTree>>;
  return trees;
}

// An entry of another type, such as a reference to nothing, hides no inherited one.
struct InheritedKey {
  GInternedName key;
  std::uint32_t type;
};
// The place of a key here is also its place in inherited_.
const std::array<InheritedKey, 4>& InheritedKeys() {
  static const std::array<InheritedKey, 4> keys{{{"Resources"_name, kGADict},
                                                 {"MediaBox"_name, kGAArray},
                                                 {"CropBox"_name, kGAArray},
                                                 {"Rotate"_name, kGANumber}}};
  return keys;
}

GAObjRef RefOf(const GAObject& object) {
  return {object.GetObjectNumber(), static_cast<std::uint16_t>(object.GetGeneration())};
}

bool HasType(const GADict& dict, const GInternedName& name) { return GAIsName(dict.Get("Type"_name), name); }

// Kids alone make a node, whatever the type says; a node without them is known by its type.
bool IsNode(const GADict& dict) { return dict.Get("Kids"_name).Is(kGAArray) || HasType(dict, "Pages"_name); }

// What the catalogue of a damaged file names may be the only page.
bool IsNodeOrPage(const GADict& dict) { return IsNode(dict) || HasType(dict, "Page"_name); }

std::int32_t GetNumber(const GADict& dict, const GInternedName& key) {
  return GAFind<std::int32_t>(dict, key).value_or(0);
}

void PutNumber(const GADict& dict, const GInternedName& key, std::int32_t value) {
  dict.Put(key, GANumber(dict.GetDoc(), value));
}

void PutType(const GADict& dict, const GInternedName& name) {
  if (!HasType(dict, name)) dict.Put("Type"_name, GAName(dict.GetDoc(), name));
}

GADict MakeNode(const GADoc& doc) {
  const GADict node(doc, kGAIndirect);
  node.Put("Type"_name, GAName(doc, "Pages"_name));
  node.Put("Kids"_name, GAArray(doc));
  return node;
}

std::int32_t CountPages(const GADict& kid) { return IsNode(kid) ? GetNumber(kid, "Count"_name) : 1; }

}  // namespace

std::shared_ptr<GOPageTree> GOPageTree::For(const GADoc& doc) {
  std::weak_ptr<GOPageTree>& known = Trees()[doc.GetImp()];
  std::shared_ptr<GOPageTree> tree = known.lock();
  if (!tree) known = tree = std::make_shared<GOPageTree>(doc);
  return tree;
}

GOPageTree::~GOPageTree() { Trees().erase(doc_.GetImp()); }

// Forgets what was read, but not former_: a second edit may ask for a higher state and come
// through here, and the numbers from before the first edit must outlast that.
void GOPageTree::Reset() {
  state_ = kAsRead;
  started_ = false;
  pages_.clear();
  directPages_.clear();
  positions_.clear();
  path_.clear();
  nodes_.clear();
  inherited_ = {};
}

std::int32_t GOPageTree::GetCount() {
  try {
    const auto root = GAFind<GADict>(doc_.GetRoot(), "Pages"_name);
    if (!root || !IsNodeOrPage(*root)) return -1;
    const auto told = GAFind<std::int32_t>(*root, "Count"_name);
    // The count of the root is taken at its word, which saves reading the tree; only without a
    // usable one are the pages counted.
    if (told && *told >= 0 && IsNode(*root)) return *told;
    while (ReadNextPage()) {
    }
    return static_cast<std::int32_t>(pages_.size());
  } catch (const GAException&) {
    return -1;
  }
}

// Reading.

GAObjRef GOPageTree::MakeRef(const GADict& page) {
  // A page without an object number is kept in directPages_, and its place there becomes the
  // number, marked by kDirect: the third one gets kDirect | 2. Resolve goes the same way back.
  if (page.IsIndirect()) return RefOf(page);
  directPages_.push_back(page);
  return {GAObjRef::kDirect | static_cast<std::uint32_t>(directPages_.size() - 1), 0};
}

GADict GOPageTree::Resolve(const GAObjRef& ref) const {
  if (ref.IsDirect()) return directPages_[ref.GetNumber()];
  return GADict::FromObject(doc_.GetObjectFactory().GetObjectByKey(ref));
}

void GOPageTree::Enter(const GADict& node) {
  if (!IsNode(node)) {
    pages_.push_back(MakeRef(node));
    return;
  }
  // nodes_ holds the numbers of nodes and of their kids arrays, so a ring ends here and an array
  // shared by two nodes is read once. Pages are not checked: one that is listed twice counts
  // twice, as it also does after PutInOrder, which copies it.
  if (node.IsIndirect() && !nodes_.insert(RefOf(node)).second) return;
  const GAObject kids = node.Get("Kids"_name);
  if (!kids.Is(kGAArray) || (kids.IsIndirect() && !nodes_.insert(RefOf(kids)).second)) return;
  path_.push_back({GAArray::FromObject(kids), 0});
}

// Goes on depth first from where the last call stopped, until one page more is known. False means
// that the tree is read to its end; further calls then change nothing.
bool GOPageTree::ReadNextPage() {
  const std::size_t known = pages_.size();
  if (!started_) {
    started_ = true;
    const auto root = GAFind<GADict>(doc_.GetRoot(), "Pages"_name);
    if (root && IsNodeOrPage(*root)) Enter(*root);
  }
  while (pages_.size() == known && !path_.empty()) {
    Cursor& at = path_.back();
    if (at.next >= at.kids.GetCount()) {
      path_.pop_back();
      continue;
    }
    // The cursor moves on before Enter is called, since Enter may grow path_ and so leave `at`
    // dangling.
    const GAObject kid = at.kids.GetAt(at.next++);
    if (kid.Is(kGADict)) Enter(GADict::FromObject(kid));
  }
  return pages_.size() > known;
}

GADict GOPageTree::GetPage(std::int32_t index) {
  if (index < 0) return {};
  const auto wanted = static_cast<std::size_t>(index);
  // Reads no further than the wanted page; behind the last one the result is an invalid
  // dictionary.
  while (pages_.size() <= wanted) {
    if (!ReadNextPage()) return {};
  }
  return Resolve(pages_[wanted]);
}

bool GOPageTree::Contains(const GADict& page) {
  while (ReadNextPage()) {
  }
  return std::find(pages_.begin(), pages_.end(), RefOf(page)) != pages_.end();
}

std::int32_t GOPageTree::GetIndex(const GADict& page) {
  while (ReadNextPage()) {
  }
  // Without an object number there is nothing to look up, so the direct pages are compared one by
  // one.
  if (!page.IsIndirect()) {
    for (std::size_t i = 0; i < pages_.size(); ++i) {
      if (pages_[i].IsDirect() && Resolve(pages_[i]) == page) return static_cast<std::int32_t>(i);
    }
    return -1;
  }
  if (page.GetDoc() != doc_) return -1;
  // Built at the first question after a change. As emplace keeps what is there, a page that is
  // listed twice is found at its first place.
  if (positions_.empty()) {
    for (std::size_t i = 0; i < pages_.size(); ++i) {
      if (!pages_[i].IsDirect()) positions_.emplace(pages_[i], static_cast<std::int32_t>(i));
    }
  }
  const auto found = positions_.find(RefOf(page));
  return found == positions_.end() ? -1 : found->second;
}

// Remembers the last answer for each of the inherited keys. It holds only for the same page and
// type mask, and while the change count stands still, since a change to a parent can alter it too.
// Other keys, and documents without a living tree, are looked up each time.
GAObject GOPageTree::GetInheritedEntry(const GADict& page, const GInternedName& key, std::uint32_t typeMask) {
  const auto tree = Trees().find(page.GetDoc().GetImp());
  const auto known = std::ranges::find(InheritedKeys(), key, &InheritedKey::key);
  if (tree == Trees().end() || tree->second.expired() || known == InheritedKeys().end())
    return LookUpInherited(page, key, typeMask);
  Inherited& last = tree->second.lock()->inherited_[known - InheritedKeys().begin()];
  if (last.changeCount != GAChangeCount::Get() || last.typeMask != typeMask || !(last.page == page))
    last = {page, typeMask, GAChangeCount::Get(), LookUpInherited(page, key, typeMask)};
  return last.value;
}

// Starts at the page itself and climbs; the nearest value of a wanted type wins. With Rotate 90 on
// its node and 180 on the root, a page gets 90. The limit ends the climb where parents form a
// ring.
GAObject GOPageTree::LookUpInherited(const GADict& page, const GInternedName& key, std::uint32_t typeMask) {
  GADict at = page;
  for (std::int32_t depth = 0; depth < kMaxPageTreeDepth; ++depth) {
    const GAObject value = at.Get(key);
    if (value.Is(typeMask)) return value;
    const GAObject parent = at.Get("Parent"_name);
    if (!parent.Is(kGADict)) break;
    at = GADict::FromObject(parent);
  }
  return GANull();
}

void GOPageTree::ForEachInheritedEntry(const GADict& page, const EntryVisitor& visit) {
  for (const auto& [key, type] : InheritedKeys()) {
    if (page.Get(key).Is(type)) continue;
    const GAObject value = GetInheritedEntry(page, key, type);
    if (!value.IsNull()) visit(key, value);
  }
}

// Changing.

struct GOPageTree::Frame {
  GADict node;
  GAArray kids;
  // The kids before this one are done. When a kid is taken out it stays, because the following one
  // moves into the gap.
  std::int32_t next = 0;
  // Pages found below this node so far; the counts of finished nodes are added to it.
  std::int32_t count = 0;
};

// One walk that makes the tree what the standard asks for: every kid a page or a node with pages, met once, with the
// right parent, type and count.
void GOPageTree::PutInOrder(State wanted) {
  // States are compared by rank: a tree that has reached the wanted state or a later one is not
  // walked again.
  if (state_ >= wanted) return;
  Reset();
  const bool expand = wanted == kExpanded;
  const GADict catalog = doc_.GetRoot();
  GADict root;
  if (const auto pages = GAFind<GADict>(catalog, "Pages"_name); pages && IsNodeOrPage(*pages)) root = *pages;
  // The root must be a node with an object number, since its kids refer to it as their parent.
  // Otherwise a new node is put above it, and holds it, or a numbered copy of it, as its only kid.
  // Without any usable root the new node stays empty.
  if (!root.IsIndirect() || !IsNode(root)) {
    const GADict node = MakeNode(doc_);
    if (root.IsValid()) node.GetArray("Kids"_name).Append(root.IsIndirect() ? root : GOCopyDict(root, kGAIndirect));
    catalog.Put("Pages"_name, node);
    root = node;
  }
  // A parent here would let the search for inherited entries climb past the root.
  if (root.Contains("Parent"_name)) root.Remove("Parent"_name);

  // Numbers of nodes, kids arrays and pages alike, each added when it is first met.
  std::unordered_set<GAObjRef> met;
  std::vector<Frame> path;
  const auto enter = [&](const GADict& node) {
    PutType(node, "Pages"_name);
    const GAObject kids = node.Get("Kids"_name);
    // An array that another node already uses is replaced by an empty one, or a change to one node
    // would change both. The node then ends with no pages and is taken out of its parent.
    if (!kids.Is(kGAArray) || (kids.IsIndirect() && !met.insert(RefOf(kids)).second)) {
      node.Put("Kids"_name, GAArray(doc_));
    }
    met.insert(RefOf(node));
    path.push_back({node, node.GetArray("Kids"_name)});
  };
  enter(root);
  while (true) {
    Frame& at = path.back();
    if (at.next == at.kids.GetCount()) {
      // A copy, since pop_back destroys the frame that `at` refers to.
      const Frame done = at;
      path.pop_back();
      // Written only where it differs, so that a right count causes no change to the document.
      if (const GAObject count = done.node.Get("Count"_name);
          !count.Is(kGANumber) || GANumber::FromObject(count).GetDouble() != done.count) {
        PutNumber(done.node, "Count"_name, done.count);
      }
      // Only now have all kids taken over what they lacked, so the node can give up its own
      // entries.
      if (expand) {
        for (const auto& [key, type] : InheritedKeys()) {
          if (done.node.Contains(key)) done.node.Remove(key);
        }
      }
      if (path.empty()) break;
      Frame& above = path.back();
      above.count += done.count;
      // The index already stood behind this node: with the node at 2 it was 3, goes back to 2, and
      // after the removal points at the following kid. The root has left the loop before, so it
      // stays even without pages.
      if (done.count == 0) above.kids.RemoveAt(--above.next);
      continue;
    }
    const GAObject kid = at.kids.GetAt(at.next);
    const bool isNode = kid.Is(kGADict) && IsNode(GADict::FromObject(kid));
    // A node that was met before is a ring or a second mention and goes, while a page met before
    // is kept as a copy below.
    if (!kid.Is(kGADict) || (isNode && kid.IsIndirect() && met.count(RefOf(kid)))) {
      at.kids.RemoveAt(at.next);
      continue;
    }
    GADict dict = GADict::FromObject(kid);
    // A dictionary inside the array, or a page that stands here for the second time, gets a number of its own.
    if (!dict.IsIndirect() || (!isNode && !met.insert(RefOf(dict)).second)) {
      dict = GOCopyDict(dict, kGAIndirect);
      at.kids.SetAt(at.next, dict);
      met.insert(RefOf(dict));
    }
    ++at.next;
    if (dict.Get("Parent"_name) != at.node) dict.Put("Parent"_name, at.node);
    // Entries come down one level at a time: the node was filled from its own parent before its
    // kids are visited, so a value on the root reaches every page below that has none.
    if (expand) {
      for (const auto& [key, type] : InheritedKeys()) {
        GAObject value = at.node.Get(key);
        if (!value.Is(type) || dict.Get(key).Is(type)) continue;
        value.CopyIntoDoc(doc_);
        dict.Put(key, value);
      }
    }
    if (isNode) {
      // This may grow the path and move its frames, so `at` must not be used after it.
      enter(dict);
      continue;
    }
    PutType(dict, "Page"_name);
    ++at.count;
    pages_.push_back(RefOf(dict));
  }
  started_ = true;
  state_ = wanted;
}

void GOPageTree::BeginEdit(State wanted) {
  PutInOrder(wanted);
  // The first edit keeps the page numbers as they were before it; later ones leave them until
  // TakeFormerNumbers fetches them.
  if (former_.empty()) former_ = pages_;
}

std::vector<GAObjRef> GOPageTree::TakeFormerNumbers() {
  std::vector<GAObjRef> former = std::exchange(former_, {});
  // Nothing is told when the former pages still lead the list in their order: 5 6 grown to 5 6 9
  // gives an empty list, but 9 5 6 gives 5 6.
  if (former.size() <= pages_.size() && std::equal(former.begin(), former.end(), pages_.begin())) former.clear();
  return former;
}

void GOPageTree::ExpandAttributes() { PutInOrder(kExpanded); }

void GOPageTree::NumberPages() {
  while (ReadNextPage()) {
  }
  // Only pages without an object number make the walk necessary; it replaces them by numbered
  // copies.
  if (directPages_.empty()) return;
  PutInOrder(kInOrder);
  ++edits_;
}

void GOPageTree::DropUnusedResources() {
  if (std::exchange(mayLeaveResources_, false)) DropResourcesOfNodes();
  leftResources_.Settle(doc_);
}

// Takes the resources from those nodes whose pages all have their own. The three lists run in
// parallel: holders[i] is the index of the nearest node, from i upwards, with resources. A page
// without its own marks that holder as needed, and in the end each unmarked node loses its
// resources.
void GOPageTree::DropResourcesOfNodes() {
  const auto hasOwn = [](const GADict& dict) { return dict.Get("Resources"_name).Is(kGADict); };
  // Each node before those below it, with the one that holds the resources of its pages.
  std::vector<GADict> nodes;
  std::vector<std::size_t> holders;
  std::vector<bool> isNeeded;
  std::unordered_set<GAObject> met;
  const auto enter = [&](const GADict& node, std::size_t holder) {
    if (!IsNode(node) || !met.insert(node).second) return;
    holders.push_back(hasOwn(node) ? nodes.size() : holder);
    nodes.push_back(node);
    isNeeded.push_back(false);
  };
  // The root stands as its own holder even without resources; marking it then does no harm, as the
  // last loop removes only what is there.
  if (const auto root = GAFind<GADict>(doc_.GetRoot(), "Pages"_name)) enter(*root, 0);
  // The list grows while it is walked, so it goes by index; iterators would not survive the
  // growth.
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    const auto kids = GAFind<GAArray>(nodes[i], "Kids"_name);
    for (std::int32_t k = 0; kids && k < kids->GetCount(); ++k) {
      const auto kid = GAFind<GADict>(*kids, k);
      if (!kid) continue;
      if (IsNode(*kid)) {
        enter(*kid, holders[i]);
      } else if (!hasOwn(*kid)) {
        isNeeded[holders[i]] = true;
      }
    }
  }
  for (std::size_t i = 0; i < nodes.size(); ++i) {
    if (!isNeeded[i] && hasOwn(nodes[i])) nodes[i].Remove("Resources"_name);
  }
}

void GOPageTree::Insert(std::int32_t index, const std::vector<GADict>& pages) {
  if (pages.empty()) return;
  // Or a new page would inherit what it lacks on purpose.
  BeginEdit(kExpanded);
  // A negative index puts the pages first, one that is too great puts them last.
  index = std::clamp(index, 0, static_cast<std::int32_t>(pages_.size()));
  std::vector<GAObjRef> refs;
  for (const GADict& page : pages) {
    // InsertOne goes by the counts in the tree and not by pages_, so the list can follow in one
    // step after the loop. As it keeps only numbers, the pages must be numbered objects of this
    // document.
    InsertOne(index + static_cast<std::int32_t>(refs.size()), page);
    refs.push_back(RefOf(page));
  }
  pages_.insert(pages_.begin() + index, refs.begin(), refs.end());
  positions_.clear();
  ++edits_;
}

// Goes down from the root to the node where the page belongs, noting in each step which kid it
// took. The counts along this path then grow by one, which must happen before SplitNodes, as that
// divides them.
void GOPageTree::InsertOne(std::int32_t index, const GADict& page) {
  std::vector<Step> path{{doc_.GetRoot().GetDict("Pages"_name), 0}};
  std::int32_t offset = index;  // in the node at the end of the path
  while (true) {
    Step& step = path.back();
    const GAArray kids = step.node.GetArray("Kids"_name);
    const std::int32_t count = kids.GetCount();
    // No kid in the ordered tree is without pages, so as many pages as kids means one in each, and
    // the offset is the index of the kid.
    if (GetNumber(step.node, "Count"_name) == count) {  // one page each
      step.kid = offset;
      offset = 0;
    } else {
      for (; step.kid < count; ++step.kid) {
        const GADict kid = kids.GetDictAt(step.kid);
        const std::int32_t pages = CountPages(kid);
        // A node also takes a page right behind its last one. With kids of 3 and 4 pages, offset 3
        // ends in the first node, while offset 5 goes on as 5 - 3 = 2 in the second.
        if (IsNode(kid) ? offset <= pages : offset == 0) break;
        offset -= pages;
      }
    }
    const GADict kid = step.kid < count ? kids.GetDictAt(step.kid) : GADict();
    if (!kid.IsValid() || !IsNode(kid)) {
      kids.InsertAt(step.kid, page);
      page.Put("Parent"_name, step.node);
      break;
    }
    path.push_back({kid, 0});
  }
  for (const Step& step : path) PutNumber(step.node, "Count"_name, GetNumber(step.node, "Count"_name) + 1);
  SplitNodes(path);
}

// A node with more kids than it should have gives the last ones to a new neighbour.
void GOPageTree::SplitNodes(std::vector<Step>& path) {
  // From the deepest node upwards, because the new neighbour is one kid more for the parent and
  // may make that one too large as well.
  for (; !path.empty(); path.pop_back()) {
    const GADict node = path.back().node;
    const GAArray kids = node.GetArray("Kids"_name);
    if (kids.GetCount() <= kMaxKids) continue;
    const GADict sibling = MakeNode(doc_);
    const GAArray moved = sibling.GetArray("Kids"_name);
    std::int32_t pages = 0;
    // The start stays and the array shrinks towards it: of 11 kids, the one at index 6 is taken
    // five times, which keeps their order.
    for (const std::int32_t from = kids.GetCount() - kMovedKids; from < kids.GetCount();) {
      const GADict kid = kids.GetDictAt(from);
      kids.RemoveAt(from);
      moved.Append(kid);
      kid.Put("Parent"_name, sibling);
      pages += CountPages(kid);
    }
    const std::int32_t all = GetNumber(node, "Count"_name);
    PutNumber(sibling, "Count"_name, pages);
    PutNumber(node, "Count"_name, all - pages);
    GADict parent;
    if (path.size() > 1) {
      const Step& above = path[path.size() - 2];
      parent = above.node;
      // Right behind the node, so the order of pages stays. The parent still has the same pages
      // below it, and its count needs no change.
      parent.GetArray("Kids"_name).InsertAt(above.kid + 1, sibling);
    } else {
      // The root itself was split, so the tree grows by a level: a new root takes both halves and
      // the whole count, and the catalogue must name it from now on.
      parent = MakeNode(doc_);
      parent.GetArray("Kids"_name).Append(node);
      parent.GetArray("Kids"_name).Append(sibling);
      PutNumber(parent, "Count"_name, all);
      node.Put("Parent"_name, parent);
      doc_.GetRoot().Put("Pages"_name, parent);
    }
    sibling.Put("Parent"_name, parent);
  }
}

void GOPageTree::Remove(std::int32_t index) {
  BeginEdit(kInOrder);
  const GADict page = GetPage(index);
  if (!page.IsValid()) return;
  // Asked before the inherited entries are copied into the page; afterwards it would seem to have
  // resources of its own.
  if (const auto resources = GAFind<GADict>(GetInheritedEntry(page, "Resources"_name, kGADict)))
    leftResources_.Note(*resources, !page.Get("Resources"_name).Is(kGADict));
  ForEachInheritedEntry(page, [&](const GInternedName& key, GAObject value) {  // it may come back elsewhere
    value.CopyIntoDoc(doc_);
    page.Put(key, value);
  });
  GADict kid = page;
  GADict node = page.GetDict("Parent"_name);
  const GAObject root = doc_.GetRoot().Get("Pages"_name);
  // Climbs to the root and lowers each count by one. `kid` is what must leave the current node:
  // first the page, then any node that this has emptied. If a node with one page loses it, its
  // count becomes 0 and its parent drops it, while the parent's own count goes from 5 to 4. The
  // root stays even when it is empty.
  while (true) {
    const std::int32_t count = GetNumber(node, "Count"_name) - 1;
    if (kid.IsValid()) {
      node.GetArray("Kids"_name).Remove(kid);
      kid = GADict();
    }
    PutNumber(node, "Count"_name, count);
    if (node == root) break;
    if (count == 0) kid = node;
    node = node.GetDict("Parent"_name);
  }
  pages_.erase(pages_.begin() + index);
  // Every page behind the removed one has moved up, so the known positions are wrong.
  positions_.clear();
  ++edits_;
}
