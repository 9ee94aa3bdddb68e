#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"

#include <algorithm>

#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/elements/GOElement.h"

namespace {

GOColorSpaceRef BaseOfPaint(const GOColor& color) {
  return color.HasColorSpace() ? color.GetColorSpace()->GetUltimateBaseSpace() : nullptr;
}

bool HasAllProcessPlates(const GOColorSpaceResource& space) {
  const GTable<GBuffer> names = GOColorantNames::GetAll(space);
  return std::ranges::all_of(GOColorantNames::kProcess, [&](std::string_view plate) {
    return std::ranges::any_of(names, [&](const GBuffer& name) { return name.View() == plate; });
  });
}

bool IsSolidBlack(const GOColor& cmyk) {
  constexpr double kSolid = 0.99;
  const std::span<const double> inks = cmyk.View();
  return std::ssize(inks) == GOCMYKValue::kCount && std::ranges::count(inks.first(3), 0) == 3 && inks[3] > kSolid;
}

// In any space; black is meant to overprint.
bool IsBlackPaint(const GOColor& color) {
  const std::span<const double> light = color.View();
  return IsSolidBlack(color) ||
         (std::ssize(light) < GOCMYKValue::kCount && std::ranges::count(light, 0) == std::ssize(light));
}

}  // namespace

GOVKeptOverprint::GOVKeptOverprint(const GOVPaints& paints)
    : paints_(paints),
      fill_(FindPaint(kGOVFill)),
      stroke_(FindPaint(kGOVStroke)),
      covering_(GOVSidesOf(IsCovering(kGOVFill, fill_), IsCovering(kGOVStroke, stroke_))) {}

bool GOVKeptOverprint::IsCovering(GOVSide side, Paint paint) const {
  if (paint != kAllProcessPlates && (paint != kCMYK || paints_.GetElement().GetOverprintMode())) return false;
  const GOColor& color = paints_.GetColor(side);
  return !BaseOfPaint(color)->As<GOSpecialColorSpace>() && !(color.GetValue() && IsBlackPaint(color));
}

GOVKeptOverprint::Paint GOVKeptOverprint::FindPaint(GOVSide side) const {
  const GOColorSpaceRef base =
      paints_.HasColor(side) && paints_.GetOverprint(side) ? BaseOfPaint(paints_.GetColor(side)) : nullptr;
  if (!base) return kNoOverprint;
  if (base->As<GOSpecialColorSpace>()) return HasAllProcessPlates(*base) ? kAllProcessPlates : kInk;
  // With a profile CMYK is taken for DeviceCMYK, as printers do.
  const bool isCMYK = paints_.GetColor(side).GetValue() && base->GetComponentCount() == GOCMYKValue::kCount;
  return isCMYK ? kCMYK : kAllProcessPlates;
}

void GOVKeptOverprint::Restore() const {
  const bool mode = paints_.GetElement().GetOverprintMode();
  std::int32_t inMode0 = kGOVNoSide, inMode1 = kGOVNoSide;
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    const Paint old = side == kGOVFill ? fill_ : stroke_;
    const GOColor& color = paints_.GetColor(side);
    const GOColorSpaceRef base = old != kNoOverprint && color.GetValue() ? BaseOfPaint(color) : nullptr;
    if (base && (covering_ & side) && base->As<GOSpecialColorSpace>() && !HasAllProcessPlates(*base)) {
      paints_.SetOverprint(side, false);
    }
    if (!base || base->GetFamily() != GOColorSpaceResource::kDeviceCMYK) continue;
    // Solid black is meant to overprint, whatever it was written in.
    const bool wantsMode1 = old == kInk || (mode && (old == kCMYK || IsSolidBlack(color)));
    (wantsMode1 ? inMode1 : inMode0) |= side;
  }
  if (inMode0 == kGOVNoSide && inMode1 == kGOVNoSide) return;
  if (mode != (inMode1 != kGOVNoSide)) paints_.GetElement().SetOverprintMode(!mode);
  if (inMode1 != kGOVNoSide && inMode0 != kGOVNoSide) paints_.SetOverprint(static_cast<GOVSide>(inMode0), false);
}

void GOVKnockOutWhite(const GOVPaints& paints) {
  const auto isWhiteCMYK = [](const GOColor& color) {
    const GOColorSpaceRef base = IsWhiteColor(color) ? BaseOfPaint(color) : nullptr;
    return base && base->GetComponentCount() == GOCMYKValue::kCount;
  };
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    if (paints.HasColor(side) && paints.GetOverprint(side) && isWhiteCMYK(paints.GetColor(side)))
      paints.SetOverprint(side, false);
  }
}
