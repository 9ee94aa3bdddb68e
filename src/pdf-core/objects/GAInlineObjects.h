/*
 * Declares the in-memory form of each object type except streams. Each class joins two bases: the
 * interface of its type and GAObjectInlineImp, which supplies the kind and the document. The
 * AsObjectImp method and its typed counterpart, such as AsArray, return the same object as the one
 * base or the other. Containers hold handles to their elements in a table of their own; leaves
 * hold a plain value set on construction.
 */
#pragma once

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "pdf-core/objects/GADoc.h"

// Objects that exist in memory only: values before they are stored, and copies of kind 2. They keep the document alive
// whose name they bear.
class GAObjectInlineImp : public GAObjectImp {
 public:
  // The document is fixed here for the life of the object. To have the value under another
  // document, use Clone or ConvertKind, which take a target.
  explicit GAObjectInlineImp(const GADoc& doc) : doc_(doc) {}
  std::int32_t GetKind() const override { return kGAInline; }
  GADoc GetDoc() const override { return doc_; }

 private:
  GADoc doc_;
};

class GAArrayInlineImp final : public GAArrayImp, public GAObjectInlineImp {
 public:
  using GAObjectInlineImp::GAObjectInlineImp;
  // Unlike GetAt and RemoveAt, this and InsertAt do no range check of their own and hand the index
  // straight to the table.
  void SetAt(std::int32_t index, const GAObject& value) override { values_[index] = value; }
  void InsertAt(std::int32_t index, const GAObject& value) override { values_.InsertAt(index, value); }
  void Append(const GAObject& value) override { values_.Append(value); }
  void RemoveAt(std::int32_t index) override;
  void Remove(const GAObject& value) override { values_.RemoveValue(value); }
  void RemoveAll() override { values_.Clear(); }
  std::int32_t GetCount() const override { return values_.GetCount(); }
  // Returns a null object for an index outside the array.
  GAObject GetAt(std::int32_t index) override;
  // The iterator refers to the table in this object, so keep the array alive while it is in use.
  std::unique_ptr<GAArrayIteratorImp> CreateIterator(bool backward) override;
  GAObjectImp* AsObjectImp() override { return this; }
  GAArrayImp* AsArray() override { return this; }

  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  // The result is always direct; the mode has no effect.
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  std::uint32_t GetType() const override { return kGAArray; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;

 private:
  // Holds handles, which may point to objects of any type, nulls included.
  GTable<GAObject> values_;
};

class GADictInlineImp final : public GADictImp, public GAObjectInlineImp {
 public:
  using GAObjectInlineImp::GAObjectInlineImp;
  // A null value is stored like any other, so Contains is then true although Get gives null.
  void Put(const GInternedName& key, const GAObject& value) override { values_.Put(key, value); }
  void Remove(const GInternedName& key) override { values_.Remove(key); }
  void RemoveAll() override { values_.RemoveAll(); }
  // Returns a null object for a missing key.
  GAObject Get(const GInternedName& key) override;
  bool Contains(const GInternedName& key) const override { return values_.Contains(key); }
  std::int32_t GetCount() const override { return values_.GetCount(); }
  // Reads the live table in slot order; do not rely on the order in which keys were put.
  std::unique_ptr<GADictIteratorImp> CreateIterator() override;
  GAObjectImp* AsObjectImp() override { return this; }
  GADictImp* AsDict() override { return this; }

  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  std::uint32_t GetType() const override { return kGADict; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;

 private:
  GDict<GInternedName, GAObject> values_;
};

// The value has no setter, so a change means putting another object in its place.
class GABoolInlineImp final : public GABoolImp, public GAObjectInlineImp {
 public:
  GABoolInlineImp(const GADoc& doc, bool value) : GAObjectInlineImp(doc), value_(value) {}
  bool GetValue() const override { return value_; }
  GAObjectImp* AsObjectImp() override { return this; }
  GABoolImp* AsBool() override { return this; }
  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  std::uint32_t GetType() const override { return kGABool; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;

 private:
  bool value_;
};

// Keeps every number as a double, whether it was given as an integer or not; the integer getters
// convert on each call.
class GANumberInlineImp final : public GANumberImp, public GAObjectInlineImp {
 public:
  GANumberInlineImp(const GADoc& doc, double value) : GAObjectInlineImp(doc), value_(value) {}
  double GetDouble() const override { return value_; }
  std::int32_t GetInteger() const override;
  std::int64_t GetInt64() const override;
  // Compares the converted integer with the double itself. 3.5 equals no integer and gives false,
  // and so does 3000000000, which is beyond the range of 32 bits.
  bool IsInteger() const override { return GetInteger() == value_; }
  GAObjectImp* AsObjectImp() override { return this; }
  GANumberImp* AsNumber() override { return this; }
  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  std::uint32_t GetType() const override { return kGANumber; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;

 private:
  double value_;
};

class GANameInlineImp final : public GANameImp, public GAObjectInlineImp {
 public:
  GANameInlineImp(const GADoc& doc, const GInternedName& name) : GAObjectInlineImp(doc), name_(name) {}
  // The reference is to the member, so it is valid only as long as this object.
  const GInternedName& GetName() const override { return name_; }
  GAObjectImp* AsObjectImp() override { return this; }
  GANameImp* AsName() override { return this; }
  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  std::uint32_t GetType() const override { return kGAName; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;

 private:
  GInternedName name_;
};

// Holds the raw bytes and, apart from them, whether they are to be written in hexadecimal. The
// flag does not change what GetBytes returns.
class GAStringInlineImp final : public GAStringImp, public GAObjectInlineImp {
 public:
  // The string starts as a literal one; who wants the hex form, or copies a string that has it,
  // must call SetHex afterwards.
  GAStringInlineImp(const GADoc& doc, const GBuffer& bytes) : GAObjectInlineImp(doc), bytes_(bytes.View()) {}
  // Refers to the member, so it must not be used once the object is gone.
  const GBuffer& GetBytes() const override { return bytes_; }
  void SetHex(bool hex) override { hex_ = hex; }
  bool IsHex() const override { return hex_; }
  GAObjectImp* AsObjectImp() override { return this; }
  GAStringImp* AsString() override { return this; }
  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  std::uint32_t GetType() const override { return kGAString; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;

 private:
  GBuffer bytes_;
  // Part of the hash, so setting it after the string has been hashed can make an earlier hash
  // value stale.
  bool hex_ = false;
};
