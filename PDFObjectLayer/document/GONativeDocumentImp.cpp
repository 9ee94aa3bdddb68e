/*
 * Removes, inserts and copies pages by way of the document's page tree. Copying takes two passes:
 * the first maps each original page to a new empty dictionary, the second fills these dictionaries
 * entry by entry. A clone strategy decides for each object whether it is copied, shared or
 * replaced by null, depending on whether source and target are the same document. The finished
 * copies go into the tree together.
 */
#include "PDFObjectLayer/document/GONativeDocumentImp.h"

#include <vector>

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/layers/GOOCProperties.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GAExceptions.h"

namespace {

// Copies all that a page needs, but no other page: through links and form fields every page reaches the whole document.
// Within one document other pages, and layers, stay what they are.
class PageCloneStrategy final : public GADeepCloneStrategy {
 public:
  explicit PageCloneStrategy(bool isSameDocument) : isSameDocument_(isSameDocument) {}
  std::int32_t GetObjectAction(const GAObject& element) override {
    const GInternedName type = GetType(element);
    if (type == "OCG"_name) return isSameDocument_ ? kGAShare : kGACopy;
    GAObject known;
    // A page that has a mapping is one of those being copied, so a reference to it can lead to its
    // clone. When pages 0 and 1 come from another document, a link from 0 to 1 is kept, while one
    // to page 5 gets null in place of the page.
    if ((type != "Page"_name && type != "Pages"_name) || FindClone(element, known)) return kGACopy;
    return isSameDocument_ ? kGAShare : kGAReplace;
  }
  std::int32_t GetEntryAction(const GInternedName&, const GAObject& value) override { return GetObjectAction(value); }
  GAObject GetObjectReplacement(const GAObject&) override { return GANull(); }
  GAObject GetEntryReplacement(const GInternedName&, const GAObject&) override { return GANull(); }

 private:
  static GInternedName GetType(const GAObject& object) {
    if (!object.Is(kGADict) || !object.IsIndirect()) return {};
    const GAObject type = GADict::FromObject(object).Get("Type"_name);
    return type.Is(kGAName) ? GAName::FromObject(type).GetName() : GInternedName();
  }

  bool isSameDocument_;
};

void CopyEntry(const GInternedName& key, GAObject value, const GADict& target, GACloneStrategy& strategy) {
  strategy.ResetFirstMapping();
  value.ReplaceWithCopy(strategy, target.GetDoc());
  target.Put(key, value);
}

// Viewers show what lies on a layer that the document does not list, also when it was turned off where it came from.
void ListCopiedLayers(GODocument& source, GODocument& target, GACloneStrategy& strategy) {
  GOOCGroupStateMap states;
  GTable<GOOCGroup*> groups;
  try {
    GOOCProperties* layers = source.GetOCProperties();
    if (!layers) return;
    layers->GetDefaultStates(states);
    groups = layers->GetGroups();
  } catch (const GAException&) {  // viewers can't tell either
    return;
  }
  for (const GOOCGroup* group : groups) {
    GAObject copy;
    // A group without a clone was not reached from the copied pages and is not listed in the
    // target.
    if (!strategy.FindClone(group->GetDictionary(), copy)) continue;
    strategy.RemoveMapping(group->GetDictionary());  // it may be listed twice
    GOOCProperties& layers = *target.GetOCPropertiesCreate(true);
    layers.GetDefaultConfig().SetGroupState(layers.AddGroup(GADict::FromObject(copy), true), group->IsVisible(states));
  }
}

}  // namespace

void GONativeDocumentImp::RemovePage(std::int32_t index) { document_.pageTree_->Remove(index); }

GADict GONativeDocumentImp::InsertNewPage(std::int32_t index, const GRect& mediaBox) {
  const GADict page = GMakeShared<GOPage>(document_, mediaBox)->GetGAObject();
  InsertPage(index, page);
  return page;
}

void GONativeDocumentImp::InsertPage(std::int32_t index, const GADict& page) {
  document_.pageTree_->Insert(index, {page});
}

std::int32_t GONativeDocumentImp::CopyPages(std::int32_t index, GODocument& source, std::int32_t first,
                                            std::int32_t count) {
  const GADoc& doc = document_.GetGADocRefConst();
  std::vector<GADict> originals, copies;
  const bool isSame = source.GetGADocRefConst() == doc;
  PageCloneStrategy strategy(isSame);
  for (std::int32_t i = 0; i < count; ++i) {
    const GADict page = source.pageTree_->GetPage(first + i);
    // The first index without a valid page ends the range, so fewer than count pages may be
    // copied: if the last page is 9, first 8 and count 5 give two.
    if (!page.IsValid()) break;
    originals.push_back(page);
    copies.emplace_back(doc, kGAIndirect);
    // All mappings must be there before the first entry is copied, or a link to a later page of
    // the range would not find its clone.
    strategy.AddMapping(page, copies.back());
  }

  // Within one document copies can share what the pages show.
  GAShallowCloneStrategy sharing;
  for (std::size_t i = 0; i < copies.size(); ++i) {
    const GADict& page = originals[i];
    const auto copy = [&](const GInternedName& key, const GAObject& value) {
      // Annotations refer to pages, so they are cloned with the mappings even within one document.
      GACloneStrategy& chosen = isSame && key != "Annots"_name ? static_cast<GACloneStrategy&>(sharing) : strategy;
      CopyEntry(key, value, copies[i], chosen);
    };
    // Inherited entries come first, so that an entry of the page itself with the same key replaces
    // them.
    GOPageTree::ForEachInheritedEntry(page, copy);
    GADictIterator entry(page);
    GInternedName key;
    for (GAObject value; entry.Next(key, value);) {
      // Parent is the original's place in the tree; the copy gets its own with the insertion
      // below.
      if (key != "Parent"_name) copy(key, value);
    }
  }
  if (!isSame) ListCopiedLayers(source, document_, strategy);
  document_.pageTree_->Insert(index, copies);
  return static_cast<std::int32_t>(copies.size());
}
