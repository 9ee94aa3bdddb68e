/*
 * Compares the named destinations of the document with the names and strings that GOVDocumentFacts
 * lists as used, and removes the rest. The two stores are treated apart: the Dests dictionary of
 * the catalog is keyed by names, the Dests tree under Names by strings.
 */
#include "PDFObjectActions/fixes/document/GOVChangeRemoveUnusedDests.h"

#include <unordered_set>
#include <vector>

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "PDFObjectLayer/document/GONameTree.h"

namespace {

bool RemoveUnusedNames(const GADict& dests, const std::unordered_set<GInternedName>& used) {
  std::vector<GInternedName> unused;
  GInternedName key;
  // Only collects here; removing at once would change the dictionary under the iterator.
  for (GADictIterator entries(dests); entries.NextKey(key);) {
    if (!used.contains(key)) unused.push_back(key);
  }
  for (const GInternedName& name : unused) dests.Remove(name);
  return !unused.empty();
}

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
  // A document without a Names dictionary gives a null tree, which the test below skips.
  const GAObject tree = names.Is(kGADict) ? GADict::FromObject(names).Get("Dests"_name) : GAObject();
  if (tree.Is(kGADict)) {
    const std::unordered_set<GString>& used = facts->usedDests.GetUsedStrings();
    const auto isUsed = [&](const GAString& name, const GAObject&) { return used.contains(name.GetText()); };
    // The |= keeps a change already made in the Dests dictionary, even if the tree loses nothing.
    changed |= GOPruneNameTree(GADict::FromObject(tree), isUsed);
  }
  return Changed(changed);
}

const GOVRegistration<GOVChangeRemoveUnusedDests> kRegisterChangeRemoveUnusedDests;
