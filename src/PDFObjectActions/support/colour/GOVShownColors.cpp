#include "PDFObjectActions/support/colour/GOVShownColors.h"

#include <optional>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/colour/GOVGradientMemo.h"
#include "PDFObjectActions/support/state/GOVPlacedGradient.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "PDFObjectToolsLayer/shadings/GOSpreadColors.h"

void GOVSpreadShownColors(GOElement& element, GOSoftMaskDict& mask, const GMatrix& place, GOVGradientMemo& memo) {
  const auto spread = [&](const GOShadingResource& shading) -> GSharedObject<GOShadingResource> {
    if (shading.GetShadingType() == GOShadingType::kFunctionBased) return GOSpreadShownColors(shading, {});
    const auto isSame = [&](const GOShadingResource& other) { return other.GetObject() == shading.GetObject(); };
    const std::optional<GOVPlacedGradient> own = GOVPlacedGradient::Find(element, isSame),
                                           shown = own ? GOVPlacedGradient::FindInMask(mask) : std::nullopt;
    if (!shown) return {};
    const GMatrix toMask = own->place.Then(place.GetInverse());
    return GOSpreadShownColors(
        shading, [&](const GPoint& point) { return shown->GetOpacityAt(GPoint(point).Transform(toMask)); });
  };
  memo.Change(GOVPaints(element), kGOVBothSides, spread);
}
