/*
 * Converts single colours, and tells on request whether the result differs enough to be used.
 * GOConvertColor sends targets of one colorant to GOConvertColorToSingleColorant and the others to
 * ConvertToProcessSpace. The way to one colorant measures lightness by calling GOConvertColor
 * again with gray or the reference as target, so a reference must not itself be a space of one
 * colorant, or the calls would go round in a circle. The XYZ pair at the end goes straight to
 * GOColorConversion, without an element's functions or intent.
 */
#include "PDFObjectToolsLayer/colour/GOConvertColor.h"

#include <algorithm>
#include <array>
#include <vector>

#include "PDFObjectLayer/colourspaces/GOColorantNames.h"
#include "PDFObjectLayer/colourspaces/GOSpecialColorSpace.h"
#include "PDFObjectLayer/colourspaces/GOUncoloredTilingColorSpace.h"
#include "PDFObjectToolsLayer/colour/GOColorConversion.h"
#include "PDFObjectToolsLayer/colour/GOColorSupport.h"
#include "PDFObjectToolsLayer/colour/GORebuildSpace.h"

namespace {

constexpr double kWhiteLightness = 100;
constexpr std::array<double, 3> kD50White{0.9642, 1, 0.82491};
// The largest number that one integer bit and 15 fraction bits can hold, about 1.99997, as ICC
// profiles encode XYZ.
constexpr double kHighestXYZ = 2 - 1.0 / 32768;
// ICC profiles leave so much where there is to be no ink, as on white: it can't be seen, but asks for a plate.
constexpr double kTraceOfInk = 0.0001;

GTable<double> ComponentsOf(const GOColor& color) {
  GTable<double> components;
  components.AppendArray(color.View().data(), static_cast<std::int32_t>(color.View().size()));
  return components;
}

// A colour of an uncoloured pattern keeps its pattern.
std::unique_ptr<GOColor> MakeConvertedColor(const GOColor& old, const GOColorSpaceRef& target,
                                            std::span<const double> components) {
  // The values must fit the target; a conversion that gave too few or too many ends here as null.
  if (std::ssize(components) != target->GetComponentCount()) return nullptr;
  const auto* pattern = old.GetColorSpace()->As<GOUncoloredTilingColorSpace>();
  return std::make_unique<GOColor>(pattern ? GOPatternWithUnderlyingSpace(*pattern, target) : target, components);
}

std::unique_ptr<GOColor> ConvertToProcessSpace(const GOColor& color, const GOColorSpaceRef& target,
                                               const GOConversionSettings& settings, bool& changed) {
  // Colours that are neither device nor CIE-based are first brought to such a space, in two steps:
  // CreateConvertedColor, whose result may still be a spot colour, and GOWithoutInks. wasSpot has
  // to be noted between the two, because afterwards the ink is gone.
  const GOColorSpaceResource& space = *color.GetColorSpace();
  std::unique_ptr<GOColor> reduced;
  bool wasSpot = false;
  if (!space.IsDevice() && !space.IsCIEBased()) {
    const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
    if (!painted) return nullptr;
    wasSpot = painted->GetColorSpace()->As<GOSpecialColorSpace>() != nullptr;
    if (painted->GetValue() && GOStaysOnAllPlates(*painted->GetColorSpace(), *target)) {
      changed = true;
      // The one tint is repeated for each of the four inks: 0.3 becomes 0.3 0.3 0.3 0.3. A
      // conversion by way of the alternate space would not keep the plates equal.
      return MakeConvertedColor(color, target, std::vector<double>(GOCMYKValue::kCount, painted->View()[0]));
    }
    reduced = GOWithoutInks(*painted);
    if (!reduced) return nullptr;
  }
  const GOColor& base = reduced ? *reduced : color;
  // Such a colour is done again by the formulas, since profiles could spread the black over the
  // other plates. The second pass starts from the original colour, so that wasSpot and `changed`
  // come out right. With the engine off isGrayInk can't hold again; GOKeepsBlackInk must answer
  // false then too, or the calls would not end.
  const bool isGrayInk = settings.useEngine && wasSpot && GOGoesToBlackPlate(*base.GetColorSpace(), *target);
  if (isGrayInk || GOKeepsBlackInk(base, *target, settings)) {
    GOConversionSettings plain = settings;
    plain.useEngine = false;
    return ConvertToProcessSpace(color, target, plain, changed);
  }
  const auto conversion =
      GOColorConversion::Find(*base.GetColorSpace(), *target, settings, GOColorConversion::kTargetFirst);
  if (!conversion) return nullptr;

  GTable<double> converted;
  conversion->Convert(ComponentsOf(base), settings, converted);
  // Cleaned only where the conversion alters values, so numbers that are merely carried over stay
  // exactly as they were. An ink of 0.00005 becomes 0, one of 0.002 stays.
  if (target->GetComponentCount() == GOCMYKValue::kCount && conversion->ChangesValues(settings)) {
    for (double& ink : converted) ink = ink < kTraceOfInk ? 0 : ink;
  }
  std::unique_ptr<GOColor> result = MakeConvertedColor(color, target, converted);
  // A result with the same numbers in an equal space isn't worth a change, and one for a colour
  // that paints nothing would become visible.
  changed = result && (wasSpot || conversion->ChangesSpace() || conversion->ChangesValues(settings)) &&
            !GOPaintsNothing(space);
  return result;
}

// Empty when there is no way.
GTable<double> ConvertWithoutElement(const GCColorSpace& source, const GCColorSpace& target, const GTable<double>& in) {
  // There is no element here, so colour management for non-images decides about the engine, and no
  // intent or function applies.
  const GOConversionSettings settings = GOConversionSettings::For(GOColorUse::kPath);
  const GOColorConversion conversion(source, target, settings);
  GTable<double> out;
  if (conversion.IsValid()) conversion.Convert(in, settings, out);
  return out;
}

}  // namespace

bool GOPaintsNothing(const GOColorSpaceResource& space) {
  const GOColorSpaceRef base = space.GetUltimateBaseSpace();
  // A space without an ultimate base, for which `base` is null, counts as one that paints.
  return base && GOColorantNames::GetKinds(*base) == kGONoneColorant;
}

std::unique_ptr<GOColor> GOConvertColor(const GOColor& color, const GOColorSpaceRef& target,
                                        const GOConversionSettings& settings, bool* changed) {
  // Set before the first return, so that a caller reads false after a failure too.
  if (changed) *changed = false;
  if (!color.GetValue() || !target) return nullptr;
  if (GOIsSingleColorant(*target)) return GOConvertColorToSingleColorant(color, target, {}, settings, changed);
  // ConvertToProcessSpace writes this flag but never reads it, so it needs no starting value.
  bool unwanted;
  return ConvertToProcessSpace(color, target, settings, changed ? *changed : unwanted);
}

std::unique_ptr<GOColor> GOConvertColorSimple(const GOColor& color, const GOColorSpaceRef& target, GOColorUse use,
                                              bool isFill, bool useEngine, GORenderingIntent intent) {
  // The four values fill the first four members of GOConversionSettings in the order of their
  // declaration; the functions after them stay empty. Moving a member there changes the meaning
  // here.
  return GOConvertColor(color, target, {use, isFill, useEngine, intent});
}

std::unique_ptr<GOColor> GOConvertColorToSingleColorant(const GOColor& color, const GOColorSpaceRef& target,
                                                        const GOColorSpaceRef& reference,
                                                        const GOConversionSettings& settings, bool* changed) {
  if (changed) *changed = false;
  if (!color.GetValue() || !GOIsSingleColorant(*target)) return nullptr;
  // The way through gray would lighten it on every run.
  const GOColorSpaceRef base = color.GetColorSpace()->GetUltimateBaseSpace();
  // `changed` stays false for this copy, as the colour already is in the wanted colorant.
  if (base && base->IsEqual(*target)) return std::make_unique<GOColor>(color);

  const std::optional<double> lightness = GOColorLightness(color, reference, settings);
  // Without a reference the full tint counts as lightness 0. That value also stands in when the
  // lightness is missing, but the next line returns null in that case.
  const std::optional<double> darkest = reference && lightness ? GOFullTintLightness(target, reference, settings) : 0.0;
  if (!lightness || !darkest) return nullptr;
  if (changed) *changed = !GOPaintsNothing(*color.GetColorSpace());
  // Without a reference a gray of 0.25 has lightness 25 and the darkest is 0, so the tint is 1 -
  // 0.25 = 0.75. With one, the full tint may be lighter than 0, and the ratio takes that into
  // account.
  return MakeConvertedColor(color, target, std::array{GOPercentComplementRatio(*lightness, *darkest)});
}

std::optional<double> GOColorLightness(const GOColor& color, const GOColorSpaceRef& reference,
                                       const GOConversionSettings& settings) {
  const std::unique_ptr<GOColor> painted = color.CreateConvertedColor();
  const std::unique_ptr<GOColor> converted =
      painted ? GOConvertColor(*painted, reference ? reference : GOSharedDeviceGraySpace(), settings) : nullptr;
  if (!converted || converted->View().empty()) return std::nullopt;
  // Gray runs from 0 to 1 and is stretched to the range of Lab lightness, so 0.4 gives 40; the
  // first component of the reference already has that range.
  return converted->View()[0] * (reference ? 1 : kWhiteLightness);
}

std::optional<double> GOFullTintLightness(const GOColorSpaceRef& space, const GOColorSpaceRef& reference,
                                          const GOConversionSettings& settings) {
  // Additive spaces are darkest with all components at 0, as RGB 0 0 0; those of inks with all at
  // 1, as a full tint.
  const std::vector<double> darkest(static_cast<std::size_t>(space->GetComponentCount()), space->IsAdditive() ? 0 : 1);
  return GOColorLightness(GOColor(space, darkest), reference, settings);
}

std::unique_ptr<GOColor> GOConvertImageColor(const GOImageInterface& image, const GOColor& color,
                                             const GOColorSpaceRef& target, const GOColorSpaceRef& reference,
                                             bool* changed) {
  const GOConversionSettings settings = GOConversionSettings::ForImage(image);
  // A DeviceN target of one colorant takes the second way, where GOConvertColor finds it to be a
  // single colorant and converts it without the reference.
  return target->GetFamily() == GOColorSpaceResource::kSeparation
             ? GOConvertColorToSingleColorant(color, target, reference, settings, changed)
             : GOConvertColor(color, target, settings, changed);
}

bool GOConvertColorToXYZ(const GOColor& color, GOColorNValue& xyz) {
  const std::unique_ptr<GCColorSpace> source = GOCreateGCColorSpace(color.GetColorSpace().Get());
  // A space for which no GCColorSpace can be made leaves the table empty, and the count below
  // turns that into false.
  GTable<double> result = source ? ConvertWithoutElement(*source, GCXYZ(), ComponentsOf(color)) : GTable<double>();
  if (result.GetCount() != std::ssize(kD50White)) return false;
  // Dividing by the white makes D50 white 1 1 1: an X of 0.9642 becomes 1. Values outside the
  // range that XYZ can be encoded in are cut off, not refused.
  for (std::int32_t i = 0; i < result.GetCount(); ++i)
    result[i] = std::clamp(result[i] / kD50White[i], 0.0, kHighestXYZ);
  xyz.SetComponents(result);
  return true;
}

std::unique_ptr<GOColorValue> GOConvertXYZToColor(const GOColorValue& xyz, const GOColorSpaceResource& space) {
  const std::unique_ptr<GCColorSpace> target = GOCreateGCColorSpace(&space);
  if (!target || xyz.View().size() != kD50White.size()) return nullptr;
  GTable<double> plain;
  for (std::size_t i = 0; i < kD50White.size(); ++i) {
    // Undoes the scaling of GOConvertColorToXYZ, so 1 1 1 becomes 0.9642 1 0.82491 again. The
    // clamp comes after the multiplication because the limit applies to the plain XYZ that the
    // conversion reads.
    plain.Append(std::clamp(xyz.View()[i] * kD50White[i], 0.0, kHighestXYZ));
  }
  const GTable<double> result = ConvertWithoutElement(GCXYZ(), *target, plain);
  return result.IsEmpty() ? nullptr : std::make_unique<GOColorNValue>(result);
}
