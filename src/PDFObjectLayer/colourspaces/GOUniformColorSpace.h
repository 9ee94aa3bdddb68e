#pragma once

#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"

// Base of every colour space that is no pattern: a colour in it is the same all over the object.
class GOUniformColorSpace : public GOColorSpaceResource {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kUniformColorSpace;
  static constexpr GOObjectTypeSet kTypes = GOColorSpaceResource::kTypes | GOObjectTypeSet::Of(kKind);

  std::unique_ptr<GOColor> CreateColor(const GOColorValue& value) const override;
  std::unique_ptr<GOColor> CreateBaseColor(const GOColorValue& value) const override;

 protected:
  using GOColorSpaceResource::GOColorSpaceResource;
};

// Gives a space whose values are of one fixed class all that follows from that class.
template <class Base, class Value>
class GOSpaceOfValues : public Base {
 public:
  std::int32_t GetComponentCount() const final { return Value::kCount; }
  std::unique_ptr<GOColorValue> CreateDefaultValue() const override { return std::make_unique<Value>(); }
  std::unique_ptr<GOColorValue> CreateValue(std::span<const double> components) const final {
    if (components.size() != static_cast<std::size_t>(Value::kCount)) return nullptr;
    auto value = std::make_unique<Value>();
    value->SetView(components);
    return value;
  }
  std::unique_ptr<GOColorValue> AdoptValue(std::unique_ptr<GOColorValue> value) const final {
    if (!value || value->GetKind() == Value::kKind) return value;
    return value->GetKind() == GOColorValue::kN ? CreateValue(value->View()) : nullptr;
  }

 protected:
  explicit GOSpaceOfValues(const GAObject& object) : Base(object) {}
};
