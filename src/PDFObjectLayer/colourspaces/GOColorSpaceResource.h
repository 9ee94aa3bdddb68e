#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "BasicFrameworkCoreLayer/core/GString.h"
#include "BasicFrameworkCoreLayer/core/GValue.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/resources/GOResource.h"

class GAArray;
class GOColor;
class GOColorSpaceResource;

using GOColorSpaceRef = GSharedObject<GOColorSpaceResource>;

// What one component of a colour may be.
struct GOColorRange {
  double min = 0, max = 1;

  // NaN stays.
  double Clamp(double value) const { return min > value ? min : value > max ? max : value; }
  bool operator==(const GOColorRange&) const = default;
};

// Base of all colour spaces, patterns included. The object factory makes one for each PDF object, so "DeviceGray" may
// be several resources: compare by family or IsEqual, never by pointer. The parameters are read from the PDF object
// when they are asked for, and malformed ones throw a GOSimpleException then; setters change that object in place, for
// all who use it.
class GOColorSpaceResource : public GOResource {
 public:
  // The families. The codes are sets of bits, and are stored in settings and reports.
  enum ColorSpaceType : std::int32_t {
    kNoFamily = 0,
    kIndexed = 16,
    kSeparation = 32,
    kDeviceN = 64,
    kDeviceRGB = 513,
    kDeviceCMYK = 514,
    kDeviceGray = 520,
    kCalRGB = 1025,
    kLab = 1028,
    kCalGray = 1032,
    kICCBased = 1152,
    kShadingPattern = 2048,
    kTilingPattern = 4096,
    kUncoloredTilingPattern = 8192,  // with its underlying space
    kTilingBase = 16384,             // [/Pattern base], which is no pattern yet
  };
  enum FamilyBit : std::int32_t {
    kRGBBit = 1,
    kCMYKBit = 2,
    kLabBit = 4,
    kGrayBit = 8,
    kProfileBit = 128,
    kDeviceBit = 512,
    kCIEBit = 1024,
  };

  static constexpr GOObjectTypeSet kTypes = GOResource::kTypes | GOObjectTypeSet::Of(GOObjectKind::kColorSpaceResource);

  // Lets the object factory make colour spaces, patterns, functions and halftones.
  static void Register();

  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  GSharedObject<GOResource> CreateFromObject(const GAObject& object) const override;
  // The space, then the spaces that it is made of, each once a run.
  void Accept(GOVisitor& visitor) override;

  // What it is.
  virtual ColorSpaceType GetFamily() const = 0;
  // "DeviceRGB", "Separation", "ShadingPattern": not for users.
  virtual GBuffer GetFamilyName() const;
  bool IsDevice() const { return HasFamilyBit(kDeviceBit); }
  bool IsCIEBased() const { return HasFamilyBit(kCIEBit); }
  bool HasFamilyBit(FamilyBit bit) const { return (GetFamily() & static_cast<std::int32_t>(bit)) != 0; }
  bool IsNonPattern() const { return !IsKind(GOObjectKind::kPatternResource); }
  // The space as one of its classes, or null: `if (auto* spot = space.As<GOSeparationSpace>())`.
  template <class T>
  T* As() {
    return IsKind(T::kKind) ? static_cast<T*>(this) : nullptr;
  }
  template <class T>
  const T* As() const {
    return IsKind(T::kKind) ? static_cast<const T*>(this) : nullptr;
  }
  // Of one family and defined alike, in whatever documents. False for what can't be read.
  virtual bool IsEqual(const GOColorSpaceResource& other) const;

  // Values. An uncoloured pattern answers for its underlying space; the other patterns have no components and no
  // values.
  virtual std::int32_t GetComponentCount() const = 0;
  // Replaces the content of the table by one range for each component, and answers their number.
  virtual std::int32_t GetComponentRanges(GTable<GOColorRange>& ranges) const;
  // Into the ranges; NaN stays.
  virtual void ClampValue(GOColorValue& value) const;
  // The value itself when it is of the space's class, one of that class for a GOColorNValue with the right number of
  // components, else null.
  virtual std::unique_ptr<GOColorValue> AdoptValue(std::unique_ptr<GOColorValue> value) const = 0;
  // What AdoptValue makes of a GOColorNValue with these components.
  virtual std::unique_ptr<GOColorValue> CreateValue(std::span<const double> components) const;
  // The colour that setting the space selects.
  virtual std::unique_ptr<GOColorValue> CreateDefaultValue() const = 0;
  // Paper white; null for patterns.
  std::unique_ptr<GOColorNValue> CreateWhiteValue() const;

  // Related spaces. They are null where the file names none that can be used, or where they lead round in a ring.

  // In which the colours are given: the base of an Indexed space or of [/Pattern base], the space of a shading, the
  // base space of what underlies an uncoloured pattern; else the space itself. A coloured tiling pattern throws
  // 1118000.
  virtual GOColorSpaceRef GetBaseSpace() const;
  // GetBaseSpace, as long as that is Indexed, a shading pattern or an uncoloured pattern.
  GOColorSpaceRef GetUltimateBaseSpace() const;
  // What stands in where the family is not honoured: the alternate of Separation and DeviceN, that of the base for
  // Indexed spaces and patterns, null for a coloured tiling pattern; else, for ICCBased too, the space itself.
  virtual GOColorSpaceRef GetRenderingSpace() const;

  // Colours; null for patterns, and where the value does not fit.
  // A colour of this space, but for Indexed the palette's colour in the base space.
  virtual std::unique_ptr<GOColor> CreateColor(const GOColorValue& value) const;
  // What the value finally stands for, in a device or CIE-based space.
  virtual std::unique_ptr<GOColor> CreateBaseColor(const GOColorValue& value) const;

  // Questions of checks and fixes; GOColorantNames has those about colorants.
  bool IsAdditive() const;        // more of each component is lighter
  bool IsGrayCompatible() const;  // prints with one grey or black component
  virtual bool IsNChannel() const { return false; }

  // For users, in their language: "RGB", "Spot Color".
  static GString GetFamilyDisplayName(std::int32_t family);
  // The same, but "Separation: Gold (Spot color)" or "DeviceN (Multiple spot colors)". Empty for no space.
  static GString Describe(const GOColorSpaceResource* space, bool withName);

  // The PDF object of the families that are arrays; throws 1000000 for others.
  GAArray GetArray() const;

 protected:
  explicit GOColorSpaceResource(const GAObject& object)
      : GOResource(object, kGAName | kGAArray | kGADict | kGAStream) {}

  virtual void VisitParts(GOVisitor& visitor);
  GOColorSpaceRef Share() const { return GOColorSpaceRef(const_cast<GOColorSpaceResource*>(this)); }
  // The space of an object that this one names as its base or alternate. Null for patterns and for chains that are too
  // long, so that what is kept forms no ring.
  GOColorSpaceRef ResolveLink(const GAObject& object) const;
  // Stores an object of any document in the array.
  void SetElement(std::int32_t index, GAObject object) const;
};

template <>
struct GValueType<GOColorSpaceResource::ColorSpaceType> : GValueTypeCode<1004> {};
