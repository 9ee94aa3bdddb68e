/*
 * Gives the four kinds of leaf object, booleans, numbers, names and strings, their copying,
 * converting, comparing, hashing, traversal and writing. Clone goes through CloneOnce, which asks
 * the strategy for an earlier copy first; ConvertKind goes through ConvertOnce, which refuses an
 * object that its map already holds. Comparison is left to the strategy passed in, while hashes
 * come from the object's own data alone. WriteBody puts the separator first and leaves the syntax
 * to GANativeWriter.
 */
#include "pdf-core/native/GANativeScalars.h"

#include <bit>
#include <cmath>
#include <limits>

#include "pdf-core/graph/GAClone.h"
#include "pdf-core/graph/GAEquivalence.h"
#include "pdf-core/graph/GAVisitor.h"
#include "pdf-core/native/GANativeWriter.h"
#include "pdf-core/objects/GAExceptions.h"
#include "pdf-core/objects/GAObjectFactory.h"
#include "pdf-core/objects/GAScalarValues.h"
#include "pdf-core/security/GAStandardSecurity.h"

namespace {

// A copy that the strategy knows already, or a new one that it then knows.
template <class Make>
GAObject CloneOnce(GAObjectNativeImp& source, GACloneStrategy& strategy, const GADoc& target, Make&& make) {
  const GAObject self(&source);
  GAObject copy;
  // A known copy counts only if it belongs to the target document; one made for another document
  // is passed over and a new copy takes its place.
  if (strategy.FindClone(self, copy) && copy.GetDoc() == target) return copy;
  copy = make(target.GetObjectFactory(), source.GetKind());
  // Several references can lead to one indirect object, so its copy is recorded and they all end
  // at the same one. A direct object is not recorded here and is copied anew unless FindClone
  // yields something.
  if (source.IsIndirect()) strategy.AddMapping(self, copy);
  return copy;
}

template <class Make>
GAObject ConvertOnce(GAObjectNativeImp& source, const GADoc& target, GAConversionMap& converted, Make&& make) {
  // The source is entered before anything is made, and mapped to itself, not to the result.
  // Meeting it again with the same map makes emplace report false, which ends the conversion with
  // an exception instead of a second copy.
  if (!converted.emplace(&source, GAObject(&source)).second) throw GAExWrongObjectType();
  return make(target.GetObjectFactory());
}

}  // namespace

GAObject GABoolNativeImp::Clone(GACloneStrategy& strategy, const GADoc& target) {
  return CloneOnce(*this, strategy, target,
                   [&](GAObjectFactory& factory, std::int32_t kind) { return factory.CreateBool(value_, kind); });
}
// The mode has no influence: a leaf has no members to treat differently, so the result is an
// inline value in any case.
GAObject GABoolNativeImp::ConvertKind(std::int32_t, const GADoc& target, GAConversionMap& converted) {
  return ConvertOnce(*this, target, converted, [&](GAObjectFactory& f) { return f.CreateInlineBool(value_); });
}
bool GABoolNativeImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareBool(GABool::FromObject(GAObject(this)), other);
}
std::uint32_t GABoolNativeImp::Hash(GAHashingStrategy&) { return GAHashOfBool(value_); }
void GABoolNativeImp::PushChildren(GATraversalStack& stack) {
  // Nothing lies below a leaf, so the single entry stands for the object itself and carries no
  // reference.
  stack.Append({kGABoolLeaf, 0, {}, GAObject(this), GAObjRef::None()});
}
void GABoolNativeImp::WriteBody(GANativeWriter& writer) {
  writer.Put(GetSeparator());
  writer.Put(value_ ? "true" : "false");
}

std::int64_t GANumberNativeImp::GetInt64() const { return GAToInt64(value_); }
std::int32_t GANumberNativeImp::GetInteger() const { return GAToInt32(value_); }
bool GANumberNativeImp::IsInteger() const { return GAIsWholeNumber(value_); }
GAObject GANumberNativeImp::Clone(GACloneStrategy& strategy, const GADoc& target) {
  return CloneOnce(*this, strategy, target, [&](GAObjectFactory& factory, std::int32_t kind) {
    const GAObject copy = factory.CreateNumber(value_, kind);
    // CreateNumber is not told the origin, so it is set afterwards; otherwise a computed number
    // could change its digits by being cloned. The cast relies on the target's factory making
    // native numbers.
    static_cast<GANumberNativeImp*>(copy.GetImp()->AsNative())->origin_ = origin_;
    return copy;
  });
}
GAObject GANumberNativeImp::ConvertKind(std::int32_t, const GADoc& target, GAConversionMap& converted) {
  return ConvertOnce(*this, target, converted, [&](GAObjectFactory& f) { return f.CreateInlineNumber(value_); });
}
bool GANumberNativeImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareNumber(GANumber::FromObject(GAObject(this)), other);
}
// The origin stays out of the hash: a third that was read and the same third computed hash alike,
// though WriteBody may give them different digits.
std::uint32_t GANumberNativeImp::Hash(GAHashingStrategy&) { return GAHashOfNumber(value_); }
void GANumberNativeImp::PushChildren(GATraversalStack& stack) {
  stack.Append({kGANumberLeaf, 0, {}, GAObject(this), GAObjRef::None()});
}
void GANumberNativeImp::WriteBody(GANativeWriter& writer) {
  writer.Put(GetSeparator());
  // Only the origin decides about rounding; the value itself is held unrounded until here.
  writer.WriteNumber(value_, origin_ == kComputed);
}

GAObject GANameNativeImp::Clone(GACloneStrategy& strategy, const GADoc& target) {
  return CloneOnce(*this, strategy, target,
                   [&](GAObjectFactory& factory, std::int32_t kind) { return factory.CreateName(name_, kind); });
}
GAObject GANameNativeImp::ConvertKind(std::int32_t, const GADoc& target, GAConversionMap& converted) {
  return ConvertOnce(*this, target, converted, [&](GAObjectFactory& f) { return f.CreateInlineName(name_); });
}
bool GANameNativeImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareName(GAName::FromObject(GAObject(this)), other);
}
std::uint32_t GANameNativeImp::Hash(GAHashingStrategy&) { return name_.Hash(); }
void GANameNativeImp::PushChildren(GATraversalStack& stack) {
  stack.Append({kGANameLeaf, 0, {}, GAObject(this), GAObjRef::None()});
}
void GANameNativeImp::WriteBody(GANativeWriter& writer) {
  writer.Put(GetSeparator());
  writer.WriteName(name_);
}

void GAStringNativeImp::SetHex(bool hex) {
  hex_ = hex;
  // Marks the object even if the flag had this value before, so callers that want no change
  // recorded must test IsHex first.
  MarkChanged();
}
GAObject GAStringNativeImp::Clone(GACloneStrategy& strategy, const GADoc& target) {
  return CloneOnce(*this, strategy, target, [&](GAObjectFactory& factory, std::int32_t kind) {
    const GAObject copy = factory.CreateString(bytes_, kind);
    // Called only for hexadecimal strings, because SetHex also marks the copy as changed.
    if (hex_) GAString::FromObject(copy).SetHex(true);
    return copy;
  });
}
GAObject GAStringNativeImp::ConvertKind(std::int32_t, const GADoc& target, GAConversionMap& converted) {
  return ConvertOnce(*this, target, converted, [&](GAObjectFactory& f) {
    const GAObject copy = f.CreateInlineString(bytes_);
    GAString::FromObject(copy).SetHex(hex_);
    return copy;
  });
}
bool GAStringNativeImp::IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) {
  return strategy.CompareString(GAString::FromObject(GAObject(this)), other);
}
// The notation is passed along with the bytes, so two strings of equal bytes but different
// notation are not hashed from the same input.
std::uint32_t GAStringNativeImp::Hash(GAHashingStrategy&) { return GAHashOfString(bytes_, hex_); }
void GAStringNativeImp::PushChildren(GATraversalStack& stack) {
  stack.Append({kGAStringLeaf, 0, {}, GAObject(this), GAObjRef::None()});
}
void GAStringNativeImp::Decrypt(const GAStandardSecurity& security) {
  // Works on bytes_ itself with the number and generation in ref_, so ref_ must be set before, and
  // a second call would run over bytes already decrypted. Hash, Clone and WriteBody use whatever
  // bytes_ holds at the time.
  security.DecryptString(bytes_, ref_.GetNumber(), ref_.generation);
}
void GAStringNativeImp::WriteBody(GANativeWriter& writer) {
  writer.Put(GetSeparator());
  // The bytes go over as they are held; the writer encrypts a copy if it has a security handler.
  writer.WriteString(bytes_, hex_);
}
