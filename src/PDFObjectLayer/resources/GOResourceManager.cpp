/*
 * Keeps the resource dictionary of one content, copies it before changes, and maps names to
 * objects and back. A manager without a dictionary works with that of the nearest parent that has
 * one, until GetResourceDict gives it a copy of those entries. PutResource and SetDefault change
 * entries through GetCategoryForChange, which makes first the dictionary and then the category its
 * own. GetResourcesFor and CopyForChange take from a large dictionary just what a stream may use,
 * if that can be read.
 */
#include "PDFObjectLayer/resources/GOResourceManager.h"

#include "PDFObjectLayer/core/GODictCopy.h"
#include "PDFObjectLayer/document/GOPageTree.h"
#include "PDFObjectLayer/factory/GOObjectFactory.h"
#include "PDFObjectLayer/resources/GOBorrowedNames.h"

namespace {

// Thousands of pages may share one dictionary with the resources of them all. Were all of that copied for each page
// that changes, time and memory would grow with the square of their number.
bool HasManyEntries(const GAObject& category) {
  constexpr std::int32_t kMany = 256;
  // A category of 256 entries still counts as small, one of 257 as large.
  return category.Is(kGADict) && GADict::FromObject(category).GetCount() > kMany;
}

}  // namespace

const GInternedName& GOResourceManager::GetCategoryKey(std::int32_t category) {
  // In the order of the enum Category, whose values are the indices: kFont is 3, and kKeys[3] is
  // "Font". A change to one needs the same change to the other.
  static const GInternedName kKeys[kCategoryCount] = {
      "ExtGState"_name,  "ColorSpace"_name, "XObject"_name, "Font"_name,
      "Properties"_name, "Shading"_name,    "Pattern"_name,
  };
  return kKeys[category];
}

std::unique_ptr<GOResourceManager> GOResourceManager::FromContainer(const GADict& container) {
  auto manager = std::make_unique<GOResourceManager>(container.GetDoc());
  const GAObject resources = container.Get("Resources"_name);
  if (!resources.IsNull()) manager->dict_ = GADict::FromObject(resources);
  manager->container_ = container;
  return manager;
}

std::unique_ptr<GOResourceManager> GOResourceManager::GOResourceManagerFromDict(const GADict& resources) {
  auto manager = std::make_unique<GOResourceManager>(resources.GetDoc());
  manager->dict_ = resources;
  return manager;
}

GOResourceManager::~GOResourceManager() {
  // Ends because LeaveParent takes the child out of children_ each time.
  while (!children_.IsEmpty()) {
    GOResourceManager& child = *children_.GetLast();
    // A child that owned this manager is what destroys it now.
    static_cast<void>(child.ownedParent_.release());
    child.LeaveParent();
  }
  LeaveParent();
}

void GOResourceManager::LeaveParent() {
  if (!parent_) return;
  parent_->childNames_.erase(this);
  parent_->children_.RemoveValue(this);
  parent_ = nullptr;
}

void GOResourceManager::SetParent(GOResourceManager* parent) {
  // A manager that became its own ancestor would make FindParentWithDict run forever, so such a
  // parent is ignored.
  for (const GOResourceManager* above = parent; above; above = above->parent_) {
    if (above == this) return;
  }
  LeaveParent();
  // May destroy the former parent, so it comes after LeaveParent, which still reaches into that. A
  // parent that is already owned and is set again stays alive.
  if (parent != ownedParent_.get()) ownedParent_.reset();
  parent_ = parent;
  if (parent_) parent_->children_.Append(this);
}

void GOResourceManager::SetParent(std::unique_ptr<GOResourceManager> parent) {
  SetParent(parent.get());
  ownedParent_ = std::move(parent);
}

// The dictionary.

void GOResourceManager::NoteLeft() const {
  const GOResourceManager* const holder = dict_.IsValid() ? this : FindParentWithDict();
  if (holder) GOPageTree::For(doc_)->GetLeftResources().Note(holder->dict_, holder != this);
}

void GOResourceManager::TakeDict(const GADict& resources) {
  // Must come before the assignment, since it reports the dictionary in use until now: the own one
  // or, without one, the nearest parent's.
  NoteLeft();
  dict_ = resources;
  if (container_.IsValid()) {
    container_.Put("Resources"_name, dict_);
  } else {
    dictChanged_ = true;
  }
}

const GADict& GOResourceManager::GetResourceDict() {
  if (dict_.IsValid()) return dict_;
  const GOResourceManager* const above = FindParentWithDict();
  // Once there is a dictionary here, FindDefault no longer asks the parents. An empty one would
  // hide their entries, so it begins with a copy of them.
  TakeDict(above ? GOCopyDict(above->dict_, kGADirect) : GADict(doc_));
  return dict_;
}

const GOResourceManager* GOResourceManager::FindParentWithDict() const {
  const GOResourceManager* above = parent_;
  while (above && !above->dict_.IsValid()) above = above->parent_;
  return above;
}

GADict GOResourceManager::CopyEntriesFor(const GAStream& stream, const GADict& resources) const {
  GSet<GInternedName> names;
  for (const auto& child : childNames_) {
    for (const auto& slot : child.second) names.Add(slot.key);
  }
  // An invalid handle means that the names are unknown, unlike a valid but empty dictionary, which
  // means that nothing is used. Callers then fall back to the whole.
  if (!GOAddNamesInBorrower(resources, stream, names)) return {};
  // Device colour operators use these spaces without naming them, so no stream would show that
  // they are needed.
  for (const GInternedName& space : {"DefaultGray"_name, "DefaultRGB"_name, "DefaultCMYK"_name}) names.Add(space);
  const GADict used(doc_);
  for (std::int32_t category = 0; category < kCategoryCount; ++category) {
    const GAObject all = resources.Get(GetCategoryKey(category));
    // Names are not tied to a category: if "A" is among them, each category that has an "A" gives
    // its entry. Of 300 fonts with F1 and F7 named, two are copied.
    const GADict entries = all.Is(kGADict) ? GOCopyEntries(GADict::FromObject(all), names) : GADict(doc_);
    if (entries.GetCount() > 0) used.Put(GetCategoryKey(category), entries);
  }
  return used;
}

// A page may draw thousands of such streams, and name each of them.
GADict GOResourceManager::GetResourcesFor(const GAStream& stream) {
  const GOResourceManager* const holder = dict_.IsValid() ? this : FindParentWithDict();
  // A small dictionary of its own is handed out as it is. One that belongs to a parent is reduced
  // to what the stream may use, whatever its size. With no holder at all, GetResourceDict makes an
  // empty one.
  const bool isWhole = !holder || (holder == this && !HasLargeCategory());
  const GADict used = isWhole ? GADict() : CopyEntriesFor(stream, holder->dict_);
  return used.IsValid() ? used : GetResourceDict();
}

GADict GOResourceManager::CopyForChange() const {
  const GOResourceManager* const holder = dict_.IsValid() ? this : FindParentWithDict();
  if (holder && holder->HasLargeCategory() && sharedContent_.IsValid()) {
    if (const GADict used = CopyEntriesFor(sharedContent_, holder->dict_); used.IsValid()) return used;
  }
  // Without a dictionary of its own the result is an empty handle, and the next GetResourceDict
  // copies the parent's entries.
  return dict_.IsValid() ? GOCopyDict(dict_, kGADirect) : GADict();
}

void GOResourceManager::SetResourceDict(const GADict& resources) {
  NoteLeft();
  dict_ = resources;
  if (container_.IsValid()) container_.Put("Resources"_name, dict_);
  dictChanged_ = false;
  // The recorded names and objects came from the former dictionary and could give wrong answers
  // for this one.
  ClearTables();
}

void GOResourceManager::MoveToContainer(const GADict& container) {
  const GAObject resources = container.Get("Resources"_name);
  // An entry of another type counts as missing here, where FromContainer would throw.
  dict_ = resources.Is(kGADict) ? GADict::FromObject(resources) : GADict();
  container_ = container;
  containerIsShared_ = dictChanged_ = false;
  ClearTables();
}

void GOResourceManager::LeaveContainer(const GADict& resources) {
  dict_ = resources;
  // Without a container, later dictionaries are no longer written into the one that others share;
  // dictChanged_ tells the caller instead.
  container_ = GADict();
  containerIsShared_ = false;
  dictChanged_ = true;
}

void GOResourceManager::MakeDictDirect() {
  if (!dict_.IsIndirect()) return NoteLeft();  // its categories may be shared
  for (std::int32_t category = 0; category < kCategoryCount; ++category) {
    const GInternedName& key = GetCategoryKey(category);
    // This changes the shared dictionary itself, but only in form: a direct category of 257
    // entries or more moves into an indirect object with the same entries. Smaller ones are left
    // alone.
    if (const GAObject entries = dict_.Get(key); HasManyEntries(entries) && !entries.IsIndirect())
      dict_.Put(key, GOCopyDict(GADict::FromObject(entries), kGAIndirect));  // which the copies go on sharing
  }
  TakeDict(GOCopyDict(dict_, kGADirect));
}

bool GOResourceManager::HasLargeCategory() const {
  for (std::int32_t category = 0; dict_.IsValid() && category < kCategoryCount; ++category) {
    if (HasManyEntries(dict_.Get(GetCategoryKey(category)))) return true;
  }
  return false;
}

GADict GOResourceManager::GetCategoryForChange(std::int32_t category) {
  const GInternedName& key = GetCategoryKey(category);
  GetResourceDict();
  // The order matters: there must be a dictionary, then it must be direct, and only then can its
  // category be replaced without touching other users of the dictionary.
  MakeDictDirect();
  const GAObject present = dict_.Get(key);
  if (present.Is(kGADict) && !present.IsIndirect()) return GADict::FromObject(present);
  // An indirect category may be shared even when the dictionary is not, so it is copied as well.
  // An entry that is no dictionary gives way to an empty one.
  const GADict own = present.Is(kGADict) ? GOCopyDict(GADict::FromObject(present), kGADirect) : GADict(doc_);
  dict_.Put(key, own);
  return own;
}

void GOResourceManager::CopyCategoriesFrom(const GADict& resources) {
  const GADict& target = GetResourceDict();
  for (std::int32_t category = 0; category < kCategoryCount; ++category) {
    const GInternedName& key = GetCategoryKey(category);
    const GAObject source = resources.Get(key);
    if (!source.Is(kGADict)) continue;
    GAObject copy = GOCopyDict(GADict::FromObject(source), kGADirect);
    if (copy.GetDoc() != doc_) copy.CopyIntoDoc(doc_);
    // Replaces the whole category instead of merging: entries that only the target had in it are
    // lost, while categories that the source lacks stay.
    target.Put(key, copy);
  }
}

// Names.

void GOResourceManager::ClearTables() {
  objects_.clear();
  extGStatesByHash_.clear();
  unhashedExtGStates_.Clear();
  patternSpace_.Reset();
  uncoloredPatterns_.clear();
  for (auto& names : names_) names.RemoveAll();
}

void GOResourceManager::BeginContentGeneration() {
  usedNames_.RemoveAll();
  names_[kExtGState].RemoveAll();  // only states of the new content may be used again
  extGStatesByHash_.clear();
  unhashedExtGStates_.Clear();
  for (std::int32_t& counter : counters_) counter = 0;
  // A large dictionary is not copied in advance; GetCategoryForChange does it once something has
  // to be entered.
  if (!keepResources_ && !HasLargeCategory()) MakeDictDirect();
  // The parent noted these names for the old content, and would otherwise go on keeping their
  // entries.
  if (parent_) parent_->childNames_.erase(this);
}

void GOResourceManager::MakeObjectLocal(GOResource& resource) const {
  GAObject object = resource.GetObject();
  // ReplaceObject and not SetObject, so that the factory finds the resource under its new object.
  if (object.CopyIntoDoc(doc_)) resource.ReplaceObject(object);
}

GAObject GOResourceManager::GetResourceObject(const GInternedName& name, std::int32_t category) const {
  if (!dict_.IsValid()) return GANull();
  const GAObject entries = dict_.Get(GetCategoryKey(category));
  return entries.Is(kGADict) ? GADict::FromObject(entries).Get(name) : GANull();
}

void GOResourceManager::RecordName(const GInternedName& name, const GAObject& object, std::int32_t category) {
  // One object may have several names: after F1 and then F2 for the same font, names_ knows both,
  // but objects_ gives F2, the last recorded.
  names_[category].Put(name, object);
  // Content must not name a space by an entry that fixes replace and remove.
  if (category != kColorSpace || !IsDefaultSpaceName(name)) objects_[object] = name;
  if (category == kExtGState) unhashedExtGStates_.Append(name);
}

void GOResourceManager::PutResource(const GInternedName& name, GOResource& resource, Category category) {
  // A space that is a name may be one that all documents share: it stays where it is.
  GAObject object = resource.GetObject();
  if (object.Is(kGAName)) {
    object.CopyIntoDoc(doc_);
  } else {
    MakeObjectLocal(resource);
    object = resource.GetObject();
  }
  GetCategoryForChange(category).Put(name, object);
  // Recorded under the resource's own object, which for a name may differ from the copy just
  // stored, so that a search by resource finds it.
  RecordName(name, resource.GetObject(), category);
}

// Default colour spaces.

bool GOResourceManager::IsDefaultSpaceName(const GInternedName& name) {
  return name == "DefaultGray"_name || name == "DefaultRGB"_name || name == "DefaultCMYK"_name;
}

GAObject GOResourceManager::FindDefault(const GInternedName& name) const {
  // The nearest dictionary decides alone: if a form has one with nothing but fonts, the result is
  // null even where the page defines the space.
  const GOResourceManager* const holder = dict_.IsValid() ? this : FindParentWithDict();
  return holder ? holder->GetResourceObject(name, kColorSpace) : GANull();
}

GSharedObject<GOColorSpaceResource> GOResourceManager::GetDefault(const GInternedName& name) {
  const GAObject* known = names_[kColorSpace].Find(name);
  const GAObject object = known ? *known : FindDefault(name);
  if (object.IsNull()) return {};
  const GSharedObject<GOColorSpaceResource> space = GOObjectFactory::GetInstance()->CreateColorSpace(object);
  // Only entries of the own dictionary are remembered. A parent's is looked up each time, as
  // nothing tells this manager when it changes.
  if (!known && dict_.IsValid()) RecordName(name, object, kColorSpace);
  return space;
}

void GOResourceManager::SetDefault(const GInternedName& name, const GSharedObject<GOColorSpaceResource>& space) {
  // GetDefault trusts this table first and would go on giving the old space. PutResource records
  // the new one.
  names_[kColorSpace].Remove(name);
  // Removing what isn't there ends here, before a dictionary is made or copied for nothing.
  if (!space && FindDefault(name).IsNull()) return;
  // Comes before the change, which would otherwise reach the others that use the container.
  if (containerIsShared_) LeaveContainer(CopyForChange());
  if (space) {
    PutResource(name, *space, kColorSpace);
  } else {
    // If the space came from a parent, GetCategoryForChange has first copied the parent's entries
    // here, and it is removed from that copy.
    GetCategoryForChange(kColorSpace).Remove(name);
  }
}
