#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>

#include "BasicFrameworkCoreLayer/core/GTable.h"

// The numbers of a colour; its colour space says what they mean and which class holds them. A value has one owner,
// usually a GOColor, and takes any numbers: clamping is the business of the space.
class GOColorValue {
 public:
  enum Kind : std::int32_t { kRGB = 0, kCMYK = 1, kTint = 2, kLab = 3, kIndexed = 4, kN = 5 };

  virtual ~GOColorValue();

  virtual std::unique_ptr<GOColorValue> Clone() const = 0;
  virtual Kind GetKind() const = 0;
  // The components in their order, without a copy; valid until the value changes.
  virtual std::span<const double> View() const = 0;
  // Takes the leading numbers and keeps its kind; too few change nothing. A GOColorNValue takes them all.
  virtual void SetView(std::span<const double> components) = 0;

  std::int32_t GetComponentCount() const { return static_cast<std::int32_t>(View().size()); }
  // Appends, but a GOColorNValue replaces: pass an empty table.
  virtual void GetComponents(GTable<double>& out) const;
  // Of the same kind, and equal within the process-wide tolerance of GDoubleEqual; indices exactly.
  bool IsEqual(const GOColorValue& other) const;
  void Assign(const GOColorValue& other) { SetView(other.View()); }

 protected:
  GOColorValue() = default;
  GOColorValue(const GOColorValue&) = default;
  GOColorValue& operator=(const GOColorValue&) = default;
};

// What the values with a fixed number of components share.
template <class Self, GOColorValue::Kind kind, std::size_t count>
class GOFixedColorValue : public GOColorValue {
 public:
  static constexpr Kind kKind = kind;
  static constexpr std::int32_t kCount = count;

  std::unique_ptr<GOColorValue> Clone() const final { return std::make_unique<Self>(static_cast<const Self&>(*this)); }
  Kind GetKind() const final { return kind; }
  std::span<const double> View() const final { return components_; }
  void SetView(std::span<const double> components) override {
    if (components.size() < count) return;
    for (std::size_t i = 0; i < count; ++i) components_[i] = components[i];
  }

 protected:
  explicit GOFixedColorValue(const std::array<double, count>& components) : components_(components) {}

  std::array<double, count> components_;
};

// Of DeviceRGB and CalRGB.
class GORGBValue final : public GOFixedColorValue<GORGBValue, GOColorValue::kRGB, 3> {
 public:
  GORGBValue() : GORGBValue(0, 0, 0) {}
  GORGBValue(double red, double green, double blue) : GOFixedColorValue({red, green, blue}) {}

  void GetRGB(double& red, double& green, double& blue) const {
    red = components_[0], green = components_[1], blue = components_[2];
  }
  GORGBValue& SetComponents(double red, double green, double blue) {
    components_ = {red, green, blue};
    return *this;
  }
};

// Of DeviceCMYK; black unless told otherwise.
class GOCMYKValue final : public GOFixedColorValue<GOCMYKValue, GOColorValue::kCMYK, 4> {
 public:
  GOCMYKValue() : GOCMYKValue(0, 0, 0, 1) {}
  GOCMYKValue(double cyan, double magenta, double yellow, double black)
      : GOFixedColorValue({cyan, magenta, yellow, black}) {}

  void GetCMYK(double& cyan, double& magenta, double& yellow, double& black) const {
    cyan = components_[0], magenta = components_[1], yellow = components_[2], black = components_[3];
  }
  void SetCMYK(double cyan, double magenta, double yellow, double black) {
    components_ = {cyan, magenta, yellow, black};
  }
};

// Of DeviceGray and CalGray, where 0 is black, and of Separation spaces, where 0 is no ink.
class GOTintValue final : public GOFixedColorValue<GOTintValue, GOColorValue::kTint, 1> {
 public:
  explicit GOTintValue(double tint = 0) : GOFixedColorValue({tint}) {}

  double GetTint() const { return components_[0]; }
  void SetTint(double tint) { components_[0] = tint; }
};

// Of Lab spaces, in their own ranges: L* from 0 to 100.
class GOLabValue final : public GOFixedColorValue<GOLabValue, GOColorValue::kLab, 3> {
 public:
  GOLabValue() : GOLabValue(0, 0, 0) {}
  GOLabValue(double lightness, double a, double b) : GOFixedColorValue({lightness, a, b}) {}

  void GetLab(double& lightness, double& a, double& b) const {
    lightness = components_[0], a = components_[1], b = components_[2];
  }
  void SetLab(double lightness, double a, double b) { components_ = {lightness, a, b}; }
};

// Of Indexed spaces. Other numbers stay as they are; GetIndex cuts them toward zero.
class GOIndexedValue final : public GOFixedColorValue<GOIndexedValue, GOColorValue::kIndexed, 1> {
 public:
  explicit GOIndexedValue(std::int32_t index = 0) : GOFixedColorValue({static_cast<double>(index)}) {}

  void SetView(std::span<const double> components) override;
  std::int32_t GetIndex() const { return static_cast<std::int32_t>(components_[0]); }
  void SetIndex(std::int32_t index) { components_[0] = index; }
};

// Any number of components: the value of DeviceN spaces, and the neutral form that every space adopts when the number
// is its own.
class GOColorNValue final : public GOColorValue {
 public:
  explicit GOColorNValue(std::int32_t count = 0) { components_.SetCount(count); }  // all 0
  explicit GOColorNValue(GTable<double> components) : components_(std::move(components)) {}
  explicit GOColorNValue(std::span<const double> components) { SetView(components); }

  std::unique_ptr<GOColorValue> Clone() const override { return std::make_unique<GOColorNValue>(*this); }
  Kind GetKind() const override { return kN; }
  std::span<const double> View() const override { return {components_.begin(), components_.end()}; }
  void SetView(std::span<const double> components) override;
  void GetComponents(GTable<double>& out) const override { out = components_; }
  void SetComponents(const GTable<double>& components) { components_ = components; }

 private:
  GTable<double> components_;
};
