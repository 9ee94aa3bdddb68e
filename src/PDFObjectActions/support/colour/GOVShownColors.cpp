/*
 * Gives the fill and the stroke gradient of an element new colors according to the opacity of the
 * mask at their points. The side's gradient goes through a memo chosen by its matrix to the mask.
 */
#include "PDFObjectActions/support/colour/GOVShownColors.h"

#include <algorithm>

#include "PDFObjectActions/support/GOVPaints.h"
#include "PDFObjectToolsLayer/shadings/GOSpreadColors.h"

void GOVSpreadShownColors(GOElement& element, const std::optional<GOVPlacedGradient>& mask, const GMatrix& place,
                          GOVShownColors& known) {
  if (!mask) return;
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    const std::optional<GOVPlacedGradient> own = GOVPlacedGradient::Find(element, side);
    if (!own) continue;
    const bool tellsHidden = own->shading->GetShadingType() == GOShadingType::kFunctionBased;
    // Leads from the gradient's own space to the page and back into the mask's. Function-based
    // shadings are spread without asking the mask, so they share the entry under the identity
    // matrix.
    const GMatrix toMask = tellsHidden ? GMatrix() : own->place.Then(place.GetInverse());
    const auto spread = [&](const GOShadingResource& shading) -> GSharedObject<GOShadingResource> {
      if (tellsHidden) return GOSpreadShownColors(shading, {});
      return GOSpreadShownColors(
          shading, [&](const GPoint& point) { return mask->GetOpacityAt(GPoint(point).Transform(toMask)); });
    };
    auto memo = std::ranges::find(known, toMask, &GOVShownColors::value_type::first);
    if (memo == known.end()) memo = known.insert(memo, {toMask, {}});
    memo->second.Change(GOVPaints(element), side, spread);
  }
}
