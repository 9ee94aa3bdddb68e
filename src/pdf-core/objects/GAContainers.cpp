/*
 * Gives untyped handles their array or dictionary type and adds the rules for writing past the end
 * and for strings that haven't changed. Calls reach the storage through Imp(), which checks the
 * type each time.
 */
#include "pdf-core/objects/GAContainers.h"

#include "pdf-core/objects/GADoc.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectFactory.h"
#include "pdf-core/objects/GAStream.h"

GAArray::GAArray(const GADoc& doc, std::int32_t kind) : GAObject(doc.GetObjectFactory().CreateArray(kind)) {}

GAArray GAArray::FromObject(const GAObject& object) {
  if (!object.Is(kGAArray)) throw GAExWrongObjectType();
  GAArray array;
  // Only the handle is new: both share one implementation, so a change through either shows in the
  // other.
  array.imp_ = GSharedObject<GAObjectImp>(object.GetImp());
  return array;
}

GAArrayImp& GAArray::Imp() const {
  GAArrayImp* imp = imp_ ? imp_->AsArray() : nullptr;
  if (!imp) throw GAExWrongObjectType();
  return *imp;
}

GADict GAArray::GetDictAt(std::int32_t index) const { return GADict::FromObject(GetAt(index)); }
GAStream GAArray::GetStreamAt(std::int32_t index) const { return GAStream::FromObject(GetAt(index)); }

void GAArray::SetAt(std::int32_t index, const GAObject& value) const {
  if (index < 0) throw GAExWrongObjectType();
  GAArrayImp& imp = Imp();
  std::int32_t count = imp.GetCount();
  if (index < count) {
    imp.SetAt(index, value);
    return;
  }
  // With 2 members and index 5, nulls go to 2, 3 and 4 and the value to 5, which makes 6 members.
  for (; count < index; ++count) imp.Append(GANull());
  imp.Append(value);
}

void GAArray::InsertAt(std::int32_t index, const GAObject& value) const {
  if (index >= 0 && index < GetCount()) {
    Imp().InsertAt(index, value);
  } else {
    // At the end or beyond there is nothing to shift, so SetAt appends or pads; it also throws for
    // a negative index.
    SetAt(index, value);
  }
}

GADict::GADict(const GADoc& doc, std::int32_t kind) : GAObject(doc.GetObjectFactory().CreateDict(kind)) {}

GADict GADict::FromObject(const GAObject& object) {
  if (!object.Is(kGADict)) throw GAExWrongObjectType();
  GADict dict;
  dict.imp_ = GSharedObject<GAObjectImp>(object.GetImp());
  return dict;
}

GADictImp& GADict::Imp() const {
  GADictImp* imp = imp_ ? imp_->AsDict() : nullptr;
  if (!imp) throw GAExWrongObjectType();
  return *imp;
}

GAStream GADict::GetStream(const GInternedName& key) const { return GAStream::FromObject(Get(key)); }

bool GADict::PutStringIfChanged(const GInternedName& key, const GBuffer& bytes) const {
  const GAObject old = Get(key);
  // An equal string returns before Put, so the dictionary isn't touched. An absent key or another
  // type fails the first test and is overwritten.
  if (old.Is(kGAString) && GAString::FromObject(old).GetBytes() == bytes) return false;
  Put(key, GAString(GetDoc(), bytes));
  return true;
}
