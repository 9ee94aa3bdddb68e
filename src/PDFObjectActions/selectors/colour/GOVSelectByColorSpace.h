#pragma once

#include "PDFObjectActions/support/GOVSpaceTests.h"

// Selects by the family of the colour space: that of the fill and the stroke of paths and texts, and that of images and
// shadings. But for the last two kinds it looks through palettes and patterns.
class GOVSelectByColorSpace final : public GOVClass<GOVSelectByColorSpace, GOVSpaceTests> {
 public:
  enum Kind : std::int32_t {
    kOff = -1,  // for the constructors: that test is not made
    kDeviceGray,
    kDeviceRGB,
    kDeviceCMYK,
    kCalGray,
    kCalRGB,
    kLab,
    kICCBased,
    kDeviceN,
    kSeparation,
    kNChannel,
    kIndexed,
    kShadingPattern,
  };

  explicit GOVSelectByColorSpace(Kind fill = kDeviceGray, Kind stroke = kDeviceGray, Kind image = kDeviceRGB)
      : GOVSelectByColorSpace(fill, kAnyCount, stroke, kAnyCount, image, kAnyCount) {}
  // The numbers of components count for ICC-based, DeviceN and NChannel spaces.
  GOVSelectByColorSpace(Kind fill, std::int32_t fillCount, Kind stroke, std::int32_t strokeCount, Kind image,
                        std::int32_t imageCount);

  bool Matches(GOColorSpaceResource& space, const Test& test) override;
  bool SelectShading(GOShading& shading) override;
  bool CheckSettings(GString& message) const override;

 private:
  void Fields(GOVFields& f) override;
  static Test MakeTest(Kind kind, std::int32_t count, Kind whenOff);
  static bool CountFits(const Test& test);

  static inline const GText kName{472610, "Select by color space"};
  static inline const GText kDescription{472611, "Select by color space"};
  static inline const GText kWrongCount{472630, "Line %1: Number of color components is invalid for given color space"};
};
