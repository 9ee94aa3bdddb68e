#pragma once

#include "BasicFrameworkCoreLayer/core/GDict.h"
#include "PDFObjectLayer/colourspaces/GOUniformColorSpace.h"

class GOFunction;

// From old names of colorants to new ones. Such names are the bytes of PDF names, in no known encoding.
using GOColorantRenames = GDict<GBuffer, GBuffer>;

// Base of Separation and DeviceN: amounts of colorants, which a tint transform takes into an alternate space. Both of
// these are read once, and are null where the file names none that can be used.
class GOSpecialColorSpace : public GOUniformColorSpace {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kSpecialColorSpace;
  static constexpr GOObjectTypeSet kTypes = GOUniformColorSpace::kTypes | GOObjectTypeSet::Of(kKind);

  ~GOSpecialColorSpace() override;

  GOColorSpaceRef GetRenderingSpace() const final { return GetAlternateSpace(); }
  std::unique_ptr<GOColor> CreateBaseColor(const GOColorValue& value) const final;

  // In the order of the components.
  virtual GTable<GBuffer> GetColorantNames() const = 0;
  virtual void SetColorantNames(const GTable<GBuffer>& names) = 0;
  // Whether anything changed.
  virtual bool RenameColorants(const GOColorantRenames& renames) = 0;
  // The Separation space that describes one colorant, or null.
  virtual GOColorSpaceRef GetColorantSpace(const GBuffer& name) const = 0;

  // The setters take objects of any document.
  GOColorSpaceRef GetAlternateSpace() const;
  void SetAlternateSpace(const GOColorSpaceResource& space);
  // Whether the file has a device space for the alternate, for which a Default space stands where there is one. Colours
  // that fixes make in this space are written like those that were there, so that a colorant keeps one definition.
  bool HasDefaultAlternate() const { return hasDefaultAlternate_; }
  void SetHasDefaultAlternate() { hasDefaultAlternate_ = true; }
  GSharedObject<GOFunction> GetTintTransform() const;
  void SetTintTransform(const GOFunction& function);

  // What one colorant at full strength is in the alternate space. `hasNone`: "None" is among the colorants. False when
  // the alternate is DeviceCMYK and that is to be skipped, or when there is no alternate or no tint transform.
  bool GetColorantAlternateValue(const GBuffer& colorant, ColorSpaceType& alternateFamily, GTable<double>& values,
                                 bool& hasNone, bool skipIfCMYK) const;

 protected:
  enum Element : std::int32_t { kNamesAt = 1, kAlternateAt, kTintTransformAt, kAttributesAt };

  explicit GOSpecialColorSpace(const GAObject& array);

 private:
  mutable GOColorSpaceRef alternate_;
  mutable GSharedObject<GOFunction> tintTransform_;
  bool hasDefaultAlternate_ = false;
};

// [/Separation name alternate function]: one colorant, at full tint unless told otherwise.
class GOSeparationSpace final : public GOSpaceOfValues<GOSpecialColorSpace, GOTintValue> {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kSeparationSpace;
  static constexpr GOObjectTypeSet kTypes = GOSpecialColorSpace::kTypes | GOObjectTypeSet::Of(kKind);

  explicit GOSeparationSpace(const GAObject& array) : GOSpaceOfValues(array) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  ColorSpaceType GetFamily() const override { return kSeparation; }
  std::unique_ptr<GOColorValue> CreateDefaultValue() const override { return std::make_unique<GOTintValue>(1); }

  GBuffer GetColorantName() const;
  void SetColorantName(const GBuffer& name);
  GTable<GBuffer> GetColorantNames() const override { return {GetColorantName()}; }
  void SetColorantNames(const GTable<GBuffer>& names) override;  // exactly one
  bool RenameColorants(const GOColorantRenames& renames) override;
  GOColorSpaceRef GetColorantSpace(const GBuffer& name) const override;

  // False, with the numbers untouched, unless the alternate is DeviceCMYK and the tint transform gives four.
  bool GetTintCMYK(double tint, double& c, double& m, double& y, double& k) const;
  bool GetFullTintCMYK(double& c, double& m, double& y, double& k) const { return GetTintCMYK(1, c, m, y, k); }
};
