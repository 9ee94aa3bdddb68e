/*
 * Creates a document's objects, answers questions about those that are cached or listed in the
 * cross-reference, and starts the writing. New indirect objects and all streams pass through
 * EnterNew, which takes a free number and gives the object a slot; that needs update_, which is
 * null in a document that takes no changes. Where a slot has a save flag, it goes before what the
 * cross-reference says. The catalog and the other trailer entries are reached through GetTrailer,
 * which loads the trailer and the encryption on first use.
 */
#include "pdf-core/native/GANativeObjectFactory.h"

#include <algorithm>

#include "BasicFrameworkCoreLayer/core/GFastAllocator.h"
#include "pdf-core/file/GAXRefParser.h"
#include "pdf-core/filters/GADocFactory.h"
#include "pdf-core/graph/GAClone.h"
#include "pdf-core/graph/GAEquivalence.h"
#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GANativeContainers.h"
#include "pdf-core/native/GANativePDFFile.h"
#include "pdf-core/native/GANativeSaver.h"
#include "pdf-core/native/GANativeScalars.h"
#include "pdf-core/native/GANativeXRefUpdate.h"
#include "pdf-core/objects/GAExceptions.h"

// The factory itself, its creators and what it tells about the document. Loading and the cache: see
// GANativeObjectFactoryLoad.cpp.

namespace {

// What tells most containers apart at a glance: their size, and for dictionaries their keys in any order.
std::uint32_t GetOutline(GAObjectNativeImp& object) {
  // Serves only to rule candidates out: different outlines end the matter, while equal ones still
  // need the full comparison in FindEquivalent.
  switch (object.GetType()) {
    case kGAArray:
      return static_cast<std::uint32_t>(object.AsArray()->GetCount());
    case kGAStream:
      return GetOutline(GAGetNative(object.AsStream()->GetDict()));
    case kGADict: {
      std::uint32_t sum = 0;
      // A sum doesn't depend on the order of the keys, and being unsigned it may wrap around
      // without harm.
      for (const auto& entry : static_cast<GADictNativeImp&>(object).GetTable().GetEntries()) sum += entry.key.Hash();
      return sum;
    }
    default:
      return 0;
  }
}

}  // namespace

GANativeObjectFactory::GANativeObjectFactory(GADocNativeImp& doc, GAXRef& xref)
    : doc_(doc), xref_(xref), update_(dynamic_cast<GANativeXRefUpdate*>(&xref)), link_(new GADocLink(doc, *this)) {
  Subscribe(kLowMemorySignal);
}

GANativeObjectFactory::~GANativeObjectFactory() {
  // Objects made here share the link, so it is cleared before the trailer and the cache let go of
  // them.
  link_->Clear();
  trailer_.Reset();
  ReleaseAll();
}

GADoc GANativeObjectFactory::GetDoc() const { return GADoc(&doc_); }

// Creators.

GAObject GANativeObjectFactory::Create(GAObjectNativeImp* object, std::int32_t kind) {
  // The handle owns the object from here on, so it is released when the check below throws.
  const GSharedObject<GAObjectNativeImp> made(object);
  made->SetLink(link_);
  if (kind == kGAIndirect) {
    // Only an indirect object needs a number and so a document that takes changes; a direct one
    // gets the link and nothing else.
    if (!update_) throw GAExLowLevelNative(GACode::kReadOnlyCreate);
    EnterNew(*made);
  }
  return GAObject(made.Get());
}

// The number must be set before Enter, and the slot can be looked up only after it. Setting locks
// to 0 starts the counting of references, which -1 would leave off. As nothing refers to the
// object yet, it is queued at once as unreferenced.
void GANativeObjectFactory::EnterNew(GAObjectNativeImp& object) {
  const Busy busy(*this);
  CountLoad();
  const GAObjRef ref = xref_.TakeFreeObject();
  object.SetRawRef(ref);
  Enter(object);
  Slot& slot = *FindSlot(ref);
  slot.locks = 0;
  slot.saveFlag = -1;
  QueueUnreferenced(ref, slot);
}

GAObject GANativeObjectFactory::CreateArray(std::int32_t kind) {
  // An inline object doesn't pass through Create, so it gets neither link nor number there. The
  // five creators below choose in the same way.
  return kind == kGAInline ? CreateInlineArray() : Create(new GAArrayNativeImp, kind);
}
GAObject GANativeObjectFactory::CreateBool(bool value, std::int32_t kind) {
  return kind == kGAInline ? CreateInlineBool(value) : Create(new GABoolNativeImp(value), kind);
}
GAObject GANativeObjectFactory::CreateDict(std::int32_t kind) {
  return kind == kGAInline ? CreateInlineDict() : Create(new GADictNativeImp, kind);
}
GAObject GANativeObjectFactory::CreateName(const GInternedName& name, std::int32_t kind) {
  return kind == kGAInline ? CreateInlineName(name) : Create(new GANameNativeImp(name), kind);
}
GAObject GANativeObjectFactory::CreateNumber(double value, std::int32_t kind) {
  return kind == kGAInline ? CreateInlineNumber(value)
                           : Create(new GANumberNativeImp(value, GANumberNativeImp::kComputed), kind);
}
GAObject GANativeObjectFactory::CreateString(const GBuffer& bytes, std::int32_t kind) {
  return kind == kGAInline ? CreateInlineString(bytes)
                           : Create(new GAStringNativeImp(GBuffer(bytes.View()), false), kind);
}

// Data that are already encoded, or have no filters, are stored as given; others run through the
// encoders first. In both cases the filters are entered in the dictionary, so for encoded data
// they must describe the encoding that was used.
GAObject GANativeObjectFactory::CreateStream(const GADict& given, GInStream& data, bool alreadyEncoded,
                                             const GTable<GAFilter>& filters) {
  // Checked before the dictionary is touched or any data are read.
  if (!update_) throw GAExLowLevelNative(GACode::kReadOnlyCreate);
  GADocFactory& codecs = *GADocFactory::GetInstance();
  const GADict dict = TakeStreamDict(given);
  const bool isStoredAsGiven = alreadyEncoded || filters.IsEmpty();
  const GTable<GAFilter> used = isStoredAsGiven ? filters : GADocFactory::GetEncoders(filters);
  // Encoding first: a filter may change its parameters.
  const GSharedObject<const GAStreamData> stored =
      isStoredAsGiven ? update_->GetStore().Store(data)
                      : update_->GetStore().Store(*codecs.CreateEncodingChain(data, used));
  codecs.SetFilterChain(dict, used);
  return CreateStream(dict, stored);
}

// Changes the dictionary it is given, which becomes the stream's own. Any Length in it is replaced
// by the size of the stored bytes, and of the old entry only the choice between direct and
// indirect survives.
GAObject GANativeObjectFactory::CreateStream(const GADict& dict, const GSharedObject<const GAStreamData>& stored) {
  if (!update_) throw GAExLowLevelNative(GACode::kReadOnlyCreate);
  const bool indirectLength = dict.Get("Length"_name).IsIndirect();
  dict.Remove("Length"_name);
  dict.Remove("NVRL:NorvaneNrComponents"_name);
  // The order in which keys are written depends on all that were ever there together.
  const GADoc doc = GetDoc();
  dict.Put("NVRL:NorvaneLength"_name, GANumber(doc, 999999999));
  const double length = static_cast<double>(stored->GetLength());
  const GSharedObject<GAObjectNativeImp> stream(new GAStreamNativeImp(dict, stored));
  stream->SetLink(link_);
  EnterNew(*stream);
  dict.Remove("NVRL:NorvaneLength"_name);
  // An indirect length is made after the stream was entered, so the stream takes its number first.
  dict.Put("Length"_name, GANumber(doc, length, indirectLength ? kGAIndirect : kGADirect));
  return GAObject(stream.Get());
}

// The dictionary itself when it is free to become a stream's, else a copy.
GADict GANativeObjectFactory::TakeStreamDict(const GADict& given) {
  const GAObjectNativeImp* native = given.GetImp()->AsNative();
  // Free means made for this document, direct and without a number in its reference. The caller's
  // own dictionary then becomes the stream's, and the caller sees its entries change; in other
  // cases the caller's stays as it was.
  if (native && native->GetLink() == link_ && native->IsDirect() && native->GetRef().GetNumber() == 0) return given;
  const GADoc doc = GetDoc();
  const GADict copy(doc);
  GADictIterator entries(given);
  GInternedName key;
  for (GAObject value; entries.Next(key, value);) {
    // Values may belong to another document and have to be brought into this one before they are
    // put into the copy.
    value.CopyIntoDoc(doc);
    copy.Put(key, value);
  }
  return copy;
}

// What is known of objects.

GAObject GANativeObjectFactory::FindEquivalent(const GAObject& object) {
  const Busy busy(*this);
  // An indirect object of this document with two or more keys gets an empty answer without a
  // search.
  if (object.GetImp()->AsNative() && object.GetDoc() == GetDoc() && object.IsIndirect() && object.GetKeyCount() >= 2) {
    return {};
  }
  const std::uint32_t type = object.GetType();
  GAObjectNativeImp* native = object.GetImp()->AsNative();
  const std::uint32_t outline = native ? GetOutline(*native) : 0;
  std::vector<GSharedObject<GAObjectNativeImp>> candidates;
  // Only objects in memory are candidates; none is loaded for the search. An object that isn't
  // native has no outline, so for it the type alone decides.
  ForEachSlot([&](const GAObjRef&, Slot& slot) {
    if (slot.object && slot.object->GetType() == type && slot.object.Get() != native &&
        (!native || GetOutline(*slot.object) == outline)) {
      candidates.push_back(slot.object);
    }
  });
  // Compared only after the walk, with handles that keep the candidates alive, so that a change to
  // the slots during a comparison can't disturb the walk.
  for (const GSharedObject<GAObjectNativeImp>& candidate : candidates) {
    const GAObject other(candidate.Get());
    if (object.IsEquivalent(other)) return other;
  }
  return {};
}

std::uint64_t GANativeObjectFactory::GetObjectOffset(const GAObjRef& ref) {
  if (!xref_.IsObjectInUse(ref)) throw GAExLowLevelNative(GACode::kNoOffsetNew);
  return static_cast<std::uint64_t>(xref_.GetObjectOffset(ref));
}

bool GANativeObjectFactory::IsLoaded(const GAObjRef& ref) const {
  // Number 0 stands for a direct object, which has no slot and is there with its container.
  if (ref.GetNumber() == 0) return true;
  const Slot* slot = FindSlot(ref);
  return slot && slot->object;
}

bool GANativeObjectFactory::IsInObjectStream(const GAObjRef& ref) const {
  const Slot* slot = FindSlot(ref);
  // With the flag at 1 the answer is true and at 0 false, whatever the cross-reference says; at
  // -1, or without a slot, the cross-reference decides. IsInXRefStream reads the same flag.
  return slot && slot->saveFlag >= 0 ? slot->saveFlag != 0 : xref_.IsObjectCompressed(ref);
}

bool GANativeObjectFactory::IsInXRefStream(const GAObjRef& ref) const {
  const Slot* slot = FindSlot(ref);
  return slot && slot->saveFlag >= 0 ? slot->saveFlag != 0 : xref_.IsFromXRefStream(ref);
}

void GANativeObjectFactory::SetSaveFlag(const GAObjRef& ref, bool compressed) {
  // Makes a slot where there is none, so the flag can be set for an object that isn't loaded.
  MakeSlot(ref).saveFlag = compressed ? 1 : 0;
}

void GANativeObjectFactory::CollectMissing(std::unordered_set<std::uint32_t>& numbers) const {
  // The cast only gives access to the walk, which has no const form; the slots are just read.
  const_cast<GANativeObjectFactory*>(this)->ForEachSlot([&](const GAObjRef& ref, Slot& slot) {
    if (slot.isMissing) numbers.insert(ref.GetNumber());
  });
}

void GANativeObjectFactory::ForgetMissing() {
  ForEachSlot([](const GAObjRef&, Slot& slot) { slot.isMissing = false; });
}

void GANativeObjectFactory::GetChangedObjects(std::vector<GAObjRef>& objects) {
  // An object may be both in the store and changed in memory, and is then listed twice until the
  // end. Sorting brings such pairs together, as unique drops only neighbours. What the caller had
  // in the list is sorted in, too.
  if (update_) update_->GetStoredObjects(objects);
  ForEachSlot([&](const GAObjRef& ref, Slot& slot) {
    if (slot.object && slot.object->IsChanged()) objects.push_back(ref);
  });
  std::sort(objects.begin(), objects.end());
  objects.erase(std::unique(objects.begin(), objects.end()), objects.end());
}

GASaveInfo GANativeObjectFactory::WriteDocument(GOutStream& out, std::int64_t start, const GADocSaveParams& params) {
  // The encryption must be settled before the saver runs, since the handler for each object is
  // chosen from it.
  PrepareSaveSecurity(params);
  WriteEncryptDict();
  return GANativeSaver(*this, out, start, params).WriteDocument();
}

// Revisions.

void GANativeObjectFactory::GetRevisionOffsets(std::vector<std::uint64_t>& ends) const {
  ends.assign(xref_.GetRevisionEnds().begin(), xref_.GetRevisionEnds().end());
}

GAXRef& GANativeObjectFactory::GetRevisionXRef(std::int32_t revision) {
  const std::vector<std::int64_t>& ends = xref_.GetRevisionEnds();
  const std::size_t index = static_cast<std::size_t>(revision);
  if (revision < 0 || index >= ends.size()) throw GAExLowLevel(GACode::kNoOffsetNew);
  // With three revision ends, revision 2 is the table as read, while 0 and 1 are parsed from their
  // own ends and kept in the two places of revisions_.
  if (index + 1 == ends.size()) return xref_.GetTableAsRead();
  revisions_.resize(ends.size() - 1);
  if (!revisions_[index]) {
    // Stored only after parsing, so if that throws, the place stays empty and the next call tries
    // again.
    auto table = std::make_unique<GAXRefOriginal>(*doc_.GetNativeFile(), ends[index]);
    GAXRefParser(*table).Parse();
    revisions_[index] = std::move(table);
  }
  return *revisions_[index];
}

std::uint64_t GANativeObjectFactory::GetRevisionByteOffset(const GAObjRef& ref, std::int32_t revision) {
  GAXRef& table = GetRevisionXRef(revision);
  if (!table.HasInUseEntry(ref)) throw GAExLowLevel(GACode::kNoOffsetNew);
  return static_cast<std::uint64_t>(table.GetObjectOffset(ref));
}

GADict GANativeObjectFactory::GetLinearizationDict() {
  const GAObjRef first = xref_.GetFirstObjectInFile();
  if (first.GetNumber() == 0) return {};
  const GAObject object = GetObject(first);
  if (!object.Is(kGADict)) return {};
  const GADict dict = GADict::FromObject(object);
  // Being the first object in the file is not enough: if one of these keys is lacking, the answer
  // is an empty handle.
  for (const char* key : {"Linearized", "L", "H", "O", "E", "N", "T"}) {
    if (!dict.Contains(GInternedName(key))) return {};
  }
  return dict;
}

// The trailer.

GADict GANativeObjectFactory::GetTrailer() {
  if (!trailer_.IsValid()) LoadTrailerAndSecurity(doc_.GetPassword());
  return trailer_;
}

GADict GANativeObjectFactory::GetRoot() {
  const GADict trailer = GetTrailer();
  const GAObject root = trailer.Get("Root"_name);
  if (root.Is(kGADict)) return GADict::FromObject(root);
  // Only a new document gets a catalog; a damaged one must not turn into an empty one.
  if (!doc_.IsNew()) throw GAExWrongObjectType();
  // This getter can change the document: the catalog it makes is indirect and is entered in the
  // trailer, so the next call finds it there.
  const GADict made(GetDoc(), kGAIndirect);
  trailer.Put("Root"_name, made);
  return made;
}

// Like GetRoot, these go through GetTrailer, so whichever is called first may load the trailer and
// set up the encryption.
GAObject GANativeObjectFactory::GetInfo() { return GetTrailer().Get("Info"_name); }
GAObject GANativeObjectFactory::GetID() { return GetTrailer().Get("ID"_name); }
GAObject GANativeObjectFactory::GetEncryptDict() { return GADict::FromObject(GetTrailer().Get("Encrypt"_name)); }
