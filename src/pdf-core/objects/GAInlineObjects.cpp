/*
 * Implements the objects that live in memory only. Arrays and dictionaries wrap themselves in a
 * handle and leave cloning, converting, comparing, hashing and traversal to shared functions,
 * which work on handles. The leaves clone, convert and mostly hash from their own value. For
 * comparing, each type calls the strategy method that fits it and passes the other object on
 * untested. Clone makes inline objects for the leaves through the target's factory, while
 * ConvertKind builds them by the ordinary constructors on the target document.
 */
#include "pdf-core/objects/GAInlineObjects.h"

#include "pdf-core/graph/GAEquivalence.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/objects/GAContainerRules.h"
#include "pdf-core/objects/GAObjectFactory.h"
#include "pdf-core/objects/GAScalarValues.h"

// Arrays.

namespace {

// Walks the array's own table, not a copy, so it must not outlive the array.
class ArrayIterator final : public GAArrayIteratorImp {
 public:
  ArrayIterator(GTable<GAObject>& values, bool backward) : values_(values), at_(values, backward) {}
  bool Next(GAObject& out) override {
    isOn_ = at_.Next();
    if (isOn_) out = at_.Get();
    return isOn_;
  }
  std::int32_t GetIndex() const override {
    // Gives -1 before the first Next, after the last one, and when removals have left the position
    // beyond the end. With the position at 2 and the count cut to 2, the answer is -1.
    return isOn_ && at_.IsPositioned() && at_.GetIndex() < values_.GetCount() ? at_.GetIndex() : -1;
  }

 private:
  GTable<GAObject>& values_;
  GTableIterator<GAObject> at_;
  bool isOn_ = false;
};

// Walks the slots of the table, used or not, and so must not outlive the dictionary. Entries come
// in slot order.
class DictIterator final : public GADictIteratorImp {
 public:
  explicit DictIterator(GDict<GInternedName, GAObject>& values) : values_(values) {}
  bool Next(GInternedName* key, GAObject* value) override {
    // The slot moves on before it is read, which is why it starts at -1. With four slots of which
    // 1 and 3 are used, three calls give slot 1, slot 3 and false; further calls stay at false.
    while (slot_ + 1 < values_.GetSize()) {
      const auto& entry = values_.GetSlot(++slot_);
      if (!entry.IsUsed()) continue;
      // Either pointer may be null if the caller wants only the other part.
      if (key) *key = entry.key;
      if (value) *value = entry.value;
      return true;
    }
    return false;
  }

 private:
  GDict<GInternedName, GAObject>& values_;
  std::int32_t slot_ = -1;
};

// Puts a leaf on the traversal stack. The state tells the traversal which type of leaf it is, and
// no object reference goes with it.
void PushLeaf(std::uint32_t state, GAObjectImp* object, GATraversalStack& stack) {
  stack.Append({state, 0, {}, GAObject(object), GAObjRef::None()});
}

}  // namespace

void GAArrayInlineImp::RemoveAt(std::int32_t index) {
  // An index outside the array is ignored, so removing from an empty array does nothing.
  if (index >= 0 && index < values_.GetCount()) values_.RemoveAt(index);
}
GAObject GAArrayInlineImp::GetAt(std::int32_t index) {
  // Reading outside the array gives a null object and no failure; a caller cannot tell this from a
  // null that is stored.
  return index >= 0 && index < values_.GetCount() ? values_[index] : GAObject(GANull());
}
std::unique_ptr<GAArrayIteratorImp> GAArrayInlineImp::CreateIterator(bool backward) {
  return std::make_unique<ArrayIterator>(values_, backward);
}
GAObject GAArrayInlineImp::Clone(GACloneStrategy& strategy, const GADoc& target) {
  return GACloneArray(GAArray::FromObject(GAObject(this)), strategy, target);
}
GAObject GAArrayInlineImp::ConvertKind(std::int32_t, const GADoc& target, GAConversionMap& converted) {
  // The mode asked for is ignored: the container always converts to the direct kind. The map goes
  // along to the shared function.
  return GAConvertArray(GAArray::FromObject(GAObject(this)), kGADirect, target, converted);
}
bool GAArrayInlineImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareArray(GAArray::FromObject(GAObject(this)), other);
}
std::uint32_t GAArrayInlineImp::Hash(GAHashingStrategy& strategy) {
  return GAHashOfArray(GAArray::FromObject(GAObject(this)), strategy);
}
void GAArrayInlineImp::PushChildren(GATraversalStack& stack) {
  GAPushArray(GAArray::FromObject(GAObject(this)), stack);
}

// Dictionaries.

GAObject GADictInlineImp::Get(const GInternedName& key) {
  const GAObject* value = values_.Find(key);
  // A missing key reads as null, just like a stored null; Contains tells the two apart.
  return value ? *value : GAObject(GANull());
}
std::unique_ptr<GADictIteratorImp> GADictInlineImp::CreateIterator() { return std::make_unique<DictIterator>(values_); }
GAObject GADictInlineImp::Clone(GACloneStrategy& strategy, const GADoc& target) {
  return GACloneDict(GADict::FromObject(GAObject(this)), strategy, target);
}
GAObject GADictInlineImp::ConvertKind(std::int32_t, const GADoc& target, GAConversionMap& converted) {
  // As with arrays, the result is direct whatever mode is asked for.
  return GAConvertDict(GADict::FromObject(GAObject(this)), kGADirect, target, converted);
}
bool GADictInlineImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareDict(GADict::FromObject(GAObject(this)), other);
}
std::uint32_t GADictInlineImp::Hash(GAHashingStrategy& strategy) {
  return GAHashOfDict(GADict::FromObject(GAObject(this)), strategy);
}
void GADictInlineImp::PushChildren(GATraversalStack& stack) { GAPushDict(GADict::FromObject(GAObject(this)), stack); }

// Leaves.

GAObject GABoolInlineImp::Clone(GACloneStrategy&, const GADoc& target) {
  // A leaf has no children to decide about, so the strategy is not consulted.
  return target.GetObjectFactory().CreateInlineBool(value_);
}
GAObject GABoolInlineImp::ConvertKind(std::int32_t, const GADoc& target, GAConversionMap&) {
  // Leaves use neither the mode nor the map of converted objects, so each call makes a new object.
  return GABool(target, value_);
}
bool GABoolInlineImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareBool(GABool::FromObject(GAObject(this)), other);
}
std::uint32_t GABoolInlineImp::Hash(GAHashingStrategy&) { return GAHashOfBool(value_); }
void GABoolInlineImp::PushChildren(GATraversalStack& stack) { PushLeaf(kGABoolLeaf, this, stack); }

std::int32_t GANumberInlineImp::GetInteger() const { return GAToInt32(value_); }
std::int64_t GANumberInlineImp::GetInt64() const { return GAToInt64(value_); }
GAObject GANumberInlineImp::Clone(GACloneStrategy&, const GADoc& target) {
  return target.GetObjectFactory().CreateInlineNumber(value_);
}
GAObject GANumberInlineImp::ConvertKind(std::int32_t, const GADoc& target, GAConversionMap&) {
  return GANumber(target, value_);
}
bool GANumberInlineImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareNumber(GANumber::FromObject(GAObject(this)), other);
}
std::uint32_t GANumberInlineImp::Hash(GAHashingStrategy&) { return GAHashOfNumber(value_); }
void GANumberInlineImp::PushChildren(GATraversalStack& stack) { PushLeaf(kGANumberLeaf, this, stack); }

GAObject GANameInlineImp::Clone(GACloneStrategy&, const GADoc& target) {
  return target.GetObjectFactory().CreateInlineName(name_);
}
GAObject GANameInlineImp::ConvertKind(std::int32_t, const GADoc& target, GAConversionMap&) {
  return GAName(target, name_);
}
bool GANameInlineImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareName(GAName::FromObject(GAObject(this)), other);
}
std::uint32_t GANameInlineImp::Hash(GAHashingStrategy&) { return name_.Hash(); }
void GANameInlineImp::PushChildren(GATraversalStack& stack) { PushLeaf(kGANameLeaf, this, stack); }

GAObject GAStringInlineImp::Clone(GACloneStrategy&, const GADoc& target) {
  const GAString copy = GAString::FromObject(target.GetObjectFactory().CreateInlineString(bytes_));
  // The factory gets only the bytes, so the hex flag has to be carried over by hand or the copy
  // would be written as a literal string.
  copy.SetHex(hex_);
  return copy;
}
GAObject GAStringInlineImp::ConvertKind(std::int32_t, const GADoc& target, GAConversionMap&) {
  const GAString copy(target, bytes_);
  // The constructor takes no hex flag either, so it is set afterwards here too.
  copy.SetHex(hex_);
  return copy;
}
bool GAStringInlineImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareString(GAString::FromObject(GAObject(this)), other);
}
// The flag goes into the hash along with the bytes.
std::uint32_t GAStringInlineImp::Hash(GAHashingStrategy&) { return GAHashOfString(bytes_, hex_); }
void GAStringInlineImp::PushChildren(GATraversalStack& stack) { PushLeaf(kGAStringLeaf, this, stack); }
