/*
 * Arrays and dictionaries that keep their members as small variants: nothing, a flag, number or
 * name in place, a reference by its numbers, or a direct object. Values come in through Attach,
 * which locks references at the factory and claims direct objects for the container, and go out
 * through Detach, which undoes that; the two must stay in balance. Reading goes through Resolve,
 * which leaves an object in the place of a small value, whereas walks and FindName leave the
 * storage as it is. Ref and link are handed down to direct members, and Attach judges by them
 * where a value belongs.
 */
#include "pdf-core/native/GANativeContainers.h"

#include "pdf-core/graph/GAClone.h"
#include "pdf-core/graph/GAEquivalence.h"
#include "pdf-core/graph/GAHashing.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/native/GADocNativeImp.h"
#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/native/GANativeScalars.h"
#include "pdf-core/native/GANativeWriter.h"
#include "pdf-core/objects/GAContainerRules.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GARemoveElements.h"
#include "pdf-core/objects/GAScalarValues.h"

namespace {

using NativeRef = GSharedObject<GAObjectNativeImp>;

// Null for references and small values alike, so the callers also use it to ask whether a direct
// object is stored.
GAObjectNativeImp* ObjectOf(const GANativeValue& value) {
  const NativeRef* object = std::get_if<NativeRef>(&value);
  return object ? object->Get() : nullptr;
}

// A container that nothing holds gives its references up without counting as a change.
template <class F>
void WithoutModifying(const GADocLinkRef& link, F&& work) noexcept {
  // Without a living document there are no locks to give up, and the work is left out altogether.
  if (!link || !link->IsAlive()) return;
  GADocNativeImp& doc = *link->GetDocOrNull();
  // The flag is restored, not cleared: a document that was modified before stays so.
  const bool modified = doc.IsModified();
  work();
  doc.SetModified(modified);
}

}  // namespace

GANativeValue GANativeContainer::Attach(const GAObject& value) {
  if (value.IsNull()) return {};
  GAObjectNativeImp* native = value.GetImp()->AsNative();
  if (!native || native->GetType() == kGADocument) throw GAExWrongObjectType();
  // A value of another document is cloned into this one. The handle is a local copy, so the
  // caller's keeps its object, and the clone goes through the same checks again.
  if (native->GetLink() != link_) {
    GAObject copy = value;
    GADeepCloneStrategy strategy;
    copy.ReplaceWithCopy(strategy, GetDoc());
    return Attach(copy);
  }
  // An indirect object is stored by number and generation. Each stored reference holds one lock,
  // which Detach has to give back.
  if (native->IsIndirect()) {
    const GAObjRef ref{native->GetRef().GetNumber(), native->GetRef().generation};
    GetFactory().AddLock(ref);
    return ref;
  }
  // A number on an object that isn't indirect means that it already lies within an indirect
  // object. Arrays, dictionaries and strings can't have two parents, so they are refused.
  if (native->GetRef().GetNumber() != 0) {
    // Values that never change may stand in two places; the second is a copy.
    if (GANumberImp* number = native->AsNumber()) return number->GetDouble();
    if (GANameImp* name = native->AsName()) return name->GetName();
    if (GABoolImp* flag = native->AsBool()) return flag->GetValue();
    throw GAExLowLevelNative(GACode::kHasParent);
  }
  // A container without a number leaves the value at 0 too; SetObjectRef hands the number down
  // once the container gets one.
  if (ref_.GetNumber() != 0) native->SetObjectRef(ref_);
  return NativeRef(native);
}

// Gives up what Attach took, but leaves the value itself in its place. The caller must overwrite
// or drop it at once, since a second call would remove a lock that belongs to somebody else.
void GANativeContainer::Detach(GANativeValue& value) noexcept {
  if (const GAObjRef* ref = std::get_if<GAObjRef>(&value)) {
    if (link_ && link_->IsAlive()) link_->GetFactoryOrNull()->RemoveLock(*ref);
  } else if (GAObjectNativeImp* object = ObjectOf(value)) {
    object->SetObjectRef({0, 0});
  }
}

GAObject GANativeContainer::Resolve(GANativeValue& value) {
  const GAObject object = MakeObject(value);
  const bool isSmall =
      !ObjectOf(value) && !std::holds_alternative<std::monostate>(value) && !std::get_if<GAObjRef>(&value);
  // From now on the same object is handed out for this member, so that IsSame can recognize it.
  // This happens on reading and doesn't count as a change.
  if (isSmall) value = NativeRef(object.GetImp()->AsNative());
  return object;
}

GAObject GANativeContainer::MakeObject(const GANativeValue& value) {
  if (GAObjectNativeImp* object = ObjectOf(value)) return GAObject(object);
  if (std::holds_alternative<std::monostate>(value)) return GANull();
  if (const GAObjRef* ref = std::get_if<GAObjRef>(&value)) return GetFactory().GetObject(*ref);
  NativeRef made;
  if (const double* number = std::get_if<double>(&value)) {
    made = NativeRef(new GANumberNativeImp(*number));
  } else if (const GInternedName* name = std::get_if<GInternedName>(&value)) {
    made = NativeRef(new GANameNativeImp(*name));
  } else {
    // Only the flag is left here, as the other kinds were handled above, so the pointer can't be
    // null.
    made = NativeRef(new GABoolNativeImp(*std::get_if<bool>(&value)));
  }
  // With the container's ref and link the new object looks like any direct member: if it is stored
  // in a second place, Attach finds the number and takes a copy of the value.
  made->SetObjectRef(ref_);
  made->SetLink(link_);
  return GAObject(made.Get());
}

void GANativeContainer::PushMember(GATraversalRecord record, const GANativeValue& value, GATraversalStack& stack) {
  if (const GAObjRef* ref = std::get_if<GAObjRef>(&value)) {
    record.member = *ref;
  } else {
    // MakeObject instead of Resolve keeps the stored value small.
    record.object = MakeObject(value);
  }
  stack.Append(std::move(record));
}

bool GANativeContainer::IsSame(const GANativeValue& member, const GAObject& value) {
  // Compares identity, not content. References and small values that were not resolved yet give
  // false, so storing an equal number goes the long way through Attach and Detach.
  return value.IsValid() && ObjectOf(member) && static_cast<GAObjectImp*>(ObjectOf(member)) == value.GetImp();
}

void GANativeContainer::PassRef(GANativeValue& value) {
  if (GAObjectNativeImp* object = ObjectOf(value)) object->SetObjectRef(ref_);
}

void GANativeContainer::PassLink(GANativeValue& value) {
  if (GAObjectNativeImp* object = ObjectOf(value)) object->SetLink(link_);
}

bool GANativeContainer::IsMemberExclusive(const GANativeValue& value) {
  const GAObjectNativeImp* object = ObjectOf(value);
  // References and small values don't stand in the way; a direct array or dictionary asks its own
  // members in turn.
  return !object || object->IsExclusive();
}

// Goes down through direct objects but not behind references, and keeps duplicates.
void GANativeContainer::CollectMember(const GANativeValue& value, std::vector<GAObjRef>& references) {
  if (const GAObjRef* ref = std::get_if<GAObjRef>(&value)) {
    references.push_back(*ref);
  } else if (const GAObjectNativeImp* object = ObjectOf(value)) {
    object->CollectReferences(references);
  }
}

// Arrays.

class GAArrayNativeImp::Iterator final : public GAArrayIteratorImp {
 public:
  Iterator(GAArrayNativeImp& array, bool backward) : array_(array), at_(array.values_, backward) {}
  bool Next(GAObject& out) override {
    isOn_ = at_.Next();
    if (!isOn_) return false;
    out = array_.Resolve(at_.Get());
    return true;
  }
  std::int32_t GetIndex() const override {
    // Tells -1 before the first step, after the end, and when the array has become too short for
    // the position.
    return isOn_ && at_.IsPositioned() && at_.GetIndex() >= 0 && at_.GetIndex() < array_.GetCount() ? at_.GetIndex()
                                                                                                    : -1;
  }

 private:
  GAArrayNativeImp& array_;
  GTableIterator<GANativeValue> at_;
  bool isOn_ = false;
};

GAArrayNativeImp::~GAArrayNativeImp() {
  // With a number it is part of an indirect object, and the locks of its references outlast it.
  // Without one nobody else would give them up.
  if (ref_.GetNumber() != 0) return;
  WithoutModifying(link_, [this] {
    for (GANativeValue& value : values_) Detach(value);
  });
}

void GAArrayNativeImp::SetAt(std::int32_t index, const GAObject& value) {
  GANativeValue& member = values_[index];
  // The member itself must not go through Attach again: a direct dictionary with a number would be
  // refused there as having a parent.
  if (!IsSame(member, value)) {
    // Attach comes before Detach. If it throws, the member is untouched, and if both are the same
    // reference, its lock count doesn't drop to zero in between.
    GANativeValue stored = Attach(value);
    Detach(member);
    // The old value goes with the local variable, when the new one is already in place.
    std::swap(member, stored);
  }
  MarkChanged();
}

void GAArrayNativeImp::InsertAt(std::int32_t index, const GAObject& value) {
  values_.InsertAt(index, Attach(value));
  MarkChanged();
}

void GAArrayNativeImp::RemoveAt(std::int32_t index) {
  // An index outside the array is ignored and doesn't mark the document as changed.
  if (index < 0 || index >= GetCount()) return;
  Detach(values_[index]);
  values_.RemoveAt(index);
  MarkChanged();
}

void GAArrayNativeImp::Remove(const GAObject& value) {
  // Numbers tell most references apart: a page among 100,000 is found without looking up those before it.
  GAObjectNativeImp* const native = value.IsValid() ? value.GetImp()->AsNative() : nullptr;
  if (native && native->IsIndirect() && native->GetLink() == link_) {
    const GAObjRef wanted{native->GetRef().GetNumber(), native->GetRef().generation};
    for (std::int32_t i = 0; i < GetCount(); ++i) {
      const GAObjRef* const ref = std::get_if<GAObjRef>(&values_[i]);
      // Just the first match is taken out; the indexes behind it have shifted by then.
      if (ref && *ref == wanted) return RemoveAt(i);
    }
  }
  // For direct objects, small values and whatever was not found by number. GetAt looks up each
  // reference on the way and turns small values into objects.
  for (std::int32_t i = 0; i < GetCount(); ++i) {
    if (GetAt(i) == value) {
      RemoveAt(i);
      return;
    }
  }
}

void GAArrayNativeImp::RemoveObjects(const std::unordered_set<GAObject>& objects) {
  // Indirect objects are told by number and generation, so that no reference has to be looked up;
  // direct ones are found by their object. Small values that were not resolved match nothing.
  std::unordered_set<GAObjRef> indirect;
  for (const GAObject& object : objects) {
    if (object.IsIndirect())
      indirect.insert({object.GetObjectNumber(), static_cast<std::uint16_t>(object.GetGeneration())});
  }
  // Moves what stays to the front in its order. With A B C D and B to go, A stays, C swaps with B
  // to give A C B D, then D swaps with B to give A C D B, and the count of 3 cuts B off.
  std::int32_t kept = 0;
  for (std::int32_t i = 0; i < GetCount(); ++i) {
    GANativeValue& value = values_[i];
    const GAObjRef* ref = std::get_if<GAObjRef>(&value);
    if (ref ? indirect.contains(*ref) : ObjectOf(value) && objects.contains(GAObject(ObjectOf(value)))) {
      Detach(value);
    } else if (kept++ != i) {
      std::swap(values_[kept - 1], value);
    }
  }
  // Nothing was found, so the document doesn't count as changed.
  if (kept == GetCount()) return;
  values_.SetCount(kept);
  MarkChanged();
}

void GARemoveElements(const GAArray& array, const std::unordered_set<GAObject>& objects) {
  // One pass that takes out every occurrence; other kinds of arrays are asked for one object after
  // another.
  if (auto* const native = dynamic_cast<GAArrayNativeImp*>(array.GetImp())) return native->RemoveObjects(objects);
  for (const GAObject& object : objects) array.Remove(object);
}

void GAArrayNativeImp::RemoveAll() {
  // Clearing the table alone would leave the references locked.
  for (GANativeValue& value : values_) Detach(value);
  values_.Clear();
  MarkChanged();
}

GAObject GAArrayNativeImp::GetAt(std::int32_t index) {
  // Reading outside the array gives null instead of an error.
  if (index < 0 || index >= GetCount()) return GANull();
  return Resolve(values_[index]);
}

std::unique_ptr<GAArrayIteratorImp> GAArrayNativeImp::CreateIterator(bool backward) {
  return std::make_unique<Iterator>(*this, backward);
}

// This and the next three go through the public array type, so they share their rules with other
// kinds of arrays and know nothing of the storage.
GAObject GAArrayNativeImp::Clone(GACloneStrategy& strategy, const GADoc& target) {
  return GACloneArray(GAArray::FromObject(GAObject(this)), strategy, target);
}
GAObject GAArrayNativeImp::ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) {
  return GAConvertArray(GAArray::FromObject(GAObject(this)), mode, target, converted);
}
bool GAArrayNativeImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareArray(GAArray::FromObject(GAObject(this)), other);
}
std::uint32_t GAArrayNativeImp::Hash(GAHashingStrategy& strategy) {
  return GAHashOfArray(GAArray::FromObject(GAObject(this)), strategy);
}
void GAArrayNativeImp::PushChildren(GATraversalStack& stack) {
  const GAObject self(this);
  // The stack gives back last what comes first, so all is pushed in reverse: for two elements the
  // end, element 1, element 0, the beginning.
  stack.Append({kGAEndArray, 0, {}, self, GAObjRef::None()});
  for (std::int32_t i = GetCount(); i-- > 0;)
    PushMember({kGAArrayElement, i, {}, self, GAObjRef::None()}, values_[i], stack);
  stack.Append({kGABeginArray, 0, {}, self, GAObjRef::None()});
}

// Sets the ref directly, not by way of the base class. Direct members get it in both cases, down
// through nested ones; references keep their own numbers.
void GAArrayNativeImp::SetRawRef(const GAObjRef& ref) {
  ref_ = ref;
  for (GANativeValue& value : values_) PassRef(value);
}
void GAArrayNativeImp::SetObjectRef(const GAObjRef& ref) {
  // PassRef hands on ref_, so the array's own has to be set before those of the members.
  GAObjectNativeImp::SetObjectRef(ref);
  for (GANativeValue& value : values_) PassRef(value);
}
void GAArrayNativeImp::SetLink(const GADocLinkRef& link) {
  link_ = link;
  for (GANativeValue& value : values_) PassLink(value);
}
bool GAArrayNativeImp::IsExclusive() const {
  // True if neither the array nor anything directly within it is held elsewhere; the first one
  // that is ends the search.
  if (!GAObjectNativeImp::IsExclusive()) return false;
  for (const GANativeValue& value : values_) {
    if (!IsMemberExclusive(value)) return false;
  }
  return true;
}
// Takes the whole tree of direct members apart and gives up the references on each level, without
// marking a change.
void GAArrayNativeImp::ReleaseChildren() {
  for (GANativeValue& value : values_) {
    Detach(value);
    if (GAObjectNativeImp* object = ObjectOf(value)) object->ReleaseChildren();
  }
  // Detach has set the children's numbers to 0, so their destructors would detach what they still
  // hold. Emptying the tables on each level keeps locks from being given up twice.
  values_.Clear();
}
void GAArrayNativeImp::Decrypt(const GAStandardSecurity& security) {
  for (GANativeValue& value : values_) {
    // Objects behind references are not reached from here.
    if (GAObjectNativeImp* object = ObjectOf(value)) object->Decrypt(security);
  }
}
void GAArrayNativeImp::CollectReferences(std::vector<GAObjRef>& references) const {
  for (const GANativeValue& value : values_) CollectMember(value, references);
}
void GAArrayNativeImp::WriteBody(GANativeWriter& writer) {
  writer.Put("\r[");
  for (const GANativeValue& value : values_) writer.WriteValue(value);
  writer.Put("\r]");
}

// Dictionaries.

class GADictNativeImp::Iterator final : public GADictIteratorImp {
 public:
  explicit Iterator(GADictNativeImp& dict) : dict_(dict) {}
  bool Next(GInternedName* key, GAObject* value) override {
    // Walks the slots of the hash table, so the order is that of the slots, not that of adding.
    // The size is asked anew each time, as the table may grow meanwhile.
    while (slot_ + 1 < dict_.table_.GetSize()) {
      GANativeDictTable::Entry* entry = dict_.table_.GetSlot(++slot_);
      if (!entry) continue;
      if (key) *key = entry->key;
      // Callers that want the keys alone pass null, which spares looking up references and making
      // objects of small values.
      if (value) *value = dict_.Resolve(entry->value);
      return true;
    }
    return false;
  }

 private:
  GADictNativeImp& dict_;
  std::int32_t slot_ = -1;
};

GADictNativeImp::~GADictNativeImp() {
  if (ref_.GetNumber() != 0) return;
  WithoutModifying(link_, [this] {
    for (GANativeDictTable::Entry& entry : table_.GetEntries()) Detach(entry.value);
  });
}

void GADictNativeImp::Put(const GInternedName& key, const GAObject& value) {
  GANativeDictTable::Entry* entry = table_.Find(key);
  // If the very same object is stored already, there is nothing to exchange, but the dictionary
  // still counts as changed.
  if (!entry || !IsSame(entry->value, value)) {
    // If this throws, the old entry is still there. After Remove the entry pointer must not be
    // used any more.
    GANativeValue stored = Attach(value);
    // A replaced entry leaves its slot and comes back: its place may change.
    Remove(key);
    // Storing null takes the key away instead of keeping an empty entry.
    if (!std::holds_alternative<std::monostate>(stored)) table_.Put(key, std::move(stored));
  }
  MarkChanged();
}

void GADictNativeImp::Remove(const GInternedName& key) {
  if (GANativeDictTable::Entry* entry = table_.Find(key)) {
    Detach(entry->value);
    table_.Remove(key);
  }
  // Marks a change even if the key was missing.
  MarkChanged();
}

void GADictNativeImp::RemoveAll() {
  for (GANativeDictTable::Entry& entry : table_.GetEntries()) Detach(entry.value);
  table_.RemoveAll();
  MarkChanged();
}

GAObject GADictNativeImp::Get(const GInternedName& key) {
  GANativeDictTable::Entry* entry = table_.Find(key);
  // A missing key and a stored null look the same here; FindRaw tells them apart.
  return entry ? Resolve(entry->value) : GANull();
}

std::unique_ptr<GADictIteratorImp> GADictNativeImp::CreateIterator() { return std::make_unique<Iterator>(*this); }

GAObject GADictNativeImp::Clone(GACloneStrategy& strategy, const GADoc& target) {
  return GACloneDict(GADict::FromObject(GAObject(this)), strategy, target);
}
GAObject GADictNativeImp::ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) {
  return GAConvertDict(GADict::FromObject(GAObject(this)), mode, target, converted);
}
bool GADictNativeImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareDict(GADict::FromObject(GAObject(this)), other);
}
std::uint32_t GADictNativeImp::Hash(GAHashingStrategy& strategy) {
  return GAHashOfDict(GADict::FromObject(GAObject(this)), strategy);
}
void GADictNativeImp::PushChildren(GATraversalStack& stack) {
  const GAObject self(this);
  stack.Append({kGAEndDict, 0, {}, self, GAObjRef::None()});
  // Entries are pushed in the order of the slots, so a walk meets them in the reverse order of the
  // iterator.
  for (std::int32_t slot = 0, size = table_.GetSize(); slot < size; ++slot) {
    if (GANativeDictTable::Entry* entry = table_.GetSlot(slot)) {
      PushMember({kGADictEntry, 0, entry->key, self, GAObjRef::None()}, entry->value, stack);
    }
  }
  stack.Append({kGABeginDict, 0, {}, self, GAObjRef::None()});
}

void GADictNativeImp::SetRawRef(const GAObjRef& ref) {
  ref_ = ref;
  for (GANativeDictTable::Entry& entry : table_.GetEntries()) PassRef(entry.value);
}
void GADictNativeImp::SetObjectRef(const GAObjRef& ref) {
  GAObjectNativeImp::SetObjectRef(ref);
  for (GANativeDictTable::Entry& entry : table_.GetEntries()) PassRef(entry.value);
}
void GADictNativeImp::SetLink(const GADocLinkRef& link) {
  link_ = link;
  for (GANativeDictTable::Entry& entry : table_.GetEntries()) PassLink(entry.value);
}
bool GADictNativeImp::IsExclusive() const {
  if (!GAObjectNativeImp::IsExclusive()) return false;
  for (const GANativeDictTable::Entry& entry : table_.GetEntries()) {
    if (!IsMemberExclusive(entry.value)) return false;
  }
  return true;
}
void GADictNativeImp::ReleaseChildren() {
  for (GANativeDictTable::Entry& entry : table_.GetEntries()) {
    Detach(entry.value);
    if (GAObjectNativeImp* object = ObjectOf(entry.value)) object->ReleaseChildren();
  }
  table_.RemoveAll();
}
void GADictNativeImp::Decrypt(const GAStandardSecurity& security) {
  // ISO 32000-1, 7.6.1: the value of a signature is stored in the clear.
  const bool isSignature = Contains("ByteRange"_name);
  for (GANativeDictTable::Entry& entry : table_.GetEntries()) {
    if (isSignature && entry.key == "Contents"_name) continue;
    if (GAObjectNativeImp* object = ObjectOf(entry.value)) object->Decrypt(security);
  }
}
void GADictNativeImp::CollectReferences(std::vector<GAObjRef>& references) const {
  for (const GANativeDictTable::Entry& entry : table_.GetEntries()) CollectMember(entry.value, references);
}

GInternedName GADictNativeImp::FindName(const GInternedName& key) const {
  const GANativeValue* value = FindRaw(key);
  if (!value) return {};
  if (const GInternedName* name = std::get_if<GInternedName>(value)) return *name;
  const GAObjRef* ref = std::get_if<GAObjRef>(value);
  // Unlike Get, this leaves the entry as it is. ObjectOf covers names that Resolve has turned into
  // objects before.
  GAObjectNativeImp* object = ref ? GetFactory().Load(*ref) : ObjectOf(*value);
  return object && object->GetType() == kGAName ? object->AsName()->GetName() : GInternedName();
}

void GADictNativeImp::WriteBody(GANativeWriter& writer, std::int64_t length) {
  const bool isSignature = writer.GetSecurity() && Contains("ByteRange"_name);
  writer.Put("\r<<");
  const auto write = [&](const GANativeDictTable::Entry& entry) {
    writer.Put(' ');
    writer.WriteName(entry.key);
    if (length >= 0 && entry.key == "Length"_name) {
      writer.Put(' ');
      writer.PutInteger(length);
      // Tells that the length is written. With 120 and an entry for it, 120 replaces whatever
      // stood there, even a reference; without the entry, the 120 is still waiting after the loop
      // and is added at the end.
      length = -1;
    } else if (isSignature && entry.key == "Contents"_name) {
      const GAStandardSecurity* security = writer.GetSecurity();
      // Switches encryption off for this one value, with all that is directly in it, and on again
      // for the entries after it.
      writer.SetSecurity(nullptr);
      writer.WriteValue(entry.value);
      writer.SetSecurity(security);
    } else {
      writer.WriteValue(entry.value);
    }
  };
  // Firefox applies the entries of a graphics state as they come, and forgets the opacities that stand before the soft
  // mask: what is faint would be solid there.
  const GANativeDictTable::Entry* const mask = table_.Find("SMask"_name);
  // Applies to any dictionary with this key, which does no harm, since the order of keys has no
  // meaning in PDF.
  if (mask) write(*mask);
  table_.ForEachInOrder([&](const GANativeDictTable::Entry& entry) {
    // Compared by address, so that the entry written above doesn't appear twice.
    if (&entry != mask) write(entry);
  });
  if (length >= 0) {  // the dictionary lacked it
    writer.Put(" /Length ");
    writer.PutInteger(length);
  }
  writer.Put("\r>>");
}
