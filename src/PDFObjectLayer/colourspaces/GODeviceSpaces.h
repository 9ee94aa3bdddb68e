/*
 * Builds the three device colour spaces from one template, which fixes the run-time kind, the
 * family and the class of the colour values at compile time. The shared base does its work from
 * the family alone: it picks the name by it and compares spaces by it. Each type mask adds its own
 * kind to the mask of its base, so a space answers to its own class and to those it derives from.
 */
#pragma once

#include "PDFObjectLayer/colourspaces/GOUniformColorSpace.h"

// Base of DeviceGray, DeviceRGB and DeviceCMYK. They never read their object: two of one family are equal. The factory
// has one of each that all documents share (GetDeviceGraySpace and so on).
class GODeviceColorSpace : public GOUniformColorSpace {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kDeviceColorSpace;
  static constexpr GOObjectTypeSet kTypes = GOUniformColorSpace::kTypes | GOObjectTypeSet::Of(kKind);

  GBuffer GetFamilyName() const final;
  bool IsEqual(const GOColorSpaceResource& other) const final { return other.GetFamily() == GetFamily(); }
  void ClampValue(GOColorValue& value) const final;

 protected:
  using GOUniformColorSpace::GOUniformColorSpace;
};

// kind and family have to belong together, since type tests go by the mask and equality goes by
// the family. Value is the class that colour values of the space have, so it must hold as many
// components as the family does.
template <GOObjectKind kind, GOColorSpaceResource::ColorSpaceType family, class Value>
class GODeviceSpaceOf : public GOSpaceOfValues<GODeviceColorSpace, Value> {
 public:
  static constexpr GOObjectKind kKind = kind;
  static constexpr GOObjectTypeSet kTypes = GODeviceColorSpace::kTypes | GOObjectTypeSet::Of(kind);

  explicit GODeviceSpaceOf(const GAObject& name) : GOSpaceOfValues<GODeviceColorSpace, Value>(name) {}
  const GOObjectTypeSet& GetTypeMask() const final { return kTypes; }
  GOColorSpaceResource::ColorSpaceType GetFamily() const final { return family; }
};

class GODeviceGraySpace final
    : public GODeviceSpaceOf<GOObjectKind::kDeviceGraySpace, GOColorSpaceResource::kDeviceGray, GOTintValue> {
 public:
  using GODeviceSpaceOf::GODeviceSpaceOf;
};

class GODeviceRGBSpace final
    : public GODeviceSpaceOf<GOObjectKind::kDeviceRGBSpace, GOColorSpaceResource::kDeviceRGB, GORGBValue> {
 public:
  using GODeviceSpaceOf::GODeviceSpaceOf;
};

class GODeviceCMYKSpace final
    : public GODeviceSpaceOf<GOObjectKind::kDeviceCMYKSpace, GOColorSpaceResource::kDeviceCMYK, GOCMYKValue> {
 public:
  using GODeviceSpaceOf::GODeviceSpaceOf;
};
