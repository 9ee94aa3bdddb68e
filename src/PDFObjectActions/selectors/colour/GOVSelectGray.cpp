/*
 * Decides whether colours are gray or nearly so. The hooks for paths, texts and image masks go
 * through SelectPaints, where one gray colour on the wanted sides is enough, while other images
 * are judged by their colour space. All of them end in IsGrayColor, which converts the colour,
 * looks at the family of its base space and only then compares components.
 */
#include <algorithm>
#include <memory>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVColorTexts.h"
#include "PDFObjectActions/support/colour/GOVSideMode.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/elements/GOPath.h"
#include "PDFObjectLayer/elements/GOText.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectToolsLayer/colour/GOICC2GCICCSpaceMap.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVSelect.h"

// Selects what is painted in a gray space, or in RGB or CMYK whose first three components are balanced.
class GOVSelectGray final : public GOVClass<GOVSelectGray, GOVDefaultSelect> {
 public:
  explicit GOVSelectGray(GOVSide sides = kGOVFill, double percent = 1)
      : GOVClass({.id = 4733, .name = kName, .certify = GOVCertify::kColor, .barrier = GOVBarrier::kShares}),
        sides_(sides),
        percent_(percent) {
    Ready();
  }

  GString GetDescription() const override {
    return kDescription.Format(GOVColorText::ForSides(sides_), GString(GBuffer::FromDouble(percent_).CStr()));
  }

  bool SelectPath(GOPath& path) override { return SelectPaints(path, GOVKnownSides(sides_)); }
  bool SelectText(GOText& text) override { return SelectPaints(text, GOVKnownSides(sides_)); }
  bool SelectImageInterface(GOImageInterface& image) override {
    // A mask is painted with the fill colour, whatever sides_ says. Any other image is tested
    // through a colour built from its space alone, so its samples play no part.
    return image.IsImageMask() ? SelectPaints(image.AsElement(), kGOVFill)
                               : IsGrayColor(GOColor(image.GetColorSpace()));
  }

 private:
  void Fields(GOVFields& f) override {
    f("CheckWhat", 1, sides_);
    f("Epsilon", 2, percent_);
  }

  bool SelectPaints(GOElement& element, GOVSide sides) const {
    return GOVPaints(element).AnyColor([&](const GOColor& color, GOVSide) { return IsGrayColor(color); }, sides);
  }

  bool IsGrayColor(const GOColor& color) const {
    // A colour without a space, or one that cannot be converted, leaves `space` null and does not
    // count as gray.
    const std::unique_ptr<GOColor> painted = color.HasColorSpace() ? color.CreateConvertedColor() : nullptr;
    const GOColorSpaceRef space =
        painted && painted->HasColorSpace() ? painted->GetColorSpace()->GetUltimateBaseSpace() : nullptr;
    if (!space) return false;
    // An ICC based space is replaced by the family that is found for it, so that it takes the same
    // path as a device space.
    const auto family =
        space->GetFamily() == GOColorSpaceResource::kICCBased ? GOICCBasedFamilyCode(*space) : space->GetFamily();
    if (family == GOColorSpaceResource::kDeviceGray || family == GOColorSpaceResource::kCalGray) return true;
    const bool canBalance = family == GOColorSpaceResource::kDeviceRGB || family == GOColorSpaceResource::kCalRGB ||
                            family == GOColorSpaceResource::kDeviceCMYK;
    // Taking the first three components of a shorter value would be undefined, so such a value is
    // refused here.
    if (!canBalance || std::ssize(painted->View()) < GORGBValue::kCount) return false;
    // The black of a CMYK colour is left out, so 0.2, 0.2, 0.2, 0.7 is balanced. With 1 per cent
    // allowed, RGB 0.50, 0.51, 0.50 has a spread of 0.01 and passes, while 0.50, 0.52, 0.50 does
    // not.
    const auto [lowest, highest] = std::ranges::minmax(painted->View().first(GORGBValue::kCount));
    return highest - lowest <= percent_ / 100 + kRoundingNoise;
  }

  static inline const GText kName{473530, "Select gray"};
  static inline const GText kDescription{473531, "Select %1 gray within %2 % deviation"};
  static constexpr double kRoundingNoise = 1e-7;  // 0.51 - 0.5 is a little more than 0.01

  GOVSide sides_;
  double percent_;
};

const GOVRegistration<GOVSelectGray> kRegisterSelectGray;
