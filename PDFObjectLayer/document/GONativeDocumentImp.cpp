#include "PDFObjectLayer/document/GONativeDocumentImp.h"

#include <vector>

#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "pdf-core/graph/GAClone.h"

namespace {

// Copies all that a page needs, but no other page: through links and form fields every page reaches the whole document.
class PageCloneStrategy final : public GADeepCloneStrategy {
 public:
  std::int32_t GetObjectAction(const GAObject& element) override {
    GAObject known;
    return IsPageOrNode(element) && !FindClone(element, known) ? kGAReplace : kGACopy;
  }
  std::int32_t GetEntryAction(const GInternedName&, const GAObject& value) override { return GetObjectAction(value); }
  GAObject GetObjectReplacement(const GAObject&) override { return GANull(); }
  GAObject GetEntryReplacement(const GInternedName&, const GAObject&) override { return GANull(); }

 private:
  static bool IsPageOrNode(const GAObject& object) {
    if (!object.Is(kGADict) || !object.IsIndirect()) return false;
    const GAObject type = GADict::FromObject(object).Get("Type"_name);
    if (!type.Is(kGAName)) return false;
    const GInternedName& name = GAName::FromObject(type).GetName();
    return name == "Page"_name || name == "Pages"_name;
  }
};

void CopyEntry(const GInternedName& key, GAObject value, const GADict& target, GACloneStrategy& strategy) {
  strategy.ResetFirstMapping();
  value.ReplaceWithCopy(strategy, target.GetDoc());
  target.Put(key, value);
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
  PageCloneStrategy strategy;
  for (std::int32_t i = 0; i < count; ++i) {
    const GADict page = source.pageTree_->GetPage(first + i);
    if (!page.IsValid()) break;
    originals.push_back(page);
    copies.emplace_back(doc, kGAIndirect);
    strategy.AddMapping(page, copies.back());
  }

  // Within one document copies can share what the pages show.
  GAShallowCloneStrategy sharing;
  const bool isSame = source.GetGADocRefConst() == doc;
  for (std::size_t i = 0; i < copies.size(); ++i) {
    const GADict& page = originals[i];
    const auto copy = [&](const GInternedName& key, const GAObject& value) {
      GACloneStrategy& chosen = isSame && key != "Annots"_name ? static_cast<GACloneStrategy&>(sharing) : strategy;
      CopyEntry(key, value, copies[i], chosen);
    };
    GOPageTree::ForEachInheritedEntry(page, copy);
    GADictIterator entry(page);
    GInternedName key;
    for (GAObject value; entry.Next(key, value);) {
      if (key != "Parent"_name) copy(key, value);
    }
  }
  document_.pageTree_->Insert(index, copies);
  return static_cast<std::int32_t>(copies.size());
}
