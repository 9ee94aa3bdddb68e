#include "PDFObjectLayer/elements/GOXObjectTags.h"

#include <algorithm>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GSignal.h"
#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectLayer/content/GOMarkedContent.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GONumberTree.h"
#include "PDFObjectLayer/elements/GOForm.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GADocMessages.h"
#include "pdf-core/objects/GAFind.h"

namespace {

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

  static ItemsByXObject& GetInstance() {
    static auto& instance = *new ItemsByXObject;
    return instance;
  }

  std::unordered_map<GAObject, Places>& Read(const GADict& element, const GInternedName& key, const GAArray& items) {
    const std::int32_t count = items.GetCount();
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
    element_ = GADict();
    places_.clear();
  }

 private:
  ItemsByXObject() { Subscribe(kGAStateGoes); }
  void Receive(std::intptr_t, const GADoc&) override { Forget(); }

  GADict element_;
  GInternedName key_;
  std::int32_t count_ = 0;
  std::unordered_map<GAObject, Places> places_;
};

// `key` is that of the XObject in the items of the element: "Stm" or "Obj".
void MoveTagsOf(const GADict& element, const GInternedName& key, const GAStream& from, const GAStream& to) {
  const auto move = [&](const GAObject& item) {
    const auto content = GAFind<GADict>(item);
    const bool moves = content && content->Get(key) == from && !LiesOnOtherPage(*content, element);
    if (moves) content->Put(key, to);
    return moves;
  };
  const GAObject items = element.Get("K"_name);
  if (!items.Is(kGAArray)) return static_cast<void>(move(items));
  const GAArray array = GAArray::FromObject(items);
  auto& places = ItemsByXObject::GetInstance().Read(element, key, array);
  ItemsByXObject::Places left;
  for (const std::int32_t place : ItemsByXObject::Places(places[from])) {
    (move(array.GetAt(place)) ? places[to] : left).push_back(place);
  }
  places[from] = left;
}

GSharedObject<GONumberTree> FindParentTree(const GADoc& doc) {
  const auto root = GAFind<GADict>(doc.GetRoot(), "StructTreeRoot"_name);
  const auto parents = root ? GAFind<GADict>(*root, "ParentTree"_name) : std::nullopt;
  if (!parents) return {};
  return GOObjectFactory::GetInstance()->GetTree<GONumberTree>(GOObjectFactory::kNumberTree, *parents);
}

std::set<std::int32_t> GetMarkedContentNumbers(const GOContent& content) {
  std::set<std::int32_t> numbers;
  const GOMarkedContentState* last = nullptr;
  for (std::int32_t i = 0; i < content.GetObjectCount(); ++i) {
    const GSharedObject<GOMarkedContentState>& state = content.GetObjectAt(i).GetMarkedContentState();
    if (std::exchange(last, state.Get()) == state.Get()) continue;
    for (const GSharedObject<GOMarkedContentProperty>& sequence : state->GetSequence()) {
      const auto properties = GAFind<GADict>(sequence->GetProperties());
      if (const auto number = properties ? GAFind<std::int32_t>(*properties, "MCID"_name) : std::nullopt)
        numbers.insert(*number);
    }
  }
  return numbers;
}

// Of the sequences that are also left on the page, which some of their objects did not leave, the element keeps both.
void MoveNumbersIntoForm(const GADict& element, const GADict& page, const GAStream& form,
                         const std::set<std::int32_t>& moved, const std::set<std::int32_t>& left) {
  const GADoc doc = element.GetDoc();
  const auto findMoved = [&](const GAObject& item) {
    const auto content = GAFind<GADict>(item);
    const auto own = content ? GAFind<GADict>(*content, "Pg"_name) : std::nullopt;
    const auto where = own ? own : GAFind<GADict>(element, "Pg"_name);
    const auto number = content ? GAFind<std::int32_t>(*content, "MCID"_name) : GAFind<std::int32_t>(item);
    const bool isOnPage = where && *where == page && !(content && content->Contains("Stm"_name));
    return isOnPage && number && moved.contains(*number) ? number : std::nullopt;
  };
  const auto refer = [&](std::int32_t number) {
    const GADict reference(doc);
    reference.Put("Type"_name, GAName(doc, "MCR"_name));
    reference.Put("Pg"_name, page);
    reference.Put("Stm"_name, form);
    reference.Put("MCID"_name, GANumber(doc, number));
    return reference;
  };
  GAObject items = element.Get("K"_name);
  if (!items.Is(kGAArray)) {
    const auto number = findMoved(items);
    if (!number) return;
    if (!left.contains(*number)) return element.Put("K"_name, refer(*number));
    const GAArray both(doc);
    GAShallowCloneStrategy shallow;
    items.ReplaceWithCopy(shallow, doc);
    both.Append(items);
    both.Append(refer(*number));
    return element.Put("K"_name, both);
  }
  const GAArray array = GAArray::FromObject(items);
  for (std::int32_t i = array.GetCount(); i-- > 0;) {
    const auto number = findMoved(array.GetAt(i));
    if (!number) continue;
    left.contains(*number) ? array.InsertAt(i + 1, refer(*number)) : array.SetAt(i, refer(*number));
  }
}

}  // namespace

void GOMoveXObjectTags(const GAStream& from, const GAStream& to) {
  if (from == to || from.GetDoc() != to.GetDoc()) return;
  const GADict entries = from.GetDict();
  const bool holdsTags = entries.Contains("StructParents"_name);
  const GInternedName& numberKey = holdsTags ? "StructParents"_name : "StructParent"_name;
  const auto number = GAFind<std::int32_t>(entries, numberKey);
  if (!number) return;
  // The tree may be damaged, and the page must not suffer.
  GTry([&] {
    const GSharedObject<GONumberTree> parents = FindParentTree(from.GetDoc());
    GAObject found;
    if (!parents || !parents->Lookup(*number, found)) return;
    if (!to.GetDict().Contains(numberKey)) to.GetDict().Put(numberKey, GANumber(to.GetDoc(), *number));
    if (const auto element = GAFind<GADict>(found)) return MoveTagsOf(*element, "Obj"_name, from, to);
    if (!found.Is(kGAArray)) return;
    GAArrayIterator elements(GAArray::FromObject(found));
    std::unordered_set<GAObject> seen;
    for (GAObject element; elements.Next(element);) {
      if (element.Is(kGADict) && seen.insert(element).second)
        MoveTagsOf(GADict::FromObject(element), "Stm"_name, from, to);
    }
  });
}

void GOMoveTagsIntoForm(GOPage& page, GOForm& form) {
  const std::set<std::int32_t> moved = GetMarkedContentNumbers(*form.ReadContent());
  const GADict& dict = page.GetGAObject();
  const auto pageNumber = GAFind<std::int32_t>(dict, "StructParents"_name);
  if (moved.empty() || !pageNumber) return;
  ItemsByXObject::GetInstance().Forget();
  GTry([&] {
    const GADoc doc = dict.GetDoc();
    const GSharedObject<GONumberTree> parents = FindParentTree(doc);
    GAObject found;
    if (!parents || !parents->Lookup(*pageNumber, found) || !found.Is(kGAArray)) return;
    const GAArray ofPage = GAArray::FromObject(found), ofForm(doc, kGAIndirect);
    const std::set<std::int32_t> left = GetMarkedContentNumbers(*page.ReadContent());
    std::unordered_set<GAObject> seen;
    for (std::int32_t number = 0; number < ofPage.GetCount() && number <= *moved.rbegin(); ++number) {
      const auto element = moved.contains(number) ? GAFind<GADict>(ofPage, number) : std::nullopt;
      ofForm.Append(element ? GAObject(*element) : GANull());
      if (element && seen.insert(*element).second) MoveNumbersIntoForm(*element, dict, form.GetStream(), moved, left);
    }
    const GADict root = doc.GetRoot().GetDict("StructTreeRoot"_name);
    const std::int32_t next = std::max(parents->GetEntries().back().key + 1,
                                       GAFind<std::int32_t>(root, "ParentTreeNextKey"_name).value_or(0));
    parents->Insert(next, ofForm);
    root.Put("ParentTreeNextKey"_name, GANumber(doc, next + 1));
    form.GetStream().GetDict().Put("StructParents"_name, GANumber(doc, next));
  });
}

void GOForgetXObjectTags() { ItemsByXObject::GetInstance().Forget(); }
