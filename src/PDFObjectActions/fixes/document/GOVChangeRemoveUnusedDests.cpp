#include "PDFObjectActions/fixes/document/GOVChangeRemoveUnusedDests.h"

#include <unordered_set>
#include <vector>

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"

namespace {

bool RemoveUnusedNames(const GADict& dests, const std::unordered_set<GInternedName>& used) {
  std::vector<GInternedName> unused;
  GInternedName key;
  for (GADictIterator entries(dests); entries.NextKey(key);) {
    if (!used.contains(key)) unused.push_back(key);
  }
  for (const GInternedName& name : unused) dests.Remove(name);
  return !unused.empty();
}

// Takes the pairs out of a name tree whose names are not used, and the nodes that this empties.
class NameTreePruner {
 public:
  explicit NameTreePruner(const std::unordered_set<GString>& used) : used_(used) {}

  enum Outcome { kSame, kPruned, kEmptied };
  Outcome Prune(const GADict& node, std::int32_t depth = 0) {
    constexpr std::int32_t kMaxDepth = 50;
    if (depth > kMaxDepth || !seen_.insert(node).second) return kSame;
    const GAObject kids = node.Get("Kids"_name), names = node.Get("Names"_name);
    if (kids.Is(kGAArray)) return PruneKids(node, GAArray::FromObject(kids), depth);
    return names.Is(kGAArray) ? PruneNames(node, GAArray::FromObject(names)) : kSame;
  }

 private:
  Outcome PruneKids(const GADict& node, const GAArray& kids, std::int32_t depth) {
    bool changed = false;
    for (std::int32_t i = kids.GetCount(); i-- > 0;) {
      const Outcome outcome = kids.GetAt(i).Is(kGADict) ? Prune(kids.GetDictAt(i), depth + 1) : kSame;
      if (outcome == kEmptied) kids.RemoveAt(i);
      changed = changed || outcome != kSame;
    }
    if (!changed) return kSame;
    if (kids.GetCount() == 0) return kEmptied;
    const GAObject first = kids.GetDictAt(0).Get("Limits"_name);
    const GAObject last = kids.GetDictAt(kids.GetCount() - 1).Get("Limits"_name);
    if (first.Is(kGAArray) && last.Is(kGAArray))
      SetLimits(node, GAArray::FromObject(first).GetAt(0), GAArray::FromObject(last).GetAt(1));
    return kPruned;
  }

  Outcome PruneNames(const GADict& node, const GAArray& names) {
    bool changed = false;
    for (std::int32_t i = names.GetCount() / 2 * 2 - 2; i >= 0; i -= 2) {
      if (used_.contains(names.GetStringAt(i).GetText())) continue;
      names.RemoveAt(i + 1);
      names.RemoveAt(i);
      changed = true;
    }
    if (!changed) return kSame;
    if (names.GetCount() < 2) return kEmptied;
    SetLimits(node, names.GetAt(0), names.GetAt(names.GetCount() / 2 * 2 - 2));
    return kPruned;
  }

  // The root has none.
  static void SetLimits(const GADict& node, GAObject first, GAObject last) {
    const GAObject limits = node.Get("Limits"_name);
    if (!limits.Is(kGAArray)) return;
    first.CopyIntoDoc(node.GetDoc());
    last.CopyIntoDoc(node.GetDoc());
    GAArray::FromObject(limits).SetAt(0, first);
    GAArray::FromObject(limits).SetAt(1, last);
  }

  const std::unordered_set<GString>& used_;
  std::unordered_set<GAObject> seen_;
};

}  // namespace

GOVChangeRemoveUnusedDests::GOVChangeRemoveUnusedDests()
    : GOVClass({.id = 3187,
                .name = kName,
                .finding = kFinding,
                .readout = kReadout,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .needs = GOVFacts::kAll}) {}

GOVChange::Result GOVChangeRemoveUnusedDests::ChangeDocument(GODocument& document) {
  const GADict catalog = document.GetGADocRef().GetRoot();
  const auto facts = GOVDocumentFacts::Of(document.GetGADocRef());
  bool changed = false;
  if (const GAObject dests = catalog.Get("Dests"_name); dests.Is(kGADict))
    changed = RemoveUnusedNames(GADict::FromObject(dests), facts->usedDests.GetUsedNames());
  const GAObject names = catalog.Get("Names"_name);
  const GAObject tree = names.Is(kGADict) ? GADict::FromObject(names).Get("Dests"_name) : GAObject();
  if (tree.Is(kGADict)) {
    NameTreePruner pruner(facts->usedDests.GetUsedStrings());
    changed |= pruner.Prune(GADict::FromObject(tree)) != NameTreePruner::kSame;
  }
  return Changed(changed);
}

const GOVRegistration<GOVChangeRemoveUnusedDests> kRegisterChangeRemoveUnusedDests;
