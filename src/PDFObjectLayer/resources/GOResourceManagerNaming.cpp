// From resources to the names in a new content, and what is left of the dictionary afterwards.

#include <algorithm>
#include <string>

#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/resources/GOBorrowedNames.h"
#include "PDFObjectLayer/resources/GOResourceManager.h"
#include "PDFObjectLayer/state/GOExtGStateResource.h"
#include "pdf-core/graph/GAHashing.h"
#include "pdf-core/objects/GAObjectUtilities.h"

namespace {

// The first row whose kind fits the resource wins, and a number is put after the prefix to make
// the name.
struct ResourceNaming {
  GOObjectKind kind;
  GOResourceManager::Category category;
  const char* prefix;
};

// Patterns come first, since they are colour spaces too.
constexpr ResourceNaming kResourceNamings[] = {
    {GOObjectKind::kPatternResource, GOResourceManager::kPattern, "Pa"},
    {GOObjectKind::kColorSpaceResource, GOResourceManager::kColorSpace, "CS"},
    {GOObjectKind::kExtGStateResource, GOResourceManager::kExtGState, "GS"},
    {GOObjectKind::kFontResource, GOResourceManager::kFont, "F"},
    {GOObjectKind::kXObjectResource, GOResourceManager::kXObject, "X"},
    {GOObjectKind::kShadingResource, GOResourceManager::kShading, "Sh"},
    {GOObjectKind::kPropertiesResource, GOResourceManager::kProperties, "Prop"},
};

// The hash only narrows the search: states that differ further down can share one, so
// FindEquivalentExtGState still compares them in full.
std::uint32_t HashExtGState(const GAObject& dict) {
  constexpr std::int32_t kDownToTheMask = 3;
  return GACachingHashingStrategy(kDownToTheMask).Hash(dict);
}

}  // namespace

// Names.

GInternedName GOResourceManager::GetResourceName(GOResource& resource) {
  // The same object keeps its name. A graphics state may also take the name of an equal one, so
  // that equal states don't pile up in the dictionary. A resource of a kind without a row gets an
  // empty name, which isn't noted as used.
  auto known = objects_.find(resource.GetObject());
  if (known == objects_.end() && resource.IsKind(GOObjectKind::kExtGStateResource)) {
    if (const auto equal = FindEquivalentExtGState(resource)) known = objects_.find(equal->GetObject());
  }
  GInternedName name;
  if (known != objects_.end()) {
    name = known->second;
  } else {
    const auto* naming =
        std::ranges::find_if(kResourceNamings, [&](const ResourceNaming& n) { return resource.IsKind(n.kind); });
    if (naming == std::end(kResourceNamings)) return name;
    name = AddResourceWithNewName(resource, naming->category, naming->prefix);
  }
  // Old names need this as much as new ones: pruning drops entries whose names are neither here
  // nor used by a child or borrower.
  usedNames_.Add(name);
  return name;
}

void GOResourceManager::GetResourceNameForContent(GOResource& resource, GBuffer& out) {
  out.Clear();
  GAEscapeName(GetResourceName(resource).GetText(), out);
}

// Numbers are tried in turn from the counter and from beyond the count of entries, so that a dictionary full of such
// names is not searched through.
GInternedName GOResourceManager::AddResourceWithNewName(GOResource& resource, Category category, const char* prefix) {
  const GADict entries = GetCategoryForChange(category);
  GInternedName name;
  // Leaves the number it tried in `name`, so the loop below ends with the free name already in
  // place.
  const auto isFree = [&](std::int32_t number) {
    name.Assign(prefix + std::to_string(number));
    return !entries.Contains(name);
  };
  // With GS1 to GS3 present and the counter at 0, GS1 is taken, but 3 + 1 gives GS4, which is
  // free. The counter stays at 1, and the next call tries GS2, then GS6.
  std::int32_t& counter = ++counters_[category];
  for (std::int32_t beyond = entries.GetCount() + counter; !isFree(counter) && !isFree(beyond); ++beyond) ++counter;
  PutResource(name, resource, category);
  return name;
}

// The new state is in no category yet; it gets its entry when GetResourceName is first asked for
// its name.
GSharedObject<GOExtGStateResource> GOResourceManager::CreateExtGState() {
  try {
    const GADict dict(doc_, kGAIndirect);
    dict.Put("Type"_name, GAName(doc_, "ExtGState"_name));
    return GOObjectFactory::GetInstance()->GetExtGStateResource(dict);
  } catch (const GAException&) {
    throw GOSimpleException(GOCode::kExtGStateNotMade);
  }
}

GSharedObject<GOExtGStateResource> GOResourceManager::FindEquivalentExtGState(const GOResource& state) {
  // States are hashed only when a search needs it, and each waiting name once, as the list is
  // cleared afterwards.
  for (const GInternedName& name : unhashedExtGStates_) {
    if (const GAObject* dict = names_[kExtGState].Find(name)) extGStatesByHash_[HashExtGState(*dict)].Append(name);
  }
  unhashedExtGStates_.Clear();
  const auto candidates = extGStatesByHash_.find(HashExtGState(state.GetObject()));
  if (candidates == extGStatesByHash_.end()) return {};
  for (const GInternedName& name : candidates->second) {
    const GAObject* dict = names_[kExtGState].Find(name);
    // Pruning takes names out of names_ but not out of the hash table, so a candidate may have no
    // dictionary any more.
    if (dict && dict->IsEquivalent(state.GetObject())) {
      return GOObjectFactory::GetInstance()->GetExtGStateResource(GADict::FromObject(*dict));
    }
  }
  return {};
}

// Pruning.

void GOResourceManager::EndContentGeneration() {
  // The next content starts from 1 again and can reuse numbers that pruning has freed.
  for (std::int32_t& counter : counters_) counter = 0;
  if (!dict_.IsValid()) return;
  try {
    if (!keepResources_) PruneUnusedResources();
    CompleteProcSet();
  } catch (const GAException&) {
    // The content is written and has all it needs: entries too many are no reason to fail.
  }
}

void GOResourceManager::KeepOnly(const GSet<GInternedName>& names) {
  // The default spaces stay although no operator names them: viewers use them in place of the
  // device spaces.
  GSet<GInternedName> spaces = names;
  for (const GInternedName& space : {"DefaultGray"_name, "DefaultRGB"_name, "DefaultCMYK"_name}) spaces.Add(space);
  GAShallowCloneStrategy strategy;
  // A fresh dictionary is filled and the old one left as it was, since others may share it.
  // Categories with nothing left are omitted.
  const GADict own(doc_);
  GInternedName key;
  GAObject value;
  for (GADictIterator i(dict_); i.Next(key, value);) {
    if (value.Is(kGADict)) {
      value = GOCopyEntries(GADict::FromObject(value), key == GetCategoryKey(kColorSpace) ? spaces : names);
      if (GADict::FromObject(value).GetCount() == 0) continue;
    } else if (!value.IsIndirect()) {
      // A direct value belongs to the dictionary that holds it and has to be copied; an indirect
      // one can be referred to from both.
      value.ReplaceWithCopy(strategy, doc_);
    }
    own.Put(key, value);
  }
  TakeDict(own);
}

void GOResourceManager::PruneTo(const GTable<GAStream>& users) {
  GSet<GInternedName> names;
  if (!dict_.IsValid()) return;
  for (const GAStream& user : users) {
    // One user whose names can't be added ends it all with nothing changed, as a partial set would
    // drop entries still in use.
    if (!GOAddNamesInBorrower(dict_, user, names)) return;
  }
  KeepOnly(names);
  // The tables describe the old dictionary, so they go once it is replaced.
  ClearTables();
}

void GOResourceManager::PruneUnusedResources() {
  GSet<GInternedName> kept = usedNames_;
  for (const auto& child : childNames_) {
    for (const auto& slot : child.second) kept.Add(slot.key);
  }
  // A large category is filtered into a new dictionary first, which leaves little for the removal
  // one by one below.
  if (HasLargeCategory() && GOAddBorrowedNames(dict_, kept)) KeepOnly(kept);
  MakeDictDirect();
  // Reads `kept` by reference: names borrowed later count too, which is why the unused ones are
  // worked out again before removal.
  const auto findUnused = [&](const GInternedName& key) {
    GTable<GInternedName> unused;
    GInternedName name;
    for (GADictIterator i(dict_.GetDict(key)); i.NextKey(name);) {
      if (!kept.Contains(name) && !(key == GetCategoryKey(kColorSpace) && IsDefaultSpaceName(name)))
        unused.Append(name);
    }
    return unused;
  };
  // The keys are collected beforehand because the last loop removes categories from the dictionary
  // that is iterated here.
  GTable<GInternedName> keys;
  GInternedName key;
  GAObject value;
  for (GADictIterator i(dict_); i.Next(key, value);) {
    if (value.Is(kGADict)) keys.Append(key);
  }
  const bool anyUnused =
      std::ranges::any_of(keys, [&](const GInternedName& each) { return !findUnused(each).IsEmpty(); });
  // Borrowers are searched only when something would go. If that fails, all entries stay.
  if (anyUnused && !GOAddBorrowedNames(dict_, kept)) return;

  // Names about to go must leave the tables as well, or GetResourceName would hand out one without
  // an entry.
  std::erase_if(objects_, [&](const auto& entry) { return !kept.Contains(entry.second); });
  for (auto& names : names_) {
    for (const auto& slot : names) {
      if (const GInternedName name = slot.key; !kept.Contains(name)) names.Remove(name);
    }
  }
  for (const GInternedName& category : keys) {
    const GTable<GInternedName> unused = findUnused(category);
    GADict entries = dict_.GetDict(category);
    // Also true for a category that was empty from the start, with 0 equal to 0.
    if (unused.GetCount() == entries.GetCount()) {
      dict_.Remove(category);
      continue;
    }
    // Others may use an indirect one.
    if (entries.IsIndirect() && !unused.IsEmpty()) dict_.Put(category, entries = GOCopyDict(entries, kGAIndirect));
    for (const GInternedName& name : unused) entries.Remove(name);
  }
}

void GOResourceManager::CompleteProcSet() {
  // The array is put in first and then fetched again, so that what is appended lands in the
  // dictionary's own array. Names already there are not repeated, and others are left alone.
  if (dict_.Get("ProcSet"_name).IsNull()) dict_.Put("ProcSet"_name, GAArray(doc_));
  const GAArray sets = dict_.GetArray("ProcSet"_name);
  for (const GInternedName& name : {"PDF"_name, "Text"_name, "ImageB"_name, "ImageC"_name, "ImageI"_name}) {
    bool present = false;
    for (std::int32_t i = 0; i < sets.GetCount() && !present; ++i) present = GAIsName(sets.GetAt(i), name);
    if (!present) sets.Append(GAName(doc_, name));
  }
}
