#pragma once

#include <concepts>
#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "pdf-core/objects/GAObjectImp.h"

class GAProcessingStrategy;
class GAVisitor;

// Counted handle on one PDF object, or on nothing. Copies share the object; == means the same object. The typed handles
// (GADict, GAArray, ...) are the same handle with the operations of their type.
class GAObject {
 public:
  GAObject() = default;
  explicit GAObject(GAObjectImp* imp) : imp_(imp) {}

  bool IsValid() const { return static_cast<bool>(imp_); }
  // True for the null object, which absent entries read as, and for an empty handle.
  bool IsNull() const { return !imp_ || imp_->GetType() == kGANull; }
  bool Is(std::uint32_t typeMask) const { return imp_ && (imp_->GetType() & typeMask) != 0; }
  std::uint32_t GetType() const { return imp_->GetType(); }
  std::int32_t GetKind() const { return imp_->GetKind(); }
  bool IsIndirect() const { return imp_ && imp_->IsIndirect(); }
  bool IsDirect() const { return imp_->IsDirect(); }
  bool IsInline() const { return imp_->IsInline(); }
  bool IsLoaded() const { return imp_->IsLoaded(); }
  bool IsInObjectStream() const { return imp_->IsInObjectStream(); }
  bool IsInXRefStream() const { return imp_->IsInXRefStream(); }
  void SetCompressed(bool compressed) const { imp_->SetCompressed(compressed); }
  GADoc GetDoc() const;
  std::uint32_t GetObjectNumber() const { return imp_->GetObjectNumber(); }
  std::uint32_t GetGeneration() const { return imp_->GetGeneration(); }
  std::int32_t GetKeyCount() const { return imp_->GetKeyCount(); }
  std::uint64_t GetByteOffset() const { return imp_->GetByteOffset(); }
  GAObjectImp* GetImp() const { return imp_.Get(); }
  void Reset() { imp_.Reset(); }

  // Depth first, without recursion: see GAVisitor.h.
  void Traverse(GAVisitor& visitor, GAProcessingStrategy& strategy) const;
  // Same type and content, whatever the numbers and documents.
  bool IsEquivalent(const GAObject& other) const;
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) const;
  std::uint32_t Hash(GAHashingStrategy& strategy) const { return imp_->Hash(strategy); }

  // These put another object into the handle.
  void ReplaceWithCopy(GACloneStrategy& strategy, const GADoc& target);
  // A form of the object that the document can store, or an inline one; false when nothing had to change.
  bool CopyIntoDoc(const GADoc& target, bool wantInline = false);
  void Refetch();
  void UseEquivalent();
  void CopyToDocReusing(GACloneStrategy& strategy, const GADoc& target);
  void ConvertStorage(std::int32_t mode, const GADoc& target);

  friend bool operator==(const GAObject& a, const GAObject& b) { return a.imp_ == b.imp_; }

 protected:
  GSharedObject<GAObjectImp> imp_;
};

// Handles of every type are keys by identity: the order of such a table must decide nothing.
template <std::derived_from<GAObject> Handle>
struct std::hash<Handle> {
  std::size_t operator()(const Handle& object) const noexcept { return std::hash<GAObjectImp*>()(object.GetImp()); }
};
template <std::derived_from<GAObject> Handle>
struct GDictTraits<Handle> {
  static std::uint32_t Hash(const Handle& object) { return GDictTraits<GAObjectImp*>::Hash(object.GetImp()); }
  static bool Equal(const Handle& a, const Handle& b) { return a == b; }
};
template <>
struct GValueType<GAObject> : GValueTypeCode<1001> {};
