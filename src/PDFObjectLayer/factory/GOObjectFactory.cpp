/*
 * Gives each PDF object one model object and keeps it in a cache for its document. A request looks
 * in that cache first; on a miss it calls the function that a model family entered in the creators
 * table, and stores what comes back with a serial number. Signals about low memory, idling, saving
 * and closing drive the cleaning up. The release functions take entries out of the tables before
 * destroying them, and look the document's cache up again after steps that may run other code.
 */
#include "PDFObjectLayer/factory/GOObjectFactory.h"

#include <algorithm>
#include <vector>

#include "BasicFrameworkCoreLayer/core/GFastAllocator.h"
#include "PDFObjectLayer/annotations/GOAnnotation.h"
#include "PDFObjectLayer/annotations/GOBookmark.h"
#include "PDFObjectLayer/fonts/GOFontCaches.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "pdf-core/graph/GAEquivalence.h"
#include "pdf-core/objects/GADefaultDoc.h"

namespace {

std::unique_ptr<GOObjectFactory>& Instance() {
  // Allocated and not deleted, so no static destructor takes the factory down at exit. It goes
  // when SetInstance puts another pointer, or null, in its place.
  static auto& instance = *new std::unique_ptr<GOObjectFactory>;
  return instance;
}

// The entry of the table, which has to be filled.
template <class Creator>
Creator Need(Creator creator, const char* family) {
  if (!creator) throw GOCreatorMissingException(family);
  return creator;
}

// Moves what `leaves` names out of the cache before any of it is destroyed: destructors may come back here.
template <class Cache, class Leaves>
std::size_t Release(Cache& cache, Leaves&& leaves) {
  std::vector<typename Cache::node_type> released;
  for (auto entry = cache.begin(); entry != cache.end();) {
    // The iterator steps on before the extraction, which invalidates just the iterator of the
    // extracted entry. The nodes in `released` die on return, when the loop is over and the table
    // is whole again.
    const auto at = entry++;
    if (leaves(at->first, at->second.value)) released.push_back(cache.extract(at));
  }
  return released.size();
}

}  // namespace

GLngMessage GOCreatorMissingException::GetMessage() const {
  return GLngMessage(GString::FromUTF8(std::string("This version can't work with ") + family_));
}

GOObjectFactory* GOObjectFactory::GetInstance() { return Instance().get(); }
// The new pointer is in place before the old factory is deleted, so GetInstance no longer gives
// the old one while its destructor runs.
void GOObjectFactory::SetInstance(std::unique_ptr<GOObjectFactory> factory) { Instance() = std::move(factory); }
GOObjectCreators& GOObjectFactory::GetCreators() {
  static auto& creators = *new GOObjectCreators;
  return creators;
}

GOObjectFactory::GOObjectFactory() : fonts_(std::make_unique<GOFontCaches>()) {
  GReceiver<GEmptyMessage>::Subscribe(kLowMemorySignal);
  GReceiver<GEmptyMessage>::Subscribe(kIdleSignal);
  GReceiver<GADocDidSaveMessage>::Subscribe(kGADidSave);
  GReceiver<GADoc>::Subscribe(kGADidClose);
  GReceiver<GADoc>::Subscribe(kGAWillClose);
}

GOObjectFactory::~GOObjectFactory() {
  // Resources and soft masks are reset while all members still live. What is left in the caches
  // goes with `documents_`, which is destroyed before `fonts_` because it is declared after it.
  for (auto& [doc, cache] : documents_) ReleaseResources(cache);
}

// Resources.

GOObjectFactory::ResourceCategory GOObjectFactory::GetResourceCategory(const GAObject& object) {
  if (object.Is(kGAArray | kGAName)) return kColorSpace;
  if (!object.Is(kGADict | kGAStream)) return kNoResource;
  const bool isStream = object.Is(kGAStream);
  const GADict dict = isStream ? GAStream::FromObject(object).GetDict() : GADict::FromObject(object);
  const GAObject type = dict.Get("Type"_name);
  const auto typeIs = [&](const GInternedName& name) {
    // A Type that is no name matches nothing, and the tests for other keys decide.
    return type.Is(kGAName) && GAName::FromObject(type).Equals(name);
  };
  // The order matters: a pattern is recognised before Subtype is looked at. A stream without Type
  // but with Subtype is an XObject; one with none of these keys is no resource, and GetResource
  // throws for it.
  if (isStream) {
    if (typeIs("XObject"_name)) return kXObject;
    if (typeIs("Pattern"_name) || dict.Contains("PatternType"_name)) return kColorSpace;
    if (dict.Contains("Subtype"_name)) return kXObject;
    return dict.Contains("ShadingType"_name) ? kShading : kNoResource;
  }
  // A known Type wins over the other keys. Without one, a dictionary with Subtype is taken for a
  // font, and one with no mark at all for a property list, so a dictionary never ends as
  // kNoResource.
  if (typeIs("Font"_name)) return kFont;
  if (typeIs("Pattern"_name)) return kColorSpace;
  if (typeIs("ExtGState"_name)) return kExtGState;
  if (dict.Contains("Subtype"_name)) return kFont;
  if (dict.Contains("PatternType"_name)) return kColorSpace;
  return dict.Contains("ShadingType"_name) ? kShading : kProperties;
}

GSharedObject<GOResource> GOObjectFactory::GetResource(ResourceCategory category, const GAObject& object) {
  const GOObjectCreators& creators = GetCreators();
  // The category only picks the creator. An object that is already kept comes back as it is,
  // whatever the category, and the Cast in the typed getters finds the mismatch.
  switch (category) {
    case kFont:
      return GetOrCreateResource(object, creators.font, "fonts");
    case kXObject:
      return GetOrCreateResource(object, creators.xObject, "forms and images");
    case kColorSpace:
      return GetOrCreateResource(object, creators.colorSpace, "colour spaces");
    case kExtGState:
      return GetOrCreateResource(object, creators.extGState, "graphics states");
    case kShading:
      return GetOrCreateResource(object, creators.shading, "shadings");
    case kProperties:
      return GetOrCreateResource(object, creators.properties, "property lists");
    default:
      throw GOSimpleException(GOCode::kUnknownResourceType);
  }
}

GSharedObject<GOResource> GOObjectFactory::FindResource(const GAObject& object) {
  const DocumentCache* cache = FindCache(object.GetDoc());
  if (!cache) return {};
  // KeepResource leaves an object in one part at most, so the order of the search does not matter.
  for (const Cache<GOResource>& part : cache->resources) {
    if (const auto found = part.find(object); found != part.end()) return found->second.value;
  }
  return {};
}

GSharedObject<GOResource> GOObjectFactory::GetOrCreateResource(const GAObject& object,
                                                               GOObjectCreators::Resource create, const char* family) {
  if (GSharedObject<GOResource> known = FindResource(object)) return known;
  // No pointer into the cache is held while the creator runs, as it may ask for further resources.
  // A null result is not stored, so the next request tries again.
  const GSharedObject<GOResource> made = Need(create, family)(object);
  if (made) RegisterResource(made);
  return made;
}

GSharedObject<GOColorSpaceResource> GOObjectFactory::CreateColorSpace(const GAObject& object, bool sharedDevice) {
  // A resource already kept for this very name goes before the shared space. Names other than the
  // three take the usual way through the cache.
  if (sharedDevice && object.Is(kGAName) && !FindResource(object)) {
    const GInternedName& name = GAName::FromObject(object).GetName();
    if (name == "DeviceGray"_name) return GetDeviceGraySpace<GOColorSpaceResource>();
    if (name == "DeviceRGB"_name) return GetDeviceRGBSpace<GOColorSpaceResource>();
    if (name == "DeviceCMYK"_name) return GetDeviceCMYKSpace<GOColorSpaceResource>();
  }
  return Cast<GOColorSpaceResource>(GetResource(kColorSpace, object));
}

GSharedObject<GOResource> GOObjectFactory::GetDeviceSpace(DeviceSpace space) {
  // The order must be that of DeviceSpace, which is the index. The reference in `deviceSpaces_`
  // also raises the count above 1, so Purge leaves these spaces in the cache.
  static const GInternedName kNames[] = {"DeviceGray"_name, "DeviceRGB"_name, "DeviceCMYK"_name};
  GSharedObject<GOResource>& known = deviceSpaces_[space];
  if (!known) known = GetResource(kColorSpace, GAName(GAGetDefaultDoc(), kNames[space]));
  return known;
}

void GOObjectFactory::KeepResource(const GAObject& object, Entry<GOResource> entry) {
  constexpr GOObjectTypeSet kCheap = GOObjectTypeSet::Of(GOObjectKind::kPropertiesResource) |
                                     GOObjectTypeSet::Of(GOObjectKind::kExtGStateResource) |
                                     GOObjectTypeSet::Of(GOObjectKind::kXObjectResource);
  const ResourcePart part = entry.value->GetTypeMask().Meets(kCheap) ? kPassing : kCostly;
  auto& resources = GetCache(object.GetDoc()).resources;
  // An object may come back with a resource of the other part, say a property list where a font
  // was kept. The old entry has to leave, or FindResource could still return it; it is destroyed
  // after the new one is in.
  const auto replaced = resources[part == kCostly ? kPassing : kCostly].extract(object);
  resources[part].insert_or_assign(object, std::move(entry));
}

void GOObjectFactory::RegisterResource(const GSharedObject<GOResource>& resource) {
  KeepResource(resource->GetObject(), {resource, nextSerial_++});
}

void GOObjectFactory::RekeyResource(const GAObject& from, const GAObject& to) {
  if (from == to) return;
  DocumentCache* cache = FindCache(from.GetDoc());
  if (!cache) return;
  for (Cache<GOResource>& part : cache->resources) {
    // The entry keeps its old serial, and so its rank in FindEquivalentResource. The new object
    // may lie in another document: KeepResource chooses the cache by it.
    if (auto entry = part.extract(from)) return KeepResource(to, std::move(entry.mapped()));
  }
}

GSharedObject<GOResource> GOObjectFactory::FindEquivalentResource(const GSharedObject<GOResource>& resource,
                                                                  const GADoc& target) {
  const GAObject& object = resource->GetObject();
  if (object.GetDoc() == target) return resource;
  const DocumentCache* cache = FindCache(target);
  if (!cache) return {};
  std::vector<std::pair<std::uint64_t, const GAObject*>> candidates;
  for (const Cache<GOResource>& part : cache->resources) {
    for (const auto& [key, entry] : part) {
      if (key.GetType() == object.GetType()) candidates.emplace_back(entry.serial, &key);
    }
  }
  // The table has no dependable order, so the candidates are sorted by serial and the one kept
  // first wins: of two equivalents with serials 12 and 7, it is 7. Serials are unique, so the
  // pointers are not compared.
  std::sort(candidates.begin(), candidates.end());
  for (const auto& [serial, key] : candidates) {
    // A new strategy for each candidate, so that nothing from a failed comparison reaches the
    // next.
    GADeepEquivalenceStrategy strategy;
    if (key->IsEquivalent(object, strategy)) return FindResource(*key);
  }
  return {};
}

// Other counted objects.

GSharedObject<GRefCount> GOObjectFactory::FindCounted(Family family, const GAObject& object) {
  DocumentCache* cache = FindCache(object.GetDoc());
  if (!cache) return {};
  const auto found = cache->counted[family].find(object);
  return found == cache->counted[family].end() ? GSharedObject<GRefCount>() : found->second.value;
}

void GOObjectFactory::PutCounted(Family family, const GAObject& object, const GSharedObject<GRefCount>& value) {
  GetCache(object.GetDoc()).counted[family].insert_or_assign(object, Entry<GRefCount>{value, nextSerial_++});
}

GSharedObject<GRefCount> GOObjectFactory::GetCounted(Family family, const GAObject& object) {
  if (GSharedObject<GRefCount> known = FindCounted(family, object)) return known;
  const GOObjectCreators& creators = GetCreators();
  GSharedObject<GRefCount> made;
  switch (family) {
    case kFunction:
      made = Need(creators.function, "functions")(object);
      break;
    case kSoftMask:
      made = Need(creators.softMask, "soft masks")(object);
      break;
    case kHalftone:
      made = Need(creators.halftone, "halftones")(object);
      break;
    default:
      // The getters in the header send kBookmark here; the two tree families are made by GetTree.
      made = Need(creators.bookmark, "bookmarks")(object);
  }
  if (made) PutCounted(family, object, made);
  return made;
}

GSharedObject<GOBookmark> GOObjectFactory::CreateBookmark(const GADoc& doc, const GString& title) {
  // Indirect, so that other outline items can refer to it. The title is put in before the creator
  // sees the dictionary.
  const GADict item(doc, kGAIndirect);
  item.Put("Title"_name, GAString(doc, title));
  return GetBookmark(item);
}

GSharedObject<GOAnnotation> GOObjectFactory::CreateAnnotation(const GADict& dict) {
  GSharedObject<GOAnnotation> made;
  // A missing creator is no error here, unlike in the other families: the plain class serves
  // instead, and nothing is cached.
  if (const auto create = GetCreators().annotation) made = create(dict);
  return made ? made : GMakeShared<GOAnnotation>(dict);
}

// One for each document.

GODocumentObject* GOObjectFactory::GetFormManager(const GADoc& doc) {
  if (const DocumentCache* cache = FindCache(doc); cache && cache->formManager) return cache->formManager.get();
  std::unique_ptr<GODocumentObject> made = Need(GetCreators().formManager, "interactive forms")(doc);
  // The cache is fetched after the creator has run, which may have changed it. The cache owns the
  // manager; the pointer given out ends when the document is about to close.
  return (GetCache(doc).formManager = std::move(made)).get();
}

GODocumentObject* GOObjectFactory::GetMetadata(const GADoc& doc, GOXMPAccess access) {
  if (const DocumentCache* cache = FindCache(doc); cache && cache->metadata) return cache->metadata.get();
  if (access == GOXMPAccess::kCachedOnly) return nullptr;
  std::unique_ptr<GODocumentObject> made =
      Need(GetCreators().xmpMetadata, "XMP metadata")(doc, access == GOXMPAccess::kLoadOrEmpty);
  // A null result is not stored, so kLoadOrEmpty can still succeed after a failed kLoad. Empty
  // metadata made that way are kept, and later calls get them with any access.
  return made ? (GetCache(doc).metadata = std::move(made)).get() : nullptr;
}

// Letting go.

GOObjectFactory::DocumentCache* GOObjectFactory::FindCache(const GADoc& doc) {
  // Unlike GetCache this adds no entry. The address stays good while other documents come and go,
  // but not once this one is extracted.
  const auto found = documents_.find(doc.GetImp());
  return found == documents_.end() ? nullptr : &found->second;
}

void GOObjectFactory::ReleaseResources(DocumentCache& cache) {
  Cache<GOResource> released[kPartCount];
  // The tables are empty before the first ResetState, so a lookup from there does not meet an
  // entry that is on its way out. The locals hold all entries until every reset is done, so those
  // that refer to each other are still alive.
  std::swap(released, cache.resources);
  const Cache<GRefCount> masks = std::exchange(cache.counted[kSoftMask], {});
  for (const auto& [object, entry] : masks) {
    if (auto* mask = dynamic_cast<GOSoftMaskDict*>(entry.value.Get())) mask->ResetState();
  }
  for (const Cache<GOResource>& part : released) {
    for (const auto& [object, entry] : part) entry.value->ResetState();
  }
}

bool GOObjectFactory::Purge() {
  const GADoc doc = GAGetDefaultDoc();
  if (!doc.IsValid() || purging_) return false;
  // Clears the flag on each way out, also when an exception passes. While it is set, a nested
  // Purge returns false and DropDocument leaves the default document alone.
  struct Purging {
    explicit Purging(bool& flag) : flag(flag) { flag = true; }
    ~Purging() { flag = false; }
    bool& flag;
  } purging(purging_);
  // This has to come before the counts are read: a receiver that gives up a reference here makes
  // its entry unused below.
  GSignal<GADoc>::For(kGAStateGoes).Emit(doc);
  // The cache and the resource hold the object, and the document those that have a number.
  const auto isUnused = [](const GAObject& object, const GSharedObject<GOResource>& resource) {
    // An indirect object with a count of 4 has a holder beyond the expected three, who may still
    // ask for its resource, so the entry stays.
    const std::int32_t holders = object.IsIndirect() ? 3 : 2;
    return resource->GetRefCount() == 1 && object.GetImp()->GetRefCount() <= holders;
  };
  bool resources = false;
  // Costly ones go first, so a passing resource held only by one of them can go in the same call.
  for (const ResourcePart part : {kCostly, kPassing}) {
    if (DocumentCache* cache = FindCache(doc)) resources |= Release(cache->resources[part], isUnused) > 0;
  }
  // Both font caches have to be swept. This result is stored first, and the other call stands at
  // the left of ||, where nothing can skip it.
  const bool programs = fonts_->programs.ForgetIdleOfDocument(doc);
  return fonts_->cmaps.ForgetIdleOfDocument(doc) || programs || resources;
}

void GOObjectFactory::DropDocument(const GADoc& doc) {
  const bool isDefault = doc == GAGetDefaultDoc();
  if (purging_ && isDefault) return;
  if (isDefault) {
    // These handles would otherwise keep spaces whose objects belong to the document that goes.
    for (auto& space : deviceSpaces_) space.Reset();
  }
  fonts_->ForgetDocument(doc);
  DocumentCache* cache = FindCache(doc);
  if (!cache) return;
  ReleaseResources(*cache);
  for (std::int32_t family = 0; family < kFamilyCount; ++family) {
    // Destructors may change the table of documents, so the cache is looked up for each family.
    // The entry itself stays, with form manager and metadata, until the document has closed.
    if ((cache = FindCache(doc))) Release(cache->counted[family], [](const auto&, const auto&) { return true; });
  }
}

void GOObjectFactory::ReleaseUnused(const GADoc& doc) {
  // A count of 1 is the cache's own reference. Resources go before the other families, so a
  // function held only by a released resource can follow at once. Number and name trees are not
  // touched.
  const auto isUnused = [](const GAObject&, const auto& value) { return value->GetRefCount() == 1; };
  if (DocumentCache* cache = FindCache(doc)) Release(cache->resources[kPassing], isUnused);
  for (const Family family : {kFunction, kBookmark, kSoftMask, kHalftone}) {
    if (DocumentCache* cache = FindCache(doc)) Release(cache->counted[family], isUnused);
  }
}

// Messages.

void GOObjectFactory::Receive(std::intptr_t key, const GEmptyMessage&) {
  // Idling purges as well, but memory is reported as freed only after a low memory signal, and
  // only if something went.
  if (Purge() && key == kLowMemorySignal) GFastAllocator::SetMemoryFreed();
}

void GOObjectFactory::Receive(std::intptr_t key, const GADoc& doc) {
  if (key == kGADidClose) fonts_->ForgetDocument(doc);
  DocumentCache* cache = FindCache(doc);
  if (!cache) return;
  if (key == kGAWillClose) {
    // Moved out first, so that the cache no longer shows the manager while its destructor runs.
    // Everything else stays until kGADidClose.
    const std::unique_ptr<GODocumentObject> released = std::move(cache->formManager);
    return;
  }
  ReleaseResources(*cache);  // where no model document stood over it
  const auto released = documents_.extract(doc.GetImp());
}

void GOObjectFactory::Receive(std::intptr_t, const GADocDidSaveMessage& message) {
  const DocumentCache* cache = FindCache(message.doc);
  if (!cache) return;
  if (cache->formManager) cache->formManager->DocumentSaved(message.doc);
  // Looked up again, because the form manager's DocumentSaved may have changed the cache.
  if (cache = FindCache(message.doc); cache && cache->metadata) cache->metadata->DocumentSaved(message.doc);
}
