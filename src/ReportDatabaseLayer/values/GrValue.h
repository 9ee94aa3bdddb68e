#pragma once

#include <cstdint>
#include <memory>
#include <utility>

#include "BasicFrameworkCoreLayer/core/GRefCount.h"
#include "BasicFrameworkCoreLayer/core/GString.h"

class GACloneStrategy;
class GADoc;
class GAObject;
class GrResourceKeeper;
class GrValueVisitor;

// The kinds of values. Each of those behind the five of this header has a header of its own beside it.
enum class GrValueType : std::int32_t {
  kEmpty = 0,
  kNumber = 1,
  kString = 2,
  kStringID = 3,  // GrValueStringID.h
  kBool = 4,
  kBuffer = 5,
  kRect = 6,               // GrValueGeometry.h
  kComparator = 7,         // GrValueComparator.h
  kTable = 8,              // GrValueTable.h
  kSize = 9,               // GrValueGeometry.h
  kColorSpace = 10,        // GrValueResource.h
  kObjectInfo = 11,        // GrValueGeometry.h
  kFileInfo = 12,          // GrValueFileInfo.h
  kWithUnit = 13,          // GrValueGeometry.h
  kReportItemString = 14,  // GrReportItemString.h
  kViewingMode = 15,       // GrValueResource.h
  kInkCoverage = 16,       // GrValueInkCoverage.h
};
// The names under "Type" in stored values; kEmpty for an unknown one.
const char* GrValueTypeName(GrValueType type);
GrValueType GrValueTypeFromName(const GBuffer& name);

// What a finding says about an object, or a constant about all findings of a kind: a number, a text, a list. A value
// has one owner, until a record takes it and shares it with its readers; GrValueSupport turns it into text.
class GrValue : public GRefCount {
 public:
  // The value that a stored object holds; an empty one for what is of no known kind or nests without end. A known kind
  // with damaged entries throws 1000000.
  static std::unique_ptr<GrValue> CreateFromObject(const GAObject& stored);

  virtual GrValueType GetType() const = 0;
  // This value when it is of that class, else null.
  template <class Kind>
  const Kind* As() const {
    return GetType() == Kind::kType ? static_cast<const Kind*>(this) : nullptr;
  }
  virtual std::unique_ptr<GrValue> Clone() const = 0;

  virtual void ReadFrom(const GAObject& stored) = 0;
  // A new object of the document, which the caller places.
  virtual GAObject WriteTo(const GADoc& doc) const = 0;
  // Exchanges the resources that it holds for copies that outlive their document.
  virtual void KeepResources(GrResourceKeeper&) {}

  // The same kind and exactly the same content; such values hash alike.
  virtual bool IsEqual(const GrValue& other) const = 0;
  virtual std::uint32_t Hash() const = 0;
  // The same to a reader: also copies of a resource, and numbers that differ by less than a file can hold.
  virtual bool Equals(const GrValue& other) const { return IsEqual(other); }
  // False for kinds without an order, and for a value of another kind.
  virtual bool IsLess(const GrValue&) const { return false; }
  virtual void Accept(GrValueVisitor& visitor) const = 0;

 protected:
  GrValue() = default;
  GrValue(const GrValue&) = default;
  GrValue& operator=(const GrValue&) = default;
};

// What all kinds do alike. A kind compares its content in `HasContentOf`.
template <class Kind, GrValueType kKindType>
class GrValueOf : public GrValue {
 public:
  static constexpr GrValueType kType = kKindType;
  GrValueType GetType() const final { return kType; }
  std::unique_ptr<GrValue> Clone() const final { return std::make_unique<Kind>(static_cast<const Kind&>(*this)); }
  bool IsEqual(const GrValue& other) const final {
    const Kind* same = other.As<Kind>();
    return same && static_cast<const Kind&>(*this).HasContentOf(*same);
  }
};

// The strategy by which the current report database copies resources into the file it writes; null without one.
GACloneStrategy* GrCurrentCloneStrategy();
std::uint32_t GrHashNumber(double value);
// Whether two numbers may be one, before and after it was stored.
bool GrIsSameStoredNumber(double a, double b);
// Towards zero; the nearest end for what lies beyond the range, 0 for what is no number.
std::int32_t GrTruncateNumber(double value);

// Stands for a value that is missing or could not be read.
class GrValueEmpty final : public GrValueOf<GrValueEmpty, GrValueType::kEmpty> {
 public:
  bool HasContentOf(const GrValueEmpty&) const { return true; }
  void ReadFrom(const GAObject&) override {}
  GAObject WriteTo(const GADoc& doc) const override;
  std::uint32_t Hash() const override { return 0; }
  void Accept(GrValueVisitor& visitor) const override;
};

// Lengths go into a GrValueWithUnit.
class GrValueNumber final : public GrValueOf<GrValueNumber, GrValueType::kNumber> {
 public:
  explicit GrValueNumber(double value = 0) : value_(value) {}
  double GetValue() const { return value_; }

  bool HasContentOf(const GrValueNumber& other) const { return value_ == other.value_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  std::uint32_t Hash() const override { return GrHashNumber(value_); }
  bool Equals(const GrValue& other) const override;
  bool IsLess(const GrValue& other) const override;
  void Accept(GrValueVisitor& visitor) const override;

 private:
  double value_;
};

// A text that is the same in every language; GrValueStringID is for those that are translated.
class GrValueString final : public GrValueOf<GrValueString, GrValueType::kString> {
 public:
  explicit GrValueString(GString text = GString()) : text_(std::move(text)) {}
  const GString& GetText() const { return text_; }

  bool HasContentOf(const GrValueString& other) const { return text_ == other.text_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  std::uint32_t Hash() const override { return text_.Hash(); }
  bool IsLess(const GrValue& other) const override;
  void Accept(GrValueVisitor& visitor) const override;

 private:
  GString text_;
};

class GrValueBool final : public GrValueOf<GrValueBool, GrValueType::kBool> {
 public:
  explicit GrValueBool(bool value = false) : value_(value) {}
  bool GetValue() const { return value_; }

  bool HasContentOf(const GrValueBool& other) const { return value_ == other.value_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  std::uint32_t Hash() const override { return value_; }
  bool IsLess(const GrValue& other) const override;
  void Accept(GrValueVisitor& visitor) const override;

 private:
  bool value_;
};

// Bytes without an encoding, such as a PDF name.
class GrValueBuffer final : public GrValueOf<GrValueBuffer, GrValueType::kBuffer> {
 public:
  explicit GrValueBuffer(const GBuffer& bytes = GBuffer()) : bytes_(bytes.View()) {}
  const GBuffer& GetBytes() const { return bytes_; }

  bool HasContentOf(const GrValueBuffer& other) const { return bytes_ == other.bytes_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  std::uint32_t Hash() const override { return bytes_.Hash(); }
  bool IsLess(const GrValue& other) const override;
  void Accept(GrValueVisitor& visitor) const override;

 private:
  GBuffer bytes_;
};
