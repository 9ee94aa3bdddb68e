/*
 * Holds values made of coordinates and a wrapper that says its content is a length. The first
 * three own plain numbers and copy by themselves; GrValueWithUnit owns another value and has to
 * clone it. Each default constructor makes a value that ReadFrom can then fill. IsEqual compares
 * exactly, and the Equals overrides accept differences that come from storing.
 */
#pragma once

#include <memory>

#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "ReportDatabaseLayer/values/GrValue.h"

// Shown as "(x0, y0, x1, y1)". Read back, its corners are in order.
class GrValueRect final : public GrValueOf<GrValueRect, GrValueType::kRect> {
 public:
  explicit GrValueRect(const GRect& rect = GRect()) : rect_(rect) {}
  const GRect& GetRect() const { return rect_; }

  // Exact, unlike Equals, because IsEqual rests on it and promises equal hashes.
  bool HasContentOf(const GrValueRect& other) const { return rect_ == other.rect_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void Accept(GrValueVisitor& visitor) const override;
  std::uint32_t Hash() const override;
  bool Equals(const GrValue& other) const override;

 private:
  GRect rect_;
};

// Shown as "(width, height)".
class GrValueSize final : public GrValueOf<GrValueSize, GrValueType::kSize> {
 public:
  explicit GrValueSize(const GSize& size = GSize()) : size_(size) {}
  GrValueSize(double width, double height) : size_{width, height} {}
  const GSize& GetSize() const { return size_; }

  bool HasContentOf(const GrValueSize& other) const { return size_ == other.size_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void Accept(GrValueVisitor& visitor) const override;
  // Weighting the width keeps 10 x 20 and 20 x 10 from sharing a hash merely because their numbers
  // are the same.
  std::uint32_t Hash() const override { return GrHashNumber(size_.width) * 31 + GrHashNumber(size_.height); }
  bool Equals(const GrValue& other) const override;

 private:
  GSize size_;
};

// The bounding box of a reported object.
class GrValueObjectInfo final : public GrValueOf<GrValueObjectInfo, GrValueType::kObjectInfo> {
 public:
  explicit GrValueObjectInfo(const GRect& box = GRect()) : box_(box) {}
  const GRect& GetBox() const { return box_; }

  bool HasContentOf(const GrValueObjectInfo& other) const { return box_ == other.box_; }
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void Accept(GrValueVisitor& visitor) const override;
  std::uint32_t Hash() const override;

 private:
  GRect box_;
};

// Says that the value inside is one or more lengths in points: they are shown in the user's unit, with its name.
class GrValueWithUnit final : public GrValueOf<GrValueWithUnit, GrValueType::kWithUnit> {
 public:
  // Takes over the value. With null, the wrapper stays empty until ReadFrom finds one.
  explicit GrValueWithUnit(std::unique_ptr<GrValue> inner = nullptr) : inner_(std::move(inner)) {}
  explicit GrValueWithUnit(double points) : inner_(std::make_unique<GrValueNumber>(points)) {}
  // Clone in GrValueOf copies through this constructor. The unique_ptr cannot be copied, so the
  // inner value is cloned and both wrappers own one of their own.
  GrValueWithUnit(const GrValueWithUnit& other)
      : GrValueOf(other), inner_(other.inner_ ? other.inner_->Clone() : nullptr) {}
  const GrValue* GetInner() const { return inner_.get(); }  // null only when it was stored without

  bool HasContentOf(const GrValueWithUnit& other) const;
  void ReadFrom(const GAObject& stored) override;
  GAObject WriteTo(const GADoc& doc) const override;
  void Accept(GrValueVisitor& visitor) const override;
  void KeepResources(GrResourceKeeper& keeper) override;
  // Inverting the bits keeps a length apart from the bare number in it: an inner hash of 5 becomes
  // 0xFFFFFFFA. Equal inner values still give equal hashes.
  std::uint32_t Hash() const override { return inner_ ? ~inner_->Hash() : 0; }
  bool Equals(const GrValue& other) const override;
  bool IsLess(const GrValue& other) const override;

 private:
  // May be null, so the methods check it before each use.
  std::unique_ptr<GrValue> inner_;
};
