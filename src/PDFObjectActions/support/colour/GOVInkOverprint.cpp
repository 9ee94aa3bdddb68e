/*
 * Remembers which sides of an element overprint in Separation or DeviceN, and turns on overprint
 * mode 1 once a conversion has taken such a side to DeviceCMYK. The first function has to run
 * before the colours change, since the second looks at the new spaces and can no longer tell what
 * they were.
 */
#include "PDFObjectActions/support/colour/GOVInkOverprint.h"

#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/elements/GOElement.h"

namespace {

GOColorSpaceRef GetOverprintingBase(const GOVPaints& paints, GOVSide side) {
  const GOColorSpaceRef space =
      paints.HasColor(side) && paints.GetOverprint(side) ? paints.GetColor(side).GetColorSpace() : nullptr;
  return space ? space->GetUltimateBaseSpace() : nullptr;
}

}  // namespace

GOVSide GOVGetOverprintingInks(const GOVPaints& paints) {
  const auto isInk = [&](GOVSide side) {
    const GOColorSpaceRef base = GetOverprintingBase(paints, side);
    return base && base->As<GOSpecialColorSpace>();
  };
  if (paints.GetElement().GetOverprintMode()) return kGOVNoSide;
  return GOVSidesOf(isInk(kGOVFill), isInk(kGOVStroke));
}

void GOVKeepInkOverprint(const GOVPaints& paints, GOVSide inks) {
  if (inks == kGOVNoSide) return;
  std::int32_t converted = kGOVNoSide;
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    const GOColorSpaceRef base = GetOverprintingBase(paints, side);
    if (base && base->GetFamily() == GOColorSpaceResource::kDeviceCMYK) converted |= side;
  }
  // The mode applies to both sides. If the fill was the ink and a stroke overprints in DeviceCMYK
  // as well, converted & ~inks isn't 0 and the mode stays.
  if (converted != kGOVNoSide && (converted & ~inks) == 0) paints.GetElement().SetOverprintMode(true);
}
