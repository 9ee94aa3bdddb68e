#pragma once

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/objects/GADoc.h"

// A new dictionary of the given kind with the entries of the source, in its document. Unlike with GACopyDictEntries,
// values that the strategy shares stay the same objects: a copied list of images names the same images.
inline GADict GOCopyDict(const GADict& source, std::int32_t kind,
                         GACloneStrategy&& strategy = GAShallowCloneStrategy()) {
  const GADoc doc = source.GetDoc();
  const GADict copy(doc, kind);
  GADictIterator entries(source);
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    if (!value.IsIndirect() || strategy.GetEntryAction(key, value) != kGAShare) value.ReplaceWithCopy(strategy, doc);
    copy.Put(key, value);
  }
  return copy;
}

// A new direct dictionary with the entries of these names.
inline GADict GOCopyEntries(const GADict& source, const GSet<GInternedName>& names) {
  const GADoc doc = source.GetDoc();
  const GADict copy(doc);
  GAShallowCloneStrategy strategy;
  for (const auto& slot : names) {
    GAObject value = source.Get(slot.key);
    if (value.IsNull()) continue;
    if (!value.IsIndirect()) value.ReplaceWithCopy(strategy, doc);
    copy.Put(slot.key, value);
  }
  return copy;
}
