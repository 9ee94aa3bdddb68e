#pragma once

#include <cstdint>
#include <memory>
#include <unordered_set>

#include "BasicFrameworkCoreLayer/core/GTable.h"
#include "pdf-core/native/GANativeDictTable.h"
#include "pdf-core/native/GAObjectNativeImp.h"

// What arrays and dictionaries do alike with their members.
class GANativeContainer : public GAObjectNativeImp {
 protected:
  // The value as it is stored here, counted where it is a reference. Throws 1000103 for a direct array, dictionary or
  // string that belongs elsewhere, 1000000 for inline objects.
  GANativeValue Attach(const GAObject& value);
  // A member that leaves: references are given up, direct objects belong to nobody again.
  void Detach(GANativeValue& value) noexcept;
  // The member as an object; small values become one now and stay it.
  GAObject Resolve(GANativeValue& value);
  // For a walk: references are fetched when it gets there, and small values stay as they are, since a walk over a file
  // would leave an object for each of them.
  void PushMember(GATraversalRecord record, const GANativeValue& value, GATraversalStack& stack);
  // Whether the value is this very member, so that storing it changes nothing.
  static bool IsSame(const GANativeValue& member, const GAObject& value);

  void PassRef(GANativeValue& value);
  void PassLink(GANativeValue& value);
  static bool IsMemberExclusive(const GANativeValue& value);
  static void CollectMember(const GANativeValue& value, std::vector<GAObjRef>& references);

 private:
  GAObject MakeObject(const GANativeValue& value);
};

class GAArrayNativeImp final : public GAArrayImp, public GANativeContainer {
 public:
  GAArrayNativeImp() = default;
  ~GAArrayNativeImp() override;

  void SetAt(std::int32_t index, const GAObject& value) override;
  void InsertAt(std::int32_t index, const GAObject& value) override;
  void Append(const GAObject& value) override { InsertAt(GetCount(), value); }
  void RemoveAt(std::int32_t index) override;
  void Remove(const GAObject& value) override;
  void RemoveAll() override;
  void RemoveObjects(const std::unordered_set<GAObject>& objects);  // see GARemoveElements
  std::int32_t GetCount() const override { return values_.GetCount(); }
  GAObject GetAt(std::int32_t index) override;
  std::unique_ptr<GAArrayIteratorImp> CreateIterator(bool backward) override;
  GAObjectImp* AsObjectImp() override { return this; }
  GAArrayImp* AsArray() override { return this; }

  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  std::uint32_t GetType() const override { return kGAArray; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;

  void SetRawRef(const GAObjRef& ref) override;
  void SetObjectRef(const GAObjRef& ref) override;
  void SetLink(const GADocLinkRef& link) override;
  bool IsExclusive() const override;
  void ReleaseChildren() override;
  void Decrypt(const GAStandardSecurity& security) override;
  void CollectReferences(std::vector<GAObjRef>& references) const override;
  void WriteBody(GANativeWriter& writer) override;

  // For the parser: as it is, without any bookkeeping.
  void AppendRaw(GANativeValue value) { values_.Append(std::move(value)); }
  const GTable<GANativeValue>& GetValues() const { return values_; }

 private:
  class Iterator;
  GTable<GANativeValue> values_;
};

class GADictNativeImp final : public GADictImp, public GANativeContainer {
 public:
  GADictNativeImp() = default;
  ~GADictNativeImp() override;

  void Put(const GInternedName& key, const GAObject& value) override;
  void Remove(const GInternedName& key) override;
  void RemoveAll() override;
  GAObject Get(const GInternedName& key) override;
  // Other programs write null for an entry that they take away.
  bool Contains(const GInternedName& key) const override {
    const GANativeValue* value = FindRaw(key);
    return value && !std::holds_alternative<std::monostate>(*value);
  }
  std::int32_t GetCount() const override { return table_.GetCount(); }
  std::unique_ptr<GADictIteratorImp> CreateIterator() override;
  GAObjectImp* AsObjectImp() override { return this; }
  GADictImp* AsDict() override { return this; }

  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  std::uint32_t GetType() const override { return kGADict; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;

  void SetRawRef(const GAObjRef& ref) override;
  void SetObjectRef(const GAObjRef& ref) override;
  void SetLink(const GADocLinkRef& link) override;
  bool IsExclusive() const override;
  void ReleaseChildren() override;
  void Decrypt(const GAStandardSecurity& security) override;
  void CollectReferences(std::vector<GAObjRef>& references) const override;
  void WriteBody(GANativeWriter& writer) override { WriteBody(writer, -1); }
  // With this number as direct "Length", whatever the entry says; -1 leaves it.
  void WriteBody(GANativeWriter& writer, std::int64_t length);

  // For the parser: replaces, keeps nulls, no bookkeeping.
  void AddRaw(const GInternedName& key, GANativeValue value) { table_.Put(key, std::move(value)); }
  const GANativeValue* FindRaw(const GInternedName& key) const {
    const GANativeDictTable::Entry* entry = table_.Find(key);
    return entry ? &entry->value : nullptr;
  }
  // Null unless a reference stands under the key.
  const GAObjRef* FindReference(const GInternedName& key) const { return std::get_if<GAObjRef>(FindRaw(key)); }
  // Those of one entry.
  void CollectReferences(const GInternedName& key, std::vector<GAObjRef>& references) const {
    if (const GANativeValue* value = FindRaw(key)) CollectMember(*value, references);
  }
  // The name under the key, also behind a reference; no name for anything else.
  GInternedName FindName(const GInternedName& key) const;
  const GANativeDictTable& GetTable() const { return table_; }

 private:
  class Iterator;
  GANativeDictTable table_;
};

// For a dictionary that is known to be no inline one.
inline GADictNativeImp& GAGetNative(const GAObject& dict) {
  return static_cast<GADictNativeImp&>(*dict.GetImp()->AsNative());
}
