#include "PDFObjectActions/support/colour/GOVShownColors.h"

#include <algorithm>
#include <optional>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectActions/support/state/GOVPlacedGradient.h"
#include "PDFObjectLayer/state/GOSoftMaskDict.h"
#include "PDFObjectToolsLayer/shadings/GOSpreadColors.h"

void GOVSpreadShownColors(GOElement& element, GOSoftMaskDict& mask, const GMatrix& place, GOVShownColors& known) {
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    const std::optional<GOVPlacedGradient> own = GOVPlacedGradient::Find(element, side);
    if (!own) continue;
    const bool tellsHidden = own->shading->GetShadingType() == GOShadingType::kFunctionBased;
    const GMatrix toMask = tellsHidden ? GMatrix() : own->place.Then(place.GetInverse());
    const auto spread = [&](const GOShadingResource& shading) -> GSharedObject<GOShadingResource> {
      if (tellsHidden) return GOSpreadShownColors(shading, {});
      const std::optional<GOVPlacedGradient> shown = GOVPlacedGradient::FindInMask(mask);
      if (!shown) return {};
      return GOSpreadShownColors(
          shading, [&](const GPoint& point) { return shown->GetOpacityAt(GPoint(point).Transform(toMask)); });
    };
    auto memo = std::ranges::find(known, toMask, &GOVShownColors::value_type::first);
    if (memo == known.end()) memo = known.insert(memo, {toMask, {}});
    memo->second.Change(GOVPaints(element), side, spread);
  }
}
