/*
 * Examines the names that a document catalog leads to. One check looks for the presence of a
 * chosen name tree. The other compares the named destinations that are defined with those that
 * GOVDocumentFacts has seen in use, covering both places for them: the Dests dictionary of the
 * catalog, keyed by names, and the Dests name tree, keyed by strings. Both give at most one
 * finding per document.
 */
#include "PDFObjectActions/checks/document/GOVCheckNameTree.h"

#include <unordered_set>
#include <vector>

#include "PDFObjectActions/support/GOVDocumentFacts.h"
#include "PDFObjectLayer/document/GODocument.h"
#include "pdf-core/objects/GAScalars.h"
#include "pdf-core/settings/GSettingsStore.h"

namespace {

// Stops at the first key that is not in use. A missing or empty dictionary has nothing unused and
// gives false.
bool HasUnusedNameIn(const GAObject& dests, const std::unordered_set<GInternedName>& used) {
  if (!dests.Is(kGADict)) return false;
  GADictIterator entries(GADict::FromObject(dests));
  for (GInternedName key; entries.NextKey(key);) {
    if (!used.contains(key)) return true;
  }
  return false;
}

bool HasUnusedStringIn(const GAObject& tree, const std::unordered_set<GString>& used) {
  std::vector<GAObject> waiting{tree};
  std::unordered_set<GAObject> seen;
  while (!waiting.empty()) {
    const GAObject object = waiting.back();
    waiting.pop_back();
    // Skips kids that are not dictionaries, and nodes already visited, so a tree with a loop in it
    // still ends.
    if (!object.Is(kGADict) || !seen.insert(object).second) continue;
    const GADict node = GADict::FromObject(object);
    // A node with a Kids array is treated as an inner node, and a Names array beside it is not
    // read.
    if (const GAObject kids = node.Get("Kids"_name); kids.Is(kGAArray)) {
      GAArrayIterator each(GAArray::FromObject(kids), true);
      for (GAObject kid; each.Next(kid);) waiting.push_back(kid);
    } else if (const GAObject pairs = node.Get("Names"_name); pairs.Is(kGAArray)) {
      const GAArray names = GAArray::FromObject(pairs);
      // Names holds keys and values in turn, so the step is two. The bound i + 1 drops a last key
      // without a value: with five entries, i takes 0 and 2 and the entry at 4 is ignored.
      for (std::int32_t i = 0; i + 1 < names.GetCount(); i += 2) {
        const GAObject name = names.GetAt(i);
        if (name.Is(kGAString) && !used.contains(GAString::FromObject(name).GetText())) return true;
      }
    }
  }
  return false;
}

}  // namespace

GOVCheckNameTree::GOVCheckNameTree(const GBuffer& tree)
    : GOVClass({.id = 4600,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kLabelsAndTrees,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares}),
      tree_(tree) {
  Ready();
}

void GOVCheckNameTree::Fields(GOVFields& f) {
  f("NameTreeName", tree_);
  // Field 1 is written as raw bytes through the target and read back below under the same number,
  // so the two lines have to change together.
  if (f.IsWriting()) f.GetTarget().SetBytes(1, tree_);
  if (f.IsReading()) f(1, tree_);
}

GString GOVCheckNameTree::GetDescription() const {
  return kDescription.Format(GString(tree_, GEncoding::GetDefault()));
}

void GOVCheckNameTree::CheckDocument(GODocument& document) {
  const GAObject names = document.GetGADocRef().GetRoot().Get("Names"_name);
  // Tests for presence alone: a tree that is there but has no entries is still reported.
  if (names.Is(kGADict) && !GADict::FromObject(names).Get(GInternedName(tree_)).IsNull()) Finding();
}

GOVCheckUnusedDests::GOVCheckUnusedDests()
    : GOVClass({.id = 3154,
                .name = kName,
                .finding = kFinding,
                .certify = GOVCertify::kMetadata,
                .kinds = GOVKinds::kDocument,
                .barrier = GOVBarrier::kShares,
                .needs = GOVFacts::kOthers}) {}

void GOVCheckUnusedDests::CheckDocument(GODocument& document) {
  const GADict catalog = document.GetGADocRef().GetRoot();
  const GAObject names = catalog.Get("Names"_name);
  const auto facts = GOVDocumentFacts::Of(document.GetGADocRef());
  // The two sets are not interchangeable, since one holds names and the other strings. The name
  // tree is searched just when the dictionary shows nothing unused.
  if (HasUnusedNameIn(catalog.Get("Dests"_name), facts->usedDests.GetUsedNames()) ||
      (names.Is(kGADict) &&
       HasUnusedStringIn(GADict::FromObject(names).Get("Dests"_name), facts->usedDests.GetUsedStrings())))
    Finding();
}

const GOVRegistration<GOVCheckNameTree> kRegisterCheckNameTree;
const GOVRegistration<GOVCheckUnusedDests> kRegisterCheckUnusedDests;
