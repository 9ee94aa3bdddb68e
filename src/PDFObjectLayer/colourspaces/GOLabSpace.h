#pragma once

#include "PDFObjectLayer/colourspaces/GOCalibratedSpaces.h"

// [/Lab << >>]. L* runs from 0 to 100, a* and b* over the space's Range, which is -100 to 100 where it has none.
class GOLabSpace final : public GOSpaceOfValues<GOWhitePointSpace, GOLabValue> {
 public:
  static constexpr GOObjectKind kKind = GOObjectKind::kLabSpace;
  static constexpr GOObjectTypeSet kTypes = GOCalibratedColorSpace::kTypes | GOObjectTypeSet::Of(kKind);

  explicit GOLabSpace(const GAObject& array) : GOSpaceOfValues(array) {}
  const GOObjectTypeSet& GetTypeMask() const override { return kTypes; }
  ColorSpaceType GetFamily() const override { return kLab; }
  std::int32_t GetComponentRanges(GTable<GOColorRange>& ranges) const override;

  void SetRange(double aMin, double aMax, double bMin, double bMax);
};
