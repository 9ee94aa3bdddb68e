#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GTable.h"

class GOCloneStrategy;
class GOContent;
class GOMarkedContentProperty;  // see GOMarkedContent.h

// The marked-content sequences around an object, the outermost first.
using GOMarkedContentSequence = GTable<GSharedObject<GOMarkedContentProperty>>;

// Those sequences as a record that all objects inside the same ones share. It is not changed once an object holds it.
class GOMarkedContentState final : public GRefCount {
 public:
  GOMarkedContentState();
  GOMarkedContentState(const GOMarkedContentState& other);  // with the same property objects
  explicit GOMarkedContentState(const GOMarkedContentSequence& sequence);
  ~GOMarkedContentState() override;
  // The one of all objects outside any sequence.
  static const GSharedObject<GOMarkedContentState>& GetEmpty();
  GSharedObject<GOMarkedContentState> Clone(GOCloneStrategy& strategy) const;

  const GOMarkedContentSequence& GetSequence() const { return sequence_; }
  void SetSequence(const GOMarkedContentSequence& sequence);
  void Append(const GSharedObject<GOMarkedContentProperty>& property);

 private:
  GOMarkedContentSequence sequence_;
};

// The part of every content object that tells in which marked content it stands: sequences are no objects of their own.
// The setters mark the object's content as modified.
class GOMarkable {
 public:
  const GOMarkedContentSequence& GetMarkedContent() const { return GetMarkedContentState()->GetSequence(); }
  // For this object alone.
  virtual void SetMarkedContentSequence(const GOMarkedContentSequence& sequence);
  // Never empty.
  virtual const GSharedObject<GOMarkedContentState>& GetMarkedContentState() const {
    return state_ ? state_ : GOMarkedContentState::GetEmpty();
  }
  virtual void SetMarkedContentState(const GSharedObject<GOMarkedContentState>& state);

  // How many compatibility sections (BX ... EX) are open around it.
  std::int32_t GetMarkIndex() const { return markIndex_; }
  void SetMarkIndex(std::int32_t index);

  virtual GOContent* GetMarkableOwner() const = 0;

 protected:
  GOMarkable() = default;
  GOMarkable(const GOMarkable&) = default;
  GOMarkable(const GOMarkable& source, GOCloneStrategy& strategy);
  ~GOMarkable() = default;

 private:
  void NotifyOwner() const;

  GSharedObject<GOMarkedContentState> state_;  // empty outside any sequence
  std::int32_t markIndex_ = 0;
};
