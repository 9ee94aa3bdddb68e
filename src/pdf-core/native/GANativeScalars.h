/*
 * Declares the object forms of booleans, numbers, names and strings, each joining the public
 * interface of its type with the shared native base. The value is given at construction and read
 * through the interface, while cloning, comparing, hashing and writing arrive through overrides.
 * Booleans, numbers and names offer no setter for their value; a string can change its notation,
 * and Decrypt works on its bytes. The classes are final, so the casts from the base to them in the
 * source file need no regard for further subclasses.
 */
#pragma once

#include <cstdint>

#include "pdf-core/native/GAObjectNativeImp.h"

// The leaf objects of a document. Most stand as plain values in their containers (GANativeValue) and become one of
// these when somebody asks for them.

class GABoolNativeImp final : public GABoolImp, public GAObjectNativeImp {
 public:
  explicit GABoolNativeImp(bool value) : value_(value) {}
  bool GetValue() const override { return value_; }
  // Returning this converts to the interface's part of the object, whose address can differ from
  // that of the GAObjectNativeImp part. Compare such pointers only after converting both to the
  // same base.
  GAObjectImp* AsObjectImp() override { return this; }
  GABoolImp* AsBool() override { return this; }
  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  std::uint32_t GetType() const override { return kGABool; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;
  void WriteBody(GANativeWriter& writer) override;

 private:
  bool value_;
};

// Holds every number as a double, whole or not, together with where it came from. The origin
// matters for writing only: it chooses between rounded and full digits.
class GANumberNativeImp final : public GANumberImp, public GAObjectNativeImp {
 public:
  // What a program computed is written with six decimals. Numbers from a file keep their digits, and so do those that
  // are short decimal fractions: 1/2048 in a font's matrix must not become 0.000488.
  enum Origin : bool { kRead, kComputed };
  // Without an origin the number counts as read, so code that computes values has to say kComputed
  // to get them rounded.
  explicit GANumberNativeImp(double value, Origin origin = kRead) : origin_(origin), value_(value) {}
  double GetDouble() const override { return value_; }
  // The integer views are worked out from the double on each call; nothing is cached.
  std::int32_t GetInteger() const override;
  std::int64_t GetInt64() const override;
  bool IsInteger() const override;
  GAObjectImp* AsObjectImp() override { return this; }
  GANumberImp* AsNumber() override { return this; }
  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  std::uint32_t GetType() const override { return kGANumber; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;
  void WriteBody(GANativeWriter& writer) override;

 private:
  Origin origin_;
  // Whole numbers are exact up to 2^53. Beyond that neighbours fall together: 9007199254740993 is
  // held as 9007199254740992, and GetInt64 cannot bring the difference back.
  double value_;
};

// Keeps the name's text without the slash and without escapes; both are added by
// GANativeWriter::WriteName.
class GANameNativeImp final : public GANameImp, public GAObjectNativeImp {
 public:
  explicit GANameNativeImp(const GInternedName& name) : name_(name) {}
  // The reference points into this object, so it must not outlive it.
  const GInternedName& GetName() const override { return name_; }
  GAObjectImp* AsObjectImp() override { return this; }
  GANameImp* AsName() override { return this; }
  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  std::uint32_t GetType() const override { return kGAName; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;
  void WriteBody(GANativeWriter& writer) override;

 private:
  GInternedName name_;
};

// Keeps the bytes apart from their notation: hex_ chooses between <...> and (...) when written and
// never alters bytes_.
class GAStringNativeImp final : public GAStringImp, public GAObjectNativeImp {
 public:
  // The buffer is taken by value and moved in, so a caller that passes a temporary or moves its
  // own pays for no copy.
  GAStringNativeImp(GBuffer bytes, bool hex) : bytes_(std::move(bytes)), hex_(hex) {}
  const GBuffer& GetBytes() const override { return bytes_; }
  // Changes the notation alone, but counts as a change of the object.
  void SetHex(bool hex) override;
  bool IsHex() const override { return hex_; }
  GAObjectImp* AsObjectImp() override { return this; }
  GAStringImp* AsString() override { return this; }
  GAObject Clone(GACloneStrategy& strategy, const GADoc& target) override;
  GAObject ConvertKind(std::int32_t mode, const GADoc& target, GAConversionMap& converted) override;
  std::uint32_t GetType() const override { return kGAString; }
  bool IsEquivalent(const GAObject& other, GAEquivalenceStrategy& strategy) override;
  std::uint32_t Hash(GAHashingStrategy& strategy) override;
  void PushChildren(GATraversalStack& stack) override;
  // Needs the object's reference in place, since number and generation go into the decryption.
  void Decrypt(const GAStandardSecurity& security) override;
  void WriteBody(GANativeWriter& writer) override;

 private:
  GBuffer bytes_;
  bool hex_;
};
