/*
 * Keeps overprinting objects from covering or revealing other things when their colours are
 * converted. A GOVKeptOverprint classifies fill and stroke on construction, before any change;
 * Require then refuses targets that no overprint mode can serve, DropNewInks cleans up the new
 * CMYK values, and Restore sets the mode or knocks sides out. Those later steps compare the
 * remembered kinds with the colours that the element has by then, so the order matters. The free
 * functions below deal with white, which vanishes where it overprints.
 */
#include "PDFObjectActions/support/colour/GOVKeptOverprint.h"

#include <algorithm>
#include <array>
#include <memory>
#include <vector>

#include "BasicFrameworkCoreLayer/text/GText.h"
#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectActions/support/colour/GOVShownBeneath.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/content/GOBorrowedColor.h"
#include "PDFObjectLayer/core/GOContextStack.h"
#include "PDFObjectLayer/core/GOException.h"
#include "PDFObjectLayer/elements/GOElement.h"
#include "PDFObjectLayer/page/GOPage.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"

namespace {

const GText kCoversBeneath{1121018, "An overprinting object would cover what lies beneath it"};
const GText kShowsBeneath{1121019, "An overprinting object would no longer cover what lies beneath it"};

// Of images and gradients, too.
GOColorSpaceRef BaseOfPaint(const GOVPaints& paints, GOVSide side) {
  const GOColorSpaceRef space = paints.GetSpace(side);
  return space ? space->GetUltimateBaseSpace() : nullptr;
}

// Overprint mode 1 is for these alone, not for images, gradients and patterns (ISO 32000-1, 11.7.4.3).
bool IsPlainColor(const GOColor& color) { return color.GetValue() && color.GetColorSpace()->IsNonPattern(); }

// In CMYK or inks.
bool HasNoInk(const GOColor& color) {
  const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
  const std::span<const double> inks = painted ? painted->View() : std::span<const double>();
  return !inks.empty() && std::ranges::count(inks, 0) == std::ssize(inks);
}

// What it takes in CMYK of the ink that it takes most of.
double GetMostInk(const GOColor& color) {
  const std::unique_ptr<GOColor> cmyk =
      GOConvertColorSimple(color, GOSharedDeviceCMYKSpace(), GOColorUse::kPath, true, false, kGONoIntent);
  // A failed conversion counts as full ink, so that IsLightInk doesn't take it for light and
  // CoverInksWithWhite leaves it alone.
  return cmyk && !cmyk->View().empty() ? std::ranges::max(cmyk->View()) : 1;
}

// Varnishes and white look light even when they are full. Those that look like no ink at all paint nothing in CMYK, but
// white elsewhere.
bool IsLightInk(const GOColorSpaceRef& ink, bool toCMYK) {
  constexpr double kLightest = 0.35;
  // All components are set to 1, the full ink. If that takes at most 0.2 of a CMYK plate it is
  // light; at 0.5 it isn't. One that takes 0 is light only when the target isn't CMYK.
  const double most = GetMostInk(GOColor(ink, std::vector<double>(ink->GetComponentCount(), 1)));
  return most < kLightest && (most > 0 || !toCMYK);
}

// By plate: whether the colour, which overprints and spares plates, has no ink on it. Of the coloured inks, all of
// which may belong to the look of a spot colour, none counts.
std::array<bool, GOCMYKValue::kCount> FindSparedPlates(const GOColor& color) {
  const std::unique_ptr<GOColor> painted = color.GetValue() ? color.CreateConvertedColor() : nullptr;
  std::array<bool, GOCMYKValue::kCount> spared{};
  // Without a colour no plate counts as spared, and GOVDropNewInks then changes nothing.
  if (!painted || !painted->GetValue()) return spared;
  if (painted->GetColorSpace()->As<GOSpecialColorSpace>()) {
    spared[kGOBlackPlate] =
        !GOColorantNames::GetAll(*painted->GetColorSpace()).Contains(GBuffer(GOColorantNames::kBlack));
  } else if (std::ssize(painted->View()) == GOCMYKValue::kCount) {
    std::ranges::transform(painted->View(), spared.begin(), [](double ink) { return ink == 0; });
  }
  return spared;
}

// Such as white on the black plate alone.
bool ClearsProcessPlate(const GOColor& color) {
  const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
  if (!painted || !painted->HasColorSpace()) return false;
  GTable<GBuffer> names;
  GTable<double> tints;
  GOColorantNames::GetPrintingWithTints(*painted->GetColorSpace(), painted->GetValue(), names, tints);
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    if (tints[i] == 0 && GOColorantNames::GetProcessIndex(names[i]) >= 0) return true;
  }
  return false;
}

// Whether the target prints on plates that the inks of the old space left alone.
bool GainsInks(const GOColorSpaceResource& old, const GOColorSpaceResource& target, bool processOnly) {
  const GTable<GBuffer> before = GOColorantNames::GetAll(old);
  return std::ranges::any_of(GOColorantNames::GetAll(target), [&](const GBuffer& name) {
    return (!processOnly || GOColorantNames::GetProcessIndex(name) >= 0) && !before.Contains(name);
  });
}

// In any space; black is meant to overprint.
bool IsBlackPaint(const GOColor& color) {
  const std::span<const double> light = color.View();
  // Gray 0 and RGB 0 0 0 pass by having fewer than four components, all of them 0. An empty colour
  // would pass as well, so IsCovering asks for a value first.
  return GOVIsSolidBlack(color) ||
         (std::ssize(light) < GOCMYKValue::kCount && std::ranges::count(light, 0) == std::ssize(light));
}

template <class F>
void KnockOutWhite(const GOVPaints& paints, GOVSide sides, F wouldVanish) {
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    if (!(sides & side) || !paints.HasColor(side) || !paints.GetOverprint(side)) continue;
    // IsWhiteColor looks at the colour and wouldVanish at its base space; a null base stands for a
    // colour that isn't white.
    const GOColorSpaceRef base = IsWhiteColor(paints.GetColor(side)) ? BaseOfPaint(paints, side) : nullptr;
    if (base && wouldVanish(*base)) paints.SetOverprint(side, false);
  }
}

}  // namespace

bool GOVIsInOverprintMode1(const GOElement& element) {
  return GOFindStateOf(element, GOTransparencyState::kOverprintMode).GetOverprintMode();
}

bool GOVIsSolidBlack(const GOColor& cmyk) {
  constexpr double kSolid = 0.99;
  const std::span<const double> inks = cmyk.View();
  // 0 0 0 1 passes. 0 0 0 0.98 is too weak, and 0.1 0 0 1 has another ink in it.
  return std::ssize(inks) == GOCMYKValue::kCount && std::ranges::count(inks.first(3), 0) == 3 && inks[3] > kSolid;
}

bool GOVCoversProcessPlates(const GOColorSpaceResource& inks) {
  const GTable<GBuffer> names = GOColorantNames::GetAll(inks);
  const auto isNamed = [&](std::string_view plate) {
    return std::ranges::any_of(names, [&](const GBuffer& name) { return name.View() == plate; });
  };
  // Either the one name that stands for all plates is there, or every process ink by its own name.
  return isNamed(GOColorantNames::kAll) || std::ranges::all_of(GOColorantNames::kProcess, isNamed);
}

void GOVDropNewInks(std::array<double, 4>& cmyk, const std::array<bool, 4>& spared) {
  constexpr double kWeak = 0.1, kWeakBlack = 0.125, kMostlyBlack = 0.5;
  constexpr double kGray[] = {0.9, 0.7, 0.7};  // of cyan, magenta and yellow, for black
  // Measured before anything is dropped, so that the limits are the same for all four plates. With
  // 0.05 0.9 0.02 0.2 and only magenta not spared, cyan and yellow lie below 0.09 and go, while
  // black lies above 0.1125 and stays for the next step.
  const double strongest = std::ranges::max(cmyk);
  for (std::size_t i = 0; i < cmyk.size(); ++i) {
    if (spared[i] && cmyk[i] < (i == kGOBlackPlate ? kWeakBlack : kWeak) * strongest) cmyk[i] = 0;
  }
  // Where there is more of it, the other inks make its gray. What is mostly black hides text beneath anyway.
  const double black = spared[kGOBlackPlate] ? cmyk[kGOBlackPlate] : 0;
  // Weak black is 0 by now, so nothing is left to do for it. Black that is the strongest ink is
  // the colour itself, not a by-product.
  if (black == 0 || black >= kMostlyBlack || black >= strongest) return;
  for (const std::int32_t i : {kGOCyanPlate, kGOMagentaPlate, kGOYellowPlate}) {
    // Multiplies what both leave uncovered, so the result can't exceed 1. Magenta 0.9 with black
    // 0.2 becomes 1 - 0.1 * 0.86 = 0.914. Spared plates get nothing, or the gray would clear them
    // after all.
    if (!spared[i]) cmyk[i] = 1 - (1 - cmyk[i]) * (1 - black * kGray[i]);
  }
  cmyk[kGOBlackPlate] = 0;
}

// Has to be made before the colours change, and keeps a reference to the paints, which must
// outlive it. Members are initialized in the order of their declaration, so fill_ and stroke_ have
// to stay ahead of covering_, which is computed from them.
GOVKeptOverprint::GOVKeptOverprint(const GOVPaints& paints)
    : paints_(paints),
      fill_(FindPaint(kGOVFill)),
      stroke_(FindPaint(kGOVStroke)),
      covering_(GOVSidesOf(IsCovering(kGOVFill, fill_), IsCovering(kGOVStroke, stroke_))),
      oldInks_(FindInks()) {
  if (SparesPlates(kGOVFill)) oldFill_ = paints.GetColor(kGOVFill);
  if (SparesPlates(kGOVStroke)) oldStroke_ = paints.GetColor(kGOVStroke);
}

// Reads the colours of the moment: the constructor keeps the result as the old state, and later
// calls give the new one. Overprint plays no part here.
GOVSide GOVKeptOverprint::FindInks() const {
  const auto isInk = [&](GOVSide side) {
    const GOColorSpaceRef base = BaseOfPaint(paints_, side);
    return base && base->As<GOSpecialColorSpace>();
  };
  return GOVSidesOf(isInk(kGOVFill), isInk(kGOVStroke));
}

bool GOVKeptOverprint::IsCovering(GOVSide side, Paint paint) const {
  // Plain CMYK covers all plates in mode 0 alone; in mode 1 it spares those it doesn't use. Sides
  // that don't overprint are out, too.
  if (paint != kAllProcessPlates && (paint != kCMYK || GOVIsInOverprintMode1(paints_.GetElement()))) return false;
  const GOColor& color = paints_.GetColor(side);
  return !BaseOfPaint(paints_, side)->As<GOSpecialColorSpace>() && !(color.GetValue() && IsBlackPaint(color));
}

// The order of the tests counts: a side that knocks out is done with first, and inks are told
// apart before components are counted, since a DeviceN of four inks would otherwise pass for CMYK.
GOVKeptOverprint::Paint GOVKeptOverprint::FindPaint(GOVSide side) const {
  const GOColorSpaceRef base = paints_.GetOverprint(side) ? BaseOfPaint(paints_, side) : nullptr;
  if (!base) return kNoOverprint;
  if (base->As<GOSpecialColorSpace>()) return GOVCoversProcessPlates(*base) ? kAllProcessPlates : kInk;
  const GOColor& color = paints_.GetColor(side);
  // With a profile CMYK is taken for DeviceCMYK, as printers do, but for white, which would vanish.
  const bool isCMYK = IsPlainColor(color) && base->GetComponentCount() == GOCMYKValue::kCount &&
                      !(base->IsCIEBased() && IsWhiteColor(color));
  return isCMYK ? kCMYK : kAllProcessPlates;
}

bool GOVKeptOverprint::SparesPlates(GOVSide side) const {
  const Paint paint = GetPaint(side);
  // The kind of paint is the remembered one, but the mode is read from the element now. For CMYK
  // the answer can therefore change once Restore has set another mode.
  return paint == kInk || (paint == kCMYK && GOVIsInOverprintMode1(paints_.GetElement()));
}

// Changes nothing, so it can be asked before the conversion starts. The checks go from pictures
// that let things show through, over inks that leave process plates free, to targets that paint
// the process plates.
void GOVKeptOverprint::Require(const GOColorSpaceResource& target, GOVSide sides, GOVShownBeneath* beneath) const {
  const GOColorSpaceRef base = target.GetUltimateBaseSpace();
  const bool hasInks = base && base->As<GOSpecialColorSpace>();
  if (!base) return;
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    const GOColorSpaceRef old = beneath && (sides & side) ? BaseOfPaint(paints_, side) : nullptr;
    // Going from inks to inks is harmless to what shows through as long as no process plate is
    // added.
    if (!old || (hasInks && !GainsInks(*old, *base, true))) continue;
    if (beneath->IsSeenThroughPicture(paints_, side, *base)) throw GOSimpleException(kCoversBeneath);
  }
  if (hasInks && !GOVCoversProcessPlates(*base)) {
    const GOColorSpaceRef old = beneath ? BaseOfPaint(paints_, kGOVFill) : nullptr;
    // Here spot inks count as new plates too, unlike in the loop above: a picture may stay in the
    // same inks or in fewer of them.
    const bool staysInInks = old && old->As<GOSpecialColorSpace>() && !GainsInks(*old, *base, false);
    if (beneath && !staysInInks && beneath->ShowsSpot(paints_)) throw GOSimpleException(kCoversBeneath);
    return;
  }
  // What is left are DeviceCMYK, other process spaces and inks that cover all process plates. Only
  // sides that spare plates can lose something by these.
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    if (!(sides & side) || !SparesPlates(side)) continue;
    const GOColorSpaceRef old = BaseOfPaint(paints_, side);
    if (GOColorantNames::GetKinds(*old) == kGONoneColorant) continue;
    const GOColor& color = paints_.GetColor(side);
    // True for gray, RGB and CMYK with a profile, which have no mode that spares a plate. There, a
    // colour without any ink would turn into white that covers.
    const bool needsInk = !hasInks && base->GetFamily() != GOColorSpaceResource::kDeviceCMYK;
    const bool covers = HasNoInk(color) ? needsInk : GetPaint(side) == kInk && IsLightInk(old, !needsInk);
    if (!IsPlainColor(color) || covers) throw GOSimpleException(kCoversBeneath);
    if (beneath && needsInk && beneath->IsUnder(paints_, side)) throw GOSimpleException(kCoversBeneath);
    if (!hasInks && !needsInk && ClearsProcessPlate(color)) throw GOSimpleException(kShowsBeneath);
  }
}

// Needs the old colours that the constructor kept. For a side that spared nothing they are empty,
// so no plate counts as spared.
void GOVKeptOverprint::DropNewInks(GOVSide sides) const {
  paints_.ChangeColors(
      [&](GOColor& color, GOVSide side) {
        if (color.GetColorSpace()->GetFamily() != GOColorSpaceResource::kDeviceCMYK || !color.GetValue()) return false;
        std::array<double, GOCMYKValue::kCount> inks{};
        std::ranges::copy(color.View(), inks.begin());
        if (GetPaint(side) == kInk) {
          // Taken before the replacement, so that each ink is compared with the same value. Beside
          // 0.9 an ink of 0.02 is a trace; beside 0.15 it is more than a tenth and stays.
          const double strongest = std::ranges::max(inks);
          std::ranges::replace_if(
              inks, [&](double ink) { return GOVIsTrace(ink, strongest); }, 0);
        }
        GOVDropNewInks(inks, FindSparedPlates(side == kGOVFill ? oldFill_ : oldStroke_));
        // Answering false leaves the colour untouched when nothing was dropped.
        if (std::ranges::equal(inks, color.View())) return false;
        color = GOColor(color.GetColorSpace(), inks);
        return true;
      },
      sides);
}

// To be called when the new colours are in place. Each side that overprinted and is now in
// DeviceCMYK votes for a mode; those that knocked out or are in other spaces have no vote.
void GOVKeptOverprint::Restore() const {
  if (fill_ == kNoOverprint && stroke_ == kNoOverprint) return;
  const bool mode = GOVIsInOverprintMode1(paints_.GetElement());
  std::int32_t inMode0 = kGOVNoSide, inMode1 = kGOVNoSide;
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    const Paint old = GetPaint(side);
    const GOColorSpaceRef base = old != kNoOverprint ? BaseOfPaint(paints_, side) : nullptr;
    if (!base) continue;
    // The colour used to cover all process plates, but its new inks would let them show through.
    if ((covering_ & side) && base->As<GOSpecialColorSpace>() && !GOVCoversProcessPlates(*base)) {
      paints_.SetOverprint(side, false);
    }
    const GOColor& color = paints_.GetColor(side);
    if (!color.GetValue() || base->GetFamily() != GOColorSpaceResource::kDeviceCMYK) continue;
    // Solid black is meant to overprint, whatever it was written in.
    const bool wantsMode1 = old == kInk || (mode && (old == kCMYK || GOVIsSolidBlack(color)));
    (wantsMode1 ? inMode1 : inMode0) |= side;
  }
  if (inMode0 == kGOVNoSide && inMode1 == kGOVNoSide) return;
  // Flips the mode only if it differs from what is needed. An RGB fill in mode 1 that became
  // DeviceCMYK red goes to mode 0, where it still covers all plates.
  if (mode != (inMode1 != kGOVNoSide)) paints_.GetElement().SetOverprintMode(!mode);
  // An ink as fill and an RGB red as stroke, both in DeviceCMYK now, get mode 1 for the fill, and
  // the stroke knocks out.
  if (inMode1 != kGOVNoSide && inMode0 != kGOVNoSide) paints_.SetOverprint(static_cast<GOVSide>(inMode0), false);
}

bool GOVKeptOverprint::CoverInksWithWhite() const {
  // Nobody reads light gray letters on an ink, but a light area may be meant to shade one.
  const double most = paints_.GetText() ? 0.3 : 0.05;
  const GOVSide inInks = FindInks();  // which overprint as their rule says
  bool changed = false;
  for (const GOVSide side : {kGOVFill, kGOVStroke}) {
    // Sides that have gone to inks themselves are left out, as are those that knock out already,
    // so a second call finds nothing more to do.
    if (!(covering_ & side) || (inInks & side) || !paints_.GetOverprint(side)) continue;
    const GOColor& color = paints_.GetColor(side);
    // A letter whose strongest ink is 0.25 knocks out; an area with the same colour stays as it
    // is.
    if (!IsPlainColor(color) || GetMostInk(color) > most) continue;
    paints_.SetOverprint(side, false);
    changed = true;
  }
  return changed;
}

bool GOVNewInks::CoverWithWhite(const GOVKeptOverprint& overprint, bool hasNewPattern) {
  const GOPage* const page = GOContextStack::GetCurrentPage();
  if (!page) return false;
  // Asked before page_ is updated, so that new inks of an element count only for those painted
  // after it. On another page page_ no longer matches, and the search starts anew.
  const bool changed = page_ == page->GetGAObject() && overprint.CoverInksWithWhite();
  if (hasNewPattern || (overprint.FindInks() & ~overprint.GetOldInks())) page_ = page->GetGAObject();
  return changed;
}

void GOVKnockOutWhite(const GOVPaints& paints, GOVSide sides) {
  KnockOutWhite(paints, sides,
                [](const GOColorSpaceResource& space) { return space.GetComponentCount() == GOCMYKValue::kCount; });
}

void GOVShowNewWhite(const GOVPaints& paints, GOVSide sides) {
  KnockOutWhite(paints, sides, [](const GOColorSpaceResource& space) { return !space.As<GOSpecialColorSpace>(); });
}
