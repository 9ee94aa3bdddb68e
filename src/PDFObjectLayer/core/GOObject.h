#pragma once

#include <cstdint>

#include "BasicFrameworkCoreLayer/core/GOObjectTypeSet.h"

class GOVisitor;

// A small stack of selection bits: selectors push their verdict, operators combine the top entries, checks and fixes
// ask for the top one. It holds 32 entries; the deepest repeats itself as the stack empties.
class GOSelectable {
 public:
  void PushSelection(bool selected) { selection_ = selection_ << 1 | static_cast<std::uint32_t>(selected); }
  void PopSelection() { selection_ = selection_ >> 1 | (selection_ & 0x80000000u); }
  void PopAnd() { Combine(GetEntry(1) & GetEntry(0)); }
  void PopOr() { Combine(GetEntry(1) | GetEntry(0)); }
  void PopXor() { Combine(GetEntry(1) ^ GetEntry(0)); }
  void InvertSelection() { selection_ ^= 1; }
  void DupSelection() { PushSelection(IsSelected()); }
  // Turns the `count` top entries, so that the one at `shift` comes to the top.
  void RotateSelection(std::uint8_t count, std::uint8_t shift);
  bool IsSelected() const { return GetEntry(0) != 0; }
  std::uint32_t GetEntry(int depth) const { return selection_ >> depth & 1; }  // 0 is the top
  void CopySelection(const GOSelectable& other) { selection_ = other.selection_; }
  void ClearSelection() { selection_ = 0; }

 protected:
  ~GOSelectable() = default;

 private:
  void Combine(std::uint32_t top) {
    PopSelection();
    selection_ = (selection_ & ~1u) | top;
  }

  std::uint32_t selection_ = 0;
};

// Flags that visitors leave on an object.
class GOUserFlags {
 public:
  void SetFlags(std::uint32_t mask) { flags_ |= mask; }
  void ClearFlags(std::uint32_t mask) { flags_ &= ~mask; }
  std::uint32_t GetFlags() const { return flags_; }

 protected:
  ~GOUserFlags() = default;

 private:
  std::uint32_t flags_ = 0;
};

// Tells an object from every other, also from a later one at the same address. A copy gets a number of its own.
class GOCreationNumber {
 public:
  std::uint32_t GetCreationNumber() const { return creationNumber_; }  // never 0

 protected:
  GOCreationNumber() : creationNumber_(++last_ ? last_ : ++last_) {}
  GOCreationNumber(const GOCreationNumber&) : GOCreationNumber() {}
  GOCreationNumber& operator=(const GOCreationNumber&) { return *this; }
  ~GOCreationNumber() = default;

 private:
  static inline std::uint32_t last_ = 0;
  std::uint32_t creationNumber_;
};

// Root of everything that visitors meet in a document: the document, its pages, what is painted on them, resources.
// Who owns what: a counted object (GRefCount) lives as long as a GSharedObject holds it; any other has one owner, and
// its pointers to parents are plain. Families that can be copied have a Clone of their own.
class GOObject : public GOSelectable, public GOUserFlags, public GOCreationNumber {
 public:
  static constexpr GOObjectTypeSet kTypes = GOObjectTypeSet::Of(GOObjectKind::kObject);

  virtual ~GOObject();

  // What it is: its class and the bases. Each class returns its kTypes: those of its base and its own kind.
  virtual const GOObjectTypeSet& GetTypeMask() const = 0;
  bool IsKind(GOObjectKind kind) const { return GetTypeMask().Contains(kind); }
  // Calls the visitor's operation for this class. What a visit throws goes to the visitor's exception handler.
  virtual void Accept(GOVisitor& visitor) = 0;

 protected:
  GOObject() = default;
  GOObject(const GOObject&) = default;
  GOObject& operator=(const GOObject&) = default;
  // For copies that are not made by the copy constructor: the selection and the flags of the original.
  void CopyMarks(const GOObject& original) { GOObject::operator=(original); }
};
