/*
 * Converts what uses an Indexed space to the base space of that palette, by a different way for
 * each kind of object. Image samples go through GOVSamples::DeIndex, and the element's own colours
 * through DeIndexColor. Shadings are rebuilt with a PaletteFunction that maps an index to its
 * palette entry; the result is only registered as a replacement, and the change is reported later
 * by ChangeElement.
 */
#include <algorithm>
#include <cmath>
#include <memory>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVOwnColors.h"
#include "PDFObjectActions/support/colour/GOVSpaceParameters.h"
#include "PDFObjectActions/support/images/GOVImageMemo.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOIndexedSpace.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/images/GOImageInterface.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "PDFObjectToolsLayer/colour/GOColorConvertorFunction.h"
#include "PDFObjectToolsLayer/images/GOVSamples.h"
#include "PDFObjectToolsLayer/shadings/GOConvertShading.h"
#include "VisitorFrameworkLayer/base/GOVisitorRegistry.h"
#include "VisitorFrameworkLayer/kinds/GOVChange.h"

namespace {

// From an index to its colour.
class PaletteFunction final : public GOComputedFunction {
 public:
  explicit PaletteFunction(const GOIndexedSpace& space)
      : GOComputedFunction(GORangesOfSpace(space), GORangesOfSpace(*space.GetBaseSpace())), space_(space) {}

  void Evaluate(const GTable<double>& in, GTable<double>& out) const override {
    // Missing input, negative values and NaN, for which the comparison fails, give index 0, and
    // anything above Hival gives Hival. With a Hival of 3, 1.6 rounds to entry 2 and 9 becomes
    // entry 3.
    const double index = in.IsEmpty() || !(in[0] > 0) ? 0 : std::min<double>(in[0], space_.GetHival());
    out.Clear();
    for (const double value : space_.GetPaletteEntry(static_cast<std::int32_t>(std::lround(index)))) out.Append(value);
  }

 private:
  const GOIndexedSpace& space_;
};

}  // namespace

// Gives colours, images and shadings of Indexed spaces the same colours in the base space.
class GOVChangeDeIndex final : public GOVClass<GOVChangeDeIndex, GOVDefaultChange> {
 public:
  GOVChangeDeIndex()
      : GOVClass({.id = 4722,
                  .name = kName,
                  .finding = kFinding,
                  .certify = GOVCertify::kColor,
                  .kinds = GOVKinds::kAllContents | GOVKinds::kColorSpaceResource}) {}

  void EndRun() override { images_.Reset(); }

  Result ChangeElement(GOElement& element) override {
    const bool tookShading = GetProcessingStrategy().TakeRestartRequest();
    const GOVPaints paints(element);
    // A mask has no colours in its samples and is painted with the element's own colour, so it
    // goes on to the colour path below.
    if (GOImageInterface* const image = paints.GetImage(); image && !paints.IsMask()) {
      return Changed(images_->Change(
          *image, [&] { return GOVSamples::DeIndex(*image); }, GOVImageMemo::kSamples));
    }
    // A request taken above makes the element count as changed even if none of its own colours
    // did.
    return Changed(GOVChangeOwnColors(element, DeIndexColor) || tookShading);
  }

  Result ChangeShadingResource(GOShadingResource& shading) override {
    const auto indexed = GOSpaceAs<GOIndexedSpace>(shading.GetImplementation() ? shading.GetColorSpace() : nullptr);
    const GOColorSpaceRef base = indexed ? indexed->GetBaseSpace() : nullptr;
    // Without an implementation, an Indexed space or a converted result, one of these is null and
    // nothing is replaced. The palette function only refers to the space, which indexed holds
    // during the call.
    if (const GOShadingRef plain = base ? GOConvertShading(shading, base, PaletteFunction(*indexed)) : nullptr) {
      GetProcessingStrategy().AddReplacement(shading, *plain, false);
    }
    return kUnchanged;  // until a selected element takes it
  }

 private:
  static bool DeIndexColor(GOColor& color, GOVSide) {
    const GOColorSpaceRef& space = color.GetColorSpace();
    // For a pattern, the space that may be Indexed is the one beneath it.
    if (!color.GetValue() || !GOSpaceAs<GOIndexedSpace>(space->IsNonPattern() ? space : space->GetBaseSpace()))
      return false;
    const std::unique_ptr<GOColor> plain = color.CreateConvertedColor();
    if (!plain || !plain->GetValue()) return false;
    // Assigned last, so a colour that can't be converted stays untouched.
    color = GOVKeepingPattern(color, *plain);
    return true;
  }

  static inline const GText kName{410608, "Convert indexed color space to base color space"};
  static inline const GText kFinding{4310610, "Converted object to base color space"};

  GOVWork<GOVImageMemo> images_;
};

const GOVRegistration<GOVChangeDeIndex> kRegisterChangeDeIndex;
