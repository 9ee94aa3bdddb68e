/*
 * Judges colours, image spaces and gradients by a small set of inks, and exchanges that set with
 * numbered fields. A single colour is converted first and then sorted by its space or its ink
 * names, so that a Separation, a DeviceN and a device colour of the same ink meet the same set.
 * Spot inks are looked up by name through FindSpot, while process inks are gathered into four CMYK
 * values and tested as a tint. The tests read the three settings and change none; reading in
 * Fields replaces them.
 */
#include "PDFObjectActions/support/colour/GOVRequiredColors.h"

#include <algorithm>
#include <array>
#include <memory>
#include <optional>
#include <span>

#include "PDFObjectActions/support/colour/GOVGetColorPlates.h"
#include "PDFObjectLayer/colourspaces/GOColor.h"
#include "PDFObjectLayer/colourspaces/GOColorSpaceResource.h"
#include "PDFObjectLayer/colourspaces/GOColorValues.h"
#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOShadingColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/shadings/GOShading.h"
#include "PDFObjectLayer/shadings/GOShadingResource.h"
#include "ReportDatabaseLayer/values/GrStoredForm.h"
#include "VisitorFrameworkLayer/frame/GOVFields.h"

namespace {

// One colour takes six tags: four inks in percent, the spot flag and the name. A tint of 0.5 is
// passed as 50 and divided back to 0.5. The fields work on copies, so the colour changes only when
// reading, and gets its name only if the flag says that it is a spot.
void RequiredColorFields(GOVFields& f, std::int32_t firstTag, GrSnapColor& color) {
  constexpr double kPercent = 100;
  constexpr std::int32_t kSpotOffset = 4, kNameOffset = 5;
  GrSnapColor::CMYK inks = color.GetCMYK();
  for (std::int32_t i = 0; i < GOCMYKValue::kCount; ++i) {
    double percent = inks[i] * kPercent;
    f(firstTag + i, percent);
    inks[i] = percent / kPercent;
  }
  bool isSpot = color.IsSpot();
  GBuffer name = color.GetName();
  f(firstTag + kSpotOffset, isSpot);
  f(firstTag + kNameOffset, name);
  if (!f.IsReading()) return;
  color = GrSnapColor(inks);
  if (isSpot) color.SetName(name);
}

bool IsOfNoInk(const GOColorSpaceResource& space) {
  return space.As<GOSpecialColorSpace>() && GOColorantNames::AreAllSpecial(space);
}

// A colour that goes by the names of process inks, as overprinting black text does, is one of CMYK.
std::optional<GrSnapColor::CMYK> FindProcessInks(const GOColorSpaceResource& space, std::span<const double> tints) {
  GTable<std::int32_t> inks;
  bool isCMYK;
  // Each entry of `inks` is the CMYK place of a component, or negative for one without a place. A
  // colour with fewer tints than its space has components gives nothing, as the loop would read
  // past them.
  if (!GOColorantNames::MapProcess(space, inks, isCMYK) || std::ssize(tints) < inks.GetCount()) return std::nullopt;
  GrSnapColor::CMYK cmyk = {};
  for (std::int32_t i = 0; i < inks.GetCount(); ++i) {
    if (inks[i] >= 0) cmyk[inks[i]] = tints[i];
  }
  return cmyk;
}

}  // namespace

// The order matters: patterns pass before any conversion, and a colour that can't be converted is
// refused. A Separation that doesn't match a spot colour of the set goes on, since its name may
// still be that of a process ink.
bool GOVRequiredColors::AllowsColor(const GOColor& color) const {
  const auto family = color.GetColorSpace()->GetFamily();
  if (family == GOColorSpaceResource::kShadingPattern || family == GOColorSpaceResource::kTilingPattern) return true;
  if (!IsLimited()) return true;
  const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
  if (!painted || !painted->HasColorSpace()) return false;
  const GOColorSpaceResource& space = *painted->GetColorSpace();
  if (IsOfNoInk(space)) return true;
  const auto* const separation = space.As<GOSeparationSpace>();
  if (separation && GrSnapColor::MatchesSpotColor(*separation, colors)) return true;
  if (const auto inks = FindProcessInks(space, painted->View())) {
    return GrSnapColor::IsTintOfProcessColor(*inks, allowBlack, colors);
  }
  // Gray is judged by its space alone; its value plays no part.
  if (space.GetFamily() == GOColorSpaceResource::kDeviceGray) return allowBlack;
  const auto inks = painted->View();
  return space.GetFamily() == GOColorSpaceResource::kDeviceCMYK && !inks.empty() &&
         GrSnapColor::IsTintOfProcessColor({inks[0], inks[1], inks[2], inks[3]}, allowBlack, colors);
}

// Inks with a tint of 0 are passed over, even if the set doesn't know them. Cyan 0, Black 0 and a
// known spot at 0.4 pass; with Black at 0.2 they fail, as a spot and a process colour are then in
// use together.
bool GOVRequiredColors::AllowsMixture(const GOColor& color) const {
  const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
  if (!painted || !painted->HasColorSpace() || painted->GetColorSpace()->GetFamily() != GOColorSpaceResource::kDeviceN)
    return false;
  GTable<GBuffer> names;
  GTable<double> tints;
  GOColorantNames::GetPrintingWithTints(*painted->GetColorSpace(), painted->GetValue(), names, tints);
  GrSnapColor::CMYK process = {};
  std::int32_t spots = 0;
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    const std::int32_t place = GOColorantNames::GetProcessIndex(names[i]);
    if (place >= 0) {
      process[place] = tints[i];
    } else if (tints[i] != 0) {
      if (!FindSpot(names[i])) return false;
      ++spots;
    }
  }
  // A mixture whose inks are all empty passes here, too, with no spots counted.
  if (process == GrSnapColor::CMYK{}) return spots <= 1;
  return spots == 0 && GrSnapColor::IsTintOfProcessColor(process, allowBlack, colors);
}

const GrSnapColor* GOVRequiredColors::GetImageColor() const {
  return images >= 0 && images < colors.GetCount() ? &colors[images] : nullptr;
}

const GrSnapColor* GOVRequiredColors::FindSpot(const GBuffer& name) const {
  const auto* const found =
      std::ranges::find_if(colors, [&](const GrSnapColor& each) { return each.IsSpotNamed(name); });
  return found == colors.end() ? nullptr : found;
}

// The tint doubles as the mark that an ink was found: a second one that isn't 0 ends the search
// with nothing. Inks at 0 and 0.3 give the Separation of the second at 0.3, provided that the set
// has it.
std::optional<GOColor> GOVRequiredColors::FindSameInk(const GOColor& color, GODocument& document) const {
  const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
  if (!painted || !painted->HasColorSpace()) return std::nullopt;
  GTable<GBuffer> names;
  GTable<double> tints;
  GOColorantNames::GetPrintingWithTints(*painted->GetColorSpace(), painted->GetValue(), names, tints);
  const GrSnapColor* ink = nullptr;
  GBuffer name;
  double tint = 0;
  for (std::int32_t i = 0; i < names.GetCount(); ++i) {
    if (tints[i] == 0) continue;
    if (tint != 0) return std::nullopt;
    tint = tints[i];
    name = names[i];
    ink = FindSpot(name);
  }
  return ink ? std::optional(GOColor(ink->GetSeparationSpace(document, name), std::array{tint})) : std::nullopt;
}

// An Indexed space is judged by its base. In a space of named inks each name must pass by itself,
// so one foreign ink refuses the space. Named process inks don't pass for kCMYKImages, which asks
// for DeviceCMYK itself.
bool GOVRequiredColors::AllowsImageSpace(const GOColorSpaceResource& space) const {
  const GOColorSpaceRef base = space.GetUltimateBaseSpace();
  if (!base) return false;
  if (IsOfNoInk(*base)) return true;
  if (base->As<GOSpecialColorSpace>()) {
    const GrSnapColor* const wanted = GetImageColor();
    return std::ranges::all_of(GOColorantNames::GetAll(*base), [&](const GBuffer& ink) {
      const GrSnapColor* const own = FindSpot(ink);
      if (GOColorantKind(ink) == kGONoneColorant || (own && own->HasNoLook())) return true;
      return wanted ? wanted->IsSpotNamed(ink) : WantsGrayImages() && ink == GOColorantNames::kBlack;
    });
  }
  return (images == kCMYKImages && base->GetFamily() == GOColorSpaceResource::kDeviceCMYK) ||
         (WantsGrayImages() && base->GetFamily() == GOColorSpaceResource::kDeviceGray);
}

bool GOVRequiredColors::AllowsGradient(const GOShadingResource& shading) const {
  const GOColorSpaceRef space = shading.GetColorSpace();
  if (!space || AllowsImageSpace(*space)) return true;
  // Design programs name all process inks, and leave those empty that a gradient doesn't need.
  GOPlateNames inks;
  GetShadingPlates(shading, inks, /*appendAll=*/false, /*allComponents=*/false, /*asPattern=*/true);
  // Each plate is tested alone and at full strength, not in the mixtures that the gradient makes:
  // Black is asked for as {0, 0, 0, 1}.
  return std::ranges::all_of(inks, [&](const GBuffer& ink) {
    if (GOColorantKind(ink) == kGONoneColorant || FindSpot(ink)) return true;
    const std::int32_t place = GOColorantNames::GetProcessIndex(ink);
    GrSnapColor::CMYK solid = {};
    if (place >= 0) solid[place] = 1;
    return place >= 0 && GrSnapColor::IsTintOfProcessColor(solid, allowBlack, colors);
  });
}

// A shading element holds its gradient itself, a side painted with a shading pattern holds it in
// its space. A side without a space passes.
bool GOVRequiredColors::AllowsSpaceOf(const GOVPaints& paints, GOVSide side) const {
  const GOElement& element = paints.GetElement();
  if (element.IsKind(GOObjectKind::kShading)) {
    return AllowsGradient(*static_cast<const GOShading&>(element).GetShadingResource());
  }
  const GOColorSpaceRef space = paints.GetSpace(side);
  const auto* const pattern = space ? space->As<GOShadingColorSpace>() : nullptr;
  return !space || (pattern ? AllowsGradient(*pattern->GetShading()) : AllowsImageSpace(*space));
}

void GOVRequiredColors::Fields(GOVFields& f) {
  f("AllowBlack", 1, allowBlack);
  f("Images", 2, images);
  f("Colors", colors);
  if (!f.IsReading() && !f.IsWriting()) return;

  // The colour at index 0 has the tags 10 to 15, the next one 20 to 25, which leaves 1 to 3 to the
  // settings. Changing this number makes stored sets unreadable.
  constexpr std::int32_t kTagsPerColor = 10;
  if (f.IsReading()) colors.Clear();
  std::int32_t count = colors.GetCount();
  f(3, count);
  for (std::int32_t i = 0; i < count; ++i) {
    const std::int32_t firstTag = kTagsPerColor * (i + 1);
    // A count that is larger than what was stored ends at the first missing colour, instead of
    // adding empty ones.
    if (f.IsReading() && !f.Has(firstTag)) break;
    if (f.IsReading()) colors.Append(GrSnapColor());
    RequiredColorFields(f, firstTag, colors[i]);
  }
}
