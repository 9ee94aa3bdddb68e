#include "PDFObjectLayer/elements/GOXObjectTags.h"

#include "BasicFrameworkCoreLayer/core/GTry.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/document/GONumberTree.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAFind.h"

namespace {

bool LiesOnOtherPage(const GADict& content, const GADict& element) {
  const GOPage* const current = GOContextStack::GetCurrentPage();
  const auto own = GAFind<GADict>(content, "Pg"_name);
  const auto page = own ? own : GAFind<GADict>(element, "Pg"_name);
  return current && page && *page != current->GetGAObject();
}

// `key` is that of the XObject in the items of the element: "Stm" or "Obj".
void MoveTagsOf(const GADict& element, const GInternedName& key, const GAStream& from, const GAStream& to) {
  const auto move = [&](const GAObject& item) {
    const auto content = GAFind<GADict>(item);
    if (content && content->Get(key) == from && !LiesOnOtherPage(*content, element)) content->Put(key, to);
  };
  const GAObject items = element.Get("K"_name);
  if (!items.Is(kGAArray)) return move(items);
  GAArrayIterator each(GAArray::FromObject(items));
  for (GAObject item; each.Next(item);) move(item);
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
    const auto root = GAFind<GADict>(from.GetDoc().GetRoot(), "StructTreeRoot"_name);
    const auto parents = root ? GAFind<GADict>(*root, "ParentTree"_name) : std::nullopt;
    GAObject found;
    if (!parents || !GOObjectFactory::GetInstance()
                         ->GetTree<GONumberTree>(GOObjectFactory::kNumberTree, *parents)
                         ->Lookup(*number, found))
      return;
    if (!to.GetDict().Contains(numberKey)) to.GetDict().Put(numberKey, GANumber(to.GetDoc(), *number));
    if (const auto element = GAFind<GADict>(found)) return MoveTagsOf(*element, "Obj"_name, from, to);
    if (!found.Is(kGAArray)) return;
    GAArrayIterator elements(GAArray::FromObject(found));
    GAObject last;
    for (GAObject element; elements.Next(element); last = element) {
      if (element.Is(kGADict) && element != last) MoveTagsOf(GADict::FromObject(element), "Stm"_name, from, to);
    }
  });
}
