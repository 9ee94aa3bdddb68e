#pragma once

#include <cstdint>
#include <memory>

#include "pdf-core/objects/GAObject.h"
#include "pdf-core/objects/GAScalars.h"

class GAStream;

// An absent member reads as the null object, never as an empty handle; the typed getters throw 1000000 for absent and
// mistyped members alike. Indirect members are resolved.

class GAArray : public GAObject {
 public:
  GAArray() = default;
  explicit GAArray(const GADoc& doc, std::int32_t kind = kGADirect);
  static GAArray FromObject(const GAObject& object);

  std::int32_t GetCount() const { return Imp().GetCount(); }
  GAObject GetAt(std::int32_t index) const { return Imp().GetAt(index); }
  GABool GetBoolAt(std::int32_t index) const { return GABool::FromObject(GetAt(index)); }
  GANumber GetNumberAt(std::int32_t index) const { return GANumber::FromObject(GetAt(index)); }
  GAName GetNameAt(std::int32_t index) const { return GAName::FromObject(GetAt(index)); }
  GAString GetStringAt(std::int32_t index) const { return GAString::FromObject(GetAt(index)); }
  GAArray GetArrayAt(std::int32_t index) const { return FromObject(GetAt(index)); }
  GADict GetDictAt(std::int32_t index) const;
  GAStream GetStreamAt(std::int32_t index) const;

  // Past the end the array is filled with nulls first; a negative index throws 1000000.
  void SetAt(std::int32_t index, const GAObject& value) const;
  void InsertAt(std::int32_t index, const GAObject& value) const;
  void Append(const GAObject& value) const { Imp().Append(value); }
  void RemoveAt(std::int32_t index) const { Imp().RemoveAt(index); }
  void Remove(const GAObject& value) const { Imp().Remove(value); }
  void RemoveAll() const { Imp().RemoveAll(); }

 private:
  friend class GAArrayIterator;
  GAArrayImp& Imp() const;
};

class GADict : public GAObject {
 public:
  GADict() = default;
  explicit GADict(const GADoc& doc, std::int32_t kind = kGADirect);
  static GADict FromObject(const GAObject& object);

  std::int32_t GetCount() const { return Imp().GetCount(); }
  bool Contains(const GInternedName& key) const { return Imp().Contains(key); }
  GAObject Get(const GInternedName& key) const { return Imp().Get(key); }
  GABool GetBool(const GInternedName& key) const { return GABool::FromObject(Get(key)); }
  GANumber GetNumber(const GInternedName& key) const { return GANumber::FromObject(Get(key)); }
  GAName GetName(const GInternedName& key) const { return GAName::FromObject(Get(key)); }
  GAString GetString(const GInternedName& key) const { return GAString::FromObject(Get(key)); }
  GAArray GetArray(const GInternedName& key) const { return GAArray::FromObject(Get(key)); }
  GADict GetDict(const GInternedName& key) const { return FromObject(Get(key)); }
  GAStream GetStream(const GInternedName& key) const;

  // Storing the null object removes the key from a document's dictionary.
  void Put(const GInternedName& key, const GAObject& value) const { Imp().Put(key, value); }
  // Stores a string unless one with these bytes is there; whether it had to.
  bool PutStringIfChanged(const GInternedName& key, const GBuffer& bytes) const;
  void Remove(const GInternedName& key) const { Imp().Remove(key); }
  void RemoveAll() const { Imp().RemoveAll(); }

 private:
  friend class GADictIterator;
  GADictImp& Imp() const;
};

// Walks that survive insertions and removals; they keep their container alive.
class GAArrayIterator {
 public:
  explicit GAArrayIterator(const GAArray& array, bool backward = false)
      : array_(array), imp_(array.Imp().CreateIterator(backward)) {}
  bool Next(GAObject& out) { return imp_->Next(out); }
  std::int32_t GetIndex() const { return imp_->GetIndex(); }

 private:
  GAArray array_;
  std::unique_ptr<GAArrayIteratorImp> imp_;
};

class GADictIterator {
 public:
  explicit GADictIterator(const GADict& dict) : dict_(dict), imp_(dict.Imp().CreateIterator()) {}
  bool NextKey(GInternedName& key) { return imp_->Next(&key, nullptr); }
  bool NextValue(GAObject& value) { return imp_->Next(nullptr, &value); }
  bool Next(GInternedName& key, GAObject& value) { return imp_->Next(&key, &value); }

 private:
  GADict dict_;
  std::unique_ptr<GADictIteratorImp> imp_;
};
