#pragma once

#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

class GOColor;

// Selects the objects of one class that are painted in one type of colour. It has no ID: GOVCheckColorType makes it.
class GOVSelectColorType final : public GOVClass<GOVSelectColorType, GOVDefaultSelect> {
 public:
  enum ElementType : std::int32_t { kTextAndLineArt, kImages, kAnyObject, kTransparencyGroups };
  enum ColorType : std::int32_t {
    kRGB,
    kCMYK,
    kIndexed,
    kDeviceSpecific,
    kCalibrated,
    kUnknown,  // never met: a page with such a space can't be read
    kGray,
    kCalibratedGray,
    kCalibratedRGB,
    kLab,
    kICCBased,
    kPatternOrShading,
    kSpotColor,
    kImpureGray,   // RGB gray, or equal amounts of cyan, magenta and yellow
    kImpureBlack,  // RGB black, or black with traces or much of the other inks
    kNChannel,
  };

  // `carried` is only stored.
  explicit GOVSelectColorType(ElementType elements = kAnyObject, ColorType type = kRGB, bool carried = false,
                              bool ignoreDeviceNProcessColors = true);
  // ICC-based colours then count as those of their alternate space.
  void SetSpecialColorRangeIncludesICC(bool includes);
  ElementType GetElementType() const { return elements_; }
  ColorType GetColorType() const { return type_; }
  // The GOColorantKinds that make a space one of spot colours.
  std::int32_t GetSpotKinds(const GOColorSpaceResource& space) const;

  // For kImpureGray or kImpureBlack.
  static bool IsGrayOrBlackValue(ColorType type, const GOColor& color, bool includesICC);

  bool SelectTransparencyGroup(GOTransparencyGroup& group) override;
  bool SelectPath(GOPath& path) override;
  bool SelectText(GOText& text) override;
  bool SelectImageInterface(GOImageInterface& image) override;
  bool SelectShading(GOShading& shading) override;

 private:
  void Fields(GOVFields& f) override;
  bool IsSpaceOfType(const GOColorSpaceResource& space) const;
  bool SelectPaints(GOElement& element, ElementType otherClass) const;

  ElementType elements_;
  ColorType type_;
  bool carried_, ignoreProcess_;
  bool includesICC_ = false;
};
