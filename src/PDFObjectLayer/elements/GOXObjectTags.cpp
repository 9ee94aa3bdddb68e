/*
 * Keeps the structure tree of a tagged document in step with content that moves to another stream
 * or page, or that is removed. The way in is the parent tree: the StructParents or StructParent
 * number of a page, form or annotation leads to a row of elements or to a single one, and the K
 * items of these are then rewritten. Removal takes two steps, first noting each object while it
 * still has its place, then clearing texts of the elements. Positions of items are cached between
 * calls, so the cache must be dropped whenever items may change elsewhere. The work on the tree
 * runs inside GTry.
 */
#include "PDFObjectLayer/elements/GOXObjectTags.h"

#include <algorithm>
#include <optional>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GONumberTree.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/elements/GOPathBase.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GADocMessages.h"
#include "pdf-core/objects/GAFind.h"
#include "pdf-core/objects/GAObjectFactory.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// The Pg of the item itself wins over that of its element. Where no page is current, or neither
// names one, the answer is false, and the item may be moved.
bool LiesOnOtherPage(const GADict& content, const GADict& element) {
  const GOPage* const current = GOContextStack::GetCurrentPage();
  const auto own = GAFind<GADict>(content, "Pg"_name);
  const auto page = own ? own : GAFind<GADict>(element, "Pg"_name);
  return current && page && *page != current->GetGAObject();
}

// Which items of an element name which XObject. Thousands of forms may lie in one element and be written one after
// another, so the last one is kept until the end of the run, when others may put new streams into the items.
class ItemsByXObject final : private GReceiver<GADoc> {
 public:
  using Places = std::vector<std::int32_t>;

  // The instance is never deleted, so it stays valid as a receiver until the process ends.
  static ItemsByXObject& GetInstance() {
    static auto& instance = *new ItemsByXObject;
    return instance;
  }

  // Gives for each stream the indices of the items that name it: for items naming A, B, A the list
  // of A is 0 and 2. The map is the cache itself, so callers keep it current when they change
  // items, and must not use it after the next Read or Forget.
  std::unordered_map<GAObject, Places>& Read(const GADict& element, const GInternedName& key, const GAArray& items) {
    const std::int32_t count = items.GetCount();
    // Only the element, the key and the number of items are compared. An item replaced by another
    // leaves the count as it was and goes unnoticed, which is why Forget is needed.
    if (element_ == element && key_ == key && count_ == count) return places_;
    Forget();
    for (std::int32_t i = 0; i < count; ++i) {
      const auto content = GAFind<GADict>(items, i);
      if (const GAObject named = content ? content->Get(key) : GANull(); named.Is(kGAStream))
        places_[named].push_back(i);
    }
    element_ = element;
    key_ = key;
    count_ = count;
    return places_;
  }
  void Forget() {
    // An empty element is enough to make the next Read miss, so the key and the count may stay.
    element_ = GADict();
    places_.clear();
  }

 private:
  // The cache holds handles to objects of a document, so it is emptied on this signal.
  ItemsByXObject() { Subscribe(kGAStateGoes); }
  void Receive(std::intptr_t, const GADoc&) override { Forget(); }

  GADict element_;
  GInternedName key_;
  std::int32_t count_ = 0;
  std::unordered_map<GAObject, Places> places_;
};

// `key` is that of the XObject in the items of the element: "Stm" or "Obj".
void MoveTagsOf(const GADict& element, const GInternedName& key, const GAStream& from, const GAStream& to) {
  // Changes one item if it names the old stream and is not on another page, and tells whether it
  // did.
  const auto move = [&](const GAObject& item) {
    const auto content = GAFind<GADict>(item);
    const bool moves = content && content->Get(key) == from && !LiesOnOtherPage(*content, element);
    if (moves) content->Put(key, to);
    return moves;
  };
  const GAObject items = element.Get("K"_name);
  // K may hold a single item instead of an array; there is nothing to look up then.
  if (!items.Is(kGAArray)) return static_cast<void>(move(items));
  const GAArray array = GAArray::FromObject(items);
  auto& places = ItemsByXObject::GetInstance().Read(element, key, array);
  ItemsByXObject::Places left;
  // Walks a copy of the list, as the lists in the cache change meanwhile. If the old stream stands
  // at 0, 2 and 5, and item 2 is on another page, the new stream gets 0 and 5, and the old one
  // keeps 2.
  for (const std::int32_t place : ItemsByXObject::Places(places[from])) {
    (move(array.GetAt(place)) ? places[to] : left).push_back(place);
  }
  places[from] = left;
}

// Empty when the document has no structure or no parent tree; callers then leave everything as it
// is.
GSharedObject<GONumberTree> FindParentTree(const GADoc& doc) {
  const auto root = GAFind<GADict>(doc.GetRoot(), "StructTreeRoot"_name);
  const auto parents = root ? GAFind<GADict>(*root, "ParentTree"_name) : std::nullopt;
  if (!parents) return {};
  return GOObjectFactory::GetInstance()->GetTree<GONumberTree>(GOObjectFactory::kNumberTree, *parents);
}

// Visits the MCID of every sequence around the content, nested ones included. Sequences without
// properties or without a whole number there are passed over.
template <class Visit>
void ForEachNumber(const GOMarkedContentState& state, Visit&& visit) {
  for (const GSharedObject<GOMarkedContentProperty>& sequence : state.GetSequence()) {
    const auto properties = GAFind<GADict>(sequence->GetProperties());
    if (const auto number = properties ? GAFind<std::int32_t>(*properties, "MCID"_name) : std::nullopt) visit(*number);
  }
}

// Collects the numbers around those objects that the predicate accepts. Objects directly in this
// content are looked at, not those inside its forms.
template <class Counts>
std::set<std::int32_t> GetMarkedContentNumbers(const GOContent& content, Counts&& counts) {
  std::set<std::int32_t> numbers;
  const GOMarkedContentState* last = nullptr;
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    GOContentObject& object = content.GetObjectAt(i);
    const GSharedObject<GOMarkedContentState>& state = object.GetMarkedContentState();
    // Neighbours often share one state, which needs reading once. It is remembered only after an
    // object was accepted, so a rejected object does not hide a later one with the same state.
    if (state.Get() == last || state->GetSequence().IsEmpty() || !counts(object)) continue;
    last = state.Get();
    ForEachNumber(*state, [&](std::int32_t number) { numbers.insert(number); });
  }
  return numbers;
}

std::set<std::int32_t> GetMarkedContentNumbers(const GOContent& content) {
  return GetMarkedContentNumbers(content, [](const GOContentObject&) { return true; });
}

// Where marked content is looked for: a page, or a form on it.
struct Place {
  GADict page;
  std::optional<GAStream> form;

  // The dictionary that carries the StructParents number for content in this place.
  GADict GetHolder() const { return form ? form->GetDict() : page; }
};

// Of the sequences that are also left on the page, which some of their objects did not leave, the element keeps both.
void MoveNumbers(const GADict& element, const GADict& page, const Place& to, const std::set<std::int32_t>& moved,
                 const std::set<std::int32_t>& left) {
  const GADoc doc = element.GetDoc();
  // An item is either a bare number or a dictionary with an MCID. One with Stm counts within a
  // form and not on the page, so its number means something else and is not matched.
  const auto findMoved = [&](const GAObject& item) {
    const auto content = GAFind<GADict>(item);
    const auto own = content ? GAFind<GADict>(*content, "Pg"_name) : std::nullopt;
    const auto where = own ? own : GAFind<GADict>(element, "Pg"_name);
    const auto number = content ? GAFind<std::int32_t>(*content, "MCID"_name) : GAFind<std::int32_t>(item);
    const bool isOnPage = where && *where == page && !(content && content->Contains("Stm"_name));
    return isOnPage && number && moved.contains(*number) ? number : std::nullopt;
  };
  // The page is always written out, since the element may name another one, and the stream is
  // added when the content lies in a form.
  const auto refer = [&](std::int32_t number) {
    const GADict reference(doc);
    reference.Put("Type"_name, GAName(doc, "MCR"_name));
    reference.Put("Pg"_name, to.page);
    if (to.form) reference.Put("Stm"_name, *to.form);
    reference.Put("MCID"_name, GANumber(doc, number));
    return reference;
  };
  GAObject items = element.Get("K"_name);
  if (!items.Is(kGAArray)) {
    const auto number = findMoved(items);
    if (!number) return;
    if (!left.contains(*number)) return element.Put("K"_name, refer(*number));
    const GAArray both(doc);
    // The old item still stands in K of the element, so the new array takes a shallow copy of it.
    GAShallowCloneStrategy shallow;
    items.ReplaceWithCopy(shallow, doc);
    both.Append(items);
    both.Append(refer(*number));
    return element.Put("K"_name, both);
  }
  const GAArray array = GAArray::FromObject(items);
  // Goes backwards so that an insertion does not shift items still to be visited. With items 3 and
  // 4 both moved and 4 also left, the result is a reference for 3, then 4, then a reference for 4.
  for (std::int32_t i = array.GetCount(); i-- > 0;) {
    const auto number = findMoved(array.GetAt(i));
    if (!number) continue;
    left.contains(*number) ? array.InsertAt(i + 1, refer(*number)) : array.SetAt(i, refer(*number));
  }
}

// Gives the new place a row of its own in the parent tree and redirects the items of the elements.
// What is left on the page is asked for only once the row of the page is found, which spares
// reading the content in vain.
template <class FindLeft>
void MoveTags(const GADict& page, const Place& to, const std::set<std::int32_t>& moved, FindLeft&& findLeft) {
  const auto pageNumber = GAFind<std::int32_t>(page, "StructParents"_name);
  if (moved.empty() || !pageNumber) return;
  // Items are about to be inserted and replaced, which would make the cached positions wrong.
  ItemsByXObject::GetInstance().Forget();
  GTry([&] {
    const GADoc doc = page.GetDoc();
    const GSharedObject<GONumberTree> parents = FindParentTree(doc);
    GAObject found;
    if (!parents || !parents->Lookup(*pageNumber, found) || !found.Is(kGAArray)) return;
    const GAArray ofPage = GAArray::FromObject(found), ofPlace(doc, kGAIndirect);
    const std::set<std::int32_t> left = findLeft();
    // Damaged documents have one row for all pages.
    const std::int32_t last = to.form || left.empty() ? *moved.rbegin() : std::max(*moved.rbegin(), *left.rbegin());
    std::unordered_set<GAObject> seen;
    for (std::int32_t number = 0; number < ofPage.GetCount() && number <= last; ++number) {
      // The index in a row is the marked content number, so numbers that did not move get a null
      // to keep the others in place.
      const auto element = moved.contains(number) ? GAFind<GADict>(ofPage, number) : std::nullopt;
      ofPlace.Append(element ? GAObject(*element) : GANull());
      // One call handles all numbers of an element. A second call would add another reference for
      // each number that is also left on the page.
      if (element && seen.insert(*element).second) MoveNumbers(*element, page, to, moved, left);
    }
    const GADict root = doc.GetRoot().GetDict("StructTreeRoot"_name);
    // The new key lies past the last entry of the tree even where the document's own counter lags.
    // A last key of 11 and a counter of 10 give 12, and the counter becomes 13. The lookup above
    // succeeded, so there is a last entry.
    const std::int32_t next = std::max(parents->GetEntries().back().key + 1,
                                       GAFind<std::int32_t>(root, "ParentTreeNextKey"_name).value_or(0));
    parents->Insert(next, ofPlace);
    root.Put("ParentTreeNextKey"_name, GANumber(doc, next + 1));
    to.GetHolder().Put("StructParents"_name, GANumber(doc, next));
  });
}

// Tagged forms, and annotations, which now belong to another page.
void MoveObjects(const std::unordered_set<GAObject>& objects, const GADict& from, const GADict& to) {
  const GSharedObject<GONumberTree> parents = FindParentTree(from.GetDoc());
  if (!parents) return;
  std::unordered_set<GAObject> seen;
  const auto move = [&](const GAObject& above) {
    const auto element = GAFind<GADict>(above);
    // An element may be reached through several objects or several entries of a row, and one visit
    // handles all of them.
    if (!element || !seen.insert(*element).second) return;
    const auto moveItem = [&](const GAObject& item) {
      const auto content = GAFind<GADict>(item);
      if (!content || !(objects.contains(content->Get("Obj"_name)) || objects.contains(content->Get("Stm"_name))))
        return;
      const auto own = GAFind<GADict>(*content, "Pg"_name);
      const auto page = own ? own : GAFind<GADict>(*element, "Pg"_name);
      // An item without any known page is taken to be on the old one. The page is set on the item
      // and not on the element, whose other items may stay behind.
      if (!page || *page == from) content->Put("Pg"_name, to);
    };
    const GAObject items = element->Get("K"_name);
    if (!items.Is(kGAArray)) return moveItem(items);
    GAArrayIterator each(GAArray::FromObject(items));
    for (GAObject item; each.Next(item);) moveItem(item);
  };
  for (const GAObject& object : objects) {
    // A form has StructParents, which leads to a row for the content inside it; an annotation is a
    // dictionary with StructParent, which leads to its one element.
    const bool isForm = object.Is(kGAStream);
    const GADict entries = isForm ? GAStream::FromObject(object).GetDict() : GADict::FromObject(object);
    const auto number = GAFind<std::int32_t>(entries, isForm ? "StructParents"_name : "StructParent"_name);
    GAObject found;
    if (!number || !parents->Lookup(*number, found)) continue;
    if (!found.Is(kGAArray)) {
      move(found);
      continue;
    }
    GAArrayIterator each(GAArray::FromObject(found));
    for (GAObject element; each.Next(element);) move(element);
  }
}

// Whether an element holds nothing but content of the page that is no longer there.
class EmptiedElements {
 public:
  // The set is kept by reference and has to outlive this object.
  EmptiedElements(const GADict& page, const std::set<std::int32_t>& left) : page_(page), left_(left) {}

  // A document has one element above tens of thousands, and mostly the first of these tells. None is looked into twice.
  bool Contains(const GADict& root) {
    // Walks the tree depth first with a path of its own instead of recursion, so deep trees do not
    // use up the call stack.
    struct Place {
      GADict element;
      std::int32_t next = 0;
    };
    std::vector<Place> path;
    const auto enter = [&](const GADict& element) {
      // An element counts as emptied until something is found in it. One met again, even on the
      // current path, is answered from the map, so a cycle ends.
      const auto [known, isNew] = isEmptied_.try_emplace(element, true);
      if (isNew) path.push_back({element});
      return known->second;
    };
    if (!enter(root)) return false;
    while (!path.empty()) {
      // The handle is copied because entering a child may grow the path and move its entries.
      const GADict element = path.back().element;
      const std::int32_t index = path.back().next++;
      const GAObject items = element.Get("K"_name);
      const auto array = GAFind<GAArray>(items);
      if (items.IsNull() || index >= (array ? array->GetCount() : 1)) {
        path.pop_back();
        continue;
      }
      const GAObject item = array ? array->GetAt(index) : items;
      if (item.IsNull()) continue;
      const auto dict = GAFind<GADict>(item);
      const GAObject type = dict ? dict->Get("Type"_name) : GANull();
      const bool isElement = dict && !GAIsName(type, "MCR"_name) && !GAIsName(type, "OBJR"_name);
      // A child element is entered, or passed over if known as emptied. An OBJR item names an
      // object and counts as remaining, as does an item that is not known to be gone.
      if (isElement ? enter(*dict) : !GAIsName(type, "OBJR"_name) && IsGone(item, element)) continue;
      // What remains here also remains in everything above it. If the first child of an element is
      // finished and the second holds a number that is left, the second and the element become
      // false, and the first stays true.
      for (const Place& place : path) isEmptied_[place.element] = false;
      return false;
    }
    return true;
  }

 private:
  // Only a number on this page, outside any form stream and not among those left, counts as gone.
  // An item without a number or without a known page does not.
  bool IsGone(const GAObject& item, const GADict& element) const {
    const auto dict = GAFind<GADict>(item);
    const auto own = dict ? GAFind<GADict>(*dict, "Pg"_name) : std::nullopt;
    const auto where = own ? own : GAFind<GADict>(element, "Pg"_name);
    const auto number = dict ? GAFind<std::int32_t>(*dict, "MCID"_name) : GAFind<std::int32_t>(item);
    return number && where == page_ && !(dict && dict->Contains("Stm"_name)) && !left_.contains(*number);
  }

  const GADict page_;
  const std::set<std::int32_t>& left_;
  std::unordered_map<GAObject, bool> isEmptied_;
};

// Some programs insert pages of other documents with the numbers that these had there, which lead to tags of other
// pages.
bool HoldsContentOf(const GADict& element, const GADict& page) {
  // The answer is yes if the element or one of its content items names this page, and also if no
  // page is named at all. It is no only when all pages named are others.
  const auto own = GAFind<GADict>(element, "Pg"_name);
  if (own == page) return true;
  bool isOfOthers = own.has_value();
  const auto items = GAFind<GAArray>(element, "K"_name);
  for (std::int32_t i = 0; i < (items ? items->GetCount() : 1); ++i) {
    const auto item = items ? GAFind<GADict>(*items, i) : GAFind<GADict>(element, "K"_name);
    // Only items with an MCID are asked, so the page of a child element does not count.
    const auto where = item && item->Contains("MCID"_name) ? GAFind<GADict>(*item, "Pg"_name) : std::nullopt;
    if (where == page) return true;
    isOfOthers |= where.has_value();
  }
  return !isOfOthers;
}

void RemoveEntries(const GADict& dict, std::initializer_list<GInternedName> keys) {
  for (const GInternedName& key : keys) {
    if (dict.Contains(key)) dict.Remove(key);
  }
}

}  // namespace

// The object must still have its parent, and its page must be the current one, as the way up
// decides whether it counts.
void GORemovedTags::Note(const GOContentObject& object) {
  const bool isMoreThanPath = !dynamic_cast<const GOPathBase*>(&object);
  // The numbers of the page stand around the outermost form.
  const GOContentObject* shown = &object;
  const GOContainer* owner = shown->GetParent()->GetOwner();
  // Climbs through nested forms to the outermost, whose state on the page holds the numbers
  // wanted.
  while (const auto* const form = dynamic_cast<const GOForm*>(owner)) {
    shown = form;
    owner = form->GetParent() ? form->GetParent()->GetOwner() : nullptr;
  }
  if (!owner || owner != GOContextStack::GetCurrentPage()) return;
  const GSharedObject<GOMarkedContentState>& state = shown->GetMarkedContentState();
  // Paths and other objects have a slot each, because the same state has to be noted again when
  // the first object of the other kind goes.
  if (state->GetSequence().IsEmpty() || last_[isMoreThanPath].Get() == state.Get()) return;
  last_[isMoreThanPath] = state;
  // Once something other than a path has gone from a number, the mark stays set.
  ForEachNumber(*state, [&](std::int32_t number) { numbers_[number] |= isMoreThanPath; });
}

// Note must have seen the objects before they went, and this reads the content of the page after
// they are gone, because whatever still stands there counts as left.
void GORemovedTags::Forget(GOPage& page) {
  const GADict dict = page.GetGAObject();
  const auto pageNumber = GAFind<std::int32_t>(dict, "StructParents"_name);
  if (numbers_.empty() || !pageNumber) return;
  // The tree may be damaged, and the page must not suffer.
  GTry([&] {
    const GSharedObject<GONumberTree> parents = FindParentTree(dict.GetDoc());
    GAObject found;
    if (!parents || !parents->Lookup(*pageNumber, found) || !found.Is(kGAArray)) return;
    const GAArray ofPage = GAArray::FromObject(found);
    // Kept apart by kind: an element already passed for a path has to be visited again for other
    // content, which takes more away.
    std::unordered_set<GAObject> met[2];
    std::vector<GADict> described;
    for (const auto& [number, isMoreThanPath] : numbers_) {
      const auto first = GAFind<GADict>(ofPage, number);
      // Climbs from the element of the number to its ancestors and stops at the first one already
      // met, which also ends a cycle.
      for (auto element = first; element && met[isMoreThanPath].insert(*element).second;
           element = GAFind<GADict>(*element, "P"_name)) {
        // Only the lowest element is checked for belonging to the page; if it fails, its ancestors
        // are left alone, too.
        if (element == first && !HoldsContentOf(*element, dict)) break;
        // If number 3 lost just a path and number 4 lost text, the elements above 4 lose their
        // replacement texts at once, while those above 3 alone keep them unless nothing is left in
        // them.
        if (isMoreThanPath) RemoveEntries(*element, {"ActualText"_name, "E"_name});
        for (const GInternedName& key : {"ActualText"_name, "E"_name, "Alt"_name, "T"_name}) {
          if (!element->Contains(key)) continue;
          described.push_back(*element);
          break;
        }
      }
    }
    if (described.empty()) return;
    // A form that has become empty shows nothing, so the numbers around it do not count as left.
    const std::set<std::int32_t> left = GetMarkedContentNumbers(*page.ReadContent(), [](GOContentObject& object) {
      auto* const form = dynamic_cast<GOForm*>(&object);
      return !form || form->ReadContent()->GetObjectCount() > 0;
    });
    EmptiedElements emptied(dict, left);
    for (const GADict& element : described) {
      if (emptied.Contains(element)) RemoveEntries(element, {"ActualText"_name, "E"_name, "Alt"_name, "T"_name});
    }
  });
}

void GOMoveXObjectTags(const GAStream& from, const GAStream& to) {
  // The elements refer to objects of their own document, so a stream of another one cannot take
  // the place.
  if (from == to || from.GetDoc() != to.GetDoc()) return;
  const GADict entries = from.GetDict();
  const bool holdsTags = entries.Contains("StructParents"_name);
  // StructParents wins where both are present; the new stream gets the number under the same key.
  const GInternedName& numberKey = holdsTags ? "StructParents"_name : "StructParent"_name;
  const auto number = GAFind<std::int32_t>(entries, numberKey);
  if (!number) return;
  // The tree may be damaged, and the page must not suffer.
  GTry([&] {
    const GSharedObject<GONumberTree> parents = FindParentTree(from.GetDoc());
    GAObject found;
    if (!parents || !parents->Lookup(*number, found)) return;
    // A number that the new stream already has is kept.
    if (!to.GetDict().Contains(numberKey)) to.GetDict().Put(numberKey, GANumber(to.GetDoc(), *number));
    if (const auto element = GAFind<GADict>(found)) return MoveTagsOf(*element, "Obj"_name, from, to);
    if (!found.Is(kGAArray)) return;
    GAArrayIterator elements(GAArray::FromObject(found));
    std::unordered_set<GAObject> seen;
    for (GAObject element; elements.Next(element);) {
      // A row repeats an element for each of its numbers, but one pass over its items moves them
      // all.
      if (element.Is(kGADict) && seen.insert(element).second)
        MoveTagsOf(GADict::FromObject(element), "Stm"_name, from, to);
    }
  });
}

// The objects must already stand in the form and no longer on the page, as the contents are read
// to tell moved numbers from those left.
void GOMoveTagsIntoForm(GOPage& page, GOForm& form) {
  MoveTags(page.GetGAObject(), {page.GetGAObject(), form.GetStream()}, GetMarkedContentNumbers(*form.ReadContent()),
           [&] { return GetMarkedContentNumbers(*page.ReadContent()); });
}

void GOMoveTagsToCopy(GOPage& page, GOPage& copy, const std::function<bool(GOElement&)>& moves) {
  const GADict from = page.GetGAObject(), to = copy.GetGAObject();
  if (!from.GetDoc().GetRoot().Contains("StructTreeRoot"_name)) return;
  GTry([&] {
    const GOContent& content = *page.ReadContent();
    // Objects that are not elements count neither as moved nor as left.
    const auto find = [&](bool moved) {
      return GetMarkedContentNumbers(content, [&](GOContentObject& object) {
        auto* const element = dynamic_cast<GOElement*>(&object);
        return element && moves(*element) == moved;
      });
    };
    MoveTags(from, {to, std::nullopt}, find(true), [&] { return find(false); });

    std::unordered_set<GAObject> objects, met;
    std::vector<GOForm*> forms;
    const auto collect = [&](const GOContent& holder, auto&& counts) {
      for (std::int32_t i = 0; i < holder.GetObjectCount(); ++i) {
        auto* const form = dynamic_cast<GOForm*>(&holder.GetObjectAt(i));
        // A form stream drawn several times is collected once, which also ends the walk if forms
        // contain each other.
        if (form && counts(*form) && met.insert(form->GetStream()).second) forms.push_back(form);
      }
    };
    collect(content, moves);
    // What lies in a form goes with it.
    for (std::size_t i = 0; i < forms.size(); ++i) {
      // The list grows while it is walked, as forms inside forms are added at its end, so it is
      // indexed afresh each time.
      if (forms[i]->GetStream().GetDict().Contains("StructParents"_name)) objects.insert(forms[i]->GetStream());
      if (const GOContent* const held = forms[i]->ReadContent()) collect(*held, [](GOForm&) { return true; });
    }
    // The annotations must already have gone to the copy, as they are looked for there and not on
    // the old page.
    for (const GSharedObject<GOAnnotation>& annotation : copy.GetAnnotations()) {
      if (annotation->GetDictionary().Contains("StructParent"_name)) objects.insert(annotation->GetDictionary());
    }
    if (!objects.empty()) MoveObjects(objects, from, to);
  });
}

// Turns the annotation's place in its element into marked content around the new object. Both the
// annotation and the page need their numbers in the parent tree; otherwise nothing changes.
void GOTagAsAnnotation(GOPage& page, GOElement& element, const GADict& annotation) {
  const auto number = GAFind<std::int32_t>(annotation, "StructParent"_name);
  const auto pageNumber = GAFind<std::int32_t>(page.GetGAObject(), "StructParents"_name);
  if (!number || !pageNumber) return;
  GTry([&] {
    const GADoc doc = annotation.GetDoc();
    const GSharedObject<GONumberTree> parents = FindParentTree(doc);
    GAObject found, row;
    if (!parents || !parents->Lookup(*number, found) || !parents->Lookup(*pageNumber, row)) return;
    const auto owner = GAFind<GADict>(found);
    if (!owner || !row.Is(kGAArray)) return;
    const GAArray ofPage = GAArray::FromObject(row);
    // The page may hold numbers that its row lacks.
    const std::set<std::int32_t> taken = GetMarkedContentNumbers(*page.ReadContent());
    // Looks for the first free number from the end of the row. With five entries and 5 already
    // used in the content, it takes 6; a null then fills place 5 and the element goes to place 6.
    std::int32_t content = ofPage.GetCount();
    while (taken.contains(content)) ++content;

    // The reference goes into the structure, while the properties go into the content stream,
    // where values have to be written inline.
    const GADict reference(doc), properties = GADict::FromObject(doc.GetObjectFactory().CreateInlineDict());
    reference.Put("Type"_name, GAName(doc, "MCR"_name));
    reference.Put("Pg"_name, page.GetGAObject());
    reference.Put("MCID"_name, GANumber(doc, content));
    properties.Put("MCID"_name, doc.GetObjectFactory().CreateInlineNumber(content));
    const GAObject items = owner->Get("K"_name);
    const auto isAnnotation = [&](const GAObject& item) {
      const auto dict = GAFind<GADict>(item);
      return dict && dict->Get("Obj"_name) == annotation;
    };
    if (items.Is(kGAArray)) {
      const GAArray array = GAArray::FromObject(items);
      std::int32_t place = 0;
      while (place < array.GetCount() && !isAnnotation(array.GetAt(place))) ++place;
      // No item names the annotation, and nothing has been changed up to here.
      if (place == array.GetCount()) return;
      array.SetAt(place, reference);
    } else {
      if (!isAnnotation(items)) return;
      owner->Put("K"_name, reference);
    }
    while (ofPage.GetCount() < content) ofPage.Append(GANull());
    // The row now has exactly as many entries as the new number, so the element lands at the index
    // that leads back to it.
    ofPage.Append(*owner);
    // The content is tagged with the structure type of its element, or with Span if that has none.
    const auto role = GAFind<GAName>(*owner, "S"_name);
    GOMarkedContentSequence sequence;
    sequence.Append(GMakeShared<GOMarkedContentProperty>(role ? role->GetName() : "Span"_name, GAObject(properties)));
    element.SetMarkedContentSequence(sequence);
  });
}

void GOForgetXObjectTags() { ItemsByXObject::GetInstance().Forget(); }
